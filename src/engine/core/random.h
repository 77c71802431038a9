#pragma once

#include <cstdint>

#include "engine/core/maths.h"

namespace Torvella::Engine {

/// A sequence of random numbers that a seed repeats exactly. Neighbouring seeds give unrelated sequences.
class Random {
public:
	explicit Random(uint64_t seed);

	double NextDouble(); // 0 <= x < 1
	float NextFloat();   // 0 <= x < 1
	float Range(float from, float to);
	int Next(int below);            // 0..below-1; 0 when below is not positive
	int Range(int from, int below); // from..below-1
	Vec3 InSphere();                // evenly spread in the unit sphere

	/// The process's own source, seeded differently at every start. Tests may seed it again. Main thread only.
	static Random& Shared();

private:
	uint64_t NextBits();

	uint64_t state;
};

/// Smooth two-dimensional noise, 0..1, the same in every run.
float Noise(float x, float y);

} // namespace Torvella::Engine
