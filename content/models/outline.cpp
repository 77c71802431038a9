#include "outline.h"

#include <polyclipping/clipper.hpp>

namespace Torvella::Models {

using namespace ClipperLib;
using Engine::DegToRad;
using Engine::Pi;

/// The library counts in whole numbers.
static constexpr double UnitsPerMm = 1e5;

static Paths ToPaths(const Outline& outline) {
	Paths paths;
	for (const Outline::Ring& ring : outline.rings) {
		Path& path = paths.emplace_back();
		for (const Vec2 p : ring) path.emplace_back(llround(p.x * UnitsPerMm), llround(p.y * UnitsPerMm));
	}
	return paths;
}

static Outline FromPaths(Paths paths) {
	CleanPolygons(paths, 0.003 * UnitsPerMm);
	Outline outline;
	for (const Path& path : paths) {
		if (path.size() < 3) continue;
		Outline::Ring& ring = outline.rings.emplace_back();
		for (const IntPoint p : path) ring.emplace_back(double(p.X) / UnitsPerMm, double(p.Y) / UnitsPerMm);
	}
	return outline;
}

static Outline Combined(ClipType how, const Outline& a, const Outline& b) {
	Clipper clipper;
	clipper.StrictlySimple(true);
	clipper.AddPaths(ToPaths(a), ptSubject, true);
	clipper.AddPaths(ToPaths(b), ptClip, true);
	Paths result;
	clipper.Execute(how, result, pftNonZero, pftNonZero);
	return FromPaths(result);
}

Outline::Outline(Ring corners) {
	float area = 0;
	for (size_t i = 0, last = corners.size() - 1; i < corners.size(); last = i++)
		area += corners[last].x * corners[i].y - corners[i].x * corners[last].y;
	if (area < 0) std::reverse(corners.begin(), corners.end());
	rings.push_back(std::move(corners));
}

Outline operator+(const Outline& a, const Outline& b) { return Combined(ctUnion, a, b); }
Outline operator-(const Outline& a, const Outline& b) { return Combined(ctDifference, a, b); }
Outline operator&(const Outline& a, const Outline& b) { return Combined(ctIntersection, a, b); }

Outline Outline::Grown(float mm, bool sharpCorners) const {
	ClipperOffset offset(4, 0.02 * UnitsPerMm);
	offset.AddPaths(ToPaths(*this), sharpCorners ? jtMiter : jtRound, etClosedPolygon);
	Paths result;
	offset.Execute(result, mm * UnitsPerMm);
	return FromPaths(result);
}

Outline Outline::Rounded(float outer, float inner) const {
	if (inner < 0) inner = outer;
	Outline round = *this;
	if (outer > 0) round = round.Grown(-outer, true).Grown(outer);
	if (inner > 0) round = round.Grown(inner, true).Grown(-inner);
	return round;
}

template <class Change> static Outline Each(Outline outline, Change change) {
	for (auto& ring : outline.rings)
		for (Vec2& point : ring) point = change(point);
	return outline;
}

Outline Outline::Moved(Vec2 by) const {
	return Each(*this, [&](Vec2 p) { return p + by; });
}

Outline Outline::Turned(float degrees) const {
	const float c = std::cos(degrees * DegToRad), s = std::sin(degrees * DegToRad);
	return Each(*this, [&](Vec2 p) { return Vec2{c * p.x - s * p.y, s * p.x + c * p.y}; });
}

Outline Outline::MirroredX() const {
	Outline mirrored = Each(*this, [](Vec2 p) { return Vec2{-p.x, p.y}; });
	for (Ring& ring : mirrored.rings) std::reverse(ring.begin(), ring.end());
	return mirrored;
}

Outline Outline::Copies(const std::vector<Vec2>& places) const {
	Outline all;
	for (const Vec2 place : places)
		for (const Ring& ring : Moved(place).rings) all.rings.push_back(ring);
	return all + Outline();
}

Outline Outline::Around(int count, float firstDegrees) const {
	Outline all;
	for (int i = 0; i < count; ++i)
		for (const Ring& ring : Turned(firstDegrees + 360.f * float(i) / float(count)).rings) all.rings.push_back(ring);
	return all + Outline();
}

int CircleSteps(float radius) {
	if (radius < 0.2f) return 8;
	const float angle = std::acos(1 - 0.04f / std::max(radius, 0.3f));
	return std::clamp(int(std::ceil(Pi / angle / 4)) * 4, 12, 128);
}

Vec2 Polar(float radius, float degrees) {
	return {radius * std::cos(degrees * DegToRad), radius * std::sin(degrees * DegToRad)};
}

std::vector<Vec2> OnCircle(int count, float radius, float firstDegrees) {
	std::vector<Vec2> places;
	for (int i = 0; i < count; ++i) places.push_back(Polar(radius, firstDegrees + 360.f * float(i) / float(count)));
	return places;
}

Outline Circle(float diameter, Vec2 centre) {
	return Outline(OnCircle(CircleSteps(diameter / 2), diameter / 2)).Moved(centre);
}

Outline Rectangle(float width, float height, Vec2 centre) {
	const float x = width / 2, y = height / 2;
	return Outline({{-x, -y}, {x, -y}, {x, y}, {-x, y}}).Moved(centre);
}

Outline Hexagon(float acrossFlats, Vec2 centre) {
	return Outline(OnCircle(6, acrossFlats / std::sqrt(3.f))).Moved(centre);
}

Outline Washer(float outerDiameter, float innerDiameter, Vec2 centre) {
	return Circle(outerDiameter, centre) - Circle(innerDiameter, centre);
}

Outline Slot(Vec2 from, Vec2 to, float width) { return Hull(from, width, to, width); }

Outline Arc(float outerDiameter, float innerDiameter, float fromDegrees, float toDegrees) {
	const float sweep = toDegrees - fromDegrees;
	Pen pen(Polar(outerDiameter / 2, fromDegrees));
	pen.ArcAbout({0, 0}, sweep);
	if (innerDiameter <= 0) return pen.To(0, 0).Close();
	return pen.To(Polar(innerDiameter / 2, toDegrees)).ArcAbout({0, 0}, -sweep).Close();
}

Outline Hull(Vec2 centreA, float diameterA, Vec2 centreB, float diameterB) {
	const Vec2 way = centreB - centreA;
	const float distance = glm::length(way), difference = (diameterA - diameterB) / 2;
	const Outline ends = Circle(diameterA, centreA) + Circle(diameterB, centreB);
	if (distance <= std::abs(difference)) return ends;
	// The tangent touches both circles at the same angle from the line of centres.
	const float heading = std::atan2(way.y, way.x) / DegToRad, lean = std::acos(difference / distance) / DegToRad;
	return ends + Outline({centreA + Polar(diameterA / 2, heading + lean), centreA + Polar(diameterA / 2, heading - lean),
						   centreB + Polar(diameterB / 2, heading - lean), centreB + Polar(diameterB / 2, heading + lean)});
}

Pen& Pen::To(Vec2 point) {
	if (glm::distance(point, ring.back()) > 1e-4f) ring.push_back(point);
	return *this;
}

Pen& Pen::ArcAbout(Vec2 centre, float degrees) {
	const Vec2 from = ring.back() - centre;
	const float radius = glm::length(from), start = std::atan2(from.y, from.x) / DegToRad;
	const int steps = std::max(2, int(std::ceil(float(CircleSteps(radius)) * std::abs(degrees) / 360)));
	for (int i = 1; i <= steps; ++i) To(centre + Polar(radius, start + degrees * float(i) / float(steps)));
	return *this;
}

Pen& Pen::ArcTo(Vec2 point, float bulge) {
	const Vec2 from = ring.back(), chord = point - from;
	const float length = glm::length(chord);
	if (std::abs(bulge) < 1e-3f || length < 1e-3f) return To(point);
	const float radius = (length * length / 4 + bulge * bulge) / (2 * bulge);
	const Vec2 rightHand{chord.y / length, -chord.x / length};
	const Vec2 centre = (from + point) * 0.5f + rightHand * (bulge - radius);
	const float half = std::atan2(length / 2, radius - bulge) / DegToRad;
	return ArcAbout(centre, 2 * half).To(point);
}

} // namespace Torvella::Models
