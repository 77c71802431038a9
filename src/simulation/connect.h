#pragma once

namespace Torvella {

/// Sets what the saved data asks of the simulation: a new career's scooter, set up to its first tuning level. Called
/// once at start-up.
void ConnectSimulation();

} // namespace Torvella
