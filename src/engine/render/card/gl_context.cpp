#include "engine/render/card/gl_context.h"

#include <mutex>
#include <set>

#include <SDL2/SDL.h>
#include <epoxy/egl.h>

#include "engine/core/log.h"
#include "engine/core/system.h"
#include "engine/core/text.h"
#include "engine/platform/window.h"
#include "engine/render/environment.h"

namespace Torvella::Engine::Gl {

namespace {

struct Context {
	EGLDisplay display = EGL_NO_DISPLAY;
	EGLContext headless = EGL_NO_CONTEXT;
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
	const bool es = wantedApi == Api::Es;
	const auto fail = [](const char* what) {
		Log::Error(std::string("[Grafica] No picture without a display: ") + what);
		Stop();
		return false;
	};
	if (!epoxy_has_egl_extension(EGL_NO_DISPLAY, "EGL_MESA_platform_surfaceless")) return fail("EGL can't do it here");
	context.display = eglGetPlatformDisplayEXT(EGL_PLATFORM_SURFACELESS_MESA, nullptr, nullptr);
	if (!eglInitialize(context.display, nullptr, nullptr)) return fail("EGL does not start");
	eglBindAPI(es ? EGL_OPENGL_ES_API : EGL_OPENGL_API);
	// Where the driver can, it tells when it has lost the context.
	const EGLint version[] = {EGL_CONTEXT_MAJOR_VERSION,
							  es ? 3 : 4,
							  EGL_CONTEXT_MINOR_VERSION,
							  es ? 2 : 5,
							  EGL_CONTEXT_OPENGL_RESET_NOTIFICATION_STRATEGY,
							  EGL_LOSE_CONTEXT_ON_RESET,
							  EGL_NONE};
	const EGLint plain[] = {version[0], version[1], version[2], version[3], EGL_NONE};
	for (const EGLint* wanted : {version, plain})
		if (!context.headless)
			context.headless = eglCreateContext(context.display, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, wanted);
	if (!context.headless) return fail("no OpenGL of the version needed");
	if (!eglMakeCurrent(context.display, EGL_NO_SURFACE, EGL_NO_SURFACE, context.headless))
		return fail("the context can't be used");
	Begin();
	return true;
}

bool StartInWindow() {
	const bool es = wantedApi == Api::Es;
	if (!Window::IsOpen()) return false;
	SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, es ? SDL_GL_CONTEXT_PROFILE_ES : SDL_GL_CONTEXT_PROFILE_CORE);
	SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, es ? 3 : 4);
	SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, es ? 2 : 5);
	for (const auto reset : {SDL_GL_CONTEXT_RESET_LOSE_CONTEXT, SDL_GL_CONTEXT_RESET_NO_NOTIFICATION}) {
		SDL_GL_SetAttribute(SDL_GL_CONTEXT_RESET_NOTIFICATION, reset);
		if (!context.inWindow) context.inWindow = SDL_GL_CreateContext(Window::Sdl());
	}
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
	if (context.display != EGL_NO_DISPLAY) {
		eglMakeCurrent(context.display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
		if (context.headless) eglDestroyContext(context.display, std::exchange(context.headless, EGL_NO_CONTEXT));
		eglTerminate(std::exchange(context.display, EGL_NO_DISPLAY));
	}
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
