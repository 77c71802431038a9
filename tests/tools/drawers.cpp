/*
 * Takes pictures of the bench, the dyno, the drawers and the dialogs in one running game of the
 * workshop scene. The four functions take turns on that game, so what one leaves in the session
 * and the save is what the next begins with. They mix presses on the screen with direct writes to
 * the live session, which brings up a seizure or a cracked frame without playing for it. Guide
 * shortens the list of mounted parts, so it has to come after the pictures of the whole engine.
 */
#include "data/catalogue/database_manager.h"
#include "engine/core/scenes.h"
#include "engine/render/graphics.h"
#include "simulation/running/engine_diagnostics.h"
#include "support/picture_series.h"
#include "workshop_drawers/inventory/inventory_drawer.h"
#include "workshop_drawers/shop/tuning_shop.h"
#include "workshop_rules/session/workshop_session.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

namespace {

/// Also after the window has got another size.
void BenchAndDyno(Tests::PictureSeries& series) {
	// Read before the first SetScreen, which would otherwise hide the size that the run was
	// started with.
	const Engine::Vec2 own = Engine::Graphics::ScreenSize();
	const auto atEachSize = [&](const std::string& name) {
		// Names carry the width alone, as in "00_bench_resized_1024", so two sizes of equal width
		// would get the same name.
		for (const auto& [width, height] : {std::pair{1024, 600}, {2340, 1080}, {1280, 720}}) {
			series.Game().SetScreen(width, height);
			series.Take(name + "_resized_" + std::to_string(width));
		}
		series.Game().SetScreen(int(own.x), int(own.y));
		series.Take(name);
	};
	atEachSize("00_bench");
	auto& mounted = WorkshopSession::Current()->state->assembly->installed;
	// A copy, since auto drops the reference. `mounted` stays the live list, and the erase below
	// takes the head nuts out of it.
	const auto all = mounted;
	std::erase_if(mounted, [](const InstalledPtr& part) { return part->nodeId.starts_with("dado_testata"); });
	series.Game().Seconds(2);
	atEachSize("01_bench_next_part");
	// Back in the old order as well; Guide later pops from the end of this list.
	mounted = all;
	OwnedVehicle& scooter = *WorkshopSession::Current()->vehicle;
	scooter.SetFailure(EngineFailure::Seizure);
	scooter.cylinderSeized = true;
	scooter.strippedNodes = {"volano_magnete", "candela"};
	atEachSize("01_bench_services");
	scooter.SetFailure(EngineFailure::None);
	scooter.cylinderSeized = false;
	scooter.strippedNodes.clear();
	series.See("GARE", "02_races");
	series.Game().Click("Chiudi");
	series.Game().Click("BANCO PROVA");
	series.Game().Seconds(1);
	series.Game().Click("LANCIO");
	series.Game().Seconds(15);
	atEachSize("03_dyno");
	series.Game().Click("MOTORE");
}

void ShopAndInventory(Tests::PictureSeries& series) {
	const SessionPtr session = WorkshopSession::Current();
	series.See("NEGOZIO", "10_shop_list");
	series.See("Alberi", "11_shop_cranks");
	TuningShopUI& shop = *Engine::Scenes::First<TuningShopUI>();
	// Department number and article id, as SelectForTest takes them. The picture is named by the
	// id alone, so an id listed twice would share one name.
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
		series.Take("12_article_" + std::string(id));
	}
	series.Game().Click("◄  Elenco");
	series.See("Consulente", "13_consultant");

	// One id comes twice, so AddItem runs twice for the same article. The first id is the cylinder
	// whose adaptation plan is opened below.
	for (const char* id : {"cil_quattrinim200", "cil_polini130ghisaaspcarter", "cil_polini130ghisaaspcarter",
						   "scarico_proma_proma_classica", "carburatore_dell_orto_dell_orto_phbl_24"})
		session->save->AddItem(id);
	session->save->AddItem("cil_polinighisa102", 74)->used = true;
	shop.SelectForTest(0, "cil_quattrinim200");
	series.See("Monta", "14_adaptation_plan");
	series.Game().Click("✕");

	series.See("INVENTARIO", "20_inventory");
	series.See("Cat_USATO", "21_inventory_used");
	series.See("PEZZI MONTATI", "30_installed_parts");
	series.Game().Scroll("Elenco", -30);
	series.Take("31_installed_parts_below");
	series.Game().Click("ChiudiScheda");
}

void PlugAndDepartments(Tests::PictureSeries& series) {
	const SessionPtr session = WorkshopSession::Current();
	series.See("CANDELA", "40_plug_in_engine");
	// With both times at 10, a weighted value of 10 * afr stands for a steady afr: 110 over 10 is
	// 11, the number in "41_plug_11".
	session->state->plug->runTime = session->state->plug->loadTime = 10;
	for (const float afr : {11.f, 13.f, 15.f}) {
		session->state->plug->afrWeighted = 10 * afr;
		series.See("Svita", "41_plug_" + std::to_string(int(afr)));
	}

	series.See("REPARTI", "50_intake");
	ChassisState& frame = *session->state->chassis;
	frame.stress = 0.8f;
	// Written before the jig opens, so that it finds a frame both cracked, for the welding, and
	// 7.4 mm out of line.
	frame.cracked = frame.bent = true;
	frame.misalignMm = 7.4f;
	series.See("SubDima", "51_jig");
	series.Game().Click("MontaDima");
	series.Game().Hold("SaldaCrepe", 1);
	series.Take("52_jig_welding");
	series.See("SubVerniciatura", "53_paint");
	series.See("Rosso Corsa", "54_paint_red");
	series.Game().Click("Bicolore");
	series.Game().Click("Arancio");
	series.See("SecondoColore", "55_paint_two_colours");
}

void Guide(Tests::PictureSeries& series) {
	const SessionPtr session = WorkshopSession::Current();
	series.Game().Click("MOTORE");
	series.See("MostraDettaglio", "60_guide_complete");
	// Needs at least twelve entries, as pop_back on an empty list is undefined. Picture 60 is
	// taken before this loop.
	for (int i = 0; i < 12; ++i) session->state->assembly->installed.pop_back();
	// Fault, failure and reason tell one story: lean mixture, seizure, and the Italian text for a
	// seizure from lean carburation.
	session->diag->ReportFault(FaultType::LeanMixture, DiagnosisSeverity::Warning, false);
	session->vehicle->SetFailure(EngineFailure::Seizure);
	session->state->needsRepair = true;
	session->state->repairReason = "grippaggio per carburazione magra";
	series.Take("61_guide_step");
	series.See("SostituisciAvvia", "62_guide_replacement");
	series.See("Fase1", "63_guide_other_phase");
	series.See("ReportDiagnosi", "64_report");
	series.Game().Click("RisolviMaestro");
	// Cancels the replacement opened by "SostituisciAvvia", and clears the failure, before the
	// next function uses the same session.
	session->CancelReplacement();
	session->vehicle->SetFailure(EngineFailure::None);
}

} // namespace

/// drawers FOLDER [WIDTH HEIGHT] [PRESET]: pictures of the workshop's screen, of what slides into it, and of its
/// dialogs.
int main(int argc, char** argv) {
	Tests::PictureSeries series(argc, argv);
	series.Play("Garage_Allodola_Workshop");
	BenchAndDyno(series);
	Guide(series);
	PlugAndDepartments(series);
	ShopAndInventory(series);
}
