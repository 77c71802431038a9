#pragma once

#include <map>

#include "engine/core/node.h"
#include "engine/ui/events.h"

namespace Torvella::AllodolaSim {

/// The player's hands on the showroom. It belongs on a panel over the whole screen, behind all controls: one finger or
/// the mouse turns and tilts, two fingers or the wheel come closer, a short tap chooses a parked scooter.
class ShowroomDragArea final : public Engine::Component, public Engine::PointerHandler {
public:
	ShowroomDragArea() : PointerHandler(Press | Drag | Scroll) {}

	void OnPress(const Engine::PointerEvent& event) override;
	void OnDrag(const Engine::PointerEvent& event) override;
	void OnRelease(const Engine::PointerEvent& event) override;
	void OnScroll(const Engine::PointerEvent& event) override;

private:
	float PinchDistance() const; // between the first two, pixels

	std::map<int, Engine::Vec2> pointers; // those that are down, and where; pixels
	float pinch = 0;                      // as last seen, pixels
	Engine::Vec2 downAt{0};
	double downTime = 0; // s
};

} // namespace Torvella::AllodolaSim
