/*
 * Refines the look of a scooter's model: chrome trims are pushed off the paint, levers lose their
 * pivots, and floor strips, an ignition lock and a mirror are added. `Apply` collects the nodes by
 * name once and hands this map to the steps. Repeated calls are covered in three ways: changed
 * meshes are remembered, a marker node records the raised floor, and added parts are removed
 * before they are made again.
 */
#include "visuals/scooter/body/body_trim.h"

#include <algorithm>
#include <map>

#include "data/catalogue/part_function.h"
#include "engine/core/text.h"
#include "simulation/engine/installed_parts.h"
#include "visuals/scooter/model_parts.h"
#include "visuals/scooter/node_map.h"
#include "visuals/tuning/tuning_part.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using AllodolaModelParts::Find, AllodolaModelParts::LocalBounds;

namespace {

constexpr float FloorRaiseM = 0.0025f;
constexpr std::string_view RaisedMark = "Pedana_rialzata", Holder = "Dettagli_Allodola";
constexpr std::string_view KeyName = "ALD_blocchetto_chiave", MirrorName = "ALD_specchietto_sx";
constexpr std::string_view HandlebarCover = "ALD_cuffia_manubrio";

MaterialPtr Chrome() { return AllodolaMaterials::Get("cromo_trim", {0.93f, 0.94f, 0.96f}, 0.78f, 0.9f); }
MaterialPtr Alu() { return AllodolaMaterials::Get("alluminio_listello", {0.8f, 0.81f, 0.83f}, 0.85f, 0.6f); }

/// Meshes made from a model's own, for all scooters that show it; they go with the last of these. A changed mesh stands
/// for itself, so that nothing is changed twice.
class ChangedMeshes {
public:
	// The source mesh alone is the key, not the suffix or the change: one mesh can have only one
	// changed form, and the first caller decides which.
	template <class Change>
	MeshPtr Of(const MeshPtr& source, std::string_view suffix, Change change) {
		if (MeshPtr known = meshes[source->id].lock()) return known;
		// Also sweeps away the empty entry that the lookup above has just made; the entries are
		// written again below.
		std::erase_if(meshes, [](const auto& entry) { return entry.second.expired(); });
		const MeshPtr changed = source->Copy(source->name + std::string(suffix));
		change(*changed);
		changed->Changed();
		// The entry under the changed mesh's own id makes a second call with that mesh return it
		// as it is. Without it, a trim would move outwards again each time.
		meshes[source->id] = meshes[changed->id] = changed;
		return changed;
	}

private:
	std::map<uint64_t, std::weak_ptr<Mesh>> meshes;
};
ChangedMeshes changedMeshes;

/// The node's renderer if it has a mesh of its own.
MeshRenderer* Shape(const NodeMap& parts, std::string_view name) {
	const Node* part = FindIn(parts, name);
	MeshRenderer* renderer = part ? part->Get<MeshRenderer>() : nullptr;
	return renderer && renderer->GetMesh() ? renderer : nullptr;
}

} // namespace

// ------------------------------------------------------------------------------------------------ trim and levers

/// Chrome that stands off the paint by `push` m.
static void Trim(const NodeMap& parts, std::string_view name, float push) {
	MeshRenderer* renderer = Shape(parts, name);
	if (!renderer) return;
	renderer->SetMaterial(Chrome());
	renderer->ClearOverrides(); // no paint on it
	renderer->SetMesh(changedMeshes.Of(renderer->GetMesh(), "_rilievo", [push](Mesh& mesh) {
		// Without a normal for each vertex there is no direction to push in, so the copy keeps its
		// shape.
		if (mesh.normals.size() != mesh.vertices.size()) return;
		for (size_t i = 0; i < mesh.vertices.size(); ++i) mesh.vertices[i] += push * mesh.normals[i];
	}));
}

/// Leaves of a lever the blade alone, without its pivot.
static void BareLever(const NodeMap& parts, std::string_view name) {
	MeshRenderer* renderer = Shape(parts, name);
	// A lever that has been through here has one submesh left, so a second call stops at this
	// point.
	if (!renderer || renderer->GetMesh()->submeshes.size() < 2) return;
	const std::vector<MaterialPtr>& materials = renderer->Materials();
	// The last submesh whose material name contains "allumin" counts as the blade; if there is
	// none, the first does.
	size_t blade = 0;
	for (size_t i = 0; i < std::min(materials.size(), renderer->GetMesh()->submeshes.size()); ++i)
		if (materials[i] && ContainsIgnoreCase(materials[i]->name, "allumin")) blade = i;
	const MaterialPtr material = materials.empty() ? nullptr : materials[blade];
	renderer->SetMesh(changedMeshes.Of(renderer->GetMesh(), "_senza_perno", [blade](Mesh& mesh) {
		// The blade's corners are copied out before the list that holds them is replaced. The
		// pivot's vertices stay in the mesh, but no triangle uses them.
		mesh.submeshes = {std::vector<uint32_t>(mesh.submeshes[blade])};
	}));
	renderer->SetMaterial(material);
}

static void TrimAndLevers(const NodeMap& parts) {
	Trim(parts, "ALD_bordo_scudo", 0.0014f);
	Trim(parts, "ALD_scritta_scudo", 0.0006f);
	Trim(parts, "ALD_stemma_esagono", 0.0008f);
	Trim(parts, "ALD_profilo_pedana_dx", 0.0006f);
	Trim(parts, "ALD_profilo_pedana_sx", 0.0006f);
	BareLever(parts, "ALD_leva_dx");
	BareLever(parts, "ALD_leva_sx");
}

// ------------------------------------------------------------------------------------------------ small parts

/// A cylinder upright in its parent.
static Node& Cyl(Node& parent, std::string_view name, Vec3 centre, float diameter, float height, MaterialPtr material) {
	Node& node = MeshRenderer::Create(name, &parent, Mesh::Cylinder(), {std::move(material)}).node();
	node.SetLocalPosition(centre);
	// The height is halved because the cylinder mesh is taken to be 2 units high and 1 wide: a
	// height of 0.01 becomes a scale of 0.005.
	node.SetLocalScale({diameter, height / 2, diameter});
	return node;
}

static void Rod(Node& parent, std::string_view name, Vec3 a, Vec3 b, float diameter, MaterialPtr material) {
	const float length = glm::distance(a, b);
	Node& node = Cyl(parent, name, (a + b) / 2.f, diameter, length, std::move(material));
	// Two ends that coincide give no direction to turn to.
	if (length > 1e-5f) node.SetLocalRotation(FromTo(Up, b - a));
}

static std::string Strip(int number) { return "ALD_listello_pedana_" + std::to_string(number); }

static void RaiseFloor(Node& root, const NodeMap& parts) {
	// The strips move relative to where they are, so a second run would lift them by another 2.5
	// mm. The empty child of the root is the sign that it is done.
	if (root.Child(RaisedMark)) return;
	Node::Create(RaisedMark, &root);
	const auto raise = [&](std::string_view name) {
		if (Node* part = FindIn(parts, name)) part->SetPosition(part->Position() + FloorRaiseM * root.UpAxis());
	};
	for (int j = 1; j <= 6; ++j) raise(Strip(j));
	raise("ALD_pedale_freno");
}

/// A wider strip of aluminium under a rubber one.
static void AddUnderStrip(Node& root, Node& holder, const MeshRenderer& strip, int number) {
	const auto mesh = std::make_shared<Mesh>("Sottoprofilo_" + std::to_string(number));
	const Mesh& source = *strip.GetMesh();
	Box box;
	for (const Vec3 vertex : source.vertices) {
		mesh->vertices.push_back(root.ToLocal(strip.node().ToWorld(vertex)));
		box.Add(mesh->vertices.back());
	}
	// The height of the middle is 0 and the factor for y is 1, so only width and length grow. A
	// strip from x = 0.10 to 0.12 has its middle at 0.11 and comes to reach from 0.093 to 0.127.
	const Vec3 middle{box.Centre().x, 0, box.Centre().z};
	for (Vec3& vertex : mesh->vertices)
		vertex = middle + Vec3{1.7f, 1, 1.012f} * (vertex - middle) - Vec3{0, 0.0012f, 0};
	for (const std::vector<uint32_t>& corners : source.submeshes) mesh->submeshes.push_back(corners);
	mesh->RecalculateNormals();
	mesh->Changed();
	MeshRenderer::Create("Listello_alluminio_" + std::to_string(number), &holder, mesh, {Alu()});
}

/// The ignition lock, on the handlebar's cover behind the speedometer.
static void KeySwitch(Node& root, const NodeMap& parts) {
	Node* cover = FindIn(parts, HandlebarCover);
	if (!cover) return;
	// The old lock goes before the other checks, so it is gone even where no new one can be
	// placed.
	if (Node* old = cover->Child(KeyName)) old->Destroy();
	const MeshRenderer* shape = Shape(parts, HandlebarCover);
	Box dial;
	if (!shape || !LocalBounds(&root, "ALD_tachimetro_sede", dial)) return;

	constexpr float Near = 0.018f;
	const float z = dial.min.z - 0.022f;
	// Finds the cover's surface as its highest vertex within 18 mm of the spot, both sideways and
	// lengthwise. If no vertex is that near, there is no lock.
	float top = -INFINITY;
	for (const Vec3 vertex : shape->GetMesh()->vertices) {
		const Vec3 at = root.ToLocal(cover->ToWorld(vertex));
		if (std::abs(at.x) < Near && std::abs(at.z - z) < Near) top = std::max(top, at.y);
	}
	if (top == -INFINITY) return;

	Node& key = Node::Create(KeyName, &root);
	key.SetLocalPosition({0, top, z});
	// Heights count from the cover's surface: the body reaches from −3 to 7 mm and so is sunk into
	// it, the ring from 6.5 to 8.5 mm, and the slot lies on top of the ring.
	Cyl(key, "Corpo", {0, 0.002f, 0}, 0.024f, 0.01f, Chrome());
	Cyl(key, "Ghiera", {0, 0.0075f, 0}, 0.019f, 0.002f, Alu());
	AllodolaVisualPrim::Box(key, "Fessura", {0, 0.0088f, 0}, {0.0022f, 0.0006f, 0.01f},
							AllodolaMaterials::Get("nero_fessura", {0.02f, 0.02f, 0.02f}, 0, 0.2f));
	// Placed in the root's frame first, then handed to the cover, to which it belongs from now on.
	key.SetParent(cover);
	key.SetLayerBelow(root.layer);
}

static void Details(Node& root, const NodeMap& parts) {
	// The floor comes first: the strips below are copied from where the rubber ones stand after
	// the lift.
	RaiseFloor(root, parts);
	if (Node* old = root.Child(Holder)) old->Destroy();
	Node& holder = Node::Create(Holder, &root);
	for (int j = 1; j <= 6; ++j)
		if (const MeshRenderer* strip = Shape(parts, Strip(j))) AddUnderStrip(root, holder, *strip, j);
	KeySwitch(root, parts);
	holder.SetLayerBelow(root.layer);
}

void AllodolaDetailFixes::Apply(Node* root) {
	if (!root) return;
	const NodeMap parts = NodesByName(*root);
	TrimAndLevers(parts);
	Details(*root, parts);
}

void AllodolaDetailFixes::ApplyTrimOnly(Node* root) {
	if (root) TrimAndLevers(NodesByName(*root));
}

// ------------------------------------------------------------------------------------------------ mirror

bool AllodolaDetailFixes::MirrorInstalled(const SaveData* career, const OwnedVehicle* vehicle) {
	return career && vehicle && AllodolaBuildFactory::Installed(*career, vehicle, PartFunctions::Mirror);
}

void AllodolaDetailFixes::ApplyMirror(Node* root, bool on) {
	Node* cover = Find(root, HandlebarCover);
	if (!cover) return;
	Box lever;
	// Without the left lever there is nothing to measure from, so this counts as switched off and
	// an earlier mirror goes too.
	if (!on || !LocalBounds(root, "ALD_leva_sx", lever)) return TuningPart::Remove(*cover, MirrorName);
	Node* made = TuningPart::Renew(*cover, MirrorName, "");
	if (!made) return;

	// Starts from the lever's inner upper end, as x points to the right. With the lever's maximum
	// at x = −0.2, y = 0.95 and its middle at z = 0.3, the foot is at −0.212, 0.944, 0.288.
	const Vec3 foot = Vec3{lever.max.x, lever.max.y, lever.Centre().z} - Vec3{0.012f, 0.006f, 0.012f};
	const Vec3 bend = foot + Vec3{-0.012f, 0.06f, -0.004f}, head = bend + Vec3{-0.07f, 0.105f, -0.012f};
	const Vec3 ahead = Normalise(Vec3{-0.1f, 0.08f, 1});
	Node& mirror = *made;
	// The node hangs below the cover but takes the root's pose, so that the points measured in the
	// root's frame can be used as they are.
	mirror.SetPose(root->Position(), root->Rotation());
	Rod(mirror, "Dado", foot - Vec3{0, 0.004f, 0}, foot + Vec3{0, 0.008f, 0}, 0.016f, Chrome());
	Rod(mirror, "Stelo_1", foot, bend, 0.009f, Chrome());
	Rod(mirror, "Stelo_2", bend, head, 0.009f, Chrome());
	// The shell is 14 mm thick along `ahead`; the glass begins at its rear face and stands out 1.2
	// mm towards the rider.
	Rod(mirror, "Calotta", head + 0.01f * ahead, head - 0.004f * ahead, 0.1f, Chrome());
	Rod(mirror, "Vetro", head - 0.004f * ahead, head - 0.0052f * ahead, 0.09f,
		AllodolaMaterials::Get("specchio_vetro", {0.72f, 0.78f, 0.84f}, 1, 0.98f));
	mirror.SetLayerBelow(root->layer);
}

} // namespace Torvella::AllodolaSim
