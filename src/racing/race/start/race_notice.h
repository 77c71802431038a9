#pragma once

#include <functional>
#include <string>

namespace Torvella::AllodolaSim {

/// Tells the player something on the dashboard, in Italian, for so many seconds.
using RaceNotice = std::function<void(const std::string& text, float seconds)>;

/// For what must be read at once: what would stay longer waits in the master's notices.
inline constexpr float RaceNoticeOnRoadS = 3.5f;

} // namespace Torvella::AllodolaSim
