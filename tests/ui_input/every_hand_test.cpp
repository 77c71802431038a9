/*
 * Works through one page three times: with keyboard and mouse, with the pad, and with fingers. The
 * fixture's callbacks write the picked row to `chosen` and the confirmed sale to `sold`, while
 * slider, switch and field are read through their handles. Each test ends in the same
 * ExpectAllDone, so a change to the page or to its values has to suit all three ways of input.
 */
#include "engine/ui/layout.h"
#include "hands_test.h"
#include "ui_input/adaptation/responsive_scaler.h"
#include "ui_input/kits/cloud_ui.h"
#include "ui_input/kits/prompt_bars.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using namespace Torvella::Engine;

/// A page with a list, a slider, a switch, a text field, and a button that asks before it acts. Each kind of hand does
/// the same things on it, alone.
class EveryHandTest : public HandsTest {
protected:
	EveryHandTest() {
		ResponsiveMobileUIScaler::Boot(); // touch areas as in the game
		Node& page = Canvas::Create("Pagina", 10).node();
		Node& rows = AllodolaUI::ScrollList(page, "Elenco", {0.02f, 0.2f, 0.48f, 0.95f}).node();
		for (int i = 0; i < 25; ++i) {
			const std::string name = "Riga " + std::to_string(i);
			Node& row = AllodolaUI::Row(rows, "Fila", 80, {0, 0, 0, 0.1f}).node();
			AllodolaUI::Button(row, name, name, {0, 0, 1, 1}).clicked.Add([this, name] { chosen = name; });
		}
		volume = AllodolaUI::Slider(page, "Volume", {0.55f, 0.85f, 0.95f, 0.9f}, 0, 10, 5, true);
		lights = AllodolaUI::Toggle(page, "Luci", "Luci accese", {0.55f, 0.7f, 0.95f, 0.78f}, false);
		name = CloudUI::Field(page, "Nome", "Il tuo nome", {0.55f, 0.5f, 0.95f, 0.6f});
		AllodolaUI::Button(page, "Vendi", "Vendi", {0.55f, 0.3f, 0.95f, 0.4f}).clicked.Add([this] {
			CloudUI::Confirm("Vendere?", "", "Sì, vendi", [this] { sold = true; });
		});
		ButtonPromptBar::Build(page, "Comandi", {0, 0, 1, 0.06f}).Set({{"Prendi / Monta / Avvita", "Prendi"}});
		game.Seconds(1);
	}
	bool ShowsKeys() { return game.Sees("Spazio"); }
	void ExpectAllDone() {
		EXPECT_EQ(chosen, "Riga 20");
		EXPECT_EQ(volume->Value(), 8);
		EXPECT_TRUE(lights->On());
		EXPECT_EQ(name->Value(), "Gino");
		EXPECT_FALSE(TextField::Current());
		EXPECT_TRUE(sold);
		EXPECT_FALSE(game.Sees("Vendere?"));
	}

	std::string chosen;
	Handle<Slider> volume;
	Handle<Toggle> lights;
	Handle<TextField> name;
	bool sold = false;
};

TEST_F(EveryHandTest, KeyboardAndMouse) {
	game.Key("k");
	EXPECT_TRUE(ShowsKeys());
	for (int i = 0; i < 60; ++i) game.Scroll("Elenco", -1);
	game.Seconds(1);
	game.Click("Riga 20");
	const Rect way = volume->node().Get<UiTransform>()->OnScreen();
	// The drag ends at 80 % of the slider's width, which on its range of 0 to 10 gives the
	// expected 8.
	game.Drag(way.Centre(), Vec2(way.x + 0.8f * way.width, way.Centre().y));
	game.Click("Box");
	game.Click("Il tuo nome");
	game.Type("Gino");
	game.Key("enter");
	game.Click("Vendi");
	game.Click("Sì, vendi");
	ExpectAllDone();
}

TEST_F(EveryHandTest, PadAlone) {
	game.Pad("buttonNorth");
	EXPECT_FALSE(ShowsKeys());
	PadUI::Tick(nullptr);
	// Twenty steps end on "Riga 20" only because Tick, given no favourite, starts the selection on
	// "Riga 0".
	for (int i = 0; i < 20; ++i) game.Pad("dpad/down");
	game.Pad("buttonSouth");
	const auto walkTo = [&](const char* button, const Selectable& control) {
		// The limit of 30 presses ends the walk when the control can't be reached.
		for (int i = 0; i < 30 && UiEvents::Selected() != &control.node(); ++i) game.Pad(button);
		ASSERT_EQ(UiEvents::Selected(), &control.node()) << control.node().name << " is out of reach";
	};
	game.Pad("dpad/right");
	walkTo("dpad/up", *volume);
	// From the starting value of 5, three presses of one step each make 8.
	for (int i = 0; i < 3; ++i) game.Pad("dpad/right");
	walkTo("dpad/down", *lights);
	game.Pad("buttonSouth");
	walkTo("dpad/down", *name);
	game.Pad("buttonSouth");
	EXPECT_TRUE(name->Typing());
	game.Type("Gino"); // the system's own keyboard
	// Moving on must also end the typing, since ExpectAllDone wants no current text field.
	game.Pad("dpad/down");
	EXPECT_EQ(UiEvents::Selected()->name, "Vendi");
	// The first press opens the question, the second answers it: a dialog selects its yes button
	// by itself.
	game.Pad("buttonSouth");
	game.Pad("buttonSouth");
	ExpectAllDone();
}

TEST_F(EveryHandTest, FingersAlone) {
	const auto drag = [&](Vec2 from, Vec2 to) {
		for (int i = 0; i <= 10; ++i) game.Touch(1, from + (to - from) * (float(i) / 10));
		game.Seconds(0.3); // no throw
		game.Lift(1);
	};
	game.Tap("Elenco");
	EXPECT_FALSE(ShowsKeys());
	// Here y grows upwards. Row 20 starts below the middle of the list, so its y is smaller, and
	// each upward drag of 150 brings it nearer until it is level with the middle.
	for (int i = 0; i < 20 && game.Where("Riga 20").y < game.Where("Elenco").y; ++i)
		drag(game.Where("Elenco"), game.Where("Elenco") + Vec2(0, 150));
	game.Tap("Riga 20");
	const Rect way = volume->node().Get<UiTransform>()->OnScreen();
	drag(way.Centre(), Vec2(way.x + 0.8f * way.width, way.Centre().y));
	game.Tap("Box");
	game.Tap("Il tuo nome");
	game.Type("Gino");
	game.Tap("Comandi"); // anywhere else
	game.Tap("Vendi");
	game.Tap("Sì, vendi");
	ExpectAllDone();
}
