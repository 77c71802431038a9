#pragma once

#include "engine/core/node.h"

namespace Torvella::Engine {

/// A lamp at its node, shining along the node's +z. What arrives is colour × intensity / distance², faded out towards
/// the range; a directional light is the same everywhere.
class Light final : public Component {
public:
	enum class Type { Directional, Spot, Point };
	Type type = Type::Point;
	Colour colour{1, 1, 1}; // display space
	float intensity = 1;
	float range = 10;         // m
	float outerAngle = 30;    // degrees across the whole cone
	float innerAngle = 21;    // full brightness within
	bool shadows = false;     // soft ones
	float shadowStrength = 1; // 0..1
	float shadowSoftness = 1; // 1 = a lamp of ordinary size
	uint32_t layers = ~0u;    // only nodes on these layers are lit

	void OnEnable() override;
	void OnDisable() override;
};

} // namespace Torvella::Engine
