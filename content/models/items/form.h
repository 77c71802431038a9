#pragma once

#include <functional>

#include "engine/core/maths.h"

/// Pressed steel, cast covers, upholstery: bodies without a flat place or a straight edge. They are described as smooth
/// fields whose zero is the surface, in mm, and only then made of triangles, so that every highlight runs on unbroken.
namespace Torvella::Models {

using Point2 = glm::dvec2;
using Point3 = glm::dvec3;

/// A curve that bends evenly through all its points, without a kink in its curvature.
class Spline {
public:
	/// As a function: points (x, y) with rising x. Beyond its ends it goes on straight.
	explicit Spline(std::vector<Point2> points);
	double operator()(double x) const;

private:
	std::vector<Point2> points;
	std::vector<double> bend; // second derivative at each point
};

/// The same as a line in a plane, open or closed.
class Line {
public:
	explicit Line(std::vector<Point2> points, bool closed = false);
	Point2 At(double s) const;        // by its length from the start, mm
	Point2 Direction(double s) const; // length 1
	double Length() const { return length; }

	struct Place {
		double s;        // nearest point of the line
		double distance; // to it: negative on the left, which is inside for closed lines
	};
	Place Nearest(Point2 p) const;

private:
	std::vector<double> knots;
	std::vector<Point2> points, bend, samples;
	bool closed;
	double length = 0, step = 0;
	Point2 Derivative(double s) const;
	size_t Piece(double s) const;
};

/// Corners as parts of circles, for `Line`s that are mostly straight.
Line Rounded(const std::vector<Point2>& corners, double radius, double grown = 0);

/// A curve in space through points, one about every `step` mm.
std::vector<Point3> Course(const std::vector<Point3>& through, double step, bool closed = false);

/// How far a point is from a surface, mm: positive outside, negative inside, smooth near it.
struct Form {
	std::function<double(Point3)> distance;
	Engine::Box bounds;

	Form Grown(double mm) const;
	Form Moved(Point3 by) const;
	Point3 Normal(Point3 p) const;
	Point3 OnSurface(Point3 p) const; // the nearest place on it
	/// Where a ray meets the surface from outside; nothing when it misses.
	std::optional<Point3> Hit(Point3 from, Point3 way, double reach = 1000) const;
};

/// The smaller of two distances, without a kink in its curvature where they change over.
double Blend(double a, double b, double round);
/// One or both of two forms, what one leaves of the other: their edge is rounded over about so many mm.
Form Join(const Form& a, const Form& b, double round);
Form Join(const Form& a, const Form& b, std::function<double(Point3)> round); // not the same everywhere
Form Common(const Form& a, const Form& b, double round);
Form Cut(const Form& a, const Form& tool, double round);

/// A body that is the same on both sides: as wide as `halfWidth` in the middle, drawn in towards its edges as seen from
/// the side (z, y). Where two edges meet, their roundings make one.
struct Edge {
	std::function<double(double z, double y)> depth; // inwards from the edge, mm
	std::function<double(double z, double y)> reach; // depth at which the full width is reached, mm
	double fullness = 3;                             // how boxy the way there is: 2 = an ellipse
};
Form Blow(const Engine::Box& bounds, std::function<double(double z, double y)> halfWidth, std::vector<Edge> edges);
/// A bent sheet. Its middle as seen from the side is a line (z, y); flattened, it has an outline (along that line, x).
struct Sheet {
	Line middle, outline;
	std::function<double(double along, double x)> bulge; // off the middle, to the right of its way, mm
	double thickness;
	double Off(Point3 p, double& along) const; // from the middle
	Point3 At(double along, double x, double off = 0) const;
	Form Solid(const Engine::Box& bounds) const; // with round edges
};
/// Straight through along one axis: its number, 0 = x; the outline is read as (z, y), (x, z), (x, y).
Form Through(const Line& outline, int axis, double from, double to);
Form Pipe(const std::vector<Point3>& through, std::function<double(double along)> radius); // along: 0..1
Form Egg(Point3 centre, Point3 halfSizes);
Form Half(Point3 at, Point3 outwards); // all behind a plane

} // namespace Torvella::Models
