#include "engine/core/files.h"
#include "engine/core/parallel.h"
#include "field.h"

/// make_showroom FOLDER: writes the textures of the garage in which the menu is. They are light: the game tints them.
namespace Torvella::Models {

namespace {

using Engine::Colour;
using Engine::Random;

struct Look {
	Picture colour;
	Field heightMm;
};

/// A number for each pixel, from its place in mm.
Field ByPlace(Grid grid, const std::function<float(Vec2 mm)>& value) {
	Field field(grid);
	for (size_t i = 0; i < field.values.size(); ++i)
		field.values[i] = value((Vec2(i % size_t(grid.width), i / size_t(grid.width)) + 0.5f) * grid.pixelMm);
	return field;
}

/// Poured against boards long ago: clouds, pores, a few cracks.
Look Concrete() { // 3 m
	constexpr Grid grid{512, 512, 3000 / 512.f};
	const Field clouds = Noise(grid, 620, 6, 1, 0.62f), grain = Noise(grid, 14, 2, 2, 0.8f);
	const Field pores = Spots(Scatter(grid, 42, 3), 0.35f, 1, 7, grain * 2),
				damp = Step(Noise(grid, {380, 900}, 5, 4, 0.66f), 0.3f, 1.4f);
	const Field boards = ByPlace(grid, [](Vec2 at) { return std::abs(std::fmod(at.y, 250.f) - 125) < 3 ? 1.f : 0.f; });
	Picture colour(grid, {0.80f, 0.79f, 0.765f});
	colour.Shade(clouds * 0.06f + grain * 0.035f).Cover({0.55f, 0.53f, 0.50f}, damp * 0.45f);
	colour.Cover({0.42f, 0.40f, 0.38f}, pores * 0.7f).Cover({0.56f, 0.545f, 0.52f}, boards.Blurred(5) * 0.5f);
	return {std::move(colour), clouds * 1.5f + grain * 0.35f - pores * 2.5f + boards.Blurred(4) * 1.2f};
}

/// Pale hand-made bricks in lime mortar: 6 side by side, 18 courses, each half a brick along.
Look Bricks() { // 1.4 m
	constexpr Grid grid{1024, 1024, 1400 / 1024.f};
	constexpr Vec2 Brick{1400 / 6.f, 1400 / 18.f};
	constexpr float JointMm = 12;
	const Field sand = Noise(grid, 9, 2, 11, 0.8f), fired = Noise(grid, {130, 60}, 4, 12, 0.65f),
				ragged = Noise(grid, 30, 3, 13), clouds = Noise(grid, 460, 4, 14, 0.6f);
	Field inside(grid), tone(grid), lift(grid);
	for (size_t i = 0; i < inside.values.size(); ++i) {
		const Vec2 at = (Vec2(i % size_t(grid.width), i / size_t(grid.width)) + 0.5f) * grid.pixelMm / Brick;
		const int course = int(at.y);
		const float along = std::fmod(at.x + (course % 2 ? 0.5f : 0), 6.f);
		const Vec2 toJoint = (0.5f - glm::abs(glm::fract(Vec2(along, at.y)) - 0.5f)) * Brick - JointMm / 2;
		Random own(uint64_t(course) * 61 + uint64_t(along) * 7 + 1);
		inside.values[i] = 9 - glm::length(glm::max(Vec2(0), 9.f - toJoint)) + ragged.values[i] * 2.5f;
		tone.values[i] = own.NextFloat(), lift.values[i] = own.NextFloat();
	}
	const Field face = Step(inside, 0, 3), burnt = Step(tone + fired * 0.15f, 0.16f, 0.02f),
				chipped = Step(Noise(grid, 55, 4, 15, 0.7f), 0.75f, 1) * face;
	Picture colour(grid, {0.80f, 0.775f, 0.72f}); // mortar
	colour.Shade(sand * 0.06f);
	Picture bricks(grid, {0.86f, 0.655f, 0.53f});
	bricks.Cover({0.93f, 0.77f, 0.64f}, Step(tone + fired * 0.2f, 0.55f, 1))
		.Cover({0.74f, 0.50f, 0.40f}, Step(tone, 0.4f, 0.1f));
	bricks.Cover({0.52f, 0.41f, 0.37f}, burnt * 0.4f).Cover({0.95f, 0.80f, 0.68f}, chipped * 0.5f);
	bricks.Shade(fired * 0.07f + sand * 0.07f);
	for (size_t i = 0; i < colour.pixels.size(); ++i)
		colour.pixels[i] = Lerp(colour.pixels[i], bricks.pixels[i], face.values[i]);
	colour.Cover({0.90f, 0.88f, 0.83f}, Step(clouds + sand * 0.25f, 0.5f, 1.5f) * 0.4f); // lime that has run down
	colour.Cover({0.40f, 0.36f, 0.33f}, Step(clouds * -1.f + fired * 0.4f, 0.7f, 1.7f) * 0.35f);
	return {std::move(colour), face * (lift * 3 + Field(grid, 5) - chipped * 2.5f) + sand * 0.5f};
}

/// Shelves: rolled sheet, worn by what is pushed over it.
Look Sheet() { // 1.1 m
	constexpr Grid grid{512, 512, 1100 / 512.f};
	const Field rolled = Noise(grid, {420, 5}, 2, 21), clouds = Noise(grid, 170, 5, 22, 0.62f),
				scratches = Scratches(grid, 190, 260, 23), grime = Step(Noise(grid, 140, 6, 24, 0.7f), 0.1f, 1.6f);
	const Field rust = Spots(Scatter(grid, 34, 25), 0.16f, 0.5f, 9, clouds * 3);
	Picture colour(grid, {0.86f, 0.865f, 0.87f});
	colour.Shade(rolled * 0.04f + clouds * 0.05f).Cover({0.56f, 0.53f, 0.49f}, grime * 0.5f);
	colour.Cover({0.97f, 0.97f, 0.97f}, scratches * 0.5f).Cover({0.55f, 0.36f, 0.24f}, rust * 0.6f);
	return {std::move(colour), rolled * 0.05f + clouds * 0.35f - scratches * 0.25f - rust * 0.3f};
}

/// A tyre: u runs round it, v across: the tread's middle is at 0 and 1, the flanks at 1/4 and 3/4, the rim between.
Look Rubber() { // 0.173 m round, 0.376 m across
	constexpr Grid grid{512, 512, 173 / 512.f};
	const Field dust = Noise(grid, 34, 5, 31, 0.7f), grain = Noise(grid, 1.6f, 2, 32);
	// In blocks of the tread: 6 round the tile, in three rows on each side of the middle.
	const Field blocks = ByPlace(grid, [](Vec2 at) {
		const Vec2 share = at / 173.f;
		const float aside = std::min(share.y, 1 - share.y); // 0 in the middle of the tread, 0.5 at the rim
		if (aside > 0.17f) {                                // rings and lettering bands of the flank
			const float ring = std::abs(std::fmod(aside, 0.06f) - 0.03f) * 1000;
			return 0.35f + 0.12f * Engine::SmoothStep(0, 1, (ring - 24) / 4);
		}
		const float row = aside / 0.0567f, shift = float(int(row) % 2) / 2 + (share.y < 0.5f ? 0.25f : 0);
		const float round = std::abs(glm::fract(share.x * 6 + shift + 0.35f * glm::fract(row)) - 0.5f);
		const float across = std::abs(glm::fract(row) - 0.5f);
		return Engine::SmoothStep(0, 1, (0.41f - round) / 0.05f) * Engine::SmoothStep(0, 1, (0.42f - across) / 0.06f);
	});
	Picture colour(grid, {0.80f, 0.80f, 0.80f});
	colour.Shade(grain * 0.05f + dust * 0.07f).Cover({0.34f, 0.335f, 0.33f}, Step(blocks, 0.3f, 0.05f) * 0.85f);
	colour.Cover({0.97f, 0.94f, 0.88f}, Step(dust, 0.2f, 1.5f) * 0.4f);
	return {std::move(colour), blocks * 4 + grain * 0.05f};
}

void Write(const std::string& name, const Look& look) {
	const Grid grid = look.colour.grid;
	const auto write = [&](const char* kind, const Engine::TexturePtr& texture) {
		Engine::Files::WriteWhole(name + kind, Engine::EncodeJpeg(grid.width, grid.height, texture->Read()));
	};
	write("_albedo.jpg", look.colour.ToTexture(name));
	write("_normal.jpg", ToNormals(name, look.heightMm));
}

constexpr struct {
	const char* name;
	Look (*make)();
} Textures[] = {{"cemento", Concrete}, {"mattoni", Bricks}, {"lamiera", Sheet}, {"gomma", Rubber}};

} // namespace

} // namespace Torvella::Models

int main(int argc, char** argv) {
	using namespace Torvella;
	if (argc < 2) return std::puts("make_showroom FOLDER"), 1;
	std::filesystem::current_path(argv[1]);
	Engine::InParallel(std::size(Models::Textures),
					   [](size_t i) { Models::Write(Models::Textures[i].name, Models::Textures[i].make()); });
}
