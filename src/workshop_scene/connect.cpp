/*
 * Fills the workshop's scene and hands the rules and the input code functions through which they
 * reach its screen and bench. The functions look up the screen or bench when they are called, so
 * they can be set before either exists.
 */
#include "workshop_scene/connect.h"

#include "data/career/workshop_file.h"
#include "engine/audio/audio.h"
#include "engine/core/scenes.h"
#include "engine/render/camera.h"
#include "ui_input/adaptation/gamepad_focus.h"
#include "workshop_rules/master/advisor_hooks.h"
#include "workshop_scene/bench/engine_bench.h"
#include "workshop_scene/lift/frame_tab.h"
#include "workshop_scene/workshop_bootstrap.h"
#include "workshop_scene/workshop_screen.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

/// The screen starts first: it opens the session that the rest of the workshop shows.
static void FillWorkshop() {
	Camera& camera = Node::Create("MainCamera").Add<Camera>();
	camera.nearPlane = 0.05f;
	camera.farPlane = 60;
	camera.node().Add<AudioListener>();
	Node::Create("UI_Officina").Add<WorkshopUIManager>();
	Node::Create("Officina").Add<WorkshopSceneBootstrap>();
}

void ConnectWorkshopScene() {
	Scenes::Register(WorkshopSaveSystem::WorkshopScene, FillWorkshop);
	WorkshopHooks::AddFrameMode.Set([](WorkshopUIManager& screen) -> FrameMode* {
		// The mode lives on the screen's own node, so the caller gets a pointer that it doesn't
		// own. `ui` is set before anyone else sees the mode.
		TelaioDirectMode& frame = screen.node().Add<TelaioDirectMode>();
		frame.ui = screen;
		return &frame;
	});
	OpenDremel.Set([] {
		if (auto* screen = Scenes::First<WorkshopUIManager>()) screen->OpenDremel();
	});
	RepairGuide::ActiveBench.Set([]() -> RepairGuide::Bench* {
		EngineBenchDirect* bench = EngineBenchDirect::Instance();
		// A bench that exists but isn't active counts as none.
		return bench && bench->Active() ? bench : nullptr;
	});
	RepairGuide::StepToArea.Set([](std::string_view nodeId) {
		const int area = EngineBenchDirect::AreaForNode(nodeId);
		// A node of the whole engine has no area button, so its step stays empty. For area 2 the
		// button would be "Area2".
		if (area == BenchAreas::WholeEngine) return RepairGuide::Step();
		return RepairGuide::Step::Btn("Area" + std::to_string(area), std::string(BenchAreas::Title[size_t(area)]));
	});
	SmartGamepadFocusManager::RequestCursorSnap.Set(EngineBenchDirect::RequestCursorSnap);
}

} // namespace Torvella::AllodolaSim
