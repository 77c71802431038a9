#pragma once

#include "data/rules/rule_database.h"

namespace Torvella::AllodolaSim {

/// What came of mounting a node.
struct InstallResult {
	bool ok = false;
	TorqueVerdict torque = TorqueVerdict::NotRequired;
	std::string message;                 // Italian
	std::optional<std::string> toolUsed; // wrench; nothing without a torque window and for most refusals
};

/// May a node go on or come off, and was it tightened well? Pure rules on a blueprint and what is installed.
namespace AssemblyRules {

bool PhaseComplete(const VehicleBlueprint& blueprint, const AssemblyProgress& progress, int phase);
bool CanInstall(const VehicleBlueprint& blueprint, const AssemblyProgress& progress, const PartNode& node,
				const GarageEnvironment* garage, std::string& reason);
bool CanRemove(const VehicleBlueprint& blueprint, const AssemblyProgress& progress, const PartNode& node,
			   std::string& reason);
InstallResult Install(const VehicleBlueprint& blueprint, AssemblyProgress& progress, const GarageEnvironment* garage,
					  const PartNode& node, float torqueNm, bool orientationOk);
/// Brings a factory assembly into line with its gates: nodes that they open are on, nodes that they close are off.
void MatchToGates(const VehicleBlueprint& blueprint, AssemblyProgress& progress);

} // namespace AssemblyRules

} // namespace Torvella::AllodolaSim
