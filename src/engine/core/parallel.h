#pragma once

#include <atomic>
#include <thread>
#include <vector>

#include "engine/core/device.h"

namespace Torvella::Engine {

/// Calls with 0 … count − 1, shared among all processor cores, and returns when everything is done. For work of several
/// milliseconds that touches nothing in common.
template <class Call>
void InParallel(size_t count, const Call& call) {
	std::atomic<size_t> next = 0;
	const auto work = [&] {
		for (size_t i = next++; i < count; i = next++) call(i);
	};
	std::vector<std::jthread> helpers;
	for (size_t i = 1; i < std::min(count, size_t(Device::CoreCount())); ++i) helpers.emplace_back(work);
	work();
}

} // namespace Torvella::Engine
