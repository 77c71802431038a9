#pragma once

#include "engine/core/event.h"
#include "engine/core/node.h"

namespace Torvella::AllodolaSim {

/// For the node of whatever lies over a screen and takes its keys: a question, a sheet, an overlay, the loading screen.
/// It counts exactly while it is active; without one the keys are the screen's own. Escape and the pad's B press the
/// button that leads out of the top one, and never do anything else.
///
///     dialog.Add<Layer>().ways = {"Annulla"};
class Layer final : public Engine::Component {
public:
	std::vector<const char*> ways = {"Chiudi", "X", "No"}; // buttons that lead out; the first one shown counts

	static Layer* Top(); // on the highest canvas, of equals the latest; null = there is none
	bool IsTop() const { return Top() == this; }

	void OnEnable() override;
	void OnDisable() override;

private:
	void LeaveByBack();

	Engine::Subscription update;
	Engine::Handle<Engine::Node> before; // what was selected then, and is again afterwards
};

} // namespace Torvella::AllodolaSim
