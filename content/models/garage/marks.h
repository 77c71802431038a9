#pragma once

#include "field.h"

/// Marks that floor, walls and roof have in common.
namespace Torvella::Models {

using Engine::Random;

struct Fissure {
	std::vector<Vec2> path;
	float widthMm; // at its start
};
/// A crack that sets out in a direction (radians), with a branch here and there.
std::vector<Fissure> Crack(Vec2 at, float turn, float lengthMm, float widthMm, float stepMm, Random& random);
/// The same as a hairline, 0..1.
void DrawCrack(Field& field, Vec2 at, float turn, float lengthMm, Random& random);

/// The sweeps of a hand that smoothed the surface: arcs, each a little higher or lower than what lay there.
Field Sweeps(Grid grid, int count, float radiusMm, float widthMm, Random& random);

Field ByPlace(Grid grid, const std::function<float(Vec2 mm)>& value);
/// 0..1, always the same for one brick, board or pane.
float Chance(int a, int b);

} // namespace Torvella::Models
