/*
 * Simulates how a vehicle's engine heats up, wears and breaks as it runs. StepThermal moves the
 * engine temperature and notes the air speed, Step turns that temperature and the step's readings
 * into damage on several counters, and ApplyWear adds lasting wear to the owned parts. A counter
 * that reaches 1 leads to Fail, which stores the failure with a cause worded from the readings
 * Step has just kept. Later calls of Step then return an empty event.
 */
#include "simulation/running/engine_heat.h"

#include "engine/core/format.h"
#include "simulation/units.h"

namespace Torvella {

using Engine::Number;

namespace {

struct Cooling {
	float optLowC, optHighC, critC;
	float timeConstantS;
	float heatC;     // above the air's temperature for each kW, standing
	float halvingMs; // air speed that halves it
	float powerWeight;
};
// clang-format off
constexpr Cooling Air    = {150, 210, 270, 18, 14,   12, 1.25f};
constexpr Cooling Liquid = { 82, 105, 120, 40,  3.2f, 30, 1};
// clang-format on

const Cooling& CoolingOf(const EngineBuild& build) { return build.vehicle->liquidCooled ? Liquid : Air; }

constexpr float DangerousAfr = 14.5f; // an engine under load seizes above it
// Keeps the heat limit above zero for a build without clutch capacity, as Clutch divides by it.
constexpr float LeastClutchNm = 5;
constexpr float ClutchShedsW = 30; // for each Nm of its capacity

/// A part that is overloaded takes damage, one that isn't heals.
float Heal(float damage, float amount) { return std::max(0.0f, damage - amount); }

bool PortsOverworked(const EngineBuild& build) { return build.engineItem && build.engineItem->workFraction > 1; }

} // namespace

ThermodynamicsAndFailures::ThermodynamicsAndFailures(BuildPtr b)
	: build(std::move(b)), failure(build->owned->Failure()) {}

float ThermodynamicsAndFailures::OptLow() const { return CoolingOf(*build).optLowC; }
float ThermodynamicsAndFailures::OptHigh() const { return CoolingOf(*build).optHighC; }
float ThermodynamicsAndFailures::CritTemp() const { return CoolingOf(*build).critC; }

TempBand ThermodynamicsAndFailures::Band() const {
	if (engineTempC < OptLow()) return TempBand::Cold;
	if (engineTempC <= OptHigh()) return TempBand::Optimal;
	return engineTempC < CritTemp() ? TempBand::Hot : TempBand::Critical;
}

AfrBand ThermodynamicsAndFailures::ClassifyAfr(float afr) {
	if (afr < 11.5f) return AfrBand::Rich;
	if (afr <= 13.2f) return AfrBand::Optimal;
	return afr > DangerousAfr ? AfrBand::DangerousLean : AfrBand::Lean;
}

void ThermodynamicsAndFailures::StepThermal(float dt, float powerCv, float airspeedMs, float afr) {
	const Cooling& cooling = CoolingOf(*build);
	lastAirspeedMs = airspeedMs;
	const float heatKw = std::max(powerCv * CvToKw * cooling.powerWeight, 0.3f);
	const float mixture = std::clamp(1 + 0.06f * (afr - 13), 0.85f, 1.25f);
	// With air cooling, AFR 13, air at 22 °C and 10 kW of weighted power, the target is 22 + 140 =
	// 162 °C standing and 22 + 70 = 92 °C at 12 m/s, where the rise is halved.
	const float target = ambientC + cooling.heatC / (1 + airspeedMs / cooling.halvingMs) * mixture * heatKw;
	// Exponential approach, so long steps can't overshoot the target: 18 s bring an air-cooled
	// engine about 63 % of the way.
	engineTempC += (1 - std::exp(-dt / cooling.timeConstantS)) * (target - engineTempC);
}

EngineEvent ThermodynamicsAndFailures::Step(float dt, float rpm, float throttle, float afr, float advanceDeg,
											float torqueNm, float clutchSlipPowerW, bool shiftShock,
											float shockTorqueNm) {
	EngineEvent event;
	if (failure != EngineFailure::None) return event;
	// Stored before the damage is worked out: Seizure, Clutch and Gears read these values, and so
	// does the cause of a failure.
	lastRpm = rpm;
	lastAfr = afr;
	lastAdvance = advanceDeg;
	lastTorque = torqueNm;
	lastSlipW = clutchSlipPowerW;
	lastShift = shiftShock;
	const bool hot = engineTempC > OptHigh();
	const float redline = build->redlineRpm;

	Seizure(dt, throttle, engineTempC);

	const float early = advanceDeg - build->MbtAdvance(rpm) - 4; // degrees
	event.detonation = throttle > 0.6f && early > 0 && (hot || afr > 13.4f);
	detonationDamage =
		event.detonation ? detonationDamage + (0.04f + 0.01f * early) * dt : Heal(detonationDamage, 0.03f * dt);
	// Detonation seizes the engine indirectly. As Seizure heals up to 0.02 a second, detonation
	// damage must pass 1 before this alone lets seizure damage build up; at 3 it gains 0.04 a
	// second net.
	seizureDamage += detonationDamage * 0.02f * dt;

	const bool fouls = afr < 11.5f || (throttle < 0.3f && engineTempC < OptLow());
	// From 0 it passes the 0.8 of the fouling event after about 27 s. A hot engine clears it four
	// times as fast as a cooler one.
	foulingLevel =
		fouls ? std::min(1.0f, foulingLevel + 0.03f * dt) : Heal(foulingLevel, 0.05f * dt * (hot ? 2 : 0.5f));
	event.fouling = foulingLevel > 0.8f;

	// Up to 5 % over the red line a fresh rod lasts 50 s, beyond that 2 s, and the damage doesn't
	// heal.
	if (rpm > redline) conRodDamage += (rpm > 1.05f * redline ? 0.5f : 0.02f) * dt;
	Clutch(dt);
	Gears(dt, shockTorqueNm);

	noPopTimer -= dt;
	if (build->popAndBang && rpm > 0.55f * redline && throttle < 0.15f && prevThrottle > 0.6f && noPopTimer <= 0) {
		event.popBang = true;
		noPopTimer = 0.18f;
	}
	prevThrottle = throttle;

	// clang-format off
	const struct { float damage; EngineFailure type; std::string_view message; } breakages[] = {
		{seizureDamage,    EngineFailure::Seizure,      "Motore grippato"},
		{conRodDamage,     EngineFailure::ConRod,       "Biella spezzata"},
		{clutchDamage,     EngineFailure::ClutchMelt,   "Frizione bruciata"},
		{crossShaftDamage, EngineFailure::CrossShaft,   "Rinvio rotto"},
		{gearboxDamage,    EngineFailure::GearboxStrip, "Cambio spogliato"},
	};
	// clang-format on
	for (const auto& breakage : breakages)
		if (breakage.damage >= 1 && !event.failure) Fail(breakage.type, breakage.message, event);
	// When several parts reach 1 in one step, the first in the list is the failure, since Fail
	// sets event.failure and so bars the others.
	return event;
}

void ThermodynamicsAndFailures::Seizure(float dt, float throttle, float startC) {
	float rate = 0; // a second
	if (lastAfr > DangerousAfr && throttle > 0.5f) rate += 0.05f;
	if (startC > CritTemp()) rate += (startC - CritTemp()) * 0.08f / 20;
	if (build->squishCollision && lastRpm > 3000) rate += 0.1f;
	if (build->workedBonusCV > 0 && PortsOverworked(*build) && startC > OptHigh()) rate += 0.03f;
	// The rates add up, and a single active cause stops the healing: a lean mixture with a squish
	// collision costs 0.15 a second, so about 7 s from no damage.
	seizureDamage = rate > 0 ? seizureDamage + rate * dt : Heal(seizureDamage, 0.02f * dt);
}

void ThermodynamicsAndFailures::Clutch(float dt) {
	// For a 50 Nm clutch the limit is 1500 W. Slipping at 3500 W fills the 20000 J buffer in 10 s,
	// after which an unworn clutch takes about 0.11 damage a second and a fully worn one twice
	// that.
	const float limitW = std::max(build->clutchCapacityNm, LeastClutchNm) * ClutchShedsW;
	const float excessW = lastSlipW - limitW;
	if (excessW > 0) {
		clutchHeatJ = std::max(0.0f, clutchHeatJ + excessW * dt);
		if (clutchHeatJ > ClutchHeatBufferJ)
			clutchDamage += excessW / limitW * 0.08f * (1 + build->owned->clutchWear / 100) * dt;
	} else {
		clutchHeatJ = std::max(0.0f, clutchHeatJ - (1 + std::max(0.0f, lastAirspeedMs) / 15) * limitW * dt);
		clutchDamage = Heal(clutchDamage, 0.01f * dt);
	}
}

void ThermodynamicsAndFailures::Gears(float dt, float shockTorqueNm) {
	const float shaftMax = build->vehicle->crossShaftMaxNm, gearsMax = build->vehicle->gearboxMaxNm;
	// A limit of 0 switches the check off. Damage in this method doesn't heal; 20 % too much
	// torque costs the shaft 0.12 a second.
	if (shaftMax > 0 && lastTorque > shaftMax) crossShaftDamage += (lastTorque - shaftMax) / shaftMax * 0.6f * dt;
	const float load = std::max(lastShift ? shockTorqueNm : 0, lastTorque);
	if (gearsMax > 0 && load > gearsMax) gearboxDamage += (lastShift ? 1.2f : 0.4f) * (load - gearsMax) / gearsMax * dt;
}

void ThermodynamicsAndFailures::Fail(EngineFailure type, std::string_view message, EngineEvent& event) {
	failure = type;
	build->owned->SetFailure(type, Cause(type));
	event.failure = true;
	event.failureType = type;
	// Just a view, so callers must pass text that outlives the event, such as the literals in
	// Step.
	event.message = message;
}

std::string ThermodynamicsAndFailures::Cause(EngineFailure type) const {
	const VehicleData& vehicle = *build->vehicle;
	switch (type) {
	case EngineFailure::Seizure:
		return SeizureCause();
	case EngineFailure::ConRod:
		return "fuori giri: " + Number(lastRpm, "0") + " giri contro un limite di " + Number(build->redlineRpm, "0");
	case EngineFailure::ClutchMelt:
		return "frizione fatta slittare troppo (" + Number(lastSlipW / 1000, "0.0") + " kW dissipati)";
	case EngineFailure::CrossShaft:
		return "coppia " + Number(lastTorque, "0") + " Nm oltre il limite della crociera (" +
			   Number(vehicle.crossShaftMaxNm, "0") + " Nm)";
	case EngineFailure::GearboxStrip:
		if (lastShift) return "cambiata senza frizione sotto carico";
		return "coppia " + Number(lastTorque, "0") + " Nm oltre il limite del cambio (" +
			   Number(vehicle.gearboxMaxNm, "0") + " Nm)";
	case EngineFailure::None:
		break;
	}
	return "accumulo di danno nel tempo";
}

std::string ThermodynamicsAndFailures::SeizureCause() const {
	std::string reasons;
	const auto add = [&](bool applies, const std::string& reason) {
		if (applies) reasons += (reasons.empty() ? "" : "; ") + reason;
	};
	// The text repeats the value of DangerousAfr and has to change with it.
	add(lastAfr > DangerousAfr, "miscela magra (AFR " + Number(lastAfr, "0.0") + ", limite 14,5)");
	add(engineTempC > CritTemp(),
		"testa a " + Number(engineTempC, "0") + " °C (limite " + Number(CritTemp(), "0") + " °C)");
	add(build->squishCollision, "squish sotto il minimo: il pistone tocca la testa");
	add(PortsOverworked(*build), "luci lavorate oltre il limite");
	add(detonationDamage > 0.2f, "detonazione (anticipo " + Number(lastAdvance, "0") + "° contro " +
									 Number(build->MbtAdvance(lastRpm), "0") + "° ottimali)");
	return reasons.empty() ? "accumulo di danno nel tempo" : reasons;
}

float ThermodynamicsAndFailures::RuntimePowerFactor() const {
	float factor = 1 - 0.35f * foulingLevel;
	// Rises from 0 at 40 °C to 1 at OptLow: an air-cooled engine at 95 °C has 0.5 and so a factor
	// of 0.925 for the cold.
	const float warm = (engineTempC - 40) / std::max(OptLow() - 40, 1.0f);
	if (engineTempC < OptLow()) factor *= 0.85f + 0.15f * std::clamp(warm, 0.0f, 1.0f);
	if (engineTempC > OptHigh()) factor *= std::max(0.7f, 1 - 0.004f * (engineTempC - OptHigh()));
	return factor * (1 - 0.25f * std::clamp(detonationDamage, 0.0f, 1.0f));
}

void ThermodynamicsAndFailures::ApplyWear(float dt, float load01, float rpm) {
	if (!build->engine || !build->engineItem) return;
	const auto wear = [&](float& part, float perMinute) {
		part = std::min(100.0f, part + perMinute * load01 * dt / 60);
	};
	// Wear stays normal up to 85 % of the red line and reaches 1.6 times at the red line itself.
	float hardship = 1 + 4 * std::max(0.0f, rpm / std::max(build->redlineRpm, 1.0f) - 0.85f);
	if (engineTempC > OptHigh()) hardship += 0.5f;
	if (PortsOverworked(*build)) hardship += 0.5f;
	wear(build->engineItem->wear, build->engine->wearRate * hardship);
	// Rates are per minute at full load, so a new clutch needs 500 minutes to reach 100. Clutch
	// burns a worn one faster.
	wear(build->owned->clutchWear, 0.2f);
	wear(build->owned->gearboxWear, 0.1f);
}

} // namespace Torvella
