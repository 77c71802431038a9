/*
 * Holds the button styles with centred text and the opening and closing of a scrolled list that
 * keeps the pad's focus in view.
 */
#include "classic/shell/widgets.h"

#include "ui_input/input/pad_nav.h"

namespace Torvella {

using namespace Engine;

void TintedLabel(const std::string& text, Colour colour, const Gui::Style& style) {
	const Tint tint(colour);
	Gui::Label(text, style);
}

const Gui::Style& Centred(UiKit::Tone tone) {
	// One style for each of five tones, found by the tone's number; a further tone needs a longer
	// array.
	static const auto& styles = *new std::array<Gui::Style, 5>([] {
		std::array<Gui::Style, 5> made;
		for (size_t i = 0; i < made.size(); ++i) {
			made[i] = UiKit::Btn(UiKit::Tone(i));
			made[i].text.anchor = TextAnchor::MiddleCentre;
			made[i].text.bestFitMax = 18;
			made[i].padding = {12, 4, 12, 4};
			made[i].margin = {2, 3, 2, 3};
		}
		return made;
	}());
	return styles[size_t(tone)];
}

PadList::PadList(int id, Rect at, Vec2& scroll)
	: area(Gui::Area(at)), list(TouchScroll::Begin(id, scroll)), scroll(scroll), height(at.height) {
	PadNav::InScroll = true;
	if (Gui::Repainting()) PadNav::FocusRectValid = false; // a button of this list makes it true again
}

PadList::~PadList() {
	PadNav::InScroll = false;
	// The list is closed here, and the area only after this body, when the members are destroyed.
	list.End();
	if (Gui::Repainting()) PadNav::KeepVisible(scroll, height);
}

} // namespace Torvella
