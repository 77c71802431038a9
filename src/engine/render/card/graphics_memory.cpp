/*
 * Tells from the running context whether the processor draws and how much memory the card's driver
 * reports.
 */
#include "engine/render/card/graphics_memory.h"

#include <epoxy/gl.h>

#include "engine/render/card/gl_context.h"

namespace Torvella::Engine::Graphics {

// Without a context the abilities may be left over from the last one.
bool ProcessorDraws() { return Gl::Generation() && Gl::Can().onProcessor; }

int MemoryMB() {
	if (!Gl::Generation() || ProcessorDraws()) return 0;
	// The ATI query writes four numbers; without either extension the zeros remain.
	GLint kilobytes[4] = {}; // the first one counts
	if (epoxy_has_gl_extension("GL_NVX_gpu_memory_info"))
		glGetIntegerv(GL_GPU_MEMORY_INFO_DEDICATED_VIDMEM_NVX, kilobytes);
	else if (epoxy_has_gl_extension("GL_ATI_meminfo"))
		glGetIntegerv(GL_TEXTURE_FREE_MEMORY_ATI, kilobytes);
	return kilobytes[0] / 1024;
}

} // namespace Torvella::Engine::Graphics
