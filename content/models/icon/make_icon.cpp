// Makes the Windows program's icon of the game's emblem: make_icon TV_Logo.png Torvella.ico

#include <stb/stb_image_resize.h>

#include "engine/render/texture.h"

using namespace Torvella::Engine;

int main(int, char** argv) {
	constexpr int Side = 256;
	int width = 0, height = 0;
	const Bytes emblem = DecodePicture(Files::ReadBytes(argv[1]), width, height);
	Bytes small(size_t(Side) * Side * 4);
	if (!stbir_resize_uint8_srgb(emblem.data(), width, height, 0, small.data(), Side, Side, 0, 4, 3, 0)) return 1;
	const Bytes picture = EncodePng(Side, Side, 4, small);

	// A list of one picture: its size (0 = 256), 1 layer, 32 bits, then its length and place.
	Bytes icon = {0, 0, 1, 0, 1, 0, 0, 0, 0, 0, 1, 0, 32, 0};
	for (const size_t number : {picture.size(), icon.size() + 8})
		for (int shift = 0; shift < 32; shift += 8) icon.push_back(uint8_t(number >> shift));
	icon.insert(icon.end(), picture.begin(), picture.end());
	Files::WriteWhole(argv[2], icon);
}
