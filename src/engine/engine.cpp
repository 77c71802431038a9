#include "engine/engine.h"

#include <malloc.h>

#include "engine/audio/audio.h"
#include "engine/core/loop.h"
#include "engine/gui/gui.h"
#include "engine/input/devices.h"
#include "engine/platform/window.h"

namespace Torvella::Engine {

static std::vector<Subscription> joined;

/// One heap for all threads: with one for each, what a scene leaves free in them grows by half a gigabyte in an
/// evening.
static void ShareHeap() { mallopt(M_ARENA_MAX, 1); }

bool StartEngine(Graphics::Mode mode, int width, int height) {
	ShareHeap();
	StopEngine();
	if (!Graphics::Start(mode, width, height)) return false;
	if (mode == Graphics::Mode::Window) {
		joined.emplace_back(Loop::OsEvents, Window::Pump);
		Audio::Start();
	}
	joined.emplace_back(Loop::Input, Input::Update);
	joined.emplace_back(Loop::GuiPasses, Gui::RunPasses);
	return true;
}

void StopEngine() {
	joined.clear();
	Audio::Stop();
	Graphics::Stop();
	Window::Close();
}

} // namespace Torvella::Engine
