/*
 * Builds a vehicle from its model and manifest and keeps its nodes in step with the disassembly
 * logic. Create notes every part's and screw's mounted pose in `homes` while all is still
 * assembled; Refresh later derives positions from those homes and the logic's state, so it can run
 * any number of times. Removed parts hang under `bench`, a node beside the vehicle's own, and
 * `benchOrder` decides their places. Resolve leads from a node that was hit back to the part or
 * screw it belongs to.
 */
#include "workshop_scene/lift/detailed_vehicle_view.h"

#include "engine/core/json.h"
#include "engine/core/log.h"
#include "engine/core/resources.h"
#include "engine/rays/collider.h"
#include "visuals/room/garage_visuals.h"

namespace Torvella {

using namespace Engine;

static constexpr float FastenerReach = 0.022f;               // m, of a finger around a screw
static constexpr float FloorHeight = 0.02f;                  // m, on which the removed parts lie
static constexpr int Columns = 4;                            // in which they lie,
static constexpr float ColumnWidth = 0.55f, RowDepth = 0.5f; // m

// Making one

/// Null when there is none or it is broken.
static std::shared_ptr<DManifest> LoadManifest(const std::string& path) {
	const std::optional<std::string> text = Resources::Text(path);
	if (!text) return nullptr;
	// A missing manifest passes silently, a malformed one leaves a warning; both end in null.
	try {
		return ReadJson<DManifest>(*text);
	} catch (const JsonError& error) {
		Log::Warning(path + ": " + error.what());
		return nullptr;
	}
}

/// Without the parts that this model lacks: nobody could ever put them back.
static DisassemblyState Known(const DisassemblyState& state, const DManifest& manifest) {
	DisassemblyState known = state;
	std::erase_if(known.removedParts, [&](const std::string& name) {
		return std::ranges::find(manifest.parts, name, &DPart::name) == manifest.parts.end();
	});
	return known;
}

// The order of the steps matters. TurnAndGround looks up the wheels in `nodes`; PlaceBench hangs
// the bench under the root's parent, so the root must have its anchor by then; NoteHomes must run
// before Refresh moves the first removed part away.
DetailedVehicleView* DetailedVehicleView::Create(const VehicleData* vehicle, Node& anchor, Vec3 liftTop, Vec3 liftAxis,
												 const DisassemblyState* state) {
	const std::string path = "Models/" + std::string(ModelFor(vehicle));
	const ModelPtr model = ModelFor(vehicle).empty() ? nullptr : Resources::Load<Model>(path);
	const std::shared_ptr<DManifest> manifest = model ? LoadManifest(path + "_manifest") : nullptr;
	if (!manifest) return nullptr;

	Node& root = model->Instantiate();
	root.name = "Veicolo_" + vehicle->id;
	GarageVisuals::ApplyMaterials(root);
	DetailedVehicleView& view = root.Add<DetailedVehicleView>();
	const DisassemblyState known = state ? Known(*state, *manifest) : DisassemblyState();
	view.logic = DisassemblyLogic(*manifest, &known);
	view.nodes = NodesByName(root);
	view.TurnAndGround(liftTop, liftAxis);
	root.SetParent(&anchor);
	view.NoteHomes();
	view.PlaceBench(liftTop, liftAxis);
	view.Refresh();
	return &view;
}

/// Its front along the lift, the lowest point of it on the lift's top.
void DetailedVehicleView::TurnAndGround(Vec3 liftTop, Vec3 liftAxis) {
	const Node *front = Find("ALD_ruota_ant_mozzo"), *rear = Find("ALD_ruota_post_mozzo");
	if (front && rear) {
		Vec3 ahead = front->Position() - rear->Position();
		// Flattened, so that hubs at different heights don't tilt the vehicle; the turn is about
		// the vertical only. A model that lacks either hub keeps its heading.
		ahead.y = 0;
		node().SetRotation(AngleAxis(SignedAngle(Normalise(ahead), liftAxis, Up), Up) * node().Rotation());
	}
	// Measured after the turn, which changes the box. If its lowest point is at 0.1 m and the
	// lift's top at 0.8 m, the vehicle rises by 0.7 m.
	const Box box = WorldBounds();
	node().SetPosition(node().Position() + liftTop - Vec3(box.Centre().x, box.min.y, box.Centre().z));
}

void DetailedVehicleView::NoteHomes() {
	const auto note = [this](const std::string& name, Node& node) -> Home& {
		return homes[name] = {node.LocalPosition(), node.LocalRotation(), node.Parent()};
	};
	for (const DPart& part : logic.Parts()) {
		Node* node = Find(part.name);
		if (!node) continue;
		note(part.name, *node);
		// A part with a mesh but no collider gets one, so that rays can find it.
		const MeshRenderer* renderer = node->Get<MeshRenderer>();
		if (renderer && renderer->GetMesh() && !node->Get<Collider>())
			node->Add<Collider>().SetMesh(renderer->GetMesh());
	}
	for (const FastenerRuntime& fastener : logic.Fasteners()) {
		const std::string& name = fastener.def.name;
		Node* node = Find(name);
		if (!node) continue;
		// A marker node named after the screw gives the direction in which it backs out; without
		// one it is the reverse of the screw's forward axis.
		const Node* marker = Find(name + "__asse");
		const Vec3 axis = marker ? Normalise(marker->Position() - node->Position()) : -node->ForwardAxis();
		Home& home = note(name, *node);
		// Kept in the parent's space, so that the axis turns along with the part that carries the
		// screw.
		home.axis = home.parent ? home.parent->DirectionToLocal(axis) : axis;
		// Dividing by the scale gives 22 mm in the world: at a scale of 0.01 the local radius is
		// 2.2. The lower limit prevents a division by zero.
		node->GetOrAdd<Collider>().SetSphere(Vec3(0), FastenerReach / std::max(node->Scale().x, 0.0001f));
	}
}

// With the lift along z, `benchBack` is x, and the first place lies 1.25 m towards negative x and
// 1 m back along the lift. From there the columns run along the lift and the rows away from it.
void DetailedVehicleView::PlaceBench(Vec3 liftTop, Vec3 liftAxis) {
	bench = Node::Create("PezziSmontati", node().Parent());
	benchRight = Normalise(liftAxis);
	benchBack = Normalise(glm::cross(Up, liftAxis));
	benchOrigin = Vec3(liftTop.x, FloorHeight, liftTop.z) - 1.25f * benchBack - liftAxis;
}

// The bench is no child of this node, so it would outlive the vehicle with the parts on it.
void DetailedVehicleView::OnDestroy() {
	if (bench) bench->Destroy();
}

// Where things are

Node* DetailedVehicleView::Find(std::string_view name) const { return FindIn(nodes, name); }

// Null for an unknown name and also when the parent node is gone, so callers may use `parent`
// unchecked.
const DetailedVehicleView::Home* DetailedVehicleView::HomeOf(std::string_view name) const {
	const auto found = homes.find(name);
	return found != homes.end() && found->second.parent ? &found->second : nullptr;
}

// Worked out from where the parent is now: if the parent itself has been taken off, this pose goes
// with it.
std::optional<DetailedVehicleView::Pose> DetailedVehicleView::AssembledPose(std::string_view name) const {
	const Home* home = HomeOf(name);
	if (!home) return std::nullopt;
	return Pose{home->parent->ToWorld(home->position), home->parent->Rotation() * home->rotation};
}

// The world's origin when the name has no home.
Vec3 DetailedVehicleView::HomeWorld(std::string_view name) const {
	return AssembledPose(name).value_or(Pose()).position;
}

Vec3 DetailedVehicleView::AxisWorld(std::string_view name) const {
	if (const Home* home = HomeOf(name)) return home->parent->DirectionToWorld(home->axis);
	const Node* node = Find(name);
	return node ? -node->ForwardAxis() : Up;
}

static Box ShownBounds(const Node& root) {
	Box box;
	for (const Renderer* renderer : root.AllBelow<Renderer>(Node::Which::ActiveOnly)) {
		const Box shown = renderer->Bounds();
		if (!shown.Empty()) box.Add(shown);
	}
	return box;
}

Box DetailedVehicleView::WorldBounds() const { return ShownBounds(node()); }

Box DetailedVehicleView::PartBounds(const Node& part) {
	const Box box = ShownBounds(part);
	return box.Empty() ? Box::FromCentre(part.Position(), Vec3(0.05f)) : box;
}

// Climbs from the hit node, so the innermost named thing wins: a screw inside a part counts as the
// screw. The model's root ends the climb and is itself never matched.
DetailedVehicleView::Owner DetailedVehicleView::Resolve(const Node& hit) const {
	for (const Node* at = &hit; at && at != &node(); at = at->Parent()) {
		if (logic.Fastener(at->name)) return {at->name, true};
		if (logic.Part(at->name)) return {at->name};
	}
	return {};
}

// What it shows

void DetailedVehicleView::Refresh() {
	ShowFasteners();
	// Clears out refitted and held parts before any is laid out, because a part's place is its
	// index here. With A, B and C on the floor, refitting A moves B to the first place and C to
	// the second.
	std::erase_if(benchOrder,
				  [this](const std::string& name) { return !logic.IsRemoved(name) || heldElsewhere.contains(name); });
	for (const DPart& part : logic.Parts()) {
		Node* node = Find(part.name);
		const Home* home = HomeOf(part.name);
		if (!node || !home) continue;
		if (!logic.IsRemoved(part.name))
			PutHome(*node, *home);
		else if (!heldElsewhere.contains(part.name))
			LayOut(part.name, *node);
	}
}

void DetailedVehicleView::ShowFasteners() {
	for (const FastenerRuntime& fastener : logic.Fasteners()) {
		Node* node = Find(fastener.def.name);
		if (!node) continue;
		node->SetActive(fastener.state != FastenerState::Removed);
		const Home& home = homes.at(fastener.def.name);
		// Set from the home and not from the current position, so repeated calls don't add up.
		node->SetLocalPosition(home.position + home.axis * float(fastener.OffsetM()));
	}
}

void DetailedVehicleView::PutHome(Node& part, const Home& home) {
	// The parent alone tells whether a part is at home; one already there is not touched.
	if (part.Parent() == home.parent.Get()) return;
	part.SetParent(home.parent.Get());
	part.SetLocalPose(home.position, home.rotation);
}

void DetailedVehicleView::LayOut(const std::string& name, Node& part) {
	auto at = std::ranges::find(benchOrder, name);
	if (at == benchOrder.end()) at = benchOrder.insert(at, name);
	// Index 5 lies in column 1 of row 1: 0.55 m along the lift and 0.5 m further out than the
	// first.
	const auto place = int(at - benchOrder.begin());
	if (part.Parent() != bench.Get()) part.SetParent(bench.Get());
	const Vec3 spot =
		benchOrigin + float(place % Columns) * ColumnWidth * benchRight - float(place / Columns) * RowDepth * benchBack;
	const Box box = PartBounds(part);
	// Moves the part by its visible box, since its pivot may lie anywhere: the box is centred on
	// the spot and its underside rests on it.
	part.SetPosition(part.Position() + spot - Vec3(box.Centre().x, box.min.y, box.Centre().z));
}

/// The colour that a renderer shows, its paint included.
static Colour ShownColour(const MeshRenderer& renderer) {
	static const Property BaseColour("_BaseColor");
	if (const Overrides::Entry* own = renderer.GetOverrides().Find(BaseColour))
		return {own->value.x, own->value.y, own->value.z, own->value.w};
	const MaterialPtr material = renderer.Materials().empty() ? nullptr : renderer.Materials().front();
	return material && material->Has(BaseColour) ? material->GetColour(BaseColour) : Colour(0.5f, 0.5f, 0.5f);
}

void DetailedVehicleView::SetFocus(std::string_view part) {
	constexpr float Dimmed = 0.28f;
	// Restores the earlier focus first; otherwise the dimmed colours would be saved as originals
	// and darken again with each change. Overrides set on a dimmed renderer in the meantime are
	// lost here.
	for (auto& [renderer, overrides] : beforeFocus)
		if (renderer) renderer->SetOverrides(std::move(overrides));
	beforeFocus.clear();
	if (part.empty()) return;
	for (MeshRenderer* renderer : node().AllBelow<MeshRenderer>()) {
		Owner owner = Resolve(renderer->node());
		// A screw counts as the part that it holds, and so stays bright with it.
		if (owner.isFastener) owner.name = logic.Fastener(owner.name)->def.holds;
		if (owner.name == part) continue;
		beforeFocus.emplace_back(renderer, renderer->GetOverrides());
		Overrides dimmed = renderer->GetOverrides();
		dimmed.Set("_BaseColor", ShownColour(*renderer) * Dimmed);
		renderer->SetOverrides(std::move(dimmed));
	}
}

} // namespace Torvella
