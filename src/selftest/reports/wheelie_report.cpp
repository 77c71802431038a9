/*
 * Tries to lift the front wheel with engines near 50, 130 and 200 cc, in several gears and riding
 * styles, and reports how far each attempt gets. Every attempt has its own temporary rider, which
 * is first set rolling in gear, then held at full throttle for some seconds, and finally judged
 * from the recorded maxima. Balance and bench figures are printed with the attempts to help
 * explain them. How far cylinders are ported is a shared setting, held by a guard while one block
 * of attempts runs.
 */
#include "selftest/line.h"
#include "selftest/runs/road_rig.h"
#include "selftest/selftest.h"
#include "simulation/engine/engine_curve.h"

/// Which engine lifts the front wheel in which gear, and how far.
namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

namespace {

// Step of the simulation in seconds; the step counts below are built on it, so 480 steps are 4 s.
constexpr float Dt = 1 / 120.0f;

struct Attempt {
	int gear = 1;
	bool clutchUp = false;  // kicked at the start
	float pull = 0;         // 0..1, the rider leans back
	float grade = 0;        // rad
	bool brakeAt35 = false; // held with the rear brake from 35° on
};

/// What a try showed.
struct Lifted {
	float startKmh = 0, ratio = 0;
	float angleDeg = 0, slip = 0, accelMs2 = 0;
	float powerCv = 0, powerRpm = 0;
	float brakedDeg = 0; // under braking, at the end
	// Once braked is set it stays set for the rest of the attempt.
	bool braked = false, flipped = false;
};

/// Rolling in that gear, with the engine at 55 % of its red line.
void RollIn(AllodolaRoadController& rider, const Attempt& attempt, Lifted& lifted) {
	rider.orders.clutchMode = ClutchMode::Manual;
	rider.ResetAt(0);
	rider.ApplyRiderInput(Dt, 0, true);
	// Goes up one gear at a time with the throttle shut and the clutch pulled, giving each shift
	// 40 steps, a third of a second, to finish.
	for (int i = 0; i < attempt.gear; ++i) {
		rider.RequestShift(+1);
		RideSteps(40, rider, Dt, 0, true);
	}
	VehicleDynamicsController& d = *rider.dyn;
	lifted.ratio = rider.OverallRatio(attempt.gear);
	d.gradeRad = attempt.grade;
	// Set by hand after the shifts, since the wheel speed depends on the gear reached. With a red
	// line of 9000 and a ratio of 15 the engine turns at 4950 rpm and the wheels at 330. Engine,
	// wheels and road speed are set to agree, so the attempt starts without slip.
	d.omegaW = d.omegaF = 0.55f * rider.build->redlineRpm / RpmPerRad / std::max(lifted.ratio, 0.1f);
	d.omegaE = lifted.ratio * d.omegaW;
	d.speedMs = d.omegaW * rider.build->vehicle->wheelRadiusM;
	lifted.startKmh = d.SpeedKmh();
}

void Try(AllodolaRoadController& rider, const Attempt& attempt, Lifted& lifted) {
	constexpr int RunSteps = 480, KickSteps = 96; // 4 s, and 0.8 s with the clutch pulled
	VehicleDynamicsController& d = *rider.dyn;
	const bool scientific = dynamic_cast<ScientificWheelieDynamics*>(d.wheelie.get());
	// A kicked attempt lasts 96 steps longer, so that both kinds get the same 4 s after the clutch
	// is released.
	const int pulled = attempt.clutchUp ? KickSteps : 0;
	for (int step = 0; step < RunSteps + pulled; ++step) {
		rider.ApplyRiderInput(Dt, 1, step < pulled);
		// Lean, slope and brake are written after the rider's input and before the step, so that
		// the step works with these values.
		d.input.pull = attempt.pull;
		d.gradeRad = attempt.grade;
		// Latches: the brake stays on after the angle falls below 35° again, and brakedDeg then
		// follows the angle down to the end.
		lifted.braked |= scientific && attempt.brakeAt35 && d.wheelie->ThetaDeg() > 35;
		d.input.brakeRear = lifted.braked;
		rider.Step(Dt);

		lifted.angleDeg = std::max(lifted.angleDeg, d.wheelie->ThetaDeg());
		lifted.slip = std::max(lifted.slip, d.slipRear);
		lifted.accelMs2 = std::max(lifted.accelMs2, d.axMs2);
		if (d.powerCv > lifted.powerCv) {
			lifted.powerCv = d.powerCv;
			lifted.powerRpm = d.rpm;
		}
		lifted.flipped = d.wheelie->crashed;
		// Leaves at once, so that what happens after the flip does not enter the figures.
		if (lifted.flipped) return;
		if (lifted.braked) lifted.brakedDeg = d.wheelie->ThetaDeg();
	}
}

std::string Verdict(const AllodolaRoadController& rider, const Attempt& attempt, const Lifted& l) {
	// Less than half a degree counts as staying on the ground.
	std::string text = l.angleDeg < 0.5f ? "a terra" : Line("alza {0}°{}", l.angleDeg, l.flipped ? " RIBALTA" : "");
	// A slip of 0.3 is shown as 30 %; up to a quarter it goes unmentioned.
	if (l.slip > 0.25f) text += Line(" (pattina {}%)", Engine::RoundToInt(100 * l.slip));
	if (attempt.brakeAt35) text += l.braked ? Line(" -> col freno torna a {0}°", l.brakedDeg) : " (mai oltre 35°)";
	const VehicleDynamicsController& d = *rider.dyn;
	if (dynamic_cast<ScientificWheelieDynamics*>(d.wheelie.get()))
		text += Line(" [{0} km/h, acc. max {0.0}, {0.0} CV a {0} giri, rapporto {0.0}, fine a {0} km/h, temp {0}°C]",
					 l.startKmh, l.accelMs2, l.powerCv, l.powerRpm, l.ratio, d.SpeedKmh(), d.thermo->engineTempC);
	return text;
}

std::string WheelieRun(const DatabasePtr& db, const ElaborationLevel& lv, const Attempt& attempt) {
	try {
		const TempObject object("TempWheelie");
		AllodolaRoadController& rider = TempRoadAllodola(object, db, lv);
		Lifted lifted;
		RollIn(rider, attempt, lifted);
		Try(rider, attempt, lifted);
		return Verdict(rider, attempt, lifted);
	} catch (const std::exception& e) {
		// A failed attempt fills its own place in the table and the others still run.
		return Line("non eseguibile: {}", e.what());
	}
}

// What is on the road

std::string Balance(const DatabasePtr& db, const ElaborationLevel& lv) {
	const TempObject object("TempW0");
	const AllodolaRoadController& rider = TempRoadAllodola(object, db, lv);
	const auto* w = dynamic_cast<ScientificWheelieDynamics*>(rider.dyn->wheelie.get());
	// Only the scientific model knows these figures; with another one the line is left out.
	if (!w) return "";
	const Vec3 balance = w->BalanceRangeDeg();
	return Line("   dati: massa {0} kg, b {0} mm, h {0} mm, R {0} mm, mu {0.00}", w->mass, w->a * 1000, w->h * 1000,
				w->wheelR * 1000, rider.build->vehicle->tractionMu) +
		   Line(" · equilibrio: busto indietro {0}°, fermo {0}°, avanti {0}° · stacco in piano oltre {0.0} m/s²\n",
				balance.x, balance.y, balance.z, w->LiftoffAccel());
}

std::string Engine(const DatabasePtr& db, const ElaborationLevel& lv) {
	try {
		const TempObject object("TempW1");
		// The build belongs to the rider on this object, so the object has to stay alive as long
		// as b is used.
		const EngineBuild& b = *TempRoadAllodola(object, db, lv).build;
		float peakCv = 0, peakRpm = 0;
		for (float rpm = b.idleRpm; rpm <= b.redlineRpm; rpm += 50)
			if (const float cv = DynoMathSolver::PowerCV(b, rpm); cv > peakCv) {
				peakCv = cv;
				peakRpm = rpm;
			}
		const float afr = b.Afr(), advance = b.Advance(peakRpm), best = b.MbtAdvance(peakRpm);
		return Line("   motore al banco ({}): picco {0.0} CV a {0} giri (nominale {0.0}",
					TestWork > 0 ? "cilindro lavorato" : "di scatola", peakCv, peakRpm, b.nominalCV) +
			   Line(
				   ", fattore statico {0.000} = squish {0.000} x scarico {0.000} x carburatore {0.000} x usura {0.000}",
				   b.staticFactor, b.squishFactor, b.exhaustMatch, b.carbFlow, b.wearFactor) +
			   Line("; miscela {0.000} (AFR {0.0}), anticipo {0.000} ({0.0} su MBT {0.0})",
					DynoMathSolver::MixtureFactor(afr), afr, DynoMathSolver::IgnitionFactor(advance, best), advance,
					best) +
			   Line(", picco curva {0}, fuorigiri {0})\n", b.peakRpm, b.redlineRpm);
	} catch (const std::exception& e) {
		return Line("   motore al banco: {}\n", e.what());
	}
}

/// Everything that is tried with one level.
std::string Block(const DatabasePtr& db, const ElaborationLevel& lv) {
	// The angle of a 10 % slope, the arctangent of 0.1.
	constexpr float TenPercent = 0.09966865f; // rad
	const auto run = [&](const Attempt& attempt) { return WheelieRun(db, lv, attempt); };
	std::string text = Balance(db, lv);
	text += Line("== {} ({0.0} cc, {0.0}-{0.0} CV)\n", lv.Label(), lv.displacementCc, lv.cvMin, lv.cvMax);
	text += Engine(db, lv);
	for (int gear : {1, 2, 3})
		text += Line("   {}ª  puro gas: {}  |  colpo di frizione: {}  |  frizione + busto indietro: {}\n", gear,
					 run({.gear = gear}), run({.gear = gear, .clutchUp = true}),
					 run({.gear = gear, .clutchUp = true, .pull = 1}));
	return text + Line("   1ª  colpo di frizione in salita 10%: {}  |  con freno posteriore oltre 35°: {}\n",
					   run({.clutchUp = true, .grade = TenPercent}),
					   run({.clutchUp = true, .pull = 1, .brakeAt35 = true}));
}

LevelPtr Nearest(const AllodolaSimDatabase& db, float displacementCc) {
	const auto off = [&](const LevelPtr& level) { return std::abs(level->displacementCc - displacementCc); };
	// Of two levels equally far away the first in the list wins. With 125 and 136 cc on offer, 130
	// picks 125, which is 5 away and not 6.
	const auto found = std::ranges::min_element(db.levels, {}, off);
	return found == db.levels.end() ? nullptr : *found;
}

/// Sets how far cylinders are ported, for as long as it lives.
struct PortedTo {
	explicit PortedTo(float work) { TestWork = work; }
	// Goes back to zero and not to an earlier value, so these guards must not be nested.
	~PortedTo() { TestWork = 0; }
};

} // namespace

std::string WheelieReport() {
	const DatabasePtr db = AllodolaSimDatabase::Load();
	std::string text;
	for (const float displacementCc : {50, 130, 200}) {
		const LevelPtr level = Nearest(*db, displacementCc);
		if (!level) continue;
		for (const float work : {0, 1}) {
			// Small engines are tried only as boxed, so 50 cc gives one block, 130 and 200 cc two
			// each.
			if (work > 0 && displacementCc <= 100) continue;
			// Must be alive during Block, because the riders are built and the porting is named in
			// there.
			const PortedTo ported(work);
			text += Block(db, *level);
		}
	}
	return text;
}

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
