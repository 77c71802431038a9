#pragma once

#include "field.h"
#include "garage.h"

/// The looks of the garage's surfaces, with textures drawn in code that repeat without a seam.
namespace Torvella::Models {

struct Look {
	Picture colour;
	Field heightMm;
};

/// In the order of `Surface`. White ones (sheet, plastic, paper, plaster) take their colour from the vertices.
std::vector<Engine::MaterialPtr> GarageMaterials();

/// One texture tile measures so many mm. Texture coordinates are a point's place on its face, in mm, divided by this.
float TileSizeMm(Surface surface);

/// Whether the texture has a direction (boards, brushed steel): u must run along a piece's longest side.
bool HasGrain(Surface surface);

/// Masonry takes no light from the game's lamps, which would burn spots into it: it shows as under so much light, less
/// what its points or the veil take away.
inline constexpr float MasonryLight = 1.25f;
inline bool IsMasonry(Surface surface) {
	return surface == Surface::Brick || surface == Surface::Plaster ||
		   (surface >= Surface::BackWall && surface <= Surface::Gate);
}

/// What the textures of floor and walls come to from afar.
inline constexpr Engine::Colour ConcreteColour{0.79f, 0.775f, 0.74f}, WallColour{0.92f, 0.91f, 0.88f};

/// Writes the textures of the shared materials that the stations' furniture wears.
void WritePaints(const std::filesystem::path& folder);

} // namespace Torvella::Models
