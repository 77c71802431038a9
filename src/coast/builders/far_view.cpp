/*
 * Builds the coarse mesh of the coast for the far view: a ribbon of ground on each side of the
 * road and the road strip between them. For each side a FarRibbon walks the road sections in
 * order, adds one row of vertices per section and joins it to the row before. Where a bridge
 * begins or ends the ribbon is broken and begun anew.
 */
#include "coast/builders/site.h"
#include "coast/world/scenery.h"

namespace Torvella::AllodolaSim {

using Engine::Up;

namespace {

/// Of a side profile's points, those that make out its shape from afar: the road's edge, the wall, then every second.
constexpr size_t Seen[] = {0, 3, 6, 8, 10, 12, 14, 16, 18, 20, 22, 25};
// Vertices in a row; two neighbouring rows are joined by at most Count - 1 quads.
constexpr int Count = int(std::size(Seen));
enum Slot { Road, Ground };

class FarRibbon {
public:
	FarRibbon(const CoastShape& shape, int side, MeshBuilder& far) : shape(shape), side(side), far(far) {}

	void Build(std::span<const RoadSection> sections);

private:
	void Continue(const RoadSection& c);
	void BridgeEnd(const RoadSection& before, const RoadSection& after);

	const CoastShape& shape;
	const int side;
	MeshBuilder& far;
	std::optional<SideProfile> last; // none: the next row begins a new ribbon
	int lastRow = 0;                 // its first vertex
};

void FarRibbon::Continue(const RoadSection& c) {
	SideProfile profile;
	shape.Side(c, side, profile);
	// The row's vertices lie one after another from here, so vertex k of it is first + k. Nothing
	// else may be added to the mesh in between.
	const int first = far.Count();
	for (int k = 0; k < Count; ++k) {
		const size_t point = Seen[k];
		far.V(shape.Natural(c, side, profile.p[point], int(point)), {c.s / 6, 4 * float(k)});
	}
	for (int k = 0; last && k + 1 < Count; ++k) {
		const auto extent = [k](const SideProfile& from) { return from.p[Seen[k + 1]] - from.p[Seen[k]]; };
		const auto none = [](Vec2 v) { return glm::dot(v, v) < 1e-6f; };
		// Points that coincide in both rows would give a quad without area. The limit is on the
		// squared length, so it means 0.001.
		if (none(extent(profile)) && none(extent(*last))) continue;
		const Vec2 along = extent(profile) + extent(*last);
		const int here = first + k, before = lastRow + k;
		// The direction lies across the slope: level ground gives straight up, and a rising wall
		// gives the direction back towards the road. Adding both rows keeps it usable when one of
		// them has no extent here.
		far.Quad(Ground, before, before + 1, here + 1, here, Up * along.x - c.r * (float(side) * along.y));
	}
	if (last && c.mode != CoastMode::Bridge)
		far.Skirt(Ground, far.v[size_t(lastRow) + Count - 1], far.v[size_t(first) + Count - 1], c.r * float(side));
	last = profile;
	lastRow = first;
}

/// The ground reaches to the gorge exactly, and the bridge begins there.
void FarRibbon::BridgeEnd(const RoadSection& before, const RoadSection& after) {
	const bool begins = after.mode == CoastMode::Bridge;
	// Two rows are put at this same place, the first in the mode being left and the second in the
	// mode being entered. Resetting last between them keeps them from being joined.
	RoadSection end = begins ? SecAt(shape, shape.BridgeFrom(), -1) : SecAt(shape, shape.BridgeTo(), 1);
	const CoastMode ground = end.mode;
	end.mode = begins ? ground : before.mode;
	Continue(end);
	last.reset();
	end.mode = begins ? after.mode : ground;
	Continue(end);
}

void FarRibbon::Build(std::span<const RoadSection> sections) {
	for (size_t i = 0; i < sections.size(); ++i) {
		// A copy, since the mode is changed for the ribbon alone.
		RoadSection c = sections[i];
		if (c.mode == CoastMode::Tunnel) c.mode = CoastMode::Normal; // the hill above it
		// A change is looked for against the previous section, so sections that start on the
		// bridge need no end there.
		if (i > 0 && (c.mode == CoastMode::Bridge) != (sections[i - 1].mode == CoastMode::Bridge))
			BridgeEnd(sections[i - 1], c);
		Continue(c);
	}
}

} // namespace

void CoastBuilders::BuildFar(const CoastShape& shape, std::span<const RoadSection> sections, MeshBuilder& far) {
	for (const int side : {-1, 1}) FarRibbon(shape, side, far).Build(sections);
	for (size_t i = 0; i < sections.size(); ++i) {
		const RoadSection& c = sections[i];
		// Two vertices per section, left and right. With left at 100 the section before has 98 and
		// 99, which holds because nothing else is added during this loop. The road runs on across
		// the bridge, where the ground is broken.
		const int left = far.V(c.p - c.r * CoastLayout::Edge, {0, 0});
		far.V(c.p + c.r * CoastLayout::Edge, {0, 0});
		if (i > 0) far.Quad(Road, left - 2, left - 1, left + 1, left, Up);
	}
}

} // namespace Torvella::AllodolaSim
