#pragma once

#include "data/catalogue/database_manager.h"
#include "data/data_test.h"
#include "simulation/engine/build_factory.h"
#include "simulation/engine/carburettor_jets.h"
#include "simulation/engine/gears.h"
#include "simulation/engine/machining_requirements.h"
#include "simulation/engine/squish.h"

/// A test with a career that owns one scooter, and a part of every kind that it may need.
class BuildTest : public DataTest {
protected:
	using SaveData = Torvella::SaveData;

	/// The game's own catalogue with the scooter set up to a tuning level.
	void UseLevel(int number) {
		const auto temp = Torvella::AllodolaBuildFactory::CreateTemp(*database->Level(number));
		career = temp.career;
		scooter = temp.vehicle;
		state = std::make_shared<Torvella::AllodolaVehicleState>();
	}
	/// A catalogue of one scooter and the parts of the test.
	void UseCatalogue(const std::string& parts, const std::string& vehicleFields = "") {
		ProvideCatalogue(parts,
						 R"({"id":"allodola_ru3","type":"Allodola","name":"Allodolina","stockCV":7,"displacement":121,
			"stockStroke":51,"stockPeakRpm":6000,"stockRedlineRpm":7500,"stockVenturiMm":19,"stockClutchNm":11,
			"weightKg":75,"gearRatios":[5,3,2],"primaryRatio":2.5,"wheelRadiusM":0.2)" +
							 vehicleFields + "}");
		career = std::make_shared<SaveData>();
		scooter = career->CreateVehicle("allodola_ru3", 100, 0);
	}
	Torvella::ItemPtr Mount(const std::string& partId) {
		Torvella::AllodolaBuildFactory::InstallPart(*career, *scooter, partId);
		return career->FindItem(scooter->installedItemUids.back());
	}
	Torvella::ItemPtr MountEngine(const std::string& partId) {
		Torvella::AllodolaBuildFactory::InstallEngine(*career, *scooter, partId);
		return career->FindItem(scooter->engineItemUid);
	}
	Torvella::BuildPtr Build() {
		return Torvella::AllodolaBuildFactory::Build(*career, scooter, state.get(), *database);
	}

	const Torvella::DatabasePtr database = Torvella::AllodolaSimDatabase::Load();
	Torvella::SavePtr career;
	Torvella::OwnedVehiclePtr scooter;
	Torvella::StatePtr state;
};
