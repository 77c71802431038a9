#pragma once

#include "engine/core/routine.h"
#include "racing/ride/ai_rider.h"

namespace Torvella::AllodolaSim {

/// Before a race the master tries every primary drive of the catalogue in a simulated run of the player's scooter, and
/// says with which one he would start. The work is spread over many frames.
class RaceSetupAdvisor {
public:
	struct Question {
		RacePtr race;
		SavePtr career;
		OwnedVehiclePtr vehicle;
		StatePtr state;
		DatabasePtr database;
		TrackPtr coastTrack; // null for drag races
	};
	/// To be run on a component that lives no longer than this.
	Engine::Routine Compute(Question question);

	std::string text; // the advice, in Italian
	bool done = false;
	std::string bestPrimary; // "27/69"
	float bestTime = 0;      // s; without a valid one, the largest float
	float currentTime = 0;   // the same, with the mounted primary
	float topKmh = 0;        // with the best one

	struct Option {
		std::string label;
		float ratio = 0;
		float time = std::numeric_limits<float>::max(); // s; so = it didn't arrive
		float top = 0;                                  // km/h
		bool Valid() const { return time < std::numeric_limits<float>::max(); }
	};
	/// The mounted primary first.
	static std::vector<Option> Options(const SaveData& career, const OwnedVehicle& vehicle);
	/// `upshiftRpm`: from each gear to the next one.
	static std::string Format(const Question& question, const std::vector<Option>& options, size_t best,
							  const EngineBuild& build, const std::vector<float>& upshiftRpm);
};

} // namespace Torvella::AllodolaSim
