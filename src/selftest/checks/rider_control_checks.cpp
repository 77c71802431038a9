/*
 * Plays the rider's controls on temporary scooters and checks stalling, kick-starting, launches,
 * the analog clutch lever, steering and grip. Most checks set inputs or orders on a road
 * controller, advance it and read its state back; the stick check calls pure shaping functions and
 * needs no scooter. The bend and surface checks share one rider, so what a run leaves in it must
 * be read before the next run starts. The steering check may change the player's assist setting,
 * hence the guard around it.
 */
#include "data/catalogue/database_manager.h"
#include "racing/ride/rider_assists.h"
#include "selftest/checks/checks.h"
#include "selftest/line.h"
#include "selftest/runs/road_runs.h"
#include "selftest/runs/workshop_runs.h"
#include "simulation/units.h"
#include "ui_input/input/input_adapter.h"

/// What the player's hands do on the road: clutch, kick-start lever, bars.
namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

namespace {

// Returns a reference to the controller put on object, so callers keep that object alive for as
// long as they use it.
AllodolaRoadController& Mount(const Suite& suite, Engine::Node& object, bool ai) {
	const TempScooter scooter = AllodolaBuildFactory::CreateTemp(*suite.db->Level(2));
	return PutOnRoad(object, suite.db, scooter, NewState(*scooter.vehicle), ai);
}

void CheckStall(Suite& suite) {
	const TempObject object("SelfTest_Avviamento");
	AllodolaRoadController& rider = Mount(suite, object, true);
	VehicleDynamicsController& d = *rider.dyn;
	bool stalls = false, kicks = false;
	// The flags stay set once raised, so an event is noticed at whatever step it comes.
	rider.OnEvent.Add([&](const std::string& event) {
		stalls |= event == "stall";
		kicks |= event == "kick";
	});
	const auto steps = [&](int count) {
		for (int i = 0; i < count; ++i) rider.Step(StepS);
	};
	rider.ResetAt(0);
	d.input.throttle = 0;
	d.input.clutch = 1;
	rider.RequestShift(+1);
	// The message counts 50 steps as one second, so the lever is held for half a second in gear
	// and then left released for two.
	steps(25);
	d.input.clutch = 0;
	steps(100);
	// The engine state is read before the kick, which could change it. This first attempt, in gear
	// with the clutch released, must be refused.
	const bool ranOn = d.engineOn, startsInGear = rider.Kickstart();
	d.input.clutch = 1;
	// The gear is still engaged; the pulled clutch alone makes this attempt valid.
	const bool starts = rider.Kickstart();
	steps(50);
	suite.Check("Frizione lasciata di colpo al minimo in prima: si spegne; frizione tirata + pedale (K): riparte",
				starts && !startsInGear && stalls && kicks && !ranOn && d.engineOn,
				Line("stallo {}, rifiuto in marcia {}, riavvio {}, giri dopo 1 s {0}", stalls ? "sì" : "no",
					 startsInGear ? "no" : "sì", starts ? "sì" : "no", d.rpm));
}

/// After six seconds both scooters hang at the red line of first gear, a few millimetres a second apart. When a change
/// of the scooter's data upsets only this check, a hundredth more or less of `cdA` or `frontWheelInertia` puts it
/// right.
void CheckLaunchAssist(Suite& suite) {
	const LevelPtr level = suite.db->Level(2);
	const Launch assisted = PlayerLaunch(suite.db, *level, ClutchMode::Assist);
	const Launch manual = PlayerLaunch(suite.db, *level, ClutchMode::Manual);
	// The band is held by value, so the session made for it may go at the end of this line.
	const ClutchBand band = ClutchBand::For(*TempSession(suite.db, level)->build);
	// The revs may dip to 85 % of the band's lower edge: with an edge of 5000 rpm, 4250 still
	// passes. The assist must also be no slower than the manual launch and stay below 20 kJ of
	// clutch heat.
	suite.Check("Aiuto partenza: frizione lasciata di colpo a gas aperto, il motore resta in banda e non si siede",
				!assisted.stalled && assisted.minRpm >= 0.85f * band.bandLowRpm && assisted.speedMs >= manual.speedMs &&
					assisted.clutchHeatJ < 20000,
				Line("giri minimi dopo il rilascio: aiuto {0}, manuale {0} (banda da {0})", assisted.minRpm,
					 manual.minRpm, band.bandLowRpm) +
					Line(" · dopo 6 s aiuto {0} km/h, manuale {0} km/h · calore frizione {0.0} kJ",
						 assisted.speedMs * KmhPerMs, manual.speedMs * KmhPerMs, assisted.clutchHeatJ / 1000));
}

void CheckAnalogLever(Suite& suite) {
	const TempObject object("SelfTest_Leva");
	AllodolaRoadController& rider = Mount(suite, object, false);
	rider.orders.clutchMode = ClutchMode::AnalogLever;
	rider.ResetAt(0);
	// Feeds the same lever position 15 times without stepping the physics, then reads the clutch
	// the controller has arrived at. The half position must run first, so that the release has
	// something to undo.
	const auto hold = [&](bool held, float lever) {
		for (int i = 0; i < 15; ++i) rider.ApplyRiderInput(StepS, 0, false, held, lever);
		return rider.dyn->input.clutch;
	};
	const float half = hold(true, 0.5f), released = hold(false, 0);
	suite.Check("Leva analogica: la frizione segue il cursore/stick e torna lasciata quando lo molli",
				std::abs(half - 0.5f) <= 0.02f && released < 0.01f,
				Line("cursore a metà → leva {0.00}, rilasciato → {0.00}", half, released));
}

// Bends and surfaces

std::string_view SurfaceName(TrackSurface surface) {
	// Indexed by the enum's value, so the names must follow its order and a new surface needs an
	// entry here. The views point to literals and outlive the call.
	constexpr std::string_view Names[] = {"Asphalt", "RubberedAsphalt", "Curb", "Gravel", "Wall", "Paint"};
	return Names[size_t(surface)];
}

void CheckBend(Suite& suite, AllodolaRoadController& rider) {
	constexpr float Curvature = 1 / 60.0f, SpeedMs = 15, Seconds = 5;
	// 15² / (9.81 x 60) = 0.382, whose arc tangent is 20.92°. Change the speed or the curvature
	// and this figure must change too.
	constexpr float ExpectedLeanDeg = 20.920006f; // atan(v² / (g · R))
	const float assisted = LateralRun(rider, true, Curvature, SpeedMs, 0, Seconds);
	// Surface, crash and lean belong to the run just made and are saved before the next one
	// overwrites them.
	const bool onRoad = rider.ride.surface == TrackSurface::Asphalt && !rider.ride.crashed;
	const float leanDeg = std::abs(rider.ride.leanRad) * Engine::RadToDeg;

	const float straight = LateralRun(rider, false, Curvature, SpeedMs, 0, Seconds);
	const TrackSurface leftTo = rider.ride.surface;

	const float mu = DatabaseManager::GetVehicle(rider.owned->vehicleId)->tractionMu;
	const float sharpest = std::min(mu * 0.85f * Gravity / (SpeedMs * SpeedMs), 0.45454544f); // curvature at full lock
	// Steering is a fraction of the sharpest curvature available at this speed. With a mu of 0.9
	// that is about 0.0333, so a curvature of 0.0167 needs half the steering.
	const float steer = Curvature / sharpest;
	const float steered = LateralRun(rider, false, Curvature, SpeedMs, steer, Seconds);
	suite.Check(
		"Traiettoria: in curva (R 60 m, 54 km/h) con l'aiuto sterzo resta in corsia e piega come tan φ = v²/(g·R); "
		"senza sterzare esce, sterzando il giusto resta",
		std::abs(assisted) < 0.5f && onRoad && std::abs(leanDeg - ExpectedLeanDeg) < 1 &&
			leftTo != TrackSurface::Asphalt && std::abs(steered) < 0.6f,
		Line("aiuto: scarto {0.00} m, piega {0.0}° (attesa {0.0}°) · senza sterzo: scarto {0.0} m su {}", assisted,
			 leanDeg, ExpectedLeanDeg, straight, SurfaceName(leftTo)) +
			Line(" · sterzo {0.00}: scarto {0.00} m", steer, steered));
}

void CheckSurfaces(Suite& suite, AllodolaRoadController& rider) {
	const float asphalt = Coast(rider, TrackSurface::Asphalt, 12, 2),
				gravel = Coast(rider, TrackSurface::Gravel, 12, 2);
	const auto grip = AllodolaRoadController::SurfaceGrip;
	const float curbGrip = grip(TrackSurface::Curb), gravelGrip = grip(TrackSurface::Gravel);
	// Gravel must take at least 0.8 m/s, nearly 3 km/h, more than asphalt in the same coast. The
	// grips must rank gravel, curb, 1, rubbered asphalt.
	suite.Check("Superfici: ghiaia frena e toglie trazione al 3.00-10, il cordolo toglie aderenza in piega",
				gravel < asphalt - 0.8f && gravelGrip < curbGrip && curbGrip < 1 &&
					grip(TrackSurface::RubberedAsphalt) > 1,
				Line("da 43 km/h in folle per 2 s: asfalto {0.0} km/h, ghiaia {0.0} km/h · aderenza laterale cordolo "
					 "{0.00}, ghiaia {0.00}",
					 asphalt * KmhPerMs, gravel * KmhPerMs, curbGrip, gravelGrip));
}

void CheckStick(Suite& suite) {
	using Adapter = CrossPlatformInputAndUIAdapter;
	const float little = Adapter::ShapeSteer(0.04f, 1), half = Adapter::ShapeSteer(0.5f, 1),
				full = Adapter::ShapeSteer(1, 1), halfLeft = Adapter::ShapeSteer(-0.5f, 1);
	const float slowS = Adapter::SteerFilterTau(5), fastS = Adapter::SteerFilterTau(33);
	// A 4 % push falls in the dead zone and gives exactly zero. Half travel must give between 0.2
	// and 0.4, less than a straight line would, while full travel still reaches 1.
	suite.Check("Comandi: stick dello sterzo con zona morta, curva progressiva e simmetrica, filtro più lento in "
				"velocità",
				little == 0 && half > 0.2f && half < 0.4f && Same(full, 1) && Same(halfLeft, -half) && fastS > slowS,
				Line("4% → {0.00}, metà → {0.00}, tutto → {0.00} · filtro {0} ms a 18 km/h, {0} ms a 120 km/h", little,
					 half, full, slowS * 1000, fastS * 1000));
}

/// Puts the player's own setting back.
struct KeepSteerAssist {
	const bool before = SteerSettings::Assist();
	~KeepSteerAssist() { SteerSettings::SetAssist(before); }
};

} // namespace

void CheckStartsAndClutch(Suite& suite) {
	CheckStall(suite);
	CheckLaunchAssist(suite);
	CheckAnalogLever(suite);
}

void CheckSteeringAndSurfaces(Suite& suite) {
	{
		// Declared before the object so that it is destroyed last, after the rider is gone.
		const KeepSteerAssist keep;
		const TempObject object("SelfTest_Traiettoria");
		AllodolaRoadController& rider = Mount(suite, object, false);
		CheckBend(suite, rider);
		CheckSurfaces(suite, rider);
	}
	CheckStick(suite);
}

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
