#pragma once

#include "ui_input/kits/allodola_ui.h"

/// Controls for thumbs on the race's screen. They only record what the fingers do; hidden ones are at rest.
namespace Torvella::AllodolaSim {

using Engine::PointerEvent;
using Engine::Vec2;

/// A steering stick that jumps under the finger.
class VirtualJoystick final : public Engine::Component, public Engine::PointerHandler {
public:
	static VirtualJoystick& Build(Node& parent, std::string_view name, Area area, std::string_view label);

	bool held = false;
	Vec2 value{0}; // length up to 1

	float radiusPx = 110; // canvas units
	Engine::Handle<Engine::UiTransform> stickBase, knob;

	VirtualJoystick();
	void OnStart() override;
	void OnDisable() override;
	void OnPress(const PointerEvent& event) override;
	void OnDrag(const PointerEvent& event) override;
	void OnRelease(const PointerEvent& event) override;

private:
	void Follow(Vec2 pixel);
	void LetGo();

	Vec2 restAnchor{0}; // of the base
	std::optional<int> pointer;
};

class HoldButton final : public Engine::Component, public Engine::PointerHandler {
public:
	HoldButton() : PointerHandler(Enter | Press) {}
	bool held = false;
	bool ConsumePress();                // once for each press, also when it is over already
	Engine::Handle<Engine::Image> tint; // brighter while held

	void OnFrame() override;
	void OnDisable() override;
	void OnPress(const PointerEvent& event) override;
	void OnRelease(const PointerEvent& event) override;
	void OnPointerExit(const PointerEvent& event) override;

private:
	bool pending = false;
};

/// The longer it is held, the more it gives.
class PressureHoldTouchButton final : public Engine::Component, public Engine::PointerHandler {
public:
	PressureHoldTouchButton() : PointerHandler(Press) {}
	static constexpr float Attack = 0.2f;       // at the press
	static constexpr float RampSeconds = 0.45f; // from there to 1

	bool held = false;
	float value = 0; // 0..1

	// What shows it; each may be missing.
	Engine::Handle<Engine::UiTransform> glow; // a disc under the finger
	Engine::Handle<Engine::Image> glowImage, ring;
	Engine::Handle<Engine::Text> percent;
	Colour color{1, 1, 1};

	void OnFrame() override;
	void OnDisable() override;
	void OnPress(const PointerEvent& event) override;
	void OnRelease(const PointerEvent& event) override;

private:
	void LetGo();
	void Show();

	std::optional<int> pointer;
};

} // namespace Torvella::AllodolaSim
