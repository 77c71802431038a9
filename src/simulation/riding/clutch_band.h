#pragma once

#include "simulation/engine/engine_build.h"

namespace Torvella {

/// The torque at which the clutch begins to slip, worn as it is: discs at their end hold 0.7 of it.
float ClutchHoldsNm(const EngineBuild& build);

/// Engine speeds between which a rider doses the clutch to get away well.
struct ClutchBand {
	float launchRpm = 0;  // the least speed to start with
	float holdRpm = 0;    // that the dosed clutch holds
	float bandLowRpm = 0; // once the rear wheel turns the engine this fast, the clutch is let go

	static ClutchBand For(const EngineBuild& build);
	/// The lever's next position, 0..1 with 1 = pulled: pulled further while the engine is below `holdRpm`.
	float Modulate(float lever, float rpm, float dt) const;
};

} // namespace Torvella
