#pragma once

#include "racing/race/race_dashboard.h"
#include "simulation/engine/build_factory.h"
#include "support/driver.h"

namespace Torvella::AllodolaSim {

/// A dashboard on a canvas of its own, and a rider whose instruments the test sets.
struct DashboardScene {
	explicit DashboardScene(const Tests::Driver::Options& options = {.pictures = false}) : game("", options) {
		Engine::Node& node = Engine::Node::Create("Pilota_Tu");
		rider = &node.Add<AllodolaRoadController>();
		rider->SetEnabled(false); // nobody rides
		rider->dyn = node.Add<VehicleDynamicsController>();
		rider->dyn->simulate = false;
		const DatabasePtr database = AllodolaSimDatabase::Load();
		const auto scooter = AllodolaBuildFactory::CreateTemp(*database->Level(3));
		rider->build = AllodolaBuildFactory::Build(*scooter.career, scooter.vehicle, nullptr, *database);
		rider->build->redlineRpm = 11000;
		rider->diag = std::make_shared<EngineDiagnosticsAndFailureSystem>(rider->build, nullptr, 10.f);
		hud = &RaceDashboardUI::Build(Engine::Canvas::Create("Race_UI", 10).node());
	}

	/// Everything that a race can write at once, each text as long as it gets.
	void FillWithLongestTexts() {
		rider->dyn->rpm = 10850;
		rider->dyn->speedMs = 38;
		rider->dyn->gear = 4;
		rider->dyn->tuck01 = 1;
		rider->diag->thermal.chtC = 191;
		rider->ride.stressGearbox = 1;
		hud->ApplyClutchMode(ClutchMode::AnalogLever);
		hud->ApplyGearMode(false, true);
		hud->trackText->SetText("Circuito cittadino e tornanti in salita\n"
								"Allodolina 130,3 cc Polari 130 ghisa, aspirazione al carter (Ø57 x 51)");
		hud->timerText->SetText("1.284,36 s");
		hud->positionText->SetText("Posizione 4/4");
		hud->countdownText->SetText("VIA!");
		hud->Message("Sterzo ASSISTITO: la Allodolina segue la curva, tu correggi la traiettoria", 3);
	}

	Tests::Driver game;
	AllodolaRoadController* rider;
	RaceDashboardUI* hud;
};

} // namespace Torvella::AllodolaSim
