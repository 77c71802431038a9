#pragma once

#include "engine/rays/triangle_tree.h"
#include "item.h"

/// Shadows in corners and under things, kept in `Item::Coat::open`.
namespace Torvella::Models {

/// All that hides light, of the coats that the condition picks.
Engine::TriangleTree Together(const std::vector<Item>& items,
							  const std::function<bool(const Item&, const Item::Coat&)>& which);

/// Measures how open to the light a coat's points are; what is further away than `reach` mm hides nothing.
void Darken(Item::Coat& coat, const Engine::TriangleTree& tree, float reach);
/// The same for large glossy panels, on which every blotch shows: measured finely, and at the points themselves.
void DarkenEvenly(Item::Coat& coat, const Engine::TriangleTree& tree, float reach);

} // namespace Torvella::Models
