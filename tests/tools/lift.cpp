#include <cstdio>
#include <cstdlib>

#include "engine/core/scenes.h"
#include "support/dismantler.h"
#include "workshop_scene/lift/engine_mounting/frame_engine_mounter.h"

using namespace Torvella;

/// lift FOLDER [WIDTH HEIGHT] [PRESET]: pictures of the scooter as it comes apart on the lift.
int main(int argc, char** argv) {
	if (argc < 2) return std::puts("lift FOLDER [WIDTH HEIGHT] [PRESET]"), 1;
	const std::filesystem::path folder = argv[1];
	std::filesystem::create_directories(folder);
	Tests::Driver::Options options{.preset = argc > 4 ? std::atoi(argv[4]) : 3};
	if (argc > 3) options.width = std::atoi(argv[2]), options.height = std::atoi(argv[3]);
	Tests::Driver game("Garage_Allodola_Workshop", options);
	game.Seconds(1);
	const auto take = [&](const std::string& name) {
		game.Seconds(1.5);
		game.Picture(folder / (name + ".png"));
		std::puts(name.c_str());
	};
	game.Click("TELAIO");
	take("10_whole");
	const auto& hands = *Engine::Scenes::First<DirectInteraction>();
	Tests::Dismantler player(game);
	player.Select("ALD_cofano_dx");
	take("11_part");
	player.SelectScrew("ALD_cofano_dx__vite_01");
	take("12_screw");
	player.Deselect();
	for (const char* part : {"ALD_cofano_dx", "ALD_marmitta", "ALD_terminale_scarico", "ALD_collettore_scarico",
							 "ALD_filtro_aria", "ALD_carburatore"})
		player.TakeOff(part);
	take("20_parts_off");
	game.Click("PEZZI SMONTATI (");
	take("21_list");
	game.Click("CHIUDI ELENCO");
	for (const char* part : {"ALD_ruota_post_mozzo", "ALD_carter_sx"}) player.TakeOff(part);
	take("22_engine_off");

	game.Click("MONTA BLOCCO MOTORE");
	take("30_block");
	const auto& mounter = *hands.View()->node().Get<FrameEngineMounter>();
	const auto pixel = [](Engine::Vec3 point) { return Engine::Vec2(Engine::Camera::Main()->WorldToScreen(point)); };
	game.Drag(pixel(mounter.block.EnginePivotWorld()), pixel(mounter.block.pivotWorldF));
	take("31_pivot");
	for (int i = 0; i < 15; ++i) game.Click("< 1°");
	take("32_nearly");
	game.Click("< 1°");
	take("33_bolts");
	for (const char* step : {"SERRA  braccio_motore", "SERRA  ammortizzatore_post hex_01", "COLLEGA Cavo frizione",
							 "COLLEGA Cavo cambio", "COLLEGA Cavo gas", "MONTA COLLETTORE E MARMITTA"})
		game.Click(step);
	take("34_cables");
	game.Click("< ANNULLA");

	for (const char* part :
		 {"ALD_cuffia_cilindro", "ALD_testa", "ALD_collettore_scarico", "ALD_cilindro", "ALD_pistone"})
		player.TakeOff(part);
	game.Click("BANCO DA LAVORO");
	take("40_bench");
	game.Scroll("Carburatore", -10);
	game.Click("Pistone");
	take("41_piston");
	return 0;
}
