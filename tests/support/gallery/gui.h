#pragma once

namespace Torvella::Tests {

/// Fills the active scene with a page that shows every control of the immediate-mode GUI; all of them work.
void FillGuiGallery();
/// The same for the kit of the older screens: every tone in every state, texts, panel, a list, the guide's arrow.
void FillGameKitGallery();

} // namespace Torvella::Tests
