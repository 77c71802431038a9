#pragma once

#include <optional>

#include "engine/gui/gui.h"
#include "engine/render/camera.h"

namespace Torvella {

/// A pass of the immediate GUI over the lift, on a canvas 720 units high. Make one at the beginning of `OnGui`.
struct LiftCanvas {
	LiftCanvas();
	static constexpr float Height = 720;
	float scale; // pixels a unit
	float width; // units

	/// Where a point of the world lies on the canvas; nothing when it is behind the camera.
	std::optional<Engine::Vec2> Place(const Engine::Camera& camera, Engine::Vec3 point) const;
	// Pixels count from the bottom left.
	Engine::Rect ToPixels(Engine::Rect at) const;
	Engine::Vec2 FromPixels(Engine::Vec2 pixel) const {
		return Engine::Vec2(pixel.x, Height * scale - pixel.y) / scale;
	}

	static const Engine::Gui::Style& Big();            // of buttons
	static const Engine::Gui::Style& Text();           // wraps
	static void Shade(Engine::Rect at, float opacity); // a dark ground for text
	static void Shadowed(Engine::Rect at, std::string_view text, const Engine::Gui::Style& style); // readable on any
};

} // namespace Torvella
