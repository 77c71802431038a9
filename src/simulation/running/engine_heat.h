#pragma once

#include "simulation/engine/engine_build.h"

namespace Torvella {

enum class TempBand { Cold, Optimal, Hot, Critical };
enum class AfrBand { Rich, Optimal, Lean, DangerousLean };

/// What happened in one step.
struct EngineEvent {
	bool popBang = false, detonation = false, fouling = false, failure = false;
	EngineFailure failureType = EngineFailure::None;
	std::string_view message; // Italian; empty = none
};

/// Engine temperature, wear and breakage while a vehicle runs. Damage grows while something is overloaded, and heals
/// slowly; at 1 the part breaks, and the career's vehicle keeps the failure with its cause. From then on only heat and
/// wear go on.
/// On the road `EngineDiagnosticsAndFailureSystem` runs beside it and decides the engine's power; this one decides over
/// clutch, gears and con rod. Either can seize the engine.
class ThermodynamicsAndFailures {
public:
	explicit ThermodynamicsAndFailures(BuildPtr build);

	// Each step, in this order.
	void StepThermal(float dt, float powerCv, float airspeedMs, float afr);
	EngineEvent Step(float dt, float rpm, float throttle, float afr, float advanceDeg, float torqueNm,
					 float clutchSlipPowerW, bool shiftShock, float shockTorqueNm);
	void ApplyWear(float dt, float load01, float rpm);

	float RuntimePowerFactor() const; // 0..1: cold, hot, fouled or damaged engines lose power
	TempBand Band() const;
	static AfrBand ClassifyAfr(float afr);
	// Limits of the bands by the kind of cooling, °C.
	float OptLow() const;
	float OptHigh() const;
	float CritTemp() const;

	static constexpr float ClutchHeatBufferJ = 20000; // beyond it the clutch burns

	BuildPtr build;
	float ambientC = 22, engineTempC = 22;
	float seizureDamage = 0, detonationDamage = 0, foulingLevel = 0, conRodDamage = 0, clutchDamage = 0,
		  crossShaftDamage = 0, gearboxDamage = 0; // 0..1
	float clutchHeatJ = 0;
	EngineFailure failure = EngineFailure::None;

private:
	void Seizure(float dt, float throttle, float startC);
	void Clutch(float dt);
	void Gears(float dt, float shockTorqueNm);
	void Fail(EngineFailure type, std::string_view message, EngineEvent& event);
	std::string Cause(EngineFailure type) const;
	std::string SeizureCause() const;

	float prevThrottle = 0, noPopTimer = 0;
	// Of the last step, for the failure's cause.
	float lastAirspeedMs = 0, lastRpm = 0, lastAfr = 0, lastAdvance = 0, lastTorque = 0, lastSlipW = 0;
	bool lastShift = false;
};

} // namespace Torvella
