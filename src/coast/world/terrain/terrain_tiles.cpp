/*
 * Turns the shape of the coast into square ground tiles with plants on them. Tiles lays a grid
 * over the road's surroundings and keeps the squares near enough to the road; BuildGridTile then
 * samples one square into Nodes. GridNode works out each corner: natural ground first, then
 * lowered where the road, the gorge, the harbour or a town is built. Both meshes and the
 * vegetation read the finished grid, so it must be filled before Surface or Vegetation runs.
 */
#include "coast/kit/coast_kit.h"
#include "coast/world/scenery.h"
#include "coast/world/shape/height_field.h"

namespace Torvella::AllodolaSim::CoastTerrain {

using Engine::Clamp01;
using Engine::SmoothStep;

namespace {

// Must stay a multiple of the steps given to Surface, 1 and 4. 60 / 4 makes 15 quads a side; with
// a remainder the far mesh would stop short of the tile's edge and its skirts would read corners
// past the grid.
constexpr int Cells = 60; // along a tile's side
constexpr float Cell = TerrainTile::Size / Cells;
constexpr float SeaBed = -8; // height of the bed far out, m
constexpr float Unseen = -6; // a cell below is not worth drawing, m

/// A corner of the grid.
struct Node {
	Vec3 place{0};
	float toRoad = 0; // m
	// Tells that the corner has a usable place, not that it is dry: sea bed within reach counts
	// too. A corner without it gets no vertex and no plants.
	bool land = false;
};

// 61 x 61 corners, because the far edges belong to the tile as well. They lie in runs of equal x:
// At(1, 0) is entry 61.
struct Nodes {
	std::vector<Node> list = std::vector<Node>((Cells + 1) * (Cells + 1));
	Node& At(int x, int z) { return list[size_t(x * (Cells + 1) + z)]; }
	const Node& At(int x, int z) const { return list[size_t(x * (Cells + 1) + z)]; }
};

// The ground's height at a corner

float NaturalHeight(const CoastShape& shape, Vec2 p) {
	const CoastShape::Ground ground = shape.FieldH2(p.x, p.y);
	return ground.height + shape.Relief({p.x, 0, p.y}, ground.distance);
}

/// A lone peak comes down to its lowest neighbour.
float WithoutSpike(const CoastShape& shape, Vec2 p, float height) {
	float lowest = height;
	const auto look = [&](float away) {
		for (const Vec2 to : {Vec2(away, 0), Vec2(-away, 0), Vec2(0, away), Vec2(0, -away)})
			lowest = std::min(lowest, NaturalHeight(shape, p + to));
	};
	// The nearer ring comes first, and the wider one is sampled only for a drop of over 5 m, as
	// each ring costs four more height lookups.
	look(Cell / 2);
	if (height - lowest > 5) look(Cell);
	// The blend starts at a drop of 2.5 m and is complete at 5.5 m, so ordinary slopes keep their
	// height. A drop of 4 m gives (4 - 2.5) / 3 = 0.5, halfway down.
	return SmoothStep(height, lowest, (height - lowest - 2.5f) / 3);
}

/// Below what the road builds beside itself, and back up where that ends.
float UnderRoadside(const CoastShape& shape, const CoastShape::Ground& ground, Vec2 p, float height) {
	const CoastShape::Field::Sample& road = shape.Samples().samples[size_t(ground.nearest)];
	// The two sides of the road can be built out to different widths, so the limits below are
	// asked for the side on which the point lies.
	const int side = glm::dot(p - road.place, road.right) >= 0 ? 1 : -1;
	const float s = float(ground.nearest) * CoastShape::Field::FStep;
	const float cover = std::min(shape.SmoothExtent(s, side), shape.CurveLimit(s, side));
	// Up to inner the ground stays fully lowered, from outer on it is natural. With a cover of 20
	// m these are 16 and 19.5 m, so a point 17.75 m away is halfway between the two heights.
	const float outer = std::min(cover - 0.5f, 30.f), inner = std::min(cover - 3, 16.f);
	if (ground.distance >= outer) return height;
	const float share = (ground.distance - inner) / std::max(outer - inner, 0.5f);
	// Ground that already lies deeper than 3.5 m below the road keeps its height; this only
	// lowers.
	return SmoothStep(std::min(height, road.elev - 3.5f), height, share);
}

/// Out of the way of the gorge under the bridge and of the harbour's beach, which are built apart, and below the steps
/// on which a large town goes down to the sea.
float UnderLandmarks(const CoastShape& shape, int nearest, Vec2 p, float height) {
	const CoastShape::Field::Sample& road = shape.Samples().samples[size_t(nearest)];
	// Positive towards the sea, whichever side of the road that is.
	const float seaward = glm::dot(p - road.place, road.right) * float(road.sea);
	const float s = float(nearest) * CoastShape::Field::FStep;
	// The cut also reaches up to 54 m inland of the road. It can add to one of the cases below,
	// since each of them takes the lower height.
	if (shape.BridgeTo() > 0 && shape.BridgeFrom() <= s && s <= shape.BridgeTo() && seaward > -54)
		height = std::min(height, CoastShape::GorgeFloor(seaward) - 1);
	// Holds from 250 m before the finish onwards, and goes before the town case, so a town at the
	// harbour gets the flat cut and not its steps.
	if (s > shape.Layout().finishM - 250 && seaward > 0)
		height = std::min(height, -1.f);
	else if (road.kind == GroundKind::BigTown && seaward > 0 && seaward < FarExtent) {
		SideProfile town;
		shape.SeaProfile(shape.MakeSec(s), town);
		// The profile is read only as far as its last point; seaward of that the ground keeps its
		// height.
		if (seaward < town.p.back().x) height = std::min(height, road.elev + CoastShape::ProfileY(town, seaward) - 1);
	}
	return height;
}

// Works from the position alone, without the tile, so neighbouring tiles get matching corners
// along their common edge, up to rounding.
Node GridNode(const CoastShape& shape, Vec2 p) {
	const int nearest = shape.NearestSample(p.x, p.y, 3000);
	const float toRoad = glm::distance(p, shape.Samples().samples[size_t(nearest)].place);
	const bool openSea = toRoad > 260 && shape.SeaSideOf(nearest, p) && shape.LobeScan(p, 400, true) < 2;
	// Skips the costly height work. At -8 m the bed lies below Unseen, so quads wholly on it are
	// dropped, while quads that join it to higher ground remain and carry the shore down under
	// water.
	if (openSea) return {{p.x, SeaBed, p.y}, toRoad, toRoad <= TerrainTile::ReachM};

	const CoastShape::Ground ground = shape.FieldH2(p.x, p.y);
	const float d = ground.distance;
	if (d > TerrainTile::ReachM) return {};
	float height = ground.height + shape.Relief({p.x, 0, p.y}, d);
	if (d < 160) height = WithoutSpike(shape, p, height);
	// 30 m is the cap of outer in UnderRoadside; farther away the call would change nothing.
	if (d < 30) height = UnderRoadside(shape, ground, p, height);
	height = UnderLandmarks(shape, ground.nearest, p, height);

	Node node{{p.x, std::max(height - 0.3f, SeaBed), p.y}, d, true};
	// Zero up to 9 m from the road and the full 3.2 from 21 m on; at 15 m it is 1.6. Corners
	// beside the road thus stay exactly where the road's own meshes expect the ground.
	const float wander = Clamp01((d - 9) / 12) * 3.2f; // so that no straight lines show
	if (wander > 0.01f) node.place += shape.TerrainWarp(node.place, wander);
	return node;
}

// Meshes

/// Null when all of it is sea.
Engine::MeshPtr Surface(const Nodes& nodes, int step, std::string name) {
	MeshBuilder mb(1);
	const int side = Cells / step + 1;
	std::vector<int> vertices;
	for (int x = 0; x <= Cells; x += step)
		for (int z = 0; z <= Cells; z += step) {
			const Node& node = nodes.At(x, z);
			// Keeps an entry for missing corners too, so that the index sums below hold. The
			// texture follows world position, one repeat in 6 m, and runs on across tiles.
			vertices.push_back(node.land ? mb.V(node.place, Vec2(node.place.x, node.place.z) / 6.f) : -1);
		}
	for (int x = 0; x + 1 < side; ++x)
		for (int z = 0; z + 1 < side; ++z) {
			const int a = vertices[size_t(x * side + z)], b = vertices[size_t(x * side + z + 1)];
			const int c = vertices[size_t((x + 1) * side + z + 1)], d = vertices[size_t((x + 1) * side + z)];
			if (std::min({a, b, c, d}) < 0) continue;
			const auto unseen = [&](int vertex) { return mb.v[size_t(vertex)].y < Unseen; };
			// One corner above Unseen is enough to keep the quad; otherwise holes would show at
			// the waterline.
			if (!std::ranges::all_of(std::array{a, b, c, d}, unseen)) mb.Quad(0, a, b, c, d, Engine::Up);
		}
	if (mb.tri[0].empty()) return nullptr;
	// A far edge runs straight past three corners that a near edge follows, which opens gaps
	// between the tiles; the skirts cover them.
	for (int i = 0; i < Cells; i += step) // the next tile may be shown in another detail
		for (const int edge : {0, Cells}) {
			const float out = edge ? 1 : -1;
			for (const auto& [from, to, outwards] :
				 {std::tuple(&nodes.At(edge, i), &nodes.At(edge, i + step), Engine::Right * out),
				  std::tuple(&nodes.At(i, edge), &nodes.At(i + step, edge), Engine::Forward * out)})
				if (from->land && to->land && std::max(from->place.y, to->place.y) > Unseen)
					mb.Skirt(0, from->place, to->place, outwards);
		}
	return mb.ToMesh(std::move(name), false);
}

// Trees and bushes

struct Place {
	Vec3 at;
	Engine::Quat turn;
};

void AddTree(CoastProps& props, Engine::Random& rnd, const Place& place, float size, float choice) {
	const auto add = [&](const Engine::MeshPtr& tree, const Engine::MaterialPtr& leaves, float maxDist) {
		const Engine::MaterialPtr mats[] = {CoastKit::Bark(), leaves};
		props.AddAll(tree, mats, Engine::Compose(place.at, place.turn, Vec3(size)), true, maxDist);
	};
	// For an even draw: half pines, three tenths olives, one fifth cypresses.
	if (choice < 0.5f) return add(CoastKit::UmbrellaPine(rnd.Next(4)), CoastKit::Needles(), 1400);
	const int variant = rnd.Next(3);
	if (choice < 0.8f) return add(CoastKit::Olive(variant), CoastKit::OliveLeaves(), 900);
	add(CoastKit::Cypress(variant), CoastKit::CypressGreen(), 1200);
}

void AddBush(CoastProps& props, Engine::Random& rnd, const Place& place, float size, float choice) {
	const Engine::MaterialPtr leaves = choice < 0.5f    ? CoastKit::Macchia()
									   : choice < 0.82f ? CoastKit::FoliageLight()
														: CoastKit::MacchiaDry();
	// Bushes are flattened to between 0.5 and 0.8 of their width.
	const Vec3 scale{size, size * (rnd.NextFloat() * 0.3f + 0.5f), size};
	props.Add(CoastKit::Bush(), 0, leaves, Engine::Compose(place.at, place.turn, scale), true, 600);
}

/// May anything grow in the cell? Not on the road, on a cliff, on the beach or among houses.
bool Grows(const CoastShape& shape, const Nodes& nodes, int x, int z) {
	const Node &a = nodes.At(x, z), &b = nodes.At(x + 1, z), &c = nodes.At(x, z + 1), &d = nodes.At(x + 1, z + 1);
	if (!a.land || !b.land || !c.land || !d.land || a.toRoad < 40) return false;
	// Measured from one corner along both sides of the cell.
	const float slope = std::max(std::abs(b.place.y - a.place.y), std::abs(c.place.y - a.place.y)) / Cell;
	if (slope > 1.05f || std::min({a.place.y, b.place.y, c.place.y, d.place.y}) < 2.5f) return false;
	const int nearest = shape.NearestSample(a.place.x, a.place.z, 600);
	const GroundKind kind = shape.Samples().samples[size_t(nearest)].kind;
	// Among houses the bare strip widens from 40 to 140 m: a cell 100 m from a village road stays
	// empty, one at 140 m may grow.
	return a.toRoad >= 140 || (kind != GroundKind::Village && kind != GroundKind::BigTown);
}

CoastProps Vegetation(const CoastShape& shape, const TerrainTile& tile, const Nodes& nodes) {
	CoastProps props;
	// The seed comes from the tile's indices, so a tile grows the same plants whenever it is
	// built. Adding or moving a draw changes the plants that follow.
	Engine::Random rnd(uint64_t(int64_t(tile.iz) * 104729 + int64_t(tile.ix) * 7919 + 17));
	// A refused cell is not replaced by another, so tiles with much road, cliff or sea get fewer
	// than 900 plants.
	for (int attempt = 0; attempt < 900; ++attempt) {
		const int x = rnd.Next(Cells), z = rnd.Next(Cells);
		if (!Grows(shape, nodes, x, z)) continue;
		const float u = rnd.NextFloat(), v = rnd.NextFloat();
		const Vec3 near = Engine::Lerp(nodes.At(x, z).place, nodes.At(x + 1, z).place, u);
		const Vec3 far = Engine::Lerp(nodes.At(x, z + 1).place, nodes.At(x + 1, z + 1).place, u);
		// Sunk by 0.3 m, since the flat triangles of a quad can lie below this blend of its four
		// corners.
		const Place place{Engine::Lerp(near, far, v) - Engine::Up * 0.3f, Engine::Euler(0, rnd.NextFloat() * 360, 0)};
		// Drawn before the calls, because C++ does not fix the order in which a call's arguments
		// are evaluated.
		const float kind = rnd.NextFloat(), size = rnd.NextFloat(), choice = rnd.NextFloat();
		if (kind < 0.13f)
			AddTree(props, rnd, place, 0.85f + 0.5f * size, choice);
		else
			AddBush(props, rnd, place, 1.2f + 2.6f * size, choice);
	}
	return props;
}

} // namespace

std::vector<TerrainTile> Tiles(const CoastShape& shape) {
	constexpr float Size = TerrainTile::Size, FarthestM = 815.6f; // from a tile's centre to the road
	const auto& samples = shape.Samples().samples;
	Vec2 min = samples[0].place, max = min;
	for (const auto& sample : samples) {
		min = glm::min(min, sample.place);
		max = glm::max(max, sample.place);
	}
	// The grid starts at this corner, so the tile indices depend on the extent of the road.
	min -= TerrainTile::ReachM;
	max += TerrainTile::ReachM;

	std::vector<TerrainTile> tiles;
	for (int ix = 0; min.x + Size * float(ix) < max.x; ++ix)
		for (int iz = 0; min.y + Size * float(iz) < max.y; ++iz) {
			const TerrainTile tile{ix, iz, min + Size * Vec2(ix, iz)};
			const Vec2 centre = tile.min + Size / 2;
			const int nearest = shape.NearestSample(centre.x, centre.y, 3000);
			// The box around a winding road can hold squares far from it; those are left out here.
			if (glm::distance(centre, samples[size_t(nearest)].place) <= FarthestM) tiles.push_back(tile);
		}
	return tiles;
}

TileMeshes BuildGridTile(const CoastShape& shape, const TerrainTile& tile) {
	Nodes nodes;
	for (int x = 0; x <= Cells; ++x)
		for (int z = 0; z <= Cells; ++z) nodes.At(x, z) = GridNode(shape, tile.min + Cell * Vec2(x, z));

	const std::string number = std::to_string(tile.ix) + "_" + std::to_string(tile.iz);
	constexpr float Size = TerrainTile::Size;
	// Both meshes come from the same corners, the far one from every fourth: at most 225 quads
	// instead of 3600. Either is null for a tile of open sea.
	return {.near = Surface(nodes, 1, "Terreno_" + number),
			.far = Surface(nodes, 4, "Terreno_lontano_" + number),
			.vegetation = Vegetation(shape, tile, nodes),
			.bounds = Engine::Box::FromCentre({tile.min.x + Size / 2, 150, tile.min.y + Size / 2}, {Size, 900, Size})};
}

} // namespace Torvella::AllodolaSim::CoastTerrain
