/*
 * Packs boxes in rows on two shelves, largest footprint first. PackTrolley starts a fresh Pass for
 * each width, from 1.4 m in steps of 0.2 m, and returns the first layout in which everything found
 * room. When even the last width fails, its places and trays are kept and the leftovers are
 * stacked above the top shelf.
 */
#include "workshop_scene/engine_stand/trolley_packing.h"

#include <algorithm>
#include <numeric>

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

constexpr float NarrowestPacking = 1.4f, WidestPacking = 3.6f, WiderBy = 0.2f; // m
constexpr int Passes = 12;                                                     // from the narrowest to the widest
constexpr float Rim = 0.02f;                                                   // left free at both ends
constexpr float HalfDepth = 0.29f;                                             // of the usable shelf
constexpr float Seat = 0.006f;                                                 // parts stand on a mat
constexpr float SmallPart = 0.035f;

/// One try at one width.
class Pass {
public:
	// A width of 1.4 m leaves 1.36 m between the rims, so x runs from -0.68 to 0.68. xMin must
	// stay declared before xMax and x, which are computed from it.
	explicit Pass(float packingWidth) : xMin(-(packingWidth - 2 * Rim) / 2), xMax(-xMin), x(xMin) {}

	/// False when neither shelf has room left.
	bool Put(Vec3 size, TrolleyLayout::Place& place) {
		const bool small = std::max(size.x, size.z) < SmallPart;
		const float gap = small ? 0.006f : 0.012f;
		// The first small part starts a new row, 24 mm clear of the row before.
		if (small && !smallOnes) {
			smallOnes = true;
			NewRow(0.024f);
		}
		if (x + size.x > xMax) NewRow(gap);
		if (z + size.z > HalfDepth) {
			if (shelf == 1) return false;
			shelf = 1, x = xMin, z = -HalfDepth, rowDepth = 0;
		}
		const float bottom = TrolleyShelves[shelf] + Seat;
		place = {{x + size.x / 2, bottom + size.y / 2, z + size.z / 2}, shelf, true};
		if (small) PutOnTray({{x, bottom, z}, {x + size.x, bottom, z + size.z}});
		x += size.x + gap;
		rowDepth = std::max(rowDepth, size.z);
		return true;
	}

	std::vector<Box> trays;

private:
	void NewRow(float gap) {
		z += rowDepth + gap;
		x = xMin;
		rowDepth = 0;
	}

	/// On the tray of the neighbours in the same row, or on a new one.
	void PutOnTray(const Box& footprint) {
		// Same shelf, and centres less than 8 cm apart in depth.
		const auto isNear = [&](const Box& tray) {
			return std::abs(tray.min.y - footprint.min.y) < 0.001f &&
				   std::abs(tray.Centre().z - footprint.Centre().z) < 0.08f;
		};
		if (!trays.empty() && isNear(trays.back()))
			trays.back().Add(footprint);
		else
			trays.push_back(footprint);
	}

	float xMin, xMax, x, z = -HalfDepth, rowDepth = 0;
	int shelf = 0;
	bool smallOnes = false;
};

} // namespace

TrolleyLayout PackTrolley(std::span<const Vec3> sizes) {
	std::vector<size_t> largestFirst(sizes.size());
	std::iota(largestFirst.begin(), largestFirst.end(), 0);
	// Stable, so that parts with equal footprints keep their given order.
	std::stable_sort(largestFirst.begin(), largestFirst.end(),
					 [&](size_t a, size_t b) { return sizes[a].x * sizes[a].z > sizes[b].x * sizes[b].z; });

	TrolleyLayout layout;
	float packingWidth = NarrowestPacking;
	for (int number = 1; number <= Passes; ++number, packingWidth += WiderBy) {
		// Wipes what the narrower try placed.
		layout.places.assign(sizes.size(), {});
		Pass pass(packingWidth);
		// Stops at the first part without room, so those after it stay unplaced too.
		const bool all = std::all_of(largestFirst.begin(), largestFirst.end(),
									 [&](size_t item) { return pass.Put(sizes[item], layout.places[item]); });
		layout.trays = std::move(pass.trays);
		layout.width = packingWidth + WiderBy;
		if (all) return layout;
	}

	layout.width = WidestPacking;
	// The first leftover floats at 0.86 + 0.15 = 1.01 m, the second at 1.04 m.
	for (const size_t item : largestFirst)
		if (TrolleyLayout::Place& place = layout.places[item]; !place.fits)
			place.centre = {0, TrolleyShelves[0] + 0.15f + 0.03f * float(layout.overflow++), 0};
	return layout;
}

} // namespace Torvella::AllodolaSim
