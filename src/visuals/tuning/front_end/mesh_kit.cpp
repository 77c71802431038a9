/*
 * Turns outlines, profiles and paths into triangle meshes. An operation lays points and triangles
 * into a Shape of its own, sheet by sheet, and gives every point a partner on the hidden side,
 * from which the sheet learns which way to face. Ctx::Add then scales, mirrors and places the
 * finished shape and creates its object. Helix and Sweep only work out a path and leave the
 * surface to Tube.
 */
#include "visuals/tuning/front_end/mesh_kit.h"

#include <algorithm>

namespace Torvella::AllodolaSim::AllodolaFrontEnd {

using namespace Engine;

// Outlines

void Circle(Outline& outline, Vec2 centre, float radius, int points) {
	// The first point is not repeated at the end: whoever joins up the outline closes it.
	for (int k = 0; k < points; ++k) {
		const float angle = 2 * Pi * float(k) / float(points);
		outline.push_back(centre + radius * Vec2(std::cos(angle), std::sin(angle)));
	}
}

// Twice the signed area of the triangle o, a, b: positive for a left turn, 0 if the three lie on
// one line.
static float Cross(Vec2 o, Vec2 a, Vec2 b) { return (a.x - o.x) * (b.y - o.y) - (a.y - o.y) * (b.x - o.x); }

// Sorted by x, then y, the points are walked forwards for one side and backwards for the other,
// dropping every point that does not make a left turn. Duplicates and points on a straight edge go
// too. The square (0,0), (0,1), (1,0), (1,1) keeps (0,0), (1,0) on the way out and (1,1), (0,1) on
// the way back. There must be at least one point.
Outline Hull(Outline points) {
	std::ranges::sort(points, [](Vec2 a, Vec2 b) { return a.x != b.x ? a.x < b.x : a.y < b.y; });
	Outline hull;
	const auto run = [&](auto from, auto to) { // one side of it, without its last point
		// Points of the first side lie below `start` and can't be popped by the second.
		const size_t start = hull.size();
		for (; from != to; ++from) {
			while (hull.size() >= start + 2 && Cross(hull.end()[-2], hull.back(), *from) <= 0) hull.pop_back();
			hull.push_back(*from);
		}
		// The other side begins with this point; kept, it would be in the hull twice.
		hull.pop_back();
	};
	run(points.begin(), points.end());
	run(points.rbegin(), points.rend());
	return hull;
}

// The mean of the points, not of the area: it leans towards finely divided arcs, but stays inside
// a convex outline. Must not get an empty one.
static Vec2 Middle(const Outline& outline) {
	Vec2 sum(0);
	for (const Vec2 point : outline) sum += point;
	return sum / float(outline.size());
}

static Vec3 At(float x, Vec2 point) { return {x, point.x, point.y}; }

struct Across {
	Vec3 u, w; // square to an axis and to each other
};
static Across Basis(Vec3 axis) {
	// The axis must have length 1 for this test. Close to vertical, a cross product with Up would
	// shrink to nothing, so Forward takes over.
	const Vec3 u = Normalise(glm::cross(axis, std::abs(axis.y) < 0.9f ? Up : Forward));
	return {u, Normalise(glm::cross(axis, u))};
}

// Surfaces

/// Points and triangles, drawn sheet by sheet. A sheet has one winding all over; with every point goes another one on
/// its hidden side, and `EndSheet` turns the sheet away from those.
class Shape {
public:
	std::vector<Vec3> points;
	std::vector<uint32_t> corners;

	uint32_t Add(Vec3 point, Vec3 hidden) {
		points.push_back(point);
		behind.push_back(hidden);
		return uint32_t(points.size()) - 1;
	}
	/// A closed ring of `sides` points and the first again. Returns the number of the first.
	uint32_t AddRing(Vec3 centre, Vec3 u, Vec3 w, int sides, Vec3 hidden) {
		// `u` and `w` carry the radius in their length. With the first point repeated, a ring has
		// sides + 1 points and Band joins two of them without `closed`.
		const uint32_t first = uint32_t(points.size());
		for (int k = 0; k <= sides; ++k) {
			const float angle = 2 * Pi * float(k) / float(sides);
			Add(centre + u * std::cos(angle) + w * std::sin(angle), hidden);
		}
		return first;
	}
	void Quad(uint32_t a, uint32_t b, uint32_t c, uint32_t d) { // a beside b, c beside d
		// Both triangles run along the edge b-c, in opposite directions, which gives them the same
		// winding.
		corners.insert(corners.end(), {a, c, b, b, c, d});
	}
	/// Between two rows of points; a closed one goes on to its first.
	void Band(uint32_t row, uint32_t next, uint32_t count, bool closed = false) {
		for (uint32_t k = 0; k + 1 < count; ++k) Quad(row + k, row + k + 1, next + k, next + k + 1);
		if (closed) Quad(row + count - 1, row, next + count - 1, next);
	}
	void Fan(uint32_t centre, uint32_t row, uint32_t count) { // the row is closed
		for (uint32_t k = 0; k < count; ++k) corners.insert(corners.end(), {centre, row + k, row + (k + 1) % count});
	}
	/// A flat face with points of its own, so that its edge is sharp.
	void AddFace(Vec3 centre, const std::vector<Vec3>& rim, Vec3 hidden) {
		// End the sheet before calling this, or its triangles are judged and turned together with
		// the face. The fan fills the face correctly only if the whole rim can be seen from the
		// centre.
		const uint32_t middle = Add(centre, hidden);
		for (const Vec3 point : rim) Add(point, hidden);
		Fan(middle, middle + 1, uint32_t(rim.size()));
		EndSheet();
	}
	void EndSheet() {
		// Each triangle votes with its normal, as long as twice its area, against the way from the
		// hidden points to its corners. One sum decides for the whole sheet, so a few triangles
		// that point the wrong way in a hollow do no harm, but sheets with different windings must
		// be ended separately.
		float outwards = 0;
		for (size_t i = sheet; i < corners.size(); i += 3) {
			const uint32_t a = corners[i], b = corners[i + 1], c = corners[i + 2];
			const Vec3 across = glm::cross(points[b] - points[a], points[c] - points[a]);
			outwards += glm::dot(across, points[a] + points[b] + points[c] - behind[a] - behind[b] - behind[c]);
		}
		if (outwards < 0)
			for (size_t i = sheet; i < corners.size(); i += 3) std::swap(corners[i + 1], corners[i + 2]);
		sheet = corners.size();
	}

private:
	std::vector<Vec3> behind; // for each point
	size_t sheet = 0;         // where the one that is being drawn begins
};

void Ctx::Add(const std::string& name, const Shape& shape, MaterialPtr material) const {
	// Points go from millimetres to metres in the frame's space and from there into the parent's,
	// as the two nodes stand at this moment.
	const Mat4 toParent = parent.WorldInverse() * frame.World();
	const auto mesh = std::make_shared<Mesh>(name);
	for (const Vec3 point : shape.points)
		mesh->vertices.push_back(TransformPoint(toParent, c + point * Vec3(mirror ? -0.001f : 0.001f, 0.001f, 0.001f)));
	mesh->submeshes.push_back(shape.corners);
	// Mirroring x turns every triangle inside out; swapping two corners puts the winding right
	// again. EndSheet has judged the shape unmirrored, so this has to come on top.
	if (mirror)
		for (size_t i = 0; i < shape.corners.size(); i += 3)
			std::swap(mesh->submeshes[0][i + 1], mesh->submeshes[0][i + 2]);
	// Normals depend on both the final places and the final winding, so they come after the swap.
	mesh->RecalculateNormals();
	mesh->Changed();
	MeshRenderer::Create(name, &parent, mesh, {std::move(material)});
}

void Ctx::Lathe(const std::string& name, Vec3 start, Vec3 axis, const Profile& profile, int sides,
				MaterialPtr material) const {
	// With length 1, the profile's places count as millimetres along the axis.
	axis = Normalise(axis);
	const auto [u, w] = Basis(axis);
	const auto [low, high] = std::ranges::minmax(profile, {}, &Vec2::x);
	// One hidden point serves the whole profile: on the axis, halfway between its lowest and
	// highest place. For a cylinder 20 long it lies at 10, behind both ends and the wall alike.
	const Vec3 inside = start + axis * ((low.x + high.x) / 2);
	Shape shape;
	uint32_t last = 0;
	for (const Vec2 station : profile) {
		const uint32_t ring = shape.AddRing(start + axis * station.x, u * station.y, w * station.y, sides, inside);
		// Only the very first ring has number 0 and no ring before it to join.
		if (ring > 0) shape.Band(last, ring, uint32_t(sides) + 1);
		last = ring;
	}
	shape.EndSheet();
	Add(name, shape, std::move(material));
}

void Ctx::Extrude(const std::string& name, const Outline& outline, float x0, float x1, MaterialPtr material) const {
	const Vec2 middle = Middle(outline);
	const uint32_t count = uint32_t(outline.size());
	Shape shape;
	for (const float x : {-x0, -x1})
		for (const Vec2 point : outline) shape.Add(At(x, point), At(x, middle));
	// The wall's hidden points lie in the same plane as its points, so it is judged purely
	// sideways. The two faces get theirs at half the thickness and are judged along x.
	shape.Band(0, count, count, true);
	shape.EndSheet();
	for (const float x : {-x0, -x1}) {
		std::vector<Vec3> rim;
		for (const Vec2 point : outline) rim.push_back(At(x, point));
		shape.AddFace(At(x, middle), rim, At(-(x0 + x1) / 2, middle));
	}
	Add(name, shape, std::move(material));
}

/// The outline drawn in by so much.
static Outline Inset(const Outline& outline, float band) {
	const Vec2 middle = Middle(outline);
	const size_t count = outline.size();
	Outline inset;
	for (size_t k = 0; k < count; ++k) {
		const Vec2 here = outline[k], before = outline[(k + count - 1) % count], next = outline[(k + 1) % count];
		// The sum of the directions into and out of the point runs along the outline there; square
		// to it lies the way in. Neighbouring points must differ, or there is no direction to
		// take. The band is measured along this line, so it narrows at sharp corners: 4 at a right
		// angle leaves about 2.8 from each edge.
		const Vec2 way = Normalise(here - before) + Normalise(next - here);
		const Vec2 inwards = Normalise(Vec2(-way.y, way.x));
		inset.push_back(here + (glm::dot(middle - here, inwards) < 0 ? -inwards : inwards) * band);
	}
	return inset;
}

void Ctx::Frame(const std::string& name, const Outline& outline, float band, float x0, float x1,
				MaterialPtr material) const {
	const Vec2 middle = Middle(outline);
	const Outline inset = Inset(outline, band);
	const uint32_t count = uint32_t(outline.size());
	const float half = -(x0 + x1) / 2;
	Shape shape;
	// Joins two outlines of equally many points as a sheet with points of its own. `hidden` gives
	// each point's partner.
	const auto wall = [&](float from, const Outline& one, float to, const Outline& other, const auto& hidden) {
		const uint32_t first = uint32_t(shape.points.size());
		for (const Vec2 point : one) shape.Add(At(from, point), hidden(point));
		for (const Vec2 point : other) shape.Add(At(to, point), hidden(point));
		shape.Band(first, first + count, count, true);
		shape.EndSheet();
	};
	for (const float x : {-x0, -x1}) wall(x, outline, x, inset, [&](Vec2 point) { return At(half, point); });
	wall(-x0, outline, -x1, outline, [&](Vec2) { return At(half, middle); });
	// This wall looks into the opening, so its hidden side is outwards, in the metal: each partner
	// is pushed 50 away from the middle.
	wall(-x0, inset, -x1, inset, [&](Vec2 point) { return At(half, point + 50.f * Normalise(point - middle)); });
	Add(name, shape, std::move(material));
}

void Ctx::Box(const std::string& name, Vec3 centre, const std::array<Vec3, 3>& axes, Vec3 half,
			  MaterialPtr material) const {
	Shape shape;
	for (int axis = 0; axis < 3; ++axis)
		for (const float side : {-1.f, 1.f}) {
			// The index runs on to axis + 2 and wraps round, so the other two axes span each face.
			// `half` goes with the axes in their given order.
			const auto edge = [&](int k) { return Normalise(axes[size_t(k % 3)]) * half[k % 3]; };
			const Vec3 face = centre + edge(axis) * side, u = edge(axis + 1), w = edge(axis + 2);
			const uint32_t first = shape.Add(face - u - w, centre);
			for (const Vec3 corner : {face + u - w, face - u + w, face + u + w}) shape.Add(corner, centre);
			shape.Quad(first, first + 1, first + 2, first + 3);
			shape.EndSheet();
		}
	Add(name, shape, std::move(material));
}

void Ctx::SuperPrism(const std::string& name, Vec3 centre, Vec3 tangential, Vec3 radial, Vec2 half, float x0, float x1,
					 float exponent, MaterialPtr material) const {
	constexpr int Points = 36;
	// Raises cosine and sine to 2 / exponent, keeping the sign apart because a negative number has
	// no real fractional power. An exponent of 2 gives an ellipse; with 4, the 0.71 at 45 degrees
	// becomes 0.84 and the corner fills out.
	const auto soft = [&](float v) { return std::copysign(std::pow(std::abs(v), 2 / exponent), v); };
	const auto middle = [&](float x) { return Vec3(x, centre.y, centre.z); };
	Shape shape;
	std::vector<Vec3> rims[2];
	for (const int end : {0, 1})
		for (int j = 0; j < Points; ++j) {
			const float angle = 2 * Pi * float(j) / Points, x = end ? x1 : x0;
			// The two directions are used as they come, so they must have length 1 for `half` to
			// be in millimetres. x0 and x1 are not negated here, unlike in Extrude.
			rims[end].push_back(middle(x) + tangential * (half.x * soft(std::cos(angle))) +
								radial * (half.y * soft(std::sin(angle))));
			shape.Add(rims[end].back(), middle(x));
		}
	shape.Band(0, Points, Points, true);
	shape.EndSheet();
	for (const int end : {0, 1}) shape.AddFace(middle(end ? x1 : x0), rims[end], middle((x0 + x1) / 2));
	Add(name, shape, std::move(material));
}

void Ctx::Knurl(const std::string& name, Vec3 start, Vec3 axis, float outer, float inner, float length, int ribs,
				MaterialPtr material) const {
	axis = Normalise(axis);
	const auto [u, w] = Basis(axis);
	const uint32_t count = uint32_t(2 * ribs);
	Shape shape;
	for (const float t : {0.f, length})
		for (uint32_t k = 0; k < count; ++k) {
			// Even points lie on the ribs, odd ones in the grooves: 24 ribs make 48 points, 7.5
			// degrees apart.
			const float angle = 2 * Pi * float(k) / float(count), radius = k % 2 == 0 ? outer : inner;
			const Vec3 middle = start + axis * t;
			shape.Add(middle + (u * std::cos(angle) + w * std::sin(angle)) * radius, middle);
		}
	shape.Band(0, count, count, true);
	shape.EndSheet();
	for (const uint32_t end : {0u, 1u}) {
		// The cap uses the wall's own ring again. Those points have partners in the same plane,
		// which say nothing about the direction along the axis; the new centre, with its partner
		// at half the length, decides alone.
		shape.Fan(shape.Add(start + axis * (float(end) * length), start + axis * (length / 2)), end * count, count);
		shape.EndSheet();
	}
	Add(name, shape, std::move(material));
}

namespace {

/// One face of a holed disc: a grid of points in rings, with the cells that lie in a hole left out.
struct DiscGrid {
	static constexpr int Bands = 34, Steps = 240, Row = Steps + 1;
	std::vector<Vec2> points;                         // (y, z), ring by ring
	// These point into the vector given to the constructor, which must outlive the grid.
	std::vector<const Ctx::Hole*> cells;              // in which hole, or null
	const Ctx::Hole* Cell(int band, int step) const { // none beyond the rims
		// Steps wrap round the disc, -1 to 239 and 240 to 0; adding Steps first keeps the
		// remainder from going negative.
		return band < 0 || band >= Bands ? nullptr : cells[size_t(band * Steps + (step + Steps) % Steps)];
	}
	Vec2 Point(int band, int step) const { return points[size_t(band * Row + step)]; }

	DiscGrid(float inner, float outer, int lobes, float lobeDepth, const std::vector<Ctx::Hole>& holes) {
		const auto at = [&](float band, float step) {
			const float angle = 2 * Pi * step / Steps;
			// Swings between `outer` and `outer - lobeDepth`, starting at `outer` straight ahead.
			// As the bands are mixed between the radii, the wave fades inwards and the inner rim
			// stays a true circle.
			const float rim = outer - lobeDepth * 0.5f * (1 - std::cos(float(lobes) * angle));
			return glm::mix(inner, rim, band / Bands) * Vec2(std::sin(angle), std::cos(angle));
		};
		// Cells come first, since OntoEdge looks at them to place the points. A cell belongs to a
		// hole if its middle does; where holes overlap, the first in the list has it.
		for (int band = 0; band < Bands; ++band)
			for (int step = 0; step < Steps; ++step) {
				const Vec2 middle = at(float(band) + 0.5f, float(step) + 0.5f);
				const auto in = [&](const Ctx::Hole& hole) { return glm::distance(middle, hole.centre) < hole.radius; };
				const auto hole = std::ranges::find_if(holes, in);
				cells.push_back(hole == holes.end() ? nullptr : &*hole);
			}
		for (int band = 0; band <= Bands; ++band)
			for (int step = 0; step <= Steps; ++step)
				points.push_back(OntoEdge(band, step, at(float(band), float(step))));
	}

private:
	/// Points round a hole move on to its edge: it is round, not a stair of cells.
	Vec2 OntoEdge(int band, int step, Vec2 point) const {
		const Ctx::Hole* around[] = {Cell(band, step), Cell(band - 1, step), Cell(band, step - 1),
									 Cell(band - 1, step - 1)};
		const auto [least, most] = std::ranges::minmax(around);
		// Null counts as the least: if all four cells lie in holes, or none does, the point stays.
		// Otherwise it is on the border and moves to the hole's radius: with radius 4, a point 3.2
		// from the centre goes out to 4.
		return least || !most ? point : most->centre + Normalise(point - most->centre) * most->radius;
	}
};

} // namespace

void Ctx::HoledDisc(const std::string& name, float x0, float x1, float inner, float outer, int lobes, float lobeDepth,
					const std::vector<Hole>& holes, MaterialPtr material) const {
	constexpr int Bands = DiscGrid::Bands, Steps = DiscGrid::Steps;
	constexpr uint32_t Row = DiscGrid::Row;
	const DiscGrid grid(inner, outer, lobes, lobeDepth, holes);
	const float half = -(x0 + x1) / 2;
	Shape shape;
	for (const float x : {-x0, -x1}) {
		const uint32_t first = uint32_t(shape.points.size());
		for (const Vec2 point : grid.points) shape.Add(At(x, point), At(half, point));
		for (int band = 0; band < Bands; ++band)
			for (int step = 0; step < Steps; ++step) {
				const uint32_t corner = first + uint32_t(band) * Row + uint32_t(step);
				// A cell in a hole gets no quad, but its points are still added, so that the
				// numbering by row holds.
				if (!grid.Cell(band, step)) shape.Quad(corner, corner + 1, corner + Row, corner + Row + 1);
			}
		shape.EndSheet();
	}
	for (const int band : {Bands, 0}) {
		const uint32_t first = uint32_t(shape.points.size());
		for (const float x : {-x0, -x1})
			for (int step = 0; step <= Steps; ++step) {
				const Vec2 point = grid.Point(band, step);
				// The outer wall has its hidden side at the axis. The inner one looks at the axis,
				// so its partners lie further out, at three times the radius.
				shape.Add(At(x, point), band ? Vec3(half, 0, 0) : At(half, 3.f * point));
			}
		shape.Band(first, first + Row, Row);
		shape.EndSheet();
	}
	Add(name, shape, std::move(material));
}

// Tubes

void Ctx::Tube(const std::string& name, const std::vector<Vec3>& path, float radius, int sides,
			   MaterialPtr material) const {
	// The path needs at least two points.
	Shape shape;
	Vec3 normal(0);
	const size_t last = path.size() - 1;
	const uint32_t row = uint32_t(sides) + 1;
	for (size_t i = 0; i <= last; ++i) {
		// Inside the path the direction runs from the point before to the one after, which halves
		// each bend; at the ends there is only one neighbour.
		const Vec3 way = Normalise(path[std::min(i + 1, last)] - path[i ? i - 1 : 0]);
		// Takes the previous normal and removes what points along the new direction. That leaves
		// nothing if the path turns right into the normal, so bends need enough points.
		normal = i ? Normalise(normal - way * glm::dot(normal, way)) : Basis(way).u; // carried along without twisting
		const uint32_t ring = shape.AddRing(path[i], normal * radius, glm::cross(way, normal) * radius, sides, path[i]);
		if (i) shape.Band(ring - row, ring, row);
	}
	shape.EndSheet();
	for (const size_t end : {size_t(0), last}) {
		const Vec3 inwards = Normalise(path[end ? last - 1 : 1] - path[end]);
		// Ring number i begins at i * row, as nothing but rings has been added before the caps.
		// The fan skips a ring's repeated last point.
		shape.Fan(shape.Add(path[end], path[end] + inwards), uint32_t(end) * row, uint32_t(sides));
		shape.EndSheet();
	}
	Add(name, shape, std::move(material));
}

void Ctx::Helix(const std::string& name, Vec3 from, Vec3 to, float radius, float wire, float turns,
				MaterialPtr material) const {
	constexpr int Sides = 8, StepsPerTurn = 20;
	const float length = glm::distance(from, to);
	const Vec3 axis = Normalise(to - from);
	const auto [u, w] = Basis(axis);
	// Rounded up, so `turns` may be broken but must be above 0: 6 turns give 120 steps.
	const int steps = CeilToInt(turns * StepsPerTurn);
	std::vector<Vec3> path;
	for (int i = 0; i <= steps; ++i) {
		const float t = float(i) / float(steps), angle = 2 * Pi * turns * t;
		// `wire` is a radius. Starting and ending that far inside keeps the coil's thickness
		// between `from` and `to`, where it would otherwise sink into the seats.
		path.push_back(from + axis * (wire + (length - 2 * wire) * t) +
					   (u * std::cos(angle) + w * std::sin(angle)) * radius);
	}
	Tube(name, path, wire, Sides, std::move(material));
}

void Ctx::Sweep(const std::string& name, const std::vector<Vec3>& points, float radius, int sides,
				MaterialPtr material) const {
	constexpr float StepMm = 4;
	std::vector<Vec3> path;
	const size_t last = points.size() - 1;
	for (size_t i = 0; i < last; ++i) {
		// At the ends, where a neighbour is lacking, the end point itself stands in for it.
		const Vec3 a = points[i ? i - 1 : 0], b = points[i], c = points[i + 1], d = points[std::min(i + 2, last)];
		const int steps = std::max(2, CeilToInt(glm::distance(b, c) / StepMm));
		// Stops short of c, because the next stretch begins there: 50 mm are cut into 13 steps,
		// from 0/13 to 12/13. The last point of all is added after the loop.
		for (int k = 0; k < steps; ++k) { // a curve through b and c, with an eye to their neighbours
			const float s = float(k) / float(steps);
			path.push_back(0.5f * (2.f * b + (c - a) * s + (2.f * a - 5.f * b + 4.f * c - d) * (s * s) +
								   (3.f * b - a - 3.f * c + d) * (s * s * s)));
		}
	}
	path.push_back(points[last]);
	Tube(name, path, radius, sides, std::move(material));
}

} // namespace Torvella::AllodolaSim::AllodolaFrontEnd
