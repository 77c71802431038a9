#pragma once

namespace Torvella::Tests {

/// Fills the active scene with parts of every material on a workshop floor, under a warm key lamp and cool fill.
void FillMaterialsGallery();

} // namespace Torvella::Tests
