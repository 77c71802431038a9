#pragma once

#include "engine/render/camera.h"
#include "engine/render/card/picture_buffer.h"
#include "engine/render/post_volume.h"

/// The way from a scene's light to what the screen shows. Each step is a program in content/Shaders.
namespace Torvella::Engine {

struct FinishOrder {
	PictureBuffer* light = nullptr;
	Mat4 lens{1};                       // by which it was drawn, see `Sight`
	std::optional<PostEffects> effects; // every value set; none = colours as they are
	Camera::Smoothing smoothing = Camera::Smoothing::Off;
	bool occlusion = false; // corners lose ambient light; its share of each pixel stands in the buffer's opacity
	bool opaque = true;     // else the target keeps where nothing was drawn

	GLuint framebuffer = 0; // where the result goes
	int width = 0, height = 0;
};
void FinishPicture(const FinishOrder& order);

/// The light itself, one sample a pixel.
void CopyLight(PictureBuffer& light, GLuint framebuffer);

} // namespace Torvella::Engine
