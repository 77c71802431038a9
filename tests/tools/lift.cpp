/*
 * Takes the scooter apart on the lift, brings the engine block back to the frame, and ends at the
 * workbench. A Dismantler removes the parts, while the mounting is played with a drag and presses
 * on the screen. The sequence matters, as each stage starts from the parts that the one before has
 * left off.
 */
#include "engine/core/scenes.h"
#include "support/dismantler.h"
#include "support/picture_series.h"
#include "workshop_scene/lift/engine_mounting/frame_engine_mounter.h"

using namespace Torvella;

/// lift FOLDER [WIDTH HEIGHT] [PRESET]: pictures of the scooter as it comes apart on the lift.
int main(int argc, char** argv) {
	Tests::PictureSeries series(argc, argv);
	Tests::Driver& game = series.Play("Garage_Allodola_Workshop");
	game.Click("TELAIO");
	series.Take("10_whole");
	const auto& hands = *Engine::Scenes::First<DirectInteraction>();
	Tests::Dismantler player(game);
	player.Select("ALD_cofano_dx");
	series.Take("11_part");
	player.SelectScrew("ALD_cofano_dx__vite_01");
	series.Take("12_screw");
	player.Deselect();
	for (const char* part : {"ALD_cofano_dx", "ALD_marmitta", "ALD_terminale_scarico", "ALD_collettore_scarico",
							 "ALD_filtro_aria", "ALD_carburatore"})
		player.TakeOff(part);
	series.Take("20_parts_off");
	game.Click("PEZZI SMONTATI (");
	series.Take("21_list");
	game.Click("CHIUDI ELENCO");
	for (const char* part : {"ALD_ruota_post_mozzo", "ALD_carter_sx"}) player.TakeOff(part);
	series.Take("22_engine_off");

	game.Click("MONTA BLOCCO MOTORE");
	series.Take("30_block");
	const auto& mounter = *hands.View()->node().Get<FrameEngineMounter>();
	const auto pixel = [](Engine::Vec3 point) { return Engine::Vec2(Engine::Camera::Main()->WorldToScreen(point)); };
	// Both ends are worked out from world positions before the drag begins: from the engine's
	// pivot to the frame's.
	game.Drag(pixel(mounter.block.EnginePivotWorld()), pixel(mounter.block.pivotWorldF));
	series.Take("31_pivot");
	// Fifteen presses of one degree, then one more after the picture: the sixteenth makes the step
	// from "32_nearly" to "33_bolts".
	for (int i = 0; i < 15; ++i) game.Click("< 1°");
	series.Take("32_nearly");
	game.Click("< 1°");
	series.Take("33_bolts");
	for (const char* step : {"SERRA  braccio_motore", "SERRA  ammortizzatore_post hex_01", "COLLEGA Cavo frizione",
							 "COLLEGA Cavo cambio", "COLLEGA Cavo gas", "MONTA COLLETTORE E MARMITTA"})
		game.Click(step);
	series.Take("34_cables");
	game.Click("< ANNULLA");

	// From the outside in: the cowl and the head come off before the cylinder, and the cylinder
	// before the piston.
	for (const char* part :
		 {"ALD_cuffia_cilindro", "ALD_testa", "ALD_collettore_scarico", "ALD_cilindro", "ALD_pistone"})
		player.TakeOff(part);
	game.Click("BANCO DA LAVORO");
	series.Take("40_bench");
	game.Scroll("Carburatore", -10);
	game.Click("Pistone");
	series.Take("41_piston");
}
