/*
 * Draws cracks, the arcs of a smoothing hand and fields computed place by place. Randomness comes
 * from the caller's `Random`, so the order of calls decides the result; `Chance` alone depends on
 * nothing but its arguments.
 */
#include "marks.h"

namespace Torvella::Models {

using Engine::Pi;

std::vector<Fissure> Crack(Vec2 at, float turn, float lengthMm, float widthMm, float stepMm, Random& random) {
	std::vector<Fissure> all{{{at}, widthMm}};
	for (float way = 0; way < lengthMm;) {
		// It jumps from grain to grain, but keeps to the line that the strain gives it.
		const float step = stepMm * random.Range(0.4f, 1.6f), heading = turn + random.Range(-0.7f, 0.7f);
		turn += random.Range(-0.14f, 0.14f), way += step;
		at += Vec2(std::cos(heading), std::sin(heading)) * step;
		all.front().path.push_back(at);
		// Keeps branching finite: with steps of 40 a crack must be longer than 560 to fork, so one
		// of 800 has branches of 200 that never fork. The main path stays at the front, as
		// branches are appended.
		if (lengthMm > 14 * stepMm && random.NextFloat() < 0.07f) {
			const float aside = random.Next(2) ? 0.9f : -0.9f;
			std::ranges::move(Crack(at, turn + aside, lengthMm * 0.25f, widthMm * 0.6f, stepMm, random),
							  std::back_inserter(all));
		}
	}
	return all;
}

void DrawCrack(Field& field, Vec2 at, float turn, float lengthMm, Random& random) {
	const float pixel = field.grid.pixelMm;
	for (const Fissure& fissure : Crack(at, turn, lengthMm, 1, 40, random))
		for (size_t i = 1; i < fissure.path.size(); ++i) {
			// The width serves as strength and fades along the path: with 10 points, from 0.93 to
			// 0.37.
			const float strength = fissure.widthMm * (1 - 0.7f * float(i) / float(fissure.path.size()));
			field.Draw(std::span(&fissure.path[i - 1], 2), pixel * 0.4f, pixel,
					   [&](float& value, float cover) { value = std::max(value, cover * strength); });
		}
}

Field Sweeps(Grid grid, int count, float radiusMm, float widthMm, Random& random) {
	Field field(grid);
	const Vec2 size = grid.SizeMm();
	for (int i = 0; i < count; ++i) {
		const Vec2 middle = Vec2(random.NextFloat(), random.NextFloat()) * size;
		const float from = random.Range(0.f, 2 * Pi), arc = random.Range(0.6f, 1.5f),
					radius = radiusMm * random.Range(0.7f, 1.3f), level = random.Range(-1.f, 1.f);
		std::vector<Vec2> path;
		for (int step = 0; step <= 8; ++step) {
			const float turn = from + arc * float(step) / 8;
			path.push_back(middle + Vec2(std::cos(turn), std::sin(turn)) * radius);
		}
		// Pulls towards the arc's level instead of adding to it, so overlaps stay within −1..1:
		// 0.7 under a full cover of −1 becomes −0.49.
		field.Draw(path, widthMm * 0.3f, widthMm * 0.6f,
				   [&](float& value, float cover) { value += (level - value) * cover * 0.7f; });
	}
	return field;
}

Field ByPlace(Grid grid, const std::function<float(Vec2 mm)>& value) {
	Field field(grid);
	size_t i = 0;
	for (int y = 0; y < grid.height; ++y)
		for (int x = 0; x < grid.width; ++x) field.values[i++] = value((Vec2(x, y) + 0.5f) * grid.pixelMm);
	return field;
}

// Pairs with the same sum share a value, such as (0, 7919) and (1, 0).
float Chance(int a, int b) { return Random(uint64_t(a * 7919 + b)).NextFloat(); }

} // namespace Torvella::Models
