#include "support/gallery/garage.h"

#include "engine/core/scenes.h"
#include "engine/render/camera.h"
#include "visuals/room/department/racing_department.h"
#include "workshop_scene/camera_rig.h"
#include "workshop_scene/workshop_bootstrap.h"

namespace Torvella::Tests {

using namespace Engine;
using AllodolaSim::WorkshopCameraRig;

static WorkshopCameraRig& FillRoom() {
	Camera& camera = Node::Create("MainCamera").Add<Camera>();
	camera.nearPlane = 0.05f;
	camera.farPlane = 60;
	Node::Create("Officina").Add<AllodolaSim::WorkshopSceneBootstrap>();
	return camera.node().GetOrAdd<WorkshopCameraRig>();
}

struct View {
	const char* name;
	Vec3 from, to; // m
};
static constexpr View Views[] = {
	{"Garage_Door", {2.7f, 1.55f, 2.9f}, {0.1f, 0.75f, -1.7f}},
	{"Garage_Windows", {3.7f, 1.5f, 0.9f}, {-3, 1.0f, -0.3f}},
	{"Garage_Corner", {-5.2f, 1.7f, -3.6f}, {4, 1.1f, 2.5f}},
	{"Garage_Bench", {2.4f, 1.6f, -2.2f}, {3.6f, 1, -4.6f}},
	{"Garage_Stores", {2.6f, 1.6f, 0.6f}, {6, 0.6f, -0.7f}},
	{"Garage_Vice", {4.5f, 1.4f, -3.75f}, {3.6f, 1, -4.6f}},
	{"Garage_Porting", {3.9f, 1.45f, -2.1f}, {3.4f, 0.8f, -3.15f}},
	{"Garage_Dyno", {0.5f, 1.2f, 1}, {0.95f, 0.65f, -0.45f}},
	{"Garage_Jig", {-0.9f, 1.3f, 1.1f}, {-2.4f, 0.45f, -0.2f}},
	{"Garage_Booth", {-3.2f, 1.5f, 1}, {-2.4f, 1.15f, 4}},
	{"Garage_Back", {-0.5f, 1.7f, -0.5f}, {-0.5f, 2, -6}},
	{"Garage_Right", {0.5f, 1.7f, 1}, {6, 1.6f, 1}},
	{"Garage_Left", {-4.6f, 1.7f, -2.6f}, {-7, 1.6f, -2.6f}},
	{"Garage_BehindBench", {2, 1.7f, -6.2f}, {3.4f, 0.8f, -4.6f}},
};

/// Takes the place from which all of the room can be seen, once it stands.
struct Overlooking final : Component {
	void OnStart() override {
		if (const auto pose = AllodolaSim::RacingDepartmentDressing::PanoramaPose())
			node().SetPose(pose->position, pose->rotation);
	}
};

void RegisterGarageGallery() {
	Scenes::Register("Garage_Panorama", [] {
		FillRoom().SetEnabled(false);
		Camera::Main()->node().Add<Overlooking>();
	});
	for (int station = 0; station < WorkshopCameraRig::StationCount; ++station)
		Scenes::Register("Garage_Station_" + std::to_string(station), [=] { FillRoom().station = station; });
	for (const View& view : Views)
		Scenes::Register(view.name, [=] {
			WorkshopCameraRig& rig = FillRoom();
			rig.SetEnabled(false);
			rig.node().SetPosition(view.from);
			rig.node().SetRotation(LookRotation(view.to - view.from));
		});
}

} // namespace Torvella::Tests
