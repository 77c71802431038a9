/*
 * Puts the race dashboard on a canvas, sets a rider's values by hand and reads back what the
 * player would see. The layout test fills it with long texts at several sizes and input schemes,
 * and measures whether they fit and keep clear of each other. The others check the instruments,
 * the way messages and hints come and go, and the touch controls. Values reach the screen as
 * frames pass, so the tests let frames or seconds go by between setting a value and reading its
 * text.
 */
#include <gtest/gtest.h>

#include "advisor/notice_log.h"
#include "racing/dashboard_scene.h"
#include "support/legibility.h"
#include "ui_input/kits/gauge.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using namespace Torvella::Engine;

namespace {

// A deliberately crowded sheet: a disqualification, advice and two repairs together, to load the
// results panel.
constexpr const char* DragResults =
	"<b>Drag 400 m – 1 contro 1</b>\n\n"
	"1. Marco   RT 0,512  60ft 2,644  200 m 10,871  ET 16,204 s  112,4 km/h\n"
	"2. Tu   <color=#F2332A>LUCE ROSSA</color>  <color=#F2332A>SQUALIFICA: oltre 125 km/h senza barra</color>  "
	"RT 0,498  60ft 2,412  200 m 9,871  ET 14,204 s  126,4 km/h\n"
	"\nTempo vincente = reazione (RT) + tempo sul rettilineo (ET); velocità media negli ultimi 66 ft (20,12 m)."
	"\nMaestro: primaria consigliata 27/69 denti, velocità prevista 124 km/h"
	"\nTestata a fine gara: 143 °C"
	"\n<color=#F2332A>Motore da riparare: grippaggio per miscela troppo magra</color>"
	"\n<color=#F2332A>Telaio piegato: raddrizzalo sul Banco Dima</color>";
constexpr const char* CoastResults = "<b>SS163 Positano – Amalfi</b>\n\n"
									 "1. Tu   912,33 s   (Polari 130 ghisa, aspirazione al carter)\n"
									 "2. Marco   930,02 s   (Polari 130 Evolution alluminio)\n"
									 "3. Luca   caduta   (Polari 130 ghisa, aspirazione al carter)\n"
									 "4. Boss   guasto   (BFA-X 288 H2O monocilindrico)\n"
									 "\nVelocità al traguardo: 98 km/h"
									 "\nMaestro: primaria consigliata 27/69 denti, velocità prevista 124 km/h"
									 "\nTestata a fine gara: 143 °C"
									 "\n<color=#33CC4D>Premio: 2000 €</color>"
									 "\n<color=#F2332A>Motore da riparare: grippaggio per miscela troppo magra</color>";
constexpr const char* PlugReading =
	"Candela: Nera, untuosa, con depositi d'olio\nMISCELA TROPPO RICCA D'OLIO\n"
	"Rifai il pieno al 3-3,5% e cambia la candela: oltre il 4,5% fuma, imbratta e perde potenza.";

/// No two texts that show at the same time cover each other.
void ExpectTextsApart() {
	struct Written {
		std::string text;
		Rect at; // pixels
	};
	std::vector<Written> all;
	// Hidden nodes and empty texts are left out, since they cover nothing.
	for (const Text* text : Node::FindActive("Race_UI")->AllBelow<Text>(Node::Which::ActiveOnly)) {
		if (text->GetText().empty()) continue;
		const TextLayout& layout = text->Layout();
		const Rect box = text->Transform().OnScreen();
		const float scale = text->Transform().GetCanvas()->Scale();
		// The extremes start reversed, so the first line replaces them and the widest reach of the
		// lines remains.
		float left = 1e9f, right = 0;
		for (const TextLayout::Line& line : layout.lines) {
			left = std::min(left, line.left);
			right = std::max(right, line.right);
		}
		// This relies on anchors being numbered row by row, three to a row: 0 to 2 upper, 3 to 5
		// middle, 6 to 8 lower.
		const int row = int(text->Style().anchor) / 3; // upper, middle, lower
		// The space left over in the box decides where the text stands, with y growing upwards. In
		// a box 100 high with text 40 high, free is 60, so the text starts 60, 30 or 0 above the
		// bottom for upper, middle and lower.
		const float height = layout.height * scale, free = box.height - height;
		all.push_back({text->GetText(),
					   {box.x + left * scale, box.y + free * (1 - float(row) / 2), (right - left) * scale, height}});
	}
	for (size_t i = 0; i < all.size(); ++i)
		for (size_t j = 0; j < i; ++j) {
			const Rect &a = all[i].at, &b = all[j].at;
			// Width and height of the shared area; either is negative when the texts lie apart in
			// that direction.
			const float wide = std::min(a.Max().x, b.Max().x) - std::max(a.x, b.x);
			const float high = std::min(a.Max().y, b.Max().y) - std::max(a.y, b.y);
			// A slight touch is tolerated: up to 2 pixels across, or a fifth of the lower text's
			// height. For heights of 40 and 20, a vertical overlap of 4 still passes.
			EXPECT_FALSE(wide > 2 && high > 0.2f * std::min(a.height, b.height)) << all[i].text << "\n" << all[j].text;
		}
}

} // namespace

TEST(Dashboard, EveryTextCanBeRead) {
	for (const auto& [width, height] : {std::pair{1280, 800}, {1920, 1080}, {2340, 1080}})
		for (const InputScheme scheme : {InputScheme::KeyboardMouse, InputScheme::Gamepad, InputScheme::Touch}) {
			SCOPED_TRACE(std::to_string(width) + ", scheme " + std::to_string(int(scheme)));
			// A new scene for each combination keeps the input and texts of the last one out of
			// this one.
			DashboardScene scene({.width = width, .height = height, .pictures = false});
			scene.hud->Bind(*scene.rider);
			// The scheme is changed by using the device, as a player would. Keyboard and mouse
			// need no press, and the assertion below confirms the scheme before the layout is
			// judged.
			if (scheme == InputScheme::Gamepad) scene.game.Pad("buttonNorth");
			if (scheme == InputScheme::Touch) scene.game.Touch(1, {width / 2.f, height / 2.f});
			scene.FillWithLongestTexts();
			scene.game.Seconds(1);
			ASSERT_EQ(CrossPlatformInputAndUIAdapter::I().Scheme, scheme);
			Tests::ExpectWholeTexts("Race_UI");
			ExpectTextsApart();

			scene.hud->TuckHint("Superati i 90 km/h abbassati in carena (Tuck / Levetta SX avanti) per ridurre "
								"l'attrito dell'aria e raggiungere la velocità massima!",
								7);
			// The tuck hint disappears while the rider is tucked, so he has to sit up for it to be
			// measured.
			scene.rider->dyn->tuck01 = 0;
			scene.hud->countdownText->SetText("");
			scene.hud->plugText->SetText(PlugReading);
			EXPECT_FALSE(scene.hud->plugText->Edges().empty()) << "white on a bright sky";
			scene.game.Seconds(1);
			Tests::ExpectWholeTexts("Race_UI");
			ExpectTextsApart();

			// Clears the plug text and the gearbox warning, and outwaits the seven-second hint, so
			// that the results are measured without them.
			scene.hud->plugText->SetText("");
			scene.rider->ride.stressGearbox = 0;
			scene.game.Seconds(7);
			scene.hud->resultsPanel->SetActive(true);
			for (const char* results : {DragResults, CoastResults}) {
				scene.hud->resultsText->SetText(results);
				scene.game.Seconds(1);
				Tests::ExpectWholeTexts("Race_UI");
				ExpectTextsApart();
			}
		}
}

TEST(Dashboard, InstrumentsFollowTheEngine) {
	DashboardScene scene;
	const auto text = [](std::string_view name) { return Node::FindActive(name)->Get<Text>()->GetText(); };
	// Counts LEDs from one index to the other, both included; one is lit when its green exceeds
	// 0.15.
	const auto lit = [](int from, int to) { // LEDs
		int count = 0;
		for (int i = from; i <= to; ++i)
			count += Node::FindActive("LED" + std::to_string(i))->Get<Image>()->GetColour().g > 0.15f;
		return count;
	};
	scene.hud->Bind(*scene.rider);
	const UIGauge* dial = Node::FindActive("Contagiri")->Get<UIGauge>();
	EXPECT_EQ(dial->maxValue, 12000);
	// 95 percent of the scene's red line of 11000.
	EXPECT_EQ(dial->redFrom, 10450);

	// The scene has switched the simulation off, so the values set here stay until the test
	// changes them.
	VehicleDynamicsController& dynamics = *scene.rider->dyn;
	dynamics.rpm = 7705;
	dynamics.gear = 0;
	dynamics.speedMs = 10;
	scene.rider->diag->thermal.chtC = 120;
	scene.game.Frames(2);
	// 7705 is just over 70 percent of the red line, where the first of the ten LEDs comes on.
	EXPECT_EQ(lit(0, 9), 1);
	EXPECT_EQ(text("Marcia"), "N");
	EXPECT_EQ(text("Velocita"), "36");
	EXPECT_EQ(text("Giri"), "7.705 giri");
	EXPECT_EQ(text("Testata"), "120 °C");

	dynamics.rpm = 10790; // time to shift: they flash together
	// Collects the counts over twelve frames. Exactly 0 and 9 means that the nine LEDs were seen
	// both dark and lit, and never partly lit.
	std::set<int> seen;
	for (int i = 0; i < 12; ++i) {
		scene.game.Frames(1);
		seen.insert(lit(0, 8));
	}
	EXPECT_EQ(seen, (std::set{0, 9}));

	// The revs are still at 10790, so the zero shows that the display goes by the engine being on.
	dynamics.engineOn = false;
	// Both stresses are equally high, and the gearbox warning is the one that must show.
	scene.rider->ride.stressThermal = scene.rider->ride.stressGearbox = 0.9f;
	scene.game.Frames(1);
	EXPECT_EQ(text("Giri"), "0 giri");
	EXPECT_EQ(text("Avviso"), "CAMBIO SOTTO SFORZO");
}

TEST(Dashboard, ShortMessagesPassAndLongOnesGoToTheLog) {
	DashboardScene scene;
	scene.hud->Message("FALSA PARTENZA", 3);
	EXPECT_TRUE(scene.game.Sees("FALSA PARTENZA"));
	scene.game.Seconds(3.1);
	EXPECT_FALSE(scene.game.Sees("FALSA PARTENZA"));
	// Four seconds instead of three sends it to the log. The text is shorter than the one before,
	// so the duration decides, not the length.
	scene.hud->Message("LUCE ROSSA", 4);
	scene.game.Frames(1);
	EXPECT_FALSE(scene.game.Sees("LUCE ROSSA"));
	EXPECT_EQ(MaestroAdviceCenter::Latest(), "<color=#FFC23D>Gara</color>  ·  LUCE ROSSA");

	scene.hud->Bind(*scene.rider);
	scene.hud->TuckHint("Abbassati", 7);
	scene.game.Seconds(1);
	EXPECT_TRUE(scene.game.Sees("Abbassati"));
	// Only about one of the hint's seven seconds has passed, so it is tucking in that removes it.
	scene.rider->dyn->tuck01 = 1;
	scene.game.Frames(1);
	EXPECT_FALSE(scene.game.Sees("Abbassati"));
	EXPECT_TRUE(scene.game.Sees("IN CARENA"));
}

TEST(Dashboard, ControlsFollowTheHandAndTheClutchMode) {
	DashboardScene scene;
	const auto shows = [](std::string_view name) { return Node::FindActive(name) != nullptr; };
	scene.hud->Bind(*scene.rider);
	scene.game.Touch(1, {640, 400});
	scene.game.Frames(2);
	scene.game.Lift(1);
	EXPECT_TRUE(shows("Gas") && shows("Frizione"));
	EXPECT_FALSE(shows("LevaFrizione"));
	// The lever takes the place of the clutch button; the two must not show together.
	scene.hud->ApplyClutchMode(ClutchMode::AnalogLever);
	EXPECT_TRUE(shows("LevaFrizione"));
	EXPECT_FALSE(shows("Frizione"));

	scene.game.Touch(1, scene.game.Where("Gas"));
	// The finger stays down for half a second before the throttle is read, which must then be
	// fully open.
	scene.game.Seconds(0.5);
	EXPECT_EQ(CrossPlatformInputAndUIAdapter::I().Ride(0, 0.01f).throttle, 1);
	scene.game.Lift(1);

	scene.game.Pad("buttonNorth");
	scene.game.Frames(2);
	EXPECT_FALSE(shows("Gas"));
	EXPECT_TRUE(scene.game.Sees("Joystick collegato: comandi adattati"));
}
