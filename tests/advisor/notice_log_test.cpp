/*
 * Tests the master's log through posts, clicks and driven time: which notices are kept, when they
 * reach the screen, how the panel pages through them, and when a notice offers the way to a
 * repair. Notices go in through Post, directly or by way of a failing save or the manual. The
 * tests then read the log's counters, the texts in view and the state of named nodes. Most steps
 * need a frame or two to pass before the screen shows their effect.
 */
#include "advisor/notice_log.h"

#include <gmock/gmock.h>

#include "advisor/repair_routes.h"
#include "data/career/career_file.h"
#include "data/career/save_slots.h"
#include "data/career/workshop_file.h"
#include "data/rules/rule_database.h"
#include "engine/core/clock.h"
#include "engine_core/held_files.h"
#include "support/driver.h"
#include "ui_input/kits/cloud_ui.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

namespace {

class NoticeLog : public testing::Test {
protected:
	// The null is the route: a notice made this way offers no guide to a repair.
	static void Say(const std::string& text, const std::string& source = "") {
		MaestroAdviceCenter::Post(text, source, nullptr);
	}
	// The node has to be active, since the result of the search is used unchecked here and in
	// Usable.
	Engine::Rect At(std::string_view name) const {
		return Node::FindActive(name)->Get<Engine::UiTransform>()->OnScreen();
	}
	bool Usable(std::string_view name) const { return Node::FindActive(name)->Get<Engine::Button>()->Interactable(); }

	Tests::Driver game{"", {.pictures = false}};
};

} // namespace

TEST_F(NoticeLog, KeepsWhatIsNew) {
	Say("");
	EXPECT_EQ(MaestroAdviceCenter::Count(), 0);
	Say("Candela nera");
	Say("Candela nera");
	EXPECT_EQ(MaestroAdviceCenter::Unread(), 1);
	// A notice is dropped only when text and source both equal the newest one. The same text from
	// "Gara" is therefore new, and so is the plain one after it: 1, 2, 3.
	Say("Candela nera", "Gara");
	Say("Candela nera");
	EXPECT_EQ(MaestroAdviceCenter::Count(), 3);
}

TEST_F(NoticeLog, TellsOnceOfSavesThatFail) {
	const auto save = [&](bool possible) {
		std::filesystem::remove(EncryptedLocalSaveManager::FilePath());
		// A directory with something in it stands where the file should go, so the save can't be
		// written. It is cleared away again below, which leaves the next call a free path.
		if (!possible) std::filesystem::create_directories(EncryptedLocalSaveManager::FilePath() / "di traverso");
		SaveGameSystem::Save(false, "");
		std::filesystem::remove_all(EncryptedLocalSaveManager::FilePath());
		return MaestroAdviceCenter::Count();
	};
	const auto onScreen = [&] { return game.Sees("Salvataggio non riuscito, ore "); }; // the log is closed
	CloudUI::Toast("Premi ancora Esci per uscire lo stesso", 6);
	CloudUI::ToastAt(0.2f, "Montato ma sotto coppia", 12); // leaves room
	EXPECT_EQ(save(false), 1);
	EXPECT_THAT(MaestroAdviceCenter::Latest(),
				testing::MatchesRegex("Salvataggio non riuscito, ore ..:..: il file .+ \\(/.+\\)"));
	// The first toast lasts 6 seconds. At 5.9 the failure still waits behind it; at 6.1 it is on
	// screen. The other toast stands elsewhere and doesn't hold it up.
	game.Seconds(5.9);
	EXPECT_FALSE(onScreen()) << "it would cover the notice that stands there";
	game.Seconds(0.2);
	EXPECT_TRUE(onScreen());
	game.Seconds(12);
	// The second failure adds no entry and no toast.
	EXPECT_EQ(save(false), 1);
	game.Frames(2);
	EXPECT_FALSE(onScreen()) << "once";
	EXPECT_EQ(save(true), 1);
	// A tick is 100 ns, so 600,000,000 of them make 60 seconds. A save has worked in between and
	// the notice would carry a new time, so this failure is told again.
	Engine::Clock::SetVirtualUtc(Engine::Clock::UtcTicks() + 600'000'000); // a minute later
	EXPECT_EQ(save(false), 2);
	game.Frames(2);
	EXPECT_TRUE(onScreen());
}

TEST_F(NoticeLog, WhatIsNotSavedAtAllIsSaidOnScreen) {
	Engine::Files::WriteWhole(EncryptedLocalSaveManager::FilePath(), std::string_view("another's"));
	{
		// The files are held only while the save is loaded; the block ends before the frames run.
		const HeldFiles held;
		EncryptedLocalSaveManager::LoadOrCreate();
	}
	game.Frames(2);
	EXPECT_FALSE(MaestroAdviceCenter::PanelOpen());
	EXPECT_TRUE(game.Sees("in questa partita non si salva nulla. Chiudi il gioco e riaprilo."));
}

TEST_F(NoticeLog, ANoticeKeepsItsRouteWhenOldOnesGo) {
	const RepairGuide::Route route{"cambiare la candela", {RepairGuide::Step::Btn("Tab_CANDELA", "CANDELA")}};
	Say("Primo");
	MaestroAdviceCenter::Post("Candela bruciata", "", &route);
	// The log holds 20. "Primo", the notice with the route and 19 more make 21, so "Primo" drops
	// out and the one with the route moves from index 1 to 0. Its route has to move with it.
	for (int i = 0; i < MaestroAdviceCenter::MaxHistory - 1; ++i) Say("Avviso " + std::to_string(i));
	EXPECT_EQ(MaestroAdviceCenter::Count(), MaestroAdviceCenter::MaxHistory);

	MaestroAdviceCenter::Open(0);
	game.Frames(1);
	EXPECT_TRUE(game.Sees("1 / 20"));
	EXPECT_TRUE(game.Sees("Candela bruciata"));
	game.Click("Guidami alla riparazione");
	EXPECT_FALSE(MaestroAdviceCenter::PanelOpen());
	ASSERT_TRUE(RepairGuide::Active());
	EXPECT_EQ(RepairGuide::Current()->title, "cambiare la candela");

	// The route was meant for the scooter that was active before. Both the running guide and the
	// button in the notice have to go.
	EncryptedLocalSaveManager::LoadOrCreate()->activeVehicleUid = "another scooter";
	game.Frames(1);
	EXPECT_FALSE(RepairGuide::Active()) << "a sound one would be taken apart";
	MaestroAdviceCenter::Open(0);
	EXPECT_FALSE(Node::FindActive("GuidamiAllaRiparazione"));
}

TEST_F(NoticeLog, ASoundEngineIsNotTakenApartForTheOneBefore) {
	const OwnedVehiclePtr scooter = EncryptedLocalSaveManager::LoadOrCreate()->vehicles.front();
	scooter->SetFailure(EngineFailure::Seizure);
	// The failure and the need for repair are set together, so that the guide has something to
	// mend when it starts.
	WorkshopSaveSystem::StateFor(*scooter, *AllodolaSimDatabase::Load())->needsRepair = true;
	const auto route = RepairGuide::ForFailure(scooter->Failure());
	MaestroAdviceCenter::Post("Motore guasto", "", &*route);
	MaestroAdviceCenter::Open(0);
	game.Click("Guidami alla riparazione");
	game.Frames(1);
	EXPECT_TRUE(RepairGuide::Active());

	scooter->SetFailure(EngineFailure::None); // another one from the rack, or repaired in the classic garage
	game.Frames(1);
	EXPECT_FALSE(RepairGuide::Active());
	MaestroAdviceCenter::Open(0);
	EXPECT_FALSE(Node::FindActive("GuidamiAllaRiparazione"));

	scooter->SetFailure(EngineFailure::Seizure);
	// The failure is back, but with no engine in the scooter there is nothing to guide the player
	// to.
	scooter->engineItemUid.clear(); // it lies on the rack
	MaestroAdviceCenter::Open(0);
	EXPECT_FALSE(Node::FindActive("GuidamiAllaRiparazione"));
}

TEST_F(NoticeLog, TheBulbOpensTheNewest) {
	MaestroAdviceCenter::EnsureVisible();
	game.Frames(1);
	EXPECT_FALSE(Node::FindActive("IconaConsiglioMaestro")); // nothing to read yet
	Say("Primo avviso");
	Say("Secondo avviso");
	game.Frames(1);
	EXPECT_FALSE(MaestroAdviceCenter::PanelOpen()); // nothing pops up
	MaestroAdviceCenter::Reopen();
	// The overlay opens after the request but before the next frame, so the log has to hold back
	// although it was asked for.
	Node& overlay = CloudUI::Overlay("Collezione", 520);
	game.Frames(1);
	EXPECT_FALSE(MaestroAdviceCenter::PanelOpen());          // it would cover its buttons
	EXPECT_FALSE(Node::FindActive("IconaConsiglioMaestro")); // whose title it would cover
	overlay.Destroy();
	game.Frames(2);

	game.Click("IconaConsiglioMaestro");
	EXPECT_TRUE(game.Sees("2 / 2"));
	EXPECT_TRUE(game.Sees("1. Primo avviso\n\n2. Secondo avviso")); // a column shows what came before
	EXPECT_FALSE(Usable("Successivo"));
	EXPECT_FALSE(Node::FindActive("GuidamiAllaRiparazione"));
	EXPECT_EQ(MaestroAdviceCenter::Unread(), 0);
	game.Click("Precedente");
	EXPECT_TRUE(game.Sees("1 / 2"));
	EXPECT_FALSE(Usable("Precedente"));

	// With the panel open a new notice is turned to at once and counts as read, hence no unread
	// ones. The same icon then closes the panel.
	Say("Terzo avviso"); // shown at once
	EXPECT_TRUE(game.Sees("3 / 3"));
	EXPECT_EQ(MaestroAdviceCenter::Unread(), 0);
	game.Click("IconaConsiglioMaestro");
	EXPECT_FALSE(MaestroAdviceCenter::PanelOpen());
}

TEST_F(NoticeLog, TheManualBeginsAnewAfterItsLastTopic) {
	MaestroAdviceCenter::Reopen(); // with an empty log
	EXPECT_THAT(MaestroAdviceCenter::Latest(), testing::HasSubstr("Manuale 1/8 · Pressione gomme: Drag Race<"));
	// There are 8 topics. Reopening the empty log posts the first, and eight clicks go through 2
	// to 8 and back to 1. That makes 9 entries, since the repeated topic isn't the newest one when
	// it comes round.
	for (int i = 0; i < 8; ++i) game.Click("Manuale ▸");
	EXPECT_THAT(MaestroAdviceCenter::Latest(), testing::HasSubstr("Manuale 1/8"));
	EXPECT_EQ(MaestroAdviceCenter::Count(), 9);
}

/// However much came before it.
TEST_F(NoticeLog, TheOpenNoticeIsInView) {
	for (int i = 0; i < 8; ++i) MaestroAdviceCenter::NextManual();
	// The first, a middle and the last of the 8 notices: nothing, some and much text stands above
	// them.
	for (const int open : {0, 4, 7}) {
		MaestroAdviceCenter::Open(open);
		game.Frames(2);
		const auto& text = *Node::FindActive("Testo")->Get<Engine::Text>();
		// The column ends with the open notice, so the last bold tag marks where it begins.
		const size_t begins = text.GetText().rfind("<b>");
		const Engine::Rect page = At("Testo"), body = At("Corpo");
		const float unit = text.Transform().GetCanvas()->Scale();
		float from = 0, to = 0; // of the open notice, pixels from the bottom
		for (const auto& line : text.Layout().lines) {
			// Lines of earlier notices are passed over. `from` keeps the baseline of the open
			// notice's first line, with 0 meaning not found yet, and `to` ends on that of its last
			// line. Both are scaled by the canvas to match the rectangles.
			if (line.from < begins) continue;
			if (from == 0) from = page.y + line.baseline * unit;
			to = page.y + line.baseline * unit;
		}
		// The first line has to lie below the top of the visible body and the last one above its
		// bottom.
		EXPECT_LT(from, body.Max().y) << open;
		EXPECT_GT(to, body.y) << open;
	}
}
