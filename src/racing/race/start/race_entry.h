#pragma once

#include "data/career/career.h"
#include "data/rules/rule_database.h"
#include "racing/race/start/race_notice.h"

namespace Torvella::AllodolaSim {

inline constexpr std::string_view DefaultRaceId = "race_drag400";

/// The race that is really run. A scooter without certificate, a prototype, or a player who can't pay the fee rides the
/// free Test & Tune instead; only the shortest drag race also takes who can't pay.
struct RaceEntry {
	RacePtr race;
	bool feePaid = false; // the fee of `race` was taken

	/// Takes the fee and says why it is another race than the one asked for. `scooter`: the one that races.
	static RaceEntry Enter(const AllodolaSimDatabase& database, std::string_view raceId, SaveData& career,
						   const OwnedVehicle* scooter, const RaceNotice& say);
};

/// 0 = no drag race.
constexpr float DragMetres(RaceMode mode) {
	switch (mode) {
	case RaceMode::Drag200:
		return 200;
	case RaceMode::Drag400:
		return 400;
	case RaceMode::Drag800:
		return 800;
	default:
		return 0;
	}
}
constexpr bool IsDragRace(RaceMode mode) { return DragMetres(mode) > 0; }
/// On the coastal road.
inline bool IsCoastRace(RaceMode mode) { return mode == RaceMode::CoastAmalfi || mode == RaceMode::TestAndTune; }

/// Where riders stand across the road, the player first: m from its middle, positive to the right.
std::span<const float> StartingLanes(size_t rivals, bool dragRace);

} // namespace Torvella::AllodolaSim
