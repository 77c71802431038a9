#pragma once

#include "engine/render/gl_context.h"
#include "engine/render/mesh.h"

namespace Torvella::Engine {

/// What the renderer keeps of a mesh: its arrays on the card.
struct Mesh::Card {
	/// A corner as the card reads it.
	struct Vertex {
		Vec3 position;
		int16_t normal[4], tangent[4]; // ±32767 = ±1
		Vec2 uv;
		uint8_t colour[4];
	};
	struct Range {
		uint32_t first; // bytes
		GLsizei count;
	};
	GLuint vertices = 0, indices = 0;
	GLenum indexType = GL_UNSIGNED_SHORT;
	std::vector<Range> submeshes;

	~Card();
	/// Brings the card up to date with the mesh; needs a context.
	static const Card& Of(const Mesh& mesh) {
		if (!mesh.card || mesh.card->version != mesh.version || mesh.card->generation != Gl::Generation()) Send(mesh);
		return *mesh.card;
	}

private:
	static void Send(const Mesh& mesh);
	uint32_t version = 0, generation = 0;
};

} // namespace Torvella::Engine
