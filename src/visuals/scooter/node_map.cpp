/*
 * Walks a model's tree once, parents before their children, and gathers its nodes in a sorted map
 * that later lookups by name can search.
 */
#include "visuals/scooter/node_map.h"

namespace Torvella {

using Engine::Node;

NodeMap NodesByName(Node& root) {
	NodeMap nodes;
	const auto visit = [&](const auto& self, Node& node) -> void {
		nodes.try_emplace(node.name, &node);
		for (Node* child : node.Children()) self(self, *child);
	};
	visit(visit, root);
	return nodes;
}

Node* FindIn(const NodeMap& nodes, std::string_view name) {
	const auto found = nodes.find(name);
	return found == nodes.end() ? nullptr : found->second;
}

} // namespace Torvella
