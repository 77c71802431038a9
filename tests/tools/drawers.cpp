#include <cstdio>
#include <cstdlib>

#include "data/catalogue/database_manager.h"
#include "engine/core/scenes.h"
#include "support/driver.h"
#include "workshop_drawers/inventory/inventory_drawer.h"
#include "workshop_drawers/shop/tuning_shop.h"
#include "workshop_rules/session/workshop_session.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

/// drawers FOLDER [WIDTH HEIGHT] [PRESET]: pictures of what slides into the workshop's screen, and of its dialogs.
int main(int argc, char** argv) {
	if (argc < 2) return std::puts("drawers FOLDER [WIDTH HEIGHT] [PRESET]"), 1;
	const std::filesystem::path folder = argv[1];
	std::filesystem::create_directories(folder);
	Tests::Driver::Options options{.preset = argc > 4 ? std::atoi(argv[4]) : 3};
	if (argc > 3) options.width = std::atoi(argv[2]), options.height = std::atoi(argv[3]);
	Tests::Driver game("Garage_Allodola_Workshop", options);
	game.Seconds(1);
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

	const SessionPtr session = WorkshopSession::Current();
	see("NEGOZIO", "10_shop_list");
	see("Alberi", "11_shop_cranks");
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
		take("12_article_" + std::string(id));
	}
	game.Click("◄  Elenco");
	see("Consulente", "13_consultant");

	for (const char* id : {"cil_quattrinim200", "cil_polini130ghisaaspcarter", "cil_polini130ghisaaspcarter",
						   "scarico_proma_proma_classica", "carburatore_dell_orto_dell_orto_phbl_24"})
		session->save->AddItem(id);
	session->save->AddItem("cil_polinighisa102", 74)->used = true;
	shop.SelectForTest(0, "cil_quattrinim200");
	see("Monta", "14_adaptation_plan");
	game.Click("✕");

	see("INVENTARIO", "20_inventory");
	see("Cat_USATO", "21_inventory_used");
	see("PEZZI MONTATI", "30_installed_parts");
	game.Scroll("Elenco", -30);
	take("31_installed_parts_below");
	return 0;
}
