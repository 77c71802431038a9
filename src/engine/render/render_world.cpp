/*
 * Gathers what is to be drawn and turns it into draw calls for each pass. Renderers stay
 * registered as entries, requests last for one frame, and effects are asked for their pieces
 * whenever a pass is collected. Update must run before Collect: it refreshes the entries and sorts
 * items and requests so that equal ones lie side by side. Collect then filters them by layer,
 * shadow mode and frustum, joins neighbours into instanced calls and orders these. Items point
 * into entries, meshes and materials, so whatever may upset those pointers or the grouping sets
 * itemsStale.
 */
#include "engine/render/render_world.h"

#include "engine/core/clock.h"
#include "engine/render/light_colour.h"
#include "engine/render/mesh_card.h"

namespace Torvella::Engine {

RenderWorld& RenderWorld::Get() {
	static RenderWorld world;
	return world;
}

// Who is there

void RenderWorld::Add(MeshRenderer& renderer) {
	renderer.worldIndex = int(entries.size());
	entries.push_back({});
	entries.back().renderer = &renderer;
	itemsStale = true;
}

void RenderWorld::Remove(MeshRenderer& renderer) {
	// The exchange makes a second Remove harmless.
	const int index = std::exchange(renderer.worldIndex, -1);
	if (index < 0) return;
	if (size_t(index) + 1 < entries.size()) {
		// The last entry fills the gap, so its renderer must learn the new index. Items refer to
		// entries by index and would now name the wrong ones, hence the sorting anew.
		entries[index] = std::move(entries.back());
		entries[index].renderer->worldIndex = index;
	}
	entries.pop_back();
	itemsStale = true;
}

void RenderWorld::AddEffect(Renderer& effect, std::function<void(EffectView&)> show) {
	effects.push_back({&effect, std::move(show)});
}
void RenderWorld::RemoveEffect(Renderer& effect) {
	std::erase_if(effects, [&](const Effect& known) { return known.renderer == &effect; });
}

static void SetRows(Vec4 (&rows)[3], const Mat4& matrix) {
	// GLM stores columns, so this transposes: each row holds three factors and, in w, the shift
	// along its axis. The fourth row of the matrix is dropped, which suits matrices that only
	// move, turn, scale or shear.
	for (int i = 0; i < 3; ++i) rows[i] = {matrix[0][i], matrix[1][i], matrix[2][i], matrix[3][i]};
}
static bool MirrorsRows(const Vec4 (&rows)[3]) {
	// A negative determinant means that the matrix turns things inside out: scaling by (-1, 1, 1)
	// gives -1.
	return glm::dot(Vec3(rows[0]), glm::cross(Vec3(rows[1]), Vec3(rows[2]))) < 0;
}

void RenderWorld::Add(Request request, std::span<const Mat4> given) {
	// Has to come first: clearing afterwards would take away the matrices that `first` counts
	// from. With 5 matrices of this frame held and 3 given, first is 5 and count 3.
	ForgetOldRequests();
	request.first = uint32_t(matrices.size());
	request.count = uint32_t(given.size());
	matrices.resize(matrices.size() + given.size());
	for (size_t i = 0; i < given.size(); ++i) SetRows(matrices[request.first + i].rows, given[i]);
	requests.push_back(std::move(request));
}
void RenderWorld::ForgetRequests() {
	requests.clear();
	matrices.clear();
	sortedRequests = 0;
}
/// Those of a frame that was not drawn.
void RenderWorld::ForgetOldRequests() {
	// Clears at the first call in a new frame; later calls in the same frame find the number
	// already noted and keep what has been added since.
	if (std::exchange(requestFrame, Clock::FrameCount()) != Clock::FrameCount()) ForgetRequests();
}

// What has changed

static bool SameBox(const Box& a, const Box& b) { return a.min == b.min && a.max == b.max; }

/// Whether a point of the box may lie further from where it was than a shadow shows. An idling engine shakes a whole
/// scooter by less, and would have every map drawn anew in every frame.
static bool HasMoved(const Box& box, const Vec4* before, const Vec4* now) {
	constexpr float Unseen = 0.0002f; // m
	// The farthest coordinates of the box, with 1 for the shift, so each dot product is an upper
	// bound for all its points. With a reach of 1 m along x, changes of 0.0001 in that factor and
	// 0.00015 in the shift add up to 0.00025, which counts as moved.
	const Vec4 reach(glm::max(glm::abs(box.min), glm::abs(box.max)), 1);
	for (int axis = 0; axis < 3; ++axis)
		if (glm::dot(glm::abs(now[axis] - before[axis]), reach) > Unseen) return true;
	return false;
}

static uint64_t KeyOf(uint64_t look, const Mesh& mesh, uint32_t submesh, bool mirrored) {
	// Submesh and mirroring share one number: submesh 1 mirrored gives 3, unmirrored 2. Different
	// things may still get the same key, so SortItems compares them in full before grouping.
	uint64_t key = look ^ (mesh.id * 0x9E3779B97F4A7C15u) ^ ((submesh * 2 + mirrored) * 0xC2B2AE3D27D4EB4Fu);
	return (key ^ (key >> 31)) * 0xD6E8FEB86659FD93u;
}

static const Material& MaterialFor(const std::vector<MaterialPtr>& materials, size_t submesh) {
	static const MaterialPtr plain = Material::Create("Plain", {0.7f, 0.7f, 0.7f});
	if (materials.empty()) return *plain;
	// Submeshes beyond the list take the last material: with two materials, submesh 5 gets the
	// second. An empty list or a null entry gives the plain one.
	const MaterialPtr& material = materials[std::min(submesh, materials.size() - 1)];
	return material ? *material : *plain;
}

void RenderWorld::Update() {
	const bool materialsChanged = materialChanges != Material::Values::Changes();
	materialChanges = Material::Values::Changes();
	// Entries come before the sorting, as UpdateEntry and ResolveOwn are what find out whether the
	// items are stale.
	for (Entry& entry : entries) UpdateEntry(entry, materialsChanged);
	itemsStale |= lookChanges != Material::Values::LookChanges();
	lookChanges = Material::Values::LookChanges();
	if (itemsStale) SortItems();
	ForgetOldRequests();
	if (sortedRequests != requests.size()) SortRequests();
}

void RenderWorld::UpdateEntry(Entry& entry, bool materialsChanged) {
	const MeshRenderer& renderer = *entry.renderer;
	const Node& node = renderer.node();
	const Mesh* mesh = renderer.mesh.get();
	// A zero bit hides the entry from every pass, so it is set before the return for a missing
	// mesh. The mask keeps the shift within 32 bits: layer 33 becomes bit 1.
	entry.layerBit = renderer.forcedOff || !mesh ? 0 : 1u << (node.layer & 31);
	entry.cast = renderer.castShadows;
	if (!mesh) return;

	const bool changed = entry.changes != renderer.changes;
	if (changed || entry.meshVersion != mesh->Version()) {
		entry.changes = renderer.changes;
		entry.meshVersion = mesh->Version();
		entry.transform = 0; // another mesh has another box
		itemsStale = true;
	}
	if (changed || materialsChanged) {
		for (const MaterialPtr& material : renderer.materials)
			if (material) Material::Values::ResolvedOf(*material);
		ResolveOwn(entry);
	}
	if (entry.transform != node.TransformVersion() || !SameBox(entry.localBox, mesh->bounds)) {
		entry.transform = node.TransformVersion();
		entry.localBox = mesh->bounds;
		SetRows(entry.matrix.rows, node.World());
		// Compares with the matrix last taken over for shadows, not with that of the last frame,
		// so that slow creeping adds up. At 0.00015 m a frame the first step is ignored, the
		// second makes 0.0003 and is taken over. CollectItems mixes castTransform into the pass's
		// content.
		if (HasMoved(mesh->bounds, entry.castMatrix.rows, entry.matrix.rows))
			entry.castTransform = entry.transform, entry.castMatrix = entry.matrix;
		entry.bounds = mesh->bounds.Transformed(node.World());
		const bool mirrored = MirrorsRows(entry.matrix.rows);
		itemsStale |= mirrored != entry.mirrored;
		entry.mirrored = mirrored;
	}
}

void RenderWorld::ResolveOwn(Entry& entry) {
	const MeshRenderer& renderer = *entry.renderer;
	if (renderer.overrides.Empty()) {
		// Items may point into `own`, so clearing it is only allowed if they are sorted anew
		// before they are used.
		itemsStale |= !entry.own.empty();
		entry.own.clear();
		return;
	}
	// At least one, since a renderer without materials still has overrides to apply to the plain
	// one.
	const size_t count = std::max<size_t>(renderer.materials.size(), 1);
	itemsStale |= entry.own.size() != count;
	entry.own.resize(count);
	for (size_t i = 0; i < count; ++i) {
		auto& own = entry.own[i];
		if (!own) own = std::make_unique<Entry::Own>();
		const Material& material = MaterialFor(renderer.materials, i);
		material.Get().Resolve(*material.GetShader(), &renderer.overrides, own->look, own->surface);
		const uint64_t hash = own->look.Hash();
		// Only a different look calls for sorting. A changed surface is seen through the item's
		// pointer, which stays good because each Own has its own allocation.
		itemsStale |= hash != own->hash;
		own->hash = hash;
	}
}

void RenderWorld::SortItems() {
	itemsStale = false;
	items.clear();
	for (uint32_t i = 0; i < entries.size(); ++i) {
		const Entry& entry = entries[i];
		const MeshRenderer& renderer = *entry.renderer;
		if (!renderer.mesh) continue;
		const Mesh& mesh = *renderer.mesh;
		for (uint32_t submesh = 0; submesh < mesh.submeshes.size(); ++submesh) {
			if (mesh.submeshes[submesh].empty()) continue;
			Item item{0, i, 0, &mesh, submesh, nullptr, nullptr};
			uint64_t hash;
			if (!entry.own.empty()) {
				const auto& own = *entry.own[std::min<size_t>(submesh, entry.own.size() - 1)];
				item.look = &own.look, item.surface = &own.surface, hash = own.hash;
			} else {
				const auto& shared = Material::Values::ResolvedOf(MaterialFor(renderer.materials, submesh));
				item.look = &shared.look, item.surface = &shared.surface, hash = shared.hash;
			}
			item.key = KeyOf(hash, mesh, submesh, entry.mirrored);
			items.push_back(item);
		}
	}
	// Brings equal keys together; the loop below then numbers the groups. Keys 3, 3, 8 give groups
	// 0, 0, 1 if the first two also agree in mesh, submesh, mirroring and look.
	std::sort(items.begin(), items.end(), [](const Item& a, const Item& b) { return a.key < b.key; });
	for (size_t i = 1; i < items.size(); ++i) {
		const Item &before = items[i - 1], &item = items[i];
		const bool same = before.key == item.key && before.mesh == item.mesh && before.submesh == item.submesh &&
						  entries[before.entry].mirrored == entries[item.entry].mirrored &&
						  (before.look == item.look || *before.look == *item.look);
		items[i].group = before.group + !same;
	}
}

void RenderWorld::SortRequests() {
	for (Request& request : requests)
		if (!request.key)
			request.key =
				KeyOf(Material::Values::ResolvedOf(*request.material).hash, *request.mesh, request.submesh, false);
	std::sort(requests.begin(), requests.end(), [](const Request& a, const Request& b) { return a.key < b.key; });
	sortedRequests = requests.size();
}

// What a pass sees

void RenderWorld::Collect(Pass& pass, std::vector<Instance>& instances) {
	// Calls start afresh, but instances are appended to what the caller passes in, so
	// firstInstance counts from the start of that vector.
	pass.calls.clear();
	pass.content = 1;
	seeThrough.clear();
	CollectItems(pass, instances);
	CollectRequests(pass, instances);
	if (!pass.shadows) CollectEffects(pass);
	FinishOrder(pass, instances);
}

static uint64_t Mixed(uint64_t content, uint64_t more) {
	content = (content ^ more) * 0x9E3779B97F4A7C15u;
	// The lowest bit is set so that the result is never 0, the value that CollectRequests uses for
	// content that cannot be compared and that ShadowMaps::Holds never takes as held.
	return (content ^ content >> 32) | 1;
}

void RenderWorld::CollectItems(Pass& pass, std::vector<Instance>& instances) {
	// Kept by entry, so that the frustum, lamps and mirrors are asked once for a renderer, however
	// many submeshes it has.
	seen.assign(entries.size(), 0);
	lampsOf.resize(entries.size());
	mirrorOf.assign(entries.size(), 0);
	const ShadowMode unwanted = pass.shadows ? ShadowMode::Off : ShadowMode::ShadowsOnly;
	for (size_t i = 0; i < entries.size(); ++i) {
		const Entry& entry = entries[i];
		if (!(entry.layerBit & pass.layers) || entry.cast == unwanted || !pass.frustum.Sees(entry.bounds)) continue;
		seen[i] = 1;
		if (pass.lampsOn) lampsOf[i] = pass.lampsOn(entry.bounds, entry.renderer->node().layer);
		if (pass.mirrorOf) mirrorOf[i] = pass.mirrorOf(entry.bounds);
	}

	// No group has this number, so the first solid item opens a call before pass.calls.back() is
	// ever looked at.
	uint32_t group = ~0u;
	for (const Item& item : items) {
		if (!seen[item.entry] || (pass.shadows && !item.look->casts)) continue;
		const Entry& entry = entries[item.entry];
		const Vec3 away = entry.bounds.Centre() - pass.eye;
		// The square is enough for ordering: 3 m away counts as 9.
		const float distance = glm::dot(away, away);
		Instance* instance;
		if (item.look->blend == Look::Blend::Off) {
			const bool bothSides = pass.shadows && (item.look->twoSided || entry.cast == ShadowMode::TwoSided);
			// Items are sorted by group, so a call's instances lie in one unbroken run. Entries
			// that differ in bothSides split the group, as the setting belongs to the whole call.
			if (item.group != group || pass.calls.back().bothSides != bothSides) {
				group = item.group;
				pass.calls.push_back({item.mesh, item.submesh, item.look, entry.mirrored, uint32_t(instances.size()), 0,
									  distance, bothSides});
			}
			DrawCall& call = pass.calls.back();
			++call.count;
			call.distance = std::min(call.distance, distance);
			instance = &instances.emplace_back();
		} else {
			// Set aside until FinishOrder knows the order; adding the instance now would break the
			// run of the solid call being filled.
			seeThrough.push_back({{item.mesh, item.submesh, item.look, entry.mirrored, 0, 1, distance}, {}});
			instance = &seeThrough.back().instance;
		}
		// Takes castTransform rather than the exact transform, so that movements too small for
		// HasMoved leave the content as it was.
		pass.content = Mixed(pass.content, item.key ^ entry.castTransform ^ uint64_t(entry.meshVersion) << 40);
		pass.content += entry.cast == ShadowMode::TwoSided;
		instance->SetMatrix(entry.matrix.rows, pass.eye);
		instance->surface = *item.surface;
		instance->lamps = lampsOf[item.entry];
		// Bit 0 tells whether shadows are received, the mirror number sits above it: received with
		// mirror 2 gives 1 + 4 = 5.
		instance->receives = entry.renderer->receiveShadows | mirrorOf[item.entry] << 1;
	}
}

void RenderWorld::CollectRequests(Pass& pass, std::vector<Instance>& instances) {
	const ShadowMode unwanted = pass.shadows ? ShadowMode::Off : ShadowMode::ShadowsOnly;
	const Request* before = nullptr;
	for (const Request& request : requests) {
		if (!(1u << (request.layer & 31) & pass.layers) || request.cast == unwanted) continue;
		const auto& resolved = Material::Values::ResolvedOf(*request.material);
		if ((pass.shadows && !resolved.look.casts) || !pass.frustum.Sees(request.bounds)) continue;

		const bool mirrored = MirrorsRows(matrices[request.first].rows);
		// `before` is set only once a call has been added, so back() exists and belongs to that
		// request. The first matrix decides on mirroring for the whole request.
		const bool joins = before && before->mesh == request.mesh && before->submesh == request.submesh &&
						   before->material == request.material && pass.calls.back().mirrored == mirrored;
		if (!joins) {
			const Vec3 away = Vec3(matrices[request.first].rows[0].w, matrices[request.first].rows[1].w,
								   matrices[request.first].rows[2].w) -
							  pass.eye;
			pass.calls.push_back({request.mesh.get(), request.submesh, &resolved.look, mirrored,
								  uint32_t(instances.size()), 0, glm::dot(away, away),
								  resolved.look.twoSided || request.cast == ShadowMode::TwoSided});
		}
		before = &request;
		// Requests are not part of the content reckoning, so a single one makes the whole pass
		// count as new. CollectItems has to run earlier, or it would mix this 0 into another
		// value.
		pass.content = 0;
		pass.calls.back().count += request.count;
		const uint32_t lamps = pass.lampsOn ? pass.lampsOn(request.bounds, request.layer) : 0;
		const uint32_t mirror = pass.mirrorOf ? pass.mirrorOf(request.bounds) : 0;
		for (uint32_t i = 0; i < request.count; ++i) {
			Instance& instance = instances.emplace_back();
			instance.SetMatrix(matrices[request.first + i].rows, pass.eye);
			instance.surface = resolved.surface;
			instance.lamps = lamps;
			instance.receives = request.receiveShadows | mirror << 1;
		}
	}
}

void EffectView::Add(const Mesh& mesh, uint32_t submesh, const Material& material, const Mat4& matrix,
					 const Colour& colour) {
	const auto& resolved = Material::Values::ResolvedOf(material);
	const Vec3 away = Vec3(matrix[3]) - eye;
	// The piece joins the other see-through things and is sorted with them in FinishOrder,
	// whatever blending its material has.
	Piece& piece = pieces->emplace_back();
	piece.call = {&mesh, submesh, &resolved.look, false, 0, 1, glm::dot(away, away)};
	Vec4 rows[3];
	SetRows(rows, matrix);
	piece.instance.SetMatrix(rows, eye);
	piece.instance.surface = resolved.surface;
	piece.instance.surface.base *= ToLight(colour);
}

void RenderWorld::CollectEffects(Pass& pass) {
	EffectView view;
	view.eye = pass.eye;
	view.right = pass.right, view.up = pass.up, view.forward = pass.forward;
	// Effects write straight into the shared list, so this must run after Collect has cleared it
	// and before FinishOrder reads it.
	view.pieces = &seeThrough;
	for (const Effect& effect : effects)
		if ((1u << (effect.renderer->node().layer & 31) & pass.layers) && effect.renderer->Shown() &&
			pass.frustum.Sees(effect.renderer->MeshBounds()))
			effect.show(view);
}

void RenderWorld::FinishOrder(Pass& pass, std::vector<Instance>& instances) {
	// Solid things from front to back: what is hidden is not reckoned.
	std::sort(pass.calls.begin(), pass.calls.end(), [](const DrawCall& a, const DrawCall& b) {
		return a.look->queue != b.look->queue ? a.look->queue < b.look->queue : a.distance < b.distance;
	});
	pass.solidCalls = pass.calls.size();

	// What one sees through, from back to front.
	std::vector<uint32_t> order(seeThrough.size());
	// Sorts indices rather than the pieces themselves; being stable, it keeps pieces of equal
	// queue and distance in the order they were added.
	for (uint32_t i = 0; i < order.size(); ++i) order[i] = i;
	std::stable_sort(order.begin(), order.end(), [&](uint32_t a, uint32_t b) {
		const DrawCall &first = seeThrough[a].call, &second = seeThrough[b].call;
		return first.look->queue != second.look->queue ? first.look->queue < second.look->queue
													   : first.distance > second.distance;
	});
	for (const uint32_t index : order) {
		const EffectView::Piece& piece = seeThrough[index];
		// Only see-through calls may be joined, never the last solid one, and only direct
		// neighbours, or the order from back to front would be lost. Pieces A A B A become three
		// calls with 2, 1 and 1 instances.
		const DrawCall* last = pass.calls.size() > pass.solidCalls ? &pass.calls.back() : nullptr;
		if (last && last->mesh == piece.call.mesh && last->submesh == piece.call.submesh &&
			last->mirrored == piece.call.mirrored && (last->look == piece.call.look || *last->look == *piece.call.look))
			++pass.calls.back().count;
		else {
			pass.calls.push_back(piece.call);
			// Read before the instance is added below, so it is the index that instance will get.
			pass.calls.back().firstInstance = uint32_t(instances.size());
		}
		instances.push_back(piece.instance);
	}
}

} // namespace Torvella::Engine
