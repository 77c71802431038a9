/*
 * Runs the game inside a test by feeding input and stepping the loop on a virtual clock. Start
 * sets up the engine and the first scene, the restarts tear it down and call Start again, and the
 * destructor also removes the data folder. Nearly every gesture feeds one change of input and then
 * steps frames, since the game reacts only when a frame runs. Things are pressed by name: Where
 * turns a text or an object's name into pixels, and the mouse, finger and pad methods build on it.
 */
#include "support/driver.h"

#include <stdexcept>

#include <stdlib.h>

#include "app/start_up.h"
#include "engine/core/clock.h"
#include "engine/core/log.h"
#include "engine/core/loop.h"
#include "engine/core/preferences.h"
#include "engine/core/scenes.h"
#include "engine/core/text.h"
#include "engine/engine.h"
#include "engine/gui/gui.h"
#include "engine/input/devices.h"
#include "engine/render/camera.h"
#include "engine/ui/events.h"
#include "engine/ui/graphic.h"
#include "online/connect.h"
#include "ui_input/adaptation/quality_manager.h"
#include "ui_input/input/pad_nav.h"

namespace Torvella::Tests {

using namespace Engine;

Driver::Driver(std::string_view scene, Options options) : options(options) {
	std::string name = (std::filesystem::temp_directory_path() / "allodola-play-XXXXXX").string();
	folder = mkdtemp(name.data());
	// Has to come before Start, which reloads the preferences.
	Files::SetDataFolder(folder);
	Log::SetPrinted(Log::Level::Warning);
	Start(scene);
}

void Driver::Start(std::string_view scene) {
	Preferences::Reload();
	Clock::Reset();
	Clock::UseVirtualTime(true);
	Input::Reset();
	Cloud::ForgetOnline();

	// A static, so that connecting happens once per process however many drivers and restarts
	// there are.
	[[maybe_unused]] static const bool connected = (App::Connect(), true);
	const auto mode = options.pictures ? Graphics::Mode::Headless : Graphics::Mode::None;
	if (!StartEngine(mode, options.width, options.height)) throw std::runtime_error("no pictures to be had here");
	// A preset of 3 stays 3; 0 becomes 2 with pictures and stays 0 without, which leaves the
	// choice to the game.
	const int preset = options.preset || !options.pictures ? options.preset : 2;
	if (preset) AllodolaSim::AdaptiveQualityManager::SetPreset(AllodolaSim::QualityPreset(preset));
	App::BeforeFirstScene();
	if (!scene.empty()) Scenes::LoadNow(scene);
	App::AfterFirstScene();
	if (options.preset) AllodolaSim::AdaptiveQualityManager::I().Apply(); // galleries never ask for it
	Frames(2);
}

void Driver::Restart(std::string_view scene) {
	Loop::Shutdown();
	StopEngine();
	Start(scene);
}

void Driver::RestartAs(const std::string& player, std::string_view scene) {
	Loop::Shutdown();
	StopEngine();
	// Lies inside the first folder, so the destructor removes it too. An empty name gives the
	// first folder itself.
	const std::filesystem::path machine = folder / player;
	std::filesystem::create_directories(machine);
	Files::SetDataFolder(machine);
	Start(scene);
}

Driver::~Driver() {
	Loop::Shutdown();
	StopEngine();
	Clock::UseVirtualTime(false);
	// Keeps a failed removal from throwing out of the destructor.
	std::error_code ignored;
	std::filesystem::remove_all(folder, ignored);
}

void Driver::SetScreen(int width, int height) {
	Graphics::SetHeadlessSize(width, height);
	Frames(1);
}

// Time

void Driver::Frames(int count) {
	for (int i = 0; i < count; ++i) {
		// Frames are drawn only when someone listens through onFrame.
		Loop::Frame(frameSeconds, bool(onFrame));
		if (onFrame) onFrame();
	}
}

// Rounds up to whole frames: 0.01 s is one frame at 60 a second. The small subtraction keeps
// rounding error from adding a frame to an exact multiple.
void Driver::Seconds(double seconds) { Frames(int(std::ceil(seconds / frameSeconds - 1e-6))); }

bool Driver::Wait(const std::function<bool()>& condition, double atMostSeconds) {
	// The condition is asked before the first step, so one that already holds costs no time.
	for (double passed = 0; !condition(); passed += frameSeconds) {
		if (passed > atMostSeconds) return false;
		Frames(1);
	}
	return true;
}

bool Driver::WaitFor(std::string_view text, double atMostSeconds) {
	return Wait([&] { return Sees(text); }, atMostSeconds);
}

bool Driver::Arrives(std::string_view scene) {
	const bool there = Wait([&] { return Scenes::ActiveName() == scene; }, 5);
	// Runs even if the scene never came, so that the curtain has time to go.
	Seconds(1);
	return there;
}

// What is on screen

/// As a player reads it: without tags.
static std::string Plain(std::string_view text) {
	std::string plain;
	for (size_t i = 0; i < text.size(); ++i) {
		// A "<" that is never closed, or that opens an unknown tag, stays as text: "<b>Via</b> <
		// 3" reads "Via < 3".
		const size_t end = text[i] == '<' ? text.find('>', i) : text.npos;
		const std::string_view tag = end == text.npos ? "" : text.substr(i + 1, end - i - 1);
		const bool known = tag == "b" || tag == "/b" || tag == "i" || tag == "/i" || tag == "/color" ||
						   tag == "/size" || tag.starts_with("color=") || tag.starts_with("size=");
		if (known)
			i = end;
		else
			plain += text[i];
	}
	return plain;
}

namespace {
struct Shown {
	std::string text;
	Vec2 centre; // pixels from the bottom left
};
} // namespace

/// Highest canvas first, within one the last drawn first: the order in which a press would find them.
static std::vector<Shown> AllShown() {
	std::vector<Shown> all;
	// Texts of the immediate GUI go ahead of those on canvases.
	for (const Gui::ShownText& shown : Gui::ShownTexts()) all.push_back({Plain(shown.text), shown.at.Centre()});
	std::vector<Shown> onCanvases;
	for (Canvas* canvas : Canvas::All())
		for (Text* text : canvas->node().AllBelow<Text>(Node::Which::ActiveOnly))
			if (text->Running() && !text->GetText().empty())
				onCanvases.push_back({Plain(text->GetText()), text->Transform().OnScreen().Centre()});
	// Reversed, because the canvases were walked from the first drawn to the last.
	all.insert(all.end(), onCanvases.rbegin(), onCanvases.rend());
	return all;
}

std::vector<std::string> Driver::Texts() const {
	std::vector<std::string> texts;
	for (Shown& shown : AllShown()) texts.push_back(std::move(shown.text));
	return texts;
}

bool Driver::Sees(std::string_view part) const {
	for (const Shown& shown : AllShown())
		if (Contains(shown.text, part)) return true;
	return false;
}

Vec2 Driver::Where(std::string_view what) const {
	const std::vector<Shown> all = AllShown();
	// An exact text wins over an object's name, and that over a text that merely contains the
	// words. So "Officina" finds its own button before a longer sentence that mentions it.
	for (const Shown& shown : all)
		if (shown.text == what) return shown.centre;
	if (Node* node = Node::FindActive(what)) {
		// An interface element has a place on screen already; other objects are projected through
		// the main camera.
		if (auto* at = node->Get<UiTransform>()) return at->OnScreen().Centre();
		if (Camera* camera = Camera::Main()) return Vec2(camera->WorldToScreen(node->Position()));
	}
	for (const Shown& shown : all)
		if (Contains(shown.text, what)) return shown.centre;

	std::string list;
	for (const Shown& shown : all) list += "\n  " + shown.text;
	throw std::runtime_error("nothing on screen is called '" + std::string(what) + "'. There is:" + list);
}

bool Driver::Picture(const std::filesystem::path& png) {
	Frames(1);
	return Graphics::SavePicture(png);
}

void Driver::Press(std::string_view what, Hand with) {
	switch (with) {
	case Hand::Mouse:
		return Click(what);
	case Hand::Touch:
		return Tap(what);
	case Hand::Pad:
		return PadClick(what);
	}
}

// Mouse

void Driver::MouseTo(Vec2 pixel) {
	Input::Feed::MouseMove(pixel);
	Frames(1);
}

void Driver::MouseButton(bool down, int button) {
	Input::Feed::MouseButton(button, down);
	Frames(1);
}

void Driver::Click(Vec2 pixel) {
	MouseTo(pixel);
	// Press and release each get a frame of their own, or the game could miss the click.
	MouseButton(true);
	MouseButton(false);
	Frames(1);
}

void Driver::Hold(std::string_view what, double seconds) {
	MouseTo(Where(what));
	MouseButton(true);
	Seconds(seconds);
	MouseButton(false);
}

void Driver::Drag(std::string_view what, Vec2 byPixels, double seconds) {
	const Vec2 from = Where(what);
	Drag(from, from + byPixels, seconds);
}

void Driver::Drag(Vec2 from, Vec2 to, double seconds) {
	MouseTo(from);
	MouseButton(true);
	// At least two moves, so that even a very short drag is seen as movement: 0.26 s gives 15 at
	// 60 frames a second, 0 s gives 2. The last one lands on the goal.
	const int steps = std::max(2, int(seconds / frameSeconds));
	for (int i = 1; i <= steps; ++i) MouseTo(from + (to - from) * (float(i) / float(steps)));
	MouseButton(false);
	Frames(1);
}

void Driver::Scroll(std::string_view what, float notches) {
	MouseTo(Where(what));
	Input::Feed::Scroll({0, notches});
	Frames(1);
}

// Fingers

void Driver::Touch(int finger, Vec2 pixel) {
	Input::Feed::Touch(finger, pixel, true);
	Frames(1);
}

void Driver::Lift(int finger) {
	// Lifts the finger where it last was; one that is not down is left alone.
	for (const Input::Touch& touch : Input::Touches())
		if (touch.id == finger) Input::Feed::Touch(finger, touch.position, false);
	Frames(2);
}

void Driver::Tap(Vec2 pixel) {
	Touch(1, pixel);
	Lift(1);
}

// Keys

void Driver::Key(std::string_view key) { HoldKey(key, frameSeconds); }

void Driver::HoldKey(std::string_view key, double seconds) {
	Input::Feed::Key(key, true);
	Seconds(seconds);
	Input::Feed::Key(key, false);
	Frames(1);
}

void Driver::Type(std::string_view text) {
	Input::Feed::Text(text);
	Frames(1);
}

// Pad

Input::Device& Driver::ThePad() {
	// Finds the pad by its name, so that repeated calls share one device instead of adding more.
	for (Input::Device* pad : Input::Gamepads())
		if (pad->name == "Test pad") return *pad;
	return Input::AddVirtualGamepad("Test pad");
}

void Driver::Pad(std::string_view button) { HoldPad(button, frameSeconds); }

void Driver::HoldPad(std::string_view button, double seconds) {
	Input::Feed::Set(ThePad(), button, 1);
	Seconds(seconds);
	Input::Feed::Set(ThePad(), button, 0);
	Frames(1);
}

void Driver::PadClick(std::string_view what) {
	for (int moves = 0; moves < 20; ++moves) {
		const Node* selected = UiEvents::Selected();
		if (!selected) throw std::runtime_error("nothing is selected on the way to " + std::string(what));
		// Read again on each round, since the selection moves and the screen may scroll.
		const Rect at = selected->Get<UiTransform>()->OnScreen();
		const Vec2 way = Where(what) - at.Centre();
		if (at.Contains(Where(what))) return Pad("buttonSouth");
		// Distances are measured in sizes of the selected element. From one 200 by 50, a goal 150
		// to the right and 100 up is 0.75 widths but 2 heights away, so it goes up.
		const bool across = std::abs(way.x) / at.width > std::abs(way.y) / at.height;
		Pad(across ? (way.x > 0 ? "dpad/right" : "dpad/left") : (way.y > 0 ? "dpad/up" : "dpad/down"));
		Frames(5);
	}
	throw std::runtime_error("the d-pad does not lead to " + std::string(what));
}

void Driver::PadMenu(std::string_view what) {
	// The pad must exist for some frames before the menu is asked what has the focus.
	ThePad();
	Frames(2);
	// Goes only downwards and relies on the focus text, not on a position, so entries out of sight
	// can be reached as well.
	for (int moves = 0; moves < 60; ++moves) {
		if (Contains(PadNav::FocusText, what)) return Pad("buttonSouth");
		Pad("dpad/down");
	}
	throw std::runtime_error("the d-pad does not lead to " + std::string(what));
}

void Driver::PadButton(std::string_view button, bool down) {
	Input::Feed::Set(ThePad(), button, down ? 1 : 0);
	Frames(1);
}

void Driver::Stick(std::string_view stick, Vec2 value) {
	// Both axes are fed before the frame, so the game never sees half a direction.
	Input::Feed::Set(ThePad(), std::string(stick) + "/x", value.x);
	Input::Feed::Set(ThePad(), std::string(stick) + "/y", value.y);
	Frames(1);
}

void Driver::Trigger(std::string_view trigger, float value) {
	Input::Feed::Set(ThePad(), trigger, value);
	Frames(1);
}

} // namespace Torvella::Tests
