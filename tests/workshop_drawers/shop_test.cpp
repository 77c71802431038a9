/*
 * Plays the tuning shop from the shelf to the bench: listing and buying, choosing a crank's
 * stroke, preparing parts in the adaptation dialog, and planning a whole project for a wished
 * power. Clicks go in through the driver, and the outcome is read from the screen, from the
 * messages that the session sends and from the save. Buttons are refreshed by a frame, so a test
 * runs one before it asks whether a button can be pressed, whereas the rules behind them must hold
 * at once. Buying, adapting and mounting are separate steps, and several tests check that none of
 * them starts the next by itself.
 */
#include "workshop_drawers/shop/tuning_shop.h"

#include <gmock/gmock.h>

#include "advisor/notice_log.h"
#include "data/catalogue/database_manager.h"
#include "simulation/engine/build_factory.h"
#include "support/driver.h"
#include "workshop_drawers/shop/adaptation_dialog.h"
#include "workshop_drawers/shop/crank_strokes.h"
#include "workshop_rules/economy/shop_catalogue.h"
#include "workshop_rules/session/dyno_run.h"
#include "workshop_rules/session/workshop_session.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Node;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// Department numbers as the shop's test entries take them.
constexpr int Cylinders = 0, Exhausts = 2, Cranks = 5, Gearboxes = 13, Tools = 15;
constexpr const char *Kit130 = "cil_polini130ghisaaspcarter", *Proma = "scarico_proma_proma_classica";
constexpr const char* TwoStrokeCrank = "albero_quattrini_quattrini_albero_spalle_piene"; // 51 and 54 mm

class Shop : public testing::Test {
protected:
	Shop() {
		// Keeps every message in order, so that the last one tells the outcome of the click just
		// made.
		messages = Engine::Subscription(s->OnMessage, [this](const std::string& text) { said.push_back(text); });
		game.Frames(2);
	}
	~Shop() override { WorkshopSession::SetCurrent(nullptr); }

	/// What stands on that row of the list.
	std::string Row(std::string_view partId, const char* column) {
		// Rows are named by part id and their columns by name. A missing row gives a text of its
		// own, so it can't be taken for an empty column.
		const Node* row = Node::FindActive(partId);
		return row ? row->Child(column)->Get<Engine::Text>()->GetText() : "no such row";
	}
	bool CanPress(std::string_view name) { return Node::FindActive(name)->Get<Engine::Button>()->Interactable(); }
	// Counts items and not kinds of part: two Proma exhausts give 2.
	int Owned(std::string_view partId) {
		return int(std::ranges::count(s->save->inventory, partId, [](const ItemPtr& item) { return item->partId; }));
	}
	// Opens the adviser and sets the power on its slider; the frame lets the project list follow.
	void Wish(int cv) {
		game.Click("Consulente");
		Node::FindActive("CvSlider")->Get<Engine::Slider>()->Set(float(cv));
		game.Frames(1);
	}

	Tests::Driver game{"", {.width = 1920, .height = 1080, .pictures = false}};
	const SessionPtr s = WorkshopSession::Open();
	TuningShopUI& shop = TuningShopUI::Build(Engine::Canvas::Create("Officina", 10).node());
	std::vector<std::string> said;
	// Declared after the list that its callback writes to, so it is destroyed before that list.
	Engine::Subscription messages;
};

} // namespace

TEST_F(Shop, ListsADepartmentAndSellsFromIt) {
	game.Click("Scarichi");
	EXPECT_TRUE(game.Sees("Scarichi: 23 articoli"));
	EXPECT_EQ(Row(Proma, "Prezzo"), "145 €");
	EXPECT_EQ(Row(Proma, "Stato"), "");
	shop.SelectForTest(Exhausts, Proma);
	EXPECT_TRUE(game.Sees("GIALLO – "));
	EXPECT_FALSE(CanPress("Monta"));

	const int money = s->save->money;
	game.Click("ACQUISTA");
	game.Click("ACQUISTA UN ALTRO"); // one item for each payment
	EXPECT_EQ(Owned(Proma), 2);
	EXPECT_EQ(s->save->money, money - 2 * 145);
	EXPECT_EQ(said.back(), "Comprato: Promax Classica · è nell'Inventario (reparto Scarichi)");

	// One euro short of the price of 145. The purchase itself must refuse, whatever the button
	// looks like, and leave the money alone.
	s->save->money = 144;
	game.Click("ACQUISTA UN ALTRO"); // the button may still be lit in this very frame
	EXPECT_EQ(Owned(Proma), 2);
	EXPECT_EQ(s->save->money, 144);
	EXPECT_EQ(said.back(), "Acquisto non riuscito (soldi o pezzo non in vendita)");
	game.Frames(1);
	EXPECT_FALSE(CanPress("Compra"));

	game.Click("◄  Elenco");
	game.Frames(1);
	EXPECT_EQ(Row(Proma, "Stato"), "IN INVENTARIO");
	// With one in the inventory the same page now offers the bench, which it did not before the
	// purchase.
	shop.SelectForTest(Exhausts, Proma);
	game.Click("Seleziona / monta sul banco");
	EXPECT_TRUE(s->ReplacementActive());
	game.Frames(1);
	EXPECT_TRUE(game.Sees("Sostituzione in corso"));
}

TEST_F(Shop, SaysWhyAPartStaysOnTheShelf) {
	// Three different reasons for a dark mount button: a tool, a small spare and a part that isn't
	// owned yet.
	const std::tuple<int, const char*, const char*> cases[] = {
		{Tools, "tool_squish_kit", "Attrezzo: compralo"},
		{14, "minuteria_dado_m7", "Ricambio di minuteria"},
		{Cylinders, Kit130, "Compra per montarlo"},
	};
	for (const auto& [department, part, text] : cases) {
		shop.SelectForTest(department, part);
		EXPECT_TRUE(game.Sees(text)) << part;
		EXPECT_FALSE(CanPress("Monta")) << part;
	}
	shop.SelectForTest(Tools, "tool_squish_kit");
	game.Click("ACQUISTA");
	game.Frames(1);
	EXPECT_FALSE(CanPress("Compra")); // one of each tool is enough

	// This level comes with the kit mounted, so it can be neither mounted nor bought again.
	s->ApplyLevelPreset(*s->db->Level(3));
	shop.SelectForTest(Cylinders, Kit130);
	EXPECT_TRUE(game.Sees("Montato"));
	EXPECT_FALSE(CanPress("Compra"));
	shop.OpenCategoryForTest(Cylinders);
	EXPECT_EQ(Row(Kit130, "Stato"), "MONTATO");
}

TEST_F(Shop, OffersCranksInTheirStrokes) {
	// The strokes of the shop's cranks, each listed once and in rising order; they feed the filter
	// buttons used below.
	EXPECT_THAT(CrankStrokes::AllStrokes(), ElementsAre(43, 51, 54, 56.5f, 58, 60, 62, 64));
	EXPECT_EQ(CrankStrokes::StrokeTxt(51), "51,0");
	EXPECT_EQ(CrankStrokes::StrokeTxt(56.5f), "56,5");

	shop.SelectForTest(Cranks, TwoStrokeCrank);
	EXPECT_TRUE(game.Sees("Maestro: corsa uguale a quella del cilindro (51,0 mm), squish invariato"));
	game.Click("Corsa_54,0");
	// Bore 55 and stroke 54 give 0.7854 * 55² * 54 = 128,295 mm³, shown as 128,3 cc.
	EXPECT_TRUE(game.Sees("Corsa 54,0 mm  ·  128,3 cc con alesaggio 55,0 mm"));
	// The piston moves at top dead centre by half the difference in stroke: (54 - 51) / 2 = 1.5 mm
	// up. For the 43 mm crank further down it is (43 - 51) / 2 = -4 mm.
	EXPECT_TRUE(game.Sees("Maestro: corsa 54,0 su cilindro da 51,0 mm → pistone +1,5 mm al PMS, squish 0,00 mm"));
	game.Click("ACQUISTA");
	// The chosen stroke is stored on the bought item, because the part id is the same for both
	// strokes.
	EXPECT_EQ(s->save->inventory.back()->strokeMm, 54);
	EXPECT_EQ(said.back(), "Comprato: Quattroni spalle piene corsa 54,0 mm · è nell'Inventario (reparto Alberi)");

	game.Click("Alberi");
	game.Frames(1);
	game.Click("Filtro_43,0");
	game.Frames(1);
	EXPECT_TRUE(game.Sees("Alberi: 2 articoli, dal meno potente (originale) al più potente (racing) · corsa 43,0 mm"));
	game.Click("albero_mazzucchelli_mazzucchelli_albero_anticipato");
	EXPECT_TRUE(game.Sees("Maestro: corsa 43,0 su cilindro da 51,0 mm → pistone -4"));
}

/// Whichever of its strokes the player has already.
TEST_F(Shop, SellsAndMountsACrankInTheChosenStroke) {
	s->save->AddItem(TwoStrokeCrank); // 51 mm
	shop.SelectForTest(Cranks, TwoStrokeCrank);
	game.Click("Corsa_54,0");
	EXPECT_TRUE(game.Sees("Hai quello di corsa 51,0"));
	// Owning the crank in 51 mm doesn't count for the 54 mm that is selected, so that one has to
	// be bought first.
	EXPECT_FALSE(CanPress("Monta"));
	game.Click("ACQUISTA");
	game.Frames(1);
	game.Click("Adatta e monta");
	EXPECT_TRUE(game.Sees("Albero corsa 54 su cilindro nato per 51 mm"));
	AdaptationPlanUI::Hide();

	AllodolaBuildFactory::InstallPart(*s->save, *s->vehicle, TwoStrokeCrank);
	s->Rebuild();
	// The mark for a mounted crank goes by its stroke too: 51 is the one in the engine, while the
	// 54 bought above lies in the inventory and can still be mounted.
	shop.ChooseStrokeForTest(51);
	EXPECT_TRUE(game.Sees("Montato"));
	shop.ChooseStrokeForTest(54);
	EXPECT_TRUE(CanPress("Monta"));
}

TEST_F(Shop, PreparesACylinderStepByStep) {
	shop.SelectForTest(Cylinders, Kit130);
	game.Click("ACQUISTA");
	game.Frames(1);
	game.Click("Adatta e monta");
	EXPECT_TRUE(AdaptationPlanUI::Open());
	const auto waits = [&] { return game.Sees("Completa i passi arancioni"); };
	// Each press carries out one open step. The limit of five makes a step that won't close fail
	// the check below instead of looping for ever.
	for (int presses = 0; waits() && presses < 5; ++presses) game.Click("Azione");
	EXPECT_FALSE(waits());
	// Finishing the steps only prepares the parts; the bench starts with the button below.
	EXPECT_FALSE(s->ReplacementActive());
	game.Click("SELEZIONA / MONTA SUL BANCO");
	EXPECT_TRUE(s->ReplacementActive());
	EXPECT_FALSE(AdaptationPlanUI::Open());
}

TEST_F(Shop, NeverMountsWhatWasSoldMeanwhile) {
	const ItemPtr kit = s->save->AddItem(Kit130);
	AdaptationPlanUI::Show(DatabaseManager::GetPart(Kit130), kit);
	for (int presses = 0; presses < 5 && game.Sees("Completa i passi"); ++presses) game.Click("Azione");
	// The dialog was opened with this item and the test still holds it, so the pointer stays valid
	// although the save has lost the item. The save must decide, not the pointer.
	std::erase(s->save->inventory, kit);
	game.Click("SELEZIONA / MONTA SUL BANCO");
	EXPECT_FALSE(s->ReplacementActive());
	EXPECT_EQ(Owned(Kit130), 0);
}

TEST_F(Shop, PlansAProjectForTheWishedPower) {
	Wish(15);
	EXPECT_TRUE(game.Sees("3) Sportivo Corsa Lunga"));
	EXPECT_TRUE(game.Sees("☑ Cilindro: Polari 130 ghisa, aspirazione al carter  —  188 € · da adattare"));
	EXPECT_TRUE(game.Sees("✓ Guarnizione/basetta: Guarnizione base 0,4 mm  —  già montato")); // the stock engine's
	// This button toggles the clutch: off here, on again at the next press and off at the third.
	game.Click("Progetto_4");                                                                 // no clutch
	EXPECT_TRUE(game.Sees("☐ Frizione"));
	EXPECT_TRUE(game.Sees("5 pezzi scelti · da comprare 5"));

	const ItemPtr shortCrank = s->save->AddItem("albero_mazzucchelli_mazzucchelli_albero_anticipato");
	shortCrank->strokeMm = 43; // doesn't suit the level's cylinder
	// Too little even without clutch and exhaust: the four parts paid for below come to 188 + 148
	// + 96 + 128 = 560 €.
	s->save->money = 500;
	game.Click("Progetto_4");
	EXPECT_TRUE(game.Sees("FONDI INSUFFICIENTI"));
	EXPECT_FALSE(CanPress("ProgettoConferma"));

	s->save->money = 5000;
	s->save->AddItem(Proma); // is not bought again
	game.Click("Progetto_4");
	EXPECT_TRUE(game.Sees("Marmitta: Promax Classica  —  in inventario"));
	game.Click("ProgettoConferma");
	// Five parts are chosen but only four are paid for, as the exhaust comes out of the inventory.
	EXPECT_EQ(s->save->money, 5000 - 188 - 148 - 96 - 128);
	EXPECT_FALSE(s->ReplacementActive()); // until he has decided
	game.Click("Apri il motore");
	EXPECT_EQ(s->ReplacementLabel(), "progetto 3) Sportivo Corsa Lunga");
	EXPECT_THAT(MaestroAdviceCenter::Latest(), HasSubstr("Restano da adattare a parte: Polari 130 ghisa"));
	MaestroAdviceCenter::Reopen();
	EXPECT_TRUE(game.Sees("Guidami alla riparazione")); // the newest notice leads on
	EXPECT_TRUE(game.Sees("Sostituzione in corso: finiscila prima"));
}

TEST_F(Shop, FitsNothingDuringAPull) {
	// Kept to compare later: the same object must still be the session's run after all the refused
	// clicks.
	const auto pull = s->dyno;
	ASSERT_TRUE(pull->Start());
	const ItemPtr mirror = s->save->AddItem("specchietto_tondo_cromato");
	shop.SelectForTest(Exhausts, mirror->partId);
	game.Click("Monta");
	EXPECT_TRUE(game.Sees("Lancio in corso al banco prova"));
	game.Click("◄  Elenco");
	Wish(15);
	// Enough money for the project, so that only the running pull can be what stops the purchase.
	const int money = s->save->money = 5000;
	game.Click("ProgettoConferma"); // else he would pay for parts that stay on the shelf
	game.Click("ProvaLivello");
	EXPECT_EQ(s->save->money, money);
	EXPECT_EQ(s->dyno, pull);

	pull->Abort();
	shop.SelectForTest(Exhausts, mirror->partId);
	game.Click("Monta");
	// Once the pull is over the same click works, and the mirror goes on directly, without a
	// replacement on the bench.
	EXPECT_TRUE(mirror->IsInstalled());
}

TEST_F(Shop, PreparesAProjectsPartsBeforeTheEngineIsOpened) {
	Wish(15);
	game.Click("ProgettoConferma");
	game.Click("Adatta prima");
	// Takes all the money away for one press and keeps the sum, to see the step name its price
	// without being carried out. It is put back right after.
	const int money = std::exchange(s->save->money, 0);
	game.Click("Azione");
	EXPECT_TRUE(game.Sees("Rettifica esterna: servono 50 €"));
	s->save->money = money;
	for (int presses = 0; presses < 5 && !game.Sees("Tutto pronto"); ++presses) game.Click("Azione");
	game.Click("Chiudi");
	game.Frames(2);
	EXPECT_FALSE(game.Sees("da adattare"));
	// The project's page must show the cash left after the work paid for in the dialog, and no
	// part as still to be adapted.
	EXPECT_TRUE(game.Sees("in cassa " + std::to_string(s->save->money)));
	EXPECT_FALSE(s->ReplacementActive());
	game.Click("ProgettoConferma");
	EXPECT_EQ(s->ReplacementLabel(), "progetto 3) Sportivo Corsa Lunga");
	// The full stop directly after the count matters: a sum spent would stand there, as in the
	// next test. The parts were bought at the first confirmation, so the second costs nothing.
	EXPECT_THAT(MaestroAdviceCenter::Latest(), HasSubstr("Sportivo Corsa Lunga: 6 pezzi. "));
}

TEST_F(Shop, AProjectsCylinderBringsTheCrankThatItNeeds) {
	Wish(9);
	// Takes the crank out of the project. The cylinder then can't go on as it is, and its own plan
	// has to supply what is missing.
	game.Click("Progetto_1"); // no crank: the mounted one has another stroke
	game.Click("ProgettoConferma");
	game.Click("Adatta prima");
	game.Click("Azione");
	game.Click("SELEZIONA / MONTA SUL BANCO");
	EXPECT_THAT(MaestroAdviceCenter::Latest(), HasSubstr("Turismo Corsa Corta: 4 pezzi, spesi 331 €. "));
}

TEST_F(Shop, LeavesOnePageForEachPressOfThePadsBackButton) {
	game.Pad("dpad/down");
	shop.SelectForTest(Exhausts, Proma);
	EXPECT_FALSE(shop.InList());
	game.PadButton("buttonEast", true);
	// While the pad's button is held, the way back to the list is still on screen; the list comes
	// up when it is let go. One press must not lead further than that.
	EXPECT_TRUE(Node::FindActive("Elenco"));
	game.PadButton("buttonEast", false);
	EXPECT_TRUE(shop.InList());
}
