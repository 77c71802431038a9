/*
 * Runs the workbench: it takes parts of the scooter or placeholder kits onto the bench, lays out
 * their components, joins them into one group and sends them to the engine or away. Whatever lies
 * here hangs below `root`, is listed in `items`, and at most one part is `active`, in the hand.
 * The name of a scooter part stays in the view's heldElsewhere while the bench has it; each change
 * to that set is followed by Refresh, which moves the model to match. Begin has to run first, as
 * it sets the view, the camera, `root` and the bench's height.
 */
#include "workshop_scene/lift/workbench/workbench.h"

#include "engine/rays/collider.h"
#include "visuals/scooter/vehicle_visual.h"

namespace Torvella {

using namespace Engine;

// Begin and end

void WorkbenchAssemblySystem::Open(DetailedVehicleView& view, Camera& camera, DirectInteraction* di) {
	// The system sits on the view's own node, so opening it again finds the same one with its
	// items still on the bench.
	view.node().GetOrAdd<WorkbenchAssemblySystem>().Begin(view, camera, di);
}

void WorkbenchAssemblySystem::Begin(DetailedVehicleView& newView, Camera& camera, DirectInteraction* hands) {
	TakeOver(newView, camera, hands, 0.02f);
	// Done on the first opening only. FindBench comes after TakeOver and after `root` is made,
	// because BuildBench reads the view and the camera and hangs its bench below `root`.
	if (!root) {
		root = Node::Create("BancoLavoro_Oggetti");
		pivot = Node::Create("BancoLavoro_Perno", root.Get());
		FindBench();
		clutter = Node::FindActive("G_banco_lavoro");
		if (clutter) clutter->SetActive(false);
	}
	Vec3 towardsEye = camera.node().Position() - benchCenter;
	towardsEye.y = 0;
	// With the eye almost straight above the bench there is no level direction to normalise, so a
	// fixed one stands in below 0.1 m.
	camFlat = glm::length(towardsEye) > 0.1f ? Normalise(towardsEye) : -Forward;
	camRight = Normalise(glm::cross(camFlat, Up));
	// A part still in the hand from last time keeps the way it was turned.
	if (!active) pivot->SetPose(benchCenter + Up * 0.06f, Quat(1, 0, 0, 0));
	drag = Drag::Blocked; // until the press that opened it ends
	Say("Banco da lavoro: scegli un pezzo smontato dalla lista a sinistra");
}

void WorkbenchAssemblySystem::Close() {
	if (held) Drop();
	ClearMarkers();
	// ReturnToFloor erases from `items`, so the loop runs over a copy. Scooter parts with nothing
	// seated go back; kits and parts with at least one component stay for the next opening.
	const std::vector<Handle<WorkbenchPart>> all = items;
	for (const Handle<WorkbenchPart>& item : all)
		if (item && !item->vehiclePart.empty() && item->Filled() == 0) ReturnToFloor(*item);
	GiveBack();
}

void WorkbenchAssemblySystem::OnDestroy() {
	LiftStation::OnDestroy();
	if (root) root->Destroy();
	if (clutter) clutter->SetActive(true);
}

// Either way benchCenter and surfaceY are set, and everything laid on the bench later is placed by
// them.
void WorkbenchAssemblySystem::FindBench() {
	const Node* top = Node::FindActive("G_banco_piano");
	const Renderer* renderer = top ? top->GetBelow<Renderer>() : nullptr;
	if (!renderer) return BuildBench();
	const Box box = renderer->MeshBounds();
	benchCenter = {box.Centre().x, box.max.y, box.Centre().z};
	surfaceY = box.max.y;
}

/// To the left of the scooter, for a room without one.
void WorkbenchAssemblySystem::BuildBench() {
	constexpr float Left = 2.4f, Height = 0.9f; // m
	Vec3 right = cam->node().RightAxis();
	// Made level before it is normalised, so a tilted camera does not shorten the 2.4 m.
	right.y = 0;
	const Vec3 place = view->WorldBounds().Centre() - Left * Normalise(right);
	Node& bench = Node::Create("BancoLavoro_Procedurale", root.Get());
	bench.SetPosition({place.x, 0, place.z});
	// The board is centred at 0.88 m and 0.04 m thick, so its top is at 0.9 m, which is Height.
	// The legs reach from the floor to 0.88 m, into the board.
	VehicleVisual::Prim(Mesh::Cube(), bench, "TV_Wood", {0, 0.88f, 0}, {1.4f, 0.04f, 0.7f});
	for (const float x : {-0.65f, 0.65f})
		for (const float z : {-0.3f, 0.3f})
			VehicleVisual::Prim(Mesh::Cube(), bench, "TV_Metal", {x, 0.44f, z}, {0.05f, 0.88f, 0.05f});
	benchCenter = {place.x, Height, place.z};
	surfaceY = Height;
}

void WorkbenchAssemblySystem::OnFrame() {
	if (!IsOpen()) return;
	if (LedBack()) return Close();
	constexpr float Level = 0.7880108f, Above = 0.6156615f; // looking down by 38 degrees
	const Vec3 look = Vec3(benchCenter.x, pivot->Position().y, benchCenter.z) + camFlat * 0.06f;
	// Level and Above are the cosine and sine of that angle, so `dist` is the true distance to
	// `look`: 0.55 m gives 0.43 m level and 0.34 m up.
	GlideTo(look + (camFlat * Level + Up * Above) * dist, look, 6);
	ReadInput();
	PulseMarkers();
}

// What lies there

std::string WorkbenchAssemblySystem::Label(const std::string& vehiclePart) const {
	const DPart* part = view->logic.Part(vehiclePart);
	return part ? part->label : vehiclePart;
}

void WorkbenchAssemblySystem::AddItem(WorkbenchPart& part) {
	// A part that is brought twice is listed once.
	if (std::ranges::find(items, &part, &Handle<WorkbenchPart>::Get) == items.end()) items.emplace_back(part);
}

void WorkbenchAssemblySystem::RemoveItem(WorkbenchPart& part) {
	glides[part.node().id].Stop(); // whoever gets it now decides where it lies
	std::erase(items, &part);
	if (active == &part) active = nullptr;
}

// The part leaves the list and the hand, but its node and its entry in heldElsewhere are left to
// the station that has it now.
void WorkbenchAssemblySystem::Forget(std::string_view vehiclePart) {
	const std::vector<Handle<WorkbenchPart>> all = items;
	for (const Handle<WorkbenchPart>& item : all)
		if (item && item->vehiclePart == vehiclePart) RemoveItem(*item);
}

void WorkbenchAssemblySystem::MoveToBench(const std::string& name) {
	Node* node = view->Find(name);
	if (!node) return;
	// The name goes in before Refresh, which would otherwise put the node where the scooter's
	// state wants it, as Install makes use of.
	view->heldElsewhere.insert(name);
	node->SetParent(root.Get());
	view->Refresh();

	WorkbenchPart& part = node->GetOrAdd<WorkbenchPart>();
	part.partId = part.vehiclePart = name;
	part.isBase = true;
	part.label = Label(name);
	part.recipe = WorkbenchRecipes::ForVehiclePart(name);
	// A part that already has sockets also has its kit; without this check a second choice would
	// lay out another set.
	if (part.recipe && part.sockets.empty()) {
		part.BuildSockets();
		SpawnKit(part);
	}
	AddItem(part);
	SetActive(part);
	Say(part.label + " sul banco" + (part.recipe ? ": incastra i componenti nelle sedi illuminate" : ""));
}

void WorkbenchAssemblySystem::NewKit(const RecipeDef& recipe) {
	if (!recipe.placeholderBase) return;
	WorkbenchPart& base = WorkbenchPart::BuildComponent(*recipe.placeholderBase, *root);
	base.isBase = true;
	// Only the address is kept, so the recipe must outlive the part, as those in
	// WorkbenchRecipes::All do.
	base.recipe = &recipe;
	base.label = base.node().name = recipe.label;
	base.partId = recipe.id;
	base.BuildSockets();
	SpawnKit(base);
	AddItem(base);
	SetActive(base);
	Say(base.label + ": componenti segnaposto, misure da verificare sui pezzi reali");
}

/// One small part for each place.
void WorkbenchAssemblySystem::SpawnKit(WorkbenchPart& base) {
	for (const SocketDef& socket : base.recipe->sockets) {
		const PartDef* definition = WorkbenchRecipes::Part(socket.partId);
		if (!definition) continue;
		WorkbenchPart& component = WorkbenchPart::BuildComponent(*definition, *root);
		component.recipeOwner = base;
		component.node().SetPosition({benchCenter.x, surfaceY, benchCenter.z});
	}
}

// Looks at direct children of `root` only, and leaves out components that are seated or still
// sliding in.
std::vector<WorkbenchPart*> WorkbenchAssemblySystem::LooseKit(const WorkbenchPart& base) const {
	std::vector<WorkbenchPart*> loose;
	for (const Node* child : root->Children()) {
		WorkbenchPart* part = child->Get<WorkbenchPart>();
		if (part && part->recipeOwner == &base && !part->seated && !part->busy && !part->isBase) loose.push_back(part);
	}
	return loose;
}

void WorkbenchAssemblySystem::SetActive(WorkbenchPart& part) {
	if (active && active != &part) PutAside(*active);
	active = part;
	TakeInHand(part);
}

// As one thing

static void SetTouchable(const WorkbenchPart& base, bool on) {
	for (const Handle<AssemblySocket>& socket : base.sockets) {
		if (!socket || socket->Free()) continue;
		for (Collider* collider : socket->occupant->AllBelow<Collider>()) collider->SetEnabled(on);
	}
}

void WorkbenchAssemblySystem::Seal() {
	// Complete is false without sockets, so a part that takes no components cannot be sealed.
	if (!active || !active->Complete() || active->isSubAssembly) return;
	active->isSubAssembly = true;
	SetTouchable(*active, false); // a touch reaches the whole
	Say(active->label + ": gruppo unico, trasportabile e installabile sul motore");
}

void WorkbenchAssemblySystem::Unseal() {
	if (!active || !active->isSubAssembly) return;
	active->isSubAssembly = false;
	SetTouchable(*active, true);
	Say("Gruppo scomposto: i componenti si possono togliere");
}

void WorkbenchAssemblySystem::Install(WorkbenchPart& part) {
	if (part.recipe && !part.isSubAssembly)
		return Say("Completa e raggruppa prima: " + std::string(part.recipe->label));
	if (part.vehiclePart.empty())
		return Say("La sede di " + part.label +
				   " non e' ancora presente nel modello del veicolo: il gruppo resta sul banco");
	const std::string name = part.vehiclePart;
	std::string reason;
	// A refusal comes before anything has been changed, so the part simply stays on the bench and
	// the reason is shown.
	if (!view->logic.InstallPart(name, reason)) return Say(reason);

	Node& node = part.node();
	// Refresh puts the node home at once. Its pose is noted before and after, then set back, so
	// that the glide has both ends.
	const Vec3 from = node.Position();
	const Quat turned = node.Rotation();
	view->heldElsewhere.erase(name);
	view->Refresh(); // it is at home now, and flies there from the bench
	const Vec3 home = node.Position();
	const Quat fitted = node.Rotation();
	node.SetPose(from, turned);
	// This stops any glide the node still has, so it must come before the new one starts.
	RemoveItem(part);
	Tween(node, home, fitted, 0.7f);
	Say(Label(name) + " installato sul motore: ricorda di serrare le viti");
}

// Away

void WorkbenchAssemblySystem::DestroyComponents(WorkbenchPart& base) {
	for (const Handle<AssemblySocket>& socket : base.sockets)
		if (socket && !socket->Free()) socket->occupant->Destroy();
	for (WorkbenchPart* part : LooseKit(base)) part->node().Destroy();
}

void WorkbenchAssemblySystem::ReturnToFloor(WorkbenchPart& part) {
	if (part.vehiclePart.empty()) return Discard(part);
	// Copied, because the component that holds the name is destroyed before the name is last used.
	const std::string name = part.vehiclePart;
	// The components go first, while the sockets can still tell what sits in them.
	DestroyComponents(part);
	for (const Handle<AssemblySocket>& socket : part.sockets)
		if (socket) socket->node().Destroy();
	RemoveItem(part);
	// Removes the component and leaves the node, which is the scooter's. The next MoveToBench adds
	// a new one without sockets and so lays out a new kit.
	part.Destroy();
	view->heldElsewhere.erase(name);
	view->Refresh();
	Say(Label(name) + " rimesso a terra (i componenti del kit tornano nel cassetto)");
}

void WorkbenchAssemblySystem::Discard(WorkbenchPart& kit) {
	DestroyComponents(kit);
	RemoveItem(kit);
	// A placeholder belongs to no scooter, so here the whole node goes.
	kit.node().Destroy();
	Say("Kit riposto");
}

} // namespace Torvella
