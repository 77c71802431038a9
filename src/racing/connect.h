#pragma once

namespace Torvella::AllodolaSim {

/// Sets what the folders below ask of the races. Called once at start-up.
void ConnectRacing();

} // namespace Torvella::AllodolaSim
