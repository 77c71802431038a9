#pragma once

#include <functional>
#include <string>

namespace Torvella::AllodolaSim {

/// Tells the player something on the dashboard, in Italian, for so many seconds.
using RaceNotice = std::function<void(const std::string& text, float seconds)>;

} // namespace Torvella::AllodolaSim
