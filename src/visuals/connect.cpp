#include "visuals/connect.h"

#include "data/database_manager.h"
#include "simulation/build_factory.h"
#include "visuals/studio_photo.h"
#include "visuals/vehicle_appearance.h"
#include "visuals/vehicle_visual.h"

namespace Torvella::AllodolaSim {

static void ShowForPhoto(Engine::Node& stage, const FullVehicleListingBuilder::ShowVehicle& subject) {
	VehiclePtr data = DatabaseManager::GetVehicle(subject.vehicle->vehicleId);
	if (!data) data = DatabaseManager::GetVehicle(AllodolaBuildFactory::VudazaruzoVehicleId);
	if (!data) return;
	const VehicleVisual& visual = VehicleVisual::CreateForRoad(*data, &stage, &subject.vehicle->disassembly);
	VehicleAppearanceSync::Apply(visual.pitchPivot.Get(), *subject.career, subject.vehicle.get(), subject.state.get());
}

void ConnectVisuals() { FullVehicleListingBuilder::MakeVehicleVisual.Set(ShowForPhoto); }

} // namespace Torvella::AllodolaSim
