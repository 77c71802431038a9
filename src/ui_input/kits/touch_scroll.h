#pragma once

#include "engine/gui/gui.h"

namespace Torvella {

/// A list of the immediate GUI that a finger, the mouse or its wheel scrolls, with momentum and soft ends. A press that
/// becomes a drag clicks nothing.
///
///     auto list = TouchScroll::Begin(13, scroll);
///     for (const Part& part : parts) … // laid-out elements
///     list.End();                      // or with its scope
class TouchScroll {
public:
	static constexpr float DragThreshold = 12; // units

	/// `id` tells the process's lists apart; `position` is the caller's and is moved.
	static TouchScroll Begin(int id, Engine::Vec2& position, Engine::Gui::Size size = {});
	void End();
	~TouchScroll();
	TouchScroll(const TouchScroll&) = delete;

private:
	struct St;
	TouchScroll(St& state, Engine::Gui::Scope view);
	St* state; // null = ended
	std::optional<Engine::Gui::Scope> view;
	int exceptions; // under way at the beginning
};

} // namespace Torvella
