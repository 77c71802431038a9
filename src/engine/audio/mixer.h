#pragma once

#include <array>
#include <atomic>
#include <span>

#include "engine/audio/audio.h"

namespace Torvella::Engine {

/// One sound in the mixer. The main thread makes it and may change the atomic fields while it plays; everything else
/// belongs to the mixing thread until the sound is out of the mixer.
struct MixedSound {
	AudioClipPtr clip;
	const AudioSource::Generator* generator = nullptr; // in place of a clip

	std::atomic<float> left{1}, right{1}; // loudness of each channel
	std::atomic<float> pitch{1};
	std::atomic<bool> loop{false};
	std::atomic<bool> ended{false}; // set by the mixer

	double position = 0; // in the clip, samples
	float leftNow = 0, rightNow = 0, pitchNow = 1;
	bool begun = false;

	/// Moves on by `samples` of the clip, round or past its end.
	void Advance(double samples);
};

/// Adds up the sounds. `Mix` takes no lock and allocates nothing.
class Mixer {
public:
	/// For the main thread. False when too many sounds play.
	bool Add(MixedSound& sound);
	/// For the main thread. Once it returns, the mixing thread no longer uses the sound.
	void Remove(MixedSound& sound);
	void SetMasterVolume(float volume) { masterVolume = volume; }

	/// Fills the buffer with the next samples of both channels, interleaved.
	void Mix(std::span<float> interleaved);

private:
	static constexpr size_t LongestBlock = 1024; // frames
	struct Place {
		std::atomic<MixedSound*> sound{nullptr};
		Vec2 last{0}; // what it added last
	};
	void MixBlock(std::span<float> interleaved);
	void AddClip(MixedSound& sound, std::span<float> interleaved, Vec2& last);
	void AddGenerated(MixedSound& sound, std::span<float> interleaved, Vec2& last);

	std::array<Place, 128> places;
	std::atomic<uint64_t> blocks{0}; // odd while one is being mixed
	std::atomic<float> masterVolume{1};
	float masterNow = 1;
	Vec2 fading{0}; // the last of sounds that broke off, so that they don't click
	std::array<float, 2 * LongestBlock> generated{};
};

} // namespace Torvella::Engine
