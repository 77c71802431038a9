// The whole workshop. Run with GALLIUM_NOOP=1, a driver that draws nothing. Wanted: from letting go of the wrench to
// the saved result below 12 ms, so that no tightened bolt drops a frame, also on a scooter that wears everything; all
// that it wears built within 50 ms; a frame below 3 ms with at most 350 colour draws; the first picture within 2 s; the
// part models, and scooter and garage together, loaded within 0.3 s.

#include <filesystem>

#include <benchmark/benchmark.h>

#include "engine/core/resources.h"
#include "engine/render/model.h"
#include "played_game.h"
#include "simulation/engine/build_factory.h"
#include "workshop_scene/bench/engine_bench.h"
#include "workshop_scene/workshop_bootstrap.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Node;

namespace {

constexpr std::string_view Nut = "dado_testata_4"; // 14 to 16 Nm

class Workshop : public PlayedGame {
public:
	explicit Workshop(Mode mode = Mode::None, int frames = 30) : PlayedGame("Garage_Allodola_Workshop", mode, frames) {}
	static void Press(std::string_view marker) {
		EngineBenchDirect::Instance()->PointerDown(
			Node::FindActive(marker)->Get<Engine::UiTransform>()->OnScreen().Centre());
	}
};

/// Every add-on that the scooter can show, mounted on the player's.
void WearEverything(WorkshopSession& session) {
	for (const char* part :
		 {"gomme_sport_soft", "cerchi_lega_10r_oro", "sella_vari_sella_racing_vetroresina_carbonio_alcantara",
		  "sospensione_ohlins_ammortizzatore_ohlins_adattato", "filtro_malossi_filtro_a_cono_in_spugna",
		  "specchietto_tondo_cromato", "telaio_vari_barra_duomi_centrale",
		  "telaio_vari_ammortizzatore_di_sterzo_idraulico_16_click",
		  "freni_vari_conversione_freno_a_disco_anteriore_forcella_pk_zip_sp_quartz_tornita",
		  "freni_vmc_mozzo_portadisco_cnc", "freni_vari_disco_freno_flottante_220_mm",
		  "freni_brembo_brembo_pinza_freno_radiale_o_assiale", "freni_crimaz_tubo_freno_treccia_1260",
		  "freni_vari_pompa_freno_al_manubrio"})
		AllodolaBuildFactory::InstallPart(*session.save, *session.vehicle, part);
	for (const char* node : {"barra_rinforzo_centrale", "ammortizzatore_sterzo_regolabile"}) {
		const auto mounted = std::make_shared<InstalledNodeRecord>();
		mounted->nodeId = node;
		session.state->assembly->installed.push_back(mounted);
	}
	session.state->paint->colorName = "Rosso Corsa";
	session.state->paint->raceNumber = 46;
	session.state->chassis->cracked = true;
}

/// The first benchmark, and run once: later starts find the materials made.
void FirstPicture(benchmark::State& run) {
	std::optional<Workshop> workshop;
	for (auto _ : run) workshop.emplace(Engine::Graphics::Mode::Headless, 2);
}
BENCHMARK(FirstPicture)->Unit(benchmark::kMillisecond)->Iterations(1)->UseRealTime();

/// Once: later looks find the tyres made.
void BuildWholeLook(benchmark::State& run) {
	const Workshop workshop;
	const SessionPtr session = WorkshopSession::Current();
	WearEverything(*session);
	for (auto _ : run) session->Changed();
	run.counters["renderers"] =
		double(WorkshopSceneBootstrap::Instance->AllodolaRoot()->AllBelow<Engine::Renderer>().size());
}
BENCHMARK(BuildWholeLook)->Unit(benchmark::kMillisecond)->Iterations(1);

void TightenBolt(benchmark::State& run) {
	const Workshop workshop;
	if (!workshop.started) return run.SkipWithError("the engine does not start");
	const SessionPtr session = WorkshopSession::Current();
	if (run.range(0)) WearEverything(*session);
	EngineBenchDirect& bench = *EngineBenchDirect::Instance();
	const int from = session->blueprint->Find(Nut)->installationOrderIndex;
	std::erase_if(session->state->assembly->installed, [&](const InstalledPtr& record) {
		const NodePtr node = session->blueprint->Find(record->nodeId);
		return node && node->installationOrderIndex >= from;
	});
	for (auto _ : run) {
		run.PauseTiming();
		session->state->assembly->Remove(Nut);
		workshop.Frames(90); // it flies back to the trolley
		for (const char* marker : {"Marcatore_Prendi", "Marcatore_MontaQui", "Marcatore_Chiave"}) {
			workshop.Press(marker);
			workshop.Frames(2);
		}
		while (bench.TorqueNm() < 15) workshop.Frames(1);
		run.ResumeTiming();
		bench.PointerUp({});
		workshop.Frames(1);
		if (!session->state->assembly->IsInstalled(Nut)) return run.SkipWithError("not tightened");
	}
}
BENCHMARK(TightenBolt)->ArgName("tuned")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void FrameDrawn(benchmark::State& run) {
	const Workshop workshop(Engine::Graphics::Mode::Headless, 90);
	if (run.range(0)) WearEverything(*WorkshopSession::Current()), WorkshopSession::Current()->Changed();
	for (auto _ : run) workshop.Frames(1);
	run.counters["colour draws"] = Engine::Graphics::LastFrame().colourDraws;
	run.counters["shadow draws"] = Engine::Graphics::LastFrame().shadowDraws;
}
BENCHMARK(FrameDrawn)->ArgName("tuned")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void LoadModels(benchmark::State& run, const std::string& folder) {
	Engine::StartEngine(Engine::Graphics::Mode::None, 1280, 800);
	for (auto _ : run)
		for (const auto& file : std::filesystem::directory_iterator(Engine::Resources::Folder() / folder))
			if (file.path().extension() == ".glb")
				benchmark::DoNotOptimize(Engine::Model::Load(folder + "/" + file.path().stem().string()));
	Engine::StopEngine();
}
BENCHMARK_CAPTURE(LoadModels, EngineParts, "AllodolaSim/EngineM1/Prefabs")
	->Unit(benchmark::kMillisecond)
	->UseRealTime();
BENCHMARK_CAPTURE(LoadModels, ScooterAndGarage, "Models")->Unit(benchmark::kMillisecond)->UseRealTime();

void FrameAtRest(benchmark::State& run) { // without drawing
	const Workshop workshop;
	for (auto _ : run) workshop.Frames(1);
}
BENCHMARK(FrameAtRest)->Unit(benchmark::kMillisecond);

} // namespace
