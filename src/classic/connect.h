#pragma once

namespace Torvella {

/// Registers the classic garage's scene, and opens its porting bench for the workshop. Called once at start-up.
void ConnectClassic();

} // namespace Torvella
