/*
 * Computes the bench's round pictures pixel by pixel: a disc, a ring and the tip of each kind of
 * burr. Make walks over a square and asks a colour function for each point; Disc and BurrTex call
 * it on first use and hand out the kept texture afterwards. The references they return stay valid
 * for the whole run, since the objects behind them are never deleted.
 */
#include "classic/porting/dremel_screen.h"

namespace Torvella::PortingPictures {

using namespace Engine;

/// A round picture from the colour of each point; x and y run from -1 to 1, y up.
template <class ColourAt>
static TexturePtr Make(const char* name, ColourAt colourAt) {
	constexpr int Side = 128;
	constexpr float Sharpness = 40; // of its edge
	Bytes pixels;
	pixels.reserve(Side * Side * 4);
	for (int row = 0; row < Side; ++row)
		for (int column = 0; column < Side; ++column) {
			// Taken at the pixel's middle: column 0 gives -0.992 and column 127 gives 0.992. Row 0
			// is the bottom one.
			const Vec2 p = (Vec2(column, row) + 0.5f) * 2.0f / float(Side) - 1.0f;
			const float r = glm::length(p);
			Colour colour = colourAt(p, r, column, row);
			// The rim fades out over the last 1/40 of the radius, 1.6 pixels here, and the corners
			// become clear.
			colour.a *= Clamp01((1 - r) * Sharpness);
			for (const float part : {colour.r, colour.g, colour.b, colour.a})
				pixels.push_back(uint8_t(std::lround(Clamp01(part) * 255)));
		}
	return Texture::Create(name, Side, Side, std::move(pixels), Texture::ForScreen);
}

const TexturePtr& Disc(bool ring) {
	static const auto& discTex = *new TexturePtr(Make("Disco", [](Vec2, float, int, int) { return Colour(1, 1, 1); }));
	static const auto& ringTex = *new TexturePtr(
		Make("Anello", [](Vec2, float r, int, int) { return Colour(1, 1, 1, Clamp01((r - 0.93f) * 40)); }));
	return ring ? ringTex : discTex;
}

static Colour Steel(float brightness) { return {brightness, brightness, brightness + 6 / 255.f}; }

static Colour BurrColour(int kind, Vec2 p, float r, int column, int row) {
	// Eight bright bands, twisted along the radius. The factor of the angle must be a whole
	// number, or a seam would show where atan2 jumps from pi to -pi.
	const float flutes = 0.5f + 0.5f * std::sin(5 * r + 8 * std::atan2(p.y, p.x));
	switch (AllodolaSim::Burr(kind)) {
	case AllodolaSim::Burr::Ball: {
		const Vec2 shine = p - Vec2(-0.35f, 0.35f);
		return Steel((0.34f - 0.22f * r * r + 0.4f * std::exp(-7 * glm::dot(shine, shine))) * (0.82f + 0.18f * flutes));
	}
	case AllodolaSim::Burr::Drum: {
		// The grain depends on the pixel's place alone, so the drum looks the same in each run.
		const float grit = float((93 * column ^ 159 * row) & 1023) / 1023;
		const float brightness = 0.38f + 0.22f * grit - 0.12f * r * r;
		return {0.95f * brightness, 0.62f * brightness, 0.38f * brightness};
	}
	default:
		return Steel(0.3f + 0.14f * flutes + (r > 0.88f ? 0.28f : 0) - (r < 0.1f ? 0.1f : 0));
	}
}

const TexturePtr& BurrTex(int kind) {
	static auto& burrTex = *new std::array<TexturePtr, DremelBench::Kinds>;
	TexturePtr& picture = burrTex[size_t(kind)];
	if (!picture)
		picture =
			Make("Fresa", [kind](Vec2 p, float r, int column, int row) { return BurrColour(kind, p, r, column, row); });
	return picture;
}

} // namespace Torvella::PortingPictures
