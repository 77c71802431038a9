#pragma once

#include "simulation/engine/engine_build.h"

#include "data/catalogue/part_function.h"

/// What the air filter does to a two-stroke: more air gives power, wants a larger jet and lets in dirt.
namespace Torvella::IntakeAndAirFilterSystem {

struct Spec {
	std::string_view kind, name; // name in Italian
	float jetPoints = 0;         // main-jet points to add
	float powerFactor = 1, peakShift = 1;
	float dirtWearPerMin = 0; // wear by unfiltered air, % a minute
};

// clang-format off
inline constexpr Spec Stock      {"airbox",        "scatola filtro originale",        0, 1,     1,      0};
inline constexpr Spec AirboxMod  {"airbox_mod",    "airbox originale modificato",     3, 1.01f, 1,      0};
inline constexpr Spec AirboxFoam {"airbox_spugna", "airbox con filtro in spugna",     5, 1.02f, 1.005f, 0.02f};
inline constexpr Spec Cone       {"cono",          "filtro a cono in spugna",         8, 1.03f, 1.01f,  0.05f};
inline constexpr Spec Horn       {"tromboncino",   "tromboncino aperto",             12, 1.05f, 1.025f, 0.6f};
// clang-format on

inline constexpr std::string_view Fn = PartFunctions::AirFilter;

const Spec& ForPart(const PartData* filter); // Stock for no part
const Spec& Installed(const SaveData& career, const OwnedVehicle* owned);
/// How to jet after a change of filter, in Italian. `jet` is the main jet now; 0 = not known.
std::string Advice(const Spec& from, const Spec& to, int jet);

} // namespace Torvella::IntakeAndAirFilterSystem
