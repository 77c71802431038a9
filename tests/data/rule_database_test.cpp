/*
 * Checks the built-in rule database against fixed values, then the choice between it and a JSON
 * data file, then the conversion of old assembly records. Several tests share one default database
 * through Rules(), while the data-file test goes through Load and its cache and must put back the
 * global state that it changes. The migration tests build lists of installed nodes, run
 * MigrateAssembly on them, and look at the resulting records and at its return value, which tells
 * whether anything was converted.
 */
#include "data/rules/rule_database.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "data/engine_layout/engine_module1.h"
#include "data/engine_layout/engine_module2.h"
#include "engine/core/log.h"
#include "engine/core/resources.h"
#include "engine_core/temporary_folder.h"

using namespace Torvella;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

const AllodolaSimDatabase& Rules() {
	// Built at the first call and held until the program ends, so clearing the cache of Load does
	// not take it away from the tests that use it.
	static const DatabasePtr database = AllodolaSimDatabase::CreateDefault();
	return *database;
}

// Makes a record as an old save would hold it. The tool "vecchio" is a mark: a converted record
// that still carries it was made from this one.
InstalledPtr Installed(std::string nodeId, float nm = 0, TorqueVerdict torque = TorqueVerdict::NotRequired) {
	auto record = std::make_shared<InstalledNodeRecord>();
	record->nodeId = std::move(nodeId);
	record->toolId = "vecchio";
	record->appliedTorqueNm = nm;
	record->torque = torque;
	return record;
}

} // namespace

TEST(GarageEnvironment, PicksTheNarrowestTorqueWrench) {
	const GaragePtr garage = Rules().MotoGarage();
	EXPECT_EQ(garage->tools.size(), 27u);
	const struct {
		float nm;
		const char* tool;
	} cases[] = {
		{4.9f, ""}, {13, "dinamometrica_5_50"}, {50, "dinamometrica_5_50"}, {50.5f, "dinamometrica_20_250"}, {251, ""},
	};
	for (const auto& c : cases) {
		const WorkshopTool* tool = garage->TorqueWrenchFor(c.nm);
		// A null result is written as the empty string, so the table can also hold torques that no
		// wrench covers, 4.9 and 251. The upper limit belongs to the wrench: 50 still goes to the
		// first one, 50.5 to the second.
		EXPECT_EQ(tool ? tool->id : "", c.tool) << c.nm;
	}
	EXPECT_EQ(garage->ToolName("dremel"), "Dremel / fresa");
	// An unknown id comes back unchanged as its own name, so the caller gets some text to show in
	// either case.
	EXPECT_EQ(garage->ToolName("rettifica_esterna"), "rettifica_esterna") << "not in this garage";
}

TEST(RuleDatabase, FindsLevelsRidersAndRaces) {
	// Level takes a number or an id. A number without a level, such as 8 below, gives null and not
	// the nearest level.
	const LevelPtr tourer = Rules().Level(2), last = Rules().Level("lv7_hyperbore250");
	EXPECT_EQ(tourer->Label(), "2) Turismo Corsa Corta");
	EXPECT_EQ(tourer->crankPartId, "albero_allodola_originale_c43");
	EXPECT_THAT(tourer->recommendedMachining, ElementsAre("raccordatura_travasi"));
	EXPECT_THAT(tourer->requiredMachining, IsEmpty());
	EXPECT_FLOAT_EQ(Rules().Level(1)->PrimaryRatio(), 4.6f);
	EXPECT_FLOAT_EQ(last->PrimaryRatio(), 68.f / 30);
	EXPECT_FLOAT_EQ(last->CvMid(), 52);
	// A level without data gives 0, so the ratio can be asked for before anything is filled in.
	EXPECT_FLOAT_EQ(ElaborationLevel().PrimaryRatio(), 0);
	EXPECT_EQ(Rules().Level(8), nullptr);

	EXPECT_EQ(Rules().Race(RaceMode::CoastAmalfi)->id, "race_amalfi");
	EXPECT_THAT(Rules().Race("race_amalfi")->prizes, ElementsAre(2000, 1000, 500));
	EXPECT_TRUE(Rules().Race("race_testtune")->riskFree);
	EXPECT_THAT(Rules().Race("race_testtune")->prizes, IsEmpty());
	EXPECT_EQ(AllodolaSimDatabase().Race(RaceMode::Drag200), nullptr);
}

TEST(RuleDatabase, ReferencesResolve) {
	// Rules refer to each other by id strings, which the compiler cannot check: a mistyped one
	// would show only when a lookup finds nothing. The messages name the owner and the id that
	// failed.
	for (const LevelPtr& level : Rules().levels)
		for (const auto* list : {&level->requiredMachining, &level->recommendedMachining})
			for (const std::string& id : *list) EXPECT_TRUE(Rules().Machining(id)) << level->id << " " << id;
	for (const RiderPtr& rider : Rules().aiRiders) EXPECT_TRUE(Rules().Level(rider->levelId)) << rider->id;
	for (const RacePtr& race : Rules().races)
		for (const std::string& id : race->aiRiderIds) EXPECT_TRUE(Rules().Rider(id)) << race->id << " " << id;
	EXPECT_TRUE(Rules().Garage(Rules().Vudazaruzo()->garageEnvironmentId));
}

TEST(RuleDatabase, TakesADataFileOnlyWhenItIsRecent) {
	const TemporaryFolder folder;
	const std::filesystem::path shipped = Engine::Resources::Folder();
	Engine::Resources::SetFolder(folder.path);
	Engine::Log::SetPrinted(Engine::Log::Level(99)); // one file is broken on purpose
	// The rows build on each other, because a file stays until the next row replaces it; the row
	// without a file must therefore come first. Version 9 is passed over for the built-in data
	// with its 7 levels, version 10 is taken even with no levels at all, and text that breaks off
	// falls back to the built-in data whatever version it claims.
	const struct {
		const char* file;
		int version;
		size_t levels;
	} cases[] = {
		{nullptr, 10, 7},
		{R"({"version":9,"levels":[{"level":1}]})", 10, 7},
		{R"({"version":10,"levels":[]})", 10, 0},
		{R"({"version":11,"levels":[{"level":1}]})", 11, 1},
		{R"({"version":11,"levels":)", 10, 7},
	};
	for (const auto& c : cases) {
		if (c.file) Engine::Files::WriteWhole(folder / "AllodolaSim/AllodolaSimDatabase.json", c.file);
		// Load keeps its result, so without this each later row would get the database of the row
		// before it.
		AllodolaSimDatabase::ClearCache();
		const DatabasePtr loaded = AllodolaSimDatabase::Load();
		EXPECT_EQ(loaded->version, c.version) << c.file;
		EXPECT_EQ(loaded->levels.size(), c.levels) << c.file;
		EXPECT_EQ(AllodolaSimDatabase::Load(), loaded) << "made once";
	}
	Engine::Log::SetPrinted(Engine::Log::Level::Info);
	// Folder, log level and cache outlive this test. Without the clearing, later calls of Load
	// would still get the database made for the last row.
	Engine::Resources::SetFolder(shipped);
	AllodolaSimDatabase::ClearCache();
}

// -------------------------------------------------------------------------------------------------- old assemblies

TEST(MigrateAssembly, TurnsGroupsIntoSingleParts) {
	AssemblyProgress progress;
	progress.installed = {Installed("prigionieri", 20, TorqueVerdict::Ok), Installed("fasce"),
						  Installed("chiusura_carter", 14, TorqueVerdict::Ok),
						  Installed("testata", 15, TorqueVerdict::Ok)};
	// A fault set on the group, to see that it passes to the single rings made from it.
	progress.installed[1]->orientationOk = false;
	EXPECT_TRUE(AllodolaVudazaruzoData::MigrateAssembly(&progress));

	EXPECT_FALSE(progress.IsInstalled("prigionieri"));
	// The new records stand where their group stood: the studs take places 0 to 3 and the rings
	// the next two, which moves chiusura_carter from 2 to 6. The reference is taken only after the
	// call, because a growing vector may move its elements.
	const InstalledPtr& stud = progress.installed[0];
	EXPECT_EQ(stud->nodeId, "prigioniero_1");
	EXPECT_EQ(stud->toolId, "vecchio");
	EXPECT_EQ(stud->note, "migrato da prigionieri");
	EXPECT_EQ(stud->torque, TorqueVerdict::NotRequired);
	EXPECT_EQ(progress.installed[3]->nodeId, "prigioniero_4");
	EXPECT_FALSE(progress.Get("fascia_superiore")->orientationOk);

	// The torque moves from the case half to its nuts, which follow it with the other 30 fasteners.
	EXPECT_EQ(progress.installed[6]->nodeId, "chiusura_carter");
	EXPECT_EQ(progress.installed[6]->appliedTorqueNm, 0);
	EXPECT_EQ(progress.installed[7]->nodeId, "bullone_carter_01");
	// Forty fasteners follow the case half at 6, so the last one stands at 6 + 40 = 46.
	EXPECT_EQ(progress.installed[46]->nodeId, "dado_carter_10");
	EXPECT_EQ(progress.installed[46]->appliedTorqueNm, 14);
	EXPECT_EQ(progress.installed[46]->torque, TorqueVerdict::Ok);
	EXPECT_EQ(progress.Get("bullone_carter_10")->appliedTorqueNm, 0);

	EXPECT_EQ(progress.Get("dado_testata_4")->appliedTorqueNm, 15);
	EXPECT_FALSE(progress.IsInstalled("cuffia")) << "no plug in the head: the cowl was not on yet";

	const size_t count = progress.installed.size();
	EXPECT_FALSE(AllodolaVudazaruzoData::MigrateAssembly(&progress)) << "nothing is left to convert";
	EXPECT_EQ(progress.installed.size(), count);
}

TEST(MigrateAssembly, AddsLaterPartsWhereTheirNeighboursAreMounted) {
	// Engine built up to the clutch, in the terms of the time before gearbox and clutch were single parts.
	const std::set<std::string> later = EngineModule2Spec::NewNodes();
	AssemblyProgress progress;
	for (const NodePtr& node : Rules().Vudazaruzo()->Phase(3)) {
		if (node->id == "pacco_frizione") break;
		// Parts from the later list are left out here, and MigrateAssembly has to add them from
		// what is mounted around them.
		if (!node->optional && !later.contains(node->id)) progress.installed.push_back(Installed(node->id));
	}
	progress.Get("pignone_primaria")->appliedTorqueNm = 47;
	progress.Get("pignone_primaria")->torque = TorqueVerdict::Ok;
	EXPECT_TRUE(AllodolaVudazaruzoData::MigrateAssembly(&progress));

	// The 47 Nm set on the pinion now belong to its nut, and the pinion itself no longer asks for
	// a torque.
	EXPECT_EQ(progress.Get("dado_pignone")->appliedTorqueNm, 47);
	EXPECT_EQ(progress.Get("pignone_primaria")->torque, TorqueVerdict::NotRequired);
	EXPECT_TRUE(progress.IsInstalled("ribattino_6"));
	EXPECT_TRUE(progress.IsInstalled("biella"));
	// The list ended before the clutch pack, so its discs must not be added. The next part to
	// mount lies right behind what was there, which shows that filling in left no earlier step of
	// the phase open.
	EXPECT_FALSE(progress.IsInstalled("disco_acciaio_1"));
	EXPECT_EQ(Rules().Vudazaruzo()->NextToInstall(progress, 3)->id, "chiavetta_frizione");
}

TEST(MigrateAssembly, LeavesPresentAssembliesAlone) {
	AssemblyProgress empty;
	EXPECT_FALSE(AllodolaVudazaruzoData::MigrateAssembly(nullptr));
	EXPECT_FALSE(AllodolaVudazaruzoData::MigrateAssembly(&empty));
	EXPECT_THAT(empty.installed, IsEmpty());
	// An assembly already in single parts has nothing to convert. The temporary that owns it lives
	// until the end of this statement, so the raw pointer holds for the whole call.
	EXPECT_FALSE(
		AllodolaVudazaruzoData::MigrateAssembly(AssemblyProgress::FactoryAssembled(*Rules().Vudazaruzo()).get()));
}
