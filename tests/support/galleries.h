#pragma once

namespace Torvella::Tests {

/// Registers scenes that show what the engine can do: "Gallery_Materials", "Gallery_Ui", "Gallery_Gui". They are not in
/// the game's own list.
void RegisterGalleries();

} // namespace Torvella::Tests
