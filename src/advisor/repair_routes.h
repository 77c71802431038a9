#pragma once

#include <optional>

#include "data/career/career.h"
#include "data/rules/blueprint.h"
#include "workshop_rules/master/advisor_hooks.h"

namespace Torvella {
struct SparkPlugReading;
}

namespace Torvella::AllodolaSim {

/// The one route that leads the player to a repair: a bar says what to tap next and a pulsing frame shows
/// where. `Begin` (advisor_hooks.h) starts it, from any scene; it goes on over scene changes until its last step is
/// done.
namespace RepairGuide {

/// The engine bench, as a route needs it.
class Bench {
public:
	virtual bool RemoveMode() const = 0;
	virtual int Area() const = 0;
	virtual NodePtr WorkTarget() const = 0; // the part to mount or to remove next; null = none
	virtual bool NodeWorld(std::string_view nodeId, Engine::Vec3& point) const = 0; // its place on the engine
	virtual void SetRemoveMode(bool on) = 0;
	virtual void GuideFocus(std::string_view nodeId) = 0; // only looks at it

protected:
	~Bench() = default;
};
inline Hook<Bench*()> ActiveBench{"RepairGuide::ActiveBench"}; // null = the player does not stand at it
/// The tap that shows a part's region at the bench; without target where none is needed.
inline Hook<Step(std::string_view nodeId)> StepToArea{"RepairGuide::StepToArea"};

bool Active();
const Route* Current();    // null = none runs
int Index();               // of the current step
const Step* CurrentStep(); // null = none runs

/// Routes are for the scooter that was on the lift when they were offered. They end when another one is.
std::string ScooterOnLift(); // its uid
/// Was what the route repairs repaired since, or did it leave with its engine? A sound one would be taken apart.
bool NothingToRepair(const Route& route);

void Stop();
void JumpTo(int index); // only forward
void Advance();         // after the last step the player is told that he is there

// Routes to offer with a notice.
Route ToPart(std::string title, std::string nodeId, std::string partLabel); // takes that part off on the engine bench
Route ToJet(int direction);                                                 // +1 a larger main jet, -1 a smaller one
Route ToAdvance(int direction);                                             // +1 an earlier spark, -1 a later one
Route ToGasket(int direction);                                              // +1 a thicker base gasket, -1 a thinner
std::optional<Route> ForSetting(FaultType fault);              // to jet, advance or gasket; none when it is no setting
std::optional<Route> ForPlug(const SparkPlugReading& reading); // none when nothing need be done
std::optional<Route> ForFailure(EngineFailure failure);
const char* RepairCaption(EngineFailure failure); // of the guide's button that ends it

} // namespace RepairGuide

void ConnectRepairRoutes(); // sets `Begin`

} // namespace Torvella::AllodolaSim
