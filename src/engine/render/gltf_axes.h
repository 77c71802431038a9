#pragma once

#include <tiny_gltf.h>

#include "engine/core/maths.h"

namespace Torvella::Engine::Gltf {

/// glTF is right-handed with its maps upside down. Each of these is its own reverse.
inline Vec3 Turned(Vec3 v) { return {-v.x, v.y, v.z}; }
inline Quat Turned(const Quat& q) { return {q.w, q.x, -q.y, -q.z}; }
inline Vec4 TurnedTangent(Vec4 t) { return {-t.x, t.y, t.z, -t.w}; }
inline Vec2 TurnedUv(Vec2 uv) { return {uv.x, 1 - uv.y}; }

} // namespace Torvella::Engine::Gltf
