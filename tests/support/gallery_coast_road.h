#pragma once

namespace Torvella::Tests {

void RegisterCoastRoadGallery();

} // namespace Torvella::Tests
