#pragma once

#include "coast/kit/mesh_builder.h"
#include "coast/world/road_shape.h"
#include "engine/core/random.h"
#include "engine/render/renderer.h"

namespace Torvella::AllodolaSim {

/// Many small things that share a mesh and a material, drawn together.
struct PropBatch {
	Engine::MeshPtr mesh;
	int sub = 0;
	Engine::MaterialPtr mat;
	bool shadows = false;
	float maxDist = 0; // m; not drawn beyond
	std::vector<Engine::Mat4> list;
};

/// Gathers the props of one piece of the coast while it is built.
class CoastProps {
public:
	void Add(const Engine::MeshPtr& mesh, int sub, const Engine::MaterialPtr& mat, const Engine::Mat4& place,
			 bool shadows, float maxDist);
	void AddAll(const Engine::MeshPtr& mesh, std::span<const Engine::MaterialPtr> mats, const Engine::Mat4& place,
				bool shadows, float maxDist); // all submeshes
	std::vector<PropBatch> batches;           // in the order in which they first came
};

/// One piece of the coast under construction, before it becomes meshes.
struct CoastPiece {
	MeshBuilder mb{CoastSub::Count}; // what is seen from near
	MeshBuilder col{1};              // what is hit
	CoastProps props;
};

/// What the road's builders leave behind for the rider: bumps and paint.
struct RoadMarks {
	std::vector<Vec2> crosswalks; // from, to; m of arc length
	std::vector<Vec2> manholes;   // arc length, lateral offset; m
};

/// A stretch of 100 m of road. Its sections stand every 2 m.
struct RoadStretch {
	float s0, s1;
	std::span<const RoadSection> sections;
	Engine::Random& rnd; // of this stretch: the same every time
};

/// The builders of a stretch, called in this order.
namespace CoastBuilders {
void BuildRoad(const CoastShape& shape, const RoadStretch& stretch, CoastPiece& piece);
void BuildSides(const CoastShape& shape, const RoadStretch& stretch, CoastPiece& piece);
void BuildDetails(const CoastShape& shape, const RoadStretch& stretch, CoastPiece& piece, RoadMarks& marks);
void BuildTunnel(const CoastShape& shape, const RoadStretch& stretch, CoastPiece& piece);
void BuildHouses(const CoastShape& shape, const RoadStretch& stretch, CoastPiece& piece);
/// `sections` every 10 m; two slots: rock and road.
void BuildFar(const CoastShape& shape, std::span<const RoadSection> sections, MeshBuilder& far);
bool OnPaint(const CoastShape& shape, const RoadMarks& marks, float s, float lateral);

// Landmarks, each a piece of its own. They add to `beachBoats` where boats lie ashore.
bool BuildBridge(const CoastShape& shape, CoastPiece& piece,
				 std::vector<Engine::Mat4>& beachBoats); // false = no bridge
void BuildAmalfi(const CoastShape& shape, CoastPiece& piece, std::vector<Engine::Mat4>& beachBoats);
void BuildPositano(const CoastShape& shape, CoastPiece& piece, std::vector<Engine::Mat4>& beachBoats);
std::vector<Engine::Mat4> MooredBoats(const CoastLayout& layout); // along Amalfi's pier, where they rock at rest
} // namespace CoastBuilders

/// Terrain beside the road, in tiles of 480 m.
struct TerrainTile {
	static constexpr float Size = 480;
	static constexpr float ReachM = 470; // of terrain around the road
	int ix = 0, iz = 0;
	Vec2 min{0}; // lowest corner, x and z
};
namespace CoastTerrain {
std::vector<TerrainTile> Tiles(const CoastShape& shape);
struct TileMeshes {
	Engine::MeshPtr near, far; // null = all sea
	CoastProps vegetation;
	Engine::Box bounds;
};
TileMeshes BuildGridTile(const CoastShape& shape, const TerrainTile& tile);
Engine::MeshPtr Backdrop(const CoastShape& shape);       // the mountains behind
void Signs(const CoastShape& shape, MeshBuilder& signs); // slots: boards, poles
} // namespace CoastTerrain

} // namespace Torvella::AllodolaSim
