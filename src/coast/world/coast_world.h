#pragma once

#include "coast/world/coast_layout.h"
#include "engine/render/camera.h"

namespace Torvella::AllodolaSim {

struct BuiltCoast;
class PropDrawer;

/// The coastal road as it is seen: built around the start at once, then piece by piece along the road while the race
/// goes on. One at a time.
class CoastWorld final : public Engine::Component {
public:
	/// After the race has moved riders and camera, before the riders' details.
	static constexpr int LateOrder = 300;

	/// In the object "Costiera_SS163". Without a camera nothing moves, and no props are drawn.
	static CoastWorld& Create(CoastLayoutPtr layout, Engine::Camera* camera);
	static CoastWorld* Instance(); // null = there is none

	/// Is a place on the road covered with paint? `lateral` from the centre line, m.
	bool OnPaint(float s, float lateral) const;
	/// How high the road's surface lies above its centre line, m.
	static float CrownY(float lateral);
	/// Manhole covers along the road, for bumps: arc length and lateral offset, m.
	const std::vector<Engine::Vec2>& Manholes() const;

	static inline double ReadyAt = 0; // real s since the program's start; 0 = still building
	float BuildProgress() const;      // 0..1
	double LastDrawMs() const;        // that drawing the props took in the last frame

	// For development.
	static inline bool ForceProcedural = false; // no world is read from a file
	bool FromBake() const;                      // it was read from one
	float LoadSeconds() const;                  // that `Create` took
	void BuildAround(float s, float radius);    // all within that many metres of the road, at once
	std::string DebugSection(float s) const;    // what the road looks like there
	bool DebugNoInstances = false;              // no props
	BuiltCoast& Built() const;                  // what stands so far; coast_report.h tells about both
	PropDrawer& Props() const;

	CoastWorld();
	~CoastWorld() override;
	void OnCreate() override;
	void OnLateFrame() override;
	void OnDestroy() override;

	struct State;
	std::unique_ptr<State> state;
};

} // namespace Torvella::AllodolaSim
