/*
 * Gathers what can be drawn and turns it, pass by pass, into draw calls with their instances.
 * Update comes first in a frame: it refreshes the entries and sorts items and requests so that
 * equal ones are neighbours. Collect then tests what the pass sees, picks detail levels and joins
 * neighbours into one call; see-through pieces wait in `seeThrough` until FinishOrder puts them
 * after the solid calls. The lists `seen`, `levelOf`, `lampsOf` and `levelOfPlace` are scratch
 * that the next pass overwrites, so passes must be collected one after another.
 */
#include "engine/render/view/render_world.h"

#include <bit>

#include "engine/core/clock.h"
#include "engine/render/card/mesh_card.h"
#include "engine/render/environment.h"
#include "engine/render/light_colour.h"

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
	// The last entry moves into the gap, so its renderer must learn the new index. Items hold
	// indices too and would point at the wrong entry until they are sorted again. A second call
	// finds -1 and does nothing.
	const int index = std::exchange(renderer.worldIndex, -1);
	if (index < 0) return;
	if (size_t(index) + 1 < entries.size()) {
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
	for (int i = 0; i < 3; ++i) rows[i] = {matrix[0][i], matrix[1][i], matrix[2][i], matrix[3][i]};
}
static bool MirrorsRows(const Vec4 (&rows)[3]) {
	return glm::dot(Vec3(rows[0]), glm::cross(Vec3(rows[1]), Vec3(rows[2]))) < 0;
}

/// The largest of the matrix's three.
static float ScaleOf(const Vec4 (&rows)[3]) {
	// The longest column, each being the length of one mesh axis in its place: a scale of (1, 2,
	// 3) gives 3, however the thing is turned.
	float squared = 0;
	for (int axis = 0; axis < 3; ++axis) {
		const Vec3 column(rows[0][axis], rows[1][axis], rows[2][axis]);
		squared = std::max(squared, glm::dot(column, column));
	}
	return std::sqrt(squared);
}

/// The box around a mesh's box in its place.
static Box Placed(const Box& box, const Vec4 (&rows)[3]) {
	if (box.Empty()) return box;
	const Vec4 centre(box.Centre(), 1);
	const Vec3 half = box.Size() * 0.5f;
	Vec3 middle, reach;
	for (int i = 0; i < 3; ++i) {
		middle[i] = glm::dot(rows[i], centre);
		// Absolute values find the furthest corner on each axis: half sizes (1, 2, 0) turned a
		// quarter about z reach (2, 1, 0).
		reach[i] = glm::dot(glm::abs(Vec3(rows[i])), half);
	}
	return {middle - reach, middle + reach};
}

void RenderWorld::Add(Request request, std::span<const Mat4> given) {
	// Must come before `first` is taken: on the first request of a frame this empties `places`,
	// and the index has to count from there.
	ForgetOldRequests();
	request.first = uint32_t(places.size());
	request.count = uint32_t(given.size());
	for (const Mat4& matrix : given) {
		Place& place = places.emplace_back();
		SetRows(place.matrix.rows, matrix);
		place.bounds = Placed(request.mesh->bounds, place.matrix.rows);
		place.mirrored = MirrorsRows(place.matrix.rows);
	}
	requests.push_back(std::move(request));
}
void RenderWorld::ForgetRequests() {
	requests.clear();
	places.clear();
	sortedRequests = 0;
}
/// Those of a frame that was not drawn.
void RenderWorld::ForgetOldRequests() {
	// The first call in a new frame empties the lists; later ones find the same number and keep
	// them. Update calls it too, so old requests also vanish in a frame that adds none.
	if (std::exchange(requestFrame, Clock::FrameCount()) != Clock::FrameCount()) ForgetRequests();
}

// What has changed

static bool SameBox(const Box& a, const Box& b) { return a.min == b.min && a.max == b.max; }

/// Whether a point of the box may lie further from where it was than a shadow shows. An idling engine shakes a whole
/// scooter by less, and would have every map drawn anew in every frame.
static bool HasMoved(const Box& box, const Vec4* before, const Vec4* now) {
	constexpr float Unseen = 0.0002f; // m
	// With the largest coordinates this is an upper bound for any point of the box. A shift of
	// 0.0001 stays unseen; a turn by 0.001 in a box that reaches 1 m does not.
	const Vec4 reach(glm::max(glm::abs(box.min), glm::abs(box.max)), 1);
	for (int axis = 0; axis < 3; ++axis)
		if (glm::dot(glm::abs(now[axis] - before[axis]), reach) > Unseen) return true;
	return false;
}

static uint64_t KeyOf(uint64_t look, const Mesh& mesh, uint32_t submesh, bool mirrored) {
	// Made for sorting: equal things get equal keys, but different ones may collide, so SortItems
	// compares the things themselves before it groups them. `submesh * 2 + mirrored` keeps both
	// cases apart: submesh 3 gives 6 or 7.
	uint64_t key = look ^ (mesh.id * 0x9E3779B97F4A7C15u) ^ ((submesh * 2 + mirrored) * 0xC2B2AE3D27D4EB4Fu);
	return (key ^ (key >> 31)) * 0xD6E8FEB86659FD93u;
}

static const Material& MaterialFor(const std::vector<MaterialPtr>& materials, size_t submesh) {
	static const MaterialPtr plain = Material::Create("Plain", {0.7f, 0.7f, 0.7f});
	if (materials.empty()) return *plain;
	// Surplus submeshes take the last material: with two materials, submesh 5 gets index 1.
	const MaterialPtr& material = materials[std::min(submesh, materials.size() - 1)];
	return material ? *material : *plain;
}

void RenderWorld::Update() {
	const bool materialsChanged = materialChanges != Material::Values::Changes();
	materialChanges = Material::Values::Changes();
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
	// With no bit set the test against a pass's layers fails, so CollectItems passes the entry
	// over.
	entry.layerBit = renderer.forcedOff || !mesh ? 0 : 1u << (node.layer & 31);
	entry.cast = renderer.castShadows;
	if (!mesh) return;

	const bool changed = entry.changes != renderer.changes;
	if (changed || entry.meshVersion != mesh->Version()) {
		entry.changes = renderer.changes;
		entry.meshVersion = mesh->Version();
		entry.transform = 0; // another mesh has another box
		entry.manyTriangles = mesh->TriangleCount() >= MeshLevels::FewestTriangles;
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
		entry.place = node.ExactPosition();
		// Compared with the last matrix that counted as a move, not with that of the last frame,
		// so small steps add up until they matter. The content of a pass is mixed from
		// castTransform, so mere shaking leaves it unchanged.
		if (HasMoved(mesh->bounds, entry.castMatrix.rows, entry.matrix.rows))
			entry.castTransform = entry.transform, entry.castMatrix = entry.matrix;
		entry.bounds = mesh->bounds.Transformed(node.World());
		entry.scale = ScaleOf(entry.matrix.rows);
		const bool mirrored = MirrorsRows(entry.matrix.rows);
		itemsStale |= mirrored != entry.mirrored;
		entry.mirrored = mirrored;
	}
}

void RenderWorld::ResolveOwn(Entry& entry) {
	const MeshRenderer& renderer = *entry.renderer;
	if (renderer.overrides.Empty()) {
		itemsStale |= !entry.own.empty();
		entry.own.clear();
		return;
	}
	const size_t count = std::max<size_t>(renderer.materials.size(), 1);
	itemsStale |= entry.own.size() != count;
	entry.own.resize(count);
	for (size_t i = 0; i < count; ++i) {
		auto& own = entry.own[i];
		// Held by pointer because items point at `look` and `surface`, which must stay in place
		// when the lists around them grow or move.
		if (!own) own = std::make_unique<Entry::Own>();
		const Material& material = MaterialFor(renderer.materials, i);
		material.Get().Resolve(*material.GetShader(), &renderer.overrides, own->look, own->surface);
		const uint64_t hash = own->look.Hash();
		// Only another look changes how items are sorted. A change of the surface alone reaches
		// CollectItem through the item's pointer, without sorting.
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
	std::sort(items.begin(), items.end(), [](const Item& a, const Item& b) { return a.key < b.key; });
	for (size_t i = 1; i < items.size(); ++i) {
		const Item &before = items[i - 1], &item = items[i];
		const bool same = before.key == item.key && before.mesh == item.mesh && before.submesh == item.submesh &&
						  entries[before.entry].mirrored == entries[item.entry].mirrored &&
						  (before.look == item.look || *before.look == *item.look);
		// Equal neighbours share a number: A, A, B get 0, 0, 1. Colliding keys can mix two kinds,
		// which then costs extra groups but does not join different things.
		items[i].group = before.group + !same;
	}
}

void RenderWorld::SortRequests() {
	// A key is made once per request. `mirrored` may differ between the places of one request, so
	// it is left out here and AddTo splits by it.
	for (Request& request : requests)
		if (!request.key)
			request.key =
				KeyOf(Material::Values::ResolvedOf(*request.material).hash, *request.mesh, request.submesh, false);
	std::sort(requests.begin(), requests.end(), [](const Request& a, const Request& b) { return a.key < b.key; });
	sortedRequests = requests.size();
}

// What a pass sees

void RenderWorld::Collect(Pass& pass, std::vector<Instance>& instances) {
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
	// The lowest bit is set, so the result cannot be 0, the value that CollectRequests gives to a
	// pass with requests in it.
	return (content ^ content >> 32) | 1;
}

float Pass::Grain::Unseen(const Box& box) const {
	constexpr float AfarM = 10;
	const float bias = std::max(Quality::Current().detailBias, 0.01f);
	const float squared = box.SquaredDistance(from);
	// The smallest detail that shows at this distance: pixel 0.001 and bias 2 give 0.01 at 20 m,
	// and 0 when `from` is inside the box. In a parallel view things do not shrink with distance,
	// so there are only two steps, 1 and `afar`, with the border at 10 m.
	return pixel / bias * (!parallel ? std::sqrt(squared) : squared > AfarM * AfarM ? afar : 1);
}

/// Of everything seen. What has not been on the card before is sent there first, since that orders its levels.
void RenderWorld::ChooseLevels(const Pass& pass) {
	levelOf.assign(entries.size(), 0);
	const auto each = [&](auto call) {
		for (size_t i = 0; i < entries.size(); ++i)
			if (seen[i] && entries[i].manyTriangles) call(i, entries[i], *entries[i].renderer->mesh);
	};
	each([](size_t, const Entry&, const Mesh& mesh) { Mesh::Card::Of(mesh); });
	MeshLevels::Work();
	// A separate round, so that all cards are there and the work on levels has run before a level
	// is asked for. Dividing by the scale gives the mesh's own units: a thing scaled by 2
	// tolerates half the error.
	each([&](size_t i, const Entry& entry, const Mesh& mesh) {
		levelOf[i] =
			uint8_t(Mesh::Card::LevelFor(mesh, pass.grain.Unseen(entry.bounds) / std::max(entry.scale, 1e-6f)));
	});
}

void RenderWorld::CollectItems(Pass& pass, std::vector<Instance>& instances) {
	seen.assign(entries.size(), 0);
	lampsOf.resize(entries.size());
	mirrorOf.assign(entries.size(), 0);
	// Colour passes leave out what only casts shadows, shadow passes what casts none.
	const ShadowMode unwanted = pass.shadows ? ShadowMode::Off : ShadowMode::ShadowsOnly;
	for (size_t i = 0; i < entries.size(); ++i) {
		const Entry& entry = entries[i];
		if (!(entry.layerBit & pass.layers) || entry.cast == unwanted || !pass.frustum.Sees(entry.bounds)) continue;
		seen[i] = 1;
		if (pass.lampsOn) lampsOf[i] = pass.lampsOn(entry.bounds, entry.renderer->node().layer);
		if (pass.mirrorOf) mirrorOf[i] = pass.mirrorOf(entry.bounds);
	}

	ChooseLevels(pass);

	const auto isWanted = [&](const Item& item) { return seen[item.entry] && (!pass.shadows || item.look->casts); };
	// One group at a time and within it level by level, since a call has a single level. The
	// lowest bit goes first: 101 in binary draws level 0, then level 2. `joins` is false only for
	// the first item of a level, which therefore begins a call that the rest may join.
	for (size_t first = 0, end; first < items.size(); first = end) {
		uint32_t levels = 0; // bits of those that the group needs
		for (end = first; end < items.size() && items[end].group == items[first].group; ++end)
			if (isWanted(items[end])) levels |= 1u << levelOf[items[end].entry];
		for (; levels; levels &= levels - 1) {
			const int level = std::countr_zero(levels);
			bool joins = false;
			for (size_t i = first; i < end; ++i)
				if (levelOf[items[i].entry] == level && isWanted(items[i]))
					CollectItem(pass, instances, items[i], std::exchange(joins, true));
		}
	}
}

void RenderWorld::CollectItem(Pass& pass, std::vector<Instance>& instances, const Item& item, bool joins) {
	const Entry& entry = entries[item.entry];
	const Vec3 away = entry.bounds.Centre() - pass.eye;
	const bool bothSides = pass.shadows && (item.look->twoSided || entry.cast == ShadowMode::TwoSided);
	const DrawCall call{item.mesh, item.submesh,         item.look,           entry.mirrored, 0,
						1,         glm::dot(away, away), levelOf[item.entry], bothSides};
	Instance& instance = AddTo(pass, instances, call, joins);
	// The key stands for look, mesh, submesh and mirroring. Two-sided casting belongs to the entry
	// and is not in it, so the next line adds that.
	pass.content = Mixed(pass.content, item.key ^ entry.castTransform ^ uint64_t(entry.meshVersion) << 40);
	pass.content += entry.cast == ShadowMode::TwoSided;
	instance.SetMatrix(entry.matrix.rows, entry.place, pass.eye);
	instance.surface = *item.surface;
	instance.lamps = lampsOf[item.entry];
	// Bit 0 says whether shadows fall on it, the bits above hold the cube: cube 3 with shadows
	// gives 1 | 3 << 1 = 7.
	instance.receives = entry.renderer->receiveShadows | mirrorOf[item.entry] << 1;
}

/// The place for an instance: with those of the last call if it may join them, apart when one sees through it.
Instance& RenderWorld::AddTo(Pass& pass, std::vector<Instance>& instances, const DrawCall& call, bool joins) {
	// The returned reference holds only until the next instance is added, since either list may
	// move as it grows; callers fill it at once.
	if (call.look->blend != Look::Blend::Off) return seeThrough.emplace_back(EffectView::Piece{call, {}}).instance;
	// A call draws an unbroken run of instances, so only the last one can take another.
	// `bothSides` is compared because it also depends on the entry's way of casting, which the
	// group does not cover.
	if (joins && !pass.calls.empty() && pass.calls.back().mirrored == call.mirrored &&
		pass.calls.back().level == call.level && pass.calls.back().bothSides == call.bothSides) {
		DrawCall& last = pass.calls.back();
		++last.count;
		last.distance = std::min(last.distance, call.distance);
	} else {
		pass.calls.push_back(call);
		pass.calls.back().firstInstance = uint32_t(instances.size());
	}
	return instances.emplace_back();
}

/// Fills `levelOfPlace` for the request's places that are seen. Returns bits of the levels.
uint32_t RenderWorld::ChooseLevels(const Pass& pass, const Request& request) {
	const bool manyTriangles = request.mesh->TriangleCount() >= MeshLevels::FewestTriangles;
	if (manyTriangles) {
		Mesh::Card::Of(*request.mesh);
		MeshLevels::Work();
	}
	uint32_t levels = 0;
	levelOfPlace.resize(places.size());
	for (uint32_t i = request.first; i < request.first + request.count; ++i) {
		const Place& place = places[i];
		// The mark stays on places out of sight, so neither JoinLevels nor CollectRequests counts
		// them.
		levelOfPlace[i] = Unseen;
		if (!pass.frustum.Sees(place.bounds)) continue;
		const float scale = manyTriangles ? std::max(ScaleOf(place.matrix.rows), 1e-6f) : 1;
		levelOfPlace[i] =
			manyTriangles ? uint8_t(Mesh::Card::LevelFor(*request.mesh, pass.grain.Unseen(place.bounds) / scale)) : 0;
		levels |= 1u << levelOfPlace[i];
	}
	return JoinLevels(request, levels);
}

/// A draw costs too: places whose level saves few triangles join the next finer one.
uint32_t RenderWorld::JoinLevels(const Request& request, uint32_t levels) {
	constexpr int64_t WorthADraw = 1500; // triangles
	const std::span places(&levelOfPlace[request.first], request.count);
	const auto triangles = [&](int level) {
		return int64_t(Mesh::Card::Of(*request.mesh).levels[size_t(level)].submeshes[request.submesh].count / 3);
	};
	for (uint32_t rest = levels; rest & (rest - 1);) { // there are two
		const int level = std::bit_width(rest) - 1;
		rest ^= 1u << level;
		const int finer = std::bit_width(rest) - 1;
		// Goes from the coarsest level to finer ones. If the finer has 2000 triangles and this one
		// 1200, a single place saves 800 and joins the finer level; two save 1600 and keep their
		// draw. Places that joined count for the finer level in the next round.
		if ((triangles(finer) - triangles(level)) * std::ranges::count(places, level) >= WorthADraw) continue;
		std::ranges::replace(places, uint8_t(level), uint8_t(finer));
		levels ^= 1u << level;
	}
	return levels;
}

void RenderWorld::CollectRequests(Pass& pass, std::vector<Instance>& instances) {
	const ShadowMode unwanted = pass.shadows ? ShadowMode::Off : ShadowMode::ShadowsOnly;
	const Request* before = nullptr; // of which the last call is
	for (const Request& request : requests) {
		if (!(1u << (request.layer & 31) & pass.layers) || request.cast == unwanted) continue;
		const auto& resolved = Material::Values::ResolvedOf(*request.material);
		if (pass.shadows && !resolved.look.casts) continue;
		const bool bothSides = pass.shadows && (resolved.look.twoSided || request.cast == ShadowMode::TwoSided);
		for (uint32_t levels = ChooseLevels(pass, request); levels; levels &= levels - 1) {
			const uint32_t level = uint32_t(std::countr_zero(levels));
			for (uint32_t i = request.first; i < request.first + request.count; ++i) {
				if (levelOfPlace[i] != level) continue;
				const Place& place = places[i];
				const Vec3 away = place.bounds.Centre() - pass.eye;
				// Sorting has put equal requests side by side, so several of them can share a
				// call. `before` is set only when an instance is added, so requests with nothing
				// in sight do not break the run.
				const bool joins = before && before->mesh == request.mesh && before->submesh == request.submesh &&
								   before->material == request.material;
				before = &request;
				Instance& instance = AddTo(pass, instances,
										   {request.mesh.get(), request.submesh, &resolved.look, place.mirrored, 0, 1,
											glm::dot(away, away), level, bothSides},
										   joins);
				const Vec4(&rows)[3] = place.matrix.rows;
				instance.SetMatrix(rows, {rows[0].w, rows[1].w, rows[2].w}, pass.eye);
				instance.surface = resolved.surface;
				instance.lamps = pass.lampsOn ? pass.lampsOn(place.bounds, request.layer) : 0;
				instance.receives = request.receiveShadows | (pass.mirrorOf ? pass.mirrorOf(place.bounds) : 0) << 1;
				pass.content = 0;
			}
		}
	}
}

void EffectView::Add(const Mesh& mesh, uint32_t submesh, const Material& material, const Mat4& matrix,
					 const Colour& colour) {
	const auto& resolved = Material::Values::ResolvedOf(material);
	const Vec3 away = Vec3(matrix[3]) - eye;
	Piece& piece = pieces->emplace_back();
	piece.call = {&mesh, submesh, &resolved.look, false, 0, 1, glm::dot(away, away), 0};
	Vec4 rows[3];
	SetRows(rows, matrix);
	piece.instance.SetMatrix(rows, DVec3(matrix[3]), eye);
	piece.instance.surface = resolved.surface;
	piece.instance.surface.base *= ToLight(colour);
}

void RenderWorld::CollectEffects(Pass& pass) {
	EffectView view;
	view.eye = pass.eye;
	view.right = pass.right, view.up = pass.up, view.forward = pass.forward;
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
	// Marks the border in `calls`: those before it are solid, those added below are seen through
	// and must stay in their order.
	pass.solidCalls = pass.calls.size();

	// What one sees through, from back to front.
	std::vector<uint32_t> order(seeThrough.size());
	for (uint32_t i = 0; i < order.size(); ++i) order[i] = i;
	// Only indices move, not the pieces. A stable sort keeps pieces at the same distance in the
	// order in which they came.
	std::stable_sort(order.begin(), order.end(), [&](uint32_t a, uint32_t b) {
		const DrawCall &first = seeThrough[a].call, &second = seeThrough[b].call;
		return first.look->queue != second.look->queue ? first.look->queue < second.look->queue
													   : first.distance > second.distance;
	});
	for (const uint32_t index : order) {
		const EffectView::Piece& piece = seeThrough[index];
		// Only the call just before may take a piece, or the order from back to front would break:
		// A, A, B need two calls, but A, B, A need three. The test against solidCalls keeps pieces
		// from joining a solid call.
		const DrawCall* last = pass.calls.size() > pass.solidCalls ? &pass.calls.back() : nullptr;
		if (last && last->mesh == piece.call.mesh && last->submesh == piece.call.submesh &&
			last->level == piece.call.level && last->mirrored == piece.call.mirrored &&
			(last->look == piece.call.look || *last->look == *piece.call.look))
			++pass.calls.back().count;
		else {
			pass.calls.push_back(piece.call);
			pass.calls.back().firstInstance = uint32_t(instances.size());
		}
		instances.push_back(piece.instance);
	}
}

} // namespace Torvella::Engine
