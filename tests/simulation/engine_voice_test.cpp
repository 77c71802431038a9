/*
 * Listens to the synthesised engine as numbers: loudness over a stretch of sound, and the strength
 * of single frequencies in it. The voice keeps its phase, fades and filters from one buffer to the
 * next, so most tests first listen for a moment and discard the result before they measure. Speed,
 * throttle and faults are handed over once per buffer, before it is filled. The checks compare
 * sounds with each other more often than with fixed levels.
 */
#include "simulation/running/sound_synthesis.h"

#include <gtest/gtest.h>

#include "simulation/running/engine_diagnostics.h"

using namespace Torvella;

namespace {

constexpr int Rate = 48000;
constexpr size_t Buffer = 700; // frames, so that borders fall anywhere in a cycle

struct VoiceTest : testing::Test {
	EngineSoundSynth voice;
	LiveEngineState live;
	VoiceTest() { live.afr = 13; }

	/// The first of two channels.
	std::vector<float> Listen(float seconds, float rpm, float throttle = 1, bool running = true) {
		// The two channels alternate in the buffer, hence twice the frames.
		std::vector<float> heard, buffer(2 * Buffer);
		// Whole buffers are kept, so the result may run longer than asked: 0.1 s is 4800 frames
		// and returns 4900.
		while (float(heard.size()) < seconds * Rate) {
			voice.SetEngine(running, rpm, throttle, live);
			// A backfire is a single event. Cleared after the first hand-over, it isn't fired
			// again by each following buffer.
			live.backfire = false;
			voice.Fill(buffer, 2);
			for (size_t i = 0; i < buffer.size(); i += 2) {
				EXPECT_EQ(buffer[i], buffer[i + 1]);
				heard.push_back(buffer[i]);
			}
		}
		return heard;
	}
	// The root of the mean square, so short peaks count less than sustained sound.
	static float Loudness(const std::vector<float>& sound) {
		double sum = 0;
		for (const float sample : sound) sum += sample * sample;
		return float(std::sqrt(sum / double(sound.size())));
	}
	/// How much of one frequency is in the sound.
	static float Tone(const std::vector<float>& sound, float hz) {
		// Compares the sound with a cosine and a sine of that frequency. Taking both makes the
		// result independent of phase, and the factor 2 / N turns the sum into the amplitude of
		// the wave.
		double re = 0, im = 0;
		for (size_t i = 0; i < sound.size(); ++i) {
			const double angle = 2 * 3.14159265358979 * hz * double(i) / Rate;
			re += sound[i] * std::cos(angle);
			im += sound[i] * std::sin(angle);
		}
		return float(2 * std::hypot(re, im) / double(sound.size()));
	}
};

} // namespace

TEST_F(VoiceTest, FiresAtTheEnginesSpeed) {
	struct {
		const FiringConfig& order;
		// 6000 rpm are 100 turns a second. A two-stroke cylinder fires on each turn and a
		// four-stroke one on every second, so eight of the latter give 8 × 50 = 400.
		float firingHz; // at 6000 rpm
	} const cases[] = {{FiringConfig::SingleTwoStroke(), 100},
					   {FiringConfig::TwinTwoStroke(), 200},
					   {FiringConfig::SingleFourStroke(), 50},
					   {FiringConfig::Inline4FourStroke(), 200},
					   {FiringConfig::V8CrossPlane(), 400}};
	for (const auto& c : cases) {
		voice.SetFiring(c.order);
		Listen(0.2f, 6000); // fades in
		const std::vector<float> sound = Listen(1, 6000);
		const float multiple =
			c.firingHz * std::max(1.0f, std::round(300 / c.firingHz)); // where the exhaust carries it
		// The comparison lies halfway between two multiples of the firing rate, where an evenly
		// firing engine has next to nothing.
		EXPECT_GT(Tone(sound, multiple), 20 * Tone(sound, multiple + c.firingHz / 2)) << c.firingHz;
		EXPECT_GT(Tone(sound, multiple), 0.01f) << c.firingHz;
	}
}

TEST_F(VoiceTest, IsNeverSilentAtAConstantSpeed) {
	// At some of these a cycle ends exactly on a sample.
	for (const float rpm : {1000.0f, 1500.0f, 2000.0f, 3000.0f, 4000.0f, 6000.0f, 8000.0f, 12000.0f}) {
		Listen(0.2f, rpm);
		// Measured at the multiple of the turning rate nearest 300 Hz: 8000 rpm are 133.3 Hz, and
		// twice that is 266.7.
		EXPECT_GT(Tone(Listen(1, rpm), rpm / 60 * std::round(300 / (rpm / 60))), 0.001f) << rpm;
	}
}

TEST_F(VoiceTest, AnExpansionChamberSingsAtItsResonance) {
	voice.exhaustKind = ExhaustKind::Espansione;
	voice.resonanceRpm = 8000;
	Listen(0.3f, 6000);
	const float below = Loudness(Listen(0.5f, 6000));
	const float at = Loudness(Listen(0.5f, 8000));
	const float above = Loudness(Listen(0.5f, 10000));
	// Loudness has to fall again above the resonance; sound that merely grew with speed would fail
	// the second check.
	EXPECT_GT(at, 1.6f * below);
	EXPECT_GT(at, 1.6f * above);
}

TEST_F(VoiceTest, ARichOrIdlingEngineFourStrokes) {
	// Firing on every other turn halves the basic frequency and fills the gaps between the
	// multiples. At 4200 rpm the firing rate is 70 Hz, so 315 Hz is set against 280.
	const auto halfOrder = [](const std::vector<float>& sound, float firingHz) {
		return Tone(sound, firingHz * 4.5f) / Tone(sound, firingHz * 4);
	};
	Listen(0.2f, 4200, 0.5f);
	EXPECT_LT(halfOrder(Listen(1, 4200, 0.5f), 70), 0.1f);
	live.fourStroking = true;
	Listen(0.2f, 4200, 0.5f);
	EXPECT_GT(halfOrder(Listen(1, 4200, 0.5f), 70), 0.5f);
	live.fourStroking = false;

	// At idle strong and weak firings take turns.
	const auto loudestToSoftest = [this](float throttle) {
		// One revolution at 1500 rpm lasts 0.04 s, or 1920 samples, so each slice holds one
		// firing.
		constexpr size_t Turn = Rate / 25; // samples
		const std::vector<float> sound = Listen(2, 1500, throttle);
		float loudest = 0, softest = 1;
		for (size_t i = 0; i + Turn < sound.size(); i += Turn) {
			// The braces build a vector from a pair of pointers, the second one past the slice.
			const float turn = Loudness({&sound[i], &sound[i + Turn]});
			loudest = std::max(loudest, turn);
			softest = std::min(softest, turn);
		}
		return loudest / softest;
	};
	Listen(0.5f, 1500, 0);
	EXPECT_GT(loudestToSoftest(0), 2);
	EXPECT_LT(loudestToSoftest(0.2f), 1.5f);
}

TEST_F(VoiceTest, FaultsAreHeard) {
	// Adds up a band in steps of 10 Hz, since knocking spreads over many frequencies and no single
	// one would show it reliably.
	const auto share = [](const std::vector<float>& sound, float fromHz, float toHz) {
		float sum = 0;
		for (float hz = fromHz; hz < toHz; hz += 10) sum += Tone(sound, hz);
		return sum;
	};
	Listen(0.3f, 5000);
	// Two references are needed: knocking is compared under full throttle, the backfire with the
	// throttle closed.
	const float healthyHigh = share(Listen(0.5f, 5000), 6500, 8000), healthyLoud = Loudness(Listen(0.1f, 5000, 0));
	live.detonating = true;
	EXPECT_GT(share(Listen(0.5f, 5000), 6500, 8000), 5 * healthyHigh);
	live.detonating = false;
	Listen(0.3f, 5000, 0);
	live.backfire = true;
	const std::vector<float> pop = Listen(0.1f, 5000, 0);
	EXPECT_GT(Loudness(pop), 3 * healthyLoud);
	EXPECT_GT(Tone(pop, 70), 3 * Tone(pop, 5000)) << "a thump, no whistle";
	Listen(0.3f, 5000, 0);
	EXPECT_LT(Loudness(Listen(0.1f, 5000, 0)), 2 * healthyLoud) << "once";
}

TEST_F(VoiceTest, StartsAndStopsWithoutAClickAndNeverClips) {
	std::vector<float> sound;
	const auto add = [&](const std::vector<float>& more) { sound.insert(sound.end(), more.begin(), more.end()); };
	// Each call asks for less than one buffer and gets exactly one, so the speed changes at every
	// border between them.
	for (float rpm = 2000; rpm < 9000; rpm += 100) add(Listen(0.01f, rpm, rpm / 9000)); // another speed in each buffer
	add(Listen(2, 9000, 0, false));
	float atBorders = 0, within = 0; // largest steps between samples
	for (size_t i = 1; i < sound.size(); ++i) {
		// The sound is made of whole buffers, so a multiple of 700 is the first sample of a new
		// one. A step there larger than those inside would be heard as a click.
		float& largest = i % Buffer == 0 ? atBorders : within;
		largest = std::max(largest, std::abs(sound[i] - sound[i - 1]));
	}
	EXPECT_LT(atBorders, within);
	EXPECT_NEAR(sound.front(), 0, 0.0001f) << "it fades in";
	EXPECT_EQ(sound.back(), 0);

	// An absurd volume drives the output against its limit, which must hold for every sample.
	voice.volume = 100;
	for (const float sample : Listen(1, 9000)) ASSERT_LE(std::abs(sample), 1);
	Listen(0.1f, NAN, NAN);
	// A NaN left in the voice's state would make the loudness NaN too, and that comparison fails.
	EXPECT_GT(Loudness(Listen(0.1f, 5000)), 0.01f) << "one bad value doesn't stay";
}

TEST(EngineVoice, TheExhaustChoosesTheTone) {
	EXPECT_EQ(EngineSoundSynth::KindFromPart(nullptr), ExhaustKind::Siluro);
	PartData exhaust;
	exhaust.name = "Padellino originale";
	EXPECT_EQ(EngineSoundSynth::KindFromPart(&exhaust), ExhaustKind::Padellino);
	// The name says nothing about the type this time, so the answer comes from kind, where the
	// word is found inside a longer one.
	exhaust.name = "Corsa";
	exhaust.kind = "Semiespansione";
	EXPECT_EQ(EngineSoundSynth::KindFromPart(&exhaust), ExhaustKind::Espansione);
}
