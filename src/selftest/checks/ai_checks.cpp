/*
 * Lets computer riders ride a 400 m strip and then the town circuit in simulated time, and turns
 * the outcome into suite checks and one text trace per track. A Rival ties a rider's profile to a
 * scooter mounted on a temporary object and to the brain that drives it. In both loops the brain
 * steps before the controller, and what happened is then read from the controller's dynamics and
 * ride state. The loops share no riders: a Rival is built afresh for a run and dropped after it.
 */
#include "data/catalogue/database_manager.h"
#include "engine/core/text.h"
#include "selftest/checks/checks.h"
#include "selftest/line.h"
#include "selftest/runs/road_rig.h"
#include "selftest/runs/workshop_runs.h"

/// Rivals ride the races alone, with their own engines. Each leaves a trace to tune them by.
namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

namespace {

// The member order matters: the brain is built from the controller, so the controller has to be
// initialised first. The controller is only a reference to something put on the object, so callers
// declare the TempObject before the Rival and it is destroyed after it.
struct Rival {
	RiderPtr profile;
	AllodolaRoadController& controller;
	AIRiderBrain brain;

	Rival(const DatabasePtr& db, const RiderPtr& rider, const TrackPtr& track, Engine::Node& object)
		: profile(rider), controller(Mount(db, *rider, object)), brain(controller, rider, track) {
		controller.ResetAt(0);
	}
	// The pattern formats one number and is applied to gears 1 to 4, so "{0.00}" gives four ratios
	// with two decimals, parted by slashes.
	std::string Ratios(std::string_view pattern) const {
		std::vector<std::string> ratios;
		for (int gear = 1; gear <= 4; ++gear) ratios.push_back(Line(pattern, controller.OverallRatio(gear)));
		return Engine::Join(ratios, "/");
	}

private:
	// Static because it runs in the initialiser list, while the Rival is still incomplete. The
	// level named in the profile decides the scooter and the machining that the assembled state is
	// given.
	static AllodolaRoadController& Mount(const DatabasePtr& db, const AIRiderProfile& rider, Engine::Node& object) {
		const LevelPtr level = db->Level(std::string_view(rider.levelId));
		const TempScooter scooter = AllodolaBuildFactory::CreateTemp(*level, &rider);
		return PutOnRoad(object, db, scooter, AssembledState(*db, *scooter.vehicle, level->requiredMachining), true);
	}
};

std::string Fault(const VehicleDynamicsController& d) { return std::string(EnumUtil::Name(d.thermo->failure)); }

// Drag strip

std::string DragHeader(const Rival& rival) {
	const EngineBuild& build = *rival.controller.build;
	const ClutchBand& band = rival.controller.band;
	// In these patterns {0} is no index: the placeholders take the arguments in turn and the
	// digits set the decimals. A value added to the text must therefore be added at the same place
	// in the arguments.
	return Line("launchRpm {0}  holdRpm {0}  bandaDa {0}  shiftRpm {0}  idle {0}  redline {0}  frizione {0.0} Nm  "
				"rapporti 1a-4a totali {}",
				band.launchRpm, band.holdRpm, band.bandLowRpm, rival.brain.shiftRpm, build.idleRpm, build.redlineRpm,
				build.clutchCapacityNm, rival.Ratios("{0.00}"));
}

std::string DragLine(const AllodolaRoadController& rider, float t) {
	const VehicleDynamicsController& d = *rider.dyn;
	// The engine's rpm stands beside WheelRpm for the gear in use, so a gap between the two can be
	// read next to the clutch figures.
	return Line("t {0.00} on {} giri {0} strada {0} m {} friz {0.00} gas {0.00} v {0.00}", t, d.engineOn, d.rpm,
				rider.WheelRpm(d.gear), d.gear, d.input.clutch, d.input.throttle, d.speedMs) +
		   Line(" lock {} Nm {0.0} frizNm {0.0} imp {} guasto {} grip {}", d.clutchLocked, d.torqueNm, d.clutchTorqueNm,
				d.wheelie && d.wheelie->active, Fault(d), rider.diag->seized) +
		   Line(" dannoFriz {0.00} slipW {0}", d.thermo->clutchDamage, d.slipPowerW);
}

void CheckDrag(Suite& suite) {
	const TempObject object("SelfTest_AI");
	const TrackPtr track = TrackPath::Drag400({});
	Rival rival(suite.db, suite.db->Rider("ai_marco"), track, object);
	AllodolaRoadController& rider = rival.controller;
	const VehicleDynamicsController& d = *rider.dyn;

	std::vector<std::string> trace{DragHeader(rival)};
	float t = 0, nextTrace = 0;
	int topGear = 0;
	bool stalled = false;
	// Time is simulated, not measured. The limit of 90 s ends the run of a rider who never
	// arrives, who then fails the check for lack of distance.
	for (; t < 90 && d.positionM < track->finishM && !rider.ride.crashed; t += StepS) {
		rival.brain.Step(StepS, true, t);
		rider.Step(StepS);
		// Stays set once the engine has been off after any step, even if it runs again later.
		stalled |= !d.engineOn;
		topGear = std::max(topGear, d.gear);
		// Skips only the trace; the loop still adds StepS to the time.
		if (t < nextTrace) continue;
		trace.push_back(DragLine(rider, t));
		// A line every 0.1 s for the launch, then one every 2 s: the line due at 4 s is followed
		// by one at about 4.1 s, a line at 8 s by one at 10 s.
		nextTrace += t < 6 ? 0.1f : 2;
	}
	WriteTrace("AllodolaSim_AITrace.txt", trace);

	suite.Check(Line("AI drag 400 m ({}): parte, cambia e arriva senza spegnersi", rival.profile->name),
				d.positionM >= track->finishM && !stalled && !rider.ride.crashed,
				Line("{0} m in {0.0} s, {0} km/h, marcia max {}{}{}", d.positionM, t, d.SpeedKmh(), topGear,
					 stalled ? ", MOTORE SPENTO" : "",
					 rider.ride.crashed ? ", caduta: " + rider.ride.crashReason : ""));
}

// Town circuit

std::string CircuitLine(const AllodolaRoadController& rider, float t, float radiusM) {
	const VehicleDynamicsController& d = *rider.dyn;
	return Line("t {0.0} pos {0} v {0.0} m {} giri {0} strada {0} friz {0.00} gas {0.0} frenoA {0.0}", t, d.positionM,
				d.speedMs, d.gear, d.rpm, rider.WheelRpm(d.gear), d.input.clutch, d.input.throttle,
				d.input.brakeFront) +
		   Line(" on {} guasto {} caloreFriz {0} danno {0.00} raggio {0}", d.engineOn, Fault(d), d.thermo->clutchHeatJ,
				d.thermo->clutchDamage, radiusM);
}

/// Counts how often a rider enters a bend too fast to stay on his line.
class OffLine {
public:
	int count = 0;

	// Must be called once per step, because the pause between two counts is worked off by StepS a
	// call, on straights as well.
	void Watch(const TrackPath& track, const VehicleDynamicsController& d, float tractionMu) {
		holdOffS -= StepS;
		const float radiusM = track.RadiusAt(d.positionM);
		// A radius of zero or less means there is no bend to judge. Ten per cent above the corner
		// limit is tolerated: with a limit of 10 m/s, 10.9 passes and 11.1 counts.
		if (radiusM <= 0 || holdOffS > 0 || d.speedMs <= 1.1f * TrackPath::CornerLimit(radiusM, tractionMu)) return;
		++count;
		// Without this pause a single bend would count at every step. A rider who is still too
		// fast after 2 s counts again.
		holdOffS = 2;
	}

private:
	float holdOffS = 0;
};

/// Rides the circuit; true when all went well. `summary` tells how.
bool RideCircuit(Rival& rival, const TrackPath& track, float tractionMu, std::vector<std::string>& trace,
				 std::string& summary) {
	AllodolaRoadController& rider = rival.controller;
	VehicleDynamicsController& d = *rider.dyn;
	trace.push_back(Line("== {}  hold {0}  bandaDa {0}  shift {0}  frizione {0.0} Nm  rapporti {}", rival.profile->name,
						 rider.band.holdRpm, rider.band.bandLowRpm, rival.brain.shiftRpm, rider.build->clutchCapacityNm,
						 rival.Ratios("{0.0}")));
	float t = 0, nextTrace = 0;
	bool stalled = false, ranBefore = true;
	OffLine offLine;
	for (; t < 240 && d.positionM < track.finishM && !rider.ride.crashed; t += StepS) {
		rival.brain.Step(StepS, true, t);
		// The slope has to be set before the controller steps, and again in every pass, since it
		// changes with the position.
		d.gradeRad = track.GradeRad(d.positionM);
		rider.Step(StepS);
		stalled |= !d.engineOn;

		// The exchange stores the new engine state and returns the one before, so both a stall and
		// a restart give a line marked with two asterisks. Starting from true, an engine that is
		// off after the very first step is marked too.
		const bool changed = std::exchange(ranBefore, d.engineOn) != d.engineOn;
		if (t >= nextTrace || changed)
			trace.push_back((changed ? "** " : "") + CircuitLine(rider, t, track.RadiusAt(d.positionM)));
		// Only the clock moves the next time on, so a marked line in between doesn't shift the
		// one-second grid.
		if (t >= nextTrace) nextTrace += 1;
		offLine.Watch(track, d, tractionMu);
	}

	const bool finished = d.positionM >= track.finishM;
	// The time tells something only for a rider who arrived; the others show how far they got.
	summary = rival.profile->name + " " + (finished ? Line("{0.0} s", t) : Line("{0} m", d.positionM));
	if (stalled) summary += " SPENTO";
	if (rider.ride.crashed) summary += " CADUTA (" + rider.ride.crashReason + ")";
	if (offLine.count > 0) summary += Line(" fuori traiettoria x{}", offLine.count);
	return finished && !stalled && !rider.ride.crashed && offLine.count == 0;
}

void CheckCircuit(Suite& suite) {
	const TrackPtr track = TrackPath::CityHillclimb({});
	std::vector<std::string> trace, summaries;
	bool allWell = true;
	for (const char* id : {"ai_marco", "ai_luca", "ai_boss"}) {
		const TempObject object(Line("SelfTest_Circuito_{}", id));
		Rival rival(suite.db, suite.db->Rider(id), track, object);
		const VehiclePtr scooter = DatabaseManager::GetVehicle(rival.controller.owned->vehicleId);
		// The call stands on the right of &=, which doesn't short-circuit, so the later riders
		// ride even after one has failed. The new empty string is passed by reference and filled
		// during the ride, while nothing else grows the list.
		allWell &= RideCircuit(rival, *track, scooter->tractionMu, trace, summaries.emplace_back());
	}
	WriteTrace("AllodolaSim_AICircuitTrace.txt", trace);
	suite.Check(Line("AI sul circuito con tornanti ({0} m): arrivano tutti, senza spegnersi né uscire di traiettoria",
					 track->Length()),
				allWell, Engine::Join(summaries, " · "));
}

} // namespace

void CheckAiRiders(Suite& suite) {
	CheckDrag(suite);
	CheckCircuit(suite);
}

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
