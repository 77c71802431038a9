#pragma once

#include <cstdint>
#include <string_view>

#include "engine/core/format.h"

namespace Torvella::Cloud {

/// The price that a player has typed, in coins; 0 when it is none.
inline int64_t TypedPrice(std::string_view text) {
	const auto price = Engine::ParseLong(text);
	return price && *price > 0 ? *price : 0;
}
inline constexpr std::string_view NoPrice = "Scrivi un prezzo in monete.";

/// What the seller gets: the price less 5 %, rounded up.
inline int64_t SellerShare(int64_t price) { return price - price / 20 - (price % 20 > 0); }

} // namespace Torvella::Cloud
