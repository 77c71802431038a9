#pragma once

#include "engine/render/camera.h"
#include "engine/render/graphics.h"

/// From a camera to its picture: lights, shadows, colours, and the way to the screen.
namespace Torvella::Engine {

/// Draws the camera into its target, or into the screen's picture.
void DrawCamera(const Camera& camera);

Camera::Frustum FrustumOf(const Mat4& toClip, Vec3 eye); // `toClip` from positions relative to the eye

namespace Screen {
void SetSize(Vec2 pixels);
/// All running cameras in their order, then what lies over them; the result stays in the screen's picture.
void Draw();
Bytes Read(); // RGBA rows from the bottom up
void ShowInWindow();
void Forget(); // what is on the card, before the context ends
} // namespace Screen

Graphics::Statistics& StatisticsNow(); // of the frame under way

} // namespace Torvella::Engine
