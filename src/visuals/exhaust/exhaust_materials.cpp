/*
 * Hands out exhaust materials by key and paints the two patterns that some of them wear. Get asks
 * its cache, then the table, and only then creates a material, so a pattern is painted when its
 * key is first used and kept for the life of the process. All callers with the same key share one
 * object, and a change to it shows on every exhaust.
 */
#include "visuals/exhaust/exhaust_materials.h"

#include <map>

#include "engine/core/random.h"
#include "visuals/painted_texture.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

// `texture` is a function and not a finished texture, so nothing is painted before its key is
// asked for; null leaves the plain colour.
struct Finish {
	std::string_view key;
	Colour colour;
	float metallic, smoothness;
	TexturePtr (*texture)() = nullptr;
};
// clang-format off
constexpr Finish Finishes[] = {
	{"cordone_tig",              {0.52f,  0.50f,  0.48f},  0.80f, 0.38f},
	{"cromo",                    {0.92f,  0.92f,  0.94f},  1.00f, 0.93f},
	{"alluminio_cnc",            {0.84f,  0.85f,  0.87f},  0.92f, 0.74f},
	{"alluminio_spazzolato",     {0.80f,  0.81f,  0.83f},  0.90f, 0.66f, [] { return ExhaustMaterials::Brushed(0.7f, 0.9f, 11); }},
	{"acciaio_grezzo_spazzolato",{0.60f,  0.60f,  0.61f},  0.85f, 0.55f, [] { return ExhaustMaterials::Brushed(0.55f, 0.75f, 7); }},
	{"acciaio_molla",            {0.74f,  0.75f,  0.77f},  0.90f, 0.70f},
	{"carbonio_3k_twill",        {1.00f,  1.00f,  1.00f},  0.15f, 0.86f, ExhaustMaterials::Twill3K},
	{"ergal_anodizzato",         {0.13f,  0.14f,  0.18f},  0.80f, 0.62f},
	{"vernice_nero_opaco",       {0.035f, 0.035f, 0.037f}, 0.05f, 0.18f},
	{"nero_semilucido",          {0.04f,  0.04f,  0.045f}, 0.20f, 0.62f},
	{"nero_satinato",            {0.05f,  0.05f,  0.055f}, 0.25f, 0.42f},
	{"gomma",                    {0.03f,  0.03f,  0.03f},  0.00f, 0.25f},
	{"interno_scuro",            {0.02f,  0.018f, 0.016f}, 0.20f, 0.20f},
	{"tinta_paglierino",         {0.80f,  0.64f,  0.30f},  0.90f, 0.60f},
	{"tinta_bronzo",             {0.62f,  0.38f,  0.20f},  0.90f, 0.58f},
	{"tinta_viola",              {0.40f,  0.24f,  0.46f},  0.90f, 0.60f},
	{"tinta_blu",                {0.17f,  0.28f,  0.58f},  0.90f, 0.62f},
};
// clang-format on
constexpr Finish Unknown{"", {0.5f, 0.5f, 0.5f}, 0.5f, 0.5f};

} // namespace

MaterialPtr ExhaustMaterials::Get(std::string_view key) {
	// std::less<> lets `find` compare a string_view directly, without making a string for each
	// lookup.
	static std::map<std::string, MaterialPtr, std::less<>> cache;
	if (const auto known = cache.find(key); known != cache.end()) return known->second;

	const auto* const found = std::ranges::find(Finishes, key, &Finish::key);
	// An unknown key is cached too, under its own name: the grey material "Scarico_" plus the key
	// shows which one was misspelt.
	const Finish& finish = found == std::end(Finishes) ? Unknown : *found;
	const std::string name(key);
	const MaterialPtr material = Material::Create("Scarico_" + name, finish.colour, finish.metallic, finish.smoothness);
	if (finish.texture) material->Set("_BaseMap", finish.texture());
	return cache[name] = material;
}

TexturePtr ExhaustMaterials::Brushed(float lo, float hi, int seed) {
	constexpr int Width = 256, Height = 64;
	Random random{uint64_t(seed)};
	// One random value for each column, so the lines run unbroken along v; the same seed gives the
	// same metal.
	float grain[Width];
	for (float& line : grain) line = random.NextFloat();
	return PaintTexture("Spazzolato", Width, Height, {.anisotropy = 8}, [&](int x, int y) {
		// Indices wrap: column 0 has column 255 on its left, and the blend carries on across the
		// seam.
		const float left = grain[(x + Width - 1) % Width], right = grain[(x + 1) % Width];
		// The weights add up to 1, so the result stays between `lo` and `hi`.
		const float line = Lerp(lo, hi, 0.6f * grain[x] + 0.25f * right + 0.15f * left);
		// Darkens by at most 6 % along the line; the column's own phase keeps the ripples from
		// forming bars across it.
		const float grey = line * (0.97f + 0.03f * std::sin(0.4f * float(y) + 6 * grain[x]));
		return Colour{grey, grey, grey};
	});
}

TexturePtr ExhaustMaterials::Twill3K() {
	constexpr int Size = 256, Tow = 32; // pixels
	return PaintTexture("Carbonio_3K_Twill", Size, Size, {.anisotropy = 8}, [](int x, int y) {
		const float fx = float(x % Tow) / Tow, fy = float(y % Tow) / Tow;
		// Each row of cells is shifted by one against the row before, which gives the diagonal.
		// There are 8 cells to a side, a multiple of 4, so the weave continues at the border.
		const bool alongX = (x / Tow + y / Tow) % 4 < 2; // two cells one way, two the other
		const float along = alongX ? fx : fy, across = alongX ? fy : fx;
		const float arch = 0.5f + 0.5f * std::sin(Pi * along), ripple = 0.92f + 0.08f * std::sin(14 * Pi * along);
		// In the middle of a cell this is 0.1 + 0.11 × 0.92 + 0.02 = 0.22 for tows along x and
		// 0.17 for the others; that difference makes the weave visible.
		const float grey = (alongX ? 0.1f : 0.05f) + 0.11f * arch * ripple + 0.02f * std::sin(Pi * across);
		return Colour{grey, grey, 1.05f * grey};
	});
}

} // namespace Torvella::AllodolaSim
