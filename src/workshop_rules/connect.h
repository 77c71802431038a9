#pragma once

namespace Torvella::AllodolaSim {

/// Sets what the save slots ask of the workshop: the scooter's title and the switch of the master's guidance. Called
/// once at start-up.
void ConnectWorkshopRules();

} // namespace Torvella::AllodolaSim
