#pragma once

#include "data/catalogue/catalogue_records.h"
#include "visuals/scooter/node_map.h"

namespace Torvella::AllodolaSim::ArtisanalExhaust3DBuilder {

/// The node that carries a scooter's exhaust.
inline constexpr std::string_view OnScooter = "Scarico_Artigianale_Telaio";

/// The exhaust of the scooter that the player works on; null = none is installed.
PartPtr InstalledOnActiveVehicle();

/// Takes the exhaust off a scooter's model and fits another, led from this model's cylinder to beside its wheel.
/// `root`: what carries the scooter, with its right, up and forward axes; `parts`: the model's. Null, with nothing
/// changed, when there is no rear wheel to measure from.
Engine::Node* ApplyToAllodola(Engine::Node* root, const NodeMap& parts, const PartData* exhaust);

} // namespace Torvella::AllodolaSim::ArtisanalExhaust3DBuilder
