/*
 * Plays signing in as a player does: the tests type and click through the driver while a test back
 * end answers, or fails on demand. The outcome is read from the texts on the screen, from
 * CloudAuthScreen::Ready and from CloudSession. Restart() closes and reopens the game and leaves
 * it signed out until Begin() is called, which is how the tests tell a stored account from a typed
 * one.
 */
#include "engine/core/device.h"
#include "engine/core/http.h"
#include "engine/core/loop.h"
#include "engine/input/devices.h"
#include "online/account/app_version_gate.h"
#include "online/online_test.h"

using namespace Torvella;
using namespace Torvella::Cloud;
using Tests::BackEnd;

namespace {
class AccountTest : public Tests::OnlineTest {};
} // namespace

TEST_F(AccountTest, SignsInByEmailAndComesBackWithTheStoredAccount) {
	SignIn("marco@example.it", "sbagliata");
	EXPECT_TRUE(AwaitText("email o password non corrette"));
	game.Click("Password");
	game.HoldKey("backspace", 2);
	// The wrong password has nine letters, so these strokes alone would empty the field.
	for (int i = 0; i < 12; ++i) game.Key("backspace");
	game.Type("segreta");
	game.Click("Accedi");
	ASSERT_TRUE(Await([] { return CloudAuthScreen::Ready; }));
	EXPECT_FALSE(game.Sees("ACCEDI"));
	EXPECT_EQ(CloudSession::DisplayName(), "Marco");

	game.Restart("");
	EXPECT_FALSE(CloudAuthScreen::Ready);
	CloudAuthScreen::Begin();
	ASSERT_TRUE(Await([] { return CloudAuthScreen::Ready; }));
	// One call for the sign-in by form and one for the stored account; the refused password adds
	// none.
	EXPECT_EQ(backEnd.Count("bind_device"), 2);
}

TEST_F(AccountTest, APasswordManagerTypesAllAtOnce) {
	CloudAuthScreen::Begin();
	ASSERT_TRUE(AwaitText("ACCEDI A TORVELLA"));
	game.Click("EmailCodice");
	// All four events arrive before a single frame runs. The tab has to take effect between the
	// two texts, or the password would land in the email field and be readable there.
	Engine::Input::Feed::Text("marco@example.it");
	Engine::Input::Feed::Key("tab", true);
	Engine::Input::Feed::Text("segreta");
	Engine::Input::Feed::Key("enter", true);
	game.Frames(1);
	EXPECT_TRUE(game.Sees("marco@example.it"));
	EXPECT_FALSE(game.Sees("segreta"));
	EXPECT_TRUE(Await([] { return CloudAuthScreen::Ready; }));
}

TEST_F(AccountTest, NoFileHoldsPasswordOrToken) {
	SignInAndPlay();
	// Copied while the session is signed in, to have something to search for after the restart.
	const std::string secrets[] = {"segreta", CloudSession::AccessToken, CloudSession::RefreshToken()};
	game.Restart("");
	int files = 0;
	for (const auto& entry : std::filesystem::recursive_directory_iterator(game.DataFolder())) {
		if (!entry.is_regular_file()) continue;
		const std::string text = Engine::Files::ReadText(entry.path());
		for (const std::string& secret : secrets) EXPECT_EQ(text.find(secret), text.npos) << entry.path();
		++files;
	}
	// An empty or wrong folder would hold no secret either, so the search must have met some
	// files.
	EXPECT_GT(files, 3);
}

TEST_F(AccountTest, SignsInByCustomerCode) {
	std::string code;
	backEnd.Change([&](Tests::Online::World& world) { code = world.AccountNamed(marco).code; });
	// Swaps the first three characters for "tv ", so a code such as TV-1234 is typed as "tv 1234".
	SignIn("tv " + code.substr(3));
	EXPECT_TRUE(Await([] { return CloudAuthScreen::Ready; }));
}

TEST_F(AccountTest, ANewPilotIsAskedForWhatIsMissing) {
	backEnd.Change([](Tests::Online::World& world) { world.confirmByEmail = true; });
	CloudAuthScreen::Begin();
	ASSERT_TRUE(AwaitText("Registrati"));
	game.Click("Registrati");
	game.Click("Crea");
	EXPECT_TRUE(game.Sees("Nome, email valida e password di almeno 6 caratteri."));
	for (const auto& [field, text] :
		 {std::pair("Nome", "Luca"), {"Email", "luca@example.it"}, {"Password", "123456"}}) {
		game.Click(field);
		game.Type(text);
	}
	game.Click("Crea");
	ASSERT_TRUE(AwaitText("CONTROLLA LA TUA EMAIL"));
	// Takes the place of opening the link in the email.
	backEnd.Change([](Tests::Online::World& world) { world.FindAccount("luca@example.it")->confirmed = true; });
	game.Click("Ho confermato: accedi");
	EXPECT_TRUE(game.Sees("ACCEDI A TORVELLA"));
}

TEST_F(AccountTest, WhatTheBackEndSaysDecidesWhichCardComes) {
	// Copies its arguments into the change, which runs after set() has returned.
	const auto set = [](const char* column, Tests::Online::Json value) {
		return [=](Tests::Online::World& world) { world.config[column] = value; };
	};
	// Both obstacles at once: maintenance has to be shown first, and the version of 41 against a
	// required 42 once that is over. At a required 41 the same version is enough.
	backEnd.Change(set("min_version_code", 42));
	backEnd.Change(set("app_status", "manutenzione"));
	CloudAuthScreen::Begin();
	ASSERT_TRUE(AwaitText("Stiamo aggiornando i server. Riprova fra poco."));
	backEnd.Change(set("app_status", "beta"));
	game.Click("Riprova");
	ASSERT_TRUE(AwaitText("Questa versione (41) non e' piu' supportata: serve almeno la 42."));
	backEnd.Change(set("min_version_code", 41));
	game.Click("Scarica l'aggiornamento"); // without an address it checks again
	EXPECT_TRUE(AwaitText("ACCEDI A TORVELLA"));
}

TEST_F(AccountTest, AnAddressThatNoBrowserOpensIsCopied) {
	backEnd.Change([](Tests::Online::World& world) {
		world.config["min_version_code"] = 42;
		world.config["apk_url"] = "nessun indirizzo";
	});
	CloudAuthScreen::Begin();
	ASSERT_TRUE(AwaitText("AGGIORNAMENTO OBBLIGATORIO"));
	game.Click("Scarica l'aggiornamento");
	EXPECT_TRUE(game.Sees("Il browser non si apre: indirizzo copiato, incollalo lì."));
	EXPECT_EQ(Engine::Device::Clipboard(), "nessun indirizzo");
	// This outlives the test, and a later one would find the address still set.
	AppVersionGate::LastApkUrl.clear();
}

TEST_F(AccountTest, ASuspendedAccountStaysOutside) {
	backEnd.Change(
		[&](Tests::Online::World& world) { world.AccountNamed(marco).suspended = "account sospeso fino al 3 maggio"; });
	SignIn();
	ASSERT_TRUE(AwaitText("Account sospeso fino al 3 maggio."));
	EXPECT_FALSE(CloudAuthScreen::Ready);
	game.Click("Esci dall'account");
	EXPECT_TRUE(game.Sees("ACCEDI A TORVELLA"));
	// Without the token the next start can't slip in with the suspended account.
	EXPECT_EQ(CloudSession::RefreshToken(), "");
}

TEST_F(AccountTest, WithoutConnectionTheGameGoesOnOffline) {
	for (const auto fault :
		 {BackEnd::Fault::Cut, BackEnd::Fault::NoJson, BackEnd::Fault::Empty, BackEnd::Fault::Refuse}) {
		backEnd.Fail("app_config", fault);
		CloudAuthScreen::Begin();
		ASSERT_TRUE(AwaitText("Senza rete: giochi senza account."));
		// Offline counts as ready too: the player gets into the game, just without an account.
		EXPECT_TRUE(CloudAuthScreen::Ready && CloudSession::Offline);
		game.Restart("");
	}
}

TEST_F(AccountTest, AConnectionThatBreaksOffOnTheWayInLetsTheGameGoOn) {
	SignInAndPlay();
	for (const char* call : {"token", "bind_device", "me_profile"}) {
		SCOPED_TRACE(call);
		game.Restart("");
		backEnd.Fail(call, BackEnd::Fault::Cut, 10); // the wallet asks, too
		CloudAuthScreen::Begin();
		ASSERT_TRUE(AwaitText("Senza rete: giochi con l'ultimo accesso."));
		EXPECT_TRUE(CloudAuthScreen::Ready && CloudSession::Offline);
		// Ends what is left of the ten failures, so that the next round fails only at its own
		// call.
		backEnd.Resume();
	}
}

TEST(AccountCodeTest, CustomerCodesAreWrittenInOneWay) {
	// Blanks go, letters become capitals, and one dash follows the TV whether or not it was typed.
	for (const auto& [typed, code] : {std::pair("tv 12 34", "TV-1234"), {" tv-ab12 ", "TV-AB12"}, {"TVX9", "TV-X9"}})
		EXPECT_EQ(CloudAuthScreen::NormalizeCode(typed), code);
}

TEST(WithoutBackEndTest, TheGameIsWholeOffline) {
	Tests::Driver game("", {.pictures = false});
	CloudAuthScreen::Begin();
	// Ready within Begin() itself, without a frame, and no sign-in screen is made.
	EXPECT_TRUE(CloudAuthScreen::Ready);
	EXPECT_FALSE(CloudAuthScreen::I);
}

TEST(BackEndOnAPortTest, WaitsForAGameThatLoadsSlowly) {
	// The temporary back end is gone at the end of this line and leaves a port number that was
	// free a moment ago, which the next line asks for.
	const std::string free = BackEnd().Url();
	const BackEnd backEnd(std::stoi(free.substr(free.rfind(':') + 1)));
	const auto call = Engine::Http::Send({.url = backEnd.Url() + "/rest/v1/app_config"});
	Engine::Loop::Frame(0.01, false); // connects; the request follows between two later frames
	// The connection stands open for 1.5 s without a request. The back end has to wait for it; any
	// status above 0 then shows that a reply came.
	std::this_thread::sleep_for(std::chrono::milliseconds(1500));
	while (!call->Done()) Engine::Loop::Frame(0.01, false);
	EXPECT_GT(call->status, 0);
}
