/*
 * Plays mouse, fingers, keys and a gamepad against a small interface and checks who hears what,
 * what is selected and what the controls hold afterwards. Input::Feed hands over input and Frame
 * lets it take effect, so most helpers do both; feeding several things before one Frame tests
 * their order within it. Listeners write to one shared list, which Heard returns and empties.
 * Navigation, threshold and pointer outlive a test, so the base fixture sets them anew. Places are
 * in pixels and y grows upwards.
 */
#include "engine/core/device.h"
#include "engine/core/scenes.h"
#include "engine/ui_screen.h"

using namespace Torvella::Engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// Writes down what reaches it.
class Listener final : public Component, public PointerHandler {
public:
	static inline uint32_t kinds = 0;
	// One list for all listeners, so that the order of events between different nodes can be
	// checked too.
	static inline std::vector<std::string> heard;
	Listener() : PointerHandler(kinds) {}
	void Note(const char* what) { heard.push_back(node().name + " " + what); }
	void OnPointerEnter(const PointerEvent&) override { Note("enter"); }
	void OnPointerExit(const PointerEvent&) override { Note("exit"); }
	void OnPress(const PointerEvent&) override { Note("press"); }
	void OnRelease(const PointerEvent&) override { Note("release"); }
	void OnClick(const PointerEvent&) override { Note("click"); }
	void OnBeginDrag(const PointerEvent&) override { Note("begin drag"); }
	void OnDrag(const PointerEvent& event) override {
		// Summed over all drag events, so that a test sees the whole way and not just the last
		// step.
		dragged += event.delta;
		Note("drag");
	}
	void OnEndDrag(const PointerEvent&) override { Note("end drag"); }
	void OnSelect() override { Note("select"); }
	void OnDeselect() override { Note("deselect"); }
	void OnSubmit() override { Note("submit"); }
	Vec2 dragged{0};
};

// The kinds must be set before Add, since Add takes no arguments here and the constructor reads
// them from the static field.
Listener& Listen(Component& on, uint32_t kinds) {
	Listener::kinds = kinds;
	return on.node().Add<Listener>();
}
// Empties the list as well, so each check sees just what came since the one before.
std::vector<std::string> Heard() { return std::exchange(Listener::heard, {}); }

class UiEventsTest : public UiTest {
protected:
	UiEventsTest() {
		Listener::heard.clear();
		UiEvents::SetNavigation(true);
		UiEvents::SetDragThreshold(10);
		// Parks the pointer in the upper right corner and lets a frame pass, so that its place
		// from an earlier test causes no events in this one.
		Input::Feed::MouseMove({1900, 1070});
		Frame();
	}
	static void Mouse(Vec2 at) {
		Input::Feed::MouseMove(at);
		Frame();
	}
	// The button stays as it is until the next call, so moves in between happen with it held.
	static void Hold(bool down, int button = 0) {
		Input::Feed::MouseButton(button, down);
		Frame();
	}
	// Press and release get a frame each, so that both are seen as changes.
	static void ClickAt(Vec2 at) {
		Mouse(at);
		Hold(true);
		Hold(false);
	}
	static void Touch(Vec2 at, bool down, int id = 3) {
		Input::Feed::Touch(id, at, down);
		Frame();
	}
	// The key is let go in a frame of its own; otherwise the next Tap of the same key would not
	// count as a new press.
	static void Tap(std::string_view key) {
		Input::Feed::Key(key, true);
		Frame();
		Input::Feed::Key(key, false);
		Frame();
	}
	Button& AddButton(std::string_view name, Rect at, Node* parent = nullptr) {
		return Box(name, at, parent).node().Add<Button>();
	}
};

// Drag is missing on purpose: a drag that begins on such a node goes to a parent that wants it.
// Exit, release and deselect have no kind here and come along with Enter, Press and Select.
constexpr uint32_t OfButton = PointerHandler::Enter | PointerHandler::Press | PointerHandler::Click |
							  PointerHandler::Select | PointerHandler::Submit;

} // namespace

// Pointers

TEST_F(UiEventsTest, ATapAndADragOnAListsButton) {
	// The button's place counts from its parent's corner, so on the screen it covers 110 to 310
	// across and 110 to 150 upwards.
	Image &list = Box("elenco", {100, 100, 300, 600}), &button = Box("tasto", {10, 10, 200, 40}, &list.node());
	Listen(list, PointerHandler::Drag);
	Listen(button, OfButton);
	const auto tap = ElementsAre("tasto enter", "tasto press", "tasto release", "tasto click", "tasto exit");
	const auto drag = ElementsAre("tasto enter", "tasto press", "tasto release", "elenco begin drag", "elenco drag",
								  "elenco drag", "tasto exit", "elenco drag", "elenco end drag");

	ClickAt({150, 120});
	// A mouse leaves the button by moving away, a finger by being lifted, so the touch below needs
	// no such step to give the same events.
	Mouse({900, 900});
	EXPECT_THAT(Heard(), tap);
	Touch({150, 120}, true);
	// The finger moves by (4, 3), which is 5 pixels and under the threshold of 10, so this is
	// still a tap.
	Touch({154, 123}, true); // a finger trembles
	Touch({154, 123}, false);
	EXPECT_THAT(Heard(), tap);

	// At 126 the pointer has moved 6 and nothing happens. At 132 it has moved 12: the button is
	// released without a click and the list begins its drag. At 140 it is still over the button,
	// at 300 it has left, hence the exit between two drags.
	Mouse({150, 120});
	Hold(true);
	Mouse({150, 126});
	Mouse({150, 132});
	Mouse({150, 140});
	Mouse({150, 300});
	Hold(false);
	EXPECT_THAT(Heard(), drag);
}

TEST_F(UiEventsTest, AReleaseReachesWhoWasPressed) {
	Image& button = Box("tasto", {100, 100, 100, 100});
	Listen(button, OfButton);
	Mouse({150, 150});
	Hold(true);
	// The button's parents take no drags here, so it stays pressed however far the pointer goes.
	// It hears the release from outside, but no click.
	Mouse({800, 800});
	Hold(false);
	EXPECT_THAT(Heard(), ElementsAre("tasto enter", "tasto press", "tasto exit", "tasto release"));

	Mouse({150, 150});
	Hold(true, 1); // the right button presses, but never clicks
	Hold(false, 1);
	EXPECT_THAT(Heard(), ElementsAre("tasto enter", "tasto press", "tasto release"));
	Hold(true);
	// The mouse button is not let go in this test. Losing the focus must release what was pressed,
	// without a click, or it would stay pressed for good.
	Input::Feed::FocusLost(); // another window has come up
	Frame();
	EXPECT_THAT(Heard(), ElementsAre("tasto press", "tasto release"));
}

TEST_F(UiEventsTest, EachFingerGoesItsOwnWay) {
	Listener& left = Listen(Box("gas", {0, 0, 500, 500}), PointerHandler::Drag);
	// Takes the threshold away for this node, so a move of (3, 1) is already a drag.
	left.dragsAtOnce = true;
	Listen(Box("freno", {600, 0, 500, 500}), PointerHandler::Press);
	Touch({100, 100}, true, 1);
	Touch({700, 100}, true, 2);
	Touch({103, 101}, true, 1); // less than the threshold
	EXPECT_EQ(left.dragged, Vec2(3, 1));
	Touch({700, 100}, false, 2);
	Touch({103, 101}, false, 1);
	// The drag begins with the finger's first move and not when it lands, which is why the press
	// on the other node comes first. Neither finger ends what the other has begun.
	EXPECT_THAT(Heard(), ElementsAre("freno press", "gas begin drag", "gas drag", "freno release", "gas end drag"));
}

TEST_F(UiEventsTest, TheTopmostGraphicIsHit) {
	Image &under = Box("sotto", {100, 100, 200, 200}), &area = Box("area", {150, 150, 500, 50}, &under.node());
	// On the screen the child covers 250 to 750 across and 250 to 300 upwards, while its parent
	// ends at 300. Neither zero alpha nor the parent's edge keeps it from being hit.
	area.SetColour({1, 1, 1, 0}); // unseen, and far beyond its parent
	const auto hit = [](Vec2 pixel) {
		const Node* node = UiEvents::Hit(pixel);
		return node ? node->name : "";
	};
	EXPECT_EQ(hit({110, 110}), "sotto");
	EXPECT_EQ(hit({600, 260}), "area");
	area.catchesPointer = false;
	EXPECT_EQ(hit({600, 260}), "");
	area.catchesPointer = true;
	// Once the parent clips, a child counts only within it: x = 600 lies outside, 260 inside both.
	under.node().Add<ClipRect>();
	EXPECT_EQ(hit({600, 260}), "");
	EXPECT_EQ(hit({260, 260}), "area");

	Canvas& above = Canvas::Create("Sopra", 520);
	Box("velo", {0, 0, 1920, 1080}, &above.node());
	EXPECT_EQ(hit({260, 260}), "velo");
	// A group that doesn't block lets the pointer through to the canvas below, though its image is
	// still shown.
	above.node().Add<CanvasGroup>().blocksPointer = false;
	EXPECT_EQ(hit({260, 260}), "area");
	above.node().Get<CanvasGroup>()->blocksPointer = true;
	above.SetEnabled(false);
	EXPECT_EQ(hit({260, 260}), "area");

	// The upper canvas is switched off at first, so the covering takes the hit away from the lower
	// one. Switched on again, the upper canvas wins over the covering.
	UiEvents::CoveredByGui.Set([](Vec2 pixel) { return pixel.x < 400; }); // lies between both canvases
	EXPECT_EQ(hit({260, 260}), "");
	above.SetEnabled(true);
	EXPECT_EQ(hit({260, 260}), "velo");
	// The function is shared by all tests and has to be taken out again.
	UiEvents::CoveredByGui.Set(nullptr);
}

TEST_F(UiEventsTest, AClickMayDestroyItsButton) {
	Canvas& dialog = Canvas::Create("Domanda", 620);
	Button& yes = AddButton("Sì", {100, 100, 100, 100}, &dialog.node());
	int done = 0;
	yes.clicked.Add([&, node = Handle<Node>(dialog.node())] {
		// This destroys the button, and with it the list that is just being called. The line after
		// it still uses what the lambda captured, so the callback has to survive its own button.
		node->DestroyNow();
		++done;
	});
	ClickAt({150, 150});
	EXPECT_EQ(done, 1);
	EXPECT_EQ(UiEvents::Hit({150, 150}), nullptr);
	// The second click finds nothing there and must not reach the destroyed button.
	ClickAt({150, 150});
	EXPECT_EQ(done, 1);
}

// Controls

TEST_F(UiEventsTest, ButtonsShowTheirState) {
	Button& button = AddButton("tasto", {100, 100, 100, 100});
	int clicks = 0;
	button.clicked.Add([&] { ++clicks; });
	using State = Selectable::State;
	EXPECT_EQ(button.GetState(), State::Normal);
	Mouse({150, 150});
	EXPECT_EQ(button.GetState(), State::Highlighted);
	// Selected outranks highlighted, and pressed outranks both. Once the pointer is dragged off,
	// the selection shows again.
	UiEvents::Select(&button.node());
	EXPECT_EQ(button.GetState(), State::Selected);
	Hold(true);
	EXPECT_EQ(button.GetState(), State::Pressed);
	Mouse({500, 500}); // dragged off
	EXPECT_EQ(button.GetState(), State::Selected);
	// The pointer is back over the button before it is let go, so this counts as a click.
	Mouse({150, 150});
	Hold(false);
	EXPECT_EQ(clicks, 1);
	button.SetInteractable(false);
	EXPECT_EQ(button.GetState(), State::Disabled);
	// A disabled button must ignore all three ways to it: the pointer, the submit of the selection
	// and a click from code.
	ClickAt({150, 150});
	UiEvents::SubmitSelected();
	UiEvents::Click(button.node());
	EXPECT_EQ(clicks, 1);
	// Gives the tint time to fade; the comparison is exact, so the fade must have arrived by then.
	Frame(10);
	EXPECT_EQ(button.node().Get<Image>()->Tint(), button.colours.disabled);
}

TEST_F(UiEventsTest, SlidersFollowPointerAndPad) {
	Image& way = Box("corsa", {100, 100, 200, 20});
	Slider& slider = way.node().Add<Slider>();
	UiTransform& handle = UiTransform::Create("pomello", &way.node());
	slider.handle = handle;
	slider.SetRange(0, 10, true);
	std::vector<float> told;
	slider.changed.Add([&](float value) { told.push_back(value); });
	// With false the value changes without telling the listeners. The handle follows all the same,
	// to 3 / 10 of the way.
	slider.Set(3, false);
	EXPECT_THAT(told, IsEmpty());
	EXPECT_FLOAT_EQ(handle.AnchorMin().x, 0.3f);
	Mouse({201, 110});
	Hold(true);
	Mouse({900, 300});
	Hold(false);
	// With no neighbours to move to, the arrow key changes the value and leaves the selection
	// where it is.
	slider.navigation = {Selectable::Navigation::Mode::Explicit, {}, {}, {}, {}};
	UiEvents::Select(&way.node());
	Tap("leftArrow");
	// The press at 201 means 101 / 200 of 10 = 5.05, rounded to 5. The pointer at 900 is past the
	// end and gives 10, and one step to the left makes 9.
	EXPECT_THAT(told, ElementsAre(5, 10, 9));
}

// Selection

TEST_F(UiEventsTest, SelectionTellsBothEvenHiddenOnes) {
	Image &first = Box("primo", {0, 0, 10, 10}), &second = Box("secondo", {0, 0, 10, 10});
	Listen(first, OfButton);
	Listen(second, OfButton);
	UiEvents::Select(&first.node());
	// Hiding a node doesn't deselect it. It still hears that it loses the selection when another
	// takes it.
	first.node().SetActive(false);
	EXPECT_EQ(UiEvents::Selected(), &first.node());
	UiEvents::Select(&second.node());
	Tap("enter");
	Tap("space"); // that is the rear brake
	EXPECT_THAT(Heard(), ElementsAre("primo select", "primo deselect", "secondo select", "secondo submit"));
	// The selection is gone at once, without waiting for a frame, and the enter after it must not
	// reach the destroyed node.
	second.node().Destroy();
	EXPECT_EQ(UiEvents::Selected(), nullptr);
	Tap("enter");
}

TEST_F(UiEventsTest, MovesFindTheNearestFreeControl) {
	// The names tell the part each button plays: "vicino" is the nearest free one below, "lontano"
	// lies further down, "di lato" is to the right. "spento" is nearer still but disabled, and
	// "nel cassetto chiuso" ends at x = -100, off the screen.
	Button& start = AddButton("inizio", {500, 500, 100, 40});
	AddButton("vicino", {500, 430, 100, 40});
	AddButton("lontano", {500, 300, 100, 40});
	AddButton("di lato", {900, 440, 100, 40});
	AddButton("nel cassetto chiuso", {-200, 500, 100, 40});
	AddButton("spento", {500, 465, 100, 30}).SetInteractable(false);
	const auto after = [&](const char* key) {
		UiEvents::Select(&start.node());
		Tap(key);
		return UiEvents::Selected()->name;
	};
	EXPECT_EQ(after("downArrow"), "vicino");
	EXPECT_EQ(after("rightArrow"), "di lato");
	// The one button to the left can't be seen, so the selection stays.
	EXPECT_EQ(after("leftArrow"), "inizio");
	start.SetInteractable(false); // bought out by its own click: it must still let go
	EXPECT_EQ(after("downArrow"), "vicino");

	Canvas& cover = Canvas::Create("Scheda", 520);
	// The veil spans 450 to 650 across and 420 to 480 upwards. It hides the nearest button, so the
	// move goes on to the next one below.
	Box("velo", {450, 420, 200, 60}, &cover.node());
	EXPECT_EQ(after("downArrow"), "lontano");
	// Even a neighbour named outright is refused while the veil covers it, and no other is sought
	// in its place.
	start.navigation = {
		Selectable::Navigation::Mode::Explicit, {}, &AddButton("sotto il velo", {500, 440, 9, 9}), {}, {}};
	EXPECT_EQ(after("downArrow"), "inizio");
	// In this mode moves to the side do nothing, although a free button lies to the right.
	start.navigation.mode = Selectable::Navigation::Mode::Vertical;
	EXPECT_EQ(after("rightArrow"), "inizio");
	UiEvents::SetNavigation(false);
	EXPECT_EQ(after("downArrow"), "inizio");
}

TEST_F(UiEventsTest, WhatIsCoveredGivesWayToWhatCoversIt) {
	std::vector<std::string> clicked;
	const auto add = [&](const char* name, Node* parent = nullptr) {
		Button& button = AddButton(name, {100, 100, 100, 40}, parent);
		button.clicked.Add([&clicked, name] { clicked.push_back(name); });
		return &button;
	};
	UiEvents::Select(&add("apri")->node());
	Tap("enter");
	Node& cover = Canvas::Create("Sopra", 520).node();
	Box("velo", {0, 0, 1920, 1080}, &cover);
	// The veil covers the selected button and its canvas has no control yet, so the selection is
	// dropped.
	Frame();
	EXPECT_EQ(UiEvents::Selected(), nullptr);
	UiEvents::Select(&Canvas::All().front()->node().GetBelow<Button>()->node());
	// This time the cover has a button of its own. The covered selection gives way to it, and
	// enter clicks "chiudi" and not what lies beneath.
	add("chiudi", &cover);
	Frame(2);
	Tap("enter");
	EXPECT_THAT(clicked, ElementsAre("apri", "chiudi"));
}

TEST_F(UiEventsTest, HeldDirectionsRepeat) {
	Button* rows[12];
	for (int i = 0; i < 12; ++i) rows[i] = &AddButton(std::to_string(i), {100, 900 - float(i) * 50, 100, 40});
	UiEvents::Select(&rows[0]->node());
	Input::Device& pad = Input::AddVirtualGamepad("Prova");
	// The stick stays down for the rest of the test; no further input is fed.
	Input::Feed::Set(pad, "leftStick/y", -1);
	std::vector<std::string> at;
	// The frames add up to 1, 29, 33 and 45. At 60 a second the first move comes at once, the
	// second near frame 31, the next ones near 37 and 43, which gives the rows 1, 1, 2 and 4.
	for (const int frames : {1, 28, 4, 12}) {
		Frame(frames);
		at.push_back(UiEvents::Selected()->name);
	}
	EXPECT_THAT(at, ElementsAre("1", "1", "2", "4")); // at once, after 0.5 s, then every 0.1 s
	// The pad's stick is still held down and would go on moving the selection in later tests.
	Input::RemoveDevice(pad);
}

TEST_F(UiEventsTest, ANewSceneStartsAfresh) {
	// The scene sets its own threshold while it loads. That 40 is still there afterwards shows
	// that the defaults are restored before the scene is built, not after.
	Scenes::Register("prova_vuota", [] { UiEvents::SetDragThreshold(40); });
	Node& kept = Canvas::Create("Tenuto", 600).node();
	// The button survives the change of scene, so its selection is lost through the reset and not
	// through its end. It is told so as well.
	kept.KeepAcrossScenes();
	Image& button = Box("tasto", {0, 0, 10, 10}, &kept);
	Listen(button, PointerHandler::Select);
	UiEvents::Select(&button.node());
	UiEvents::SetNavigation(false);
	Scenes::LoadNow("prova_vuota");
	EXPECT_EQ(UiEvents::Selected(), nullptr);
	EXPECT_TRUE(UiEvents::NavigationOn());
	EXPECT_EQ(UiEvents::DragThreshold(), 40);
	EXPECT_THAT(Heard(), ElementsAre("tasto select", "tasto deselect"));
}

// Typing

class TextFieldTest : public UiEventsTest {
protected:
	TextFieldTest() {
		Image& face = Box("campo", {100, 100, 200, 40});
		field = face.node().Add<TextField>();
		TextStyle style;
		style.size = 20;
		label = Text::Create("testo", &face.node(), "", style);
		// The label fills the face, so it has the field's 200 pixels for its text.
		label->Transform().Fill();
		field->label = label;
		field->placeholder = Text::Create("suggerimento", &face.node(), "Nome", style);
		Frame();
	}
	static void Type(std::string_view text) {
		Input::Feed::Text(text);
		Frame();
	}
	Handle<TextField> field;
	Handle<Text> label;
};

TEST_F(TextFieldTest, TypedTextGoesNowhereElse) {
	std::vector<std::string> told;
	field->changed.Add([&](const std::string& text) { told.push_back(text); });
	field->ended.Add([&](const std::string& text) { told.push_back("fine " + text); });
	EXPECT_TRUE(field->placeholder->node().Active());
	ClickAt({150, 120});
	EXPECT_TRUE(UiEvents::Typing());
	Type("è");
	// Both letters arrive in one frame and are reported as one change.
	Type("ra");
	EXPECT_FALSE(field->placeholder->node().Active());
	// The field takes the key while it is typed into, so the rest of the game must not see it
	// pressed.
	Input::Feed::Key("m", true);
	Frame();
	EXPECT_FALSE(Input::KeyPressed("m"));
	Input::Feed::Key("m", false);
	Tap("home");
	Tap("delete");
	// A plain E followed by a combining accent. Backspace takes away one code point, so the accent
	// goes and the E stays.
	Type("E\xcc\x80"); // two code points
	Tap("backspace");
	EXPECT_EQ(field->Value(), "Era");
	ClickAt({800, 800});
	EXPECT_FALSE(UiEvents::Typing());
	EXPECT_EQ(UiEvents::Selected(), nullptr);
	EXPECT_THAT(told, ElementsAre("è", "èra", "ra", "E\xcc\x80ra", "Era", "fine Era"));

	UiEvents::Select(&field->node());
	Tap("enter"); // begins, the next one ends
	EXPECT_TRUE(field->Typing());
	Tap("enter");
	EXPECT_FALSE(field->Typing());
	// One more frame shows that the enter which ended the typing doesn't begin it again.
	Frame();
	EXPECT_FALSE(field->Typing());
}

TEST_F(TextFieldTest, FastTypingKeepsItsOrder) {
	field->BeginTyping();
	// Text and keys go into the same frame. Handled apart, all text first and then the arrow, they
	// would give "acb".
	Input::Feed::Text("ac");
	Input::Feed::Key("leftArrow", true);
	Input::Feed::Text("b");
	Frame();
	EXPECT_EQ(field->Value(), "abc");
}

TEST_F(TextFieldTest, TabPassesTypingOn) {
	TextField& second = Box("secondo", {100, 200, 200, 40}).node().Add<TextField>();
	Frame();
	field->BeginTyping();
	// All within one frame: what comes before the tab belongs to the first field, what comes after
	// it to the second.
	Input::Feed::Text("io");
	Input::Feed::Key("tab", true);
	Input::Feed::Text("segreta");
	Frame();
	EXPECT_EQ(field->Value(), "io");
	EXPECT_EQ(second.Value(), "segreta");
	// Lets go of tab, so that the Tap below is a new press. With shift held it leads back to the
	// first field.
	Input::Feed::Key("tab", false);
	Input::Feed::Key("leftShift", true);
	Tap("tab");
	Input::Feed::Key("leftShift", false);
	EXPECT_TRUE(field->Typing());
}

TEST_F(TextFieldTest, FieldsTakeOnlyWhatTheyAllow) {
	field->limit = 4;
	field->BeginTyping();
	// The limit counts characters and cuts off what is too much; the beginning is kept.
	Type("perché no");
	EXPECT_EQ(field->Value(), "perc");
	field->Set("");
	field->content = TextField::Content::WholeNumber;
	// Letters, the comma, the second minus and the newline are dropped. "-125" then fills the
	// limit of 4, so the 0 finds no room.
	Type("-1a2,5-0\n");
	EXPECT_EQ(field->Value(), "-125");
	field->limit = 0;
	field->content = TextField::Content::Password;
	field->Set("gìà");
	// One dot for each character and not for each byte: the three letters take five bytes.
	EXPECT_EQ(label->GetText(), "•••");
	field->EndTyping();
}

TEST_F(TextFieldTest, PartsCanBeChosenAndCopied) {
	field->Set("Allodola 130");
	field->BeginTyping();
	Input::Feed::Key("leftShift", true);
	// Typing begins with the caret at the end, so three steps back with shift held choose "130".
	for (int i = 0; i < 3; ++i) Tap("leftArrow");
	Input::Feed::Key("leftShift", false);
	Input::Feed::Key("leftCtrl", true);
	Tap("x");
	EXPECT_EQ(Device::Clipboard(), "130");
	Tap("v");
	Tap("v");
	Input::Feed::Key("leftCtrl", false);
	EXPECT_EQ(field->Value(), "Allodola 130130");
	field->Set(std::string(200, 'm')); // far longer than the field: its end is in sight
	// The label gets just the part that fits around the caret. After "home" the part shown must
	// fit as well.
	EXPECT_LT(label->PreferredWidth(), 200);
	Tap("home");
	EXPECT_LT(label->PreferredWidth(), 200);
	field->node().Destroy();
	// Destroying the field ends the typing at once. Were the keys still taken, the rest of the
	// game would stay deaf to them.
	EXPECT_FALSE(UiEvents::Typing());
	EXPECT_FALSE(Input::TypingTaken());
}

// Scroll views

class ScrollViewTest : public UiEventsTest {
protected:
	ScrollViewTest() {
		Image& face = Box("elenco", {100, 100, 300, 400});
		content = UiTransform::Create("contenuto", &face.node());
		content->SetPivot({0.5f, 1});
		// Hung from the view's top edge, 1000 high in a view of 400, which leaves 600 to scroll.
		content->SetPlace({0, 1}, {1, 1}, Vec2(0), {0, 1000});
		view = face.node().Add<ScrollView>();
		view->content = content;
		Frame();
	}
	float Offset() const { return content->Position().y; } // how far the content was moved up
	Handle<ScrollView> view;
	Handle<UiTransform> content;
};

TEST_F(ScrollViewTest, PositionsCountFromTheTop) {
	EXPECT_EQ(view->VerticalPosition(), 1);
	// Position 1 is the top and 0 the bottom, so 0.25 means (1 - 0.25) * 600 = 450 moved up.
	view->SetVerticalPosition(0.25f);
	EXPECT_FLOAT_EQ(Offset(), 450);
	// Left alone, the content must stay where it was put.
	Frame(30);
	EXPECT_FLOAT_EQ(view->VerticalPosition(), 0.25f);
	Mouse({200, 200});
	// Two notches down move it by 60, from 450 to 510. The twenty below would go far past the end
	// and stop at 600.
	Input::Feed::Scroll({0, -2});
	Frame();
	EXPECT_FLOAT_EQ(Offset(), 510);
	Input::Feed::Scroll({0, -20});
	Frame();
	EXPECT_FLOAT_EQ(Offset(), 600);
	content->SetSizeDelta({0, 700}); // refilled with fewer rows: back to its end
	Frame(60);
	EXPECT_NEAR(Offset(), 300, 0.2f);
	// Shorter than the view, the content has no way to scroll. It rests at the top and its
	// position reads 1.
	content->SetSizeDelta({0, 100});
	Frame(60);
	EXPECT_NEAR(Offset(), 0, 0.2f);
	EXPECT_EQ(view->VerticalPosition(), 1);
}

TEST_F(ScrollViewTest, DragsFlingAndSpringBack) {
	Mouse({200, 200});
	Hold(true);
	for (int i = 1; i <= 10; ++i) Mouse({200, 200 + float(i) * 12});
	// The first move of 12 passes the threshold and counts in full, so ten moves make 120.
	EXPECT_NEAR(Offset(), 120, 0.1f);
	Hold(false);
	const float released = Offset();
	Frame(10);
	EXPECT_GT(Offset(), released + 20);
	Frame(600);
	// The fling must come to a complete stop and not creep on with ever smaller speeds.
	EXPECT_EQ(view->velocity, Vec2(0));

	view->SetVerticalPosition(1);
	Hold(true);
	// The pointer goes down by 200 while the content is already at its top. It follows only in
	// part, by more than 50 but less than 190.
	for (int i = 1; i <= 10; ++i) Mouse({200, 320 - float(i) * 20});
	EXPECT_LT(Offset(), -50); // beyond the top, reluctantly
	EXPECT_GT(Offset(), -190);
	Hold(false);
	Frame(60);
	EXPECT_NEAR(Offset(), 0, 0.2f);
	view->elastic = false;
	Hold(true);
	// Another 100 downwards. Without elastic the content doesn't give way at all.
	Mouse({200, 20});
	EXPECT_NEAR(Offset(), 0, 0.01f);
	Hold(false);
}
