#pragma once

#include "data/career/career.h"
#include "engine/render/camera.h"

namespace Torvella {

/// The room of the classic garage: the vehicle on its lift, and a camera that the player turns around it.
class Garage3DWorkspace final : public Engine::Component {
public:
	static Garage3DWorkspace& Build(Engine::Node& parent);
	void Attach(Engine::Camera& camera);
	void ShowVehicle(const VehiclePtr& vehicle, const OwnedVehiclePtr& owned);
};

} // namespace Torvella
