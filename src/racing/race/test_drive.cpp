/*
 * Rides the player's scooter without him, to test a course, and writes down what happened. Drive
 * sets the inputs, either through an AI brain with its own steering or as a rough rider at full
 * throttle; Record then measures the outcome and adds gear changes, hairpins and a crash to
 * TestLog. The two share testT, which Record advances and the rough riding uses for its rhythm.
 * TestSummary puts the totals into one sentence.
 */
#include "racing/race/test_drive.h"

#include "engine/core/format.h"

#include "racing/ride/rider_assists.h"
#include "simulation/units.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

static constexpr float G = VehicleDynamicsController::G;
static constexpr float EdgeM = 1.1f;       // that the line keeps from the road's edge
static constexpr float TightestM = 2.2f;   // bend that a scooter can ride
static constexpr float HairpinLeadM = 150; // before a hairpin, from where it is watched

static std::string Fixed(float value, std::string_view pattern = "0.0") {
	return Number(value, pattern, Culture::Invariant);
}

TestDrive::TestDrive(AllodolaRoadController& player, const RaceCourse& course) : player(player), track(course.track) {
	TestLog.clear();
	// Taken from the scooter, so that the gear it already has isn't logged as a shift.
	lastGear = player.dyn->gear;
	if (TestAutopilot) StartTestDrive(course);
}

void TestDrive::StartTestDrive(const RaceCourse& course) {
	const auto profile = std::make_shared<AIRiderProfile>();
	profile->name = "Collaudo automatico";
	profile->reactionS = 0.22f;
	profile->shiftDelayS = 0.12f;
	profile->brakingMargin = 1.15f;
	playerBrain = std::make_unique<AIRiderBrain>(*player, profile, track);
	playerBrain->exactBraking = true;
	// If the player's gearbox is automatic, the brain leaves the shifting to it.
	playerBrain->throttleOnly = player->orders.autoGearbox;
	player->orders.autopilot = true;
	const float edge = player->road.halfRoad - EdgeM, lane = player->road.lane;
	// autoLine is an offset from the rider's lane, not from the road's middle. With edge 2.4 m and
	// lane 2.8 m it becomes 2.4 - 2.8 = -0.4 m, which brings him back inside the edge.
	autoLine = std::clamp(lane, -edge, edge) - lane;
	if (course.coast)
		std::ranges::copy_if(course.coast->zones, std::back_inserter(testZones),
							 [](const CoastLayout::Zone& zone) { return zone.kind == "Tornante"; });
}

void TestDrive::Drive(float dt, bool started, float elapsedS) {
	if (playerBrain) {
		// The brain goes first: SteerAlongLine afterwards reduces the brakes that it has set.
		playerBrain->Step(dt, started, elapsedS);
		SteerAlongLine(dt);
	}
	// Comes after the autopilot, so with both switched on the rough riding has the last word on
	// steering and throttle.
	if (TestRough) RideRoughly(started);
	if (TestForceCrashAtM > 0 && !forcedCrashDone && player->dyn->positionM > TestForceCrashAtM) {
		// Set even if the rider is already down, so the fall is forced at most once.
		forcedCrashDone = true;
		if (!player->ride.crashed) player->Crash("Caduta forzata dal collaudo");
	}
}

float TestDrive::MeanCurvature(float fromM, float toM) const {
	constexpr float EveryM = 2;
	float sum = 0;
	int count = 0;
	// Samples every 2 m from fromM on, each kept within the track, so looking ahead near its end
	// repeats the last curvature. If toM lies before fromM nothing is sampled and the result is 0.
	for (float s = fromM; s <= toM; s += EveryM, ++count)
		sum += track->CurvatureAt(std::clamp(s, 0.0f, track->Length() - 1));
	return count ? sum / float(count) : 0;
}

/// Follows the road's bend a little ahead, and corrects for where it stands and leans.
void TestDrive::SteerAlongLine(float dt) {
	VehicleDynamicsController& dynamics = *player->dyn;
	const auto& ride = player->ride;
	// The floor of 2 m/s keeps the divisions by v small when nearly standing. At 10 m/s the
	// preview is 24 m, of which 0.3, or 7.2 m, goes into the mean curvature below.
	const float v = std::max(dynamics.speedMs, 2.0f), preview = std::clamp(0.9f * v + 15, 15.0f, 35.0f);
	const float here = track->CurvatureAt(dynamics.positionM);
	const float edge = player->road.halfRoad - EdgeM, lane = player->road.lane;
	// Drifts at 0.8 m/s towards a line at 40% of the lane's distance from the middle. With lane 2
	// m, and an edge at least as wide, the target is 0.8 - 2 = -1.2 m, reached from 0 in 1.5 s.
	autoLine = MoveTowards(autoLine, std::clamp(0.4f * lane, -edge, edge) - lane, 0.8f * dt);

	const float towardsLine = std::clamp(0.3f * (autoLine - ride.lateralM), -0.22f, 0.22f);
	// tan(lean) * G / v² is the curvature which this lean balances at this speed; what it has
	// beyond the road's own bend is taken back in the next step.
	const float leanError = std::tan(ride.leanRad) * G / (v * v) - here;
	const float gripMs2 = TrackPath::LateralMuFactor * dynamics.v->tractionMu * G;
	// The sharpest curvature possible: grip decides at speed, the 2.2 m bend at walking pace. With
	// 9 m/s² of grip at 10 m/s it is 0.09, a radius of about 11 m.
	const float limit = std::min(gripMs2 / std::max(v * v, 0.5f), 1 / TightestM);
	const float wanted = MeanCurvature(dynamics.positionM, dynamics.positionM + 0.3f * preview) +
						 (1.4f * (towardsLine - ride.headingRad) - 0.45f * v * leanError) / v;
	const float demand = std::clamp(wanted, -0.9f * limit, 0.9f * limit);
	// With the assist the input carries the difference from the road's own bend; without it, the
	// whole curvature has to come from the steering.
	const float steer = SteerSettings::Assist() ? (demand - here) / (0.6f * limit) : demand / limit;
	player->ride.steerInput = std::clamp(steer, -1.0f, 1.0f);

	// What grip the bend takes is not there for the brakes.
	const float used = v * v * std::abs(demand) / std::max(gripMs2, 0.1f);
	// Grip is shared as in a friction circle. If the bend uses 0.6 of it, sqrt(1 - 0.36) / 0.8 = 1
	// leaves the brakes whole; at 0.8 they keep 0.6 / 0.8 = 75%.
	const float left = std::min(1.0f, std::sqrt(std::max(0.0f, 1 - used * used)) / 0.8f);
	dynamics.input.brakeFront *= left;
	dynamics.input.brakeRear *= left;
}

void TestDrive::RideRoughly(bool started) {
	AllodolaRoadController& rider = *player;
	rider.orders.scriptedHuman = rider.orders.autoGearbox = true;
	VehicleInput& input = rider.dyn->input;
	input.throttle = !started ? 0.3f : rider.ride.crashed ? 0 : 1;
	if (started) input.brakeFront = input.brakeRear = 0;
	// In the first quarter second of every 3 s the steering gets a jerk of 0.8 to one side. The
	// sine picks the side: positive at 0.1 s, negative at 6.1 s. In between, the rider is steered
	// back to his lane.
	const float phase = std::fmod(testT, 3.0f);
	roughJerk = phase < 0.25f ? std::copysign(0.8f, std::sin(7 * testT)) : 0;
	rider.ride.steerInput =
		std::clamp(-0.5f * rider.ride.lateralM - 1.2f * rider.ride.headingRad + roughJerk, -1.0f, 1.0f);
}

// Notes

void TestDrive::Record(float dt, bool started) {
	// Nothing is counted before the start or when the player rides himself, so the totals describe
	// scripted riding alone.
	if (!started || (!playerBrain && !TestRough)) return;
	const VehicleDynamicsController& dynamics = *player->dyn;
	const auto& ride = player->ride;
	// Acceleration counts as 0 here, so speeding up never shows as braking.
	const float brakeG = std::max(-dynamics.axMs2 / G, 0.0f);
	testT += dt;
	testDist += dynamics.speedMs * dt;
	testMaxKmh = std::max(testMaxKmh, player->SpeedKmh());
	testMaxLean = std::max(testMaxLean, std::abs(ride.leanRad));
	testMaxDec = std::max(testMaxDec, brakeG);
	if (ride.surface == TrackSurface::Curb) testCurbS += dt;
	if (ride.surface == TrackSurface::Gravel) testGravelS += dt;
	if (dynamics.gear != lastGear) LogShift();
	constexpr int TraceEvery = 5;
	// One line for five calls, and 30 lines kept, cover the last 150 calls: 3 s at 50 calls a
	// second, as the crash text says.
	if (++traceSteps % TraceEvery == 0) Trace(brakeG);
	if (ride.crashed && !testCrashLogged) LogCrash();
	LogHairpin(dt, brakeG);
}

void TestDrive::LogShift() {
	const VehicleDynamicsController& dynamics = *player->dyn;
	++testShifts;
	TestLog += "   cambio " + std::to_string(lastGear) + "→" + std::to_string(dynamics.gear) + " a " + Fixed(testT) +
			   " s, " + Fixed(player->SpeedKmh(), "0") + " km/h, " + Fixed(dynamics.rpm, "0") + " giri\n";
	// Updated after the line is written, which still needs the old gear.
	lastGear = dynamics.gear;
}

void TestDrive::Trace(float brakeG) {
	constexpr size_t Lines = 30;
	const VehicleDynamicsController& dynamics = *player->dyn;
	const auto& ride = player->ride;
	float limitM = 0;
	// limitM is filled by the call with the distance to that limit, shown in the column "fra".
	const float limit = track->NextLimit(dynamics.positionM, 90, dynamics.v->tractionMu, limitM);
	const std::pair<const char*, std::string> columns[] = {
		{"t", Fixed(testT, "0.00")},
		{"s", Fixed(dynamics.positionM)},
		{"v", Fixed(player->SpeedKmh())},
		{"limite", Fixed(limit * KmhPerMs)},
		{"fra", Fixed(limitM)},
		{"freni", Fixed(dynamics.input.brakeFront) + "/" + Fixed(dynamics.input.brakeRear) + " " + Fixed(brakeG) + "g"},
		{"gas", Fixed(dynamics.input.throttle)},
		{"marcia", std::to_string(dynamics.gear)},
		{"raggio", Fixed(track->RadiusAt(dynamics.positionM))},
		{"chiesto", ride.kAct == 0 ? "-" : Fixed(1 / ride.kAct)},
		{"piega", Fixed(ride.leanRad * RadToDeg)},
		{"lat", Fixed(ride.lateralM, "0.00")},
		{"dir", Fixed(ride.headingRad * RadToDeg)},
		{"sterzo", Fixed(ride.steerInput, "0.00")},
		{"fondo", std::to_string(int(ride.surface))},
		{"telaio", Fixed(player->chassisDyn->precision, "0.00")},
	};
	std::string line = "     ";
	for (const auto& [name, value] : columns) line += std::string(" ") + name + " " + value;
	testTrace.push_back(line);
	// Drops the oldest line, so memory stays bounded and LogCrash finds the moments just before
	// the fall.
	if (testTrace.size() > Lines) testTrace.pop_front();
}

void TestDrive::LogCrash() {
	testCrashLogged = true;
	TestLog += "   CADUTA a " + Fixed(player->dyn->positionM, "0") + " m: " + player->ride.crashReason +
			   "\n   ultimi 3 s prima della caduta:\n";
	for (const std::string& line : testTrace) TestLog += line + "\n";
}

void TestDrive::LogHairpin(float dt, float brakeG) {
	const float s = player->dyn->positionM, kmh = player->SpeedKmh();
	// A negative zoneIdx means that no hairpin is being watched. Watching starts up to 150 m
	// before one, so its minimum speed, lean, braking and time include the approach.
	if (zoneIdx < 0) {
		const auto near = std::ranges::find_if(
			testZones, [&](const CoastLayout::Zone& zone) { return s >= zone.from - HairpinLeadM && s <= zone.to; });
		if (near == testZones.end()) return;
		zoneIdx = int(near - testZones.begin());
		zEntry = zMin = kmh;
		zLean = zDec = zT0 = 0;
	}
	const CoastLayout::Zone& zone = testZones[size_t(zoneIdx)];
	// Overwritten until the hairpin begins, so it ends as the last speed before it.
	if (s < zone.from) zEntry = kmh;
	zMin = std::min(zMin, kmh);
	zLean = std::max(zLean, std::abs(player->ride.leanRad));
	zDec = std::max(zDec, brakeG);
	zT0 += dt;
	// The first record beyond the end writes the line, with the present speed as exit speed.
	// Clearing zoneIdx then lets the next call look for another hairpin; this one no longer
	// matches, as s lies behind its end.
	if (s <= zone.to) return;
	TestLog += "   " + zone.name + ": entrata " + Fixed(zEntry, "0") + ", minima " + Fixed(zMin, "0") + ", uscita " +
			   Fixed(kmh, "0") + " km/h, piega " + Fixed(zLean * RadToDeg, "0") + "°, frenata " + Fixed(zDec, "0.00") +
			   " g, " + Fixed(zT0) + " s\n";
	zoneIdx = -1;
}

std::string TestDrive::TestSummary() const {
	// The test keeps a summary before the first record from dividing by zero.
	const float meanKmh = testT > 0 ? testDist / testT * KmhPerMs : 0;
	return Fixed(testDist, "0") + " m in " + Fixed(testT) + " s, media " + Fixed(meanKmh) + ", massima " +
		   Fixed(testMaxKmh) + " km/h, piega " + Fixed(testMaxLean * RadToDeg, "0") + "°, frenata " +
		   Fixed(testMaxDec, "0.00") + " g, " + std::to_string(testShifts) + " cambiate, cordolo " + Fixed(testCurbS) +
		   " s, ghiaia " + Fixed(testGravelS) + " s, " +
		   (testCrashLogged ? "caduta: " + player->ride.crashReason : "nessuna caduta");
}

} // namespace Torvella::AllodolaSim
