#pragma once

#include "engine/render/material.h"
#include "engine/render/mesh.h"

namespace Torvella::Engine {
class Node;
}

namespace Torvella::AllodolaSim {

using Engine::Vec3;

/// What a tyre rolls on.
enum class TrackSurface { Asphalt, RubberedAsphalt, Curb, Gravel, Wall, Paint };

/// The centre line of a road, one sample a metre. A place on it is its arc length from the start and a lateral offset,
/// both in metres, the offset positive to the right of travel.
///
///     const auto track = TrackPath::Drag(400, 320, origin, Engine::Forward);
///     const Vec3 place = track->Position(120, -3); // 120 m from the start, in the left lane
class TrackPath {
public:
	static constexpr float StepM = 1;               // between samples
	static constexpr float LateralMuFactor = 0.85f; // share of the tyre's friction that a bend may use

	struct Seg {
		float length = 0;   // m
		float radius = 0;   // m; 0 = straight
		float gradePct = 0; // positive climbs
		float turn = 0;     // +1 bends right, -1 left
		std::string name;   // Italian
	};

	using Ptr = std::shared_ptr<TrackPath>;
	static Ptr Drag(float distanceM, float shutdownM, Vec3 origin, Vec3 direction);
	static Ptr Drag400(Vec3 origin);
	static Ptr CityHillclimb(Vec3 origin); // the town circuit
	static Ptr FromPoints(std::string id, float widthM, float finishM, std::vector<Vec3> points,
						  std::vector<float> radii, std::vector<float> turns);
	void Build(Vec3 origin, Vec3 direction); // the samples, from `segs`

	// At an arc length, m.
	int Index(float s) const; // of the nearest sample
	Vec3 Position(float s, float lateral = 0) const;
	Vec3 Forward(float s) const;      // unit vector with the slope
	float GradeRad(float s) const;    // positive uphill
	float RadiusAt(float s) const;    // m; 0 or less = straight
	float CurvatureAt(float s) const; // 1/m, positive in right-hand bends
	float Length() const { return float(pts.size()) - 1; }

	// How fast a rider may go, m/s.
	static float CornerLimit(float radiusM, float mu);
	float AllowedSpeed(float s, float lookAheadM, float mu, float margin, float decelerationMs2) const;
	float NextLimit(float s, float lookAheadM, float mu, float& distanceM) const; // lowest ahead, and how far off

	// The road as it is seen; the coast builds its own.
	Engine::MeshPtr RoadMesh(float halfWidth, float lift) const;
	Engine::MeshPtr StripMesh(float lateral, float halfWidth, float lift, bool dashed) const;
	Engine::MeshPtr CrossLine(float s, float depth) const;
	Engine::Node& BuildVisual(std::string_view name, Engine::Node* parent, Engine::MaterialPtr road,
							  Engine::MaterialPtr line, Engine::MaterialPtr wall) const;

	std::string id;
	std::vector<Seg> segs;      // empty for a track from points
	std::vector<Vec3> pts, fwd; // the centre line, and its horizontal unit heading
	std::vector<float> radiusAt, gradeAt, turnAt;
	float finishM = 0;
	float width = 8; // m
};
using TrackPtr = TrackPath::Ptr;

} // namespace Torvella::AllodolaSim
