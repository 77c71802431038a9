// The hands of `DirectInteraction`: mouse, fingers and pad.

#include "engine/core/clock.h"
#include "engine/rays/collider.h"
#include "engine/ui/events.h"
#include "ui_input/adaptation/gamepad_focus.h"
#include "ui_input/input/input_adapter.h"
#include "ui_input/input/pad.h"
#include "workshop_scene/lift/screen/dismantling_overlay.h"

namespace Torvella {

using namespace Engine;

// Mouse and fingers

void DirectInteraction::ReadPointers() {
	static std::vector<PointerState> pointers; // kept for its memory
	PointerSource::Read(pointers);
	if (pointers.empty())
		Lift();
	else if (pointers.size() > 1)
		Pinch(pointers[0].pos, pointers[1].pos);
	else if (gesture.mode == Mode::None)
		Press(pointers[0].pos);
	else
		Drag(pointers[0].pos);
}

void DirectInteraction::Press(Vec2 at) {
	constexpr float Reach = 170; // around the screw, pixels of a screen 1080 high or lower
	gesture = {Mode::Orbit, at, at, 0, Clock::UnscaledTime(), at};
	if (overlay->listScreen.Contains(at) || UiEvents::Hit(at)) {
		gesture.mode = Mode::Blocked;
	} else if (!selFast.empty()) {
		const Vec3 screw = cam->WorldToScreen(view->Find(selFast)->Position());
		const float reach = Reach * std::max(1.f, cam->PixelSize().y / 1080);
		if (screw.z > 0 && glm::distance(at, Vec2(screw)) <= reach) gesture.mode = Mode::Rotate;
	}
}

void DirectInteraction::Drag(Vec2 at) {
	const Vec2 by = at - gesture.lastPos;
	if (gesture.mode == Mode::Orbit) orbit.Turn(by.x * 0.25f, -by.y * 0.2f);
	if (gesture.mode == Mode::Rotate) TurnAround(at);
	gesture.lastPos = at;
	gesture.reach = std::max(gesture.reach, glm::distance(at, gesture.downPos));
}

void DirectInteraction::Pinch(Vec2 first, Vec2 second) {
	const float apart = glm::distance(first, second);
	const Vec2 middle = (first + second) / 2.f;
	if (gesture.mode == Mode::Pinch) {
		orbit.SetDistance(orbit.distGoal * gesture.lastPinch / std::max(apart, 1.f));
		const Vec2 by = middle - gesture.lastMid;
		const Node& eye = cam->node();
		orbit.targetGoal -= (eye.RightAxis() * by.x + eye.UpAxis() * by.y) * orbit.dist * 0.0015f;
	}
	gesture.mode = Mode::Pinch;
	gesture.lastPinch = apart;
	gesture.lastMid = middle;
}

/// A short press that hardly moved was a tap.
void DirectInteraction::Lift() {
	constexpr float TapS = 0.35f;
	const bool still = glm::distance(gesture.lastPos, gesture.downPos) < TapPixels;
	if (gesture.mode == Mode::Orbit && still && Clock::UnscaledTime() - gesture.downTime < TapS)
		pendingTap = gesture.downPos;
	gesture.mode = Mode::None;
}

/// The finger circles the screw on the screen; each degree counts as one of the tool.
void DirectInteraction::TurnAround(Vec2 at) {
	constexpr float Nearest = 15; // pixels; closer in, an angle means nothing
	const Node* screw = view->Find(selFast);
	const Vec2 before = std::exchange(gesture.rotPrev, at);
	if (!screw) return;
	const Vec2 centre = cam->WorldToScreen(screw->Position());
	const Vec2 from = before - centre, to = at - centre;
	if (glm::length(from) < Nearest || glm::length(to) < Nearest) return;
	const float anticlockwise = std::atan2(from.x * to.y - to.x * from.y, glm::dot(from, to)) * RadToDeg;
	const bool seenFromItsHead = glm::dot(cam->node().ForwardAxis(), view->AxisWorld(selFast)) < 0;
	Turn(seenFromItsHead ? anticlockwise : -anticlockwise);
}

void DirectInteraction::Turn(float degrees) {
	tool.angle += degrees;
	ApplyRotation(degrees);
}

/// Is that part, or one that carries it, in the hands of another station?
bool DirectInteraction::HeldElsewhere(const Node& hit) const {
	for (const Node* at = &hit; at; at = at->Parent())
		if (view->heldElsewhere.contains(at->name)) return true;
	return false;
}

void DirectInteraction::Tap(Vec2 at) {
	constexpr float Reach = 20; // m
	for (const Collider::RayHit& hit : Rays::CastAll(cam->ScreenToRay(at), Reach)) {
		const Node& node = hit.collider->node();
		const DetailedVehicleView::Owner owner = view->Resolve(node);
		if (owner.name.empty() || HeldElsewhere(node)) continue;
		const std::string& part = owner.isFastener ? view->logic.Fastener(owner.name)->def.holds : owner.name;
		if (selPart.empty()) return SelectPart(part);
		if (part != selPart) continue; // another part is chosen only after `Back`
		if (owner.isFastener) SelectFastener(owner.name);
		return;
	}
}

// Pad

void DirectInteraction::ReadPad() {
	if (!Pad::Connected() || AllodolaSim::SmartGamepadFocusManager::DialogActive()) return cross.Press(false);
	const float seconds = Clock::UnscaledFrameTime();
	cross.Move(cam->PixelSize());
	const Vec2 look = Pad::RightStick();
	orbit.Turn(look.x * 110 * seconds, -look.y * 70 * seconds);
	orbit.SetDistance(orbit.distGoal * std::exp(seconds * (Pad::LT() - Pad::RT()) * 1.3f));

	const bool presses = Pad::Pressed("A"), onButton = presses && overlay->HasButton(*cross.at);
	cross.Press(onButton || (cross.Pressing() && Pad::Held("A")));
	if (presses && !onButton && !overlay->PressMark(*cross.at)) pendingTap = cross.at;
	if (!selFast.empty()) TurnWithPad(seconds);
	if (Pad::Pressed("Start")) ContextAction();
	if (Pad::Pressed("B")) selPart.empty() ? Finish() : Back();
}

bool DirectInteraction::PadHasShapes() {
	using namespace AllodolaSim;
	return CrossPlatformInputAndUIAdapter::I().Family == PadFamily::PlayStation;
}

/// X loosens, Y tightens. Once the screw is seated, Y turns slowly and stops at the right torque until it is pressed
/// again.
void DirectInteraction::TurnWithPad(float seconds) {
	constexpr float Fast = 200, Slow = 20; // degrees/s
	const bool tighten = Pad::Held("Y");
	if (!tighten) padSpent = false;
	const int way = int(Pad::Held("X")) - int(tighten);
	if (way == 0 || padSpent) return;
	const FastenerRuntime* fastener = Selected();
	const bool seated = way < 0 && fastener->turnsOut <= 0, tightBefore = fastener->torquePct >= 100;
	Turn(float(way) * (seated ? Slow : Fast) * seconds);
	padSpent = seated && !tightBefore && fastener->torquePct >= 100;
}

} // namespace Torvella
