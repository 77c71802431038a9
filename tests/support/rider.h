#pragma once

#include <deque>

#include "racing/race/race_manager.h"
#include "support/driver.h"

namespace Torvella::Tests {

/// A player in a race. He watches road, gauges and start lights, and does everything with what he has in his hands.
///
///     Rider rider(game);
///     game.Click("PARTI SUBITO");
///     ASSERT_TRUE(rider.RideToTheEnd());
class Rider {
public:
	explicit Rider(Driver& game, Hand hand = Hand::Mouse) : game(game), hand(hand) {}
	float reactionS = 0; // by which he is late in all that he does

	void Frame();                                    // one frame: looks, and moves his hands
	bool RideTo(float metres, double atMostSeconds); // false = he didn't get there
	bool RideToTheEnd(double atMostSeconds = 300);   // until the results are on screen
	void LetGo();

	/// What he does with his hands.
	struct Hands {
		float steer = 0; // -1, 0 or 1
		bool throttle = false, brake = false, clutch = false, gearUp = false, gearDown = false, kick = false;
	};

	static const AllodolaSim::StreetRaceManager& Race();

private:
	Hands Decide();
	void Shift(Hands& hands);
	void Press(const Hands& now);
	void PressKeys(const Hands& now);
	void PressPad(const Hands& now);
	void PressScreen(const Hands& now);
	void Finger(int id, std::string_view control, bool down, Engine::Vec2 offset = Engine::Vec2(0));

	Driver& game;
	const Hand hand;
	std::deque<Hands> decided; // still on their way to his hands
	int shifting = 0;          // +1 or -1 while he changes gear
	float shiftS = 0;          // since he began to
	bool kicks = false;
};

} // namespace Torvella::Tests
