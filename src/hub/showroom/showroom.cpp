/*
 * Builds the garage scene, puts one scooter on its turntable and aims the camera at it each frame.
 * Create runs Build once; SetVehicle may then run repeatedly, each time replacing the scooter and
 * keeping its half size and centre height in State. OnLateFrame turns the pivot, fits the lens to
 * those measures, places the camera and only then lets the mirror follow. The queries at the end
 * work from the same camera, so they answer for its latest pose.
 */
#include "hub/showroom/showroom.h"

#include "data/career/workshop_file.h"
#include "engine/core/clock.h"
#include "engine/core/resources.h"
#include "engine/render/model.h"
#include "hub/showroom/room/room.h"
#include "hub/showroom/view/contact_shadows.h"
#include "hub/showroom/view/footprint.h"
#include "hub/showroom/view/lighting.h"
#include "hub/showroom/view/mirror_floor.h"
#include "hub/showroom/view/orbit.h"
#include "visuals/engine/engine_materials.h"
#include "visuals/scooter/merging.h"
#include "visuals/scooter/vehicle_appearance.h"
#include "visuals/scooter/vehicle_visual.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using ShowroomKit::TopY;

static Handle<HubShowroom> instance;
static constexpr float HeroYaw = -40; // of the turntable, degrees: the scooter's best side

struct HubShowroom::State {
	QualityPreset quality = QualityPreset::Balanced;
	Vec3 allodolaExt{0.36f, 0.56f, 0.88f}; // half the scooter's size
	float allodolaCenterY = 0.62f;         // its middle, m above the floor
	ShowroomOrbit orbit;
	ShowroomLens lens;
	MirrorFloor mirror;
	ContactShadows shadows;
	Handle<ReflectionProbe> probe;
	Handle<Renderer> signBack;
	ModelPtr model; // held, so that neither the next scooter nor those around it read the file again
};

HubShowroom::HubShowroom() : state(std::make_unique<State>()) { instance = this; }
HubShowroom::~HubShowroom() = default;
HubShowroom* HubShowroom::Instance() { return instance.Get(); }
void HubShowroom::OnDestroy() {
	// A newer showroom may have taken the place already; its entry must stay.
	if (instance == this) instance = nullptr;
}

bool HubShowroom::LowEnd() const { return state->quality == QualityPreset::MobilePerformance; }

// The room

HubShowroom& HubShowroom::Create() {
	HubShowroom& showroom = Node::Create("Showroom_Officina").Add<HubShowroom>();
	showroom.Build();
	return showroom;
}

void HubShowroom::Build() {
	// Read once: LowEnd and the mirror keep to the preset in force when the room was built.
	state->quality = AdaptiveQualityManager::I().Effective;
	Cam = Camera::Main();

	ShowroomKit::Atmosphere();
	ShowroomKit::Room(node());
	ShowroomKit::Props(node());
	state->signBack = ShowroomKit::Sign(node());
	Pivot = ShowroomKit::Turntable(node());
	Pivot->SetLocalEuler({0, HeroYaw, 0});

	ShowroomLight::Lights(node());
	ShowroomLight::PostFx(node(), state->quality);
	// The camera is set up before the mirror, which copies its settings, and after the room and
	// turntable, whose surfaces the mirror looks up by name.
	if (Cam) {
		ShowroomLight::SetupCamera(*Cam);
		state->mirror.SetupReflection(node(), *Pivot, *Cam, state->quality);
	}
	state->probe = ShowroomLight::SetupProbe(node(), state->quality);
	Run(RenderProbeLater());
	PBRWorkshopMaterials::SetSsao(!LowEnd());
}

/// Once what has just been built stands in its place.
Routine HubShowroom::RenderProbeLater() {
	co_await Frames(2);
	if (state->probe) state->probe->Render();
}

// The scooter

void HubShowroom::RemoveVehicle() {
	// The measures in State stay, so the camera keeps its framing over the empty turntable.
	if (Allodola) Allodola->node().Destroy();
	state->shadows.Clear();
}

void HubShowroom::SetVehicle(const VehicleData& data, const DisassemblyState* disassembly, const SavePtr& save,
							 const OwnedVehiclePtr& owned, const AllodolaSimDatabase& database) {
	if (!Pivot) return;
	RemoveVehicle();
	state->model = Resources::Load<Model>("Models/" + std::string(DetailedModelFor(&data)));
	// Boxes lie along the world's axes: one of 0.72 by 1.76 m, turned by 40 degrees, would measure
	// about 1.68 by 1.81 m.
	const Quat turned = Pivot->LocalRotation();
	Pivot->SetLocalRotation(Euler(Vec3(0))); // everything is measured at rest
	Allodola = VehicleVisual::CreateForRoad(data, Pivot.Get(), disassembly, save.get(), owned.get());
	Node& scooter = Allodola->node();
	// Comes before the measuring, which takes the scooter as it finds it.
	if (save && owned)
		VehicleAppearanceSync::Apply(Allodola->pitchPivot.Get(), *save, owned.get(),
									 WorkshopSaveSystem::StateFor(*owned, database).get());

	// The scooter is set down first, since the shadows are laid where its tyres then are, and the
	// tyres are found by node name before MergeParts works on them. With an empty box the former
	// measures and GroundGap stay.
	if (const Box box = StandOnParent(scooter, TopY); !box.Empty()) {
		state->allodolaExt = box.Size() / 2.f;
		state->allodolaCenterY = box.Centre().y;
		GroundGap = state->shadows.Build(*Pivot, scooter, state->allodolaExt);
		MergeParts(scooter);
	}
	Pivot->SetLocalRotation(turned);
	// Fit compares size and aspect but not the centre's height, so another scooter of equal size
	// would otherwise go unnoticed.
	state->lens.Refit();
	if (state->probe) Run(RenderProbeLater());
}

// The player's hands

void HubShowroom::Rotate(float deg) { state->orbit.Rotate(deg); }
void HubShowroom::Tilt(float deg) { state->orbit.Tilt(deg); }
void HubShowroom::Zoom(float factor) { state->orbit.Zoom(factor); }
void HubShowroom::SetDragging(bool on) { state->orbit.SetDragging(on); }
void HubShowroom::EndDrag() { state->orbit.Touched(); }
float HubShowroom::UserYaw() const { return state->orbit.userYaw; }

void HubShowroom::TestSet(float yaw, float zoomFactor) {
	ShowroomOrbit& orbit = state->orbit;
	orbit.userYaw = yaw;
	orbit.yawVel = 0;
	orbit.zoom = orbit.zoomTarget = std::clamp(zoomFactor, ShowroomOrbit::NearestZoom, ShowroomOrbit::FarthestZoom);
	// An input in the future: for the next 1000 seconds the time since the last one stays
	// negative.
	orbit.lastInput = Clock::UnscaledTime() + 1000;
}
void HubShowroom::TestRelease() { state->orbit.lastInput = Clock::UnscaledTime() - 100; }

// The camera

/// Swings slowly between -1 and 1.
static float Sway(double periodS) { return float(std::sin(2 * double(Pi) * Clock::UnscaledTime() / periodS)); }

void HubShowroom::OnLateFrame() {
	if (!Cam || !Pivot) return;
	ShowroomOrbit& orbit = state->orbit;
	ShowroomLens& lens = state->lens;
	// A hitch of half a second counts as 0.05 s, so the turntable does not leap.
	orbit.Step(std::min(Clock::UnscaledFrameTime(), 0.05f));
	Pivot->SetLocalEuler({0, orbit.userYaw + HeroYaw, 0});

	const Vec2 screen = Cam->PixelSize();
	lens.Fit(state->allodolaExt, state->allodolaCenterY, screen.x / std::max(screen.y, 1.f));
	// The yaw runs from 180 to 189 degrees and, without tilt, the elevation from 2.7 to 4.3, the
	// very ends that ShowroomLens::Span tests. The periods of 21, 28 and 17 s repeat together only
	// after 1428 s.
	const Quat look = Euler(ShowroomLens::BaseElevation + orbit.tilt + ShowroomLens::OrbitEl * Sway(21),
							180 + ShowroomLens::OrbitAz / 2 * (Sway(28) + 1), 0);
	const float distance = (1 + 0.02f * Sway(17)) * lens.fitDist * orbit.zoom;
	// Steps back from the scooter's middle along the line of sight, so the camera stays aimed at
	// it however it sways.
	Cam->node().SetPose(Pivot->Position() + Up * state->allodolaCenterY - look * Forward * distance, look);
	lens.ApplyLens(*Cam, *Cam, false);
	state->mirror.UpdateReflection(*Cam, lens);
}

// What the player sees

static void AddCorners(Box& seen, const Box& box, const Camera& camera) {
	// Three bits choose min or max for x, y and z: corner 5 is max x, min y, max z.
	for (int corner = 0; corner < 8; ++corner)
		seen.Add(camera.WorldToViewport({corner & 1 ? box.max.x : box.min.x, corner & 2 ? box.max.y : box.min.y,
										 corner & 4 ? box.max.z : box.min.z}));
}

static Rect ToRect(const Box& seen) {
	if (seen.Empty()) return {};
	return {seen.min.x, seen.min.y, seen.Size().x, seen.Size().y};
}

Rect HubShowroom::AllodolaScreenRect() const {
	if (!Allodola || !Cam) return {};
	Box seen;
	// The corners of each part's box are projected, so the rectangle may be somewhat larger than
	// the outline seen.
	for (const Renderer* renderer : Allodola->node().AllBelow<Renderer>(Node::Which::ActiveOnly))
		if (const Box box = renderer->Bounds(); !box.Empty()) AddCorners(seen, box, *Cam);
	return ToRect(seen);
}

Rect HubShowroom::SignScreenRect() const {
	if (!state->signBack || !Cam) return {};
	Box seen;
	AddCorners(seen, state->signBack->MeshBounds(), *Cam);
	return ToRect(seen);
}

static Vec3 Level(Vec3 v) { return {v.x, 0, v.z}; }

float HubShowroom::FacingAngle() const {
	if (!Allodola || !Cam) return 180;
	const Node& scooter = Allodola->node();
	// Height is dropped from both directions, so a camera higher up does not widen the angle.
	return Angle(Level(Cam->node().Position() - scooter.Position()), Level(scooter.ForwardAxis()));
}

bool HubShowroom::RightSideVisible() const {
	if (!Allodola || !Cam) return false;
	const Node& scooter = Allodola->node();
	return glm::dot(Level(Cam->node().Position() - scooter.Position()), Level(scooter.RightAxis())) > 0;
}

bool HubShowroom::PlanarReflection() const { return state->mirror.Exists(); }

} // namespace Torvella::AllodolaSim
