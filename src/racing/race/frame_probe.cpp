/*
 * Adds up frame times and processor times while switched on, and turns them into one line of text.
 * Begin clears the sums and notes the thread's clock, OnFrame adds one frame's figures, and End
 * writes the means and clears everything again. Fps can be asked in between.
 */
#include "racing/race/frame_probe.h"

#include <ctime>

#include "coast/world/coast_world.h"
#include "engine/core/clock.h"
#include "engine/core/format.h"
#include "engine/render/graphics.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

static std::string Figure(double value, std::string_view pattern) { return Number(value, pattern, Culture::Invariant); }

/// Processor time that this thread has taken, s.
static double ThreadSeconds() {
	timespec time{};
	clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
	return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

void PerfProbe::Mean::Add(double ms) {
	if (ms <= 0) return;
	sumMs += ms;
	++n;
}

std::string PerfProbe::Mean::Text() const { return n > 0 ? Figure(sumMs / n, "0.0") + " ms" : "n.d."; }

PerfProbe& PerfProbe::Ensure() {
	Node* node = Node::FindActive("PerfProbe");
	return (node ? *node : Node::Create("PerfProbe")).GetOrAdd<PerfProbe>();
}

void PerfProbe::Begin() {
	Stop();
	on = true;
	threadSeconds = ThreadSeconds();
}

void PerfProbe::Stop() {
	on = false;
	frames = 0;
	sumDt = maxDt = sumDraw = 0;
	main = render = gpu = {};
}

void PerfProbe::OnFrame() {
	if (!on) return;
	if (frames++ > 0) { // the first one began before the probe
		sumDt += Clock::UnscaledFrameTime();
		maxDt = std::max(maxDt, double(Clock::UnscaledFrameTime()));
	}
	// The thread's clock stands still while it waits, so this is work done since the last frame,
	// or since Begin for the first.
	main.Add((ThreadSeconds() - std::exchange(threadSeconds, ThreadSeconds())) * 1000);
	render.Add(Graphics::LastFrame().processorMs);
	if (const CoastWorld* world = CoastWorld::Instance()) sumDraw += world->LastDrawMs();
}

// 61 calls span 60 frame times: if those sum to 1 s, the result is 60.
float PerfProbe::Fps() const { return sumDt > 0 ? float((frames - 1) / sumDt) : 0; }

std::string PerfProbe::End() {
	// At least 1, so that ending before the second frame divides nothing by zero.
	const int n = std::max(frames - 1, 1);
	const std::string text = Figure(Fps(), "0.0") + " FPS (" + std::to_string(n) + " fotogrammi, medio " +
							 Figure(sumDt / n * 1000, "0.0") + " ms, peggiore " + Figure(maxDt * 1000, "0.0") +
							 " ms) · CPU principale " + main.Text() + " · CPU rendering " + render.Text() + " · GPU " +
							 gpu.Text() + " · cernita istanze " + Figure(sumDraw / std::max(frames, 1), "0.00") + " ms";
	Stop();
	return text;
}

} // namespace Torvella::AllodolaSim
