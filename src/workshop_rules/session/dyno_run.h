#pragma once

#include <memory>
#include <string>
#include <vector>

#include "data/engine_words.h"

namespace Torvella::AllodolaSim {

class WorkshopSession;

enum class RunPhase { Idle, Running, Done, Failed };

/// The roller dyno under the player's scooter: a pull at full throttle in one gear up to the red line. It samples power
/// and torque and wears the engine like a ride does. Outside a pull the engine idles. One for each engine build: the
/// session makes a new one after every change.
class DynoRunSimulator : public std::enable_shared_from_this<DynoRunSimulator> {
public:
	static constexpr float StartRpm = 2500; // lowest start of a pull
	static constexpr float SampleStep = 100;
	static constexpr float RollerRadiusM = 0.2286f, RollerInertia = 14; // kg·m²

	explicit DynoRunSimulator(WorkshopSession& session);

	bool CanStart(std::string& reason) const;
	bool Start(); // tells the player when it can't
	void Step(float dt);
	void Abort(); // ends a pull as if it were complete

	// The last run as a faint curve behind the next ones.
	void SaveGhost();
	void ClearGhost();

	RunPhase phase = RunPhase::Idle;
	int gear = 3; // of the pull
	float rpm = 0, throttle = 0;
	float time = 0; // s since the pull began
	float clutchSlipPct = 0;
	float wheelOmega = 0;   // rad/s
	float overallRatio = 0; // turns of the engine for one of the wheel
	float peakCv = 0, peakCvRpm = 0, peakNm = 0, peakNmRpm = 0;
	std::vector<Vec2> cvPts, nmPts; // x = rpm of the roller, as the engine would turn
	std::string blockReason;        // why the last start was refused; Italian

private:
	std::string MissingPart() const; // without which no engine runs; empty = all are there
	void Idle(float dt);
	void TurnRollers(float dt, float clutchNm);
	void Sample(float rollerRpm, float torqueNm);
	void Finish(RunPhase end);

	WorkshopSession& s;
	float lastSampleRpm = 0;
	size_t partsSeen = size_t(-1); // mounted ones, when `inPieces` was worked out
	bool inPieces = false;
	float engineOmega = 0; // rad/s
};

} // namespace Torvella::AllodolaSim
