/*
 * Tries out the interface kits in a game without pictures, mostly through the keys, clicks and pad
 * presses a player would give. Widgets are built on the fixture's canvas of order 10, while
 * overlays, questions and notices are opened through CloudUI without a parent. Layout, colours and
 * focus may settle only as frames run, so many tests let some pass between a change and its check.
 * Gauge and graph are drawn into a bare Shape, whose vertices are then examined.
 */
#include <gmock/gmock.h>

#include "engine/core/scenes.h"
#include "engine/input/devices.h"
#include "engine/ui/layout.h"
#include "support/driver.h"
#include "ui_input/adaptation/gamepad_focus.h"
#include "ui_input/kits/cloud_ui.h"
#include "ui_input/kits/gauge.h"
#include "ui_input/kits/graph.h"
#include "ui_input/kits/hub_style.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Image;
using Engine::Text;
using Engine::Vec2;

namespace {

class Kits : public testing::Test {
protected:
	// Declared before the canvas because members are initialised in this order, and the canvas is
	// created in the running game.
	Tests::Driver game{"", {.pictures = false}};
	Node& screen = Engine::Canvas::Create("Schermo", 10).node();
};

} // namespace

TEST_F(Kits, ASliderTakesItsRangeBeforeItsValue) {
	// Whole numbers are asked for, so 2.6 rounds to 3. The next slider clamps 500 to its own upper
	// end; a value set ahead of the range would be judged by the wrong limits.
	EXPECT_EQ(AllodolaUI::Slider(screen, "Intero", {}, 0, 10, 2.6f, true).Value(), 3);
	EXPECT_EQ(AllodolaUI::Slider(screen, "Oltre", {}, 60, 120, 500).Value(), 120);
}

TEST_F(Kits, AListIsAsHighAsItsRows) {
	Engine::UiTransform& list = AllodolaUI::ScrollList(screen, "Elenco", {0, 0, 0.5f, 0.5f});
	for (int i = 0; i < 3; ++i) AllodolaUI::Row(list.node(), "Riga", 40, AllodolaUI::PanelBg2);
	game.Frames(1);
	// Three rows of 40, two gaps of 4 and a margin of 6 at both ends make 140. Once cleared, the
	// margins alone leave 12.
	EXPECT_FLOAT_EQ(list.Size().y, 3 * 40 + 2 * 4 + 2 * 6);
	CloudUI::Clear(list.node());
	game.Frames(1);
	EXPECT_FLOAT_EQ(list.Size().y, 2 * 6);
}

TEST_F(Kits, AnAccentButtonKeepsItsDarkLetters) {
	Engine::Button& button = AllodolaUI::Button(screen, "Vai", "VAI", {0.4f, 0.4f, 0.6f, 0.5f});
	button.node().Get<Image>()->SetColour(AllodolaUI::Accent);
	// Off first, then on: the letters must come back dark after the button has been disabled, not
	// just start out dark.
	for (const bool on : {false, true}) {
		button.SetInteractable(on);
		game.Frames(2);
	}
	EXPECT_LT(button.node().GetBelow<Text>()->Tint().r, 0.2f);
}

TEST_F(Kits, AHubButtonShowsWhatItCanDo) {
	Engine::Button& button = HubStyle::Button(screen, "Gara", "Gara", {0.4f, 0.4f, 0.6f, 0.5f});
	const Image& ground = *button.node().Get<Image>();
	const Vec2 at = game.Where("Gara"), away{5, 5};
	game.MouseTo(at);
	EXPECT_EQ(ground.GetColour(), HubStyle::GlassHi);
	button.SetInteractable(false);
	game.Frames(1);
	EXPECT_LT(ground.GetColour().a, HubStyle::Glass.a);
	button.SetInteractable(true);
	game.Frames(1);
	EXPECT_EQ(ground.GetColour(), HubStyle::GlassHi); // still under the pointer
	// The press is held while the pointer leaves, so the highlight has to go although the button
	// has not been released.
	game.MouseButton(true);
	game.MouseTo(away);
	EXPECT_EQ(ground.GetColour(), HubStyle::Glass);
	game.MouseButton(false);

	// No frame runs between hiding and showing, so the highlight must be restored by the
	// activation itself.
	Engine::UiEvents::Select(&button.node());
	button.node().SetActive(false);
	button.node().SetActive(true);
	EXPECT_EQ(ground.GetColour(), HubStyle::GlassHi); // the pad's choice outlives a hidden panel
}

// Online screens

TEST_F(Kits, EscapeAndThePadsBLeaveOneOverlayAtATime) {
	const std::function<void()> presses[] = {[&] { game.Key("escape"); }, [&] { game.Pad("buttonEast"); }};
	for (const auto& back : presses) {
		for (const char* name : {"Elenco", "Scheda"}) {
			// "Elenco" finds none of its name and takes 520; "Scheda" then finds it and takes 620.
			// The later one is therefore on top and must be the first to close.
			Node& overlay = CloudUI::Overlay(name, Node::FindActive("Elenco") ? 620 : 520);
			CloudUI::Btn(overlay, "Chiudi", "Chiudi", {0.8f, 0.9f, 1, 1}, CloudUI::Grey, 20,
						 [&] { overlay.Destroy(); });
		}
		game.Frames(1);
		back();
		EXPECT_FALSE(Node::FindActive("Scheda"));
		EXPECT_TRUE(Node::FindActive("Elenco"));
		back();
		// Also lets the second round, with the pad, start with no overlay left over.
		EXPECT_FALSE(CloudUI::AnyOverlay());
	}
}

TEST_F(Kits, AQuestionClosesBeforeItsActionRuns) {
	int bought = 0;
	const auto ask = [&] {
		CloudUI::Confirm("Acquista", "Compri lo scooter?", "Compra", [&] {
			// Confirm names its node after the title. The node must be gone when the action runs,
			// so that whatever the action opens does not land beneath the old question.
			EXPECT_FALSE(Node::FindActive("Conferma_Acquista"));
			++bought;
			CloudUI::Toast("Comprato.", 1);
		});
		game.Frames(1);
	};
	ask();
	game.Click("Annulla");
	EXPECT_FALSE(game.Sees("Compri lo scooter?"));
	EXPECT_EQ(bought, 0);
	ask();
	// An empty scene replaces the current one while the question is open, and its action must
	// still work afterwards.
	Engine::Scenes::Register("Altrove", [] {});
	Engine::Scenes::LoadNow("Altrove");
	game.Click("Compra"); // it has outlived its scene
	EXPECT_EQ(bought, 1);
	EXPECT_TRUE(game.Sees("Comprato."));
	// Just past the one second that the notice was given.
	game.Seconds(1.1);
	EXPECT_FALSE(game.Sees("Comprato."));
}

TEST_F(Kits, ANoticeEndsOnlyThoseThatWouldBeGoneBeforeIt) {
	CloudUI::Toast("Lungo", 12);
	CloudUI::Toast("Breve", 1);
	// With 3 seconds it outlasts "Breve" and ends it, but "Lungo" with 12 stays. "Sopra" outlasts
	// "Nuovo" and yet spares it, because it is shown at a height of its own.
	CloudUI::Toast("Nuovo", 3);
	CloudUI::ToastAt(0.2f, "Sopra", 20);
	game.Frames(1);
	EXPECT_TRUE(game.Sees("Lungo"));
	EXPECT_FALSE(game.Sees("Breve"));
	EXPECT_TRUE(game.Sees("Nuovo")) << "that one stands above it";
}

TEST_F(Kits, WhereBothAnswersActOnlyAChosenButtonCounts) {
	SmartGamepadFocusManager::Boot();
	std::string answer;
	const auto ask = [&] {
		CloudUI::Confirm(
			"Quale?", "", "Questa", [&] { answer = "questa"; }, "Quella", [&] { answer = "quella"; });
		game.Frames(1);
	};
	ask();
	// With two real actions neither key may stand for a default, since a wrong guess would carry
	// one of them out.
	for (const char* key : {"escape", "enter", "enter"}) game.Key(key);
	EXPECT_EQ(answer, "");
	game.Seconds(1);
	game.Key("rightArrow"); // picks a button up
	// The first arrow settled on a button; this one moves on to "Quella".
	game.Key("rightArrow");
	game.Key("enter");
	EXPECT_EQ(answer, "quella");

	Engine::Input::AddVirtualGamepad("Pad");
	ask();
	answer.clear();
	// These presses follow right upon the opening and are ignored. After a second, the same south
	// button counts.
	game.Pad("buttonEast");
	game.Pad("buttonSouth");
	game.Key("enter");
	EXPECT_EQ(answer, "") << "meant for what was on screen before";
	game.Seconds(1);
	game.Pad("buttonSouth");
	EXPECT_EQ(answer, "questa");
}

TEST_F(Kits, APadLandsOnTheAnswerOfAQuestion) {
	SmartGamepadFocusManager::Boot();
	bool sold = false;
	CloudUI::Confirm("Vendi", "Vendi lo scooter?", "Pubblica", [&] { sold = true; });
	game.Frames(2);
	// The pad appears two frames after the question, so focus has to be set when the pad arrives,
	// not just when the question opens. With a single action the first press counts without the
	// second's wait.
	Engine::Input::AddVirtualGamepad("Pad"); // taken up only now
	game.Pad("buttonSouth");
	EXPECT_TRUE(sold);
	EXPECT_FALSE(game.Sees("Vendi lo scooter?"));
}

TEST_F(Kits, OnlyAnOverlayStopsPressesBelowIt) {
	int pressed = 0;
	AllodolaUI::Button(screen, "Sotto", "Sotto", {0.3f, 0, 0.7f, 0.2f}).clicked.Add([&] { ++pressed; });
	CloudUI::Toast("Un avviso sopra il pulsante", 60);
	game.Frames(1);
	// Kept as a point, because the overlay opened later covers the button and the second click
	// must go to the same place.
	const Vec2 at = game.Where("Sotto");
	game.Click(at);
	EXPECT_EQ(pressed, 1);
	CloudUI::Overlay("Mercato", 520);
	game.Click(at);
	EXPECT_EQ(pressed, 1);
}

TEST_F(Kits, APasswordIsHiddenButKept) {
	Engine::TextField& field = CloudUI::Field(screen, "Segreta", "Parola d'ordine", {0.2f, 0.4f, 0.8f, 0.5f}, true);
	game.Frames(1);
	game.Click("Parola d'ordine");
	game.Type("volano");
	EXPECT_EQ(field.Value(), "volano");
	// Six dots for the six letters: the mask changes what is shown, while Value keeps the typed
	// word.
	EXPECT_TRUE(game.Sees("••••••"));
	EXPECT_FALSE(game.Sees("volano"));
}

// Gauge and graph

namespace {

// Calls Draw directly on a square of 100 units, so neither a frame nor a layout is needed and
// positions can be checked against fixed numbers.
Engine::Shape Drawn(Engine::Graphic& graphic) {
	Engine::Shape shape;
	shape.Clear();
	shape.rect = {0, 0, 100, 100};
	graphic.Draw(shape);
	return shape;
}

size_t Count(const Engine::Shape& shape, Engine::Colour colour) {
	return size_t(std::count_if(shape.vertices.begin(), shape.vertices.end(),
								[&](const auto& vertex) { return vertex.colour == colour; }));
}

} // namespace

TEST_F(Kits, TheNeedleStaysOnItsDial) {
	UIGauge& gauge = Engine::UiTransform::Create("Contagiri", &screen).node().Add<UIGauge>();
	// The dial sweeps 270 degrees, from 225 down to -45. Values off either end stop there, and
	// 6000 falls on 90, exactly halfway.
	EXPECT_FLOAT_EQ(gauge.Deg(-500), 225);
	EXPECT_FLOAT_EQ(gauge.Deg(6000), 90);
	EXPECT_FLOAT_EQ(gauge.Deg(20000), -45);
	// A maximum and a step of zero invite division by zero. The sum of both coordinates is finite
	// only if neither is infinite or NaN.
	gauge.maxValue = gauge.majorStep = 0;
	for (const auto& vertex : Drawn(gauge).vertices) EXPECT_TRUE(std::isfinite(vertex.position.x + vertex.position.y));
}

TEST_F(Kits, AGraphShowsPointsThatTheCallerAddsLater) {
	UIGraph& graph = Engine::UiTransform::Create("Grafico", &screen).node().Add<UIGraph>();
	// Held by shared pointer, so that the graph and the caller look at the same vector.
	const auto points = std::make_shared<std::vector<Vec2>>(std::vector<Vec2>{{2000, 3}});
	graph.Add(points, AllodolaUI::PowerRed, false, 4);
	EXPECT_EQ(Count(Drawn(graph), AllodolaUI::PowerRed), 0u); // one point is no curve
	points->push_back({3000, 5});
	graph.Add(points, AllodolaUI::PowerRed, false, 4);
	const size_t before = Count(Drawn(graph), AllodolaUI::PowerRed);
	// Pushed without another Add: the graph must read the vector when it draws.
	points->push_back({99999, 500}); // beyond both axes
	const Engine::Shape shape = Drawn(graph);
	EXPECT_GT(Count(shape, AllodolaUI::PowerRed), before);
	// The far point is drawn at the border instead of being dropped, and 5 units past the 100
	// leave room for the thickness of the line.
	for (const auto& vertex : shape.vertices) EXPECT_LE(vertex.position.x, 105);
}
