#pragma once

#include <functional>

#include "engine/render/texture.h"

namespace Torvella {

/// A texture drawn pixel by pixel, row 0 at the bottom. Colours are in display space, 0..1.
Engine::TexturePtr PaintTexture(std::string name, int width, int height, Engine::Texture::Options options,
								const std::function<Engine::Colour(int x, int y)>& colourAt);

} // namespace Torvella
