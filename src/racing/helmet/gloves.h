#pragma once

#include "engine/core/node.h"

namespace Torvella::AllodolaSim {

/// A gloved hand round a grip.
struct Glove {
	Engine::Node& hand;    // x to the rider's right, y up, z forward, origin on the grip's axis
	Engine::Node& fingers; // the two on the lever; they turn about their own x

	struct Place {
		Engine::Vec3 center, up, fwd; // world
		float sign;                   // +1 = the right hand, -1 = the left
		float gripRadius;             // m
	};
	static Glove MakeHand(Engine::Node& bar, const std::string& name, const Place& at);
};

} // namespace Torvella::AllodolaSim
