// What the screens of the classic garage draw alike.

#include "classic/shell/widgets.h"
#include "engine/core/format.h"
#include "ui_input/input/pad_nav.h"
#include "ui_input/kits/guide.h"

namespace Torvella {

using namespace Engine;

// Made on the first call from the skin's label and then kept, so later changes to the skin do not
// reach it. It is never deleted, which spares it from the order of destruction at exit.
const Gui::Style& GameApp::sTitle() {
	static const Gui::Style& style = *new Gui::Style([] {
		Gui::Style title = Gui::GetSkin().label;
		title.text.size = 26;
		title.text.bold = true;
		return title;
	}());
	return style;
}

const Gui::Style& GameApp::sSmall() {
	static const Gui::Style& style = *new Gui::Style([] {
		Gui::Style small = Gui::GetSkin().label;
		small.text.size = 16;
		small.text.wrap = true;
		return small;
	}());
	return style;
}

// Pointers count y upwards and the canvas counts it downwards, hence the subtraction. At scale
// 1.5, pixel (300, 150) becomes (200, 620).
Vec2 GameApp::FromPixel(Vec2 pixel) const { return {pixel.x / scale, vh - pixel.y / scale}; }

void GameApp::TopBar(std::string_view title) {
	Gui::Fill({0, 0, vw, 56}, {0, 0, 0, 0.6f});
	Gui::Label({14, 8, vw - 380, 40}, title, sTitle());
	Gui::Style money = Gui::GetSkin().label;
	money.text.anchor = TextAnchor::UpperRight;
	Gui::Label({vw - 360, 14, 340, 30}, "Fondi: " + Number(save->money, "N0") + " €", money);
}

bool GameApp::Back() {
	// GoBack runs only after a press, so a screen that refuses to let the player go gives false
	// here and is drawn on.
	return PadNav::Btn(Rect{14, 64, 110, 40}, "< Indietro", Centred(UiKit::Tone::Normal)) && GoBack();
}

bool GameApp::GBtn(std::string_view id, std::string_view title, std::string_view desc, UiKit::Tone tone) {
	std::string text(title);
	if (!desc.empty()) {
		text += "\n<size=15><color=";
		text += tone == UiKit::Tone::Primary ? "#3A220C" : "#C8CCD6"; // on orange only dark letters can be read
		text += ">";
		text += desc;
		text += "</color></size>";
	}
	const bool pressed = PadNav::Btn(text, UiKit::Btn(tone), {.height = desc.empty() ? 58.f : 72.f});
	Guide::Mark(id);
	if (pressed) Guide::Done(id);
	return pressed;
}

void GameApp::Header(std::string_view text) { Gui::Label(text, UiKit::Header()); }
void GameApp::Panel(Rect at) { Gui::Fill(at, {0, 0, 0, 0.62f}); }

// The four bars lie inside the rectangle and overlap at its corners, so a translucent colour is
// laid twice there.
void GameApp::Frame(Rect at, Colour colour, float thickness) {
	Gui::Fill({at.x, at.y, at.width, thickness}, colour);
	Gui::Fill({at.x, at.y + at.height - thickness, at.width, thickness}, colour);
	Gui::Fill({at.x, at.y, thickness, at.height}, colour);
	Gui::Fill({at.x + at.width - thickness, at.y, thickness, at.height}, colour);
}

void GameApp::Dot(float x, float y, Colour colour) { Gui::Fill({x - 3, y - 3, 6, 6}, colour); }

} // namespace Torvella
