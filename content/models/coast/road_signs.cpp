/*
 * Draws the road signs into one shared atlas, and the face of a speedometer as a picture of its
 * own. Small functions each paint one sign in a cell and return it; RoadSigns clears the cells'
 * margins and pastes them in rows, so a sign is found by its place alone. Shapes are painted in
 * layers, later over earlier, with y pointing up. A shape is a function of a point that is
 * negative inside, which is why plain lambdas serve beside the ready-made ones.
 */
#include "drawing.h"

namespace Torvella::Models::Coast {

namespace {

constexpr Colour White{0.95f, 0.95f, 0.94f}, Black{0.06f, 0.06f, 0.065f}, Red{0.78f, 0.09f, 0.09f},
	Blue{0.06f, 0.25f, 0.56f}, Brown{0.40f, 0.23f, 0.12f}, Zinc{0.62f, 0.63f, 0.64f};

// Every cell is 256 high, the step between rows in RoadSigns, and the widths of a row must fit
// into 2048.
constexpr Grid Square{256, 256, 1}, Board{512, 256, 1}, Banner{1024, 256, 1};

/// A plate with a line along its edge.
Picture Plate(Grid grid, Colour ground, Colour line) {
	const Vec2 size = grid.SizeMm();
	Picture plate(grid, line);
	Fill(plate, Panel(size / 2.f, size - 32.f, 8), ground);
	CutOut(plate, Panel(size / 2.f, size - 16.f, 16));
	return plate;
}

Picture Place(const char* name, bool ends) {
	Picture plate = Plate(Board, White, Black);
	Write(plate, name, {256, 128}, 74, Black, 440);
	// Drawn after the name, so that the bar crosses the letters.
	if (ends) Fill(plate, Stroke({{34, 30}, {478, 226}}, 22), Red);
	return plate;
}

Picture RoadNumber() {
	Picture plate = Plate(Board, Blue, White);
	Write(plate, "SS 163", {256, 156}, 92, White, 420);
	Write(plate, "AMALFITANA", {256, 62}, 38, White, 420);
	return plate;
}

Picture SpeedLimit(const char* number) {
	Picture sign(Square, White);
	Fill(sign, Ring(Vec2(128), 101, 34), Red);
	Write(sign, number, Vec2(128), 90, Black, 143);
	CutOut(sign, Disc(Vec2(128), 120));
	return sign;
}

// Takes the arrow's path from tail to tip. It needs at least two points, and the last two must
// differ, or the arrowhead has no direction.
Picture Warning(std::vector<Vec2> bend) {
	const std::vector<Vec2> triangle{{28, 34}, {228, 34}, {128, 216}};
	Picture sign(Square, Red);
	Fill(sign, Polygon({{60, 54}, {196, 54}, {128, 174}}, 4), White);
	// Worked out before the path is moved into the stroke below. From {118, 110} to {132, 124},
	// `way` is about (0.71, 0.71) and `across` (0.71, -0.71), so the head's point lands near (146,
	// 138).
	const Vec2 tip = bend.back(), way = glm::normalize(tip - bend[bend.size() - 2]), across(way.y, -way.x);
	Fill(sign, Stroke(std::move(bend), 13), Black);
	Fill(sign, Polygon({tip + way * 20.f, tip + across * 15.f, tip - across * 15.f}), Black);
	CutOut(sign, Polygon(triangle, 20));
	return sign;
}

/// An arch in a wall, with the road leading in.
Picture Tunnel(const char* length) {
	Picture sign = Plate(Square, Blue, White);
	const auto arch = [](float radius) {
		return [=](Vec2 p) {
			const Vec2 off = p - Vec2(128, 138);
			// A half circle above y = 138, upright walls below it and a floor at y = 96. Radius 74
			// in white under 54 in black leaves a frame 20 wide.
			return std::max(off.y > 0 ? glm::length(off) - radius : std::abs(off.x) - radius, 96 - p.y);
		};
	};
	Fill(sign, arch(74), White);
	Fill(sign, arch(54), Black);
	Fill(sign, Polygon({{84, 96}, {172, 96}, {136, 150}, {120, 150}}), Zinc);
	Fill(sign, Polygon({{125, 96}, {131, 96}, {129, 146}, {127, 146}}), White);
	Write(sign, length, {128, 54}, 42, White, 200);
	return sign;
}

/// Points to the right.
Picture Chevron() {
	Picture sign(Square, Black);
	Fill(sign, Polygon({{52, 20}, {124, 20}, {212, 128}, {124, 236}, {52, 236}, {140, 128}}), White);
	return sign;
}

/// Chequered at both ends.
Picture RaceBanner(const char* text, Colour ground, Colour letters) {
	Picture banner(Banner, ground);
	Fill(
		banner,
		[](Vec2 p) {
			// Measured from the nearer end, so both ends mirror each other: x = 40 and x = 984
			// both give 40, column 1. In row 0 that sum is odd, hence black. Five columns of 32
			// make up the 160.
			const float fromEnd = std::min(p.x, 1024 - p.x);
			return fromEnd < 160 && ((int(fromEnd / 32) + int(p.y / 32)) & 1) ? -1.f : 1.f;
		},
		Black);
	Write(banner, text, {512, 128}, 128, letters, 640);
	return banner;
}

Picture NameBoard(Colour ground, const char* name, const char* below) {
	Picture board = Plate(Banner, ground, White);
	Write(board, name, {512, 158}, 72, White, 930);
	Write(board, below, {512, 66}, 42, White, 800);
	return board;
}

Picture Distance(const char* text) {
	Picture board = Plate(Board, {0.97f, 0.80f, 0.12f}, Black);
	Write(board, text, {256, 128}, 118, Black, 440);
	return board;
}

Picture Start() {
	Picture board = Plate(Board, Black, White);
	Write(board, "PARTENZA", {256, 128}, 78, White, 440);
	return board;
}

/// Seen from afar, a sign's edge takes some colour from beside it: there must be none of its neighbour's.
void ClearEdge(Picture& cell) {
	// As wide as the margin Plate has already cut away, so plates lose nothing of their line.
	// Signs without a cut, such as the chevron and the banners, lose their outermost 8 pixels
	// here.
	constexpr int Edge = 8;
	const auto [width, height, pixel] = cell.grid;
	for (int y = 0; y < height; ++y)
		for (int x = 0; x < width; ++x)
			if (std::min({x, y, width - 1 - x, height - 1 - y}) < Edge) cell.pixels[size_t(y * width + x)].a = 0;
}

} // namespace

/// Rows from the top; `RoadSigns::Cell` in the game knows which is which.
Picture RoadSigns() {
	Picture atlas({2048, 2048, 1}, Zinc);
	// `top` counts downwards but the atlas counts upwards, so row 0 is pasted at y = 1792. Cells
	// follow each other from the left by their own widths; changing the order or a width moves
	// every later sign in the row.
	const auto row = [&](int top, std::vector<Picture> cells) {
		int x = 0;
		for (Picture& cell : cells) {
			ClearEdge(cell);
			Paste(atlas, cell, x, 2048 - top - 256);
			x += cell.grid.width;
		}
	};
	row(0,
		{Place("Positano", false), Place("Praiano", false), Place("Conca dei Marini", false), Place("Amalfi", false)});
	row(256, {Place("Positano", true), Place("Praiano", true), Place("Conca dei Marini", true), RoadNumber()});
	// Seven squares fill 1792 of 2048; the last 256 keep the atlas's zinc.
	row(512, {SpeedLimit("50"), SpeedLimit("30"), Warning({{112, 62}, {112, 92}, {118, 110}, {132, 124}}),
			  Warning({{120, 60}, {120, 76}, {140, 92}, {140, 108}, {122, 124}}), Tunnel("140 m"), Tunnel("110 m"),
			  Chevron()}); // and the plain back
	row(768, {NameBoard(Blue, "Galleria Capo di Praiano", "140 m"), NameBoard(Brown, "Fiordo di Furore", "ponte")});
	row(1024, {RaceBanner("PARTENZA", {0.10f, 0.42f, 0.24f}, White), RaceBanner("ARRIVO", Red, White)});
	row(1280, {Distance("200 m"), Distance("400 m"), Distance("800 m"), Start()});
	return atlas;
}

/// A fan: 0 km/h at 52° to the left of upright, 120 at 52° to the right.
Picture Speedometer() {
	constexpr Grid grid{1024, 512, 1};
	constexpr Vec2 Pivot{512, 40};
	constexpr float Reach = 462, LastDegrees = 52, LastKmh = 120;
	constexpr Colour Cream{0.93f, 0.90f, 0.80f}, Ink{0.10f, 0.11f, 0.13f};
	const auto at = [=](float kmh, float radius) {
		// The angle is taken from upright, hence sine for x and cosine for y. 0 km/h gives -52°,
		// 60 gives 0° and 120 gives 52°.
		const float turn = (2 * kmh / LastKmh - 1) * LastDegrees * Engine::DegToRad;
		return Pivot + Vec2(std::sin(turn), std::cos(turn)) * radius;
	};
	const auto fan = [=](float smaller) {
		return [=](Vec2 p) {
			const Vec2 off = p - Pivot;
			constexpr Vec2 Side{0.4695f, 0.8829f}; // across the fan's edge, which is 62° from upright
			// Inside both the circle and the two sides, which `abs` folds into one. The 30 moves
			// the sides outwards, so that the pivot's disc of 22 survives the cut at the end.
			// `smaller` draws the whole outline inwards.
			return std::max(glm::length(off) - Reach, std::abs(off.x) * Side.x - off.y * Side.y - 30) + smaller;
		};
	};
	Picture dial(grid, {0.74f, 0.75f, 0.76f}); // the bezel
	Fill(dial, fan(9), Ink);
	Fill(dial, fan(12), Cream);
	// Before the marks and figures, so that the stain lies beneath them.
	dial.Cover({0.70f, 0.64f, 0.50f}, Step(Noise(grid, 300, 5, 401, 0.65f), 0.2f, 1.6f) * 0.25f);
	for (int kmh = 0; kmh <= int(LastKmh); kmh += 5) {
		const bool labelled = kmh % 20 == 0;
		// Tens reach further in than fives, and twenties are also thicker: 25 starts at 412, 30 at
		// 396, and 40 at 396 with width 9 and a figure.
		Fill(dial, Stroke({at(float(kmh), kmh % 10 ? 412.f : 396.f), at(float(kmh), 432)}, labelled ? 9 : 5),
			 kmh > 100 ? Red : Ink);
		if (labelled) Write(dial, std::to_string(kmh), at(float(kmh), 350), 42, Ink);
	}
	Write(dial, "km/h", {512, 238}, 30, Ink);
	Fill(dial, Panel({512, 168}, {170, 46}, 6), Ink);
	// Hides the function of the same name within this function.
	constexpr const char* Distance[] = {"0", "7", "4", "1", "8"};
	// Steps of 32 from 448 to 576 centre the digits on the panel at 512.
	for (int i = 0; i < 5; ++i)
		Write(dial, Distance[i], {448 + 32 * float(i), 168}, 26, i == 4 ? Colour{0.95f, 0.45f, 0.3f} : White);
	Fill(dial, Disc(Pivot, 22), Ink);
	CutOut(dial, fan(0));
	return dial;
}

} // namespace Torvella::Models::Coast
