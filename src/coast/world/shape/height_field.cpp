/*
 * Tells the height of the ground at any point from samples taken along the road. The constructor
 * takes them, adds what depends on their neighbours and sorts them into a fine and a coarse grid.
 * GroundAt answers from memory or asks FieldCore, which finds the nearest sample and lets
 * KernelSum weigh the predictions of those around it. Near the road BetweenLegs then corrects the
 * slope between two legs of a switchback. Predictions are relative to the road's level; a sample's
 * elevation is added to them afterwards.
 */
#include "coast/world/shape/height_field.h"

#include <numeric>

namespace Torvella::AllodolaSim {

using Engine::Clamp01;
using Engine::SmoothStep;

namespace {

constexpr float MorphHalf = 14;   // m of road over which land and sea change sides, on both sides of the flip
constexpr float FarthestM = 3000; // that a nearest sample is looked for
constexpr size_t RememberedHeights = 1 << 16;

float Smooth01(float t) { return SmoothStep(0, 1, t); }

} // namespace

// What one section foretells

float PredLandV(GroundKind kind, float wall, float lip, float distance) {
	if (kind == GroundKind::Village || kind == GroundKind::BigTown)
		return wall + 0.02f + 0.62f * std::max(0.f, distance - lip);
	if (kind == GroundKind::Lemon) { // terraces, then the hill above them
		// Fixed measures in place of `wall` and `lip`. Each slope starts where the last one ends:
		// 49.5 m away is 43 m beyond, so 2.65 + 0.385 * 33 + 0.75 * 10 = 22.86 m. BetweenLegs
		// repeats the 2.65.
		const float beyond = std::max(0.f, distance - 6.5f);
		return 2.65f + 0.385f * std::min(beyond, 33.f) + 0.75f * std::max(0.f, beyond - 33);
	}
	// Slopes of 0.86 for 55 m, 0.6 for the next 140 m and 0.45 after that. 75 m beyond the lip
	// this adds 47.3 + 12 = 59.3 m, without a step at the joints.
	const float beyond = std::max(0.f, distance - lip); // ever less steep
	return wall + 0.4f + 0.86f * std::min(beyond, 55.f) + 0.6f * std::clamp(beyond - 55, 0.f, 140.f) +
		   0.45f * std::max(0.f, beyond - 195);
}

/// The cliff's outline: how far it has fallen, 0..1, at a share of its run. Asked for hundreds of times per point.
static float CliffFall(float share) {
	constexpr int Steps = 1024;
	static const std::vector<float> fallen = [] {
		// Entry 1024 belongs to a share of 1, and one more lets the interpolation below read i + 1
		// even there. The share must lie within 0 to 1.
		std::vector<float> table(Steps + 2);
		for (int i = 0; i < Steps + 2; ++i)
			table[size_t(i)] = 0.5f - 0.5f * std::cos(Engine::Pi * std::pow(float(i) / Steps, 0.8f));
		return table;
	}();
	const float at = share * Steps;
	const int i = int(at);
	return fallen[size_t(i)] + (fallen[size_t(i) + 1] - fallen[size_t(i)]) * (at - float(i));
}

float PredSeaV(GroundKind kind, float elev, float cliffRun, float distance) {
	// Falls evenly to -1 at the edge, where both formulas below begin.
	if (distance <= SeaLip) return -distance / SeaLip;
	const float beyond = distance - SeaLip;
	if (kind == GroundKind::BigTown) { // steps, then the beach
		// The higher of two lines counts. At the end of the run the steps are at -1 - (elev -
		// 1.5), which is 0.5 m once the elevation is added; the beach line is at -2.5 m there and
		// takes over where the steps drop below it.
		const float run = TownRun(elev);
		return std::max(-1 - (elev - 1.5f) * beyond / run, -0.2f * std::max(0.f, beyond - run) - (elev + 2.5f));
	}
	// At least 1 m of run, against a division by zero. At the foot the cliff has come to -(elev +
	// 9), so a road at 40 m ends at -9 m, and the sea floor goes on from there at 0.22.
	const float share = beyond / std::max(cliffRun, 1.f);
	return share < 1 ? -1 - (elev + 8) * CliffFall(share) : -0.22f * (beyond - cliffRun) - (elev + 9);
}

float CoastShape::Field::PredAt(const Sample& sample, bool sea, float distance) const {
	const auto side = [&](bool toSea) {
		return toSea ? PredSeaV(sample.kind, sample.elev, sample.cliffRun, distance)
					 : PredLandV(sample.kind, sample.meanWall, sample.landLip, distance);
	};
	const float height = side(sea);
	// The other side's share is at most a half, right at a flip. With land at 10 and sea at -30
	// both sides give -10 there, so the ground has no step where they change places.
	return sample.otherSide > 0 ? height + sample.otherSide * (side(!sea) - height) : height;
}

/// At a point off to one side, and perhaps ahead of the sample, where its land and its sea blend.
float CoastShape::Field::SidePred(const Sample& sample, Vec2 p) const {
	constexpr float AlongCounts2 = 0.1225f; // a metre along the road is 0.35 m away from it
	const Vec2 away = p - sample.place;
	const float seaward = glm::dot(sample.right, away) * float(sample.sea), along = glm::dot(away, sample.along);
	const float distance = std::sqrt(seaward * seaward + AlongCounts2 * along * along);
	// The blend is as wide as the point is far ahead, and at least 3 m: 10 m ahead and 2.5 m
	// seaward gives 0.75. Outside 0 to 1 a single prediction is enough.
	const float sea = seaward / std::max(std::abs(along), 3.f) + 0.5f;
	if (sea <= 0) return PredAt(sample, false, distance);
	if (sea >= 1) return PredAt(sample, true, distance);
	const float land = PredAt(sample, false, distance);
	return land + sea * sea * (3 - 2 * sea) * (PredAt(sample, true, distance) - land);
}

// The samples

CoastShape::Field::Field(const CoastShape& shape)
	: layout(shape.Layout()), h2Cache(RememberedHeights), extCache(size_t(layout.length / FStep) + 1) {
	for (size_t i = 0; i < extCache.size(); ++i) {
		// The last sample must not lie beyond the end of the road.
		const RoadSection c = shape.MakeSec(std::min(float(i) * FStep, layout.length));
		samples.push_back({.place = {c.p.x, c.p.z},
						   .right = Engine::Normalise(Vec2(c.r.x, c.r.z)),
						   .along = Vec2(0),
						   .elev = c.e,
						   .wall = c.hw,
						   .meanWall = 0,
						   .cliffRun = CliffRun(c),
						   .landLip = LipOf(c),
						   .sea = c.sea,
						   .kind = KindOf(c)});
	}
	// A pass of its own, because the mean looks up to 15 samples ahead. At the ends there are
	// fewer to share: the first sample of a long road averages 16, not 31.
	for (int i = 0; i <= Last(); ++i) {
		constexpr int Reach = 15;
		const int from = std::max(0, i - Reach), to = std::min(Last(), i + Reach);
		Sample& sample = samples[size_t(i)];
		for (int k = from; k <= to; ++k) sample.meanWall += samples[size_t(k)].wall / float(to - from + 1);
		const Vec2 along = samples[size_t(std::min(Last(), i + 2))].place - samples[size_t(std::max(0, i - 2))].place;
		// Where the neighbours coincide there is no direction to normalise; a quarter turn from
		// `right` stands in for it.
		sample.along =
			glm::dot(along, along) > 1e-6f ? Engine::Normalise(along) : Vec2(-sample.right.y, sample.right.x);
	}
	FindFlips();
	fine.Fill(samples);
	coarse.Fill(samples);
}

// A change of side between metre 120 and 121 is put at 120.5. Samples within 14 m of a flip then
// get a share of the other side: 0.5 at the flip, 0.25 at 7 m, none at 14 m.
void CoastShape::Field::FindFlips() {
	for (float metre = 1; metre <= layout.length; ++metre)
		if (layout.SeaAt(metre) != layout.SeaAt(metre - 1)) seaFlips.push_back(metre - 0.5f);
	for (int i = 0; i <= Last(); ++i) {
		Sample& sample = samples[size_t(i)];
		sample.flipDistance = FlipDist(float(i) * FStep);
		const float away = std::abs(sample.flipDistance) / MorphHalf;
		if (away < 1) sample.otherSide = 0.5f * (1 - Smooth01(away));
	}
}

// Signed: negative before the flip, positive after it. Without any flip the distance stays so
// large that nothing blends.
float CoastShape::Field::FlipDist(float s) const {
	float nearest = 1e9f;
	for (const float flip : seaFlips)
		if (std::abs(s - flip) < std::abs(nearest)) nearest = s - flip;
	return nearest;
}

int CoastShape::Field::IndexAt(float s) const { return std::clamp(Engine::RoundToInt(s / FStep), 0, Last()); }

bool CoastShape::Field::SeaSideOf(int sample, Vec2 p) const {
	const Sample& from = samples[size_t(sample)];
	return (glm::dot(p - from.place, from.right) >= 0 ? 1 : -1) == from.sea;
}

float CoastShape::Field::AlongG(int sample, Vec2 p) const {
	const Sample& from = samples[size_t(sample)];
	return glm::dot(p - from.place, from.along);
}

// Finding them

void CoastShape::Field::Grid::Fill(const std::vector<Sample>& samples) {
	constexpr float Margin = 900; // m
	Vec2 max = min = samples[0].place;
	for (const Sample& sample : samples) {
		min = glm::min(min, sample.place);
		max = glm::max(max, sample.place);
	}
	// The margin also keeps every sample's place above zero, so that cutting to int below rounds
	// down.
	min -= Margin;
	columns = Engine::CeilToInt((max.x + Margin - min.x) / cell) + 1;
	rows = Engine::CeilToInt((max.y + Margin - min.y) / cell) + 1;

	std::vector<std::pair<int, int>> places; // square, sample
	for (int i = 0; i < int(samples.size()); ++i) {
		// The last sample is listed even when it is not a multiple of `every`. LobeScan and
		// KernelSum skip it in that case.
		if (i % every != 0 && i + 1 < int(samples.size())) continue;
		const Vec2 at = (samples[size_t(i)].place - min) / cell;
		// Numbered along z first, so the squares of one column that Around wants lie side by side
		// in the list.
		places.emplace_back(int(at.x) * rows + int(at.y), i);
	}
	std::ranges::sort(places);
	// Counts go one place up, and the running sum makes them starts: squares with 2, 0 and 3
	// samples give 0, 2, 2, 5. The samples of a square run from its entry to the next one's.
	first.assign(size_t(columns * rows) + 1, 0);
	for (const auto& [square, sample] : places) {
		++first[size_t(square) + 1];
		listed.push_back(sample);
	}
	std::partial_sum(first.begin(), first.end(), first.begin());
}

/// Calls `visit` with every listed sample within `reach` metres, and some beyond.
template <class Visit>
void CoastShape::Field::Grid::Around(Vec2 p, float reach, const Visit& visit) const {
	const Vec2 at = glm::floor((p - min) / cell);
	const float r = std::ceil(reach / cell);
	const int fromX = int(std::max(at.x - r, 0.f)), toX = int(std::min(at.x + r, float(columns - 1)));
	const int fromZ = int(std::max(at.y - r, 0.f)), toZ = int(std::min(at.y + r, float(rows - 1)));
	// Beyond the grid in z the range is empty, and its ends could point outside `first`. Beyond it
	// in x the loop does not start.
	if (fromZ > toZ) return;
	for (int x = fromX; x <= toX; ++x) {
		const int end = first[size_t(x * rows + toZ) + 1];
		for (int k = first[size_t(x * rows + fromZ)]; k < end; ++k) visit(listed[size_t(k)]);
	}
}

int CoastShape::Field::NearestSample(Vec2 p, float maxDistance) const {
	constexpr float FineM = 160;
	int best = -1;
	float bestSquared = INFINITY;
	const auto compare = [&](int i) {
		const Vec2 away = p - samples[size_t(i)].place;
		const float squared = glm::dot(away, away);
		if (squared >= bestSquared) return;
		bestSquared = squared;
		best = i;
	};
	fine.Around(p, std::min(maxDistance, FineM), compare);
	int unlisted = 3;
	// A sample found farther away than the search reached need not be the nearest, as others at
	// that distance may not have been visited.
	if (maxDistance > FineM && bestSquared > FineM * FineM) {
		const int before = best;
		float reach = FineM;
		do {
			// Reaches 320, 640, 1280 m and so on up to the limit, until the best lies within what
			// was searched.
			reach = std::min(2 * reach, maxDistance);
			coarse.Around(p, reach, compare);
		} while (reach < maxDistance && bestSquared > reach * reach);
		if (best != before) unlisted = 10;
	}
	if (best < 0) return 0;
	// The grids list only some of the samples, so the neighbours of the best are compared as well,
	// more of them after the coarse grid. With nothing in reach the answer is the first sample,
	// always a valid index.
	const int from = std::max(best - unlisted, 0), to = std::min(best + unlisted, Last());
	for (int i = from; i <= to; ++i) compare(i);
	return best;
}

// Finds the places where the road passes abeam of p, one for each leg, nearest first. It looks at
// pieces of `step` samples and keeps those along which p changes from ahead to behind; before the
// start and past the end of the road the end sample serves as the foot.
CoastShape::Field::Lobes CoastShape::Field::LobeScan(Vec2 p, float radius, bool fromAfar) const {
	const Grid& grid = fromAfar ? coarse : fine;
	const int step = grid.every;
	Lobes lobes;
	grid.Around(p, radius + 2 * float(step) + 2, [&](int from) {
		if (from % step != 0) return;
		int to = std::min(Last(), from + step);
		float between = 0;
		const float start = AlongG(from, p), end = AlongG(to, p);
		if (start > 0 && end <= 0) { // abeam of p somewhere in between
			// Halves the piece and keeps p ahead of `from` and not ahead of `to`, until the two
			// are neighbours.
			while (to - from > 1) {
				const int middle = (from + to) / 2;
				(AlongG(middle, p) > 0 ? from : to) = middle;
			}
			// With p 0.6 m ahead of one and 0.4 m behind the other, the foot lies at 0.6 of the
			// way.
			between = Clamp01(AlongG(from, p) / std::max(AlongG(from, p) - AlongG(to, p), 1e-6f));
		} else if (from == 0 && start <= 0) {
			to = 0;
		} else if (end > 0 && from + step >= Last()) {
			from = to = Last();
		} else {
			return;
		}

		const Vec2 a = samples[size_t(from)].place, b = samples[size_t(to)].place;
		const Lobe lobe{glm::distance(p, a + (b - a) * between), from, to, between};
		const auto begin = lobes.list.begin(), last = begin + lobes.count;
		// Feet fewer than 3 samples apart belong to the same leg, and the first one found stays.
		const auto same = [&](const Lobe& known) { return std::abs(known.from - from) < 3; };
		if (lobe.distance > radius || last == lobes.list.end() || std::any_of(begin, last, same)) return;
		const auto farther =
			std::find_if(begin, last, [&](const Lobe& known) { return known.distance > lobe.distance; });
		// Makes room in order of distance: BetweenLegs takes the first leg on either side as the
		// nearest one.
		std::move_backward(farther, last, last + 1);
		*farther = lobe;
		++lobes.count;
	});
	return lobes;
}

// The ground anywhere

/// The samples' predictions, weighted by nearness: the farther the road, the softer. NaN = none in reach.
float CoastShape::Field::KernelSum(Vec2 p, float nearest, int stride) const {
	constexpr float KTau0 = 1, KTau1 = 0.15f;
	// 40 m from the road the softness is 7 and the radius 82 m. At the rim a weight is down to
	// exp(-6), about 0.0025, so samples come and go unnoticed.
	const float softness = KTau0 + KTau1 * nearest, radius = nearest + 6 * softness;
	float weights = 0, sum = 0;
	const auto add = [&](const Sample& sample) {
		const Vec2 away = p - sample.place;
		const float squared = glm::dot(away, away);
		if (squared > radius * radius) return;
		// Measured from the nearest distance, which keeps the largest weight around 1; plain
		// distances would let all weights vanish far from the road.
		const float weight = std::exp((nearest - std::sqrt(squared)) / softness);
		weights += weight;
		sum += weight * (sample.elev + SidePred(sample, p));
	};
	const Grid& grid = stride == coarse.every ? coarse : fine;
	// Reaches a little beyond the radius, since a listed sample outside it may be followed by
	// unlisted ones within. With a stride of 1 those in between are added too.
	grid.Around(p, radius + 8, [&](int i) {
		if (i % grid.every != 0) return;
		const int end = stride == 1 ? std::min(i + fine.every - 1, Last()) : i;
		for (int k = i; k <= end; ++k) add(samples[size_t(k)]);
	});
	return weights > 0 ? sum / weights : NAN;
}

/// Below one leg of a switchback and above the next, the ground runs straight from edge to edge.
float CoastShape::Field::BetweenLegs(Vec2 p, float height) const {
	constexpr float FarM = 140, FadeM = 60;
	const Lobes lobes = LobeScan(p, FarM, false);
	const Lobe *below = nullptr, *above = nullptr; // the legs that p lies above, and below
	for (int i = 0; i < lobes.count; ++i) {
		const Lobe*& leg = SeaSideOf(lobes.list[size_t(i)].from, p) ? above : below;
		if (!leg) leg = &lobes.list[size_t(i)];
	}
	if (!below || !above) return height;

	const auto along = [&](const Lobe& leg, auto figure) { // of a sample, between the two at the foot
		const auto from = figure(samples[size_t(leg.from)]);
		return from + (figure(samples[size_t(leg.to)]) - from) * leg.between;
	};
	const auto fade = [&](const Lobe& leg) {
		return Smooth01(std::abs(along(leg, [](const Sample& s) { return s.flipDistance; })) / MorphHalf);
	};
	// Off a cape, one side of it lies behind the other: then the point is not between them but over the sea.
	const auto towards = [&](const Lobe& leg) {
		return Engine::Normalise(along(leg, [](const Sample& s) { return s.place; }) - p);
	};
	// 1 when the legs lie in opposite directions, 0.5 when the dot product is -0.25 and 0 at a
	// right angle.
	const float between = Smooth01(-2 * glm::dot(towards(*below), towards(*above)));
	// Full while the farther leg is within 80 m and gone at 140 m, where FieldCore stops asking.
	// It also fades towards a flip, where above and below change places.
	const float share =
		Smooth01((FarM - std::max(below->distance, above->distance)) / FadeM) * fade(*below) * fade(*above) * between;
	if (share <= 0) return height;

	// The heights at which PredLandV starts behind the lip; they must change together. The sea
	// edge below is likewise PredSeaV's -1.
	const float wallTop = along(*below, [](const Sample& s) {
		if (s.kind == GroundKind::Lemon) return s.elev + 2.65f;
		return s.elev + s.meanWall + (s.kind == GroundKind::Normal ? 0.4f : 0.02f);
	});
	const float seaEdge = along(*above, [](const Sample& s) { return s.elev - 1; });
	const float toWall = std::max(below->distance - along(*below, [](const Sample& s) { return s.landLip; }), 0.3f);
	const float toEdge = std::max(above->distance - SeaLip, 0.3f);
	// Each height is weighted by the distance to the other edge: 10 m from a wall top at 20 and 30
	// m from an edge at 60 gives (600 + 600) / 40 = 30. The minimum of 0.3 m keeps the divisor
	// above zero.
	return height + share * ((seaEdge * toWall + wallTop * toEdge) / (toWall + toEdge) - height);
}

// Takes every sample near the road, and fewer the farther away it is. Between the ranges two sums
// are blended so that no step shows: at 30 m each counts half.
CoastShape::Ground CoastShape::Field::FieldCore(Vec2 p) const {
	const int nearest = NearestSample(p, FarthestM);
	const Sample& road = samples[size_t(nearest)];
	const float d = glm::distance(p, road.place);
	const auto mean = [&](int stride) { return KernelSum(p, d, stride); };

	float height;
	if (d < 24)
		height = mean(1);
	else if (d < 36)
		height = SmoothStep(mean(1), mean(4), (d - 24) / 12);
	else if (d < 130)
		height = mean(4);
	else if (d < 170)
		height = SmoothStep(mean(4), mean(16), (d - 130) / 40);
	else
		height = mean(16);
	// The nearest sample may be one that the sums leave out, with no other in reach. Then its
	// prediction stands alone.
	if (std::isnan(height)) height = road.elev + PredAt(road, SeaSideOf(nearest, p), d);
	if (d < 140) height = BetweenLegs(p, height);
	return {height, nearest, d};
}

CoastShape::Ground CoastShape::Field::GroundAt(Vec2 p) const {
	// Whoever asks again within a quarter of a metre gets the same answer, mostly at a corner that two pieces share.
	const int64_t square = CoastLayout::Key(Engine::RoundToInt(4 * p.x), Engine::RoundToInt(4 * p.y));
	// The product scatters neighbouring squares over the slots. Two squares may share one, so the
	// key is compared and the loser is worked out anew. A negative `nearest` marks a slot not yet
	// filled, as FieldCore never returns one.
	Remembered& known = h2Cache[(uint64_t(square) * 0x9e3779b97f4a7c15u >> 32) % h2Cache.size()];
	if (known.square != square || known.ground.nearest < 0) known = {square, FieldCore(p)};
	return known.ground;
}

} // namespace Torvella::AllodolaSim
