#pragma once

namespace Torvella::Tests {

/// Fills the active scene with a page that shows every control of the immediate-mode GUI; all of them work.
void FillGuiGallery();

} // namespace Torvella::Tests
