/*
 * Times the entered riders on the drag strip and marks runs as disqualified for an early start or
 * for too much speed without the bar. Step advances the clock and gives each run to Time, where
 * Cross looks for marks between prevS and the present position; prevS moves on last, or that
 * stretch would be empty. Runs are keyed by the rider's address, so a rider must outlive his
 * entry.
 */
#include "racing/drag/drag_timing.h"

#include "engine/core/format.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

void DragTiming::Enter(const AllodolaRoadController& rider) {
	DragRun run;
	run.prevS = rider.dyn->positionM;
	run.lane = rider.road.lane < 0 ? 0 : 1;
	runs[&rider] = run;
}

const DragRun* DragTiming::Run(const AllodolaRoadController& rider) const {
	const auto found = runs.find(&rider);
	return found == runs.end() ? nullptr : &found->second;
}

void DragTiming::Cross(float s0, float s1, float t0, float t1, float mark, float& time) {
	// A negative time means not passed yet. The stretch leaves out its start and includes its end,
	// so a mark exactly between two steps counts once. From 10 to 10.5 m during 2.00 to 2.02 s, a
	// mark at 10.2 m gives 2.008 s.
	if (time >= 0 || !(s0 < mark && mark <= s1)) return;
	time = t0 + (t1 - t0) * Clamp01((mark - s0) / std::max(s1 - s0, 1e-6f));
}

void DragTiming::Step(float dt, Phase phase, const TrackPath& track, DragStrip* strip, const RaceNotice& tellPlayer) {
	if (phase == Phase::Running) fixedClock += dt;
	for (auto& [rider, run] : runs) {
		const float s = rider->dyn->positionM;
		if (phase == Phase::BeforeGreen && s > RolloutM && !run.redLight) {
			run.redLight = true;
			if (!rider->isAI) tellPlayer("LUCE ROSSA: partenza prima del verde, squalificato", RaceNoticeOnRoadS);
		}
		if (phase == Phase::Running) {
			// Comes before the speed test, which needs the tFinish of this very step.
			Time(*rider, run, dt, track.finishM, strip);
			const bool tooFast = run.tFinish < 0 && rider->SpeedKmh() > BarLimitKmh; // behind the line nobody looks
			if (!rider->isAI && !run.dsqBar && !rider->chassisSetup.bar && tooFast) {
				run.dsqBar = true;
				tellPlayer("SQUALIFICA: oltre 125 km/h serve la Barra di Rinforzo Centrale", RaceNoticeOnRoadS);
			}
		}
		run.prevS = s;
	}
}

void DragTiming::Time(const AllodolaRoadController& rider, DragRun& run, float dt, float finishM, DragStrip* strip) {
	const auto cross = [&](float mark, float& time) {
		Cross(run.prevS, rider.dyn->positionM, fixedClock - dt, fixedClock, mark, time);
	};
	cross(RolloutM, run.tRoll);
	run.maxKmh = std::max(run.maxKmh, rider.SpeedKmh());
	if (run.tRoll < 0) return;
	// Remembered so that the result is worked out and shown once, in the step that crosses the
	// line.
	const bool finishedBefore = run.tFinish >= 0;
	cross(RolloutM + SixtyFtM, run.t60);
	cross(finishM / 2, run.tHalf);
	cross(finishM - TrapM, run.tTrapIn);
	cross(finishM, run.tFinish);
	if (finishedBefore || run.tFinish < 0) return;

	constexpr float KmhPerMs = 3.6f;
	// A trap of 20 m passed in 0.4 s would give 50 m/s, so 180 km/h.
	run.trapKmh = run.tTrapIn >= 0 ? TrapM / std::max(run.tFinish - run.tTrapIn, 0.001f) * KmhPerMs : rider.SpeedKmh();
	if (strip) strip->ShowResult(run.lane, run.ElapsedTime(), run.trapKmh, run.Dsq());
}

std::string DragTiming::DragDebug() const {
	// The invariant decimal point keeps the numbers apart from the commas between the fields.
	const auto text = [](float value) { return Number(value, "0.000", Culture::Invariant); };
	std::string lines;
	for (const auto& [rider, run] : runs)
		lines += rider->riderName + ": RT " + text(run.tRoll) + ", 60 ft " + text(run.t60) + ", metà " +
				 text(run.tHalf) + ", ET " + text(run.ElapsedTime()) + ", " + text(run.trapKmh) + " km/h, massima " +
				 text(run.maxKmh) + " km/h" + (run.redLight ? ", luce rossa" : "") + (run.dsqBar ? ", barra" : "") +
				 "\n";
	return lines;
}

} // namespace Torvella::AllodolaSim
