#pragma once

#include "engine/render/effects.h"
#include "simulation/engine/machining_requirements.h"

namespace Torvella {

struct LiveEngineState;

/// An engine that is seen to run: smoke that tells how it burns, vapour from a hot head, vibration, and the kick-start
/// lever. The smoke leaves whatever exhaust is installed.
class EngineVFXController final : public Engine::Component {
public:
	// Each may be missing, and may be another one at any time.
	Engine::Handle<Engine::Node> exhaustTip; // moved to the end of the pipe, which is looked for below its parent
	Engine::Handle<Engine::Node> cylinderHead;
	Engine::Handle<Engine::Node> vibrateTarget; // a scooter's pitch pivot
	Engine::Handle<Engine::Node> kickstarter;   // found by itself where the scooter has one
	float vibrationScale = 1;

	/// Once a frame. `throttle` 0..1; `crankBalance` as of `AllodolaBuildFactory::CrankBalanceFactor`.
	void Apply(bool running, float rpm, float redline, float throttle, const LiveEngineState& live, float crankBalance);
	void KickstartStroke(); // the rider kicks
	void KickstartRecoil(); // the engine kicks back

private:
	void AddEmitters();
	void Shake(float amplitude);
	void Swing(float degrees, float seconds);
	void MoveLever();

	Engine::Handle<Engine::ParticleEmitter> smoke, steam;
	double nextTipCheck = 0; // game time, s

	Engine::Handle<Engine::Node> shaken; // whose place at rest this is
	Engine::Vec3 shakenRest{0};

	// The lever's swing; degrees and axis in its parent's space.
	Engine::Quat leverRest{1, 0, 0, 0};
	Engine::Vec3 leverAxis{1, 0, 0};
	float leverDegrees = 0, swingSeconds = 1, swingLeft = 0;
};

} // namespace Torvella
