/*
 * Paints the strip of wall around the viewed port into a texture and maps places on the wall to
 * the screen. RefreshTexture calls Repaint when the dirty flag is set and clears it in the same
 * step. Repaint creates the texture the first time and updates it afterwards.
 */
#include "classic/porting/dremel_bench.h"

namespace Torvella {

using namespace Engine;

Vec2 DremelBench::ToScreen(Rect at, float du, float v) {
	// The port's centre, du = 0, falls in the middle of the rectangle, and a depth of 39 mm at
	// half its height.
	return {at.x + at.width * (du + ViewHalf) / (2 * ViewHalf),
			at.y + at.height * (v - BoreGrid::V0) / (BoreGrid::V1 - BoreGrid::V0)};
}

void DremelBench::RefreshTexture() {
	if (std::exchange(dirty, false)) Repaint();
}

namespace {

struct Pixel {
	uint8_t r, g, b;
};

/// Honed steel with its cross-hatch; what is being ground away brightens.
Pixel Wall(int column, int row, float progress) {
	constexpr int Hatch = 14; // cells between two scratches
	// Testing the remainder against zero also works where column - row is negative.
	int grey = (column + row) % Hatch == 0 || (column - row) % Hatch == 0 ? 112 : 128;
	grey += (13 * row + 7 * column) % 9 - 4;
	if (progress > 0.05f) grey = int(std::min(float(grey) + 70 * progress, 235.0f));
	return {uint8_t(grey), uint8_t(grey), uint8_t(grey + 4)};
}

} // namespace

void DremelBench::Repaint() {
	constexpr Pixel Cut{70, 70, 74};
	Bytes pixels(size_t(ViewW) * BoreGrid::H * 3);
	for (int row = 0; row < BoreGrid::H; ++row) {
		const auto dark = uint8_t(std::clamp(18 + 0.06f * float(row), 10.0f, 40.0f));
		const Pixel hole{dark, dark, uint8_t(dark + 2)};
		// The left edge of the view may lie before column 0, so it starts through Mod; the loop
		// then wraps at W.
		int column = bore.Mod(View().cx - ViewW / 2);
		uint8_t* out = &pixels[size_t(BoreGrid::H - 1 - row) * ViewW * 3]; // a texture begins at the bottom
		for (int x = 0; x < ViewW; ++x, out += 3) {
			const size_t cell = bore.Cell(column, row);
			const uint8_t flags = bore.cells[cell];
			const Pixel pixel = !(flags & BoreGrid::Open)  ? Wall(x, row, bore.prog[cell])
								: flags & BoreGrid::Ground ? Cut
														   : hole;
			out[0] = pixel.r;
			out[1] = pixel.g;
			out[2] = pixel.b;
			if (++column == bore.W) column = 0;
		}
	}
	if (tex)
		tex->Update(pixels);
	else
		tex = Texture::Create("Canna", ViewW, BoreGrid::H, std::move(pixels), Texture::ForScreen);
}

} // namespace Torvella
