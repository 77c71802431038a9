/*
 * Plays the inventory drawer as a player would, by clicking named buttons and reading the screen,
 * and then checks the session, the save and the newest advice. Parts are put straight into the
 * save, and the drawer has to notice them while frames run. From there they go to the bench singly
 * or together as a project.
 */
#include "workshop_drawers/inventory/inventory_drawer.h"

#include <gmock/gmock.h>

#include "advisor/notice_log.h"
#include "support/driver.h"
#include "workshop_drawers/inventory/inventory_project.h"
#include "workshop_rules/session/workshop_session.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Node;
using testing::HasSubstr;

namespace {

constexpr const char *Proma = "scarico_proma_proma_classica", *M3xc = "scarico_quattrini_quattrini_m3xc";

class Inventory : public testing::Test {
protected:
	// The two frames let the drawer lay itself out, so that texts and click positions are there
	// when a test starts.
	Inventory() { game.Frames(2); }
	~Inventory() override {
		// The picked parts are static and would otherwise carry over into the next test's project.
		InventoryProject::Picked.clear();
		WorkshopSession::SetCurrent(nullptr);
	}
	// Clicks on the screen position of a button inside the row named after the item's uid, because
	// buttons of the same name stand in other rows too. The row must be on screen, or the lookup
	// gives null.
	void PressIn(const ItemPtr& item, std::string_view button) {
		game.Click(Node::FindActive(item->uid)->Find(button)->Get<Engine::UiTransform>()->OnScreen().Centre());
		game.Frames(1);
	}

	Tests::Driver game{"", {.width = 1920, .height = 1080, .pictures = false}};
	const SessionPtr s = WorkshopSession::Open();
	InventoryUI& inventory = InventoryUI::Build(Engine::Canvas::Create("Officina", 10).node());
};

} // namespace

TEST_F(Inventory, SortsWhatLiesInTheWorkshop) {
	EXPECT_TRUE(game.Sees("Nessun ricambio nuovo in questo reparto: compralo nel Negozio."));
	s->save->AddItem(Proma);
	s->save->AddItem("cil_polinighisa102", 70);
	s->save->AddItem("scarico_allodola_siluro_ru3"); // stock parts count as used
	s->save->AddItem("tool_squish_kit");
	// A ruined part counts neither as new nor as used: the tabs below show one new exhaust, the
	// Proma, and two used parts, the worn cylinder and the stock exhaust.
	s->save->AddItem(M3xc)->ruined = true;
	game.Seconds(0.6); // it sees by itself that something has changed
	EXPECT_TRUE(game.Sees("Scarichi (1)"));
	game.Click("USATO (2)");
	EXPECT_TRUE(game.Sees("Pezzi tuoi montati e poi sostituiti: 2"));
	EXPECT_TRUE(game.Sees("Cilindri · usura 70%"));
	EXPECT_TRUE(game.Sees("Scarichi · usura non misurata"));
	game.Click("SUL CARRELLO");
	EXPECT_TRUE(game.Sees("Il carrello è vuoto: la Allodolina è montata."));
}

TEST_F(Inventory, MountsOnlyWhatIsStillThere) {
	const ItemPtr gone = s->save->AddItem(Proma), here = s->save->AddItem(M3xc);
	game.Click("Cat_Scarichi");
	game.Frames(1);
	// No frame is run between this and the click, so the row still stands there for an item that
	// the save no longer holds.
	std::erase(s->save->inventory, gone); // sold this very moment
	PressIn(gone, "MontaSulBanco");
	EXPECT_FALSE(s->ReplacementActive());
	PressIn(here, "MontaSulBanco");
	EXPECT_EQ(s->ReplacementLabel(), "Quattroni M3XC");
}

TEST_F(Inventory, StartsAProjectWithNewParts) {
	s->save->AddItem(Proma);
	const ItemPtr second = s->save->AddItem(M3xc);
	s->save->AddItem("carburatore_dell_orto_dell_orto_phbl_24");
	std::vector<std::string> skipped;
	// Three new parts make two candidates, since only one of the two exhausts can go on.
	EXPECT_EQ(InventoryProject::ProjectCandidates(&skipped).size(), 2u);
	EXPECT_THAT(skipped, testing::ElementsAre("marmitta (ne hai 2: monto il primo)"));

	game.Click("Cat_Scarichi");
	game.Frames(1);
	// Picking the second exhaust by hand overrules the default of taking the first, so the advice
	// names the M3XC.
	PressIn(second, "NelProgetto");
	EXPECT_TRUE(game.Sees("PROGETTO ELABORAZIONE: 1 pezzo scelto"));
	game.Click("ProgettoInventario");
	EXPECT_EQ(s->ReplacementLabel(), "progetto dall'inventario");
	EXPECT_THAT(MaestroAdviceCenter::Latest(), HasSubstr("in ordine d'officina: Quattroni M3XC. Apro il motore"));
	game.Frames(1);
	EXPECT_TRUE(game.Sees("monta i pezzi nuovi"));

	game.Click("ProgettoInventario");
	EXPECT_THAT(MaestroAdviceCenter::Latest(), HasSubstr("in ordine d'officina")); // no second one
}

TEST_F(Inventory, TellsWhatMustBeAdaptedFirst) {
	s->save->AddItem("cil_polini130ghisaaspcarter");
	game.Click("ProgettoInventario");
	EXPECT_FALSE(s->ReplacementActive());
	EXPECT_THAT(MaestroAdviceCenter::Latest(), HasSubstr("prima vanno adattati Polari 130 ghisa"));
}
