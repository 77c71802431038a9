#pragma once

#include "engine/core/node.h"
#include "racing/ride/ai_rider.h"
#include "simulation/engine/build_factory.h"

/// Scooters on the road for the length of one run.
namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

using AllodolaBuildFactory::TempScooter;

/// A scene object that goes with the run, however that ends.
class TempObject {
public:
	explicit TempObject(std::string_view name) : object(Engine::Node::Create(name)) {}
	TempObject(const TempObject&) = delete;
	~TempObject() { object.DestroyNow(); }
	operator Engine::Node&() const { return object; }

private:
	Engine::Node& object;
};

/// Raises an error when the catalogue doesn't know the scooter.
AllodolaRoadController& PutOnRoad(Engine::Node& object, const DatabasePtr& db, const TempScooter& scooter,
								  const StatePtr& state, bool ai);
StatePtr NewState(const OwnedVehicle& scooter);
/// As it left the workshop after that machining.
StatePtr AssembledState(const AllodolaSimDatabase& db, const OwnedVehicle& scooter,
						const std::vector<std::string>& machining);
/// Bar and steering damper, mounted and set hard: strong engines throw off a rider without them.
void Reinforce(const TempScooter& scooter, AllodolaVehicleState& state);

/// Fully set up to a level, with what its power asks of the frame, and its power scaled.
AllodolaRoadController& TempRoadAllodola(Engine::Node& object, const DatabasePtr& db, const ElaborationLevel& lv,
										 float powerScale = 1);
/// How far the cylinders of these scooters are ported, 0..1.
inline float TestWork = 0;
void PortCylinders(const SaveData& career, float work);

/// The player's own, on a copy of its workshop state.
AllodolaRoadController& PlayerOnRoad(Engine::Node& object, const DatabasePtr& db);

/// One step with the rider's hands on throttle and clutch.
void RideStep(AllodolaRoadController& rider, float dt, float throttle, bool clutchHeld);
void RideSteps(int count, AllodolaRoadController& rider, float dt, float throttle, bool clutchHeld);

/// A rider at full throttle who shifts where the next gear pulls as well.
class FullThrottle {
public:
	FullThrottle(AllodolaRoadController& rider, const AllodolaSimDatabase& db); // stands in first gear then
	void Step();
	float UpshiftRpm(int gear) const { return shiftPoints.UpshiftRpm(gear); }

	bool clutchHeld = false; // in the last step

private:
	AllodolaRoadController& rider;
	AIRiderBrain shiftPoints; // only asked, it never rides
	float pauseS = 0;         // of a shift under way
};

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
