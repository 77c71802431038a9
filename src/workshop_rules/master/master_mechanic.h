#pragma once

#include "data/career/career.h"
#include "data/career/workshop_state.h"
#include "data/rules/rule_database.h"

namespace Torvella::AllodolaSim {

class WorkshopSession;

enum class CompatLight { Green, Yellow, Red };

/// How a part of the shop suits the scooter as it is now.
struct ShopVerdict {
	CompatLight light = CompatLight::Green;
	std::vector<std::string> reasons; // Italian, the most telling first
	std::vector<std::string> specs;   // the part's own figures, a line each

	void Raise(CompatLight raised, std::string reason); // the light never gets better again
	std::string Headline() const;
};

/// The master mechanic's judgement: what fits, what may be mounted next, what is risky in a race. All texts are Italian
/// and go back to the caller. `owned` and `state` may be null unless a line says otherwise.
namespace MasterMechanicAdvisor {

// Does he guide the player's steps? Kept from run to run.
bool Enabled();
void SetEnabled(bool on);

// Parts in the shop.
ShopVerdict Evaluate(const PartData* part, const SaveData& career, const OwnedVehicle* owned,
					 const AllodolaVehicleState* state);
std::vector<std::string> Specs(const PartData* part);
float PeakTorqueEstimate(const PartData* cylinder); // Nm; 0 = unknown
std::string MachiningName(const std::string& machiningId);
/// The stroke in mm of the crank that the cylinder wants in place of the present one; 0 = that one suits it.
float MissingStroke(const SaveData& career, const OwnedVehicle* owned, const PartData& cylinder);

// Assembly.
/// May the node go on, as far as crank, cylinder and crankcase suit each other? If not, `reason` says why.
bool MountCheck(const PartNode& node, const SaveData& career, const OwnedVehicle* owned,
				const AllodolaVehicleState* state, std::string& reason);
std::string StepAdvice(const PartNode* node, const GarageEnvironment* garage); // null = nothing left to mount

/// The gravest danger to this engine in a race; empty when there is none.
std::string RaceRisk(const WorkshopSession* session);

// Tuning levels.
LevelPtr RecommendForCv(const AllodolaSimDatabase& database,
						float targetCv); // the first that reaches it, else the last
std::string LevelSummary(const ElaborationLevel& level);

std::string F1(float value); // with at most one decimal

} // namespace MasterMechanicAdvisor

} // namespace Torvella::AllodolaSim
