#pragma once

#include "room.h"
#include "shade.h"

/// The light that the room should have: sun, sky, lamps and what walls give back, all with their shadows. The game's
/// lamps are cold and cast none; colours of points and the veil turn their light into this one. Amounts of light are
/// linear, 1 = a white surface shows white.
namespace Torvella::Models {

inline bool Glows(const Item::Coat& coat) {
	const Surface surface = Surface(coat.material);
	return surface == Surface::WindowGlass || surface == Surface::Tube || surface == Surface::Bulb ||
		   surface == Surface::Reflector || surface == Surface::Yard;
}

class RoomLight {
public:
	explicit RoomLight(const std::vector<Item>& items);

	/// From windows and tubes, whose shadows are soft. They are sampled with few rays, others for every `seed`.
	Vec3 Wide(Vec3 place, Vec3 normal, uint32_t seed) const { return From(lamps, place, normal, seed); }
	/// From the pendants, whose shadows are sharp.
	Vec3 Bulbs(Vec3 place, Vec3 normal, uint32_t seed) const { return From(bulbs, place, normal, seed); }
	Vec3 Direct(Vec3 place, Vec3 normal) const { return Wide(place, normal, 0) + Bulbs(place, normal, 0); }
	Vec3 Sun(Vec3 place, Vec3 normal) const;
	/// From floor, walls and ceiling, were nothing in the way.
	Vec3 Bounced(Vec3 place, Vec3 normal) const;

	const Engine::TriangleTree solid; // all that casts shadows

private:
	/// Shines from a rectangle, most of all straight ahead.
	struct Lamp {
		Vec3 middle, wide, high, ahead;
		Vec3 light;      // at 1 m
		float narrow{0}; // cosine of the angle at which its shade cuts it off
		bool isWindow = false;
	};
	/// A piece of the room's shell.
	struct Patch {
		Vec3 middle, normal;
		float area; // mm²
		Vec3 colour, light{0};
	};
	void AddLamps();
	void AddPatches();
	Vec3 From(const std::vector<Lamp>& sources, Vec3 place, Vec3 normal, uint32_t seed) const;
	bool Hidden(Vec3 from, Vec3 to) const;

	std::vector<Lamp> lamps, bulbs;
	std::vector<Patch> patches;
};

/// What the game's own lamps and air shed on a surface.
Vec3 GameLight(Surface surface, Vec3 place, Vec3 normal);

/// Puts the light into the colours of the points.
void Illuminate(std::vector<Item>& items, const RoomLight& light);
/// Covers the large faces with `Surface::Veil` in place of that; returns the veil's picture.
Engine::TexturePtr LayVeil(const RoomLight& light);

/// The colour of floor, wall or ceiling at a place, linear: as it is drawn, and as years of work have left it.
Vec3 DrawnAt(Vec3 place, Vec3 normal);
Vec3 WornAt(Vec3 place, Vec3 normal);
/// What tyres, boots and oil leave of the colour of the lift's deck.
Vec3 WornDeck(Vec3 place);
/// What damp and soot leave of the colour of masonry.
Vec3 Stained(Vec3 place);

Vec3 Linear(Colour colour);

} // namespace Torvella::Models
