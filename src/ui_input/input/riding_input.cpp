#include "engine/core/clock.h"
#include "engine/core/device.h"
#include "ui_input/adaptation/gamepad_focus.h"
#include "ui_input/input/input_adapter.h"
#include "ui_input/input/layer.h"
#include "ui_input/input/pad.h"
#include "ui_input/input/touch_controls.h"

/// What the hands on the bars and at the bench do, and what they feel.
namespace Torvella::AllodolaSim {

using namespace Engine;
using Adapter = CrossPlatformInputAndUIAdapter;

// Steering

float Adapter::SteerFilterTau(float speedMs) { return 0.06f + 0.006f * std::max(speedMs, 0.f); }

float Adapter::ShapeSteer(float raw, float sensitivity) {
	constexpr float DeadZone = 0.06f;
	constexpr float Progression = 1.6f; // fine near the centre
	const float pushed = std::min(std::abs(raw), 1.f);
	if (!(pushed >= DeadZone)) return 0;
	const float shaped = std::pow((pushed - DeadZone) / (1 - DeadZone), Progression);
	return std::clamp(std::copysign(shaped, raw) * sensitivity, -1.f, 1.f);
}

// The sticks

/// Is the stick pushed that way (y > 0: forward), rather than askew?
static bool PushedForward(Vec2 stick) { return stick.y > 0.6f && stick.y > 1.2f * std::abs(stick.x); }

/// 0..1 while the right stick is pulled down like a lever.
static std::optional<float> ClutchLever(Vec2 stick) {
	constexpr float From = 0.1f, Way = 0.85f;
	if (!(stick.y < -From && 1.4f * std::abs(stick.x) < -stick.y)) return {};
	return Clamp01((-From - stick.y) / Way);
}

/// One push of the right stick shifts once; it counts again after it has been back near the centre.
Adapter::Flick Adapter::RightStickFlick(const Input::Device* pad) {
	constexpr float Far = 0.7f, Back = 0.3f;
	const float y = pad ? pad->Stick("rightStick").y : 0;
	const Flick flick{rsArmed && y > Far, rsArmed && y < -Far};
	if (flick.up || flick.down)
		rsArmed = false;
	else if (std::abs(y) < Back)
		rsArmed = true;
	return flick;
}

// Riding

/// Touch controls add to the others; only the held stick steers alone. Presses are taken even when another control has
/// asked for the same, lest they count later.
void Adapter::MergeTouch(RideInput& ride, float& rawSteer) {
	const auto press = [](float& value, const Handle<PressureHoldTouchButton>& button) {
		if (button && button->held) value = std::max(value, button->value);
	};
	const auto hold = [](bool& value, const Handle<HoldButton>& button) { value |= button && button->held; };
	const auto tap = [](bool& value, const Handle<HoldButton>& button) { value |= button && button->ConsumePress(); };

	if (touchStick && touchStick->held) rawSteer = touchStick->value.x;
	press(ride.throttle, touchThrottle);
	press(ride.frontBrake, touchBrake);
	press(ride.rearBrake, touchRearBrake);
	press(ride.clutchAnalog, touchClutchLever);
	ride.clutchAnalogActive |= touchClutchLever && touchClutchLever->held;
	hold(ride.clutchHeld, touchClutch);
	hold(ride.wheelie, touchWheelie);
	tap(ride.gearUp, touchGearUp);
	tap(ride.gearDown, touchGearDown);
	tap(ride.kick, touchKick);
	if (touchTuck && touchTuck->ConsumePress()) tuckLatch = !tuckLatch;
}

/// The touch control latches; braking or slowing down lets the rider sit up.
bool Adapter::Tucked(bool asked, const RideInput& ride, float speedMs) {
	constexpr float LeastMs = 19.4f, Braking = 0.1f; // 70 km/h
	if (speedMs < LeastMs || ride.frontBrake > Braking || ride.rearBrake > Braking) tuckLatch = false;
	return tuckLatch || asked;
}

RideInput Adapter::Ride(float speedMs, float dt) {
	const Input::Device* pad = Input::Gamepad();
	const Vec2 leftStick = pad ? pad->Stick("leftStick") : Vec2(0);
	const bool shiftsByStick = RightStick() == RightStickMode::SequentialShift;

	RideInput ride;
	float rawSteer = aSteer->Value();
	ride.throttle = aThrottle->Value();
	ride.frontBrake = aFront->Value();
	ride.rearBrake = aRear->Value();
	const Flick flick = shiftsByStick ? RightStickFlick(pad) : Flick();
	ride.clutchHeld = aClutch->Held();
	ride.gearUp = flick.up || aUp->Pressed();
	ride.gearDown = flick.down || aDown->Pressed();
	ride.wheelie = aWheelie->Held() || Pad::IsWheelieStick(leftStick);
	ride.kick = aKick->Pressed();
	const bool tuckAsked = aTuck->Held() || PushedForward(leftStick);
	ride.clutchMode = aMode->Pressed();
	ride.camera = aCam->Pressed();
	ride.plug = aPlug->Pressed();
	if (const auto lever = pad && !shiftsByStick ? ClutchLever(pad->Stick("rightStick")) : std::nullopt) {
		ride.clutchAnalogActive = true;
		ride.clutchAnalog = *lever;
	}
	MergeTouch(ride, rawSteer);
	ride.tuck = Tucked(tuckAsked, ride, speedMs);

	// The faster, the calmer: a first-order filter whose time constant grows with speed.
	const float shaped = ShapeSteer(rawSteer, StickSensitivity());
	steerFiltered += (1 - std::exp(-dt / SteerFilterTau(speedMs))) * (shaped - steerFiltered);
	ride.steer = steerFiltered;
	return ride;
}

// The bench

BenchInput Adapter::Bench() {
	if (Layer::Top()) return {};
	const float sensitivity = StickSensitivity();
	const bool backTaken = Scheme == InputScheme::Gamepad && SmartGamepadFocusManager::BackTaken();
	const auto pushed = [=](const Input::Action& stick) {
		const Vec2 value = stick.Vector();
		return glm::length(value) < Pad::DeadZone ? Vec2(0) : value * sensitivity;
	};
	BenchInput input;
	input.cursor = pushed(*bCursor);
	input.rotate = pushed(*bRotate);
	input.zoom = bZoomIn->Value() - bZoomOut->Value();
	input.actionHeld = bAct->Held();
	input.actionPressed = bAct->Pressed();
	input.actionReleased = bAct->Released();
	input.back = bBack->Pressed() && !backTaken;
	input.toolPrev = bToolPrev->Pressed();
	input.toolNext = bToolNext->Pressed();
	input.stepPrev = bStepPrev->Pressed();
	input.stepNext = bStepNext->Pressed();
	input.guide = bGuide->Pressed();
	input.races = bRaces->Pressed();
	input.modeToggle = bToggle->Pressed();
	return input;
}

// Vibration

void Adapter::Rumble(float low, float high, float seconds) {
	const float intensity = HapticsIntensity();
	if (intensity <= 0) return;
	Input::Device* pad = Input::Gamepad();
	if (Scheme == InputScheme::Gamepad && pad) {
		if (rumblePad != pad) EndRumble(); // another pad was in hand
		rumblePad = pad;
		rumbleUntil = Clock::RealTime() + seconds;
		Input::SetRumble(*pad, intensity * low, intensity * high);
	} else if (Scheme == InputScheme::Touch) {
		PhoneVibrate(RoundToInt(seconds * 1000), Clamp01(std::max(low, high) * intensity));
	}
}

void Adapter::EndRumble() {
	if (rumblePad) Input::SetRumble(*rumblePad, 0, 0);
	rumblePad = nullptr;
}

void Adapter::PhoneVibrate(int milliseconds, float strength) {
	constexpr int Shortest = 10; // ms that can be felt
	Device::Phone().Vibrate(std::max(milliseconds, Shortest), std::clamp(RoundToInt(strength * 255), 1, 255));
}

} // namespace Torvella::AllodolaSim
