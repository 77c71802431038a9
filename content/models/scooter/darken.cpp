#include "scooter.h"
#include "shade.h"

namespace Torvella::Models {

static bool IsGlass(const Item::Coat& coat) {
	return coat.material == int(Look::Glass) || coat.material == int(Look::DialGlass);
}

void Darken(std::vector<Item>& items) {
	const auto all = [&](std::string_view start) {
		return Together(items, [&](const Item& item, const Item::Coat& coat) {
			return item.name.rfind(start, 0) == 0 && !IsGlass(coat);
		});
	};
	const Engine::TriangleTree whole = all(""), front = all("ALD_ruota_ant"), rear = all("ALD_ruota_post");
	constexpr float Reach = 160;
	for (Item& item : items) {
		// What turns sees only what turns with it.
		const Engine::TriangleTree& tree = item.name.rfind("ALD_ruota_ant", 0) == 0    ? front
										   : item.name.rfind("ALD_ruota_post", 0) == 0 ? rear
																					   : whole;
		for (Item::Coat& coat : item.coats)
			if (!IsGlass(coat)) Darken(coat, tree, Reach);
	}
}

} // namespace Torvella::Models
