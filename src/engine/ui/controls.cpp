/*
 * Turns clicks, submits, drags and moves into clicks of a button and new values of a toggle or
 * slider. Handlers act only while the control is interactable, and values change through Set,
 * which stops if nothing changes, then stores the value, updates the visible parts and tells
 * listeners last. The parts are also shown anew every frame, so a mark, fill or handle assigned
 * later catches up.
 */
#include "engine/ui/controls.h"

namespace Torvella::Engine {

// Button

void Button::OnClick(const PointerEvent&) {
	if (Interactable()) clicked();
}
void Button::OnSubmit() {
	if (Interactable()) clicked();
}

// Toggle

void Toggle::Set(bool value, bool tell) {
	if (value == on) return;
	on = value;
	ShowMark();
	if (tell) changed(on);
}
void Toggle::ShowMark() {
	if (mark && mark->node().ActiveSelf() != on) mark->node().SetActive(on);
}
void Toggle::OnClick(const PointerEvent&) {
	if (Interactable()) Set(!on);
}
void Toggle::OnSubmit() {
	if (Interactable()) Set(!on);
}
void Toggle::OnStart() {
	Selectable::OnStart();
	ShowMark();
}
void Toggle::OnFrame() {
	Selectable::OnFrame();
	ShowMark();
}

// Slider

Slider::Slider() : Selectable(Press | Drag | Move) { dragsAtOnce = true; }

void Slider::SetRange(float from, float to, bool wholeNumbers) {
	minimum = from;
	maximum = std::max(from, to);
	whole = wholeNumbers;
	Set(value, false);
}

void Slider::Set(float newValue, bool tell) {
	// NaN would pass through the clamp and stay as the value.
	if (std::isnan(newValue)) return;
	newValue = std::clamp(newValue, minimum, maximum);
	if (whole) newValue = float(RoundToInt(newValue));
	if (newValue == value) return;
	value = newValue;
	ShowParts();
	if (tell) changed(value);
}

void Slider::ShowParts() {
	const float share = InverseLerp(minimum, maximum, value);
	if (fill) fill->SetAnchors({0, fill->AnchorMin().y}, {share, fill->AnchorMax().y});
	if (handle) handle->SetAnchors({share, handle->AnchorMin().y}, {share, handle->AnchorMax().y});
}
void Slider::OnStart() {
	Selectable::OnStart();
	ShowParts();
}
void Slider::OnFrame() {
	Selectable::OnFrame();
	ShowParts();
}

void Slider::Follow(const PointerEvent& event) {
	if (!Interactable() || event.button != PointerEvent::Button::Left) return;
	const UiTransform* part = handle ? handle.Get() : fill.Get();
	const Node& way = part && part->node().Parent() ? *part->node().Parent() : node();
	const UiTransform* rect = way.Get<UiTransform>();
	if (!rect || rect->Size().x <= 0) return;
	// With a range of 0 to 10, a left edge at -50 and a width of 200, a pointer at local x 0 gives
	// 0.25 and so 2.5.
	Set(Lerp(minimum, maximum, (rect->PixelToLocal(event.position).x - rect->Local().x) / rect->Size().x));
}
void Slider::OnPress(const PointerEvent& event) {
	Selectable::OnPress(event);
	Follow(event);
}
void Slider::OnDrag(const PointerEvent& event) { Follow(event); }

bool Slider::OnMove(MoveDirection direction) {
	const bool sideways = direction == MoveDirection::Left || direction == MoveDirection::Right;
	if (!sideways || !Interactable()) return false;
	const float step = whole ? 1 : (maximum - minimum) / 10;
	Set(value + (direction == MoveDirection::Left ? -step : step));
	// Used even at the end of the range, so the selection does not jump to a neighbour.
	return true;
}

} // namespace Torvella::Engine
