/*
 * Bodies are held as functions that give the distance to their surface, each with a box that
 * bounds it, and nothing is meshed until `Cast`. Moves and joins wrap the functions they are
 * given, so one question at the top runs down through the nest. The boxes count as much as the
 * distances: `Melt` skips lumps by them and `Mould` lays its grid round them, so a box too small
 * cuts the body off. `Cast` lets `Mould` find the surface, thins the triangles and then sets the
 * normals; `Moulded` runs `Cast` first and asks the lump again for its normals.
 */
#include "cast.h"

#include "thinning.h"

namespace Torvella::Models {

using Engine::Box;
using Engine::DegToRad;

static Box Larger(const Box& box, float mm) { return {box.min - mm, box.max + mm}; }

/// Outline plane and height of a point.
static Vec3 OnAxis(Along axis, Vec3 p) {
	return axis == Along::X ? Vec3{p.z, p.y, p.x} : axis == Along::Y ? Vec3{p.x, p.z, p.y} : p;
}
static Box BoxOnAxis(Along axis, const Box& box) {
	Box turned;
	turned.Add(OnAxis(axis, box.min)); // the map is its own reverse
	turned.Add(OnAxis(axis, box.max));
	return turned;
}

/// Distance to an outline, kept on a fine grid once it was asked for: outlines have hundreds of corners, and every
/// layer of a prism asks for the same places.
class FlatDistance {
public:
	explicit FlatDistance(const Outline& rough) : outline(rough.Fine()) {
		for (const auto& ring : outline.rings)
			for (const Vec2 p : ring) box.Add({p.x, p.y, 0});
		cell = std::clamp(std::max(box.Size().x, box.Size().y) / 300, 0.15f, 1.f);
		const int margin = int(MarginMm / cell);
		origin = Vec2(box.min) - Vec2(float(margin) * cell);
		width = int(box.Size().x / cell) + 2 * margin + 2;
		height = int(box.Size().y / cell) + 2 * margin + 2;
		values.assign(size_t(width) * size_t(height), NAN);
	}
	float operator()(Vec2 p) const {
		// One step short of the last column and row, because the blend below also reads x + 1 and
		// y + 1.
		const Vec2 end = origin + Vec2(width - 2, height - 2) * cell;
		const Vec2 inside = glm::clamp(p, origin, end);
		// Outside the grid it is seldom asked; far away the distance to the box will do.
		if (inside != p) {
			const float toBox = glm::distance(p, glm::clamp(p, Vec2(box.min), Vec2(box.max)));
			return toBox > 50 ? toBox : Exact(p);
		}
		const Vec2 at = (inside - origin) / cell;
		const int x = int(at.x), y = int(at.y);
		const float fx = at.x - float(x), fy = at.y - float(y);
		return (Known(x, y) * (1 - fx) + Known(x + 1, y) * fx) * (1 - fy) +
			   (Known(x, y + 1) * (1 - fx) + Known(x + 1, y + 1) * fx) * fy;
	}
	Box box;

private:
	static constexpr float MarginMm = 25;
	float Known(int x, int y) const {
		float& value = values[size_t(y * width + x)];
		if (std::isnan(value)) value = Exact(origin + Vec2(x, y) * cell);
		return value;
	}
	float Exact(Vec2 p) const {
		float squared = INFINITY;
		bool inside = false;
		for (const auto& ring : outline.rings)
			for (size_t i = 0, j = ring.size() - 1; i < ring.size(); j = i++) {
				const Vec2 a = ring[i], ab = ring[j] - a, ap = p - a;
				const Vec2 off = ap - ab * std::clamp(glm::dot(ap, ab) / std::max(glm::dot(ab, ab), 1e-12f), 0.f, 1.f);
				squared = std::min(squared, glm::dot(off, off));
				// A crossing flips the side, so a ring within a ring is a hole whichever way it is
				// drawn. A level edge fails the first test and never divides by zero.
				if ((ring[i].y > p.y) != (ring[j].y > p.y) && p.x < ab.x * (p.y - a.y) / ab.y + a.x) inside = !inside;
			}
		return inside ? -std::sqrt(squared) : std::sqrt(squared);
	}
	Outline outline;
	Vec2 origin{0};
	float cell = 1;
	int width = 0, height = 0;
	// Filled even by a const call, and shared by copies of a lump through its pointer: lumps that
	// come from one `Prism` belong to one thread at a time.
	mutable std::vector<float> values;
};

Lump Lump::Rounded(float radius) const {
	return {[from = distance, radius](Vec3 p) { return from(p) - radius; }, Larger(bounds, radius)};
}

Lump Lump::Moved(Vec3 by) const {
	return {[from = distance, by](Vec3 p) { return from(p - by); }, {bounds.min + by, bounds.max + by}};
}

Lump Lump::Turned(Along axis, float degrees) const {
	Vec3 about(0);
	about[int(axis)] = 1;
	const Engine::Quat turn = Engine::AngleAxis(degrees, about);
	return {[from = distance, back = glm::conjugate(turn)](Vec3 p) { return from(back * p); },
			bounds.Transformed(glm::mat4_cast(turn))};
}

Lump Lump::Mirrored(Along axis) const {
	Vec3 by(1);
	by[int(axis)] = -1;
	Box box;
	box.Add(bounds.min * by);
	box.Add(bounds.max * by);
	return {[from = distance, by](Vec3 p) { return from(p * by); }, box};
}

/// Distance to a body that is bounded across and along its axis.
static float Corner(float across, float along) {
	const Vec2 out{std::max(across, 0.f), std::max(along, 0.f)};
	return std::min(std::max(across, along), 0.f) + glm::length(out);
}

Lump Prism(const Outline& outline, float from, float to, Along axis, float draftDegrees) {
	const auto flat = std::make_shared<FlatDistance>(outline);
	const float slope = std::tan(draftDegrees * DegToRad), cosine = std::cos(draftDegrees * DegToRad);
	// The size at `from`, which holds the body as long as the draft is not negative.
	const Box box{{flat->box.min.x, flat->box.min.y, from}, {flat->box.max.x, flat->box.max.y, to}};
	return {[=](Vec3 p) {
				const Vec3 q = OnAxis(axis, p);
				// At 2° a point 30 mm above `from` counts as 1.05 mm further out, so the side
				// stands that much further in there. The cosine turns the distance across into the
				// one square to the slope.
				const float across = ((*flat)(Vec2(q)) + (q.z - from) * slope) * cosine;
				return Corner(across, std::max(from - q.z, q.z - to));
			},
			BoxOnAxis(axis, box)};
}

Lump SoftPrism(const Outline& outline, float from, float to, float radius, Along axis) {
	// From 0 to 10 with radius 2 this is a prism from 2 to 8, brought back to full size by the
	// rounding. The height must be at least twice the radius, or the ends pass each other.
	return Prism(outline.Grown(-radius), std::min(from, to) + radius, std::max(from, to) - radius, axis)
		.Rounded(radius);
}

Lump Turning(const Outline& profile, Along axis) {
	const auto flat = std::make_shared<FlatDistance>(profile + Outline(profile).MirroredX());
	const float radius = flat->box.max.x;
	const Box box{{-radius, -radius, flat->box.min.y}, {radius, radius, flat->box.max.y}};
	return {[=](Vec3 p) {
				const Vec3 q = OnAxis(axis, p);
				return (*flat)({glm::length(Vec2(q)), q.z});
			},
			BoxOnAxis(axis, box)};
}

Lump Brick(Vec3 min, Vec3 max) {
	const Vec3 centre = (min + max) * 0.5f, half = (max - min) * 0.5f;
	return {[=](Vec3 p) {
				const Vec3 d = glm::abs(p - centre) - half;
				return glm::length(glm::max(d, Vec3(0))) + std::min(std::max({d.x, d.y, d.z}), 0.f);
			},
			{min, max}};
}

Lump Bar(Vec3 from, Vec3 to, float diameterFrom, float diameterTo) {
	const Vec3 way = to - from;
	Box box;
	box.Add(Larger({from, from}, diameterFrom / 2));
	box.Add(Larger({to, to}, diameterTo / 2));
	return {[=](Vec3 p) {
				// The nearest place on the middle line, as a share of its length. If both ends are
				// the same point, the 1e-9 leaves t at 0 and a ball remains.
				const float t = std::clamp(glm::dot(p - from, way) / std::max(glm::dot(way, way), 1e-9f), 0.f, 1.f);
				return glm::length(p - from - way * t) - (diameterFrom + (diameterTo - diameterFrom) * t) / 2;
			},
			box};
}

Lump Tube(const std::vector<Vec3>& path, float diameter) {
	Box box;
	for (const Vec3 p : path) box.Add(Larger({p, p}, diameter / 2));
	return {[=](Vec3 p) {
				float squared = INFINITY;
				for (size_t i = 0; i + 1 < path.size(); ++i) {
					const Vec3 way = path[i + 1] - path[i], to = p - path[i];
					const Vec3 off =
						to - way * std::clamp(glm::dot(to, way) / std::max(glm::dot(way, way), 1e-9f), 0.f, 1.f);
					squared = std::min(squared, glm::dot(off, off));
				}
				return std::sqrt(squared) - diameter / 2;
			},
			box};
}

Lump Rib(Vec3 from, Vec3 to, Vec3 up, float heightFrom, float heightTo, float thickness) {
	const float length = glm::distance(from, to);
	// `up` may lean: the two cross products square it to the rib. It must not run along the rib,
	// and the two ends must differ, or there is no direction to normalise.
	const Vec3 along = (to - from) / length, side = glm::normalize(glm::cross(up, along)),
			   high = glm::cross(along, side);
	Box box;
	for (const Vec3 p : {from, to, from + high * heightFrom, to + high * heightTo}) box.Add(Larger({p, p}, thickness));
	const float slope = (heightTo - heightFrom) / length, steep = 1 / std::sqrt(1 + slope * slope);
	return {[=](Vec3 p) {
				const Vec3 q = p - from;
				const float x = glm::dot(q, along), y = glm::dot(q, high), z = std::abs(glm::dot(q, side));
				const float top = (y - heightFrom - slope * x) * steep;
				return Corner(Corner(z - thickness / 2, top), std::max({-x, x - length, -y}));
			},
			box};
}

Lump Melt(const std::vector<Lump>& lumps, float fillet) {
	Box box;
	for (const Lump& lump : lumps) box.Add(lump.bounds);
	return {[lumps, fillet](Vec3 p) {
				// Lumps further away than the fillet change nothing.
				float nearest = INFINITY;
				// On the stack, since this runs for each point asked. Past 64 lumps within reach a
				// distance still counts as the nearest but takes no part in a fillet.
				float others[64];
				int count = 0;
				for (const Lump& lump : lumps) {
					if (lump.bounds.SquaredDistance(p) >
						(std::max(nearest, 0.f) + fillet) * (std::max(nearest, 0.f) + fillet))
						continue;
					const float distance = lump.distance(p);
					nearest = std::min(nearest, distance);
					if (count < 64) others[count++] = distance;
				}
				// A round fillet between the two nearest.
				float second = INFINITY;
				// Only one entry equal to the nearest is left out, so two lumps at the same
				// distance still make a fillet.
				bool skipped = false;
				for (int i = 0; i < count; ++i) {
					if (!skipped && others[i] == nearest)
						skipped = true;
					else
						second = std::min(second, others[i]);
				}
				if (fillet <= 0 || second >= fillet) return nearest;
				const Vec2 in = glm::max(Vec2(fillet - nearest, fillet - second), Vec2(0));
				// With fillet 4 and both lumps 1 mm away this is 4 - 4.24 = -0.24: the point lies
				// in the filled corner. As the second nears 4 mm the result nears `nearest`, so
				// the fillet ends without a step.
				return std::max(fillet, nearest) - glm::length(in);
			},
			box};
}

Lump Common(const Lump& a, const Lump& b, float edge) {
	Box box{glm::max(a.bounds.min, b.bounds.min), glm::min(a.bounds.max, b.bounds.max)};
	return {[=, one = a.distance, other = b.distance](Vec3 p) {
				const float first = one(p), second = other(p);
				const Vec2 out = glm::max(Vec2(edge + first, edge + second), Vec2(0));
				// On the sharp edge both distances are 0: with `edge` 3 this gives 4.24 - 3 =
				// 1.24, so the edge is cut away. With `edge` 0 it stays sharp.
				return std::min(-edge, std::max(first, second)) + glm::length(out);
			},
			box};
}

Lump Carve(const Lump& from, const Lump& tool, float edge) {
	const Lump rest{[tool = tool.distance](Vec3 p) { return -tool(p); }, from.bounds};
	return Common(from, rest, edge);
}

// Casting

namespace {

/// The surface among the corners of a grid, each of whose cells is six tetrahedra round a diagonal: closed in every
/// case.
class Mould {
public:
	Mould(const Lump& lump, float cell) : lump(lump), cell(cell) {
		// The margin puts the outermost corners outside the lump, so that the surface closes.
		const Box box = Larger(lump.bounds, 1.5f * cell);
		origin = box.min;
		for (int i = 0; i < 3; ++i) size[i] = (int(box.Size()[i] / cell) / Block + 1) * Block + 1;
		values.assign(size_t(size[0]) * size_t(size[1]) * size_t(size[2]), NAN);
	}

	void Pour() {
		// Whole blocks of cells that the surface does not reach are passed over.
		const float reach = 0.87f * float(Block) * cell * 1.3f;
		for (int z = 0; z + 1 < size[2]; z += Block)
			for (int y = 0; y + 1 < size[1]; y += Block)
				for (int x = 0; x + 1 < size[0]; x += Block) {
					const Vec3 middle = origin + (Vec3(x, y, z) + 0.5f * Block) * cell;
					if (std::abs(lump.distance(middle)) > reach) continue;
					for (int k = 0; k < Block; ++k)
						for (int j = 0; j < Block; ++j)
							for (int i = 0; i < Block; ++i) Cell(x + i, y + j, z + k);
				}
		// Only now, because `Triangle` finds the outer side from the points where they were first
		// set on the edges.
		for (size_t i = 0; i < points.size(); ++i) points[i] = OnSurface(points[i], cells[i]);
	}

	std::vector<Vec3> points;
	std::vector<uint32_t> corners;

private:
	static constexpr int Block = 4;

	size_t Index(int x, int y, int z) const {
		return (size_t(z) * size_t(size[1]) + size_t(y)) * size_t(size[0]) + size_t(x);
	}
	float Value(int x, int y, int z) {
		float& value = values[Index(x, y, z)];
		if (std::isnan(value)) {
			value = lump.distance(origin + Vec3(x, y, z) * cell);
			// No corner may lie on the surface itself: each is inside or outside, and the ends of
			// a cut edge never have equal values, by whose difference `Point` divides.
			if (value == 0) value = 1e-5f;
		}
		return value;
	}
	void Cell(int x, int y, int z) {
		float corner[8];
		int inside = 0;
		// Bit 0 of a corner's number steps along x, bit 1 along y, bit 2 along z: corner 5 is at x
		// + 1, z + 1.
		for (int i = 0; i < 8; ++i) inside += (corner[i] = Value(x + (i & 1), y + (i >> 1 & 1), z + (i >> 2))) < 0;
		if (inside == 0 || inside == 8) return;
		// All six share the diagonal from 0 to 7. Opposite faces of the cell are split along the
		// same diagonal, 0 to 6 and 1 to 7 for example, so neighbours meet without a gap.
		static constexpr int Tetrahedra[6][4] = {{0, 1, 3, 7}, {0, 3, 2, 7}, {0, 2, 6, 7},
												 {0, 6, 4, 7}, {0, 4, 5, 7}, {0, 5, 1, 7}};
		for (const auto& four : Tetrahedra) {
			int in[4], out[4], ins = 0, outs = 0;
			for (const int i : four) (corner[i] < 0 ? in[ins++] : out[outs++]) = i;
			const auto cut = [&](int a, int b) { return Point(x, y, z, a, b, corner[a], corner[b]); };
			if (ins == 1)
				Triangle(cut(in[0], out[0]), cut(in[0], out[1]), cut(in[0], out[2]), x, y, z, in[0]);
			else if (ins == 3)
				Triangle(cut(in[0], out[0]), cut(in[1], out[0]), cut(in[2], out[0]), x, y, z, in[0]);
			else if (ins == 2) {
				const uint32_t a = cut(in[0], out[0]), b = cut(in[0], out[1]), c = cut(in[1], out[1]),
							   d = cut(in[1], out[0]);
				Triangle(a, b, c, x, y, z, in[0]);
				Triangle(a, c, d, x, y, z, in[0]);
			}
		}
	}
	uint32_t Point(int x, int y, int z, int a, int b, float valueA, float valueB) {
		if (a > b) std::swap(a, b), std::swap(valueA, valueB);
		const auto at = [&](int i) { return Index(x + (i & 1), y + (i >> 1 & 1), z + (i >> 2)); };
		// Lower corner and direction name an edge for all cells round it: 1 to 3 here is 0 to 2 in
		// the next cell along x, and both give direction 2. So they share one point and the mesh
		// has no seams.
		const auto [known, fresh] = edges.try_emplace(at(a) * 8 + size_t(a ^ b), uint32_t(points.size()));
		if (fresh) {
			// Values of -1 and 3 cut at a quarter. The cut is kept off the ends, where points of
			// several edges would fall together; `OnSurface` makes up for the shift.
			const float t = std::clamp(valueA / (valueA - valueB), 0.08f, 0.92f);
			const auto corner = [&](int i) { return Vec3(x + (i & 1), y + (i >> 1 & 1), z + (i >> 2)); };
			points.push_back(origin + (corner(a) * (1 - t) + corner(b) * t) * cell);
			cells.push_back({x, y, z});
		}
		return known->second;
	}
	/// Moves a point on to the true surface, along the slope in its cell.
	Vec3 OnSurface(Vec3 p, const glm::ivec3& at) {
		Vec3 slope(0);
		for (int i = 0; i < 8; ++i) {
			const float value = Value(at.x + (i & 1), at.y + (i >> 1 & 1), at.z + (i >> 2));
			slope += Vec3{i & 1 ? value : -value, i >> 1 & 1 ? value : -value, i >> 2 ? value : -value};
		}
		slope = Engine::Normalise(slope);
		// Short steps, together at most 0.6 of a cell, keep a point from jumping to another wall.
		for (int i = 0; i < 2; ++i) p -= slope * std::clamp(lump.distance(p), -0.3f * cell, 0.3f * cell);
		return p;
	}
	/// `inner` is a corner of the cell inside the lump: the triangle looks away from it.
	void Triangle(uint32_t a, uint32_t b, uint32_t c, int x, int y, int z, int inner) {
		const Vec3 inside = origin + Vec3(x + (inner & 1), y + (inner >> 1 & 1), z + (inner >> 2)) * cell;
		const Vec3 normal = glm::cross(points[b] - points[a], points[c] - points[a]);
		if (glm::dot(normal, points[a] - inside) < 0) std::swap(b, c);
		corners.insert(corners.end(), {a, b, c});
	}

	// Not copied: the lump must outlive the mould.
	const Lump& lump;
	float cell;
	Vec3 origin{0};
	int size[3];
	std::vector<float> values;
	std::unordered_map<size_t, uint32_t> edges;
	std::vector<glm::ivec3> cells; // of the points
};

} // namespace

Solid Cast(const Lump& lump, float cell, float tolerance) {
	Mould mould(lump, cell);
	mould.Pour();
	Solid solid;
	for (const Vec3 point : mould.points) solid.points.emplace_back(point);
	for (size_t i = 0; i < mould.corners.size(); i += 3) {
		const uint32_t a = mould.corners[i], b = mould.corners[i + 1], c = mould.corners[i + 2];
		solid.faces.push_back({{a, b, c}, {Engine::Up, Engine::Up, Engine::Up}, {}}); // one surface without edges
	}
	solid = Thinned(std::move(solid), tolerance);
	// Large faces decide about the normals at their corners: what is flat looks flat up to where its rounding begins.
	std::vector<Vec3> normals(solid.points.size());
	for (const Solid::Face& face : solid.faces) {
		const auto [a, b, c] = face.points;
		// Not normalised: its length is twice the face's area, which is its weight in the sum.
		const Vec3 normal(glm::cross(solid.points[b] - solid.points[a], solid.points[c] - solid.points[a]));
		for (const uint32_t point : face.points) normals[point] += normal;
	}
	for (Solid::Face& face : solid.faces)
		for (int i = 0; i < 3; ++i) face.normals[i] = glm::normalize(normals[face.points[i]]);
	return solid;
}

Solid Moulded(const Lump& lump, float cell, float tolerance) {
	Solid solid = Cast(lump, cell, tolerance);
	const auto normalAt = [&](Vec3 at) {
		constexpr float Step = 0.03f;
		Vec3 slope;
		for (int axis = 0; axis < 3; ++axis) {
			Vec3 aside(0);
			aside[axis] = Step;
			slope[axis] = lump.distance(at + aside) - lump.distance(at - aside);
		}
		return Engine::Normalise(slope * 100.f);
	};
	// `own` is the lump's slope at a point, `flat` the normal of the largest flat face there;
	// `largest` stays 0 where no face is flat.
	std::vector<Vec3> own(solid.points.size()), flat(solid.points.size());
	std::vector<float> largest(solid.points.size());
	for (size_t i = 0; i < own.size(); ++i) own[i] = normalAt(Vec3(solid.points[i]));
	for (const Solid::Face& face : solid.faces) {
		Vec3 corners[3], inside[3];
		for (int k = 0; k < 3; ++k) corners[k] = Vec3(solid.points[face.points[k]]);
		const Vec3 middle = (corners[0] + corners[1] + corners[2]) / 3.f;
		for (int k = 0; k < 3; ++k) inside[k] = normalAt(glm::mix(middle, corners[k], 0.5f));
		constexpr float Same = 0.9995f; // 2°
		if (glm::dot(inside[0], inside[1]) < Same || glm::dot(inside[1], inside[2]) < Same) continue;
		const float area = glm::length(glm::cross(corners[1] - corners[0], corners[2] - corners[0]));
		// A face turned more than about 45° from the slope at the point does not decide there, so
		// a flat side does not shade the one round a sharp edge.
		for (const uint32_t point : face.points)
			if (area > largest[point] && glm::dot(inside[0], own[point]) > 0.7f)
				largest[point] = area, flat[point] = inside[0];
	}
	for (Solid::Face& face : solid.faces)
		for (int k = 0; k < 3; ++k) {
			const uint32_t point = face.points[k];
			const Vec3 normal = largest[point] > 0 ? flat[point] : own[point];
			// Where the new normal turns more than about 73° from the one `Cast` set, the old one
			// stays.
			if (glm::dot(normal, face.normals[k]) > 0.3f) face.normals[k] = normal;
		}
	return solid;
}

} // namespace Torvella::Models
