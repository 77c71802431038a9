#include <numeric>

#include "surfaces.h"

/// Texture coordinates: the texture lies on each face as seen along the nearest axis.
namespace Torvella::Models {

/// Points that hang together by triangles, by number; points in the same place count as one.
static std::vector<uint32_t> PiecesOf(const Skin& skin) {
	std::vector<uint32_t> parents(skin.points.size());
	std::iota(parents.begin(), parents.end(), 0u);
	const auto root = [&](uint32_t i) {
		while (parents[i] != i) i = parents[i] = parents[parents[i]];
		return i;
	};
	std::map<std::array<long, 3>, uint32_t> places;
	for (uint32_t i = 0; i < skin.points.size(); ++i) {
		const Point3 p = skin.points[i] * 100.0;
		const auto [known, fresh] = places.try_emplace({std::lround(p.x), std::lround(p.y), std::lround(p.z)}, i);
		if (!fresh) parents[root(i)] = root(known->second);
	}
	for (size_t i = 0; i < skin.corners.size(); i += 3)
		for (const size_t k : {i + 1, i + 2}) parents[root(skin.corners[k])] = root(skin.corners[i]);
	for (uint32_t i = 0; i < parents.size(); ++i) parents[i] = root(i);
	return parents;
}

void Wrap(Item& item) {
	for (Item::Coat& coat : item.coats) {
		if (!coat.uv.empty()) continue; // brought its own
		const Surface surface = Surface(coat.material);
		const double tile = TileSizeMm(surface);
		const bool grain = HasGrain(surface);
		std::vector<uint32_t> pieces;
		std::unordered_map<uint32_t, Engine::Box> boxes;
		if (grain) {
			pieces = PiecesOf(coat.skin);
			for (size_t i = 0; i < pieces.size(); ++i) boxes[pieces[i]].Add(Vec3(coat.skin.points[i]));
		}
		const auto place = [&](uint32_t point, int normal) {
			const Point3 p = coat.skin.points[point];
			int u = normal == 0 ? 2 : 0, v = normal == 1 ? 2 : 1;
			if (!grain) return Vec2(p[u] / tile, p[v] / tile);
			// The grain runs along the piece, and no two boards are cut from the same place.
			const Engine::Box& box = boxes[pieces[point]];
			if (box.Size()[v] > box.Size()[u]) std::swap(u, v);
			const Vec3 centre = box.Centre() / 37.f;
			return Vec2(p[u] / tile + centre.x + centre.y, p[v] / tile + centre.z + centre.y * 0.7f);
		};

		// A point on the border of two directions stands once for each.
		Skin wrapped;
		std::vector<Engine::Colour> light;
		std::map<std::pair<uint32_t, int>, uint32_t> known;
		for (size_t i = 0; i < coat.skin.corners.size(); i += 3) {
			const uint32_t* abc = &coat.skin.corners[i];
			const Vec3 n = glm::abs(coat.skin.normals[abc[0]] + coat.skin.normals[abc[1]] + coat.skin.normals[abc[2]]);
			const int axis = n.y >= n.x && n.y >= n.z ? 1 : n.x > n.z ? 0 : 2;
			for (int k = 0; k < 3; ++k) {
				const auto [at, fresh] = known.try_emplace({abc[k], axis}, uint32_t(wrapped.points.size()));
				if (fresh) {
					wrapped.points.push_back(coat.skin.points[abc[k]]);
					wrapped.normals.push_back(coat.skin.normals[abc[k]]);
					coat.uv.push_back(place(abc[k], axis));
					if (!coat.light.empty()) light.push_back(coat.light[abc[k]]);
				}
				wrapped.corners.push_back(at->second);
			}
		}
		coat.skin = std::move(wrapped);
		coat.light = std::move(light);
	}
}

} // namespace Torvella::Models
