#pragma once

#include "data/engine_module1.h"
#include "data/engine_module2.h"
#include "fittings.h"
#include "joints.h"
#include "part.h"

/// What the parts on the engine's four shafts share.
namespace Torvella::Models {

/// Takes a body drawn in the engine's frame to that of a part that sits on a shaft and was turned there by `meshDeg`
/// (`M1Part::axialDeg`). Its own y then runs along the shaft.
inline Solid OnShaft(const Solid& inEngine, Vec2 axis, float meshDeg = 0) {
	return inEngine.Moved({-axis.x, -axis.y, 0}).Turned(Along::Z, -meshDeg).Turned(Along::X, -90);
}

/// Woodruff keys: half-moons that stand in a shaft's slot, towards the engine's +y.
struct HalfMoonKey {
	float diameter, height, z; // z of its middle
	float top;                 // above the shaft's axis
	static constexpr float Width = 3;
	/// Seen from the side, as (z, y).
	Outline Shape(float clearance = 0) const {
		const Outline disc = Circle(diameter + 2 * clearance, {z, top - height + diameter / 2});
		return disc & Rectangle(2 * diameter, height + 2, {z, top - height / 2 - 1 + clearance});
	}
	/// What it takes out of its shaft.
	Solid Slot() const {
		const Outline open = Shape(0.1f) + Rectangle(diameter + 0.2f, 6, {z, top + 2.9f});
		return Extrude(open, -Width / 2 - 0.02f, Width / 2 + 0.02f, Along::X);
	}
	Solid Body() const { return Extrude(Shape(), -Width / 2, Width / 2, Along::X); }
	/// The groove in the hub around it, between two heights along the shaft.
	Solid Groove(float from, float to) const {
		return Block({-Width / 2 - 0.05f, 0, from}, {Width / 2 + 0.05f, top + 0.15f, to});
	}
};
inline constexpr HalfMoonKey FlywheelKey{13, 5, 82, 9.9f};
inline constexpr HalfMoonKey PinionKey{10, 3, -43.9f, 8.8f};
inline constexpr HalfMoonKey ClutchKey{10, 3, -66, 8.3f}; // above the layshaft's axis

/// Saw teeth on the end of a hub, from 0 upwards: they carry along in one direction and slip in the other. Two of them
/// fit into each other when one is turned over.
inline constexpr int RatchetTeeth = 8;
inline Solid FaceRatchet(float innerDiameter, float outerDiameter, int teeth, float height) {
	constexpr int Pieces = 6; // of a tooth; the last one is its steep side
	Solid ring = Lathe(Rectangle((outerDiameter - innerDiameter) / 2, 1, {(outerDiameter + innerDiameter) / 4, 0.5f}),
					   Along::Y, 0, 360, teeth * Pieces);
	for (auto& point : ring.points) {
		if (point.y < 0.5) continue;
		const float turn = float(std::atan2(point.z, point.x)) * Engine::RadToDeg / 360 * float(teeth);
		const int piece = int(std::lround((turn + float(teeth)) * Pieces)) % Pieces;
		point.y = 0.3 + double(height) * piece / (Pieces - 1);
	}
	for (Solid::Face& face : ring.faces) {
		const auto& [a, b, c] = face.points;
		const Vec3 flat(glm::cross(ring.points[b] - ring.points[a], ring.points[c] - ring.points[a]));
		if (std::abs(face.normals[0].y) < 0.9f) continue;
		for (Vec3& normal : face.normals) normal = glm::normalize(flat);
	}
	return ring;
}

} // namespace Torvella::Models
