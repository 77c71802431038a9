#pragma once

#include <span>

#include "engine/render/renderer.h"

/// The shapes of tyres and rims. Each is built round its parent's x axis, the axle; radii and widths are in the
/// parent's units. Meshes are shared by all wheels of a size.
namespace Torvella::WheelSystem {

/// `kind`: 1 touring, 2 sport with yellow stripes, 3 semi-slick. `rubber` may be null. `beadRatio`: inner radius by
/// outer.
Engine::Node& BuildTire(Engine::Node& parent, int kind, float radius, float width, Engine::MaterialPtr rubber,
						float beadRatio);
Engine::MeshPtr TireMesh(int kind, float radius, float width, float beadRatio);
/// Is the tread cut there? `weight`: 0 in the middle, ±1 at its shoulders; `ring`: 0..191 round the tyre.
bool Groove(int kind, float weight, int ring);

/// `rimId`: of the catalogue part, whose ending tells the colour; empty = five silver spokes. `tint`: a name of
/// `RimColors` that goes before it.
Engine::Node& BuildRim(Engine::Node& parent, std::string_view rimId, float radius, float width, float hubRadius,
					   std::string_view tint);

/// A profile turned about the axle, in flat faces. Points: place along the axle, radius. Either direction will do.
Engine::MeshPtr Lathe(std::span<const Engine::Vec2> profile, int segments, const std::string& key);

} // namespace Torvella::WheelSystem
