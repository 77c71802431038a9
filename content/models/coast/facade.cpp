/*
 * Paints the parts of a house front as small pictures and joins them into one 1024 x 1024 atlas.
 * Each helper starts from a plain colour and lays noise, shading by place or filled shapes over
 * it; shutters, door, floor tiles and awning also pass through `Weather`. `Facade` pastes the
 * results side by side, together with `LemonCanopy`, which is defined with the leaves. Order
 * matters within a picture, because a later layer covers an earlier one.
 */
#include "drawing.h"

namespace Torvella::Models::Coast {

namespace {

constexpr Grid Narrow{256, 512, 1}, Small{256, 256, 1};

/// Sun and salt: paint that chalks, dirt that collects where rain does not reach.
Picture& Weather(Picture& picture, uint32_t seed, float strength) {
	// Works on the caller's picture and hands back a reference to it, so `return Weather(...)`
	// copies the local picture out.
	const Grid grid = picture.grid;
	const Field worn = Step(Noise(grid, {30, 90}, 5, seed, 0.7f), 0.3f, 1.3f), fine = Noise(grid, {5, 40}, 3, seed + 1);
	return picture.Shade(fine * (0.06f * strength)).Cover({0.70f, 0.68f, 0.62f}, worn * (0.35f * strength));
}

/// Slats that lean outwards, in a frame with a rail across.
Picture Shutter(Colour paint, uint32_t seed) {
	Picture picture(Narrow, paint);
	constexpr float Frame = 24, Pitch = 14.5f;
	picture.Shade(ByPlace(Narrow, [](Vec2 p) {
		// `inside` is the depth within one of the two slatted openings, negative on the frame. At
		// (60, 100) the side leaves 36, the end 70 and the rail 123, so it is 36.
		const float side = std::min(p.x, 256 - p.x), end = std::min(p.y, 512 - p.y), rail = std::abs(p.y - 240);
		const float inside = std::min(side - Frame, std::min(end - 30, rail - 17));
		// Tested before the frame, since the outer edge also has a negative `inside`.
		if (side < 2.5f || end < 2.5f) return -0.45f;
		if (inside < 0) return inside > -2.5f ? -0.25f : 0.05f;
		// The lowest 22% of each pitch is the dark gap. At y = 100 the share is 13 / 14.5 = 0.9,
		// which gives a light face of about 0.12.
		const float slat = std::fmod(p.y, Pitch) / Pitch;
		return (slat < 0.22f ? -0.68f : 0.16f - 0.42f * (1 - slat)) - (inside < 5 ? 0.25f : 0.f);
	}));
	for (const float y : {70.f, 440.f}) { // hinges
		// The dark plate sits lower than the iron one laid over it, so 3 of it stay visible below
		// as a shadow.
		Fill(picture, Panel({26, y - 2}, {44, 11}, 3), paint * 0.4f);
		Fill(picture, Panel({26, y}, {44, 9}, 3), {0.24f, 0.23f, 0.22f});
	}
	return Weather(picture, seed, 1);
}

Picture Door() {
	constexpr Colour Paint{0.20f, 0.33f, 0.27f}, Brass{0.80f, 0.64f, 0.30f};
	Picture picture(Narrow, Paint);
	picture.Shade(ByPlace(Narrow, [](Vec2 p) {
		if (std::abs(p.x - 128) < 2 || std::min(p.x, 256 - p.x) < 3 || p.y > 508) return -0.7f;
		// Folds both leaves of the door onto one: x is 0 in the middle of either.
		const Vec2 leaf{std::abs(p.x - 128) - 64, p.y};
		float light = 0;
		for (const Vec2 panel : {Vec2(85, 110), Vec2(245, 150), Vec2(425, 150)}) { // middle, height
			const float across = 44 - std::abs(leaf.x), up = panel.y / 2 - std::abs(leaf.y - panel.x),
						in = std::min(across, up);
			// The panels span 30 to 140, 170 to 320 and 350 to 500, so at most one sets the light.
			if (in <= 0) continue;
			const bool shadowed = across < up ? leaf.x < 0 : leaf.y > panel.x; // light comes from above on the left
			light = in < 7 ? (shadowed ? -0.42f : 0.3f) : in < 17 ? (shadowed ? 0.16f : -0.14f) : 0.06f;
		}
		return light;
	}));
	Weather(picture, 301, 0.7f);
	// Dirt at the foot covers half at the ground, a quarter at 25 and nothing from 50 up. The
	// fittings come later and stay free of it.
	picture.Cover({0.42f, 0.39f, 0.34f}, ByPlace(Narrow, [](Vec2 p) { return 0.5f * Engine::Clamp01(1 - p.y / 50); }));
	for (const float side : {-1.f, 1.f}) {
		Fill(picture, Disc({128 + side * 14, 236}, 8), Paint * 0.3f);
		Fill(picture, Disc({128 + side * 14, 239}, 6.5f), Brass);
	}
	Fill(picture, Ring({64, 372}, 13, 5), Brass * 0.8f);
	Fill(picture, Panel({192, 335}, {44, 9}, 2), Brass * 0.8f); // for letters
	Fill(picture, Panel({192, 335}, {36, 3}), {0.05f, 0.05f, 0.05f});
	return picture;
}

Picture Wood() {
	const Field fibre = Noise(Small, {4, 130}, 4, 311, 0.7f), wide = Noise(Small, {30, 256}, 3, 312);
	Picture picture(Small, {0.55f, 0.43f, 0.31f});
	picture.Shade(fibre * 0.13f + wide * 0.09f);
	picture.Cover({0.66f, 0.62f, 0.55f}, Step(wide + fibre * 0.5f, 0, 1.3f) * 0.5f); // silvered by the sun
	return picture.Cover({0.22f, 0.16f, 0.11f}, Step(Noise(Small, {5, 150}, 2, 313), 0.75f, 1.05f) * 0.7f);
}

Picture Iron() {
	const Field rough = Noise(Small, 24, 4, 321, 0.7f);
	Picture picture(Small, {0.145f, 0.15f, 0.155f});
	picture.Shade(rough * 0.2f);
	return picture.Cover({0.40f, 0.25f, 0.17f}, Step(rough + Noise(Small, 90, 3, 322), 0.7f, 1.5f) * 0.6f);
}

/// Four painted tiles from the coast's workshops: a star with leaves in its corners.
Picture FloorTiles() {
	constexpr Colour White{0.93f, 0.92f, 0.87f}, Blue{0.13f, 0.28f, 0.58f}, Yellow{0.93f, 0.72f, 0.20f},
		Green{0.20f, 0.48f, 0.33f};
	constexpr Grid Tile{128, 128, 1};
	Picture tile(Tile, White), picture(Small, White);
	for (int i = 0; i < 8; ++i) {
		const float turn = float(i) * Engine::Pi / 4;
		const Vec2 way(std::cos(turn), std::sin(turn));
		Lay(tile,
			{Vec2(64) + way * 12.f, Vec2(64) + way * ((i & 1) ? 40.f : 50.f), 18, (i & 1) ? Yellow : Blue, 0.4f, 0});
	}
	Fill(tile, Disc(Vec2(64), 9), Green);
	Fill(tile, Disc(Vec2(64), 5), Yellow);
	for (const Vec2 corner : {Vec2(0, 0), Vec2(128, 0), Vec2(128, 128), Vec2(0, 128)}) {
		Fill(tile, Ring(corner, 30, 6), Blue);
		Fill(tile, Disc(corner, 17), Green);
	}
	// Negative within 1.2 of the border, so the joint is 2.4 wide where two tiles meet. It comes
	// last to run over rings and discs.
	Fill(tile, [](Vec2 p) { return std::min(std::min(p.x, p.y), 128 - std::max(p.x, p.y)) - 1.2f; },
		 {0.62f, 0.58f, 0.52f});
	for (const int x : {0, 128})
		for (const int y : {0, 128}) Paste(picture, tile, x, y);
	// Weathered after pasting, or all four tiles would be worn alike.
	return Weather(picture, 331, 0.4f);
}

Picture Awning() {
	Picture picture(Small, {0.95f, 0.93f, 0.87f});
	for (int stripe = 0; stripe < 4; ++stripe)
		Fill(picture, Panel({16 + 64 * float(stripe) + 16, 128}, {32, 300}), {0.86f, 0.47f, 0.16f});
	// The sine repeats every 64 as the stripes do, and four periods fill the width.
	picture.Shade(
		ByPlace(Small, [](Vec2 p) { return 0.05f * std::sin(p.x * Engine::Pi / 32) - 0.1f * (1 - p.y / 256); }));
	return Weather(picture, 341, 0.5f);
}

} // namespace

Picture Facade() {
	Picture atlas({1024, 1024, 1}, {1, 1, 1});
	// The cells fill the atlas without gap or overlap: a cell that grows would paint over its
	// neighbour.
	Paste(atlas, Shutter({0.17f, 0.38f, 0.25f}, 351), 0, 512);
	Paste(atlas, Shutter({0.20f, 0.40f, 0.58f}, 352), 256, 512);
	Paste(atlas, Shutter({0.43f, 0.28f, 0.19f}, 353), 512, 512);
	Paste(atlas, Door(), 768, 512);
	Paste(atlas, LemonCanopy(), 0, 0);
	Paste(atlas, Wood(), 512, 256);
	Paste(atlas, Iron(), 768, 256);
	Paste(atlas, FloorTiles(), 512, 0);
	Paste(atlas, Awning(), 768, 0);
	return atlas;
}

} // namespace Torvella::Models::Coast
