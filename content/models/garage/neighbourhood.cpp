/*
 * Builds everything outside the workshop as one item: ground, a fence on four sides, houses,
 * trees, washing and wires. A `Site` carries the item with a place and a turn, so the helpers draw
 * round their own foot and nest by `Within`. One random sequence with a fixed seed runs through
 * nearly all of it in order, so the result is repeatable, but one more draw early on changes
 * whatever is drawn from it afterwards.
 */
#include "neighbourhood.h"

#include "engine/core/random.h"

namespace Torvella::Models {

using Engine::Random;

namespace {

/// Something drawn round its own foot.
struct Site {
	// Refers to the caller's item, which must outlive the site; nested sites add to the same one.
	Item& item;
	Point3 at{0};
	double degrees = 0; // about y

	void Add(Stuff stuff, Skin skin) const { item.Add(stuff, Placed(std::move(skin), at, {0, float(degrees), 0})); }
	void Box(Stuff stuff, Point3 min, Point3 max) const { Add(stuff, SoftBox(min, max, 0)); }
	void Line(Stuff stuff, Point3 from, Point3 to, double diameter) const { Add(stuff, Hose({from, to}, diameter, 5)); }
	Site Within(Point3 own, double turned = 0) const {
		const Group group = Group{item, at, degrees}.Within(own, turned);
		return {item, group.at, group.degrees};
	}
};

// Corners are not shared between triangles, and normals point straight up whichever way the
// triangle faces. Leaves and roofs are therefore lit as if they lay flat.
void AddTriangle(Skin& skin, Point3 a, Point3 b, Point3 c) {
	for (const Point3 p : {a, b, c}) {
		skin.corners.push_back(uint32_t(skin.points.size()));
		skin.points.push_back(p);
		skin.normals.emplace_back(0, 1, 0);
	}
}

// Plants

/// Leaves in tufts, most of them near the outside of an egg of these radii.
void AddFoliage(const Site& site, Stuff stuff, Point3 middle, Point3 radii, double leafMm, int tufts, Random& random) {
	constexpr int PerTuft = 70;
	const auto anywhere = [&] { return Point3(random.InSphere()); };
	Skin skin;
	for (int tuft = 0; tuft < tufts; ++tuft) {
		// Dividing by the root of the length turns a distance of 0.25 from the middle into 0.5,
		// while 1 stays 1. That moves the tufts outwards without leaving the egg.
		const Point3 way = anywhere(), at = middle + way / std::sqrt(glm::length(way)) * radii;
		for (int i = 0; i < PerTuft; ++i) {
			const Point3 leaf = at + anywhere() * Point3{3.4, 2.2, 3.4} * leafMm;
			AddTriangle(skin, leaf + anywhere() * leafMm, leaf + anywhere() * leafMm, leaf + anywhere() * leafMm);
		}
	}
	site.Add(stuff, std::move(skin));
}

struct Tree {
	Point2 place;
	double height, radius, leafMm;
	Stuff leaves = Stuff::Leaf;
};

void AddTree(Item& item, const Tree& tree, Random& random) {
	const Site site{item, {tree.place.x, 0, tree.place.y}};
	// The crown's middle is set so that its top is at `height`. At 5600 the crown spans 2016 to
	// 5600 and the fork is at 1680, always below the leaves.
	const Point3 radii{tree.radius, tree.height * 0.32, tree.radius}, crown{0, tree.height - radii.y, 0},
		fork{0, tree.height * 0.3, 0};
	site.Line(Stuff::Bark, Point3(0), fork, tree.height / 24);
	for (int i = 0; i < 7; ++i)
		site.Line(Stuff::Bark, fork, crown + Point3(random.InSphere()) * radii, tree.height / 60);
	// The number of tufts follows the crown's size over the leaf's area: 2100 wide, 1792 high and
	// leaves of 95 give 250 tufts, or 17,500 triangles. Doubling the leaf quarters that.
	AddFoliage(site, tree.leaves, crown, radii, tree.leafMm, int(0.6 * radii.x * radii.y / (tree.leafMm * tree.leafMm)),
			   random);
}

// Houses

constexpr double Storey = 3000, WindowGap = 2500;

/// On a wall at z 0. Most shutters are closed against the heat.
void AddWindow(const Site& site, bool balcony, Random& random) {
	// Heights count from the sill of a plain window; a balcony's door goes 800 further down.
	// Nothing is cut out of the wall, so each layer stands further forward than the last to be
	// seen: stone 30, dark 35, linen 45, shutters 70, their rails 105.
	const double foot = balcony ? -800 : 0, top = 1450;
	site.Box(Stuff::Stone, {-560, foot - 90, 0}, {560, top + 130, 30});
	site.Box(Stuff::Stone, {-620, foot - 90, 0}, {620, foot, 130});
	site.Box(Stuff::Dark, {-450, foot, 0}, {450, top, 35});
	const bool open = random.NextFloat() < 0.5f;
	if (open) site.Box(Stuff::Linen, {-35, foot, 0}, {35, top, 45});
	// Closed, the pair covers −450 to 450 but for a slit of 40. Open, each stands 40 outside the
	// opening.
	for (const double x : {open ? -920. : -450., open ? 490. : 20.}) {
		site.Box(Stuff::Shutter, {x, foot, 0}, {x + 430, top, 70});
		for (const double y : {foot, (foot + top) / 2, top - 80})
			site.Box(Stuff::Shutter, {x, y, 0}, {x + 430, y + 80, 105});
	}
	if (!balcony) return;
	site.Box(Stuff::Stone, {-1100, foot - 150, 0}, {1100, foot, 800});
	site.Line(Stuff::Dark, {-1080, foot + 950, 780}, {1080, foot + 950, 780}, 40);
	// Sixteen steps of 135 put the last of 17 bars at 1080, the end of the handrail.
	for (double x = -1080; x < 1100; x += 135) site.Line(Stuff::Dark, {x, foot, 780}, {x, foot + 950, 780}, 22);
	AddFoliage(site, Stuff::DarkLeaf, {500, foot + 950, 850}, {450, 150, 100}, 70, 6, random);
}

void AddRoof(const Site& site, Point2 half, double eaves) {
	const Point2 out = half + 550.;
	// Shortening the ridge by the depth gives the hipped ends the slope of the long sides. A house
	// of 10500 by 8000 has `out` 5800 by 4550 and a ridge from −1250 to 1250. A square one has
	// ridge 0 and becomes a pyramid, for which the second triangle below shrinks to nothing.
	const double ridge = std::max(0., out.x - out.y), top = eaves + out.y * 0.42;
	site.Box(Stuff::Bark, {-out.x, eaves - 70, -out.y}, {out.x, eaves, out.y});
	Skin roof;
	for (const double side : {-1., 1.}) {
		const Point3 a{-out.x, eaves, side * out.y}, b{out.x, eaves, side * out.y};
		AddTriangle(roof, a, b, {ridge, top, 0});
		AddTriangle(roof, a, {ridge, top, 0}, {-ridge, top, 0});
		AddTriangle(roof, {side * out.x, eaves, -out.y}, {side * out.x, eaves, out.y}, {side * ridge, top, 0});
	}
	site.Add(Stuff::RoofTile, std::move(roof));
	// Starts at the eaves and passes through the slope, so the height of the roof at that spot
	// need not be known.
	site.Box(Stuff::Stone, {half.x / 2 - 250, eaves, 800}, {half.x / 2 + 250, top + 400, 1300});
	site.Box(Stuff::RoofTile, {half.x / 2 - 350, top + 400, 700}, {half.x / 2 + 350, top + 500, 1400});
	site.Line(Stuff::Dark, {-ridge, top, 0}, {-ridge, top + 2000, 0}, 35); // the aerial
	for (const double y : {1500., 1850.})
		site.Line(Stuff::Dark, {-ridge - 500, top + y, -300}, {-ridge + 500, top + y, 300}, 28);
}

struct House {
	Point2 place, size;
	double degrees;
	int storeys;
	Stuff plaster;
};

void AddHouse(Item& item, const House& house, Random& random) {
	const Site site{item, {house.place.x, 0, house.place.y}, house.degrees};
	const Point2 half = house.size / 2.;
	const double eaves = house.storeys * Storey + 300;
	site.Box(house.plaster, {-half.x, 0, -half.y}, {half.x, eaves, half.y});
	AddRoof(site, half, eaves);
	for (int side = 0; side < 4; ++side) {
		const double wide = half[side % 2];
		// Turns first, then moves out along the turned z, so that z 0 is the wall's face. Odd
		// sides swap width and depth.
		const Site front = site.Within(Point3(0), 90 * side).Within({0, 0, half[1 - side % 2]});
		front.Line(Stuff::Bark, {wide - 250, 0, 70}, {wide - 250, eaves, 70}, 100);
		// Whole windows only, centred on the wall: 10500 gives 4, at ±1250 and ±3750, and 8000
		// gives 3.
		const int columns = int(2 * wide / WindowGap);
		for (int storey = 0; storey < house.storeys; ++storey)
			for (int i = 0; i < columns; ++i)
				AddWindow(front.Within({(i - (columns - 1) / 2.) * WindowGap, storey * Storey + 1150, 0}),
						  storey > 0 && random.NextFloat() < 0.25f, random);
	}
}

// The yard

/// A low wall with a railing, along x.
void AddFence(const Site& site, double half, Random& random) {
	constexpr double High = 1250, Rail = 1900;
	site.Box(Stuff::YardWall, {-half, 0, -300}, {half, High, 0});
	site.Box(Stuff::RoofTile, {-half, High, -350}, {half, High + 60, 70});
	site.Line(Stuff::Dark, {-half, Rail - 110, -150}, {half, Rail - 110, -150}, 24);
	for (double x = -half; x < half; x += 150) site.Line(Stuff::Dark, {x, High, -150}, {x, Rail, -150}, 14);
	// The far end gets no post from this loop; the fence that meets it there starts with one, so
	// each corner has a single post.
	for (double x = -half; x < half; x += 3300) {
		site.Box(Stuff::YardWall, {x - 190, 0, -340}, {x + 190, Rail, 60});
		site.Box(Stuff::Stone, {x - 240, Rail, -390}, {x + 240, Rail + 80, 110});
		// The upright radius is a little more than the height of the middle, so the bush always
		// reaches the ground.
		const Point3 bush{x + random.Range(600.f, 2700.f), random.Range(400.f, 950.f), 100},
			radii{random.Range(500.f, 1100.f), bush.y * 1.1, 300};
		AddFoliage(site, random.Next(2) ? Stuff::DarkLeaf : Stuff::Leaf, bush, radii, 65, 90, random);
		if (random.Next(2)) AddFoliage(site, Stuff::Blossom, bush + Point3{0, 150, 150}, radii, 36, 14, random);
	}
}

/// Between two poles, along x.
void AddWashing(const Site& site, double length, Random& random) {
	constexpr double High = 1950;
	// Hangs lowest halfway, 600 / 4 = 150 below the ends.
	const auto line = [&](double x) { return Point3{x, High - 600 * x / length * (1 - x / length), 0}; };
	for (const double x : {0., length}) site.Line(Stuff::Bark, {x, 0, 0}, {x, High + 100, 0}, 55);
	for (double x = 0; x < length; x += length / 8) site.Line(Stuff::Dark, line(x), line(x + length / 8), 10);
	for (double x = 250; x < length - 900;) {
		const double wide = random.Range(380.f, 950.f), drop = random.Range(550.f, 1100.f);
		// Both the drop and the waves grow with `v`, so the upper edge, at `v` 0, stays on the
		// line.
		site.Add(random.Next(3) ? Stuff::Linen : Stuff::BlueCloth, Cloth(12, 4, [&](double u, double v) {
					 const double at = x + u * wide;
					 return line(at) + Point3{v * v * 70, -v * drop, v * (70 * std::sin(at / 55) + 140 * v)};
				 }));
		x += wide + random.Range(60.f, 200.f);
	}
}

/// Poles along the street, with their wires.
void AddWires(const Site& site, Point3 from, Point3 step, int poles) {
	// `from` is a copy that walks from pole to pole. The last pole has no span after it, so 4
	// poles carry 3. The wires sag by 900 in the middle, the upper ones from 6200 to 5300.
	constexpr int Pieces = 8;
	for (int pole = 0; pole < poles; ++pole, from += step) {
		site.Line(Stuff::Bark, from, from + Point3{0, 6400, 0}, 170);
		if (pole == poles - 1) break;
		for (const double high : {6200., 5800.}) {
			const auto wire = [&](double t) { return from + step * t + Point3{0, high - 3600 * t * (1 - t), 0}; };
			// `i` is a double so that `i / Pieces` keeps its fraction.
			for (double i = 0; i < Pieces; ++i) site.Line(Stuff::Dark, wire(i / Pieces), wire((i + 1) / Pieces), 22);
		}
	}
}

// clang-format off
constexpr House Houses[] = {
	{{-12500, -29000}, {10500, 8000},  28, 2, Stuff::Ochre}, // behind the bench
	{{  5500, -42000}, {12000, 8000},  12, 2, Stuff::Ivory},
	{{ 21000, -27000}, {10000, 8000}, -10, 2, Stuff::Rose},
	{{-36000, -23500}, {12000, 8500},  62, 2, Stuff::Rose},  // to the left
	{{-62000,   3000}, {11000, 8000},  20, 2, Stuff::Ivory},
	{{-74000,  16000}, {14000, 9000},  -8, 3, Stuff::Ochre},
	{{-98000,   9500}, { 4200, 4200},  15, 6, Stuff::Stone},
	{{-33000,  20500}, {11000, 8000}, -14, 2, Stuff::Ivory},
	{{-17500,  31000}, {13000, 8000},   8, 2, Stuff::Ochre}, // across the street
	{{ -4500,  52000}, {11000, 8000}, -15, 2, Stuff::Rose},
	{{ 13000,  30000}, {12000, 8000},   0, 2, Stuff::Ivory},
	{{ 31000,  -6000}, {13000, 8000},  80, 2, Stuff::Ochre}, // to the right
	{{ 38000,  13000}, {10000, 8000}, 100, 2, Stuff::Rose},
};
// Trees further off tend to have larger leaves, which keeps their triangles few.
constexpr Tree Trees[] = {
	{{  1200, -16500}, 5600, 2100,  95},
	{{-17500,  -4300}, 5800, 2300,  95},
	{{-15500, -15500}, 5200, 1900,  95, Stuff::DarkLeaf},
	{{-40000,  11000}, 6500, 2600, 170, Stuff::DarkLeaf},
	{{ -1200,  17000}, 5400, 1900,  95},
	{{ 17500,   3000}, 5600, 2200, 110},
	{{  9500, -17000}, 5000, 2000, 110, Stuff::DarkLeaf},
};
// clang-format on

} // namespace

Item Neighbourhood() {
	constexpr double Far = 400'000;
	constexpr int FarTrees = 90;
	Item item;
	Random random(7);
	const Site world{item};
	world.Box(Stuff::Ground, {-Far, -100, -Far}, {Far, 0, Far});
	// Each fence is moved to negative z after its turn, so its +z side, with the bushes, faces the
	// yard. Odd sides swap length and distance.
	for (int side = 0; side < 4; ++side)
		AddFence(world.Within(Point3(0), 90 * side).Within({0, 0, side % 2 ? -YardX : -YardZ}),
				 side % 2 ? YardZ : YardX, random);
	for (const House& house : Houses) AddHouse(item, house, random);
	for (const Tree& tree : Trees) AddTree(item, tree, random);
	for (int i = 0; i < FarTrees; ++i) {
		// One tree every 4 degrees, at a random distance. Their leaves of 600 make do with some 12
		// to 21 tufts each.
		const Vec2 place = Polar(random.Range(75'000.f, 130'000.f), 360.f * float(i) / FarTrees);
		AddTree(item, {place, random.Range(5000.f, 9000.f), 4500, 600, i % 3 ? Stuff::Leaf : Stuff::DarkLeaf}, random);
	}
	AddWashing(world.Within({-4700, 0, -YardZ + 700}), 4600, random);
	AddWires(world, {-21000, 0, -33000}, {0, 0, 18500}, 4);
	AddWires(world, {-26000, 0, 20000}, {19000, 0, 0}, 4);
	return item;
}

} // namespace Torvella::Models
