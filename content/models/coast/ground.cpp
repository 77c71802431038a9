/*
 * Works out the surfaces of the ground from noise, broken pieces and drawn lines. Most functions
 * first build fields in mm, then use the same fields twice: as masks for the colour and as terms
 * of the height, so that stains, cracks and relief fall on the same places. Those that return a
 * `Look` give colour and height, the others a picture alone. Scrub goes the other way and reads
 * its height from the finished colour. Fixed seeds keep the random parts of one surface apart from
 * those of another.
 */
#include "drawing.h"

namespace Torvella::Models::Coast {

/// Limestone chippings in bitumen that the sun has bleached and tyres have polished. Nothing on it is larger than a
/// hand: it would be seen again every few metres.
Look Asphalt() {
	constexpr Grid grid{1024, 1024, 3500 / 1024.f};
	const Pieces chippings = Broken(grid, Vec2(15), 1, 1), grit = Broken(grid, Vec2(8), 2, 1);
	const Field fine = Noise(grid, 9, 2, 3, 0.7f), patchy = Noise(grid, 260, 4, 4, 0.6f);
	// A chipping shows bare only where its own number is high and the place is away from its
	// border; the product asks for both.
	const Field bare = Step(chippings.chance + fine * 0.12f, 0.45f, 0.75f) * Step(chippings.edge, 0.3f, 2.2f),
				lost = Spots(Scatter(grid, 60, 5), 0.3f, 3, 13, fine * 2.5f); // chippings that have come out
	Field cracks(grid);
	Random random(6);
	for (int i = 0; i < 5; ++i) {
		std::vector<Vec2> path{grid.SizeMm() * Vec2{random.NextFloat(), random.NextFloat()}};
		// 22 places 24 mm apart make a crack of 21 x 24 = 504 mm that turns by at most 0.7 radians
		// from place to place.
		for (float way = random.Range(0.f, 6.f); path.size() < 22; way += random.Range(-0.7f, 0.7f))
			path.push_back(path.back() + Vec2(std::cos(way), std::sin(way)) * 24.f);
		// The larger cover wins, so crossing cracks do not add up.
		cracks.Draw(path, 1, 3, [](float& value, float cover) { value = std::max(value, cover); });
	}

	Picture colour(grid, {0.60f, 0.595f, 0.585f});
	colour.Cover({0.82f, 0.81f, 0.78f}, bare * 0.55f);
	colour.Shade((grit.chance - Field(grid, 0.5f)) * 0.28f + fine * 0.06f + patchy * 0.035f);
	colour.Cover({0.36f, 0.355f, 0.35f}, lost * 0.7f);
	colour.Cover({0.30f, 0.295f, 0.29f}, cracks * 0.55f);
	return {std::move(colour), bare * 1.6f + Step(grit.edge, 0, 1.6f) * 0.9f + fine * 0.5f - lost * 4 - cracks * 3};
}

/// Beds that lie nearly level, broken along upright joints; rain has drawn dark and rusty streaks down them.
Look Limestone() {
	constexpr Grid grid{1024, 1024, 6250 / 1024.f};
	const Field wander = Noise(grid, 1700, 5, 11, 0.62f), rough = Noise(grid, 260, 6, 12, 0.7f),
				grain = Noise(grid, 26, 2, 13, 0.7f);
	// All fields of one set of pieces must be bent by the same distance, 260 for beds and 130 for
	// blocks. Otherwise the joints, heights and tints of a stone would drift apart.
	const auto bent = [&](const Field& field, float mm) { return field.Warped(wander, mm); };
	const Pieces beds = Broken(grid, {2400, 560}, 14), blocks = Broken(grid, {620, 330}, 15, 1),
				 chips = Broken(grid, {190, 120}, 16, 1);
	const Field open = Step(Noise(grid, 700, 3, 17), -0.1f, 0.7f); // elsewhere the joints are closed
	// With its bounds from high to low the ramp runs backwards: a ledge is strongest at the border
	// of a bed and gone 60 mm away from it.
	const Field ledges = bent(Step(beds.edge, 60, 0), 260) * open, joints = bent(Step(blocks.edge, 16, 0), 130) * open;
	const Field height = bent(beds.chance, 260) * 190 + bent(beds.lean, 260) * 0.16f + bent(blocks.lean, 130) * 0.4f +
						 bent(blocks.chance, 130) * 50 + bent(chips.lean, 45) * 0.38f + wander * 90 + rough * 26 +
						 grain * 3 - ledges * 80 - joints * 20;

	// What lies below its blurred surroundings is a hollow, what lies above them a crest. The
	// wider blur finds broad hollows, the narrower one small crests.
	const Field hollow = Step(height - height.Blurred(420), 10, -130),
				crest = Step(height - height.Blurred(140), 8, 75);
	const Field streaks = Step(Noise(grid, {170, 2300}, 4, 18, 0.65f) + rough * 0.45f, 0, 1.2f),
				rust = Step(Noise(grid, {520, 1300}, 5, 19, 0.65f) + rough * 0.35f, 0.25f, 1.3f);
	Picture colour(grid, {0.79f, 0.765f, 0.72f});
	colour.Shade((bent(blocks.chance, 130) - Field(grid, 0.5f)) * 0.12f + rough * 0.08f + grain * 0.06f);
	colour.Cover({0.75f, 0.61f, 0.45f}, rust * 0.5f);
	colour.Cover({0.49f, 0.475f, 0.45f}, streaks * 0.55f);
	colour.Cover({0.92f, 0.905f, 0.87f}, crest * 0.5f);
	colour.Cover({0.36f, 0.325f, 0.28f}, hollow * 0.6f);
	colour.Cover({0.24f, 0.215f, 0.185f}, ledges * 0.35f + joints * 0.25f);
	return {std::move(colour), height * 0.7f};
}

/// Herbs and dry grass in patches of about a metre. Bushes stand on it as models: painted ones would look like scales.
Look Scrub() {
	constexpr Grid grid{1024, 1024, 5000 / 1024.f};
	static constexpr Colour Herbs[] = {{0.42f, 0.47f, 0.24f}, {0.36f, 0.43f, 0.23f}, {0.50f, 0.52f, 0.36f},
									   {0.47f, 0.48f, 0.22f}, {0.40f, 0.45f, 0.28f}, {0.58f, 0.55f, 0.34f}};
	static constexpr Colour DryGrass[] = {
		{0.70f, 0.63f, 0.43f}, {0.62f, 0.56f, 0.38f}, {0.74f, 0.68f, 0.50f}, {0.60f, 0.57f, 0.36f}};
	Picture colour(grid, Colour{0.66f, 0.60f, 0.45f} * 0.7f); // dry ground
	colour.Shade(Noise(grid, 90, 5, 31, 0.7f) * 0.1f + Noise(grid, {18, 90}, 2, 32) * 0.1f);

	const Field patches = Noise(grid, 1000, 3, 36, 0.6f), wind = Noise(grid, 830, 2, 37);
	Random random(34);
	constexpr int Blades = 60000;
	for (int i = 0; i < Blades; ++i) { // low ones first
		const Vec2 from = grid.SizeMm() * Vec2{random.NextFloat(), random.NextFloat()}, pixel = from / grid.pixelMm;
		const auto here = [&](const Field& field) { return field.At(int(pixel.x), int(pixel.y)); };
		// The random part frays the borders of the patches. Where the noise is 0.2, a blade is a
		// herb unless the draw falls below -0.2, so in about 72 of 100 cases.
		const bool herb = here(patches) + random.Range(-0.45f, 0.45f) > 0;
		const Colour leaf = herb ? Herbs[random.Next(std::size(Herbs))] : DryGrass[random.Next(std::size(DryGrass))];
		// Later blades lie on top and are brighter: the factor climbs from 0.62 to 1.08 before
		// chance changes it by up to 16%. Height is read from brightness below, so on the whole
		// they stand higher too.
		const float light = (0.62f + 0.46f * float(i) / Blades) * random.Range(0.84f, 1.16f),
					way = 2.5f * here(wind) + random.Range(-1.5f, 1.5f) + (random.Next(2) ? Engine::Pi : 0),
					length = herb ? random.Range(35.f, 70.f) : random.Range(60.f, 130.f),
					width = herb ? random.Range(14.f, 24.f) : random.Range(7.f, 12.f);
		Lay(colour, {from, from + Vec2(std::cos(way), std::sin(way)) * length, width, leaf * light});
	}

	constexpr Colour Mean{110 / 255.f, 110 / 255.f, 70 / 255.f}; // distant slopes have this colour
	// Scales each channel so that the average of the whole picture becomes `Mean`. This needs all
	// blades in place, and no channel may be black throughout, since the averages are divisors.
	Engine::Vec3 sum(0);
	for (const Colour& pixel : colour.pixels) sum += Engine::Vec3(pixel.r, pixel.g, pixel.b);
	sum /= float(colour.pixels.size());
	Field height(grid);
	for (size_t i = 0; i < colour.pixels.size(); ++i) {
		Colour& pixel = colour.pixels[i];
		pixel = pixel * Colour(Mean.r / sum.x, Mean.g / sum.y, Mean.b / sum.z);
		// Taken from the corrected pixel: one of the mean colour gives 60 x 0.416, about 25 mm.
		height.values[i] = 60 * (0.3f * pixel.r + 0.6f * pixel.g + 0.1f * pixel.b);
	}
	return {std::move(colour), std::move(height)};
}

/// Sea-worn pebbles. There is no height: each is shaded as if lit from above.
Picture Pebbles() {
	constexpr Grid grid{1024, 1024, 3500 / 1024.f};
	const Field bend = Noise(grid, 90, 3, 41), grain = Noise(grid, 11, 3, 42, 0.8f);
	const Pieces large = Broken(grid, {78, 62}, 43), small = Broken(grid, {34, 28}, 44);
	// Blurred, the borders round off the corners.
	const Field largeEdge = large.edge.Blurred(13).Warped(bend, 9), smallEdge = small.edge.Blurred(6).Warped(bend, 5),
				onTop = Step(large.chance.Warped(bend, 9), 0.38f, 0.4f);
	// `onTop` picks the layer: 1 shows a large pebble, 0 the small ones, which reach three
	// quarters of its height.
	const Field round = largeEdge.With(
		[](float wide, float narrow, float top) {
			// Stays 0 as far as `gap` from the border and reaches 1 at `gap + size`; the root
			// makes steep rims and flat tops. A large pebble 9.25 mm from its border gets (9.25 -
			// 5) / 17 = 0.25, and so 0.5.
			const auto dome = [](float edge, float gap, float size) {
				return std::sqrt(Engine::Clamp01((edge - gap) / size));
			};
			return top * dome(wide, 5, 17) + (1 - top) * 0.75f * dome(narrow, 2.5f, 8);
		},
		smallEdge, onTop);
	// Large pebbles on top all have a number above 0.38, which alone would leave out the dark
	// tones. The fraction of 37 times the number spreads them over 0..1 again: 0.50 gives 0.5,
	// 0.51 gives 0.87.
	const Field tone = large.chance.Warped(bend, 9).With(
		[](float wide, float narrow, float top) { return top * std::fmod(wide * 37, 1.f) + (1 - top) * narrow; },
		small.chance.Warped(bend, 5), onTop);
	Picture colour(grid, {0.76f, 0.74f, 0.70f});
	colour.Cover({0.86f, 0.845f, 0.81f}, Step(tone, 0.62f, 0.95f));
	colour.Cover({0.60f, 0.595f, 0.58f}, Step(tone, 0.4f, 0.12f));
	// Two opposed ramps leave a band, full from 0.53 to 0.57. It lies between the dark tones below
	// 0.4 and the light ones above 0.62, so no pebble takes two tints.
	colour.Cover({0.70f, 0.58f, 0.47f}, Step(tone, 0.5f, 0.53f) * Step(tone, 0.6f, 0.57f) * 0.7f);
	colour.Shade(grain * 0.06f);
	colour.Shade(Step(round, 0.8f, 0) * -0.55f);
	const Field lean = round.With([](float value, float below) { return value - below; }, round.Blurred(16));
	return colour.Shade(lean * 0.16f);
}

/// Chips and cracks are drawn long, since one repeat is so much longer than it is wide.
Picture WornPaint() {
	constexpr Grid grid{256, 1024, 1}; // pixels, not mm
	const Field chips = Noise(grid, {30, 36}, 4, 51, 0.75f), wide = Noise(grid, {128, 340}, 3, 52),
				pores = Noise(grid, {5, 4}, 1, 53);
	// Only the borders of the pieces are used: they become the lines of the cracks, and the warp
	// keeps them from running straight.
	const Field cracks = Step(Broken(grid, {52, 60}, 54, 1).edge.Warped(chips, 7), 1.3f, 0.2f);
	Picture colour(grid, {0.93f, 0.925f, 0.90f});
	colour.Shade(wide * 0.035f + pores * 0.03f);
	colour.Cover({0.58f, 0.565f, 0.54f}, Step(chips + wide * 0.5f, 0.1f, 1.2f) * 0.65f); // grime of tyres
	colour.Cover({0.45f, 0.44f, 0.43f}, cracks * 0.5f);
	// The paint is whole where the sum is below 0.8 and gone above 1.25; between them it thins
	// out.
	return colour.CutOut(Step(chips * 0.9f + wide * 0.55f + pores * 0.3f, 1.25f, 0.8f));
}

/// Cast iron with a raised pattern, rust in its hollows and bright edges where wheels pass.
Look ManholeCover() {
	constexpr Grid grid{512, 512, 720 / 512.f};
	constexpr Vec2 Middle(360);
	const Field rough = Noise(grid, 20, 4, 61, 0.7f), wide = Noise(grid, 170, 4, 62);
	const Field raised = ByPlace(grid, [=](Vec2 p) {
		const Vec2 off = p - Middle;
		const float out = glm::length(off);
		// Full height up to 3 mm inside `width`, then a slope down to 0 at `width`.
		const auto ridge = [](float distance, float width) { return Engine::Clamp01((width - distance) / 3); };
		float height = std::max(ridge(std::abs(out - 345), 16), ridge(std::abs(out - 292), 7));
		if (out < 275) { // short bars, every other one lying across
			const Vec2 cell = off / 38.f;
			// Rounded down rather than cut off, because cells left of and below the middle are
			// negative; otherwise the cells on both sides of 0 would merge.
			const glm::ivec2 home(glm::floor(cell));
			Vec2 in = glm::abs(cell - Vec2(home) - 0.5f) * 38.f;
			if ((home.x + home.y) & 1) std::swap(in.x, in.y);
			height = std::max(height, std::min(ridge(in.x, 17), ridge(in.y, 7.5f)));
		}
		// Comes last because it replaces the bars: a flat field of 68 x 34 mm with a slot of 48 x
		// 16 mm in it. The slot's -2 becomes 8 mm of depth and also brings on the darkest cover.
		for (const float side : {-1.f, 1.f}) // where it is lifted
			if (std::abs(off.x - side * 205) < 34 && std::abs(off.y) < 17)
				height = std::abs(off.x - side * 205) < 24 && std::abs(off.y) < 8 ? -2.f : 0.f;
		return height;
	});
	Picture colour(grid, {0.40f, 0.385f, 0.37f});
	colour.Cover({0.46f, 0.31f, 0.21f}, Step(wide + rough * 0.7f - raised * 0.8f, -0.6f, 0.9f) * 0.6f);
	colour.Cover({0.66f, 0.65f, 0.64f}, Step(raised + rough * 0.25f, 0.7f, 1.1f) * 0.75f);
	colour.Cover({0.13f, 0.12f, 0.11f},
				 Step(raised.Blurred(9) - raised, 0.05f, 0.6f) * 0.6f + Step(raised, -0.5f, -1.5f) * 0.4f);
	colour.Shade(rough * 0.08f);
	return {std::move(colour), raised * 4 + rough * 0.5f};
}

} // namespace Torvella::Models::Coast
