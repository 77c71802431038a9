#pragma once

#include <string>
#include <vector>

#include "engine/core/routine.h"

/// What the guide's window offers beside the next step. Without a session nothing happens; how it went is told through
/// the session.
namespace Torvella::AllodolaSim::GuideTools {

/// Components that are often replaced, by number.
inline constexpr int ReplaceCount = 6;
extern const char* const ReplaceNames[ReplaceCount];    // Italian
std::vector<std::string> ReplaceTargets(int component); // the nodes that come off for it
int StartReplace(int component);                        // how many nodes must come off; -1 = no session

void Gasket(int direction); // mounts the next thinner (-1) or thicker (+1) base gasket

/// Sends the crankcase out, or does the first operation that the mounted cylinder still lacks; that takes a moment.
Engine::Routine Machining();

} // namespace Torvella::AllodolaSim::GuideTools
