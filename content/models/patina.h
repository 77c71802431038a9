#pragma once

#include "finish.h"

/// What years of use and a wash leave on a part, as the colours of its vertices.
namespace Torvella::Models {

/// What a finished mesh no longer tells about its surface.
struct Surfacing {
	struct Vertex {
		uint32_t spot; // vertices that differ only in their texture share one
		PbrKind kind;
	};
	std::vector<Vertex> vertices;
	std::vector<uint32_t> corners; // of the faces, without the bevels between them
};

/// Darkens what little light reaches (in the alpha), lays old oil into the corners, lets the tone wander, and adds the
/// part's own stain, if it has one.
void AddPatina(Engine::Mesh& mesh, const Surfacing& surfacing, Stain stain);

/// Soft clouds of about so many mm, 0..1.
float Clouds(Vec3 at, float sizeMm);

} // namespace Torvella::Models
