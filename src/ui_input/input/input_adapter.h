#pragma once

#include "engine/core/component.h"
#include "engine/core/event.h"
#include "engine/input/actions.h"

namespace Torvella::AllodolaSim {

using Engine::Vec2;
class HoldButton;
class PressureHoldTouchButton;
class VirtualJoystick;

enum class InputScheme { KeyboardMouse, Gamepad, Touch };
enum class PadFamily { Xbox, PlayStation };
enum class RightStickMode {
	RearBrake,      // pulled down it is an analogue clutch lever
	SequentialShift // flicks change gear
};

/// What the rider asks for in one frame.
struct RideInput {
	float steer = 0;                                   // -1..1, negative = left
	float throttle = 0, frontBrake = 0, rearBrake = 0; // 0..1
	float clutchAnalog = 0;                            // 0..1, 1 = lever pulled; counts while `clutchAnalogActive`
	bool clutchHeld = false;
	bool clutchAnalogActive = false;
	bool gearUp = false, gearDown = false;
	bool wheelie = false; // pulls on the bars
	bool kick = false;
	bool clutchMode = false; // asks for the next clutch mode
	bool camera = false;
	bool plug = false;
	bool tuck = false;
};

/// What the hands at the workshop bench do in one frame. Mouse and touch are read by the bench itself.
struct BenchInput {
	Vec2 cursor{0}, rotate{0}; // -1..1 times the stick sensitivity
	float zoom = 0;            // -1..1, positive = closer
	bool actionHeld = false, actionPressed = false, actionReleased = false;
	bool back = false, toolPrev = false, toolNext = false, stepPrev = false, stepNext = false;
	bool guide = false, races = false, modeToggle = false;
};

/// Turns keyboard, mouse, pad and touch into the game's own inputs, and knows which of them the player has in hand, so
/// that every screen can show the right prompts.
///
///     auto& input = CrossPlatformInputAndUIAdapter::I();
///     if (input.Scheme == InputScheme::Gamepad) …
///     const RideInput ride = input.Ride(speedMs, dt); // once a frame
///
/// Actions go by their names ("Gas", "Smonta / Posa"), which are unique and shown to the player.
class CrossPlatformInputAndUIAdapter final : public Engine::Component {
public:
	/// Made when first asked for; stays over scene changes.
	static CrossPlatformInputAndUIAdapter& I();

	// What the player has in hand.
	InputScheme Scheme = InputScheme::KeyboardMouse;
	PadFamily Family = PadFamily::Xbox; // of the pad used last
	Engine::Event<> OnSchemeChanged;    // `Scheme` is the new one by then
	static bool PadConnected();
	static PadFamily FamilyOf(const Engine::Input::Device& pad);
	static bool PadActive(const Engine::Input::Device& pad); // used in this frame

	// Reading. `Ride` moves the steering filter and the latches on: call it exactly once a frame.
	RideInput Ride(float speedMs, float dt);
	BenchInput Bench();
	static float SteerFilterTau(float speedMs); // s
	static float ShapeSteer(float raw, float sensitivity);

	/// The race's touch controls, set by its dashboard. One that is gone counts as absent.
	Engine::Handle<VirtualJoystick> touchStick;
	Engine::Handle<PressureHoldTouchButton> touchThrottle, touchBrake, touchClutchLever, touchRearBrake;
	Engine::Handle<HoldButton> touchClutch, touchGearUp, touchGearDown, touchWheelie, touchKick, touchTuck;

	// Bindings.
	Engine::Input::Action* Find(std::string_view action) const; // null = there is none
	/// Of the one binding that is shown and can be changed for the pad or the keyboard; -1 = there is none.
	static int BindingIndex(const Engine::Input::Action& action, bool pad);
	std::string ControlOf(std::string_view action, bool pad) const; // "rightTrigger", "dpad/down"; may be empty
	std::string BindingText(std::string_view action) const;         // for the scheme in hand: "Left Shift"
	std::vector<std::string> RebindableActions() const;
	/// Waits for the control that the player wants. `done` gets its text, or nothing when there is nothing to change or
	/// it was cancelled: by Escape, by the next call, or by `CancelRebind`, which a page calls when it is left.
	using Rebound = std::function<void(std::optional<std::string> text)>;
	void Rebind(std::string_view action, Rebound done);
	static void CancelRebind();
	void ResetBindings();

	// The player's settings. Setting one stores it at once.
	static float StickSensitivity(); // 0.3..2
	static void SetStickSensitivity(float value);
	static float HapticsIntensity(); // 0..1, 0 = off
	static void SetHapticsIntensity(float value);
	static RightStickMode RightStick();
	static void SetRightStick(RightStickMode mode);

	/// A pulse in the hands: the pad's motors or the phone. Strengths 0..1.
	void Rumble(float low, float high, float seconds);
	static void PhoneVibrate(int milliseconds, float strength);

	void OnCreate() override;
	void OnDisable() override;
	void OnDestroy() override;

private:
	static inline Engine::Handle<CrossPlatformInputAndUIAdapter> inst;

	void Update(); // before a press of this frame reaches anybody
	void BuildActions();
	void LoadBindings();
	InputScheme DetectScheme();
	struct Flick {
		bool up = false, down = false;
	};
	Flick RightStickFlick(const Engine::Input::Device* pad);
	void MergeTouch(RideInput& ride, float& rawSteer);
	bool Tucked(bool asked, const RideInput& ride, float speedMs);
	void EndRumble();

	Engine::Subscription update;
	Engine::Input::ActionSet asset;
	Engine::Input::ActionMap *ride = nullptr, *bench = nullptr;
	Engine::Input::Action *aSteer, *aThrottle, *aFront, *aRear, *aClutch, *aUp, *aDown, *aWheelie, *aKick, *aMode,
		*aCam, *aPlug, *aTuck;
	Engine::Input::Action *bCursor, *bRotate, *bZoomIn, *bZoomOut, *bAct, *bBack, *bToolPrev, *bToolNext, *bStepPrev,
		*bStepNext, *bGuide, *bRaces, *bToggle;
	std::shared_ptr<Engine::Input::Rebinding> rebinding;

	float steerFiltered = 0;
	bool rsArmed = true; // the right stick has been back at the centre since its last flick
	bool tuckLatch = false;
	double rumbleUntil = 0;                     // s, real time
	Engine::Input::Device* rumblePad = nullptr; // the one that rumbles
};

} // namespace Torvella::AllodolaSim
