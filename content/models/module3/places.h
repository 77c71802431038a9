#pragma once

#include "data/engine_module3.h"
#include "fittings.h"
#include "joints.h"
#include "part.h"
#include "signs.h"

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

// Fasteners, upright: their seat at height 0, the shank below.

/// Drawn finely, as it is seen whole.
inline Solid FlatWasher(float outerDiameter, float innerDiameter, float thickness) {
	Solid washer = Extrude(Circle(outerDiameter, Vec2(0), 56) - Circle(innerDiameter, Vec2(0), 40), 0, thickness);
	for (Solid::Face& face : washer.faces) face.whole = true;
	return washer;
}

/// One that stays on its screw, close round the shank.
inline Solid CaptiveWasher(float diameter, float thickness) {
	return Cylinder(diameter, 0, thickness, Along::Y, Vec2(0), 48);
}

/// Only its end shows a thread; short ones are threaded up to the head.
inline Solid Shank(float size, float pitch, float length) {
	const float threaded = std::min(length, 2 * size + 2);
	const Solid end = Thread(size, pitch, -length, threaded < length ? threaded - length + pitch : 0.5f * pitch);
	return threaded < length ? end.With(Cylinder(size + 0.03f, threaded - length, 0.3f, Along::Y, Vec2(0), 32)) : end;
}

/// A cheese head with its slot.
inline Solid SlottedHead(float diameter, float height, int steps = 36) {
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

// Surfaces

/// Pressed, drawn or polished: without the marks of a lathe that its material has elsewhere.
inline Solid Plain(Solid solid) {
	for (Solid::Face& face : solid.faces) {
		face.mapped = true;
		for (int k = 0; k < 3; ++k) {
			const Vec3 at(solid.points[face.points[k]]);
			face.uv[k] = Vec2{at.x + 0.7f * at.z, at.y + 0.7f * at.z} * (0.002f / TileMm);
		}
	}
	return solid;
}
/// Out of a steel mould: no grain of sand on what has not been machined.
inline Solid DieCast(Solid solid) {
	const Solid smooth = Plain(solid);
	for (size_t i = 0; i < solid.faces.size(); ++i)
		if (solid.faces[i].kind < 0) solid.faces[i] = smooth.faces[i];
	return solid;
}

/// Pressed from sheet, along z: straight walls on an outline without corners, then a rounding of this radius into a
/// flat end at `to`. The outline's own roundings must be wider.
inline Solid Pressed(const Outline& outline, float from, float to, float radius, uint32_t pieces = 6) {
	const Outline::Ring& ring = outline.rings.at(0);
	const std::vector<PieceNormals> sides = NormalsOf(ring);
	const uint32_t count = uint32_t(ring.size());
	Solid solid;
	std::vector<Vec3> normals;
	std::vector<Outline> ends(2);
	for (uint32_t level = 0; level <= pieces + 1; ++level) {
		const Vec2 turn = level == 0 ? Vec2{1, 0} : Polar(1, 90.f * float(level - 1) / float(pieces));
		const float height = level == 0 ? from : to - radius + radius * turn.y;
		Outline::Ring here;
		for (uint32_t i = 0; i < count; ++i) {
			const Vec2 out = glm::normalize(sides[i].start + sides[(i + count - 1) % count].end);
			here.push_back(ring[i] - out * (radius * (1 - turn.x)));
			solid.points.emplace_back(here.back().x, here.back().y, height);
			normals.push_back({out * turn.x, turn.y});
		}
		if (level == 0) ends[0].rings = {here};
		if (level == pieces + 1) ends[1].rings = {here};
	}
	const auto add = [&](uint32_t a, uint32_t b, uint32_t c, Vec3 flat) {
		const auto light = [&](uint32_t point) { return flat == Vec3(0) ? normals[point] : flat; };
		Solid::Face face{{a, b, c}, {light(a), light(b), light(c)}, {}};
		face.whole = true;
		solid.faces.push_back(face);
	};
	for (uint32_t level = 0; level <= pieces; ++level)
		for (uint32_t i = 0; i < count; ++i) {
			const uint32_t a = level * count + i, b = level * count + (i + 1) % count;
			add(a, b, b + count, Vec3(0)), add(a, b + count, a + count, Vec3(0));
		}
	const uint32_t last = (pieces + 1) * count;
	const std::vector<uint32_t> below = Fill(ends[0]), above = Fill(ends[1]);
	for (size_t i = 0; i < below.size(); i += 3) add(below[i], below[i + 2], below[i + 1], -Engine::Forward);
	for (size_t i = 0; i < above.size(); i += 3)
		add(last + above[i], last + above[i + 1], last + above[i + 2], Engine::Forward);
	return solid;
}

/// A weld: a low bead of overlapping scales, a little uneven as a hand lays it. `ups` point out of the metal, one for
/// every point of the path; every other point begins a scale.
inline Solid Weld(float width, const std::vector<Vec3>& path, const std::vector<Vec3>& ups, bool closed) {
	constexpr Vec2 Section[] = {{-0.5f, -0.1f}, {-0.26f, 0.15f}, {0.26f, 0.15f}, {0.5f, -0.1f}, {0, -0.4f}};
	constexpr uint32_t Around = std::size(Section);
	const uint32_t count = uint32_t(path.size());
	Solid weld;
	std::vector<Vec3> normals;
	for (uint32_t i = 0; i < count; ++i) {
		const Vec3 next = path[closed ? (i + 1) % count : std::min(i + 1, count - 1)],
				   last = path[closed ? (i + count - 1) % count : std::max(i, 1u) - 1];
		const Vec3 along = glm::normalize(next - last), aside = glm::normalize(glm::cross(along, ups[i]));
		const float size = width * (1 + 0.1f * std::sin(float(i) * 2.1f) + 0.06f * std::sin(float(i) * 0.7f));
		for (const Vec2 at : Section) {
			const bool crest = at.y > 0;
			weld.points.emplace_back(path[i] + aside * (at.x * size) + ups[i] * (at.y * size) +
									 along * (crest ? 0.12f * width : 0));
			normals.push_back(
				glm::normalize(ups[i] + aside * (1.3f * at.x) + along * (crest ? (i % 2 ? 0.22f : -0.22f) : 0)));
		}
	}
	const auto add = [&](uint32_t a, uint32_t b, uint32_t c) {
		weld.faces.push_back({{a, b, c}, {normals[a], normals[b], normals[c]}, {}, false, -1, true});
	};
	for (uint32_t i = 0; i + (closed ? 0 : 1) < count; ++i)
		for (uint32_t k = 0; k < Around; ++k) {
			const uint32_t next = (i + 1) % count * Around, more = (k + 1) % Around;
			add(i * Around + k, i * Around + more, next + more), add(i * Around + k, next + more, next + k);
		}
	return weld;
}
/// Round a pipe that stands along y; `lean` turns it from the pipe's wall up towards y, into a corner.
inline Solid WeldRing(float radius, float height, float width, int scales, float lean = 0) {
	std::vector<Vec3> path, ups;
	for (const Vec2 at : OnCircle(2 * scales, 1)) {
		path.push_back({at.x * radius, height, at.y * radius});
		ups.push_back(glm::normalize(Vec3{at.x, lean, at.y}));
	}
	return Weld(width, path, ups, true);
}

} // namespace Torvella::Models
