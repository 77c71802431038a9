/*
 * Cuts skins into nearly flat charts, finds each a rectangle in one atlas, and translates between
 * texels and places on the fitting. `ChartsOf` groups the triangles and frames them in mm; the
 * caller then sets `texelMm`, and `Pack` derives size and corner from it. `PlacesOn` and `Unwrap`
 * both go through `Chart::Texel`, so what is painted for a place is found again by its texture
 * coordinates. `Unwrap` has to come last, since it replaces the corners that the charts refer to.
 */
#include "atlas.h"

namespace Torvella::Models::Stations {

std::vector<uint32_t> Welded(const Skin& skin) {
	std::map<std::array<long, 3>, uint32_t> places;
	std::vector<uint32_t> first;
	for (const Point3 point : skin.points) {
		const Point3 p = point * 50.0;
		// Rounds to steps of 0.02 mm: 10.004 and 10.009 both become 500. The first point to claim
		// a key keeps it, so each entry is its own index or an earlier one.
		const std::array key{std::lround(p.x), std::lround(p.y), std::lround(p.z)};
		first.push_back(places.try_emplace(key, uint32_t(first.size())).first->second);
	}
	return first;
}

std::array<Vec3, 3> CornersOf(const Skin& skin, uint32_t firstCorner) {
	const uint32_t* abc = &skin.corners[firstCorner];
	return {Vec3(skin.points[abc[0]]), Vec3(skin.points[abc[1]]), Vec3(skin.points[abc[2]])};
}

Vec3 FaceNormal(const Skin& skin, uint32_t firstCorner) {
	const auto [a, b, c] = CornersOf(skin, firstCorner);
	return glm::cross(b - a, c - a);
}

/// Turns a chart to lie along that side of its first triangle which leaves it the smallest frame.
static void Frame(Chart& chart, const Skin& skin) {
	const std::array<Vec3, 3> seed = CornersOf(skin, chart.triangles.front());
	float smallest = INFINITY;
	for (size_t side = 0; side < 6; ++side) {
		Chart tried = chart;
		tried.along = glm::normalize(seed[(side + 1) % 3] - seed[side % 3]);
		// The second three tries lie square to the sides, so that a frame standing upright also
		// gets its chance lying down.
		if (side >= 3) tried.along = glm::cross(chart.normal, tried.along);
		tried.across = glm::cross(chart.normal, tried.along);
		tried.least = Vec2(INFINITY), tried.most = Vec2(-INFINITY);
		for (const uint32_t triangle : chart.triangles)
			for (const Vec3 p : CornersOf(skin, triangle)) {
				tried.least = glm::min(tried.least, tried.Flat(p)), tried.most = glm::max(tried.most, tried.Flat(p));
				tried.bounds.Add(p);
			}
		const Vec2 size = tried.most - tried.least;
		// Refuses frames higher than wide: 200 by 300 goes, and its turned twin of 300 by 200
		// stays. The 1% of slack keeps rounding from refusing a square both ways.
		if (size.x < size.y * 0.99f || size.x * size.y >= smallest) continue;
		smallest = size.x * size.y;
		chart = std::move(tried);
	}
}

std::vector<Chart> ChartsOf(const Skin& skin, size_t coat) {
	constexpr float Steepest = 0.55f; // cosine: a face takes its bevels along
	const std::vector<uint32_t> welded = Welded(skin);
	std::vector<std::vector<uint32_t>> around(skin.points.size());
	std::vector<uint32_t> bySize;
	for (uint32_t triangle = 0; triangle < skin.corners.size(); triangle += 3) {
		// Slivers have no usable normal and join no chart, so they are gone after `Unwrap`.
		if (glm::length(FaceNormal(skin, triangle)) < 1e-3f) continue;
		bySize.push_back(triangle);
		for (uint32_t k = 0; k < 3; ++k) around[welded[skin.corners[triangle + k]]].push_back(triangle);
	}
	// Large faces start first, so that they take in their bevels and not the other way round.
	// Being stable, the sort gives the same charts each time.
	std::ranges::stable_sort(bySize, std::greater(), [&](uint32_t t) { return glm::length(FaceNormal(skin, t)); });

	std::vector<Chart> charts;
	std::vector<bool> taken(skin.corners.size());
	for (const uint32_t seed : bySize) {
		if (taken[seed]) continue;
		taken[seed] = true;
		Chart& chart = charts.emplace_back();
		chart.coat = coat;
		chart.triangles = {seed};
		chart.normal = glm::normalize(FaceNormal(skin, seed));
		// The list grows while it is walked, which spreads the chart from triangle to triangle;
		// `i` counts corners, three to each.
		for (size_t i = 0; i < 3 * chart.triangles.size(); ++i)
			for (const uint32_t next : around[welded[skin.corners[chart.triangles[i / 3] + i % 3]]]) {
				// Measured against the first triangle, not the neighbour, or a chart could creep
				// all the way round a cylinder. A bevel of 45° has 0.71 and joins; a side at a
				// right angle has 0 and starts its own.
				if (taken[next] || glm::dot(glm::normalize(FaceNormal(skin, next)), chart.normal) < Steepest) continue;
				taken[next] = true;
				chart.triangles.push_back(next);
			}
		Frame(chart, skin);
	}
	return charts;
}

static int RoundedUp(float value, int multiple) { return int(std::ceil(value / float(multiple))) * multiple; }

// Needs at least one chart, and leaves the list in a new order. Sizes round up to whole blocks:
// 100 mm at 1.5 mm makes 66.7 texels, 69.7 with margins, and so 72.
glm::ivec2 Pack(std::vector<Chart>& charts) {
	constexpr float Margins = 3; // texels, of both sides together
	constexpr int Multiple = 32;
	int area = 0, widest = 0;
	for (Chart& chart : charts) {
		const Vec2 size = (chart.most - chart.least) / chart.texelMm + Margins;
		chart.size = {RoundedUp(size.x, Chart::Block), RoundedUp(size.y, Chart::Block)};
		area += chart.size.x * chart.size.y;
		widest = std::max(widest, chart.size.x);
	}
	// Roughly square, but never narrower than the widest chart, so each finds a place below. An
	// area of 90,000 gives 300, rounded to 320.
	const int width = RoundedUp(std::max(float(widest), std::sqrt(float(area))), Multiple);

	// The tallest first, each where it comes to lie lowest.
	std::ranges::stable_sort(charts, std::greater(), [](const Chart& chart) { return chart.size.y; });
	// How high each column of blocks is filled so far. A chart rests on the highest column beneath
	// it, and gaps under it are given up. Among equal heights the leftmost wins.
	std::vector<int> skyline(size_t(width / Chart::Block));
	for (Chart& chart : charts) {
		const int blocks = chart.size.x / Chart::Block;
		chart.corner.y = std::numeric_limits<int>::max();
		for (int x = 0; x + blocks <= int(skyline.size()); ++x) {
			const int y = *std::max_element(skyline.begin() + x, skyline.begin() + x + blocks);
			if (y < chart.corner.y) chart.corner = {x * Chart::Block, y};
		}
		std::fill_n(skyline.begin() + chart.corner.x / Chart::Block, blocks, chart.corner.y + chart.size.y);
	}
	return {width, RoundedUp(float(std::ranges::max(skyline)), Multiple)};
}

/// The shares that a triangle's corners have in its point nearest to `p`.
static Vec3 NearestShares(const std::array<Vec2, 3>& corners, Vec2 p) {
	const auto cross = [](Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; };
	Vec3 shares;
	// Each share is the area opposite its corner. With corners (0, 0), (4, 0), (0, 4), the point
	// (1, 1) gets 8, 4, 4 of 16: a half and two quarters. Triangles facing along the chart's
	// normal run anticlockwise here, hence `whole > 0`.
	for (int k = 0; k < 3; ++k) shares[k] = cross(corners[size_t(k + 1) % 3] - p, corners[size_t(k + 2) % 3] - p);
	const float whole = shares.x + shares.y + shares.z;
	if (whole > 0 && std::min({shares.x, shares.y, shares.z}) >= 0) return shares / whole;
	float nearest = INFINITY;
	// Outside, the nearest point lies on a side, where the opposite corner has no share.
	for (int k = 0; k < 3; ++k) {
		const Vec2 from = corners[size_t(k)], way = corners[size_t(k + 1) % 3] - from;
		const float t = Engine::Clamp01(glm::dot(p - from, way) / (glm::dot(way, way) + 1e-9f));
		const float distance = glm::distance(from + way * t, p);
		if (distance >= nearest) continue;
		nearest = distance;
		shares = Vec3(0), shares[k] = 1 - t, shares[(k + 1) % 3] = t;
	}
	return shares;
}

std::vector<std::optional<Place>> PlacesOn(const Chart& chart, const Skin& skin, int step) {
	constexpr float Reach = 5; // samples
	const glm::ivec2 size = chart.size / step;
	std::vector<std::optional<Place>> places(size_t(size.x * size.y));
	// Starting at the reach leaves samples empty when no triangle comes within 5 of them. Inside a
	// triangle the distance is about 0, so a triangle that covers a sample beats one that is
	// merely near.
	std::vector<float> distances(places.size(), Reach);
	for (const uint32_t triangle : chart.triangles) {
		const auto [a, b, c] = CornersOf(skin, triangle);
		const uint32_t* abc = &skin.corners[triangle];
		const glm::mat3 points(a, b, c), normals(skin.normals[abc[0]], skin.normals[abc[1]], skin.normals[abc[2]]);
		const std::array flat{chart.Texel(a) / float(step), chart.Texel(b) / float(step), chart.Texel(c) / float(step)};
		const glm::ivec2 from = glm::max(glm::ivec2(glm::min(flat[0], glm::min(flat[1], flat[2])) - Reach), 0),
						 to = glm::min(glm::ivec2(glm::max(flat[0], glm::max(flat[1], flat[2])) + Reach), size - 1);
		for (int y = from.y; y <= to.y; ++y)
			for (int x = from.x; x <= to.x; ++x) {
				const size_t i = size_t(y * size.x + x);
				const Vec2 middle = Vec2(x, y) + 0.5f;
				const Vec3 shares = NearestShares(flat, middle);
				const float distance =
					glm::distance(flat[0] * shares.x + flat[1] * shares.y + flat[2] * shares.z, middle);
				if (distance >= distances[i]) continue;
				distances[i] = distance;
				// Mixed normals come out shorter than 1, so they are stretched again.
				places[i] = Place{points * shares, Engine::Normalise(normals * shares)};
			}
	}
	return places;
}

void Unwrap(Item& item, const std::vector<Chart>& charts, glm::ivec2 atlas) {
	// Built aside, since later charts of the same coat still read its old skin.
	std::map<size_t, Skin> skins;
	for (const Chart& chart : charts) {
		Item::Coat& coat = item.coats[chart.coat];
		Skin& skin = skins[chart.coat];
		// Begun anew for each chart: a point shared by two charts needs two texture coordinates,
		// and so has to stand twice.
		std::map<uint32_t, uint32_t> known;
		for (size_t i = 0; i < 3 * chart.triangles.size(); ++i) {
			const uint32_t old = coat.skin.corners[chart.triangles[i / 3] + i % 3];
			const auto [at, fresh] = known.try_emplace(old, uint32_t(skin.points.size()));
			skin.corners.push_back(at->second);
			if (!fresh) continue;
			skin.points.push_back(coat.skin.points[old]);
			skin.normals.push_back(coat.skin.normals[old]);
			// Goes in step with `points`, one for one, so the coat must come without any. Corner 8
			// and texel 12 in an atlas 64 wide give 0.3125.
			coat.uv.push_back((Vec2(chart.corner) + chart.Texel(Vec3(skin.points.back()))) / Vec2(atlas));
		}
	}
	for (auto& [coat, skin] : skins) item.coats[coat].skin = std::move(skin);
}

} // namespace Torvella::Models::Stations
