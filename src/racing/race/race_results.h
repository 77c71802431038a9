#pragma once

#include "racing/drag/drag_timing.h"

namespace Torvella::AllodolaSim {

/// How a race ended for the player.
struct RaceResults {
	using Riders = std::vector<Engine::Handle<AllodolaRoadController>>;

	Riders ranking; // best first
	int place = 0;  // of the player, 0 = first
	bool finished = false, disqualified = false;
	bool coins = false;                               // the prize is paid in the online wallet's coins
	int prize = 0;                                    // or euros
	bool Alone() const { return ranking.size() < 2; } // there is nothing to win, nor to lose
	bool Won() const { return place == 0 && finished && !Alone(); }
	float Time() const { return finished && !disqualified ? ranking[size_t(place)]->finishTime : 0; } // that counts, s

	/// `timing` knows only the riders of a drag race. The player is the first of `riders`.
	static RaceResults Of(const RaceEventDef& race, const Riders& riders, const DragTiming& timing, bool coins);

	/// What the player reads, rich text. `primaryAdvice`: the master's line, or empty.
	std::string Text(const RaceEventDef& race, const DragTiming& timing, float finishM, float trapKmh,
					 const std::string& primaryAdvice) const;
	std::string ShortText(const RaceEventDef& race) const; // for the workshop
	/// Pays the prize and enters the race in the scooter's and the career's books.
	void Record(const RaceEventDef& race, AllodolaRoadController& player, Engine::Component& host) const;

	/// From 1. The one who has finished earlier, or is further along the road, is ahead.
	static int Position(const AllodolaRoadController& rider, const Riders& riders);
};

/// Set by the online services.
namespace RaceHooks {
inline Engine::Hook<bool()> WalletActive{"WalletActive"}; // the player is signed in: won races pay coins
/// The player runs this race for a challenge, which alone takes stakes and pays prizes.
inline Engine::Hook<bool(const std::string& raceId)> IsDuel{"IsDuel"};
/// A race has ended: a challenge may wait for its time. 0 s = not finished.
inline Engine::Hook<void(Engine::Component& host, const std::string& raceId, float timeS)> FinishDuel{"FinishDuel"};
} // namespace RaceHooks

} // namespace Torvella::AllodolaSim
