/*
 * Checks the engine's generated sound by rendering it straight into a buffer, with no waiting and
 * no listening. Sound advances only as samples are rendered, so calls whose result is dropped let
 * a fade or an echo pass before the next measurement.
 */
#include "visuals/engine/engine_sound.h"

#include <gtest/gtest.h>

#include "engine/core/loop.h"
#include "engine/core/preferences.h"
#include "engine/core/scene_tree.h"
#include "simulation/running/engine_diagnostics.h"
#include "support/driver.h"

using namespace Torvella;
using Engine::Audio::Render;

namespace {

class EngineSoundTest : public testing::Test {
protected:
	// Runs while the driver still exists. The nodes go first, as they carry the sources that are
	// playing.
	~EngineSoundTest() override {
		Engine::SceneTree::DestroyAll();
		Engine::Audio::Stop();
	}
	float Loudest(int frames) {
		// Two samples for each frame, one for each channel.
		std::vector<float> heard(size_t(2 * frames));
		Render(heard);
		float loudest = 0;
		for (const float sample : heard) loudest = std::max(loudest, std::abs(sample));
		return loudest;
	}

	Tests::Driver game{"", {.pictures = false}};
	Engine::Node& node = Engine::Node::Create("Motore_Audio");
	Engine::AudioSource& source = node.Add<Engine::AudioSource>();
	TwoStrokeProceduralAudio& sound = node.Add<TwoStrokeProceduralAudio>();
};

} // namespace

TEST_F(EngineSoundTest, SoundsFromItsNodeUntilItIsDestroyed) {
	sound.SetEngine(true, 6000, 1, {});
	EXPECT_EQ(Loudest(500), 0) << "not before its start";
	game.Frames();
	EXPECT_GT(Loudest(24000), 0.05f);
	TwoStrokeProceduralAudio::SetMasterVolume(0);
	Loudest(48000);
	// The render before this one lets the old volume fade out.
	EXPECT_LT(Loudest(1000), 0.001f);
	// Held to 1, and it is the limited value that is stored.
	TwoStrokeProceduralAudio::SetMasterVolume(1.5f);
	EXPECT_EQ(TwoStrokeProceduralAudio::MasterVolume(), 1);
	EXPECT_EQ(Engine::Preferences::Float("AllodolaSim.MasterVolume"), 1);
	EXPECT_GT(Loudest(24000), 0.05f);
	node.Destroy();
	game.Frames();
	Loudest(4800);
	EXPECT_EQ(Loudest(1000), 0);
}

TEST_F(EngineSoundTest, EveryCueIsHeard) {
	sound.PlayBang(); // too early: nothing happens
	game.Frames();
	// Each cue must be over within 50,400 frames, so the next starts in silence and its peak is
	// its own.
	for (const auto cue : {&TwoStrokeProceduralAudio::PlayRatchet, &TwoStrokeProceduralAudio::PlayTorqueClick,
						   &TwoStrokeProceduralAudio::PlayClink, &TwoStrokeProceduralAudio::PlayMount,
						   &TwoStrokeProceduralAudio::PlayClunk, &TwoStrokeProceduralAudio::PlayBang}) {
		std::invoke(cue, sound);
		EXPECT_GT(Loudest(2400), 0.1f);
		Loudest(48000);
		EXPECT_LT(Loudest(100), 0.0001f) << "it ends";
	}
	sound.SetDremel(true, 30000, 0.4f);
	// Longer than any cue above may last, so what is still heard is the sustained tool.
	Loudest(96000);
	EXPECT_GT(Loudest(2400), 0.1f) << "until it is switched off";
	sound.SetDremel(false);
	Loudest(4800);
	EXPECT_LT(Loudest(100), 0.0001f);
}
