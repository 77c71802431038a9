/*
 * Starts the engine's parts and joins them to the frame loop. Starting stops a running engine
 * first, and graphics must succeed before anything is joined; stopping drops the subscriptions in
 * `joined` before the parts they call.
 */
#include "engine/engine.h"

#include "engine/audio/audio.h"
#include "engine/core/loop.h"
#include "engine/gui/gui.h"
#include "engine/input/devices.h"
#include "engine/platform/window.h"

namespace Torvella::Engine {

static std::vector<Subscription> joined;

bool StartEngine(Graphics::Mode mode, int width, int height) {
	StopEngine();
	if (!Graphics::Start(mode, width, height)) {
		Window::Close();
		return false;
	}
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
