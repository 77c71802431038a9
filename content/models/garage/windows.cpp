#include "marks.h"
#include "shell.h"

/// Steel bars in plastered openings, glazed with whatever was at hand when a pane broke.
namespace Torvella::Models {

namespace {

constexpr double Reveal = 170;           // how deep the frames lie in the walls
constexpr double GlassAt = -Reveal + 25; // z
constexpr int AtlasColumns = 4;          // of the picture that has all kinds of glass
constexpr float AtlasCell = 512;         // mm
constexpr double Tilt = 24;              // degrees, of an open light

/// The panes of each of `Windows`, by rows from the top: clear (.), Cracked, Frosted, Ribbed, Wired,
/// frosted with the shadow of Leaves, Smoky, Tarnished, or open (o).
// clang-format off
constexpr std::string_view Glazing[] = {
	"...."  "...."  "FFFF",
	"R..."  "...."  "LFRF",
	".oo."  "...C"  "FFLF",
	"STSST" "TSTTS",
	"...."  "FRFF",
	".oo."  "LFFF",
	"...."  ".C.."  "WWWW",
};
// clang-format on
static_assert(std::size(Glazing) == std::size(Windows));

Glass GlassOf(char letter, int number) {
	const size_t special = std::string_view("CFRWLST").find(letter);
	return Glass(special == std::string_view::npos ? size_t(Chance(number, 3) * 3) : size_t(Glass::Cracked) + special);
}

void AddUprightPane(const Group& group, const Area& area, double z, Glass glass, int number) {
	AddPane(group, glass, number, [&](double u, double v) {
		return Point3{glm::mix(area.left, area.right, u), glm::mix(area.bottom, area.top, v), z};
	});
}

/// A light in a frame of its own, hinged below and tipped into the room.
void AddOpenLight(const Group& wall, const Area& area, int number) {
	constexpr double Bar = 30;
	const Area own{area.left, 0, area.right, area.top - area.bottom - 40};
	const auto tipped = [&](Skin skin) {
		return Placed(std::move(skin), {0, area.bottom, GlassAt + 30}, {Tilt, 0, 0});
	};
	for (const Area& bar : {Area{own.left, 0, own.left + Bar, own.top}, Area{own.right - Bar, 0, own.right, own.top},
							Area{own.left, own.top - Bar, own.right, own.top}})
		wall.Add(Surface::Plaster, tipped(Plate(bar, -15, 15, 0)), Petrol);
	const Point3 up = Point3{0, std::cos(glm::radians(Tilt)), std::sin(glm::radians(Tilt))} * own.top;
	AddPane(wall, Glass::Grimy, number, [&](double u, double v) {
		return Point3{glm::mix(area.left, area.right, u), area.bottom, GlassAt + 30} + up * v;
	});
}

void AddOpening(const Group& wall, const Window& window) {
	const Area &hole = window.hole, out = hole.Grown(90);
	const auto jamb = [&](const Area& area, int axis, double proud) {
		Skin beam = Beam({area.left, area.bottom, -Reveal}, {area.right, area.top, proud}, axis, 10, 560);
		// The camera looks into the paint booth through the wall beside the gate, and would see what is buried there.
		if (&window == &Gate)
			beam.Drop([&](Point3 middle, Vec3) { return middle.z < 0 && middle.x > hole.right + 20; });
		wall.Add(Surface::Plaster, std::move(beam), Lime);
	};
	const double foot = &window == &Gate ? 0 : hole.bottom;
	jamb({out.left, foot, hole.left + 2, out.top}, 1, 12);
	jamb({hole.right - 2, foot, out.right, out.top}, 1, 12);
	jamb({hole.left - 20, hole.top - 2, hole.right + 20, out.top}, 0, 11);
	if (&window != &Gate)
		wall.Add(Surface::Plaster,
				 Plate({out.left - 30, hole.bottom - 60, out.right + 30, hole.bottom + 2}, -Reveal, 70, 12),
				 Lime * 0.85f);
}

void AddWindow(const Window& window, std::string_view glazing, int& panes) {
	const Group wall = window.wall->Of(Structure);
	const Area& hole = window.hole;
	AddOpening(wall, window);
	const auto x = [&](int column) { return glm::mix(hole.left, hole.right, double(column) / window.columns); };
	const auto y = [&](int row) { return glm::mix(hole.top, hole.bottom, double(row) / window.rows); };
	const auto bar = [&](const Area& area, double front) {
		wall.Add(Surface::Plaster, Plate(area, -Reveal + 10, front, 0), Petrol);
	};
	for (int i = 0; i <= window.columns; ++i) {
		const double half = i % window.columns ? 17 : 50;
		bar({x(i) - half, hole.bottom, x(i) + half, hole.top}, -Reveal + 55);
	}
	for (int i = 0; i <= window.rows; ++i) {
		const double half = i % window.rows ? 15 : 50;
		bar({hole.left, y(i) - half, hole.right, y(i) + half}, -Reveal + 50);
	}
	for (int i = 0; i < window.columns * window.rows; ++i, ++panes) {
		const int column = i % window.columns, row = i / window.columns;
		const Area pane{x(column), y(row + 1), x(column + 1), y(row)};
		const char letter = glazing.at(size_t(i));
		if (letter == 'o')
			AddOpenLight(wall, pane, panes);
		else
			AddUprightPane(wall, pane, GlassAt, GlassOf(letter, panes), panes);
	}
}

/// How much a pane hides of what is behind it, and the colour it shows in place of that.
struct Film {
	Picture colour;
	Field hides;

	void Cover(Colour paint, const Field& mask) {
		const Field both = hides + mask - hides * mask;
		colour.Cover(paint, mask.With([](float own, float all) { return own / all; }, both));
		hides = both;
	}
};

/// Leaves on twigs that rise from the lower edge, 0..1.
Field Sprays(Grid grid, Random& random) {
	Field field(grid);
	for (const float root : {130.f, 220.f, 370.f}) {
		Vec2 at{root, 20};
		float turn = random.Range(1.25f, 1.85f);
		for (int leaf = 0, count = 5 + random.Next(5); leaf < count; ++leaf) {
			const float aside = turn + (leaf % 2 ? 0.9f : -0.9f) + random.Range(-0.3f, 0.3f);
			const Vec2 next = at + Vec2(std::cos(turn), std::sin(turn)) * 42.f, way(std::cos(aside), std::sin(aside));
			const auto darken = [](float& value, float cover) { value = std::max(value, cover); };
			field.Draw(std::array{at, next}, 2, 5, darken);
			field.Draw(std::array{next + way * 20.f, next + way * 78.f}, 6, 8, darken);
			field.Draw(std::array{next + way * 36.f, next + way * 56.f}, 22, 8, darken);
			at = next, turn += random.Range(-0.15f, 0.15f);
		}
	}
	return field;
}

/// What shows on glass that cannot be seen through: the dark of the yard below, and what the rain has left.
void Weather(Film& film, Glass glass, const Field& runs, uint32_t seed) {
	const Grid grid = runs.grid;
	const Field height = ByPlace(grid, [](Vec2 at) { return at.y / AtlasCell; }), blur = Noise(grid, 260, 2, seed);
	const bool inRoof = glass == Glass::Milky || glass == Glass::Silted;
	const Colour silt = inRoof ? Colour{0.47f, 0.45f, 0.36f} : Colour{0.42f, 0.47f, 0.40f};
	film.Cover(silt, Step(height + blur * 0.3f + runs * 0.08f, inRoof ? 0.6f : 0.95f, -0.2f) * 0.7f);
	film.Cover({0.42f, 0.40f, 0.35f}, Step(runs + height * 0.5f, 0.45f, 1.1f) * 0.4f);
	Random random(seed);
	if (glass == Glass::Leafy) film.Cover({0.30f, 0.37f, 0.30f}, Sprays(grid, random).Blurred(7) * 0.62f);
	if (glass == Glass::Silted)
		film.Cover(silt * 0.85f, Step(Noise(grid, {90, 150}, 3, seed + 1) * 0.6f - height * 1.2f, -0.8f, 0.3f) * 0.6f);
}

Film DrawPane(Grid grid, Glass glass) {
	struct Kind {
		Colour colour;
		float hides, dirt;
	};
	constexpr float Obscure = 0.6f; // hides so much that only shadows come through
	// clang-format off
	constexpr Kind Kinds[] = {
		{{0.90f, 0.90f, 0.88f}, 0.01f, 0.45f}, // dusty
		{{0.84f, 0.83f, 0.78f}, 0.07f, 0.85f}, // grimy
		{{0.88f, 0.89f, 0.87f}, 0.03f, 0.60f}, // streaked
		{{0.88f, 0.89f, 0.87f}, 0.04f, 0.80f}, // cracked
		{{0.76f, 0.80f, 0.80f}, 0.86f, 0.85f}, // frosted
		{{0.76f, 0.82f, 0.80f}, 0.80f, 0.70f}, // ribbed
		{{0.76f, 0.79f, 0.76f}, 0.84f, 0.85f}, // wired
		{{0.78f, 0.81f, 0.78f}, 0.88f, 0.80f}, // leafy
		{{0.58f, 0.59f, 0.56f}, 0.34f, 0.95f}, // smoky
		{{0.61f, 0.60f, 0.55f}, 0.42f, 1.00f}, // tarnished
		{{0.86f, 0.89f, 0.90f}, 0.78f, 0.95f}, // milky
		{{0.85f, 0.87f, 0.85f}, 0.80f, 1.00f}, // silted
	};
	// clang-format on
	const Kind& kind = Kinds[size_t(glass)];
	const uint32_t seed = 170 + 4 * uint32_t(glass);
	const Field clouds = Noise(grid, 170, 5, seed, 0.7f), runs = Noise(grid, {26, 400}, 2, seed + 1);
	Film film{Picture(grid, kind.colour), Field(grid, kind.hides)};
	film.colour.Shade(clouds * 0.025f + Noise(grid, 12, 1, seed + 2) * 0.04f);

	const auto lines = [&](float Vec2::*way, float gap) {
		return Step(ByPlace(grid, [&](Vec2 at) { return std::abs(std::remainder(at.*way, gap)); }), gap / 4, 0);
	};
	if (glass == Glass::Ribbed) film.Cover({0.55f, 0.62f, 0.60f}, lines(&Vec2::x, 40) * 0.55f);
	if (glass == Glass::Wired)
		for (const auto way : {&Vec2::x, &Vec2::y}) film.Cover({0.42f, 0.44f, 0.42f}, lines(way, 36) * 0.4f);
	if (glass == Glass::Cracked) {
		Random random(seed);
		Field crack(grid);
		for (const float turn : {0.35f, 0.8f, 1.25f}) DrawCrack(crack, {30, 60}, turn, 400, random);
		film.Cover({0.30f, 0.33f, 0.32f}, crack * 0.9f);
	}
	if (kind.hides > Obscure) Weather(film, glass, runs, seed + 3);
	// A rag never gets into the corners, and the rain washes the dust down.
	const Field unwiped = ByPlace(grid, [](Vec2 at) {
		const Vec2 off = glm::abs(at / (AtlasCell / 2) - Vec2(1, 1.07f));
		return std::cbrt(off.x * off.x * off.x + off.y * off.y * off.y);
	});
	film.Cover({0.58f, 0.55f, 0.48f}, Step(runs + clouds * 0.6f, 0, 1.2f) * kind.dirt * 0.2f);
	film.Cover({0.40f, 0.38f, 0.33f}, Step(unwiped + clouds * 0.1f + runs * 0.04f, 0.7f, 1.16f) * kind.dirt * 0.9f);
	return film;
}

Vec2 CornerOf(Glass glass) { return Vec2(int(glass) % AtlasColumns, int(glass) / AtlasColumns) * AtlasCell; }

} // namespace

void AddPane(const Group& group, Glass glass, int number, const std::function<Point3(double, double)>& at) {
	constexpr float Margin = 0.02f; // of a cell: its neighbours must not shine through
	const Skin pane = Net({0, 0, 1, 1}, at);
	const bool mirrored = Chance(number, 4) < 0.5f;
	group.Add(Surface::WindowGlass, pane, Colour{1, 1, 1} * (1 - 0.09f * Chance(number, 6)));
	for (const Vec2 corner : {Vec2(0, 0), Vec2(1, 0), Vec2(0, 1), Vec2(1, 1)}) {
		const Vec2 share = glm::clamp(Vec2(mirrored ? 1 - corner.x : corner.x, corner.y), Margin, 1 - Margin);
		group.item.coats.back().uv.push_back((CornerOf(glass) + share * AtlasCell) / TileSizeMm(Surface::WindowGlass));
	}
}

void AddWindows() {
	int panes = 0;
	for (size_t i = 0; i < std::size(Windows); ++i) AddWindow(Windows[i], Glazing[i], panes);
}

Look Panes(Grid grid) {
	const int side = int(AtlasCell / grid.pixelMm);
	Picture all(grid, {});
	for (int kind = 0; kind < int(Glass::Count); ++kind) {
		Film film = DrawPane({side, side, grid.pixelMm}, Glass(kind));
		film.colour.CutOut(film.hides);
		const glm::ivec2 corner(CornerOf(Glass(kind)) / grid.pixelMm);
		for (int y = 0; y < side; ++y)
			std::copy_n(film.colour.pixels.begin() + y * side, side,
						all.pixels.begin() + (corner.y + y) * grid.width + corner.x);
	}
	return {std::move(all), Field(grid)};
}

} // namespace Torvella::Models
