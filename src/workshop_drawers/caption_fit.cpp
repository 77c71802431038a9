/*
 * Makes room for captions by changing text styles or by dividing a strip among buttons. Each
 * function expects a Text below the widget or button it is given.
 */
#include "workshop_drawers/caption_fit.h"

namespace Torvella::AllodolaSim::CaptionFit {

using namespace Engine;

void Fit(Node& widget, int min, int max) {
	Text& text = *widget.GetBelow<Text>();
	TextStyle style = text.Style();
	// The other settings of the style are kept, as a copy of it is changed and set again.
	style.bestFitMin = min;
	style.bestFitMax = max;
	text.SetStyle(style);
}

void Tighten(Node& panel) {
	for (const Button* button : panel.AllBelow<Button>()) {
		Text& caption = *button->node().GetBelow<Text>();
		TextStyle style = caption.Style();
		style.lineSpacing = 0.88f;
		caption.SetStyle(style);
	}
}

void Spread(std::span<Button* const> buttons, Area strip, float gap) {
	constexpr float Sides = 1.5f; // room beside a caption, times its letters' size
	const auto need = [](const Button* button) {
		const Text& caption = *button->node().GetBelow<Text>();
		return caption.PreferredWidth() + Sides * caption.Style().size;
	};
	float all = 0, x = strip.x0;
	for (const Button* button : buttons) all += need(button);
	const float room = strip.x1 - strip.x0 - gap * float(buttons.size() - 1);
	for (const Button* button : buttons) {
		// Only the ratio of the needs counts: with needs of 2 and 6 and a room of 0.9, the widths
		// are 0.225 and 0.675.
		const float width = room * need(button) / all;
		AllodolaUI::Place(*button->node().Get<UiTransform>(), {x, strip.y0, x + width, strip.y1});
		x += width + gap;
	}
}

} // namespace Torvella::AllodolaSim::CaptionFit
