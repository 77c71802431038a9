#pragma once

#include "data/career/career.h"
#include "engine/core/random.h"

namespace Torvella {

/// The frame jig of the workshop: a damaged frame is clamped, straightened, welded and released. One for each visit; it
/// remembers what is on the jig. States may be null: nothing happens.
class FrameAlignmentJigSystem {
public:
	static constexpr float Tolerance = 0.05f; // mm off line that a straight frame may have
	// Euros and hours.
	static constexpr int StrippingCost = 120; // the screen charges it and sets `onJig`
	static constexpr int StraighteningPrice = 180, StraighteningHours = 4;
	static constexpr int BentFramePrice = StrippingCost + StraighteningPrice; // both

	static bool NeedsJig(const ChassisState* frame);
	static bool NeedsStraightening(const ChassisState* frame);
	/// Before the next race. Who can't pay for it has to win the money.
	static bool MustStraighten(const ChassisState& frame, const SaveData& career);

	/// By the mechanic. `message` is Italian, whatever the answer.
	bool PaidStraighten(ChassisState* frame, SaveData* career, std::string& message);
	/// By hand, with the hydraulic ram: returns how far off line the frame is now, mm. It may overshoot.
	float Pump(ChassisState* frame, float dt);
	// True in the step that finishes the weld.
	bool Weld(ChassisState* frame, float dt);
	bool WeldBar(ChassisState* frame, float dt);
	bool Release(ChassisState& frame, std::string& reason);

	bool onJig = false;
	float weldProgress = 0, barWeldProgress = 0; // 0..1

private:
	Engine::Random rnd{uint64_t(Engine::Random::Shared().Next(INT32_MAX))};
};

} // namespace Torvella
