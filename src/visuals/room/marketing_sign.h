#pragma once

#include "engine/core/node.h"

/// The product's lit sign on the back wall of the workshop.
namespace Torvella::AllodolaSim::GarageMarketingSign {

/// Hung when first asked for, clear of what stands or hangs along the wall. Null without a garage or its back wall.
Engine::Node* Ensure();

} // namespace Torvella::AllodolaSim::GarageMarketingSign
