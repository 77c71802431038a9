#pragma once

#include "garage.h"

/// The looks of the garage's surfaces, with textures drawn in code that repeat without a seam.
namespace Torvella::Models {

/// In the order of `Surface`. White ones (sheet, plastic, paper, plaster) take their colour from the vertices.
std::vector<Engine::MaterialPtr> GarageMaterials();

/// One texture tile measures so many mm. Texture coordinates are a point's place on its face, in mm, divided by this.
float TileSizeMm(Surface surface);

/// Whether the texture has a direction (boards, brushed steel): u must run along a piece's longest side.
bool HasGrain(Surface surface);

/// What time did to a place in the room, too large for a texture that repeats: oil and tyre marks on the floor, damp
/// and soot on the walls. Multiply the colour with it.
Engine::Colour Weathering(Surface surface, Point3 at);

/// Writes the textures of the shared materials that the stations' furniture wears.
void WritePaints(const std::filesystem::path& folder);

} // namespace Torvella::Models
