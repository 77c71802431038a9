#pragma once

#include "solid.h"

namespace Torvella::Models {

/// A lump for castings, whose walls, ribs and bosses flow into one another. It is a distance to its surface: positive
/// outside, negative inside, in mm. Join lumps softly, take others away, then `Cast` the whole; cut what is machined
/// from the finished body with tools (solid.h).
///
///     Lump housing = Melt({Prism(wall, 0, 30).Rounded(3), Prism(Circle(16, boss), 0, 34).Rounded(2)}, 4);
///     housing = Carve(housing, Prism(room, 3, 40), 3);
///     Solid raw = Cast(housing, 1.5f);
struct Lump {
	std::function<float(Vec3)> distance;
	Engine::Box bounds;

	Lump Rounded(float radius) const; // grows by it: corners that stick out get this radius
	Lump Grown(float mm) const { return Rounded(mm); }
	Lump Moved(Vec3 by) const;
	Lump Turned(Along axis, float degrees) const; // as `Solid::Turned`
	Lump Mirrored(Along axis) const;
};

/// An extruded outline, its sides and ends exact. With a draft it grows thinner upwards by so many degrees. Round its
/// corners by drawing it smaller and calling `Rounded`.
Lump Prism(const Outline& outline, float from, float to, Along axis = Along::Y, float draftDegrees = 0);
/// The same size, its edges rounded.
Lump SoftPrism(const Outline& outline, float from, float to, float radius, Along axis = Along::Y);
/// A turned outline, drawn as (radius, height).
Lump Turning(const Outline& profile, Along axis = Along::Y);
Lump Brick(Vec3 min, Vec3 max);
/// A round bar that may grow thinner, with ball-shaped ends.
Lump Bar(Vec3 from, Vec3 to, float diameterFrom, float diameterTo);
Lump Tube(const std::vector<Vec3>& path, float diameter);
/// A flat rib between two points, standing on a wall: `up` is the way it stands, `height` how high at either end.
Lump Rib(Vec3 from, Vec3 to, Vec3 up, float heightFrom, float heightTo, float thickness);

/// All of them, with fillets of about this radius where they meet.
Lump Melt(const std::vector<Lump>& lumps, float fillet);
/// What is left without `tool`; the new edges are rounded.
Lump Carve(const Lump& from, const Lump& tool, float edge);
Lump Common(const Lump& a, const Lump& b, float edge);

/// The lump's surface, found on a grid of `cell` mm (features below two cells are lost), with no more triangles than it
/// takes to stay within `tolerance` mm.
Solid Cast(const Lump& lump, float cell, float tolerance = 0.06f);

/// As `Cast`, but every normal is the lump's own: however few triangles are left, the light runs evenly over them. What
/// is flat looks flat up to where its rounding begins.
Solid Moulded(const Lump& lump, float cell, float tolerance = 0.06f);

} // namespace Torvella::Models
