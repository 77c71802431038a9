#pragma once

#include "data/rule_database.h"
#include "ui_input/kits/allodola_ui.h"
#include "workshop_drawers/master_mechanic_hud.h"
#include "workshop_scene/slide_drawer.h"

namespace Torvella::AllodolaSim {

/// Which page of the workshop is open. From `Dyno` on it is a drawer at the screen's edge.
namespace WorkshopTab {
enum : int { None = -9, Frame = -2, Bench = -1, Dyno = 0, SparkPlug, Shop, Departments, Inventory, DrawerEnd };
}

/// The widgets of the workshop screen. A drawer that is not built yet is empty, and its tab is switched off.
struct WorkshopCanvas {
	using ButtonHandle = Engine::Handle<Engine::Button>;
	using TextHandle = Engine::Handle<Engine::Text>;

	Engine::Handle<Node> orbitArea; // catches what no widget takes: presses on the workshop itself

	// Top bar.
	TextHandle titleText, subtitleText, moneyText, chtBadge;
	ButtonHandle backBtn, tabTelaio, tabMotore, tabDyno, tabPlug, tabDremel, tabShop, tabInventory, tabDepts, racesBtn,
		installedPartsBtn;
	Engine::Handle<SlideDrawer> topSlide;

	Engine::Handle<Engine::Component> drawers[WorkshopTab::DrawerEnd]; // by tab
	Engine::Handle<MasterMechanicHUD> hud;

	// Race menu.
	Engine::Handle<Node> raceMenu;
	struct RaceButton {
		std::string_view raceId;
		ButtonHandle button;
	};
	std::vector<RaceButton> races;
	ButtonHandle firstRaceBtn, raceCloseBtn, damperMinusBtn, damperPlusBtn;
	TextHandle lastResultText, damperText;

	ButtonHandle TabButton(int tab) const; // of a drawer
};

namespace WorkshopUIBuilder {

/// Makes the node the screen's canvas and builds everything below it.
WorkshopCanvas Build(Node& screen);
/// Name, first prize and fee of a race; the bare id when there is no such race.
std::string RaceLabel(const AllodolaSimDatabase& database, std::string_view raceId);

/// Drawers of later files: each builds one below the screen and returns its component.
using DrawerHook = Engine::Hook<Engine::Component*(Node& screen)>;
inline DrawerHook BuildSparkPlugDrawer, BuildShop, BuildDepartments, BuildInventory;
/// Makes a button open the sheet of installed parts.
inline Engine::Hook<void(Engine::Button& button)> OpensInstalledParts;

} // namespace WorkshopUIBuilder

} // namespace Torvella::AllodolaSim
