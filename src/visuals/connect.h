#pragma once

namespace Torvella::AllodolaSim {

/// Sets how the marketplace's photographer gets a vehicle to photograph. Called once at start-up.
void ConnectVisuals();

} // namespace Torvella::AllodolaSim
