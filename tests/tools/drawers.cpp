#include <cstdio>
#include <cstdlib>

#include "data/catalogue/database_manager.h"
#include "engine/core/scenes.h"
#include "engine/render/graphics.h"
#include "simulation/running/engine_diagnostics.h"
#include "support/driver.h"
#include "workshop_drawers/inventory/inventory_drawer.h"
#include "workshop_drawers/shop/tuning_shop.h"
#include "workshop_rules/session/workshop_session.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

namespace {

/// Where each picture goes, and the game that it is taken of.
struct Studio {
	std::filesystem::path folder;
	Tests::Driver game;

	void Take(const std::string& name) {
		game.MouseTo({5, 5});
		game.Seconds(0.6);
		game.Picture(folder / (name + ".png"));
		std::puts(name.c_str());
	}
	void See(const char* press, const std::string& name) {
		game.Click(press);
		Take(name);
	}
};

/// Also after the window has got another size.
void BenchAndDyno(Studio& studio) {
	const Engine::Vec2 own = Engine::Graphics::ScreenSize();
	const auto atEachSize = [&](const std::string& name) {
		for (const auto& [width, height] : {std::pair{1024, 600}, {2340, 1080}, {1280, 720}}) {
			studio.game.SetScreen(width, height);
			studio.Take(name + "_resized_" + std::to_string(width));
		}
		studio.game.SetScreen(int(own.x), int(own.y));
		studio.Take(name);
	};
	atEachSize("00_bench");
	auto& mounted = WorkshopSession::Current()->state->assembly->installed;
	const auto all = mounted;
	std::erase_if(mounted, [](const InstalledPtr& part) { return part->nodeId.starts_with("dado_testata"); });
	studio.game.Seconds(2);
	atEachSize("01_bench_next_part");
	mounted = all;
	OwnedVehicle& scooter = *WorkshopSession::Current()->vehicle;
	scooter.SetFailure(EngineFailure::Seizure);
	scooter.cylinderSeized = true;
	scooter.strippedNodes = {"volano_magnete", "candela"};
	atEachSize("01_bench_services");
	scooter.SetFailure(EngineFailure::None);
	scooter.cylinderSeized = false;
	scooter.strippedNodes.clear();
	studio.See("GARE", "02_races");
	studio.game.Click("Chiudi");
	studio.game.Click("BANCO PROVA");
	studio.game.Seconds(1);
	studio.game.Click("LANCIO");
	studio.game.Seconds(15);
	atEachSize("03_dyno");
	studio.game.Click("MOTORE");
}

void ShopAndInventory(Studio& studio) {
	const SessionPtr session = WorkshopSession::Current();
	studio.See("NEGOZIO", "10_shop_list");
	studio.See("Alberi", "11_shop_cranks");
	TuningShopUI& shop = *Engine::Scenes::First<TuningShopUI>();
	const std::pair<int, const char*> articles[] = {
		{0, "cil_polini130ghisaaspcarter"},
		{2, "scarico_allodola_siluro_ru3"},
		{2, "scarico_quattrini_quattrini_m3xc"},
		{3, "frizione_vari_frizione_4_dischi"},
		{5, "albero_quattrini_quattrini_albero_spalle_piene"},
		{9, "freni_vari_conversione_freno_a_disco_anteriore_forcella_pk_zip_sp_quartz_tornita"},
		{9, "freni_brembo_brembo_pinza_freno_radiale_o_assiale"},
		{9, "freni_vari_pompa_freno_al_manubrio"},
		{9, "sospensione_bitubo_ammortizzatore_bitubo_a_gas_regolabile"},
		{12, "carter_vmc_vmc_x1_lamellare"},
		{13, "cambio_vmc_vmc_5_marce"},
		{16, "gomme_sport_soft"},
		{16, "cerchi_lega_5r_nero"},
	};
	for (const auto& [department, id] : articles) {
		shop.SelectForTest(department, id);
		studio.Take("12_article_" + std::string(id));
	}
	studio.game.Click("◄  Elenco");
	studio.See("Consulente", "13_consultant");

	for (const char* id : {"cil_quattrinim200", "cil_polini130ghisaaspcarter", "cil_polini130ghisaaspcarter",
						   "scarico_proma_proma_classica", "carburatore_dell_orto_dell_orto_phbl_24"})
		session->save->AddItem(id);
	session->save->AddItem("cil_polinighisa102", 74)->used = true;
	shop.SelectForTest(0, "cil_quattrinim200");
	studio.See("Monta", "14_adaptation_plan");
	studio.game.Click("✕");

	studio.See("INVENTARIO", "20_inventory");
	studio.See("Cat_USATO", "21_inventory_used");
	studio.See("PEZZI MONTATI", "30_installed_parts");
	studio.game.Scroll("Elenco", -30);
	studio.Take("31_installed_parts_below");
	studio.game.Click("ChiudiScheda");
}

void PlugAndDepartments(Studio& studio) {
	const SessionPtr session = WorkshopSession::Current();
	studio.See("CANDELA", "40_plug_in_engine");
	session->state->plug->runTime = session->state->plug->loadTime = 10;
	for (const float afr : {11.f, 13.f, 15.f}) {
		session->state->plug->afrWeighted = 10 * afr;
		studio.See("Svita", "41_plug_" + std::to_string(int(afr)));
	}

	studio.See("REPARTI", "50_intake");
	ChassisState& frame = *session->state->chassis;
	frame.stress = 0.8f;
	frame.cracked = frame.bent = true;
	frame.misalignMm = 7.4f;
	studio.See("SubDima", "51_jig");
	studio.game.Click("MontaDima");
	studio.game.Hold("SaldaCrepe", 1);
	studio.Take("52_jig_welding");
	studio.See("SubVerniciatura", "53_paint");
	studio.See("Rosso Corsa", "54_paint_red");
	studio.game.Click("Bicolore");
	studio.game.Click("Arancio");
	studio.See("SecondoColore", "55_paint_two_colours");
}

void Guide(Studio& studio) {
	const SessionPtr session = WorkshopSession::Current();
	studio.game.Click("MOTORE");
	studio.See("MostraDettaglio", "60_guide_complete");
	for (int i = 0; i < 12; ++i) session->state->assembly->installed.pop_back();
	session->diag->ReportFault(FaultType::LeanMixture, DiagnosisSeverity::Warning, false);
	session->vehicle->SetFailure(EngineFailure::Seizure);
	session->state->needsRepair = true;
	session->state->repairReason = "gripridazu per carburazione magra";
	studio.Take("61_guide_step");
	studio.See("SostituisciAvvia", "62_guide_replacement");
	studio.See("Fase1", "63_guide_other_phase");
	studio.See("ReportDiagnosi", "64_report");
	studio.game.Click("RisolviMaestro");
	session->CancelReplacement();
	session->vehicle->SetFailure(EngineFailure::None);
}

} // namespace

/// drawers FOLDER [WIDTH HEIGHT] [PRESET]: pictures of the workshop's screen, what slides into it, and its dialogs.
int main(int argc, char** argv) {
	if (argc < 2) return std::puts("drawers FOLDER [WIDTH HEIGHT] [PRESET]"), 1;
	const std::filesystem::path folder = argv[1];
	std::filesystem::create_directories(folder);
	Tests::Driver::Options options{.preset = argc > 4 ? std::atoi(argv[4]) : 3};
	if (argc > 3) options.width = std::atoi(argv[2]), options.height = std::atoi(argv[3]);
	Studio studio{folder, Tests::Driver("Garage_Allodola_Workshop", options)};
	studio.game.Seconds(1);
	BenchAndDyno(studio);
	Guide(studio);
	PlugAndDepartments(studio);
	ShopAndInventory(studio);
	return 0;
}
