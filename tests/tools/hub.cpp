#include <cstdio>
#include <cstdlib>

#include "data/career/career_file.h"
#include "engine/core/scenes.h"
#include "hub/menu/hub_manager.h"
#include "support/driver.h"
#include "support/gallery_showroom.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

/// hub FOLDER [WIDTH HEIGHT] [PRESET]: pictures of every page of the hub's menu and of what opens over it.
int main(int argc, char** argv) {
	if (argc < 2) return std::puts("hub FOLDER [WIDTH HEIGHT] [PRESET]"), 1;
	const std::filesystem::path folder = argv[1];
	std::filesystem::create_directories(folder);
	Tests::Driver::Options options{.preset = argc > 4 ? std::atoi(argv[4]) : 3};
	if (argc > 3) options.width = std::atoi(argv[2]), options.height = std::atoi(argv[3]);
	Tests::Driver game("MainMenu_And_GarageHub", options);
	const auto take = [&](const std::string& name) {
		game.MouseTo({5, 5});
		game.Seconds(0.6);
		game.Picture(folder / (name + ".png"));
		std::puts(name.c_str());
	};
	const auto see = [&](const char* press, const std::string& name) {
		game.Click(press);
		take(name);
	};

	take("00_first_start");
	see("ENTRA IN OFFICINA", "01_career_start");
	see("Realismo", "02_career_realism");
	see("Guida del Maestro Meccanico", "03_career_guide");
	see("Inizia", "04_garage");
	see("GARE SU STRADA", "05_races");
	game.Click("Garage hub");
	see("RASTRELLIERA MOTORI · cambio motore", "06_rack_empty");
	see("SMONTA MOTORE COMPLETO", "07_unmount");
	see("SMONTA", "08_rack");
	see("Monta", "09_mount");
	game.Click("Si");
	game.Click("CHIUDI");

	SaveData& career = *EncryptedLocalSaveManager::Current();
	career.money = 9000;
	for (const char* name : {"Freccia", "Nonna Pina"}) Tests::AddScooter(career, name);
	career.vehiclesOnSale.push_back(career.vehicles.back()->uid);
	see("COLLEZIONE PRIVATA · i tuoi mezzi", "10_collection");
	see("RINOMINA", "11_rename");
	game.Click("Annulla");
	see("Compra", "12_buy");
	see("Si", "13_collection_more");
	game.Click("✕");
	take("14_garage_parked");
	game.Click("Menu principale");
	take("15_main");
	see("IMPOSTAZIONI", "16_settings");
	see("Rimappa i comandi", "17_remapping");
	see("Tasto", "18_rebinding");
	for (int i = 0; i < 2; ++i) game.Key("escape"); // the question, then the page
	see("Diagnostica controller", "19_diagnostics");
	Engine::Scenes::First<MainMenuAndGarageHubManager>()->Show(pLoad);
	take("20_saved_games");
}
