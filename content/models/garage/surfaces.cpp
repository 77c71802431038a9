/*
 * Draws the garage's surfaces from seeded noise, scratches and scattered spots, and makes the
 * engine's materials out of them. A maker takes a grid of pixels and gives back a Look, colour and
 * relief, and the table Rows joins it to a name, a picture size, a tile width and a shine.
 * GarageMaterials runs the makers in parallel, then goes through the same rows in order and lets
 * MakeMaterial choose how each is lit. A Surface value indexes Rows, so a new one needs its row at
 * the same place; the assertion checks the number of rows, not their order.
 */
#include "surfaces.h"

#include "engine/render/light_colour.h"
#include "shell.h"

namespace Torvella::Models {

using Engine::Colour;
using Engine::Pi;
using Engine::Random;

namespace {

// Marks that several surfaces bear

/// Straight scratches; each adds its strength to what it crosses.
void Scratch(Field& field, int count, float longestMm, float widthMm, Random& random, Vec2 mainWay = Vec2(0)) {
	const Vec2 size = field.grid.SizeMm();
	for (int i = 0; i < count; ++i) {
		const Vec2 from = Vec2(random.NextFloat(), random.NextFloat()) * size;
		const float turn = random.Range(0.f, 2 * Pi), length = longestMm * (0.15f + 0.85f * random.NextFloat());
		// The unit vector is drawn towards mainWay before it is made a unit again: zero leaves
		// every direction equally likely, while {0, 2.5} keeps the scratches within some 24
		// degrees of the v axis.
		const Vec2 way = glm::normalize(Vec2(std::cos(turn), std::sin(turn)) + mainWay);
		const Vec2 bend = Vec2(-way.y, way.x) * random.Range(-0.06f, 0.06f);
		const Vec2 path[] = {from, from + (way * 0.5f + bend) * length, from + way * length};
		const float strength = random.Range(0.3f, 1.f);
		// Of two marks on a pixel the stronger stays; they do not add up, so crowded scratches
		// grow no deeper than the strongest of them.
		field.Draw(path, widthMm, widthMm,
				   [&](float& value, float cover) { value = std::max(value, cover * strength); });
	}
}

// The surfaces

/// Enamel on steel: white, chipped down to the rust where it is knocked.
Look PaintedSheet(Grid grid) {
	Random random(41);
	const Field clouds = Noise(grid, 260, 6, 42, 0.6f), peel = Noise(grid, 9, 2, 43), ragged = Noise(grid, 9, 3, 44);
	Field scratch(grid);
	Scratch(scratch, 80, 150, 1, random);
	// A broad mask: chips and their stains are multiplied by it, so they gather in patches instead
	// of covering the sheet evenly.
	const Field knocked = Step(Noise(grid, 240, 3, 47), 0.1f, 0.5f);
	const Grains chips = Scatter(grid, 21, 45);
	// Both are made from the same grains, so each stain lies round its own chip.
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
	// Noise 200 mm long and 2.4 mm high gives streaks along u, which is why this surface's row has
	// its grain flag set.
	const Field rolled = Noise(grid, {200, 2.4f}, 2, 52), clouds = Noise(grid, 90, 5, 53, 0.65f);
	Field scratch(grid), dull(grid);
	// Both calls draw from one generator, so a change to the count in the first also moves the
	// marks of the second.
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
			// `rings` is a whole number so that the count rises by a whole amount over the tile's
			// height; floor takes that away, and the rings meet without a seam.
			const float ring =
				float(rings) * (float(y) + 0.5f) / float(grid.height) + wave.values[i] * bend + waver.values[i] * 0.16f;
			const float part = ring - std::floor(ring); // grows darker towards its end, then starts anew
			// The cube keeps most of a ring pale: 0.13 at half way, 0.61 at 0.85. Over the last
			// 0.15 it fades back to 0, since a bare drop from 1 to 0 would leave a hard edge.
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
		// `at` counts planks: the tile is 1000 mm high and a plank 200, so row 150 gives 1.47,
		// plank 1, and the last row 4.995, still inside `tones`. `edge` is the distance to the
		// nearer joint, as a share of a plank.
		const float at = (float(y) + 0.5f) * grid.pixelMm / plank,
					edge = std::min(at - std::floor(at), std::ceil(at) - at);
		for (int x = 0; x < grid.width; ++x) {
			const size_t i = size_t(y * grid.width + x);
			tone.values[i] = tones[int(at)];
			// Edge times plank is mm from the joint. With fibre at 0 the gap is full up to 0.84 mm
			// and gone at 2.24; fibre makes that width waver, so the joint is not a ruled line.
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
		// Eighteen steps of 0.28 make about 5 radians, short of a full turn, so each ring stays
		// open for some 70 degrees.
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

	// The order of layers matters: oil goes over the wood and its planks' tones, cuts come after
	// the oil so that they show pale through it, and the joints come last, so that nothing covers
	// them.
	Picture colour(grid, {0.44f, 0.385f, 0.325f});
	colour.Cover({0.31f, 0.22f, 0.145f}, rings * 0.8f);
	colour.Shade(tone * 0.09f + fibre * 0.1f + clouds * 0.07f);
	colour.Cover({0.43f, 0.405f, 0.365f}, worn * 0.5f);
	colour.Cover({0.20f, 0.155f, 0.12f}, oil * 0.75f);
	colour.Cover({0.15f, 0.115f, 0.09f}, drops * 0.5f);
	colour.Cover({0.14f, 0.11f, 0.085f}, rounds * 0.42f);
	colour.Cover({0.60f, 0.50f, 0.37f}, cuts * 0.3f);
	colour.Cover({0.16f, 0.12f, 0.09f}, saw * 0.5f);
	colour.Cover({0.08f, 0.06f, 0.055f}, burns * 0.6f);
	colour.Cover({0.06f, 0.05f, 0.04f}, holes * 0.9f);
	colour.Cover({0.07f, 0.055f, 0.045f}, gap * 0.85f);
	// Depths in mm: at full strength a joint goes 1.6 deep, a hole 1.5, a saw cut 0.6.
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
	// Folds hardly touch the colour but rise by 0.9 mm per unit of noise, so they show mainly
	// through the light on the relief.
	return {std::move(colour), folds * 0.9f + fibre * 0.05f};
}

// Materials

struct SurfaceRow {
	const char* name;
	// Null where there is no picture; width and height are then 0 as well.
	Look (*make)(Grid grid);
	int width, height; // pixels
	// Pixels are square, so this and the width settle the height: 576 by 768 pixels over 2592 mm
	// are 4.5 mm each, 3456 mm high.
	float tileMm;      // across
	float metallic, smoothness;
	bool grain = false;
	Colour glow{0, 0, 0};
};
// clang-format off
const SurfaceRow Rows[] = {
	{"cemento",        Concrete, 1024, 1024, 3100, 0,    0.18f},
	{"mattoni",        Piers,    576,  768,  2592, 0,    0.10f},
	{"intonaco",       Plaster,  256,  256,  1300, 0,    0.10f},
	{"lamiera",        PaintedSheet,    512,  512,  1000, 0,    0.18f},
	{"acciaio",        Steel,    256,  256,  400,  0.5f, 0.18f, true},
	{"ghisa",          CastIron, 256,  256,  250,  0.3f, 0.15f},
	{"legno",          Wood,     512,  512,  1000, 0,    0.15f, true},
	{"legno_usato",    WornWood, 1024, 512,  2000, 0,    0.15f, true},
	{"gomma",          Rubber,   256,  256,  200,  0,    0.15f},
	{"plastica",       Plastic,  256,  256,  500,  0,    0.18f},
	{"carta",          Paper,    256,  256,  500,  0,    0.05f},
	{"vetro_finestra", Panes,    512,  384,  2048, 0,    0.18f, false, {1.10f, 1.10f, 1.10f}},
	{"neon",           nullptr,  0,    0,    1000, 0,    0.18f, false, {4.20f, 4.40f, 4.60f}},
	{"lampadina",      nullptr,  0,    0,    1000, 0,    0.18f, false, {26.0f, 18.0f, 9.00f}},
	{"riflettore",     nullptr,  0,    0,    1000, 0,    0.18f, false, {1.00f, 0.92f, 0.76f}},
	{"vernice_pavimento", FloorPaint, 768, 768, 3400, 0, 0.10f},
	{"velo",           nullptr,  0,    0,    1000, 0,    0},
	{"pulviscolo",     nullptr,  0,    0,    1000, 0,    0},
	{"muro_fondo",     BackMasonry,  2048, 592, 13500, 0, 0.10f},
	{"muro_sinistro",  LeftMasonry,  1152, 448, 10000, 0, 0.10f},
	{"muro_destro",    RightMasonry, 768,  300, 10000, 0, 0.10f},
	{"muro_fronte",    FrontMasonry, 1024, 296, 13500, 0, 0.10f},
	{"tavelle",        CeilingTiles, 512,  512, 7500,  0, 0.10f},
	{"travi",          Rafters,      768,  256, 6144,  0, 0.10f},
	{"portone",        GateSteel,    384,  448, 2700,  0, 0.10f},
	{"cortile",        Yard,         1440, 1440, 28800, 0, 0.10f, false, {YardLight, YardLight, YardLight}},
	{"dipinto",        nullptr,  0,    0,    1000, 0,    0.1f},
};
// clang-format on
static_assert(std::size(Rows) == size_t(Surface::Count));

/// No lamp of the game shows the relief of masonry, so it is drawn in: lit from above.
Engine::MaterialPtr MakeMasonry(const SurfaceRow& row, const Look& look) {
	const Field& height = look.heightMm;
	Field slope(height.grid);
	for (int y = 0, i = 0; y < row.height; ++y)
		for (int x = 0; x < row.width; ++x, ++i) {
			// Asks for pixels one step outside the picture at its edges, so it counts on At to
			// accept such places.
			const float down = height.At(x, y - 1) - height.At(x, y + 1),
						aside = height.At(x + 1, y) - height.At(x - 1, y);
			// Height difference over two pixels, so a plain slope: with 4.5 mm pixels a difference
			// of 0.9 mm gives 0.1. The smaller sideways share, 0.4, puts the light a little to one
			// side.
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
	// The row's place in the table gives its surface, so `row` must be a reference into Rows; a
	// copy would give nonsense.
	if (IsMasonry(Surface(&row - Rows))) return MakeMasonry(row, *look);
	// Has to be asked before the next test, which would take a surface without a picture for an
	// unlit one.
	if (Surface(&row - Rows) == Surface::Painted) return Material::Create(row.name, {1, 1, 1}, 0, row.smoothness);
	if (row.glow.g > 0 || !look) { // no lamp makes them brighter
		auto material = std::make_shared<Material>(Shader::Unlit(), row.name);
		const auto shown = [](float light) { return Engine::ToDisplay(light); };
		if (row.glow.g > 0)
			material->Set("_BaseColor", Colour{shown(row.glow.r), shown(row.glow.g), shown(row.glow.b)});
		else
			material->Set("_Surface", 1.f);
		// Panes glow, so they took the first branch above and still need this.
		if (row.make == Panes) material->Set("_Surface", 1.f);
		if (look) material->Set("_BaseMap", look->colour.ToTexture(row.name));
		return material;
	}
	auto material = Material::Create(row.name, {1, 1, 1}, row.metallic, row.smoothness);
	material->Set("_BaseMap", look->colour.ToTexture(row.name));
	if (row.make == FloorPaint) material->Set("_AlphaClip", 1.f);
	// Large pictures cost time at the start of the game; relief is as good with fewer pixels.
	const bool large = row.height >= 1024;
	// Only height decides: concrete, 1024 by 1024, is halved, while worn wood, 1024 by 512, keeps
	// its pixels.
	material->Set("_BumpMap",
				  ToNormals(std::string(row.name) + "_rilievo", large ? look->heightMm.Halved() : look->heightMm));
	return material;
}

} // namespace

std::vector<Engine::MaterialPtr> GarageMaterials() {
	std::vector<std::optional<Look>> looks(std::size(Rows));
	// Each task writes only its own place in a vector that already has its full length, so no lock
	// is needed.
	InParallel(looks.size(), [&](size_t i) {
		const SurfaceRow& row = Rows[i];
		if (row.make) looks[i] = row.make({row.width, row.height, row.tileMm / float(row.width)});
	});
	std::vector<Engine::MaterialPtr> materials;
	for (size_t i = 0; i < looks.size(); ++i) {
		const SurfaceRow& row = Rows[i];
		materials.push_back(MakeMaterial(row, looks[i] ? &*looks[i] : nullptr));
		// Texture coordinates are divided by tileMm both ways, so v must be stretched for a
		// picture that is not square: 1024 by 512 gets {1, 2} and repeats every 1000 mm upwards.
		// Rows of 0 by 0 skip this and its division.
		if (row.height != row.width) materials.back()->SetTiling({1, float(row.width) / float(row.height)});
	}
	return materials;
}

float TileSizeMm(Surface surface) { return Rows[size_t(surface)].tileMm; }
bool HasGrain(Surface surface) { return Rows[size_t(surface)].grain; }

} // namespace Torvella::Models
