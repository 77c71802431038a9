#pragma once

#include <sstream>

#include "engine/core/node.h"

namespace Torvella::AllodolaSim {

/// Marks a node that was built onto a scooter, with what it was built from. The look is applied again after every
/// tightened bolt, and a part that would come out the same stays as it is.
class TuningPart final : public Engine::Component {
public:
	/// An empty child of that name to build into. Null when the one that is there was built from the same plan.
	static Engine::Node* Renew(Engine::Node& parent, std::string_view name, std::string_view plan);
	static void Remove(Engine::Node& parent, std::string_view name);
	/// A plan of texts and numbers; equal ones give the same.
	template <class... Values>
	static std::string Plan(const Values&... values) {
		std::ostringstream text;
		((text << values << ' '), ...);
		return text.str();
	}

	std::string plan;
};

} // namespace Torvella::AllodolaSim
