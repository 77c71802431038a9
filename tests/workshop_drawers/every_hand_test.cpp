// Everything that slides into the workshop's screen, done with one kind of hand alone.

#include <set>

#include <gtest/gtest.h>

#include "data/catalogue/database_manager.h"
#include "engine/core/scenes.h"
#include "simulation/running/engine_diagnostics.h"
#include "support/driver.h"
#include "ui_input/input/pad.h"
#include "ui_input/transitions/scene_transition.h"
#include "workshop_drawers/guide/diagnosis_viewer.h"
#include "workshop_drawers/inventory/inventory_project.h"
#include "workshop_drawers/parts/installed_parts_sheet.h"
#include "workshop_drawers/shop/adaptation_dialog.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/bench/engine_bench.h"
#include "workshop_scene/workshop_screen.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Node;
using Engine::Rect;
using Engine::Vec2;
using Engine::UiEvents::Selected;

namespace {

// Holds one walk through the drawers and one through the work, both written against a `Press`
// function. The pad and the touch tests each supply their own way of pressing, so both must reach
// the same buttons and the same results. PressByPad moves the selection step by step, while
// PressByTouch scrolls a list until the target is in view and then taps it.
class EveryHand : public testing::Test {
protected:
	using Press = std::function<void(std::string_view name)>;

	EveryHand() { game.Seconds(1); }
	~EveryHand() override { InventoryProject::Picked.clear(); } // else kept until the game ends

	static Rect PlaceOf(const Node& node) { return node.Get<Engine::UiTransform>()->OnScreen(); }
	// Throws instead of returning null, so that a button that isn't there fails the test with its
	// name.
	static Node& Shown(std::string_view name) {
		Node* node = Node::FindActive(name);
		if (!node) throw std::runtime_error("not there: " + std::string(name));
		return *node;
	}

	/// With the d-pad and, along the top bar, the shoulder buttons.
	void WalkTo(std::string_view name) {
		// Remembers where the walk has been outside lists; coming to the same node twice means
		// that it is going in circles.
		std::set<const Node*> passed;
		// The target is looked up again at each step, since a press may have changed what is on
		// screen.
		for (int steps = 0; Selected() != &Shown(name); ++steps) {
			// Bounds the walk, so that a button the pad can't reach ends in a message and not in
			// an endless loop.
			ASSERT_LT(steps, 80) << name << " is out of reach from " << (Selected() ? Selected()->name : "nowhere");
			const Node* from = Selected();
			ASSERT_TRUE(from);
			if (name.starts_with("Tab_")) {
				game.Pad("rightShoulder");
				continue;
			}
			// A list stands where it is, whatever its rows do.
			const auto* list = from->GetInParents<Engine::ScrollView>();
			// True when the target lies outside the list that holds the selection. The way is then
			// measured from the list's frame, because a scrolled row says little about where the
			// list stands.
			const bool leaves = list && !Shown(name).IsBelow(list->node());
			const Rect here = PlaceOf(leaves ? list->node() : *from), there = PlaceOf(Shown(name));
			const Vec2 way = there.Centre() - here.Centre();
			const bool circles = !list && !passed.insert(from).second; // past what is switched off: try the next column
			// A target less than half a height above or below counts as the same row. From a
			// button 60 high, one 20 higher is reached sideways and one 50 higher by going up.
			// After a circle the walk goes sideways in any case.
			const bool sameRow = std::abs(way.y) < 0.5f * here.height || circles;
			game.Pad(sameRow ? way.x > 0 ? "dpad/right" : "dpad/left" : way.y > 0 ? "dpad/up" : "dpad/down");
		}
	}
	void PressByPad(std::string_view name) {
		// A fatal check inside WalkTo leaves only WalkTo itself. Without this wrapper the button
		// would still be pressed, on whatever is selected.
		ASSERT_NO_FATAL_FAILURE(WalkTo(name));
		game.Pad("buttonSouth");
		game.Seconds(0.5);
	}
	void PressByTouch(std::string_view name) {
		const auto* list = Shown(name).GetInParents<Engine::ScrollView>();
		// Without a list the whole screen is the window, so a button that is on screen needs no
		// dragging.
		const Rect window = list ? PlaceOf(list->node()) : Rect{0, 0, 1920, 1080};
		// Drags upwards from the middle of the list while the target's lower edge is below the
		// window's. A list that follows the finger moves 200 each time: with the window at 100 and
		// the target at -350 it passes -150 and 50 and stops at 250, after three drags.
		for (int drags = 0; PlaceOf(Shown(name)).y < window.y && drags < 30; ++drags) {
			game.Touch(1, window.Centre());
			// Moves in small steps, as a finger does, rather than in one jump.
			for (float up = 20; up <= 200; up += 20) game.Touch(1, window.Centre() + Vec2(0, up));
			game.Lift(1);
			// Lets the list come to rest, so that the next look at the target's place is true.
			game.Seconds(1);
		}
		game.Tap(name);
		game.Seconds(0.5);
	}

	/// The same way through all drawers; `wish` sets the slider to 15.
	void DoEverything(const Press& press, const std::function<void()>& wish) {
		// A function, not a number, because the inventory grows in between.
		const auto owned = [&] { return s->save->inventory.size(); };
		const size_t before = owned();
		press("Tab_NEGOZIO");
		press("Cat_Scarichi");
		press("scarico_quattrini_quattrini_m3xc"); // far down the list
		press("Compra");
		EXPECT_EQ(owned(), before + 1);
		press("Cat_Cilindri");
		press("cil_polini130ghisaaspcarter");
		press("Compra");
		press("Monta");
		// This cylinder doesn't simply go on: mounting it opens the plan of adaptations first.
		ASSERT_TRUE(AdaptationPlanUI::Open());
		press("Azione");
		press("Chiudi");
		EXPECT_FALSE(AdaptationPlanUI::Open());
		press("Indietro");
		press("Consulente");
		wish();
		EXPECT_TRUE(game.Sees("CV desiderati: 15"));
		press("Progetto_3");
		EXPECT_TRUE(game.Sees("☐ Marmitta"));
		press("ProgettoConferma");
		game.Seconds(1); // to read the question
		press("Si");
		EXPECT_TRUE(AdaptationPlanUI::Open());
		press("Chiudi");

		press("Tab_PEZZI MONTATI");
		ASSERT_TRUE(InstalledPartsSheet::IsOpen());
		press("ChiudiScheda");
		EXPECT_FALSE(InstalledPartsSheet::IsOpen());

		press("Tab_INVENTARIO");
		press("Cat_Scarichi");
		// Fills the project's shared list of picked parts, which the destructor empties again.
		press("NelProgetto");
		EXPECT_TRUE(game.Sees("1 pezzo scelto"));
		press("MontaSulBanco");
		EXPECT_EQ(s->ReplacementLabel(), "Quattroni M3XC");
	}

	/// What is no shopping; `hold` keeps something pressed for some seconds.
	void DoTheWork(const Press& press, const std::function<void(std::string_view name, double seconds)>& hold) {
		// Without cracks there would be nothing for "SaldaCrepe" to weld further down.
		s->state->chassis->cracked = true;
		press("Tab_CANDELA");
		press("Svita");
		EXPECT_TRUE(game.Sees("Nessun dato"));
		press("Tab_BANCO PROVA");
		press("MarciaSu");
		EXPECT_TRUE(game.Sees("4ª"));
		press("Tab_REPARTI");
		press("OlioPiu");
		EXPECT_EQ(s->state->fuelOilPct, 2.5f);
		press("SubDima");
		press("MontaDima");
		hold("SaldaCrepe", 3.2);
		EXPECT_TRUE(s->state->chassis->welded);
		press("TogliDima");
		press("SubVerniciatura");
		press("Tinta_1");
		// Sanding and primer come before the colour; the check after the third press shows that
		// the whole order was accepted.
		press("Carteggia");
		press("Fondo");
		press("Vernicia");
		EXPECT_EQ(s->state->paint->colorName, "Rosso Corsa");

		press("Tab_MOTORE");
		press("MostraDettaglio");
		press("SostituisciAvvia");
		EXPECT_TRUE(s->ReplacementActive());
		// Calls the replacement off again, so that the diagnosis below starts with none under way.
		press("SostituisciAvvia");
		// Gives the log a report to show; solving it must also close the log.
		s->diag->File(std::make_shared<DiagnosisReport>());
		press("ReportDiagnosi");
		press("RisolviMaestro");
		EXPECT_FALSE(Node::FindActive("RisolviMaestro"));
	}

	// The size is fixed because PressByTouch takes 1920 by 1080 for the whole screen.
	Tests::Driver game{"Garage_Allodola_Workshop", {.width = 1920, .height = 1080, .pictures = false}};
	const SessionPtr s = WorkshopSession::Current();
};

} // namespace

TEST_F(EveryHand, PadAlone) {
	game.Pad("buttonNorth"); // from the bench to the menus
	DoEverything([this](std::string_view name) { PressByPad(name); },
				 [this] {
					 WalkTo("CvSlider");
					 // Six steps of one bring the slider from 9 to the 15 that DoEverything
					 // expects.
					 for (int i = 0; i < 6; ++i) game.Pad("dpad/right"); // from 9
				 });
}

TEST_F(EveryHand, TouchAlone) {
	DoEverything([this](std::string_view name) { PressByTouch(name); },
				 [this] {
					 const Rect track = PlaceOf(Shown("CvSlider"));
					 // Touches the track a fifth of the way along, where the slider stands at 15.
					 game.Touch(1, {track.x + 0.2f * track.width, track.Centre().y});
					 game.Lift(1);
				 });
}

TEST_F(EveryHand, BackClosesWhatLiesOverADrawerAndNothingElse) {
	auto& screen = *Engine::Scenes::First<WorkshopUIManager>();
	screen.ShowTab(WorkshopTab::Shop);
	s->diag->File(std::make_shared<DiagnosisReport>());
	// Searches among all nodes, since the viewer has not been opened yet.
	auto& reports = *Engine::Scenes::First<DiagnosisViewer>(Node::Which::All);
	const PartPtr cylinder = DatabaseManager::GetPart("cil_polini130ghisaaspcarter");
	// Each sheet is paired with a button of its own, whose presence tells whether the sheet is
	// open.
	const std::pair<const char*, std::function<void()>> sheets[] = {
		{"ChiudiScheda", InstalledPartsSheet::Open},
		{"SelezionaMonta", [&] { AdaptationPlanUI::Show(cylinder, nullptr); }},
		{"RisolviMaestro", [&] { reports.OpenReports(); }},
	};
	const int station = screen.rig->station;
	for (const bool pad : {false, true})
		for (const auto& [button, open] : sheets) {
			open();
			game.Frames(2);
			// These would move the camera to another station if the sheet let them through, and
			// the next pair would open the race menu.
			pad ? game.Pad("rightShoulder") : game.Key("5");
			EXPECT_EQ(screen.rig->station, station) << "the camera moves behind " << button;
			pad ? game.Pad("select") : game.Key("g");
			EXPECT_FALSE(screen.RaceMenuOpen()) << "behind " << button;
			EXPECT_TRUE(Node::FindActive(button)) << button;
			pad ? game.Pad("buttonEast") : game.Key("escape");
			game.Seconds(0.5);
			EXPECT_FALSE(Node::FindActive(button)) << button;
			// One press of back takes away one layer: the sheet goes, the shop stays, and no
			// change of scene begins.
			EXPECT_EQ(screen.ActiveTab(), WorkshopTab::Shop);
			EXPECT_FALSE(SceneTransitionManager::Busy());
		}
	screen.ShowTab(WorkshopTab::Bench);
	game.MouseTo({300, 300});
	// The first round shows that both keys work at the bench, the second that an open sheet holds
	// them back. Without the first, the second would prove little.
	for (const bool open : {false, true}) {
		if (open) InstalledPartsSheet::Open();
		game.Frames(2);
		game.Key("delete");
		game.Key("g");
		EXPECT_EQ(EngineBenchDirect::Instance()->RemoveMode(), !open);
		EXPECT_EQ(screen.RaceMenuOpen(), !open);
		// Puts both back, so that the second round starts with everything off.
		if (!open) screen.ToggleRaceMenu(), EngineBenchDirect::Instance()->SetRemoveMode(false);
	}
	InstalledPartsSheet::Close();
}

TEST_F(EveryHand, APadWorksInWhateverOpens) {
	auto& screen = *Engine::Scenes::First<WorkshopUIManager>();
	const auto in = [](const char* box) { return Selected() && Selected()->IsBelow(Shown(box)); };
	// Presses follow each other with no wait between them; only the last is given time to take
	// effect.
	const auto press = [&](std::initializer_list<const char*> buttons) {
		for (const char* button : buttons) game.Pad(button);
		game.Seconds(0.5);
	};
	press({"leftStickPress", "start"});
	EXPECT_TRUE(in("DettaglioMaestro"));
	press({"buttonEast"});
	EXPECT_FALSE(Node::FindActive("DettaglioMaestro"));
	press({"buttonWest"});
	EXPECT_TRUE(EngineBenchDirect::Instance()->RemoveMode()) << "the engine has the pad back";
	// Opens the race menu, closes it and presses for the engine again. That switches the remove
	// mode, on since the press before, off.
	press({"select", "buttonEast", "buttonWest"});
	EXPECT_FALSE(EngineBenchDirect::Instance()->RemoveMode()) << "from the race menu, too";

	screen.ShowTab(WorkshopTab::Dyno); // as from the hub
	game.Seconds(0.5);
	press({"buttonNorth", "start", "select", "buttonEast"});
	EXPECT_TRUE(in("DettaglioMaestro")) << "not behind it";
	press({"buttonEast"});
	while (Selected()->name != "IconaConsiglioMaestro") press({"rightShoulder"});
	press({"buttonSouth"});
	EXPECT_TRUE(in("RiquadroConsiglio"));
	press({"buttonEast"});
	EXPECT_FALSE(Node::FindActive("RiquadroConsiglio"));
	EXPECT_EQ(screen.ActiveTab(), WorkshopTab::Dyno);
	press({"dpad/down"});
	for (const std::string setting : {"Getto", "Anticipo"}) { // along the row, past its figure
		WalkTo(setting + "Giu");
		press({"dpad/right"});
		EXPECT_EQ(Selected()->name, setting + "Su");
	}

	screen.ShowTab(WorkshopTab::Shop);
	game.Seconds(0.5);
	press({"select"});
	// Pressing on past the end must leave the selection on the menu's last button.
	for (int i = 0; i < 12; ++i) game.Pad("dpad/down"); // not to what lies behind
	EXPECT_EQ(Selected(), &screen.canvas.raceCloseBtn->node());
	press({"buttonEast"});
	EXPECT_FALSE(screen.RaceMenuOpen());
	press({"dpad/down", "dpad/down", "dpad/down"});
	// A copy of the name, to compare with after the article has been opened and closed.
	const std::string article = Selected()->name;
	press({"buttonSouth", "buttonEast"});
	EXPECT_EQ(Selected()->name, article);

	game.Click("Tab_REPARTI"); // with the mouse, and only then the pad
	press({"buttonEast"});
	EXPECT_FALSE(screen.DrawerOpen());
}

TEST_F(EveryHand, APadPaysForOneStepOfAPlanAfterAnother) {
	// The buttons of all steps share one name, so the parent tells which step is selected.
	const auto row = [] { return Selected()->Parent()->name; };
	AdaptationPlanUI::Show(DatabaseManager::GetPart("cil_polini130ghisaaspcarter"), nullptr);
	game.Pad("dpad/down");
	WalkTo("Azione");
	game.Pad("dpad/down");
	ASSERT_EQ(row(), "Passo2");
	// Takes the money away and remembers it in one go, so that the same step can first be refused
	// and later be paid.
	const int money = std::exchange(s->save->money, 0);
	game.Seconds(1);
	game.Pad("buttonSouth");
	game.Seconds(1);
	EXPECT_TRUE(game.Sees("Fondi insufficienti"));
	EXPECT_EQ(row(), "Passo2") << "he may not want to pay for another one";
	s->save->money = money;
	// Each press pays for one step and the selection must move on to the next by itself, until it
	// rests on the button that mounts. Five presses are the limit, should it never get there.
	for (int presses = 0; presses < 5 && Selected()->name == "Azione"; ++presses) game.Pad("buttonSouth");
	EXPECT_EQ(Selected()->name, "SelezionaMonta");
	EXPECT_TRUE(game.Sees("Apri il DREMEL"));
}

TEST_F(EveryHand, PadAloneAtWork) {
	game.Pad("buttonNorth");
	const auto press = [this](std::string_view name) {
		if (name == "MostraDettaglio") game.Pad("buttonNorth"); // at the bench the engine has the pad
		PressByPad(name);
	};
	DoTheWork(press, [this](std::string_view name, double seconds) {
		// Only walks there: PressByPad would press and let go at once, while the weld needs the
		// button held.
		WalkTo(name);
		game.HoldPad("buttonSouth", seconds);
	});
}

TEST_F(EveryHand, TouchAloneAtWork) {
	DoTheWork([this](std::string_view name) { PressByTouch(name); },
			  [this](std::string_view name, double seconds) {
				  // The finger stays down while the seconds pass and is lifted only afterwards, as
				  // a tap would be too short for welding.
				  game.Touch(1, PlaceOf(Shown(name)).Centre());
				  game.Seconds(seconds);
				  game.Lift(1);
			  });
}
