#pragma once

#include "support/mechanic.h"
#include "workshop_rules/session/dyno_run.h"

namespace Torvella::Tests {

/// A player in the workshop who wants more of his scooter. He opens drawers, presses what they offer, and does at the
/// bench what the master asks for. He raises an error when he is led nowhere.
///
///     Tuner tuner(game);
///     tuner.ConfirmProject(15);
///     EXPECT_EQ(tuner.Pull(), RunPhase::Done);
class Tuner {
public:
	explicit Tuner(Driver& game) : mechanic(game), game(game) {}
	Mechanic mechanic;

	void Open(std::string_view drawer); // or closes it
	AllodolaSim::RunPhase Pull();       // on the dyno; how it ended
	/// The consultant's, with a press on his slider. What must be adapted is, before the engine is opened.
	void ConfirmProject(int horsepower);
	void FinishReplacement(); // takes off what it asks for, and builds up again
	void BuildUp();           // until nothing is left to do at the bench
	void JetDown(int steps);  // from the first jet that the master calls lean
	void MendSeizure();       // as the master leads him, with the cylinder reground

private:
	void FollowRepairGuide();

	Driver& game;
};

} // namespace Torvella::Tests
