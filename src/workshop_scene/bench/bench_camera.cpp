#include "workshop_scene/bench/bench_camera.h"

#include "engine/core/scenes.h"
#include "engine/render/renderer.h"
#include "workshop_scene/engine_stand/engine_block_view.h"
#include "workshop_scene/workshop_bootstrap.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

static constexpr float GlideS = 0.7f;

static float HorizontalSquared(Vec3 v) { return v.x * v.x + v.z * v.z; }
static Vec3 Horizontal(Vec3 v) { return {v.x, 0, v.z}; }
/// Of a camera that looks against this direction.
static float YawAgainst(Vec3 direction) { return std::atan2(-direction.x, -direction.z) * RadToDeg; }
/// The direction with at least (or at most) that height.
static Vec3 WithHeight(Vec3 direction, float y) { return Normalise({direction.x, y, direction.z}); }

void BenchCamera::Start() { focus = Node::Create("FUOCO_banco_diretto"); }

WorkshopCameraRig* BenchCamera::Rig() {
	if (!rig) rig = Scenes::First<WorkshopCameraRig>();
	return rig.Get();
}

void BenchCamera::Take() {
	WorkshopSceneBootstrap::RotorAutoSpin = false;
	if (!Rig()) return;
	rig->stationKeys = false;
	rig->minPitch = -20;
	rig->maxPitch = 82;
}

void BenchCamera::Release() {
	WorkshopSceneBootstrap::RotorAutoSpin = true;
	if (!Rig()) return;
	rig->stationKeys = true;
	rig->minPitch = 5;
	rig->maxPitch = 75;
	rig->focusOverride = nullptr;
}

// -------------------------------------------------------------------------------------------------------- an area

void BenchCamera::ShowScooter() {
	Vec3 middle(0);
	if (!BenchPlaces::OnScooter(BenchPlaces::Body, middle) && !rig->stations.empty() && rig->stations[0])
		middle = rig->stations[0]->Position() + Up * 0.55f;
	focus->SetParent(nullptr);
	focus->SetPosition(middle);
	rig->focusOverride = focus;
	rig->distance = 2.3f;
	rig->pitch = 16;
}

void BenchCamera::ShowArea(int area, const BenchAreas& areas, const VehicleBlueprint& blueprint) {
	if (!Rig() || !focus) return;
	if (area == BenchAreas::Scooter) return ShowScooter();
	const EngineBlockView* view = places.View();
	if (!view) {
		rig->focusOverride = nullptr;
		return;
	}

	struct Part {
		Vec3 centre{0}; // in the view's frame, m
		float size = 0;
	};
	std::vector<Part> parts;
	for (const NodePtr& node : area == BenchAreas::WholeEngine ? blueprint.nodes : areas.Nodes(area))
		if (Part part; view->MountLocal(node->id, part.centre, part.size)) parts.push_back(part);
	Vec3 middle(0);
	for (const Part& part : parts) middle += part.centre / float(parts.size());
	float radius = 0.05f;
	for (const Part& part : parts)
		radius = std::max(radius, 0.8f * glm::distance(part.centre, middle) + 0.25f * part.size);
	focus->SetParent(&view->node());
	focus->SetLocalPosition(middle);
	rig->focusOverride = focus;

	if (area == BenchAreas::WholeEngine) {
		rig->distance = 1.05f;
		rig->pitch = 22;
		return;
	}
	rig->distance = std::clamp(2.6f * radius + 0.1f, 0.3f, 0.95f);
	rig->pitch = 24;
	const Vec3 outwards = view->node().DirectionToWorld(middle - places.EngineCentre(blueprint));
	if (HorizontalSquared(outwards) > 1e-6f) rig->yaw = YawAgainst(outwards) + 180;
}

// -------------------------------------------------------------------------------------------------------- a part

Vec3 BenchCamera::RoomCentre() const {
	if (roomCentre) return *roomCentre;
	Box room;
	if (const Node* garage = Node::FindActive("Garage3D"))
		for (const Renderer* renderer : garage->AllBelow<Renderer>()) room.Add(renderer->MeshBounds());
	if (!room.Empty())
		roomCentre = room.Centre();
	else
		roomCentre = !rig->stations.empty() && rig->stations[0] ? rig->stations[0]->Position() : Vec3(0);
	return *roomCentre;
}

/// From the middle of the room, or else from where the camera is, well above the part.
Vec3 BenchCamera::TrolleyDirection(Vec3 part) const {
	Vec3 level = Horizontal(RoomCentre() - part);
	if (HorizontalSquared(level) < 1e-4f) level = Horizontal(rig->node().Position() - part);
	if (HorizontalSquared(level) < 1e-4f) level = {0, 0, -1};
	const Vec3 direction = AwayFromStand(0.8284926f * Normalise(level) + 0.56f * Up, part);
	return direction.y > 0.62f ? WithHeight(direction, 0.62f) : direction;
}

/// From where the part comes to its place, else from outside the engine.
Vec3 BenchCamera::SeatDirection(std::string_view geoNode, Vec3 part, const VehicleBlueprint& blueprint) const {
	const EngineBlockView& view = *places.View();
	Vec3 direction = view.ApproachDir(geoNode);
	if (glm::dot(direction, direction) < 1e-6f) direction = part - view.node().ToWorld(places.EngineCentre(blueprint));
	if (glm::dot(direction, direction) < 1e-6f) direction = Up;
	direction = AwayFromStand(Normalise(direction), part);
	return direction.y < 0.17f ? WithHeight(direction, 0.17f) : direction;
}

/// The stand would be in the picture's way: looks past it from the side. Parts in the middle of the engine are seen
/// from where no swing arm hides them.
Vec3 BenchCamera::AwayFromStand(Vec3 direction, Vec3 part) const {
	const Node* stand = Node::FindActive("STATION_cavalletto_motore");
	const float level = glm::length(Horizontal(direction));
	if (!stand || level < 1e-4f) return direction;
	const Vec3 toStand = Horizontal(stand->Position() - part);
	if (HorizontalSquared(toStand) < 1e-6f) return direction;
	const Vec3 t = Normalise(toStand), heading = Horizontal(direction) / level;
	if (glm::dot(heading, t) < 0.35f) return direction;
	const Node& engine = places.View()->node();
	const Vec3 side{-t.z, 0, t.x}, open = -engine.RightAxis();
	const bool inTheMiddle = std::abs(engine.ToLocal(part).x) < 0.02f && std::abs(glm::dot(heading, open)) < 0.2f;
	const float sign = glm::dot(side, inTheMiddle ? open : heading) < 0 ? -1 : 1;
	return Normalise(Normalise(0.34f * t + 0.94f * sign * side) * std::max(level, 0.6f) +
					 Up * std::max(direction.y, 0.45f));
}

void BenchCamera::ShowPart(const PartNode& node, Shot shot, const VehicleBlueprint& blueprint, bool instant) {
	const EngineBlockView* view = places.View();
	const std::string_view geo = places.GeoNode(node.id);
	Vec3 mounted, loose;
	float size;
	bool hasLoose;
	if (!Rig() || !focus || !view || !view->NodeInfo(geo, mounted, loose, hasLoose, size)) return;

	Vec3 direction;
	Pose pose;
	if (shot == Shot::Trolley && hasLoose && geo == node.id) {
		focus->SetParent(nullptr);
		focus->SetPosition(loose);
		direction = TrolleyDirection(loose);
		pose.distance = std::clamp(2.4f * size + 0.36f, 0.42f, 0.7f);
	} else {
		focus->SetParent(&view->node());
		focus->SetPosition(mounted);
		direction = SeatDirection(geo, mounted, blueprint);
		const float away = shot == Shot::Wrench ? 0.13f + 2 * size : 0.17f + 2.8f * size;
		pose.distance = std::clamp(away, 0.2f, 0.65f);
	}
	pose.pitch = std::clamp(std::asin(std::clamp(direction.y, -1.f, 1.f)) * RadToDeg, rig->minPitch,
							std::min(rig->maxPitch, 72.f));
	pose.yaw = YawAgainst(direction);
	rig->focusOverride = focus;
	if (instant) {
		t = -1;
		rig->yaw = pose.yaw, rig->pitch = pose.pitch, rig->distance = pose.distance;
		return rig->ApplyNow();
	}
	from = {rig->yaw, rig->pitch, std::max(rig->distance, 0.05f)};
	to = pose;
	t = 0;
}

void BenchCamera::Tick(float dt) {
	if (t < 0 || !rig) return;
	t = std::min(1.f, t + dt / GlideS);
	const float s = SmoothStep(0, 1, t);
	rig->yaw = from.yaw + s * DeltaAngle(from.yaw, to.yaw);
	rig->pitch = Lerp(from.pitch, to.pitch, s);
	rig->distance = std::exp(Lerp(std::log(from.distance), std::log(to.distance), s));
	if (t >= 1) t = -1;
}

} // namespace Torvella::AllodolaSim
