#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/maths.h"
#include "engine/core/node.h"

namespace Torvella::Engine::Input {
struct Device;
}

namespace Torvella::Tests {

enum class Hand { Mouse, Touch, Pad }; // the mouse's other hand is on the keyboard

/// Plays the game without a screen: a throw-away data folder, a clock that only moves when told, and hands that press,
/// drag and type. Stepping draws nothing; only `Picture` does.
///
///     Driver game("MainMenu_And_GarageHub");
///     game.Click("Officina");
///     ASSERT_TRUE(game.WaitFor("Banco prova"));
///     game.Picture("officina.png");
///
/// What is pressed is named by what a player reads ("Officina") or by its object's name ("AreaTelecamera").
class Driver {
public:
	struct Options {
		int width = 1280, height = 800;
		bool pictures = true; // false: no graphics at all, for tests that never look
		/// Of quality, 1 = lowest .. 4 = highest; 0 = 2, so that pictures are the same everywhere. Without pictures
		/// the game chooses.
		int preset = 0;
	};
	explicit Driver(std::string_view scene = "") : Driver(scene, Options()) {}
	Driver(std::string_view scene, Options options);
	~Driver();
	Driver(const Driver&) = delete;

	const std::filesystem::path& DataFolder() const { return folder; }
	void Restart(std::string_view scene); // ends the game and starts it again, with what it has saved
	/// The same on another player's machine; "" = the first one's.
	void RestartAs(const std::string& player, std::string_view scene);
	void SetScreen(int width, int height);

	/// Called after every frame, which is then drawn: for whoever measures play.
	std::function<void()> onFrame;

	// Time, 60 frames a second unless told otherwise.
	void SetFrameRate(int perSecond) { frameSeconds = 1.0 / perSecond; }
	float FrameSeconds() const { return float(frameSeconds); }
	void Frames(int count = 1);
	void Seconds(double seconds);
	/// Steps until the condition holds; false when it does not within the limit.
	bool Wait(const std::function<bool()>& condition, double atMostSeconds = 10);
	bool WaitFor(std::string_view text, double atMostSeconds = 10);
	bool Arrives(std::string_view scene); // and its curtain is gone

	// What is on screen.
	std::vector<std::string> Texts() const; // of canvases and of the immediate GUI, without tags
	bool Sees(std::string_view part) const;
	/// Where something stands, in pixels from the bottom left. Raises an error that lists what is there when it is not.
	Engine::Vec2 Where(std::string_view what) const;
	bool Picture(const std::filesystem::path& png);

	void Press(std::string_view what, Hand with);

	// Mouse.
	void Click(std::string_view what) { Click(Where(what)); }
	void Click(Engine::Vec2 pixel);
	void Hold(std::string_view what, double seconds);
	void Drag(std::string_view what, Engine::Vec2 byPixels, double seconds = 0.25);
	void Drag(Engine::Vec2 from, Engine::Vec2 to, double seconds = 0.25);
	void Scroll(std::string_view what, float notches);
	void MouseTo(Engine::Vec2 pixel);
	void MouseButton(bool down, int button = 0);

	// Fingers: the same id until it is lifted.
	void Touch(int finger, Engine::Vec2 pixel);
	void Lift(int finger);
	void Tap(std::string_view what) { Tap(Where(what)); }
	void Tap(Engine::Vec2 pixel);

	// Keys by name ("escape", "a"), and text into the field that is being edited.
	void Key(std::string_view key);
	void HoldKey(std::string_view key, double seconds);
	void Type(std::string_view text);

	// A pad, there from its first use: "buttonSouth", "dpad/down", "leftStick".
	void Pad(std::string_view button);
	void HoldPad(std::string_view button, double seconds);
	void PadButton(std::string_view button, bool down); // stays so
	void PadClick(std::string_view what); // walks there with the d-pad and presses A; raises an error when he can't
	void PadMenu(std::string_view what);  // the same on the older screens, also to what is scrolled out of sight
	void Stick(std::string_view stick, Engine::Vec2 value);
	void Trigger(std::string_view trigger, float value);
	static Engine::Input::Device& ThePad();

private:
	void Start(std::string_view scene);

	Options options;
	std::filesystem::path folder;
	double frameSeconds = 1.0 / 60;
};

} // namespace Torvella::Tests
