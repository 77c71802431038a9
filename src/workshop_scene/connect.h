#pragma once

namespace Torvella::AllodolaSim {

/// Registers the workshop's scene, and sets what the rules ask of its screen. Called once at start-up.
void ConnectWorkshopScene();

} // namespace Torvella::AllodolaSim
