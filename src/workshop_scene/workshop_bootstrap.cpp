/*
 * Builds the workshop scene and keeps it in step with the current session. OnCreate makes the
 * garage and the stations and stores handles to the nodes that move; OnStart then finds the stand
 * its final place and puts the scooter on the lift. From there OnFrame follows the session: a new
 * one, or a change in it, renews the scooter's look, and a dyno run turns wheel and roller.
 */
#include "workshop_scene/workshop_bootstrap.h"

#include "data/career/workshop_file.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/clock.h"
#include "engine/core/scenes.h"
#include "simulation/engine/build_factory.h"
#include "visuals/engine/engine_effects.h"
#include "visuals/engine/engine_sound.h"
#include "visuals/room/department/racing_department.h"
#include "visuals/room/garage_visuals.h"
#include "visuals/room/marketing_sign.h"
#include "visuals/scooter/model_parts.h"
#include "visuals/scooter/vehicle_appearance.h"
#include "visuals/scooter/vehicle_visual.h"
#include "workshop_rules/session/dyno_run.h"
#include "workshop_scene/camera_rig.h"
#include "workshop_scene/engine_stand/engine_block_view.h"
#include "workshop_scene/engine_stand/holographic_ghost.h"
#include "workshop_scene/free_spot.h"
#include "workshop_scene/stations.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

static constexpr float RotorSpin = 4; // degrees/s

void WorkshopSceneBootstrap::OnCreate() {
	Instance = this;
	// Static, so it would otherwise keep the value that an earlier scene left behind.
	RotorAutoSpin = true;
	GarageVisuals::Lift lift;
	// Has to come before BuildEnvironment: Stations::Build builds a plain room if it finds no
	// garage.
	GarageVisuals::Build(nullptr, Camera::Main(), lift);
	BuildEnvironment(Camera::Main());
}

void WorkshopSceneBootstrap::BuildEnvironment(Camera* camera) {
	const Stations::Built stations = Stations::Build();
	// Set before the sound and the effects are added, since both hang on this anchor.
	liftAnchor = stations.anchors[WorkshopCameraRig::Lift];
	dyno = stations.anchors[WorkshopCameraRig::Dyno];
	dynoFooting = Node::FindActive("G_ponte_zoccolo"); // the garage model's
	roller = stations.roller;
	engineStandRotor = stations.engineStandRotor;
	if (camera) camera->node().GetOrAdd<WorkshopCameraRig>().stations = stations.anchors;
	Node::Create("GhostOlografico").Add<HolographicGhost>();
	AddEngineSound();
	AddEngineEffects();
}

void WorkshopSceneBootstrap::AddEngineSound() const {
	Node& engine = Node::Create("Motore_Audio", liftAnchor.Get());
	engine.SetLocalPosition({0.15f, 0.35f, 0.05f});
	engine.Add<AudioSource>();
	engine.Add<TwoStrokeProceduralAudio>();
}

void WorkshopSceneBootstrap::AddEngineEffects() {
	const auto place = [&](std::string_view name, Vec3 position) -> Node& {
		Node& node = Node::Create(name, liftAnchor.Get());
		node.SetLocalPosition(position);
		return node;
	};
	// These nodes belong to the lift, not to the scooter, so they outlast a respawn.
	vfx = place("Motore_VFX", Vec3(0)).Add<EngineVFXController>();
	vfx->exhaustTip = place("PuntaScarico", {0.18f, 0.28f, -0.32f});
	vfx->cylinderHead = place("TestaCilindro", {0.12f, 0.38f, 0.05f});
}

void WorkshopSceneBootstrap::OnStart() {
	RelocateStand();
	RacingDepartmentDressing::Build();
	SpawnAllodola();
	Node* engine = Node::FindActive("Motore_sul_cavalletto");
	if (engine && EngineBlockView::Available()) engine->GetOrAdd<EngineBlockView>();
	GarageMarketingSign::Ensure();
}

/// Once more, now that all of the room stands.
void WorkshopSceneBootstrap::RelocateStand() const {
	Node* stand = Node::FindActive("STATION_cavalletto_motore");
	const Node* vice = Node::FindActive("STATION_banco_morsa");
	if (!stand || !liftAnchor) return;
	const Vec3 now = stand->Position(), near = vice ? vice->Position() : now;
	const Vec3 spot = FreeSpot::FindFreeSpot({near, liftAnchor->Position(), liftAnchor->ForwardAxis(), now, stand}).at;
	// Takes over the place on the floor but keeps the stand's own height.
	stand->SetPosition({spot.x, now.y, spot.z});
}

// The scooter

void WorkshopSceneBootstrap::SpawnAllodola() {
	if (!liftAnchor) return;
	const SavePtr career = WorkshopSaveSystem::Main();
	const OwnedVehiclePtr owned = AllodolaBuildFactory::PlayerAllodola(*career);
	const VehiclePtr vehicle = DatabaseManager::GetVehicle(owned->vehicleId);
	// With no lift or an unknown vehicle no scooter is made, which is why the other methods test
	// the handle before using it.
	if (!vehicle) return;
	allodola = VehicleVisual::CreateForRoad(*vehicle, liftAnchor.Get(), &owned->disassembly, career.get(), owned.get());
	// Set anew for each scooter, because the former pivot goes with the scooter that
	// RespawnAllodola destroys.
	vfx->vibrateTarget = allodola->pitchPivot;
}

void WorkshopSceneBootstrap::RespawnAllodola() {
	if (allodola) allodola->node().Destroy();
	SpawnAllodola();
	// FollowLook returns at once for a session it already knows, so the new scooter would stay
	// without its look if it were not given here.
	if (lookOf && lookOf == WorkshopSession::Current()) ShowLook(); // else the next frame finds the session
}

Node* WorkshopSceneBootstrap::AllodolaRoot() const {
	if (!allodola) return nullptr;
	return allodola->pitchPivot ? allodola->pitchPivot.Get() : &allodola->node();
}

void WorkshopSceneBootstrap::SetAllodolaVisible(bool on) {
	if (allodola) allodola->node().SetActive(on);
}

/// The station itself stays: the camera may have to find it.
void WorkshopSceneBootstrap::SetDynoVisible(bool on) {
	for (Node* part : dyno->Children()) part->SetActive(on);
	if (dynoFooting) dynoFooting->SetActive(on);
}

void WorkshopSceneBootstrap::ApplyLook(VehicleVisual* visual, const SaveData& career, const OwnedVehicle* vehicle,
									   const AllodolaVehicleState* state) {
	if (!visual || !state) return;
	visual->WearExhaust(AllodolaBuildFactory::Installed(career, vehicle, PartFunctions::Exhaust).get());
	Node* root = visual->pitchPivot ? visual->pitchPivot.Get() : &visual->node();
	VehicleAppearanceSync::Apply(root, career, vehicle, state);
}

void WorkshopSceneBootstrap::FollowLook(const SessionPtr& session) {
	// Without a scooter the session is not noted down, so the next frames try again until there is
	// one.
	if (lookOf == session || !allodola) return;
	lookOf = session;
	lookChanged = Subscription(session->OnChanged, [this] { ShowLook(); });
	ShowLook();
}

void WorkshopSceneBootstrap::ShowLook() {
	if (!allodola) return;
	// The order matters: the parts taken off come back, the look goes on the whole scooter, and
	// then the parts missing from the assembly are stripped again. Callers must have set lookOf.
	stripped.Restore();
	ApplyLook(allodola.Get(), *lookOf->save, lookOf->vehicle.get(), lookOf->state.get());
	stripped.Strip(*AllodolaRoot(), *lookOf->blueprint, *lookOf->state->assembly);
}

// Every frame

void WorkshopSceneBootstrap::OnFrame() {
	const SessionPtr session = WorkshopSession::Current();
	// Without a session the engine stand does not turn either.
	if (!session) return;
	FollowLook(session);
	const DynoRunSimulator& dyno = *session->dyno;
	if (dyno.phase == RunPhase::Running && dyno.wheelOmega > 0) {
		if (allodola) allodola->Spin(dyno.wheelOmega * Clock::FrameTime() * RadToDeg, 0);
		TurnRoller(*session, dyno.wheelOmega);
	}
	// The step is added to the present rotation, so after a pause the stand goes on from where it
	// was left.
	if (engineStandRotor && RotorAutoSpin)
		engineStandRotor->SetLocalRotation(engineStandRotor->LocalRotation() *
										   AngleAxis(RotorSpin * Clock::FrameTime(), Forward));
}

void WorkshopSceneBootstrap::TurnRoller(const WorkshopSession& session, float wheelOmega) {
	if (!roller) return;
	// Tyre and roller share the speed at their surface: a wheel of 0.2 m on a roller of 0.1 m
	// would turn it twice as fast.
	const float rollerOmega = wheelOmega * session.build->vehicle->wheelRadiusM / DynoRunSimulator::RollerRadiusM;
	// Wrapped so that the angle stays small and precise on long runs: 350 + 30 gives 20.
	rollerAngle = Repeat(rollerAngle + rollerOmega * Clock::FrameTime() * RadToDeg, 360);
	roller->SetLocalEuler({rollerAngle, 0, 90});
}

} // namespace Torvella::AllodolaSim
