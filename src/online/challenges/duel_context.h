#pragma once

#include <string>
#include <string_view>

#include "engine/core/component.h"
#include "engine/core/event.h"

/// Carries one challenge room from the lobby into the race and its time back. At most one at a time.
namespace Torvella::Cloud::DuelContext {

inline std::string RoomId, RoomCode; // no id = no duel under way
inline std::string RaceId;           // that the duel is run on
inline std::string LastResult;       // what the player last heard of a duel
inline bool Active() { return !RoomId.empty(); }
inline bool Holds(const std::string& raceId) { return Active() && raceId == RaceId; }

/// Set by the garage hub: starts the race with the player's scooter.
inline Engine::Hook<void(const std::string& raceId)> LaunchRace{"LaunchRace"};

std::string RaceFor(std::string_view track);
void Start(const std::string& roomId, const std::string& code, const std::string& track);
/// A race has ended. A duel that was run on it hands over the time; 0 s = none that counts.
void Finish(Engine::Component& host, const std::string& raceId, float timeS);
Engine::Routine Submit(std::string roomId, std::string code, float timeS);

void Forget(); // as at the start of the program

} // namespace Torvella::Cloud::DuelContext
