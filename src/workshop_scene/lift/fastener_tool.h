#pragma once

#include "engine/core/node.h"

namespace Torvella {

/// The screwdriver or ratchet on the screw that the player turns.
class FastenerTool {
public:
	enum class Kind { Screwdriver, Ratchet };
	/// `axis`: out of the screw's head. Everything in the world.
	void Show(Kind kind, Engine::Vec3 head, Engine::Vec3 axis);
	void Hide();
	void Remove();
	float angle = 0; // degrees, anticlockwise seen from the head's side

private:
	void Build(Kind kind);

	Engine::Handle<Engine::Node> tool, spin;
	Kind built = Kind::Screwdriver;
};

} // namespace Torvella
