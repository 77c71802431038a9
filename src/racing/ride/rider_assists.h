#pragma once

#include <string>

#include "data/career/save_slots.h"

/// The help that the player has chosen for riding. Each is one stored preference; setting it stores it at once.
namespace Torvella::AllodolaSim {

namespace ClutchSettings {
inline constexpr const char* Key = "AllodolaSim.ClutchMode";
ClutchMode Mode();
void SetMode(ClutchMode mode);
ClutchMode Next(ClutchMode mode);
std::string Label(ClutchMode mode); // Italian
std::string Help(ClutchMode mode);
} // namespace ClutchSettings

namespace SteerSettings {
inline constexpr const char* Key = "AllodolaSim.SteerAssist";
bool Assist();
void SetAssist(bool on);
} // namespace SteerSettings

namespace GearboxSettings {
inline constexpr const char* Key = "AllodolaSim.AutoGearbox";
bool Auto(); // offered in free rides only
void SetAuto(bool on);
} // namespace GearboxSettings

} // namespace Torvella::AllodolaSim
