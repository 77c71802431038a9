#pragma once

#include <chrono>

#include "data/career/career.h"

namespace Torvella {

enum class JobStatus { InProgress, Delayed, Ready, Collected };

/// The mechanic who does a job in the player's place: boring a crankcase, porting a cylinder, fitting a car's next
/// stage. Paid when it is given, done after a fixed time that also runs while the game is closed, applied when it is
/// collected. One job in six goes wrong: half as long again, and a quarter of the price more. Texts are for the player;
/// whoever calls saves the career.
namespace NPCMechanicSystem {

using TimeSpan = std::chrono::duration<int64_t, std::ratio<1, 10'000'000>>; // ticks of 100 ns, as the career keeps

inline constexpr float ErrorChance = 0.18f;
inline double timeScale = 1; // how fast a job's clock runs

TimeSpan BaseDuration(JobType kind, int stage);
int QuoteCost(const VehicleData& vehicle, JobType kind, int stage); // euros

/// Takes the money and begins. Null, with the reason and nothing paid, when it can't be done. `target` is the cylinder
/// to port, else null.
std::shared_ptr<MechanicJob> Commission(SaveData& career, const OwnedVehicle& owned, JobType kind,
										const InventoryItem* target, int stage, std::string& reason);
int64_t NowTicksScaled(const MechanicJob& job); // the job's own clock, UTC ticks
JobStatus Status(const MechanicJob& job);
TimeSpan Remaining(const MechanicJob& job); // a delay does not show before it begins
/// Hands the work over, if it is ready, and says what became of it.
std::string Collect(SaveData& career, MechanicJob& job);

} // namespace NPCMechanicSystem

} // namespace Torvella
