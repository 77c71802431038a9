/*
 * Makes skins from boxes, cut sheets and letters, and places, bends or repeats them. The makers
 * add their points with normals first, then join them by index through AddQuad and AddFace, which
 * wind triangles to suit the normals, so callers needn't care about the order of turning. Sheets
 * and letters face -z as they are made; Hung and Laid bring that front towards the room or
 * upwards, and Bent rolls it round a cylinder.
 */
#include "shapes.h"

#include "signs.h"

namespace Torvella::Models {

using Engine::Vec3;

/// Adds a triangle that is seen from where the normals point.
static void AddFace(Skin& skin, uint32_t a, uint32_t b, uint32_t c) {
	// The sum of the three normals decides the side, so they must be in the skin before the face
	// is added, and must not cancel out.
	const Vec3 out = skin.normals[a] + skin.normals[b] + skin.normals[c];
	const Point3 way = glm::cross(skin.points[b] - skin.points[a], skin.points[c] - skin.points[a]);
	if (glm::dot(way, Point3(out)) < 0) std::swap(b, c);
	skin.corners.insert(skin.corners.end(), {a, b, c});
}

// The four points go round the quad in either direction; it is split from a to c, and each half is
// wound by itself.
static void AddQuad(Skin& skin, uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
	AddFace(skin, a, b, c);
	AddFace(skin, a, c, d);
}

Skin SoftBox(Point3 min, Point3 max, double edge) {
	// A corner has a point on each of the three faces that meet there. Corners are numbered by bits: x, y, z.
	Skin skin;
	for (int corner = 0; corner < 8; ++corner)
		for (int face = 0; face < 3; ++face) {
			Point3 p, normal(0);
			for (int axis = 0; axis < 3; ++axis) {
				const bool high = corner >> axis & 1;
				p[axis] = (high ? max : min)[axis];
				if (axis == face)
					normal[axis] = high ? 1 : -1;
				else
					p[axis] += high ? -edge : edge;
			}
			skin.points.push_back(p);
			skin.normals.emplace_back(normal);
		}
	const auto point = [](int corner, int face) { return uint32_t(corner * 3 + face); };
	for (int axis = 0; axis < 3; ++axis) {
		const int u = 1 << (axis + 1) % 3, v = 1 << (axis + 2) % 3, w = 1 << axis;
		for (const int side : {0, w})
			AddQuad(skin, point(side, axis), point(side | u, axis), point(side | u | v, axis), point(side | v, axis));
		// Without an edge the strips and corner pieces would have no area. Leaving them out gives
		// 12 triangles instead of 12 + 24 + 8 = 44; the 24 points are the same.
		if (edge <= 0) continue;
		for (const int from : {0, u, v, u | v}) // the four edges along this axis
			AddQuad(skin, point(from, (axis + 1) % 3), point(from | w, (axis + 1) % 3), point(from | w, (axis + 2) % 3),
					point(from, (axis + 2) % 3));
	}
	for (int corner = 0; corner < 8 && edge > 0; ++corner)
		AddFace(skin, point(corner, 0), point(corner, 1), point(corner, 2));
	return skin;
}

/// The corner between two pieces of a ring, moved inwards.
static Vec2 Inset(const Outline::Ring& ring, size_t i, float mm) {
	const size_t n = ring.size();
	const Vec2 before = RightOf(ring[i] - ring[(i + n - 1) % n]), after = RightOf(ring[(i + 1) % n] - ring[i]);
	// Where the ring runs straight on, the point moves by just `mm`; at a right angle, by `mm`
	// from both pieces. The floor of 0.4 keeps sharp corners from shooting off: with unit normals
	// none moves further than about 2.24 times `mm`.
	return ring[i] - (before + after) * (mm / std::max(1 + glm::dot(before, after), 0.4f));
}

Skin Cutout(const Outline& outline, double thickness, double edge, Back back) {
	Skin skin;
	const float inset = thickness > 0 ? float(edge) : 0;
	const auto add = [&](Vec2 p, double z, Vec3 normal) {
		skin.points.push_back({p.x, p.y, -z});
		skin.normals.push_back(normal);
		return uint32_t(skin.points.size() - 1);
	};
	// These points must come first and in the order of the rings, because the indices from Fill
	// and `front` below count on it.
	for (const Outline::Ring& ring : outline.rings)
		for (size_t i = 0; i < ring.size(); ++i) add(Inset(ring, i, inset), thickness, {0, 0, -1});
	const std::vector<uint32_t> cover = Fill(outline);
	for (size_t i = 0; i < cover.size(); i += 3) AddFace(skin, cover[i], cover[i + 1], cover[i + 2]);
	if (thickness <= 0) return skin;

	if (back == Back::Seen) {
		const uint32_t first = uint32_t(skin.points.size());
		for (const Outline::Ring& ring : outline.rings)
			for (const Vec2 p : ring) add(p, 0, {0, 0, 1});
		for (size_t i = 0; i < cover.size(); i += 3)
			AddFace(skin, first + cover[i], first + cover[i + 1], first + cover[i + 2]);
	}
	uint32_t front = 0;
	for (const Outline::Ring& ring : outline.rings) {
		const std::vector<PieceNormals> normals = NormalsOf(ring);
		for (size_t i = 0; i < ring.size(); ++i) {
			const size_t next = (i + 1) % ring.size();
			// Every piece gets four points of its own, so that two pieces can meet in a sharp
			// corner with different normals.
			const Vec3 start(normals[i].start, 0), end(normals[i].end, 0);
			const uint32_t a = add(ring[i], 0, start), b = add(ring[next], 0, end),
						   c = add(ring[next], thickness - edge, end), d = add(ring[i], thickness - edge, start);
			AddQuad(skin, a, b, c, d);
			// The slope between side and front borrows its normals from both, and the shading
			// blends them into a round edge. With a thickness of 3 and an edge of 0.8 it runs from
			// 2.2 to 3, so the thickness has to exceed the edge.
			AddQuad(skin, d, c, front + uint32_t(next), front + uint32_t(i));
		}
		front += uint32_t(ring.size());
	}
	return skin;
}

// Letters

Skin Lettering(std::string_view text, double height, double pen) {
	Skin skin;
	const double unit = height / 6, half = pen * height / 2, gap = 1.5;
	double x = 0;
	const auto line = [&](Point2 from, Point2 to) {
		// Strokes run on by 0.85 of half the pen at both ends, so that those which meet at an
		// angle overlap. Two equal points in a row would have no direction.
		const Point2 way = glm::normalize(to - from) * half * 0.85,
					 across = glm::normalize(Point2{-way.y, way.x}) * half;
		const uint32_t first = uint32_t(skin.points.size());
		for (const Point2 p : {from - way - across, to + way - across, to + way + across, from - way + across}) {
			skin.points.push_back({p, 0});
			skin.normals.push_back({0, 0, -1});
		}
		AddQuad(skin, first, first + 1, first + 2, first + 3);
	};
	for (const char letter : text) {
		const Sign* sign = FindSign(letter);
		if (!sign) {
			// A character without a sign, whatever it is, leaves a space of 2.5 units.
			x += 2.5;
			continue;
		}
		for (const std::vector<Vec2>& stroke : sign->strokes)
			for (size_t k = 1; k < stroke.size(); ++k)
				line(Point2{x + stroke[k - 1].x, stroke[k - 1].y} * unit, Point2{x + stroke[k].x, stroke[k].y} * unit);
		x += sign->width + gap;
	}
	// `x` is still in units and includes the gap after the last letter, which doesn't count for
	// the middle.
	for (Point3& p : skin.points) p.x -= (x - gap) * unit / 2;
	return skin;
}

// Places

Skin Placed(Skin skin, Point3 at, Vec3 degrees) {
	const Engine::Quat turn = Engine::Euler(degrees);
	for (Point3& p : skin.points) p = at + glm::dquat(turn) * p;
	for (Vec3& normal : skin.normals) normal = turn * normal;
	return skin;
}

Skin Hung(Skin skin, Point3 at, double leanDegrees) {
	// The lean comes first, in the plane of the drawing; the half turn then brings the front from
	// -z to +z and reverses x.
	return Placed(Placed(std::move(skin), Point3(0), {0, 0, float(leanDegrees)}), at, {0, 180, 0});
}

Skin Laid(Skin skin, Point3 at, double degrees) {
	// The quarter turn makes the front look up and sends the drawing's top to +z; the 180 degrees
	// then point it to the back wall.
	return Placed(Placed(std::move(skin), Point3(0), {90, 0, 0}), at, {0, float(180 - degrees), 0});
}

Skin Bent(Skin skin, double radius, Point3 axis) {
	skin = Hung(std::move(skin), Point3(0));
	for (size_t i = 0; i < skin.points.size(); ++i) {
		Point3& p = skin.points[i];
		// x becomes a length along the curve: with a radius of 100, 157 mm lead a quarter of the
		// way round. z is lost, so a thick skin would collapse into the surface. Triangles stay
		// flat between their points, and wide ones cut into the cylinder.
		const Point3 out{std::sin(p.x / radius), 0, std::cos(p.x / radius)};
		skin.normals[i] = out;
		p = axis + out * radius + Point3{0, p.y, 0};
	}
	return skin;
}

Skin Copies(const Skin& skin, const std::vector<Point3>& places) {
	Skin all;
	for (const Point3 place : places) all.Add(Placed(skin, place));
	return all;
}

} // namespace Torvella::Models
