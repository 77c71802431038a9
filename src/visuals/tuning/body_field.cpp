/*
 * Measures how high the body stands under the seat. RuntimeBodyField gathers the triangles of
 * three body parts, sorts them into the cells of a TriangleHeightIndex and samples that on a grid
 * of 64 by 21 heights. Samples far below the median count as holes, and two bridging steps fill
 * the gaps from known neighbours. Afterwards At asks the triangles for an exact height and falls
 * back on the grid, which by then has a number in every place.
 */
#include "visuals/tuning/body_field.h"

#include <algorithm>

#include "engine/render/renderer.h"
#include "visuals/scooter/model_parts.h"

namespace Torvella::SeatSystem {

using namespace Engine;
namespace Parts = AllodolaSim::AllodolaModelParts;

// Triangles

std::vector<Vec3> TriangleHeightIndex::Triangles(const Node& root, const Node& part) {
	std::vector<Vec3> corners;
	for (const MeshRenderer* renderer : part.AllBelow<MeshRenderer>()) {
		const MeshPtr& mesh = renderer->GetMesh();
		if (!mesh || !Parts::OwnedBy(renderer->node(), part)) continue;
		const Mat4 toRoot = root.WorldInverse() * renderer->node().World();
		for (const std::vector<uint32_t>& submesh : mesh->submeshes)
			for (const uint32_t corner : submesh) corners.push_back(TransformPoint(toRoot, mesh->vertices[corner]));
	}
	return corners;
}

// Cells are square: the longer side of the rectangle is cut into `grid` of them, and on the
// shorter side the last ones go unused by points inside. The 1e-6 keeps `cs` above zero. A
// rectangle of 0.32 by 0.64 m with a grid of 64 has cells of about 1 cm and needs 32 of them
// across.
TriangleHeightIndex::TriangleHeightIndex(const std::vector<Vec3>& corners, float minX, float maxX, float minZ,
										 float maxZ, int grid)
	: cells(size_t(grid * grid)), x0(minX), z0(minZ), cs(std::max(maxX - minX, maxZ - minZ) / float(grid) + 1e-6f),
	  n(grid) {
	for (size_t i = 0; i + 2 < corners.size(); i += 3) {
		Box box;
		for (size_t k = 0; k < 3; ++k) box.Add(corners[i + k]);
		if (box.max.x < minX || box.min.x > maxX || box.max.z < minZ || box.min.z > maxZ) continue;
		// Taken before the insert, so it is the new triangle's own number: its corners start at
		// p[3 * number].
		const int number = Count();
		p.insert(p.end(), {corners[i], corners[i + 1], corners[i + 2]});
		// The triangle goes into each cell that its box touches, so Query needs to look into one
		// cell only. What hangs over the edge is clamped into the border cells.
		for (int x = Cell(box.min.x - x0); x <= Cell(box.max.x - x0); ++x)
			for (int z = Cell(box.min.z - z0); z <= Cell(box.max.z - z0); ++z)
				cells[size_t(x * n + z)].push_back(number);
	}
}

int TriangleHeightIndex::Cell(float offset) const { return std::clamp(FloorToInt(offset / cs), 0, n - 1); }

float TriangleHeightIndex::Query(float x, float z, float yMin, float yMax, bool highest) const {
	float found = NAN;
	for (const int number : cells[size_t(Cell(x - x0) * n + Cell(z - z0))]) {
		const Vec3 &a = p[size_t(number) * 3], &b = p[size_t(number) * 3 + 1], &c = p[size_t(number) * 3 + 2];
		// Twice the triangle's area seen from above, its sign given by the winding. Dividing by it
		// cancels the sign, so both windings work.
		const float det = (b.z - c.z) * (a.x - c.x) + (c.x - b.x) * (a.z - c.z);
		if (std::abs(det) < 1e-12f) continue; // stands upright
		const float wa = ((b.z - c.z) * (x - c.x) + (c.x - b.x) * (z - c.z)) / det,
					wb = ((c.z - a.z) * (x - c.x) + (a.x - c.x) * (z - c.z)) / det, wc = 1 - wa - wb;
		// A point inside has no weight below zero. The slack keeps a point on the edge between two
		// triangles from being missed by both.
		if (std::min({wa, wb, wc}) < -1e-5f) continue; // elsewhere
		const float y = wa * a.y + wb * b.y + wc * c.y;
		if (y < yMin || y > yMax) continue;
		if (std::isnan(found) || (highest ? y > found : y < found)) found = y;
	}
	return found;
}

// The field

float BodyField::Grid(float x, float z) const {
	const float fx = std::clamp((x - x0) / (x1 - x0) * (Nx - 1), 0.f, float(Nx - 1)),
				fz = std::clamp((z - z0) / (z1 - z0) * (Nz - 1), 0.f, float(Nz - 1));
	// Stops one short of the last sample, so that here[1] and the next row exist. At x1, fx is 20,
	// ix 19 and tx 1, which gives the last column.
	const int ix = std::min(int(fx), Nx - 2), iz = std::min(int(fz), Nz - 2);
	const float* here = &h[size_t(iz * Nx + ix)];
	const float* next = here + Nx;
	const float tx = fx - float(ix);
	return Lerp(Lerp(here[0], here[1], tx), Lerp(next[0], next[1], tx), fz - float(iz));
}

float BodyField::At(float x, float z) const {
	// A surface more than 3 cm below the grid's height is ignored, so a bridged hole stays bridged
	// here too.
	const float about = Grid(x, z), exact = index.Query(x, z, about - 0.03f, yMax);
	return std::isnan(exact) ? about : exact;
}

namespace {

using Heights = std::vector<float>; // of a field, NaN = not known
constexpr int Nz = BodyField::Nz, Nx = BodyField::Nx;

/// Along the seat: between the nearest known heights before and behind.
void BridgeLengthwise(Heights& heights) {
	// Reads from a copy, so that heights filled in here do not serve as known ones. With 0.50 in
	// row 10, 0.54 in row 14 and nothing between, row 11 gets 0.51. A column without any known
	// height stays NaN for BridgeSideways.
	const Heights known = heights;
	for (int column = 0; column < Nx; ++column) {
		const auto at = [&](int row) { return known[size_t(row * Nx + column)]; };
		for (int row = 0; row < Nz; ++row) {
			if (!std::isnan(at(row))) continue;
			int before = row, behind = row;
			while (before >= 0 && std::isnan(at(before))) --before;
			while (behind < Nz && std::isnan(at(behind))) ++behind;
			float& height = heights[size_t(row * Nx + column)];
			if (before >= 0 && behind < Nz)
				height = Lerp(at(before), at(behind), float(row - before) / float(behind - before));
			else if (before >= 0)
				height = at(before);
			else if (behind < Nz)
				height = at(behind);
		}
	}
}

/// Across it: from the nearest column towards the middle.
void BridgeSideways(Heights& heights, float otherwise) {
	for (int row = 0; row < Nz; ++row)
		for (int column = 0; column < Nx; ++column) {
			float* line = &heights[size_t(row * Nx)];
			// Walks no further than the middle column, 10. If that is unknown too, `otherwise` is
			// used, so no gap is left.
			int from = column;
			while (std::isnan(line[from]) && from != Nx / 2) from += from < Nx / 2 ? 1 : -1;
			line[column] = std::isnan(line[from]) ? otherwise : line[from];
		}
}

} // namespace

std::optional<BodyField> RuntimeBodyField(Node& root, const Box& seat, float halfWidth) {
	std::vector<Vec3> corners;
	for (const char* name : {"ALD_scocca", "ALD_serbatoio", "ALD_serbatoio_telaio"})
		if (const Node* part = Parts::Find(&root, name)) {
			const std::vector<Vec3> more = TriangleHeightIndex::Triangles(root, *part);
			corners.insert(corners.end(), more.begin(), more.end());
		}
	if (corners.size() < 150) return {};

	constexpr float Margin = 0.01f, IntoSeat = 0.04f; // m
	const float middle = seat.Centre().x, x0 = middle - halfWidth, x1 = middle + halfWidth;
	// Body that reaches up to 4 cm into the seat's box still counts.
	BodyField field{seat.min.z,
					seat.max.z,
					x0,
					x1,
					seat.min.y + IntoSeat,
					Heights(size_t(Nz * Nx), NAN),
					{corners, x0 - Margin, x1 + Margin, seat.min.z - Margin, seat.max.z + Margin, 64}};
	Heights samples;
	for (int row = 0; row < Nz; ++row)
		for (int column = 0; column < Nx; ++column) {
			const float x = Lerp(x0, x1, float(column) / (Nx - 1)), z = Lerp(field.z0, field.z1, float(row) / (Nz - 1));
			float& height = field.h[size_t(row * Nx + column)] = field.index.Query(x, z, -10, field.yMax);
			if (!std::isnan(height)) samples.push_back(height);
		}
	if (samples.size() <= 5) return {};

	const auto half = samples.begin() + long(samples.size() / 2);
	// Reorders `samples` only; field.h keeps its places.
	std::nth_element(samples.begin(), half, samples.end());
	const float median = *half;
	constexpr float Deep = 0.06f; // m: seen through a hole in the body
	// Has to come before the bridging, or the depth of a hole would spread to its neighbours. With
	// a median of 0.70, what lies below 0.64 is dropped.
	for (float& height : field.h)
		if (height < median - Deep) height = NAN;
	BridgeLengthwise(field.h);
	BridgeSideways(field.h, median);
	return field;
}

} // namespace Torvella::SeatSystem
