/*
 * Makes an OpenGL context without a window through EGL's surfaceless platform. Start() returns
 * null once the context is current, or else a text that says what failed; what it had opened by
 * then stays in the two statics until Stop() takes it down.
 */
#include <epoxy/egl.h>

#include "engine/render/card/headless.h"

namespace Torvella::Engine::Gl {

static EGLDisplay display = EGL_NO_DISPLAY;
static EGLContext context = EGL_NO_CONTEXT;

const char* Headless::Start(bool es) {
	if (!epoxy_has_egl_extension(EGL_NO_DISPLAY, "EGL_MESA_platform_surfaceless")) return "EGL can't do it here";
	display = eglGetPlatformDisplayEXT(EGL_PLATFORM_SURFACELESS_MESA, nullptr, nullptr);
	if (!eglInitialize(display, nullptr, nullptr)) return "EGL does not start";
	// Has to come before the context is made, as it decides which API that context is for.
	eglBindAPI(es ? EGL_OPENGL_ES_API : EGL_OPENGL_API);
	// Where the driver can, it tells when it has lost the context.
	const EGLint version[] = {EGL_CONTEXT_MAJOR_VERSION,
							  es ? 3 : 4,
							  EGL_CONTEXT_MINOR_VERSION,
							  es ? 2 : 5,
							  EGL_CONTEXT_OPENGL_RESET_NOTIFICATION_STRATEGY,
							  EGL_LOSE_CONTEXT_ON_RESET,
							  EGL_NONE};
	// The same version without the wish for reset notification, tried if the first list is
	// refused.
	const EGLint plain[] = {version[0], version[1], version[2], version[3], EGL_NONE};
	for (const EGLint* wanted : {version, plain})
		if (!context) context = eglCreateContext(display, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, wanted);
	if (!context) return "no OpenGL of the version needed";
	if (!eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context)) return "the context can't be used";
	return nullptr;
}

void Headless::Stop() {
	if (display == EGL_NO_DISPLAY) return;
	// Let go of first, since EGL puts off destroying a context that is still current.
	eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
	if (context) eglDestroyContext(display, std::exchange(context, EGL_NO_CONTEXT));
	eglTerminate(std::exchange(display, EGL_NO_DISPLAY));
}

} // namespace Torvella::Engine::Gl
