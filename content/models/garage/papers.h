#pragma once

/// The calendar, the poster and the plates on the wall.
namespace Torvella::Models {

void AddPapers();

} // namespace Torvella::Models
