#pragma once

#include <string_view>
#include <vector>

#include "engine/core/maths.h"

namespace Torvella {

using Engine::Vec2;

/// The pad in hand under short names: "A", "B", "X", "Y", "LB", "RB", "L3", "R3", "Start", "Select", "Up", "Down",
/// "Left", "Right". Without a pad all is released.
namespace Pad {

bool Connected();
Vec2 LeftStick(); // with the dead zone
Vec2 RightStick();
float RT(); // 0..1
float LT();
bool Held(std::string_view button);
/// In this frame. "Up" and "Down" also when the left stick is pushed there; "B" not while it belongs to a dialog.
bool Pressed(std::string_view button);

// How the older screens ride.
float Gas();
float Brake();
bool ClutchHeld();
bool GearUpPressed();
bool GearDownPressed();
bool WheelieHeld();
bool IsWheelieStick(Vec2 stick); // pulled back

/// The touch by which a pad's cursor presses; real fingers have small numbers.
inline constexpr int Finger = 1000;

/// Deflection below which a stick may just be resting askew.
inline constexpr float DeadZone = 0.18f;
/// Leaves out the middle of a raw stick; what is beyond begins at 0 again and ends at length 1.
Vec2 Dead(Vec2 stick);

} // namespace Pad

struct PointerState {
	int id = -1; // of the finger, or -1 for the mouse
	Vec2 pos{0}; // pixels from the bottom left
	bool down = false;
};

/// Fingers or the mouse, and the keys of the older screens: "throttle", "brakeR", "brakeF", "clutch", "up", "down",
/// "pull".
namespace PointerSource {

void Read(std::vector<PointerState>& pointers); // those that are down; the mouse only without a finger
bool KeyHeld(std::string_view key);             // on pad or keyboard
bool PadHeld(std::string_view key);
float Analog(std::string_view key); // 0..1

} // namespace PointerSource

} // namespace Torvella
