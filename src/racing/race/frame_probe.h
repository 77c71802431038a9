#pragma once

#include <string>

#include "engine/core/component.h"

namespace Torvella::AllodolaSim {

/// Measures the frames between `Begin` and `End`, for whoever tunes the race. Nothing in the game starts it.
class PerfProbe final : public Engine::Component {
public:
	static PerfProbe& Ensure(); // the scene's
	void Begin();
	std::string End(); // one line, Italian
	void Stop();       // without a result

	float Fps() const; // 0 before the second frame

	void OnFrame() override;

private:
	/// Mean of what a recorder gave; times of 0 are no samples.
	struct Mean {
		double sumMs = 0;
		int n = 0;
		void Add(double ms);
		std::string Text() const;
	};
	bool on = false;
	int frames = 0;
	double sumDt = 0, maxDt = 0; // s, from the second frame on
	Mean main, render;           // processor time of the main thread, and of drawing
	Mean gpu;                    // stays empty: the renderer does not time the graphics card
	double sumDraw = 0;          // ms that the coast's props took
	double threadSeconds = 0;    // the main thread's processor time at the last frame
};

} // namespace Torvella::AllodolaSim
