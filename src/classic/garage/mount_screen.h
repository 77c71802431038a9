#pragma once

#include "classic/shell/game_screen.h"

namespace Torvella {

/// What is mounted on the vehicle and what lies in the store, to swap with one press.
class MountScreen final : public GameScreen {
public:
	using GameScreen::GameScreen;
	void Draw() override;

private:
	bool DrawMounted(); // false = something changed: nothing more is drawn in this pass
	void DrawStore();
};

} // namespace Torvella
