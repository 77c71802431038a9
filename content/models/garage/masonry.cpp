#include "marks.h"
#include "shell.h"

/// Walls and piers, each drawn whole in its own measures: brick, plaster, paint, and what sixty years took off again.
namespace Torvella::Models {

using Engine::SmoothStep;

namespace {

constexpr Colour LimeDust{0.92f, 0.80f, 0.60f}; // on bricks that were once covered

/// Where the wall's coat has come off, or was made good.
struct Patch {
	Vec2 middle, reach; // mm
};
struct History {
	const Wall* wall; // none for the piers
	uint32_t seed;
	std::vector<Patch> bare, mended;
	std::vector<float> leaks; // where along it the roof lets water in
};

/// Above 0 within the patches, 1 in their middles.
Field Within(Grid grid, const std::vector<Patch>& patches) {
	return ByPlace(grid, [&](Vec2 at) {
		float most = -3;
		for (const Patch& patch : patches) most = std::max(most, 1 - glm::length((at - patch.middle) / patch.reach));
		return most;
	});
}

Field Heights(Grid grid) {
	return ByPlace(grid, [](Vec2 at) { return at.y; });
}

// Brick

struct Bond {
	Field face;       // 1 on a brick, 0 in the joints
	Field tone, lift; // each brick's own, 0..1
};

/// Hand-made bricks in courses that waver; every third shows two heads in place of its side.
Bond Lay(Grid grid, uint32_t seed) {
	constexpr Vec2 Brick{262, 68};
	constexpr float JointMm = 11;
	const Field ragged = Noise(grid, 34, 2, seed), sag = Noise(grid, {900, 260}, 2, seed + 1);
	Bond bond{Field(grid), Field(grid), Field(grid)};
	size_t i = 0;
	for (int y = 0; y < grid.height; ++y)
		for (int x = 0; x < grid.width; ++x, ++i) {
			const float up = (float(y) * grid.pixelMm + sag.values[i] * 6) / Brick.y + 1;
			const int course = int(up);
			float along = float(x) * grid.pixelMm / Brick.x + float(course % 2) / 2 + Chance(course, 0) * 0.25f + 1;
			const float pieces = Chance(course, int(along)) < 0.3f ? 2 : 1;
			along *= pieces;
			const int number = int(along) * int(pieces * pieces * pieces);
			const Vec2 toJoint = (0.5f - glm::abs(glm::fract(Vec2(along, up)) - 0.5f)) * Brick / Vec2(pieces, 1);
			bond.tone.values[i] = Chance(course + 100, number), bond.lift.values[i] = Chance(course + 200, number);
			const float inside = 10 - glm::length(glm::max(Vec2(0), 10.f - (toJoint - JointMm / 2))) +
								 ragged.values[i] * 3 + (bond.lift.values[i] - 0.5f) * 3;
			bond.face.values[i] = SmoothStep(0, 1, inside / (1.1f * grid.pixelMm) + 0.5f);
		}
	return bond;
}

Look BareBrick(const Bond& bond, uint32_t seed) {
	const Grid grid = bond.face.grid;
	const Field sand = Noise(grid, 14, 2, seed, 0.8f), fired = Noise(grid, {110, 40}, 3, seed + 1, 0.7f),
				clouds = Noise(grid, 520, 4, seed + 2, 0.7f), joint = Step(bond.face, 0.8f, 0.2f);
	const Field tone = bond.tone + fired * 0.12f + clouds * 0.15f,
				spalled = Step(Noise(grid, 70, 3, seed + 3), 0.55f, 0.7f);
	const Field raked = joint * Step(Noise(grid, 240, 3, seed + 4), 0, 0.5f);
	Picture colour(grid, {0.67f, 0.52f, 0.42f});
	colour.Cover({0.72f, 0.61f, 0.51f}, Step(tone, 0.55f, 1));
	colour.Cover({0.61f, 0.44f, 0.36f}, Step(tone, 0.45f, 0.2f));
	colour.Cover({0.49f, 0.41f, 0.36f}, Step(tone, 0.16f, 0));
	colour.Cover({0.73f, 0.56f, 0.46f}, spalled * 0.5f);
	colour.Cover({0.71f, 0.68f, 0.63f}, joint).Cover({0.36f, 0.33f, 0.30f}, raked * 0.7f);
	colour.Shade(fired * 0.06f + sand * 0.07f + clouds * 0.05f);
	// Mortar and old lime cling to it.
	colour.Cover({0.80f, 0.77f, 0.72f}, Step(Noise(grid, 300, 6, seed + 5, 0.8f) + joint * 0.25f, 0.1f, 1.2f) * 0.5f);
	return {std::move(colour), bond.face * (bond.lift * 3 + Field(grid, 3) - spalled * 2) + sand * 0.6f - raked * 3};
}

// Coats

/// Brick under many coats of lime, which have filled some joints and not others.
Look Limed(const Bond& bond, uint32_t seed) {
	const Grid grid = bond.face.grid;
	const Field open = Step(Noise(grid, {700, 420}, 5, seed, 0.65f), -0.6f, 0.6f),
				brush = Noise(grid, {120, 34}, 3, seed + 1, 0.7f), joint = Step(bond.face, 0.8f, 0.2f);
	const Field sand = Noise(grid, 15, 1, seed + 60),
				holes = Spots(Scatter(grid, 70, seed + 61), 0.3f, 0, 5, sand * 2) * open;
	Picture colour(grid, WallColour);
	colour.Shade((bond.lift - Field(grid, 0.5f)) * bond.face * open * 0.075f + brush * 0.018f - joint * open * 0.1f +
				 sand * 0.022f - holes * 0.3f);
	colour.Cover({0.76f, 0.66f, 0.59f}, Step(bond.tone, 0.86f, 1) * bond.face * Step(brush + open, 0.3f, 1.3f) * 0.5f);
	return {std::move(colour),
			bond.face * (bond.lift * 3 + Field(grid, 2)) * (open * 0.8f + Field(grid, 0.3f)) + brush + sand * 0.8f};
}

/// Smoothed by hand and limewashed many times, never quite all over.
Look Plastered(Grid grid, uint32_t seed) {
	Random random(seed);
	const Vec2 size = grid.SizeMm();
	const Field clouds = Noise(grid, 700, 6, seed, 0.68f), grain = Noise(grid, 24, 2, seed + 1, 0.8f),
				hand = Sweeps(grid, int(size.x * size.y / 40000), 380, 150, random),
				older = Step(Noise(grid, 560, 6, seed + 2, 0.72f), 0.42f, 0.5f);
	Picture colour(grid, WallColour);
	colour.Shade(clouds * 0.028f + hand * 0.016f + grain * 0.02f);
	colour.Cover({0.82f, 0.78f, 0.69f}, older * 0.28f);
	return {std::move(colour), clouds * 5 + hand * 1.8f + grain * 0.7f - older * 1.5f};
}

/// Shows the other look where the mask is 1, so much deeper, and in the shadow of the edge above.
void Expose(Look& look, const Look& below, const Field& mask, float depthMm) {
	const Grid grid = mask.grid;
	const int shadow = std::max(1, int(depthMm / grid.pixelMm));
	size_t i = 0;
	for (int y = 0; y < grid.height; ++y)
		for (int x = 0; x < grid.width; ++x, ++i) {
			const float lit = 0.62f + 0.38f * mask.At(x, y + shadow), share = mask.values[i];
			look.colour.pixels[i] = Lerp(look.colour.pixels[i], below.colour.pixels[i] * lit, share);
			look.heightMm.values[i] = glm::mix(look.heightMm.values[i], below.heightMm.values[i] - depthMm, share);
		}
}

/// The bands, drawn by hand; knocked by handlebars and scuffed by tyres, and lifted by the damp at their foot.
void PaintDado(Look& look, uint32_t seed) {
	const Grid grid = look.colour.grid;
	const Field y = Heights(grid), hand = y + Noise(grid, 420, 3, seed) * 3.5f;
	const float soft = grid.pixelMm * 0.7f;
	for (size_t i = 0; i < y.values.size(); ++i) {
		Colour paint = Bands[0].paint;
		for (const Band& band : Bands)
			paint = Lerp(paint, band.paint, (hand.values[i] - float(band.bottom)) / (2 * soft) + 0.5f);
		look.colour.pixels[i] = look.colour.pixels[i] * paint;
	}
	const float top = float(Bands[1].top);
	const Field dado = Step(hand, top + soft, top - soft), places = Noise(grid, 800, 2, seed + 1);
	const Field weak =
		Step(y, 460, 80) * 0.4f + Step(y, top - 130, top - 30) * 0.3f + places * 0.55f - Field(grid, 0.3f);
	const Field chips = Noise(grid, {75, 55}, 4, seed + 2, 0.7f) + weak;
	const Field scuffs =
		Step(Noise(grid, {300, 26}, 3, seed + 3, 0.7f) - places * 0.7f, 0.95f, 1.15f) * Step(y, 1050, 750);
	look.colour.Shade(dado * (Noise(grid, {240, 700}, 4, seed + 4, 0.7f) * 0.04f - scuffs * 0.2f));
	look.colour.Cover({0.42f, 0.50f, 0.52f}, dado * Step(chips, 0.84f, 0.9f)); // it was darker before
	look.colour.Cover({0.78f, 0.76f, 0.70f}, dado * Step(chips, 0.94f, 1.02f));
	look.heightMm = look.heightMm - dado * Step(chips, 0.8f, 1) * 2;
}

/// Where a flue or a cable was let in: mortar, floated on roughly and left unpainted.
void Mend(Look& look, const History& history) {
	const Grid grid = look.colour.grid;
	const Field inside = ByPlace(grid, [&](Vec2 at) {
		float most = -INFINITY;
		for (const Patch& one : history.mended) {
			const Vec2 mm = one.reach - glm::abs(at - one.middle);
			most = std::max(most, std::min(mm.x, mm.y));
		}
		return most;
	});
	const Field patch = Step(inside + Noise(grid, 260, 3, history.seed + 30) * 30, 0, 12),
				rough = Noise(grid, {130, 70}, 4, history.seed + 31, 0.75f);
	look.colour.Cover({0.82f, 0.79f, 0.72f}, patch * 0.85f).Shade(patch * rough * 0.04f);
	look.heightMm = look.heightMm * (Field(grid, 1) - patch) + patch * (rough * 2 + Field(grid, 6));
}

/// Cracks from the windows' corners; dirt that ran down from their sills, and water from the roof.
void Weather(Look& look, const History& history) {
	const Grid grid = look.colour.grid;
	Random random(history.seed);
	Field crack(grid), wet(grid);
	for (const Window& window : Windows) {
		if (window.wall != history.wall) continue;
		const Area out = window.hole.Grown(70);
		DrawCrack(crack, {out.left, out.top}, random.Range(1.9f, 2.6f), random.Range(400.f, 800.f), random);
		DrawCrack(crack, {out.right, out.top}, random.Range(0.5f, 1.2f), random.Range(400.f, 800.f), random);
		DrawCrack(crack, {random.Next(2) ? out.left : out.right, out.bottom}, random.Range(-2.2f, -1.f), 800, random);
		for (const double x : {out.left - 40, out.right + 40})
			wet = wet + Step(Within(grid, {{{x, out.bottom - 150}, {170, 650}}}), 0, 1);
	}
	std::vector<Patch> leaks;
	for (const float x : history.leaks) leaks.push_back({{x, RoomHeight}, {480, random.Range(900.f, 1500.f)}});
	const Field runs = Noise(grid, {70, 1100}, 3, history.seed + 40, 0.7f);
	const Field soaked = Within(grid, leaks) + runs * 0.2f + Noise(grid, 300, 3, history.seed + 41) * 0.15f;
	const Field tide = Step(soaked, 0, 0.05f) * (Step(soaked, 0.25f, 0.03f) * 0.1f + Field(grid, 0.11f));
	const Field soot = Step(Heights(grid) + runs * 200, 2900, 4100);
	look.colour.Cover({0.60f, 0.52f, 0.39f}, tide).Shade(wet * Step(runs, -0.4f, 0.6f) * -0.2f - soot * 0.07f);
	look.colour.Cover({0.30f, 0.28f, 0.25f}, crack * 0.75f);
	look.heightMm = look.heightMm - crack * 2;
}

Look PlasteredWall(Grid grid, const History& history) {
	const uint32_t seed = history.seed;
	Look look = Plastered(grid, seed);
	PaintDado(look, seed + 10);
	Mend(look, history);
	Weather(look, history);
	// The fine coat breaks further than the coarse one below it.
	const Field lost = Within(grid, history.bare) + Noise(grid, 380, 5, seed + 20, 0.6f) * 0.42f,
				sand = Noise(grid, 26, 2, seed + 21, 0.8f);
	Look coarse{Picture(grid, {0.76f, 0.72f, 0.65f}), sand * 2};
	coarse.colour.Shade(sand * 0.07f);
	Expose(look, coarse, Step(lost + Noise(grid, 210, 3, seed + 22) * 0.22f, -0.2f, -0.16f) * 0.9f, 3);
	Look bricks = BareBrick(Lay(grid, seed + 23), seed + 25);
	bricks.colour.Cover(LimeDust, Field(grid, 0.22f));
	Expose(look, bricks, Step(lost, 0.05f, 0.09f), 16);
	return look;
}

} // namespace

Look Plaster(Grid grid) { return Plastered(grid, 31); }

Look Piers(Grid grid) {
	const Bond bond = Lay(grid, 21);
	Look look = Limed(bond, 23);
	PaintDado(look, 25);
	const float pitch = grid.SizeMm().x / PierKinds, top = float(Bands[1].top);
	const Field toCorner = ByPlace(
		grid, [&](Vec2 at) { return std::abs(std::abs(std::fmod(at.x, pitch) - pitch / 2) - float(PierWidth) / 2); });
	const Field knocked = Step(Noise(grid, 90, 4, 30, 0.7f) - toCorner * 0.02f, 0.25f, 0.33f);
	const Field bare = Step(Heights(grid), top, top + 6).With([](float a, float b) { return std::max(a, b); }, knocked);
	Look bricks = BareBrick(bond, 32);
	bricks.colour.Cover({0.47f, 0.45f, 0.45f}, Step(Noise(grid, 600, 4, 39, 0.7f), -1.2f, 1.2f) * 0.38f); // soot
	Expose(look, bricks, bare, 1);
	return look;
}

Look BackMasonry(Grid grid) {
	const History history{&BackWall, 200, {{{9250, 3050}, {480, 260}}, {{12500, 1750}, {420, 330}}}, {}, {1050, 7850}};
	const Bond bond = Lay(grid, 201);
	Look look = Limed(bond, 203);
	PaintDado(look, 210);
	Weather(look, history);
	// Lime leaves the bricks one by one, and stays longest in the joints.
	const Field lost = Within(grid, history.bare) * 0.8f + Noise(grid, 150, 5, 220, 0.72f) * 0.4f +
					   (bond.lift * 0.45f + Field(grid, 0.1f)) * bond.face;
	Look bricks = BareBrick(bond, 222);
	bricks.colour.Cover(LimeDust, Field(grid, 0.3f));
	Expose(look, bricks, Step(lost, 0.42f, 0.52f) * 0.85f, 1);
	return look;
}

Look LeftMasonry(Grid grid) {
	return PlasteredWall(grid, {&LeftWall,
								300,
								{{{6500, 1780}, {300, 330}}, {{6690, 2150}, {220, 330}}, {{6750, 250}, {520, 260}}},
								{{{3450, 2450}, {230, 260}}},
								{3400, 6400, 8300}});
}

Look RightMasonry(Grid grid) {
	return PlasteredWall(grid,
						 {&RightWall, 400, {{{9100, 1900}, {480, 420}}}, {{{3450, 1650}, {330, 260}}}, {500, 6500}});
}

Look FrontMasonry(Grid grid) {
	return PlasteredWall(
		grid, {&FrontWall, 500, {{{4100, 1750}, {380, 450}}}, {{{1000, 2000}, {400, 300}}}, {5700, 7600, 12600}});
}

} // namespace Torvella::Models
