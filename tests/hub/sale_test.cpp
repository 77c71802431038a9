/*
 * Tests the sale of scooters and engines against a back end that runs inside the test, from the
 * seller's windows to what arrives at the buyer. Each test signs in first; the seller then works
 * through the game, while the buyer's calls go straight to the back end's world. The list
 * vehiclesOnSale is what holds a scooter back: it is marked before the reply comes and cleared
 * only once it is known that the scooter is not for sale. Replies take time, so tests wait with
 * Await or AwaitText before they look.
 */
#include <set>

#include "data/career/career_file.h"
#include "hub/overlays/overlays.h"
#include "hub/overlays/sale.h"
#include "online/cloud/deliveries.h"
#include "online/market/marketplace.h"
#include "online/online_test.h"
#include "simulation/engine/build_factory.h"
#include "support/legibility.h"
#include "workshop_rules/economy/engine_rack.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Tests::BackEnd;
using Tests::Online::Json;

namespace {

class SaleTest : public Tests::OnlineTest {
protected:
	static SaveData& Career() { return *EncryptedLocalSaveManager::Current(); }
	// Runs the call directly on the world, past the game's own client, so the buyer needs no
	// second game.
	Json As(const std::string& account, const std::string& call, const Json& body) {
		Json reply;
		backEnd.Change([&](Tests::Online::World& world) {
			reply = Tests::Online::MarketCalls().at(call)(world, world.AccountNamed(account), body);
		});
		return reply;
	}
	// Rows are named after the uid and have buttons of the same names, so the row has to be found
	// first.
	Engine::Vec2 ButtonOf(const std::string& row, const std::string& name) {
		return Engine::Node::FindActive(row)->Child(name)->Get<Engine::UiTransform>()->OnScreen().Centre();
	}
	/// What the buyer's game makes of it.
	SavePtr BuyAsLuca() {
		const Json listings = As(luca, "mp_list", {{"p_mine", false}});
		EXPECT_EQ(listings.size(), 1u);
		As(luca, "mp_buy", {{"p_listing", listings[0]["id"]}});
		const std::string reply = As(luca, "garage_sync_parts", {{"p_items", Json::array()}}).dump();
		const SavePtr career = std::make_shared<SaveData>();
		Cloud::Deliveries::Apply(*career, *Cloud::MiniJson::Parse(reply));
		return career;
	}

	const std::string luca = backEnd.AddAccount("luca@example.it", "segreta", "Luca", 100000);
};

/// With a card to draw on.
class SalePhotoTest : public Tests::OnlineTest {
protected:
	SalePhotoTest() : OnlineTest(Tests::Driver::Options()) {}
};

} // namespace

TEST_F(SalePhotoTest, AScooterGoesOnSaleWithItsPicture) {
	SignInAndPlay();
	const OwnedVehiclePtr scooter = EncryptedLocalSaveManager::Current()->CreateVehicle("allodola_ru3", 100, 0);
	// Publishes without the window, hence without callbacks; the returned run tells when it is
	// done.
	const auto run = Cloud::CloudAuthScreen::I->Run(GarageCollectionUI::Publish(scooter, 100, "", nullptr, nullptr));
	ASSERT_TRUE(Await([&] { return run.Done(); }));
	backEnd.Change([&](Tests::Online::World& world) {
		ASSERT_EQ(world.photos.size(), 1u);
		const auto& [path, file] = *world.photos.begin();
		// The listing must point to the very file that was uploaded, not merely to some picture.
		const std::string address = world.listings.at(0).bundle["photo"];
		EXPECT_TRUE(address.ends_with("/storage/v1/object/public/" + path)) << address;
		const auto photo = Engine::Texture::FromPicture("Foto", Engine::AsBytes(file), {});
		ASSERT_TRUE(photo);
		EXPECT_EQ(photo->Width(), 800);
		const Engine::Bytes pixels = photo->Read();
		// A picture of one plain colour would have at most four different byte values, one for
		// each channel.
		EXPECT_GT(std::set<uint8_t>(pixels.begin(), pixels.end()).size(), 100u) << "something is to be seen";
	});
}

TEST_F(SaleTest, AWholeScooterChangesItsOwner) {
	SignInAndPlay();
	GarageCollectionUI::Open();
	game.Frames(2);
	game.Click("Vendi");
	EXPECT_TRUE(game.Sees("È il tuo unico mezzo"));

	// With a second scooter in the career the first refusal no longer applies.
	const OwnedVehiclePtr scooter = Career().CreateVehicle("allodola_ru3", 100, 0);
	scooter->nickname = "Rossa";
	// The signature is still there, but the bored crankcase outweighs it: neither the window nor
	// the listing may call the scooter certified.
	scooter->crankcaseBored = true;
	scooter->homologationSig = "void since that";
	GarageCollectionUI::RefreshOpen();
	backEnd.Fail("mp_create_vehicle_listing", BackEnd::Fault::Refuse);
	game.Frames(2);
	game.Click(ButtonOf(scooter->uid, "Vendi"));
	ASSERT_TRUE(game.Sees("VENDI INTERA · Rossa"));
	EXPECT_FALSE(game.Sees("Omologato per le Gare Ufficiali"));
	game.Click("Pubblica");
	// Marked already while the call is on its way, so the scooter cannot be used elsewhere
	// meanwhile. The refusal is a clear answer and frees it.
	EXPECT_THAT(Career().vehiclesOnSale, testing::ElementsAre(scooter->uid));
	ASSERT_TRUE(AwaitText("Non pubblicato: "));
	EXPECT_THAT(Career().vehiclesOnSale, testing::IsEmpty());
	game.Click("Pubblica");
	game.Click("Pubblica"); // is on its way already
	ASSERT_TRUE(AwaitText("Rossa in vendita a "));
	// One refused call and one that went through; a third would be the second of the two quick
	// clicks.
	EXPECT_EQ(backEnd.Count("mp_create_vehicle_listing"), 2);
	EXPECT_EQ(Json::parse(backEnd.LastBody("mp_create_vehicle_listing"))["p_bundle"]["certified"], false);
	EXPECT_TRUE(game.Sees("IN VENDITA sul Marketplace"));

	const SavePtr buyer = BuyAsLuca();
	ASSERT_EQ(buyer->vehicles.size(), 1u);
	EXPECT_EQ(buyer->vehicles[0]->nickname, "Rossa");
	game.Click("Chiudi");
	// The seller learns of the sale when the collection is opened again, and only then does the
	// scooter leave the career.
	GarageCollectionUI::Open();
	ASSERT_TRUE(AwaitText("Venduti e consegnati: "));
	EXPECT_FALSE(Career().FindVehicle(scooter->uid));
}

// Without a usable reply nobody knows whether the listing exists, so the scooter stays blocked.
// Were it freed, it could be used here while a buyer pays for it.
TEST_F(SaleTest, AScooterWhoseReplyWasLostStaysForSale) {
	SignInAndPlay();
	const OwnedVehiclePtr scooter = Career().CreateVehicle("allodola_ru3", 100, 0);
	for (const auto fault : {BackEnd::Fault::LoseReply, BackEnd::Fault::Double}) {
		GarageCollectionUI::Open();
		game.Frames(2);
		backEnd.Fail("mp_create_vehicle_listing", fault);
		game.Click(ButtonOf(scooter->uid, "Vendi"));
		game.Click("Pubblica");
		ASSERT_TRUE(AwaitText("Il mezzo resta bloccato"));
		EXPECT_THAT(Career().vehiclesOnSale, testing::ElementsAre(scooter->uid));
		// Now the market holds no listing. Opening the collection asks again, and that answer
		// frees the scooter.
		backEnd.Change([&](Tests::Online::World& world) { world.listings.clear(); });
		game.Click("Annulla");
		game.Click("Chiudi");
		GarageCollectionUI::Open();
		ASSERT_TRUE(Await([] { return Career().vehiclesOnSale.empty(); }));
		game.Click("Chiudi");
		// Leaves nothing on the seller's account for the second round to stumble over.
		backEnd.Change([&](Tests::Online::World& world) { world.AccountNamed(marco).parts.clear(); });
	}
}

TEST_F(SaleTest, AWithdrawnScooterIsFreeAgain) {
	SignInAndPlay();
	const std::string uid = Career().CreateVehicle("allodola_ru3", 100, 0)->uid;
	// Marked by hand with no listing behind it, as after a withdrawal that the game has not heard
	// of.
	Career().vehiclesOnSale = {uid};
	backEnd.Fail("mp_my_vehicle_sales", BackEnd::Fault::Cut);
	GarageCollectionUI::Open();
	// Waits for the call itself and then some frames more, so that its failure has been dealt
	// with. No answer must not be read as not for sale.
	ASSERT_TRUE(Await([&] { return backEnd.Count("mp_my_vehicle_sales") == 1; }));
	game.Frames(30);
	EXPECT_EQ(Career().vehiclesOnSale.size(), 1u) << "nobody knows";
	game.Click("Chiudi");
	GarageCollectionUI::Open();
	EXPECT_TRUE(Await([] { return Career().vehiclesOnSale.empty(); }));
}

TEST_F(SaleTest, AScooterWithdrawnOnTheMarketMayGoOnTheLift) {
	SignInAndPlay();
	const OwnedVehiclePtr scooter = Career().CreateVehicle("allodola_ru3", 100, 0);
	const auto run = Cloud::CloudAuthScreen::I->Run(GarageCollectionUI::Publish(scooter, 100, "", nullptr, nullptr));
	ASSERT_TRUE(Await([&] { return run.Done(); }));
	ASSERT_FALSE(GarageCollectionUI::MayGoOnLift(Career(), *scooter));
	// The collection is never opened here: the withdrawal on the market has to free the scooter by
	// itself.
	Cloud::MarketplaceUI::Open();
	game.Click("I MIEI ANNUNCI");
	ASSERT_TRUE(AwaitText("RITIRA ANNUNCIO"));
	game.Click("Ritira");
	game.Click("Si");
	EXPECT_TRUE(Await([&] { return GarageCollectionUI::MayGoOnLift(Career(), *scooter); }));
}

TEST_F(SaleTest, AnEngineIsSoldAsAWhole) {
	SignInAndPlay();
	std::string reason;
	const EngineBlockPtr block =
		EngineRack::Unmount(Career(), AllodolaBuildFactory::PlayerAllodola(Career()), "Da gara", reason);
	ASSERT_TRUE(block) << reason;
	EngineRackUI::Open();
	game.Frames(2);
	game.Click("Vendi");
	ASSERT_TRUE(game.Sees("VENDI IN BLOCCO"));
	game.Click("Prezzo");
	// Clears the suggested price, so that Ok meets an empty field.
	for (int i = 0; i < 8; ++i) game.Key("backspace");
	game.Click("Ok");
	EXPECT_TRUE(game.Sees("Scrivi un prezzo valido."));
	game.Click("Prezzo");
	game.Type("700");
	// The window stays open after the broken connection with the price still in it, so a second Ok
	// is enough. BuyAsLuca then finds one listing, not two.
	backEnd.Fail("mp_create_engine_listing", Tests::BackEnd::Fault::Cut);
	game.Click("Ok");
	ASSERT_TRUE(AwaitText("Collegamento interrotto"));
	game.Click("Ok");
	ASSERT_TRUE(AwaitText("Motore in vendita sul Marketplace e su Telegram."));

	const SavePtr buyer = BuyAsLuca();
	ASSERT_EQ(buyer->engineRack.size(), 1u);
	EXPECT_EQ(buyer->engineRack[0]->name, "Da gara");
	// The parts keep their uids on the way to the buyer.
	EXPECT_EQ(buyer->engineRack[0]->itemUids, block->itemUids);
}

TEST_F(SaleTest, ABrokenEngineIsMendedBeforeItIsSold) {
	SignInAndPlay();
	const OwnedVehiclePtr scooter = Career().CreateVehicle("allodola_ru3", 100, 0);
	scooter->SetFailure(EngineFailure::ConRod);
	scooter->failureCause = "biella spezzata";
	// Tells whether the sale window opened; a refusal shows only its reason.
	const auto sellScooter = [&] {
		GarageCollectionUI::AskSell(*Cloud::CloudAuthScreen::I, scooter, false, 2);
		game.Frames(2);
		return game.Sees("VENDI INTERA");
	};
	EXPECT_FALSE(sellScooter());
	EXPECT_TRUE(game.Sees("Motore da riparare: biella spezzata"));
	// Lets the first message fade, or the same words would be found again without the rack having
	// said them.
	game.Seconds(5);
	std::string reason;
	EngineRackUI::AskSell(*Cloud::CloudAuthScreen::I, EngineRack::Unmount(Career(), scooter, "Da gara", reason));
	game.Frames(2);
	EXPECT_TRUE(game.Sees("Motore da riparare: biella spezzata"));
	EXPECT_FALSE(game.Sees("VENDI IN BLOCCO"));
	// The failure goes with the engine, so the scooter alone may be sold.
	EXPECT_TRUE(sellScooter()) << "what broke is no longer in it";
}

TEST_F(SaleTest, TheQuestionsCanBeReadAndWorkedByPadAndTouch) {
	SignInAndPlay();
	Tests::Driver::ThePad();
	const OwnedVehiclePtr scooter = Career().CreateVehicle("allodola_ru3", 100, 0);
	std::string reason;
	// The engine comes from a scooter made just for this, so the one to be sold above keeps its
	// own.
	const EngineBlockPtr block =
		EngineRack::Unmount(Career(), Career().CreateVehicle("allodola_ru3", 100, 0), "Da gara", reason);
	// A squat screen of 1.6 to 1 and a long one of about 2.17 to 1. Both windows are cancelled
	// each time, so the same scooter and engine serve the second round too.
	for (const auto& [width, height] : {std::pair(1280, 800), {2340, 1080}}) {
		game.SetScreen(width, height);
		GarageCollectionUI::AskSell(*Cloud::CloudAuthScreen::I, scooter, false, 2);
		game.Seconds(0.6);
		Tests::ExpectWholeTexts("VendiMezzo");
		game.PadClick("Annulla");
		EXPECT_FALSE(game.Sees("VENDI INTERA"));
		EngineRackUI::AskSell(*Cloud::CloudAuthScreen::I, block);
		game.Seconds(0.6);
		Tests::ExpectWholeTexts("VendiMotore");
		game.Tap("Annulla");
		EXPECT_FALSE(game.Sees("VENDI IN BLOCCO"));
	}
}
