#pragma once

#include "coast/kit/coast_kit.h"

/// The props that also have a version for the distance: the same shape with fewer triangles.
namespace Torvella::AllodolaSim::CoastKit {

MeshPtr HouseMesh(int variant, bool far);
MeshPtr BushMesh(bool far);
MeshPtr PineMesh(int v, bool far);
MeshPtr CypressMesh(int v, bool far);
MeshPtr OliveMesh(int v, bool far);

void MakeAllMaterials();

/// "Pino_3", "Pino_lontano_3": far versions are found by the near one's name.
inline std::string MeshName(std::string_view near, std::string_view farther, int v, bool far) {
	return std::string(near) + "_" + (far ? std::string(farther) + "_" : "") + std::to_string(v);
}

} // namespace Torvella::AllodolaSim::CoastKit
