/*
 * Keeps the OpenGL targets that pictures and shadow depths are drawn into. For finds or makes a
 * picture buffer, DrawInto aims at it, and Resolve or CopyTo merge its samples before handing it
 * on. Shadow maps are layers of one depth texture: Prepare must come first, then Holds compares a
 * layer's content with what was noted, DrawInto aims at the layer and Bind offers them all to
 * shaders. Both types remember the Gl::Generation() their handles belong to.
 */
#include "engine/render/picture_buffer.h"

#include "engine/render/shader_program.h"

namespace Torvella::Engine {

static std::vector<std::unique_ptr<PictureBuffer>>& All() {
	static std::vector<std::unique_ptr<PictureBuffer>> all;
	return all;
}

PictureBuffer& PictureBuffer::For(int width, int height, int samples) {
	for (const auto& buffer : All())
		if (buffer->width == width && buffer->height == height && buffer->samples == samples &&
			buffer->generation == Gl::Generation())
			return *buffer;
	return *All().emplace_back(std::make_unique<PictureBuffer>(width, height, samples));
}

void PictureBuffer::FreeUnused() {
	// DrawInto sets the count back to 0, so a buffer goes at the 101st call in a row without it.
	// References got from For end with it.
	std::erase_if(All(), [](const auto& buffer) { return ++buffer->unusedFrames > 100; });
}
void PictureBuffer::FreeAll() { All().clear(); }

static GLuint Renderbuffer(GLenum format, int width, int height, int samples) {
	GLuint buffer;
	glGenRenderbuffers(1, &buffer);
	glBindRenderbuffer(GL_RENDERBUFFER, buffer);
	glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples > 1 ? samples : 0, format, width, height);
	return buffer;
}

PictureBuffer::PictureBuffer(int width, int height, int samples)
	: width(width), height(height), samples(samples), generation(Gl::Generation()) {
	glGenTextures(1, &resolved);
	glBindTexture(GL_TEXTURE_2D, resolved);
	glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA16F, width, height);
	for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
		glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
	for (const GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
		glTexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
	glGenFramebuffers(1, &resolvedFramebuffer);
	glBindFramebuffer(GL_FRAMEBUFFER, resolvedFramebuffer);
	glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, resolved, 0);
	framebuffer = resolvedFramebuffer;
	if (samples > 1) {
		glGenFramebuffers(1, &framebuffer);
		glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
		glGenTextures(1, &colours);
		glBindTexture(GL_TEXTURE_2D_MULTISAMPLE, colours);
		// The last argument fixes the sample places. OpenGL demands that of a multisampled texture
		// sharing a framebuffer with a renderbuffer, as the depths are.
		glTexStorage2DMultisample(GL_TEXTURE_2D_MULTISAMPLE, samples, GL_RGBA16F, width, height, true);
		glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D_MULTISAMPLE, colours, 0);
	}
	depths = Renderbuffer(GL_DEPTH_COMPONENT32F, width, height, samples);
	// Goes to whichever framebuffer was bound last: the multisampled one, or with one sample the
	// resolved one.
	glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, depths);
}

PictureBuffer::~PictureBuffer() {
	// Handles of another generation may by now number objects of the current one, so they are not
	// deleted.
	if (generation != Gl::Generation()) return;
	if (framebuffer != resolvedFramebuffer) glDeleteFramebuffers(1, &framebuffer);
	glDeleteFramebuffers(1, &resolvedFramebuffer);
	glDeleteTextures(1, &colours);
	glDeleteRenderbuffers(1, &depths);
	glDeleteTextures(1, &resolved);
}

void PictureBuffer::DrawInto() {
	unusedFrames = 0;
	glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
	glViewport(0, 0, width, height);
}

GLuint PictureBuffer::Resolve() {
	static GlProgram resolve("resolve");
	// With one sample, DrawInto has drawn straight into `resolved`. Use() has to precede
	// glUniform1i, which sets values of the program in use.
	if (samples == 1 || !resolve.Use()) return resolved;
	glBindFramebuffer(GL_FRAMEBUFFER, resolvedFramebuffer);
	glViewport(0, 0, width, height);
	glActiveTexture(GL_TEXTURE0);
	glBindTexture(GL_TEXTURE_2D_MULTISAMPLE, colours);
	glUniform1i(0, samples);
	DrawWholePicture();
	return resolved;
}

void PictureBuffer::CopyTo(GLuint target) {
	Resolve();
	glBindFramebuffer(GL_READ_FRAMEBUFFER, resolvedFramebuffer);
	glBindFramebuffer(GL_DRAW_FRAMEBUFFER, target);
	glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

// Shadow maps

void ShadowMaps::Prepare(int newSize, int newLayers) {
	const bool made = generation == Gl::Generation();
	// Spare layers are kept: after 4, asking for 2 changes nothing. Another size or more layers
	// make everything anew and clear `held`, so that no layer passes for drawn.
	if (made && size == newSize && layers >= newLayers) return;
	if (made) {
		glDeleteTextures(1, &texture);
		glDeleteFramebuffers(1, &framebuffer);
		glDeleteSamplers(1, &plain);
	}
	generation = Gl::Generation();
	size = newSize;
	layers = newLayers;
	held.assign(size_t(layers), 0);
	glGenTextures(1, &texture);
	glBindTexture(GL_TEXTURE_2D_ARRAY, texture);
	glTexStorage3D(GL_TEXTURE_2D_ARRAY, 1, GL_DEPTH_COMPONENT32F, size, size, layers);
	for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
		glTexParameteri(GL_TEXTURE_2D_ARRAY, filter, GL_LINEAR);
	for (const GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
		glTexParameteri(GL_TEXTURE_2D_ARRAY, wrap, GL_CLAMP_TO_EDGE);
	glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
	glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
	glGenFramebuffers(1, &framebuffer);
	// A sampler overrides the texture's own settings and does not compare by default, so the same
	// texture yields its raw depths through this one.
	glGenSamplers(1, &plain);
	for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
		glSamplerParameteri(plain, filter, GL_NEAREST);
	for (const GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glSamplerParameteri(plain, wrap, GL_CLAMP_TO_EDGE);
}

bool ShadowMaps::Holds(int layer, uint64_t content) {
	// Noted even when the answer is false, so the caller must then draw the layer. Content 7 twice
	// gives false, then true; 0 gives false and makes the next answer false too.
	const uint64_t before = std::exchange(held[size_t(layer)], content);
	return content && before == content;
}

void ShadowMaps::DrawInto(int layer) {
	glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
	glFramebufferTextureLayer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, texture, 0, layer);
}

void ShadowMaps::Bind(int unit) {
	// Unit 14 fills unit 11 as well, where the plain sampler stays bound and also applies to other
	// textures put there.
	for (const int at : {unit, unit - PlainBefore}) {
		glActiveTexture(GL_TEXTURE0 + GLenum(at));
		glBindTexture(GL_TEXTURE_2D_ARRAY, texture);
	}
	glBindSampler(GLuint(unit - PlainBefore), plain);
}

} // namespace Torvella::Engine
