#pragma once

#include <atomic>
#include <span>

#include "data/catalogue/catalogue_records.h"
#include "engine/core/random.h"

namespace Torvella {

struct LiveEngineState;

enum class ExhaustKind { Padellino, Siluro, Espansione }; // flat can, cigar, expansion chamber
enum class CycleType { TwoStroke, FourStroke };

/// At which crank angles the cylinders fire.
struct FiringConfig {
	CycleType cycle = CycleType::TwoStroke;
	std::vector<float> firingAnglesDeg{0};

	float CycleDeg() const { return cycle == CycleType::TwoStroke ? 360 : 720; }
	// They live as long as the process: the audio thread may hold on to them.
	static const FiringConfig& SingleTwoStroke();
	static const FiringConfig& TwinTwoStroke();
	static const FiringConfig& SingleFourStroke();
	static const FiringConfig& Inline4FourStroke();
	static const FiringConfig& Inline6FourStroke();
	static const FiringConfig& V8CrossPlane();
};

/// Second-order filter. Setting it anew keeps its state, so that it doesn't click.
struct Biquad {
	float b0 = 0, b1 = 0, b2 = 0, a1 = 0, a2 = 0;
	float z1 = 0, z2 = 0;

	void Bandpass(float centreHz, float q, float sampleRate); // 0 dB at the centre
	void Lowpass(float cutHz, float q, float sampleRate);
	void Highpass(float cutHz, float q, float sampleRate);
	void Set(float newB0, float newB1, float newB2, float a0, float newA1, float newA2);
	float Process(float x) {
		const float y = b0 * x + z1;
		z1 = z2 + b1 * x - a1 * y;
		z2 = b2 * x - a2 * y;
		return y;
	}
};

/// The sound of a running engine, made sample by sample: each firing is a burst that rings in the exhaust. The game
/// sets the engine's state, the audio thread fills buffers; they share atomic values only.
class EngineSoundSynth {
public:
	// Set by whoever owns the engine; each may change at any time.
	ExhaustKind exhaustKind = ExhaustKind::Siluro; // heard from the next `SetEngine` on
	std::atomic<float> resonanceRpm = 7000;        // where an expansion chamber sings
	std::atomic<bool> liquidCooled = false;        // a quieter cylinder
	std::atomic<float> volume = 0.55f;
	void SetFiring(const FiringConfig& preset) { firing = &preset; }
	void SetTwinTwoStroke() { SetFiring(FiringConfig::TwinTwoStroke()); }
	/// Every frame.
	void SetEngine(bool running, float rpm, float throttle, const LiveEngineState& live);

	static inline std::atomic<float> masterVolumeAudio = 1;   // of all engines, 0..1
	static ExhaustKind KindFromPart(const PartData* exhaust); // null = a cigar

	/// On the audio thread: fills all channels of an interleaved buffer. Neither locks nor allocates.
	void Fill(std::span<float> interleaved, int channels);
	float sampleRate = 48000; // before the first buffer

private:
	struct Moment;
	void SetExhaust(ExhaustKind kind);
	float Burn(const Moment& now);
	float Ping(const Moment& now);
	float Bang();
	float Noise() { return 2 * rnd.NextFloat() - 1; } // -1..1

	// From the game to the audio thread.
	std::atomic<const FiringConfig*> firing = &FiringConfig::SingleTwoStroke();
	std::atomic<float> pRpm = 0, pThrottle = 0, pCht = 0;
	std::atomic<bool> pRunning = false, pFourStroking = false, pLean = false, pDetonation = false, pBackfire = false;
	std::atomic<ExhaustKind> pKind = ExhaustKind::Padellino;

	// The audio thread's own.
	double phaseDeg = 0;         // crank angle within the cycle
	float stepDeg = 0;           // by which it turned in the last sample
	float env = 0, noiseEnv = 0; // of the burst: tone and noise
	float lastBurn = 0.4f;       // strength, 0..1
	float level = 0;             // loudness, smoothed
	float ping = 0, pingPhase = 0, pingFreq = 0;
	float bangEnv = 0, bangPhase = 0;
	float tickTimer = 0; // s until a lean engine ticks again
	unsigned firingCount = 0;
	int lastKind = -1; // for which the filters are set
	Biquad f1, f2, f3, lp, hp;
	float g1 = 0, g2 = 0, g3 = 0;
	Engine::Random rnd{11};
};

} // namespace Torvella
