#pragma once

#include "engine/render/camera.h"

namespace Torvella::Engine {

/// What a picture is taken from: a camera, or the middle of a cube of reflections towards one of its sides.
struct Sight {
	Vec3 eye{0}, right = Right, up = Up, forward = Forward;
	Vec3 rest{0}; // of the camera's exact place, less than a float of `eye` can tell; m
	Mat4 lens{1}; // from these axes; depth 1 near .. 0 far, since floating point is finest where distances are long
	Mat4 toPicture{1}; // the same from positions relative to the eye, in the world's axes
	Mat4 toClip{1};    // that with depth 0 near .. 1 far
	float nearPlane = 0.1f, farPlane = 1000;
	uint32_t layers = ~0u;
	Camera::Clear clear = Camera::Clear::Sky;
	Colour clearColour;
	bool shadows = true, fog = true, detailLevels = true;
	bool mirrored = false; // left and right are exchanged, as on the sides of a cube

	/// Fills the two last matrices from the others.
	void Finish();
};

} // namespace Torvella::Engine
