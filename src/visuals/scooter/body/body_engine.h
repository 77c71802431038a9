#pragma once

#include "visuals/scooter/node_map.h"

/// Dresses the scooter's simple engine in the part models of the engine stand. Switched off: the scooter's own model
/// shows these parts, thinned.
namespace Torvella::AllodolaSim::AllodolaRealEngine {

inline bool Enabled = false;

bool Available();                                     // switched on, and the models are there
bool Apply(Engine::Node& root, const NodeMap& parts); // true = at least one part was mounted
void Remove(Engine::Node& root);

} // namespace Torvella::AllodolaSim::AllodolaRealEngine
