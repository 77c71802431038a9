#include "coast/track/track_path.h"
#include "engine/render/renderer.h"

/// The plain look of a track: asphalt, lines and low walls.
namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

constexpr float TextureM = 4; // of road that the asphalt's texture covers
constexpr int DashM = 3, DashEveryM = 6;

constexpr Vec3 BlockM{0.4f, 0.8f, 6}; // of wall
constexpr float StonesM = 3;          // of it that the wall's texture covers

// Above the centre line, m: the paint lies on the asphalt.
constexpr float AsphaltLift = 0.01f, LineLift = 0.03f, CrossLineLift = 0.03f; // m; less sinks into climbing bends

Vec3 RightOf(Vec3 forward) { return Normalise(glm::cross(Up, forward)); }

/// Two triangles that face up: near left, near right, far left, far right.
void AddQuad(Mesh& mesh, uint32_t first) {
	for (const uint32_t corner : {0, 2, 1, 1, 2, 3}) mesh.submeshes[0].push_back(first + corner);
}

MeshPtr Finished(MeshPtr mesh) {
	mesh->RecalculateNormals();
	mesh->Changed();
	return mesh;
}

/// A cube that is stretched to a block of wall without stretching its stones.
MeshPtr WallMesh() {
	const MeshPtr mesh = Mesh::Cube()->Copy("Muretto");
	for (size_t i = 0; i < mesh->uv.size(); ++i) {
		const Vec3 out = glm::abs(mesh->normals[i]);
		const Vec2 side = out.x > 0.5f   ? Vec2(BlockM.z, BlockM.y)
						  : out.y > 0.5f ? Vec2(BlockM.x, BlockM.z)
										 : Vec2(BlockM.x, BlockM.y);
		mesh->uv[i] *= side / StonesM;
	}
	mesh->Changed();
	return mesh;
}

} // namespace

MeshPtr TrackPath::RoadMesh(float halfWidth, float lift) const {
	auto mesh = std::make_shared<Mesh>("Strada_" + id);
	mesh->submeshes.resize(1);
	for (size_t i = 0; i < pts.size(); ++i) {
		const Vec3 centre = pts[i] + Up * lift, side = RightOf(fwd[i]) * halfWidth;
		mesh->vertices.insert(mesh->vertices.end(), {centre - side, centre + side});
		mesh->uv.insert(mesh->uv.end(), {Vec2(0, float(i) / TextureM), Vec2(1, float(i) / TextureM)});
		if (i > 0) AddQuad(*mesh, uint32_t(2 * (i - 1)));
	}
	return Finished(mesh);
}

MeshPtr TrackPath::StripMesh(float lateral, float halfWidth, float lift, bool dashed) const {
	auto mesh = std::make_shared<Mesh>("Linea_" + id);
	mesh->submeshes.resize(1);
	for (size_t i = 0; i + DashM < pts.size(); i += dashed ? DashEveryM : 1) {
		AddQuad(*mesh, uint32_t(mesh->vertices.size()));
		for (const size_t end : {i, i + DashM})
			for (const float edge : {lateral - halfWidth, lateral + halfWidth})
				mesh->vertices.push_back(pts[end] + RightOf(fwd[end]) * edge + Up * lift);
	}
	return Finished(mesh);
}

MeshPtr TrackPath::CrossLine(float s, float depth) const {
	auto mesh = std::make_shared<Mesh>("Traguardo_" + id);
	mesh->submeshes.resize(1);
	const Vec3 along = Forward(s), near = Position(s) + Up * CrossLineLift, side = RightOf(along) * (width / 2);
	const Vec3 far = near + along * depth;
	mesh->vertices = {near - side, near + side, far - side, far + side};
	AddQuad(*mesh, 0);
	return Finished(mesh);
}

Node& TrackPath::BuildVisual(std::string_view name, Node* parent, MaterialPtr road, MaterialPtr line,
							 MaterialPtr wall) const {
	Node& root = Node::Create(name, parent);
	const auto add = [&](std::string_view part, MeshPtr mesh, const MaterialPtr& material) -> Node& {
		return MeshRenderer::Create(part, &root, std::move(mesh), {material}).node();
	};
	add("Asfalto", RoadMesh(width / 2, AsphaltLift), road);
	add("Mezzeria", StripMesh(0, 0.12f, LineLift, true), line);
	add("LineaPartenza", CrossLine(0, 0.5f), line);
	add("LineaArrivo", CrossLine(finishM, 0.8f), line);
	const MeshPtr block = WallMesh();
	for (float s = 15; s < Length(); s += 25)
		for (const float side : {-1, +1}) {
			Node& piece = add("Muretto", block, wall);
			piece.SetLocalPose(Position(s, side * (width / 2 + 1.2f)) + Up * (BlockM.y / 2), LookRotation(Forward(s)));
			piece.SetLocalScale(BlockM);
		}
	return root;
}

} // namespace Torvella::AllodolaSim
