/*
 * Owns the framebuffers that scenes are drawn into and the depth layers that shadows are drawn
 * into. PictureBuffer::For() picks a buffer from a shared list or adds one, DrawInto() resets its
 * age, and FreeUnused() raises it until the buffer goes. ShadowMaps keeps one texture array:
 * Prepare() has to come first, then Holds() says whether a layer still fits, DrawInto() attaches
 * it and Bind() offers it to shaders. Both remember the context's generation, as GL names mean
 * nothing in another context.
 */
#include "engine/render/card/picture_buffer.h"

#include "engine/render/card/scratch_picture.h"

namespace Torvella::Engine {

static std::vector<std::unique_ptr<PictureBuffer>>& All() {
	static std::vector<std::unique_ptr<PictureBuffer>> all;
	return all;
}

PictureBuffer& PictureBuffer::For(Kind kind) {
	for (const auto& buffer : All())
		if (buffer->kind == kind && buffer->generation == Gl::Generation()) return *buffer;
	return *All().emplace_back(std::make_unique<PictureBuffer>(kind));
}

void PictureBuffer::FreeUnused() {
	// The test itself does the counting, so a buffer goes at the 101st call without a DrawInto()
	// in between.
	std::erase_if(All(), [](const auto& buffer) { return ++buffer->unusedFrames > 100; });
}
void PictureBuffer::FreeAll() { All().clear(); }

static GLuint MakeTexture(const PictureBuffer& buffer, GLenum format, GLenum attachment) {
	const GLenum kind = buffer.TextureKind();
	GLuint texture;
	glGenTextures(1, &texture);
	glBindTexture(kind, texture);
	// Multisampled textures have no filter or wrapping; setting them would be a GL error.
	if (buffer.kind.samples > 1)
		glTexStorage2DMultisample(kind, buffer.kind.samples, format, buffer.kind.width, buffer.kind.height, true);
	else {
		glTexStorage2D(kind, 1, format, buffer.kind.width, buffer.kind.height);
		const GLint filter = attachment == GL_DEPTH_ATTACHMENT ? GL_NEAREST : GL_LINEAR;
		for (const GLenum which : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(kind, which, filter);
		for (const GLenum which : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
			glTexParameteri(kind, which, GL_CLAMP_TO_EDGE);
	}
	glFramebufferTexture2D(GL_FRAMEBUFFER, attachment, kind, texture, 0);
	return texture;
}

PictureBuffer::PictureBuffer(Kind kind) : kind(kind), generation(Gl::Generation()) {
	glGenFramebuffers(1, &framebuffer);
	glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
	colours = MakeTexture(*this, kind.packed ? GL_R11F_G11F_B10F : GL_RGBA16F, GL_COLOR_ATTACHMENT0);
	depths = MakeTexture(*this, GL_DEPTH_COMPONENT32F, GL_DEPTH_ATTACHMENT);
	Gl::CheckFramebuffer("pictures of light");
}

PictureBuffer::~PictureBuffer() {
	// In a new context the same numbers may belong to other objects, which must not be deleted.
	if (generation != Gl::Generation()) return;
	glDeleteFramebuffers(1, &framebuffer);
	glDeleteTextures(1, &colours);
	glDeleteTextures(1, &depths);
}

void PictureBuffer::DrawInto() {
	unusedFrames = 0;
	glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
	glViewport(0, 0, kind.width, kind.height);
}

// Shadow maps

void ShadowMaps::Free() {
	if (generation == Gl::Generation() && layers) {
		glDeleteTextures(1, &texture);
		glDeleteFramebuffers(1, &framebuffer);
		glDeleteSamplers(1, &plain);
	}
	size = layers = 0;
}

void ShadowMaps::Rest() {
	constexpr int Long = 300;
	if (layers && ++rested > Long) Free();
}

void ShadowMaps::Prepare(int newSize, int newLayers, int unit) {
	rested = 0;
	// More layers than asked for will do, but the size must match: 4 layers serve a wish for 2,
	// while a wish for 6 makes all anew and forgets what was held.
	if (generation == Gl::Generation() && size == newSize && layers >= newLayers) return;
	Free();
	generation = Gl::Generation();
	size = newSize;
	layers = newLayers;
	held.assign(size_t(layers), 0);
	glGenTextures(1, &texture);
	BindTo(unit, texture, GL_TEXTURE_2D_ARRAY);
	glTexStorage3D(GL_TEXTURE_2D_ARRAY, 1, GL_DEPTH_COMPONENT32F, size, size, layers);
	for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
		glTexParameteri(GL_TEXTURE_2D_ARRAY, filter, GL_LINEAR);
	for (const GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
		glTexParameteri(GL_TEXTURE_2D_ARRAY, wrap, GL_CLAMP_TO_EDGE);
	glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
	glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
	glGenFramebuffers(1, &framebuffer);
	DrawInto(0);
	Gl::CheckFramebuffer("shadow maps");
	glGenSamplers(1, &plain);
	for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
		glSamplerParameteri(plain, filter, GL_NEAREST);
	for (const GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glSamplerParameteri(plain, wrap, GL_CLAMP_TO_EDGE);
}

// Holds(2, 7) is false at first and true when asked again; Holds(2, 0) clears the note. As the
// note is taken before the drawing, the caller must fill the layer after a false.
bool ShadowMaps::Holds(int layer, uint64_t content) {
	const uint64_t before = std::exchange(held[size_t(layer)], content);
	return content && before == content;
}

void ShadowMaps::DrawInto(int layer) {
	glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
	glFramebufferTextureLayer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, texture, 0, layer);
}

void ShadowMaps::Bind(int unit) {
	// The sun's maps at unit 14 are also bound at 11, where the sampler overrides the texture's
	// comparison and gives bare depths.
	for (const int at : {unit, unit - PlainBefore}) BindTo(at, texture, GL_TEXTURE_2D_ARRAY);
	glBindSampler(GLuint(unit - PlainBefore), plain);
}

} // namespace Torvella::Engine
