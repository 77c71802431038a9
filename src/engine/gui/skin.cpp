/*
 * Builds the default skin in code, without image files. `Make` computes each sprite pixel by pixel
 * from distances to its outline, `Looks` turns three sprites into a style that can be sliced, and
 * `MakeSkin` fills in colours, text and spacing. `GetSkin` does this on the first call and then
 * hands out the same changeable skin, so an edit shows for everyone.
 */
#include "engine/gui/gui.h"

namespace Torvella::Engine::Gui {

namespace {

// The looks of a new skin: plain and dark, one accent. Sprites are computed once, with several pixels to a unit, so
// that they are crisp on a large screen.
constexpr float Density = 4; // pixels in a unit

constexpr Colour Accent = Colour::Hex(0xE8A33D);
constexpr Colour White{1, 1, 1};

struct Sprite {
	float width, height; // units
	float radius;
	Colour fill, edge; // the edge is one unit wide
	float shade = 0;   // how much lighter the top and darker the bottom is
	bool tick = false;
};

/// How far a point lies outside the rounded box (negative: inside), units.
float OutsideBox(Vec2 point, Vec2 half, float radius) {
	// Shrinks the box by the radius, measures from that core and takes the radius off again. With
	// half 10 and radius 6, the point (12, 0) gives (8, -4), so 8 - 6 = 2 units outside; the
	// centre gives -4 - 6 = -10.
	const Vec2 beyond = glm::abs(point) - half + radius;
	return glm::length(glm::max(beyond, Vec2(0))) + std::min(std::max(beyond.x, beyond.y), 0.f) - radius;
}
float DistanceToLine(Vec2 point, Vec2 from, Vec2 to) {
	const Vec2 way = to - from;
	// Clamping keeps the nearest point between the two ends. They must differ, or this divides by
	// zero.
	return glm::distance(point, from + way * Clamp01(glm::dot(point - from, way) / glm::dot(way, way)));
}

/// How much of a pixel lies on the inner side of an outline.
float Inside(float outside) { return Clamp01(0.5f - outside * Density); }

Colour Over(const Colour& below, const Colour& above, float cover) {
	const float alpha = above.a * cover, all = alpha + below.a * (1 - alpha);
	// Both are fully transparent here, and the mix below would divide by zero.
	if (all <= 0) return below.WithAlpha(0);
	const auto mix = [&](float from, float to) { return (to * alpha + from * below.a * (1 - alpha)) / all; };
	return {mix(below.r, above.r), mix(below.g, above.g), mix(below.b, above.b), all};
}

TexturePtr Make(const Sprite& sprite) {
	const int width = int(sprite.width * Density), height = int(sprite.height * Density);
	const Vec2 half(sprite.width / 2, sprite.height / 2);
	Bytes pixels;
	for (int y = 0; y < height; ++y)
		for (int x = 0; x < width; ++x) {
			// Measured at the pixel's centre, from the middle of the sprite: the first of a
			// button's 80 columns lies at 0.125 - 10 = -9.875 units.
			const Vec2 point = (Vec2(x, y) + 0.5f) / Density - half; // y up
			const float outside = OutsideBox(point, half, sprite.radius);
			// With a shade of 0.08, the fill is multiplied by 1.08 at the top edge and by 0.92 at
			// the bottom.
			const float light = 1 + sprite.shade * point.y / half.y;
			// Adding 1 moves the outline one unit inwards, and the ring that stays uncovered is
			// the edge.
			Colour colour = Over(sprite.edge, sprite.fill * light, Inside(outside + 1));
			if (sprite.tick) {
				const Vec2 corner(-0.1f * half.x, -0.42f * half.y);
				const float line = std::min(DistanceToLine(point, {-0.5f * half.x, 0}, corner),
											DistanceToLine(point, corner, {0.52f * half.x, 0.45f * half.y}));
				// The tick is two strokes that meet at `corner`. The factor is half their
				// thickness: 0.11 * 12 = 1.32 units in a box of 24.
				colour = Over(colour, Colour::Hex(0x14171C), Inside(line - 0.11f * half.x));
			}
			// Comes last, so that the rounded outline cuts everything painted before it.
			colour.a *= Inside(outside);
			// Shading can push a part above 1, which would wrap around in a byte without the
			// clamp.
			for (const float part : {colour.r, colour.g, colour.b, colour.a})
				pixels.push_back(uint8_t(std::lround(Clamp01(part) * 255)));
		}
	constexpr Texture::Options Smooth{true, true, Texture::Wrap::Clamp, Texture::Filter::Trilinear, 1};
	return Texture::Create("Gui", width, height, pixels, Smooth);
}

Style Looks(const Sprite& normal, const Sprite& hover, const Sprite& pressed) {
	Style style;
	style.normal = Make(normal);
	style.hover = Make(hover);
	style.pressed = Make(pressed);
	// In pixels of the texture, wide enough for the rounding and the edge line. A button has (6 +
	// 1) * 4 = 28 of 80 on each side, which leaves 24 to stretch.
	style.border = Vec4((normal.radius + 1) * Density);
	style.density = Density;
	return style;
}
Style Look(const Sprite& sprite) { return Looks(sprite, sprite, sprite); }

TextStyle Text(float size, TextAnchor anchor) {
	TextStyle text;
	text.size = size;
	text.anchor = anchor;
	text.colour = Colour::Hex(0xE6E9EE);
	return text;
}

Skin MakeSkin() {
	constexpr float TextSize = 18;
	Skin skin;

	skin.label.text = Text(TextSize, TextAnchor::UpperLeft);
	skin.label.margin = Vec4(4);

	const Sprite button{20, 20, 6, Colour::Hex(0x2F3742), Colour::Hex(0x4A5563), 0.08f};
	Sprite hover = button, pressed = button;
	hover.fill = Colour::Hex(0x3A4452);
	hover.edge = Colour::Hex(0x6B7888);
	pressed.fill = Colour::Hex(0x21272F);
	pressed.edge = Accent;
	// Negative, so the light comes from below and the button looks pushed in.
	pressed.shade = -0.08f;
	skin.button = Looks(button, hover, pressed);
	skin.button.text = Text(TextSize, TextAnchor::MiddleCentre);
	skin.button.padding = {14, 8, 14, 8};
	skin.button.margin = Vec4(4);

	skin.box = Look({20, 20, 8, Colour::Hex(0x1A1F26, 0.92f), Colour::Hex(0x343C47, 0.92f)});
	skin.box.text = Text(TextSize, TextAnchor::UpperCentre);
	skin.box.padding = Vec4(8);
	skin.box.margin = Vec4(4);

	const Sprite field{20, 20, 6, Colour::Hex(0x12161B), Colour::Hex(0x3B4450)};
	Sprite fieldHover = field, fieldTyping = field;
	fieldHover.edge = Colour::Hex(0x6B7888);
	fieldTyping.edge = Accent;
	skin.textField = Looks(field, fieldHover, fieldTyping);
	skin.textField.text = Text(TextSize, TextAnchor::MiddleLeft);
	skin.textField.padding = {10, 6, 10, 6};
	skin.textField.margin = Vec4(4);

	const Sprite empty{24, 24, 5, Colour::Hex(0x12161B), Colour::Hex(0x5A6675)};
	Sprite emptyHover = empty, ticked = empty;
	emptyHover.edge = Accent;
	ticked.fill = ticked.edge = Accent;
	ticked.tick = true;
	skin.toggle = Looks(empty, emptyHover, emptyHover);
	// Replaces the 24 pixels from `Looks`. The tick lies in the middle part, which slicing would
	// stretch apart from the corners.
	skin.toggle.border = Vec4(0);
	skin.toggle.text = Text(TextSize, TextAnchor::MiddleLeft);
	skin.toggle.padding = {10, 4, 4, 4};
	skin.toggle.margin = Vec4(4);
	skin.ticked = Look(ticked);
	skin.ticked.border = Vec4(0);

	skin.slider = Look({24, 22, 6, Colour::Hex(0x12161B), Colour::Hex(0x3B4450)});
	skin.slider.fixedHeight = 22;
	skin.slider.margin = Vec4(4);
	skin.filled = Look({24, 22, 6, Colour::Hex(0x8A6226), Colour::Hex(0xB98335)});
	const Sprite thumb{22, 28, 6, Colour::Hex(0xD5DAE1), Colour::Hex(0xF4F6F8), 0.06f};
	Sprite thumbHover = thumb, thumbHeld = thumb;
	thumbHover.fill = White;
	thumbHeld.fill = thumbHeld.edge = Accent;
	skin.thumb = Looks(thumb, thumbHover, thumbHeld);
	// The size of the sprite itself, so that the thumb keeps its proportions.
	skin.thumb.fixedWidth = 22;
	skin.thumb.fixedHeight = 28;
	return skin;
}

} // namespace

Skin& GetSkin() {
	static Skin& skin = *new Skin(MakeSkin());
	return skin;
}

} // namespace Torvella::Engine::Gui
