#pragma once

#include "data/engine_module3.h"
#include "fittings.h"
#include "joints.h"
#include "part.h"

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

/// A place on a circle about the crankshaft, seen along it.
inline Vec2 OnCrank(float radius, float headingDeg) { return Vec2(EngineModule3Spec::OnR(radius, headingDeg, 0)); }

/// Where the stator's cable enters the low-tension box: the wall towards the crank stands back under the fan's housing,
/// so far from the box's middle.
constexpr float StatorCableZ = 50.2f, BoxInnerWall = 7;

// Screws, upright: their seat at height 0, the shank below.

/// Only its end shows a thread.
inline Solid Shank(float size, float pitch, float length) {
	const float threaded = std::min(length, 8 * pitch);
	const Solid end = Thread(size, pitch, -length, threaded - length + 0.3f);
	return threaded < length - 1
			   ? end.With(Lathe(Rectangle(size / 2 - 0.05f, length - threaded, {size / 4, (threaded - length) / 2}),
								Along::Y, 0, 360, 12))
			   : end;
}

/// With a slotted cheese head.
inline Solid SlottedScrew(float size, float pitch, float length, float headDiameter, float headHeight) {
	const float radius = headDiameter / 2;
	const Outline profile = Pen(0, 0)
								.To(radius, 0)
								.To(radius, 0.75f * headHeight)
								.ArcTo({0.55f * radius, headHeight}, 0.12f * headHeight)
								.To(0, headHeight)
								.Close();
	const float half = 0.11f * headDiameter;
	const Solid slot = Block({-radius - 1, 0.5f * headHeight, -half / 1.4f}, {radius + 1, headHeight + 1, half / 1.4f});
	return (Lathe(profile, Along::Y, 0, 360, 20) - slot).With(Shank(size, pitch, length));
}
/// With a hexagon.
inline Solid HexScrew(float size, float pitch, float length, float acrossFlats, float headHeight) {
	return HexBody(acrossFlats, 0, headHeight, false, true).With(Shank(size, pitch, length));
}

} // namespace Torvella::Models
