// Windows draws with OpenGL only into windows: here one that is never shown.

#include <SDL.h>

#include "engine/render/card/gl_context.h"
#include "engine/render/card/headless.h"

namespace Torvella::Engine::Gl {

static SDL_Window* window = nullptr;
static SDL_GLContext context = nullptr;

const char* Headless::Start(bool) {
	SDL_SetMainReady();
	if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return SDL_GetError();
	window = SDL_CreateWindow("", 0, 0, 16, 16, SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN);
	context = window ? MakeContext(window) : nullptr;
	return context ? nullptr : SDL_GetError();
}

void Headless::Stop() {
	if (context) SDL_GL_DeleteContext(std::exchange(context, nullptr));
	if (!window) return;
	SDL_DestroyWindow(std::exchange(window, nullptr));
	SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

} // namespace Torvella::Engine::Gl
