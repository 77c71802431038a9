#pragma once

#include "engine/render/camera.h"

namespace Torvella::Tests {

/// Of all vertices below the node, however it is turned: what is laid down by it does not float.
Engine::Box ExactBounds(Engine::Node& root);

/// Sets what is in `subject` on a used concrete table or floor, in the light of the engine stand's lamps and of a
/// workshop that only reflections show. The lamps keep their places relative to the camera; all of it grows with the
/// subject.
void LightAsInStudio(Engine::Camera& camera, const Engine::Box& subject, Engine::Colour ground);

} // namespace Torvella::Tests
