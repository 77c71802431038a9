#pragma once

#include <span>
#include <vector>

#include "engine/core/maths.h"

/// Where each part lies on the two shelves of the parts trolley. Large ones first; small ones together on magnetic
/// trays; the trolley grows until all have a place.
namespace Torvella::AllodolaSim {

inline constexpr float TrolleyD = 0.62f;                  // depth, m
inline constexpr float TrolleyShelves[] = {0.86f, 0.40f}; // height of the shelves, m, the top one first

struct TrolleyLayout {
	struct Place {
		Engine::Vec3 centre{0}; // x across the trolley, y up, z away from the engine; m
		int shelf = 0;
		bool fits = false; // else it floats above the middle of the top shelf
	};
	float width = 0;                // of the trolley, m
	std::vector<Place> places;      // one an item, in their order
	std::vector<Engine::Box> trays; // magnetic ones, height 0
	int overflow = 0;               // items without a place
};

/// `sizes` are the boxes that the resting parts fill, m.
TrolleyLayout PackTrolley(std::span<const Engine::Vec3> sizes);

} // namespace Torvella::AllodolaSim
