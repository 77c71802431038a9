#pragma once

#include "engine/core/maths.h"

namespace Torvella::Engine {

class Camera;

/// Draws what `Overlays` holds into the framebuffer bound, and empties it.
void DrawOverlays(Vec2 size);
/// What belongs to the camera alone, over its target's picture.
void DrawOverlaysOn(const Camera& camera);

} // namespace Torvella::Engine
