#pragma once

#include "data/career/career.h"

namespace Torvella::AllodolaSim {

/// Burrs of the porting bench, and the catalogue part that each belongs to.
enum class Burr { Square, SmallBall, Ball, Drum };
inline constexpr std::string_view BurrPartId[] = {"attrezzi_frese_quadre", "attrezzi_frese_sferiche",
												  "attrezzi_frese_sferiche", "attrezzi_tamburo_407"};

/// Does the career hold one that still cuts? Without a career every burr is there.
bool HasBurr(const SaveData* career, Burr burr);

} // namespace Torvella::AllodolaSim
