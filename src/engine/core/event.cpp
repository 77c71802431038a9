/*
 * Chains hooks into one list as they are constructed and reports, sorted, those still unset.
 */
#include "engine/core/event.h"

namespace Torvella::Engine {

// Made on first use, so global hooks in other files can join in any order.
static HookBase*& First() {
	static HookBase* first = nullptr;
	return first;
}

HookBase::HookBase(std::string_view name) : name(name), next(std::exchange(First(), this)) {}

std::vector<std::string_view> HookBase::Unset() {
	std::vector<std::string_view> names;
	for (const HookBase* hook = First(); hook; hook = hook->next)
		if (!hook->IsSet()) names.push_back(hook->name);
	std::sort(names.begin(), names.end());
	return names;
}

} // namespace Torvella::Engine
