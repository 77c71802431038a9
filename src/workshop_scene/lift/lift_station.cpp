#include "workshop_scene/lift/lift_station.h"

#include "engine/core/clock.h"
#include "engine/input/devices.h"
#include "engine/ui/events.h"

namespace Torvella {

using namespace Engine;

// The camera

void LiftStation::TakeOver(DetailedVehicleView& newView, Camera& camera, DirectInteraction* hands, float nearPlane) {
	view = newView;
	cam = camera;
	di = hands;
	if (std::exchange(open, true)) return;
	savedCamPos = camera.node().Position();
	savedCamRot = camera.node().Rotation();
	savedNear = std::exchange(camera.nearPlane, nearPlane);
	if (di) di->SetEnabled(false);
}

void LiftStation::GiveBack() {
	if (!std::exchange(open, false)) return;
	if (cam) {
		cam->nearPlane = savedNear;
		cam->node().SetPose(savedCamPos, savedCamRot);
	}
	if (di) di->SetEnabled(true);
}

void LiftStation::OnDestroy() {
	if (open && cam) cam->nearPlane = savedNear;
}

void LiftStation::GlideTo(Vec3 eye, Vec3 look, float haste) {
	const float step = Clamp01(1 - std::exp(-haste * Clock::UnscaledFrameTime()));
	Node& node = cam->node();
	node.SetPose(Lerp(node.Position(), eye, step), Slerp(node.Rotation(), LookRotation(look - eye), step));
}

// Presses

void LiftStation::ReadPointers() { PointerSource::Read(ptrs); }

bool LiftStation::OverHud(Vec2 pixel) const {
	const Vec2 at = canvas ? canvas->FromPixels(pixel) : Vec2(0);
	return std::ranges::any_of(hud, [&](const Rect& button) { return button.Contains(at); }) || UiEvents::Hit(pixel);
}

float LiftStation::Spread() const { return glm::distance(ptrs[0].pos, ptrs[1].pos); }
float LiftStation::Wheel() { return 120 * Input::MouseScroll().y; }

// The screen

void LiftStation::BeginPass() {
	canvas.emplace();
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

const Gui::Style& LiftStation::Lbl() {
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
