#pragma once

#include "data/rules/rule_database.h"
#include "ui_input/kits/allodola_ui.h"
#include "workshop_scene/slide_drawer.h"

namespace Torvella::AllodolaSim {

/// Which page of the workshop is open. From `Dyno` on it is a drawer at the screen's edge.
namespace WorkshopTab {
enum : int { None = -9, Frame = -2, Bench = -1, Dyno = 0, SparkPlug, Shop, Departments, Inventory, DrawerEnd };
}

/// The master's guide to the assembly, as the screen and the bench use it.
class AssemblyGuide : public Engine::Component {
public:
	// The step at hand.
	int activePhase = 3; // 1..4
	virtual void SetPhase(int phase) = 0;
	virtual NodePtr CurrentNode() const = 0; // null = the phase is complete
	virtual int Choice() const = 0;          // which way round, for the current step: 0 or 1; -1 = no answer yet
	virtual void ChooseOption(int option) = 0;
	virtual void InstallWithTorque(float nm) = 0; // the current step; the player is told how it went
	virtual void RemoveLastInstalled() = 0;       // of the phase, or the next one of an open replacement

	// The window with his advice.
	virtual bool DetailOpen() const = 0;
	virtual void SetDetail(bool on) = 0;
	virtual void ToggleGuide() = 0;
};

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
	Engine::Handle<AssemblyGuide> hud;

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

/// What slides into the screen: each builds one drawer below it and returns its component.
using DrawerHook = Engine::Hook<Engine::Component*(Node& screen)>;
inline DrawerHook BuildDynoDrawer{"BuildDynoDrawer"}, BuildSparkPlugDrawer{"BuildSparkPlugDrawer"},
	BuildShop{"BuildShop"}, BuildDepartments{"BuildDepartments"}, BuildInventory{"BuildInventory"};
inline Engine::Hook<AssemblyGuide*(Node& screen)> BuildGuide{"BuildGuide"};
/// Makes a button open the sheet of installed parts.
inline Engine::Hook<void(Engine::Button& button)> OpensInstalledParts{"OpensInstalledParts"};

} // namespace WorkshopUIBuilder

} // namespace Torvella::AllodolaSim
