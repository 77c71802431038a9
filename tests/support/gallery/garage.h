#pragma once

namespace Torvella::Tests {

/// Registers scenes for looking at the workshop's room without its screen: "Garage_Station_0" … "Garage_Station_6" as
/// the player first sees each of the seven stations, "Garage_Door", "Garage_Windows", "Garage_Corner",
/// "Garage_Bench", and from near "Garage_Vice", "Garage_Porting", "Garage_Dyno", "Garage_Jig" and "Garage_Booth".
void RegisterGarageGallery();

} // namespace Torvella::Tests
