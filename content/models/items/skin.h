#pragma once

#include "engine/core/parallel.h"
#include "form.h"

/// Forms made of triangles, and what is laid on them or turned: trims, cables, letters, rings.
namespace Torvella::Models {

using Engine::InParallel;

/// Triangles with the true normals of their form.
struct Skin {
	std::vector<Point3> points;
	std::vector<Engine::Vec3> normals;
	std::vector<uint32_t> corners;

	Skin& Drop(const std::function<bool(Point3 middle, Engine::Vec3 normal)>& what); // triangles that nobody sees
	Skin& Reverse();                                                                 // seen from inside
	Skin& Add(const Skin& other);
	Skin& Thin(double tolerance); // fewer triangles; for closed ones whose points stand once
};
/// `cell`: details below two cells are lost, mm. `tolerance`: how far triangles may stray, mm. `degrees`: how far their
/// light may.
Skin Press(const Form& form, double cell, double tolerance = 0.15, double degrees = 1.5);

/// A cable or a wire: a round section along a curve, with round ends.
Skin Hose(const std::vector<Point3>& path, double diameter, int sides = 8, bool closed = false);
/// Turned about an axis: the profile is (radius, height), seen with the axis pointing up and drawn upwards on the
/// outside. Corners of more than 35° stay sharp.
Skin Turned(const std::vector<Point2>& profile, Point3 base, Point3 axis, int sides);
/// A hexagon nut or bolt head standing on `base`, its upper corners chamfered.
Skin Hexagon(Point3 base, Point3 axis, double acrossFlats, double height);
/// A strip that lies on a surface with a rounded back: trims, welts, letters. `ups` are the surface's normals.
Skin Bead(const std::vector<Point3>& path, const std::vector<Point3>& ups, double width, double height, int sides = 6,
		  bool closed = false);
/// The same on a form's surface: each point of the path is moved on to it.
Skin BeadOn(const Form& form, std::vector<Point3> path, double width, double height, int sides = 6,
			bool closed = false);

} // namespace Torvella::Models
