// Every card and screen can be read, and worked by pad and by touch, on every kind of screen.

#include "data/career/career_file.h"
#include "online/challenges/lobby.h"
#include "online/events/events_carousel.h"
#include "online/invitations/invite_banner.h"
#include "online/market/marketplace.h"
#include "online/market/sell_dialog.h"
#include "online/online_test.h"
#include "online/support/support_chat.h"
#include "support/legibility.h"

using namespace Torvella;
using namespace Torvella::Cloud;

namespace {

// The parameter is the width and height of the screen, so each test below runs once per size.
class OnlineScreens : public Tests::OnlineTest, public testing::WithParamInterface<std::pair<int, int>> {
protected:
	void SetUp() override {
		game.SetScreen(GetParam().first, GetParam().second);
		Tests::Driver::ThePad();
	}
	// Waits for a text that marks the screen, lets the layout settle and then checks the texts on
	// each canvas drawn in screen space. The trace names the screen in a failure, which would
	// otherwise point only into this helper. A failed ASSERT leaves Look, not the test that called
	// it.
	void Look(std::string_view shown) {
		SCOPED_TRACE(shown);
		ASSERT_TRUE(AwaitText(shown));
		game.Seconds(0.6); // the responsive adapter has been there
		for (const Engine::Canvas* canvas : Engine::Canvas::All())
			if (canvas->GetSpace() == Engine::Canvas::Space::Screen) Tests::ExpectWholeTexts(canvas->node());
	}
};

} // namespace

TEST_P(OnlineScreens, CanBeReadAndWorked) {
	// A minimum version of 42 brings up the forced update. It is lifted again before the button is
	// pressed, so that the same card can lead on to the sign-in.
	backEnd.Change([](Tests::Online::World& world) { world.config["min_version_code"] = 42; });
	CloudAuthScreen::Begin();
	Look("AGGIORNAMENTO OBBLIGATORIO");
	backEnd.Change([](Tests::Online::World& world) { world.config["min_version_code"] = 0; });
	game.PadClick("Azione");
	Look("ACCEDI A TORVELLA");
	// Pad and touch take turns from here on, so both get to work the cards. The fields are still
	// empty, which is what the message answers.
	game.Tap("Accedi");
	Look("Scrivi email (o codice) e password (almeno 6 caratteri).");
	game.PadClick("Registrati");
	Look("NUOVO PILOTA");
	game.Tap("Crea");
	Look("Nome, email valida e password di almeno 6 caratteri.");
	game.PadClick("Stai giocando su: PC WINDOWS  ·  guida Android / PC");
	Look("SU QUALE DISPOSITIVO GIOCHI?");
	game.PadClick("ANDROID");
	Look("Torvella_Android.apk");
	game.PadClick("Chiudi");
	game.Tap("Ho gia' un account");
	// A non-empty reason is what suspends the account. It has to be set before SignIn and cleared
	// before the second attempt, or SignInAndPlay would never become ready.
	backEnd.Change([&](Tests::Online::World& world) {
		world.AccountNamed(marco).suspended = "account disattivato per inattività";
	});
	SignIn();
	Look("ACCOUNT DISATTIVATO");
	backEnd.Change([&](Tests::Online::World& world) { world.AccountNamed(marco).suspended.clear(); });
	game.PadClick("Esci");
	SignInAndPlay();
	SupportChatUI::Open();
	Look("Nessun ticket");
	game.PadClick("Invia");
	Look("Scrivi la domanda.");
	game.PadClick("X");
	EXPECT_FALSE(game.Sees("ASSISTENZA 24/7"));
}

TEST_P(OnlineScreens, TheMarketAndItsNeighboursToo) {
	const std::string luca = backEnd.AddAccount("luca@example.it", "segreta", "Luca", 1000);
	backEnd.Change([&](Tests::Online::World& world) {
		world.events = {{{"kind", "gara"}, {"track", "ss163"}, {"title", "Notte sul lungomare"}, {"entry_fee", 10}}};
		Tests::Online::Account& seller = world.AccountNamed(luca);
		const Tests::Online::Json part = {{"uid", "a"}, {"part_id", "cil_polinighisa102"}, {"name", "Polinighisa 102"}};
		const Tests::Online::Json ofEngine = {{"uid", "b"}, {"block", "motore"}};
		// The parts must be in the seller's garage before they are listed: the sale finds its part
		// by uid "a", the engine listing finds its parts by the block "motore".
		Tests::Online::MarketCalls().at("garage_sync_parts")(world, seller, {{"p_items", {part, ofEngine}}});
		Tests::Online::MarketCalls().at("mp_sell_item")(world, seller, {{"p_local_uid", "a"}, {"p_price", 120}});
		// The stake of this duel is what the lobby later shows as ENTRA (100).
		Tests::Online::DuelCalls().at("duel_create")(
			world, seller, {{"p_class", "130"}, {"p_track", "ss163"}, {"p_stake_kind", "all_in_100"}});
		Tests::Online::MarketCalls().at("mp_create_engine_listing")(
			world, seller, {{"p_name", "Motore 130"}, {"p_block_uid", "motore"}, {"p_price", 500}});
	});
	SignInAndPlay();
	// The player needs a part of his own, both for the dialog and for the storage tab, which then
	// counts 1.
	const auto item = EncryptedLocalSaveManager::Current()->AddItem("cil_polinighisa102", 10);
	SellItemDialog::Show(item);
	Look("Certificazione del Maestro");
	game.PadClick("Chiudi");
	MarketplaceUI::Open();
	Look("MOTORE COMPLETO");
	game.PadClick("Scheda2");
	Look("1 pezzi vendibili");
	game.Tap("Chiudi");
	LiveRoomLobbyUI::Open();
	Look("ENTRA (100)");
	game.PadClick("Tipo");
	game.PadClick("ComeGuadagnare");
	Look("Saldo: ");
	game.PadClick("Chiudi");
	game.PadClick("Tipo"); // the pad is back in the lobby
	game.Tap("Chiudi");
	EventsCarouselUI::Open();
	Look("Notte sul lungomare");
	game.Tap("Chiudi");
	InviteAndEarnBanner::ShowQr();
	Look("INQUADRA PER SCARICARE");
	game.PadClick("Chiudi");
	EXPECT_FALSE(game.Sees("INQUADRA"));
}

// One squat screen of 1.6 to 1 and one long one of about 2.17 to 1, since texts run out of room
// differently on each.
INSTANTIATE_TEST_SUITE_P(Screens, OnlineScreens, testing::Values(std::pair(1280, 800), std::pair(2340, 1080)));
