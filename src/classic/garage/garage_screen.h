#pragma once

#include "classic/shell/game_screen.h"

namespace Torvella {

/// Where the classic garage begins: the vehicle on its lift, how it is, and the ways to all other screens.
class GarageScreen final : public GameScreen {
public:
	using GameScreen::GameScreen;
	void Draw() override;

	static int RepairCost(const VehicleData& vehicle); // euros
	static bool NeedsService(const EngineBuild& build);

private:
	struct Status {
		enum { Failed, Worn, Incomplete, Ready } kind;
		std::string title, text;
	};
	Status Judge() const;

	void DrawVehicle();
	void DrawVehicleButtons();
	void DrawFigures();
	void StatusBox();
	void Advise(const Status& status); // starts the guide
	void DrawMenu();
	void DrawWorkMenu();
	void DrawOtherMenu();
	void GuidePanel() const;

	void Repair();
	bool ReadyOrSay();
	bool Menu(std::string_view id, std::string_view title, std::string_view description,
			  GameApp::Scr to); // a way there

	Rect LeftRect() const;
	Rect MenuRect() const;
	Engine::Vec2 leftScroll{0}, menuScroll{0};
};

} // namespace Torvella
