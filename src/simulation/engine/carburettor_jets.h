#pragma once

#include "data/rules/rule_database.h"
#include "simulation/engine/engine_build.h"

/// Which jets a carburettor takes, and which the engine needs.
namespace Torvella::AllodolaBuildFactory {

float ChokeMm(const PartData* carburettor);
struct CarbJets {
	std::string_view family;
	int max, lo, hi; // main jet and its range
	int min, starter;
	std::string_view minText, needle, scale;
	std::vector<std::string> partIds;
	std::vector<float> sizeMm; // choke sizes…
	std::vector<int> sizeMax;  // …and the main jet for each
	int MaxFor(float chokeMm) const;
	std::string Range() const;
	std::string Min() const;
};
const std::vector<CarbJets>& CarbJetData();
const CarbJets* CarbJetTable(const PartData* carburettor);
LevelPtr JetReferenceLevel(const AllodolaSimDatabase* database, const PartData* carburettor);
float LevelPeakRpm(const ElaborationLevel& level);
float JetNeededBase(const AllodolaSimDatabase* database, const EngineBuild& build);
float JetNeeded(const AllodolaSimDatabase* database, const EngineBuild& build);
void ApplyJet(const AllodolaSimDatabase* database, const EngineBuild& build, int jet);

} // namespace Torvella::AllodolaBuildFactory
