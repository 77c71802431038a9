/*
 * Checks that logged errors reach the back end sparingly and that the support chat answers. Errors
 * are written to the engine's log, game time is let pass, and the reports are read from the back
 * end's world. The chat is worked through its screen, signed out and signed in, with one refused
 * request.
 */
#include "online/online_test.h"
#include "online/support/agent_watchdog.h"
#include "online/support/support_chat.h"

#include "engine/core/log.h"
#include "engine/core/scenes.h"

using namespace Torvella;
using namespace Torvella::Cloud;
using testing::HasSubstr;
using testing::Not;
using Tests::BackEnd;
using Tests::Online::Json;

namespace {
class SupportTest : public Tests::OnlineTest {
protected:
	std::vector<Json> Reports() {
		std::vector<Json> reports;
		backEnd.Change([&](Tests::Online::World& world) { reports = world.errorReports; });
		return reports;
	}
};
} // namespace

TEST_F(SupportTest, ErrorsAreReportedOnceRarelyAndWithoutSecrets) {
	// Above the levels in use, so the errors made on purpose don't clutter the output. The setting
	// is global and is put back at the end.
	Engine::Log::SetPrinted(Engine::Log::Level(99));
	// Only this one may arrive: warnings and the watchdog's own errors are left out. It must also
	// outlast the 30 s until somebody signs in.
	Engine::Log::Error("[Prova] prima dell'accesso");
	Engine::Log::Warning("[Prova] solo un avviso");
	Engine::Log::Error("[Watchdog] se stesso");
	game.Seconds(30);
	SignInAndPlay();
	ASSERT_TRUE(Await([&] { return Reports().size() == 1; }));
	EXPECT_EQ(Reports()[0]["p_message"], "[Prova] prima dell'accesso");

	const std::string secret = CloudSession::AccessToken + " " + CloudSession::RefreshToken();
	// The same error twice makes one report, in which both tokens and the address have become an
	// ellipsis.
	for (int i = 0; i < 2; ++i) Engine::Log::Error("[Prova] " + secret + " di marco@example.it");
	game.Seconds(15);
	EXPECT_EQ(Reports().size(), 1u) << "20 s apart";
	game.Seconds(30);
	ASSERT_TRUE(Await([&] { return Reports().size() == 2; }));
	EXPECT_EQ(Reports()[1]["p_message"], "[Prova] … … di …");

	// Two reports have gone, so 23 of these 30 bring the total to its limit of 25.
	for (int i = 0; i < 30; ++i) Engine::Log::Error("[Prova] errore numero " + std::to_string(i));
	const auto sendOne = [&] {
		game.Seconds(21);
		std::this_thread::sleep_for(std::chrono::milliseconds(5));
	};
	for (int i = 0; i < 300 && Reports().size() < 25; ++i) sendOne();
	// Three more rounds, each longer than the 20 s gap, would bring a 26th report to light.
	for (int i = 0; i < 3; ++i) sendOne();
	EXPECT_EQ(Reports().size(), 25u);
	Engine::Log::SetPrinted(Engine::Log::Level::Info);
}

TEST_F(SupportTest, QuestionsAreAnswered) {
	SupportChatUI::Open();
	EXPECT_TRUE(game.Sees("Per scrivere all'assistenza entra col tuo account"));
	SignInAndPlay();
	SupportChatUI::Open();
	ASSERT_TRUE(AwaitText("Nessun ticket"));
	game.Click("Domanda");
	game.Type("no");
	game.Click("INVIA");
	EXPECT_TRUE(game.Sees("Scrivi la domanda."));
	game.Click("Domanda");
	// Quotes and backslashes must survive the way to the back end and back, which the reopened
	// chat shows at the end.
	game.Type("n va il \"gas\" \\o/");
	game.Click("INVIA");
	ASSERT_TRUE(AwaitText("Ticket #1 registrato."));
	EXPECT_TRUE(game.Sees("Ho registrato la tua richiesta"));
	backEnd.Fail("agents-squad", BackEnd::Fault::Refuse);
	game.Click("Domanda");
	game.Type("e adesso?");
	game.Click("INVIA");
	EXPECT_TRUE(AwaitText("L'assistenza non è raggiungibile ora (errore del server (500))"));
	game.Click("X");
	EXPECT_FALSE(game.Sees("ASSISTENZA 24/7"));
	SupportChatUI::Open();
	EXPECT_TRUE(AwaitText("Tu · ticket #1 (aperto)"));
	EXPECT_TRUE(game.Sees("\"gas\" \\o/"));
}
