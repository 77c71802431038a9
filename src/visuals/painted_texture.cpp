/*
 * Turns a colour function into RGBA bytes, four to a pixel, and makes a texture of them.
 */
#include "visuals/painted_texture.h"

namespace Torvella {

using namespace Engine;

TexturePtr PaintTexture(std::string name, int width, int height, Texture::Options options,
						const std::function<Colour(int x, int y)>& colourAt) {
	Bytes pixels;
	pixels.reserve(size_t(width) * size_t(height) * 4);
	for (int y = 0; y < height; ++y)
		for (int x = 0; x < width; ++x) {
			const Colour colour = colourAt(x, y);
			// Clamped first, as a byte holds no more than 255: 0.5 becomes 128 and 1.2 becomes
			// 255.
			for (const float channel : {colour.r, colour.g, colour.b, colour.a})
				pixels.push_back(uint8_t(std::lround(Clamp01(channel) * 255)));
		}
	return Texture::Create(std::move(name), width, height, std::move(pixels), options);
}

} // namespace Torvella
