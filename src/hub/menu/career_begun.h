#pragma once

namespace Torvella::AllodolaSim {

/// Start-up always opens a career, before the player has asked for one. It counts as begun once he has chosen it, or
/// done anything in it.
bool CareerBegun(int slot);

} // namespace Torvella::AllodolaSim
