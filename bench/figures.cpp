// What the tuning levels come to with the catalogue as it is: power, speeds, times, and how the engines break. Run it
// after every change of the data or the physics. In brackets stands what a figure has to be.

#include <cstdio>

#include "../tests/simulation/test_rider.h"
#include "engine/core/log.h"

using namespace Torvella;

namespace {

const char* YesNo(bool yes) { return yes ? "yes" : "no"; }

// Each level gets a fresh rider, so neither heat nor damage passes from one row to the next. The
// wanted ranges come from the same database as the level.
void PrintLevels() {
	std::puts(
		"level      CV (wanted)      at rpm  factor  squish  Nm/clutch  0-50  0-80  400 m            top (wanted)");
	for (int number = 1; number <= 7; ++number) {
		// From level 5 on the stock cross shaft breaks.
		TestRider rider(
			{.level = number, .parts = number < 5 ? TestRider::Parts{} : TestRider::Parts{TestRider::StrongGearbox}});
		const ElaborationLevel& level = *AllodolaSimDatabase::Load()->Level(number);
		const TestRider::Run run = rider.StandingStart();
		std::printf("%5d  %6.2f (%4.1f-%4.1f)  %8.0f  %6.2f  %6.2f  %4.1f/%-4.0f  %4.1f  %4.1f  %4.1f s %3.0f km/h  "
					"%4.0f (%.0f-%.0f) km/h%s\n",
					number, rider.curve->peakCv, level.cvMin, level.cvMax, rider.curve->peakCvRpm,
					rider.build->staticFactor, rider.build->squishMm, rider.curve->peakNm,
					rider.build->clutchCapacityNm, run.t50, run.t80, run.t400, run.v400, run.vmax, level.kmhMin,
					level.kmhMax,
					run.stalled   ? ", STALLED"
					: run.crashed ? ", CRASHED"
								  : "");
	}
}

// A result that depended on the step would be an error of the integration, not a property of the
// engine. The coarse step is 2.4 times the fine one; for 20.00 s on one side the other may be at
// most about 0.4 s away. Levels 1 to 4 suffice with the stock gearbox.
void PrintSteps() {
	std::puts("\nThe same run in steps of 0.02 s and of 1/120 s (less than 2 % apart)");
	for (int number = 1; number <= 4; ++number) {
		const auto coarse = TestRider({.level = number}).StandingStart(0.02f);
		const auto fine = TestRider({.level = number}).StandingStart(1 / 120.0f);
		std::printf("level %d: 400 m %.2f and %.2f s, top %.1f and %.1f km/h\n", number, coarse.t400, fine.t400,
					coarse.vmax, fine.vmax);
	}
}

// Prints the wanted outcome beside the real one and compares nothing; the reader does that.
void PrintEngine(const char* what, const TestRider::Settings& settings, float seconds, const char* wanted) {
	TestRider rider(settings);
	// The soak has to end before the printing starts: temperature, mixture and plug are read from
	// the rider's state after it, and the order in which printf's arguments are evaluated is not
	// fixed.
	const bool seized = rider.Soak(seconds);
	std::printf("%-33s seized: %-3s (%s), head %3.0f °C, AFR %4.1f, %4.1f CV, plug %s\n", what, YesNo(seized), wanted,
				rider.diagnostics->thermal.chtC, rider.diagnostics->live.afr, rider.curve->peakCv,
				rider.diagnostics->ReadPlug().verdict.c_str());
}

void PrintEngines() {
	std::puts("\nFull throttle on a long straight");
	// No jet is given here, so the default of the settings counts as the right one; the next two
	// lines go below and above it.
	PrintEngine("level 2, right jet, 180 s", {.level = 2}, 180, "no, at most 185 °C, PERFETTA");
	PrintEngine("level 2, jet 68, 180 s", {.level = 2, .jet = 68}, 180, "yes");
	PrintEngine("level 2, jet 98, 30 s", {.level = 2, .jet = 98}, 30, "no, GRASSA");
	PrintEngine("level 2, piston reversed, 20 s", {.level = 2, .pistonReversed = true}, 20, "yes");
	PrintEngine("level 3, 1 % oil, 60 s", {.level = 3, .oilPct = 1}, 60, "yes");
	PrintEngine("level 3, 3 % oil, 60 s", {.level = 3, .oilPct = 3}, 60, "no");
	// The output is in CV, so percentages have to be worked out by hand: with a reference of 10
	// CV, 95 % is 9.5 CV.
	PrintEngine("level 3, 5 % oil, 20 s", {.level = 3, .oilPct = 5}, 20, "no, OLIO, below 95 % of the power");
	PrintEngine("level 3, horn and old jet, 180 s", {.level = 3, .parts = {TestRider::Horn}}, 180, "yes");
	PrintEngine("level 3, horn and its jet, 180 s", {.level = 3, .jet = 112, .parts = {TestRider::Horn}}, 180,
				"no, above 102 % of the power");
}

void PrintRide() {
	std::puts("\nOn the road");
	std::printf("level 2, clutch dropped at idle: stalls %s (yes)\n", YesNo(TestRider({.level = 2}).StallsAtIdle()));
	// Two riders, because a launch changes the state of the one who rides it.
	TestRider assisted({.level = 2}), manual({.level = 2});
	// Launch returns m/s; 10 m/s become 36 km/h.
	const float dosed = assisted.Launch(true) * 3.6f, dropped = manual.Launch(false) * 3.6f;
	std::printf("level 2, after 6 s: %.1f km/h with a dosed clutch, %.1f km/h with a dropped one (no faster; 0 = "
				"flipped over)\n",
				dosed, dropped);
	std::printf("level 2, third gear, rpm a second with 75, 100, 125 and 150 %% of the power:");
	// A new rider for each scale, so the four figures differ by power alone.
	for (float scale : {0.75f, 1.0f, 1.25f, 1.5f})
		std::printf(" %.0f", TestRider({.level = 2, .powerScale = scale}).ThirdGearPull());
	std::puts(" (rising)");
	TestRider weak({.level = 4, .parts = {TestRider::WeakClutch}});
	// The run's figures are dropped; it is ridden only so that the slipping clutch can be reported
	// before the next line asks.
	weak.StandingStart();
	std::printf("level 4 with a clutch of 12 Nm: reported %s (yes)\n", YesNo(weak.Reported(FaultType::WeakClutch)));
}

} // namespace

int main() {
	// Lesser messages would break up the tables on the console.
	Engine::Log::SetPrinted(Engine::Log::Level::Error);
	PrintLevels();
	PrintSteps();
	PrintEngines();
	PrintRide();
}
