#pragma once

namespace Torvella::Cloud {

void ConnectOnline();
/// What runs for the whole game: the coin wallet and the error reporter. After the first scene.
void BootOnline();

} // namespace Torvella::Cloud
