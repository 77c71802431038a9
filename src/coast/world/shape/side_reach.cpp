/*
 * Two things limit a side: another stretch of road being nearer, found by probing outwards, and
 * the centre of a bend. Both are found per place and then smoothed along the road. The probed
 * extents stay in `extCache`, which these const methods write to.
 */
#include "coast/world/shape/height_field.h"

/// How far beside the road its own sides may reach.
namespace Torvella::AllodolaSim {

/// The least of what the neighbours allow, each a little more for its distance: 2.5 m for every metre of road.
template <class Reach>
static float Smoothed(float s, float length, int neighbours, const Reach& reach) {
	float least = reach(s);
	for (int i = 1; i <= neighbours; ++i) {
		const float away = 2 * float(i), more = 5 * float(i);
		// Farther neighbours add at least this much to a reach that isn't negative, so they can't
		// lower the result any more.
		if (least <= more) break;
		if (s - away >= 0) least = std::min(least, more + reach(s - away));
		if (s + away <= length) least = std::min(least, more + reach(s + away));
	}
	return least;
}

bool CoastShape::Field::OwnedAt(int sample, int side, float distance) const {
	constexpr int SameStretch = 15; // samples
	const Sample& from = samples[size_t(sample)];
	const Vec2 place = from.place + from.right * (float(side) * distance);
	// In a bend the nearest sample may be a little ahead or behind, so up to 14 samples, 28 m of
	// road, count as the same stretch.
	return std::abs(NearestSample(place, distance + 4) - sample) < SameStretch;
}

float CoastShape::Field::RawExtent(float s, int side) const {
	constexpr float Probes[] = {7.5f, 10.5f, 14.5f, 19.5f, 25.5f, 32.5f, 39.5f, RibbonMax};
	const int sample = IndexAt(s);
	// A reference into the cache, so the search below writes its result there directly. It starts
	// from 6, which keeps 0 free for "not asked yet".
	float& extent = extCache[size_t(sample)][side > 0];
	if (extent > 0) return extent;
	extent = 6;
	for (float probe : Probes) {
		if (OwnedAt(sample, side, probe)) {
			extent = probe;
			continue;
		}
		// Eight halvings narrow a gap of 4 m to under 2 cm.
		for (int halving = 0; halving < 8; ++halving) {
			const float middle = (extent + probe) / 2;
			(OwnedAt(sample, side, middle) ? extent : probe) = middle;
		}
		break;
	}
	return extent;
}

float CoastShape::Field::SmoothExtent(float s, int side) const {
	return Smoothed(s, layout.length, 12, [&](float at) { return RawExtent(at, side); });
}

float CoastShape::Field::RawCurveLimit(float s, int side) const {
	const float radius = layout.track->RadiusAt(s);
	const int innerSide = layout.track->CurvatureAt(s) >= 0 ? 1 : -1;
	return radius > 0 && side == innerSide ? 0.98f * radius : FarExtent;
}

float CoastShape::Field::CurveLimit(float s, int side) const {
	return Smoothed(s, layout.length, 10, [&](float at) { return RawCurveLimit(at, side); });
}

bool CoastShape::Field::OpenCliff(int sample, int side, float seaCut) const {
	// RawExtent ends at RibbonMax, so a cut farther out has to be probed by itself.
	return RawExtent(float(sample) * FStep, side) >= std::min(seaCut, 45.5f) &&
		   (seaCut <= RibbonMax || OwnedAt(sample, side, std::min(seaCut, 140.f)));
}

} // namespace Torvella::AllodolaSim
