#include "visuals/scooter/vehicle_appearance.h"

#include "simulation/engine/intake_rules.h"
#include "visuals/room/completion_meshes.h"
#include "visuals/scooter/paint_booth.h"

namespace Torvella::AllodolaSim {

void VehicleAppearanceSync::Apply(Engine::Node* root, const SaveData& career, const OwnedVehicle* vehicle,
								  const AllodolaVehicleState* state) {
	if (!root || !state) return;
	PaintBoothSystem::Apply(root, state->paint.get());
	WorkshopCompletionMeshes::Filter(root, IntakeAndAirFilterSystem::Installed(career, vehicle).kind);
}

} // namespace Torvella::AllodolaSim
