#pragma once

#include "engine/core/node.h"

namespace Torvella::AllodolaSim {

/// On the anchor of a station that the camera would not see well by aiming at the anchor alone.
class StationView final : public Engine::Component {
public:
	float workHeight = 0; // m above the anchor: there the camera aims
	/// Thin boxes around the anchor, with all that hangs on them.
	std::vector<Engine::Handle<Engine::Node>> walls;

	/// The walls that this eye is behind are not drawn; without an eye all are. They keep their place and their shadow.
	void OpenTowards(std::optional<Engine::Vec3> eye);

private:
	std::vector<bool> open; // by wall
};

} // namespace Torvella::AllodolaSim
