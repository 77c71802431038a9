#pragma once

#include <string>

#include "data/career/career.h"
#include "data/catalogue/catalogue_records.h"
#include "engine/core/component.h"
#include "engine/ui/controls.h"

/// Puts one part of the inventory on the market: the master's certificate, his estimate, and the player's price.
namespace Torvella::Cloud {

class SellItemDialog final : public Engine::Component {
public:
	static void Show(const ItemPtr& item);                                // or the player reads why not
	static int Estimate(const InventoryItem* item, const PartData* part); // coins
	static std::string Dremel(const InventoryItem& item);

private:
	void Build(const PartData& part);
	void Close();
	void Ask();
	Engine::Routine Publish(int64_t price, std::string description);

	static inline Engine::Handle<SellItemDialog> open;
	ItemPtr item;
	std::string partName;
	Engine::Handle<Engine::TextField> price, description;
	Engine::Handle<Engine::Text> status;
	Engine::RoutineRef publishing;
};

} // namespace Torvella::Cloud
