#include "engine/audio/audio.h"

#include <SDL.h>
#ifdef __SSE2__
#include <xmmintrin.h>
#endif

#include "engine/audio/mixer.h"
#include "engine/core/clock.h"
#include "engine/core/log.h"
#include "engine/core/loop.h"

namespace Torvella::Engine {

namespace {

Mixer& TheMixer() {
	static auto& mixer = *new Mixer; // the audio thread may outlive the program's statics
	return mixer;
}

SDL_AudioDeviceID device = 0;
Subscription pauses;         // of the device, with the loop
bool renderedByHand = false; // see Audio::Render

/// Without a device and without `Render`, sounds run on unheard with the frames.
bool Unheard() { return device == 0 && !renderedByHand; }

std::vector<AudioSource*>& ActiveSources() {
	static auto& sources = *new std::vector<AudioSource*>;
	return sources;
}

struct Ears {
	Vec3 position{0}, right = Right;
} ears;

/// How loud a place is for each ear; 1 for both close by.
Vec2 Loudness(Vec3 place, float minDistance, float maxDistance) {
	const Vec3 way = place - ears.position;
	const float distance = glm::length(way);
	if (distance >= maxDistance) return Vec2(0);
	const float near = distance <= minDistance ? 1 : 1 - (distance - minDistance) / (maxDistance - minDistance);
	// The far ear still hears something, and what stands in the listener's head has no side.
	const float side =
		0.8f * glm::dot(Normalise(way), ears.right) * std::min(distance / std::max(minDistance, 0.01f), 1.f);
	return near * near * Vec2(std::sqrt(1 - side), std::sqrt(1 + side));
}

} // namespace

std::shared_ptr<AudioClip> AudioClip::Create(std::string name, std::vector<float> samples, int sampleRate) {
	if (samples.empty()) samples.push_back(0);
	return std::shared_ptr<AudioClip>(new AudioClip(std::move(name), std::move(samples), std::max(sampleRate, 1)));
}

// ----------------------------------------------------------------------------------------------------- sources

struct AudioSource::Voice {
	struct Sound : MixedSound {
		float ownVolume = 1;
		~Sound() { TheMixer().Remove(*this); }
	};
	Generator generator;
	std::unique_ptr<Sound> main;
	std::vector<std::unique_ptr<Sound>> oneShots;
	bool started = false; // the component

	/// Takes over the source's fields.
	static void Update(const AudioSource& source, Sound& sound) {
		const Vec2 there = Loudness(source.node().Position(), source.minDistance, source.maxDistance);
		// The blend counts in decibels; a share that has no place would be heard at any distance.
		const Vec2 loudness = source.volume * sound.ownVolume * glm::pow(there, Vec2(Clamp01(source.spatialBlend)));
		sound.left = loudness.x;
		sound.right = loudness.y;
		sound.pitch = source.pitch > 0 ? std::min(source.pitch, 32.f) : 0;
	}

	static std::unique_ptr<Sound> Begin(const AudioSource& source, const AudioClipPtr& clip, const Generator* generator,
										float volume, bool loop) {
		auto sound = std::make_unique<Sound>();
		sound->clip = clip;
		sound->generator = generator;
		sound->ownVolume = volume;
		sound->loop = loop;
		Update(source, *sound);
		if (!TheMixer().Add(*sound)) return nullptr;
		return sound;
	}
};

AudioSource::AudioSource() : voice(std::make_unique<Voice>()) {}
AudioSource::~AudioSource() = default;

void AudioSource::Play() {
	voice->main = nullptr;
	if (!Running()) return;
	if (voice->generator)
		voice->main = Voice::Begin(*this, nullptr, &voice->generator, 1, true);
	else if (clip)
		voice->main = Voice::Begin(*this, clip, nullptr, 1, loop);
}

void AudioSource::Stop() {
	voice->main = nullptr;
	voice->oneShots.clear();
}

bool AudioSource::Playing() const { return voice->main && !voice->main->ended; }

void AudioSource::PlayOnce(AudioClipPtr once, float onceVolume) {
	if (!once || !Running()) return;
	if (auto sound = Voice::Begin(*this, once, nullptr, onceVolume, false)) voice->oneShots.push_back(std::move(sound));
}

void AudioSource::SetGenerator(Generator generator) {
	const bool wasPlaying = Playing();
	voice->main = nullptr; // waits for a call under way
	voice->generator = std::move(generator);
	if (wasPlaying) Play();
}

void AudioSource::OnEnable() {
	ActiveSources().push_back(this);
	if (voice->started && playOnStart) Play();
}
void AudioSource::OnStart() {
	voice->started = true;
	if (playOnStart && !Playing()) Play();
}
void AudioSource::OnDisable() {
	std::erase(ActiveSources(), this);
	Stop();
}

void AudioSource::OnFrame() {
	const auto update = [this](Voice::Sound& sound) {
		Voice::Update(*this, sound);
		if (Unheard() && sound.clip && !sound.ended)
			sound.Advance(Clock::UnscaledFrameTime() * sound.pitch * float(sound.clip->sampleRate));
	};
	if (voice->main) {
		voice->main->loop = loop || voice->main->generator;
		update(*voice->main);
	}
	for (const auto& sound : voice->oneShots) update(*sound);
	std::erase_if(voice->oneShots, [](const auto& sound) { return sound->ended.load(); });
}

// ---------------------------------------------------------------------------------------------------- listener

void AudioListener::OnEnable() { OnLateFrame(); }
void AudioListener::OnLateFrame() { ears = {node().Position(), node().RightAxis()}; }

// ------------------------------------------------------------------------------------------------------ device

static void FillBuffer(void*, Uint8* bytes, int length) {
#ifdef __SSE2__
	_mm_setcsr(_mm_getcsr() | 0x8040); // sounds that die away become 0 instead of numbers that are slow to reckon with
#endif
	TheMixer().Mix({reinterpret_cast<float*>(bytes), size_t(length) / sizeof(float)});
}

bool Audio::Start() {
	if (device) return true;
	SDL_AudioSpec wanted{};
	wanted.freq = SampleRate;
	wanted.format = AUDIO_F32SYS;
	wanted.channels = 2;
	wanted.samples = 1024;
	wanted.callback = FillBuffer;
	if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) {
		SDL_AudioSpec given; // the same: SDL converts for the device
		device = SDL_OpenAudioDevice(nullptr, 0, &wanted, &given, 0);
		if (!device) SDL_QuitSubSystem(SDL_INIT_AUDIO);
	}
	if (!device) {
		Log::Warning("[Audio] No sound: " + std::string(SDL_GetError()));
		return false;
	}
	SDL_PauseAudioDevice(device, 0);
	pauses = Subscription(Loop::Paused, [](bool paused) { SDL_PauseAudioDevice(device, paused); });
	return true;
}

void Audio::Stop() {
	renderedByHand = false;
	if (!device) return;
	pauses.End();
	SDL_CloseAudioDevice(device); // waits for the buffer under way
	SDL_QuitSubSystem(SDL_INIT_AUDIO);
	device = 0;
}

void Audio::SetMasterVolume(float volume) { TheMixer().SetMasterVolume(Clamp01(volume)); }

void Audio::Render(std::span<float> interleaved) {
	if (device) {
		Log::Error("[Audio] The device plays; nothing to render");
		std::fill(interleaved.begin(), interleaved.end(), 0.f);
		return;
	}
	renderedByHand = true;
	for (AudioSource* source : ActiveSources()) source->OnFrame();
	TheMixer().Mix(interleaved);
}

} // namespace Torvella::Engine
