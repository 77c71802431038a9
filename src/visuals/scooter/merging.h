#pragma once

#include "engine/render/renderer.h"

namespace Torvella {

/// Draws all that is shown below a node as one mesh, for what will not move in itself again: hundreds of parts come
/// down to one draw for each material. The parts stay, but hidden; glass and what has properties of its own is drawn as
/// before. Equal models share their mesh, whatever their paint. Only those that cast `shadows` like this are merged.
/// In a room, parts of more than `mostTriangles` stay for themselves: far from the eye they are drawn more simply.
void MergeParts(Engine::Node& root, Engine::ShadowMode shadows = Engine::ShadowMode::On,
				size_t mostTriangles = SIZE_MAX);

} // namespace Torvella
