/*
 * Works out one full-throttle operating point from a configuration and a speed. EvaluateWot sets
 * up a Cylinder with the figures that follow from these two alone, then passes one EngineState
 * down either the carburettor path or the injected path. On the injected path the order counts:
 * breathing sets air flow, manifold state and boost, Inject turns the air into a mixture, Ignite
 * needs mixture and boost for spark and knock, and IndicatedPressure draws on all of them.
 * Friction and pumping come off last, and torque and power follow from what is left.
 */
#include "simulation/engine/car_engine_physics.h"

#include <limits>
#include <numbers>

namespace Torvella {

namespace {

constexpr double Pi = std::numbers::pi;
constexpr double AirGasConstant = 287.05;  // J/(kg K)
constexpr double StoichiometricAfr = 14.7; // kg of air that burn one kg of fuel
constexpr double FuelHeatJPerKg = 43.4e6;  // lower heating value
constexpr double FuelDensityKgM3 = 740;
constexpr double PaPerAtm = 101325, PaPerBar = 100000;
// The count is fixed, with no early exit. Each round moves the flow half of the way to its new
// value, so if that value held still, thirty rounds would shrink the first error to about a
// billionth.
constexpr int TurboIterations = 30; // until air flow and boost agree
constexpr double KnockRetardStepDeg = 0.5;

double Square(double v) { return v * v; }
double Clamp01(double v) { return std::clamp(v, 0.0, 1.0); }

/// What both kinds of engine start from.
struct Cylinder {
	// A reference, so a Cylinder must not outlive the configuration that it was made from.
	const EngineConfig& c;
	double rpm;
	double displacement;    // m³
	// At 6000 rpm the crank turns 100 times a second, which makes 50 cycles where a cycle takes
	// two revolutions.
	double cyclesPerSecond; // in which the engine fills once
	double ambientDensity;  // kg/m³
	double filling;         // volumetric efficiency without pipe and boost

	// This runs before EvaluateWot has checked speed and displacement, so nothing here divides by
	// them. IndicatedPressure does, and has to wait for that check.
	Cylinder(const EngineConfig& config, double atRpm)
		: c(config), rpm(atRpm), displacement(config.engine.DisplacementM3()),
		  cyclesPerSecond(atRpm / 60 / config.engine.RevsPerCycle()),
		  ambientDensity(config.ambientPressurePa / (AirGasConstant * config.ambientTempK)),
		  filling(EnginePhysics::BaseVolumetric(config.engine, atRpm)) {}

	/// Mean pressure that the burnt air gives, Pa.
	double IndicatedPressure(double airKgS, const EngineState& s) const {
		// Air per cycle over the stoichiometric ratio is the fuel that this air can burn; its
		// heat, cut by the efficiencies and spread over the displacement, is a pressure, since
		// J/m³ equals Pa. 0.5 g of air burns 0.034 g of fuel and frees about 1476 J. Lambda,
		// advance and MBT must already be in the state.
		return (airKgS / cyclesPerSecond / StoichiometricAfr) * EnginePhysics::MixtureFactor(1 / s.lambda) *
			   FuelHeatJPerKg * EnginePhysics::OttoEfficiency(c.engine.compressionRatio) * c.engine.combustionQuality *
			   EnginePhysics::SparkFactor(s.advanceDeg, s.mbtDeg) / displacement;
	}
};

/// A two-stroke with carburettor: the tuned pipe draws, the carburettor's throat limits.
void RunCarburetted(const Cylinder& cylinder, const TwoStrokeSpec& spec, EngineState& s) {
	const EngineConfig& c = cylinder.c;
	const double swept = cylinder.cyclesPerSecond * cylinder.displacement * cylinder.ambientDensity; // kg/s
	// 1 at the tuned speed, and down to 0.37 one pipe width above or below it.
	const double resonance = std::exp(-Square((s.rpm - spec.pipeTunedRpm) / spec.pipeWidthRpm));
	const double pumped = swept * cylinder.filling * (1 + spec.pipeGain * resonance);
	// Dividing by 2000 turns a diameter in mm into a radius in m: 20 mm gives 0.01 m. The root is
	// the mass flow per area that the greatest depression can draw through the throat.
	const double throat = spec.carbDischargeCoeff * Pi * Square(spec.carbVenturiMm / 2000) *
						  std::sqrt(2 * cylinder.ambientDensity * spec.carbMaxDepressionPa);

	// Where both flows are equal, the exponent 6 gives 0.89 of either, so the throat is felt a
	// little before it fully limits.
	s.airFlowKgS = Phys::SoftMin(pumped, throat, 6);
	// Only the trapped share counts as filling. The air flow itself keeps the whole amount,
	// because the carburettor adds fuel to all of it, including what is lost through the exhaust.
	s.volumetricEff = s.airFlowKgS / swept * spec.trappingEfficiency;
	s.manifoldPressurePa = c.ambientPressurePa;
	s.manifoldTempK = c.ambientTempK;
	s.afr = c.carbAfr;
	s.lambda = s.afr / StoichiometricAfr;
	// Both fuel figures are the same here, so this path leaves fuelLimited false.
	s.fuelFlowKgS = s.fuelAvailableKgS = s.airFlowKgS / s.afr;
	s.mbtDeg = EnginePhysics::MbtAdvance(c.engine, s.rpm, 0);
	s.advanceDeg = s.mbtDeg + c.ecu.advanceOffsetDeg;
	constexpr double CrankcaseHeatK = 60; // that the charge takes up below the piston
	// The crankcase heat enters the knock figure alone; manifoldTempK stays at ambient. Knock is
	// reported but takes no spark back on this path.
	s.knockIndex = EnginePhysics::KnockIndex(c.engine, c.ambientPressurePa, c.ambientTempK + CrankcaseHeatK, s.rpm,
											 s.advanceDeg, s.mbtDeg, s.lambda);
	s.imepPa = cylinder.IndicatedPressure(s.airFlowKgS * spec.trappingEfficiency, s);
}

/// Air of an engine that breathes by itself.
void BreatheFreely(const Cylinder& cylinder, EngineState& s) {
	const EngineConfig& c = cylinder.c;
	const double swept = cylinder.cyclesPerSecond * cylinder.displacement * cylinder.filling; // m³/s
	// The filter's loss depends on the flow and the flow on the loss. One pass settles it: a first
	// flow at ambient density gives the loss, and the lowered pressure gives the final flow. Twice
	// the reference flow costs four times the reference drop.
	const double firstFlow = swept * cylinder.ambientDensity;
	s.manifoldPressurePa =
		c.ambientPressurePa - c.breathing.filterDropKPaAtRef * 1000 * Square(firstFlow / c.breathing.refFlowKgS);
	s.manifoldTempK = c.ambientTempK;
	s.airFlowKgS = swept * s.manifoldPressurePa / (AirGasConstant * c.ambientTempK);
	s.exhaustPressurePa = c.ambientPressurePa + c.breathing.exhaustBackpressureKPaAtRef * 1000 *
													Square(s.airFlowKgS / c.breathing.refFlowKgS);
	s.volumetricEff = cylinder.filling;
}

/// Air of a turbocharged engine: the exhaust that drives the turbine depends on the air that it delivers, so the flow
/// is approached step by step.
void BreatheBoosted(const Cylinder& cylinder, const TurboSpec& turbo, EngineState& s) {
	const EngineConfig& c = cylinder.c;
	const ForcedInductionSpec& forced = c.forced;
	const double ambientPa = c.ambientPressurePa, ambientK = c.ambientTempK;
	const double swept = cylinder.cyclesPerSecond * cylinder.displacement; // m³/s
	// The second turbine joins all at once at its engage speed. From there each one sees half of
	// the exhaust and the compressors' flow limit doubles.
	const double turbines = forced.sequentialTwin && s.rpm >= forced.secondaryEngageRpm ? 2 : 1;

	double flow = swept * cylinder.filling * cylinder.ambientDensity;
	for (int i = 0; i < TurboIterations; ++i) {
		// One twelfth is added to the air for the fuel, as the real fuel flow is not known until
		// Inject has run.
		const double exhaust = flow * (1 + 1 / 12.0) / turbines; // kg/s through each
		// 0 up to the spool start and 1 from full spool on. The curve below is flat at both ends,
		// so boost sets in without a kink: half spool with a largest ratio of 2.2 allows 1.6.
		const double spool =
			Clamp01((exhaust - turbo.spoolStartExhKgS) / (turbo.spoolFullExhKgS - turbo.spoolStartExhKgS));
		const double filteredPa =
			ambientPa - c.breathing.filterDropKPaAtRef * 1000 * Square(flow / c.breathing.refFlowKgS);
		const double coolerDropPa = forced.intercoolerDropKPaAtRef * 1000 * Square(flow / forced.intercoolerRefFlowKgS);

		// What the turbine can do, and no more than the target asks.
		const double able = 1 + (turbo.maxPressureRatio - 1) * spool * spool * (3 - 2 * spool);
		// The compressor also has to make up what filter and intercooler take, so that the
		// manifold itself ends at ambient plus the target.
		const double asked = (ambientPa + c.ecu.boostTargetBar * PaPerBar + coolerDropPa) / filteredPa;
		// At least 1, so that a turbine that hardly turns does not throttle the engine.
		const double ratio = std::max(1.0, std::min(able, asked));

		const double offPeak = (flow / (turbines * turbo.compressorMaxFlowKgS) - turbo.compressorPeakFlowFrac) / 0.45;
		s.compressorEff = turbo.compressorPeakEff * (1 - 0.5 * offPeak * offPeak);
		// Spelled out because std::clamp is undefined when its lower bound exceeds the upper one.
		// Here a peak efficiency below 0.5 simply yields 0.5.
		if (s.compressorEff < 0.5)
			s.compressorEff = 0.5;
		else if (s.compressorEff > turbo.compressorPeakEff)
			s.compressorEff = turbo.compressorPeakEff;

		s.manifoldPressurePa = filteredPa * ratio - coolerDropPa;
		const double turbineRatio =
			1 + (turbo.turbineBackpressureRatio - 1) * Square(exhaust / turbo.turbineRefFlowKgS);
		s.exhaustPressurePa = turbineRatio * (s.manifoldPressurePa + c.breathing.exhaustBackpressureKPaAtRef * 1000 *
																		 Square(flow / c.breathing.refFlowKgS));
		// Exhaust pressure above manifold pressure keeps burnt gas in the cylinder. At 1.5 times
		// the manifold pressure the filling drops to 0.94 of its value.
		const double residualGas =
			std::clamp(1 - 0.12 * std::max(0.0, s.exhaustPressurePa / s.manifoldPressurePa - 1), 0.7, 1.0);

		// Ideal compression heat, raised by the compressor's losses. A ratio of 2 from 293 K at an
		// efficiency of 0.7 gives about 385 K; an intercooler with an effectiveness of 0.7 brings
		// that back to about 320 K.
		const double compressedK = ambientK * (1 + (std::pow(ratio, (1.4 - 1) / 1.4) - 1) / s.compressorEff);
		s.manifoldTempK = compressedK - forced.intercoolerEffectiveness * (compressedK - ambientK);

		s.volumetricEff = cylinder.filling * residualGas;
		const double drawn = swept * s.volumetricEff * s.manifoldPressurePa / (AirGasConstant * s.manifoldTempK);
		const double most = turbines * turbo.compressorMaxFlowKgS;
		s.compressorChoked = drawn > most;
		// Averaging with the last flow damps the loop, in which more air makes more exhaust and so
		// more boost.
		flow = (flow + std::min(drawn, most)) / 2;
		// A choked compressor cannot hold the pressure worked out above. The formula for the drawn
		// air is solved backwards for the pressure that the limited flow can keep up.
		if (s.compressorChoked)
			s.manifoldPressurePa = AirGasConstant * s.manifoldTempK * flow / (swept * s.volumetricEff);
	}
	s.airFlowKgS = flow;
	// Slightly negative before the turbine spools, since filter and intercooler still take their
	// share. Users of the boost cut it off at 0 where that matters.
	s.boostBar = (s.manifoldPressurePa - ambientPa) / PaPerBar;
}

/// Fuel for the air that came in, as far as injectors and pump deliver it.
void Inject(const EngineConfig& c, EngineState& s) {
	const double wanted = s.airFlowKgS / c.ecu.afrTargetWot;
	// Without a fuel system in the configuration this huge value stays and means no limit; the
	// duty then stays 0.
	s.fuelAvailableKgS = std::numeric_limits<double>::max();
	if (c.fuel && c.fuel->injectors >= 1) {
		const FuelSystemSpec& fuel = *c.fuel;
		// With a fixed regulator the boost pushes back against the injector: 3 bar of base
		// pressure at 1 bar of boost leaves 2 bar, and 0.82 of the rated flow.
		const double pressureBar = fuel.basePressureBar - (fuel.risingRateRegulator ? 0 : std::max(0.0, s.boostBar));
		// From cm³ a minute to kg/s: 440 at 3 bar is 0.0054 kg/s. The floor of 0.1 bar keeps the
		// root real and the duty's divisor above zero.
		const double injectorKgS =
			fuel.injectorCcMinAt3Bar * std::sqrt(std::max(0.1, pressureBar) / 3) / 60 * 1e-6 * FuelDensityKgM3;
		const double pumpKgS = fuel.pumpLitersPerHour / 3600 / 1000 * FuelDensityKgM3;
		s.fuelAvailableKgS = std::min(fuel.maxDuty * injectorKgS * fuel.injectors, pumpKgS);
		s.injectorDuty = std::min(wanted, s.fuelAvailableKgS) / (injectorKgS * fuel.injectors);
	}
	s.fuelFlowKgS = std::min(wanted, s.fuelAvailableKgS);
	s.fuelLimited = wanted > s.fuelAvailableKgS;
	s.afr = s.airFlowKgS / std::max(1e-9, s.fuelFlowKgS);
	s.lambda = s.afr / StoichiometricAfr;
}

/// Spark at best torque plus the map's offset, taken back while it knocks.
void Ignite(const EngineConfig& c, EngineState& s) {
	s.mbtDeg = EnginePhysics::MbtAdvance(c.engine, s.rpm, s.boostBar);
	// Sets retard, advance and knock index together, so that the state agrees with itself at
	// whichever step the loop below stops.
	const auto sparkWith = [&](double retard) {
		s.knockRetardDeg = retard;
		s.advanceDeg = s.mbtDeg + c.ecu.advanceOffsetDeg - retard;
		s.knockIndex = EnginePhysics::KnockIndex(c.engine, s.manifoldPressurePa, s.manifoldTempK, s.rpm, s.advanceDeg,
												 s.mbtDeg, s.lambda);
	};
	sparkWith(0);
	// A limit of 8 degrees allows at most sixteen steps. If the limit comes first, the index stays
	// above the target. An index that is not a number ends the loop too, as it compares false.
	while (c.ecu.knockControl && s.knockIndex > c.ecu.knockTarget && s.knockRetardDeg < c.ecu.maxKnockRetardDeg)
		sparkWith(s.knockRetardDeg + KnockRetardStepDeg);
}

void RunInjected(const Cylinder& cylinder, EngineState& s) {
	const EngineConfig& c = cylinder.c;
	if (EnginePhysics::HasTurbo(c.forced))
		BreatheBoosted(cylinder, *c.forced.turbo, s);
	else
		BreatheFreely(cylinder, s);
	// Negative when the manifold stands above the exhaust; the pumping then adds to the brake
	// pressure.
	s.pmepPa = s.exhaustPressurePa - s.manifoldPressurePa;
	Inject(c, s);
	Ignite(c, s);
	s.imepPa = cylinder.IndicatedPressure(s.airFlowKgS, s);
	s.boostCut = c.ecu.boostCutBar > 0 && s.boostBar > c.ecu.boostCutBar;
}

} // namespace

EngineState EnginePhysics::EvaluateWot(const EngineConfig& c, double rpm) {
	EngineState s;
	s.rpm = rpm;
	const Cylinder cylinder(c, rpm);
	// Written as a negation so that NaN is caught as well. The returned state holds nothing but
	// the speed.
	if (!(cylinder.displacement > 0 && rpm > 0)) return s;

	const bool carburetted = c.engine.cycle == Cycle::TwoStroke && c.twoStroke && c.twoStroke->carbVenturiMm > 0;
	if (carburetted)
		RunCarburetted(cylinder, *c.twoStroke, s);
	else
		RunInjected(cylinder, s);

	s.fmepPa = Fmep(c.engine, rpm);
	s.bmepPa = s.imepPa - s.fmepPa - s.pmepPa;
	// The cut takes away the drive but keeps the drag, so a negative pressure passes unchanged.
	if (s.boostCut || rpm > c.engine.redlineRpm) s.bmepPa = std::min(s.bmepPa, 0.0);
	// Work per cycle over the angle of a cycle: 2 litres at 1 MPa and two revolutions per cycle
	// give 159 Nm.
	s.torqueNm = cylinder.displacement * s.bmepPa / (2 * Pi * c.engine.RevsPerCycle());
	s.powerW = Phys::RpmToRad(rpm) * s.torqueNm;
	return s;
}

double EnginePhysics::BaseVolumetric(const EngineSpec& e, double rpm) {
	// Two half bells that meet at the peak without a step, as both are 1 there. One width away, a
	// floor of 0.6 and a peak of 0.95 give 0.73.
	const double width = rpm < e.vePeakRpm ? e.veWidthLow : e.veWidthHigh;
	return e.veFloor + (e.vePeak - e.veFloor) * std::exp(-Square((rpm - e.vePeakRpm) / width));
}

double EnginePhysics::MbtAdvance(const EngineSpec& e, double rpm, double boostBar) {
	const double revs = Clamp01(rpm / std::max(1000.0, e.redlineRpm));
	// The root lets the advance climb early: a quarter of the red line already brings half of the
	// span between the low and the high value.
	return e.mbtAdvanceLowDeg + std::sqrt(revs) * (e.mbtAdvanceHighDeg - e.mbtAdvanceLowDeg) -
		   e.mbtRetardPerBarDeg * std::max(0.0, boostBar);
}

// A lean mixture loses power in step with its fuel, and a little more below 0.8. A rich one gains
// up to 1.0225 at 1.15, then falls to the floor of 0.5.
double EnginePhysics::MixtureFactor(double phi) {
	if (phi <= 1) return std::max(0.0, phi - 0.08 * std::max(0.0, 0.8 - phi));
	const double rich = phi - 1;
	return std::max(0.5, 1 + 0.3 * rich - rich * rich);
}

double EnginePhysics::SparkFactor(double advance, double mbt) {
	return std::max(0.6, 1 - 0.0005 * Square(advance - mbt));
}

double EnginePhysics::OttoEfficiency(double cr) { return 1 - std::pow(cr, 1 - 1.3); }

double EnginePhysics::Fmep(const EngineSpec& e, double rpm) {
	const double krpm = rpm / 1000;
	// The coefficients are in kPa, for a speed in thousands of revs; the factor 1000 makes it Pa.
	return e.frictionScale * 1000 * (e.fmepA + e.fmepB * krpm + e.fmepC * krpm * krpm);
}

double EnginePhysics::KnockIndex(const EngineSpec& e, double pManPa, double tManK, double rpm, double advance,
								 double mbt, double lambda) {
	// Ignition delay of the compressed charge after Douaud and Eyzat, ms.
	const double compressedAtm =
		std::pow(e.compressionRatio, 1.3) * pManPa / PaPerAtm * (1 + 0.025 * (advance - mbt + 10));
	// The exponent 0.3 belongs to the 1.3 used for the pressure. A lean mixture counts as hotter,
	// a rich one not as cooler.
	const double compressedK = std::pow(e.compressionRatio, 0.3) * tManK * (lambda > 1 ? 1 + 0.25 * (lambda - 1) : 1);
	const double delayMs =
		17.68 * std::pow(e.fuelOctaneRon / 100, 3.402) * std::pow(compressedAtm, -1.7) * std::exp(3800 / compressedK);

	constexpr double BurnDeg = 50; // of the crank, in which the end gas can go off
	// The crank turns 6 degrees a second for each rpm, so 50 degrees last 1.39 ms at 6000 rpm.
	// Slow running thus gives the charge more time to knock.
	const double burnMs = 1000 * BurnDeg / (6 * std::max(rpm, 500.0));
	return 2.7 * burnMs / delayMs;
}

bool EnginePhysics::HasTurbo(const ForcedInductionSpec& fi) {
	// The flow limit must be above zero because BreatheBoosted divides by it; its caller relies on
	// this test before it dereferences the turbo.
	return fi.turbo && !fi.turbo->id.empty() && fi.turbo->compressorMaxFlowKgS > 0;
}

double Phys::RpmToRad(double rpm) { return 2 * Pi * rpm / 60; }

double Phys::SoftMin(double a, double b, double n) {
	// The negative powers below need positive flows, so zero or less falls back to the plain
	// minimum.
	if (a <= 0 || b <= 0) return std::min(a, b);
	return std::pow(std::pow(a, -n) + std::pow(b, -n), -1 / n);
}

} // namespace Torvella
