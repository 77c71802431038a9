#pragma once

#include "classic/shell/game_screen.h"

namespace Torvella {

/// Measures the squish gap and mounts the gasket that suits it, see squish_gauge.h.
class SquishScreen final : public GameScreen {
public:
	using GameScreen::GameScreen;
	void Draw() override;

private:
	void DrawReading();
	void OfferGasket(const PartData& gasket);
	void Mount(InventoryItem& gasket);
	int squishSeed = 1; // rises with each measurement
};

} // namespace Torvella
