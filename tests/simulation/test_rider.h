#pragma once

#include "simulation/engine/build_factory.h"
#include "simulation/engine/engine_curve.h"
#include "simulation/engine/gears.h"
#include "simulation/riding/clutch_band.h"
#include "simulation/riding/seat_and_rims.h"
#include "simulation/riding/vehicle_dynamics.h"
#include "simulation/running/engine_diagnostics.h"

namespace Torvella {

/// A scooter set up to a tuning level with a rider who can start and shift: enough to see what the catalogue's figures
/// come to on a level, straight road.
class TestRider {
public:
	using Parts = std::vector<std::string>;
	static constexpr const char* StrongGearbox = "cambio_fabbri_fabbri_crociera_cambio_rinforzata";
	static constexpr const char* Horn = "filtro_vari_tromboncino_d_aspirazione_aperto";
	static constexpr const char* WeakClutch = "frizione_polini_frizione_3_dischi_sughero_molla_rinforzata_polini";

	struct Settings {
		int level = 1;
		float powerScale = 1;
		float oilPct = 2;
		int jet = 0; // 0 = as the build needs
		bool pistonReversed = false;
		Parts parts = {}; // mounted on top
	};
	explicit TestRider(const Settings& settings) {
		const DatabasePtr database = AllodolaSimDatabase::Load();
		const LevelPtr level = database->Level(settings.level);
		scooter = AllodolaBuildFactory::CreateTemp(*level);
		for (const std::string& part : settings.parts)
			AllodolaBuildFactory::InstallPart(*scooter.career, *scooter.vehicle, part);
		state->fuelOilPct = settings.oilPct;
		state->faults->jetSize = settings.jet;
		state->faults->pistonArrowToExhaust = !settings.pistonReversed;
		build = AllodolaBuildFactory::Build(*scooter.career, scooter.vehicle, state.get(), *database);
		build->staticFactor *= settings.powerScale;
		build->clutchCapacityNm *= std::max(settings.powerScale, 1.0f);
		curve = UnifiedEngineCurve::Build(*build, 100);
		diagnostics = std::make_unique<EngineDiagnosticsAndFailureSystem>(build, state, level->compressionRatio);
		band = ClutchBand::For(*build);
		dyn.simulate = false;
		dyn.Initialize(build);
		dyn.runtimeFactorOverride = 1;
		dyn.primaryRatioOverride = AllodolaBuildFactory::PrimaryRatio(*scooter.career, scooter.vehicle.get());
		dyn.externalClutchFactor = diagnostics->ClutchFactor();
	}

	// On the road

	struct Run {
		float t50 = -1, t80 = -1, t400 = -1; // s to these speeds in km/h, and to 400 m
		float v400 = 0, vmax = 0;            // km/h
		bool stalled = false, crashed = false;
	};
	/// Full throttle from a standstill for a minute.
	Run StandingStart(float dt = 0.02f) {
		Run run;
		PutInGear(1, dt);
		float pause = 0; // s until the next gear is in
		for (float t = dt; t <= 60 && !run.stalled && !run.crashed; t += dt) {
			if (pause > 0) {
				pause -= dt;
				if (pause <= 0) dyn.RequestShift(+1);
				Ride(dt, 0, true);
			} else if (dyn.clutchLocked && dyn.gear > 0 && dyn.gear < Gears() &&
					   std::min(dyn.rpm, WheelRpm()) > UpshiftRpm(dyn.gear)) {
				pause = 0.18f;
				Ride(dt, 0, true);
			} else {
				Ride(dt, 1, false);
			}
			const float kmh = dyn.SpeedKmh();
			run.stalled = !dyn.engineOn;
			run.crashed = dyn.wheelie->crashed;
			if (run.t50 < 0 && kmh >= 50) run.t50 = t;
			if (run.t80 < 0 && kmh >= 80) run.t80 = t;
			if (run.t400 < 0 && dyn.positionM >= 400) {
				run.t400 = t;
				run.v400 = kmh;
			}
			run.vmax = std::max(run.vmax, kmh);
		}
		return run;
	}
	/// Speed in m/s six seconds after the clutch was let go at full throttle; 0 when the scooter flipped over.
	float Launch(bool assisted) {
		assist = assisted;
		PutInGear(1, 0.02f);
		for (int i = 0; i < 75; ++i) Ride(0.02f, i >= 15 ? 1 : 0, true);
		lowestRpm = std::numeric_limits<float>::max();
		for (int i = 0; i < 300; ++i) {
			Ride(0.02f, 1, false);
			if (i >= 25) lowestRpm = std::min(lowestRpm, dyn.rpm);
		}
		return dyn.wheelie->crashed ? 0 : dyn.speedMs;
	}
	/// Does the engine die when the clutch is dropped at idle?
	bool StallsAtIdle() {
		assist = false;
		PutInGear(1, 0.02f);
		for (int i = 0; i < 25; ++i) Ride(0.02f, 0, true);
		lever = 0;
		for (int i = 0; i < 100; ++i) Ride(0.02f, 0, false);
		return !dyn.engineOn;
	}
	/// Gain in rpm a second at full throttle in third gear, over three seconds.
	float ThirdGearPull() {
		assist = false;
		PutInGear(3, 0.02f);
		const float omega = build->peakRpm * 0.55f * 2 * Engine::Pi / 60, ratio = dyn.OverallRatio();
		dyn.omegaE = omega;
		dyn.omegaW = dyn.omegaF = omega / ratio;
		dyn.speedMs = build->vehicle->wheelRadiusM * omega / ratio;
		for (int i = 0; i < 100 && !(dyn.clutchLocked && lever < 0.01f); ++i) Ride(0.02f, 1, false);
		for (int i = 0; i < 15; ++i) Ride(0.02f, 1, false);
		const float start = dyn.rpm;
		for (int i = 0; i < 150; ++i) Ride(0.02f, 1, false);
		return (dyn.rpm - start) / 3;
	}

	/// On a long straight, at the engine's best speed: true when it seized.
	bool Soak(float seconds) {
		const float rpm = build->peakRpm, cv = curve->PowerAt(rpm), nm = curve->TorqueAt(rpm);
		const float ratio = dyn.Primary() * build->vehicle->gearRatios.back() * build->vehicle->finalDrive;
		for (float t = 0; t < seconds && !diagnostics->seized; t += 0.05f)
			diagnostics->Step(0.05f, rpm, 1, cv * diagnostics->PowerFactor(), nm, 25, 0, ratio);
		return diagnostics->seized;
	}

	bool Reported(FaultType fault) const {
		return std::ranges::count(state->reports, fault, &DiagnosisReport::fault) > 0;
	}

	AllodolaBuildFactory::TempScooter scooter;
	StatePtr state = std::make_shared<AllodolaVehicleState>();
	BuildPtr build;
	CurvePtr curve;
	ClutchBand band;
	std::unique_ptr<EngineDiagnosticsAndFailureSystem> diagnostics;
	VehicleDynamicsController dyn;
	bool assist = true; // doses the clutch and keeps the front wheel down
	float lever = 1;    // clutch, 1 = pulled
	float lowestRpm = 0;

private:
	int Gears() const { return int(build->vehicle->gearRatios.size()); }
	float Ratio(int gear) const { return build->vehicle->gearRatios[size_t(gear - 1)]; }
	float WheelRpm() const { return dyn.omegaW * dyn.OverallRatio() * 60 / (2 * Engine::Pi); }

	void PutInGear(int gear, float dt) {
		dyn.ResetRun(0);
		dyn.StartEngine();
		lever = 1;
		for (int i = 0; i < gear; ++i) {
			dyn.RequestShift(+1);
			for (float t = 0; t < 0.3f; t += dt) Ride(dt, 0, true);
		}
	}

	/// Where the next gear is as strong as this one.
	float UpshiftRpm(int gear) const {
		const float last =
			std::min(0.97f * build->redlineRpm, curve->peakCvRpm + 0.55f * (build->redlineRpm - curve->peakCvRpm));
		for (float rpm = curve->peakCvRpm; rpm < last; rpm += 25)
			if (curve->PowerAt(rpm * Ratio(gear + 1) / Ratio(gear)) >= curve->PowerAt(rpm)) return rpm;
		return last;
	}

	void Ride(float dt, float throttle, bool clutchPulled) {
		const bool dose = assist && !clutchPulled && throttle > 0.5f && dyn.engineOn && dyn.gear > 0 &&
						  WheelRpm() < band.bandLowRpm && dyn.thermo->clutchHeatJ < 12000;
		if (dose)
			lever = band.Modulate(lever, dyn.rpm, dt);
		else
			lever = Engine::MoveTowards(lever, clutchPulled ? 1 : 0, (clutchPulled ? 8 : 4) * dt);
		dyn.input = {};
		dyn.input.throttle = throttle;
		dyn.input.clutch = lever;
		dyn.input.tuck = dyn.SpeedKmh() > 100 && !dyn.wheelie->active;
		if (assist && dyn.wheelie->active) {
			const float angle = dyn.wheelie->ThetaDeg(), tooHigh = Engine::Clamp01((angle - 24) / 12);
			dyn.input.lean = 1;
			dyn.input.throttle *= Engine::Clamp01(1 - (angle - 4) / 10);
			dyn.input.brakeRear = tooHigh;
			dyn.input.clutch = std::max(lever, tooHigh);
		}
		dyn.externalPowerFactor = diagnostics->PowerFactor();
		dyn.Step(dt);
		const float slip = dyn.clutchLocked || dyn.gear == 0 || dyn.omegaE <= 1
							   ? 0
							   : Engine::Clamp01(1 - dyn.OverallRatio() * dyn.omegaW / dyn.omegaE) * 100;
		diagnostics->Step(dt, dyn.engineOn ? dyn.rpm : 0, dyn.input.throttle, dyn.powerCv, dyn.torqueNm, dyn.speedMs,
						  dyn.input.clutch < 0.4f ? slip : 0, dyn.OverallRatio());
	}
};

} // namespace Torvella
