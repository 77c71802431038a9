/*
 * Gives one engine its voice: the audio source on its own node pulls samples from Fill, and three
 * sources on a child node play ready-made clips beside it. OnStart fills the handles, and until
 * then the play methods and SetDremel return without a sound. OnDestroy has to take the generator
 * away again, because it holds a bare `this`. The clips and the master volume are shared by all
 * engines.
 */
#include "visuals/engine/engine_sound.h"

#include "engine/core/preferences.h"
#include "visuals/room/workshop_sounds.h"

namespace Torvella {

using Engine::AudioSource;

static constexpr std::string_view PrefVolume = "AllodolaSim.MasterVolume";
static constexpr int Rate = Engine::Audio::SampleRate;

/// Every engine plays the same ones.
struct TwoStrokeProceduralAudio::Clips {
	Engine::AudioClipPtr ratchet = WorkshopSounds::Ratchet(Rate);
	Engine::AudioClipPtr click = WorkshopSounds::TorqueClick(Rate);
	Engine::AudioClipPtr clink = WorkshopSounds::Grip(Rate);
	Engine::AudioClipPtr mount = WorkshopSounds::Snap(Rate);
	Engine::AudioClipPtr clunk = WorkshopSounds::Clunk(Rate);
	Engine::AudioClipPtr bang = WorkshopSounds::Bang(Rate);
	Engine::AudioClipPtr dremel = WorkshopSounds::Dremel(Rate);

	// Built at the first call, so the seven clips are synthesised once, and not at all if no
	// engine asks.
	static const Clips& Get() {
		static const Clips clips;
		return clips;
	}
};

void TwoStrokeProceduralAudio::OnStart() {
	// Both are set before SetGenerator below, since Fill may be called from then on.
	sampleRate = Rate;
	masterVolumeAudio = MasterVolume();

	Engine::Node& workshop = Engine::Node::Create("Suoni_Officina", &node());
	const auto addSource = [&](float spatialBlend) {
		AudioSource& source = workshop.Add<AudioSource>();
		source.playOnStart = false;
		source.spatialBlend = spatialBlend;
		return Source(source);
	};
	sfx = addSource(0.3f);
	dremel = addSource(0.4f);
	dremel->loop = true;
	dremel->clip = Clips::Get().dremel;
	soft = addSource(0.3f);

	// Without a source on the node the engine itself stays mute, but the clips above already play.
	src = node().Get<AudioSource>();
	if (!src) return;
	src->spatialBlend = 0.6f;
	src->volume = 1;
	src->SetGenerator([this](std::span<float> interleaved, int channels) { Fill(interleaved, channels); });
	src->Play();
}

void TwoStrokeProceduralAudio::OnDestroy() {
	if (src) src->SetGenerator(nullptr); // waits for a buffer under way
}

static void PlayOnce(const Engine::Handle<AudioSource>& source, const Engine::AudioClipPtr& clip, float volume,
					 float pitchSpread = 0) {
	if (!source) return;
	// Pitch belongs to the source, not to the one clip. A spread of 0.04 gives 0.96 to 1.04;
	// sounds with a spread go to `soft`, so `sfx` keeps a pitch of 1.
	source->pitch = 1 + Engine::Random::Shared().Range(-pitchSpread, pitchSpread);
	source->PlayOnce(clip, volume);
}

void TwoStrokeProceduralAudio::PlayRatchet() { PlayOnce(sfx, Clips::Get().ratchet, 0.8f); }
void TwoStrokeProceduralAudio::PlayTorqueClick() { PlayOnce(sfx, Clips::Get().click, 1); }
void TwoStrokeProceduralAudio::PlayClink() { PlayOnce(soft, Clips::Get().clink, 0.85f, 0.04f); }
void TwoStrokeProceduralAudio::PlayMount() { PlayOnce(soft, Clips::Get().mount, 1, 0.06f); }
void TwoStrokeProceduralAudio::PlayClunk() { PlayOnce(sfx, Clips::Get().clunk, 1); }
void TwoStrokeProceduralAudio::PlayBang() { PlayOnce(sfx, Clips::Get().bang, 1); }

void TwoStrokeProceduralAudio::SetDremel(bool on, float toolRpm, float load01) {
	if (!dremel) return;
	if (!on) return dremel->Stop();
	const float load = Engine::Clamp01(load01);
	// The clip has its own pitch at 30000 rpm without load. At 15000 rpm and full load it is 0.5 ×
	// 0.82 = 0.41; a speed of 0 ends at the lower bound, 0.2.
	dremel->pitch = std::clamp(toolRpm / 30000 * (1 - 0.18f * load), 0.2f, 2.0f);
	dremel->volume = 0.35f + 0.25f * load;
	// Calls while it runs only change pitch and volume; the loop isn't started over.
	if (!dremel->Playing()) dremel->Play();
}

float TwoStrokeProceduralAudio::MasterVolume() { return Engine::Clamp01(Engine::Preferences::Float(PrefVolume, 1)); }

void TwoStrokeProceduralAudio::SetMasterVolume(float volume) {
	masterVolumeAudio = Engine::Clamp01(volume);
	Engine::Preferences::SetFloat(PrefVolume, masterVolumeAudio);
	Engine::Preferences::Flush();
}

} // namespace Torvella
