#include "booth.h"
#include "canvas.h"
#include "woven.h"

/// What years of spraying have left on the booth. `Lining` glows with its picture, so light and shadow are painted too.
namespace Torvella::Models::Stations::Booth {

namespace {

constexpr Colour WallGrey{0.50f, 0.49f, 0.45f}, Rust{0.30f, 0.19f, 0.12f}, Lamplight{0.86f, 0.84f, 0.74f};
constexpr Colour Card{0.70f, 0.68f, 0.62f}, Hazard{0.60f, 0.47f, 0.13f}, Tinplate{0.52f, 0.53f, 0.54f};
constexpr float PanelWidth = 700;

// Within

void PaintPanels(Canvas& wall, Colour colour) {
	wall.Prime(colour);
	for (float x = -2 * PanelWidth; x <= 2 * PanelWidth; x += PanelWidth) {
		wall.Shade(Patch({x + PanelWidth / 2, Height / 2}, {PanelWidth, Height}), 1 + 0.035f * std::sin(x));
		wall.Shade(Patch({x, Height / 2}, {6, Height}), 0.55f);
		wall.Shade(Patch({x + 7, Height / 2}, {5, Height}), 1.12f);
		for (float y = 200; y < Height; y += 250)
			for (const float aside : {-28.f, 28.f}) wall.Shade(Hoop({x + aside, y}, 5, 7), 0.7f);
	}
}

/// Mist sinks, and the corners are never wiped.
void Begrime(Canvas& wall, float halfWidth) {
	wall.Shade([=](Vec2 p) {
		return (1 - 0.52f * std::exp(-p.y / 620)) * (1 - 0.3f * std::exp((std::abs(p.x) - halfWidth) / 300)) *
			   (1 - 0.36f * std::exp((p.y - Height) / 200));
	});
}

void LightSideWall(Canvas& wall) {
	wall.Runs({0, Height}, {2 * HalfDepth, 900}, 22, 26, Rust, 0.1f);
	wall.Scuff(Patch({0, 150}, {2 * HalfDepth, 200}), Rust * 0.95f, 0.33f, 130);
	Begrime(wall, HalfDepth);
	for (const Vec2 lamp : LampsAt) {
		wall.Shade(Patch(lamp - Vec2(0, 170), LampSize + Vec2(120, 360)), 1.24f, 480);
		wall.Fill(Patch(lamp - Vec2(0, 20), LampSize + 130.f), Lamplight, 0.5f, 150);
		wall.Shade(Patch(lamp, LampSize + 60.f), 0.75f, 14);
	}
}

/// Where the gun's fan is tried: upright ovals and one level pass, old ones under new.
void PaintTrials(Canvas& wall, Vec2 middle) {
	wall.Paper(middle, {560, 720}, 1.5f, Card * 0.82f);
	wall.Spray(Streak(middle + Vec2(-190, -210), middle + Vec2(200, -225), 130), Mint * 0.8f, 0.85f, 70);
	for (const float x : {-160.f, 0.f, 160.f}) { // the fan is opened step by step
		const Vec2 fan = middle + Vec2(x, 110), half{3, 75 + x * 0.35f};
		wall.Spray(Streak(fan - half, fan + half, 110), Mint, 0.5f, 85);
		wall.Spray(Streak(fan - half, fan + half, 56), Fresh * 0.7f, 1, 42);
	}
}

void PaintColourChart(Canvas& wall, Vec2 middle) {
	constexpr Colour Shades[] = {Mint, Sky, Oxide, Hazard};
	wall.Paper(middle, {230, 330}, -2, Card);
	wall.Write("TINTE", middle + Vec2(0, 118), 36, Graphite);
	for (int i = 0; i < 12; ++i)
		wall.Fill(Patch(middle + Vec2(i % 3 * 66 - 68, 56 - i / 3 * 60), {52, 44}, -2),
				  Lerp(Shades[i / 3], Card, 0.25f * float(i % 3)));
}

void PaintMixingWall(Canvas& wall) {
	PaintPanels(wall, WallGrey);
	wall.Spray(Streak({-1100, 500}, {-300, 700}, 500), Sky, 0.4f, 450);
	wall.Spray(Streak({900, 450}, {1300, 800}, 400), Oxide, 0.3f, 420);
	wall.Spray(Streak({-900, 1150}, {700, 650}, 520), Mint, 0.5f, 480);
	wall.Spray(Streak({700, 800}, {1100, 900}, 300), Mint * 0.9f, 0.5f, 260);
	wall.Scuff(Patch({900, 500}, {700, 400}), WallGrey * 0.9f, 0.2f, 200);
	PaintTrials(wall, {-830, 1250});
	PaintColourChart(wall, {930, 1480});
	wall.Paper({TableAt.y, 930}, {TableSize.y + 40, 380}, -0.6f, Kraft * 0.95f);
	wall.Scuff(Patch({TableAt.y + 100, 830}, {500, 120}), Mint, 0.3f, 90);
	wall.Shade(Patch(ShelfAt - Vec2(0, 75), {ShelfSize.x, 130}), 0.6f, 60);
	wall.Shade(Patch(ShelfAt + Vec2(0, 50), {ShelfSize.x - 90, 110}), 0.75f, 50);
	wall.Shade(Streak(MaskAt - Vec2(50, 70), MaskAt + Vec2(50, -70), 150), 0.6f, 60);
	wall.Shade(Patch({TableAt.y, 330}, {TableSize.y, 760}), 0.6f, 130);
	LightSideWall(wall);
}

void PaintPaperWall(Canvas& wall) {
	PaintPanels(wall, WallGrey);
	wall.Spray(Streak({500, 600}, {1200, 900}, 500), Oxide, 0.3f, 450);
	wall.Spray(Streak({-1200, 500}, {-700, 1000}, 450), Sky, 0.4f, 420);
	wall.Paper({-620, 1330}, {270, 360}, -2, Card * 0.85f);
	wall.Write("DILUIRE", {-620, 1430}, 38, Graphite);
	wall.Write("4 A 1", {-620, 1345}, 64, ToolRed * 0.8f);
	for (float y = 1190; y < 1290; y += 36) wall.Fill(Patch({-620, y}, {190, 8}, -2), Graphite, 0.6f);
	wall.Spray(Streak({-800, 950}, {600, 600}, 520), Mint, 0.5f, 480);
	wall.Shade(Patch(RollAt - Vec2(0, 260), {RollLength, 620}), 0.55f, 70);
	LightSideWall(wall);
}

/// The air leaves through pleated paper, which catches most where the work stands.
void PaintFilterWall(Canvas& wall) {
	constexpr Vec2 Bank{0, 960}, Cell{660, 740};
	PaintPanels(wall, WallGrey);
	wall.Fill(Patch(Bank, {2060, 1560}), Kraft * 1.2f);
	wall.Spray(Streak({-300, 800}, {300, 850}, 900), Mint * 0.9f, 0.85f, 560);
	for (float x = -1000; x <= 1000; x += 62.5f) wall.Shade(Patch({x, Bank.y}, {26, 1540}), 0.66f, 14);
	for (const float x : {-1.5f, -0.5f, 0.5f, 1.5f}) wall.Fill(Patch(Bank + Vec2(x * Cell.x, 0), {60, 1560}), Graphite);
	for (const float y : {-1.f, 0.f, 1.f}) wall.Fill(Patch(Bank + Vec2(0, y * Cell.y), {2040, 60}), Graphite);
	wall.Write("ASPIRAZIONE", {0, 1900}, 90, Graphite);
	Begrime(wall, HalfWidth);
}

void PaintFloor(Canvas& floor) {
	floor.Prime({0.25f, 0.25f, 0.245f});
	for (const float z : {-560.f, 1000.f}) floor.Shade(Patch({0, z}, {2 * HalfWidth, 7}), 0.6f);
	floor.Scuff(Streak({300, -1400}, {650, -200}, 450), {0.29f, 0.285f, 0.27f}, 0.42f, 300); // the way in
	floor.Spray(Streak({-800, -700}, {-400, -800}, 300), Sky * 0.8f, 0.35f, 330);
	floor.Spray(Streak(TrestleAt - Vec2(330, 50), TrestleAt + Vec2(300, -50), 1000), Mint * 0.78f, 0.75f, 440);
	floor.Scuff(Patch(TableAt + Vec2(290, 60), {120, 500}), Mint * 0.8f, 0.16f, 120);
	floor.Scuff(Patch(TrestleAt + Vec2(0, 330), {1100, 260}), Mint * 0.85f, 0.17f, 200);
	floor.Scuff(Patch({0, 800}, {1300, 500}), Lerp(Mint * 0.6f, Graphite, 0.5f), 0.3f, 250); // where the painter stands
	floor.Fill(Patch(TrestleAt * Vec2(0, 1), PitSize + 60.f), Tinplate * 0.6f, 0.6f);
	floor.Fill(Patch(TrestleAt * Vec2(0, 1), PitSize - 8.f), Coal * 0.4f);
	const Mark carton = Patch(RimAt, {520, 500}, 12);
	floor.Shade(carton, 0.6f, 14);
	floor.Fill(carton, Kraft * 0.58f);
	floor.Crease(carton);
	floor.Spray(Hoop(RimAt, 330, 130), Primer * 0.6f, 0.7f, 80);

	constexpr float Threshold = 55 - HalfDepth;
	floor.Fill(Patch({0, Threshold}, {2 * HalfWidth, 110}), Hazard * 0.85f);
	floor.Scuff(Patch({200, Threshold}, {1900, 130}), Graphite, 0.42f, 60);

	for (const Vec2 foot : TrestleFeet) floor.Shade(Hoop(TrestleAt + foot, 45, 60), 0.35f, 45);
	for (const Vec2 foot : TrestleFeet) // the lamp is in front of the trestle
		floor.Shade(Streak(TrestleAt + foot, TrestleAt + Vec2(foot.x * 1.2f, -420), 60), 0.72f, 35);
	floor.Shade(Patch(TrestleAt - Vec2(0, 300), {1000, 600}), 0.72f, 150);
	floor.Shade([](Vec2 p) { return 0.8f + 0.3f * std::exp(-glm::dot(p - TrestleAt, p - TrestleAt) / 1.2e6f); });
	floor.Shade(Patch(TableAt, TableSize + 60.f), 0.5f, 130);
	floor.Shade(Hoop(PostAt, 170, 180), 0.5f, 60);
	floor.Shade(Hoop(RimAt, 150, 170), 0.45f, 45);
	floor.Shade([](Vec2 p) { return 1 - 0.5f * std::exp((std::abs(p.x) - HalfWidth) / 260); });
}

void PaintCeiling(Canvas& ceiling) {
	ceiling.Prime(WallGrey * 0.55f);
	for (const float x : {-940.f, 0.f, 940.f})
		for (const float z : {-660.f, 660.f}) {
			ceiling.Fill(Patch({x, z}, {850, 1240}), WallGrey * 0.85f);
			ceiling.Spray(Patch({x, z}, {600, 950}), Lamplight * 0.74f, 0.8f, 120);
		}
}

void PaintLintel(Canvas& beam) {
	beam.Prime(WallGrey * 0.85f);
	for (float x = -HalfWidth; x < HalfWidth; x += 160) {
		beam.Fill(Patch({x, -110}, {80, 56}), Hazard * 0.9f);
		beam.Fill(Patch({x + 80, -110}, {80, 56}), Coal * 1.4f);
	}
	beam.Write("USARE LA MASCHERA", {0, -8}, 84, Coal * 1.5f);
	beam.Scuff(Patch({0, -110}, {2 * HalfWidth, 60}), WallGrey * 0.7f, 0.25f, 30);
	beam.Spray(Streak({-900, -120}, {500, -120}, 100), Mint * 0.8f, 0.25f, 160);
	beam.Shade([](Vec2 p) { return (1 - 0.3f * std::pow(p.x / HalfWidth, 2.f)) * (0.95f - p.y / 900); });
}

/// Two tubes behind frosted glass that has caught its share of the mist.
void PaintLampGlass(Canvas& glass) {
	glass.Prime(Lamplight * 0.92f);
	for (const float y : {-32.f, 32.f}) glass.Fill(Streak({-300, y}, {300, y}, 40), {1, 1, 0.95f}, 1, 30);
	glass.Spray(Patch({0, -80}, {LampSize.x, 50}), Mint, 0.4f, 50);
	for (const float x : {-360.f, 360.f}) glass.Spray(Patch({x, -30}, {120, 150}), Mint * 1.1f, 0.4f, 110);
}

// Outside

void PaintOutside(Canvas& wall) {
	constexpr float Dado = 950;
	PaintPanels(wall, {0.50f, 0.48f, 0.41f});
	wall.Fill(Patch({0, Dado / 2}, {2 * HalfWidth, Dado}), MachineBlue * 0.6f, 0.93f);
	wall.Runs({0, Height - 60}, {2 * HalfWidth, 800}, 26, 40, Rust, 0.16f);
	wall.Runs({0, Dado}, {2 * HalfWidth, 420}, 16, 26, Rust, 0.25f);
	wall.Scuff(Patch({0, Dado}, {2 * HalfWidth, 50}), Rust, 0.4f, 40);
	wall.Scuff(Patch({0, 120}, {2 * HalfWidth, 300}), Rust * 0.9f, 0.5f, 220);
	wall.Fill(Patch({1000, 620}, {420, 330}, 2), Oxide * 0.8f, 0.85f, 14); // a dent, primed and forgotten
	for (const float x : {-1300.f, 1300.f}) wall.Spray(Streak({x, 900}, {x, 1500}, 260), Graphite, 0.35f, 260);
	wall.Paper({-620, 1230}, {240, 320}, 3, Card * 0.9f);
	Begrime(wall, HalfWidth);
}

void PaintFascia(Canvas& beam) {
	beam.Prime(MachineBlue * 0.6f);
	beam.Write("VERNICIATURA", {0, 0}, 150, Card);
	beam.Runs({0, 125}, {2 * HalfWidth, 200}, 24, 20, Rust, 0.3f);
	beam.Scuff(Patch({0, 0}, {2 * HalfWidth, 250}), MachineBlue * 0.5f, 0.2f, 20);
	beam.Spray(Streak({-700, -140}, {700, -140}, 100), Mint * 0.7f, 0.5f, 120);
}

void PaintNoSmoking(Canvas& sign) {
	sign.Prime(Card);
	sign.Fill(Patch({0, 0}, {430, 230}), ToolRed * 0.8f);
	sign.Write("VIETATO", {0, 50}, 62, Card);
	sign.Write("FUMARE", {0, -50}, 62, Card);
	sign.Scuff(Patch({0, -130}, {460, 40}), Rust, 0.4f, 30);
}

// Things

void PaintGauge(Canvas& dial) {
	dial.Prime(Card * 1.1f);
	for (int mark = 0; mark <= 10; ++mark) {
		const float degrees = 225 - 27 * float(mark);
		dial.Fill(Streak(Polar(31, degrees), Polar(40, degrees), 3), mark > 7 ? ToolRed : Coal);
	}
	dial.Write("BAR", {0, -24}, 10, Coal);
	dial.Fill(Streak(Polar(-9, 125), Polar(33, 125), 4), Coal);
}

/// Wood under coat after coat.
void PaintCrust(Canvas& wood) {
	wood.Prime(Kraft * 0.88f);
	wood.Scuff(Patch({-350, 0}, {400, 600}), Sky * 0.85f, 0.35f, 150);
	wood.Scuff(Patch({200, 0}, {700, 600}), Primer * 0.8f, 0.5f, 200);
	wood.Spray(Patch({50, 0}, {560, 600}), Mint * 0.95f, 0.55f, 240);
	wood.Scuff(Patch({0, 0}, {900, 600}), Card * 0.75f, 0.18f, 100);
	wood.Fill(Patch({0, -30}, {760, 24}), Fresh * 0.7f, 0.8f, 8);
	wood.Runs({0, -30}, {700, 75}, 9, 12, Fresh * 0.7f);
	wood.Shade([](Vec2 p) { return p.y > (CrustOnTop + CrustInShade) / 2 ? 0.62f : 1; });
}

void PaintTableTop(Canvas& top) {
	top.Prime(Tinplate * 0.7f);
	top.Fill(Patch({10, 40}, {360, 700}, 3), Kraft * 0.9f);
	top.Scuff(Patch({60, 150}, {200, 400}), Mint, 0.3f, 90);
	top.Fill(Hoop({120, -60}, 110, 8), Sky, 0.8f);
	top.Fill(Hoop({110, 330}, 120, 8), Mint, 0.9f);
	for (const Tin& tin : TinsOnTable) top.Shade(Hoop(tin.at, float(tin.radius), float(tin.radius) + 24), 0.4f, 30);
}

void PaintMaskingPaper(Canvas& paper) {
	const Mark all = Patch({0, 0}, {RollLength, 900});
	paper.Prime(Kraft);
	paper.Crease(all);
	paper.Spray(Patch({0, -450}, {RollLength, 300}), Mint * 0.85f, 0.45f, 260);
	paper.Shade(
		[](Vec2 p) { return 0.85f + 0.3f * std::exp(-std::pow((p.y - 290) / 90, 2.f)) + 0.05f * std::sin(p.x / 58); });
}

/// The middle of the tile faces the camera, the lamp is to its left.
void RoundOff(Canvas& tin) {
	tin.Shade([](Vec2 p) { return 0.66f + 0.3f * std::cos(p.x / 56 + 0.4f); });
}

void PaintTin(Canvas& tin, std::string_view name, Colour paint) {
	tin.Prime(Tinplate);
	tin.Fill(Patch({0, -4}, {400, 104}), Card * 0.92f);
	tin.Fill(Patch({0, -36}, {400, 40}), paint);
	tin.Write(name, {0, 10}, 19, Coal);
	tin.Fill(Patch({-65, 68}, {90, 18}), paint);
	tin.Runs({-72, 66}, {44, 80}, 4, 10, paint);
	RoundOff(tin);
}

void PaintMixingCup(Canvas& cup) {
	cup.Prime(Card * 1.05f);
	cup.Fill(Patch({0, -30}, {400, 84}), Lerp(Fresh, Card, 0.25f) * 0.85f);
	for (float y = -45; y < 60; y += 20) cup.Fill(Patch({0, y}, {44, 4}), Coal, 0.7f);
	RoundOff(cup);
}

// The picture

struct Piece {
	Vec2 size;     // mm
	float pixelMm; // finer where the station's camera comes near
	bool standing; // counts from its foot
	void (*paint)(Canvas&);
	Grid Pixels() const { return {int(size.x / pixelMm), int(size.y / pixelMm), pixelMm}; }
	Vec2 Corner() const { return {-size.x / 2, standing ? 0 : -size.y / 2}; }
};
// clang-format off
constexpr Piece Pieces[] = {
	{{3000, 2800}, 4, false, PaintFloor},
	{{2800, 2400}, 4, true,  PaintMixingWall},
	{{2800, 2400}, 5, true,  PaintPaperWall},
	{{3000, 2400}, 8, true,  PaintFilterWall},
	{{3000, 2400}, 8, true,  PaintOutside},
	{{3000, 2800}, 20, false, PaintCeiling},
	{{2900, 250},  5, false, PaintFascia},
	{{2900, 252},  4, false, PaintLintel},
	{{460, 260},   4, false, PaintNoSmoking},
	{LampSize,     2, false, PaintLampGlass},
	{{90, 90},     1, false, PaintGauge},
	{{1000, 420},  2, false, PaintCrust},
	{TableSize,    4, false, PaintTableTop},
	{{RollLength, 900}, 4, false, PaintMaskingPaper},
	{{400, 140},   2, false, [](Canvas& tin) { PaintTin(tin, "VERDE", Mint); }},
	{{400, 140},   2, false, [](Canvas& tin) { PaintTin(tin, "BLU", Sky); }},
	{{400, 140},   2, false, [](Canvas& tin) { PaintTin(tin, "FONDO", Oxide); }},
	{{400, 140},   2, false, [](Canvas& tin) { PaintTin(tin, "OCRA", Hazard); }},
	{{400, 140},   2, false, PaintMixingCup},
};
// clang-format on
static_assert(std::size(Pieces) == size_t(Tile::Count));

constexpr int Gutter = 6; // pixels round a tile that repeat its edge: from afar no neighbour shows through

/// The pixel at which a tile begins when they are laid in rows; for `Count`, the size of the whole picture.
glm::ivec2 StartOf(Tile tile) {
	constexpr int Width = 2048;
	glm::ivec2 at(0);
	int top = 0;
	for (size_t i = 0; i < std::size(Pieces); ++i) {
		const glm::ivec2 room = glm::ivec2(Pieces[i].size / Pieces[i].pixelMm) + 2 * Gutter;
		if (at.x + room.x > Width) at = {0, top};
		if (i == size_t(tile)) return at + Gutter;
		at.x += room.x;
		top = std::max(top, at.y + room.y);
	}
	return {Width, top};
}

void Paste(Picture& whole, Tile tile) {
	const Piece& piece = Pieces[size_t(tile)];
	const Grid grid = piece.Pixels();
	Canvas canvas(grid, piece.Corner());
	piece.paint(canvas);
	const glm::ivec2 start = StartOf(tile);
	for (int y = -Gutter; y < grid.height + Gutter; ++y)
		for (int x = -Gutter; x < grid.width + Gutter; ++x) {
			const int from = std::clamp(y, 0, grid.height - 1) * grid.width + std::clamp(x, 0, grid.width - 1);
			whole.pixels[size_t((start.y + y) * whole.grid.width + start.x + x)] = canvas.picture.pixels[size_t(from)];
		}
}

Vec2 UvOf(Tile tile, Vec2 place) {
	const Piece& piece = Pieces[size_t(tile)];
	const Vec2 within = glm::clamp(place - piece.Corner(), Vec2(0), piece.size);
	return (Vec2(StartOf(tile)) + within / piece.pixelMm) / Vec2(StartOf(Tile::Count));
}

} // namespace

void AddPrinted(Item& item, Skin skin, Tile tile, const std::function<Vec2(Point3, Vec3)>& where) {
	Item::Coat& coat = item.Add(Lining, std::move(skin)).coats.back();
	for (size_t i = 0; i < coat.skin.points.size(); ++i)
		coat.uv.push_back(UvOf(tile, where(coat.skin.points[i], coat.skin.normals[i])));
}

void Print(const Side& side, Tile tile, Vec2 at, double off) {
	const Piece& piece = Pieces[size_t(tile)];
	Print(side, tile, Rectangle(piece.size.x, piece.size.y, piece.Corner() + piece.size / 2.f), at, off);
}

void Print(const Side& side, Tile tile, const Outline& part, Vec2 at, double off) {
	AddPrinted(side.item, Cutout(part), tile, [](Point3 p, Vec3) { return Vec2(p); });
	Skin& skin = side.item.coats.back().skin;
	skin = side.Put(std::move(skin), at, off);
}

void PrintOver(Item& item, Tile tile, int columns, int rows, const std::function<Point3(double, double)>& at) {
	Item::Coat& coat = AddWoven(item, Lining, columns, rows, [&](double u, double v) {
		return Knot{at(u, v), {1, 1, 1}};
	});
	const Piece& piece = Pieces[size_t(tile)];
	for (int row = 0; row <= rows; ++row)
		for (int column = 0; column <= columns; ++column)
			coat.uv.push_back(UvOf(tile, piece.Corner() + piece.size * Vec2(column, row) / Vec2(columns, rows)));
}

} // namespace Torvella::Models::Stations::Booth

namespace Torvella::Models::Stations {

Engine::TexturePtr BoothLining() {
	const glm::ivec2 size = Booth::StartOf(Booth::Tile::Count);
	Picture whole({size.x, size.y, 1}, Coal);
	InParallel(size_t(Booth::Tile::Count), [&](size_t i) { Booth::Paste(whole, Booth::Tile(i)); });
	return whole.ToTexture("cabina");
}

} // namespace Torvella::Models::Stations
