#pragma once

#include "data/catalogue/catalogue_records.h"

namespace Torvella {

/// What matters about a part, in a line or two. Italian.
std::string PartInfo(const PartData& part);

} // namespace Torvella
