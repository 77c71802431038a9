#pragma once

#include "coast/world/road_shape.h"

namespace Torvella::AllodolaSim {

/// A building site at one place on the road, measured level from the centre of the road: along it, towards the sea, up.
struct Site {
	Vec3 place, ahead, sea; // the directions are horizontal unit vectors

	explicit Site(const RoadSection& c)
		: place(c.p), ahead(Engine::Normalise(Vec3(c.f.x, 0, c.f.z))), sea(c.r * float(c.sea)) {}
	Site(const CoastLayout& layout, float s);

	Vec3 At(float along, float towardsSea, float up) const {
		return place + ahead * along + sea * towardsSea + Engine::Up * up;
	}
	/// The same, with the height above the sea instead.
	Vec3 AtLevel(float along, float towardsSea, float level) const { return At(along, towardsSea, level - place.y); }
};

/// The section where a bridge ends, with the walls and rails of the road just off it, which lies before (-1) or after
/// (+1).
RoadSection SecAt(const CoastShape& shape, float s, int which);

} // namespace Torvella::AllodolaSim
