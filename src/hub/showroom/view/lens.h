#pragma once

#include "engine/render/camera.h"

namespace Torvella::AllodolaSim {

/// Keeps the whole scooter, however the turntable stands, in the part of the screen that the menu leaves free. The
/// camera aims at the turntable's axis; the picture is shifted instead.
class ShowroomLens {
public:
	static constexpr float Fov = 34;        // degrees, vertical
	static constexpr float ScreenX = 0.66f; // where the axis stands, share of the width
	static constexpr float RectX0 = 0.355f, RectX1 = 0.965f, RectY0 = 0.15f, RectY1 = 0.9f; // the free part
	static constexpr float BaseElevation = 3.5f;        // degrees that the camera looks down at rest
	static constexpr float OrbitAz = 9, OrbitEl = 0.8f; // degrees, how far it sways

	/// What has to fit: half its size, and how high its middle is above the floor. Works only when something changed.
	void Fit(Engine::Vec3 ext, float centreY, float aspect);
	void Refit() { fitAspect = -1; } // next time in any case

	/// `mirror`: for a camera that sees the main one's picture in the floor, exchanged left and right.
	void ApplyLens(Engine::Camera& camera, const Engine::Camera& main, bool mirror) const;

	float lensY = 0.52f;  // where the scooter's middle stands, share of the height
	float fitDist = 3.5f; // m from the camera to the axis

private:
	struct Range {
		bool fits = true;
		float yMin = 1e9f, yMax = -1e9f; // on the screen
	};
	Range Span(const std::vector<Engine::Vec3>& points, float centreY, float distance, float aspect) const;

	float fitAspect = -1;
	Engine::Vec3 fitExt{0};
};

} // namespace Torvella::AllodolaSim
