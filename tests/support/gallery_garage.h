#pragma once

namespace Torvella::Tests {

/// Registers scenes for looking at the workshop's room without its screen: "Garage_Station_0" … "Garage_Station_6" as
/// the player first sees each of the seven stations, "Garage_Door", "Garage_Windows", "Garage_Corner" and
/// "Garage_Bench".
void RegisterGarageGallery();

} // namespace Torvella::Tests
