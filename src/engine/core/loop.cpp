/*
 * Drives one frame through clock, log, scene, event and component calls, and passes pausing and
 * quitting on to the components. Events without arguments go through `Raise`, which logs an
 * exception so that the later stages still run. `quitRequested` stops nothing by itself:
 * `QuitRequested` reports it and `Pause` reads it.
 */
#include "engine/core/loop.h"

#include "engine/core/clock.h"
#include "engine/core/component_runner.h"
#include "engine/core/http.h"
#include "engine/core/log.h"
#include "engine/core/preferences.h"
#include "engine/core/scene_tree.h"
#include "engine/core/scenes.h"

namespace Torvella::Engine::Loop {

static bool quitRequested = false;
static bool inFrame = false;

static void Raise(const Event<>& event, const char* name) {
	const Component::InUse inUse(nullptr); // a scene change has to wait for the next frame
	try {
		event();
	} catch (...) {
		Log::Error("[Engine] " + std::string(name) + ": " + ComponentRunner::CaughtReason());
	}
}

void Frame(double seconds, bool draw) {
	if (inFrame) {
		Log::Error("[Engine] A frame inside a frame");
		return;
	}
	inFrame = true;
	Clock::BeginFrame(seconds);
	Log::DeliverQueued();
	Scenes::ChangeIfDue();

	Raise(OsEvents, "OsEvents");
	Raise(BeforeInput, "BeforeInput");
	Raise(Input, "Input");

	ComponentRunner::CallStarts();
	while (Clock::BeginFixedStep()) ComponentRunner::CallFixedSteps();
	Clock::EndFixedSteps();

	Raise(BeforeCanvasEvents, "BeforeCanvasEvents");
	Raise(CanvasEvents, "CanvasEvents");

	ComponentRunner::CallStarts(); // what a press has opened is complete when it is first drawn
	ComponentRunner::CallFrames();
	ComponentRunner::ResumeRoutines();
	Http::Pump();
	ComponentRunner::CallStarts(); // so is what a frame callback has made
	ComponentRunner::CallLateFrames();
	Raise(GuiPasses, "GuiPasses");

	SceneTree::FreeBuried();
	Raise(Layout, "Layout");
	if (draw) Raise(Draw, "Draw");
	inFrame = false;
}

void CallGui(const std::function<void(Component&)>& runPasses) { ComponentRunner::CallGui(runPasses); }

void Pause(bool paused) {
	// After a quit request a resume is dropped, while a new pause still goes through.
	if (!paused && quitRequested) return;
	Clock::Pause(paused);
	Paused(paused);
	ComponentRunner::CallPause(paused);
	// Comes after the pause callbacks, so that preferences they set are written too.
	if (paused) Preferences::Flush();
}
void RequestQuit() { quitRequested = true; }
bool QuitRequested() { return quitRequested; }

void Shutdown() {
	// Quit callbacks run while the scenes still stand. Preferences are flushed after the destroy
	// callbacks, which may still change them.
	ComponentRunner::CallQuit();
	SceneTree::DestroyAll();
	Scenes::Forget();
	Preferences::Flush();
	Clock::Pause(false);
	quitRequested = false;
}

} // namespace Torvella::Engine::Loop
