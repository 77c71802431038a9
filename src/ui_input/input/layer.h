#pragma once

#include "engine/core/event.h"
#include "engine/core/node.h"

namespace Torvella::AllodolaSim {

/// For the node of whatever opens over a screen, and takes the pad or all its keys. It counts exactly while it runs;
/// then what was selected before is selected again. The pad's B, and Escape where it takes the keys, press the button
/// that leads out of it, and never do anything else.
///
///     dialog.Add<Layer>().ways = {"Annulla"}; // a question, a sheet, an overlay, the loading screen
///     panel.Add<Layer>().takes = Layer::Pad;  // a panel beside which the screen goes on
class Layer final : public Engine::Component {
public:
	enum Takes {
		Back, // B, while the selection is in it
		Pad,  // the pad, while that walks buttons: its selection stays in it
		Keys, // the pad always, and the keyboard
	};
	Takes takes = Keys;
	std::vector<const char*> ways = {"Chiudi", "X", "No"}; // buttons that lead out; the first one shown counts

	/// Of those that take at least that: the one on the highest canvas, of equals the latest; null = there is none.
	static Layer* Top(Takes what = Keys);
	bool IsTop() const { return Top() == this; }

	void OnEnable() override;
	void OnDisable() override;

private:
	void LeaveByBack();

	Engine::Subscription update;
	Engine::Handle<Engine::Node> before; // what was selected then, and is again afterwards
};

} // namespace Torvella::AllodolaSim
