#pragma once

#include "data/engine_layout/engine_module3.h"
#include "fittings.h"
#include "joints.h"
#include "part.h"
#include "signs.h"
#include "surfaces.h"

/// Where module 3's parts stand. They are all drawn in the engine's frame; small ones are drawn upright first, with
/// their seat at height 0, and then put in place.
namespace Torvella::Models {

// Its own y towards the flywheel, the clutch, the exhaust's pipe.
inline Solid FacingFlywheel(const Solid& solid, Vec2 at, float z) { return solid.Turned(Along::X, 90).Moved({at, z}); }
inline Solid FacingClutch(const Solid& solid, Vec2 at, float z) { return solid.Turned(Along::X, -90).Moved({at, z}); }
inline Solid FacingExhaust(const Solid& solid, float x, Vec2 zy) {
	return solid.Turned(Along::Z, 90).Moved({x, zy.y, zy.x});
}

/// Its own y along a heading (see engine_module3.h), its own z along the crankshaft.
inline Solid Heading(const Solid& solid, float headingDeg, Vec3 at) {
	return solid.Turned(Along::Z, -headingDeg).Moved(at);
}

/// Out of the crankcase's intake face, whose middle is the origin.
inline Solid OnIntake(const Solid& solid) {
	return Heading(solid, 180 - EngineModule3Spec::IntakeTiltDeg, EngineModule3Spec::IntakeFace());
}
/// On from the manifold's end, which is the origin: here the carburettor sits.
inline Solid OnManifold(const Solid& solid) {
	Vec3 way;
	const Vec3 end = EngineModule3Spec::ManifoldEnd(way);
	return Heading(solid, std::atan2(way.x, way.y) * Engine::RadToDeg, end);
}

/// Ends of the carburettor's body, from the manifold's end.
constexpr float MouthY = -15, FilterY = MouthY + EngineModule3Spec::CarbL;

/// A place on a circle about the crankshaft, seen along it.
inline Vec2 OnCrank(float radius, float headingDeg) { return Vec2(EngineModule3Spec::OnR(radius, headingDeg, 0)); }

/// Where the stator's cable enters the low-tension box: the wall towards the crank stands back under the fan's housing,
/// so far from the box's middle.
constexpr float StatorCableZ = 50.2f, BoxInnerWall = 7;

// Fasteners, upright: their seat at height 0, the shank below.

/// Drawn finely, as it is seen whole.
inline Solid FlatWasher(float outerDiameter, float innerDiameter, float thickness) {
	Solid washer = Extrude(Circle(outerDiameter, Vec2(0), 40) - Circle(innerDiameter, Vec2(0), 28), 0, thickness);
	for (Solid::Face& face : washer.faces) face.whole = true;
	return washer;
}

/// One that stays on its screw, close round the shank.
inline Solid CaptiveWasher(float diameter, float thickness) {
	return Cylinder(diameter, 0, thickness, Along::Y, Vec2(0), 32);
}

/// Only its end shows a thread; short ones are threaded up to the head.
inline Solid Shank(float size, float pitch, float length) {
	const float threaded = std::min(length, 2 * size + 2);
	const Solid end = Thread(size, pitch, -length, threaded < length ? threaded - length + pitch : 0.5f * pitch);
	return threaded < length ? end.With(Cylinder(size + 0.03f, threaded - length, 0.3f, Along::Y, Vec2(0), 20)) : end;
}

/// A cheese head with its slot.
inline Solid SlottedHead(float diameter, float height, int steps = 28) {
	const float radius = diameter / 2, edge = 0.12f * height, half = 0.065f * diameter;
	const Outline profile =
		Pen(0, 0).To(radius, 0).To(radius, height - edge).To(radius - edge, height).To(0, height).Close();
	return Lathe(profile, Along::Y, 0, 360, steps) -
		   Block({-radius - 1, 0.52f * height, -half}, {radius + 1, height + 1, half});
}
inline Solid SlottedScrew(float size, float pitch, float length, float headDiameter, float headHeight) {
	return SlottedHead(headDiameter, headHeight).With(Shank(size, pitch, length));
}
/// With a hexagon.
inline Solid HexScrew(float size, float pitch, float length, float acrossFlats, float headHeight) {
	return HexBody(acrossFlats, 0, headHeight, false, true).With(Shank(size, pitch, length));
}

} // namespace Torvella::Models
