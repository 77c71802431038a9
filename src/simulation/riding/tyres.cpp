/*
 * Turns the mounted compound and the two stored pressures into factors that `Factors` multiplies
 * together. Pressures are limited to 1.2–2.4 bar before they enter a curve, and each curve's
 * pieces meet without a jump.
 */
#include "simulation/riding/tyres.h"

#include "simulation/engine/build_factory.h"

namespace Torvella::TireSystem {

static float Limited(float bar) { return std::clamp(bar, MinBar, MaxBar); }

PartPtr Installed(const SaveData& career, const OwnedVehicle* owned) {
	return AllodolaBuildFactory::Installed(career, owned, Fn);
}

CompoundGrip Compound(const PartData* tyre) {
	if (!tyre) return {};
	if (tyre->id == SportSoft) return {1.04f, 1.1f, "Sport Soft"};
	if (tyre->id == SemiSlick) return {1.15f, 0.97f, "Semi-Slick Drag"};
	if (tyre->id == Touring) return {1, 1, "Touring"};
	return {};
}

// An unset pressure becomes 1.9 bar, while a set but low one such as 0.5 becomes 1.2.
float Bar(float stored) { return stored > 0.1f ? Limited(stored) : DefaultBar; }

/// A soft rear tyre lays down more rubber, up to where it starts to squirm.
float PressureLong(float rearBar) {
	const float p = Limited(rearBar);
	if (p < 1.3f) return 1.08f - 0.3f * (1.3f - p);
	if (p <= 1.4f) return 1.08f;
	// Falls from 1.08 through 1 at 1.9 bar to 0.95 at 2.4; 1.65 bar gives 1.04.
	return p <= DefaultBar ? std::lerp(1.08f, 1.0f, (p - 1.4f) / (DefaultBar - 1.4f))
						   : std::lerp(1.0f, 0.95f, (p - DefaultBar) / (MaxBar - DefaultBar));
}

float PressureLat(float bar) {
	const float p = Limited(bar);
	// Full grip from 1.85 to 2 bar; 1.2 bar leaves 0.844 and 2.4 leaves 0.92.
	if (p < 1.85f) return 1 - 0.24f * (1.85f - p);
	return p <= 2 ? 1 : 1 - 0.08f * (p - 2) / 0.4f;
}

float PressureRoll(float frontBar, float rearBar) {
	const float mean = (Limited(frontBar) + Limited(rearBar)) / 2;
	// A mean of 1.6 bar gives 1.1; from 2.14 upwards the floor of 0.92 holds.
	return std::max(0.92f, 1 + (DefaultBar - mean) * 0.2f / 0.6f);
}

TyreFactors Factors(const SaveData& career, const OwnedVehicle* owned, const AllodolaVehicleState* state) {
	const CompoundGrip grip = Compound(Installed(career, owned).get());
	const float front = state ? Bar(state->tirePressFront) : DefaultBar;
	const float rear = state ? Bar(state->tirePressRear) : DefaultBar;
	// Only the rear pressure counts lengthwise, while sideways both tyres are averaged.
	return {grip.longitudinal * PressureLong(rear), grip.lateral * (PressureLat(front) + PressureLat(rear)) / 2,
			PressureRoll(front, rear)};
}

std::string_view Advice(bool dragRace) {
	return dragRace
			   ? "Drag: gomma Semi-Slick, posteriore 1,30–1,40 bar (impronta larga, parte senza pattinare)."
			   : "Costiera: gomma Sport Soft, 1,85–2,00 bar davanti e dietro (carcassa sostenuta, tiene in piega).";
}

} // namespace Torvella::TireSystem
