#pragma once

namespace Torvella::AllodolaSim {

/// Sets what the workshop's rules ask of the master's notices and routes. Called once at start-up.
void ConnectAdvisor();

} // namespace Torvella::AllodolaSim
