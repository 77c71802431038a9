/*
 * Checks the immediate GUI by running whole frames and feeding them mouse, touch, key and text
 * input. Each test hands a draw function to Show, which hangs it on a new node as a component; the
 * GUI then calls it once for each pass, so a single frame runs it several times. What a draw
 * function notes goes into locals of the test, captured by reference, and the test reads them
 * between frames. Fed input takes effect in the next frame, which is why the helpers that feed
 * also run one. The last test alone draws pixels and reads them back.
 */
#include <gmock/gmock.h>

#include "engine/core/clock.h"
#include "engine/core/loop.h"
#include "engine/core/scene_tree.h"
#include "engine/engine.h"
#include "engine/gui/gui.h"
#include "engine/input/devices.h"
#include "engine/render/graphics.h"
#include "engine/ui/canvas.h"
#include "engine/ui/controls.h"

using namespace Torvella::Engine;
using Gui::EventType;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// A screen of the immediate GUI that a test writes down as a function.
struct Screen final : Component {
	std::function<void()> draw;
	void OnGui() override {
		if (draw) draw();
	}
};

class GuiTest : public testing::Test {
protected:
	GuiTest() {
		Clock::Reset();
		Clock::UseVirtualTime(true);
		Input::Reset();
		StartEngine(Graphics::Mode::None, 1280, 720);
		Frame();
	}
	~GuiTest() override {
		// The draw functions refer to locals of the test body, which are gone by now. The screens
		// must therefore be destroyed before the last frame runs, or that frame would call them.
		SceneTree::DestroyAll();
		Frame();
		StopEngine();
		Input::Reset();
		Clock::UseVirtualTime(false);
	}

	// Runs a frame before it returns, so the draw function has already been through a Layout and a
	// Repaint, and counters in it may have moved before the test feeds anything.
	static Screen& Show(std::function<void()> draw) {
		Screen& screen = Node::Create("Schermo").Add<Screen>();
		screen.draw = std::move(draw);
		Frame();
		return screen;
	}
	static void Frame() { Loop::Frame(1 / 60.f, false); }
	// Input counts y from the lower edge, so {150, 120} becomes {150, 600}. The 720 is the height
	// given to StartEngine above; with another height the points would miss.
	static Vec2 Up(Vec2 point) { return {point.x, 720 - point.y}; } // points count from the upper left corner here
	static void MoveTo(Vec2 point) {
		Input::Feed::MouseMove(Up(point));
		Frame();
	}
	// Move and press share one frame, so the press arrives at the new point without a frame of
	// hovering before it.
	static void Press(Vec2 point) {
		Input::Feed::MouseMove(Up(point));
		Input::Feed::MouseButton(0, true);
		Frame();
	}
	// Lets go wherever the mouse was last fed to, so a MoveTo or MouseMove before it decides where
	// the press ends.
	static void Release() {
		Input::Feed::MouseButton(0, false);
		Frame();
	}
	static void Click(Vec2 point) {
		Press(point);
		Release();
	}
	static std::vector<std::string> Texts() {
		std::vector<std::string> texts;
		for (const Gui::ShownText& shown : Gui::ShownTexts()) texts.push_back(shown.text);
		return texts;
	}
};

constexpr Rect Place{100, 100, 200, 50};
// Place spans x 100 to 300 and y 100 to 150: Inside lies in it, Outside 150 below its lower edge.
constexpr Vec2 Inside{150, 120}, Outside{150, 300};

} // namespace

// Passes

TEST_F(GuiTest, EachEventHasAPassAndEachFrameOneRepaint) {
	std::vector<EventType> passes;
	Show([&] {
		EXPECT_EQ(Gui::Matrix(), Mat4(1));
		EXPECT_TRUE(Gui::Enabled());
		passes.push_back(Gui::Current().type);
		// Left changed on purpose: the expectations at the top fail in the next pass unless each
		// pass starts with the plain matrix and enabled controls again.
		Gui::SetMatrix(Gui::Scaled(2));
		Gui::SetEnabled(false);
	});
	EXPECT_THAT(passes, ElementsAre(EventType::Layout, EventType::Repaint));
	passes.clear();
	Press(Outside);
	// The move that Press feeds gets no pass here because no button is held yet; the press gets
	// one, with a Layout of its own before it.
	EXPECT_THAT(passes, ElementsAre(EventType::Layout, EventType::Press, EventType::Layout, EventType::Repaint));
	passes.clear();
	// Fed without a frame, so that the move and the release fall into the same one. With the
	// button down the move counts as a Drag, and each of the two events brings its own Layout.
	Input::Feed::MouseMove(Up(Inside));
	Release();
	EXPECT_THAT(passes, ElementsAre(EventType::Layout, EventType::Drag, EventType::Layout, EventType::Release,
									EventType::Layout, EventType::Repaint));
}

TEST_F(GuiTest, AClickMayOpenAnotherScreenInTheMiddleOfAPass) {
	bool shop = false;
	Show([&] {
		const auto area = Gui::Area({0, 0, 400, 600});
		if (shop) {
			for (int i = 0; i < 5; ++i) Gui::Label("Articolo");
			return;
		}
		if (Gui::Button("Negozio")) shop = true;
		// The Layout before this pass saw a row and a label that are now left out, and the next
		// pass draws five labels instead. Both must work without the two passes agreeing.
		if (shop) return;
		const auto row = Gui::Row();
		Gui::Label("Officina");
	});
	Click({200, 20});
	EXPECT_TRUE(shop);
	EXPECT_EQ(Texts(), std::vector<std::string>(5, "Articolo"));
}

TEST_F(GuiTest, AnEndedPassBeginsAnewAndStopsNobodyElse) {
	int repaints = 0, page = 0;
	Show([&] {
		const auto area = Gui::Area({0, 0, 400, 600});
		Gui::Label(page ? "Seconda" : "Prima");
		// The condition holds for one Layout only, since page changes first. The pass then starts
		// over with page 1, so the single Repaint already shows the second text.
		if (page == 0 && Gui::Current().type == EventType::Layout) { // as when the pad presses a button
			page = 1;
			Gui::EndPass();
		}
		repaints += Gui::Repainting();
	});
	EXPECT_EQ(repaints, 1);
	EXPECT_THAT(Texts(), ElementsAre("Seconda"));
	// This screen ends every pass it gets. The frame must still come to an end, and the screens
	// before and after it must still draw.
	Show([&] { Gui::EndPass(); });
	Show([&] { Gui::Label(Place, "Altro"); });
	EXPECT_THAT(Texts(), ElementsAre("Seconda", "Altro"));
}

TEST_F(GuiTest, APassMayDrawMoreOrLessThanWasLaidOut) {
	Show([&] {
		const bool layout = Gui::Current().type == EventType::Layout;
		const auto area = Gui::Area({0, 0, 400, 600});
		Gui::Label("Fisso");
		if (layout) Gui::Space(10);
		// The Repaint opens an area and a row that Layout never met. What is in them gets an empty
		// rectangle and is not shown, while the area that follows must still find its own layout.
		if (!layout) {
			const auto lens = Gui::Area({50, 50, 60, 60}); // in the repaint alone
			const auto row = Gui::Row();
			Gui::Label("Di troppo");
			EXPECT_EQ(Gui::LastRect(), Rect());
		}
		const auto second = Gui::Area({0, 300, 400, 300});
		Gui::Label("Sotto");
		// Rectangles are checked in the Repaint alone, because during Layout they are not worked
		// out yet.
		EXPECT_TRUE(layout || Gui::LastRect().width > 300);
	});
	EXPECT_THAT(Texts(), ElementsAre("Fisso", "Sotto"));
}

TEST_F(GuiTest, AContainerLeftOpenEndsWithTheOneAroundIt) {
	std::optional<Gui::Scope> kept;
	Show([&] {
		{
			const auto area = Gui::Area({0, 0, 400, 300});
			// The optional keeps the scope alive beyond its area and into the next pass. There
			// emplace destroys the old scope while the new list is already open, so a scope from
			// an earlier pass must close nothing.
			kept.emplace(Gui::Scroll({0, 0})); // a list whose end is not reached
		}
		Gui::Label({10, 10, 100, 20}, "Dopo");
		EXPECT_EQ(Gui::FromScreen(Up({10, 10})), Vec2(10, 10));
	});
	Frame();
	EXPECT_THAT(Texts(), ElementsAre("Dopo"));
}

// Presses

TEST_F(GuiTest, AButtonActsWhenThePressEndsWhereItBegan) {
	int clicks = 0;
	bool enabled = true, cancel = false, useRelease = false;
	Show([&] {
		// Both interventions come before the button is drawn, so it meets a hot control already
		// cleared, or a release already used.
		if (cancel && Gui::Current().type == EventType::Drag) Gui::ClearHotControl();
		if (useRelease && Gui::Current().type == EventType::Release) Gui::Current().Use();
		Gui::SetEnabled(enabled);
		clicks += Gui::Button(Place, "Avvia");
	});
	Press(Inside);
	EXPECT_EQ(clicks, 0);
	EXPECT_NE(Gui::HotControl(), 0);
	Release();
	EXPECT_EQ(clicks, 1);

	// Returns the clicks of one press, move and release, each in a frame of its own. It also
	// checks that nothing stays hot afterwards, even where the click was cancelled or the release
	// used up by someone else.
	const auto clicksAfter = [&](Vec2 from, Vec2 to) {
		clicks = 0;
		Press(from);
		MoveTo(to);
		Release();
		EXPECT_EQ(Gui::HotControl(), 0);
		return clicks;
	};
	// Nine to the right and nine down is {159, 129}, still within Place.
	EXPECT_EQ(clicksAfter(Inside, Inside + Vec2(9)), 1);
	EXPECT_EQ(clicksAfter(Inside, Outside), 0);
	EXPECT_EQ(clicksAfter(Outside, Inside), 0);
	cancel = true; // as a list does that begins to scroll
	EXPECT_EQ(clicksAfter(Inside, Inside + Vec2(9)), 0);
	cancel = false;
	useRelease = true;
	EXPECT_EQ(clicksAfter(Inside, Inside + Vec2(9)), 0);
	useRelease = enabled = false;
	EXPECT_EQ(clicksAfter(Inside, Inside + Vec2(9)), 0);
}

TEST_F(GuiTest, TheFirstDrawnOfOverlappingControlsGetsThePress) {
	std::string pressed;
	Show([&] {
		Gui::Label(Place, "Scritta"); // takes nothing
		if (Gui::Button(Place, "Sopra")) pressed += "a";
		if (Gui::Button({0, 0, 600, 600}, "Sotto")) pressed += "b";
	});
	Show([&] {
		if (Gui::Button({0, 0, 1280, 720}, "Altro componente")) pressed += "c";
	});
	// Inside hits all three buttons and goes to the first drawn. Outside lies only in the second
	// and third, and {900, 600} is past the 600 of the second, which leaves the other component.
	Click(Inside);
	Click(Outside);
	Click({900, 600});
	EXPECT_EQ(pressed, "abc");
}

TEST_F(GuiTest, AVanishedButtonLosesItsPress) {
	int clicks = 0;
	bool shown = true;
	Show([&] {
		if (shown) clicks += Gui::Button(Place, "Messaggio");
	});
	Press(Inside);
	shown = false;
	// One frame without the button is enough to drop the press; that the button is back in the
	// same place for the release does not revive it.
	Frame();
	shown = true;
	Release();
	EXPECT_EQ(clicks, 0);
}

TEST_F(GuiTest, TheFirstFingerIsTheMouse) {
	int clicks = 0;
	Show([&] { clicks += Gui::Button(Place, "Avvia"); });
	const auto finger = [&](int id, Vec2 point, bool down) {
		Input::Feed::Touch(id, Up(point), down);
		Frame();
	};
	finger(1, Inside, true);
	finger(1, Inside, false);
	EXPECT_EQ(clicks, 1);
	// Finger 2 is now the first one down and plays the mouse, outside the button. Finger 3 touches
	// the button as the second and must not click it.
	finger(2, Outside, true);
	finger(3, Inside, true);
	EXPECT_EQ(Input::Touches().size(), 2u); // whoever reads the fingers sees them all
	finger(3, Inside, false);
	finger(2, Outside, false);
	EXPECT_EQ(clicks, 1);
}

TEST_F(GuiTest, CanvasesBelowGetNoPressThroughAControlAndThoseAboveTakeIt) {
	int gui = 0, canvas = 0;
	const auto fullScreen = [&](int order) -> Canvas& {
		Canvas& made = Canvas::Create("Tela", order);
		Image& image = Image::Create("Fondo", &made.node(), {1, 1, 1});
		image.Transform().Fill();
		image.node().Add<Button>().clicked.Add([&] { ++canvas; });
		return made;
	};
	fullScreen(10);
	Show([&] {
		gui += Gui::Button(Place, "Avvia");
		const auto area = Gui::Area({400, 0, 200, 200});
		const auto list = Gui::Scroll({0, 0});
	});
	Click(Inside);
	EXPECT_EQ(std::pair(gui, canvas), std::pair(1, 0));
	Click(Outside);
	EXPECT_EQ(std::pair(gui, canvas), std::pair(1, 1));
	// The list has no rows, yet it takes the press over its whole area of x 400 to 600 and y 0 to
	// 200, so the canvas count stays at 1.
	Click({500, 100}); // between the rows of a list
	EXPECT_EQ(std::pair(gui, canvas), std::pair(1, 1));
	// Order 950 lies above the GUI where 10 lay below. The press now stops at the upper canvas:
	// the count rises by one, not two, and the GUI button gets nothing.
	fullScreen(950);
	Click(Inside);
	EXPECT_EQ(std::pair(gui, canvas), std::pair(1, 2));
}

// Controls that hold a value

TEST_F(GuiTest, ASliderShowsAndChangesTheValueItIsGiven) {
	float rpm = 10000;
	int changes = 0;
	Show([&] {
		// The slider is handed the rounded value in the next pass, so its thumb rests on whole
		// thousands however the finger moves.
		const float now = std::round(Gui::Slider({100, 100, 222, 24}, rpm, 5000, 15000) / 1000) * 1000;
		changes += now != rpm;
		rpm = now;
	});
	// The thumb's centre travels 222 - 22 = 200 units for a range of 10000, which makes 50 per
	// unit. The value 5000 sits half a thumb in, at 100 + 11 = 111, and 10000 at 211.
	const auto at = [](float value) { return Vec2(111 + (value - 5000) / 50, 110); }; // the thumb is 22 wide
	Press(at(10000) + Vec2(5, 0));                                                    // by the thumb's edge
	EXPECT_EQ(rpm, 10000);
	MoveTo(at(12000) + Vec2(5, 200)); // the way down does not matter
	EXPECT_EQ(rpm, 12000);
	// This point is x 1811, far beyond the end of the track, so the value stops at the maximum.
	MoveTo(at(90000));
	EXPECT_EQ(rpm, 15000);
	Release();
	Click(at(7000)); // on the track
	EXPECT_EQ(rpm, 7000);

	changes = 0;
	// A press on the track must not set the value at once, since it may turn out to be the start
	// of scrolling. Here the hot control is cleared before the release, and the value stays as it
	// was.
	Press(at(14000));
	MoveTo(at(14000) + Vec2(1, 30)); // a finger that scrolls the list
	Gui::ClearHotControl();
	Release();
	EXPECT_EQ(changes, 0);
}

TEST_F(GuiTest, AToggleTurns) {
	bool on = false;
	Show([&] { on = Gui::Toggle(Place, on, "Aiuto"); });
	Click(Inside);
	EXPECT_TRUE(on);
	Click(Inside);
	EXPECT_FALSE(on);
}

TEST_F(GuiTest, ATextFieldEditsTheTextItIsGiven) {
	std::string text = "però";
	bool shown = true;
	Show([&] {
		if (shown) text = Gui::TextField(Place, text, 6);
	});
	// Down and up are fed together. The second frame leaves room for a release that is put off
	// until after the press has been seen.
	const auto key = [](const char* name) {
		Input::Feed::Key(name, true);
		Input::Feed::Key(name, false);
		Frame();
		Frame();
	};
	const auto type = [](const char* characters) {
		Input::Feed::Text(characters);
		Frame();
	};
	type("x");
	EXPECT_EQ(text, "però");
	Click(Inside); // behind the last letter
	Input::Feed::Key("a", true);
	Frame();
	EXPECT_FALSE(Input::KeyHeld("a")); // the game does not hear it
	// Removes the ò as one character although it takes two bytes in UTF-8.
	key("backspace");
	type("ò!");
	EXPECT_EQ(text, "però!");
	key("home");
	// The field holds five characters and the limit is six, so only the è of this fits, at the
	// front. Counted in bytes the text would already be over the limit.
	type("è più");
	EXPECT_EQ(text, "èperò!");
	// Changed behind the field's back while it has the typing. The old caret position lies beyond
	// the end of the new text and must not be used as it is.
	text = "";  // as a button does that empties the search
	type("ok"); // into the text as it is now
	EXPECT_EQ(text, "ok");
	key("enter");
	EXPECT_FALSE(Input::TypingTaken());

	Click(Inside);
	EXPECT_TRUE(Input::TypingTaken());
	Click(Outside);
	EXPECT_FALSE(Input::TypingTaken());
	Click(Inside);
	// A field that is no longer drawn cannot give the typing back itself, so its absence for a
	// frame has to do it.
	shown = false;
	Frame();
	EXPECT_FALSE(Input::TypingTaken());
}

// Layout and coordinates

TEST_F(GuiTest, ElementsAreLaidOutInColumnsAndRows) {
	std::vector<Rect> rects;
	const auto note = [&] {
		// One Repaint follows from Show, so each call of note adds one rectangle, counted from the
		// corner of the container it is in.
		if (Gui::Repainting()) rects.push_back(Gui::LastRect());
	};
	Gui::Style button = Gui::GetSkin().button;
	button.margin = {2, 5, 8, 5};
	Gui::Style label = button;
	label.margin = {0, 9, 0, 0};
	Show([&] {
		const auto area = Gui::Area({10, 20, 300, 400});
		Gui::Button("Uno", button, {.height = 40});
		note();
		{
			const auto row = Gui::Row();
			Gui::Label("Nome", label, {.height = 30});
			note();
			Gui::Button("Monta", button, {110, 40});
			note();
		}
		Gui::Space(10);
		{
			const auto list = Gui::Scroll({0, -15});
			Gui::Reserve(0, 1000);
			note();
		}
		note(); // the list itself takes what is left
		Gui::Button("Ultimo", button, {.height = 50});
		note();
	});
	// The first button is 300 - 2 - 8 = 290 wide. The row starts at 45 + 9 = 54, and the lower
	// label is centred in it, at 59. The list starts at 94 + 5 + 10 = 109 and gets 231, which
	// leaves the last button its 50 and a margin of 5 on either side.
	EXPECT_THAT(rects, ElementsAre(Rect{2, 5, 290, 40},                           //
								   Rect{0, 59, 180, 30}, Rect{182, 54, 110, 40},  // 9 apart, the larger margin
								   Rect{0, 0, 300, 1000}, Rect{0, 109, 300, 231}, //
								   Rect{2, 345, 290, 50}));
}

TEST_F(GuiTest, AreasCutAndCountFromTheirCorner) {
	int clicks = 0;
	Vec2 position{0}, turned{0};
	Show([&] {
		Gui::SetMatrix(Gui::Scaled(2));
		const auto area = Gui::Area({50, 50, 100, 25}); // pixels 100 to 300, 100 to 150
		clicks += Gui::Button({0, 0, 100, 200}, "");
		Gui::Label({0, 0, 100, 200}, "Alto");
		// Pixel {150, 120} is {75, 60} in scaled units, less the area's corner {50, 50} makes {25,
		// 10}.
		position = Gui::FromScreen(Up({150, 120}));
		const Mat4 matrix = Gui::Matrix();
		Gui::RotateAbout(90, {10, 10});
		turned = Gui::FromScreen(Up({120, 140})); // 10 units below the pivot
		Gui::SetMatrix(matrix);
	});
	EXPECT_EQ(position, Vec2(25, 10));
	EXPECT_NEAR(glm::distance(turned, Vec2(20, 10)), 0, 0.001f); // clockwise: what was right of it is below
	Click(Inside);
	Click(Outside); // cut off
	EXPECT_EQ(clicks, 1);
	ASSERT_EQ(Gui::ShownTexts().size(), 1u);
	// The label is 400 pixels high but cut to the area's 50. This rectangle counts from the lower
	// edge, hence 720 - 150 = 570.
	EXPECT_EQ(Gui::ShownTexts()[0].at, (Rect{100, 570, 200, 50}));
}

TEST_F(GuiTest, AWindowWithoutSizeDoesNoHarm) {
	Show([&] {
		// A scale of zero has no inverse, so no mouse position can be carried back through it. The
		// slider below adds a range without length, where a division by the range would fail.
		Gui::SetMatrix(Gui::Scaled(0));
		const auto area = Gui::Area(Place);
		Gui::Button("Avvia");
		Gui::Slider(1, 2, 2);
	});
	Graphics::SetHeadlessSize(0, 0);
	Click(Inside);
	EXPECT_GT(Gui::ScreenHeight(), 0);
}

// Pictures

TEST_F(GuiTest, ItIsDrawnBetweenCanvases) {
	constexpr int Width = 80, Height = 60;
	ASSERT_TRUE(StartEngine(Graphics::Mode::Headless, Width, Height));
	const auto strip = [](int order, float top, Colour colour) {
		Image& image = Image::Create("Striscia", &Canvas::Create("Tela", order).node(), colour);
		image.Transform().Place(0, 0, 1, top);
	};
	strip(Canvas::GuiOrder - 1, 1, {0, 1, 0});
	strip(Canvas::GuiOrder + 1, 0.25f, {0, 0, 1});
	Texture::Options sharp = Texture::ForScreen;
	// Without smoothing, the two rows of the texture meet in a hard edge and the samples below get
	// pure colours.
	sharp.filter = Texture::Filter::Point;
	const TexturePtr rows = Texture::Create("Righe", 1, 2, Bytes{255, 0, 0, 255, 255, 255, 255, 255}, sharp);
	Show([&] {
		// Cuts the picture, which is as wide as the screen, at x 40. The sample at 0.8 therefore
		// shows the green canvas behind.
		const auto leftHalf = Gui::Area({0, 0, Width / 2, Height});
		Gui::Picture({0, 0, Width, Height}, rows);
	});
	Graphics::DrawFrame();
	const Bytes picture = Graphics::ReadScreen();
	const auto at = [&](float x, float y) { // from the lower left corner
		// Four bytes a pixel, rows from the bottom: at(0.2f, 0.4f) is column 16 of row 24, byte
		// (24 * 80 + 16) * 4 = 7744.
		const uint8_t* pixel = &picture[(size_t(y * Height) * Width + size_t(x * Width)) * 4];
		return pixel[0] << 16 | pixel[1] << 8 | pixel[2];
	};
	EXPECT_EQ(at(0.2f, 0.9f), 0xFFFFFF);
	EXPECT_EQ(at(0.2f, 0.4f), 0xFF0000); // row 0 is the lowest
	EXPECT_EQ(at(0.2f, 0.1f), 0x0000FF);
	EXPECT_EQ(at(0.8f, 0.9f), 0x00FF00);
}
