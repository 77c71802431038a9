#include "classic/shell/widgets.h"

#include "ui_input/input/pad_nav.h"

namespace Torvella {

using namespace Engine;

void TintedLabel(const std::string& text, Colour colour, const Gui::Style& style) {
	const Tint tint(colour);
	Gui::Label(text, style);
}

PadList::PadList(int id, Rect at, Vec2& scroll)
	: area(Gui::Area(at)), list(TouchScroll::Begin(id, scroll)), scroll(scroll), height(at.height) {
	PadNav::InScroll = true;
	if (Gui::Repainting()) PadNav::FocusRectValid = false; // a button of this list makes it true again
}

PadList::~PadList() {
	PadNav::InScroll = false;
	list.End();
	if (Gui::Repainting()) PadNav::KeepVisible(scroll, height);
}

} // namespace Torvella
