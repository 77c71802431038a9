#pragma once

namespace Torvella::Tests {

void FillCoastPropsGallery();  // plants, boats and small things
void FillCoastHousesGallery(); // each variant, and its back behind it

void FillDragStripGallery();     // 400 m, from the rider's seat at the start
void FillDragStripSideGallery(); // the same from the side

} // namespace Torvella::Tests
