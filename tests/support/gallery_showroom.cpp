/*
 * Builds the scenes from a fresh career: a player's build becomes its active vehicle and is handed
 * to the showroom together with the career and the part database. The fuller scene then adds
 * vehicles of the same model to that career, so the main vehicle and the parked ones share one
 * owner.
 */
#include "support/gallery_showroom.h"

#include "data/career/career_file.h"
#include "data/career/workshop_file.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/scenes.h"
#include "hub/showroom/parked_vehicles.h"
#include "simulation/engine/build_factory.h"
#include "visuals/scooter/paint_booth.h"

namespace Torvella::Tests {

using namespace Engine;
using AllodolaSim::HubShowroom;
using AllodolaSim::RealMultiVehicleShowroom;

static void Show(int parkedCount) {
	Node::Create("MainCamera").Add<Camera>();
	HubShowroom& showroom = HubShowroom::Create();
	const SavePtr career = SaveData::CreateNew();
	const OwnedVehiclePtr own = AllodolaBuildFactory::PlayerAllodola(*career);
	career->activeVehicleUid = own->uid;
	const auto database = AllodolaSimDatabase::Load();
	const std::string id(AllodolaBuildFactory::VudazaruzoVehicleId);
	showroom.SetVehicle(*DatabaseManager::GetVehicle(id), &own->disassembly, career, own, *database);
	// Without parked vehicles the component that shows them is not requested at all.
	if (parkedCount == 0) return;

	static constexpr const char* Names[] = {"Freccia", "", "Drag 250", "Nonna Pina", "Amalfi", "Scheggia rossa"};
	using AllodolaSim::PaintBoothSystem::Colors;
	for (int i = 0; i < parkedCount; ++i) {
		const OwnedVehiclePtr parked = career->CreateVehicle(id, 100, 0);
		parked->nickname = Names[i % 6];
		// The palette wraps around like the names, so a count beyond its length repeats colours
		// instead of reading past the end.
		const auto& [name, colour] = Colors[size_t(i) % Colors.size()];
		PaintState& paint = *WorkshopSaveSystem::StateFor(*parked, *database)->paint;
		paint.colorName = name;
		paint.main = colour;
	}
	// Comes after the loop, since the career passed here must already hold the parked vehicles,
	// named and painted.
	RealMultiVehicleShowroom::Ensure(&showroom)->Refresh(career, *database, showroom.LowEnd());
}

void RegisterShowroomGallery() {
	Scenes::Register("Gallery_Showroom", [] { Show(0); });
	Scenes::Register("Gallery_ShowroomFull", [] { Show(6); });
}

} // namespace Torvella::Tests
