#pragma once

namespace Torvella::AllodolaSim {

/// Registers the race's scene and sets what lower folders ask of the rider's settings. Called once at start-up.
void ConnectRacing();

} // namespace Torvella::AllodolaSim
