#pragma once

#include "engine/render/effects.h"
#include "workshop_scene/lift/detailed_vehicle_view.h"

namespace Torvella {

/// A control cable between frame and engine.
struct CableLink {
	CableLink(std::string id, std::string label, std::string fallbackFrameNode)
		: id(std::move(id)), label(std::move(label)), fallbackFrameNode(std::move(fallbackFrameNode)) {}
	std::string id, label;         // `label` Italian
	std::string fallbackFrameNode; // where it starts in a model without its exact point
	Engine::Handle<Engine::Node> engineAnchor, frameAnchor;
	bool connected = false;
	bool provisional = false; // an end is only a makeshift
	Engine::Handle<Engine::LineRenderer> line;

	/// Finds or makes its two ends and hangs it up. Returns what came of it, in Italian.
	std::string Connect(const DetailedVehicleView& view, Engine::Node& engine);
	/// `reveal`: how much of it shows, 0..1 from the engine's end.
	void Draw(float reveal);
	void Remove();
};

std::vector<CableLink> ControlCables(); // clutch, gears and throttle

} // namespace Torvella
