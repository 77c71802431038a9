/*
 * Checks what the scaler changes in screens once it runs: the size of texts, the area in which low
 * buttons are hit, and the feel of lists. The fixture boots it at 1920 × 1080, and the tests build
 * ordinary widgets, let frames pass and look at the result. Several cases then change something
 * afterwards, a caption, the screen or a list's wheel step, to see that the scaler keeps up or
 * keeps out.
 */
#include <gmock/gmock.h>

#include "engine/render/graphics.h"
#include "engine/ui/layout.h"
#include "support/driver.h"
#include "support/galleries.h"
#include "ui_input/adaptation/responsive_scaler.h"
#include "ui_input/kits/allodola_ui.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Canvas;
using Engine::Text;
using Engine::Vec2;

namespace {

/// On a screen of 1920 × 1080 a canvas unit is a pixel.
struct Responsive : testing::Test {
	Tests::Driver game{"", {.width = 1920, .height = 1080, .pictures = false}};
	Node& screen = Canvas::Create("Schermo", 10).node();
	Responsive() { ResponsiveMobileUIScaler::Boot(); }
};

} // namespace

TEST(AdaptiveMatch, FollowsTheShapeOfTheScreen) {
	// The match follows the ratio of width to height: 0 at 4:3, 0.5 at 16:9 and 1 from 20:9 on, in
	// straight lines between. 2160 × 1080 is 2, halfway between 16:9 and 20:9, hence 0.75.
	static constexpr float Cases[][3] = {{1920, 1080, 0.5f}, {2400, 1080, 1},     {3000, 1000, 1},
										 {1024, 768, 0},     {2160, 1080, 0.75f}, {1280, 800, 0.3f}};
	for (const auto& [width, height, match] : Cases)
		EXPECT_NEAR(ResponsiveMobileUIScaler::AdaptiveMatch(width, height), match, 0.001f) << width << " x " << height;
}

TEST_F(Responsive, RaisesWhatIsTooSmallToRead) {
	struct Case {
		const char* text;
		int size;
		bool inButton;
		float width;         // of its place, share of the screen
		int raisedTo, least; // least 0 = left alone
	};
	// The raised labels grow by a quarter, rounded: 20 becomes 25, and 30 becomes 37.5 and so 38.
	static constexpr Case Cases[] = {{"Descrizione", 20, false, 0.5f, 25, 23},
									 {"Grande abbastanza", 24, false, 0.5f, 24, 0},
									 {"Titolo", 30, false, 0.5f, 38, 36},
									 {"Compra", 22, true, 0.5f, 28, 21},
									 {"Vendi", 30, true, 0.5f, 30, 21}};
	std::vector<const Text*> texts;
	for (const Case& each : Cases) {
		const Area area{0, 0, each.width, 0.2f};
		texts.push_back(each.inButton
							? AllodolaUI::Button(screen, "Pulsante", each.text, area, each.size).node().GetBelow<Text>()
							: &AllodolaUI::Label(screen, "Testo", each.text, each.size, area));
	}
	game.Frames(1); // nobody sees them at their first size
	for (size_t i = 0; i < std::size(Cases); ++i) {
		const Engine::TextStyle& style = texts[i]->Style();
		EXPECT_EQ(style.size, float(Cases[i].raisedTo)) << Cases[i].text;
		EXPECT_EQ(style.bestFitMin, Cases[i].least) << Cases[i].text;
	}
}

TEST_F(Responsive, ACaptionShrinksBeforeItLosesALineOrTearsAWord) {
	// The place is about 163 by 59 units, roomy for "VAI" but not for the long caption that
	// follows.
	Text& text = *AllodolaUI::Button(screen, "Modo", "VAI", {0, 0, 0.085f, 0.055f}, 20).node().GetBelow<Text>();
	game.Frames(1);
	EXPECT_EQ(text.FittedSize(), 27);
	// No frame runs from here on, so the line count and the fitted size must be worked out anew
	// when they are asked for.
	text.SetText("Frizione: MANUALE");
	EXPECT_EQ(text.LineCount(), 2);
	EXPECT_GE(text.FittedSize(), 21);
	text.SetText("VAI");
	text.SetSize(23);
	EXPECT_EQ(text.FittedSize(), 23);
}

TEST_F(Responsive, ATextInATightPlaceFollowsEachResize) {
	Text& text = AllodolaUI::Label(screen, "Cassa", "6.000 €", 18, {0, 0, 0.5f, 0.2f});
	KeepsTextSize::Give(text, 18, 12);
	// Going back from 2400 to a narrower screen shows that the growth is undone: 18, 21, then 18
	// again.
	for (const auto& [width, size] : {std::pair{1920, 18}, {2400, 21}, {1440, 18}}) {
		game.SetScreen(width, 1080);
		game.Seconds(1);
		EXPECT_EQ(text.FittedSize(), size) << width;
	}
}

TEST_F(Responsive, ALowButtonIsHitBesidesItsEdge) {
	int pressed = 0;
	const auto add = [&](const char* name, float bottom) { // 40 units high; wanted are 78
		Engine::Button& button = AllodolaUI::Button(screen, name, name, {});
		// Placed by its centre, so bottom + 20 puts the lower edge of a button 40 high at bottom.
		button.node().Get<Engine::UiTransform>()->SetPlace(Vec2(0), Vec2(0), {500, bottom + 20}, {200, 40});
		button.clicked.Add([&] { ++pressed; });
	};
	add("Solo", 800);
	add("Sopra", 450);
	add("Sotto", 400); // 10 units below
	game.Frames(1);
	struct Case {
		float y;
		bool hits;
	};
	// "Solo" covers 800 to 840, and 19 more on both sides reach from 781 to 859. "Sotto" ends at
	// 440 and "Sopra" begins at 450; there both grow by about 2 only, so a press in the middle of
	// the gap hits neither.
	for (const auto& [y, hits] : {Case{858, true},
								  {860, false},
								  {782, true},
								  {780, false}, // 19 on both sides
								  {449, true},
								  {447, false},
								  {442, false},
								  {441, true}}) { // 2 into the gap
		pressed = 0;
		game.Click(Vec2(500, y));
		// The flag compares as 0 or 1, so a click that sets off two buttons at once fails too.
		EXPECT_EQ(pressed, hits) << y;
	}
}

TEST_F(Responsive, GivesEachListItsFeelOnce) {
	AllodolaUI::ScrollList(screen, "Elenco", {});
	game.Frames(1);
	auto& list = *screen.GetBelow<Engine::ScrollView>();
	EXPECT_TRUE(list.elastic);
	EXPECT_EQ(list.wheelStep, 3 * 28);
	list.wheelStep = 50; // a screen's own wish
	// Plenty of frames for the scaler to pass again; if it set the feel anew on a later pass, 84
	// would replace the 50.
	game.Seconds(1);
	EXPECT_EQ(list.wheelStep, 50);
}
