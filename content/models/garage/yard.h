#pragma once

#include "field.h"

namespace Torvella::Models {

/// What is seen through the dirty panes, as large as it looks on them: y is the height above the floor.
Picture Yard(Grid grid);

/// From here up the picture has nothing but sky, which the skylights show. As shares of its width.
inline constexpr float SkyFrom = 0.33f, SkyTo = 0.495f;

} // namespace Torvella::Models
