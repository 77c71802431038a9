#pragma once

#include <array>

#include "hub/menu/hub_panel.h"
#include "hub/menu/showroom_link.h"

namespace Torvella::AllodolaSim {

/// The pages of the menu.
enum HubPage { pMain, pNew, pLoad, pHub, pSettings, pRemap, pRaces, pDiag, HubPageCount };

/// Where a visit to the workshop begins: a place of the room, and a drawer of its screen. -1 = none, the place alone.
struct WorkshopPlace {
	std::string_view station;
	int tab = -1;
};
namespace WorkshopPlaces {
// clang-format off
inline constexpr WorkshopPlace Lift       {"STATION_ponte_alzamoto"};
inline constexpr WorkshopPlace Bench      {"STATION_banco_morsa"};
inline constexpr WorkshopPlace Dyno       {"STATION_banco_prova", 0};
inline constexpr WorkshopPlace Shop       {"STATION_banco_morsa", 2};
inline constexpr WorkshopPlace Departments{"FUOCO_banco_dima", 3};
// clang-format on
} // namespace WorkshopPlaces

/// The game's front door: a menu beside the showroom, of which one page is shown at a time, and the ways from here to
/// workshop and races.
class MainMenuAndGarageHubManager final : public Engine::Component {
public:
	// Pages.
	void Show(HubPage page);
	void Back(); // to the page before this one; from the main page nowhere
	HubPage Current() const { return current; }
	void Refresh(HubPage page) { panels[page]->Refresh(); }

	// Ways out.
	void OpenWorkshop(const WorkshopPlace& place);
	void GoRace(const std::string& raceId);
	/// True when the player's scooter has no engine to do this with; he is told, and shown the rack if it helps. A bare
	/// prototype frame has its engine built in the workshop: `allowNakedProto` lets it in there.
	bool NeedEngine(bool allowNakedProto = false);
	/// What the footer tells him then.
	static constexpr std::string_view
		NoEngineHint = "La Allodolina è senza motore: monta un motore dalla RASTRELLIERA MOTORI.",
		BareFrameHint = "Telaio Prototipo nudo: in officina monta il Carter BFA-X H2O e il motore Prototipo dal "
						"Negozio (reparto PROTOTIPO).";

	ShowroomLink showroom{*this};
	Engine::Handle<Node> canvas;
	Engine::Handle<Engine::Text> footer; // of the garage page: hints and results

	void OnCreate() override;
	void OnStart() override;
	void OnFrame() override;
	void OnDestroy() override;

private:
	void Build();

	std::array<std::unique_ptr<HubPanel>, HubPageCount> panels;
	HubPage current = pMain;
	Engine::Subscription scootersChanged, traded, signedIn;
};

} // namespace Torvella::AllodolaSim
