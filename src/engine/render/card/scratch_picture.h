#pragma once

#include "engine/render/card/gl_context.h"

namespace Torvella::Engine {

/// A texture lent for one step of the way from light to the screen; later steps, cameras and frames get it again.
class ScratchPicture {
public:
	ScratchPicture(int width, int height, GLenum format);
	~ScratchPicture();
	ScratchPicture(const ScratchPicture&) = delete;

	int width, height;     // pixels
	void DrawInto() const; // all of it
	GLuint Framebuffer() const;
	GLuint Texture() const;   // read smoothly between its pixels
	static void FreeUnused(); // what nobody has asked for during the last frames
	static void FreeAll();

private:
	struct Stored;
	Stored* stored;
};

void BindTo(int unit, GLuint texture, GLenum kind = GL_TEXTURE_2D);

} // namespace Torvella::Engine
