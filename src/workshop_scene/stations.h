#pragma once

#include "engine/core/node.h"

/// The workshop's furniture: seven stations around the lift, each with its tools.
namespace Torvella::AllodolaSim::Stations {

/// In the paint booth, hidden: a coat of paint over the cowl that stands there, for trying colours. The second one is
/// the part below the trim.
inline constexpr std::string_view TrialCoats[] = {"Prova_colore", "Prova_secondo_colore"};

struct Built {
	std::vector<Engine::Handle<Engine::Node>> anchors; // in the order of `WorkshopCameraRig::Station`
	Engine::Handle<Engine::Node> roller;               // of the dyno
	Engine::Handle<Engine::Node> engineStandRotor;
};
/// Around the lift of "Garage3D"; without a garage it builds a plain room first.
Built Build();

} // namespace Torvella::AllodolaSim::Stations
