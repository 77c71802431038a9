#include "workshop_scene/engine_stand/engine_block_view.h"

#include "engine/core/format.h"
#include "engine/core/log.h"
#include "engine/core/scenes.h"
#include "visuals/engine/engine_materials.h"
#include "workshop_scene/station_fittings.h"

/// The trolley beside the engine stand: where it stands, and its shelves.
namespace Torvella::AllodolaSim {

using namespace Engine;

// ------------------------------------------------------------------------------------------------ its place

/// Everything that could be in the way, but not what lies on the floor or hangs high above.
static std::vector<Box> Obstacles(const Node& view, const Node* stand) {
	std::vector<Box> obstacles;
	for (const Renderer* renderer : Scenes::All<Renderer>()) {
		if (!renderer->Shown() || renderer->node().IsBelow(view) || (stand && renderer->node().IsBelow(*stand)))
			continue;
		if (StationFittings::IsFitting(*renderer)) continue;
		const Box box = renderer->Bounds();
		const bool onFloor = box.Size().y < 0.4f && box.max.y < 0.15f;
		if (!box.Empty() && !onFloor && box.min.y <= 2) obstacles.push_back(box);
	}
	return obstacles;
}

/// The room that the trolley takes at a point, 0.8 m deep away from the stand and 2.4 m wide across.
static Box RoomAt(Vec3 point, Vec3 away) {
	const Vec3 across = Normalise(glm::cross(Up, away));
	const Vec3 size = glm::abs(away) * 0.8f + glm::abs(across) * 2.4f;
	return Box::FromCentre(point + Up * 0.5f, {size.x, 0.9f, size.z});
}

void EngineBlockView::BuildTrolley(const Node* stand) {
	const Vec3 base = stand ? stand->Position() : node().Position() - Up;
	const Quat turn = stand ? stand->Rotation() : Quat(1, 0, 0, 0);
	const std::vector<Box> obstacles = Obstacles(node(), stand);

	Vec3 best = base;
	auto fewest = std::numeric_limits<long>::max();
	for (const float distance : {1.1f, 1.3f})
		for (const Vec3 side : {Right, -Right, -Forward, Forward}) {
			const Vec3 away = turn * side, point = base + away * distance;
			const Box room = RoomAt(point, away);
			const auto inTheWay =
				std::count_if(obstacles.begin(), obstacles.end(), [&](const Box& box) { return box.Overlaps(room); });
			if (inTheWay >= fewest) continue;
			fewest = inTheWay;
			best = point;
		}

	Node& root = Node::Create("Carrello_pezzi_motore");
	const Vec3 toStand = base - best;
	root.SetPose(best, LookRotation(Normalise({toStand.x, 0, toStand.z})) *
						   AngleAxis(180, Up)); // its -z side faces the stand
	trolleyRoot = root;
	tray = Node::Create("Vassoio", &root);
}

// ------------------------------------------------------------------------------------------- what lies on it

/// As the module says, or, where that would balance a long part on its end, lying along the shelf on its flattest side.
static Quat RestingRotation(const M1Part& part, Vec3 size) {
	constexpr float Tall = 1.5f; // times the shorter side that it stands on
	if (part.restEuler != Vec3(0) || size.y < Tall * std::min(size.x, size.z)) return Euler(part.restEuler);
	return size.x < size.z ? Euler(0, 0, 90) : Euler(90, 90, 0);
}

struct Resting {
	Vec3 position;
	Quat rotation;
	Vec3 size; // of the room that it takes
};
static Resting Rest(const M1Part& part, const Node& copy, bool alongShelf) {
	const Box bounds = InteractivePartAnchorSystem::LocalBounds(copy);
	Quat rotation = RestingRotation(part, bounds.Size());
	Vec3 size = bounds.Transformed(glm::mat4_cast(rotation)).Size();
	if (alongShelf && size.z > size.x) {
		rotation = AngleAxis(90, Up) * rotation;
		std::swap(size.x, size.z);
	}
	return {-(rotation * bounds.Centre()), rotation, size};
}

Vec3 EngineBlockView::LayDown(Inst& inst) {
	const Resting resting = Rest(inst.p, *inst.loose, IsExhaust(inst.p));
	inst.looseLocalPos = resting.position;
	inst.looseLocalRot = resting.rotation;
	inst.loose->SetLocalPose(resting.position, resting.rotation);
	return resting.size;
}

/// The room for any exhaust that the player may mount; zero for other parts.
Vec3 EngineBlockView::RoomForExhaust(const M1Part& part) const {
	Vec3 room{0};
	if (!IsExhaust(part)) return room;
	for (int model = 1; model <= int(ExhaustModel::RacingHighEnd); ++model) {
		Node& sample = Node::Create(part.id, tray.Get());
		BuildExhaust(part, ExhaustModel(model), sample);
		room = glm::max(room, Rest(part, sample, true).size);
		sample.DestroyNow();
	}
	return room;
}

void EngineBlockView::LayoutTray() {
	// Versions of one part share a place: never more than one of them is there.
	std::map<std::string_view, size_t> placeOf; // by node
	std::vector<Vec3> sizes;
	std::vector<std::pair<Inst*, float>> items; // with their height
	for (Inst& inst : parts) {
		if (!inst.pivot) continue;
		const Vec3 size = LayDown(inst);
		const auto [place, isNew] = placeOf.try_emplace(inst.p.node, sizes.size());
		if (isNew)
			sizes.push_back(glm::max(size, RoomForExhaust(inst.p)));
		else
			sizes[place->second] = glm::max(sizes[place->second], size);
		items.push_back({&inst, size.y});
	}

	const TrolleyLayout layout = PackTrolley(sizes);
	for (const auto& [inst, height] : items) {
		const size_t index = placeOf[inst->p.node];
		const TrolleyLayout::Place& place = layout.places[index];
		inst->pivot->SetLocalPosition(place.centre - Up * ((sizes[index].y - height) / 2)); // all stand on the shelf
		inst->shelf = place.shelf;
	}
	trolleyW = layout.width;
	trayOverflow = layout.overflow;
	if (trayOverflow > 0)
		Log::Warning("[Motore] il banco portapezzi non basta per tutti i pezzi: " + std::to_string(trayOverflow) +
					 " fuori posto");
	BuildTrolleyMesh(layout.trays);
	Log::Info("[Motore] banco portapezzi " + Number(trolleyW, "0.0", Culture::Invariant) + " m, " +
			  std::to_string(items.size()) + " pezzi, " + std::to_string(layout.trays.size()) + " vassoi magnetici");
}

void EngineBlockView::BuildTrolleyMesh(const std::vector<Box>& magnetic) {
	const MaterialPtr zinc = PBRWorkshopMaterials::Get(PbrKind::SteelZinc);
	const MaterialPtr black = PBRWorkshopMaterials::Get(PbrKind::SteelBlack);
	const auto add = [&](std::string_view name, Vec3 position, Vec3 size, const MaterialPtr& material) {
		MeshRenderer& box = MeshRenderer::Create(name, trolleyRoot.Get(), Mesh::Cube(), {material});
		box.node().SetLocalPosition(position);
		box.node().SetLocalScale(size);
		return &box;
	};
	const float w = trolleyW, halfDepth = TrolleyD / 2;
	constexpr float GrainSize = 0.1f; // of the sheet's pattern, m
	constexpr float Seat = 0.006f;    // above a shelf's height: there the parts stand, on the sheet or on a tray
	constexpr float Hair = 0.0005f;

	for (const float y : TrolleyShelves) {
		const float rim = y + 0.012f;
		Overrides grain;
		grain.SetTiling(Vec2(w, TrolleyD) / GrainSize);
		const float top = y + Seat - Hair, bottom = y - 0.012f;
		add("Ripiano", {0, (top + bottom) / 2, 0}, {w, top - bottom, TrolleyD}, zinc)->SetOverrides(grain);
		add("Bordo_f", {0, rim, halfDepth}, {w, 0.03f, 0.008f}, black);
		add("Bordo_r", {0, rim, -halfDepth}, {w, 0.03f, 0.008f}, black);
		add("Bordo_s", {w / 2, rim, 0}, {0.008f, 0.03f, TrolleyD}, black);
		add("Bordo_d", {-w / 2, rim, 0}, {0.008f, 0.03f, TrolleyD}, black);
	}

	const float legHeight = TrolleyShelves[0] + 0.04f;
	const int spans = w > 1.8f ? 2 : 1; // a wide one has legs in the middle, too
	std::vector<float> legs;
	for (int i = 0; i <= spans; ++i) legs.push_back((w - 0.04f) * (float(i) / float(spans) - 0.5f));
	for (const float x : legs)
		for (const float z : {-0.29f, 0.29f}) add("Gamba", {x, legHeight / 2, z}, {0.025f, legHeight, 0.025f}, black);

	for (const Box& tray : magnetic) {
		const Vec3 centre = tray.Centre(), size = tray.Size();
		add("Vassoio_magnetico", centre - Up * (Seat / 2 + Hair / 4), {size.x + 0.02f, Seat, size.z + 0.02f}, black);
		for (const float side : {1.f, -1.f})
			add("Vassoio_bordo", centre + Vec3{0, 0.008f, side * (size.z / 2 + 0.01f)},
				{size.x + 0.02f, 0.024f, 0.004f}, black);
	}
	StationFittings().DressTrolley(*trolleyRoot, w, legs, magnetic);
}

} // namespace Torvella::AllodolaSim
