#pragma once

namespace Torvella::Tests {

/// Fills the active scene with parts of every material on a workbench, under a warm lamp and cool windows.
void FillMaterialsGallery();

} // namespace Torvella::Tests
