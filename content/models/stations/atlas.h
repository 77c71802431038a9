#pragma once

#include "field.h"
#include "stations.h"

/// A fitting's faces laid out side by side in one picture, so that every place on it has a texel of its own.
namespace Torvella::Models::Stations {

/// Triangles of one coat that hang together and look the same way, as seen from there.
struct Chart {
	/// Texels. Charts begin and end on its multiples, so that the first two mipmaps don't mix them.
	static constexpr int Block = 4;

	size_t coat;
	std::vector<uint32_t> triangles; // the place of each one's first corner
	Engine::Box bounds;
	Vec3 normal, along, across; // `along` is its longer way
	Vec2 least, most;           // mm, along and across
	float texelMm = 0;
	glm::ivec2 corner{0}, size{0}; // texels in the atlas, with its margin

	Vec2 Flat(Vec3 point) const { return {glm::dot(point, along), glm::dot(point, across)}; }
	Vec2 Texel(Vec3 point) const { return (Flat(point) - (least + most) / 2.f) / texelMm + Vec2(size) / 2.f; }
};

struct Place {
	Vec3 point, normal;
};

/// For each point, the first one that stands in the same place.
std::vector<uint32_t> Welded(const Skin& skin);
std::array<Vec3, 3> CornersOf(const Skin& skin, uint32_t firstCorner);
Vec3 FaceNormal(const Skin& skin, uint32_t firstCorner); // as long as twice the triangle's area

std::vector<Chart> ChartsOf(const Skin& skin, size_t coat);
/// Finds room for charts whose `texelMm` is set. Returns the atlas's size.
glm::ivec2 Pack(std::vector<Chart>& charts);
/// What lies under every `step`th texel of a chart, row by row. Its margin repeats its border; further off is nothing.
std::vector<std::optional<Place>> PlacesOn(const Chart& chart, const Skin& skin, int step);
/// Gives the coats their texture coordinates; a point on the border of two charts then stands once for each.
void Unwrap(Item& item, const std::vector<Chart>& charts, glm::ivec2 atlas);

} // namespace Torvella::Models::Stations
