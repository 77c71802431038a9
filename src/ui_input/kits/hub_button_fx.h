#pragma once

#include "ui_input/kits/allodola_ui.h"

namespace Torvella::AllodolaSim {

/// Repaints a hub button's parts at once when pointer, pad focus or press come and go, or when it is switched off.
/// Parts may be missing; without a background it does nothing.
class HubButtonFx final : public Engine::Component, public Engine::PointerHandler {
public:
	HubButtonFx() : PointerHandler(Enter | Press | Select) {}

	struct Parts {
		Engine::Handle<Engine::Image> background, line, accent, icon;
		Engine::Handle<Engine::Text> text, chevron;
	};
	void Init(const Parts& parts, bool primary);
	void Refresh();

	void OnEnable() override;
	void OnFrame() override;
	void OnPointerEnter(const Engine::PointerEvent&) override;
	void OnPointerExit(const Engine::PointerEvent&) override;
	void OnPress(const Engine::PointerEvent&) override;
	void OnRelease(const Engine::PointerEvent&) override;
	void OnSelect() override;
	void OnDeselect() override;

private:
	void PaintNormal(bool interactable);
	void PaintPrimary(bool interactable);

	Parts parts;
	Engine::Handle<Engine::Button> button;
	bool primary = false;
	bool hover = false, selected = false, pressed = false;
	bool lastInteractable = true;
};

} // namespace Torvella::AllodolaSim
