#pragma once

#include "hub/menu/hub_panel.h"

namespace Torvella::AllodolaSim {

/// Tells on the main page of new content and new builds of the game, and offers and follows their download. Out of
/// sight while there is nothing to tell.
class UpdateBox {
public:
	explicit UpdateBox(Node& page);
	/// Every frame while the page is shown. `version` is the page's version label.
	void Step(Engine::Text& version);

private:
	Engine::Handle<Node> box, button, track;
	Engine::Handle<Engine::Text> text;
	Engine::Handle<Engine::UiTransform> bar; // as wide as the progress
};

} // namespace Torvella::AllodolaSim
