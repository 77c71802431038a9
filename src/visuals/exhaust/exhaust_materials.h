#pragma once

#include "engine/render/material.h"

/// What exhausts are made of: paints, bare and brushed metal, carbon, the colours that heat leaves beside a weld.
namespace Torvella::AllodolaSim::ExhaustMaterials {

/// One material for each Italian key ("cromo"), shared by all exhausts; plain grey for a key that nobody knows.
Engine::MaterialPtr Get(std::string_view key);

// Both repeat without a seam.
Engine::TexturePtr Brushed(float lo, float hi, int seed); // grain along v, between two greys 0..1
Engine::TexturePtr Twill3K();                             // woven carbon

} // namespace Torvella::AllodolaSim::ExhaustMaterials
