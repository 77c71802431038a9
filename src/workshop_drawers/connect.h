#pragma once

namespace Torvella::AllodolaSim {

/// Sets what slides into the workshop's screen. Called once at start-up.
void ConnectWorkshopDrawers();

} // namespace Torvella::AllodolaSim
