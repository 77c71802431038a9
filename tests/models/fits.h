#pragma once

#include <string_view>

#include "data/engine_layout/engine_module.h"
#include "engine/core/maths.h"

/// The part models where they stand in the engine, for measuring what fits what. Millimetres, in the engine's frame.
namespace Torvella::Tests {

using Engine::Vec3;

/// The box round a model in its own frame.
Engine::Box OwnBounds(std::string_view mesh);
size_t VertexCount(std::string_view mesh);
/// The box round a part in the engine. Ids as in the module's list: "m2_pignone".
Engine::Box Bounds(std::string_view id);

/// Whether a point lies in the part's material.
bool Inside(std::string_view id, Vec3 point);
/// From a point to the part's surface along a direction; infinite when the ray misses.
float Reach(std::string_view id, Vec3 from, Vec3 way);

/// How deep two parts cut into one another, measured at the corners of both.
struct Cut {
	float depth = 0;
	Vec3 where{0};
};
Cut DeepestCut(std::string_view a, std::string_view b);
/// Whether one lies against the other, with no more than so much air between them.
bool Touch(std::string_view a, std::string_view b, float gap);
/// How many pieces of the part's material a circle passes through: teeth, spokes, magnets. Seen along the crankshaft.
int CountAround(std::string_view id, Engine::Vec2 centre, float radius, float z);

} // namespace Torvella::Tests
