#pragma once

#include "data/career/workshop_state.h"
#include "simulation/engine/engine_build.h"

namespace Torvella::AllodolaSim {

class WorkshopSession;

/// What the scooter will become with the parts that the player has picked for a project, before any of them is mounted.
namespace MaestroProjectAnalyst {

struct Result {
	float ccNow = 0, ccNew = 0;
	float cvNow = 0, cvNew = 0; // at the peak
	float rpmNew = 0;           // of the peak
	float torqueNew = 0;        // Nm at the peak
	float clutchNm = 0;         // that the clutch will hold
	std::string level;          // how far the engine is tuned, in words
	std::string titleNew;
	std::vector<std::string> advice; // Italian: what else would make it balanced
	bool Balanced() const { return advice.empty(); }
};

/// Tries the items on a copy of the scooter. Jet and squish are those that a new part has until the player sets them.
Result Analyze(const WorkshopSession* session, const std::vector<ItemPtr>& items);
/// The peak in CV, now and with a part of the catalogue mounted and nothing else changed.
struct Peaks {
	float now = 0, with = 0;
};
Peaks TryOn(const SaveData& career, const OwnedVehicle& owned, const AllodolaVehicleState* state, const PartData& part);
std::string Text(const Result& result, int pieces); // for the player

float PeakCv(const EngineBuild& build, float& atRpm);
std::string Level(float cv, float cc);
/// " (in Negozio: …)" with the two best parts that pass the test; empty when there is none.
std::string Suggest(const VehicleData* vehicle, PartCategory category, const std::function<bool(const PartData&)>& test,
					const std::function<float(const PartData&)>& score);

} // namespace MaestroProjectAnalyst

} // namespace Torvella::AllodolaSim
