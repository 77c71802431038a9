/*
 * Checks what opening the workshop does with a career on disk: which state it takes over, what it
 * puts right and what ends it. Sessions opened one after the other share the cached save and
 * state, so a change made through the first is seen by the next. Only after both caches are reset
 * does an opened session show what was really written. The last tests check what Rebuild derives
 * from the mounted parts.
 */
#include "data/career/career_file.h"
#include "data/career/save_slots.h"
#include "data/career/workshop_file.h"
#include "workshop_rules/master/advisor_hooks.h"
#include "workshop_rules/workshop_test.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

/// The workshop as the game opens it, with a career on disk.
class SessionTest : public DataTest {
protected:
	SessionTest() {
		// The save systems are static, so a career left in memory would otherwise be taken for
		// this test's own.
		SaveGameSystem::ResetForTests();
		WorkshopSaveSystem::ResetCache();
		EncryptedLocalSaveManager::LoadOrCreate();
	}
	~SessionTest() override {
		// One test's hook refers to a local vector that is gone by now, so nothing may be posted
		// through it any more.
		MaestroAdviceCenter::Post.Set(nullptr);
		WorkshopSession::SetCurrent(nullptr);
		SaveGameSystem::ResetForTests();
		WorkshopSaveSystem::ResetCache();
	}
};

TEST_F(SessionTest, EndsWithItsCareer) {
	WorkshopSession::Open();
	WorkshopSaveSystem::SaveAll();
	EXPECT_TRUE(WorkshopSession::Current());
	EncryptedLocalSaveManager::LoadOrCreate();
	// Loading a career closes the open session, which would otherwise go on working on the old
	// one.
	EXPECT_FALSE(WorkshopSession::Current());
}

TEST_F(SessionTest, FreesStrayItemsWhenItOpens) {
	std::vector<std::string> notices;
	MaestroAdviceCenter::Post.Set([&](const std::string& text, const std::string& source, const RepairGuide::Route*) {
		notices.push_back(source + ": " + text);
	});
	const SessionPtr first = WorkshopSession::Open();
	const ItemPtr lost = first->save->AddItem("gasket_04");
	lost->installedOnVehicleUid = first->vehicle->uid;
	// A label that isn't empty is what marks a replacement as open. Its parts may be halfway
	// between inventory and vehicle, so the stray item has to wait.
	first->state->assembly->replaceLabel = "cilindro"; // while a replacement is open nobody touches the inventory
	WorkshopSession::Open();
	EXPECT_TRUE(notices.empty() && lost->IsInstalled());

	first->state->assembly->replaceLabel.clear();
	EXPECT_FALSE(std::filesystem::exists(WorkshopSaveSystem::FilePath()));
	const SessionPtr second = WorkshopSession::Open();
	EXPECT_EQ(WorkshopSession::Current(), second);
	EXPECT_EQ(notices.size(), 1u);
	EXPECT_THAT(notices, Contains(HasSubstr("Inventario: Ho rimesso nell'Inventario: ")));
	EXPECT_FALSE(lost->IsInstalled());
	// Putting the item right changes only what is in memory; opening the workshop writes no file.
	EXPECT_FALSE(std::filesystem::exists(WorkshopSaveSystem::FilePath()));
}

TEST_F(SessionTest, AWholeEngineWantsNoMachining) {
	const SessionPtr first = WorkshopSession::Open();
	std::vector<std::string> quotes;
	int total = 0;
	AllodolaBuildFactory::InstallEngine(*first->save, *first->vehicle, "cil_quattrinim200"); // won in a challenge
	// Kept so that the very same part can go back on below, with all its data.
	const InstalledPtr cylinder = first->state->assembly->Get("cilindro");
	first->state->assembly->Remove("cilindro");
	EXPECT_FALSE(WorkshopSession::Open()->PendingRettifica(quotes, total).empty()) << "it isn't on yet";
	first->state->assembly->installed.push_back(cylinder);
	// The same cylinder needs no machining once it is on: the work is asked for only while it
	// still has to be fitted.
	EXPECT_TRUE(WorkshopSession::Open()->PendingRettifica(quotes, total).empty());
}

TEST_F(SessionTest, OpenReplacementOutlivesTheGame) {
	const SessionPtr session = WorkshopSession::Open();
	const int steps = session->StartReplacement("testata", {"testata"}, "");
	std::string reason;
	ASSERT_TRUE(session->Remove(*session->NextReplacementRemoval(), reason));

	// Both caches have to go, or the next session would get the state from memory and prove
	// nothing about the disk. The differing state pointers below confirm it.
	WorkshopSaveSystem::ResetCache();
	SaveGameSystem::ResetForTests();
	EncryptedLocalSaveManager::LoadOrCreate();
	const SessionPtr again = WorkshopSession::Open();
	EXPECT_NE(again->state, session->state);
	EXPECT_EQ(again->ReplacementLabel(), "testata");
	EXPECT_EQ(again->ReplacementTotal(), steps);
	// One part came off before the restart: the total stays the same and one step fewer is left.
	EXPECT_EQ(again->ReplacementLeft(), steps - 1);
}

TEST_F(SessionTest, TheStockCarburettorKeepsNoJetOfAnother) {
	const SessionPtr session = WorkshopSession::Open();
	session->vehicle->jetRatio = 0.85f;
	// The stock carburettor has a fixed jetting, so a ratio of 0.85 left from another one goes
	// back to 1 on opening.
	EXPECT_EQ(WorkshopSession::Open()->vehicle->jetRatio, 1);
}

using DerivedStateTest = WorkshopTest;

TEST_F(DerivedStateTest, FollowsTheInstalledParts) {
	// Reads the assembly afresh at each call, as Rebuild changes the gates.
	const auto gates = [this] { return s->state->assembly->gates; };
	EXPECT_TRUE(gates().empty());
	AllodolaBuildFactory::InstallPart(*s->save, *s->vehicle, "frizione_vari_frizione_4_dischi");
	s->Rebuild();
	EXPECT_THAT(gates(), ElementsAre("frizione_4_dischi"));
	AllodolaBuildFactory::InstallPart(*s->save, *s->vehicle, "frizione_allodola_3_dischi_originale");
	s->Rebuild();
	EXPECT_TRUE(gates().empty());

	EXPECT_EQ(s->GearOverallRatio(0), 0);
	EXPECT_GT(s->GearOverallRatio(1), s->GearOverallRatio(4));
	// There are four gears: 9 is held to the fourth, and 0 is neutral with a ratio of 0.
	EXPECT_EQ(s->GearOverallRatio(9), s->GearOverallRatio(4));
	s->build->jetBaseNeed = 100.5f;
	// The half is dropped: 100.5 gives jet 100, not 101.
	EXPECT_EQ(s->CurrentJet(), 100);
	EXPECT_EQ(s->InstalledName(PartCategory::Exhaust), std::nullopt);
}

TEST_F(DerivedStateTest, TheHeadGoesOnCoolingWhilePartsAreChanged) {
	s->state->chtResidualC = 190; // as it was last saved
	s->diag->thermal.chtC = 60;
	s->Rebuild();
	// The live temperature wins over the saved 190, or changing a part would heat up a head that
	// had already cooled to 60.
	EXPECT_EQ(s->diag->thermal.chtC, 60);
}
