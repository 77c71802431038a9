#pragma once

#include <array>

#include "data/career/career.h"
#include "data/rules/blueprint.h"
#include "engine/core/event.h"
#include "engine/ui/controls.h"
#include "ui_input/kits/allodola_ui.h"
#include "workshop_rules/economy/shop_catalogue.h"

namespace Torvella::AllodolaSim {

/// The drawer "INVENTARIO OFFICINA": the player's loose parts by department, the used ones, and what lies on the
/// trolley beside the engine. From here parts go to the bench, into a project, or on sale.
class InventoryUI final : public Engine::Component {
public:
	/// The departments of the shop without the prototype's, whose place the used parts take, and the trolley.
	static constexpr int UsedCat = ShopCatalog::DepartmentCount - 1, TrolleyCat = UsedCat + 1,
						 CatCount = TrolleyCat + 1;

	/// Below a canvas.
	static InventoryUI& Build(Node& parent);

	/// Set by the online services: asks on what terms an item goes on sale.
	static inline Engine::Hook<void(const ItemPtr& item)> SellItemDialog{"SellItemDialog"};

	void OpenCategoryForTest(int category);
	int RowCount = 0; // of the shelf, as last built

	void OnEnable() override;
	void OnStart() override;
	void OnFrame() override;

private:
	/// A row of the shelf: a loose part, or a node of the engine on the trolley.
	struct Entry {
		PartPtr part;
		ItemPtr item;
		NodePtr node;
	};
	using Counts = std::array<int, CatCount>;
	std::vector<Entry> Collect(int category, Counts& counts) const;
	void CollectTrolley(int category, Counts& counts, std::vector<Entry>& rows) const;
	std::string Key() const; // changes with what the shelf shows
	void Rebuild();
	void RefreshProjectButton();
	void ShowSummary(int rows);
	void AddTrolleyRow(const PartNode& part);
	void AddItemRow(const Entry& entry);
	void AddPick(Node& row, const ItemPtr& item);
	void AddMount(Node& row, const Entry& entry);

	int cat = 0;
	bool dirty = true;
	float refreshT = 0; // s until the next look for changes
	std::string lastKey;
	Engine::Text *moneyText = nullptr, *summaryText = nullptr;
	std::vector<Engine::Button*> categoryBtns;
	Engine::Button* projectBtn = nullptr;
	Node* listContent = nullptr;
};

} // namespace Torvella::AllodolaSim
