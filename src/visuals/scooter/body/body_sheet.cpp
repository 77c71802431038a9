/*
 * Builds a grid of triangles from a function that gives each point. With 3 columns, point 4 closes
 * its cell with the triangles 0, 3, 4 and 0, 4, 1; this order decides the visible side.
 */
#include "visuals/scooter/body/body_sheet.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

MeshPtr BentSheet(std::string name, int rows, int columns, const std::function<Vec3(int row, int column)>& at) {
	const auto mesh = std::make_shared<Mesh>(std::move(name));
	std::vector<uint32_t>& corners = mesh->submeshes.emplace_back();
	const uint32_t row = uint32_t(columns);
	for (int i = 0; i < rows; ++i)
		for (int j = 0; j < columns; ++j) {
			const uint32_t q = uint32_t(mesh->vertices.size());
			mesh->vertices.push_back(at(i, j));
			if (i > 0 && j > 0) corners.insert(corners.end(), {q - row - 1, q - 1, q, q - row - 1, q, q - row});
		}
	return mesh;
}

} // namespace Torvella::AllodolaSim
