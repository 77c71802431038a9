#pragma once

#include <vector>

#include "engine/core/maths.h"

namespace Torvella::Models {

using Engine::Vec2;
using Engine::Vec3;

/// A flat shape in mm, with holes. Draw it from ready-made shapes or with a `Pen`, join and cut shapes with + − &,
/// round their corners; then make it a body with `Extrude` or `Lathe` (solid.h).
///
///     Outline plate = Rectangle(60, 40).Rounded(5) - Circle(7).Copies({{-22, 12}, {22, 12}, {0, -12}});
class Outline {
public:
	using Ring = std::vector<Vec2>;
	std::vector<Ring> rings; // areas anticlockwise, holes clockwise

	Outline() = default;
	explicit Outline(Ring corners); // a polygon, in either direction

	friend Outline operator+(const Outline& a, const Outline& b);
	friend Outline operator-(const Outline& a, const Outline& b);
	friend Outline operator&(const Outline& a, const Outline& b); // what both cover

	/// Larger (or smaller) by so much on all sides. Outer corners come out round, or sharp.
	Outline Grown(float mm, bool sharpCorners = false) const;
	/// Corners that stick out get one radius, those that go in the other (the same unless given).
	Outline Rounded(float outer, float inner = -1) const;

	/// With as few corners as it takes to stay within so many mm, for what is hidden or small.
	Outline Coarse(float mm) const;
	/// Every piece of a curve bent and cut into shorter ones, for what must be rounder than usual.
	Outline Fine(int pieces = 4) const;

	Outline Moved(Vec2 by) const;
	Outline Turned(float degrees) const; // from the first axis towards the second
	Outline MirroredX() const;           // left becomes right
	/// The shape at each of these places.
	Outline Copies(const std::vector<Vec2>& places) const;
	/// The shape `count` times, turned about the origin.
	Outline Around(int count, float firstDegrees = 0) const;
};

Outline Circle(float diameter, Vec2 centre = Vec2(0), int steps = 0);
Outline Rectangle(float width, float height, Vec2 centre = Vec2(0));
Outline Hexagon(float acrossFlats, Vec2 centre = Vec2(0)); // flats above and below
Outline Washer(float outerDiameter, float innerDiameter, Vec2 centre = Vec2(0));
Outline Slot(Vec2 from, Vec2 to, float width); // round ends
/// A piece of a ring, between two angles (degrees from the first axis towards the second).
Outline Arc(float outerDiameter, float innerDiameter, float fromDegrees, float toDegrees);
/// The outer tangents of two circles: a link, a lobe, an arm.
Outline Hull(Vec2 centreA, float diameterA, Vec2 centreB, float diameterB);

/// Outward directions at the start and end of every piece of a ring; where two pieces meet at less than 36° they are
/// one curve, and share theirs.
struct PieceNormals {
	Vec2 start, end;
};
std::vector<PieceNormals> NormalsOf(const Outline::Ring& ring);

/// `count` places on a circle.
std::vector<Vec2> OnCircle(int count, float radius, float firstDegrees = 0);
Vec2 Polar(float radius, float degrees);
Vec2 RightOf(Vec2 way); // length 1

/// Draws a closed line from point to point. `Lathe` profiles are drawn as (radius, height).
class Pen {
public:
	explicit Pen(Vec2 start) : ring{start} {}
	Pen(float x, float y) : Pen(Vec2{x, y}) {}
	Pen& To(float x, float y) { return To(Vec2{x, y}); }
	Pen& To(Vec2 point);
	Pen& By(float x, float y) { return To(ring.back() + Vec2{x, y}); }
	/// On a circle around a centre, by so many degrees (positive = from the first axis towards the second).
	Pen& ArcAbout(Vec2 centre, float degrees);
	/// To a point, bulging to the right of the way by so many mm (negative: to the left).
	Pen& ArcTo(Vec2 point, float bulge);
	Outline Close() const { return Outline(ring); }
	Outline::Ring ring;
};

/// How many pieces a circle of this radius is drawn with: none strays more than 0.05 mm from it, and none that is seen
/// whole looks like a polygon.
int CircleSteps(float radius);

} // namespace Torvella::Models
