#pragma once

#include "data/career/workshop_state.h"

#include "data/catalogue/part_function.h"

/// Tyre compounds and pressures, as factors on the ride. Pressures are bar; 0.1 or less means "not set".
namespace Torvella::TireSystem {

inline constexpr std::string_view Fn = PartFunctions::Tyres; // where tyres are mounted
inline constexpr std::string_view Touring = "gomme_touring_stradale", SportSoft = "gomme_sport_soft",
								  SemiSlick = "gomme_semislick_drag";
inline constexpr float MinBar = 1.2f, MaxBar = 2.4f, DefaultBar = 1.9f, StepBar = 0.05f;

struct CompoundGrip {
	float longitudinal = 1, lateral = 1;
	std::string_view label = "di serie"; // Italian
};
struct TyreFactors {
	float longitudinal = 1, lateral = 1, rolling = 1;
};

// `owned`, `tyre` and `state` may be null.
PartPtr Installed(const SaveData& career, const OwnedVehicle* owned);
CompoundGrip Compound(const PartData* tyre);
TyreFactors Factors(const SaveData& career, const OwnedVehicle* owned, const AllodolaVehicleState* state);
std::string_view Advice(bool dragRace); // Italian

float Bar(float stored); // what a stored pressure amounts to
float PressureLong(float rearBar);
float PressureLat(float bar); // of one tyre
float PressureRoll(float frontBar, float rearBar);

} // namespace Torvella::TireSystem
