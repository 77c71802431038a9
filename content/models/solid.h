#pragma once

#include <array>
#include <functional>

#include "outline.h"
#include "visuals/engine/engine_materials.h"

namespace Torvella::Models {

using AllodolaSim::PbrKind;

/// Which way something is extruded or turned. In the plane across it, outlines are read as
///     X: (z, y)    Y: (x, z)    Z: (x, y)
enum class Along { X, Y, Z };

/// A body in mm with a closed surface. Make it by extruding, turning or sweeping an outline; join and cut bodies with
/// + − &. What a cut lays bare is made of what the cutting body is made of, so a cast part gets its machined faces from
/// its tools:
///
///     Solid housing = cast - Lathe(bore, Along::Z).Of(PbrKind::AluMachined);
///
/// Sharp edges stay sharp here: finishing (finish.h) gives every one of them its small bevel.
class Solid {
public:
	/// A triangle. Its normals are those of the true surface, not of the flat piece.
	struct Face {
		uint32_t points[3];
		Vec3 normals[3];
		Vec2 uv[3];                          // in texture tiles, only when `mapped`
		bool mapped = false;                 // else the texture is projected along the nearest axis
		int8_t kind = -1;                    // PbrKind, −1 = the part's main one
		bool keep = false;                   // finishing must not thin it out: its normals tell more than its shape
		bool whole = false;                  // no heavier than it must be: thinned out only where the part is too busy
		std::array<float, 3> shade{1, 1, 1}; // darkens a corner, as in a thread's root
	};
	std::vector<glm::dvec3> points;
	std::vector<Face> faces;

	bool Empty() const { return faces.empty(); }
	/// The material of all faces that have none yet.
	Solid Of(PbrKind kind) const;
	/// The material of the faces that the condition picks, by a point on them and their normal.
	Solid Of(PbrKind kind, const std::function<bool(Vec3 centre, Vec3 normal)>& where) const;
	/// Darker, 0..1: soot or a dull finish without a material of its own, which would cost a draw call.
	Solid Shaded(float shade) const;

	friend Solid operator+(const Solid& a, const Solid& b);
	friend Solid operator-(const Solid& a, const Solid& b);
	friend Solid operator&(const Solid& a, const Solid& b);
	Solid& operator+=(const Solid& other) { return *this = *this + other; }
	Solid& operator-=(const Solid& other) { return *this = *this - other; }
	/// Puts another body beside or into this one without joining their surfaces: quick, and right for what is a piece
	/// of its own (balls in a bearing, a thread on its bolt) and for several tools that don't touch each other.
	Solid With(const Solid& other) const;

	Solid Moved(Vec3 by) const;
	Solid Turned(Along axis, float degrees) const; // X: y→z, Y: z→x, Z: x→y
	Solid Mirrored(Along axis) const;
	Solid Scaled(Vec3 by) const;
	/// The same at every place; they must not touch each other.
	Solid Copies(const std::vector<Vec3>& places) const;
	Solid Around(int count, Along axis) const;

	Engine::Box Bounds() const;
	float Volume() const; // mm³
};

/// With one piece of texture laid aslant over all that is not flat: no vertices go on seams. For small plated parts.
Solid Seamless(Solid solid);

/// Straight up from the outline's plane. With a draft the sides lean inwards by so many degrees, as on cast parts.
Solid Extrude(const Outline& outline, float from, float to, Along axis = Along::Y, float draftDegrees = 0);

/// Turned about an axis; the profile is drawn as (radius, height along the axis). Less than a full turn is closed by
/// flat ends; angles run from the outline plane's first axis towards the second.
Solid Lathe(const Outline& profile, Along axis = Along::Y, float fromDegrees = 0, float toDegrees = 360, int steps = 0);

/// The simplest turned bodies.
Solid Cylinder(float diameter, float from, float to, Along axis = Along::Y, Vec2 centre = Vec2(0), int steps = 0);
Solid Cone(float diameterFrom, float diameterTo, float from, float to, Along axis = Along::Y, Vec2 centre = Vec2(0),
		   int steps = 0);
Solid Ball(float diameter, Vec3 centre = Vec3(0));
Solid Block(Vec3 min, Vec3 max);

/// From one outline to another, for ducts and necks. Both must be whole and seen from their middles without a fold;
/// `eased` starts and ends it straight.
Solid Loft(const Outline& start, const Outline& end, float from, float to, Along axis = Along::Y, bool eased = true);

/// An outline drawn along a path; its first axis stays turned towards `side`. `scale` (0..1 along the path → factor)
/// makes it thinner or thicker.
struct SweepOptions {
	bool closed = false;
	Vec3 side = Vec3(0); // zero: anything
	std::function<float(float)> scale;
	bool round = false; // the section stands for a circle, however few its corners
};
Solid Sweep(const Outline& section, const std::vector<Vec3>& path, const SweepOptions& options = {});
/// The same with a round section.
Solid Wire(float diameter, const std::vector<Vec3>& path, bool closed = false);
/// Goes through all these points in a soft curve, one point about every `step` mm.
std::vector<Vec3> Curve(const std::vector<Vec3>& through, float step, bool closed = false);

/// Triangles (three indices each) that fill a flat outline; the points are the rings', one after another.
std::vector<uint32_t> Fill(const Outline& outline);

/// One texture tile measures so many mm; finishing makes it finer on small parts.
inline constexpr float TileMm = 60;

} // namespace Torvella::Models
