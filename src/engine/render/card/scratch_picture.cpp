/*
 * Lends out textures, each with its own framebuffer, for the lifetime of a ScratchPicture. The
 * constructor takes a free one of the same size, format and context from a shared list or adds
 * one; the destructor just marks it free, so the next borrower finds old contents in it.
 * FreeUnused() ages those that are not lent.
 */
#include "engine/render/card/scratch_picture.h"

namespace Torvella::Engine {

struct ScratchPicture::Stored {
	int width, height;
	GLenum format;
	uint32_t generation = Gl::Generation();
	GLuint texture = 0, framebuffer = 0;
	bool lent = false;
	int unusedFrames = 0;

	Stored(int width, int height, GLenum format) : width(width), height(height), format(format) {
		glGenTextures(1, &texture);
		glBindTexture(GL_TEXTURE_2D, texture);
		glTexStorage2D(GL_TEXTURE_2D, 1, format, width, height);
		// OpenGL ES can't filter 32-bit floats without an extension; with GL_LINEAR such a texture
		// would be incomplete.
		const GLint filter = format == GL_R32F || format == GL_RG32F ? GL_NEAREST : GL_LINEAR;
		for (const GLenum which : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
			glTexParameteri(GL_TEXTURE_2D, which, filter);
		for (const GLenum which : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
			glTexParameteri(GL_TEXTURE_2D, which, GL_CLAMP_TO_EDGE);
		glGenFramebuffers(1, &framebuffer);
		// Making a new one leaves its framebuffer bound, so call DrawInto() after the last picture
		// needed for a step has been constructed.
		glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
		glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
		Gl::CheckFramebuffer("pictures between two steps");
	}
	~Stored() {
		if (generation != Gl::Generation()) return;
		glDeleteFramebuffers(1, &framebuffer);
		glDeleteTextures(1, &texture);
	}
	static std::vector<std::unique_ptr<Stored>>& All() {
		static std::vector<std::unique_ptr<Stored>> all;
		return all;
	}
	static Stored& Get(int width, int height, GLenum format) {
		for (const auto& one : All())
			if (!one->lent && one->width == width && one->height == height && one->format == format &&
				one->generation == Gl::Generation())
				return *one;
		return *All().emplace_back(std::make_unique<Stored>(width, height, format));
	}
};

// The members are initialised in the order of their declaration, so Get() already sees the clamped
// size. A wish for 0 by 0 becomes 1 by 1, as GL refuses empty storage.
ScratchPicture::ScratchPicture(int wantedWidth, int wantedHeight, GLenum format)
	: width(std::max(wantedWidth, 1)), height(std::max(wantedHeight, 1)), stored(&Stored::Get(width, height, format)) {
	stored->lent = true;
	stored->unusedFrames = 0;
}
ScratchPicture::~ScratchPicture() { stored->lent = false; }

void ScratchPicture::DrawInto() const {
	glBindFramebuffer(GL_FRAMEBUFFER, stored->framebuffer);
	glViewport(0, 0, width, height);
}
GLuint ScratchPicture::Framebuffer() const { return stored->framebuffer; }
GLuint ScratchPicture::Texture() const { return stored->texture; }

void ScratchPicture::FreeUnused() {
	// A lent picture stops at the first test and does not age.
	std::erase_if(Stored::All(), [](const auto& one) { return !one->lent && ++one->unusedFrames > 100; });
}
// No ScratchPicture may be alive here, for its destructor still writes to what it borrowed.
void ScratchPicture::FreeAll() { Stored::All().clear(); }

void BindTo(int unit, GLuint texture, GLenum kind) {
	glActiveTexture(GL_TEXTURE0 + GLenum(unit));
	glBindTexture(kind, texture);
}

} // namespace Torvella::Engine
