#pragma once

#include "visuals/scooter/node_map.h"

namespace Torvella::AllodolaSim::AllodolaFrontFender {

/// Replaces the model's front mudguard by sheet metal drawn round its tyre, with a chrome collar for the steering tube.
/// Nothing happens without mudguard, tyre or body probe.
void Apply(Engine::Node& root, const NodeMap& parts);

} // namespace Torvella::AllodolaSim::AllodolaFrontFender
