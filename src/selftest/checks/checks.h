#pragma once

#include "data/rules/rule_database.h"
#include "selftest/selftest.h"

namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

/// What all checks work with, and the list they add to. The database is their own, fresh from the built-in rules.
struct Suite {
	const DatabasePtr db = AllodolaSimDatabase::CreateDefault();
	const BlueprintPtr blueprint = db->Vudazaruzo();
	const GaragePtr garage = db->MotoGarage();
	std::vector<SelfTestResult> results;

	void Check(std::string name, bool ok, std::string detail) {
		results.push_back(R(std::move(name), ok, std::move(detail)));
	}
	void Note(std::string name, std::string detail) { results.push_back(I(std::move(name), std::move(detail))); }
};

// In the order in which they run.
void CheckDatabase(Suite& suite);
void CheckTorqueWindows(Suite& suite);
void CheckEngineModules(Suite& suite);
void CheckAssemblyRules(Suite& suite);
void CheckBench(Suite& suite);
void CheckMachining(Suite& suite);
void CheckFailures(Suite& suite);
void CheckAiRiders(Suite& suite);
void CheckStartsAndClutch(Suite& suite);
void CheckChassis(Suite& suite);
void CheckSteeringAndSurfaces(Suite& suite);
void CheckIntakeAndOil(Suite& suite);
void CheckFrameJig(Suite& suite);
void CheckSeats(Suite& suite);
void CheckPerformance(Suite& suite);
void CheckSaveSlots(Suite& suite);
void CheckSoundFiring(Suite& suite);
void CheckEngineRack(Suite& suite);
void CheckPrototype(Suite& suite);

/// Floats that differ by rounding only.
bool Same(float a, float b);

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
