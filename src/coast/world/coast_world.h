#pragma once

#include "coast/world/coast_layout.h"
#include "engine/render/camera.h"

namespace Torvella::AllodolaSim {

/// The coastal road as it is seen: built around the start at once, then piece by piece along the road while the race
/// goes on. One at a time.
class CoastWorld final : public Engine::Component {
public:
	/// After the race has moved riders and camera, before the riders' details.
	static constexpr int LateOrder = 300;
	/// False as long as only this header stands: nobody creates a world, and no call to it may be linked.
	static constexpr bool IsBuilt = false;

	static CoastWorld& Create(CoastLayoutPtr layout, Engine::Camera* camera); // in the object "Costiera_SS163"
	static CoastWorld* Instance();                                            // null = there is none

	/// Is a place on the road covered with paint? `lateral` from the centre line, m.
	bool OnPaint(float s, float lateral) const;
	/// How high the road's surface lies above its centre line, m.
	static float CrownY(float lateral);
	/// Manhole covers along the road, for bumps: arc length and lateral offset, m.
	const std::vector<Engine::Vec2>& Manholes() const;

	static double ReadyAt;       // real s since the program's start; 0 = still building
	float BuildProgress() const; // 0..1
	double LastDrawMs() const;   // that drawing the props took in the last frame

	CoastWorld();
	~CoastWorld() override;
	void OnLateFrame() override;
	void OnDestroy() override;

	struct State;
	std::unique_ptr<State> state;
};

} // namespace Torvella::AllodolaSim
