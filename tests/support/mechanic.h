#pragma once

#include "support/driver.h"

namespace Torvella::Tests {

/// A player at the engine bench. He does what the markers over the engine ask of him, with the hand he is told to use,
/// and answers the master's questions rightly.
///
///     Mechanic mechanic(game);
///     mechanic.TakeApart(true);
///     while (mechanic.Step()) {}
class Mechanic {
public:
	using Hand = Tests::Hand;
	explicit Mechanic(Driver& game) : game(game) {}
	Hand hand = Hand::Mouse;
	float force = 1; // he tightens to so many times the right torque

	/// One press: takes, mounts, tightens or removes a part, or goes to the area where the next one is. False = nothing
	/// on screen asks for anything.
	bool Step();
	/// The same on the way down to the crankcase: of the scooter only the engine comes off. False = it is bare.
	bool StripStep();
	void TakeApart(bool on); // or build up
	void GoToArea(int area);
	void Press(std::string_view what, const std::function<bool()>& until = nullptr); // holds it until then

private:
	void WaitForStillness();
	void MoveCursor(Engine::Vec2 pixel);
	void Answer();

	Driver& game;
};

} // namespace Torvella::Tests
