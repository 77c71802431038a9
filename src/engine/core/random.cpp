#include "engine/core/random.h"

#include <array>
#include <numeric>
#include <random>
#include <utility>

namespace Torvella::Engine {

/// Spreads every bit of a number over all the others.
static constexpr uint64_t Scramble(uint64_t x) {
	x = (x ^ (x >> 30)) * 0xBF58476D1CE4E5B9;
	x = (x ^ (x >> 27)) * 0x94D049BB133111EB;
	return x ^ (x >> 31);
}

Random::Random(uint64_t seed) : state(Scramble(seed)) {}

uint64_t Random::NextBits() { return Scramble(state += 0x9E3779B97F4A7C15); }

double Random::NextDouble() { return double(NextBits() >> 11) * 0x1p-53; }
float Random::NextFloat() { return float(NextBits() >> 40) * 0x1p-24f; }
float Random::Range(float from, float to) { return from + (to - from) * NextFloat(); }

int Random::Next(int below) { return below > 0 ? int((NextBits() >> 32) * uint64_t(below) >> 32) : 0; }
int Random::Range(int from, int below) {
	const int64_t count = int64_t(below) - from;
	return count > 0 ? int(from + int64_t((NextBits() >> 32) * uint64_t(count) >> 32)) : from;
}

Vec3 Random::InSphere() {
	// An even height and an even angle give an even point on the sphere; the volume grows with the radius cubed.
	const float y = Range(-1.f, 1.f), angle = Range(0.f, 2 * Pi), radius = std::cbrt(NextFloat());
	const float ring = std::sqrt(1 - y * y);
	return radius * Vec3(ring * std::cos(angle), y, ring * std::sin(angle));
}

Random& Random::Shared() {
	static std::random_device device;
	static Random random(uint64_t{device()} << 32 | device());
	return random;
}

/// The numbers 0..255 in a fixed shuffled order.
static constexpr std::array<uint8_t, 256> Shuffled = [] {
	std::array<uint8_t, 256> numbers{};
	for (size_t i = 0; i < 256; ++i) numbers[i] = uint8_t(i);
	for (size_t i = 255; i > 0; --i) std::swap(numbers[i], numbers[Scramble(i) % (i + 1)]);
	return numbers;
}();

/// Height at (dx, dy) from a grid point whose slope runs in one of eight directions.
static float Slope(int gridX, int gridY, float dx, float dy) {
	static constexpr float D = 0.70710678f;
	static constexpr float Directions[8][2] = {{1, 0}, {D, D}, {0, 1}, {-D, D}, {-1, 0}, {-D, -D}, {0, -1}, {D, -D}};
	const float* direction = Directions[Shuffled[size_t(Shuffled[size_t(gridX & 255)] + gridY) & 255] & 7];
	return direction[0] * dx + direction[1] * dy;
}

float Noise(float x, float y) {
	if (!std::isfinite(x) || !std::isfinite(y)) return 0.5f;
	x = Repeat(x, 256); // the pattern repeats there
	y = Repeat(y, 256);
	const int gridX = int(x), gridY = int(y);
	const float dx = x - float(gridX), dy = y - float(gridY);
	const auto ease = [](float t) { return t * t * t * (t * (t * 6 - 15) + 10); };
	const float below = std::lerp(Slope(gridX, gridY, dx, dy), Slope(gridX + 1, gridY, dx - 1, dy), ease(dx));
	const float above =
		std::lerp(Slope(gridX, gridY + 1, dx, dy - 1), Slope(gridX + 1, gridY + 1, dx - 1, dy - 1), ease(dx));
	return Clamp01(0.5f + 0.70710678f * std::lerp(below, above, ease(dy))); // heights reach ±0.707
}

} // namespace Torvella::Engine
