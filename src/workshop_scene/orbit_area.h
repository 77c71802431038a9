#pragma once

#include <set>

#include "engine/ui/events.h"
#include "workshop_scene/camera_rig.h"

namespace Torvella::AllodolaSim {

/// The part of the screen behind all widgets. The engine bench gets each press first; what it leaves turns the camera,
/// and two fingers zoom.
class OrbitTouchArea final : public Engine::Component, public Engine::PointerHandler {
public:
	OrbitTouchArea() : PointerHandler(Press | Click | Drag) {}

	void OnPress(const Engine::PointerEvent& event) override;
	void OnRelease(const Engine::PointerEvent& event) override;
	void OnDrag(const Engine::PointerEvent& event) override;
	void OnClick(const Engine::PointerEvent& event) override;
	void OnDisable() override;

private:
	float Pinch() const; // pixels between the first two pointers; 0 with fewer

	Engine::Handle<WorkshopCameraRig> rig;
	std::map<int, Engine::Vec2> pts; // that turn the camera: where each was last, pixels
	std::set<int> captured;          // that the bench has taken…
	std::set<int> spent;             // …and let go: the click that follows is not for others
	float lastPinch = 0;             // pixels
};

} // namespace Torvella::AllodolaSim
