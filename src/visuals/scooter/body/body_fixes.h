#pragma once

#include "visuals/scooter/node_map.h"

/// Lifts parts of the scooter's model to where the body probe says that they belong. Once for each new model.
namespace Torvella::AllodolaSim::AllodolaBodyFixes {

inline constexpr std::string_view NoseName = "Nasello_Copristerzo";
inline constexpr float TubeBack = 0.015f;      // m
inline constexpr float TubeScale = 0.8181818f; // nine elevenths

/// `front`: also slims the steering tube and puts a painted cover with a horn grille in front of it.
void Apply(Engine::Node* root, const NodeMap& parts, bool front = false);

} // namespace Torvella::AllodolaSim::AllodolaBodyFixes
