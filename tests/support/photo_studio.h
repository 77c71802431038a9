#pragma once

#include "engine/render/camera.h"

namespace Torvella::Tests {

/// A picture that repeats, from its colour at u, v.
Engine::TexturePtr Painted(const char* name, int width, int height,
						   const std::function<Engine::Colour(float u, float v)>& colourAt);
/// White that fades from this share of its radius to its border.
Engine::TexturePtr Blot(float from);
/// A contact shadow on level ground: soft shadows don't reach into the wedge between a thing and what it stands on.
void AddBlot(Engine::Vec3 ground, Engine::Vec2 size);
/// The same traced from a thing's true shape: what it hides of the light from above.
void AddSkyShadow(Engine::Node& subject, float ground);

/// Of all vertices below the node, however it is turned: what is laid down by it does not float.
Engine::Box ExactBounds(Engine::Node& root);

/// Sets what is in `subject` on a used concrete table or floor, in the light of the engine stand's lamps and of a
/// workshop that only reflections show. The lamps keep their places relative to the camera; all of it grows with the
/// subject.
void LightAsInStudio(Engine::Camera& camera, const Engine::Box& subject, Engine::Colour ground);

} // namespace Torvella::Tests
