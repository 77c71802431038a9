/*
 * Replaces parts of the scooter's simple engine with the detailed part models of the engine
 * modules. Apply first works out from the rear tyre and the right cowl where the engine's frame
 * lies, then removes copies from an earlier call, hangs new ones under the scooter's nodes and
 * last switches off the simple renderers. While Enabled is false or a model checked by Available
 * is absent, it returns false and leaves the scooter untouched. Part data is in millimetres and
 * the scene in metres, hence the factors of 1000.
 */
#include "visuals/scooter/body/body_engine.h"

#include "data/engine_layout/engine_module1.h"
#include "data/engine_layout/engine_module2.h"
#include "data/engine_layout/engine_module3.h"
#include "engine/core/resources.h"
#include "engine/render/model.h"
#include "visuals/engine/engine_materials.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

// Begins the name of each mounted copy; Remove knows them by it.
constexpr std::string_view Tag = "MV_";
constexpr float CoverOuterZ = 116, CoverInsetMm = 28; // the flywheel cover's outer face lies so far inside the cowl

struct Mount {
	std::string_view id, host; // engine part, node of the scooter
};
// Screws share the host of the cover they hold, so they follow when that node moves.
constexpr Mount Mounts[] = {
	{"m3_coprivolano", "ALD_coperchio_volano"},        {"m3_vite_coprivolano_1", "ALD_coperchio_volano"},
	{"m3_vite_coprivolano_2", "ALD_coperchio_volano"}, {"m3_vite_coprivolano_3", "ALD_coperchio_volano"},
	{"m3_vite_coprivolano_4", "ALD_coperchio_volano"}, {"m1_cuffia", "ALD_cuffia_cilindro"},
	{"m2_pedivella", "ALD_pedale_avviamento"},         {"m2_gommino_pedivella", "ALD_pedale_avviamento"},
	{"m2_bullone_pedivella", "ALD_pedale_avviamento"}, {"m1_semicarter_volano", "ALD_carter_dx"},
};
constexpr std::string_view Hidden[] = {"ALD_coperchio_volano", "ALD_feritoie_volano", "ALD_volano",
									   "ALD_cuffia_cilindro",  "ALD_cilindro",        "ALD_testa",
									   "ALD_candela",          "ALD_pistone",         "ALD_pedale_avviamento",
									   "ALD_carter_dx",        "ALD_albero_motore"};

std::string PrefabPath(std::string_view mesh) {
	std::string path(EngineModule1Spec::PrefabFolder);
	return path.append("/").append(mesh);
}

/// How far a part reaches along an axis, m from the origin.
struct Extent {
	float max = -INFINITY;
	Vec3 centre{0}; // in the world
};
// Takes the eight corners of each mesh's own box into the world, so turned nodes are measured
// along the given axis. The centre is the plain mean of the meshes' centres. Empty for a null part
// or one without meshes.
std::optional<Extent> Measure(const Node* part, Vec3 axis, Vec3 origin) {
	Extent extent;
	int meshes = 0;
	for (const MeshRenderer* renderer : part ? part->AllBelow<MeshRenderer>() : std::vector<MeshRenderer*>()) {
		if (!renderer->GetMesh()) continue;
		const Box box = renderer->GetMesh()->bounds;
		for (int corner = 0; corner < 8; ++corner) {
			// The bits of `corner` pick the sides: 5 is binary 101, so max x, min y, max z.
			const Vec3 at{corner & 1 ? box.max.x : box.min.x, corner & 2 ? box.max.y : box.min.y,
						  corner & 4 ? box.max.z : box.min.z};
			extent.max = std::max(extent.max, glm::dot(axis, renderer->node().ToWorld(at) - origin));
		}
		extent.centre += renderer->MeshBounds().Centre();
		++meshes;
	}
	if (!meshes) return {};
	extent.centre /= float(meshes);
	return extent;
}

/// Where the engine's frame lies on the scooter.
struct Pose {
	Vec3 axle;    // middle of the rear wheel, in the world
	float wheelZ; // its place on the engine's z, mm
};
std::optional<Pose> TryPose(const Node& root, const NodeMap& parts) {
	if (!AllodolaRealEngine::Available()) return {};
	const Vec3 right = root.RightAxis();
	const auto tyre = Measure(FindIn(parts, "ALD_ruota_post_pneumatico"), right, root.Position());
	if (!tyre) return {};
	const auto cowl = Measure(FindIn(parts, "ALD_cofano_dx"), right, tyre->centre);
	if (!cowl) return {};
	// Example: a cowl reaching 0.15 m right of the wheel's middle puts the cover's face at 150 -
	// 28 = 122 mm, so the wheel lies at 116 - 122 = -6 on the engine's z.
	return Pose{tyre->centre, CoverOuterZ - (cowl->max * 1000 - CoverInsetMm)};
}

std::map<std::string, M1Part> EngineParts() {
	std::map<std::string, M1Part> byId;
	for (const auto& module : {EngineModule1Spec::Parts(), EngineModule2Spec::Parts(), EngineModule3Spec::Parts()})
		for (const M1Part& part : module) byId[part.id] = part;
	return byId;
}

bool IsHidden(std::string_view node) {
	return std::ranges::any_of(Hidden, [node](std::string_view name) {
		// Takes the name itself or the name followed by "__": "ALD_testa__2" is hidden with
		// "ALD_testa", but "ALD_testata" is not.
		return node == name || (node.starts_with(name) && node.substr(name.size()).starts_with("__"));
	});
}

} // namespace

bool AllodolaRealEngine::Available() {
	const auto exists = [](std::string_view mesh) { return Resources::Find(PrefabPath(mesh), {".glb"}).has_value(); };
	return Enabled && exists("M3_Coprivolano") && exists("M1_Cuffia");
}

void AllodolaRealEngine::Remove(Node& root) {
	// A copy, as Destroy changes the list. A tagged node goes with all below it, so there is no
	// need to descend into it.
	const std::vector<Node*> children(root.Children().begin(), root.Children().end());
	for (Node* child : children) child->name.starts_with(Tag) ? child->Destroy() : Remove(*child);
}

bool AllodolaRealEngine::Apply(Node& root, const NodeMap& parts) {
	const auto pose = TryPose(root, parts);
	if (!pose) return false;
	Remove(root);

	// The engine's z thus points to the scooter's right, the axis along which TryPose measured.
	const Quat turn = root.Rotation() * LookRotation(Right, Forward); // the engine's x is up, its y forwards
	// Chosen so that the engine's wheel axle falls on the middle of the tyre.
	const Vec3 origin = pose->axle - turn * Vec3{EngineModule1Spec::WheelAxle, pose->wheelZ} * 0.001f;
	const std::map<std::string, M1Part> engine = EngineParts();
	bool mounted = false;
	for (const Mount& mount : Mounts) {
		const auto part = engine.find(std::string(mount.id));
		Node* host = FindIn(parts, mount.host);
		// A missing part, host or model costs just that one mount; the others still go on.
		if (part == engine.end() || !host) continue;
		const ModelPtr model = Resources::Load<Model>(PrefabPath(part->second.mesh));
		if (!model) continue;
		Node& copy = model->Instantiate(&root);
		copy.name = std::string(Tag) + part->first;
		// Placed in the world first, from the engine's frame, and hung under its host afterwards,
		// so the host's own position plays no part in the placing.
		copy.SetPose(origin + turn * part->second.posMm * 0.001f, turn * part->second.Rot());
		copy.SetParent(host);
		for (MeshRenderer* renderer : copy.AllBelow<MeshRenderer>()) {
			std::vector<MaterialPtr> materials = renderer->Materials();
			for (MaterialPtr& material : materials) material = PBRWorkshopMaterials::InPlaceOf(material);
			renderer->SetMaterials(std::move(materials));
		}
		mounted = true;
	}
	// With nothing mounted the simple engine stays visible, or there would be a hole.
	if (!mounted) return false;
	for (const auto& [name, node] : parts)
		if (Renderer* renderer = node->Get<Renderer>(); renderer && IsHidden(name)) renderer->SetEnabled(false);
	return true;
}

} // namespace Torvella::AllodolaSim
