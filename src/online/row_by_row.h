#pragma once

#include <algorithm>

#include "data/online/mini_json.h"
#include "engine/core/routine.h"

namespace Torvella::Cloud {

/// Calls `make` for each value of a reply's list, at most the first `most`, a few in each frame: hundreds of rows at
/// once would hold one up.
template <class Make>
Engine::Routine RowByRow(JsonValue reply, size_t most, Make make) {
	constexpr size_t PerFrame = 15;
	const auto rows = reply.Items();
	for (size_t i = 0; i < std::min(rows.size(), most); ++i) {
		if (i > 0 && i % PerFrame == 0) co_await Engine::NextFrame();
		make(rows[i]);
	}
}

} // namespace Torvella::Cloud
