#pragma once

namespace Torvella::AllodolaSim {

/// Sets what the saved data asks of the screens: the way to another scene. Called once at start-up.
void ConnectUiInput();

} // namespace Torvella::AllodolaSim
