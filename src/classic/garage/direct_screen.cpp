#include "classic/garage/direct_screen.h"

#include "classic/garage/garage_3d_workspace.h"
#include "workshop_rules/economy/titles.h"

namespace Torvella {

DirectScreen::DirectScreen(GameApp& app)
	: GameScreen(app), changed(app.garage->direct->Changed, [this] { KeepState(); }),
	  exit(app.garage->direct->Exit, [&app] { app.SetScr(GameApp::Scr::Garage); }) {}

void DirectScreen::KeepState() {
	const Engine::Handle<DetailedVehicleView>& view = app.garage->detailed;
	if (!view) return;
	app.ov->disassembly = view->logic.Snapshot();
	app.Dirty();
}

void DirectScreen::Draw() {
	const VehicleData& vehicle = *app.B()->vehicle;
	app.TopBar("OFFICINA  -  " + (vehicle.IsTwoWheeler() ? AllodolaSim::DynamicVehicleAndPartTitleSystem::VehicleTitle(
															   *app.save, app.ov.get())
														 : vehicle.name));
}

} // namespace Torvella
