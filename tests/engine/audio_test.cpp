/*
 * Checks the mixer by listening to its output. Most tests keep the device stopped and pull frames
 * with Audio::Render, so that positions and lengths are exact; others start SDL's dummy driver,
 * where a thread of its own asks for the sound. Sources live on nodes, and a generator refers to
 * variables of its test, so its node has to be destroyed before these go.
 */
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <thread>

#include <SDL.h>
#include <gtest/gtest.h>

#include "engine/audio/audio.h"
#include "engine/core/loop.h"
#include "engine/core/scene_tree.h"
#include "engine/platform/messages.h"

using namespace Torvella::Engine;

namespace {

constexpr float Tone = 440; // Hz

// One channel, starting at phase 0, so the expected value of any frame can be computed directly.
AudioClipPtr SineClip(float seconds, int rate = Audio::SampleRate, float loudness = 0.5f) {
	std::vector<float> samples(size_t(seconds * float(rate)));
	for (size_t i = 0; i < samples.size(); ++i)
		samples[i] = loudness * std::sin(2 * Pi * Tone * float(i) / float(rate));
	return AudioClip::Create("sine", std::move(samples), rate);
}

class AudioTest : public testing::Test {
protected:
	AudioTest() { Audio::Stop(); }
	// The nodes go first, while the output may still be running.
	~AudioTest() override {
		SceneTree::DestroyAll();
		Audio::Stop();
	}

	static AudioSource& Add(const AudioClipPtr& clip) {
		AudioSource& source = Node::Create("source").Add<AudioSource>();
		source.clip = clip;
		return source;
	}
	/// Interleaved; odd lengths, so that borders fall anywhere.
	static std::vector<float> Render(size_t frames = 700) {
		std::vector<float> samples(2 * frames);
		Audio::Render(samples);
		return samples;
	}
	static float Loudest(const std::vector<float>& samples, size_t channel) {
		float loudest = 0;
		for (size_t i = channel; i < samples.size(); i += 2) loudest = std::max(loudest, std::abs(samples[i]));
		return loudest;
	}
};

} // namespace

TEST_F(AudioTest, AClipSoundsAsRecordedWhateverItsRate) {
	for (const int rate : {48000, 44100, 22050}) {
		AudioSource& source = Add(SineClip(0.1f, rate));
		source.Play();
		// The clip lasts 0.1 s whatever its rate, which is 4800 frames at 48000 Hz. It still plays
		// after 4600 and has ended after 4900.
		const std::vector<float> heard = Render(4600);
		float error = 0;
		for (size_t i = 10; i < 4600; ++i)
			error =
				std::max(error, std::abs(heard[2 * i] - 0.5f * std::sin(2 * Pi * Tone * float(i) / Audio::SampleRate)));
		EXPECT_LT(error, 0.002f) << rate;
		EXPECT_TRUE(source.Playing());
		Render(300);
		EXPECT_FALSE(source.Playing());
		source.node().DestroyNow();
	}
}

TEST_F(AudioTest, PitchAndLoopHoldWhilePlaying) {
	AudioSource& source = Add(SineClip(0.1f));
	source.pitch = 2;
	source.Play();
	// At pitch 2 the 4800 frames are used up after 2400. With the loop on, 48000 frames are twenty
	// rounds; once it is off, the current round is played to its end and no other begins.
	Render(2500);
	EXPECT_FALSE(source.Playing());
	source.loop = true;
	source.Play();
	Render(48000);
	EXPECT_TRUE(source.Playing());
	source.loop = false;
	Render(4800);
	EXPECT_FALSE(source.Playing());
}

TEST_F(AudioTest, NothingClicks) {
	AudioSource& source = Add(SineClip(1)); // 440 whole waves
	source.loop = true;
	source.Play();
	// `last` is carried from one Render to the next, so a jump at the border between two calls is
	// noticed too. Only the left channel is looked at.
	float last = 0, steepest = 0;
	const auto listen = [&] {
		const std::vector<float> heard = Render(1000);
		for (size_t i = 0; i < heard.size(); i += 2) {
			steepest = std::max(steepest, std::abs(heard[i] - last));
			last = heard[i];
		}
	};
	listen();
	source.volume = 0.2f;
	listen();
	source.volume = 1;
	source.pitch = 1.5f;
	listen();
	listen();
	source.SetGenerator([](std::span<float> samples, int) { std::fill(samples.begin(), samples.end(), 0.f); });
	listen();
	source.SetGenerator(nullptr);
	listen();
	source.Stop(); // in the middle of a wave
	listen();
	// The steepest step of the wave at pitch 1.5 is 0.5 * 2 * pi * 440 * 1.5 / 48000 = 0.043 a
	// frame, and 5% is allowed on top. Cutting off at a peak would be a step of 0.5, so every
	// change above has to be blended.
	EXPECT_LT(steepest, 1.05f * 0.5f * 2 * Pi * Tone * 1.5f / Audio::SampleRate) << "no steeper than the wave itself";
	EXPECT_NEAR(last, 0, 0.01f);
}

TEST_F(AudioTest, PlacesAreHeardByTheListener) {
	Node& head = Node::Create("head");
	head.Add<AudioListener>();
	AudioSource& source = Add(SineClip(10));
	source.spatialBlend = 1;
	source.minDistance = 1;
	source.maxDistance = 20;
	source.Play();
	const auto at = [&](Vec3 place, float yaw) {
		source.node().SetLocalPosition(place);
		head.SetLocalEuler({0, yaw, 0});
		Loop::Frame(0.01, false);
		// Changes of loudness are spread over some frames, so this part is thrown away and only
		// the settled sound is measured.
		Render(); // moves there
		const std::vector<float> heard = Render();
		return Vec2(Loudest(heard, 0), Loudest(heard, 1));
	};
	const Vec2 ahead = at({0, 0, 2}, 0), right = at({2, 0, 0}, 0), turned = at({2, 0, 0}, 180);
	EXPECT_NEAR(ahead.x, ahead.y, 0.01f);
	EXPECT_GT(right.y, 2 * right.x);
	EXPECT_GT(turned.x, 2 * turned.y);
	EXPECT_LT(at({0, 0, 10}, 0).x, 0.5f * ahead.x);
	EXPECT_LT(at({0, 0, 21}, 0).x, 1e-5f);
	// With a share that isn't spatial, 40% of the sound could be expected at 21; beyond
	// maxDistance there must be nothing. Only at a blend of 0 does distance stop to matter, and
	// the full 0.5 is heard.
	source.spatialBlend = 0.6f;
	EXPECT_LT(at({0, 0, 21}, 0).x, 1e-5f) << "no share of it drones on at any distance";
	source.spatialBlend = 0;
	EXPECT_NEAR(at({0, 0, 21}, 0).x, 0.5f, 0.01f);
}

TEST_F(AudioTest, ManyLoudSoundsStayWithinBounds) {
	AudioSource& source = Add(nullptr);
	for (int i = 0; i < 200; ++i) source.PlayOnce(SineClip(0.1f, Audio::SampleRate, 1));
	source.SetGenerator([](std::span<float> samples, int) { std::fill(samples.begin(), samples.end(), NAN); });
	source.Play();
	const std::vector<float> heard = Render(4000);
	// The 200 sines add up to 200 at their peaks. A NaN fails this comparison too, so the
	// generator's output must have been dropped, and the loudness below shows that the other
	// sounds survived it.
	for (const float sample : heard) ASSERT_LE(std::abs(sample), 1);
	EXPECT_GT(Loudest(heard, 0), 0.9f);
}

TEST_F(AudioTest, WithoutADeviceSoundsStillEndInTime) {
	setenv("SDL_AUDIODRIVER", "nonexistent", 1);
	EXPECT_FALSE(Audio::Start());
	AudioSource& source = Add(SineClip(0.5f));
	// Frames of 0.1 s move the sound on in place of a device: the clip of 0.5 s still plays after
	// four and has ended after six. Play is not called in this test.
	Loop::Frame(0.1, false);
	EXPECT_TRUE(source.Playing()) << "by itself";
	for (int i = 0; i < 3; ++i) Loop::Frame(0.1, false);
	EXPECT_TRUE(source.Playing());
	for (int i = 0; i < 2; ++i) Loop::Frame(0.1, false);
	EXPECT_FALSE(source.Playing());

	source.node().SetActive(false);
	source.node().SetActive(true);
	EXPECT_TRUE(source.Playing()) << "again with its node";
}

TEST_F(AudioTest, NothingSoundsInAMinimisedWindowNorInAGameThatEnds) {
	setenv("SDL_AUDIODRIVER", "dummy", 1);
	ASSERT_TRUE(Audio::Start());
	std::atomic<int> calls = 0;
	AudioSource& source = Add(nullptr);
	source.SetGenerator([&calls](std::span<float> samples, int) {
		std::fill(samples.begin(), samples.end(), 0.f);
		++calls;
	});
	source.Play();
	const auto window = [](SDL_WindowEventID event) {
		SDL_Event message{};
		message.type = SDL_WINDOWEVENT;
		message.window.event = Uint8(event);
		Window::Handle(message);
	};
	const auto plays = [&] {
		// Spins until the audio thread has called the generator once more, without a time limit.
		for (const int before = calls; calls == before;) std::this_thread::yield();
	};
	const auto isSilent = [&] {
		const int before = calls;
		std::this_thread::sleep_for(std::chrono::milliseconds(100)); // four buffers
		return calls == before;
	};
	plays();
	window(SDL_WINDOWEVENT_MINIMIZED);
	EXPECT_TRUE(isSilent());
	window(SDL_WINDOWEVENT_RESTORED);
	plays();
	Loop::RequestQuit();
	Loop::Pause(true); // until the last upload is through
	// Focus would bring the sound back in a running game, but after RequestQuit it must stay off.
	window(SDL_WINDOWEVENT_FOCUS_GAINED);
	EXPECT_TRUE(isSilent());
	source.node().DestroyNow();
	Loop::Shutdown();
}

TEST_F(AudioTest, AGeneratorIsNeverCalledOnceItsSourceIsGone) {
	setenv("SDL_AUDIODRIVER", "dummy", 1);
	ASSERT_TRUE(Audio::Start());
	std::atomic<int> calls = 0;
	for (int i = 0; i < 20; ++i) {
		AudioSource& source = Add(nullptr);
		auto alive = std::make_unique<std::atomic<bool>>(true);
		// The generator holds a bare pointer and doesn't keep the flag alive. DestroyNow must
		// therefore wait for a call in progress: one that ran on would see false or read freed
		// memory. The long loop makes it likely that the destruction falls into a call.
		source.SetGenerator([&calls, alive = alive.get()](std::span<float> samples, int channels) {
			EXPECT_EQ(channels, 2);
			std::fill(samples.begin(), samples.end(), 0.f);
			for (int spin = 0; spin < 1000; ++spin) EXPECT_TRUE(*alive); // a long call
			++calls;
		});
		source.Play();
		for (const int before = calls; calls == before;) std::this_thread::yield();
		source.node().DestroyNow();
		*alive = false;
	}
	EXPECT_GE(calls, 20);
}
