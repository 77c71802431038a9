/*
 * Tests the screens whose buttons are drawn anew with each GUI pass, together with the repair
 * guide and the touch zones for riding. The small components Menu and Parts draw buttons and
 * record the clicks that the drawing calls return, and the tests play input through the driver and
 * compare those records. PadNav and Guide keep their state outside the components, so the pad
 * tests begin with a reset and guides are run to their end or stopped.
 */
#include "engine/gui/gui.h"
#include "hands_test.h"
#include "simulation/riding/vehicle_dynamics.h"
#include "ui_input/input/mobile_input.h"
#include "ui_input/input/pad_nav.h"
#include "ui_input/kits/cloud_ui.h"
#include "ui_input/kits/guide.h"
#include "ui_input/kits/touch_scroll.h"
#include "ui_input/kits/ui_kit.h"

/// The older screens, drawn with the immediate GUI.
using namespace Torvella;
using namespace Torvella::Engine;

using GuiHandsTest = HandsTest;

/// A screen with some buttons, and what was clicked on it.
class Menu final : public Component {
public:
	int buttons = 4;
	int disabled = -1; // one that can't be used
	std::vector<int> clicked;
	void OnFrame() override { PadNav::Frame(); }
	// Buttons are drawn between BeginGUI and EndGUI, and the pad walks them in that order of
	// drawing.
	void OnGui() override {
		PadNav::BeginGUI();
		for (int i = 0; i < buttons; ++i) {
			Gui::SetEnabled(i != disabled);
			if (PadNav::Btn({20, 20 + 60 * float(i), 200, 50}, "Voce " + std::to_string(i),
							UiKit::Btn(UiKit::Tone::Normal)))
				clicked.push_back(i);
		}
		// Otherwise a disabled last button would leave whatever is drawn next disabled too.
		Gui::SetEnabled(true);
		PadNav::EndGUI();
	}
};

TEST_F(GuiHandsTest, ThePadWalksTheButtonsInDrawingOrder) {
	PadNav::Reset();
	Menu& menu = Node::Create("Menu").Add<Menu>();
	game.Frames(2);
	EXPECT_FALSE(PadNav::FocusRectValid) << "there is no pad";
	game.Pad("dpad/down");
	game.Pad("buttonSouth");
	for (int i = 0; i < 30; ++i) game.Stick("leftStick", {0, -0.8f}); // held: one step
	game.Pad("buttonSouth");
	game.Stick("leftStick", {0, 0});
	// Left steps back just as up does. From 2 the three presses lead to 1, to 0 and round to 3.
	game.Pad("dpad/left");
	game.Pad("dpad/up");
	game.Pad("dpad/up"); // round the end
	game.Pad("buttonSouth");
	EXPECT_THAT(menu.clicked, testing::ElementsAre(1, 2, 3));

	menu.buttons = 2; // the focus comes back to those that are there
	game.Frames(2);
	// The focus stood on 3. With two buttons left it comes to rest on 1, so this press adds a 1.
	game.Pad("buttonSouth");
	game.Click("Voce 0");
	EXPECT_THAT(menu.clicked, testing::ElementsAre(1, 2, 3, 1, 0));

	AllodolaSim::CloudUI::Confirm("Vendere?", "", "Vendi", nullptr);
	game.Frames(1);
	game.Pad("buttonSouth"); // answers, and that is all
	EXPECT_FALSE(game.Sees("Vendere?"));
	Node& log = Canvas::Create("Registro", 950).node();
	Button& close = AllodolaSim::AllodolaUI::Button(log, "Chiudi", "Chiudi", {0, 0, 1, 1});
	// The click hides the log at once. Even so, the press that did it must not go on to the menu
	// behind.
	close.clicked.Add([&] { log.SetActive(false); });
	AllodolaSim::PadUI::Select(&close);
	game.Frames(1);
	game.Pad("buttonSouth"); // the same
	EXPECT_FALSE(log.Active());
	EXPECT_EQ(menu.clicked.size(), 5u);
}

TEST_F(GuiHandsTest, APressOnADisabledButtonClicksNoOtherLater) {
	PadNav::Reset();
	Menu& menu = Node::Create("Menu").Add<Menu>();
	menu.disabled = 0;
	game.Frames(2);
	game.Pad("buttonSouth");
	// The button can be used again, but the earlier press must be forgotten: it may click neither
	// this one nor the one the focus moves to next.
	menu.disabled = -1;
	game.Frames(3);
	game.Pad("dpad/down");
	EXPECT_TRUE(menu.clicked.empty());
}

// Lists

class Parts final : public Component {
public:
	Vec2 scroll{0};
	int clicked = 0, rows = 30;
	Rect shown{0, 0, 300, 400};
	void OnGui() override {
		const auto area = Gui::Area(shown);
		auto list = TouchScroll::Begin(99, scroll);
		for (int i = 0; i < rows; ++i) {
			clicked += Gui::Button("Pezzo " + std::to_string(i), UiKit::Btn(UiKit::Tone::Subtle));
			// The mark belongs to the row just drawn, the fifth. The advice further down points at
			// it by this name.
			if (i == 4) Guide::Mark("pezzo");
		}
	}
};

TEST_F(GuiHandsTest, AListIsDraggedFlungAndSpringsBack) {
	Parts& parts = Node::Create("Elenco").Add<Parts>();
	game.Frames(3);
	game.Drag(Vec2(100, 600), Vec2(100, 610)); // a finger trembles
	EXPECT_EQ(parts.clicked, 1);
	EXPECT_EQ(parts.scroll.y, 0);

	// Dragging up by 200 scrolls down by more than 150. Let go while moving, the list glides on by
	// at least 50 and then comes to a full stop.
	game.Drag(Vec2(100, 500), Vec2(100, 700), 0.2);
	EXPECT_EQ(parts.clicked, 1) << "a drag clicks nothing";
	EXPECT_GT(parts.scroll.y, 150);
	const float released = parts.scroll.y;
	game.Seconds(2);
	EXPECT_GT(parts.scroll.y, released + 50);
	const float rest = parts.scroll.y;
	game.Seconds(1);
	EXPECT_EQ(parts.scroll.y, rest);

	game.MouseTo({100, 700}); // far beyond the top, at half speed there
	game.MouseButton(true);
	// The pointer moves down from 650 to 200 and pulls the list past its start, where the scroll
	// is negative. It stays so while the button is held and springs back to exactly 0 afterwards.
	for (int i = 0; i < 10; ++i) game.MouseTo({100, 650 - 50 * float(i)});
	game.Frames(1);
	EXPECT_LT(parts.scroll.y, 0);
	game.MouseButton(false);
	game.Seconds(2);
	EXPECT_EQ(parts.scroll.y, 0);

	game.Scroll("Pezzo 1", -2);
	EXPECT_GT(parts.scroll.y, 0);

	Guide::StartAdvice("Titolo", "Perché", "pezzo", "Prendi il pezzo");
	game.Frames(1);
	EXPECT_TRUE(game.Sees("◀")) << "there is no room beside a row";
	Guide::Stop();
}

// The guide

TEST_F(GuiHandsTest, TheGuideWaitsForTheRightControl) {
	// Without a failure there is nothing to guide through, so no guide starts.
	Guide::StartFor(EngineFailure::None, "");
	EXPECT_FALSE(Guide::Active);
	Guide::StartFor(EngineFailure::Seizure, "");
	EXPECT_EQ(Guide::Explanation, "Causa: non registrata");
	EXPECT_EQ(Guide::StepCount(), 3);
	Guide::Done("fine"); // this step has no part to find
	// A guide moves on when it hears the name it waits for. Here "ripara" brings up the menu entry
	// "smonta", and after that the part is to be found.
	Guide::Done("ripara");
	EXPECT_EQ(Guide::MenuTarget(), "smonta");
	Guide::Done("smonta");
	EXPECT_EQ(Guide::PartTarget(), "ALD_cilindro");
	Guide::Done("");
	Guide::Done("fine");
	Guide::Done("ripara");
	EXPECT_FALSE(Guide::Active);

	Guide::StartAdvice("Titolo", "Perché", "negozio", "Apri il negozio");
	EXPECT_EQ(Guide::CurrentText(), "Apri il negozio");
	Guide::Done("negozio");
	EXPECT_FALSE(Guide::Active);
}

// Riding with fingers

TEST_F(GuiHandsTest, ZonesKeepTheirFinger) {
	auto& ride = Node::Create("Comandi").Add<MobileInputController>();
	int ups = 0, downs = 0;
	ride.ShiftUp.Add([&] { ++ups; });
	ride.ShiftDown.Add([&] { ++downs; });
	game.Frames(2);

	game.Touch(1, game.Where("GAS"));
	// The finger has left the zone but went down in it, so the throttle keeps it. Another finger
	// can shift meanwhile.
	game.Touch(1, game.Where("GAS") + Vec2(-600, 700)); // slides off: full throttle
	game.Touch(2, game.Where("MARCIA +"));
	game.Seconds(0.6);
	EXPECT_NEAR(ride.output.throttle, 1, 1e-3f);
	EXPECT_EQ(ups, 1) << "held: one shift";
	game.Lift(2);
	// Lifted and set down again, the finger counts as a new press and shifts a second time.
	game.Touch(2, game.Where("MARCIA +"));
	EXPECT_EQ(ups, 2);
	game.Lift(1);
	game.Seconds(0.5);
	EXPECT_NEAR(ride.output.throttle, 0, 1e-3f);

	// The keys feed the same controller: a held q shifts down once, while the clutch builds up as
	// long as its key is held.
	game.HoldKey("q", 0.3);
	game.HoldKey("leftShift", 0.3);
	EXPECT_EQ(downs, 1);
	EXPECT_GT(ride.output.clutch, 0.5f);
}

TEST_F(GuiHandsTest, DeadZoneAndPointers) {
	EXPECT_EQ(Pad::Dead({0.17f, 0}), Vec2(0));
	// The values fit a dead zone of 0.18 with the rest stretched to the full range: (0.59 - 0.18)
	// / (1 - 0.18) = 0.5.
	EXPECT_NEAR(Pad::Dead({0, 0.59f}).y, 0.5f, 1e-5f);
	EXPECT_NEAR(glm::length(Pad::Dead({0.6f, 0.8f})), 1, 1e-5f);

	std::vector<PointerState> pointers;
	game.MouseTo({5, 6});
	game.MouseButton(true);
	PointerSource::Read(pointers);
	ASSERT_EQ(pointers.size(), 1u);
	EXPECT_EQ(pointers[0].id, -1);
	// The mouse button is still down here, so without the rule there would be eleven pointers.
	for (int finger = 1; finger <= 10; ++finger) game.Touch(finger, {50 * float(finger), 60});
	PointerSource::Read(pointers);
	EXPECT_EQ(pointers.size(), 10u) << "the mouse does not count beside fingers";
}
