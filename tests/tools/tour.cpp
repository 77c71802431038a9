// The standard pictures of the whole game.

#include <chrono>
#include <thread>

#include "classic/shell/game_app.h"
#include "data/career/workshop_file.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/scenes.h"
#include "online/account/cloud_auth_screen.h"
#include "online/challenges/lobby.h"
#include "online/market/marketplace.h"
#include "support/backend/online_content.h"
#include "support/dismantler.h"
#include "support/gallery/showroom.h"
#include "support/mechanic.h"
#include "support/picture_series.h"
#include "support/rider.h"
#include "workshop_drawers/shop/tuning_shop.h"
#include "workshop_rules/session/workshop_session.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Tests::PictureSeries;

namespace {

// The career has to be started first: the scooters go straight into the save that
// WorkshopSaveSystem::Main() returns, just before the collection opens.
void Hub(PictureSeries& series) {
	Tests::Driver& game = series.Play("MainMenu_And_GarageHub");
	series.Take("01_menu");
	series.See("ENTRA IN OFFICINA", "02_new_career");
	series.See("Inizia", "03_garage");
	series.See("GARE SU STRADA", "04_races");
	game.Click("Garage hub");
	SaveData& career = *WorkshopSaveSystem::Main();
	for (const char* name : {"Freccia", "Nonna Pina"}) Tests::AddScooter(career, name);
	series.See("COLLEZIONE PRIVATA · i tuoi mezzi", "05_collection");
}

// One game throughout, so money, items and removed parts carry over from step to step. The dyno
// comes early, while the engine is still whole, and the stripping last.
void Workshop(PictureSeries& series) {
	Tests::Driver& game = series.Play("Garage_Allodola_Workshop");
	const SessionPtr session = WorkshopSession::Current();
	session->save->money = 5000;
	series.Take("10_workshop");
	game.Click("BANCO PROVA");
	game.Seconds(1);
	game.Click("LANCIO");
	// The length of the pull isn't fixed here: the picture waits for the closing text, with 120 as
	// the limit.
	game.WaitFor("Lancio completato", 120);
	series.Take("11_dyno");
	game.Click("BANCO PROVA");
	series.See("CANDELA", "12_spark_plug");
	game.Click("NEGOZIO");
	game.Seconds(1);
	Engine::Scenes::First<TuningShopUI>()->SelectForTest(2, "scarico_proma_proma_classica");
	series.Take("13_shop");
	session->save->AddItem("cil_polinighisa102", 74)->used = true;
	session->save->AddItem("carburatore_dell_orto_dell_orto_phbl_24");
	series.See("INVENTARIO", "14_inventory");
	game.Click("REPARTI");
	game.Seconds(1);
	series.See("SubVerniciatura", "15_paint");
	game.Click("TELAIO");
	game.Seconds(1);
	Tests::Dismantler dismantler(game);
	for (const char* part : {"ALD_cofano_dx", "ALD_marmitta"}) dismantler.TakeOff(part);
	series.Take("16_lift");
	game.Click("MOTORE");
	Tests::Mechanic mechanic(game);
	mechanic.TakeApart(true);
	// At most 60 steps, fewer if StripStep returns false before. The work is done in the
	// condition, so the body stays empty.
	for (int i = 0; i < 60 && mechanic.StripStep(); ++i) {
	}
	series.Take("17_engine_apart");
}

void Porting(PictureSeries& series) {
	Tests::Driver& game = series.Play("Garage_Allodola_Workshop");
	// The tools are in the save before "DREMEL" is pressed, and the wait further down holds the
	// picture back until the porting page shows its measures.
	for (const char* tool : {"tool_dremel_kit", "attrezzi_frese_sferiche"})
		WorkshopSession::Current()->save->AddItem(tool);
	game.Click("NEGOZIO");
	game.Seconds(1);
	game.Click("DREMEL");
	game.WaitFor("MISURE AL CALIBRO - SCARICO");
	series.Take("20_porting");
	// Static, so it outlasts this game; main plays "Main" later and wants the garage there, not
	// the porting page.
	GameApp::OpenDremelFromWorkshop = false; // the classic garage is entered by its own door
}

// pendingRaceId is set before LoadNow, as the scene is loaded right there and the call itself
// doesn't say which race. The preset of level 3 is applied earlier still, in the workshop session
// that this change of scene leaves.
void Race(PictureSeries& series, const char* race, float metres, const char* name) {
	Tests::Driver& game = series.Play("Garage_Allodola_Workshop");
	WorkshopSession& session = *WorkshopSession::Current();
	session.ApplyLevelPreset(*session.db->Level(3));
	WorkshopSaveSystem::Sim()->pendingRaceId = race;
	Engine::Scenes::LoadNow(WorkshopSaveSystem::RaceScene);
	game.Seconds(1);
	if (game.Sees("PARTI SUBITO")) game.Click("PARTI SUBITO");
	Tests::Rider(game).RideTo(metres, 120);
	series.Snap(name);
}

// Fills the back end before the game starts, then signs in as one account and looks at what the
// other offers. `content` is declared after `backEnd` and so is destroyed before it.
void Online(PictureSeries& series) {
	Tests::BackEnd backEnd;
	const std::string marco = backEnd.AddAccount("marco@example.it", "segreta", "Marco", 500);
	const std::string luca = backEnd.AddAccount("luca@example.it", "segreta", "Luca", 1000);
	backEnd.Change([&](Tests::Online::World& world) {
		Tests::Online::Account& seller = world.AccountNamed(luca);
		// The uid and the price both come from this counter: parts 1, 2 and 3 are offered at 60,
		// 120 and 180.
		int number = 0;
		for (const char* part :
			 {"cil_polinighisa102", "scarico_proma_proma_classica", "carburatore_dell_orto_dell_orto_phbl_24"}) {
			const std::string uid = std::to_string(++number);
			const Tests::Online::Json item = {
				{"uid", uid}, {"part_id", part}, {"name", DatabaseManager::GetPart(part)->name}};
			// The part is synced first, because the sale names it just by the uid given here.
			Tests::Online::MarketCalls().at("garage_sync_parts")(world, seller, {{"p_items", {item}}});
			Tests::Online::MarketCalls().at("mp_sell_item")(world, seller,
															{{"p_local_uid", uid}, {"p_price", 60 * number}});
		}
		Tests::Online::DuelCalls().at("duel_create")(
			world, seller, {{"p_class", "130"}, {"p_track", "ss163"}, {"p_stake_kind", "all_in_100"}});
	});
	const Tests::OnlineContent content(backEnd);
	Tests::Driver& game = series.Play("MainMenu_And_GarageHub");
	/// Replies take real time.
	const auto await = [&](const std::function<bool()>& condition) {
		// Each round sleeps at least a millisecond of real time, so a reply gets five seconds or
		// more. After 5000 frames it gives up without an error, and the script goes on.
		for (int frame = 0; frame < 5000 && !condition(); ++frame) {
			game.Frames(1);
			std::this_thread::sleep_for(std::chrono::milliseconds(1));
		}
	};
	await([&] { return game.Sees("ACCEDI A TORVELLA"); });
	series.Take("30_sign_in");
	game.Click("EmailCodice");
	game.Type("marco@example.it");
	game.Click("Password");
	game.Type("segreta");
	game.Click("Accedi");
	await([] { return Cloud::CloudAuthScreen::Ready; });
	Cloud::MarketplaceUI::Open();
	// "ACQUISTA" alone isn't enough: the loading text could still be in the picture.
	await([&] { return game.Sees("ACQUISTA") && !game.Sees("Carico…"); });
	series.Take("31_market");
	game.Click("Chiudi");
	Cloud::LiveRoomLobbyUI::Open();
	// The 100 matches the stake of the duel created above.
	await([&] { return game.Sees("ENTRA (100)"); });
	series.Take("32_duels");
}

} // namespace

/// tour FOLDER [WIDTH HEIGHT] [PRESET]: all scenes and drawers, each kind of race, the online screens. `bench`,
/// `drawers`, `hub` and `lift` write more of their corner, `shot` any one scene.
int main(int argc, char** argv) {
	PictureSeries series(argc, argv);
	Hub(series);
	Workshop(series);
	Porting(series);
	Race(series, "race_drag200", 60, "21_drag_strip");
	Race(series, "race_circuito", 250, "22_circuit");
	Race(series, "race_amalfi", 900, "23_coast");
	series.Play("Main");
	series.Take("24_classic_garage");
	Online(series);
}
