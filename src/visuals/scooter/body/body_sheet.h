#pragma once

#include <functional>

#include "engine/core/node.h"
#include "engine/render/mesh.h"

namespace Torvella::AllodolaSim {

/// A bent sheet through rows of points, smooth all over. It is seen from the side to which (next row) × (next column)
/// points. The caller may add to it, then calls `RecalculateNormals` and `Changed`.
Engine::MeshPtr BentSheet(std::string name, int rows, int columns,
						  const std::function<Engine::Vec3(int row, int column)>& at);

} // namespace Torvella::AllodolaSim
