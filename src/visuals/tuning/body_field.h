#pragma once

#include <optional>

#include "engine/core/node.h"

/// How high the scooter's body is under its seat, so that a shell can be shaped to it.
namespace Torvella::SeatSystem {

/// Triangles by where they lie in the x/z plane, to ask for heights. Metres.
class TriangleHeightIndex {
public:
	/// Corners of the triangles of a model's part, in the root's space, three each; without parts nested in it.
	static std::vector<Engine::Vec3> Triangles(const Engine::Node& root, const Engine::Node& part);

	TriangleHeightIndex(const std::vector<Engine::Vec3>& corners, float minX, float maxX, float minZ, float maxZ,
						int grid);
	/// The highest (or lowest) surface there within those heights; NaN when there is none.
	float Query(float x, float z, float yMin, float yMax, bool highest = true) const;
	int Count() const { return int(p.size()) / 3; }

private:
	int Cell(float offset) const;

	std::vector<Engine::Vec3> p;         // corners
	std::vector<std::vector<int>> cells; // numbers of the triangles that touch each
	float x0, z0, cs;                    // where the grid begins, and a cell's edge
	int n;                               // cells on each side
};

/// Heights on a grid. Holes and deep places are bridged.
struct BodyField {
	static constexpr int Nz = 64, Nx = 21;

	float z0, z1, x0, x1;      // the rectangle that it covers
	float yMax;                // what is higher belongs to the seat
	std::vector<float> h;      // Nz rows along z of Nx heights
	TriangleHeightIndex index; // from which they were taken

	float At(float x, float z) const;
	float Center(float z) const { return At((x0 + x1) / 2, z); }
	float Grid(float x, float z) const; // between the samples alone
};

/// Under the box of the model's seat, so wide on both sides. Nothing when there is too little body.
std::optional<BodyField> RuntimeBodyField(Engine::Node& root, const Engine::Box& seat, float halfWidth);

} // namespace Torvella::SeatSystem
