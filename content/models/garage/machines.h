#pragma once

#include "room.h"

/// Machine tools that stand on the floor, each on its group's origin with its front towards +z.
namespace Torvella::Models {

void AddPillarDrill(const Group& drill);
void AddGrinder(const Group& grinder); // on its pedestal
void AddPress(const Group& press);     // hydraulic, for bearings and crankshafts

} // namespace Torvella::Models
