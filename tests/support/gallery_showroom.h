#pragma once

namespace Torvella::Tests {

/// Registers "Gallery_Showroom", the hub's showroom with the player's scooter alone, and "Gallery_ShowroomFull", with
/// six others parked around it.
void RegisterShowroomGallery();

} // namespace Torvella::Tests
