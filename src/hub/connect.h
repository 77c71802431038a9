#pragma once

namespace Torvella::AllodolaSim {

/// Registers the scene in which the game starts. Called once at start-up.
void ConnectHub();

} // namespace Torvella::AllodolaSim
