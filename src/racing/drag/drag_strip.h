#pragma once

#include "coast/track/track_path.h"
#include "engine/core/component.h"
#include "engine/render/camera.h"

namespace Torvella::AllodolaSim {

/// The straight by the sea on which drag races are run, with its light tree and scoreboards. Lane 0 is the left one.
class DragStrip final : public Engine::Component {
public:
	static constexpr int LateOrder = 300;
	static constexpr float RoadY = 2.5f, Lane = 3, HalfWidth = 6; // m

	static DragStrip& Create(float distance, Engine::Camera* cam); // 200, 400 or 800 m
	TrackPtr track;

	// The tree, in the world and on the screen.
	void SetLights(int lane, bool pre, bool stage, int ambers, bool green, bool red);
	void ShowHud(bool show);
	int LastAmber() const;
	bool LastGreen() const;
	Engine::Vec3 TreePosition() const;
	void ShowResult(int lane, float et, float kmh, bool dsq); // on the lane's scoreboard; s, km/h

	DragStrip();
	~DragStrip() override;
	void OnLateFrame() override;
	void OnDestroy() override;

private:
	struct State;
	std::unique_ptr<State> state;
};

} // namespace Torvella::AllodolaSim
