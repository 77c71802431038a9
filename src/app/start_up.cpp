#include "app/start_up.h"

#include <cstdio>

#include "engine/core/device.h"
#include "engine/core/log.h"
#include "engine/core/loop.h"
#include "engine/core/scenes.h"

namespace Torvella::App {

using namespace Engine;

void Connect() {}

void BeforeFirstScene() {}

void AfterFirstScene() {}

int Main(int, char**) {
	Connect();
	BeforeFirstScene();
	std::printf("Allodola %s\n", Device::Version().c_str());
	const std::vector<std::string> scenes = Scenes::Names();
	if (scenes.empty()) std::printf("Nessuna scena.\n");
	for (const std::string& scene : scenes) std::printf("  %s\n", scene.c_str());
	Loop::Shutdown();
	return 0;
}

} // namespace Torvella::App
