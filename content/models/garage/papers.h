#pragma once

/// The calendar and the poster on the wall.
namespace Torvella::Models {

void AddPapers();

} // namespace Torvella::Models
