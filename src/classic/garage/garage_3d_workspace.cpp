#include "classic/garage/garage_3d_workspace.h"

namespace Torvella {

using namespace Engine;

Garage3DWorkspace& Garage3DWorkspace::Build(Node& parent) {
	return Node::Create("Garage", &parent).Add<Garage3DWorkspace>();
}

void Garage3DWorkspace::Attach(Camera&) {}
void Garage3DWorkspace::ShowVehicle(const VehiclePtr&, const OwnedVehiclePtr&) {}

} // namespace Torvella
