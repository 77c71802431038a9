#pragma once

#include "simulation/riding/chassis.h"
#include "visuals/scooter/model_parts.h"

/// The tuned front end: what the disc brake's kit and the gas shock absorber put in the place of the model's own fork,
/// link, spring and drum.
namespace Torvella::AllodolaSim::AllodolaFrontEnd {

// Groups on the scooter: what stands still, what turns with the wheel, what turns with the handlebar.
inline constexpr std::string_view StaticName = "Avantreno_Procedurale", SpinName = "Avantreno_Rotante",
								  BarName = "Avantreno_Manubrio";

/// Shows what is fitted, or the model's own front end. `root`, the scooter, may be null.
void Apply(Engine::Node* root, const ChassisSetup& setup);

/// One part for the shop's window; false for a function that is none of the front end's.
bool BuildPreview(Engine::Node& root, std::string_view function);

} // namespace Torvella::AllodolaSim::AllodolaFrontEnd
