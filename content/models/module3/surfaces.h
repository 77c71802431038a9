#pragma once

#include "solid.h"

/// What is pressed, spun, moulded or welded rather than cut.
namespace Torvella::Models {

/// Pressed, drawn or cast: without the marks of a lathe that its material has elsewhere.
inline Solid Plain(Solid solid) {
	for (Solid::Face& face : solid.faces) face.mapped = false;
	return solid;
}

/// How a skin ends: with a lid on its first and last ring, or with the two joined, as a sheet's inside and outside are.
enum class Ends { Lids, Joined };
using Rings = std::vector<std::vector<Vec3>>;

/// A smooth surface through rings of equally many points, as a press or a mould leaves it: without an edge that would
/// need a bevel, so it has no more vertices than points. A flat face stays flat up to a tight bend beside it.
inline Solid Skinned(const Rings& rings, Ends ends = Ends::Lids) {
	const uint32_t rows = uint32_t(rings.size()), around = uint32_t(rings[0].size());
	const bool joined = ends == Ends::Joined;
	Solid skin;
	std::vector<Vec3> normals;
	for (uint32_t row = 0; row < rows; ++row) {
		const auto& next = rings[joined ? (row + 1) % rows : std::min(row + 1, rows - 1)];
		const auto& last = rings[joined ? (row + rows - 1) % rows : std::max(row, 1u) - 1];
		for (uint32_t i = 0; i < around; ++i) {
			const Vec3 round = rings[row][(i + 1) % around] - rings[row][(i + around - 1) % around];
			skin.points.emplace_back(rings[row][i]);
			normals.push_back(glm::normalize(glm::cross(round, next[i] - last[i])));
		}
	}
	const auto add = [&](uint32_t a, uint32_t b, uint32_t c) {
		skin.faces.push_back({{a, b, c}, {normals[a], normals[b], normals[c]}, {}, false, -1, true});
	};
	for (uint32_t row = 0; row + (joined ? 0 : 1) < rows; ++row)
		for (uint32_t i = 0; i < around; ++i) {
			const uint32_t here = row * around, above = (row + 1) % rows * around, more = (i + 1) % around;
			add(here + i, here + more, above + more), add(here + i, above + more, above + i);
		}
	const auto lid = [&](uint32_t row, bool first) {
		const uint32_t middle = uint32_t(skin.points.size());
		Vec3 centre(0);
		for (const Vec3 at : rings[row]) centre += at / float(around);
		skin.points.emplace_back(centre);
		const Vec3 out = glm::cross(rings[row][0] - centre, rings[row][around / 4] - centre);
		normals.push_back(glm::normalize(first ? -out : out));
		for (uint32_t i = 0; i < around; ++i)
			add(middle, row * around + (i + first) % around, row * around + (i + !first) % around);
	};
	if (!joined) lid(0, true), lid(rows - 1, false);
	if (skin.Volume() > 0) return skin;
	for (Solid::Face& face : skin.faces) { // its rings ran the other way round
		std::swap(face.points[1], face.points[2]), std::swap(face.normals[1], face.normals[2]);
		for (Vec3& normal : face.normals) normal = -normal;
	}
	return skin;
}

/// A skin spun about y; its profile is a line of (radius, height).
inline Solid Spun(const std::vector<Vec2>& profile, int steps, Ends ends = Ends::Lids) {
	Rings rings;
	for (const Vec2 at : profile) {
		rings.emplace_back();
		for (const Vec2 round : OnCircle(steps, at.x)) rings.back().push_back({round.x, at.y, round.y});
	}
	return Skinned(rings, ends);
}

/// A band with round edges that lies on something round, about y.
inline Solid Band(float radius, float from, float to, float thickness, int steps) {
	const float outer = radius + thickness, edge = 0.4f * thickness;
	return Spun({{radius, from},
				 {outer - edge, from},
				 {outer, from + edge},
				 {outer, to - edge},
				 {outer - edge, to},
				 {radius, to}},
				steps, Ends::Joined);
}

/// A wire too thin for anybody to count its sides.
inline Solid ThinWire(float diameter, const std::vector<Vec3>& path, int sides) {
	SweepOptions options;
	options.round = true;
	Solid wire = Sweep(Circle(diameter, Vec2(0), sides), path, options);
	for (Solid::Face& face : wire.faces) // one spot of the texture: no seam that would double its vertices
		for (int k = 0; k < 3; ++k) {
			const Vec3 at(wire.points[face.points[k]]);
			face.uv[k] = Vec2{at.x + 0.7f * at.z, at.y + 0.7f * at.z} * (0.002f / TileMm);
		}
	return wire;
}

/// The round head of a rivet, standing on height 0.
inline Solid RivetHead(float diameter, float height, int steps = 10) {
	const float r = diameter / 2;
	return Spun({{r, -0.3f}, {0.8f * r, 0.55f * height}, {0.35f * r, height}}, steps);
}

/// Pressed from sheet, along z: straight walls on an outline without corners, then a rounding of this radius into a
/// flat end at `to`. The outline's own roundings must be wider.
inline Solid Pressed(const Outline& outline, float from, float to, float radius, uint32_t pieces = 6) {
	const Outline::Ring& ring = outline.rings.at(0);
	const std::vector<PieceNormals> sides = NormalsOf(ring);
	const uint32_t count = uint32_t(ring.size());
	Solid solid;
	std::vector<Vec3> normals;
	std::vector<Outline> ends(2);
	for (uint32_t level = 0; level <= pieces + 1; ++level) {
		const Vec2 turn = level == 0 ? Vec2{1, 0} : Polar(1, 90.f * float(level - 1) / float(pieces));
		const float height = level == 0 ? from : to - radius + radius * turn.y;
		Outline::Ring here;
		for (uint32_t i = 0; i < count; ++i) {
			const Vec2 out = glm::normalize(sides[i].start + sides[(i + count - 1) % count].end);
			here.push_back(ring[i] - out * (radius * (1 - turn.x)));
			solid.points.emplace_back(here.back().x, here.back().y, height);
			normals.push_back({out * turn.x, turn.y});
		}
		if (level == 0) ends[0].rings = {here};
		if (level == pieces + 1) ends[1].rings = {here};
	}
	const auto add = [&](uint32_t a, uint32_t b, uint32_t c, Vec3 flat) {
		const auto light = [&](uint32_t point) { return flat == Vec3(0) ? normals[point] : flat; };
		Solid::Face face{{a, b, c}, {light(a), light(b), light(c)}, {}};
		face.whole = true;
		solid.faces.push_back(face);
	};
	for (uint32_t level = 0; level <= pieces; ++level)
		for (uint32_t i = 0; i < count; ++i) {
			const uint32_t a = level * count + i, b = level * count + (i + 1) % count;
			add(a, b, b + count, Vec3(0)), add(a, b + count, a + count, Vec3(0));
		}
	const uint32_t last = (pieces + 1) * count;
	const std::vector<uint32_t> below = Fill(ends[0]), above = Fill(ends[1]);
	for (size_t i = 0; i < below.size(); i += 3) add(below[i], below[i + 2], below[i + 1], -Engine::Forward);
	for (size_t i = 0; i < above.size(); i += 3)
		add(last + above[i], last + above[i + 1], last + above[i + 2], Engine::Forward);
	return solid;
}

/// A weld: a low bead of overlapping scales, a little uneven as a hand lays it. `ups` point out of the metal, one for
/// every point of the path; every other point begins a scale.
inline Solid Weld(float width, const std::vector<Vec3>& path, const std::vector<Vec3>& ups, bool closed) {
	constexpr Vec2 Section[] = {{-0.5f, -0.1f}, {-0.26f, 0.15f}, {0.26f, 0.15f}, {0.5f, -0.1f}, {0, -0.4f}};
	constexpr uint32_t Around = std::size(Section);
	const uint32_t count = uint32_t(path.size());
	Solid weld;
	std::vector<Vec3> normals;
	for (uint32_t i = 0; i < count; ++i) {
		const Vec3 next = path[closed ? (i + 1) % count : std::min(i + 1, count - 1)],
				   last = path[closed ? (i + count - 1) % count : std::max(i, 1u) - 1];
		const Vec3 along = glm::normalize(next - last), aside = glm::normalize(glm::cross(along, ups[i]));
		const float size = width * (1 + 0.1f * std::sin(float(i) * 2.1f) + 0.06f * std::sin(float(i) * 0.7f));
		for (const Vec2 at : Section) {
			const bool crest = at.y > 0;
			weld.points.emplace_back(path[i] + aside * (at.x * size) + ups[i] * (at.y * size) +
									 along * (crest ? 0.12f * width : 0));
			normals.push_back(
				glm::normalize(ups[i] + aside * (1.3f * at.x) + along * (crest ? (i % 2 ? 0.22f : -0.22f) : 0)));
		}
	}
	const auto add = [&](uint32_t a, uint32_t b, uint32_t c) {
		weld.faces.push_back({{a, b, c}, {normals[a], normals[b], normals[c]}, {}, false, -1, true});
	};
	for (uint32_t i = 0; i + (closed ? 0 : 1) < count; ++i)
		for (uint32_t k = 0; k < Around; ++k) {
			const uint32_t next = (i + 1) % count * Around, more = (k + 1) % Around;
			add(i * Around + k, i * Around + more, next + more), add(i * Around + k, next + more, next + k);
		}
	return weld;
}
/// Round a pipe that stands along y; `lean` turns it from the pipe's wall up towards y, into a corner.
inline Solid WeldRing(float radius, float height, float width, int scales, float lean = 0) {
	std::vector<Vec3> path, ups;
	for (const Vec2 at : OnCircle(2 * scales, 1)) {
		path.push_back({at.x * radius, height, at.y * radius});
		ups.push_back(glm::normalize(Vec3{at.x, lean, at.y}));
	}
	return Weld(width, path, ups, true);
}

} // namespace Torvella::Models
