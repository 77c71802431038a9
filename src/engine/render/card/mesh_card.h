#pragma once

#include "engine/render/card/gl_context.h"
#include "engine/render/card/mesh_levels.h"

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
	struct Level {
		float error; // see `MeshLevels`
		std::vector<Range> submeshes;
	};
	std::vector<Level> levels; // the first is the mesh itself
	/// The coarsest level that errs by no more than this, in the mesh's own measure.
	static uint32_t LevelFor(const Mesh& mesh, float error);

	~Card();
	/// Brings the card up to date with the mesh; needs a context.
	static const Card& Of(const Mesh& mesh) {
		if (!mesh.card || mesh.card->version != mesh.version || mesh.card->generation != Gl::Generation()) Send(mesh);
		return *mesh.card;
	}

private:
	static void Send(const Mesh& mesh);
	void SendCorners(const std::vector<uint32_t>& corners, GLintptr at) const;
	void AddCoarser();
	uint32_t version = 0, generation = 0;
	int timesSent = 0;
	std::shared_ptr<MeshLevels> coarser; // still in the making
};

} // namespace Torvella::Engine
