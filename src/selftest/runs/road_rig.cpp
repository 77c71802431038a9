/*
 * Puts temporary scooters or the player's own on the road and moves them with scripted hands.
 * Scooter and workshop state are prepared first; PutOnRoad then adds dynamics and rider to the
 * caller's node and sets them up, and power scaling is applied to the finished build. RideStep is
 * the shared way forward: RideSteps repeats it, and FullThrottle chooses clutch, throttle and
 * shifts before calling it. The returned riders are references into the node, so they last no
 * longer than it does.
 */
#include "selftest/runs/road_rig.h"

#include <stdexcept>

#include "data/career/workshop_file.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/json.h"
#include "selftest/runs/workshop_runs.h"

namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

AllodolaRoadController& PutOnRoad(Engine::Node& object, const DatabasePtr& db, const TempScooter& scooter,
								  const StatePtr& state, bool ai) {
	object.Add<VehicleDynamicsController>();
	auto& rider = object.Add<AllodolaRoadController>();
	rider.Setup(scooter.career, scooter.vehicle, state, db, ai);
	// Callers use the build without checking it, so a missing one has to stop the run here.
	if (!rider.build) throw std::runtime_error("mezzo non in catalogo");
	return rider;
}

StatePtr NewState(const OwnedVehicle& scooter) {
	const auto state = std::make_shared<AllodolaVehicleState>();
	state->vehicleUid = scooter.uid;
	return state;
}

StatePtr AssembledState(const AllodolaSimDatabase& db, const OwnedVehicle& scooter,
						const std::vector<std::string>& machining) {
	const StatePtr state = NewState(scooter);
	state->machiningDone = machining;
	state->assembly = AssemblyProgress::FactoryAssembled(*db.Vudazaruzo(), machining);
	return state;
}

void Reinforce(const TempScooter& scooter, AllodolaVehicleState& state) {
	// The parts go onto the scooter and the matching nodes into the assembly, so that both tell of
	// the same bar and damper. The state needs its assembly and chassis by now.
	for (std::string_view part : {ChassisCatalog::BarId, ChassisCatalog::DamperId})
		AllodolaBuildFactory::InstallPart(*scooter.career, *scooter.vehicle, std::string(part));
	for (const char* node : {"barra_rinforzo_centrale", "ammortizzatore_sterzo_regolabile"}) {
		const auto record = std::make_shared<InstalledNodeRecord>();
		record->nodeId = node;
		record->toolId = "test";
		state.assembly->installed.push_back(record);
	}
	state.chassis->damperClicks = 16;
}

// The career is const, but its items are reached through pointers, so their workFraction does
// change. Items whose part isn't found are left alone.
void PortCylinders(const SaveData& career, float work) {
	for (const ItemPtr& item : career.inventory) {
		const PartPtr part = DatabaseManager::GetPart(item->partId);
		if (part && part->Category() == PartCategory::Cylinder) item->workFraction = work;
	}
}

AllodolaRoadController& TempRoadAllodola(Engine::Node& object, const DatabasePtr& db, const ElaborationLevel& lv,
										 float powerScale) {
	const TempScooter scooter = AllodolaBuildFactory::CreateTemp(lv);
	if (TestWork > 0) PortCylinders(*scooter.career, TestWork);
	const StatePtr state = AssembledState(*db, *scooter.vehicle, lv.requiredMachining);
	// Porting and reinforcement come before PutOnRoad, which hands the scooter and its state to
	// Setup.
	if (ChassisCatalog::NeedsReinforcement(lv.displacementCc, lv.cvMin)) Reinforce(scooter, *state);
	AllodolaRoadController& rider = PutOnRoad(object, db, scooter, state, false);
	rider.build->staticFactor *= powerScale;
	// More power needs more clutch: a scale of 1.5 raises the capacity by half too, while 0.8
	// leaves it as it was.
	rider.build->clutchCapacityNm *= std::max(powerScale, 1.0f);
	return rider;
}

AllodolaRoadController& PlayerOnRoad(Engine::Node& object, const DatabasePtr& db) {
	const SavePtr career = WorkshopSaveSystem::Main();
	const OwnedVehiclePtr scooter = AllodolaBuildFactory::PlayerAllodola(*career);
	// The state is cloned, so what the run does to it stays out of the player's workshop. Career
	// and scooter are passed on as they are.
	return PutOnRoad(object, db, {career, scooter}, Engine::Clone(*WorkshopSaveSystem::StateFor(*scooter, *db)), false);
}

void RideStep(AllodolaRoadController& rider, float dt, float throttle, bool clutchHeld) {
	// Input goes first, so the step already runs with these hands.
	rider.ApplyRiderInput(dt, throttle, clutchHeld);
	rider.Step(dt);
}

void RideSteps(int count, AllodolaRoadController& rider, float dt, float throttle, bool clutchHeld) {
	for (int i = 0; i < count; ++i) RideStep(rider, dt, throttle, clutchHeld);
}

// Full throttle

FullThrottle::FullThrottle(AllodolaRoadController& rider, const AllodolaSimDatabase& db)
	: rider(rider), shiftPoints(rider, db.Rider("ai_luca"), TrackPath::Drag400({})) {
	rider.orders.clutchMode = ClutchMode::Assist;
	rider.ResetAt(0);
	rider.ApplyRiderInput(StepS, 0, true);
	rider.RequestShift(+1);
	RideSteps(15, rider, StepS, 0, true);
}

// A shift spans several steps. The step that passes the shift point cuts the throttle, pulls the
// clutch and starts the pause; later steps count it down by 0.02 s, and the one that uses it up
// requests the gear, still with the clutch pulled. The next step decides afresh.
void FullThrottle::Step() {
	constexpr float ShiftPauseS = 0.18f;
	const VehicleDynamicsController& d = *rider.dyn;
	if (pauseS > 0) {
		pauseS -= StepS;
		clutchHeld = true;
		if (pauseS <= 0) rider.RequestShift(+1);
	} else {
		// Engine and wheel revs must both be past the shift point with the clutch locked, so an
		// engine that spins up on a slipping clutch doesn't cause a shift. The top gear is left
		// out.
		clutchHeld = d.gear >= 1 && d.gear < rider.GearCount() && d.clutchLocked &&
					 std::min(d.rpm, rider.WheelRpm(d.gear)) > UpshiftRpm(d.gear);
		if (clutchHeld) pauseS = ShiftPauseS;
	}
	RideStep(rider, StepS, clutchHeld ? 0 : 1, clutchHeld);
}

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
