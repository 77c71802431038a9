#include "engine/render/card/gl_context.h"

#include <mutex>
#include <set>

#include <SDL.h>

#include "engine/core/log.h"
#include "engine/core/system.h"
#include "engine/core/text.h"
#include "engine/platform/window.h"
#include "engine/render/card/headless.h"
#include "engine/render/environment.h"

namespace Torvella::Engine::Gl {

namespace {

struct Context {
	SDL_GLContext inWindow = nullptr;
	uint32_t generation = 0, lastGeneration = 0;
	int swapInterval = -1; // as last set
	Abilities abilities;
};
Context context;

/// Once for each mistake: it would come back with every frame. Drivers may call from threads of their own.
void Report(const std::string& mistake) {
	static std::mutex mutex;
	static std::set<std::string> known;
	const std::lock_guard lock(mutex);
	if (known.size() < 100 && known.insert(mistake).second) Log::Error("[Grafica] OpenGL: " + mistake);
}

void GLAPIENTRY OnMessage(GLenum, GLenum type, GLuint, GLenum, GLsizei, const GLchar* message, const void*) {
	if (type == GL_DEBUG_TYPE_ERROR) Report(message);
}

/// How many samples a pixel may have in pictures of this format; phones allow fewer for light than for colours.
int SamplesOf(GLenum format) {
	GLint samples = 1; // the first of the list is the highest
	glGetInternalformativ(GL_TEXTURE_2D_MULTISAMPLE, format, GL_SAMPLES, 1, &samples);
	return std::max(samples, 1);
}

void Begin() {
	context.generation = ++context.lastGeneration;
	Abilities& can = context.abilities;
	can = {};
	can.es = !epoxy_is_desktop_gl();
	const auto has = [](const char* extension) { return wantExtensions && epoxy_has_gl_extension(extension); };
	can.clipControl = !can.es || has("GL_EXT_clip_control");
	can.srgbControl = !can.es || has("GL_EXT_sRGB_write_control");
	can.srgbAsStored = has("GL_EXT_texture_sRGB_decode");
	const std::string renderer(reinterpret_cast<const char*>(glGetString(GL_RENDERER)));
	can.onProcessor = Contains(renderer, "llvmpipe") || Contains(renderer, "softpipe");
	// What a frame frees the next one needs again: with much less kept, the system would spend half of its time on
	// that.
	if (can.onProcessor) System::KeepFreedMemory({.keptMB = 64, .stepMB = 4, .largestMB = 4});
	// Mesa's software renderer can loop for ever in its anisotropic filter.
	if (!can.onProcessor && (has("GL_EXT_texture_filter_anisotropic") || has("GL_ARB_texture_filter_anisotropic")))
		glGetFloatv(GL_MAX_TEXTURE_MAX_ANISOTROPY_EXT, &can.anisotropy);
	can.samples = std::min({SamplesOf(GL_RGBA16F), SamplesOf(GL_R11F_G11F_B10F), SamplesOf(GL_DEPTH_COMPONENT32F)});
	glEnable(GL_DEBUG_OUTPUT);
	glDebugMessageCallback(OnMessage, nullptr);
	Log::Info("[Grafica] " + std::string(reinterpret_cast<const char*>(glGetString(GL_VERSION))) + ", " + renderer);
}

} // namespace

uint32_t Generation() { return context.generation; }
const Abilities& Can() { return context.abilities; }

bool StartHeadless() {
	if (const char* fault = Headless::Start(wantedApi == Api::Es)) {
		Log::Error(std::string("[Grafica] No picture without a display: ") + fault);
		Stop();
		return false;
	}
	Begin();
	return true;
}

SDL_GLContext MakeContext(SDL_Window* window) {
	const bool es = wantedApi == Api::Es;
	SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, es ? SDL_GL_CONTEXT_PROFILE_ES : SDL_GL_CONTEXT_PROFILE_CORE);
	SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, es ? 3 : 4);
	SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, es ? 2 : 5);
	SDL_GLContext made = nullptr;
	for (const auto reset : {SDL_GL_CONTEXT_RESET_LOSE_CONTEXT, SDL_GL_CONTEXT_RESET_NO_NOTIFICATION}) {
		SDL_GL_SetAttribute(SDL_GL_CONTEXT_RESET_NOTIFICATION, reset);
		if (!made) made = SDL_GL_CreateContext(window);
	}
	return made;
}

bool StartInWindow() {
	if (!Window::IsOpen()) return false;
	context.inWindow = MakeContext(Window::Sdl());
	if (!context.inWindow) {
		Log::Error(std::string("[Grafica] No OpenGL in the window: ") + SDL_GetError());
		return false;
	}
	context.swapInterval = -1;
	Begin();
	return true;
}

void Stop() {
	context.generation = 0;
	if (context.inWindow) SDL_GL_DeleteContext(std::exchange(context.inWindow, nullptr));
	Headless::Stop();
}

void CheckFramebuffer(const char* what) {
	const GLenum state = glCheckFramebufferStatus(GL_FRAMEBUFFER);
	if (state == GL_FRAMEBUFFER_COMPLETE || state == 0) return; // 0 = the context is lost
	char number[12];
	std::snprintf(number, sizeof number, "%04x", state);
	Report(std::string("this card can't draw into ") + what + " (" + number + ")");
}

bool IsLost() { return context.generation && glGetGraphicsResetStatus() != GL_NO_ERROR; }

bool Restart() {
	const bool inWindow = context.inWindow;
	Stop();
	return inWindow ? StartInWindow() : StartHeadless();
}

void Present() {
	if (!context.inWindow) return;
	const int interval = Quality::Current().verticalSync ? 1 : 0;
	if (interval != context.swapInterval) SDL_GL_SetSwapInterval(context.swapInterval = interval);
	SDL_GL_SwapWindow(Window::Sdl());
}

} // namespace Torvella::Engine::Gl
