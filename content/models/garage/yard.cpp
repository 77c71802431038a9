#include "yard.h"

/// Drawn from far to near: sky, hills, the neighbours' houses, cypresses, the yard's wall, its ground, the glass.
namespace Torvella::Models {

using Engine::Colour;

namespace {

constexpr Colour Haze{0.88f, 0.87f, 0.82f}, Shadow{0.36f, 0.38f, 0.46f}, RoofTiles{0.66f, 0.38f, 0.27f};
constexpr float WallFoot = 1230, WallTop = 1590; // mm

/// A picture that knows where each of its pixels is, mm.
struct Canvas {
	Picture picture;
	Field x, y;

	explicit Canvas(Grid grid) : picture(grid, Haze), x(grid), y(grid) {
		for (size_t i = 0; i < x.values.size(); ++i) {
			x.values[i] = float(i % size_t(grid.width)) * grid.pixelMm;
			y.values[i] = float(i / size_t(grid.width)) * grid.pixelMm;
		}
	}
	/// `inside` tells how many mm a place lies within the shape.
	template <class Inside>
	Field Shape(const Inside& inside) const {
		return x.With([&](float u, float v) { return Engine::Clamp01(inside(u, v) / x.grid.pixelMm + 0.5f); }, y);
	}
	Field Box(float middle, float half, float bottom, float top) const {
		return Shape([=](float u, float v) { return std::min({half - std::abs(u - middle), v - bottom, top - v}); });
	}
};

void DrawDistance(Canvas& canvas) {
	const Grid grid = canvas.x.grid;
	canvas.picture.Cover({0.50f, 0.68f, 0.90f}, Step(canvas.y, 1700, 3300));
	canvas.picture.Cover({0.98f, 0.96f, 0.92f}, Step(Noise(grid, {1300, 380}, 5, 1), 0, 0.6f) * 0.85f);
	canvas.picture.Cover({0.60f, 0.68f, 0.76f}, Step(canvas.y + Noise(grid, 2300, 4, 2) * 260, 2050, 2035));
	canvas.picture.Cover({0.50f, 0.58f, 0.52f}, Step(canvas.y + Noise(grid, 900, 5, 3, 0.6f) * 150, 1800, 1785));
}

struct House {
	float middle, half, eaves; // mm
	Colour plaster;
};

/// The sun is on its front; one end is turned away.
void DrawHouse(Canvas& canvas, const House& house) {
	const auto [middle, half, eaves, plaster] = house;
	constexpr float Rise = 150, Storey = 270, Bay = 230, End = 170;
	Picture& picture = canvas.picture;
	const Field front = canvas.Box(middle, half, 0, eaves);
	picture.Cover(plaster, front).Shade(front * Noise(picture.grid, {140, 260}, 2, 11) * 0.09f);
	picture.Cover(Shadow, canvas.Box(middle + half - End / 2, End / 2, 0, eaves) * 0.55f +
							  canvas.Box(middle - End / 2, half - End / 2, eaves - 36, eaves) * 0.6f);
	const Field wall = canvas.Box(middle - End / 2, half - End / 2 - 30, 0, eaves);
	const auto openings = [&](float wide) {
		return wall * canvas.Shape([&](float u, float v) {
			return std::min(wide - std::abs(std::remainder(u - (middle - half + 130), Bay)),
							62 - std::abs(std::remainder(v - (eaves - 140), Storey)));
		});
	};
	picture.Cover({0.30f, 0.42f, 0.35f}, openings(56)).Cover({0.18f, 0.19f, 0.22f}, openings(24));
	picture.Cover(plaster * 0.8f, canvas.Box(middle - half / 3, 28, eaves, eaves + Rise + 70));
	const Field roof = canvas.Shape([&](float u, float v) {
		return std::min({v - eaves, eaves + Rise - v, (half + 50 - std::abs(u - middle)) * 0.55f - (v - eaves)});
	});
	picture.Cover(RoofTiles, roof).Shade(roof * canvas.x.With([](float u) { return 0.09f * std::sin(u / 6); }));
}

void DrawCypresses(Canvas& canvas) {
	constexpr Vec2 Tips[] = {{1430, 2750}, {1680, 2480}, {3330, 2850}, {3560, 2560}, {5250, 2700},
							 {6900, 2800}, {7130, 2500}, {8330, 2380}, {9080, 2330}};
	const Field leaves = Noise(canvas.x.grid, {45, 110}, 3, 4, 0.7f);
	for (const Vec2 tip : Tips) {
		const Field aside = canvas.x.With([&](float u) { return u - tip.x; }) + leaves * 22;
		const Field crown = aside.With(
			[&](float off, float v) {
				const float half = 105 * std::tanh((tip.y - v) / 430);
				return Engine::Clamp01((half - std::abs(off)) / 9);
			},
			canvas.y);
		canvas.picture.Cover({0.17f, 0.26f, 0.22f}, crown);
		canvas.picture.Cover({0.40f, 0.48f, 0.28f}, crown * Step(aside + leaves * 70, 20, -90));
	}
}

void DrawCourt(Canvas& canvas) {
	const Grid grid = canvas.x.grid;
	const Field wall = Step(canvas.y, WallTop + 5, WallTop - 5), ground = Step(canvas.y, WallFoot + 5, WallFoot - 5);
	const Field piers = canvas.Shape([](float u, float) { return 45 - std::abs(std::remainder(u, 768.f)); });
	Picture& picture = canvas.picture;
	picture.Cover({0.78f, 0.68f, 0.54f}, wall).Cover({0.64f, 0.45f, 0.35f}, wall * piers);
	picture.Cover(Shadow, wall * Step(canvas.y, WallTop - 90, WallTop - 30) * 0.5f);
	picture.Cover(RoofTiles, wall * Step(canvas.y, WallTop - 40, WallTop - 30));
	picture.Cover({0.72f, 0.69f, 0.63f}, ground).Shade(wall * Noise(grid, {150, 50}, 4, 5, 0.7f) * 0.1f);
	picture.Cover(Shadow, ground * Step(canvas.y + Noise(grid, {700, 90}, 3, 6) * 130, 1090, 1120) * 0.6f);
	const Field leaves = Noise(grid, 50, 2, 7), ivy = Step(Noise(grid, 620, 3, 8) + leaves * 0.2f, 0.28f, 0.34f) *
													  Step(canvas.y + leaves * 40, WallTop + 60, WallTop + 45) *
													  Step(canvas.y, 1200, 1230);
	picture.Cover({0.22f, 0.33f, 0.22f}, ivy).Cover({0.46f, 0.55f, 0.30f}, ivy * Step(leaves, 0, 0.6f));
}

} // namespace

Picture Yard(Grid grid) {
	constexpr House Houses[] = {{520, 460, 2020, {0.93f, 0.78f, 0.54f}},
								{2500, 620, 2180, {0.90f, 0.68f, 0.56f}},
								{4400, 520, 1930, {0.92f, 0.87f, 0.74f}},
								{6100, 560, 2250, {0.92f, 0.76f, 0.50f}},
								{7750, 420, 1960, {0.88f, 0.72f, 0.62f}}};
	Canvas canvas(grid);
	DrawDistance(canvas);
	for (const House& house : Houses) DrawHouse(canvas, house);
	DrawCypresses(canvas);
	DrawCourt(canvas);
	// Dust on the glass, run down in streaks with the rain.
	const Field dust = Step(Noise(grid, 420, 4, 9) + Noise(grid, {40, 600}, 2, 10) * 0.45f, -0.5f, 1);
	canvas.picture.Cover({0.76f, 0.75f, 0.72f}, dust * 0.36f + Field(grid, 0.16f));
	return std::move(canvas.picture);
}

} // namespace Torvella::Models
