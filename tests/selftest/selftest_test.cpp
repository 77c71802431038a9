/*
 * Checks the self-test's own tools: how a line formats its figures, where a trace is written and
 * what a dyno run returns when the engine cannot pull.
 */
#include "selftest/selftest.h"

#include "data/data_test.h"
#include "engine/core/resources.h"
#include "selftest/line.h"
#include "selftest/runs/workshop_runs.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using namespace Torvella::AllodolaSim::AllodolaSimSelfTest;

class SelfTestTest : public DataTest {};

TEST_F(SelfTestTest, ALineShowsItsFigures) {
	// A plain {0.0} writes a decimal point and {it 0.0} a comma; a float sum such as 1.18 + 0.05
	// must not show its rounding error.
	EXPECT_EQ(Line("{} in {0.0} s, {it 0.0} CV, {}, {} m", std::string("Marco"), 23.96f, 8.4f, true, 1.18f + 0.05f),
			  "Marco in 24.0 s, 8,4 CV, True, 1.23 m");
	EXPECT_EQ(R("Squish", false, "1.70 mm").ToString(), "[ERRORE] Squish – 1.70 mm");
	EXPECT_EQ(R("Squish", true, "1.50 mm").ToString(), "[OK] Squish – 1.50 mm");
	EXPECT_EQ(I("Banco", "8.4 CV").ToString(), "[INFO] Banco – 8.4 CV");
}

TEST_F(SelfTestTest, ATraceMakesItsFolderAndMayFail) {
	const std::filesystem::path content = Engine::Resources::Folder();
	std::filesystem::create_directory(folder / "content");
	Engine::Resources::SetFolder(folder / "content");
	WriteTrace("prova.txt", {"uno", "due"});
	EXPECT_EQ(Engine::Files::ReadText(folder / "Logs/prova.txt"), "uno\ndue\n");

	// A file named Logs now stands where the folder would go, so the trace cannot be written and
	// leaves one log entry.
	std::filesystem::remove_all(folder / "Logs");
	Engine::Files::WriteWhole(folder / "Logs", std::string_view("in the way"));
	WriteTrace("prova.txt", {"uno"});
	EXPECT_EQ(log.size(), 1u);
	// The content folder is shared by the whole process, so later tests need the old one back.
	Engine::Resources::SetFolder(content);
}

TEST_F(SelfTestTest, ARefusedPullGivesNoPower) {
	const DatabasePtr db = AllodolaSimDatabase::CreateDefault();
	const SessionPtr session = TempSession(db, db->Level(3));
	EXPECT_GT(DynoRun(*session, 3, 90), 14);
	session->state->assembly->Remove("volano");
	EXPECT_EQ(DynoRun(*session, 3, 90), -1);
}
