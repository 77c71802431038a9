#pragma once

#include "engine/core/node.h"
#include "visuals/room/department/plan.h"

namespace Torvella::AllodolaSim::RacingDepartmentDressing {

/// Floor, ceiling, glazed front, walls with their windows and pipes. Returns how many of them count as furnishing: the
/// front and every window.
int BuildShell(Engine::Node& root, const Plan& plan);

} // namespace Torvella::AllodolaSim::RacingDepartmentDressing
