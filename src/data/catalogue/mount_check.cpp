/*
 * Runs a part through a chain of refusals, each of which stores an Italian reason and ends the
 * check with false. The order goes from missing data through tools, vehicle type, frame and
 * category to boring. Parts other than cylinders are accepted there; a cylinder still has to pass
 * CompatibilityValidator, which gets the same reason string to fill.
 */
#include "data/career/career.h"
#include "data/catalogue/compatibility.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/format.h"

namespace Torvella {

using namespace Engine;

bool DatabaseManager::CanInstall(const VehicleData* vehicle, const OwnedVehicle* owned, const PartData* part,
								 std::string& reason) {
	const auto refuse = [&](std::string why) {
		reason = std::move(why);
		return false;
	};
	// Drops what an earlier call left, so a non-cylinder that is accepted returns with an empty
	// reason.
	reason.clear();
	if (!vehicle || !owned || !part) return refuse("Dati mancanti");
	const PartCategory category = part->Category();
	if (category == PartCategory::Tool) return refuse("Gli attrezzi non si montano");
	if (!part->FitsVehicleType(vehicle->Type()))
		return refuse("Non adatto a un veicolo di tipo " + std::string(EnumUtil::Name(vehicle->Type())));

	// A "proto" part depends on the owned vehicle's chassis alone; FrameOk is not asked about it.
	if (part->frame == "proto") {
		if (!owned->prototypeChassis) return refuse("Serve il Telaio Allodolina Prototipo");
	} else if (!FrameOk(*vehicle, *part)) {
		return refuse("Telaio incompatibile (Vudazaruzo/Largeframe)");
	}
	if (!vehicle->SupportsCategory(category))
		return refuse("Questo veicolo non accetta pezzi di categoria " + std::string(EnumUtil::Name(category)));

	if (category != PartCategory::Cylinder) return true;
	if (part->requiresBoring && !owned->crankcaseBored)
		return refuse("Corsa " + Number(part->stroke, "0.#") + " mm: richiede barenatura carter (meccanico)");
	return CompatibilityValidator::CanMountCylinder(vehicle, owned, part, nullptr, nullptr, reason);
}

} // namespace Torvella
