#pragma once

#include "garage.h"

/// Shapes for what stands, lies and hangs in a workshop: light in triangles, with edges that look round.
namespace Torvella::Models {

using Engine::Colour;

/// A box whose edges are rounded over so many mm; without an edge it takes the fewest triangles.
Skin SoftBox(Point3 min, Point3 max, double edge = 2);

/// Cut from a sheet, as seen from its front: x to the right, y up. The front's edges are rounded and nothing is behind:
/// the back lies on z 0 and is not drawn, unless it can be seen. Without a thickness it is a coat of paint.
enum class Back { Hidden, Seen };
Skin Cutout(const Outline& outline, double thickness = 0, double edge = 0.8, Back back = Back::Hidden);

/// Block letters and digits as painted with a flat brush, seen like a `Cutout`. They stand on y 0, their middle at x 0.
Skin Lettering(std::string_view text, double height, double pen = 0.16);

/// Turned about its origin (degrees about x, y, z), then moved.
Skin Placed(Skin skin, Point3 at, Engine::Vec3 degrees = Engine::Vec3(0));
/// What was drawn from its front, hung on the back wall or anything else that faces the room.
Skin Hung(Skin skin, Point3 at, double leanDegrees = 0);
/// What was drawn from its front, laid on something: upright for whoever faces the back wall, then turned to the left.
Skin Laid(Skin skin, Point3 at, double degrees = 0);

/// What was drawn from its front, round the side of an upright cylinder that faces the room.
Skin Bent(Skin skin, double radius, Point3 axis);

/// The same shape at many places.
Skin Copies(const Skin& skin, const std::vector<Point3>& places);

// The workshop's few colours.

// clang-format off
inline constexpr Colour
	Green{0.27f, 0.37f, 0.30f}, Slate{0.25f, 0.29f, 0.33f}, Blue{0.14f, 0.23f, 0.35f}, Red{0.46f, 0.06f, 0.04f},
	Ochre{0.64f, 0.43f, 0.09f}, Cream{0.74f, 0.67f, 0.52f}, White{0.82f, 0.80f, 0.75f}, Black{0.05f, 0.05f, 0.05f},
	Carton{0.52f, 0.37f, 0.23f}, Ink{0.05f, 0.05f, 0.07f},  Brass{0.62f, 0.44f, 0.17f};
// clang-format on

} // namespace Torvella::Models
