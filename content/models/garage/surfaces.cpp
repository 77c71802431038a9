#include "surfaces.h"

#include "engine/render/light_colour.h"
#include "field.h"
#include "skin.h"
#include "yard.h"

namespace Torvella::Models {

using Engine::Colour;
using Engine::Pi;
using Engine::Random;

namespace {

struct Look {
	Picture colour;
	Field heightMm;
};

// Marks that several surfaces bear

/// Straight scratches; each adds its strength to what it crosses.
void Scratch(Field& field, int count, float longestMm, float widthMm, Random& random, Vec2 mainWay = Vec2(0)) {
	const Vec2 size = field.grid.SizeMm();
	for (int i = 0; i < count; ++i) {
		const Vec2 from = Vec2(random.NextFloat(), random.NextFloat()) * size;
		const float turn = random.Range(0.f, 2 * Pi), length = longestMm * (0.15f + 0.85f * random.NextFloat());
		const Vec2 way = glm::normalize(Vec2(std::cos(turn), std::sin(turn)) + mainWay);
		const Vec2 bend = Vec2(-way.y, way.x) * random.Range(-0.06f, 0.06f);
		const Vec2 path[] = {from, from + (way * 0.5f + bend) * length, from + way * length};
		const float strength = random.Range(0.3f, 1.f);
		field.Draw(path, widthMm, widthMm,
				   [&](float& value, float cover) { value = std::max(value, cover * strength); });
	}
}

/// A crack that finds its way, with a branch here and there.
void Crack(Field& field, Vec2 at, float turn, float lengthMm, float widthMm, Random& random) {
	std::vector<Vec2> path{at};
	constexpr float StepMm = 18;
	for (float way = 0; way < lengthMm; way += StepMm) {
		turn += random.Range(-0.45f, 0.45f);
		at += Vec2(std::cos(turn), std::sin(turn)) * StepMm;
		path.push_back(at);
		if (lengthMm > 300 && random.NextFloat() < 0.05f)
			Crack(field, at, turn + random.Range(-1.2f, 1.2f), lengthMm * 0.35f, widthMm * 0.8f, random);
	}
	for (size_t i = 1; i < path.size(); ++i)
		field.Draw(std::span(&path[i - 1], 2), widthMm, widthMm,
				   [](float& value, float cover) { value = std::max(value, cover); });
}

/// The sweeps of a hand that smoothed the surface: arcs, each a little higher or lower than what lay there.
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
		field.Draw(path, widthMm * 0.3f, widthMm * 0.6f,
				   [&](float& value, float cover) { value += (level - value) * cover * 0.7f; });
	}
	return field;
}

// The surfaces

Look Concrete(Grid grid) {
	Random random(11);
	const Field clouds = Noise(grid, 520, 6, 1, 0.62f), grain = Noise(grid, 9, 2, 2),
				speckle = Noise(grid, 60, 4, 9, 0.85f), trowel = Sweeps(grid, 190, 620, 60, random);
	// Where feet and wheels have worn the skin away, the sand and its stones show.
	const Field worn = Step(Noise(grid, 330, 6, 3, 0.7f), -0.5f, 0.9f);
	const Grains stones = Scatter(grid, 13, 4);
	const Field stone = Spots(stones, 0.6f, 1.8f, 5, grain * 1.2f) * worn;
	const Field pore = Spots(Scatter(grid, 40, 5), 0.6f, 0.8f, 3.2f, grain);
	const Field drop = Spots(Scatter(grid, 370, 6), 0.5f, 5, 34, Noise(grid, 30, 3, 7) * 7).Blurred(5);
	Field crack(grid), scratch(grid);
	Crack(crack, {300, 2000}, -0.5f, 1900, 1, random);
	Scratch(scratch, 70, 380, 1.5f, random);

	Picture colour(grid, ConcreteColour);
	colour.Shade(clouds * 0.055f + grain * 0.055f + speckle * 0.05f + trowel * 0.035f);
	colour.Cover({0.84f, 0.81f, 0.75f}, worn * 0.35f);
	colour.Cover({0.58f, 0.56f, 0.53f}, stone * Step(stones.chance, 0.34f, 0.3f) * 0.7f);
	colour.Cover({0.94f, 0.91f, 0.85f}, stone * Step(stones.chance, 0.3f, 0.34f) * 0.45f);
	colour.Cover({0.24f, 0.225f, 0.205f}, pore * 0.5f);
	colour.Cover({0.96f, 0.94f, 0.9f}, scratch * 0.25f);
	colour.Cover({0.25f, 0.225f, 0.195f}, drop * 0.2f);
	colour.Cover({0.20f, 0.185f, 0.165f}, crack * 0.3f);
	return {std::move(colour), clouds * 1.2f + trowel * 0.4f + grain * 0.13f + stone * 0.3f - pore * 0.8f - crack};
}

/// Two-metre walls of 250 × 55 mm bricks, bare but for traces of mortar.
Look Brick(Grid grid) {
	constexpr int Courses = 32, PerCourse = 8;
	constexpr float JointMm = 11;
	const Vec2 brick = grid.SizeMm() / Vec2(PerCourse, Courses);
	const Field warpX = Noise(grid, 38, 3, 21), warpY = Noise(grid, 52, 3, 22);
	const Field sand = Noise(grid, 9, 2, 23), clouds = Noise(grid, 700, 5, 24), fired = Noise(grid, {90, 30}, 4, 25);
	Random random(26);
	struct One {
		float tone, lift, dark, place;
	};
	std::vector<One> bricks(Courses * PerCourse);
	for (One& one : bricks) {
		const float tone = random.NextFloat(), lift = random.Range(-1.f, 1.f), dark = random.NextFloat();
		one = {tone, lift, dark, random.Range(-4.f, 4.f)};
	}
	Field face(grid), tone(grid), burnt(grid), lift(grid);
	size_t i = 0;
	for (int y = 0; y < grid.height; ++y)
		for (int x = 0; x < grid.width; ++x, ++i) {
			const Vec2 at = (Vec2(x, y) + 0.5f) * grid.pixelMm + Vec2(warpX.values[i], warpY.values[i]) * 2.6f;
			const int course = (int(std::floor(at.y / brick.y)) + Courses) % Courses;
			const float along = at.x / brick.x + (course % 2 ? 0.5f : 0) + 1;
			const One& one = bricks[size_t(course * PerCourse + int(along) % PerCourse)];
			const float toSide =
							std::min(along - std::floor(along), std::ceil(along) - along) * brick.x + one.place * 0.3f,
						up = at.y / brick.y, toBed = std::min(up - std::floor(up), std::ceil(up) - up) * brick.y;
			const float corner = glm::length(glm::max(Vec2(0), 9.f - (Vec2(toSide, toBed) - JointMm / 2)));
			face.values[i] = Engine::SmoothStep(0, 1, (9 - corner) / 4.5f);
			tone.values[i] = one.tone;
			burnt.values[i] = one.dark > 0.86f ? 1.f : 0.f;
			lift.values[i] = one.lift;
		}
	const Field chipped = Step(Noise(grid, 60, 4, 27), 0.55f, 0.75f);
	const Field lime = Step(Noise(grid, 110, 6, 28, 0.72f) + face * -0.5f + sand * 0.2f + lift * 0.12f, -0.75f, 0.55f);

	Picture colour(grid, {0.68f, 0.47f, 0.38f});
	colour.Cover({0.74f, 0.56f, 0.44f}, Step(tone, 0.3f, 1));
	colour.Cover({0.62f, 0.40f, 0.33f}, Step(tone, 0.3f, 0));
	colour.Cover({0.54f, 0.38f, 0.32f}, burnt * 0.65f);
	colour.Shade(fired * 0.09f + sand * 0.05f + clouds * 0.04f);
	colour.Cover({0.80f, 0.58f, 0.44f}, chipped * 0.35f);
	colour.Cover({0.74f, 0.68f, 0.59f}, Step(face, 0.7f, 0.25f) * 0.85f);
	colour.Cover({0.84f, 0.78f, 0.69f}, lime * 0.35f);
	return {std::move(colour), face * 3.4f + lift * face * 0.9f + sand * 0.35f + fired * 0.4f - chipped * face * 1.2f};
}

/// The same under many coats of lime, which have half filled the joints.
Look LimedBrick(Grid grid) {
	Look look = Brick(grid);
	const Field filled = Step(Noise(grid, 380, 4, 29), -0.7f, 0.7f), brush = Noise(grid, {140, 30}, 4, 30, 0.7f);
	look.colour.Cover(WallColour, filled * 0.05f + Field(grid, 0.92f)).Shade(brush * 0.015f);
	look.heightMm = look.heightMm.Blurred(4) * (Field(grid, 1) - filled * 0.65f);
	return look;
}

/// Smoothed by hand and painted over many times.
Look Plaster(Grid grid) {
	Random random(31);
	const Field clouds = Noise(grid, 600, 6, 32, 0.6f), hand = Sweeps(grid, 200, 420, 110, random),
				grain = Noise(grid, 16, 2, 33);
	Field crack(grid), scuff(grid);
	Crack(crack, {500, 300}, 1.3f, 1500, 1.2f, random);
	Scratch(scuff, 50, 200, 4, random, {1.5f, 0});
	const Field flaked = Spots(Scatter(grid, 420, 34), 0.5f, 4, 46, Noise(grid, 60, 4, 36, 0.7f) * 22);
	Picture colour(grid, WallColour);
	colour.Shade(clouds * 0.02f + hand * 0.012f + grain * 0.012f);
	colour.Cover({0.72f, 0.68f, 0.60f}, Step(Noise(grid, 260, 6, 35, 0.7f), -0.3f, 1.5f) * 0.15f);
	colour.Cover({0.70f, 0.665f, 0.61f}, flaked * 0.25f);
	colour.Cover({0.42f, 0.40f, 0.38f}, scuff.Blurred(5) * 0.08f);
	colour.Cover({0.42f, 0.39f, 0.35f}, crack * 0.12f);
	return {std::move(colour), clouds * 3 + hand * 1.2f + grain * 0.25f - flaked * 0.8f - crack * 0.6f};
}

/// Enamel on steel: white, chipped down to the rust where it is knocked.
Look PaintedSheet(Grid grid) {
	Random random(41);
	const Field clouds = Noise(grid, 260, 6, 42, 0.6f), peel = Noise(grid, 9, 2, 43), ragged = Noise(grid, 9, 3, 44);
	Field scratch(grid);
	Scratch(scratch, 80, 150, 1, random);
	const Field knocked = Step(Noise(grid, 240, 3, 47), 0.1f, 0.5f);
	const Grains chips = Scatter(grid, 21, 45);
	const Field chip = Spots(chips, 0.33f, 0.2f, 4.2f, ragged * 1.6f) * knocked,
				halo = Spots(chips, 0.33f, 1.2f, 7, ragged * 2).Blurred(3) * knocked;
	Picture colour(grid, {0.92f, 0.92f, 0.91f});
	colour.Shade(clouds * 0.045f + peel * 0.008f);
	colour.Cover({0.62f, 0.585f, 0.52f}, Step(Noise(grid, 150, 6, 46, 0.7f), -0.2f, 1.2f) * 0.24f);
	const Field runs = Step(Noise(grid, {30, 420}, 3, 48) + clouds * 0.7f, 0.25f, 1); // of oil and rust
	colour.Cover({0.48f, 0.39f, 0.30f}, runs * 0.17f);
	colour.Cover({0.55f, 0.53f, 0.50f}, scratch * 0.25f);
	colour.Cover({0.60f, 0.46f, 0.36f}, halo * 0.2f);
	colour.Cover({0.29f, 0.24f, 0.21f}, chip * 0.8f);
	return {std::move(colour), clouds * 0.25f + peel * 0.05f - chip * 0.25f - scratch * 0.05f};
}

Look Steel(Grid grid) {
	Random random(51);
	const Field rolled = Noise(grid, {200, 2.4f}, 2, 52), clouds = Noise(grid, 90, 5, 53, 0.65f);
	Field scratch(grid), dull(grid);
	Scratch(scratch, 110, 90, 0.7f, random);
	Scratch(dull, 50, 60, 0.9f, random);
	const Field tarnish = Step(Noise(grid, 60, 6, 54, 0.75f), -0.4f, 1.7f);
	Picture colour(grid, {0.66f, 0.665f, 0.675f});
	colour.Shade(rolled * 0.09f + clouds * 0.05f);
	colour.Cover({0.46f, 0.41f, 0.365f}, tarnish * 0.36f);
	colour.Cover({0.88f, 0.88f, 0.89f}, scratch * 0.4f);
	colour.Cover({0.34f, 0.33f, 0.32f}, dull * 0.3f);
	return {std::move(colour), rolled * 0.05f - scratch * 0.06f + clouds * 0.1f};
}

Look CastIron(Grid grid) {
	const Grains sand = Scatter(grid, 3.4f, 61);
	const Field lumps = Noise(grid, 22, 4, 62), clouds = Noise(grid, 90, 5, 63);
	const Field bump = Step(sand.middle, 2.8f, 0.2f);
	Picture colour(grid, {0.30f, 0.30f, 0.31f});
	colour.Shade(clouds * 0.1f + bump * 0.25f + lumps * 0.08f);
	colour.Cover({0.36f, 0.25f, 0.185f}, Step(Noise(grid, 50, 6, 64, 0.75f), -0.2f, 1.6f) * 0.45f);
	return {std::move(colour), bump * 0.4f + lumps * 0.5f};
}

/// Growth rings cut along the trunk: u runs with the grain. `rings` of them lie side by side on the tile.
Field Rings(Grid grid, int rings, float bend, uint32_t seed) {
	const Vec2 size = grid.SizeMm();
	const Field wave = Noise(grid, {size.x, size.y * 0.25f}, 2, seed),
				waver = Noise(grid, {size.x * 0.2f, 9}, 2, seed + 1);
	Field result(grid);
	size_t i = 0;
	for (int y = 0; y < grid.height; ++y)
		for (int x = 0; x < grid.width; ++x, ++i) {
			const float ring =
				float(rings) * (float(y) + 0.5f) / float(grid.height) + wave.values[i] * bend + waver.values[i] * 0.16f;
			const float part = ring - std::floor(ring); // grows darker towards its end, then starts anew
			result.values[i] = part * part * part * Engine::SmoothStep(1, 0, (part - 0.85f) / 0.15f);
		}
	return result;
}

Look Wood(Grid grid) {
	const Field rings = Rings(grid, 56, 4.5f, 71), fibre = Noise(grid, {110, 3}, 3, 72, 0.7f),
				clouds = Noise(grid, {500, 90}, 4, 73);
	const Field pores = Step(Noise(grid, {30, 3.2f}, 2, 74), 0.5f, 1);
	Picture colour(grid, {0.70f, 0.58f, 0.44f});
	colour.Cover({0.54f, 0.41f, 0.29f}, rings * 0.75f);
	colour.Shade(fibre * 0.07f + clouds * 0.09f);
	colour.Cover({0.33f, 0.235f, 0.155f}, pores * 0.3f);
	colour.Cover({0.36f, 0.31f, 0.25f}, Step(Noise(grid, {300, 110}, 6, 75, 0.7f), -0.3f, 1.6f) * 0.5f); // hands
	return {std::move(colour), rings * 0.15f + fibre * 0.12f - pores * 0.25f};
}

/// The bench's top: planks that have drunk oil for thirty years.
Look WornWood(Grid grid) {
	constexpr int Planks = 5;
	Random random(81);
	const Field rings = Rings(grid, 80, 6, 82), fibre = Noise(grid, {130, 3.5f}, 3, 83, 0.7f),
				clouds = Noise(grid, 420, 5, 84);
	Field tone(grid), gap(grid);
	float tones[Planks];
	for (float& one : tones) one = random.Range(-1.f, 1.f);
	const float plank = grid.SizeMm().y / Planks;
	for (int y = 0; y < grid.height; ++y) {
		const float at = (float(y) + 0.5f) * grid.pixelMm / plank,
					edge = std::min(at - std::floor(at), std::ceil(at) - at);
		for (int x = 0; x < grid.width; ++x) {
			const size_t i = size_t(y * grid.width + x);
			tone.values[i] = tones[int(at)];
			gap.values[i] = std::clamp(1.6f - edge * plank / (1.4f + 0.5f * fibre.values[i]), 0.f, 1.f);
		}
	}
	Field cuts(grid), saw(grid), rounds(grid), burns(grid);
	Scratch(cuts, 220, 110, 1, random);
	Scratch(saw, 16, 110, 1.6f, random, {0, 2.5f});
	const Vec2 size = grid.SizeMm();
	const auto anywhere = [&] { return Vec2(random.NextFloat(), random.NextFloat()) * size; };
	for (int i = 0; i < 9; ++i) { // where tins stood
		const Vec2 middle = anywhere();
		const float radius = random.Range(32.f, 62.f), strength = random.Range(0.3f, 0.9f),
					from = random.Range(0.f, 6.f);
		std::vector<Vec2> path;
		for (int step = 0; step <= 18; ++step) {
			const float turn = from + float(step) * 0.28f;
			path.push_back(middle + Vec2(std::cos(turn), std::sin(turn)) * radius);
		}
		rounds.Draw(path, 2, 3, [&](float& value, float cover) { value = std::max(value, cover * strength); });
	}
	for (int i = 0; i < 6; ++i) {
		const Vec2 at[] = {anywhere()};
		burns.Draw(at, random.Range(6.f, 20.f), 16, [](float& value, float cover) { value = std::max(value, cover); });
	}
	const Field wander = Noise(grid, 50, 4, 87);
	const Field holes = Spots(Scatter(grid, 150, 88), 0.4f, 1.2f, 4, wander * 0.3f);
	const Field drops = Spots(Scatter(grid, 230, 89), 0.6f, 5, 48, wander * 12).Blurred(7);
	const Field oil = Step(Noise(grid, {420, 200}, 6, 85, 0.7f).Warped(wander, 25), -0.5f, 1.3f),
				worn = Step(Noise(grid, {330, 150}, 6, 86, 0.7f), -0.2f, 1.3f);

	Picture colour(grid, {0.60f, 0.49f, 0.37f});
	colour.Cover({0.31f, 0.22f, 0.145f}, rings * 0.8f);
	colour.Shade(tone * 0.09f + fibre * 0.1f + clouds * 0.07f);
	colour.Cover({0.55f, 0.48f, 0.385f}, worn * 0.5f);
	colour.Cover({0.20f, 0.155f, 0.12f}, oil * 0.75f);
	colour.Cover({0.15f, 0.115f, 0.09f}, drops * 0.5f);
	colour.Cover({0.14f, 0.11f, 0.085f}, rounds * 0.42f);
	colour.Cover({0.60f, 0.50f, 0.37f}, cuts * 0.3f);
	colour.Cover({0.16f, 0.12f, 0.09f}, saw * 0.5f);
	colour.Cover({0.08f, 0.06f, 0.055f}, burns * 0.6f);
	colour.Cover({0.06f, 0.05f, 0.04f}, holes * 0.9f);
	colour.Cover({0.07f, 0.055f, 0.045f}, gap * 0.85f);
	return {std::move(colour),
			rings * 0.2f + fibre * 0.18f - cuts * 0.3f - saw * 0.6f - holes * 1.5f - gap * 1.6f + clouds * 0.8f};
}

Look Rubber(Grid grid) {
	const Field dust = Step(Noise(grid, 45, 6, 91, 0.75f), -0.8f, 1.8f), grain = Noise(grid, 2.6f, 1, 92);
	Picture colour(grid, {0.19f, 0.19f, 0.195f});
	colour.Shade(grain * 0.12f);
	colour.Cover({0.38f, 0.36f, 0.33f}, dust * 0.35f);
	return {std::move(colour), grain * 0.07f};
}

Look Plastic(Grid grid) {
	Random random(101);
	Field scuff(grid);
	Scratch(scuff, 60, 90, 1, random);
	const Field grain = Noise(grid, 6, 2, 102);
	Picture colour(grid, {0.93f, 0.93f, 0.92f});
	colour.Shade(Noise(grid, 120, 5, 103) * 0.03f);
	colour.Cover({0.62f, 0.58f, 0.52f}, Step(Noise(grid, 100, 6, 104, 0.75f), -0.4f, 1.9f) * 0.3f);
	colour.Cover({0.70f, 0.69f, 0.67f}, scuff * 0.4f);
	return {std::move(colour), grain * 0.04f - scuff * 0.06f};
}

Look Paper(Grid grid) {
	const Field fibre = Noise(grid, {12, 5}, 2, 111), folds = Noise(grid, 120, 3, 112);
	Picture colour(grid, {0.93f, 0.91f, 0.865f});
	colour.Shade(fibre * 0.025f + folds * 0.02f);
	colour.Cover({0.77f, 0.69f, 0.55f}, Step(Noise(grid, 110, 6, 113, 0.7f), -0.4f, 1.7f) * 0.35f);
	return {std::move(colour), folds * 0.9f + fibre * 0.05f};
}

Look Panes(Grid grid) { return {Yard(grid), Field(grid)}; }

/// Yellow, down to the concrete where wheels and brooms went.
Look FloorPaint(Grid grid) {
	const Field clouds = Noise(grid, 420, 7, 131, 0.78f), grain = Noise(grid, 12, 3, 132, 0.7f);
	Picture colour(grid, {0.96f, 0.86f, 0.60f});
	colour.Shade(clouds * -0.12f + grain * 0.08f);
	colour.Cover({0.80f, 0.72f, 0.52f}, Step(clouds + grain * 0.3f, -0.3f, 0.4f) * 0.7f);
	colour.CutOut(Step(clouds + grain * 0.25f, 0.62f, 0.42f));
	return {std::move(colour), grain * 0.1f};
}

// Materials

struct SurfaceRow {
	const char* name;
	Look (*make)(Grid grid);
	int width, height; // pixels
	float tileMm;      // across
	float metallic, smoothness;
	bool grain = false;
	Colour glow{0, 0, 0};
};
// clang-format off
const SurfaceRow Rows[] = {
	{"cemento",        Concrete, 1024, 1024, 2600, 0,    0.18f},
	{"mattoni",        Brick,    768,  768 , 2080, 0,    0.10f},
	{"intonaco",       Plaster,  512,  512,  2500, 0,    0.10f},
	{"lamiera",        PaintedSheet,    512,  512,  1000, 0,    0.18f},
	{"acciaio",        Steel,    256,  256,  400,  0.5f, 0.18f, true},
	{"ghisa",          CastIron, 256,  256,  250,  0.3f, 0.15f},
	{"legno",          Wood,     512,  512,  1000, 0,    0.15f, true},
	{"legno_usato",    WornWood, 1024, 512,  2000, 0,    0.15f, true},
	{"gomma",          Rubber,   256,  256,  200,  0,    0.15f},
	{"plastica",       Plastic,  256,  256,  500,  0,    0.18f},
	{"carta",          Paper,    256,  256,  500,  0,    0.05f},
	{"vetro_finestra", Panes,    1024, 512,  9216, 0,    0.18f, false, {1.10f, 1.12f, 1.18f}},
	{"neon",           nullptr,  0,    0,    1000, 0,    0.18f, false, {2.60f, 2.70f, 2.80f}},
	{"lampadina",      nullptr,  0,    0,    1000, 0,    0.18f, false, {5.00f, 3.60f, 2.00f}},
	{"riflettore",     nullptr,  0,    0,    1000, 0,    0.18f, false, {1.00f, 0.92f, 0.76f}},
	{"riga_gialla",    FloorPaint, 1024, 64, 3000, 0,    0.10f, true},
	{"velo",           nullptr,  0,    0,    1000, 0,    0},
	{"mattoni_a_calce", LimedBrick, 768, 768, 2080, 0,   0.10f},
	{"pulviscolo",     nullptr,  0,    0,    1000, 0,    0},
};
// clang-format on
static_assert(std::size(Rows) == size_t(Surface::Count));

/// No lamp of the game shows the relief of masonry, so it is drawn in: lit from above.
Engine::MaterialPtr MakeMasonry(const SurfaceRow& row, const Look& look) {
	const Field& height = look.heightMm;
	Field slope(height.grid);
	for (int y = 0, i = 0; y < row.height; ++y)
		for (int x = 0; x < row.width; ++x, ++i) {
			const float down = height.At(x, y - 1) - height.At(x, y + 1),
						aside = height.At(x + 1, y) - height.At(x - 1, y);
			slope.values[size_t(i)] = (down + 0.4f * aside) / (2 * height.grid.pixelMm);
		}
	auto material = std::make_shared<Engine::Material>(Engine::Shader::Unlit(), row.name);
	const float shown = Engine::ToDisplay(MasonryLight);
	material->Set("_BaseColor", Colour{shown, shown, shown});
	material->Set("_BaseMap", Picture(look.colour).Shade(slope * 0.3f).ToTexture(row.name));
	return material;
}

Engine::MaterialPtr MakeMaterial(const SurfaceRow& row, const Look* look) {
	using Engine::Material, Engine::Shader;
	if (IsMasonry(Surface(&row - Rows))) return MakeMasonry(row, *look);
	if (row.glow.g > 0 || !look) { // no lamp makes them brighter
		auto material = std::make_shared<Material>(Shader::Unlit(), row.name);
		const auto shown = [](float light) { return Engine::ToDisplay(light); };
		if (row.glow.g > 0)
			material->Set("_BaseColor", Colour{shown(row.glow.r), shown(row.glow.g), shown(row.glow.b)});
		else
			material->Set("_Surface", 1.f);
		if (look) material->Set("_BaseMap", look->colour.ToTexture(row.name));
		return material;
	}
	auto material = Material::Create(row.name, {1, 1, 1}, row.metallic, row.smoothness);
	material->Set("_BaseMap", look->colour.ToTexture(row.name));
	if (row.make == FloorPaint) material->Set("_AlphaClip", 1.f);
	// Large pictures cost time at the start of the game; relief is as good with fewer pixels.
	const bool large = row.height >= 1024;
	material->Set("_BumpMap",
				  ToNormals(std::string(row.name) + "_rilievo", large ? look->heightMm.Halved() : look->heightMm));
	return material;
}

} // namespace

std::vector<Engine::MaterialPtr> GarageMaterials() {
	std::vector<std::optional<Look>> looks(std::size(Rows));
	InParallel(looks.size(), [&](size_t i) {
		const SurfaceRow& row = Rows[i];
		if (row.make) looks[i] = row.make({row.width, row.height, row.tileMm / float(row.width)});
	});
	std::vector<Engine::MaterialPtr> materials;
	for (size_t i = 0; i < looks.size(); ++i) {
		const SurfaceRow& row = Rows[i];
		materials.push_back(MakeMaterial(row, looks[i] ? &*looks[i] : nullptr));
		if (row.height != row.width) materials.back()->SetTiling({1, float(row.width) / float(row.height)});
	}
	return materials;
}

float TileSizeMm(Surface surface) { return Rows[size_t(surface)].tileMm; }
bool HasGrain(Surface surface) { return Rows[size_t(surface)].grain; }

} // namespace Torvella::Models
