/*
 * Builds the hillside around the town circuit and furnishes it with houses and trees when its node
 * starts. The track's points feed a height function, which shapes one large ground mesh that is
 * then cut into squares for drawing. Props take their heights from the same function, so they
 * stand on the ground that is drawn. Houses must be planted before trees, because the trees keep
 * clear of the footprints that the houses leave behind.
 */
#include "racing/town/town_circuit.h"

#include <map>
#include <unordered_map>

#include "coast/kit/coast_kit.h"
#include "coast/world/evening.h"
#include "engine/core/random.h"
#include "engine/render/renderer.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

constexpr float Clearance = 8; // m that every prop keeps from every centre line

// The hillside's grid: fine around the road, then ever coarser.
constexpr float FineStep = 2, Growth = 1.18f, Reach = 900; // m
constexpr float FineBorder = 40;                           // m around the road

// Returns ascending coordinates, as GroundMesh needs them. The first loop walks outwards and
// inserts at the front, so lines.back() is then the fine border's edge. Steps grow as 2, 2.36,
// 2.78 m, so 26 lines cover a side that would take some 430 at a constant 2 m.
std::vector<float> GridLines(float from, float to) {
	std::vector<float> lines;
	for (float step = FineStep, at = from - FineBorder; at > from - Reach; step *= Growth, at -= step)
		lines.insert(lines.begin(), at);
	for (float at = lines.back() + FineStep; at < to + FineBorder; at += FineStep) lines.push_back(at);
	for (float step = FineStep, at = lines.back() + step; at < to + Reach; step *= Growth, at += step)
		lines.push_back(at);
	return lines;
}

MeshPtr GroundMesh(const Hillside& hillside, const Box& road) {
	const std::vector<float> xs = GridLines(road.min.x, road.max.x), zs = GridLines(road.min.z, road.max.z);
	MeshBuilder ground(1);
	// The order matters: x runs fastest, so the vertex in row j and column i has the index j * row
	// + i used below.
	for (const float z : zs)
		for (const float x : xs) ground.V({x, hillside.Height(x, z), z}, Vec2(x, z) / 10.0f);
	const int row = int(xs.size());
	for (int j = 0; j + 1 < int(zs.size()); ++j)
		for (int i = 0; i + 1 < row; ++i) {
			const int corner = j * row + i;
			ground.Quad(0, corner, corner + row, corner + row + 1, corner + 1, Up);
		}
	return ground.ToMesh("Terreno_circuito");
}

/// In squares, each drawn as finely as its distance asks for; smaller ones where the grid is fine. Normals stay as they
/// are: no seams.
std::vector<MeshPtr> CutInSquares(const Mesh& ground, const Box& road) {
	const auto side = [&](Vec3 at) { // m
		return road.Contains({at.x, road.min.y, at.z}) ? 50.0f : 200.0f;
	};
	struct Square {
		MeshPtr mesh = std::make_shared<Mesh>("Terreno_circuito");
		std::unordered_map<uint32_t, uint32_t> own; // by the vertex of the whole ground
	};
	std::map<std::tuple<float, int, int>, Square> squares;
	const std::vector<uint32_t>& corners = ground.submeshes[0];
	for (size_t i = 0; i < corners.size(); ++i) {
		// All three corners go by the triangle's first one (i = 7 looks at 6), so no triangle is
		// torn between two squares, though it may jut out of its own.
		const Vec3 first = ground.vertices[corners[i / 3 * 3]]; // of the triangle
		const float size = side(first);
		// floor keeps the squares beside zero apart: at 50 m, −30 falls into −1, where a plain
		// cast would give 0. The size is part of the key, so small and large squares never mix.
		Square& square = squares[{size, int(std::floor(first.x / size)), int(std::floor(first.z / size))}];
		Mesh& mesh = *square.mesh;
		if (mesh.submeshes.empty()) mesh.submeshes.emplace_back();
		// The vertex count before the insertion is the new vertex's index; for a known vertex
		// try_emplace keeps the old one.
		const auto [known, fresh] = square.own.try_emplace(corners[i], uint32_t(mesh.vertices.size()));
		mesh.submeshes[0].push_back(known->second);
		if (!fresh) continue;
		mesh.vertices.push_back(ground.vertices[corners[i]]);
		mesh.normals.push_back(ground.normals[corners[i]]);
		mesh.tangents.push_back(ground.tangents[corners[i]]);
		mesh.uv.push_back(ground.uv[corners[i]]);
	}
	std::vector<MeshPtr> meshes;
	for (const auto& [place, square] : squares) {
		square.mesh->edgesAreShared = true;
		square.mesh->Changed();
		meshes.push_back(square.mesh);
	}
	return meshes;
}

/// Puts the circuit's props on the hillside.
class Planting {
public:
	Planting(Node& parent, const TrackPath& track, const Hillside& hillside)
		: parent(parent), track(track), hillside(hillside) {}

	/// Houses on both sides, their fronts to the road.
	void HouseRows(float fromM, float toM) {
		constexpr float Gap = 2.5f; // between neighbours, m
		// s moves on by half a width before and after each house, so it marks the middle while
		// placing: a house 10 m wide from 2 m stands at 7 m, and the next begins at 14.5 m. A
		// refused house leaves its space empty.
		for (const float side : {-1.0f, 1.0f})
			for (float s = fromM; s < toM;) {
				const int variant = random.Next(6);
				const MeshPtr mesh = CoastKit::House(variant);
				const Box box = mesh->bounds;
				s += box.Size().x / 2;
				const Quat toRoad = LookRotation(side * Normalise(Cross(Up, track.Forward(s)))); // its front is at -z
				// Puts the front wall 9 m from the centre line: with box.min.z at −4, the middle
				// lies 13 m out. The spare metre over Clearance leaves room for bends.
				const Vec3 place = track.Position(s, side * (Clearance + 1 - box.min.z));
				if (Free(place, toRoad, box))
					Add("Casa", mesh, CoastKit::HouseMaterials(random.Next(CoastKit::PlasterCount)), place, toRoad, 1);
				s += box.Size().x / 2 + Gap;
			}
	}

	/// In groves; the nearer to the road, the more.
	void Trees(int count) {
		constexpr float Around = 350; // m beside the road
		// Refused places do not count, so this runs until `count` trees stand and needs enough
		// free ground near the track.
		while (count > 0) {
			const Vec3 centre = track.pts[size_t(random.Next(int(track.pts.size())))];
			const Vec3 place = centre + Around * random.NextFloat() * (AngleAxis(random.Range(0, 360), Up) * Forward);
			if (Noise(place.x / 60, place.z / 60) < 0.45f) continue;
			const bool pine = random.Next(2) == 0;
			const float spread = pine ? 4.0f : 1.0f; // of its crown, m
			if (hillside.FromRoad(place.x, place.z) < Clearance + spread || InHouse(place, spread)) continue;
			const Quat turn = AngleAxis(random.Range(0, 360), Up);
			const float size = random.Range(0.8f, 1.25f);
			const int variant = random.Next(3);
			if (pine)
				Add("Pino", CoastKit::UmbrellaPine(variant), {CoastKit::Bark(), CoastKit::Needles()}, place, turn,
					size);
			else
				Add("Cipresso", CoastKit::Cypress(variant), {CoastKit::Bark(), CoastKit::CypressGreen()}, place, turn,
					size);
			--count;
		}
	}

private:
	static Vec3 Cross(Vec3 a, Vec3 b) { return glm::cross(a, b); }

	// Tests corners, edge middles and the origin against the road, not against other houses.
	// Success also records the footprint for InHouse, so call it just for a house that will be
	// built. The box lies along the axes and is therefore larger than a turned house.
	bool Free(Vec3 place, const Quat& rotation, const Box& box) {
		Box footprint;
		for (const float x : {box.min.x, 0.0f, box.max.x})
			for (const float z : {box.min.z, 0.0f, box.max.z}) {
				const Vec3 corner = place + rotation * Vec3(x, 0, z);
				if (hillside.FromRoad(corner.x, corner.z) < Clearance) return false;
				footprint.Add({corner.x, 0, corner.z});
			}
		houses.push_back(footprint);
		return true;
	}
	bool InHouse(Vec3 place, float spread) const {
		return std::ranges::any_of(houses, [&](const Box& house) {
			return house.SquaredDistance({place.x, 0, place.z}) < spread * spread;
		});
	}
	void Add(std::string_view name, const MeshPtr& mesh, std::vector<MaterialPtr> materials, Vec3 place,
			 const Quat& rotation, float size) {
		Node& node = MeshRenderer::Create(name, &parent, mesh, std::move(materials)).node();
		node.SetPose({place.x, hillside.Height(place.x, place.z), place.z}, rotation);
		node.SetLocalScale(size);
	}

	Node& parent;
	const TrackPath& track;
	const Hillside& hillside;
	std::vector<Box> houses; // their footprints, at height 0
	// Houses and trees draw from this one generator in turn, so one more draw for a house changes
	// the trees as well.
	Random random{5};
};

} // namespace

Hillside::Hillside(const TrackPath& track) : road(track.pts) {}

Hillside::Nearest Hillside::NearestRoad(float x, float z) const {
	const Vec2 here{x, z};
	Nearest nearest{INFINITY, 0};
	for (size_t i = 0; i + 1 < road.size(); ++i) {
		const Vec2 a{road[i].x, road[i].z}, along = Vec2(road[i + 1].x, road[i + 1].z) - a;
		// Clamping keeps the foot of the perpendicular within the stretch; past an end, the end
		// point itself counts.
		const float t = Clamp01(glm::dot(here - a, along) / glm::dot(along, along));
		const float distance = glm::distance(here, a + along * t);
		if (distance < nearest.distance) nearest = {distance, Lerp(road[i].y, road[i + 1].y, t)};
	}
	return nearest;
}

float Hillside::FromRoad(float x, float z) const { return NearestRoad(x, z).distance; }

float Hillside::Height(float x, float z) const {
	constexpr float Below = 0.05f, Shelf = 7; // m under the road, and how far out
	const Nearest nearest = NearestRoad(x, z);
	if (nearest.distance <= Shelf) return nearest.height - Below;

	// Further out every stretch of road pulls the ground to its own height, the nearest ones most.
	constexpr size_t Every = 3; // m of road
	double sum = 0, weights = 0;
	for (size_t i = 0; i < road.size(); i += Every) {
		const float dx = road[i].x - x, dz = road[i].z - z;
		// Weights fall with the square of this value: a point 10 m away gives 51 and one 20 m away
		// 351, so the nearer counts about 47 times as much. The floor of 0.5 avoids dividing by
		// zero at the shelf's edge.
		const float beyond = std::max(dx * dx + dz * dz - Shelf * Shelf, 0.5f);
		const double weight = 1 / (double(beyond) * beyond);
		sum += weight * road[i].y;
		weights += weight;
	}
	const float slope = float(sum / weights);
	// Joins the shelf to the slope without a step: at 7 m the road's height counts, at 8.5 m half
	// of each.
	const float shelf = Lerp(nearest.height, slope, (nearest.distance - Shelf) / 3);

	constexpr float HillsFrom = 100, HillsAt = 800, HillHeight = 150; // m
	// 0 up to 100 m from the road, 0.5 at 450 m and 1 at 800 m, then rising on. The max keeps a
	// negative base out of std::pow, which would give NaN.
	const float away = std::max(nearest.distance - HillsFrom, 0.0f) / (HillsAt - HillsFrom);
	const float ridges = 0.65f + 0.7f * Noise(x / 230 + 40, z / 230 + 40);
	const float knolls = 2.5f * (Noise(x / 35, z / 35) - 0.5f) * Clamp01((nearest.distance - 20) / 40);
	return shelf - Below + HillHeight * std::pow(away, 1.35f) * ridges + knolls;
}

void TownCircuit::Hide() {
	if (Node* ground = Node::FindActive(ObjectName)) ground->SetActive(false);
}

void TownCircuit::OnStart() {
	CoastEvening::SetupSky(Camera::Main(), AdaptiveQualityManager::I().Effective, &node());
	const TrackPtr track = TrackPath::CityHillclimb(Origin);
	const Hillside hillside(*track);
	const MaterialPtr ground = CoastKit::Terrain("terreno", 0.16f, 0.2f)->Copy("Terreno_entroterra");
	ground->Set("_SeaLevel", -100.0f); // no surf washes this ground
	Box road;
	for (const Vec3& point : track->pts) road.Add(point);
	// The whole ground is a temporary that is gone before the loop body runs; the squares hold
	// their own copies of its vertices.
	for (const MeshPtr& square : CutInSquares(*GroundMesh(hillside, road), road))
		MeshRenderer::Create("Collina", &node(), square, {ground});

	constexpr float FirstStraight = 140, LastStraight = 622; // m: the one's end, the other's beginning
	Planting planting(node(), *track, hillside);
	planting.HouseRows(2, FirstStraight - 12);
	planting.HouseRows(LastStraight + 12, track->Length());
	planting.Trees(650);
}

} // namespace Torvella::AllodolaSim
