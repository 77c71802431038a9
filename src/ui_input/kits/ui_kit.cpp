/*
 * Makes the immediate GUI's button, header, note and panel styles, with rounded backgrounds
 * computed by Rounded. Each style is built on first use and kept for the rest of the process, so
 * returned references stay valid, and a skin changed later has no effect on those copied from it.
 */
#include "ui_input/kits/ui_kit.h"

namespace Torvella::UiKit {

using namespace Engine;

TexturePtr Rounded(Colour fill, Colour edge, int radius) {
	constexpr float Rim = 2; // pixels
	// Two corners and a middle of 4 pixels: radius 14 gives a side of 32.
	const int side = 2 * radius + 4;
	const float r = float(radius);
	Bytes pixels;
	pixels.reserve(size_t(side * side * 4));
	for (int row = 0; row < side; ++row)
		for (int column = 0; column < side; ++column) {
			// The corners are quarter circles about the small square in the middle.
			const Vec2 pixel(float(column) + 0.5f, float(row) + 0.5f);
			// Zero in the middle square, and growing towards the outside. At radius 14, anything
			// beyond 12 takes the edge colour.
			const float distance = glm::distance(pixel, glm::clamp(pixel, Vec2(r), Vec2(r + 4)));
			const Colour& colour = distance > r - Rim ? edge : fill;
			const float shade = (float(row) / float(side) - 0.5f) * 0.1f + 1; // lighter at the top
			const float cover = Clamp01(r - distance + 0.5f);
			for (const float part : {colour.r * shade, colour.g * shade, colour.b * shade, colour.a * cover})
				pixels.push_back(uint8_t(std::lround(Clamp01(part) * 255)));
		}
	return Texture::Create("UiKit", side, side, pixels, Texture::ForScreen);
}

/// Smaller where a caption would not fit its button.
static void FitText(Style& style, int size) {
	// `size` is the upper limit as well as the normal size; the text shrinks to 13 at the least.
	style.text.size = float(size);
	style.text.bestFitMin = 13;
	style.text.bestFitMax = size;
}

Style Make(Colour fill, Colour edge, Colour text) {
	constexpr int Radius = 14;
	const auto times = [&](float factor) {
		// Opacity is scaled too: 0.96 becomes 0.768 when pressed, and on hover goes above 1, which
		// Rounded clamps.
		return Colour(fill.r * factor, fill.g * factor, fill.b * factor, fill.a * factor);
	};
	Style style = Gui::GetSkin().button;
	style.normal = Rounded(fill, edge, Radius);
	style.hover = Rounded(times(1.15f), edge, Radius);
	style.pressed = Rounded(times(0.8f), edge, Radius);
	// One more than the radius keeps the corners whole and leaves 2 of the 32 pixels to stretch.
	style.border = Vec4(Radius + 1);
	style.density = 1;
	FitText(style, 22);
	style.text.bold = true;
	style.text.colour = text;
	style.text.anchor = TextAnchor::MiddleLeft;
	style.padding = {22, 8, 16, 8};
	style.margin = {2, 5, 8, 5};
	return style;
}

const Style& Btn(Tone tone) {
	constexpr Colour White{1, 1, 1}, DarkInk{0.08f, 0.06f, 0.04f}; // white can't be read on orange
	// The tone is the index, so these rows must stay in the order of Tone, with one for each
	// value.
	static const auto& styles = *new std::array<Style, 5>([&] {
		// clang-format off
		std::array<Style, 5> made = {
			Make({0.16f, 0.17f, 0.20f, 0.96f}, {0.32f, 0.34f, 0.40f}, White),
			Make({0.85f, 0.45f, 0.10f, 0.97f}, {1.00f, 0.70f, 0.35f}, DarkInk),
			Make({0.70f, 0.13f, 0.12f, 0.97f}, {1.00f, 0.45f, 0.40f}, White),
			Make({0.12f, 0.52f, 0.24f, 0.97f}, {0.45f, 0.95f, 0.55f}, White),
			Make({0.10f, 0.11f, 0.13f, 0.90f}, {0.24f, 0.25f, 0.30f}, {0.85f, 0.87f, 0.92f}),
		};
		// clang-format on
		FitText(made[size_t(Tone::Subtle)], 18);
		// Subtle buttons differ in their lettering too: at most size 18 and not bold.
		made[size_t(Tone::Subtle)].text.bold = false;
		return made;
	}());
	return styles[size_t(tone)];
}

const Style& Header() {
	static const Style& style = *new Style([] {
		Style header = Gui::GetSkin().label;
		header.text.size = 16;
		header.text.bold = true;
		header.text.colour = {1, 0.68f, 0.25f};
		header.margin = {6, 14, 6, 4};
		return header;
	}());
	return style;
}

const Style& Sub() {
	static const Style& style = *new Style([] {
		Style sub = Gui::GetSkin().label;
		sub.text.size = 14;
		sub.text.wrap = true;
		sub.text.colour = {0.75f, 0.77f, 0.82f};
		sub.margin = {8, 0, 8, 6};
		return sub;
	}());
	return style;
}

void Panel(Rect at) {
	static const Style& style = *new Style([] {
		constexpr int Radius = 18;
		// Starts from an empty style, not from the skin as the others do.
		Style panel;
		panel.normal = Rounded({0.05f, 0.055f, 0.07f, 0.88f}, {0.22f, 0.23f, 0.28f, 0.95f}, Radius);
		panel.border = Vec4(Radius + 1);
		return panel;
	}());
	Gui::Box(at, "", style);
}

} // namespace Torvella::UiKit
