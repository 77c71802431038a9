#pragma once

#include "engine/core/node.h"

namespace Torvella::AllodolaSim {

/// A part that turns about a fixed line, such as a lever about its bolt. Pivot and axis are in its parent's space.
/// Angles count from how the part stood when this was made.
struct Twist {
	Twist() = default; // turns nothing
	Twist(Engine::Node& part, Engine::Vec3 worldPivot, Engine::Vec3 worldAxis);

	void Set(float degrees) const;
	/// Turns another part of the same parent along with this one.
	void Carry(Engine::Node& other, float degrees) const;

	Engine::Handle<Engine::Node> t;
	Engine::Vec3 pos0{0}, pivot{0}, axis{0};
	Engine::Quat rot0{1, 0, 0, 0};
};

} // namespace Torvella::AllodolaSim
