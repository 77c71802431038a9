/*
 * Plugs the building of a vehicle's visual into the marketplace's listing builder, which calls it
 * through a settable hook.
 */
#include "visuals/connect.h"

#include "data/catalogue/database_manager.h"
#include "simulation/engine/build_factory.h"
#include "visuals/scooter/studio_photo.h"
#include "visuals/scooter/vehicle_appearance.h"
#include "visuals/scooter/vehicle_visual.h"

namespace Torvella::AllodolaSim {

// An id missing from the database falls back to a fixed vehicle; if that is missing too, the stage
// stays empty.
static void ShowForPhoto(Engine::Node& stage, const FullVehicleListingBuilder::ShowVehicle& subject) {
	VehiclePtr data = DatabaseManager::GetVehicle(subject.vehicle->vehicleId);
	if (!data) data = DatabaseManager::GetVehicle(AllodolaBuildFactory::VudazaruzoVehicleId);
	if (!data) return;
	const VehicleVisual& visual = VehicleVisual::CreateForRoad(*data, &stage, &subject.vehicle->disassembly,
															   subject.career.get(), subject.vehicle.get());
	// The career is dereferenced here, so the subject must carry one.
	VehicleAppearanceSync::Apply(visual.pitchPivot.Get(), *subject.career, subject.vehicle.get(), subject.state.get());
}

void ConnectVisuals() { FullVehicleListingBuilder::MakeVehicleVisual.Set(ShowForPhoto); }

} // namespace Torvella::AllodolaSim
