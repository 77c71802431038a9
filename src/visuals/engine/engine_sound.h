#pragma once

#include "engine/audio/audio.h"
#include "simulation/running/sound_synthesis.h"

namespace Torvella {

/// An engine that is heard, with the sounds of working on it. Its node must carry an audio source:
///
///     node.Add<Engine::AudioSource>();
///     auto& sound = node.Add<TwoStrokeProceduralAudio>();
///     sound.exhaustKind = TwoStrokeProceduralAudio::KindFromPart(build.exhaust.get());
///     sound.SetEngine(running, rpm, throttle, diagnostics.live); // every frame
class TwoStrokeProceduralAudio final : public Engine::Component, public EngineSoundSynth {
public:
	using FiringConfig = Torvella::FiringConfig;

	// One-shots.
	void PlayRatchet();
	void PlayTorqueClick();
	void PlayClink(); // a part is picked up
	void PlayMount(); // a part falls into place
	void PlayClunk();
	void PlayBang();
	/// The rotary tool, until it is switched off; a load slows it down.
	void SetDremel(bool on, float toolRpm = 0, float load01 = 0);

	/// Of all engines, 0..1; kept in the player's settings.
	static float MasterVolume();
	static void SetMasterVolume(float volume);

	void OnStart() override;
	void OnDestroy() override;

private:
	struct Clips;
	using Source = Engine::Handle<Engine::AudioSource>;
	Source src, sfx, dremel, soft; // engine, effects, rotary tool, soft effects
};

} // namespace Torvella
