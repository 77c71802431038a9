#pragma once

#include "workshop_rules/session/workshop_session.h"

/// Engines on the bench, each in a workshop of its own that is never saved.
namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

constexpr float StepS = 0.02f; // of all runs that don't say otherwise

/// A scooter set up to a tuning level, complete and ready to run; with a rider, to his taste.
SessionPtr TempSession(const DatabasePtr& db, const LevelPtr& lv, const RiderPtr& ai = nullptr);
SessionPtr TempSessionOil(const DatabasePtr& db, const LevelPtr& lv, float oilPercent);
/// With one more part.
SessionPtr TempSessionPart(const DatabasePtr& db, const LevelPtr& lv, const std::string& partId);

/// A pull on the dyno: peak power in CV, or -1 when it does not start.
float DynoRun(WorkshopSession& w, int gear, float maxSeconds);
std::string_view PhaseName(const DynoRunSimulator& dyno); // how it ended
/// Full throttle at peak power on a long straight. True = the engine seized.
bool RoadSoak(WorkshopSession& w, float seconds);

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
