#pragma once

#include "support/mechanic.h"
#include "workshop_scene/lift/direct_interaction.h"

namespace Torvella::Tests {

/// A player at the lift, with the frame's page open. He walks around the scooter until he sees what he wants, touches
/// it, and turns its screws, with the hand he is told to use.
///
///     Dismantler player(game);
///     player.TakeOff("ALD_sella");
///     player.PutBack("ALD_sella");
class Dismantler {
public:
	explicit Dismantler(Driver& game);
	Mechanic::Hand hand = Mechanic::Hand::Mouse;

	// With all its screws; afterwards nothing is selected. They raise an error when it can't be done.
	void TakeOff(const std::string& part);
	void PutBack(const std::string& part);

	void Select(const std::string& part);
	void SelectScrew(const std::string& screw);
	void TurnOut(const std::string& screw);
	void Tighten(const std::string& screw);
	void Deselect();
	void MoveCross(Engine::Vec2 pixel); // the pad's

private:
	void SelectRemoved(const std::string& part);
	void Touch(Engine::Vec2 pixel);
	void Do(std::string_view button); // "TOGLI"; the pad has one for all
	void Turn(const std::function<bool()>& done, bool loosen, float degreesAFrame);
	void WaitForStillness();
	/// Touches places where the thing shows, from ever another side, until `done`.
	void Find(const std::string& name, const std::function<bool()>& done);
	std::vector<Engine::Vec2> Spots(const std::string& name) const;
	const DisassemblyLogic& Rules() const { return hands->View()->logic; }

	Driver& game;
	Engine::Handle<DirectInteraction> hands;
};

} // namespace Torvella::Tests
