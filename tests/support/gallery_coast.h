#pragma once

namespace Torvella::Tests {

void FillCoastPropsGallery();  // plants, boats and small things
void FillCoastHousesGallery(); // each variant, and its back behind it

} // namespace Torvella::Tests
