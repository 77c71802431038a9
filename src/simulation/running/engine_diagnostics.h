#pragma once

#include <bitset>

#include "data/career/workshop_state.h"
#include "engine/core/random.h"
#include "simulation/running/cylinder_head.h"
#include "simulation/running/fault_descriptions.h"

namespace Torvella {

/// The running engine at the last step, for gauges, sound and smoke.
struct LiveEngineState {
	float rpm = 0, throttle = 0; // throttle 0..1
	float powerCv = 0, torqueNm = 0;
	float chtC = 0;           // °C at the cylinder head
	float afr = 0;            // air-fuel ratio with all leaks
	float advanceDeg = 0;     // ignition, with a sheared key
	float compressionBar = 0; // NaN = unknown
	float bmepBar = 0;
	float clutchSlipPct = 0, speedMs = 0, gearRatio = 0;
	bool running = false, seized = false;
	bool detonating = false, backfire = false, fourStroking = false; // in this very step
	bool airLeak = false, oilSmoke = false, coldStart = false;
};

/// The health of one engine build, on the bench and on the road: what was mounted wrongly and how the engine is run
/// turn into heat, damage, diagnoses and, in the end, a seizure. Each fault is announced once per instance; seizure,
/// heat, diagnoses and the plug's history outlive it in the career and the workshop state.
/// On the road `ThermodynamicsAndFailures` runs beside it: clutch, gears and con rod wear and break there. Power is
/// decided here alone; either can seize the engine.
class EngineDiagnosticsAndFailureSystem {
public:
	/// Without a `state` the engine counts as well mounted, and nothing is kept. A compression ratio of 1 or less is
	/// unknown.
	EngineDiagnosticsAndFailureSystem(BuildPtr build, StatePtr state, float compressionRatio);

	void StartupChecks(); // reports what shows as soon as the engine starts
	void Step(float dt, float rpm, float throttle, float powerCv, float torqueNm, float speedMs, float clutchSlipPct,
			  float gearRatio);
	/// Announces a fault found by others; null when it was known already and isn't fatal.
	DiagnosisPtr ReportFault(FaultType fault, DiagnosisSeverity severity, bool fatal);
	/// Whether the engine still is as it was when that was reported: mounted or set wrongly, or broken. What has other
	/// causes is never known to be put right.
	bool StillHas(FaultType fault) const;
	/// Into the workshop state's list, dated now, without announcing it.
	void File(const DiagnosisPtr& report);
	void PersistResidual(); // the head's heat, into the workshop state

	float PowerFactor() const;    // 0..1, on the engine's torque
	float ClutchFactor() const;   // on the clutch's capacity
	float CompressionBar() const; // NaN = unknown
	float EffectiveAfr(float baseAfr) const;
	static FaultType HeatCause(float afr); // why an engine that runs on this mixture overheats or seizes
	float EffectiveAdvance(float baseDeg) const;

	// How the engine was put together.
	const AssemblyFaults& F() const;
	bool AirLeak() const;
	bool OilLeak() const;
	bool HeadLeak() const;
	bool FlywheelSlips() const; // as soon as it is revved
	float Oil() const;          // % in the fuel
	/// What will hole the piston, and its cure, in Italian: a setting, or a flywheel that won't stay in its place.
	/// Empty when nothing will.
	std::string WhatHolesThePiston() const;

	SparkPlugReading ReadPlug() const { return FaultDescriptions::ReadPlug(state.get(), *build); }
	static SparkPlugReading ReadPlug(const AllodolaVehicleState* state, const EngineBuild& build) {
		return FaultDescriptions::ReadPlug(state, build);
	}
	static DiagnosisPtr Describe(FaultType fault, const EngineBuild& build) {
		return FaultDescriptions::Describe(fault, build);
	}

	const BuildPtr build;
	const StatePtr state; // may be null
	CylinderHeadThermal thermal;
	float sqMin = 0, sqMax = 0;   // the cylinder's squish window, mm
	float advMin = 0, advMax = 0; // the cylinder's ignition window, degrees
	float compressionRatio = 0;
	float seizureDamage = 0, detonationDamage = 0;                   // 1 = it breaks
	float seegerExposureS = 0, keyShearExposureS = 0, slipTimer = 0; // s
	bool seized = false, pistonHoled = false, keySheared = false;
	LiveEngineState live;
	Event<const DiagnosisPtr&> OnReport;

private:
	struct Moment;
	void UpdateHead(const Moment& now);
	void WearWrongAssembly(const Moment& now);
	void Overheat(const Moment& now);
	void StarveOfOil(const Moment& now);
	void Detonate(const Moment& now);
	void CheckTuning(const Moment& now);
	void ShearKey(const Moment& now);
	void Backfire(const Moment& now);
	void SlipClutch(const Moment& now);
	void ExposePlug(const Moment& now);
	DiagnosisPtr Report(FaultType fault, DiagnosisSeverity severity, bool fatal, float rpm = 0, float chtC = 0,
						float afr = 0);
	void Warn(FaultType fault, DiagnosisSeverity severity, const Moment& now);
	void Seize(FaultType cause, const Moment& now);

	std::bitset<32> reported;   // by fault
	float keyOffsetDeg = 0;     // by which a sheared key has turned the ignition
	float backfireCooldown = 0; // s
	float prevThrottle = 0;
	Engine::Random rng{7};
};

} // namespace Torvella
