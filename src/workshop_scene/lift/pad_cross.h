#pragma once

#include <optional>

#include "engine/core/maths.h"

namespace Torvella {

/// The pad's hand on the lift: a cross that the left stick moves. Where it presses there is a finger, which buttons,
/// lists and `PointerSource` hear like any other.
class PadCross {
public:
	PadCross() = default;
	~PadCross() { Press(false); }
	PadCross(const PadCross&) = delete;

	std::optional<Engine::Vec2> at; // pixels; none before the first pad
	void Move(Engine::Vec2 screen); // its size, pixels
	void Press(bool on);            // every frame; it follows the cross
	bool Pressing() const { return pressing; }
	void Draw() const; // in a pass of the immediate GUI

private:
	bool pressing = false;
};

} // namespace Torvella
