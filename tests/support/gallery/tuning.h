#pragma once

#include "data/career/workshop_state.h"
#include "visuals/scooter/vehicle_visual.h"

namespace Torvella::Tests {

/// A scooter as its owner made it.
struct Tune {
	std::string_view name;
	std::vector<std::string> parts; // of the catalogue
	std::shared_ptr<AllodolaVehicleState> state = std::make_shared<AllodolaVehicleState>();
};
const Tune& TuneNamed(std::string_view name); // "Stock", "Street", "Racer"
VehicleVisual& ShowTuned(const Tune& tune);
void ApplyTune(VehicleVisual& scooter, const Tune& tune);

/// Registers scenes that show them: "Tuning_Racer_Right", "Tuning_Racer_Left", and each add-on from near.
void RegisterTuningGallery();

} // namespace Torvella::Tests
