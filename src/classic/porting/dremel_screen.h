#pragma once

#include "classic/shell/game_screen.h"

namespace Torvella {

/// The porting bench: the unrolled bore around one port, the burr on it, measures and tools beside it.
class DremelScreen final : public GameScreen {
public:
	using GameScreen::GameScreen;
	void Draw() override;
	void DremelOpenMounted(); // with the cylinder that is on the player's scooter
};

} // namespace Torvella
