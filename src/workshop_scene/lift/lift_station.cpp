/*
 * Lends a station the camera and gives it shared input and drawing helpers. `TakeOver` stores the
 * camera's pose and near plane and rests the player's hands; `GiveBack` undoes that. Between the
 * two, a station reads its pointers and glides the camera frame by frame. `BeginPass` must come
 * before anything that uses the canvas, and the buttons reserved during layout are what `OverHud`
 * tests presses against.
 */
#include "workshop_scene/lift/lift_station.h"

#include "engine/core/clock.h"
#include "engine/input/devices.h"
#include "engine/ui/events.h"
#include "ui_input/adaptation/gamepad_focus.h"
#include "ui_input/input/input_adapter.h"

namespace Torvella {

using namespace Engine;

// The camera

void LiftStation::TakeOver(DetailedVehicleView& newView, Camera& camera, DirectInteraction* hands, float nearPlane) {
	view = newView;
	cam = camera;
	di = hands;
	// A second call while open only swaps the view, camera and hands. Saving again would store the
	// station's own pose as the one to return to.
	if (std::exchange(open, true)) return;
	savedCamPos = camera.node().Position();
	savedCamRot = camera.node().Rotation();
	savedNear = std::exchange(camera.nearPlane, nearPlane);
	if (di) di->SetEnabled(false);
}

void LiftStation::GiveBack() {
	// Does nothing unless open, so a repeated call can't throw the camera back to an old pose.
	if (!std::exchange(open, false)) return;
	if (cam) {
		cam->nearPlane = savedNear;
		cam->node().SetPose(savedCamPos, savedCamRot);
	}
	if (di) di->SetEnabled(true);
}

void LiftStation::OnDestroy() {
	// A camera that outlives the station gets its near plane back; its pose is left alone.
	if (open && cam) cam->nearPlane = savedNear;
}

void LiftStation::GlideTo(Vec3 eye, Vec3 look, float haste) {
	// Unscaled time keeps the glide going when game time is slowed or stopped. A haste of 6 covers
	// about 10% of the remaining way in a frame of 1/60 s.
	const float step = Clamp01(1 - std::exp(-haste * Clock::UnscaledFrameTime()));
	Node& node = cam->node();
	node.SetPose(Lerp(node.Position(), eye, step), Slerp(node.Rotation(), LookRotation(look - eye), step));
}

// Presses

static bool PadWorks() { return Pad::Connected() && !AllodolaSim::SmartGamepadFocusManager::DialogActive(); }

void LiftStation::ReadPointers() {
	// The cross moves before it presses, so the finger is fed at its new place.
	if (di && PadWorks()) di->cross.Move(cam->PixelSize());
	// Called even when the pad doesn't work: the false it then gets lifts a finger that was still
	// down.
	if (di) di->cross.Press(PadWorks() && Pad::Held("A"));
	PointerSource::Read(ptrs);
}

bool LiftStation::LedBack() {
	if (!PadWorks() || !Pad::Pressed("B")) return false;
	Input::Gamepad()->Find("buttonEast")->Ignore(); // the lift would hear it in the same frame
	return true;
}

bool LiftStation::OverHud(Vec2 pixel) const {
	// The reserved buttons are in canvas units, so the pixel is converted for them; `UiEvents`
	// takes it as it is.
	const Vec2 at = canvas ? canvas->FromPixels(pixel) : Vec2(0);
	return std::ranges::any_of(hud, [&](const Rect& button) { return button.Contains(at); }) || UiEvents::Hit(pixel);
}

// Needs at least two pointers in `ptrs`; the caller has to check.
float LiftStation::Spread() const { return glm::distance(ptrs[0].pos, ptrs[1].pos); }
float LiftStation::Wheel() {
	constexpr float PadSpeed = 2000; // 1/s
	const float pull = PadWorks() ? Pad::RT() - Pad::LT() : 0;
	// A fully pulled trigger adds about 33 in a frame of 1/60 s, a bit over a quarter of a notch.
	return 120 * Input::MouseScroll().y + PadSpeed * pull * Clock::UnscaledFrameTime();
}
Vec2 LiftStation::Turns() {
	constexpr float PadSpeed = 300; // pixels/s
	// While the right mouse button is held the mouse wins, and the stick is not added.
	if (Input::Mouse().Find("rightButton")->Held()) return Input::MouseDelta();
	return PadWorks() ? Pad::RightStick() * PadSpeed * Clock::UnscaledFrameTime() : Vec2(0);
}

// The screen

void LiftStation::BeginPass() {
	canvas.emplace();
	// Buttons are collected in the layout event alone, so other events of the same frame neither
	// empty the list nor add a button twice.
	if (Gui::Current().type == Gui::EventType::Layout) hud.clear();
}

void LiftStation::Reserve(Rect at) {
	if (Gui::Current().type == Gui::EventType::Layout) hud.push_back(at);
}

bool LiftStation::Btn(Rect at, std::string_view text) {
	Reserve(at);
	return Gui::Button(at, text, LiftCanvas::Big());
}

void LiftStation::Ring(Vec3 place, Colour colour) const {
	const std::optional<Vec2> at = canvas->Place(*cam, place);
	if (!at) return;
	Gui::Style style = Lbl();
	style.text.size = 40;
	style.text.anchor = TextAnchor::MiddleCentre;
	style.text.colour = colour;
	LiftCanvas::Shadowed({at->x - 30, at->y - 30, 60, 60}, "○", style);
}

void LiftStation::Hint(std::string_view byMouse) const {
	using namespace AllodolaSim;
	const float middle = canvas->width / 2;
	const std::string_view byPad =
		DirectInteraction::PadHasShapes()
			? "✕ tieni: prendi e trascina  -  levetta destra: ruota  -  L2/R2: zoom  -  ○ indietro"
			: "A tieni: prendi e trascina  -  levetta destra: ruota  -  LT/RT: zoom  -  B indietro";
	// The scheme in use decides, not whether a pad is connected. An empty `byMouse` therefore
	// hides the hint for the mouse only.
	const bool padInHand = CrossPlatformInputAndUIAdapter::I().Scheme == InputScheme::Gamepad;
	const std::string_view text = padInHand ? byPad : byMouse;
	if (text.empty()) return;
	LiftCanvas::Shade({middle - 400, 35, 800, 34}, 0.55f); // below the menu's handle
	Gui::Label({middle - 390, 37, 780, 30}, text, OneLine());
}

const Gui::Style& LiftStation::Lbl() {
	// Built on first use and deliberately not deleted, so no destructor runs at exit while
	// something may still draw with it.
	static const Gui::Style& style = *new Gui::Style([] {
		Gui::Style label = LiftCanvas::Text();
		label.text.size = 20;
		return label;
	}());
	return style;
}

const Gui::Style& LiftStation::OneLine() {
	static const Gui::Style& style = *new Gui::Style([] {
		Gui::Style line = Lbl();
		line.text.bestFitMin = 12, line.text.bestFitMax = 20;
		return line;
	}());
	return style;
}

void LiftStation::Say(const std::string& text, float seconds) {
	message = text;
	msgUntil = Clock::UnscaledTime() + seconds;
}

bool LiftStation::Speaks() const { return Clock::UnscaledTime() < msgUntil; }

} // namespace Torvella
