/*
 * Checks that button prompts name the controls of the device used last. A key, a pad button or a
 * touch changes the device in hand, and both bars then have to rewrite themselves. The tests
 * compare their visible texts, joined into one string by TextsOf. Symbols drawn as pictures leave
 * nothing in that string, so an empty result can mean an icon as well as a hidden bar.
 */
#include <gmock/gmock.h>

#include "engine/input/devices.h"
#include "support/driver.h"
#include "ui_input/input/input_adapter.h"
#include "ui_input/kits/prompt_bars.h"
#include "ui_input/kits/prompt_glyphs.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

namespace {

struct Prompts : testing::Test {
	Tests::Driver game{"", {.pictures = false}};
	Node& screen = Engine::Canvas::Create("Schermo", 10).node();

	// Closes each text with a stroke, so "A" and "Prendi" read "A|Prendi|" and cannot run
	// together. Inactive nodes are left out.
	std::string TextsOf(Node& node) const {
		std::string all;
		for (const Engine::Text* text : node.AllBelow<Engine::Text>(Node::Which::ActiveOnly))
			all += text->GetText() + "|";
		return all;
	}
};

} // namespace

TEST_F(Prompts, FollowTheDeviceInHand) {
	ButtonPromptBar& bar = ButtonPromptBar::Build(screen, "BarraComandi", {0, 0, 1, 0.05f});
	// Pairs of an action and its caption. The last action has no control to show, so its caption
	// must vanish too.
	bar.Set({{"Smonta / Posa", "Indietro"}, {"Prendi / Monta / Avvita", "Prendi"}, {"Nessuna", "Manca"}});
	Node& hub = HubCommandBar::Build(screen).node();
	const Engine::Image& ground = *bar.node().Get<Engine::Image>();

	game.Key("w");
	EXPECT_EQ(TextsOf(bar.node()), "Canc|Indietro|Spazio|Prendi|");
	EXPECT_THAT(TextsOf(hub), testing::HasSubstr("Tastiera e mouse"));
	game.Pad("buttonNorth");
	EXPECT_EQ(TextsOf(bar.node()), "B|Indietro|A|Prendi|");
	EXPECT_THAT(TextsOf(hub), testing::StartsWith("A|Conferma|B|Indietro|RS|Ruota Allodolina|LT|RT|Zoom|"));
	EXPECT_TRUE(ground.Running());
	game.Touch(1, {600, 600});
	game.Lift(1);
	EXPECT_EQ(TextsOf(bar.node()), "");
	// With no prompts left, the strip behind them has to go as well.
	EXPECT_FALSE(ground.Running());
	EXPECT_THAT(TextsOf(hub), testing::HasSubstr("Touch"));
	game.Key("w");
	EXPECT_EQ(TextsOf(bar.node()), "Canc|Indietro|Spazio|Prendi|");

	// Another maker's pad: symbols in place of letters, though the scheme stays the same.
	game.Pad("buttonNorth");
	// Set by hand without any input event, so the bar must notice the change by itself in the next
	// frame.
	CrossPlatformInputAndUIAdapter::I().Family = PadFamily::PlayStation;
	game.Frames(1);
	EXPECT_EQ(TextsOf(bar.node()), "Indietro|Prendi|");
	EXPECT_TRUE(bar.node().Find("Simbolo"));
	EXPECT_THAT(TextsOf(hub), testing::HasSubstr("Controller PlayStation"));
}

TEST_F(Prompts, EveryControlHasItsLetters) {
	struct Case {
		const char *control, *xbox, *playStation;
	};
	// An empty string stands for a button drawn as a symbol. The whole "dpad" has no letters of
	// its own and falls back to its control name.
	static constexpr Case Cases[] = {{"buttonWest", "X|", ""},          {"leftTrigger", "LT|", "L2|"},
									 {"start", "Menu|", "Options|"},    {"dpad/left", "←|", "←|"},
									 {"leftStick/x", "LS|", "L3|"},     {"leftStickPress", "LS|", "L3|"},
									 {"rightStickPress", "RS|", "R3|"}, {"dpad", "dpad|", "dpad|"}};
	const auto letters = [&](const char* control, PadFamily family) {
		// A fresh row for each icon; in a shared one the earlier letters would be read again.
		Node& row = Engine::UiTransform::Create("Riga", &screen).node();
		PromptGlyphs::Icon(row, control, true, family, "", 30);
		return TextsOf(row);
	};
	for (const Case& each : Cases) {
		EXPECT_EQ(letters(each.control, PadFamily::Xbox), each.xbox) << each.control;
		EXPECT_EQ(letters(each.control, PadFamily::PlayStation), each.playStation) << each.control;
	}
}

TEST(KeyLabel, IsWhatStandsOnTheKey) {
	// The side is dropped from "Left Shift", and an unnamed key gets a question mark instead of an
	// empty cap.
	static constexpr const char* Cases[][2] = {{"Left Arrow", "←"},
											   {"Right Arrow", "→"},
											   {"Left Shift", "Shift"},
											   {"Space", "Spazio"},
											   {"Backspace", "Canc"},
											   {"Escape", "Esc"},
											   {"W", "W"},
											   {"", "?"}};
	for (const auto& [key, label] : Cases) EXPECT_EQ(PromptGlyphs::KeyLabel(key), label);
}
