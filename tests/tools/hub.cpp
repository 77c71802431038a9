/*
 * Follows one path through the menu scene, from the first start by way of a new career, the garage
 * and the engine rack to the settings and the saved games. Each press relies on the page that the
 * step before it left open, so the steps can't be reordered freely. Halfway it writes money and
 * scooters straight into the current save, for the later pages to show.
 */
#include "data/career/career_file.h"
#include "engine/core/scenes.h"
#include "hub/menu/hub_manager.h"
#include "support/gallery/showroom.h"
#include "support/picture_series.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

/// hub FOLDER [WIDTH HEIGHT] [PRESET]: pictures of every page of the hub's menu and of what opens over it.
int main(int argc, char** argv) {
	Tests::PictureSeries series(argc, argv);
	Tests::Driver& game = series.Play("MainMenu_And_GarageHub");
	series.Take("00_first_start");
	series.See("ENTRA IN OFFICINA", "01_career_start");
	series.See("Realismo", "02_career_realism");
	series.See("Guida del Maestro Meccanico", "03_career_guide");
	series.See("Inizia", "04_garage");
	series.See("GARE SU STRADA", "05_races");
	game.Click("Garage hub");
	series.See("RASTRELLIERA MOTORI · cambio motore", "06_rack_empty");
	series.See("SMONTA MOTORE COMPLETO", "07_unmount");
	series.See("SMONTA", "08_rack");
	series.See("Monta", "09_mount");
	game.Click("Si");
	game.Click("CHIUDI");

	// Taken after "Inizia" has begun the career, since the pointer is dereferenced at once.
	SaveData& career = *EncryptedLocalSaveManager::Current();
	career.money = 9000;
	for (const char* name : {"Freccia", "Nonna Pina"}) Tests::AddScooter(career, name);
	// The sale refers to the vehicle by its uid; this is the last one in the list.
	career.vehiclesOnSale.push_back(career.vehicles.back()->uid);
	series.See("COLLEZIONE PRIVATA · i tuoi mezzi", "10_collection");
	series.See("RINOMINA", "11_rename");
	game.Click("Annulla");
	series.See("Compra", "12_buy");
	series.See("Si", "13_collection_more");
	game.Click("✕");
	series.Take("14_garage_parked");
	game.Click("Menu principale");
	series.Take("15_main");
	series.See("IMPOSTAZIONI", "16_settings");
	series.See("Rimappa i comandi", "17_remapping");
	series.See("Tasto", "18_rebinding");
	for (int i = 0; i < 2; ++i) game.Key("escape"); // the question, then the page
	series.See("Diagnostica controller", "19_diagnostics");
	Engine::Scenes::First<MainMenuAndGarageHubManager>()->Show(pLoad);
	series.Take("20_saved_games");
}
