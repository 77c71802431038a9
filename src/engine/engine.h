#pragma once

#include "engine/render/graphics.h"

namespace Torvella::Engine {

/// Starts pictures, window messages, input, GUI and sound, and joins them to the frame loop. False when the pictures
/// can't be had; without a sound device the game runs on in silence. Headless there is no sound device either.
bool StartEngine(Graphics::Mode mode, int width, int height);
void StopEngine();

} // namespace Torvella::Engine
