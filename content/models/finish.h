#pragma once

#include "engine/render/mesh.h"
#include "solid.h"

namespace Torvella::Models {

/// Soot, heat or oil that only one part has: what the colour is multiplied by at a place (mm) of the surface.
using Stain = Vec3 (*)(Vec3 at, Vec3 normal, PbrKind kind);

struct FinishOptions {
	PbrKind kind = PbrKind::AluCast; // of the faces that have none of their own
	float bevelMm = 0.25f;           // of every sharp edge, less where there is no room
	float toleranceMm = 0.02f;       // by which points that nobody would miss may be moved away
	float castEdgeMm = 0;            // the bevel between two faces of the main kind, where it is wider: a mould's radii
	float shadeMm = 0;               // wide faces get points about so far apart, to carry shade and stains; 0 = none
	Stain stain = nullptr;
	size_t aimVertices = 0; // a small part of which there are many gets as near to it as stays unseen; 0 = none
};

/// The mesh of a finished part, in metres: edges bevelled so that they catch the light, texture coordinates at one
/// scale, corners darkened by what hides them and by old oil. A submesh for each material, named in the order of
/// `kinds`.
struct FinishedPart {
	Engine::MeshPtr mesh;
	std::vector<PbrKind> kinds;
};
inline constexpr size_t MostVertices = 8000; // of one part: it is picked triangle by triangle
FinishedPart Finish(std::string_view name, const Solid& solid, const FinishOptions& options);

} // namespace Torvella::Models
