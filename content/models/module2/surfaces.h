#pragma once

#include "raised.h"
#include "signs.h"

/// What tells how a part was made: dark skin where the die or the mould was, bright faces where a tool cut, lettering.
namespace Torvella::Models {

/// The skin that forging and hardening leave on steel.
inline constexpr PbrKind Forged = PbrKind::CastIron;

/// Picks faces by where they lie in a `Lathe` profile, as (radius, height), and which way they look there.
using InProfile = std::function<bool(Vec2 at, Vec2 normal)>;
inline Solid Zoned(const Solid& turned, Along axis, PbrKind kind, const InProfile& where) {
	Solid zoned = turned.Of(kind, [&](Vec3 at, Vec3 normal) {
		const float height = std::exchange(at[int(axis)], 0.f);
		return where({glm::length(at), height}, {glm::dot(normal, Engine::Normalise(at)), normal[int(axis)]});
	});
	for (Solid::Face& face : zoned.faces)
		face.mapped &= face.kind != int8_t(Forged); // no grain runs round the axis there
	return zoned;
}

/// What a die presses into a face, as a tool along z: its floor runs into its walls with a fillet.
inline Solid Hollow(const Outline& shape, float outside, float floor, float fillet) {
	return Raised(shape, outside, floor, fillet).Of(Forged);
}

/// The same body with one material in place of another.
inline Solid Swapped(Solid solid, PbrKind from, PbrKind to) {
	for (Solid::Face& face : solid.faces)
		if (face.kind == int8_t(from)) face.kind = int8_t(to);
	return solid;
}

/// A line of text bent round the origin, its middle at an angle and its head outwards. With a negative radius it
/// stands opposite, its head inwards, as at the foot of a coin.
inline Outline RoundText(std::string_view text, float height, float radius, float degrees) {
	Outline line = Stamped(text, height);
	for (Outline::Ring& ring : line.rings)
		for (Vec2& point : ring) point = Polar(radius + point.y, degrees - point.x / radius * Engine::RadToDeg);
	return line;
}

/// Lettering without depth on a face that looks towards +y: one vertex a corner, where a stamp takes six. Set it beside
/// its part (`With`), in another of the part's materials.
inline Solid Etched(const Outline& text, float y, PbrKind kind) {
	constexpr float Lift = 0.06f; // mm, enough for the depth buffer
	Solid marks = Extrude(text, y - 1, y + Lift).Of(kind);
	std::erase_if(marks.faces, [](const Solid::Face& face) { return face.normals[0].y < 0.9f; });
	return marks;
}

} // namespace Torvella::Models
