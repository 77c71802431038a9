/*
 * Stores the state of disassembly with the owned vehicle at each change on the lift, and goes back
 * to the garage when the direct work ends.
 */
#include "classic/garage/direct_screen.h"

#include "classic/garage/garage_3d_workspace.h"
#include "workshop_rules/economy/titles.h"

namespace Torvella {

// Both subscriptions reach through `app.garage`, so the room must be built before this screen.
DirectScreen::DirectScreen(GameApp& app)
	: GameScreen(app), changed(app.garage->direct->Changed, [this] { KeepState(); }),
	  exit(app.garage->direct->Exit, [&app] { app.SetScr(GameApp::Scr::Garage); }) {}

void DirectScreen::KeepState() {
	const Engine::Handle<DetailedVehicleView>& view = app.garage->detailed;
	if (!view) return;
	// `ShowVehicle` hands this state to the next detailed view, so a half-dismantled scooter can
	// be shown as it was left.
	app.ov->disassembly = view->logic.Snapshot();
	app.Dirty();
}

void DirectScreen::Draw() {
	const float besideBulb = 0.24f * app.vw; // the master's, who may have something to say
	const VehicleData& vehicle = *app.B()->vehicle;
	const std::string title = vehicle.IsTwoWheeler()
								  ? AllodolaSim::DynamicVehicleAndPartTitleSystem::VehicleTitle(*app.save, app.ov.get())
								  : vehicle.name;
	app.TopBar("OFFICINA  -  ");
	Engine::Gui::Style fitted = GameApp::sTitle();
	fitted.text.bestFitMin = 14;
	fitted.text.bestFitMax = 26;
	Engine::Gui::Label({besideBulb, 8, app.vw - 190 - besideBulb, 40}, title, fitted);
}

} // namespace Torvella
