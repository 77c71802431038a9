/*
 * Paints many shapes into one picture. AddPainted only notes a shape, its brush and its coat in a
 * shared list; BakePainted does the work once everything has been added. It cuts the shapes into
 * flat charts, packs these in rows, runs the brush for the place under each pixel, and then gives
 * the coats new corners and picture coordinates. Charts point into the list and brushes read the
 * old coats, so the list must not grow meanwhile and the coats are replaced last.
 */
#include "painting.h"

#include <numeric>

#include "shade.h"

namespace Torvella::Models {

using Engine::Vec3;

namespace {

constexpr int PictureWidth = 2048;
/// Pixels round each chart, and the grid that charts begin on: neighbours must not shine through from afar.
constexpr int Margin = 2, Block = 4;

// The item is kept by address and the coat by its number: until the bake the item must not move
// and its coats must keep their order.
struct Job {
	Item* item;
	size_t coat;
	Brush brush;
	Skin own;
	Engine::Box box;
	Vec3 eye;
};
std::vector<Job> jobs;

/// Triangles that hang together and look the same way, as seen from there.
struct Chart {
	const Job* job;
	glm::ivec2 axes;               // of the shape, along the picture's x and y
	std::vector<size_t> triangles; // their first corners
	float pixelMm = INFINITY;
	Vec2 min{INFINITY};        // mm
	glm::ivec2 size{0}, at{0}; // pixels

	Vec2 Flat(uint32_t point) const {
		const Point3 p = job->own.points[point];
		return {p[axes.x], p[axes.y]};
	}
	Vec2 Pixel(uint32_t point) const { return (Flat(point) - min) / pixelMm + float(Margin) + 0.5f; }
	Item::Coat& Coat() const { return job->item->coats[job->coat]; }
};

/// Which of the six ways a triangle looks.
int SideOf(const Skin& skin, const uint32_t* abc) {
	// The corners' order gives the way, not the stored normals. The 0.99 settles near ties for z,
	// then y, so that rounding does not scatter a slanting face over two sides. The result runs
	// from 0 for +x and 1 for -x to 5 for -z.
	const Point3 a = skin.points[abc[0]], way = glm::cross(skin.points[abc[1]] - a, skin.points[abc[2]] - a),
				 size = glm::abs(way);
	const int axis = size.z >= 0.99 * std::max(size.x, size.y) ? 2 : size.y >= 0.99 * size.x ? 1 : 0;
	return 2 * axis + (way[axis] < 0);
}

/// Things are painted as finely as they are seen from the stations, all of which look at the back wall and to the left.
float PixelMm(Vec3 eye, Vec3 place, Vec3 normal) {
	// At 5000 mm a pixel is 6 mm wide; nearer than about 1667 mm the floor of 2 mm holds. The same
	// 6 mm become 22.8 on an averted face.
	constexpr float PerMm = 0.0012f, FinestMm = 2, Averted = 3.8f, Orbited = 1.4f;
	constexpr Vec3 AtDoor{2700, 1550, 2900};
	const bool seen = (place.x < 4500 || (place.x < 5900 && place.z < -3500)) &&
					  (glm::dot(normal, eye - place) > 0 || glm::dot(normal, AtDoor - place) > 0);
	const bool facesRoom = place.x > 4500 && normal.x < -0.6f; // along the right wall, for whoever turns round
	return std::max(FinestMm, glm::distance(place, eye) * PerMm) * (seen ? 1 : facesRoom ? Orbited : Averted);
}

void Measure(Chart& chart) {
	Vec2 max(-INFINITY);
	for (const size_t first : chart.triangles)
		for (size_t k = first; k < first + 3; ++k) {
			const Vec2 p = chart.Flat(chart.job->own.corners[k]);
			chart.min = glm::min(chart.min, p), max = glm::max(max, p);
		}
	Vec2 size = max - chart.min;
	if (size.y > size.x) // lying, they pack closer
		std::swap(size.x, size.y), std::swap(chart.min.x, chart.min.y), std::swap(chart.axes.x, chart.axes.y);
	// A chart 10.7 pixels long gets (10 + 4 + 4) / 4 * 4 = 16, and its last point lies at 13.2.
	chart.size = (glm::ivec2(size / chart.pixelMm) + 2 * Margin + Block) / Block * Block;
}

void AddCharts(const Job& job, std::vector<Chart>& charts) {
	const Skin &own = job.own, &placed = job.item->coats[job.coat].skin;
	// A forest with one node for each pair of point and side: a point on an edge can so belong to
	// several charts, while a chart never mixes sides.
	std::vector<size_t> parents(6 * own.points.size()); // by point and side
	std::iota(parents.begin(), parents.end(), 0);
	const auto root = [&](size_t corner) {
		size_t i = 6 * own.corners[corner] + size_t(SideOf(own, &own.corners[corner - corner % 3]));
		while (parents[i] != i) i = parents[i] = parents[parents[i]];
		return i;
	};
	// Ties each corner to the first of its triangle, so triangles that share a point number and a
	// side get one root. Points that merely lie in the same spot stay apart.
	for (size_t corner = 0; corner < own.corners.size(); ++corner) parents[root(corner)] = root(corner - corner % 3);

	std::map<size_t, Chart> found;
	for (size_t first = 0; first < own.corners.size(); first += 3) {
		const uint32_t a = own.corners[first], b = own.corners[first + 1], c = own.corners[first + 2];
		const Point3 middle = (placed.points[a] + placed.points[b] + placed.points[c]) / 3.0;
		const Vec3 normal = Engine::Normalise(placed.normals[a] + placed.normals[b] + placed.normals[c]);
		// Being in no chart, such a triangle is also gone from the coat after Rewrap.
		if (IsUnseen(middle, normal)) continue;
		// Roots are final only after the loop above. All nodes under one have the same side, so
		// the key tells the axis: 63 is point 10, side 3, axis y, and the chart lies along z and
		// x.
		const size_t key = root(first), axis = key % 6 / 2;
		Chart& chart = found.try_emplace(key, Chart{&job, {(axis + 1) % 3, (axis + 2) % 3}, {}}).first->second;
		chart.triangles.push_back(first);
		chart.pixelMm = std::min(chart.pixelMm, PixelMm(job.eye, Vec3(middle), normal));
	}
	for (auto& [key, chart] : found) Measure(charts.emplace_back(std::move(chart)));
}

/// In rows, the highest first, each into the first row that has room; returns the height of them all.
int Pack(std::vector<Chart>& charts) {
	// A row's first chart is its highest, so whatever follows fits beside it. Of 1500 x 40, 700 x
	// 24 and 500 x 16 the second opens a row at y 40, the third still goes into the first row, and
	// the height is 64.
	std::ranges::stable_sort(charts, std::greater(), [](const Chart& chart) { return chart.size.y; });
	std::vector<glm::ivec2> ends;
	int height = 0;
	for (Chart& chart : charts) {
		if (chart.size.x > PictureWidth) throw std::runtime_error("too long to paint: " + chart.job->item->name);
		auto end = std::ranges::find_if(ends, [&](glm::ivec2 at) { return at.x + chart.size.x <= PictureWidth; });
		if (end == ends.end()) end = ends.insert(end, {0, height}), height += chart.size.y;
		chart.at = *end;
		end->x += chart.size.x;
	}
	return height;
}

/// The place of a chart that is nearest to a pixel.
struct Sample {
	// While `abc` is null no triangle is near, and Of must not be called.
	float off = INFINITY; // pixels
	const uint32_t* abc = nullptr;
	Vec3 shares{0};

	template <class Value>
	Vec3 Of(const std::vector<Value>& values) const {
		return Vec3(values[abc[0]]) * shares.x + Vec3(values[abc[1]]) * shares.y + Vec3(values[abc[2]]) * shares.z;
	}
};

Sample Nearest(Vec2 p, const std::array<Vec2, 3>& corners, const uint32_t* abc) {
	Vec3 areas;
	Sample nearest;
	for (int k = 0; k < 3; ++k) {
		const Vec2 from = corners[size_t(k)], along = corners[size_t(k + 1) % 3] - from;
		// Twice the signed area opposite a corner. For corners (0, 0), (4, 0), (0, 4) and p (1, 1)
		// they are 8, 4 and 4, which makes the shares 0.5, 0.25 and 0.25.
		areas[(k + 2) % 3] = along.x * (p - from).y - along.y * (p - from).x;
		const float share = Engine::Clamp01(glm::dot(p - from, along) / (glm::dot(along, along) + 1e-9f)),
					off = glm::distance(p, from + along * share);
		if (off >= nearest.off) continue;
		nearest = {off, abc, Vec3(0)};
		nearest.shares[k] = 1 - share, nearest.shares[(k + 1) % 3] = share;
	}
	// Dividing by the sum cancels the winding, which differs between charts. A triangle without
	// area fails the test below and is answered by its edges.
	const Vec3 shares = areas / (areas.x + areas.y + areas.z);
	return shares.x >= 0 && shares.y >= 0 && shares.z >= 0 ? Sample{0, abc, shares} : nearest;
}

std::vector<Sample> Samples(const Chart& chart) {
	// Pixels less than 7 outside a triangle take the nearest place on it. That fills the margin
	// and what rounding to blocks added, so blurred reading at a border finds matching colours.
	constexpr int Reach = Margin + Block + 1;
	std::vector<Sample> samples(size_t(chart.size.x * chart.size.y));
	for (const size_t first : chart.triangles) {
		const uint32_t* abc = &chart.job->own.corners[first];
		const std::array corners{chart.Pixel(abc[0]), chart.Pixel(abc[1]), chart.Pixel(abc[2])};
		const glm::ivec2 low(glm::min(corners[0], glm::min(corners[1], corners[2]))),
			high(glm::max(corners[0], glm::max(corners[1], corners[2])));
		for (int y = std::max(low.y - Reach, 0); y < std::min(high.y + Reach, chart.size.y); ++y)
			for (int x = std::max(low.x - Reach, 0); x < std::min(high.x + Reach, chart.size.x); ++x) {
				Sample& known = samples[size_t(y * chart.size.x + x)];
				if (known.off == 0) continue;
				const Sample sample = Nearest(Vec2(x, y) + 0.5f, corners, abc);
				if (sample.off < known.off && sample.off < Reach) known = sample;
			}
	}
	return samples;
}

/// How open a place is, by two of eighteen rays: nine neighbours between them use all.
float Openness(const Engine::TriangleTree& solid, Vec3 place, Vec3 normal, int ninth) {
	constexpr float ReachMm = 70;
	// The helper axis changes for a nearly upright normal, as the cross product of parallel ways
	// is zero.
	const Vec3 side = glm::normalize(glm::cross(normal, std::abs(normal.y) < 0.9f ? Engine::Up : Engine::Right)),
			   other = glm::cross(normal, side);
	float open = 0;
	for (const int ray : {ninth, ninth + 9}) {
		const float flat = (float(ray) + 0.5f) / 18, turn = float(ray) * 2.399963f;
		const Vec3 way =
			(side * std::cos(turn) + other * std::sin(turn)) * std::sqrt(flat) + normal * std::sqrt(1 - flat);
		float distance = ReachMm;
		Vec3 struck;
		// Starts 1.5 mm out, so that the ray does not strike the face it leaves. A free way of 35
		// mm adds 0.25 to the result.
		solid.Hit({place + normal * 1.5f, way}, distance, struck);
		open += distance / ReachMm / 2;
	}
	return open;
}

/// What stands in the far corner, behind the stations, is dusty: it must not draw the eye from them.
Colour Receded(Colour colour, Vec3 place) {
	constexpr float Greyer = 0.22f, Flatter = 0.08f;
	if (place.x > -1500 || (place.x > -4200 && place.z > -4200)) return colour;
	const float grey = 0.3f * colour.r + 0.6f * colour.g + 0.1f * colour.b;
	return Engine::Lerp(Engine::Lerp(colour, {grey, grey, grey}, Greyer), {0.44f, 0.43f, 0.42f}, Flatter);
}

// Charts are baked in parallel. Each writes only inside its own rectangle, so the picture needs no
// lock, but a brush must not change anything shared.
void Bake(const Chart& chart, const Engine::TriangleTree& solid, Engine::Bytes& pixels) {
	const Job& job = *chart.job;
	const Item::Coat& coat = chart.Coat();
	const std::vector<Sample> samples = Samples(chart);
	const int width = chart.size.x, count = width * chart.size.y;
	std::vector<float> open(samples.size(), 1);
	// A pass of its own, since the next one averages over neighbours. The ray number comes from
	// the pixel's place modulo 3, so 3 x 3 covered pixels cast all eighteen rays.
	for (int i = 0; i < count; ++i)
		if (const Sample& sample = samples[size_t(i)]; sample.abc)
			open[size_t(i)] =
				Openness(solid, sample.Of(coat.skin.points), Engine::Normalise(sample.Of(coat.skin.normals)),
						 i % width % 3 + i / width % 3 * 3);
	for (int i = 0; i < count; ++i) {
		const glm::ivec2 here(i % width, i / width);
		Colour colour = coat.tint;
		if (const Sample& sample = samples[size_t(i)]; sample.abc) {
			float around = 0;
			for (int k = 0; k < 9; ++k) {
				const glm::ivec2 beside = glm::clamp(here + glm::ivec2(k % 3, k / 3) - 1, {0, 0}, chart.size - 1);
				around += open[size_t(beside.y * width + beside.x)] / 9;
			}
			const Vec3 place = sample.Of(coat.skin.points);
			// The same corner numbers serve both skins, so own and placed must have their points
			// in the same order.
			colour = job.brush.stroke({sample.Of(job.own.points), Engine::Normalise(sample.Of(job.own.normals)),
									   job.box, place, Engine::Normalise(sample.Of(coat.skin.normals)),
									   glm::normalize(job.eye - place), chart.pixelMm, around, coat.tint});
			colour = Receded(colour, place);
		}
		uint8_t* pixel = &pixels[size_t((chart.at.y + here.y) * PictureWidth + chart.at.x + here.x) * 4];
		for (const float value : {colour.r, colour.g, colour.b})
			*pixel++ = uint8_t(std::lround(Engine::Clamp01(value) * 255));
	}
}

/// Makes the coats anew of their charts: a point on the border of two stands once for each.
void Rewrap(const std::vector<Chart>& charts, Vec2 pictureSize) {
	// One coat for each job, found again by the job's place in the list. A job without any chart
	// ends with an empty coat.
	std::vector<Item::Coat> fresh(jobs.size(), {int(Surface::Painted), {}, {1, 1, 1}, {}, {}, {}});
	for (const Chart& chart : charts) {
		const Skin& old = chart.Coat().skin;
		Item::Coat& coat = fresh[size_t(chart.job - jobs.data())];
		std::map<uint32_t, uint32_t> known;
		for (const size_t first : chart.triangles)
			for (const uint32_t point : std::span(&old.corners[first], 3)) {
				// Known within one chart only, because the next chart needs other picture
				// coordinates for the same point.
				const auto [at, isNew] = known.try_emplace(point, uint32_t(coat.uv.size()));
				coat.skin.corners.push_back(at->second);
				if (!isNew) continue;
				coat.skin.points.push_back(old.points[point]);
				coat.skin.normals.push_back(old.normals[point]);
				coat.uv.push_back((chart.Pixel(point) + Vec2(chart.at)) / pictureSize);
			}
	}
	for (size_t i = 0; i < jobs.size(); ++i) jobs[i].item->coats[jobs[i].coat] = std::move(fresh[i]);
}

} // namespace

// The texel is a copy, as the lower brush's colour is put into it for the upper one. So a | b | c
// paints a first.
Brush operator|(Brush below, Brush above) {
	return {[below = std::move(below), above = std::move(above)](Texel texel) {
		texel.colour = below.stroke(texel);
		return above.stroke(texel);
	}};
}

void AddPainted(Item& item, const Brush& brush, Skin own, Skin placed, Colour tint, Surface plain) {
	constexpr Vec3 AtBench{3900, 1600, -2300}, AtLift{900, 1300, 2500};
	Engine::Box box;
	for (const Point3 p : own.points) box.Add(Vec3(p));
	// The coat's number is taken before the coat is added below. The first placed point alone
	// chooses the eye, so `placed` must not be empty.
	jobs.push_back(
		{&item, item.coats.size(), brush, std::move(own), box, placed.points[0].z < -1800 ? AtBench : AtLift});
	item.Add(plain, std::move(placed), tint);
}

Engine::TexturePtr BakePainted() {
	std::vector<Chart> charts;
	for (const Job& job : jobs) AddCharts(job, charts);
	const int height = Pack(charts);
	const Engine::TriangleTree solid = Together(Items(), [](const Item&, const Item::Coat&) { return true; });
	Engine::Bytes pixels(size_t(PictureWidth * height) * 4, 255);
	InParallel(charts.size(), [&](size_t i) { Bake(charts[i], solid, pixels); });
	Rewrap(charts, Vec2(PictureWidth, height));
	// A second bake would otherwise paint the finished coats again.
	jobs.clear();
	return Engine::Texture::Create("dipinto", PictureWidth, height, pixels);
}

} // namespace Torvella::Models
