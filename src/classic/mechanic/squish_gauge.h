#pragma once

#include "simulation/engine/engine_build.h"

namespace Torvella {

/// The gap between piston and head, measured with a piece of lead wire, and what to do about it.
namespace SquishMeasurementTool {

inline constexpr std::string_view ToolPartId = "tool_squish_kit";

bool HasTool(const SaveData& career);
float Measure(const EngineBuild& build, int seed);          // mm, within 0.02; another seed for each measurement
void Optimal(const PartData& engine, float& lo, float& hi); // mm
std::string Verdict(const EngineBuild& build, float readingMm);
/// The base gasket that brings the gap nearest to the middle of the best; null when none fits the vehicle.
PartPtr SuggestGasket(const VehicleData& vehicle, const PartData& engine);

} // namespace SquishMeasurementTool

} // namespace Torvella
