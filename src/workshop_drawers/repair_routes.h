#pragma once

#include <optional>

#include "data/career.h"
#include "workshop_rules/advisor_hooks.h"

namespace Torvella {
struct SparkPlugReading;
}

namespace Torvella::AllodolaSim {

/// The one route that leads the player to a repair: a bar says what to tap next and a pulsing frame shows
/// where. `Begin` (advisor_hooks.h) starts it, from any scene; it goes on over scene changes until its last step is
/// done.
namespace RepairGuide {

bool Active();
const Route* Current();    // null = none runs
int Index();               // of the current step
const Step* CurrentStep(); // null = none runs

void Stop();
void JumpTo(int index); // only forward
void Advance();         // after the last step the player is told that he is there

// Routes to offer with a notice.
Route ToPart(std::string title, std::string nodeId, std::string partLabel); // takes that part off on the engine bench
Route ToJet(int direction);                                                 // +1 a larger main jet, -1 a smaller one
std::optional<Route> ForPlug(const SparkPlugReading& reading);              // none when nothing need be done
std::optional<Route> ForFailure(EngineFailure failure);

} // namespace RepairGuide

void ConnectRepairRoutes(); // sets `Begin`

} // namespace Torvella::AllodolaSim
