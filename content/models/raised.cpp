/*
 * Builds solids by drawing an outline along z through a list of levels. Raised and Slab express
 * their rounded edges as levels, and Layered meshes them: rings of points, walls between
 * neighbouring levels, then both caps. Levels must run steadily up or down, as the first and last
 * alone decide the direction.
 */
#include "raised.h"

namespace Torvella::Models {

Solid Layered(const Outline& rough, const std::vector<Level>& levels) {
	const Outline outline = rough.Coarse(0.14f);
	const float way = levels.back().height > levels.front().height ? 1.f : -1.f;

	Solid solid;
	const auto add = [&](uint32_t a, uint32_t b, uint32_t c, Vec3 na, Vec3 nb, Vec3 nc) {
		// With falling levels the same order of corners would wind inside out, so two trade places
		// along with their normals.
		if (way < 0) std::swap(b, c), std::swap(nb, nc);
		solid.faces.push_back({{a, b, c}, {na, nb, nc}, {}});
	};
	std::vector<uint32_t> lower, upper;
	for (const Outline::Ring& ring : outline.rings) {
		const std::vector<PieceNormals> normals = NormalsOf(ring);
		const uint32_t first = uint32_t(solid.points.size()), count = uint32_t(ring.size());
		for (const Level& level : levels)
			for (uint32_t i = 0; i < count; ++i) {
				const Vec2 a = RightOf(ring[i] - ring[(i + count - 1) % count]),
						   b = RightOf(ring[(i + 1) % count] - ring[i]);
				// For unit a and b this moves both adjoining sides in by the same distance. With a
				// = (1, 0), b = (0, 1) and 2 inwards, the corner shifts by (-2, -2).
				const Vec2 place = ring[i] - (a + b) / (1 + glm::dot(a, b)) * level.inwards;
				solid.points.emplace_back(place.x, place.y, level.height);
			}
		for (uint32_t k = 0; k + 1 < levels.size(); ++k)
			for (uint32_t i = 0; i < count; ++i) {
				// A ring's points lie level by level, so the same corner one level on is `count`
				// further.
				const uint32_t next = (i + 1) % count, here = first + k * count, above = here + count;
				const auto normal = [&](Vec2 out, const Level& level) {
					return Vec3{out * level.normal.x, way * level.normal.y};
				};
				const Vec3 a = normal(normals[i].start, levels[k]), b = normal(normals[i].end, levels[k]),
						   c = normal(normals[i].end, levels[k + 1]), d = normal(normals[i].start, levels[k + 1]);
				add(here + i, here + next, above + next, a, b, c);
				add(here + i, above + next, above + i, a, c, d);
			}
		for (uint32_t i = 0; i < count; ++i) {
			lower.push_back(first + i);
			upper.push_back(first + uint32_t(levels.size() - 1) * count + i);
		}
	}
	const std::vector<uint32_t> cap = Fill(outline);
	const Vec3 up{0, 0, way};
	for (size_t i = 0; i < cap.size(); i += 3) {
		add(upper[cap[i]], upper[cap[i + 1]], upper[cap[i + 2]], up, up, up);
		add(lower[cap[i]], lower[cap[i + 2]], lower[cap[i + 1]], -up, -up, -up);
	}
	return solid;
}

Solid Raised(const Outline& outline, float from, float to, float edge, float foot) {
	constexpr int Pieces = 2;    // of a quarter round
	constexpr float Sunk = 0.3f; // the fillet ends a little inside what it stands on
	const float way = to > from ? 1.f : -1.f, low = from - (foot > 0 ? Sunk * way : 0);
	std::vector<Level> levels;
	const auto turn = [](int i) { return Engine::Pi / 2 * float(i) / Pieces; };
	if (foot > 0)
		for (int i = 0; i <= Pieces; ++i) {
			const float sine = std::sin(turn(i)), cosine = std::cos(turn(i));
			// From 0 towards 10 with a foot of 2, the heights are -0.3, 0.29 and 1.7, lying 2,
			// 0.59 and 0 outside the outline.
			levels.push_back({low + way * foot * (1 - cosine), -foot * (1 - sine), {sine, cosine}});
		}
	else
		levels.push_back({low, 0, {1, 0}});
	for (int i = 0; i <= Pieces; ++i) {
		const float sine = std::sin(turn(i)), cosine = std::cos(turn(i));
		levels.push_back({to - way * edge * (1 - sine), edge * (1 - cosine), {cosine, sine}});
	}
	return Layered(outline, levels);
}

Solid Slab(const Outline& outline, float from, float to, float edge) {
	constexpr int Pieces = 2;
	std::vector<Level> levels;
	for (int i = -Pieces; i <= Pieces; ++i) {
		const float turn = Engine::Pi / 2 * float(i) / Pieces, sine = std::sin(turn), cosine = std::cos(turn);
		const float corner = i < 0 ? from + edge : to - edge;
		// The straight wall needs both its ends: this level finishes the lower rim, the next push
		// starts the upper.
		if (i == 0) levels.push_back({from + edge, 0, {1, 0}});
		levels.push_back({corner + edge * sine, edge * (1 - cosine), {cosine, sine}});
	}
	return Layered(outline, levels);
}

Solid SlabAcross(const Outline& outline, float middle, float thickness, float edge) {
	// Turned while still centred on zero, so that the move alone sets its height.
	return Slab(outline, -thickness / 2, thickness / 2, edge).Turned(Along::X, 90).Moved({0, middle, 0});
}

} // namespace Torvella::Models
