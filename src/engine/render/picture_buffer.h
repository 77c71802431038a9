#pragma once

#include "engine/render/gl_context.h"

namespace Torvella::Engine {

/// Where a scene is drawn before it is shown: light in 16-bit floats, with its own depths. Shared by all cameras that
/// need the same size.
struct PictureBuffer {
	int width, height, samples;

	static PictureBuffer& For(int width, int height, int samples);
	static void FreeUnused(); // what no camera has used for a second or two
	static void FreeAll();

	void DrawInto();
	GLuint Resolve(); // one sample a pixel, as a texture
	void CopyTo(GLuint targetFramebuffer);

	PictureBuffer(int width, int height, int samples);
	~PictureBuffer();
	PictureBuffer(const PictureBuffer&) = delete;

private:
	GLuint framebuffer = 0, colours = 0, depths = 0; // with all the samples
	GLuint resolvedFramebuffer = 0, resolved = 0;
	uint32_t generation;
	int unusedFrames = 0;
};

/// The depths that lamps see, as layers of a texture.
class ShadowMaps {
public:
	/// Texture units, see lighting.glsl: compared depths there, the plain ones three units before.
	static constexpr int SunUnit = 14, SpotUnit = 15, PlainBefore = 3;
	void Prepare(int size, int layers);
	/// Does the layer still hold this? Takes note of what it will hold; 0 is never held.
	bool Holds(int layer, uint64_t content);
	void DrawInto(int layer);
	void Bind(int unit);

private:
	GLuint texture = 0, framebuffer = 0, plain = 0; // a sampler that does not compare
	int size = 0, layers = 0;
	std::vector<uint64_t> held; // by layer
	uint32_t generation = 0;
};

} // namespace Torvella::Engine
