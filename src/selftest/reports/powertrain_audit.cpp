/*
 * Builds each reference set twice, with the cylinder as boxed and fully ported, and writes what it
 * gives on the bench and on a straight of up to 150 seconds. Parts go onto a temporary
 * racing-level scooter, which is then tuned, machined, assembled and put on the road. Bench
 * figures are computed from the finished build, while the road figures come from stepping the same
 * rider at full throttle. The bench lines are taken first, before the ride can wear or heat
 * anything. A set that throws gives one line in the report and the audit goes on.
 */
#include <stdexcept>

#include "data/catalogue/database_manager.h"
#include "selftest/line.h"
#include "selftest/reports/reference_builds.h"
#include "selftest/runs/road_rig.h"
#include "selftest/runs/workshop_runs.h"
#include "selftest/selftest.h"
#include "simulation/engine/carburettor_jets.h"
#include "simulation/engine/engine_curve.h"
#include "simulation/engine/machining_requirements.h"
#include "simulation/engine/squish.h"

/// What the reference builds give on the bench and on a long straight.
namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

namespace {

// Onto the road

PartPtr FitParts(const TempScooter& scooter, const ReferenceBuild& row) {
	const PartPtr cylinder = DatabaseManager::GetPart(row.cylinder);
	// A misspelt cylinder id stops this set here, since the tuning and the crank chamber below are
	// worked out from the cylinder.
	if (!cylinder) throw std::runtime_error(Line("cilindro non in catalogo: {}", row.cylinder));
	// The engine goes in first and the parts of the row are fitted over it, so that the row has
	// the last word on what it names.
	AllodolaBuildFactory::InstallEngine(*scooter.career, *scooter.vehicle, cylinder->id);
	for (std::string_view part :
		 {row.crank, row.crankcase, row.carburettor, row.exhaust, row.clutch, row.primary, row.gearbox})
		AllodolaBuildFactory::InstallPart(*scooter.career, *scooter.vehicle, std::string(part));
	return cylinder;
}

/// Ignition in the middle of its window, the right jet.
void SetUp(OwnedVehicle& scooter, const PartData& cylinder) {
	const AllodolaBuildFactory::TuningTargets targets = AllodolaBuildFactory::Targets(&cylinder);
	// A cylinder without a red line of its own takes the one of the stock vehicle.
	const float redlineRpm =
		cylinder.redlineRpm > 0 ? cylinder.redlineRpm : DatabaseManager::GetVehicle(scooter.vehicleId)->stockRedlineRpm;
	// Flat at the middle of the window: limits of 16° and 20° give 18° at every speed.
	scooter.ignition = IgnitionCurveData::CreateFlat((targets.advanceMin + targets.advanceMax) / 2, redlineRpm);
	scooter.jetRatio = 1;
}

std::vector<std::string> Machining(const TempScooter& scooter, const PartData& cylinder,
								   const ElaborationLevel& level) {
	// Collects what the build needs first, then what the level asks for, and keeps the first place
	// of an operation that both name.
	std::vector<std::string> done;
	const auto add = [&](const std::vector<std::string>& operations) {
		for (const std::string& id : operations)
			if (!std::ranges::count(done, id)) done.push_back(id);
	};
	add(AllodolaBuildFactory::RequiredMachining(*scooter.career, scooter.vehicle.get(), &cylinder));
	add(level.requiredMachining);
	return done;
}

AllodolaRoadController& TempRoadAllodolaParts(Engine::Node& object, const DatabasePtr& db, const ReferenceBuild& row,
											  float work) {
	const LevelPtr racing = db->Level(4);
	const TempScooter scooter = AllodolaBuildFactory::CreateTemp(*racing);
	const PartPtr cylinder = FitParts(scooter, row);
	SetUp(*scooter.vehicle, *cylinder);
	PortCylinders(*scooter.career, work);
	const std::vector<std::string> machining = Machining(scooter, *cylinder, *racing);
	const PartPtr crank = AllodolaBuildFactory::Crank(*scooter.career, scooter.vehicle.get());
	// Depends on both the cylinder and the crank now fitted, so it comes after the parts and
	// before the state is assembled from the vehicle.
	scooter.vehicle->crankChamberMm = AllodolaBuildFactory::ChamberNeededMm(cylinder.get(), crank.get());
	const StatePtr state = AssembledState(*db, *scooter.vehicle, machining);
	Reinforce(scooter, *state);
	return PutOnRoad(object, db, scooter, state, false);
}

// On the bench

struct Peak {
	float value = 0, rpm = 0;
	void Take(float candidate, float atRpm) {
		// Only a higher value replaces the peak, so on a flat top the lowest speed is kept.
		if (candidate > value) *this = {candidate, atRpm};
	}
};

std::string BenchLines(const AllodolaSimDatabase& db, const AllodolaRoadController& rider) {
	const EngineBuild& b = *rider.build;
	Peak power, torque;
	// Samples every 50 rpm from idle; from 1000 to a red line of 9020 the last sample is at 9000.
	// The peaks are therefore exact only to that step.
	for (float rpm = b.idleRpm; rpm <= b.redlineRpm; rpm += 50) {
		const float cv = DynoMathSolver::PowerCV(b, rpm);
		power.Take(cv, rpm);
		torque.Take(DynoMathSolver::TorqueNm(cv, rpm), rpm);
	}
	const EngineDiagnosticsAndFailureSystem& diag = *rider.diag;
	// The clutch margin is capacity over peak torque: 30 Nm against 20 Nm shows as x1.50. The
	// floor of 0.1 Nm avoids a division by zero when the engine gives no torque. The ignition
	// factor is taken at the speed of peak power.
	return Line("   potenza {0.0} CV a {0} giri · coppia {0.0} Nm a {0}", power.value, power.rpm, torque.value,
				torque.rpm) +
		   Line(" · frizione {} {0.0} Nm (margine x{0.00})\n", b.clutch ? b.clutch->name : "serie", b.clutchCapacityNm,
				b.clutchCapacityNm / std::max(torque.value, 0.1f)) +
		   Line("   fattori: squish {0.000} ({0.00} mm, obiettivo {0.00}–{0.00}{})", b.squishFactor, b.squishMm,
				diag.sqMin, diag.sqMax, b.squishCollision ? ", URTO" : "") +
		   Line(" · scarico {0.000} · carburatore {0.000} (Ø {0}, ottimo {0.0}) · anticipo {0.000}\n", b.exhaustMatch,
				b.carbFlow, b.venturiMm, b.optimalVenturiMm,
				DynoMathSolver::IgnitionFactor(b.Advance(power.rpm), b.MbtAdvance(power.rpm))) +
		   Line("   getto max necessario {0} · AFR col getto giusto {0.0} · 1ª {0.00}:1 · ultima {0.00}:1\n",
				AllodolaBuildFactory::JetNeeded(&db, b), b.Afr(), rider.OverallRatio(1),
				rider.OverallRatio(rider.GearCount()));
}

// On the road

struct Passage {
	// A time of zero means that the distance was not reached, and is written as a dash.
	float timeS = 0, kmh = 0;
	std::string Text() const { return timeS > 0 ? Line("{0.0} s a {0} km/h", timeS, kmh) : "—"; }
};

struct LongRun {
	Passage at400, at800;
	float topKmh = 0, topRpm = 0, topAtS = 0;
	int topGear = 0;
	float hottestHeadC = 0, hottestClutchJ = 0, slippingS = 0;
	std::string ending; // why it ended early
	std::string trace;  // of the first ten seconds

	void Watch(const AllodolaRoadController& rider, bool clutchHeld, float t);
	void Note(const VehicleDynamicsController& d, float t);
	bool Ended(const AllodolaRoadController& rider, float t);
};

void LongRun::Watch(const AllodolaRoadController& rider, bool clutchHeld, float t) {
	const VehicleDynamicsController& d = *rider.dyn;
	const float kmh = d.SpeedKmh();
	if (kmh > topKmh) {
		topKmh = kmh;
		topRpm = d.rpm;
		// Speed, rpm, time and gear are taken in the same step, so they describe one moment and
		// not four separate maxima.
		topAtS = t;
		topGear = d.gear;
	}
	hottestHeadC = std::max(hottestHeadC, rider.diag->thermal.chtC);
	hottestClutchJ = std::max(hottestClutchJ, d.thermo->clutchHeatJ);
	// Counts slip only when the clutch should be gripping: after the first 3 seconds, in gear,
	// with the lever released and the throttle more than half open. The launch and gear changes
	// would otherwise add to the sum.
	const bool slips =
		t > 3 && !clutchHeld && !d.clutchLocked && d.gear >= 1 && d.input.clutch < 0.05f && d.input.throttle > 0.5f;
	if (slips) slippingS += StepS;
	// Keeps the first step at or beyond the mark, without interpolating: a rider at 399.8 m and
	// then at 400.1 m gets the time of the second step.
	if (at400.timeS <= 0 && d.positionM >= 400) at400 = {t, kmh};
	if (at800.timeS <= 0 && d.positionM >= 800) at800 = {t, kmh};
}

void LongRun::Note(const VehicleDynamicsController& d, float t) {
	trace += Line(" [{0.0}s {0}km/h {0}° gas{0.0} fr{0.0} {0}g m{}{}]", t, d.SpeedKmh(), d.wheelie->ThetaDeg(),
				  d.input.throttle, d.input.clutch, d.rpm, d.gear, d.engineOn ? "" : " OFF");
}

bool LongRun::Ended(const AllodolaRoadController& rider, float t) {
	const VehicleDynamicsController& d = *rider.dyn;
	// A stopped engine is tested before a crash, so when both happen in one step the engine is
	// named as the cause.
	if (!d.engineOn)
		ending = Line(" · MOTORE SPENTO a {0.0} s ({}{})", t, EnumUtil::Name(d.thermo->failure),
					  rider.diag->seized ? ", grippato" : "");
	else if (rider.ride.crashed)
		ending = " · CADUTA: " + rider.ride.crashReason;
	return !ending.empty();
}

LongRun RideStraight(AllodolaRoadController& rider, const AllodolaSimDatabase& db) {
	FullThrottle hands(rider, db);
	LongRun run;
	int step = 0;
	for (float t = 0; t < 150; t += StepS, ++step) {
		// Hands move first and the result is watched afterwards. Ended is asked last, so the step
		// in which the engine stops or the rider falls is still part of the maxima and the trace.
		hands.Step();
		run.Watch(rider, hands.clutchHeld, t);
		// One note every 25 steps keeps the trace readable, and it stops after 10 seconds.
		if (t < 10 && step % 25 == 0) run.Note(*rider.dyn, t);
		if (run.Ended(rider, t)) break;
	}
	return run;
}

std::string RoadLines(const AllodolaRoadController& rider, const LongRun& run) {
	// From joules to kilojoules, to stand beside the hottest value, which is divided by 1000 too.
	const float bufferKJ = ThermodynamicsAndFailures::ClutchHeatBufferJ / 1000;
	const EngineBuild& b = *rider.build;
	std::string lines =
		Line("   lancio: 400 m {} · 800 m {} · max {0} km/h · CHT max {0} °C", run.at400.Text(), run.at800.Text(),
			 run.topKmh, run.hottestHeadC) +
		Line(" · frizione: calore max {0.0} kJ su {0}, slitta {0.0} s a gas pieno, danno {0.000}{}\n",
			 run.hottestClutchJ / 1000, bufferKJ, run.slippingS, rider.dyn->thermo->clutchDamage, run.ending) +
		Line("   VELOCITA' MASSIMA (rettilineo libero, 150 s): {0} km/h a {0} giri in {}ª (raggiunta dopo {0.0} s)",
			 run.topKmh, run.topRpm, run.topGear, run.topAtS) +
		Line(" · picco {0} · fuorigiri {0}{}\n", b.peakRpm, b.redlineRpm, run.ending);
	// The trace is shown only when something needs explaining: a top speed below 60 km/h or a run
	// that ended early.
	if (run.topKmh < 60 || !run.ending.empty()) lines += "   traccia:" + run.trace + "\n";
	return lines;
}

} // namespace

std::string PowertrainAudit() {
	const DatabasePtr db = AllodolaSimDatabase::Load();
	DatabaseManager::EnsureLoaded();
	std::string text;
	for (const ReferenceBuild& row : PowertrainConfigs)
		for (const float work : {0, 1}) {
			try {
				// The rider is put on this object, so it must be declared first and outlive both
				// the bench and the road lines. A new one for each pass keeps the ported run apart
				// from the boxed one.
				const TempObject object(Line("Audit_{}", row.cylinder));
				AllodolaRoadController& rider = TempRoadAllodolaParts(object, db, row, work);
				text += Line("== {}{} ({0.0} cc)\n", row.label, work > 0 ? " — cilindro lavorato" : " — di scatola",
							 rider.build->displacement);
				text += BenchLines(*db, rider);
				text += RoadLines(rider, RideStraight(rider, *db));
			} catch (const std::exception& e) {
				text += Line("== {}: non eseguibile: {}\n", row.label, e.what());
			}
		}
	return text;
}

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
