#pragma once

#include <optional>

#include "engine/core/node.h"

namespace Torvella::Engine {

/// What metal and varnish mirror near its node: a picture in all directions, taken on request. Of several probes whose
/// boxes hold a thing, the most important one serves it, then the one with the smallest box. Without any, things mirror
/// the sky or a made-up room, see `Environment`.
class ReflectionProbe final : public Component {
public:
	Vec3 boxSize{10};      // m, along the world's axes: the room whose walls are mirrored, and what it serves
	bool projected = true; // mirrored things stand where the walls are; else infinitely far away
	float intensity = 1;   // 0 = serves nothing
	int importance = 1;
	int resolution = 128;              // pixels a side
	uint32_t layers = ~0u;             // which nodes it sees
	std::optional<Colour> clearColour; // behind everything; none = the sky
	float nearPlane = 0.1f;            // m
	bool spread = false;               // one of the six sides a frame

	/// Takes the picture before the next frame's cameras, or once `Quality::reflectionProbes` is on.
	void Render() { wanted = true; }
	bool Ready() const { return ready; }

	void OnEnable() override;
	void OnDisable() override;

private:
	friend class Reflections;
	bool wanted = false, ready = false;
	int layer = 0; // of the reflections, 0 = none yet
};

} // namespace Torvella::Engine
