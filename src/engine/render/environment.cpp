/*
 * Holds one environment and one quality record for the process; the environment returns to its
 * defaults when first asked for after a scene change.
 */
#include "engine/render/environment.h"

#include "engine/core/scenes.h"

namespace Torvella::Engine {

Environment& Environment::Current() {
	static Environment environment;
	static int scene = Scenes::ActiveNumber();
	if (scene != Scenes::ActiveNumber()) {
		scene = Scenes::ActiveNumber();
		environment = {};
	}
	return environment;
}

Quality& Quality::Current() {
	static Quality quality;
	return quality;
}

} // namespace Torvella::Engine
