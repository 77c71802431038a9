#include "engine/render/card/cut_out.h"

#include "engine/render/light_colour.h"

namespace Torvella::Engine {

namespace {

struct Size {
	int width, height;
	std::vector<Vec4> pixels; // light times opacity, opacity
};

template <class Pixel>
Size Halved(int width, int height, const Pixel& pixel) {
	Size half{std::max(width / 2, 1), std::max(height / 2, 1), {}};
	half.pixels.reserve(size_t(half.width) * size_t(half.height));
	for (int y = 0; y < half.height; ++y)
		for (int x = 0; x < half.width; ++x) {
			const int right = std::min(2 * x + 1, width - 1), above = std::min(2 * y + 1, height - 1);
			const auto at = [&](int i, int j) { return pixel(size_t(j) * size_t(width) + size_t(i)); };
			half.pixels.push_back((at(2 * x, 2 * y) + at(right, 2 * y) + at(2 * x, above) + at(right, above)) * 0.25f);
		}
	return half;
}

/// What all opacities must be multiplied by for this share of the picture to be left.
float Strengthening(const Size& size, double share, float cutoff) {
	constexpr float Edge = 0.5f;    // of opacity from pixel to pixel, over which a surface's border is smoothed
	constexpr double Sparse = 0.25; // a thing with less of itself is a net, which fades from afar and never closes
	float strongest = 0;
	for (const Vec4& pixel : size.pixels) strongest = std::max(strongest, pixel.a);
	const float least = share < Sparse ? 0.5f : 1.01f; // for leaves, never too little for the strongest pixel
	float low = cutoff * least / strongest, high = 64 * low;
	for (int i = 0; i < 12; ++i) {
		const float middle = std::sqrt(low * high);
		double left = 0;
		for (const Vec4& pixel : size.pixels) left += Clamp01((std::min(pixel.a * middle, 1.f) - cutoff) / Edge + 0.5f);
		(left < share * double(size.pixels.size()) ? low : high) = middle;
	}
	return low;
}

Bytes Packed(const Size& size, float strengthening) {
	static const auto display = [] { // by the root of light: fine steps in the dark
		std::array<uint8_t, 1024> table;
		for (size_t i = 0; i < table.size(); ++i)
			table[i] = uint8_t(std::lround(255 * ToDisplay(float(i * i) / (1023.f * 1023.f))));
		return table;
	}();
	Bytes bytes;
	bytes.reserve(size.pixels.size() * 4);
	for (const Vec4& pixel : size.pixels) {
		const Vec3 light = Vec3(pixel) / std::max(pixel.a, 1e-6f);
		for (int c = 0; c < 3; ++c) bytes.push_back(display[size_t(std::sqrt(Clamp01(light[c])) * 1023 + 0.5f)]);
		bytes.push_back(uint8_t(std::lround(255 * Clamp01(pixel.a * strengthening))));
	}
	return bytes;
}

} // namespace

std::vector<Bytes> CutOutMipmaps(ByteView rgba, int width, int height, float cutoff) {
	static const auto light = [] {
		std::array<float, 256> table;
		for (size_t i = 0; i < table.size(); ++i) table[i] = ToLight(float(i) / 255);
		return table;
	}();
	size_t left = 0;
	for (size_t i = 3; i < rgba.size(); i += 4) left += float(rgba[i]) >= cutoff * 255;
	const double share = double(left) / double(rgba.size() / 4);

	std::vector<Bytes> sizes;
	Size size = Halved(width, height, [&](size_t i) {
		const uint8_t* pixel = &rgba[i * 4];
		const float opacity = std::max(float(pixel[3]) / 255, 1e-5f); // so that colours last where nothing is left
		return Vec4(light[pixel[0]] * opacity, light[pixel[1]] * opacity, light[pixel[2]] * opacity, opacity);
	});
	for (int longest = std::max(width, height); longest > 1; longest /= 2) {
		sizes.push_back(Packed(size, left > 0 ? Strengthening(size, share, cutoff) : 1));
		size = Halved(size.width, size.height, [&, before = size.pixels](size_t i) { return before[i]; });
	}
	return sizes;
}

} // namespace Torvella::Engine
