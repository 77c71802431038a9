/*
 * Lists the races of a fixed table, one row each, and starts the chosen one through the hub. Rows
 * are built and refreshed by their place in Races, so both must keep the same order.
 */
#include "data/rules/rule_database.h"
#include "hub/menu/hub_manager.h"

namespace Torvella::AllodolaSim {

static constexpr std::string_view Races[] = {"race_amalfi",  "race_drag200",  "race_drag400",
											 "race_drag800", "race_circuito", "race_testtune"};

static std::string Caption(std::string_view raceId) {
	const RacePtr race = AllodolaSimDatabase::Load()->Race(raceId);
	// A race the database doesn't know still gets its row, with the bare id as caption.
	if (!race) return std::string(raceId);
	// A fee of 0 leaves only the name; a fee of 50 adds "iscrizione 50 €".
	const int fee = race->FeeNow();
	// Nothing of the fee is torn off where a line ends.
	return race->name + (fee > 0 ? "  ·\u00A0\u00A0iscrizione\u00A0" + std::to_string(fee) + "\u00A0€" : "");
}

namespace {

class RacesPage final : public HubPanel {
public:
	explicit RacesPage(MainMenuAndGarageHubManager& hub) : HubPanel(hub, "Gare", "GARE", "GARE SU STRADA") {
		int row = 0;
		for (const std::string_view id : Races) {
			const Area area = HubKit::RowArea(0.84f, row, 0.072f, 0.086f);
			Engine::Button& button =
				HubKit::Row(*node, "Gara_" + std::string(id), Caption(id), area, "piega", row == 0);
			HubKit::Fit(button.node(), 25, true);
			// The id views a string literal, so a copy of the view stays valid in the handler.
			button.clicked.Add([&hub, id] { hub.GoRace(std::string(id)); });
			rows.emplace_back(button);
			if (row++ == 0) panelFirst = button;
		}
		BackButton("Garage hub");
	}
	/// The player may have signed in since.
	void Refresh() override {
		for (size_t i = 0; i < rows.size(); ++i) AllodolaUI::SetText(rows[i].Get(), Caption(Races[i]));
	}

private:
	std::vector<Engine::Handle<Engine::Button>> rows;
};

} // namespace

HubPanels::Made HubPanels::Races(MainMenuAndGarageHubManager& hub) { return std::make_unique<RacesPage>(hub); }

} // namespace Torvella::AllodolaSim
