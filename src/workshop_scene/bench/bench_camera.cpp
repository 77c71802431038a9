#include "workshop_scene/bench/bench_camera.h"

#include "engine/core/scenes.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "ui_input/adaptation/quality_manager.h"
#include "workshop_scene/engine_stand/engine_block_view.h"
#include "workshop_scene/workshop_bootstrap.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

static constexpr std::string_view StandName = "STATION_cavalletto_motore";
static constexpr float GlideS = 0.7f;
static constexpr float SteepestPitch = 72; // degrees

// Fields of view, degrees. A room needs a wide lens, a part a long one: the longer the smaller it is.
static constexpr float RoomLens = 60, EngineLens = 52, ScooterLens = 48;
static constexpr float LongestLens = 24, WidestPartLens = 46;
static constexpr float SeatLens = 40; // at least: some engine around a seat tells where it is
/// The lens in which a part of that size (m) fills a third of the picture's height.
static float LensFor(float size, float distance) {
	return std::clamp(2 * std::atan(1.5f * size / distance) * RadToDeg, LongestLens, WidestPartLens);
}

static float HorizontalSquared(Vec3 v) { return v.x * v.x + v.z * v.z; }
static Vec3 Horizontal(Vec3 v) { return {v.x, 0, v.z}; }
/// Of a camera that looks against this direction.
static float YawAgainst(Vec3 direction) { return std::atan2(-direction.x, -direction.z) * RadToDeg; }
/// The direction with at least (or at most) that height.
static Vec3 WithHeight(Vec3 direction, float y) { return Normalise({direction.x, y, direction.z}); }

void BenchCamera::Start() {
	focus = Node::Create("FUOCO_banco_diretto");
	gaze = Node::Create("SGUARDO_banco_diretto");
	torch = Node::Create("Lampada_ispezione", focus.Get()).Add<Light>();
	torch->type = Light::Type::Spot;
	torch->colour = {1, 0.95f, 0.86f};
	torch->shadows = true;
	torch->shadowSoftness = 0.4f;
	torch->innerAngle = 15;
	torch->outerAngle = 75;
	torch->SetEnabled(false);
	depth = focus->Add<PostVolume>();
	depth->SetEnabled(false);
}

WorkshopCameraRig* BenchCamera::Rig() {
	if (!rig) rig = Scenes::First<WorkshopCameraRig>();
	return rig.Get();
}

void BenchCamera::Take() {
	WorkshopSceneBootstrap::RotorAutoSpin = false;
	if (!Rig()) return;
	rig->stationKeys = false;
	if (yawLeft) rig->yaw = *yawLeft; // the engine as the player has left it
	rig->minPitch = -20;
	rig->maxPitch = 82;
}

void BenchCamera::Release() {
	WorkshopSceneBootstrap::RotorAutoSpin = true;
	torch->SetEnabled(false);
	depth->SetEnabled(false);
	if (!Rig()) return;
	SetLens(RoomLens);
	rig->stationKeys = true;
	rig->minPitch = 5;
	rig->maxPitch = 75;
	rig->focusOverride = nullptr;
}

void BenchCamera::SetLens(float degrees) const {
	if (Camera* eye = rig->node().Get<Camera>()) eye->fieldOfView = degrees;
}

/// Sharp as far as the engine reaches. From afar all is sharp, and so it is on machines that have no time for this.
void BenchCamera::FocusLens() const {
	constexpr float AllSharpFrom = 3.5f, WidestBlur = 2; // m; in 1/200 of the picture's height
	const float distance = rig->distance, near = 1 - distance / AllSharpFrom;
	depth->SetEnabled(near > 0 && AdaptiveQualityManager::I().Effective == QualityPreset::MaxPC);
	depth->effects.depthOfField = true;
	depth->effects.focusEnd = 1.2f * distance + 0.15f;
	depth->effects.focusBlurry = 3.2f * distance + 0.5f;
	depth->effects.focusRadius = WidestBlur * near * near;
}

/// `from`: the way from what is looked at to the lamp, m. Equally bright from any distance.
void BenchCamera::Shine(Vec3 from) const {
	constexpr float Brightness = 2;
	torch->node().SetPose(focus->Position() + from, LookRotation(-from));
	torch->intensity = Brightness * glm::dot(from, from);
	torch->range = 2.8f * glm::length(from);
	torch->SetEnabled(true);
}

void BenchCamera::Rest(float lens) {
	to = {rig->yaw, rig->pitch, rig->distance, lens};
	SetLens(lens);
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
	Rest(ScooterLens);
}

void BenchCamera::Frame(int area, const BenchAreas& areas, const VehicleBlueprint& blueprint) {
	if (!Rig() || !focus) return;
	torch->SetEnabled(false);
	showsEngine = area != BenchAreas::Scooter && places.View();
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
		return Rest(EngineLens);
	}
	rig->distance = std::clamp(2.6f * radius + 0.1f, 0.3f, 0.95f);
	rig->pitch = 24;
	const Vec3 outwards = view->node().DirectionToWorld(middle - places.EngineCenterLocal(blueprint));
	if (HorizontalSquared(outwards) > 1e-6f) rig->yaw = YawAgainst(outwards) + 180;
	Rest(EngineLens);
}

// -------------------------------------------------------------------------------------------------------- a part

Vec3 BenchCamera::RoomCenter() const {
	if (roomCenter) return *roomCenter;
	Box room;
	if (const Node* garage = Node::FindActive("Garage3D"))
		for (const Renderer* renderer : garage->AllBelow<Renderer>()) room.Add(renderer->MeshBounds());
	if (!room.Empty())
		roomCenter = room.Centre();
	else
		roomCenter = !rig->stations.empty() && rig->stations[0] ? rig->stations[0]->Position() : Vec3(0);
	return *roomCenter;
}

/// From the middle of the room, or else from where the camera is, well above the part.
Vec3 BenchCamera::TrolleyDirection(Vec3 part) const {
	Vec3 level = Horizontal(RoomCenter() - part);
	if (HorizontalSquared(level) < 1e-4f) level = Horizontal(rig->node().Position() - part);
	if (HorizontalSquared(level) < 1e-4f) level = {0, 0, -1};
	const Vec3 direction = AwayFromStand(0.8284926f * Normalise(level) + 0.56f * Up, part);
	return direction.y > 0.62f ? WithHeight(direction, 0.62f) : direction;
}

/// From where the part comes to its place, else from outside the engine.
Vec3 BenchCamera::SeatDirection(std::string_view geoNode, Vec3 part, const VehicleBlueprint& blueprint) const {
	const EngineBlockView& view = *places.View();
	Vec3 direction = view.ApproachDir(geoNode);
	if (glm::dot(direction, direction) < 1e-6f)
		direction = part - view.node().ToWorld(places.EngineCenterLocal(blueprint));
	if (glm::dot(direction, direction) < 1e-6f) direction = Up;
	direction = AwayFromStand(Normalise(direction), part);
	return direction.y < 0.17f ? WithHeight(direction, 0.17f) : direction;
}

/// The stand would be in the picture's way: looks past it from the side. Parts in the middle of the engine are seen
/// from where no swing arm hides them.
Vec3 BenchCamera::AwayFromStand(Vec3 direction, Vec3 part) const {
	const Node* stand = Node::FindActive(StandName);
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

/// `furniture` and all that is on it may be in the way, but not `except`.
Vec3 BenchCamera::PastObstacles(LineOfSight::Wish wish, const Node* furniture, const Node* except) {
	if (!furniture) return wish.direction;
	std::vector<const MeshRenderer*> around;
	for (const MeshRenderer* renderer : furniture->AllBelow<MeshRenderer>(Node::Which::ActiveOnly))
		if (!except || !renderer->node().IsBelow(*except)) around.push_back(renderer);
	wish.steepest = std::sin(SteepestPitch * DegToRad);
	return sight.Clearest(wish, around);
}

void BenchCamera::FocusPart(const PartNode& node, Shot shot, const VehicleBlueprint& blueprint, bool instant) {
	const EngineBlockView* view = places.View();
	const std::string_view geo = places.GeoNode(node.id);
	Vec3 mounted, loose;
	float size;
	bool hasLoose;
	if (!Rig() || !focus || !view || !view->NodeInfo(geo, mounted, loose, hasLoose, size)) return;

	Vec3 direction;
	Pose pose;
	const bool onTrolley = shot == Shot::Trolley && hasLoose && geo == node.id;
	const float radius = std::clamp(size / 2, 0.015f, 0.04f); // m that should be in sight
	if (onTrolley) {
		focus->SetParent(nullptr);
		focus->SetPosition(loose);
		pose.distance = std::clamp(2.4f * size + 0.36f, 0.42f, 0.7f);
		direction = PastObstacles({loose, radius, TrolleyDirection(loose), pose.distance, Up}, view->Trolley(),
								  view->Visible(geo)->pivot.Get());
		constexpr float BelowShelf = 0.35f; // m: the lamp stays under the upper one; its shadows fall to the side
		Shine(BelowShelf * Normalise(0.4f * direction + 0.7f * glm::cross(Up, direction) + Up));
		pose.lens = LensFor(size, pose.distance);
	} else {
		focus->SetParent(&view->node());
		focus->SetPosition(mounted);
		const float away = shot == Shot::Wrench ? 0.13f + 2 * size : 0.17f + 2.8f * size;
		pose.distance = std::clamp(away, 0.2f, 0.65f);
		direction = PastObstacles(
			{mounted, radius, SeatDirection(geo, mounted, blueprint), pose.distance, view->ApproachDir(geo)},
			Node::FindActive(StandName), &view->node());
		pose.lens = std::max(LensFor(size, pose.distance), SeatLens);
	}
	torch->SetEnabled(onTrolley);
	showsEngine = !onTrolley && direction.y < 0.7f; // its top has light enough
	pose.pitch = std::clamp(std::asin(std::clamp(direction.y, -1.f, 1.f)) * RadToDeg, rig->minPitch,
							std::min(rig->maxPitch, SteepestPitch));
	pose.yaw = YawAgainst(direction);
	middle = places.EngineCenterLocal(blueprint);
	GlideTo(pose, instant);
}

/// A way from the engine's middle as its heading and height (degrees), and the logarithm of its length. Between two
/// such places the camera goes round the engine, never through it.
static Vec3 Around(Vec3 way) {
	const float length = std::max(glm::length(way), 0.01f);
	return {std::atan2(way.x, way.z) * RadToDeg, std::asin(std::clamp(way.y / length, -1.f, 1.f)) * RadToDeg,
			std::log(length)};
}

void BenchCamera::GlideTo(const Pose& pose, bool instant) {
	const Node& eye = rig->node();
	const Camera* lens = eye.Get<Camera>();
	lensFrom = lens ? lens->fieldOfView : RoomLens;
	eyeFrom = Around(eye.Position() - places.View()->node().ToWorld(middle));
	gazeFrom = eye.Position() + eye.ForwardAxis() * rig->distance;
	rig->focusOverride = gaze;
	to = pose;
	camT = 0;
	if (!instant) return;
	TickCamera(GlideS);
	rig->ApplyNow();
}

void BenchCamera::GlideOn(float share) {
	const EngineBlockView* view = places.View();
	if (!view || rig->focusOverride != gaze) return;
	const Vec3 centre = view->node().ToWorld(middle), target = focus->Position();
	const Vec3 end = Around(target - Euler(to.pitch, to.yaw, 0) * Forward * to.distance - centre);
	const float heading = eyeFrom.x + share * DeltaAngle(eyeFrom.x, end.x);
	const Vec3 eye =
		centre + Euler(-Lerp(eyeFrom.y, end.y, share), heading, 0) * Forward * std::exp(Lerp(eyeFrom.z, end.z, share));
	gaze->SetPosition(glm::mix(gazeFrom, target, share));
	const Vec3 way = gaze->Position() - eye;
	rig->distance = std::max(glm::length(way), 0.01f);
	rig->yaw = std::atan2(way.x, way.z) * RadToDeg;
	rig->pitch = std::asin(std::clamp(-way.y / rig->distance, -1.f, 1.f)) * RadToDeg;
	rig->SnapFocus();
}

void BenchCamera::TickCamera(float dt) {
	if (!rig) return;
	yawLeft = rig->yaw;
	FocusLens();
	// The stand's own lamps are behind the engine from most sides.
	if (showsEngine) Shine(Euler(0, rig->yaw, 0) * Vec3{-0.6f, 0.5f, -0.5f});
	if (camT < 0) {                       // who zooms out wants to see the room
		constexpr float OpensOver = 1.5f; // m
		return SetLens(Lerp(to.lens, RoomLens, Clamp01((rig->distance - to.distance) / OpensOver)));
	}
	camT = std::min(1.f, camT + dt / GlideS);
	const float s = SmoothStep(0, 1, camT);
	GlideOn(s);
	SetLens(Lerp(lensFrom, to.lens, s));
	if (camT < 1) return;
	camT = -1;
	rig->yaw = to.yaw;
	rig->pitch = to.pitch;
	rig->distance = to.distance;
	if (rig->focusOverride == gaze) rig->focusOverride = focus;
}

} // namespace Torvella::AllodolaSim
