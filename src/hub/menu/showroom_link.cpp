/*
 * Carries the career's scooters into the showroom and the player's choices there back into the
 * career. RefreshShowroomLook sets the scooter in use, then RefreshParked hands over the parked
 * ones together with the callbacks that lead back here. A selection writes the active uid to the
 * career first and only then refreshes room, hub and open collection, since they are redrawn from
 * the career.
 */
#include "hub/menu/showroom_link.h"

#include "data/career/career_file.h"
#include "data/career/save_slots.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/log.h"
#include "hub/menu/hub_manager.h"
#include "hub/overlays/overlays.h"
#include "hub/showroom/parked_scooter.h"
#include "hub/showroom/parked_vehicles.h"
#include "simulation/engine/build_factory.h"
#include "ui_input/kits/cloud_ui.h"

namespace Torvella::AllodolaSim {

namespace Log = Engine::Log;

void ShowroomLink::Build() {
	try {
		HubShowroom::Create();
		RefreshShowroomLook();
	} catch (const std::exception& error) {
		Log::Error(std::string("[Menu] showroom non costruito: ") + error.what());
	}
}

void ShowroomLink::RefreshShowroomLook() {
	HubShowroom* room = HubShowroom::Instance();
	// Only the catalogue entry is required: with no career or no scooter the room still gets the
	// model, and null for the rest.
	const VehiclePtr data = DatabaseManager::GetVehicle(AllodolaBuildFactory::VudazaruzoVehicleId);
	if (!room || !data) return;
	const SavePtr career = EncryptedLocalSaveManager::Current();
	const OwnedVehiclePtr scooter = career ? AllodolaBuildFactory::PlayerAllodola(*career) : nullptr;
	room->SetVehicle(*data, scooter ? &scooter->disassembly : nullptr, career, scooter, *AllodolaSimDatabase::Load());
	try {
		// Caught apart, so a failure among the parked ones leaves the vehicle set above in place
		// and SelectParked can still finish.
		RefreshParked();
	} catch (const std::exception& error) {
		Log::Error(std::string("[Salone] ") + error.what());
	}
}

void ShowroomLink::RefreshParked() {
	HubShowroom* room = HubShowroom::Instance();
	if (!room) return;
	RealMultiVehicleShowroom& parked = *RealMultiVehicleShowroom::Ensure(room);
	parked.Refresh(EncryptedLocalSaveManager::Current(), *AllodolaSimDatabase::Load(), room->LowEnd());
	parked.OnSelect = [this](const std::string& uid) { return SelectParked(uid); };
	parked.OnPick = [this](const std::string& uid, const std::string& action) { PickParked(uid, action); };
	// Asks the career at each call, so the answer stays right after another scooter is chosen.
	parked.ActiveUid = [] {
		const SavePtr& career = EncryptedLocalSaveManager::Current();
		const OwnedVehiclePtr scooter = career ? AllodolaBuildFactory::PlayerAllodola(*career) : nullptr;
		return scooter ? scooter->uid : "";
	};
}

bool ShowroomLink::SelectParked(const std::string& uid) {
	const SavePtr career = EncryptedLocalSaveManager::Current();
	const OwnedVehiclePtr vehicle = career ? career->FindVehicle(uid) : nullptr;
	// MayGoOnLift tells the player why it refuses, so a plain false is enough here.
	if (!vehicle || !GarageCollectionUI::MayGoOnLift(*career, *vehicle)) return false;
	// Choosing the scooter that is already active saves nothing but still refreshes the views.
	if (career->activeVehicleUid != uid) {
		career->activeVehicleUid = uid;
		career->Touch();
		SaveGameSystem::Save(false, "salone");
	}
	RefreshShowroomLook();
	hub.Refresh(pHub);
	GarageCollectionUI::RefreshOpen();
	return true;
}

void ShowroomLink::PickParked(const std::string& uid, const std::string& action) {
	using Parked = RealMultiVehicleShowroom;
	const SavePtr& career = EncryptedLocalSaveManager::Current();
	const OwnedVehiclePtr vehicle = career ? career->FindVehicle(uid) : nullptr;
	if (!vehicle) return;
	if (action == Parked::Race && !hub.NeedEngine()) hub.Show(pRaces);
	if (action == Parked::Workshop && !hub.NeedEngine(true)) hub.OpenWorkshop(WorkshopPlaces::Lift);
	if (action == Parked::Sell) {
		// Nothing is sold here: the collection opens and the toast names the row whose button
		// starts the sale.
		GarageCollectionUI::Open();
		CloudUI::Toast("Tocca VENDI INTERA sulla riga di " + ParkedScooter::DisplayName(vehicle.get()) + ".");
	}
}

} // namespace Torvella::AllodolaSim
