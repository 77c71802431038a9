/*
 * Makes the simple shapes from which the room is put together. Boxes, panels, cylinders, half
 * discs and tyres go through one helper that hangs a mesh below the parent, switches its shadow
 * off and scales it to size, so their meshes are kept at a unit size. Half disc and tyre meshes
 * are built at their first use and then shared; words are set up on their own.
 */
#include "visuals/room/department/shapes.h"

#include "engine/render/effects.h"

namespace Torvella::AllodolaSim::RacingDepartmentDressing {

using namespace Engine;

static Node& Prim(Node& parent, std::string_view name, const MeshPtr& mesh, const MaterialPtr& material, Vec3 centre,
				  Vec3 scale, const Quat& rotation = Quat(1, 0, 0, 0)) {
	MeshRenderer& renderer = MeshRenderer::Create(name, &parent, mesh, {material});
	renderer.castShadows = ShadowMode::Off;
	renderer.node().SetLocalPose(centre, rotation);
	renderer.node().SetLocalScale(scale);
	return renderer.node();
}

/// Not by the material, which is shared: so all that wears it can be drawn together.
static MeshPtr Tile(const MeshPtr& mesh, Vec2 tiles) {
	// Without repeats the shared mesh itself is handed on. Otherwise a copy is changed, since
	// scaling the shared uv would alter every other shape that uses it.
	if (tiles == Vec2(1)) return mesh;
	MeshPtr tiled = mesh->Copy(mesh->name);
	for (Vec2& uv : tiled->uv) uv *= tiles;
	tiled->Changed();
	return tiled;
}

Node& Box(Node& parent, std::string_view name, Vec3 centre, Vec3 size, const MaterialPtr& material, Vec2 tiles) {
	return Prim(parent, name, Tile(Mesh::Cube(), tiles), material, centre, size);
}

Node& Quad(Node& parent, std::string_view name, Vec3 centre, Vec2 size, const MaterialPtr& material, Vec2 tiles) {
	return Prim(parent, name, Tile(Mesh::Quad(), tiles), material, centre, {size, 1});
}

Node& Cyl(Node& parent, std::string_view name, Vec3 centre, Vec3 axis, float length, float radius,
		  const MaterialPtr& material) {
	// The stock cylinder is 2 high and 1 across, hence half the length but twice the radius. A
	// pipe 0.4 long with a radius of 0.018 is scaled by 0.036, 0.2, 0.036.
	return Prim(parent, name, Mesh::Cylinder(), material, centre, {2 * radius, length / 2, 2 * radius},
				FromTo(Up, Normalise(axis)));
}

Node& Disc(Node& parent, std::string_view name, Vec3 centre, float radius, const MaterialPtr& material) {
	static const MeshPtr arch = [] {
		constexpr uint32_t Steps = 24;
		auto mesh = std::make_shared<Mesh>("Arco");
		std::vector<uint32_t>& corners = mesh->submeshes.emplace_back();
		mesh->vertices.emplace_back(0);
		for (uint32_t i = 0; i <= Steps; ++i) {
			const float angle = Pi * float(i) / Steps;
			mesh->vertices.emplace_back(std::cos(angle), std::sin(angle), 0);
			// A fan around corner 0, where point i of the arc is corner i + 1. The later point
			// comes first; the other order would turn the panel's visible side round.
			if (i < Steps) corners.insert(corners.end(), {0, i + 2, i + 1});
		}
		mesh->RecalculateNormals();
		mesh->Changed();
		return mesh;
	}();
	return Prim(parent, name, arch, material, centre, {radius, radius, 1});
}

Node& Tyre(Node& parent, Vec3 centre, float ring, float section, const MaterialPtr& material, Vec3 axis) {
	constexpr uint32_t Steps = 32, Sides = 12;
	constexpr float Tube = 0.3f; // its radius, where the ring's is 1
	static const MeshPtr torus = [] {
		auto mesh = std::make_shared<Mesh>("Gomma_3.00-10");
		std::vector<uint32_t>& corners = mesh->submeshes.emplace_back();
		for (uint32_t i = 0; i <= Steps; ++i)
			for (uint32_t j = 0; j <= Sides; ++j) {
				const float turn = 2 * Pi * float(i) / Steps, side = 2 * Pi * float(j) / Sides;
				const Vec3 out{std::cos(turn), std::sin(turn), 0};
				const Vec3 normal = out * std::cos(side) + Forward * std::sin(side);
				mesh->vertices.push_back(out + normal * Tube);
				mesh->normals.push_back(normal);
				// The last row and column repeat the place of the first to close the ring. They
				// start no faces, as a + 1 or b would leave the grid.
				if (i == Steps || j == Sides) continue;
				// Rows are 13 corners long: i = 1, j = 2 gives a = 15 and b = 28.
				const uint32_t a = i * (Sides + 1) + j, b = a + Sides + 1;
				corners.insert(corners.end(), {a, b + 1, a + 1, a, b, b + 1});
			}
		mesh->Changed();
		return mesh;
	}();
	// Along the axis the tube reaches `section` to either side, but across it 0.3 of `ring`. With
	// 0.2 and 0.05 that is 0.05 and 0.06; it is round only where section is 0.3 of ring.
	return Prim(parent, torus->name, torus, material, centre, {ring, ring, section / Tube}, FromTo(Forward, axis));
}

Node& Text(Node& parent, std::string_view name, Vec3 centre, std::string text, float height, Colour colour) {
	TextMesh& words = Node::Create(name, &parent).Add<TextMesh>();
	// Half a turn, so that words face +z, where a Quad faces -z.
	words.node().SetLocalPose(centre, Euler(0, 180, 0));
	words.text = std::move(text);
	words.fontSize = 96;
	// Goes with the font size of 96: the em is a tenth of font size times character size. A height
	// of 0.24 gives 0.025. Change both together.
	words.characterSize = height / 9.6f;
	words.anchor = TextAnchor::MiddleCentre;
	words.align = TextMesh::Align::Centre;
	words.colour = colour;
	return words.node();
}

} // namespace Torvella::AllodolaSim::RacingDepartmentDressing
