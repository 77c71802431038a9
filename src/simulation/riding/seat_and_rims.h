#pragma once

#include "data/career/career.h"

#include "data/catalogue/part_function.h"

/// What another seat and other rims do to the scooter's weight and to the turning mass of its wheels. `owned` and parts
/// may be null.
namespace Torvella {

namespace SeatSystem {

inline constexpr std::string_view Fn = PartFunctions::Seat;
inline constexpr std::string_view Stock = "sella_dieffe_sella_lunga_biposto_con_serratura";

PartPtr Installed(const SaveData& career, const OwnedVehicle* owned);
float MassDelta(const SaveData& career, const OwnedVehicle* owned); // kg more than with the stock seat

} // namespace SeatSystem

namespace WheelSystem {

inline constexpr std::string_view FnRim = PartFunctions::Rims;
inline constexpr float AlloySavingKg = 0.85f; // a wheel
inline constexpr float RimRadiusM = 0.127f;
inline constexpr float AlloyPrecision = 0.02f; // that the chassis gains

PartPtr InstalledRim(const SaveData& career, const OwnedVehicle* owned);
bool IsAlloy(const PartData* rim);
float MassDelta(const SaveData& career, const OwnedVehicle* owned); // kg, both wheels
float InertiaSavingPerWheel(const PartData* rim);                   // kg·m²
/// Which tyre model is shown: 1 touring, 2 sport, 3 semi-slick, 0 the scooter's own.
int TireKind(const PartData* tyre);

} // namespace WheelSystem

} // namespace Torvella
