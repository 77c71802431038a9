#pragma once

#include <functional>
#include <set>
#include <string>

#include "data/career/career.h"
#include "engine/core/component.h"
#include "engine/ui/graphic.h"

/// Whole scooters and engines go on sale on the online marketplace. `host` is the screen that asked: closing it ends
/// what is under way, closing the dialog does not.
namespace Torvella::AllodolaSim {

namespace GarageCollectionUI {

/// Asks for a price, or the player reads why it can't be sold. `scooters`: how many he has.
void AskSell(Engine::Component& host, const OwnedVehiclePtr& vehicle, bool onLift, size_t scooters);
/// `dialog` closes on success; `message` shows how far it is.
Engine::Routine Publish(OwnedVehiclePtr vehicle, int64_t price, std::string description,
						Engine::Handle<Engine::Text> message, Engine::Handle<Engine::Node> dialog);
/// Takes the mark off scooters that are no longer for sale.
Engine::Routine PruneSales();

} // namespace GarageCollectionUI

namespace EngineRackUI {

void AskSell(Engine::Component& host, const EngineBlockPtr& block);
/// `done` gets an error text, empty on success.
Engine::Routine Sell(EngineBlockPtr block, int64_t price, std::string description,
					 std::function<void(const std::string& error)> done);

} // namespace EngineRackUI

/// Stands in a routine while it publishes something, so that nothing is listed twice.
class Publication {
public:
	explicit Publication(const std::string& uid) : uid(uid) { underWay.insert(uid); }
	~Publication() { underWay.erase(uid); }
	Publication(const Publication&) = delete;
	static bool UnderWay(const std::string& uid) { return underWay.contains(uid); }

private:
	std::string uid;
	static inline std::set<std::string> underWay;
};

} // namespace Torvella::AllodolaSim
