/*
 * Turns presses, drags and the wheel into turning, tilting and zooming the showroom, and a short
 * press into a tap on a parked scooter. The pointers that are down are kept by id, and their
 * number decides: one turns, two or more zoom. Whether it was a tap is settled when the last one
 * goes up.
 */
#include "hub/showroom/drag_area.h"

#include "engine/core/clock.h"
#include "engine/render/graphics.h"
#include "hub/showroom/parked_vehicles.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

// For a screen 1080 pixels high.
static constexpr float YawPerPixel = 0.3f, TiltPerPixel = -0.06f; // degrees
static constexpr float TapPixels = 14;
static constexpr double TapS = 0.45;

static float ScreenHeight() { return std::max(1.f, Graphics::ScreenSize().y); }

void ShowroomDragArea::OnPress(const PointerEvent& event) {
	pointers[event.id] = event.position;
	if (pointers.size() == 1) {
		downAt = event.position;
		downTime = Clock::UnscaledTime();
	}
	if (HubShowroom* showroom = HubShowroom::Instance()) showroom->SetDragging(true);
	// Measured afresh, so that the first drag with two fingers does not jump.
	if (pointers.size() == 2) pinch = PinchDistance();
}

void ShowroomDragArea::OnDrag(const PointerEvent& event) {
	HubShowroom* showroom = HubShowroom::Instance();
	if (!showroom) return;
	pointers[event.id] = event.position;
	if (pointers.size() < 2) {
		// Makes the same share of the screen turn equally far: at 2160 pixels high, 100 pixels
		// count as 50, which is 15 degrees.
		const float scale = 1080 / ScreenHeight();
		showroom->Rotate(YawPerPixel * scale * event.delta.x);
		showroom->Tilt(TiltPerPixel * scale * event.delta.y);
		return;
	}
	const float distance = PinchDistance();
	// Fingers going from 200 to 250 pixels apart give 0.8.
	if (pinch > 1 && distance > 1) showroom->Zoom(pinch / distance);
	pinch = distance;
}

void ShowroomDragArea::OnRelease(const PointerEvent& event) {
	pointers.erase(event.id);
	if (pointers.size() == 2) pinch = PinchDistance();
	if (!pointers.empty()) return;
	if (HubShowroom* showroom = HubShowroom::Instance()) showroom->SetDragging(false);
	// The tolerance grows on higher screens, to 28 pixels at 2160, but does not fall below 14.
	const bool tap = Clock::UnscaledTime() - downTime < TapS &&
					 glm::distance(downAt, event.position) < TapPixels * std::max(1.f, ScreenHeight() / 1080);
	if (RealMultiVehicleShowroom* parked = RealMultiVehicleShowroom::Instance(); parked && tap)
		parked->Tap(event.position);
}

void ShowroomDragArea::OnScroll(const PointerEvent& event) {
	const float step = event.scroll.y;
	if (HubShowroom* showroom = HubShowroom::Instance())
		showroom->Zoom(std::exp(-step * (std::abs(step) > 20 ? 0.0012f : 0.12f))); // pixels or notches
}

// Needs at least two pointers; the callers check.
float ShowroomDragArea::PinchDistance() const {
	return glm::distance(pointers.begin()->second, std::next(pointers.begin())->second);
}

} // namespace Torvella::AllodolaSim
