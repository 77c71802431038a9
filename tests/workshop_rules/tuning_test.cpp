#include "data/catalogue/database_manager.h"
#include "workshop_rules/master/advisor_hooks.h"
#include "workshop_rules/workshop_test.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

using TuningTest = WorkshopTest;

TEST_F(TuningTest, SettersKeepToTheirRange) {
	const std::pair<int, int> jets[] = {{10, 20}, {500, 400}, {74, 74}};
	for (auto [set, kept] : jets) {
		s->SetJet(set);
		EXPECT_EQ(s->state->faults->jetSize, kept);
		EXPECT_EQ(s->CurrentJet(), kept);
	}
	const std::pair<float, float> advances[] = {{5, 8}, {40, 30}, {18.5f, 18.5f}};
	for (auto [set, kept] : advances) {
		s->SetAdvance(set);
		EXPECT_FLOAT_EQ(s->build->Advance(4000), kept);
	}
	const std::pair<float, float> oils[] = {{2.3f, 2.5f}, {2.25f, 2}, {2.75f, 3}, {0.2f, 1}, {7, 5}};
	for (auto [set, kept] : oils) {
		s->SetOil(set);
		EXPECT_FLOAT_EQ(s->state->fuelOilPct, kept) << set;
	}
}

TEST_F(TuningTest, ThickerGasketOpensTheSquish) {
	s->SetGasket("gasket_02");
	const float thin = s->MeasureSquishNow();
	s->SetGasket("gasket_08");
	EXPECT_EQ(s->state->faults->measuredSquishMm, -1);
	EXPECT_NEAR(s->MeasureSquishNow(), thin + 0.6f, 0.051f);
}

/// Pulls are compared in the same gear, as long as there is one.
TEST_F(TuningTest, TheDynoStaysInItsGear) {
	const auto fit = [this](const char* gearbox) {
		AllodolaBuildFactory::InstallPart(*s->save, *s->vehicle, gearbox);
		s->Rebuild();
	};
	fit("cambio_vmc_vmc_5_marce");
	s->dyno->gear = 5;
	s->SetOil(3);
	EXPECT_EQ(s->dyno->gear, 5);
	fit("cambio_crimaz_crimaz_ravvicinato_4_marce");
	EXPECT_EQ(s->dyno->gear, 3);
}

/// He is told before the pull, and the plug forgets what was put right.
TEST_F(TuningTest, WhatHolesThePistonIsNamed) {
	const auto danger = [this] { return s->diag->WhatHolesThePiston(); };
	const auto readPlug = [this] { s->state->plug->runTime = 10; };
	EXPECT_EQ(danger(), "");
	s->state->faults->flywheelNutNm = 30; // it slips, and the spark comes too early
	EXPECT_THAT(danger(), HasSubstr("dado del volano a 30 Nm, minimo 45"));
	s->state->faults->flywheelNutNm = 47;
	s->build->owned->ignition.SetPoint(3, 25); // a curve with a peak of its own
	EXPECT_THAT(danger(), HasSubstr("anticipo 2"));
	s->SetAdvance(20);
	EXPECT_EQ(danger(), "");
	readPlug();
	s->SetAdvance(21);
	EXPECT_EQ(s->state->plug->runTime, 0);
	EXPECT_EQ(danger(), "Così il pistone si fora: anticipo 21°, massimo 19°. Al banco prova: «Antic. −»");
	readPlug();
	s->SetGasket("gasket_02");
	EXPECT_EQ(s->state->plug->runTime, 0);
	EXPECT_EQ(danger(), "Così il pistone si fora: squish 1,30 mm, minimo 1,4. Nel dettaglio del Maestro: «Guarn. +»");
	readPlug();
	s->StartReplacement("paraolio", {"paraolio_volano"}, "");
	TakeOffPlanned();
	EXPECT_EQ(s->state->plug->runTime, 0);
}

/// However a part went on, the plug keeps its colour, unless that puts right or spoils what it tells of.
TEST_F(TuningTest, ThePlugForgetsWhatNoLongerHolds) {
	struct Mounting {
		const char* node;
		float nm;
		bool orientationOk, forgets;
	};
	const Mounting mountings[] = {
		{"pedivella", 0, true, false},
		{"dado_testata_1", 10, true, false},
		{"dado_testata_1", 15, true, false},
		{"paraolio_volano", 0, false, true}, // air leaks in
		{"paraolio_volano", 0, false, false},
		{"paraolio_volano", 0, true, true},
		{"paraolio_frizione", 0, false, true}, // oil does
		{"volano", 40, true, true},            // slips
		{"volano", 42, true, false},
		{"volano", 47, true, true},
	};
	for (const auto& [id, nm, orientationOk, forgets] : mountings) {
		s->state->plug->runTime = 10;
		s->state->assembly = AssemblyProgress::FactoryAssembled(*s->blueprint);
		std::erase_if(s->state->assembly->installed, [&, id = id](const InstalledPtr& record) {
			const PartNode& node = Node(record->nodeId);
			return node.phase == AssemblyPhase::Frame ||
				   (node.phase == AssemblyPhase::Engine &&
					node.installationOrderIndex >= Node(id).installationOrderIndex);
		});
		ASSERT_TRUE(s->Install(Node(id), nm, orientationOk).ok) << id;
		EXPECT_EQ(s->state->plug->runTime == 0, forgets) << id << " " << nm;
	}
}

TEST_F(TuningTest, ALevelsEngineIsNew) {
	s->diag->thermal.chtC = 250; // the old one has just seized
	s->state->bestDynoCv = 40;
	s->ApplyLevelPreset(*s->db->Level(3));
	EXPECT_LT(s->diag->thermal.chtC, 25);
	EXPECT_EQ(s->state->bestDynoCv, 0);
}

/// A scooter set up to a level is ready: nothing is missing, nothing too much, and the dyno takes it.
TEST_F(TuningTest, EveryLevelRuns) {
	s->vehicle->cylinderSeized = true; // the old engine's troubles
	s->vehicle->strippedNodes = {"volano"};
	s->vehicle->crossShaftWear = s->vehicle->clutchWear = s->state->ringWear = 100;
	float strongest = 0;
	for (const LevelPtr& level : s->db->levels) {
		s->ApplyLevelPreset(*level);
		EXPECT_EQ(messages.back(), "Montato il livello " + level->Label());
		EXPECT_EQ(s->blueprint->NextToInstall(*s->state->assembly, 0), nullptr) << level->id;
		for (const NodePtr& node : s->blueprint->nodes)
			EXPECT_FALSE(IsOn(node->id) && !node->gatedByFunction.empty() && !s->state->assembly->Gated(*node))
				<< level->id << " " << node->id;
		std::erase_if(s->state->assembly->installed, [this](const InstalledPtr& record) {
			return Node(record->nodeId).phase >= AssemblyPhase::Engine;
		});
		SCOPED_TRACE(level->id);
		ASSERT_NO_FATAL_FAILURE(BuildUp()); // whatever comes off goes on again, with nothing to be bought
		const float peak = PeakOnDyno();
		EXPECT_GT(peak, strongest) << level->id;
		strongest = peak;
		EXPECT_EQ(FaultDescriptions::WhatHolesThePiston(*s->build), "") << level->id;
	}
	EXPECT_FALSE(s->vehicle->cylinderSeized);
	EXPECT_THAT(s->vehicle->strippedNodes, IsEmpty());
	EXPECT_EQ(s->vehicle->crossShaftWear + s->vehicle->clutchWear + s->state->ringWear, 0);
}

TEST_F(TuningTest, MachiningIsPaidOnce) {
	const std::string mouth = "barenatura_imbocco_cilindro";
	const MachiningPtr boring = s->db->Machining(mouth);
	s->save->money = boring->price - 1;
	s->DoMachining(mouth);
	EXPECT_EQ(messages.back(), "Rettifica esterna: servono 50 € per " + boring->name);
	EXPECT_THAT(s->state->machiningDone, IsEmpty());

	s->save->money = 60;
	s->DoMachining(mouth);
	s->DoMachining(mouth);
	EXPECT_EQ(s->save->money, 10);
	EXPECT_THAT(s->state->machiningDone, ElementsAre(mouth));
	EXPECT_THAT(cues, Contains("dremel_off"));

	s->DoMachining("raccordatura_travasi"); // at the bench, for nothing
	EXPECT_EQ(s->save->money, 10);
	EXPECT_EQ(s->state->assembly->Get("raccordatura_travasi")->toolId, "dremel");
}

class MachineShopTest : public TuningTest {
protected:
	/// A cylinder as the machine shop sees it.
	static PartData Cylinder(float spigotMm, float strokeMm = 51) {
		PartData part;
		part.id = "cil";
		part.category = "Cylinder";
		part.displacement = 110;
		part.stroke = strokeMm;
		part.spigotMm = spigotMm;
		return part;
	}
	std::vector<std::string> quotes;
	int total = 0;
};

TEST_F(MachineShopTest, BoresTheMouthUntilTheSpigotGoesIn) {
	const std::string mouth = "barenatura_imbocco_cilindro";
	const float stock = DatabaseManager::GetVehicle("allodola_ru3")->crankcaseMouthMm;
	const PartData cylinder = Cylinder(stock + 1);
	EXPECT_THAT(s->PendingRettificaFor(&cylinder, nullptr, quotes, total), ElementsAre(mouth));
	EXPECT_EQ(total, 50);

	// Bored before for a narrower one, or a racing crankcase: it still has to go in.
	s->state->machiningDone = {mouth};
	EXPECT_THAT(s->PendingRettificaFor(&cylinder, nullptr, quotes, total), ElementsAre(mouth));
	const PartPtr racing = DatabaseManager::GetPart("carter_sip_sip_evo");
	EXPECT_THAT(s->PendingRettificaFor(&cylinder, nullptr, racing.get(), true, quotes, total), ElementsAre(mouth));

	EXPECT_TRUE(s->SendToRettificaFor(&cylinder, nullptr));
	EXPECT_FLOAT_EQ(s->vehicle->crankcaseMouthMm, stock + 1);
	EXPECT_FALSE(s->SendToRettificaFor(&cylinder, nullptr));
	EXPECT_EQ(messages.back(), "Nessuna rettifica esterna richiesta");
}

TEST_F(MachineShopTest, BoresTheChamberForALongStroke) {
	const PartData cylinder = Cylinder(0, 54);
	s->save->money = 99;
	EXPECT_FALSE(s->SendToRettificaFor(&cylinder, nullptr));
	EXPECT_THAT(messages.back(), HasSubstr("servono 100 € (Camera: Ø 84,50 -> 96,50 mm"));
	EXPECT_EQ(s->save->money, 99);
	s->save->money = 100;
	EXPECT_TRUE(s->SendToRettificaFor(&cylinder, nullptr));
	EXPECT_EQ(s->save->money, 0);
	EXPECT_EQ(s->state->assembly->Get("barenatura_camera")->toolId, "rettifica_esterna");
	EXPECT_THAT(s->PendingRettificaFor(&cylinder, nullptr, quotes, total), IsEmpty());
	// A new crankcase of the stock kind is as small as the old one was.
	EXPECT_EQ(s->PendingRettificaFor(&cylinder, nullptr, nullptr, true, quotes, total).size(), 1u);
}
