/*
 * Puts three department panes behind a row of tabs and turns the workshop camera to the station of
 * the one in view. Building makes the tabs and panes, lets the departments fill their panes and
 * then hides the two that are not selected. A click on a tab goes through Sub, which stores the
 * choice, swaps the panes and aims the camera; opening the drawer again aims at the stored choice.
 */
#include "workshop_drawers/departments/departments_drawer.h"

#include "engine/core/scenes.h"
#include "workshop_drawers/caption_fit.h"
#include "workshop_drawers/departments/intake_department.h"
#include "workshop_drawers/departments/jig_department.h"
#include "workshop_drawers/departments/paint_department.h"
#include "workshop_scene/camera_rig.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

/// Degrees from where a station points: so the camera stands before the benches, and in the booth sees the outside of
/// what is painted.
constexpr float ViewYaw = 200;

// Rows are looked up by enum value, so their order must stay Intake, FrameJig, PaintBooth.
struct Row {
	const char *tabName, *caption, *paneName;
	float x0, x1; // of its tab
	std::string_view station;
};
// clang-format off
constexpr Row Departments[WorkshopDepartmentsUI::Count] = {
	{"SubAspirazione",  "Aspirazione",  "Aspirazione",  0.015f, 0.33f,  "STATION_banco_morsa"},
	{"SubDima",         "Banco dima",   "Dima",         0.34f,  0.66f,  "FUOCO_banco_dima"},
	{"SubVerniciatura", "Verniciatura", "Verniciatura", 0.67f,  0.985f, "FUOCO_cabina_verniciatura"},
};
// clang-format on

} // namespace

WorkshopDepartmentsUI& WorkshopDepartmentsUI::Build(Node& parent) {
	Node& drawer = AllodolaUI::Card(parent, "RepartiUI", AllodolaUI::Drawer, AllodolaUI::PanelBg).node();
	WorkshopDepartmentsUI& departments = drawer.Add<WorkshopDepartmentsUI>();
	AllodolaUI::Label(drawer, "Titolo", "REPARTI OFFICINA", 28, {0.03f, 0.948f, 0.97f, 0.995f}, TextAnchor::MiddleLeft,
					  FontStyle::Bold);
	for (int i = 0; i < Count; ++i) {
		const Row& row = Departments[i];
		Button& tab = AllodolaUI::Button(drawer, row.tabName, row.caption, {row.x0, 0.885f, row.x1, 0.94f});
		tab.clicked.Add([&departments, i] { departments.Sub(i); });
		departments.tabs[size_t(i)] = &tab;
		departments.panes[size_t(i)] = &AllodolaUI::Rect(drawer, row.paneName, {0, 0, 1, 0.875f}).node();
	}
	IntakeDepartment::Build(departments.Pane(Intake));
	JigDepartment::Build(departments.Pane(FrameJig));
	PaintDepartment::Build(departments.Pane(PaintBooth));
	// Comes after the departments have filled their panes, so that their captions exist by then.
	CaptionFit::Tighten(drawer);
	departments.ShowPane();
	return departments;
}

/// Whoever asks for another station after opening the drawer gets it.
void WorkshopDepartmentsUI::OnEnable() {
	// The component is added before its tabs exist; an empty last slot means Build is still under
	// way, and the camera is left alone.
	if (tabs.back()) AimCamera();
}

void WorkshopDepartmentsUI::Sub(int department) {
	sub = department;
	ShowPane();
	AimCamera();
}

void WorkshopDepartmentsUI::ShowPane() {
	for (int i = 0; i < Count; ++i) {
		panes[size_t(i)]->SetActive(i == sub);
		tabs[size_t(i)]->node().Get<Image>()->SetColour(i == sub ? AllodolaUI::Accent : AllodolaUI::BtnCol);
	}
}

void WorkshopDepartmentsUI::AimCamera() const {
	auto* rig = Scenes::First<WorkshopCameraRig>();
	if (!rig) return;
	const Node* station = Node::FindActive(Departments[sub].station);
	if (!station) return;
	rig->FocusStation(station);
	// Set after FocusStation, so this yaw is the one that stays. A station facing +x gives
	// atan2(1, 0) = 90 degrees and a yaw of 290; one facing +z gives 200.
	rig->yaw = ViewYaw + std::atan2(station->ForwardAxis().x, station->ForwardAxis().z) * RadToDeg;
	if (sub != PaintBooth) return;
	rig->pitch = 14;
	rig->distance = 2.4f;
}

} // namespace Torvella::AllodolaSim
