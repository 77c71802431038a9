#pragma once

#include "engine/render/mesh.h"
#include "solid.h"

namespace Torvella::Models {

struct FinishOptions {
	PbrKind kind = PbrKind::AluCast; // of the faces that have none of their own
	float bevelMm = 0.25f;           // of every sharp edge, less where there is no room
	float toleranceMm = 0.02f;       // by which points that nobody would miss may be moved away
};

/// The mesh of a finished part, in metres: edges bevelled so that they catch the light, texture coordinates at one
/// scale, corners darkened by what hides them. A submesh for each material, named in the order of `kinds`.
struct FinishedPart {
	Engine::MeshPtr mesh;
	std::vector<PbrKind> kinds;
};
inline constexpr size_t MostVertices = 8000; // of one part: it is picked triangle by triangle
FinishedPart Finish(std::string_view name, const Solid& solid, const FinishOptions& options);

} // namespace Torvella::Models
