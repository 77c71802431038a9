/*
 * Draws, joins and reshapes flat outlines, leaving union, difference, intersection and offsetting
 * to Clipper. For these `ToPaths` scales the rings to whole numbers, and `FromPaths` cleans, thins
 * and scales back what the library returns, so points can shift or vanish a little. Moving,
 * turning, mirroring and `Fine` work on the points directly. Areas must run anticlockwise and
 * holes clockwise, since both the outward normals and the non-zero filling depend on it.
 */
#include "outline.h"

#include <polyclipping/clipper.hpp>

namespace Torvella::Models {

using namespace ClipperLib;
using Engine::DegToRad;
using Engine::Pi;

/// The library counts in whole numbers.
static constexpr double UnitsPerMm = 1e5;

// Order and direction of the points are kept, so a hole is still a hole to the library.
static Paths ToPaths(const Outline& outline) {
	Paths paths;
	for (const Outline::Ring& ring : outline.rings) {
		Path& path = paths.emplace_back();
		for (const Vec2 p : ring) path.emplace_back(llround(p.x * UnitsPerMm), llround(p.y * UnitsPerMm));
	}
	return paths;
}

/// Marks the points between two others that it takes to stay that near to the line.
static void MarkNeeded(const Path& path, size_t from, size_t to, double tolerance, std::vector<bool>& needed) {
	double farthest = tolerance;
	size_t at = from;
	// `to` may equal the point count and then means the first point, which closes the ring.
	const IntPoint a = path[from], b = path[to % path.size()];
	// At least one unit, so that two ends on the same spot don't divide by zero.
	const double dx = double(b.X - a.X), dy = double(b.Y - a.Y), length = std::max(std::hypot(dx, dy), 1.0);
	for (size_t i = from + 1; i < to; ++i) {
		const double off = std::abs(dx * double(path[i].Y - a.Y) - dy * double(path[i].X - a.X)) / length;
		if (off > farthest) farthest = off, at = i;
	}
	// No point lies farther off than the tolerance, so the straight line can stand for them all.
	if (at == from) return;
	needed[at] = true;
	// The farthest point splits the run, and each half is measured against its own, shorter line.
	MarkNeeded(path, from, at, tolerance, needed);
	MarkNeeded(path, at, to, tolerance, needed);
}

/// Growing and joining leave more and more points on every arc.
static Path Tidied(const Path& path, double toleranceMm) {
	const size_t count = path.size();
	if (count < 8) return path;
	std::vector<bool> needed(count);
	for (int quarter = 0; quarter < 4; ++quarter) {
		// A ring has no ends to start from, so four points spread around it are kept in any case:
		// of 10 points, numbers 0, 2, 5 and 7.
		const size_t from = count * size_t(quarter) / 4;
		needed[from] = true;
		MarkNeeded(path, from, count * size_t(quarter + 1) / 4, toleranceMm * UnitsPerMm, needed);
	}
	Path tidy;
	for (size_t i = 0; i < count; ++i)
		if (needed[i]) tidy.push_back(path[i]);
	return tidy;
}

/// Without a tolerance it stays as round as `CircleSteps` makes it, small holes too.
static Outline FromPaths(Paths paths, std::optional<double> toleranceMm = {}) {
	CleanPolygons(paths, 0.003 * UnitsPerMm);
	// The default tolerance shrinks with the ring: a 2 mm circle has an area of about 3.14 mm²,
	// which gives 0.008 * 1.77 = 0.014 mm. The limit of 0.035 mm takes over from a circle of about
	// 5 mm.
	for (Path& path : paths)
		path =
			Tidied(path, toleranceMm.value_or(std::min(0.035, 0.008 * std::sqrt(std::abs(Area(path))) / UnitsPerMm)));
	Outline outline;
	for (const Path& path : paths) {
		// Cleaning can leave a ring with too few points to enclose anything.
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
	// Non-zero filling counts overlapping rings of one operand as a single area.
	clipper.Execute(how, result, pftNonZero, pftNonZero);
	return FromPaths(result);
}

// The sum is twice the signed area, negative for a clockwise ring, which is then reversed.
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
	// A sharp corner that would reach out beyond 4 times the offset is cut off; round ones stray
	// up to 0.04 mm from the true arc.
	ClipperOffset offset(4, 0.04 * UnitsPerMm);
	offset.AddPaths(ToPaths(*this), sharpCorners ? jtMiter : jtRound, etClosedPolygon);
	Paths result;
	offset.Execute(result, mm * UnitsPerMm);
	return FromPaths(result);
}

Outline Outline::Rounded(float outer, float inner) const {
	if (inner < 0) inner = outer;
	Outline round = *this;
	// Shrinking and growing back rounds the corners that stick out, but whatever is narrower than
	// twice `outer` disappears. The next line does the opposite, and closes gaps narrower than
	// twice `inner`.
	if (outer > 0) round = round.Grown(-outer, true).Grown(outer);
	if (inner > 0) round = round.Grown(inner, true).Grown(-inner);
	return round;
}

Outline Outline::Coarse(float mm) const { return FromPaths(ToPaths(*this), mm); }

/// Neighbouring pieces of an outline are one curved surface when they meet at less than this.
static constexpr float SmoothCosine = 0.805f; // 36°

// For an anticlockwise ring the right is outside: a bottom edge going (1, 0) gives (0, -1).
Vec2 RightOf(Vec2 way) { return Engine::Normalise(Vec2{way.y, -way.x} * 1000.f); }

std::vector<PieceNormals> NormalsOf(const Outline::Ring& ring) {
	const size_t count = ring.size();
	std::vector<Vec2> flat(count);
	for (size_t i = 0; i < count; ++i) flat[i] = RightOf(ring[(i + 1) % count] - ring[i]);
	std::vector<PieceNormals> normals(count);
	const auto length = [&](size_t piece) { return glm::distance(ring[piece], ring[(piece + 1) % count]); };
	// The tangent of the circle through three points; a piece much longer than its neighbour is straight and keeps its
	// own.
	const auto between = [&](size_t one, size_t other) {
		if (glm::dot(flat[one], flat[other]) < SmoothCosine) return flat[one];
		const float a = length(one), b = length(other);
		if (a > 3 * b) return flat[one];
		if (b > 3 * a) return flat[other];
		// The weights are crossed because the shorter piece lies closer to the tangent. With
		// lengths 1 and 2 the pieces' directions belong to places 0.5 before and 1 after the
		// point, and (2 * -0.5 + 1 * 1) / 3 = 0 is the point itself.
		return Engine::Normalise(flat[one] * b + flat[other] * a);
	};
	for (size_t i = 0; i < count; ++i) normals[i] = {between(i, (i + count - 1) % count), between(i, (i + 1) % count)};
	return normals;
}

Outline Outline::Fine(int pieces) const {
	Outline fine;
	for (const Ring& ring : rings) {
		const std::vector<PieceNormals> normals = NormalsOf(ring);
		Ring& bent = fine.rings.emplace_back();
		for (size_t i = 0; i < ring.size(); ++i) {
			const Vec2 a = ring[i], b = ring[(i + 1) % ring.size()];
			const float length = glm::distance(a, b);
			// The normals turned a quarter anticlockwise are the directions of travel; with the
			// piece's length they become the end tangents of a cubic Hermite curve.
			const Vec2 leave = Vec2{-normals[i].start.y, normals[i].start.x} * length,
					   arrive = Vec2{-normals[i].end.y, normals[i].end.x} * length;
			const int count = glm::dot(normals[i].start, normals[i].end) > 0.9999f ? 1 : pieces;
			// k = 0 gives the old corner itself, and the piece's end is left to the next piece.
			for (int k = 0; k < count; ++k) {
				const float t = float(k) / float(count), t2 = t * t, t3 = t2 * t;
				bent.push_back(a * (2 * t3 - 3 * t2 + 1) + leave * (t3 - 2 * t2 + t) + b * (3 * t2 - 2 * t3) +
							   arrive * (t3 - t2));
			}
		}
	}
	return fine;
}

template <class Change>
static Outline Each(Outline outline, Change change) {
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
	// Mirroring turns every ring's direction round, so the points are reversed to restore it.
	for (Ring& ring : mirrored.rings) std::reverse(ring.begin(), ring.end());
	return mirrored;
}

Outline Outline::Copies(const std::vector<Vec2>& places) const {
	Outline all;
	for (const Vec2 place : places)
		for (const Ring& ring : Moved(place).rings) all.rings.push_back(ring);
	// Union with nothing merges copies that overlap or touch.
	return all + Outline();
}

Outline Outline::Around(int count, float firstDegrees) const {
	Outline all;
	for (int i = 0; i < count; ++i)
		for (const Ring& ring : Turned(firstDegrees + 360.f * float(i) / float(count)).rings) all.rings.push_back(ring);
	return all + Outline();
}

int CircleSteps(float radius) {
	// A piece spanning twice this angle strays 0.05 mm at its middle. Radius 20 gives 0.0707 and
	// so 44.4 pieces, rounded up to 48; a multiple of four puts points on both axes.
	const float angle = std::acos(1 - 0.05f / std::max(radius, 0.3f));
	const int fewest = radius < 0.8f ? 16 : radius < 1.6f ? 24 : 32;
	return std::clamp(int(std::ceil(Pi / angle / 4)) * 4, fewest, 96);
}

Vec2 Polar(float radius, float degrees) {
	return {radius * std::cos(degrees * DegToRad), radius * std::sin(degrees * DegToRad)};
}

std::vector<Vec2> OnCircle(int count, float radius, float firstDegrees) {
	std::vector<Vec2> places;
	for (int i = 0; i < count; ++i) places.push_back(Polar(radius, firstDegrees + 360.f * float(i) / float(count)));
	return places;
}

Outline Circle(float diameter, Vec2 centre, int steps) {
	return Outline(OnCircle(steps ? steps : CircleSteps(diameter / 2), diameter / 2)).Moved(centre);
}

Outline Rectangle(float width, float height, Vec2 centre) {
	const float x = width / 2, y = height / 2;
	return Outline({{-x, -y}, {x, -y}, {x, y}, {-x, y}}).Moved(centre);
}

Outline Hexagon(float acrossFlats, Vec2 centre) {
	// The corners lie on a circle of this radius: 17 across flats gives 9.81, and 9.81 * sin 60° =
	// 8.5 is half of 17 again.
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
	// Without an inner circle the piece is a wedge that ends at the centre.
	if (innerDiameter <= 0) return pen.To(0, 0).Close();
	return pen.To(Polar(innerDiameter / 2, toDegrees)).ArcAbout({0, 0}, -sweep).Close();
}

Outline Hull(Vec2 centreA, float diameterA, Vec2 centreB, float diameterB) {
	const Vec2 way = centreB - centreA;
	const float distance = glm::length(way), difference = (diameterA - diameterB) / 2;
	const Outline ends = Circle(diameterA, centreA) + Circle(diameterB, centreB);
	// One circle lies within the other: there are no tangents, and the arc cosine below would have
	// no valid input.
	if (distance <= std::abs(difference)) return ends;
	// The tangent touches both circles at the same angle from the line of centres.
	const float heading = std::atan2(way.y, way.x) / DegToRad, lean = std::acos(difference / distance) / DegToRad;
	// Diameters 20 and 10 at a distance of 10 give a difference of 5 and a lean of 60°. The four
	// touching points fill the space between the circles.
	return ends +
		   Outline({centreA + Polar(diameterA / 2, heading + lean), centreA + Polar(diameterA / 2, heading - lean),
					centreB + Polar(diameterB / 2, heading - lean), centreB + Polar(diameterB / 2, heading + lean)});
}

Pen& Pen::To(Vec2 point) {
	// Leaves out a point that repeats the last one, so arcs and lines can meet without a piece of
	// no length.
	if (glm::distance(point, ring.back()) > 1e-4f) ring.push_back(point);
	return *this;
}

Pen& Pen::ArcAbout(Vec2 centre, float degrees) {
	const Vec2 from = ring.back() - centre;
	const float radius = glm::length(from), start = std::atan2(from.y, from.x) / DegToRad;
	// A share of the full circle's pieces: 90° at radius 10 takes 32 * 90 / 360 = 8.
	const int steps = std::max(2, int(std::ceil(float(CircleSteps(radius)) * std::abs(degrees) / 360)));
	for (int i = 1; i <= steps; ++i) To(centre + Polar(radius, start + degrees * float(i) / float(steps)));
	return *this;
}

Pen& Pen::ArcTo(Vec2 point, float bulge) {
	const Vec2 from = ring.back(), chord = point - from;
	const float length = glm::length(chord);
	if (std::abs(bulge) < 1e-3f || length < 1e-3f) return To(point);
	// The radius carries the bulge's sign. A chord of 20 with bulge 5 gives (100 + 25) / 10 =
	// 12.5, a centre 7.5 to the left of the chord and a sweep of 106°.
	const float radius = (length * length / 4 + bulge * bulge) / (2 * bulge);
	const Vec2 rightHand{chord.y / length, -chord.x / length};
	const Vec2 centre = (from + point) * 0.5f + rightHand * (bulge - radius);
	return ArcAbout(centre, 4 * std::atan(2 * bulge / length) / DegToRad).To(point);
}

} // namespace Torvella::Models
