#pragma once

namespace Torvella::Tests {

/// Stretches of the coastal road, from the rider's seat and from outside.
void RegisterCoastRoadGallery();

} // namespace Torvella::Tests
