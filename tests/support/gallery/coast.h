#pragma once

namespace Torvella::Tests {

void FillCoastPropsGallery();  // plants, boats and small things
void FillCoastHousesGallery(); // each variant, and its back behind it
void FillCoastTexturesGallery();
void FillCoastEveningGallery(); // sky and sea from a road under cliffs

void FillDragStripGallery();     // 400 m, from the rider's seat at the start
void FillDragStripSideGallery(); // the same from the side

} // namespace Torvella::Tests
