#pragma once

#include "data/career/career.h"

namespace Torvella::AllodolaSim {

/// Those of the assembly's optional nodes that the scooter's parts open.
std::vector<std::string> GatesOf(const SaveData& career, const OwnedVehicle* scooter);

} // namespace Torvella::AllodolaSim
