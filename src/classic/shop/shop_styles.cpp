/*
 * Builds the shop's text styles and the style of the button that clears the search. Each function
 * holds a static reference that its first call fills, so later calls cost nothing and share one
 * object. The text styles start as copies of the label style of the skin set at that first call; a
 * skin changed afterwards does not reach them.
 */
#include "classic/shop/shop_styles.h"

namespace Torvella::ShopStyles {

using namespace Engine;

static constexpr Colour White{1, 1, 1}, Grey{0.72f, 0.75f, 0.8f};

/// From the skin's labels, for as long as the game runs.
static const Style& Keep(float size, bool bold, bool wrap, TextAnchor anchor, Colour colour) {
	// Not deleted anywhere: the functions below hold references to it until the program ends. Each
	// calls Keep once, through its static, so there is one allocation per style.
	Style& style = *new Style(Gui::GetSkin().label);
	style.text.size = size;
	style.text.bold = bold;
	// A style that wraps also clips, so long text breaks into lines and is cut at its rectangle.
	style.text.wrap = style.clip = wrap;
	style.text.anchor = anchor;
	style.text.colour = colour;
	return style;
}

// clang-format off
const Style& Heading() { static const Style& s = Keep(22, false, false, TextAnchor::MiddleLeft, White); return s; }
const Style& Name() { static const Style& s = Keep(17, true, true, TextAnchor::UpperLeft, White); return s; }
const Style& Brand() { static const Style& s = Keep(14, false, false, TextAnchor::UpperLeft, {1, 0.68f, 0.25f}); return s; }
const Style& Price() { static const Style& s = Keep(16, false, false, TextAnchor::MiddleLeft, White); return s; }
const Style& PriceOnOrange() { static const Style& s = Keep(16, true, false, TextAnchor::MiddleLeft, {0.08f, 0.06f, 0.04f}); return s; }
const Style& Note() { static const Style& s = Keep(12, false, true, TextAnchor::MiddleCentre, {0.5f, 0.52f, 0.58f}); return s; }
const Style& Title() { static const Style& s = Keep(24, true, true, TextAnchor::UpperLeft, White); return s; }
const Style& RowLabel() { static const Style& s = Keep(16, false, false, TextAnchor::UpperLeft, Grey); return s; }
const Style& RowValue() { static const Style& s = Keep(16, true, false, TextAnchor::UpperRight, White); return s; }
// clang-format on

const Style& Clear() {
	static const Style& style = *new Style([] {
		Style button = UiKit::Btn(UiKit::Tone::Subtle);
		button.text.anchor = TextAnchor::MiddleCentre;
		// No padding, which leaves the whole of a small button to its text.
		button.padding = Vec4(0);
		return button;
	}());
	return style;
}

} // namespace Torvella::ShopStyles
