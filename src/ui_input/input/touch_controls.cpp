/*
 * Turns finger events into plain state that a reader polls: whether a control is held, how far the
 * stick leans, how hard a button gives and whether a tap is still to be taken. Pointer callbacks
 * write it; the frame callbacks ramp the pressure and repaint. Disabling a control brings it back
 * to rest.
 */
#include "ui_input/input/touch_controls.h"

#include "engine/core/clock.h"
#include "ui_input/kits/prompt_glyphs.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

static UiTransform& RectOf(const Component& control) { return *control.node().Get<UiTransform>(); }
/// From the middle of the control, canvas units.
static Vec2 FromMiddle(const Component& control, Vec2 pixel) {
	const UiTransform& rect = RectOf(control);
	return rect.PixelToLocal(pixel) - rect.Local().Centre();
}

// The steering stick

VirtualJoystick::VirtualJoystick() : PointerHandler(Press | Drag) { dragsAtOnce = true; }

VirtualJoystick& VirtualJoystick::Build(Node& parent, std::string_view name, Area area, std::string_view label) {
	const auto disc = [](std::string_view discName, Node& on, float size, float alpha) -> Image& {
		Image& image = Image::Create(discName, &on, Colour(1, 1, 1, alpha), PromptGlyphs::Circle());
		image.catchesPointer = false;
		image.Transform().SetSizeDelta(Vec2(size));
		return image;
	};
	Node& field = AllodolaUI::Panel(parent, name, area, {1, 1, 1, 0.02f}).node();
	Image& base = disc("Base", field, 240, 0.16f);
	Image& knob = disc("Pomello", base.node(), 110, 0.45f);
	AllodolaUI::Label(field, "Testo", label, 18, {0, 0.86f, 1, 1}, TextAnchor::MiddleCentre, FontStyle::Bold)
		.SetColour({1, 1, 1, 0.6f});
	auto& stick = field.Add<VirtualJoystick>();
	stick.stickBase = base.Transform();
	stick.knob = knob.Transform();
	stick.radiusPx = 105;
	return stick;
}

void VirtualJoystick::OnStart() {
	if (stickBase) restAnchor = stickBase->Position();
}

void VirtualJoystick::OnPress(const PointerEvent& event) {
	if (held) return; // a second finger
	held = true;
	pointer = event.id;
	// The base moves before Follow measures from it, so a press starts at zero wherever the finger
	// lands, and only the drag after it steers.
	if (stickBase) stickBase->SetPosition(FromMiddle(*this, event.position));
	Follow(event.position);
}
void VirtualJoystick::OnDrag(const PointerEvent& event) {
	if (pointer == event.id) Follow(event.position);
}
void VirtualJoystick::OnRelease(const PointerEvent& event) {
	if (pointer == event.id) LetGo();
}
void VirtualJoystick::OnDisable() { LetGo(); }

void VirtualJoystick::Follow(Vec2 pixel) {
	if (!stickBase) return;
	Vec2 way = stickBase->PixelToLocal(pixel);
	const float length = glm::length(way);
	// Beyond the rim only the direction counts. With a radius of 105, a finger 42 units to the
	// right gives 0.4, and one 210 units away is pulled back to 105 and gives 1.
	if (length > radiusPx) way *= radiusPx / length;
	value = way / radiusPx;
	if (knob) knob->SetPosition(way);
}

void VirtualJoystick::LetGo() {
	const bool wasHeld = std::exchange(held, false);
	pointer.reset();
	value = Vec2(0);
	if (knob) knob->SetPosition(Vec2(0));
	// Only a stick that was held has moved its base. A disable before OnStart would otherwise send
	// it to a restAnchor that is still zero.
	if (stickBase && wasHeld) stickBase->SetPosition(restAnchor);
}

// Buttons

bool HoldButton::ConsumePress() { return std::exchange(pending, false); }

void HoldButton::OnFrame() {
	constexpr float Held = 0.42f, Resting = 0.16f, PerSecond = 3; // opacity
	if (!tint) return;
	const Colour colour = tint->GetColour();
	const float alpha = MoveTowards(colour.a, held ? Held : Resting, PerSecond * Clock::UnscaledFrameTime());
	tint->SetColour(colour.WithAlpha(alpha));
}
void HoldButton::OnDisable() { held = pending = false; }
void HoldButton::OnPress(const PointerEvent&) { held = pending = true; }
void HoldButton::OnRelease(const PointerEvent&) { held = false; }
void HoldButton::OnPointerExit(const PointerEvent&) { held = false; }

void PressureHoldTouchButton::OnPress(const PointerEvent& event) {
	held = true;
	value = Attack;
	// The latest finger takes the button over and the ramp starts anew; the release of an earlier
	// one no longer matches and is ignored.
	pointer = event.id;
	if (glow) glow->SetPosition(FromMiddle(*this, event.position));
}
void PressureHoldTouchButton::OnRelease(const PointerEvent& event) {
	if (!pointer || pointer == event.id) LetGo();
}
void PressureHoldTouchButton::OnDisable() {
	LetGo();
	// OnFrame does not run while disabled, so the resting look is painted here.
	Show();
}
void PressureHoldTouchButton::LetGo() {
	held = false;
	value = 0;
	pointer.reset();
}

void PressureHoldTouchButton::OnFrame() {
	// From 0.2 the rest takes 0.45 s, about 1.78 per second: after 0.225 s the value is 0.6.
	// Unscaled time keeps the ramp the same when the game runs slower.
	if (held) value = MoveTowards(value, 1, (1 - Attack) / RampSeconds * Clock::UnscaledFrameTime());
	Show();
}

void PressureHoldTouchButton::Show() {
	if (glow) {
		glow->node().SetActive(held && value > 0);
		const Vec2 size = RectOf(*this).Size();
		glow->SetSizeDelta(Vec2((0.7f + 0.6f * value) * std::min(size.x, size.y)));
	}
	if (glowImage) glowImage->SetColour(color.WithAlpha(0.22f + 0.28f * value));
	if (ring) ring->SetColour(held ? color.WithAlpha(0.38f) : Colour(1, 1, 1, 0.16f));
	if (percent) percent->SetText(held ? std::to_string(RoundToInt(value * 100)) + "%" : "");
}

} // namespace Torvella::AllodolaSim
