#pragma once

#include "engine/render/renderer.h"

/// What the racing department is put together from. Each call makes one thing in its parent's space, in metres, that
/// casts no shadow.
namespace Torvella::AllodolaSim::RacingDepartmentDressing {

using Engine::MaterialPtr;
using Engine::Node;
using Engine::Vec2;
using Engine::Vec3;

/// `tiles`: how often the texture repeats on each side.
Node& Box(Node& parent, std::string_view name, Vec3 centre, Vec3 size, const MaterialPtr& material,
		  Vec2 tiles = Vec2(1));
/// A panel, upright, seen from its -z side.
Node& Quad(Node& parent, std::string_view name, Vec3 centre, Vec2 size, const MaterialPtr& material,
		   Vec2 tiles = Vec2(1));
Node& Cyl(Node& parent, std::string_view name, Vec3 centre, Vec3 axis, float length, float radius,
		  const MaterialPtr& material);
/// The upper half of a panel of that radius.
Node& Disc(Node& parent, std::string_view name, Vec3 centre, float radius, const MaterialPtr& material);
/// A scooter's tyre, or anything in that shape. `ring`: radius of the ring's middle, `section`: of the tube.
Node& Tyre(Node& parent, Vec3 centre, float ring, float section, const MaterialPtr& material,
		   Vec3 axis = Engine::Right);
/// Words, read from the parent's +z side. `height`: of the em; several lines with "\n".
Node& Text(Node& parent, std::string_view name, Vec3 centre, std::string text, float height, Engine::Colour colour);

} // namespace Torvella::AllodolaSim::RacingDepartmentDressing
