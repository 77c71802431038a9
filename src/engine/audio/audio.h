#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/core/node.h"

namespace Torvella::Engine {

/// Recorded or computed sound, one channel.
class AudioClip {
public:
	static std::shared_ptr<AudioClip> Create(std::string name, std::vector<float> samples, int sampleRate);
	const std::string name;
	const std::vector<float> samples; // -1..1
	const int sampleRate;
	float Length() const { return float(samples.size()) / float(sampleRate); } // s

private:
	AudioClip(std::string name, std::vector<float> samples, int sampleRate)
		: name(std::move(name)), samples(std::move(samples)), sampleRate(sampleRate) {}
};
using AudioClipPtr = std::shared_ptr<AudioClip>;

/// Plays sound at its node. Every field may change while it plays; a new clip counts from the next `Play`.
class AudioSource final : public Component {
public:
	AudioClipPtr clip;
	bool loop = false;
	bool playOnStart = true; // also whenever its node becomes active again
	float volume = 1;
	float pitch = 1;                          // also bends one-shots that still sound
	float spatialBlend = 0;                   // 0 = everywhere the same, 1 = fully at its place
	float minDistance = 1, maxDistance = 100; // m: full volume within, silent beyond

	void Play();          // from the beginning
	void Stop();          // one-shots too
	bool Playing() const; // the clip or the generator, not one-shots
	void PlayOnce(AudioClipPtr once, float onceVolume = 1);

	/// Makes the sound itself while the source plays, in place of the clip: fills interleaved samples, all of them, on
	/// the audio thread. It must neither lock nor allocate; what it shares with the main thread is atomic. Once this is
	/// called again, or the source is gone, no old call is under way any more.
	using Generator = std::function<void(std::span<float> interleaved, int channels)>;
	void SetGenerator(Generator generator);

	AudioSource();
	~AudioSource() override;
	void OnEnable() override;
	void OnStart() override;
	void OnFrame() override;
	void OnDisable() override;

private:
	struct Voice;
	std::unique_ptr<Voice> voice; // what it plays
};

/// The ears; on the main camera.
class AudioListener final : public Component {
public:
	void OnEnable() override;
	void OnLateFrame() override;
};

/// The mixer: 48,000 Hz, two channels.
namespace Audio {
inline constexpr int SampleRate = 48000;
/// Opens the device; without one everything runs on in silence (one line in the log). While the loop is paused
/// everything that plays waits where it is.
bool Start();
void Stop();
void SetMasterVolume(float volume); // 0..1
/// Without a device: the next samples of everything that plays, interleaved. For tests and recordings. From the first
/// call on, sounds go on with these calls alone, no longer with the frames.
void Render(std::span<float> interleaved);
} // namespace Audio

} // namespace Torvella::Engine
