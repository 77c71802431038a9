#include "simulation/running/sound_synthesis.h"

#include "engine/core/text.h"
#include "simulation/running/engine_diagnostics.h"

namespace Torvella {

using Engine::Pi;

// Firing orders

const FiringConfig& FiringConfig::SingleTwoStroke() {
	static const FiringConfig config{CycleType::TwoStroke, {0}};
	return config;
}
const FiringConfig& FiringConfig::TwinTwoStroke() {
	static const FiringConfig config{CycleType::TwoStroke, {0, 180}};
	return config;
}
const FiringConfig& FiringConfig::SingleFourStroke() {
	static const FiringConfig config{CycleType::FourStroke, {0}};
	return config;
}
const FiringConfig& FiringConfig::Inline4FourStroke() {
	static const FiringConfig config{CycleType::FourStroke, {0, 180, 360, 540}};
	return config;
}
const FiringConfig& FiringConfig::Inline6FourStroke() {
	static const FiringConfig config{CycleType::FourStroke, {0, 120, 240, 360, 480, 600}};
	return config;
}
const FiringConfig& FiringConfig::V8CrossPlane() {
	static const FiringConfig config{CycleType::FourStroke, {0, 90, 180, 270, 360, 450, 540, 630}};
	return config;
}

// Filters

void Biquad::Set(float newB0, float newB1, float newB2, float a0, float newA1, float newA2) {
	b0 = newB0 / a0;
	b1 = newB1 / a0;
	b2 = newB2 / a0;
	a1 = newA1 / a0;
	a2 = newA2 / a0;
}

static float Angle(float hz, float sampleRate) { return 2 * Pi * hz / sampleRate; }
static float BelowHalf(float hz, float sampleRate) { return std::min(hz, 0.45f * sampleRate); }

void Biquad::Bandpass(float centreHz, float q, float sampleRate) {
	const float w = Angle(BelowHalf(centreHz, sampleRate), sampleRate), alpha = std::sin(w) / (2 * q);
	Set(alpha, 0, -alpha, 1 + alpha, -2 * std::cos(w), 1 - alpha);
}

void Biquad::Lowpass(float cutHz, float q, float sampleRate) {
	const float w = Angle(BelowHalf(cutHz, sampleRate), sampleRate), alpha = std::sin(w) / (2 * q), c = std::cos(w);
	Set((1 - c) / 2, 1 - c, (1 - c) / 2, 1 + alpha, -2 * c, 1 - alpha);
}

void Biquad::Highpass(float cutHz, float q, float sampleRate) {
	const float w = Angle(cutHz, sampleRate), alpha = std::sin(w) / (2 * q), c = std::cos(w);
	Set((1 + c) / 2, -(1 + c), (1 + c) / 2, 1 + alpha, -2 * c, 1 - alpha);
}

// The game's side

ExhaustKind EngineSoundSynth::KindFromPart(const PartData* exhaust) {
	if (!exhaust) return ExhaustKind::Siluro;
	const std::string words = exhaust->kind + " " + exhaust->name;
	if (Engine::ContainsIgnoreCase(words, "padell")) return ExhaustKind::Padellino;
	return Engine::ContainsIgnoreCase(words, "espans") ? ExhaustKind::Espansione : ExhaustKind::Siluro;
}

void EngineSoundSynth::SetEngine(bool running, float rpm, float throttle, const LiveEngineState& live) {
	pRunning = running;
	pRpm = rpm;
	pThrottle = throttle;
	pCht = live.chtC;
	pFourStroking = live.fourStroking || live.afr < 11.5f;
	pLean = live.afr > 14;
	pDetonation = live.detonating;
	if (live.backfire) pBackfire = true; // the audio thread takes it
	pKind = exhaustKind;
}

// The audio thread's side

/// The engine as it stands for one buffer.
struct EngineSoundSynth::Moment {
	const FiringConfig& firing;
	float cycleDeg, burstLevel, noiseShare;
	float dilution; // 0..1, burnt gas in a fresh charge: most of it at a closed throttle
	bool fourStroking, detonation, tickingLean;
};

void EngineSoundSynth::SetExhaust(ExhaustKind kind) {
	struct Resonator {
		float hz, q, gain;
	};
	struct Voice {
		Resonator low, middle, high;
		float cutHz;
	};
	// clang-format off
	static constexpr Voice Voices[] = {
		{{170, 1.6f, 1.0f}, { 380, 2.5f, 0.55f}, { 900,  3, 0.12f}, 1100}, // Padellino
		{{260, 2.2f, 0.8f}, { 900, 4,    0.75f}, {2200,  5, 0.28f}, 3200}, // Siluro
		{{420, 2.5f, 0.6f}, {1700, 6,    0.8f }, {4300, 11, 0.45f}, 7500}, // Espansione
	};
	// clang-format on
	const Voice& voice = Voices[size_t(kind)];
	const auto set = [this](Biquad& filter, float& gain, const Resonator& resonator) {
		filter.Bandpass(resonator.hz, resonator.q, sampleRate);
		gain = resonator.gain;
	};
	set(f1, g1, voice.low);
	set(f2, g2, voice.middle);
	set(f3, g3, voice.high);
	lp.Lowpass(voice.cutHz, 0.7f, sampleRate);
	hp.Highpass(40, 0.7f, sampleRate);
}

void EngineSoundSynth::Fill(std::span<float> interleaved, int channels) {
	const ExhaustKind kind = pKind;
	if (int(kind) != lastKind) SetExhaust(kind);
	lastKind = int(kind);

	const float rpm = std::min(std::max(0.0f, pRpm.load()), EngineBuild::HighestRpm); // 0 for NaN
	const float throttle = Engine::Clamp01(pThrottle);
	const bool sounding = pRunning && rpm > 200, lean = pLean, cooled = liquidCooled;
	const float target = sounding ? volume * masterVolumeAudio : 0;
	if (pBackfire.exchange(false)) bangEnv = 1;
	if (!sounding && level < 1e-5f) { // nothing left to hear
		level = bangEnv = 0;
		std::ranges::fill(interleaved, 0.0f);
		return;
	}

	// An expansion chamber sings where its length suits the engine's speed.
	const float resonance = std::max(resonanceRpm.load(), 1000.0f), off = (rpm - resonance) / (0.12f * resonance);
	const float boost = kind == ExhaustKind::Espansione ? 1 + 1.3f * std::exp(-off * off) : 1;
	const FiringConfig& order = *firing.load();
	const Moment now{.firing = order,
					 .cycleDeg = order.CycleDeg(),
					 .burstLevel = (0.25f + 0.75f * throttle) * boost * (lean ? 0.6f : 1),
					 .noiseShare = lean ? 0.55f : 0.3f,
					 .dilution = Engine::Clamp01(1 - throttle / 0.15f),
					 .fourStroking = pFourStroking,
					 .detonation = pDetonation,
					 .tickingLean = sounding && lean && pCht > CylinderHeadThermal::YellowMaxC};
	const float hiss = sounding ? std::min(rpm / 12000, 1.0f) * 0.04f * (cooled ? 0.35f : 1) : 0;
	const float highGain = g3 * (cooled ? 0.45f : 1);

	// The speed glides from the last buffer's to this one's, or a rising engine would climb in steps.
	const size_t frames = interleaved.size() / size_t(std::max(channels, 1));
	const float newStepDeg = rpm / 60 * 360 / sampleRate;
	if (level < 1e-5f) stepDeg = newStepDeg;
	const float glide = (newStepDeg - stepDeg) / float(std::max<size_t>(frames, 1));

	for (size_t i = 0; i < frames; ++i) {
		level += (target - level) * 0.0005f;
		stepDeg += glide;
		const float x = sounding ? Burn(now) : 0;
		float y = lp.Process(g1 * f1.Process(x) + g2 * f2.Process(x) + highGain * f3.Process(x));
		y += Ping(now) + Bang() + hiss * Noise();
		y = hp.Process(y) * level * 2.2f;
		const float sample = y / (std::abs(y) + 1);
		std::fill_n(&interleaved[i * size_t(channels)], channels, sample);
	}
	stepDeg = newStepDeg;
}

/// Turns the crank by one sample and returns what the cylinders push into the exhaust.
float EngineSoundSynth::Burn(const Moment& now) {
	const double before = phaseDeg;
	phaseDeg += stepDeg;
	const double beyond = phaseDeg - now.cycleDeg; // into the next cycle, from 0 on
	for (const float angle : now.firing.firingAnglesDeg) {
		const bool fires = (before < angle && phaseDeg >= angle) || (before >= angle && beyond >= angle);
		if (!fires) continue;
		++firingCount;
		if (!now.fourStroking || firingCount % 2 == 0) { // too rich a charge burns only every other time
			// A strong burn leaves little to breathe for the next one, so an idling engine burbles: strong and weak
			// take turns without ever repeating, as this simplest of chaotic sequences does (0..1, 0.65 on average).
			lastBurn = 3.7f * lastBurn * (1 - lastBurn);
			env = now.burstLevel * std::lerp(1.0f, lastBurn / 0.65f, now.dilution);
			noiseEnv = env * now.noiseShare;
		}
		if (now.detonation && rnd.NextFloat() < 0.6f) {
			ping = 0.35f;
			pingFreq = 6500 + 1500 * rnd.NextFloat();
		}
	}
	if (beyond >= 0) phaseDeg = beyond;

	const float x = env * (1 + 0.3f * Noise()) + noiseEnv * Noise();
	env *= 0.9965f;
	noiseEnv *= 0.992f;
	return x;
}

/// Metal that rings: detonation, or the ticking of a lean and hot engine.
float EngineSoundSynth::Ping(const Moment& now) {
	float y = 0;
	if (ping > 0.001f) {
		pingPhase += pingFreq / sampleRate;
		pingPhase -= std::floor(pingPhase);
		y = ping * std::sin(2 * Pi * pingPhase);
		ping *= 0.9985f;
	}
	if (now.tickingLean) {
		tickTimer -= 1 / sampleRate;
		if (tickTimer <= 0) {
			pingFreq = 5200;
			ping = std::max(ping, 0.12f);
			tickTimer = 0.15f + 0.2f * rnd.NextFloat();
		}
	}
	return y;
}

/// Unburnt charge that goes off in the exhaust: a 70 Hz thump with noise.
float EngineSoundSynth::Bang() {
	if (bangEnv <= 0.001f) {
		bangPhase = 0;
		return 0;
	}
	bangPhase += 70 / sampleRate;
	const float y = bangEnv * (0.8f * Noise() + std::sin(2 * Pi * bangPhase));
	bangEnv *= 0.9993f;
	return y;
}

} // namespace Torvella
