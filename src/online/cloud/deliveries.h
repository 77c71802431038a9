#pragma once

#include <string>
#include <vector>

#include "data/career/career.h"
#include "data/online/mini_json.h"

/// Takes over into a career what the market says was bought and sold. Everything is found by its uid, so a reply that
/// comes twice changes nothing the second time. Other players' records may hold anything.
namespace Torvella::Cloud::Deliveries {

struct Outcome {
	std::vector<std::string> arrived, sold; // titles for the player
	std::vector<std::string> listings;      // to acknowledge once the career is saved
	bool changed = false;
};

/// An exchange changed the career but could not save it: nothing is acknowledged until a save has succeeded.
inline bool Unsaved = false;

Outcome Apply(SaveData& career, const JsonValue& reply);

} // namespace Torvella::Cloud::Deliveries
