/*
 * Turns Look entries into materials and paints their patterns. Converting a Look to a MaterialPtr
 * looks its key up in a cache and, the first time, builds the material, calling the texture
 * function if there is one. The patterns are functions from pixel to colour, handed through
 * Pattern to PaintTexture. Noise and fixed seeds take the place of image files.
 */
#include "visuals/room/department/looks.h"

#include <map>

#include "engine/core/random.h"
#include "engine/render/light_colour.h"
#include "visuals/painted_texture.h"

namespace Torvella::AllodolaSim::RacingDepartmentDressing {

using namespace Engine;

// The key alone decides which material comes back: two Looks with the same key would share
// whichever was made first, so keys have to differ. The map holds views of them, so their
// characters must outlive it, as literals do.
Mats::Look::operator MaterialPtr() const {
	static std::map<std::string_view, MaterialPtr> made;
	// A reference into the map, so filling it in below stores the material. An entry that doesn't
	// exist yet is created empty.
	MaterialPtr& material = made[key];
	if (material) return material;
	material = Material::Create("Officina_" + std::string(key), colour, metallic, smoothness);
	if (texture) material->Set("_BaseMap", texture());
	if (emission != Colour()) {
		material->Enable("_EMISSION");
		const Vec4 light = ToLight(emission);
		material->Set("_EmissionColor", Colour{light.r, light.g, light.b});
	}
	if (colour.a < 1) {
		material->SetShader(Shader::Unlit()); // oil darkens the floor; lit, it would shine like a pane of glass
		material->Set("_Surface", 1);
		// A see-through surface that wrote depth would hide what is drawn behind it afterwards.
		material->Set("_ZWrite", 0);
		material->Enable("_SURFACE_TYPE_TRANSPARENT");
	}
	return material;
}

/// A square one. `colourAt` gets the pixel, from the lower left corner.
static TexturePtr Pattern(std::string name, int side, const std::function<Colour(int x, int y)>& colourAt,
						  Texture::Wrap wrap = Texture::Wrap::Repeat) {
	return PaintTexture(std::move(name), side, side, {.wrap = wrap, .anisotropy = 4}, colourAt);
}

TexturePtr Mats::EpoxyTex() {
	constexpr int Side = 256;
	constexpr float Flecks = 0.012f; // share of the surface
	// The seed is fixed and PaintTexture visits the pixels in a fixed order, so the flecks fall in
	// the same places each time. About 786 of the 65536 pixels get one.
	Random random(3);
	return Pattern("Resina", Side, [&](int x, int y) {
		const float u = float(x) / Side, v = float(y) / Side;
		const float cloud = (Noise(6 * u, 6 * v) + Noise(23 * u + 5, 23 * v + 9)) / 2;
		const float grey = 0.17f + 0.05f * cloud + (random.NextFloat() < Flecks ? 0.08f : 0);
		return Colour{grey, grey, 1.04f * grey};
	});
}

TexturePtr Mats::HazardTex() {
	return Pattern("Strisce_giallo_nero", 64, [](int x, int y) {
		// Sixteen pixels along a row are yellow and the next sixteen black. The pair's 32 divides
		// the side of 64, so the stripes go on unbroken where the texture repeats.
		return (x + y) / 16 % 2 ? Colour{0.04f, 0.04f, 0.04f} : Colour{0.98f, 0.78f, 0.05f};
	});
}

TexturePtr Mats::StainTex() {
	constexpr int Side = 128;
	const auto colourAt = [](int x, int y) {
		// `out` is 0 in the middle and 1 at the middle of each side.
		const float px = float(x), py = float(y), out = 2 * glm::length(Vec2(px, py) / float(Side) - 0.5f);
		// Noise shifts the rim: at 0 the blot is solid up to 0.5 and gone at 0.75, at 1 solid up
		// to 0.75 and gone at 1.
		const float blot = Clamp01(4 * (0.75f + 0.25f * Noise(0.08f * px, 0.08f * py) - out));
		return Colour{1, 1, 1, (0.6f + 0.4f * Noise(0.2f * px + 3, 0.2f * py)) * blot};
	};
	// Clamped, since a blot must not repeat.
	return Pattern("Macchia", Side, colourAt, Texture::Wrap::Clamp);
}

/// A colour that varies by `amount`, coarsely and finely: `steps` across and up, of each.
static TexturePtr NoiseTex(Colour colour, float amount, int seed, Vec2 coarse, Vec2 fine, Vec2 fineFrom) {
	constexpr int Side = 256;
	return Pattern("Rumore_" + std::to_string(seed), Side, [=](int x, int y) {
		const Vec2 at = Vec2(x, y) / float(Side), wide = coarse * at + Vec2(seed, 0), narrow = fine * at + fineFrom;
		// Noise of 0 to 1 gives a factor of 1 - amount to 1 + amount: 0.93 to 1.07 for the
		// plaster.
		return colour * (1 + 2 * amount * (0.6f * Noise(wide.x, wide.y) + 0.4f * Noise(narrow.x, narrow.y) - 0.5f));
	});
}
TexturePtr Mats::PlasterTex() { return NoiseTex({0.72f, 0.7f, 0.66f}, 0.07f, 3, {5, 5}, {31, 31}, {0, 3}); }
// With 3 coarse steps across but 40 up, the noise is drawn out into streaks along x.
TexturePtr Mats::WoodTex() { return NoiseTex({0.55f, 0.38f, 0.22f}, 0.12f, 9, {3, 40}, {30, 120}, {0, 0}); }

TexturePtr Mats::BrickTex() {
	constexpr int Side = 256, Length = 64, Height = 32; // pixels
	Random random(7);
	float tints[64];
	for (float& tint : tints) tint = random.NextFloat();
	return Pattern("Mattoni", Side, [&](int x, int y) {
		const int course = y / Height;
		// In bricks; odd courses are shifted by half of one.
		const float along = 0.5f * float(course % 2) + float(x) / Length;
		const float noise = Noise(0.15f * float(x), 0.15f * float(y));
		// The joints take the lowest 4 rows of a course and the first 3 columns of a brick.
		if (float(y % Height) / Height < 0.1f || glm::fract(along) < 0.04f)
			return Colour{0.62f, 0.6f, 0.56f} * (0.9f + 0.1f * noise); // mortar
		// The remainder lets a brick cut by the right edge go on at the left with the same tint:
		// in course 1, x = 240 gives 4.25, so brick 0, as does x = 10.
		const float tint = tints[(4 * course + int(along) % 4) % 64];
		return Colour{0.52f + 0.12f * tint, 0.24f + 0.06f * tint, 0.17f + 0.04f * tint} * (0.82f + 0.25f * noise);
	});
}

TexturePtr Mats::PegTex() {
	return Pattern("Pannello_forato", 64, [](int x, int y) {
		// Offsets from the middle of a 16-pixel cell; the limit of 7 makes a hole 5 pixels wide.
		const int dx = x % 16 - 8, dy = y % 16 - 8;
		return dx * dx + dy * dy < 7 ? Colour{0.05f, 0.05f, 0.05f} : Colour{0.32f, 0.33f, 0.35f};
	});
}

} // namespace Torvella::AllodolaSim::RacingDepartmentDressing
