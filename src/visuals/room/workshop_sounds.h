#pragma once

#include "engine/audio/audio.h"
#include "engine/core/random.h"

/// The workshop's short sounds, computed instead of recorded. Each is the same at every start.
namespace Torvella::WorkshopSounds {

using Engine::AudioClipPtr;

/// `sample` gets the time since the beginning, s, and the clip's own random source.
AudioClipPtr MakeClip(std::string name, int sampleRate, float seconds,
					  const std::function<float(float, Engine::Random&)>& sample);

AudioClipPtr Ratchet(int sampleRate);
AudioClipPtr TorqueClick(int sampleRate);
AudioClipPtr Clunk(int sampleRate);  // gears, and the kick-start that hits back
AudioClipPtr Bang(int sampleRate);   // in the exhaust
AudioClipPtr Dremel(int sampleRate); // a second at full speed, to be looped
AudioClipPtr Grip(int sampleRate);   // a part is picked up
AudioClipPtr Snap(int sampleRate);   // a part falls into place

} // namespace Torvella::WorkshopSounds
