#pragma once

#include "classic/shell/game_screen.h"

namespace Torvella {

/// The scooter on the lift in the player's hands, which draw everything but the top bar. Each change is saved.
class DirectScreen final : public GameScreen {
public:
	explicit DirectScreen(GameApp& app);
	void Draw() override;

private:
	void KeepState();
	Engine::Subscription changed, exit;
};

} // namespace Torvella
