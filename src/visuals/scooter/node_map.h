#pragma once

#include <map>
#include <string>

#include "engine/core/node.h"

namespace Torvella {

/// A model's nodes by name. Where a name stands twice, the first one in tree order.
using NodeMap = std::map<std::string, Engine::Node*, std::less<>>;
NodeMap NodesByName(Engine::Node& root);
Engine::Node* FindIn(const NodeMap& nodes, std::string_view name); // null = there is none

} // namespace Torvella
