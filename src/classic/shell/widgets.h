#pragma once

#include "classic/shell/game_app.h"
#include "ui_input/kits/touch_scroll.h"

namespace Torvella {

/// Tints all that is drawn while it stands.
struct Tint {
	explicit Tint(Engine::Colour colour) { Engine::Gui::SetTint(colour); }
	~Tint() { Engine::Gui::SetTint({1, 1, 1}); }
	Tint(const Tint&) = delete;
};
void TintedLabel(const std::string& text, Engine::Colour colour, const Engine::Gui::Style& style = GameApp::sSmall());

/// The kit's buttons with their text in the middle, for rows and for places of a given size.
const Engine::Gui::Style& Centred(UiKit::Tone tone);

/// Buttons drawn while it stands are greyed and do nothing, unless `on`.
struct EnabledIf {
	explicit EnabledIf(bool on) { Engine::Gui::SetEnabled(on); }
	~EnabledIf() { Engine::Gui::SetEnabled(true); }
	EnabledIf(const EnabledIf&) = delete;
};

/// A scrolled list, open as long as it stands, that also follows the pad's focus. `id` as for `TouchScroll`.
class PadList {
public:
	PadList(int id, Engine::Rect at, Engine::Vec2& scroll);
	~PadList();
	PadList(const PadList&) = delete;

private:
	Engine::Gui::Scope area;
	TouchScroll list;
	Engine::Vec2& scroll;
	float height;
};

} // namespace Torvella
