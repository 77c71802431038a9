#pragma once

namespace Torvella::Cloud {

void ConnectOnline();
/// What runs for the whole game: the coin wallet and the error reporter. After the first scene.
void BootOnline();
/// As at the start of the program; for tests that play the game several times.
void ForgetOnline();

} // namespace Torvella::Cloud
