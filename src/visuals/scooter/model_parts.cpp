/*
 * Helpers for the scooter's model: finding, measuring and hiding parts by node name, sharing
 * materials by key, and making simple boxes and tubes. Lookups accept a null root. `Tube` builds
 * its mesh along z with `AddRing`, then turns the node so that it runs from `a` to `b`.
 */
#include "visuals/scooter/model_parts.h"

#include <map>

namespace Torvella::AllodolaSim {

using namespace Engine;

Node* AllodolaModelParts::Find(Node* root, std::string_view name) { return root ? root->Find(name) : nullptr; }

// Climbs from the node to the part and fails at a name with "ALD_" on the way, since that is a
// part of its own. The part's own name is not tested.
bool AllodolaModelParts::OwnedBy(const Node& node, const Node& part) {
	for (const Node* at = &node; at && at != &part; at = at->Parent())
		if (at->name.starts_with("ALD_")) return false;
	return true;
}

bool AllodolaModelParts::LocalBounds(Node* root, std::string_view name, Engine::Box& bounds) {
	bounds = {Vec3(0), Vec3(0)};
	const Node* part = Find(root, name);
	Engine::Box world;
	if (part)
		for (const Renderer* renderer : part->AllBelow<Renderer>()) world.Add(WorldBounds(*renderer));
	if (world.Empty()) return false;
	// A turned root can make sides negative, hence `abs`: half a turn about y makes 1, 2, 3 into
	// −1, 2, −3. On failure the caller gets a box of size zero at the origin.
	bounds = Engine::Box::FromCentre(root->ToLocal(world.Centre()), glm::abs(root->VectorToLocal(world.Size())));
	return true;
}

void AllodolaModelParts::SetVisible(Node* root, std::string_view name, bool visible) {
	const Node* part = Find(root, name);
	if (!part) return;
	for (Renderer* renderer : part->AllBelow<Renderer>()) renderer->SetEnabled(visible);
}

void AllodolaModelParts::SetOwnVisible(Node* root, std::string_view name, bool visible) {
	if (!root) return;
	for (Renderer* renderer : root->AllBelow<Renderer>()) {
		const std::string_view own = renderer->node().name;
		// With "ALD_leva" this takes "ALD_leva" and "ALD_leva__2", but not "ALD_leva_dx", which is
		// another part.
		if (own.starts_with(name) && (own.size() == name.size() || own.substr(name.size()).starts_with("__")))
			renderer->SetEnabled(visible);
	}
}

// A part that does not exist counts as mounted, and the root's own state is not asked.
bool AllodolaModelParts::Mounted(Node* root, std::string_view name) {
	for (const Node* at = Find(root, name); at && at != root; at = at->Parent())
		if (!at->ActiveSelf()) return false;
	return true;
}

MaterialPtr AllodolaMaterials::Get(std::string_view key, Colour colour, float metallic, float smoothness) {
	static std::map<std::string, MaterialPtr, std::less<>> materials;
	const auto known = materials.find(key);
	// The first call for a key decides colour and finish; later calls get the same material,
	// whatever values they pass.
	if (known != materials.end()) return known->second;
	const std::string name(key);
	return materials[name] = Material::Create("AllodolaSim_" + name, colour, metallic, smoothness);
}

Node& AllodolaVisualPrim::Box(Node& parent, std::string_view name, Vec3 centre, Vec3 size, MaterialPtr material) {
	Node& box = MeshRenderer::Create(name, &parent, Mesh::Cube(), {std::move(material)}).node();
	box.SetLocalPosition(centre);
	box.SetLocalScale(size);
	return box;
}

/// A ring of corners at height z; the last one stands where the first does.
static void AddRing(Mesh& mesh, float z, float radius, int sides, std::optional<Vec3> normal) {
	// One corner more than there are sides. Without a given normal the corners face outwards, as
	// the wall needs; the flat ends pass theirs.
	for (int k = 0; k <= sides; ++k) {
		const float angle = 2 * Pi * float(k) / float(sides);
		const Vec3 out{std::cos(angle), std::sin(angle), 0};
		mesh.vertices.push_back(out * radius + Vec3{0, 0, z});
		mesh.normals.push_back(normal.value_or(out));
	}
}

Node* ChassisMeshes::Tube(Node& parent, std::string_view name, Vec3 a, Vec3 b, float radius, int sides,
						  MaterialPtr material) {
	const float length = glm::length(b - a);
	// Too short to have a direction, so callers must expect null.
	if (length < 1e-5f) return nullptr;
	const auto mesh = std::make_shared<Mesh>(std::string(name));
	std::vector<uint32_t>& corners = mesh->submeshes.emplace_back();
	const auto triangle = [&](int i, int j, int k) {
		corners.insert(corners.end(), {uint32_t(i), uint32_t(j), uint32_t(k)});
	};

	AddRing(*mesh, 0, radius, sides, {});
	AddRing(*mesh, length, radius, sides, {});
	// With 32 sides the near ring has the numbers 0 to 32 and the far one 33 to 65; the first side
	// is 0, 1, 33 and 1, 34, 33.
	for (int k = 0; k < sides; ++k) {
		triangle(k, k + 1, sides + 1 + k);
		triangle(k + 1, sides + 2 + k, sides + 1 + k);
	}
	// The ends get corners of their own, because sharing the wall's normals would round off the
	// rim. The near end turns its triangles the other way, to be seen from outside.
	for (const bool far : {false, true}) {
		const float z = far ? length : 0;
		const Vec3 normal{0, 0, far ? 1 : -1};
		const int centre = int(mesh->vertices.size());
		mesh->vertices.push_back({0, 0, z});
		mesh->normals.push_back(normal);
		AddRing(*mesh, z, radius, sides, normal);
		for (int k = 0; k < sides; ++k)
			far ? triangle(centre, centre + k + 1, centre + k + 2) : triangle(centre, centre + k + 2, centre + k + 1);
	}
	mesh->Changed();

	const Vec3 along = (b - a) / length;
	Node& tube = MeshRenderer::Create(name, &parent, mesh, {std::move(material)}).node();
	// `Up` would be almost parallel to a tube within about 18° of the vertical and leave its roll
	// undefined, so `Forward` takes its place there.
	tube.SetLocalPose(a, LookRotation(along, std::abs(along.y) > 0.95f ? Forward : Up));
	return &tube;
}

} // namespace Torvella::AllodolaSim
