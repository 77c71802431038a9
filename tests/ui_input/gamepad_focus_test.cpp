/*
 * Drives the pad's selection through dialogs, panels, lists and a top bar, then checks what is
 * selected, which clicks arrived and whether the back button is still free for other screens.
 * Buttons made by the fixture append their names to `clicked`, so both order and repetition can be
 * compared. The focus manager does much of its work as frames pass, so tests run a frame or two
 * between a change and its check. KeysAloneTest looks at the keyboard without a pad, where arrows
 * and Enter may act on overlays only.
 */
#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/ui/layout.h"
#include "hands_test.h"
#include "ui_input/adaptation/focus_ring.h"
#include "ui_input/input/pad.h"
#include "ui_input/kits/cloud_ui.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using namespace Torvella::Engine;
using Focus = SmartGamepadFocusManager;

/// A screen with buttons, a pad in hand, and a scene that has settled.
class GamepadFocusTest : public HandsTest {
protected:
	GamepadFocusTest() {
		Scenes::Register("Test_Focus", [] {});
		Scenes::LoadNow("Test_Focus");
		screen = Canvas::Create("Schermo", 10).node();
		PlugIn();
		Focus::RequestCursorSnap.Set([this] { ++snaps; });
	}
	// The hook is shared by the whole class and its lambda holds `this`. Left set, it would count
	// into a fixture that no longer exists.
	~GamepadFocusTest() override { Focus::RequestCursorSnap.Set(nullptr); }

	Button& Add(const char* name, Area area, Node* parent = nullptr) {
		Button& button = AllodolaUI::Button(parent ? *parent : *screen, name, name, area);
		// The lambda keeps the pointer and not a copy of the text, so `name` has to outlive the
		// button. String literals do.
		button.clicked.Add([this, name] { clicked.push_back(name); });
		return button;
	}
	/// Left to right, or one below the other.
	std::vector<Button*> AddMany(std::initializer_list<const char*> names, Node* parent = nullptr, float y = 0.1f) {
		// The names share 0.9 of the width in equal slots from 0.05 on, and each button fills 90 %
		// of its slot. Two names get slots of 0.45: the first button spans 0.05 to 0.455, the
		// second 0.5 to 0.905.
		std::vector<Button*> made;
		const float width = 0.9f / float(names.size());
		float x = 0.05f;
		for (const char* name : names) {
			made.push_back(&Add(name, {x, y, x + 0.9f * width, y + 0.1f}, parent));
			x += width;
		}
		return made;
	}
	// An empty string means that nothing is selected.
	static std::string Selected() { return UiEvents::Selected() ? UiEvents::Selected()->name : ""; }
	/// Presses the pad's button for one frame and lets it be read.
	void PressNow(const char* button) {
		// The value goes back to 0 after the frame, but no further frame runs, so on return
		// Pad::Pressed still answers for the frame of the press. The release is only seen in the
		// next frame, which is why tests run frames before they press the same button again.
		Input::Feed::Set(*Input::Gamepad(), button, 1);
		game.Frames(1);
		Input::Feed::Set(*Input::Gamepad(), button, 0);
	}

	Handle<Node> screen;
	std::vector<std::string> clicked;
	int snaps = 0;
};

TEST_F(GamepadFocusTest, ADialogKeepsThePadUntilItIsAnswered) {
	PadUI::Select(AddMany({"Sotto", "Accanto"})[0]);
	CloudUI::Confirm("Vendere?", "Non torna più.", "Vendi", [&] { clicked.push_back("venduto"); });
	game.Frames(1);
	EXPECT_TRUE(Focus::DialogActive());
	// "Si" is the name of the node. The label on it is the "Vendi" passed to Confirm.
	EXPECT_EQ(Selected(), "Si");
	PadUI::ClearSelection();
	game.Frames(1);
	EXPECT_EQ(Selected(), "Si") << "focus can't leave";
	game.Pad("dpad/right");
	EXPECT_EQ(Selected(), "No");
	game.Pad("dpad/left");
	PressNow("buttonSouth");
	EXPECT_THAT(clicked, testing::ElementsAre("venduto"));
	game.Frames(2);
	EXPECT_FALSE(Focus::DialogActive());
	EXPECT_FALSE(Focus::BackTaken());
	// One dialog asks for one snap, although the selection had to be fetched back in between.
	EXPECT_EQ(snaps, 1);
}

TEST_F(GamepadFocusTest, TheBackThatAnswersADialogTurnsNoPage) {
	AddMany({"Sotto"});
	CloudUI::Confirm("Uscire?", "", "Esci", nullptr);
	game.Frames(1);
	// The press closes the question and is used up by it, so a screen that reads "B" in the same
	// frame must see nothing.
	PressNow("buttonEast");
	EXPECT_FALSE(CloudUI::AnyOverlay());
	EXPECT_FALSE(Pad::Pressed("B"));
	game.Frames(2);

	Node& box = AllodolaUI::Panel(*screen, "Riquadro", {0.2f, 0.2f, 0.8f, 0.8f}, {0, 0, 0}).node();
	AddMany({"Resta"}, &box); // nothing by which it is left
	// The box holds no button that closes it. Back then only ends the pad's confinement:
	// DialogActive turns false, the box stays, and the press still reaches neither Pad nor Bench.
	Focus::FocusChoice(&box, false);
	PressNow("buttonEast");
	EXPECT_FALSE(Focus::DialogActive());
	EXPECT_FALSE(Pad::Pressed("B"));
	EXPECT_FALSE(Hands().Bench().back);
	game.Frames(2);
	PressNow("buttonEast"); // it is still shown
	EXPECT_FALSE(Pad::Pressed("B"));
	// Only with the box gone does back reach the other screens again.
	box.Destroy();
	game.Frames(2);
	PressNow("buttonEast");
	EXPECT_TRUE(Pad::Pressed("B"));
}

TEST_F(GamepadFocusTest, AStickyDialogStays) {
	Node& box = AllodolaUI::Panel(*screen, "Riquadro", {0.2f, 0.2f, 0.8f, 0.8f}, {0, 0, 0}).node();
	AddMany({"Avanti"}, &box);
	// With `true` neither a press on its button nor back ends the choice. Hiding the node does,
	// one frame later.
	Focus::FocusChoice(&box, true);
	game.Pad("buttonSouth");
	game.Pad("buttonEast");
	EXPECT_TRUE(Focus::DialogActive());
	box.SetActive(false);
	game.Frames(1);
	EXPECT_FALSE(Focus::DialogActive());
	EXPECT_EQ(snaps, 1);
}

TEST_F(GamepadFocusTest, AFewNewButtonsGetThePad) {
	PadUI::Select(AddMany({"Menu"})[0]);
	AddMany({"Troppo", "presto"}, nullptr, 0.3f); // the scene is still opening
	game.Frames(2);
	EXPECT_EQ(Selected(), "Menu");
	game.Seconds(1);
	// Four buttons that appear together are too many to take the selection, even now that the
	// scene has settled.
	AddMany({"Uno", "Due", "Tre", "Quattro"}, nullptr, 0.5f);
	game.Frames(2);
	EXPECT_EQ(Selected(), "Menu");
	Add("Destra", {0.5f, 0.7f, 0.9f, 0.8f});
	// Made last and still chosen: among the new buttons the place on the screen decides, not the
	// order of creation.
	Add("Sinistra", {0.1f, 0.7f, 0.4f, 0.8f});
	game.Frames(2);
	EXPECT_EQ(Selected(), "Sinistra");
}

TEST_F(GamepadFocusTest, ShouldersWalkTheTopBar) {
	const auto bar = AddMany({"TELAIO", "MOTORE", "NEGOZIO"}, nullptr, 0.88f);
	AddMany({"Cassetto"}, nullptr, 0.4f);
	// Out of order, with a gap and a duplicate. The shoulders must still walk each item once, from
	// left to right.
	Button* const items[] = {bar[2], nullptr, bar[0], bar[0], bar[1]};
	Focus::SetTopBar(items);
	game.Frames(2);
	EXPECT_TRUE(Focus::TopBarShoulders());
	const auto walk = [&](std::initializer_list<const char*> buttons) {
		std::vector<std::string> way;
		for (const char* button : buttons) {
			game.Pad(button);
			way.push_back(Selected());
		}
		return way;
	};
	// The bar is a ring: left lands on the last item, and right goes from there round to the
	// first.
	EXPECT_THAT(walk({"leftShoulder", "rightShoulder", "rightShoulder"}),
				testing::ElementsAre("NEGOZIO", "TELAIO", "MOTORE"));
	// The drawer button is outside the bar, and from outside the right shoulder enters at the
	// first item.
	EXPECT_THAT(walk({"dpad/down", "rightShoulder"}), testing::ElementsAre("Cassetto", "TELAIO"));
	// TELAIO is selected, so the next item would be MOTORE. Disabled, it is passed over in favour
	// of NEGOZIO.
	bar[1]->SetInteractable(false);
	EXPECT_THAT(walk({"rightShoulder"}), testing::ElementsAre("NEGOZIO"));
	Focus::SetTopBar({});
	game.Frames(1);
	EXPECT_FALSE(Focus::TopBarShoulders());

	Focus::SetTopBar(items);
	game.Frames(2);
	Input::RemoveDevice(*Input::Gamepad());
	game.Frames(1);
	// While a pad is there the bar sets its own neighbours. Without one they must be dropped
	// again, so that Left is once more whatever lies nearest.
	EXPECT_EQ(bar[0]->Neighbour(MoveDirection::Left), bar[0]->Nearest(MoveDirection::Left)) << "for the arrow keys";
}

TEST_F(GamepadFocusTest, TheMastersBulbAloneIsNoTopBar) {
	Node& log = Canvas::Create("Registro", 950).node();
	log.KeepAcrossScenes();
	Add("IconaConsiglioMaestro", {0, 0.9f, 0.05f, 1}, &log);
	Button* const bar[] = {&Add("TELAIO", {0.1f, 0.9f, 0.2f, 1})};
	Focus::SetTopBar(bar);
	game.Pad("rightShoulder");
	game.Pad("rightShoulder");
	EXPECT_EQ(Selected(), "TELAIO") << "both are walked";
	// Loading takes the screen and TELAIO with it, while the log is kept across scenes. The bulb
	// is then the only item left, and the shoulders select nothing.
	Scenes::LoadNow("Test_Focus");
	game.Pad("rightShoulder");
	EXPECT_EQ(Selected(), "");

	AllodolaUI::Button(Canvas::Create("Menu", 10).node(), "Pagina", "", {0, 0.1f, 0.1f, 0.2f});
	UiEvents::Select(log.Find("IconaConsiglioMaestro"));
	game.Pad("dpad/down");
	EXPECT_EQ(Selected(), "Pagina") << "it leads away from the bulb";
}

TEST_F(GamepadFocusTest, APanelTakesThePadWhileItWalksButtonsAndGivesItBack) {
	PadUI::Select(AddMany({"Dietro"}, nullptr, 0.1f)[0]);
	Node& menu = AllodolaUI::Panel(*screen, "Menu", {0.2f, 0.3f, 0.8f, 0.8f}, {0, 0, 0}).node();
	AddMany({"Gara", "Chiudi"}, &menu, 0.5f);
	menu.Add<Layer>().takes = Layer::Pad;
	game.Frames(1);
	// The steps down find nothing more inside the panel and must not lead out of it, so the
	// selection stays on "Chiudi".
	for (const char* button : {"dpad/right", "dpad/down", "dpad/down"}) game.Pad(button);
	EXPECT_EQ(Selected(), "Chiudi");
	// A layer that takes the pad is not a dialog: the shoulders go on walking the top bar.
	EXPECT_TRUE(Focus::TopBarShoulders());
	EXPECT_FALSE(Focus::DialogActive());
	game.Key("escape"); // is the screen's
	EXPECT_THAT(clicked, testing::IsEmpty());

	// With navigation off the panel must leave back alone. The same press is tried again below
	// with navigation on, and there it is used up and clicks "Chiudi".
	UiEvents::SetNavigation(false); // the pad works elsewhere
	PressNow("buttonEast");
	EXPECT_TRUE(Pad::Pressed("B"));
	UiEvents::SetNavigation(true);
	game.Frames(2);
	PressNow("buttonEast");
	EXPECT_FALSE(Pad::Pressed("B"));
	EXPECT_THAT(clicked, testing::ElementsAre("Chiudi"));
	menu.SetActive(false);
	// No frame runs before this check: the selection returns as soon as the panel is hidden.
	EXPECT_EQ(Selected(), "Dietro");
}

TEST_F(GamepadFocusTest, APanelOpenedByMouseWaitsForThePad) {
	Node& menu = AllodolaUI::Panel(*screen, "Menu", {0.2f, 0.3f, 0.8f, 0.8f}, {0, 0, 0}).node();
	AddMany({"Gara", "Chiudi"}, &menu, 0.5f);
	menu.Add<Layer>().takes = Layer::Pad;
	game.Key("enter"); // while the pad lies plugged in
	EXPECT_THAT(clicked, testing::IsEmpty());
	game.Pad("buttonSouth"); // shows what it would press
	EXPECT_THAT(clicked, testing::IsEmpty());
	EXPECT_EQ(Selected(), "Gara");

	PadUI::ClearSelection();
	// The key puts the keyboard in hand again. Unlike the south button above, back must then work
	// at its first press, because it doesn't depend on seeing what is selected.
	game.Key("a");
	game.Pad("buttonEast");
	EXPECT_THAT(clicked, testing::ElementsAre("Chiudi")) << "at the first press";
}

TEST_F(GamepadFocusTest, EnterPressesNothingThatIsSelectedForAnIdlePad) {
	Button& buy = *AddMany({"Compra", "Monta"})[0];
	bool heard = false;
	// Listens during the frame, because Enter may be withheld from the button but not from others
	// who read the key.
	const Subscription bound(Loop::CanvasEvents, [&] { heard |= Input::KeyPressed("enter"); });
	for (const char* key : {"enter", "numpadEnter"}) {
		PadUI::Select(&buy);
		game.Key(key);
		EXPECT_THAT(clicked, testing::IsEmpty());
	}
	EXPECT_TRUE(heard) << "it may be bound";
	// The main button is the exception. Enter clicks it, and from there the arrows and Enter go on
	// to "Monta".
	PadUI::MainButton = buy; // Enter's own
	PadUI::Select(&buy);
	game.Key("enter");
	game.Key("rightArrow");
	game.Key("enter");
	EXPECT_THAT(clicked, testing::ElementsAre("Compra", "Monta"));

	// Cleared so that the next Enter has no button of its own. The count below then stays at the
	// two clicks from above.
	PadUI::MainButton = nullptr;
	Input::RemoveDevice(*Input::Gamepad()); // it has switched itself off
	game.Frames(1);
	game.Key("enter");
	EXPECT_EQ(clicked.size(), 2u);
}

TEST_F(GamepadFocusTest, NoticesTakeBackOnlyWhileTheSelectionIsInThem) {
	Button& behind = *AddMany({"Dietro"}, nullptr, 0.1f)[0];
	Node& notices = AllodolaUI::Panel(*screen, "Avvisi", {0.2f, 0.3f, 0.8f, 0.8f}, {0, 0, 0}).node();
	Button& close = *AddMany({"Chiudi"}, &notices, 0.5f)[0];
	notices.Add<Layer>().takes = Layer::Back;
	// With the selection behind the notices, back passes through and clicks nothing. With it on
	// "Chiudi", back is used up and clicks once. `clicked` need not be emptied between the rounds,
	// as the first adds nothing.
	for (Button* selected : {&behind, &close}) {
		PadUI::Select(selected);
		game.Frames(2);
		PressNow("buttonEast");
		EXPECT_EQ(Pad::Pressed("B"), selected == &behind);
		EXPECT_EQ(clicked.size(), selected == &behind ? 0u : 1u);
		game.Frames(2);
	}
}

TEST_F(GamepadFocusTest, AListIsWalkedRowByRowAndFollows) {
	Node& rows = AllodolaUI::ScrollList(*screen, "Elenco", {0.1f, 0.3f, 0.9f, 0.9f}).node();
	// In each row the centre of "Compra" is at 0.55 of the height and that of "Vedi" at 0.5. A
	// search by height alone would step down from "Compra" to the "Vedi" beside it, so the walk
	// has to keep to its column.
	for (int i = 0; i < 30; ++i) {
		Node& row = AllodolaUI::Row(rows, "Riga", 60, {0, 0, 0, 0.1f}).node();
		AllodolaUI::Button(row, "Vedi " + std::to_string(i), "Vedi", {0, 0, 0.45f, 1});
		AllodolaUI::Button(row, "Compra " + std::to_string(i), "Compra", {0.5f, 0.1f, 1, 1}); // a little higher
	}
	AddMany({"Sotto la lista"}, nullptr, 0.1f);
	game.Seconds(0.8);
	PadUI::SelectFirstIn(&rows);
	game.Frames(1);
	game.Pad("dpad/right");
	EXPECT_EQ(Selected(), "Compra 0");
	for (int i = 0; i < 15; ++i) game.Pad("dpad/down");
	EXPECT_EQ(Selected(), "Compra 15");
	game.Seconds(1);
	const float middle = game.Where("Elenco").y;
	// The list scrolls until the selected row is in its middle, give or take 4 pixels.
	EXPECT_NEAR(UiEvents::Selected()->Get<UiTransform>()->OnScreen().Centre().y, middle, 4);
	// 15 + 14 = 29 is the last of the 30 rows, and one more step leaves the list for the button
	// below it.
	for (int i = 0; i < 14; ++i) game.Pad("dpad/down");
	EXPECT_EQ(Selected(), "Compra 29");
	game.Pad("dpad/down");
	EXPECT_EQ(Selected(), "Sotto la lista");

	PadUI::SelectFirstIn(&rows);
	game.Seconds(1);
	const auto& list = *rows.GetInParents<ScrollView>();
	// The selection stays on a row at the top while the wheel moves the list away. A second later
	// the list must not have been pulled back to it.
	game.Scroll("Elenco", -7); // with the pad on the table
	const float wheeled = list.VerticalPosition();
	game.Seconds(1);
	EXPECT_LT(wheeled, 0.9f);
	EXPECT_NEAR(list.VerticalPosition(), wheeled, 0.01f);

	game.Drag("Elenco", {0, 300}, 0.1);
	// A drag of 300 in 0.1 s leaves the list moving. A finger laid on it has to stop it at once.
	ASSERT_GT(glm::length(list.velocity), 100);
	game.Touch(1, game.Where("Elenco"));
	EXPECT_EQ(list.velocity, Vec2(0));
	game.Lift(1);
}

/// Without a pad.
class KeysAloneTest : public HandsTest {
protected:
	// The button stands behind the overlays and counts its clicks in `below`. The second of
	// waiting lets the scene settle, since new buttons are treated differently while it opens.
	KeysAloneTest() {
		Scenes::Register("Test_Altrove", [] {});
		Scenes::LoadNow("Test_Altrove");
		AllodolaUI::Button(Canvas::Create("Schermo", 10).node(), "Sotto", "Sotto", {0.4f, 0.4f, 0.6f, 0.5f})
			.clicked.Add([this] { ++below; });
		game.Seconds(1);
	}
	int below = 0;
};

TEST_F(KeysAloneTest, TheyWalkOverlaysOnly) {
	game.Key("downArrow");
	game.Key("enter");
	EXPECT_EQ(UiEvents::Selected(), nullptr);
	Node& overlay = CloudUI::Overlay("Garage", 520);
	// The buttons add 1 and 10, so the sum tells which were pressed: 10 is "Due" once and "Uno"
	// not at all.
	int opened = 0;
	CloudUI::Btn(overlay, "Uno", "Uno", {0.1f, 0.8f, 0.3f, 0.9f}, CloudUI::Grey, 20, [&] { opened += 1; });
	CloudUI::Btn(overlay, "Due", "Due", {0.1f, 0.6f, 0.3f, 0.7f}, CloudUI::Grey, 20, [&] { opened += 10; });
	game.Frames(2);
	game.Key("enter"); // picks up the first one
	EXPECT_EQ(opened, 0);
	game.Key("downArrow");
	game.Key("enter");
	EXPECT_EQ(opened, 10);
	EXPECT_EQ(below, 0);
}

TEST_F(KeysAloneTest, TheyAnswerAQuestionAndDoNothingElse) {
	std::vector<std::string> answers;
	const auto ask = [&] {
		CloudUI::Confirm("Vendere?", "", "Vendi", [&] { answers.push_back("venduto"); });
		game.Frames(1);
	};
	ask();
	// Escape closes the question without running its callback, so `answers` gets its only entry
	// from the Enter further down.
	game.Key("escape");
	EXPECT_FALSE(game.Sees("Vendere?"));
	ask();
	bool heard = false;
	// Enter has answered the question and is used up, so even a listener that runs before the
	// canvas events must not see it.
	const Subscription below(Loop::BeforeCanvasEvents, [&] { heard |= Input::KeyPressed("enter"); });
	game.Key("enter");
	EXPECT_THAT(answers, testing::ElementsAre("venduto"));
	EXPECT_FALSE(heard);
}

TEST_F(GamepadFocusTest, TheRingMarksWhatIsSelectedWhileThereIsAPad) {
	const auto buttons = AddMany({"Uno", "Due"});
	// One flag for each button, telling whether its node carries a ring.
	const auto rings = [&] {
		return std::pair(buttons[0]->node().GetBelow<FocusRing>() != nullptr,
						 buttons[1]->node().GetBelow<FocusRing>() != nullptr);
	};
	PadUI::Select(buttons[0]);
	game.Frames(1);
	EXPECT_EQ(rings(), std::pair(true, false));
	game.Pad("dpad/right");
	game.Frames(1);
	EXPECT_EQ(rings(), std::pair(false, true));
	Input::RemoveDevice(*Input::Gamepad());
	game.Frames(1);
	EXPECT_EQ(rings(), std::pair(false, false));
}

TEST_F(GamepadFocusTest, TickKeepsSomethingSelectedThatCanBeSeen) {
	const auto buttons = AddMany({"Primo", "Preferito"});
	PadUI::ClearSelection();
	PadUI::Tick(buttons[1]);
	EXPECT_EQ(Selected(), "Preferito");
	buttons[1]->node().SetActive(false);
	// The favourite is hidden, so Tick falls back to the first button that can be seen.
	PadUI::Tick(buttons[1]);
	EXPECT_EQ(Selected(), "Primo");

	Node& cover = CloudUI::Overlay("Sopra", 520); // now the first ones lie beneath
	Node& first = AddMany({"In alto", "Accanto"}, &cover, 0.4f)[0]->node();
	first.SetActive(false), first.SetActive(true); // the latest, and yet the first
	PadUI::ClearSelection();
	// The favourite given here lies beneath the overlay and must be passed over for the overlay's
	// own first button.
	PadUI::Tick(buttons[0]);
	game.Frames(1);
	EXPECT_EQ(Selected(), "In alto");
}
