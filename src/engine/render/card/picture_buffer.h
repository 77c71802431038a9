#pragma once

#include "engine/render/card/gl_context.h"

namespace Torvella::Engine {

/// Where a scene is drawn before it is shown: light, with its own depths. Shared by all cameras that need the same
/// kind.
struct PictureBuffer {
	struct Kind {
		int width, height, samples;
		bool packed; // half the memory for the light, but no opacity
		bool operator==(const Kind&) const = default;
	};
	const Kind kind;

	static PictureBuffer& For(Kind kind);
	static void FreeUnused(); // what no camera has used for a second or two
	static void FreeAll();

	void DrawInto();
	GLenum TextureKind() const { return kind.samples > 1 ? GL_TEXTURE_2D_MULTISAMPLE : GL_TEXTURE_2D; }
	GLuint Colours() const { return colours; } // with all the samples
	GLuint Depths() const { return depths; }

	explicit PictureBuffer(Kind kind);
	~PictureBuffer();
	PictureBuffer(const PictureBuffer&) = delete;

private:
	GLuint framebuffer = 0, colours = 0, depths = 0;
	uint32_t generation;
	int unusedFrames = 0;
};

/// The depths that lamps see, as layers of a texture.
class ShadowMaps {
public:
	/// Texture units, see lighting.glsl: compared depths there, the plain ones three units before.
	static constexpr int SunUnit = 14, SpotUnit = 15, PlainBefore = 3;
	void Prepare(int size, int layers, int unit);
	void Rest(); // for a view without such lamps; after many of them the memory is free again
	/// Does the layer still hold this? Takes note of what it will hold; 0 is never held.
	bool Holds(int layer, uint64_t content);
	void DrawInto(int layer);
	void Bind(int unit);

private:
	void Free();
	GLuint texture = 0, framebuffer = 0, plain = 0; // a sampler that does not compare
	int size = 0, layers = 0;
	int rested = 0;             // views
	std::vector<uint64_t> held; // by layer
	uint32_t generation = 0;
};

} // namespace Torvella::Engine
