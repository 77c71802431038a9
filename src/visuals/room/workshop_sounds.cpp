/*
 * Computes short workshop sounds sample by sample from fading sines and noise. A sound function
 * passes a formula of time to MakeClip or, with a seed of its own, to Make, which runs it from the
 * first sample to the last and limits the result to -1..1. The random source starts from a fixed
 * seed, so the noise repeats exactly.
 */
#include "visuals/room/workshop_sounds.h"

namespace Torvella::WorkshopSounds {

using Engine::AudioClip;
using Engine::Clamp01;
using Engine::Random;

static float Noise(Random& random) { return 2 * random.NextFloat() - 1; }
static float Sine(float hz, float t) { return std::sin(2 * Engine::Pi * hz * t); }
// Falls to about 37 % after `seconds` and to 5 % after three times that.
static float Fade(float t, float seconds) { return std::exp(-t / seconds); }

static AudioClipPtr Make(std::string name, int sampleRate, float seconds, uint64_t seed,
						 const std::function<float(float, Random&)>& sample) {
	// Holds at least one sample, however short the clip. Half a second at 44100 Hz gives 22050.
	std::vector<float> samples(size_t(std::max(1.0f, float(sampleRate) * seconds)));
	Random random(seed);
	for (size_t i = 0; i < samples.size(); ++i)
		samples[i] = std::clamp(sample(float(i) / float(sampleRate), random), -1.0f, 1.0f);
	return AudioClip::Create(std::move(name), std::move(samples), sampleRate);
}

AudioClipPtr MakeClip(std::string name, int sampleRate, float seconds,
					  const std::function<float(float, Random&)>& sample) {
	// Taken before the name is moved away. It depends on the name's length alone: "dremel" gives
	// 31 * 6 = 186, and another name of six letters would draw the same noise.
	const uint64_t seed = 31 * name.size();
	return Make(std::move(name), sampleRate, seconds, seed, sample);
}

AudioClipPtr Ratchet(int sampleRate) {
	return MakeClip("cricchetto", sampleRate, 0.35f, [](float t, Random& random) {
		if (t > 0.32f) return 0.0f;
		// Time since the last click: eight clicks 40 ms apart, then silence from 0.32 s. The ring
		// fades within 4 ms, so it has died away before the next one.
		const float click = std::fmod(t, 0.04f);
		return 0.5f * Sine(3100, click) * Fade(click, 0.004f) + 0.6f * Noise(random) * Fade(click, 0.0015f);
	});
}

AudioClipPtr TorqueClick(int sampleRate) {
	return MakeClip("click_dinamometrica", sampleRate, 0.12f, [](float t, Random& random) {
		// Ring and noise together can reach 1.8 at the start; Make cuts that off at 1.
		return 0.8f * Sine(2200, t) * Fade(t, 0.015f) + Noise(random) * Fade(t, 0.0012f);
	});
}

AudioClipPtr Clunk(int sampleRate) {
	return MakeClip("colpo_cambio", sampleRate, 0.35f, [](float t, Random& random) {
		return Sine(90, t) * Fade(t, 0.06f) + 0.5f * Sine(1400, t) * Fade(t, 0.03f) +
			   0.4f * Noise(random) * Fade(t, 0.01f);
	});
}

AudioClipPtr Bang(int sampleRate) {
	return MakeClip("ritorno_di_fiamma", sampleRate, 0.4f, [](float t, Random& random) {
		return Sine(70, t) * Fade(t, 0.08f) + 0.9f * Noise(random) * Fade(t, 0.03f);
	});
}

AudioClipPtr Dremel(int sampleRate) {
	return MakeClip("dremel", sampleRate, 1, [](float t, Random& random) {
		float tone = 0;
		// 500 to 3000 Hz all complete whole cycles in the one-second clip, so the tone loops
		// without a jump. The weights sum to 2.45, which keeps the result below 0.25 * 2.45 + 0.05
		// = 0.67, free of clipping.
		for (int k = 1; k <= 6; ++k) tone += Sine(500 * float(k), t) / float(k);
		return 0.25f * tone + 0.05f * Noise(random);
	});
}

/// Noise without its highs, like a soft material.
namespace {
// A one-pole low-pass filter. At 500 Hz and 44100 samples a second, keep is about 0.93, so each
// call moves the value 7 % towards fresh noise. The value carries over: call it once per sample
// and in order.
struct DullNoise {
	float keep, value = 0;
	DullNoise(float cutHz, int sampleRate) : keep(std::exp(-2 * Engine::Pi * cutHz / float(sampleRate))) {}
	float Next(Random& random) { return value += (1 - keep) * (Noise(random) - value); }
};
} // namespace

AudioClipPtr Grip(int sampleRate) {
	constexpr float Length = 0.045f;
	DullNoise dull(500, sampleRate);
	return Make("presa_pezzo", sampleRate, Length, 4511, [&](float t, Random& random) {
		// The changing frequency is multiplied by the whole time, so the pitch heard falls twice
		// as far as the lerp: from 260 to about 100 Hz at the end.
		const float tone = Sine(std::lerp(260.0f, 180.0f, t / Length), t);
		// Rises over 1.5 ms and runs to zero over the last 8 ms, so the clip neither starts nor
		// ends with a crack.
		const float shape = Clamp01(t / 0.0015f) * Fade(t, 0.012f) * Clamp01((Length - t) / 0.008f);
		return shape * (0.55f * tone + 1.6f * dull.Next(random));
	});
}

AudioClipPtr Snap(int sampleRate) {
	constexpr float Length = 0.065f;
	DullNoise dull(1400, sampleRate);
	return Make("incastro_pezzo", sampleRate, Length, 9127, [&](float t, Random& random) {
		// Without the min, lerp would go on past 300 Hz after 30 ms.
		const float hz = std::lerp(420.0f, 300.0f, std::min(t / 0.03f, 1.0f));
		const float shape = Clamp01((Length - t) / 0.012f) * Clamp01(t / 0.0008f);
		return shape * (0.75f * Sine(hz, t) * Fade(t, 0.016f) + 0.35f * Sine(hz / 2, t) * Fade(t, 0.022f) +
						1.4f * dull.Next(random) * Fade(t, 0.0035f));
	});
}

} // namespace Torvella::WorkshopSounds
