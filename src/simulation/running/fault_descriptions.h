#pragma once

#include "data/career/workshop_state.h"
#include "simulation/engine/engine_build.h"

/// What the player is told about his engine: every fault in five Italian texts, and what the spark plug looks like.
/// Both are the texts of `EngineDiagnosticsAndFailureSystem`, which offers them under the same names.
namespace Torvella {

enum class PlugColor { NotRead, White, LightGrey, Hazelnut, DarkBrown, BlackWet, Fused };

struct SparkPlugReading {
	PlugColor color = PlugColor::NotRead;
	Colour rgb; // in which the electrode is drawn
	std::string electrode, verdict, advice;
	float avgAfr = 0;
	FaultType fault = FaultType::None; // to put right; none also where no jet helps: it only idled, or air leaks in
};

namespace FaultDescriptions {
/// A new report with only the fault and its texts. A fault without texts gets its name as title.
DiagnosisPtr Describe(FaultType fault, const EngineBuild& build);
/// Then a lean mixture comes from a leak, and a larger jet would not help.
bool JetIsLargeEnough(const EngineBuild& build);
/// So far may squish and advance miss their target before a full throttle holes the piston.
inline constexpr float SquishToleranceMm = 0.05f, AdvanceToleranceDeg = 1.5f;
bool SquishTooLow(const EngineBuild& build);
bool AdvanceTooHigh(const EngineBuild& build);
/// And so far the other way before it is reported.
inline constexpr float WideSquishToleranceMm = 0.15f, LateAdvanceToleranceDeg = 3;
/// Which of the two would hole it, and where that is put right; empty = neither.
std::string WhatHolesThePiston(const EngineBuild& build);
/// `state` may be null: nothing to read.
SparkPlugReading ReadPlug(const AllodolaVehicleState* state, const EngineBuild& build);
} // namespace FaultDescriptions

} // namespace Torvella
