/*
 * Puts a career's scooters into the hub's showroom and registers two scenes that do so with new
 * careers. AddScooter changes only the save, so ShowCareer has to follow before the scooter can be
 * seen.
 */
#include "support/gallery/showroom.h"

#include "data/career/workshop_file.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/scenes.h"
#include "simulation/engine/build_factory.h"
#include "visuals/scooter/paint_booth.h"

namespace Torvella::Tests {

using namespace Engine;
using AllodolaSim::HubShowroom;
using AllodolaSim::RealMultiVehicleShowroom;

static const std::string Model(AllodolaBuildFactory::VudazaruzoVehicleId);

HubShowroom& ShowCareer(const SavePtr& career) {
	if (!Camera::Main()) Node::Create("MainCamera").Add<Camera>();
	// An existing showroom is used again, so calling this repeatedly updates it and does not build
	// a second one.
	HubShowroom& showroom = HubShowroom::Instance() ? *HubShowroom::Instance() : HubShowroom::Create();
	const OwnedVehiclePtr own = AllodolaBuildFactory::PlayerAllodola(*career);
	const auto database = AllodolaSimDatabase::Load();
	showroom.SetVehicle(*DatabaseManager::GetVehicle(Model), &own->disassembly, career, own, *database);
	RealMultiVehicleShowroom::Ensure(&showroom)->Refresh(career, *database, showroom.LowEnd());
	return showroom;
}

OwnedVehiclePtr AddScooter(SaveData& career, const std::string& nickname) {
	const OwnedVehiclePtr scooter = career.CreateVehicle(Model, 100, 0);
	scooter->nickname = nickname;
	using AllodolaSim::PaintBoothSystem::Colors;
	// The index comes from the number of vehicles and wraps round: with more scooters than
	// colours, the colours repeat.
	const auto& [name, colour] = Colors[career.vehicles.size() % Colors.size()];
	PaintState& paint = *WorkshopSaveSystem::StateFor(*scooter, *AllodolaSimDatabase::Load())->paint;
	paint.colorName = name;
	paint.main = colour;
	return scooter;
}

void RegisterShowroomGallery() {
	Scenes::Register("Gallery_Showroom", [] { ShowCareer(SaveData::CreateNew()); });
	Scenes::Register("Gallery_ShowroomFull", [] {
		const SavePtr career = SaveData::CreateNew();
		// One nickname is empty, so the scene also covers a scooter without a name.
		for (const char* name : {"Freccia", "", "Drag 250", "Nonna Pina", "Amalfi", "Scheggia rossa"})
			AddScooter(*career, name);
		ShowCareer(career);
	});
}

} // namespace Torvella::Tests
