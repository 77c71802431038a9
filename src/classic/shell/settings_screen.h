#pragma once

#include "classic/shell/game_screen.h"

namespace Torvella {

/// Frames or sharpness, the pad at hand, and a new career.
class SettingsScreen final : public GameScreen {
public:
	using GameScreen::GameScreen;
	void Draw() override;

private:
	void StartAnew();
	bool confirmReset = false; // the next press deletes the career
};

} // namespace Torvella
