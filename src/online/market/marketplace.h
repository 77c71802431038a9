#pragma once

#include <string>
#include <vector>

#include "data/online/mini_json.h"
#include "engine/core/component.h"
#include "engine/core/event.h"
#include "engine/ui/controls.h"

/// The market of parts, engines and whole scooters between players, for coins.
namespace Torvella::Cloud {

class MarketplaceUI final : public Engine::Component {
public:
	/// Does nothing while it is open; without a connected account the player reads what is missing.
	static void Open();
	/// Set by the garage hub: a scooter of which the listing is gone is no longer for sale.
	static inline Engine::Hook<void()> Withdrawn{"Withdrawn"};
	static std::string Dremel(const std::string& mode);       // as the player reads it
	static int CatOf(const JsonValue& listing);               // index into the categories; -1 = only under "Tutti"
	static std::string Certificate(const JsonValue& listing); // in a line

	void OnFrame() override; // adds cards as the player scrolls down

private:
	enum Tab { Buying, Mine, Selling };

	void Build();
	void BuildLists();
	void Close();
	void SetTab(Tab value);
	void Reload();

	Engine::Routine Load();
	Engine::Routine FitColumns();
	static void Do(const std::string& function, const std::string& listing, const std::string& success);
	static Engine::Routine Send(std::string function, std::string listing, std::string success);
	void Render();
	bool Passes(const JsonValue& listing, const std::string& wanted) const;
	void ShowCount(size_t shown);

	void Card(const JsonValue& listing);
	void CardAction(Engine::Node& card, const JsonValue& listing);
	void AskToBuy(const JsonValue& listing);
	void AskToWithdraw(const JsonValue& listing);
	static void Sheet(const JsonValue& listing);

	// Selling from the storage (storage_sale.cpp).
	Engine::Routine LoadSell();
	void SellRow(const JsonValue& part);
	Engine::Routine Sell(std::string part, int64_t price, std::string description);

	static inline Engine::Handle<MarketplaceUI> open;
	Tab tab = Buying;
	int cat = 0;
	std::vector<JsonValue> rows;           // as they came
	std::vector<const JsonValue*> waiting; // of the rows that pass the filters: still without a card, last first
	Engine::RoutineRef loading;
	std::vector<Engine::Handle<Engine::Button>> catBtns;
	Engine::Handle<Engine::TextField> search;
	Engine::Handle<Engine::Node> gridView, sellView;
	Engine::Handle<Engine::UiTransform> grid, sellList;
	Engine::Handle<Engine::Text> credits, status;
};

} // namespace Torvella::Cloud
