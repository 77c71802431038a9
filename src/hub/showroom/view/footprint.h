#pragma once

#include "engine/render/renderer.h"

/// How a scooter stands on the ground. Its tyres are known by their names.
namespace Torvella::AllodolaSim {

bool IsTyre(const Engine::Renderer& renderer);

/// Puts a scooter over the middle of its parent, with its tyres so high above it; without tyres, its lowest point. The
/// parent must not be turned. Returns the scooter's box as its parent sees it; empty when nothing of it is shown.
Engine::Box StandOnParent(Engine::Node& scooter, float height);

} // namespace Torvella::AllodolaSim
