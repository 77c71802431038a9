/*
 * Builds walls, a roof, glazed scales and a wire net, mostly by asking for each pixel which piece
 * it belongs to. Anything that must be the same all over a piece comes from a generator seeded
 * with that piece's place, so nothing has to be stored between pixels. Where there is relief, the
 * fields that shape it also steer the stains, which keeps dirt in the joints. Counts and sizes are
 * chosen so that the patterns close at the tile's borders, and have to be changed together.
 */
#include "drawing.h"

namespace Torvella::Models::Coast {

namespace {

/// Rows of stones of all lengths, their joints staggered.
struct Course {
	float from, to;            // mm
	std::vector<float> joints; // where stones end; the last one is the tile's width
};
// Fills the tile exactly: the last row ends at `size.y` and the last joint of each row at
// `size.x`. `StoneWall` counts on both when it looks up a stone without checking for the end.
std::vector<Course> Courses(Vec2 size, uint32_t seed) {
	Random random(seed);
	std::vector<Course> courses;
	float height = 0;
	while (height < size.y - 1) {
		float top = height + random.Range(125.f, 235.f);
		// A rest below 120 mm would make too thin a row, so this one takes it. In a tile of 3000 a
		// top at 2900 becomes 3000.
		if (size.y - top < 120) top = size.y;
		Course course{height, top, {}};
		float at = 0;
		while (at < size.x - 1) {
			at += random.Range(0.9f, 2.6f) * (top - height);
			// The same for stones: no rest shorter than 0.8 of the row's height is left over. It
			// also catches a stone that runs past the tile.
			if (size.x - at < 0.8f * (top - height)) at = size.x;
			course.joints.push_back(at);
		}
		courses.push_back(std::move(course));
		height = top;
	}
	return courses;
}

} // namespace

/// Limestone blocks as they came, roughly squared, in a weathered mortar.
Look StoneWall() {
	constexpr Grid grid{1024, 1024, 3000 / 1024.f};
	const Vec2 size = grid.SizeMm();
	const std::vector<Course> courses = Courses(size, 101);
	const Field wander = Noise(grid, 330, 4, 102, 0.55f), rough = Noise(grid, 70, 6, 103, 0.7f),
				grain = Noise(grid, 11, 2, 104, 0.7f);

	Field edge(grid), chance(grid), lean(grid);
	for (size_t i = 0; i < edge.values.size(); ++i) {
		const Vec2 p = (Vec2(i % size_t(grid.width), i / size_t(grid.width)) + 0.5f) * grid.pixelMm;
		const auto course = std::ranges::find_if(courses, [&](const Course& one) { return p.y < one.to; });
		const float shift = 517 * float(course - courses.begin()); // or all rows would begin together
		// The row is turned round within the tile's width, so it still closes at the sides.
		const float x = std::fmod(p.x + shift, size.x);
		// The first joint beyond x ends the stone, the one before it begins it; the first stone
		// begins at 0.
		const auto right = std::ranges::upper_bound(course->joints, x);
		const float left = right == course->joints.begin() ? 0 : right[-1];
		const Vec2 middle{(left + *right) / 2, (course->from + course->to) / 2},
			half{(*right - left) / 2, (course->to - course->from) / 2}, off = Vec2(x, p.y) - middle;
		// Seeded from the stone's right end and its row, so all its pixels draw the same numbers.
		// The order of the draws below is part of the look: a new one in between would change
		// every stone.
		Random own(uint64_t(*right * 3 + course->from * 7));
		const float corner = own.Range(14.f, 50.f), way = own.Range(0.f, 6.28f);
		// A shape is negative inside; turned round, this is the distance in mm from the stone's
		// border inwards.
		edge.values[i] = -Panel(Vec2(0), half * 2.f, corner)(off);
		chance.values[i] = own.NextFloat();
		lean.values[i] = glm::dot(off, Vec2(std::cos(way), std::sin(way))) * own.NextFloat();
	}
	// One warp for all three, or tints and slopes would no longer end at the stones' borders.
	edge = edge.Warped(wander, 26), chance = chance.Warped(wander, 26), lean = lean.Warped(wander, 26);

	// 0 in the mortar and 1 on the stone, with a ragged change between 7 and 17 mm from the
	// border. It blends both the height and the two pictures.
	const Field stone = Step(edge + rough * 4, 7, 17);
	const Field height = stone * 26 + Step(edge, 8, 55) * 16 + lean * 0.13f * stone + rough * 5 + grain * 1.2f;
	Picture colour(grid, {0.68f, 0.645f, 0.575f}); // mortar
	colour.Shade(rough * 0.08f + grain * 0.07f);
	Picture stones(grid, {0.765f, 0.735f, 0.675f});
	stones.Cover({0.88f, 0.86f, 0.81f}, Step(chance, 0.55f, 0.95f) * 0.8f);
	stones.Cover({0.60f, 0.575f, 0.535f}, Step(chance, 0.38f, 0.05f) * 0.8f);
	stones.Cover({0.74f, 0.61f, 0.46f}, Step(Noise(grid, 240, 5, 105, 0.65f) + chance, 0.75f, 1.9f) * 0.65f);
	stones.Shade(rough * 0.08f + grain * 0.05f);
	for (size_t i = 0; i < colour.pixels.size(); ++i)
		colour.pixels[i] = Lerp(colour.pixels[i], stones.pixels[i], stone.values[i]);
	colour.Cover({0.50f, 0.505f, 0.445f},
				 Spots(Scatter(grid, 75, 106), 0.4f, 4, 30, rough * 22) * stone * 0.3f); // lichen
	colour.Cover({0.27f, 0.24f, 0.20f}, Step(height - height.Blurred(70), -6, -30) * 0.55f);
	return {std::move(colour), height};
}

/// Limewash on rough plaster, brushed on crosswise and washed thin by the rain.
Look Plaster() {
	constexpr Grid grid{1024, 1024, 3000 / 1024.f};
	const Field brush = Noise(grid, {150, 12}, 3, 111, 0.7f), upright = Noise(grid, {12, 170}, 3, 112, 0.7f),
				sand = Noise(grid, 9, 2, 113, 0.8f), waves = Noise(grid, 420, 4, 114, 0.6f);
	const Field thin = Step(Noise(grid, 360, 6, 115, 0.66f), 0.35f, 1.3f),
				runs = Step(Noise(grid, {90, 1300}, 4, 116, 0.6f), 0.3f, 1.5f);
	// The bounds are close together, so flakes have sharp edges where the washed parts fade
	// softly.
	const Field flaked = Step(Noise(grid, 300, 6, 117, 0.7f), 1.3f, 1.4f);
	Field cracks(grid);
	Random random(118);
	for (int i = 0; i < 7; ++i) {
		std::vector<Vec2> path{grid.SizeMm() * Vec2{random.NextFloat(), random.NextFloat()}};
		for (float way = random.Range(0.f, 6.f); path.size() < 16; way += random.Range(-0.8f, 0.8f))
			path.push_back(path.back() + Vec2(std::cos(way), std::sin(way)) * 26.f);
		// Taking the larger cover keeps crossings from getting darker than the cracks themselves.
		cracks.Draw(path, 0.5f, 3, [](float& value, float cover) { value = std::max(value, cover); });
	}
	Picture colour(grid, {0.945f, 0.94f, 0.93f});
	colour.Shade(brush * 0.012f + upright * 0.012f + waves * 0.018f + sand * 0.014f);
	colour.Cover({0.80f, 0.78f, 0.74f}, thin * 0.42f);
	colour.Cover({0.72f, 0.69f, 0.64f}, runs * 0.3f);
	colour.Cover({0.74f, 0.69f, 0.61f}, flaked * 0.5f);
	colour.Cover({0.55f, 0.52f, 0.48f}, cracks * 0.5f);
	return {std::move(colour), waves * 3 + sand * 0.7f + brush * 0.7f + upright * 0.7f - flaked * 1.2f - cracks * 1.5f};
}

/// Barrel tiles: one row lies hollow side up, the next covers the joints.
Look RoofTiles() {
	constexpr Grid grid{576, 640, 2.5f};
	constexpr int Columns = 8, Rows = 5;
	constexpr Vec2 Tile{1440.f / Columns, 1600.f / Rows};
	const Field rough = Noise(grid, 45, 5, 121, 0.7f), stains = Noise(grid, 220, 5, 122, 0.66f),
				grain = Noise(grid, 9, 2, 123);
	Field height(grid), chance(grid), shade(grid);
	for (size_t i = 0; i < height.values.size(); ++i) {
		const Vec2 p = (Vec2(i % size_t(grid.width), i / size_t(grid.width)) + 0.5f) * grid.pixelMm;
		const int column = int(p.x / Tile.x);
		// Seeded by the column alone, as all its tiles slip together.
		Random laid(uint64_t(column) * 977 + 5);
		const float slip = laid.Range(-22.f, 22.f); // no two columns lie quite level
		// The added 1600 keeps the value positive when the slip is downwards. The whole part of
		// `up` is the row, and `in` runs from 0 at a tile's lower end to 1 at its upper end.
		const float up = std::fmod(p.y + slip + 1600, 1600.f) / Tile.y, in = up - std::floor(up);
		// One generator per tile: rows add at most 4 x 17 = 68, less than the 131 between columns,
		// so no two tiles share a seed.
		Random own(uint64_t(column) * 131 + uint64_t(up) * 17 + 3);
		const float taper = 0.34f - 0.05f * in, // narrower at its upper end
			off = (p.x / Tile.x - float(column) - 0.5f) + own.Range(-0.02f, 0.02f), over = std::abs(off) / taper;
		const bool covers = over < 1;
		// A half circle across the covering tile, 1 at the crown and 0 at its rim.
		const float round = covers ? std::sqrt(1 - over * over) : 0;
		const float hollow = (0.5f - std::abs(off)) / (0.5f - taper);
		// Along a covering tile the crown falls from 72 to 46 mm, and the next one starts at 72
		// again: that step is the overlap. The tiles between have their ends half a length further
		// on.
		height.values[i] = covers ? 20 + 52 * round - 26 * in : 14 * (1 - hollow) - 26 * std::fmod(in + 0.5f, 1.f);
		chance.values[i] = covers ? own.NextFloat() : 0.25f + 0.3f * own.NextFloat();
		// The rim that overhangs the next row throws a shadow on it.
		shade.values[i] =
			covers ? -0.42f * glm::smoothstep(0.8f, 1.f, in) - 0.3f * glm::smoothstep(0.6f, 1.f, over) : -0.45f;
	}
	Picture colour(grid, {0.735f, 0.475f, 0.335f});
	colour.Cover({0.82f, 0.61f, 0.45f}, Step(chance, 0.55f, 0.95f));
	colour.Cover({0.56f, 0.355f, 0.265f}, Step(chance, 0.36f, 0.08f));
	colour.Shade(rough * 0.07f + grain * 0.05f);
	colour.Cover({0.64f, 0.60f, 0.49f}, Step(stains + rough * 0.6f, 0.2f, 1.4f) * 0.6f); // lichen
	colour.Cover({0.30f, 0.255f, 0.215f}, Step(stains * -1.f + rough * 0.5f, 0.4f, 1.4f) * 0.5f);
	return {std::move(colour.Shade(shade)), height + rough * 1.5f};
}

/// Glazed scales in the colours of the coast's domes.
Picture Majolica() {
	constexpr Grid grid{512, 512, 1};
	constexpr int Across = 10, Up = 16;
	constexpr Vec2 Scale{512.f / Across, 512.f / Up};
	static constexpr Colour Glazes[] = {
		{0.92f, 0.74f, 0.20f}, {0.13f, 0.45f, 0.32f}, {0.12f, 0.30f, 0.60f}, {0.17f, 0.42f, 0.31f}};
	const Field uneven = Noise(grid, 40, 4, 131);
	Picture picture(grid, {0.30f, 0.28f, 0.25f});
	// Runs one row and one column past each border, so that scales cut off at one side are
	// completed at the other.
	for (int row = -1; row <= Up; ++row) // upper ones lie on top
		for (int i = -1; i <= Across; ++i) {
			// The wrapped column gives both halves of a cut scale the same colour. `zigzag` climbs
			// from 0 to 5 and back to 1 over ten columns, so it closes only if `Across` is a
			// multiple of 10.
			const int column = (i + Across) % Across, zigzag = std::abs((column + 5) % 10 - 5);
			const Vec2 tip{(float(i) + ((row & 1) ? 0.5f : 0.f) + 0.5f) * Scale.x, float(row) * Scale.y};
			Random own(uint64_t((row + Up) % Up * 100 + column));
			// Row plus zigzag, halved, gives bands two rows high. The four glazes repeat every 8
			// rows, which fit twice into 16.
			const Colour glaze = Glazes[size_t((row + Up) % Up + zigzag) / 2 % 4] * own.Range(0.82f, 1.12f);
			// Distance to a scale with a half circle below and straight sides above; `smaller`
			// draws its border inwards.
			const auto scale = [=](float smaller) {
				return [=](Vec2 p) {
					const Vec2 off = p - tip - Vec2(0, 0.5f * Scale.x);
					return (off.y < 0 ? glm::length(off) : std::max(std::abs(off.x), off.y - Scale.y)) -
						   0.5f * Scale.x + smaller;
				};
			};
			// Only pixels near the scale are visited. Clamping to the picture keeps the index
			// valid for scales that begin outside.
			const glm::ivec2 first = glm::max(glm::ivec2(tip - Vec2(Scale.x / 2 + 1, 2)), 0),
							 end = glm::min(glm::ivec2(tip + Vec2(Scale.x / 2 + 2, Scale.x + Scale.y)), 512);
			for (int y = first.y; y < end.y; ++y)
				for (int x = first.x; x < end.x; ++x) {
					const Vec2 p = Vec2(x, y) + 0.5f;
					Colour& pixel = picture.pixels[size_t(y * 512 + x)];
					// First the whole scale in a dark tone, then the glaze 1.8 smaller, which
					// leaves a dark rim. One pixel inside the border the dark covers in full and
					// the glaze not at all: 0.5 - (-1 + 1.8) is below 0.
					pixel = Lerp(pixel, {0.20f, 0.18f, 0.15f}, 0.7f * Engine::Clamp01(0.5f - scale(0)(p)));
					const float light = 1 + 0.25f * (p.y - tip.y) / Scale.x - 0.1f;
					pixel = Lerp(pixel, glaze * light, Engine::Clamp01(0.5f - scale(1.8f)(p)));
				}
		}
	return picture.Shade(uneven * 0.06f);
}

/// Twisted wire in long hexagons. Thicker than real wire, which would be gone a few metres away.
Picture RockfallNet() {
	constexpr Grid grid{1024, 1024, 2500 / 1024.f};
	constexpr int Across = 20, Up = 16; // meshes
	constexpr Vec2 Mesh{2500.f / Across, 2500.f / Up};
	Field wire(grid);
	const auto draw = [&](Vec2 from, Vec2 to, float width) {
		const Vec2 path[] = {from, to};
		wire.Draw(path, width, 1.5f * grid.pixelMm, [](float& value, float cover) { value = std::max(value, cover); });
	};
	for (int row = 0; row < Up; ++row)
		for (int column = 0; column < Across; ++column) {
			const Vec2 at{(float(column) + ((row & 1) ? 0.5f : 0.f)) * Mesh.x, float(row) * Mesh.y};
			// The twisted part takes the lower 45% of a mesh. From its end two wires go to the
			// starts of the twists in the next row, which lies half a mesh to the side. `Up` must
			// be even for the last row to meet the first when the tile repeats.
			const Vec2 twistEnd = at + Vec2(0, 0.45f * Mesh.y);
			draw(at, twistEnd, 10);
			draw(twistEnd, at + Vec2(0.5f * Mesh.x, Mesh.y), 6.5f);
			draw(twistEnd, at + Vec2(-0.5f * Mesh.x, Mesh.y), 6.5f);
		}
	Picture colour(grid, {0.72f, 0.71f, 0.69f});
	colour.Cover({0.50f, 0.37f, 0.27f}, Step(Noise(grid, 90, 4, 141, 0.7f), 0.1f, 1.2f) * 0.7f);
	// The wire's cover becomes the opacity, so the meshes are open and the colour needs no shape
	// of its own.
	return colour.CutOut(wire);
}

} // namespace Torvella::Models::Coast
