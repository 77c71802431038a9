#pragma once

#include "ui_input/input/pad.h"
#include "workshop_scene/lift/direct_interaction.h"
#include "workshop_scene/lift/screen/lift_canvas.h"

namespace Torvella {

/// A station that works on the dismantled scooter in place of the player's free hands: while it is open, they rest and
/// the camera is the station's. It lives on the scooter's node.
class LiftStation : public Engine::Component {
public:
	bool IsOpen() const { return open; }

	void OnDestroy() override;

protected:
	/// `di` may be null: then there is no pad. Nothing else of the scooter's screen reacts until `GiveBack`.
	void TakeOver(DetailedVehicleView& view, Engine::Camera& camera, DirectInteraction* di, float nearPlane);
	void GiveBack();
	void GlideTo(Engine::Vec3 eye, Engine::Vec3 look, float haste); // a frame's part of the way; 1/s

	// Presses. A new one is none of the station's business while it lies on a button or another screen.
	void ReadPointers(); // the pad's cross too
	bool LedBack();      // by the pad's B, which is used up
	bool OverHud(Engine::Vec2 pixel) const;
	float Spread() const;        // pixels between the first two fingers
	static float Wheel();        // 120 a notch, positive away from the player; the pad's triggers turn it too
	static Engine::Vec2 Turns(); // pixels that the right mouse button drags, or the pad's right stick
	std::vector<PointerState> ptrs;

	// The screen.
	bool Btn(Engine::Rect at, std::string_view text);
	void BeginPass(); // of `OnGui`
	std::optional<LiftCanvas> canvas;
	void Reserve(Engine::Rect at);                              // for controls of its own
	void Ring(Engine::Vec3 place, Engine::Colour colour) const; // around what may lie hidden inside a part
	void Hint(std::string_view byMouse) const;                  // how hands work here; of the pad it knows itself
	static const Engine::Gui::Style& Lbl();
	static const Engine::Gui::Style& OneLine(); // shrinks to fit
	void Say(const std::string& text, float seconds);
	bool Speaks() const;
	std::string message;

	Engine::Handle<DetailedVehicleView> view;
	Engine::Handle<Engine::Camera> cam;
	Engine::Handle<DirectInteraction> di;

private:
	bool open = false;
	Engine::Vec3 savedCamPos{0};
	Engine::Quat savedCamRot{1, 0, 0, 0};
	float savedNear = 0;           // m
	std::vector<Engine::Rect> hud; // buttons, units of the canvas
	double msgUntil = 0;           // unscaled s
};

} // namespace Torvella
