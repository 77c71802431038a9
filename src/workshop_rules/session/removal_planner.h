#pragma once

#include <optional>
#include <set>

#include "data/rules/blueprint.h"

/// Which mounted parts stand in the way when another one comes off, and in what order they go. The blueprint knows
/// little of this; the text resource `Resource` lists the parts that the engine stand shows and what blocks each of
/// them.
namespace Torvella::AllodolaSim::RemovalPlanner {

/// Lines "G;node" (has a model on the stand) and "B;node;blocker;variant;variant" (counts while both variants are
/// mounted; empty = always). "#" begins a comment.
inline constexpr std::string_view Resource = "AllodolaSim/EngineM1/RemovalBlockers";

/// Versions of the mounted parts, as `WorkshopSession::ActiveVariants` gives them. Null means all of them at once.
using Variants = std::set<std::string>;

bool Available();
bool HasGeometry(std::string_view nodeId);
/// The part on which a small one comes off and goes back on, without a step of its own.
std::optional<std::string> CarrierOf(std::string_view nodeId);
std::vector<std::string> CarriedBy(std::string_view carrierId); // the other way round

bool Later(const PartNode& node, const PartNode& than); // in the order of assembly
std::vector<NodePtr> Blockers(const VehicleBlueprint& blueprint, const AssemblyProgress& progress, const PartNode& node,
							  const Variants* active);
bool CanRemove(const VehicleBlueprint& blueprint, const AssemblyProgress& progress, const PartNode& node,
			   const Variants* active, std::string& reason);

/// What must come off to reach the targets, in that order. Targets without a model go to `automatic`: they take no
/// step.
std::vector<NodePtr> Plan(const VehicleBlueprint& blueprint, const AssemblyProgress& progress,
						  const std::vector<std::string>& targets, const Variants* active,
						  std::vector<NodePtr>& automatic);

void Reload(); // the next question reads the resource again

} // namespace Torvella::AllodolaSim::RemovalPlanner
