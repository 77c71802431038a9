/*
 * Sums the sounds held in a fixed set of places into interleaved stereo. The main thread puts
 * pointers into places and takes them out, while `Mix` on the mixing thread cuts the buffer into
 * blocks and `MixBlock` adds each sound's clip or generator. The threads meet only in atomics, and
 * the block counter tells `Remove` when a pointer is out of use. Volumes are read once a block and
 * approached in ramps. The master volume and `Limit` come last, over the whole sum.
 */
#include "engine/audio/mixer.h"

#include <thread>

namespace Torvella::Engine {

// ------------------------------------------------------------------------------------------------ main thread

bool Mixer::Add(MixedSound& sound) {
	for (Place& place : places)
		if (!place.sound) {
			place.sound = &sound;
			return true;
		}
	return false;
}

void Mixer::Remove(MixedSound& sound) {
	for (Place& place : places)
		if (place.sound == &sound) place.sound = nullptr;
	// A block that began before may still use it.
	const uint64_t block = blocks;
	while (block % 2 == 1 && blocks == block) std::this_thread::yield();
}

// ---------------------------------------------------------------------------------------------- mixing thread

namespace {

/// Goes evenly from `now`, where the last block ended, to its target in the course of this one.
struct Ramp {
	float value, step;
	// Stores the target in `now` at once, so the next block's ramp starts there. From 0 to 1 in 4
	// frames, `Next` gives 0.25, 0.5, 0.75 and 1.
	Ramp(float& now, float target, size_t frames) : value(now), step((target - now) / float(frames)) { now = target; }
	float Next() { return value += step; }
};

/// A smooth curve through the four samples around the position (Catmull-Rom).
float Between(float before, float from, float to, float after, float t) {
	// The curve gives `from` at t = 0 and `to` at t = 1, so neighbouring pieces meet without a
	// jump.
	const float a = 0.5f * (after - before) + 1.5f * (from - to);
	const float b = before - 2.5f * from + 2 * to - 0.5f * after;
	const float c = 0.5f * (to - before);
	return ((a * t + b) * t + c) * t + from;
}

float SampleAt(const std::vector<float>& samples, double position, bool loop) {
	const auto count = int64_t(samples.size()), from = int64_t(position);
	const float t = float(position - double(from));
	if (from >= 1 && from + 2 < count) {
		const float* s = &samples[size_t(from)];
		return Between(s[-1], s[0], s[1], s[2], t);
	}
	// Near the ends some of the four samples lie outside the clip. A looping clip of 100 samples
	// at 99.5 takes 98, 99, 0 and 1; one that doesn't loop takes silence for them.
	const auto at = [&](int64_t index) {
		if (loop) return samples[size_t((index + count) % count)];
		return index >= 0 && index < count ? samples[size_t(index)] : 0;
	};
	return Between(at(from - 1), at(from), at(from + 1), at(from + 2), t);
}

/// Leaves quiet sound as it is and bends what is too loud towards 1.
float Limit(float sample) {
	static constexpr float Straight = 0.8f;
	const float size = std::abs(sample);
	if (size <= Straight) return sample;
	// The bend joins the straight part at 0.8 with the same slope. A sample of 1 becomes 0.8 + 0.2
	// * tanh(1), about 0.95.
	return std::copysign(Straight + (1 - Straight) * std::tanh((size - Straight) / (1 - Straight)), sample);
}

} // namespace

void MixedSound::Advance(double samples) {
	const auto length = double(clip->samples.size());
	position += samples;
	if (position < length) return;
	if (loop)
		position = std::fmod(position, length);
	else
		ended = true;
}

void Mixer::AddClip(MixedSound& sound, std::span<float> interleaved, Vec2& last) {
	const size_t frames = interleaved.size() / 2;
	// Clip samples per output frame at pitch 1: a clip recorded at half the output rate moves on
	// by 0.5.
	const double rate = double(sound.clip->sampleRate) / Audio::SampleRate;
	const bool loop = sound.loop;
	Ramp left(sound.leftNow, sound.left, frames), right(sound.rightNow, sound.right, frames);
	Ramp pitch(sound.pitchNow, sound.pitch, frames);
	for (size_t i = 0; i < frames && !sound.ended; ++i) {
		const float sample = SampleAt(sound.clip->samples, sound.position, loop);
		last = {sample * left.Next(), sample * right.Next()};
		interleaved[2 * i] += last.x;
		interleaved[2 * i + 1] += last.y;
		sound.Advance(pitch.Next() * rate);
	}
	// A clip that ran out has nothing to fade, so the next block must not add its last sample to
	// `fading`.
	if (sound.ended) last = Vec2(0);
}

void Mixer::AddGenerated(MixedSound& sound, std::span<float> interleaved, Vec2& last) {
	const size_t frames = interleaved.size() / 2;
	// Fits because `Mix` hands over at most `LongestBlock` frames at a time.
	const std::span<float> own(generated.data(), interleaved.size());
	(*sound.generator)(own, 2);
	Ramp left(sound.leftNow, sound.left, frames), right(sound.rightNow, sound.right, frames);
	const auto sane = [](float sample) { return std::abs(sample) < 100 ? sample : 0; }; // one NaN would stay for ever
	for (size_t i = 0; i < frames; ++i) {
		last = {sane(own[2 * i]) * left.Next(), sane(own[2 * i + 1]) * right.Next()};
		interleaved[2 * i] += last.x;
		interleaved[2 * i + 1] += last.y;
	}
}

void Mixer::MixBlock(std::span<float> interleaved) {
	std::fill(interleaved.begin(), interleaved.end(), 0.f);
	for (Place& place : places) {
		MixedSound* sound = place.sound;
		// A sound not yet begun counts too: it may have taken the place of one removed since the
		// last block, whose last value is still here.
		if (!sound || !sound->begun || sound->ended) {
			fading += place.last;
			place.last = Vec2(0);
		}
		if (!sound || sound->ended) continue;
		if (!sound->begun) {
			sound->begun = true;
			// The first block starts at the wanted loudness instead of rising from 0.
			sound->leftNow = sound->left;
			sound->rightNow = sound->right;
			sound->pitchNow = sound->pitch;
		}
		if (sound->generator)
			AddGenerated(*sound, interleaved, place.last);
		else
			AddClip(*sound, interleaved, place.last);
	}

	if (glm::length(fading) < 1e-6f) fading = Vec2(0);
	const size_t frames = interleaved.size() / 2;
	Ramp master(masterNow, masterVolume, frames);
	for (size_t i = 0; i < frames; ++i) {
		static constexpr float FadingPerSample = 0.995f; // gone within some 20 ms
		// 0.995 to the power of 1000 is about 0.007, so the rest dies away smoothly over many
		// frames, across blocks if need be.
		fading *= FadingPerSample;
		const float volume = master.Next();
		interleaved[2 * i] = Limit((interleaved[2 * i] + fading.x) * volume);
		interleaved[2 * i + 1] = Limit((interleaved[2 * i + 1] + fading.y) * volume);
	}
}

void Mixer::Mix(std::span<float> interleaved) {
	while (!interleaved.empty()) {
		const size_t length = std::min(interleaved.size(), 2 * LongestBlock);
		++blocks;
		MixBlock(interleaved.first(length));
		++blocks;
		interleaved = interleaved.subspan(length);
	}
}

} // namespace Torvella::Engine
