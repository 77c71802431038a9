#pragma once

#include "data/career/career.h"

namespace Torvella::AllodolaSim {

/// Burrs of the porting bench.
enum class Burr { Square, SmallBall, Ball, Drum };

/// Does the career hold one that still cuts? Without a career every burr is there.
bool HasBurr(const SaveData* career, Burr burr);

} // namespace Torvella::AllodolaSim
