/*
 * Builds triangle bodies from outlines and returns changed copies of them. Extrude, Lathe, Loft
 * and Sweep store points in a Solid and add triangles through a Builder, which turns them over
 * where the map from outline to space mirrors; the simpler shapes are made from these. Triangles
 * share points by index but have normals, texture places and shade of their own at the corners, so
 * one point can lie on a sharp edge. Seen from outside they run anticlockwise, and whatever
 * mirrors a body must keep that.
 */
#include "solid.h"

namespace Torvella::Models {

using Engine::DegToRad;
using Engine::Pi;

namespace {

/// Outline plane and height to space. Two of the three maps mirror, so their triangles are turned over.
Vec3 InSpace(Along axis, float u, float v, float height) {
	switch (axis) {
	case Along::X:
		return {height, v, u};
	case Along::Y:
		return {u, height, v};
	default:
		return {u, v, height};
	}
}
bool TurnsOver(Along axis) { return axis != Along::Z; }

/// Adds triangles in the order in which their outline was drawn, whatever the axis does to it.
struct Builder {
	Solid& solid;
	bool over;
	// Reverses points, normals and texture places together, so they stay matched. A triangle that
	// names a point twice is dropped; Lathe counts on this where a quad shrinks to a triangle on
	// the axis.
	void Add(const uint32_t (&points)[3], const Vec3 (&normals)[3], const Vec2 (&uv)[3], bool mapped) {
		if (points[0] == points[1] || points[1] == points[2] || points[2] == points[0]) return;
		Solid::Face face;
		for (int i = 0; i < 3; ++i) {
			const int from = over ? 2 - i : i;
			face.points[i] = points[from];
			face.normals[i] = normals[from];
			face.uv[i] = uv[from];
		}
		face.mapped = mapped;
		solid.faces.push_back(face);
	}
	void Add(const uint32_t (&points)[3], Vec3 normal) {
		Add(points, {normal, normal, normal}, {Vec2(0), Vec2(0), Vec2(0)}, false);
	}
};

} // namespace

// Placing and surfaces

Solid Solid::Of(PbrKind kind) const {
	// Materials given earlier stay, so a piece set first keeps its own when the whole body gets
	// one later.
	Solid result = *this;
	for (Face& face : result.faces)
		if (face.kind < 0) face.kind = int8_t(kind);
	return result;
}

Solid Solid::Of(PbrKind kind, const std::function<bool(Vec3 centre, Vec3 normal)>& where) const {
	// Unlike the form above, this one also replaces a material already given.
	Solid result = *this;
	for (Face& face : result.faces) {
		const Vec3 centre((points[face.points[0]] + points[face.points[1]] + points[face.points[2]]) / 3.0);
		if (where(centre, Engine::Normalise(face.normals[0] + face.normals[1] + face.normals[2])))
			face.kind = int8_t(kind);
	}
	return result;
}

Solid Solid::Shaded(float shade) const {
	Solid result = *this;
	for (Face& face : result.faces)
		for (float& corner : face.shade) corner *= shade;
	return result;
}

Solid Solid::With(const Solid& other) const {
	Solid result = *this;
	// The other body's indices move up by the points already there: with 8 of them, its triangle
	// 0, 1, 2 becomes 8, 9, 10.
	const uint32_t before = uint32_t(points.size());
	result.points.insert(result.points.end(), other.points.begin(), other.points.end());
	for (Face face : other.faces) {
		for (uint32_t& point : face.points) point += before;
		result.faces.push_back(face);
	}
	return result;
}

Solid Solid::Moved(Vec3 by) const {
	Solid result = *this;
	for (auto& point : result.points) point += glm::dvec3(by);
	return result;
}

Solid Solid::Turned(Along axis, float degrees) const {
	const double c = std::cos(double(degrees) * glm::pi<double>() / 180),
				 s = std::sin(double(degrees) * glm::pi<double>() / 180);
	// The two axes follow the turning one in the cycle x, y, z. For X and Y this runs against the
	// angles of Lathe, which go from z to y and from x to z.
	const int first = axis == Along::X ? 1 : axis == Along::Y ? 2 : 0, second = (first + 1) % 3;
	Solid result = *this;
	const auto turn = [&](auto& v) {
		const double a = v[first], b = v[second];
		v[first] = decltype(v.x)(c * a - s * b);
		v[second] = decltype(v.x)(s * a + c * b);
	};
	for (auto& point : result.points) turn(point);
	for (Face& face : result.faces)
		for (Vec3& normal : face.normals) turn(normal);
	return result;
}

Solid Solid::Scaled(Vec3 by) const {
	Solid result = *this;
	for (auto& point : result.points) point *= glm::dvec3(by);
	// One or three negative factors mirror and would turn the triangles inside out; two amount to
	// a half turn. Whatever belongs to a corner must be swapped along with its point.
	const bool mirrors = by.x * by.y * by.z < 0;
	for (Face& face : result.faces) {
		// Normals are divided, not multiplied, to stay square to the surface: stretched by 2 in x,
		// (1, 1, 0) tips to (0.5, 1, 0) before it is made a unit again. So no factor may be 0.
		for (Vec3& normal : face.normals) normal = glm::normalize(normal / by);
		if (!mirrors) continue;
		std::swap(face.points[1], face.points[2]);
		std::swap(face.normals[1], face.normals[2]);
		std::swap(face.uv[1], face.uv[2]);
		std::swap(face.shade[1], face.shade[2]);
	}
	return result;
}

Solid Solid::Mirrored(Along axis) const {
	Vec3 by(1);
	by[int(axis)] = -1;
	return Scaled(by);
}

Solid Solid::Copies(const std::vector<Vec3>& places) const {
	Solid all;
	for (const Vec3 place : places) all = all.With(Moved(place));
	return all;
}

Solid Solid::Around(int count, Along axis) const {
	Solid all;
	for (int i = 0; i < count; ++i) all = all.With(Turned(axis, 360.f * float(i) / float(count)));
	return all;
}

Engine::Box Solid::Bounds() const {
	Engine::Box box;
	for (const auto& point : points) box.Add(Vec3(point));
	return box;
}

float Solid::Volume() const {
	// Sums signed tetrahedra from the origin to the triangles, each a sixth of its triple product.
	// What lies outside the body cancels out, provided the surface is closed; where bodies set
	// together by `With` overlap, the space counts twice.
	double six = 0;
	for (const Face& face : faces)
		six += glm::dot(points[face.points[0]], glm::cross(points[face.points[1]], points[face.points[2]]));
	return float(six / 6);
}

Solid Seamless(Solid solid) {
	for (Solid::Face& face : solid.faces) {
		// On a flat face the three unit normals agree and the product is 2, so it stays unmapped;
		// curved ones fall below the limit. Faces with `keep` are mapped even when flat.
		face.mapped = face.keep || glm::dot(face.normals[0], face.normals[1] + face.normals[2]) < 1.9999f;
		for (int k = 0; k < 3; ++k) {
			const Vec3 at(solid.points[face.points[k]]);
			// Depends on the position alone, so triangles that share a point agree there: (30, 50,
			// 20) gives (60, 60) / 60, one tile each way.
			face.uv[k] = Vec2{at.x + 0.6f * at.y, at.z + 0.8f * at.y} / TileMm;
		}
	}
	return solid;
}

// Making

Solid Extrude(const Outline& outline, float from, float to, Along axis, float draftDegrees) {
	const float height = std::abs(to - from), way = to > from ? 1.f : -1.f, slope = std::tan(draftDegrees * DegToRad);
	Solid solid;
	// Extruding downwards mirrors as well, so together with a mirroring axis the two cancel out.
	Builder build{solid, TurnsOver(axis) != (to < from)};
	for (const Outline::Ring& ring : outline.rings) {
		const std::vector<PieceNormals> normals = NormalsOf(ring);
		const uint32_t first = uint32_t(solid.points.size()), count = uint32_t(ring.size());
		for (const Vec2 p : ring) solid.points.emplace_back(InSpace(axis, p.x, p.y, from));
		for (uint32_t i = 0; i < count; ++i) {
			// With a draft every side moves inwards: a corner by as much as keeps both its sides parallel.
			const Vec2 a = RightOf(ring[i] - ring[(i + count - 1) % count]),
					   b = RightOf(ring[(i + 1) % count] - ring[i]);
			// Where the sides are square to each other the divisor is 1: with slope * height = 1,
			// the corner (5, -5) of a square goes to (4, -4). A ring that doubles back on itself
			// would make the divisor 0.
			const Vec2 p = ring[i] - (a + b) / (1 + glm::dot(a, b)) * slope * height;
			solid.points.emplace_back(InSpace(axis, p.x, p.y, to));
		}
		for (uint32_t i = 0; i < count; ++i) {
			const uint32_t next = (i + 1) % count;
			const auto lean = [&](Vec2 n) { return glm::normalize(InSpace(axis, n.x, n.y, way * slope)); };
			const Vec3 start = lean(normals[i].start), end = lean(normals[i].end);
			const Vec2 none(0);
			build.Add({first + i, first + next, first + count + next}, {start, end, end}, {none, none, none}, false);
			build.Add({first + i, first + count + next, first + count + i}, {start, end, start}, {none, none, none},
					  false);
		}
	}
	// The rings' points lie in the solid ring by ring, lower ones first.
	std::vector<uint32_t> lower, upper;
	uint32_t before = 0;
	for (const Outline::Ring& ring : outline.rings) {
		const uint32_t count = uint32_t(ring.size());
		for (uint32_t i = 0; i < count; ++i) lower.push_back(before + i), upper.push_back(before + count + i);
		before += 2 * count;
	}
	// Fill numbers the points of the rings in a row, but here both ends of a ring come before the
	// next ring. With rings of 4 and 3 points, its point 4 is 8 in `lower` and 11 in `upper`.
	const std::vector<uint32_t> cap = Fill(outline);
	for (size_t i = 0; i < cap.size(); i += 3) {
		build.Add({upper[cap[i]], upper[cap[i + 1]], upper[cap[i + 2]]}, InSpace(axis, 0, 0, way));
		build.Add({lower[cap[i]], lower[cap[i + 2]], lower[cap[i + 1]]}, InSpace(axis, 0, 0, -way));
	}
	return solid;
}

Solid Lathe(const Outline& profile, Along axis, float fromDegrees, float toDegrees, int steps) {
	constexpr float OnAxis = 1e-3f;
	float largest = 0;
	for (const auto& ring : profile.rings)
		for (const Vec2 p : ring) largest = std::max(largest, p.x);
	const float sweep = toDegrees - fromDegrees;
	const bool full = std::abs(sweep) > 359.99f;
	if (!steps) steps = CircleSteps(largest);
	// `steps` is meant for a full turn: 48 of them leave 12 for 90°. A full turn needs three to
	// enclose anything.
	steps = std::max(full ? 3 : 1, int(std::ceil(float(steps) * std::min(1.f, std::abs(sweep) / 360))));
	// A full turn takes a whole number of tiles, so that the texture meets itself: with a radius
	// of 40, 1.5 * Pi * 40 / 60 = 3.14 becomes 3, or 0.0625 a step at 48 steps. A part turn gets
	// the same share per step.
	const float tiles = std::max(1.f, std::round(1.5f * Pi * largest / TileMm)) / float(steps) * std::abs(sweep) / 360;

	Solid solid;
	// Seen along the axis the profile runs the other way round than an extruded outline, hence the reverse.
	Builder build{solid, !TurnsOver(axis)};
	const int columns = full ? steps : steps + 1;
	std::vector<uint32_t> ends[2];
	for (const Outline::Ring& ring : profile.rings) {
		const uint32_t count = uint32_t(ring.size());
		const std::vector<PieceNormals> normals = NormalsOf(ring);
		std::vector<std::vector<uint32_t>> grid(count);
		for (uint32_t i = 0; i < count; ++i)
			for (int column = 0; column < columns; ++column) {
				// A point on the axis is the same for all columns, so it is stored once and its
				// index repeated; the builder drops the triangles that collapse there.
				if (column && ring[i].x < OnAxis) {
					grid[i].push_back(grid[i][0]);
					continue;
				}
				const float angle = fromDegrees + sweep * float(column) / float(steps);
				const Vec2 across = ring[i].x < OnAxis ? Vec2(0) : Polar(ring[i].x, angle);
				grid[i].push_back(uint32_t(solid.points.size()));
				solid.points.emplace_back(InSpace(axis, across.x, across.y, ring[i].y));
			}
		float along = 0;
		for (uint32_t i = 0; i < count; ++i) {
			const uint32_t next = (i + 1) % count;
			const float length = glm::distance(ring[i], ring[next]);
			const float v0 = along / TileMm, v1 = (along += length) / TileMm;
			if (ring[i].x < OnAxis && ring[next].x < OnAxis) continue;
			for (int column = 0; column < steps; ++column) {
				// The last column of a full turn takes the points of the first again, but its
				// texture place counts on; going back to 0 would squeeze the whole texture into
				// one column.
				const int other = full ? (column + 1) % steps : column + 1;
				const auto normal = [&](Vec2 n, int at) {
					const Vec2 across = Polar(n.x, fromDegrees + sweep * float(at) / float(steps));
					return InSpace(axis, across.x, across.y, n.y);
				};
				const Vec3 a0 = normal(normals[i].start, column), a1 = normal(normals[i].start, column + 1);
				const Vec3 b0 = normal(normals[i].end, column), b1 = normal(normals[i].end, column + 1);
				const float u0 = tiles * float(column), u1 = tiles * float(column + 1);
				const uint32_t p00 = grid[i][size_t(column)], p01 = grid[i][size_t(other)],
							   p10 = grid[next][size_t(column)], p11 = grid[next][size_t(other)];
				build.Add({p00, p10, p11}, {a0, b0, b1}, {{u0, v0}, {u0, v1}, {u1, v1}}, true);
				build.Add({p00, p11, p01}, {a0, b1, a1}, {{u0, v0}, {u1, v1}, {u1, v0}}, true);
			}
		}
		if (!full)
			for (uint32_t i = 0; i < count; ++i) ends[0].push_back(grid[i].front()), ends[1].push_back(grid[i].back());
	}
	if (!full) {
		const std::vector<uint32_t> cap = Fill(profile);
		// The ends look along the circle, away from the body: from 0° to 90° the first faces -90°
		// and the last 180°.
		const auto outwards = [&](float degrees, float way) {
			const Vec2 across = Polar(way, degrees + 90);
			return InSpace(axis, across.x, across.y, 0);
		};
		const float way = sweep > 0 ? 1.f : -1.f;
		for (size_t i = 0; i < cap.size(); i += 3) {
			build.Add({ends[0][cap[i]], ends[0][cap[i + 2]], ends[0][cap[i + 1]]}, outwards(fromDegrees, -way));
			build.Add({ends[1][cap[i]], ends[1][cap[i + 1]], ends[1][cap[i + 2]]}, outwards(toDegrees, way));
		}
	}
	return solid;
}

static Vec3 Centred(Along axis, Vec2 centre) { return InSpace(axis, centre.x, centre.y, 0); }

Solid Cone(float diameterFrom, float diameterTo, float from, float to, Along axis, Vec2 centre, int steps) {
	const Outline profile({{0, from}, {diameterFrom / 2, from}, {diameterTo / 2, to}, {0, to}});
	return Lathe(profile, axis, 0, 360, steps).Moved(Centred(axis, centre));
}

Solid Cylinder(float diameter, float from, float to, Along axis, Vec2 centre, int steps) {
	// Sorted, so that the profile runs upwards whichever height comes first.
	return Cone(diameter, diameter, std::min(from, to), std::max(from, to), axis, centre, steps);
}

Solid Ball(float diameter, Vec3 centre) {
	Solid ball = Lathe(Pen(0, -diameter / 2).ArcAbout({0, 0}, 180).Close()).Moved(centre);
	for (Solid::Face& face : ball.faces) face.whole = true;
	return ball;
}

Solid Block(Vec3 min, Vec3 max) {
	const Vec3 middle = (min + max) * 0.5f, size = max - min;
	return Extrude(Rectangle(size.x, size.y, {middle.x, middle.y}), min.z, max.z, Along::Z);
}

/// Where rays from the middle of an outline meet it, evenly round.
static Outline::Ring SeenFromMiddle(const Outline& outline, int count) {
	// Holes are ignored, and the middle is that of the bounding box. Corners between two rays are
	// cut off: with 36 rays a square's corner at 45° falls between 40° and 50°.
	const Outline::Ring& ring = outline.rings.at(0);
	Vec2 low(INFINITY), high(-INFINITY);
	for (const Vec2 p : ring) low = glm::min(low, p), high = glm::max(high, p);
	const Vec2 middle = (low + high) * 0.5f;
	Outline::Ring seen;
	for (int i = 0; i < count; ++i) {
		const Vec2 way = Polar(1, 360.f * float(i) / float(count));
		float farthest = 0;
		for (size_t k = 0; k < ring.size(); ++k) {
			const Vec2 a = ring[k] - middle, ab = ring[(k + 1) % ring.size()] - ring[k];
			const float across = way.x * ab.y - way.y * ab.x;
			if (std::abs(across) < 1e-9f) continue;
			// Solves a + share * ab = along * way with cross products. The margin on `share` keeps
			// a ray through a corner from slipping between two sides; hits behind the middle are
			// negative and lose to 0.
			const float along = (a.x * ab.y - a.y * ab.x) / across, share = (a.x * way.y - a.y * way.x) / across;
			if (share >= -1e-4f && share <= 1.0001f) farthest = std::max(farthest, along);
		}
		seen.push_back(middle + way * farthest);
	}
	return seen;
}

Solid Loft(const Outline& start, const Outline& end, float from, float to, Along axis, bool eased) {
	constexpr uint32_t Around = 36, Layers = 6;
	const Outline::Ring first = SeenFromMiddle(start, Around), last = SeenFromMiddle(end, Around);
	Solid solid;
	for (uint32_t layer = 0; layer <= Layers; ++layer) {
		// Height grows evenly while the shape is eased: after the first sixth of the way it has
		// changed by 0.074, so the walls set off almost straight.
		const float share = float(layer) / Layers, blend = eased ? Engine::SmoothStep(0, 1, share) : share;
		for (uint32_t i = 0; i < Around; ++i) {
			const Vec2 p = first[i] * (1 - blend) + last[i] * blend;
			solid.points.emplace_back(InSpace(axis, p.x, p.y, from + (to - from) * share));
		}
	}
	Builder build{solid, TurnsOver(axis) != (to < from)};
	const auto at = [&](uint32_t layer, uint32_t i) { return layer * Around + i % Around; };
	const auto normal = [&](uint32_t layer, uint32_t i) {
		// Normals come from the neighbours round and along, one-sided in the first and last layer.
		// Adding `Around - 1` instead of taking away 1 keeps the unsigned index from running below
		// 0.
		const Vec3 round(solid.points[at(layer, i + 1)] - solid.points[at(layer, i + Around - 1)]);
		const Vec3 on(solid.points[at(std::min(layer + 1, Layers), i)] - solid.points[at(layer ? layer - 1 : 0, i)]);
		return Engine::Normalise(glm::cross(round, on) * (build.over ? -1000.f : 1000.f));
	};
	const Vec2 none(0);
	for (uint32_t layer = 0; layer < Layers; ++layer)
		for (uint32_t i = 0; i < Around; ++i) {
			const uint32_t a = at(layer, i), b = at(layer, i + 1), c = at(layer + 1, i + 1), d = at(layer + 1, i);
			const Vec3 na = normal(layer, i), nb = normal(layer, i + 1), nc = normal(layer + 1, i + 1),
					   nd = normal(layer + 1, i);
			build.Add({a, b, c}, {na, nb, nc}, {none, none, none}, false);
			build.Add({a, c, d}, {na, nc, nd}, {none, none, none}, false);
		}
	const float way = to > from ? 1.f : -1.f;
	const std::vector<uint32_t> below = Fill(Outline(first)), above = Fill(Outline(last));
	for (size_t i = 0; i < below.size(); i += 3)
		build.Add({below[i], below[i + 2], below[i + 1]}, InSpace(axis, 0, 0, -way));
	for (size_t i = 0; i < above.size(); i += 3)
		build.Add({at(Layers, above[i]), at(Layers, above[i + 1]), at(Layers, above[i + 2])}, InSpace(axis, 0, 0, way));
	return solid;
}

Solid Sweep(const Outline& section, const std::vector<Vec3>& path, const SweepOptions& options) {
	const size_t count = path.size();
	// Each frame is the one before, turned as little as the path asks for; in a closed path the rest is shared out.
	std::vector<Vec3> ways(count), sides(count);
	for (size_t i = 0; i < count; ++i) {
		const bool inner = options.closed || (i > 0 && i + 1 < count);
		const Vec3 before = inner ? path[(i + count - 1) % count] : path[i ? i - 1 : 0];
		const Vec3 after = inner ? path[(i + 1) % count] : path[std::min(i + 1, count - 1)];
		// The two points this is taken from must differ, or there is no direction to normalise; an
		// open path therefore needs at least two points.
		ways[i] = glm::normalize(after - before);
	}
	Vec3 side = options.side;
	if (glm::length(side) < 1e-3f) side = std::abs(ways[0].y) < 0.9f ? Engine::Up : Engine::Right;
	for (size_t i = 0; i < count; ++i) {
		// The wanted side is taken up afresh at each point unless the path runs almost along it;
		// there the last side is carried on. The next line makes it square to the path.
		if (glm::length(options.side) > 0 && glm::length(glm::cross(options.side, ways[i])) > 0.1f) side = options.side;
		sides[i] = side = glm::normalize(side - ways[i] * glm::dot(side, ways[i]));
	}
	if (options.closed && glm::length(options.side) < 1e-3f) {
		const Vec3 end = glm::normalize(sides.back() - ways[0] * glm::dot(sides.back(), ways[0]));
		// After a round trip the carried side has turned against the first by this angle. With 40°
		// over 80 points, point 20 is turned by 10°, and the join back to the start shows no jump.
		const float twist = std::atan2(glm::dot(glm::cross(end, sides[0]), ways[0]), glm::dot(end, sides[0]));
		for (size_t i = 0; i < count; ++i)
			sides[i] = glm::angleAxis(twist * float(i) / float(count), ways[i]) * sides[i];
	}

	Solid solid;
	Builder build{solid, false};
	std::vector<uint32_t> firsts;
	for (size_t i = 0; i < count; ++i) {
		firsts.push_back(uint32_t(solid.points.size()));
		const Vec3 second = glm::cross(ways[i], sides[i]);
		const float scale = options.scale ? options.scale(float(i) / float(count - 1)) : 1.f;
		for (const auto& ring : section.rings)
			for (const Vec2 p : ring) solid.points.emplace_back(path[i] + (sides[i] * p.x + second * p.y) * scale);
	}
	uint32_t ringStart = 0;
	for (const Outline::Ring& ring : section.rings) {
		const uint32_t around = uint32_t(ring.size());
		std::vector<PieceNormals> normals = NormalsOf(ring);
		// Takes the corners' directions from the origin as normals, so the section must be centred
		// there.
		if (options.round)
			for (uint32_t k = 0; k < around; ++k)
				normals[k] = {Engine::Normalise(ring[k]), Engine::Normalise(ring[(k + 1) % around])};
		float rim = 0;
		for (uint32_t k = 0; k < around; ++k) rim += glm::distance(ring[k], ring[(k + 1) % around]);
		// Whole tiles round the section, at least one: a wire of 10 mm is about 31 mm round and
		// gets one tile, a sixteenth on each of its 16 sides.
		const float tiles = std::max(1.f, std::round(rim / TileMm)) / float(around);
		float along = 0;
		for (size_t i = 0; i + (options.closed ? 0 : 1) < count; ++i) {
			const size_t next = (i + 1) % count;
			const float v0 = along / TileMm, v1 = (along += glm::distance(path[i], path[next])) / TileMm;
			for (uint32_t k = 0; k < around; ++k) {
				const auto normal = [&](Vec2 n, size_t at) {
					return sides[at] * n.x + glm::cross(ways[at], sides[at]) * n.y;
				};
				const uint32_t l = (k + 1) % around;
				const uint32_t p00 = firsts[i] + ringStart + k, p01 = firsts[i] + ringStart + l,
							   p10 = firsts[next] + ringStart + k, p11 = firsts[next] + ringStart + l;
				const Vec3 a0 = normal(normals[k].start, i), a1 = normal(normals[k].end, i);
				const Vec3 b0 = normal(normals[k].start, next), b1 = normal(normals[k].end, next);
				const float u0 = tiles * float(k), u1 = tiles * float(k + 1);
				build.Add({p00, p01, p11}, {a0, a1, b1}, {{v0, u0}, {v0, u1}, {v1, u1}}, true);
				build.Add({p00, p11, p10}, {a0, b1, b0}, {{v0, u0}, {v1, u1}, {v1, u0}}, true);
			}
		}
		ringStart += around;
	}
	if (!options.closed) {
		// Sections were stored ring by ring, in the order Fill counts in, so its indices fit the
		// first one as they are.
		const std::vector<uint32_t> cap = Fill(section);
		const uint32_t last = firsts.back();
		for (size_t i = 0; i < cap.size(); i += 3) {
			build.Add({cap[i], cap[i + 2], cap[i + 1]}, -ways[0]);
			build.Add({last + cap[i], last + cap[i + 1], last + cap[i + 2]}, ways.back());
		}
	}
	return solid;
}

Solid Wire(float diameter, const std::vector<Vec3>& path, bool closed) {
	// 2 mm gives 8 sides, 10 mm gives 16, and from 18 mm on it stays at 24.
	const int steps = std::clamp(int(6 + diameter), 8, 24);
	SweepOptions options;
	options.closed = closed;
	options.round = true;
	return Sweep(Outline(OnCircle(steps, diameter / 2)), path, options);
}

std::vector<Vec3> Curve(const std::vector<Vec3>& through, float step, bool closed) {
	std::vector<Vec3> path;
	const int count = int(through.size());
	const auto at = [&](int i) { return through[size_t(closed ? (i + count) % count : std::clamp(i, 0, count - 1))]; };
	for (int i = 0; i < (closed ? count : count - 1); ++i) {
		// A slope is half the way from one neighbour to the other. At the ends of an open path the
		// end point stands in for the neighbour it lacks.
		const Vec3 a = at(i), b = at(i + 1), slopeA = (b - at(i - 1)) * 0.5f, slopeB = (at(i + 2) - a) * 0.5f;
		const int pieces = std::max(1, int(std::ceil(glm::distance(a, b) / step)));
		// The end of a span is left out, as the next one begins with it; a closed path thus does
		// not repeat its first point, which suits Sweep. A span of 10 with a step of 3 gets 4
		// pieces.
		for (int k = 0; k < pieces; ++k) {
			const float t = float(k) / float(pieces), t2 = t * t, t3 = t2 * t;
			path.push_back(a * (2 * t3 - 3 * t2 + 1) + slopeA * (t3 - 2 * t2 + t) + b * (3 * t2 - 2 * t3) +
						   slopeB * (t3 - t2));
		}
	}
	if (!closed) path.push_back(through.back());
	return path;
}

} // namespace Torvella::Models
