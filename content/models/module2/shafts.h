#pragma once

#include "data/engine_layout/engine_module1.h"
#include "data/engine_layout/engine_module2.h"
#include "fittings.h"
#include "joints.h"
#include "part.h"
#include "surfaces.h"

/// What the parts on the engine's four shafts share.
namespace Torvella::Models {

/// Takes a body drawn in the engine's frame to that of a part that sits on a shaft and was turned there by `meshDeg`
/// (`M1Part::axialDeg`). Its own y then runs along the shaft.
inline Solid OnShaft(const Solid& inEngine, Vec2 axis, float meshDeg = 0) {
	return inEngine.Moved({-axis.x, -axis.y, 0}).Turned(Along::Z, -meshDeg).Turned(Along::X, -90);
}

/// A slot that follows a circle about the shaft, with round ends; its length is measured along the middle of the ends.
inline Outline RoundSlot(float radius, float width, float fromDeg, float toDeg) {
	return Arc(2 * radius + width, 2 * radius - width, fromDeg, toDeg) +
		   Circle(width).Copies({Polar(radius, fromDeg), Polar(radius, toDeg)});
}

/// The round head of a rivet or pin, for `Lathe`: a cap that stands on its base, or hangs below it when the height is
/// negative.
inline Outline Dome(float radius, float height, float base) {
	const float tall = std::abs(height), ball = (radius * radius + tall * tall) / (2 * tall);
	const float sweep = 90 - std::asin((ball - tall) / ball) * Engine::RadToDeg, way = height > 0 ? 1.f : -1.f;
	return Pen(0, base).To(radius, base).ArcAbout({0, base + height - way * ball}, way * sweep).Close();
}

/// A profile for `Lathe` that is the same above and below height 0, from its upper half.
inline Outline BothSides(Outline::Ring half) {
	for (size_t i = half.size(); i-- > 0;) half.push_back({half[i].x, -half[i].y});
	return Outline(half);
}

/// A flat ring with the lathe's marks on its faces, along y.
inline Solid TurnedWasher(float outerDiameter, float innerDiameter, float from, float to) {
	const float width = (outerDiameter - innerDiameter) / 2;
	return Lathe(Rectangle(width, std::abs(to - from), {(outerDiameter - width) / 2, (from + to) / 2}));
}

/// A gear's blank, drawn as (radius, height) and turned along z. Its steps end between the teeth, where they cost no
/// points of their own.
inline Solid GearBlank(const Outline& profile, const Gear& gear, float turnDeg) {
	constexpr int FewestSteps = 40;
	const float gapDeg = turnDeg + 180 / float(gear.teeth);
	return Lathe(profile, Along::Z, 0, 360, (FewestSteps + gear.teeth - 1) / gear.teeth * gear.teeth)
		.Turned(Along::Z, gapDeg);
}
/// The blank with straight teeth cut into it, one of them pointing at `turnDeg`.
inline Solid Hobbed(const Solid& blank, const Gear& gear, float turnDeg) {
	const Engine::Box box = blank.Bounds();
	return blank & Extrude(Teeth(gear).Coarse(0.06f).Turned(turnDeg), box.min.z - 1, box.max.z + 1, Along::Z);
}
/// The profile of a plain blank from its bore outwards, with the chamfer that the ends of all teeth get.
inline Outline ChamferedDisc(float boreDiameter, const Gear& gear, float from, float to) {
	const float in = boreDiameter / 2, tip = gear.TipDiameter() / 2 + 0.15f;
	return Outline({{in, from}, {tip - 1.5f, from}, {tip, from + 1}, {tip, to - 1}, {tip - 1.5f, to}, {in, to}});
}

/// Serrations along a shaft's end, chamfered at `to`.
inline Solid SerratedEnd(const Outline& serrations, float outerDiameter, float from, float to, Along axis) {
	const float r = outerDiameter / 2 + 0.1f, way = to > from ? 1.f : -1.f;
	const Outline chamfered =
		Pen(0, from - way).To(r, from - way).To(r, to - 1.2f * way).To(r - 1.2f, to).To(0, to).Close();
	return Extrude(serrations, from, to, axis) & Lathe(chamfered, axis);
}

/// Woodruff keys: half-moons that stand in a shaft's slot, towards the engine's +y.
struct HalfMoonKey {
	float diameter, height, z; // z of its middle
	float top;                 // above the shaft's axis
	static constexpr float Width = 3;
	/// Seen from the side, as (z, y).
	Outline Shape(float clearance = 0) const {
		const Outline disc = Circle(diameter + 2 * clearance, {z, top - height + diameter / 2}, 72);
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
inline constexpr float RatchetDia = 22;
inline Solid FaceRatchet(float innerDiameter, float outerDiameter, int teeth, float height) {
	constexpr float Root = 0.3f; // what stays under the lowest place
	const float step = 360.f / float(teeth), rise = height / (outerDiameter / 2 * std::sin(step * Engine::DegToRad));
	Solid ring = Lathe(Rectangle((outerDiameter - innerDiameter) / 2, Root + height,
								 {(outerDiameter + innerDiameter) / 4, (Root + height) / 2}));
	// A cutter takes away what lies above one tooth's slope.
	Solid cutter = Extrude(Arc(outerDiameter + 4, innerDiameter - 4, 0, step), Root, Root + height + 2);
	for (auto& point : cutter.points)
		if (point.y < Root + 0.01) point.y += double(rise) * std::max(point.z, 0.0);
	for (Solid::Face& face : cutter.faces)
		if (face.normals[0].y < -0.9f)
			for (Vec3& normal : face.normals) normal = glm::normalize(Vec3{0, -1, rise});
	for (const float first : {0.f, step}) // neighbours touch: every other one at a time
		ring -= cutter.Around(teeth / 2, Along::Y).Turned(Along::Y, first);
	return ring;
}

} // namespace Torvella::Models
