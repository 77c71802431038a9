#pragma once

#include "garage.h"
#include "shade.h"

/// The light of the game's lamps with the shadows that they don't cast.
namespace Torvella::Models {

inline bool Glows(const Item::Coat& coat) {
	const Surface surface = Surface(coat.material);
	return surface == Surface::WindowGlass || surface == Surface::Tube || surface == Surface::Bulb ||
		   surface == Surface::Reflector;
}

class Lamplight {
public:
	explicit Lamplight(const std::vector<Item>& items);

	/// The light that falls on a surface, compared with what the lamps would shed there without any shadow. What is
	/// thinner than `skipped` mm casts none on what it lies on.
	Engine::Colour At(Engine::Vec3 place, Engine::Vec3 normal, float skipped) const;

private:
	struct Lamp {
		Engine::Box box; // mm, long and thin
		float strength;
		bool isSky; // outside, beyond the windows
	};
	float Seen(const Engine::Box& lamp, Engine::Vec3 from) const;

	Engine::TriangleTree all;
	std::vector<Lamp> lamps;
};

} // namespace Torvella::Models
