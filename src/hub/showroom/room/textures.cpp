/*
 * Paints the showroom's textures in code, without image files. Each function picks size, wrap and
 * filter and hands NewTex a rule for the colour of one pixel; NewTex walks the grid, turns the
 * colours into bytes and makes the texture. Rules may overshoot 0 to 1, since NewTex clamps. No
 * function keeps its result: a caller that needs it again holds on to it.
 */
#include "engine/core/random.h"
#include "hub/showroom/room/kit.h"

namespace Torvella::AllodolaSim::ShowroomKit {

using namespace Engine;

/// `colourAt(x, y)` is asked row by row, from the lower left pixel on.
template <class ColourAt>
static TexturePtr NewTex(int w, int h, std::string_view name, Texture::Wrap wrap, Texture::Filter filter,
						 const ColourAt& colourAt) {
	// Red, green, blue and alpha, a byte each, clamped before rounding: 0.5 gives 128, and 1.3
	// gives 255 instead of wrapping round.
	Bytes pixels;
	pixels.reserve(size_t(w) * h * 4);
	for (int y = 0; y < h; ++y)
		for (int x = 0; x < w; ++x) {
			const Colour colour = colourAt(x, y);
			for (float part : {colour.r, colour.g, colour.b, colour.a})
				pixels.push_back(uint8_t(std::lround(255 * Clamp01(part))));
		}
	return Texture::Create("Showroom_" + std::string(name), w, h, std::move(pixels),
						   {.wrap = wrap, .filter = filter, .anisotropy = 2});
}
static constexpr auto Repeat = Texture::Wrap::Repeat, Clamp = Texture::Wrap::Clamp;
static constexpr auto Bilinear = Texture::Filter::Bilinear, Point = Texture::Filter::Point;

TexturePtr EpoxyTex() {
	// The fixed seed and NewTex's fixed order of pixels put the specks in the same places each
	// time.
	Random random(7);
	return NewTex(256, 256, "Resina", Repeat, Bilinear, [&](int x, int y) {
		const float clouds = Noise(0.035f * x, 0.035f * y), grain = Noise(0.21f * x + 9, 0.21f * y);
		const float speck = random.NextFloat() < 0.035f ? random.NextFloat() * 0.1f : 0;
		const float g = 0.05f + 0.012f * clouds + 0.006f * grain + speck;
		return Colour(1.02f * g, g, 1.06f * g);
	});
}

TexturePtr PlasterTex(int seed) {
	const float s = float(seed);
	return NewTex(256, 256, "Intonaco", Clamp, Bilinear, [&](int x, int y) {
		const float a = Noise(7.1f * s + 0.028f * x, 3.3f * s + 0.028f * y), b = Noise(0.09f * x + s, 0.09f * y),
					c = Noise(0.07f * x + 3, 0.07f * y + s), d = Noise(0.25f * x, 0.25f * y + s);
		const float tone = 0.52f + 0.16f * c - 0.1f * d;
		const Vec2 fromMiddle = Vec2(x, y) / 256.f - 0.5f;
		// Noise aside, this is 0.55 in the middle and about -1.35 in a corner. Times 7 and clamped
		// as alpha, it makes a solid patch with a narrow edge, which the noise makes ragged.
		const float covers = (1 - std::sqrt(3.2f) * glm::length(fromMiddle)) * 1.5f + 0.6f * a + 0.4f * b - 0.95f;
		return Colour(1.06f * tone, tone, 0.88f * tone, 7 * covers);
	});
}

TexturePtr SkyTex() {
	constexpr Colour Horizon{1, 0.78f, 0.42f}, Glow{1, 0.5f, 0.24f}, Zenith{0.55f, 0.32f, 0.4f};
	constexpr float GlowAt = 0.45f;
	return NewTex(4, 128, "CieloTramonto", Clamp, Bilinear, [&](int, int y) {
		const float up = float(y) / 127;
		// Both ramps give Glow at 0.45, so no step shows where they meet.
		return up < GlowAt ? Lerp(Horizon, Glow, up / GlowAt) : Lerp(Glow, Zenith, (up - GlowAt) / (1 - GlowAt));
	});
}

TexturePtr RadialTex() {
	return NewTex(64, 64, "Alone", Clamp, Bilinear, [](int x, int y) {
		// The half pixel centres the spot between pixels 31 and 32. Outside the inscribed circle
		// the value is negative and ends as 0.
		const float inwards = SmoothStep(0, 1, 1 - glm::length((Vec2(x, y) + 0.5f) / 32.f - 1.f));
		return Colour(1, 1, 1, inwards * inwards);
	});
}

/// Begins softly, is brightest near the lamp and gone at its end and sides.
TexturePtr ShaftTex() {
	constexpr float Beginning = 0.06f; // of its length
	return NewTex(32, 64, "Fascio", Clamp, Bilinear, [](int x, int y) {
		const float v = float(y) / 63;
		return Colour(1, 1, 1, std::pow(1 - v, 1.6f) * SmoothStep(0, 1, v / Beginning) * std::sin(Pi * float(x) / 31));
	});
}

TexturePtr FlagIt() {
	static constexpr Colour Stripes[] = {{0, 0.57f, 0.27f}, {0.94f, 0.94f, 0.93f}, {0.81f, 0.17f, 0.22f}};
	return NewTex(3, 1, "Tricolore", Clamp, Point, [](int x, int) { return Stripes[x]; });
}

TexturePtr FlagCheck() {
	return NewTex(8, 6, "Scacchi", Clamp, Point, [](int x, int y) {
		return (x + y) % 2 == 0 ? Colour(0.92f, 0.92f, 0.9f) : Colour(0.05f, 0.05f, 0.05f);
	});
}

TexturePtr CanTex(Colour main, Colour band) {
	constexpr Colour Tin{0.62f, 0.62f, 0.6f}, Seam{0.08f, 0.07f, 0.06f};
	constexpr float From = 0.36f, To = 0.64f, HalfSeam = 0.018f, Rim = 0.06f;
	return NewTex(32, 64, "Lattina", Repeat, Bilinear, [&](int, int y) {
		const float v = float(y) / 63;
		// The first match wins: rows 0 to 3 and 60 to 63 are rim, 22, 23, 40 and 41 seam, 24 to 39
		// band, the rest main.
		if (v < Rim || v > 1 - Rim) return Tin;
		if (std::abs(v - From) < HalfSeam || std::abs(v - To) < HalfSeam) return Seam;
		return v > From && v < To ? band : main;
	});
}

} // namespace Torvella::AllodolaSim::ShowroomKit
