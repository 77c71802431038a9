/*
 * Replaces a named child only when its plan has changed, so an equal plan leaves the built node
 * alone.
 */
#include "visuals/tuning/tuning_part.h"

namespace Torvella::AllodolaSim {

using Engine::Node;

Node* TuningPart::Renew(Node& parent, std::string_view name, std::string_view plan) {
	const Node* old = parent.Child(name);
	const TuningPart* made = old ? old->Get<TuningPart>() : nullptr;
	// A child without a TuningPart has no plan to compare and is replaced.
	if (made && made->plan == plan) return nullptr;
	Remove(parent, name);
	Node& part = Node::Create(name, &parent);
	part.Add<TuningPart>().plan = plan;
	return &part;
}

void TuningPart::Remove(Node& parent, std::string_view name) {
	if (Node* old = parent.Child(name)) old->Destroy();
}

} // namespace Torvella::AllodolaSim
