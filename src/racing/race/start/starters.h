#pragma once

#include "racing/race/start/race_notice.h"
#include "racing/ride/road_controller.h"

/// Who starts in a race, and how he comes onto the road with his scooter.
namespace Torvella::AllodolaSim {

struct Starter {
	std::string name;
	SavePtr career; // a throw-away one for AI riders
	OwnedVehiclePtr vehicle;
	StatePtr state;
	bool ai = false;
	float lane = 0; // m from the road's middle, positive to the right
	Engine::Colour colour;

	/// An AI rider as his profile says. None when his scooter can't be built.
	static std::optional<Starter> Rival(const AllodolaSimDatabase& database, const AIRiderProfile& profile, float lane);
};

/// A scooter that can be seen and heard, at the start with its engine running.
AllodolaRoadController& CreateRider(const Starter& starter, const DatabasePtr& database);

/// What prototype parts mean in a race; says so to the player.
void ApplyPrototypeRaceSetup(AllodolaRoadController& player, bool dragRace, const RaceNotice& say);

} // namespace Torvella::AllodolaSim
