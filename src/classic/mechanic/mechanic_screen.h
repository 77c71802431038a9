#pragma once

#include "classic/shell/game_screen.h"

namespace Torvella {

/// Orders work from the mechanic and collects it, see mechanic_jobs.h.
class MechanicScreen final : public GameScreen {
public:
	using GameScreen::GameScreen;
	void Draw() override;

private:
	void DrawOffers();
	void OfferPortWork(const VehicleData& vehicle);
	void DrawJobs();
	static void DrawTimeScale();
	void Commission(JobType kind, const InventoryItem* target, int stage);
};

} // namespace Torvella
