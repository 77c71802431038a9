// Makes the Windows program's icon of the game's emblem: make_icon TV_Logo.png Torvella.ico

#include <stb/stb_image_resize.h>

#include "engine/render/texture.h"

using namespace Torvella::Engine;

static void Append(Bytes& file, std::initializer_list<size_t> numbers) {
	for (const size_t number : numbers)
		for (int shift = 0; shift < 32; shift += 8) file.push_back(uint8_t(number >> shift));
}

int main(int, char** argv) {
	constexpr int Sides[] = {16, 24, 32, 48, 256}; // title bar, the same on sharper screens, task bar, folders
	constexpr size_t Count = std::size(Sides), HeadLength = 6, EntryLength = 16;
	int width = 0, height = 0;
	const Bytes emblem = DecodePicture(Files::ReadBytes(argv[1]), width, height);

	// A list of the pictures, then they themselves. An entry: the size (0 = 256), 1 layer, 32 bits, length and place.
	Bytes icon = {0, 0, 1, 0, Count, 0}, pictures;
	for (const int side : Sides) {
		Bytes small(size_t(side) * size_t(side) * 4);
		if (!stbir_resize_uint8_srgb(emblem.data(), width, height, 0, small.data(), side, side, 0, 4, 3, 0)) return 1;
		const Bytes picture = EncodePng(side, side, 4, small);
		icon.insert(icon.end(), {uint8_t(side), uint8_t(side), 0, 0, 1, 0, 32, 0});
		Append(icon, {picture.size(), HeadLength + Count * EntryLength + pictures.size()});
		pictures.insert(pictures.end(), picture.begin(), picture.end());
	}
	icon.insert(icon.end(), pictures.begin(), pictures.end());
	Files::WriteWhole(argv[2], icon);
}
