/*
 * Builds the engine from its part models once and answers questions about where its parts are.
 * `Build` makes an `Inst` for each part that has a model, lays out the trolley, shows the
 * session's state and only then tells listeners through `OnBuilt`. Afterwards each frame follows
 * the session with `Sync`. Several versions of a part may share one node id, so the questions go
 * through `Visible` or `Shown` to choose one.
 */
#include "workshop_scene/engine_stand/engine_block_view.h"

#include "data/engine_layout/engine_module1.h"
#include "engine/core/log.h"
#include "ui_input/adaptation/quality_manager.h"
#include "visuals/engine/engine_materials.h"
#include "workshop_scene/engine_stand/part_models.h"
#include "workshop_scene/station_fittings.h"

/// Building the engine on its stand, and what others ask about its parts.
namespace Torvella::AllodolaSim {

using namespace Engine;
namespace Anchors = InteractivePartAnchorSystem;

// -------------------------------------------------------------------------------------------------------- build

bool EngineBlockView::Available() { return HasPartModel("M1_Cilindro"); }

/// The modules that have models; the third sits on the second.
static std::vector<M1Part> PlacedParts() {
	const bool module2 = HasPartModel("M2_Carterino_Frizione"), module3 = HasPartModel("M3_Volano");
	std::vector<M1Part> parts = EngineModule1Spec::Parts();
	const auto add = [&](std::vector<M1Part> more) { std::move(more.begin(), more.end(), std::back_inserter(parts)); };
	if (module2) add(EngineModule2Spec::Parts());
	if (module2 && module3) add(EngineModule3Spec::Parts());
	if (!module2 || !module3)
		Log::Warning("[Motore] modelli dei moduli 2 o 3 mancanti in " + PartModelFolder().string());
	return parts;
}

void EngineBlockView::Build() {
	if (built) return;
	// `built` stays false here, so `OnFrame` and `ForceSync` do nothing on an empty stand.
	if (!Available()) {
		Log::Warning("[Motore M1] modelli mancanti in " + PartModelFolder().string() + ": il cavalletto resta vuoto");
		return;
	}
	built = true;
	// The flywheel faces the stand, with room for a hand between the fan's cowl and the stand's flange.
	node().SetLocalPose({0, 0, 0.2f}, AngleAxis(180, Up));
	// Needs the pose set just above, from which it works out where the pivot is.
	BuildAdapter();

	Node* stand = Node::FindActive("STATION_cavalletto_motore");
	BuildTrolley(stand);
	std::map<std::string, ModelPtr> models; // null = there is none
	for (const M1Part& part : PlacedParts()) {
		// The empty entry is kept too, so a mesh shared by several parts is loaded once and, if
		// missing, reported once.
		const auto [model, isNew] = models.try_emplace(part.mesh);
		if (isNew) model->second = LoadPartModel(part.mesh);
		if (isNew && !model->second) Log::Warning("[Motore] modello mancante: " + part.mesh);
		// A part without a model gets no `Inst`: to the questions below it doesn't exist.
		if (model->second) AddPart(part, *model->second);
	}
	LayoutTray();
	// Snapping puts the parts straight where the session has them, so nothing flies when the
	// workshop opens.
	Sync(true);

	PBRWorkshopMaterials::SetupStudio(stand ? stand : &node(), node().ToWorld({0, 0.03f, 0}));
	PBRWorkshopMaterials::SetSsao(AdaptiveQualityManager::I().Effective != QualityPreset::MobilePerformance);
	// Without a stand the engine still works, but nobody hears `OnBuilt`.
	if (!stand) return;
	Node& focus = Node::Create("FUOCO_cavalletto_motore", stand);
	focus.SetPosition(node().Position() + Up * 0.02f);
	OnBuilt(*stand, focus);
}

/// The arm that holds the engine: from the stand's flange past the flywheel to the swing arm's pivot, which stays when
/// all else is taken apart.
void EngineBlockView::BuildAdapter() {
	Node* rotor = node().Parent();
	// The arm hangs on the view's parent, not on the view, and an arm already there is kept.
	if (!rotor || rotor->Child("Distanziale_motore")) return;
	constexpr float FlangeZ = 0.03f, ClampZ = 0.06f;       // m; the latter from the middle of the crankcase
	constexpr float Clearance = 0.03f, Thickness = 0.014f; // m; beside the pivot's bolt, and of the steel
	constexpr Vec2 PivotMm = EngineModule1Spec::SilentBlock;

	// From the view's frame to its parent's. The view is turned by 180 degrees and stands 0.2 m
	// out, so the clamp's z of 0.06 becomes 0.2 - 0.06 = 0.14.
	const Vec3 pivot = node().LocalPosition() + node().LocalRotation() * Vec3(PivotMm * 0.001f, ClampZ);
	const float reach = glm::length(Vec2(pivot));
	Node& arm = Node::Create("Distanziale_motore", rotor);
	arm.SetLocalRotation(FromTo(Right, Normalise({pivot.x, pivot.y, 0}))); // its x leads to the pivot
	const auto add = [&](std::string_view name, const MeshPtr& mesh, Vec3 position, Vec3 scale) -> Node& {
		Node& piece = MeshRenderer::Create(name, &arm, mesh, {PBRWorkshopMaterials::Get(PbrKind::SteelBlack)}).node();
		piece.SetLocalPosition(position);
		piece.SetLocalScale(scale);
		return piece;
	};
	// The beam runs 0.03 m past the pivot, so that the post stands beside the bolt. With the pivot
	// at 0.14 the depth is 0.14 - 0.03 = 0.11.
	const float end = reach + Clearance, depth = pivot.z - FlangeZ;
	add("Braccio", Mesh::Cube(), {end / 2, 0, FlangeZ}, {end, 0.04f, Thickness});
	// One thickness longer than the depth, to end flush with the beam's outer face: 0.124 m about
	// the middle 0.085 reaches from 0.023, where the beam also begins, to 0.147.
	add("Montante", Mesh::Cube(), {end, 0, FlangeZ + depth / 2}, {Thickness, 0.04f, depth + Thickness});
	add("Morsetto", Mesh::Cylinder(), {reach, 0, pivot.z}, {0.05f, 0.012f, 0.05f}).SetLocalEuler({90, 0, 0});
	StationFittings().Dress(arm);
}

void EngineBlockView::AddPart(const M1Part& part, const Model& model) {
	Inst& inst = parts.emplace_back();
	inst.p = part;
	// A part without a node never comes off, so it gets no pivot, loose copy or grip.
	const bool comesOff = !part.node.empty();

	Node& anchor = Node::Create(comesOff ? "ANC_" + part.node : "M1_" + part.id, &node());
	anchor.SetLocalPose(part.posMm * 0.001f, part.Rot());
	inst.anchor = anchor;
	const auto addCopy = [&](Node& place, const std::string& name) {
		Node& copy = model.Instantiate(&place);
		copy.name = name;
		// The place carries the pose and the copy adds none; `Reskin` must come before `TakeAnew`,
		// which measures the finished shape.
		copy.SetLocalPose(Vec3(0), Quat(1, 0, 0, 0));
		Reskin(copy, part);
		return Handle<Node>(copy);
	};
	inst.mounted = addCopy(anchor, part.id);
	if (comesOff) {
		inst.pivot = Node::Create("TRAY_" + part.node, tray.Get());
		inst.loose = addCopy(*inst.pivot, part.id + "_sciolto");
	}
	TakeAnew(inst);
}

// `ShowMounted` switches just the renderers listed here, so the lists must be taken anew whenever
// a copy gets other renderers.
void EngineBlockView::TakeRenderers(Inst& inst) {
	const auto below = [](const Node& copy) {
		const std::vector<MeshRenderer*> all = copy.AllBelow<MeshRenderer>();
		return std::vector<Handle<MeshRenderer>>(all.begin(), all.end());
	};
	inst.mountedR = below(*inst.mounted);
	if (inst.loose) inst.looseR = below(*inst.loose);
}

void EngineBlockView::TakeAnew(Inst& inst) {
	const Box bounds = Anchors::LocalBounds(*inst.mounted);
	// Kept in the view's frame, so it stays right when the stand turns the engine.
	inst.mountCenterLocal = node().ToLocal(inst.mounted->ToWorld(bounds.Centre()));
	// At least 4 mm: a part with a diagonal of 3 mm counts as 4, which also keeps its grip from
	// getting too small.
	inst.size = std::max(glm::length(bounds.Size()), 0.004f);
	TakeRenderers(inst);
	if (!inst.loose) return;
	inst.looseCenterLocal = Anchors::LocalBounds(*inst.loose).Centre();
	inst.anchorPt = Anchors::Create(inst.p, *inst.mounted, inst.loose.Get(), inst.size / 2);
}

void EngineBlockView::OnFrame() {
	if (!built) return;
	Sync(false);
	PulseGhost();
}

// ---------------------------------------------------------------------------------------------------- questions

const EngineBlockView::Inst* EngineBlockView::Visible(std::string_view node) const {
	const Inst* hidden = nullptr;
	// Parts that never come off have an empty node id, so an empty question would find one of
	// them.
	if (node.empty()) return nullptr;
	for (const Inst& inst : parts) {
		if (inst.p.node != node) continue;
		if (inst.variantOn) return &inst;
		// Remembers the first hidden version, but goes on looking for a shown one.
		if (!hidden) hidden = &inst;
	}
	return hidden;
}

const EngineBlockView::Inst* EngineBlockView::Shown(std::string_view node) const {
	const Inst* inst = Visible(node);
	return inst && inst->variantOn ? inst : nullptr;
}

EngineBlockView::Inst* EngineBlockView::ById(std::string_view partId) {
	for (Inst& inst : parts)
		if (inst.p.id == partId) return &inst;
	return nullptr;
}

bool EngineBlockView::HasNode(std::string_view node) const { return Shown(node); }

bool EngineBlockView::NodeInfo(std::string_view node, Vec3& mountWorld, Vec3& looseWorld, bool& hasLoose,
							   float& size) const {
	mountWorld = looseWorld = Vec3(0);
	hasLoose = false;
	// The outputs are set even when the answer is false: both places zero, and the default size of
	// 0.03 m.
	size = Inst().size;
	const Inst* inst = Shown(node);
	if (!inst) return false;
	mountWorld = this->node().ToWorld(inst->mountCenterLocal);
	size = inst->size;
	// The pivot is inactive while the part rests on the engine. During a removal the answer is the
	// resting place on the trolley, not the point in the air; in all other cases it is where the
	// loose copy is now.
	hasLoose = inst->loose && inst->pivot->Active();
	if (!hasLoose)
		looseWorld = mountWorld;
	else if (inst->dir < 0)
		looseWorld = inst->pivot->ToWorld(inst->looseLocalPos + inst->looseLocalRot * inst->looseCenterLocal);
	else
		looseWorld = inst->loose->ToWorld(inst->looseCenterLocal);
	return true;
}

// On failure the size is 0 here, unlike in `NodeInfo`.
bool EngineBlockView::MountLocal(std::string_view node, Vec3& local, float& size) const {
	const Inst* inst = Shown(node);
	local = inst ? inst->mountCenterLocal : Vec3(0);
	size = inst ? inst->size : 0;
	return inst;
}

// Points from the part's place outwards, the way it comes off. A hidden version answers too.
Vec3 EngineBlockView::ApproachDir(std::string_view node) const {
	const Inst* inst = Visible(node);
	return inst ? Normalise(this->node().DirectionToWorld(inst->p.approachMm)) : Vec3(0);
}

bool EngineBlockView::TryGetMountedPose(std::string_view node, Vec3& posMm, Quat& rot) const {
	posMm = Vec3(0);
	rot = Quat(1, 0, 0, 0);
	for (const Inst& inst : parts) {
		if (inst.p.node != node) continue;
		// Back to millimetres, the reverse of `AddPart`. The first version in build order answers,
		// shown or not.
		posMm = inst.anchor->LocalPosition() * 1000.f;
		rot = inst.anchor->LocalRotation();
		return true;
	}
	return false;
}

// The pointer leads into `parts`, a deque whose elements keep their address when more are added.
const M1Part* EngineBlockView::PartOf(std::string_view node) const {
	const Inst* inst = Visible(node);
	return inst ? &inst->p : nullptr;
}

bool EngineBlockView::Screwed(std::string_view node) const {
	const Inst* inst = Visible(node);
	return inst && inst->p.Threaded();
}

bool EngineBlockView::HasLooseCopy(std::string_view node) const {
	const Inst* inst = Visible(node);
	return inst && inst->loose;
}

// An unknown node also gives 0, the same as the top shelf, so ask `HasLooseCopy` first where that
// matters.
int EngineBlockView::TrayShelf(std::string_view node) const {
	const Inst* inst = Visible(node);
	return inst ? inst->shelf : 0;
}

Node* EngineBlockView::Trolley() const { return trolleyRoot.Get(); }

// ----------------------------------------------------------------------------------------------------- grabbing

const InteractivePartAnchor* EngineBlockView::Anchor(std::string_view node) const {
	const Inst* inst = Shown(node);
	return inst && inst->anchorPt ? &*inst->anchorPt : nullptr;
}

// Hidden versions are listed as well, with false beside them.
std::vector<std::pair<const InteractivePartAnchor*, bool>> EngineBlockView::AllAnchors() const {
	std::vector<std::pair<const InteractivePartAnchor*, bool>> all;
	for (const Inst& inst : parts)
		if (inst.anchorPt) all.push_back({&*inst.anchorPt, inst.variantOn});
	return all;
}

void EngineBlockView::SetActiveAnchor(std::string_view node, bool mountedSide, bool looseSide, const Camera* camera) {
	// Grips of the same node are left alone, because `SetGrab` below sets both their sides again.
	// An empty node releases all that were offered.
	for (const InteractivePartAnchor* anchor : activeA)
		if (anchor->node != node) Anchors::SetGrab(anchor, false, false, camera);
	activeA.clear();
	if (node.empty()) return;
	for (const Inst& inst : parts) {
		if (inst.p.node != node || !inst.anchorPt || !inst.variantOn) continue;
		activeA.push_back(&*inst.anchorPt);
		Anchors::SetGrab(activeA.back(), mountedSide, looseSide, camera);
	}
}

// Several shown parts may share the node, and the nearest hit counts: 0.8 and 0.6 give 0.6.
// Without a hit `distance` stays at the largest float.
bool EngineBlockView::HitAnchor(std::string_view node, const Ray& ray, bool looseSide, float& distance) const {
	distance = std::numeric_limits<float>::max();
	bool any = false;
	for (const Inst& inst : parts) {
		float own;
		if (inst.p.node != node || !inst.anchorPt || !inst.variantOn) continue;
		// `own` has no value until `Hits` succeeds, so it is read only after that.
		if (!Anchors::Hits(&*inst.anchorPt, ray, looseSide, own)) continue;
		distance = std::min(distance, own);
		any = true;
	}
	return any;
}

} // namespace Torvella::AllodolaSim
