/*
 * Builds three tuned scooters and registers scenes that show them whole and from near. A scene
 * finds its tune by name, creates a road visual, fits the parts through a temporary career and
 * hands the node to PhotographScooter. The view goes there directly, so LookAtScooter has no
 * effect on these scenes. The tunes are built once and shared by all callers.
 */
#include "support/gallery/tuning.h"

#include "data/catalogue/database_manager.h"
#include "data/catalogue/part_function.h"
#include "engine/core/scenes.h"
#include "simulation/engine/build_factory.h"
#include "support/gallery/scooter.h"
#include "visuals/scooter/vehicle_appearance.h"

namespace Torvella::Tests {

using namespace Engine;

static std::vector<Tune> MakeTunes() {
	Tune street{"Street",
				{"scarico_polini_espansione_corsa_corta", "gomme_sport_soft", "cerchi_lega_5r_nero",
				 "sella_dieffe_sella_monoposto_con_gobba_gobbino",
				 "sospensione_bitubo_ammortizzatore_bitubo_a_gas_regolabile",
				 "filtro_vari_tromboncino_d_aspirazione_aperto", "specchietto_tondo_cromato"}};
	// Each Tune makes its own state by default, so these edits do not reach the others.
	PaintState& twoTone = *street.state->paint;
	twoTone.colorName = "Nero";
	twoTone.main = {0.04f, 0.04f, 0.05f};
	twoTone.second = {0.96f, 0.78f, 0.1f};
	twoTone.bicolor = true;
	// The "Crack" view below looks at this from near.
	street.state->chassis->cracked = true;

	Tune racer{"Racer",
			   {"scarico_quattrini_quattrini_m3xc", "gomme_semislick_drag", "cerchi_lega_10r_oro",
				"sella_vari_sella_racing_vetroresina_carbonio_alcantara",
				"sospensione_ohlins_ammortizzatore_ohlins_adattato", "filtro_malossi_filtro_a_cono_in_spugna",
				"telaio_vari_barra_duomi_centrale", "telaio_vari_ammortizzatore_di_sterzo_idraulico_16_click",
				"freni_vari_conversione_freno_a_disco_anteriore_forcella_pk_zip_sp_quartz_tornita",
				"freni_vmc_mozzo_portadisco_cnc", "freni_vari_disco_freno_flottante_220_mm",
				"freni_brembo_brembo_pinza_freno_radiale_o_assiale", "freni_crimaz_tubo_freno_treccia_1260",
				"freni_vari_pompa_freno_al_manubrio"}};
	PaintState& red = *racer.state->paint;
	red.colorName = "Rosso Corsa";
	red.main = {0.78f, 0.05f, 0.05f};
	red.finish = "Perlato";
	red.raceNumber = 46;
	// The list copies the tunes, but a copy shares its state through the shared_ptr, so what was
	// set above is kept and the loop below changes the same objects.
	std::vector<Tune> tunes{{"Stock", {}}, street, racer};
	for (Tune& tune : tunes) tune.state->assembly = nullptr; // what is mounted is also screwed on
	return tunes;
}

// The list is made at the first call and lives until the program ends, so the reference may be
// kept. An unknown name quietly gives the first tune, "Stock".
const Tune& TuneNamed(std::string_view name) {
	static const std::vector<Tune> tunes = MakeTunes();
	for (const Tune& tune : tunes)
		if (tune.name == name) return tune;
	return tunes.front();
}

void ApplyTune(VehicleVisual& scooter, const Tune& tune) {
	// A new career for each call keeps the parts of one tune from turning up on the next. It lasts
	// only until this function returns.
	SaveData career;
	const OwnedVehiclePtr owned = AllodolaBuildFactory::PlayerAllodola(career);
	for (const std::string& part : tune.parts) AllodolaBuildFactory::InstallPart(career, *owned, part);
	// Asked for after the loop, so that an exhaust among the tune's parts is already installed.
	scooter.WearExhaust(AllodolaBuildFactory::Installed(career, owned.get(), PartFunctions::Exhaust).get());
	AllodolaSim::VehicleAppearanceSync::Apply(scooter.pitchPivot.Get(), career, owned.get(), tune.state.get());
}

VehicleVisual& ShowTuned(const Tune& tune) {
	// The catalogue has to hold this vehicle, since the result is dereferenced at once.
	const VehiclePtr data = DatabaseManager::GetVehicle(AllodolaBuildFactory::VudazaruzoVehicleId);
	VehicleVisual& scooter = VehicleVisual::CreateForRoad(*data, nullptr, nullptr);
	ApplyTune(scooter, tune);
	return scooter;
}

void RegisterTuningGallery() {
	// Static because the callbacks below hold references into this array and run after the
	// function has returned. The "Right" and "Left" views share target and height and differ only
	// in the sign of the heading.
	static constexpr struct {
		std::string_view tune, name;
		ScooterView view;
	} Shots[] = {
		// clang-format off
		{"Stock",  "Right",  {{0, 0.5f, 0.55f},         1.38f, -110, 8}},
		{"Stock",  "Left",   {{0, 0.5f, 0.55f},         1.38f, 110,  8}},
		{"Street", "Right",  {{0, 0.5f, 0.55f},         1.38f, -110, 8}},
		{"Street", "Left",   {{0, 0.5f, 0.55f},         1.38f, 110,  8}},
		{"Racer",  "Right",  {{0, 0.5f, 0.55f},         1.38f, -110, 8}},
		{"Racer",  "Left",   {{0, 0.5f, 0.55f},         1.38f, 110,  8}},
		{"Street", "Fork",   {{0.06f, 0.25f, 1.18f},    0.55f, -75,  5}},
		{"Street", "Wheel",  {{-0.04f, 0.2f, 0},        0.5f,  60,   5}},
		{"Street", "Saddle", {{0, 0.74f, 0.25f},        0.6f,  -50,  15}},
		{"Street", "Crack",  {{0.1f, 0.3f, 0.72f},      0.35f, -70,  15}},
		{"Street", "Mirror", {{-0.2f, 1.05f, 0.9f},     0.45f, 30,   15}},
		{"Racer",  "Fork",   {{0.06f, 0.25f, 1.18f},    0.55f, -75,  5}},
		{"Racer",  "Disc",   {{0.05f, 0.2f, 1.18f},     0.28f, -90,  0}},
		{"Racer",  "Rim",    {{-0.04f, 0.2f, 1.18f},    0.5f,  60,   5}},
		{"Racer",  "Pump",   {{0.2f, 0.96f, 0.92f},     0.3f,  -40,  25}},
		{"Racer",  "Bar",    {{0, 0.55f, 0.65f},        0.7f,  -60,  25}},
		{"Racer",  "Damper", {{0.1f, 0.45f, 1.05f},     0.4f,  -120, 5}},
		{"Racer",  "Seat",   {{0, 0.74f, 0.25f},        0.6f,  -50,  15}},
		{"Racer",  "Number", {{-0.2f, 0.45f, 0.2f},     0.45f, 80,   5}},
		// clang-format on
	};
	for (const auto& shot : Shots)
		Scenes::Register("Tuning_" + std::string(shot.tune) + "_" + std::string(shot.name),
						 [&] { PhotographScooter(ShowTuned(TuneNamed(shot.tune)).node(), shot.view); });
}

} // namespace Torvella::Tests
