#pragma once

#include <optional>
#include <vector>

#include "data/catalogue/part_function.h"
#include "engine/core/maths.h"

/// The measures of the six exhausts and the lines along which they run, all in mm in the engine's own frame: x up,
/// y forwards along the cylinder, z to the right along the crankshaft, 0 in the middle of the cylinder.
namespace Torvella::AllodolaSim::ArtisanalExhaust3DBuilder {

// clang-format off
constexpr bool IsSide(ExhaustModel m)       { return m > ExhaustModel::SiluroTouring; } // runs beside the wheel
constexpr bool HasSilencer(ExhaustModel m)  { return IsSide(m); }                       // one of its own
constexpr bool Welded(ExhaustModel m)       { return m > ExhaustModel::BananaSemi; }    // of cones
constexpr bool HasSprings(ExhaustModel m)   { return m > ExhaustModel::ConiSaldati; }
// clang-format on

struct Spec {
	float collIn = 0, collOut = 0;        // collector's diameter at the port and where the body begins
	float collTanA = 90, collTanB = 40;   // its straight way out of the port and into the body
	float frontY = -40;                   // where the torpedo begins
	float belly = 0;                      // greatest diameter of an expansion chamber
	float cone = 0, bellyLen = 0;         // lengths, one behind the other: growing cone, belly,
	float counter = 0;                    // counter-cone,
	float stingerD = 22, stingerLen = 80; // tail pipe
	int conesIn = 0, conesOut = 0;        // welded from so many pieces
	float silD = 0, silLen = 0;           // silencer
	float bodyX = -135;                   // height of a body under the engine

	float BodyLength() const { return cone + bellyLen + counter + stingerLen; } // of an expansion chamber
};
Spec Get(ExhaustModel model);

using Polyline = std::vector<Engine::Vec3>;

struct Knot {
	float s, r; // so far along the body, so wide (radius)
};

/// An exhaust in its place. As it is made it stands on the engine's stand, in a shop window or on a wall; to fit it to
/// a scooter, set what was measured there.
struct Layout {
	Layout(ExhaustModel exhaust) : model(exhaust), spec(Get(exhaust)) {}

	ExhaustModel model;
	Spec spec;
	float poseZW = -216.1f;                // middle of the rear wheel
	float posePortLift = 0;                // the port lies so much higher
	bool poseStrap = true;                 // with the strap to the swing arm's bolt
	std::optional<Engine::Vec3> posePad;   // middle of the box silencer
	std::optional<Engine::Vec3> poseEntry; // where the torpedo begins

	static float GroundX(); // under the rear tyre
	static float StrapMidZ();
	float SideBodyZ() const { return poseZW - 104; }
	Engine::Vec3 CollStart() const; // middle of the exhaust port
	Engine::Vec3 SideEntry() const; // where collector and body of a side exhaust meet
	Engine::Vec3 PadCenter() const { return posePad.value_or(Engine::Vec3{-107, -300, 25}); }

	Polyline Collector() const;      // from the port to where the body begins
	Polyline BodyPath() const;       // of an expansion chamber, from there on
	std::vector<Knot> Knots() const; // its radius: one welded cone from each to the next
};

// Lines through points; places on them are told by the way from their start.
struct OnLine {
	Engine::Vec3 point, tangent;
};
Polyline Bezier(Engine::Vec3 p0, Engine::Vec3 p1, Engine::Vec3 p2, Engine::Vec3 p3, float step);
Polyline Resample(const Polyline& line, float step); // leaves out points that lie closer together
float Length(const Polyline& line);
OnLine PointAt(const Polyline& line, float way);
Polyline SubPath(const Polyline& line, float from, float to);
Polyline Tail(const Polyline& line, float length);

} // namespace Torvella::AllodolaSim::ArtisanalExhaust3DBuilder
