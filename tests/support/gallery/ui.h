#pragma once

namespace Torvella::Tests {

/// Fills the active scene with a page that shows every control, text style, layout and scroll view of the canvas UI.
void FillUiGallery();

} // namespace Torvella::Tests
