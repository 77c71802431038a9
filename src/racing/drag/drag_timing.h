#pragma once

#include <map>

#include "racing/drag/drag_strip.h"
#include "racing/race/start/race_notice.h"
#include "racing/ride/road_controller.h"

namespace Torvella::AllodolaSim {

/// One rider's run. Times are s on the drag clock, which starts at the green; -1 = not yet.
struct DragRun {
	float prevS = 0;  // where he was at the last step, m
	float tRoll = -1; // he left the start: his reaction time
	float t60 = -1, tHalf = -1, tTrapIn = -1, tFinish = -1;
	float trapKmh = 0; // mean speed over the last 66 ft
	float maxKmh = 0;
	bool redLight = false; // left before the green
	bool dsqBar = false;   // too fast without the central reinforcement bar
	int lane = 0;          // 0 = left, 1 = right

	bool Dsq() const { return redLight || dsqBar; }
	float ElapsedTime() const { return tFinish - tRoll; } // counts once he has finished
};

/// Times the riders of a drag race, between the physics steps.
class DragTiming {
public:
	static constexpr float RolloutM = 0.15f, SixtyFtM = 18.288f, TrapM = 20.1168f; // 60 ft and 66 ft
	static constexpr float BarLimitKmh = 125;

	void Enter(const AllodolaRoadController& rider);
	void Green() { fixedClock = 0; }
	enum class Phase { BeforeGreen, Running, Over };
	/// After the riders have moved. `strip` shows the results and may be null.
	void Step(float dt, Phase phase, const TrackPath& track, DragStrip* strip, const RaceNotice& tellPlayer);
	const DragRun* Run(const AllodolaRoadController& rider) const; // null = he isn't timed

	std::string DragDebug() const; // a line for each run, for development

	/// Sets `time` when the way from s0 to s1, between t0 and t1, passes the mark for the first time.
	static void Cross(float s0, float s1, float t0, float t1, float mark, float& time);

private:
	void Time(const AllodolaRoadController& rider, DragRun& run, float dt, float finishM, DragStrip* strip);

	std::map<const AllodolaRoadController*, DragRun> runs;
	float fixedClock = 0; // s, counted in physics steps
};

} // namespace Torvella::AllodolaSim
