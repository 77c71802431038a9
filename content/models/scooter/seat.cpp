#include "maps.h"

/// The long saddle: a cushion whose skirt reaches down over the body, a pleated panel sewn on to it, a strap.
namespace Torvella::Models {

using Engine::Colour;

constexpr double Base = 668;              // lower edge
constexpr double Back = -84, Front = 536; // its ends
constexpr double PanelBack = -46, PanelFront = 490;
constexpr int Pleats = 16;
constexpr Grid PanelGrid{1024, 512, 0.52f}; // the pleated panel: along the seat, and across it
constexpr Grid SkirtGrid{800, 120, 0.95f};  // the sides: half way round from the back, and up
constexpr Colour Cream{0.9f, 0.82f, 0.66f}, Thread{0.78f, 0.64f, 0.44f}, BareHide{0.82f, 0.62f, 0.45f},
	Dye{0.79f, 0.71f, 0.66f};

static double Height(double z) {
	// The rider sits lower than who sits behind.
	static const Spline top(
		{{-90, 770}, {-20, 780}, {70, 779}, {170, 771}, {260, 761}, {340, 759}, {420, 765}, {480, 771}, {540, 771}});
	return top(z);
}

/// Its front end is narrower, for the knees.
static double HalfWidth(double z) { return 116.5 - 18 * Ease(220, 580, z) - 6 * Ease(100, -100, z); }

/// 0..1: the hollow that years of one rider have left, a little to the left of the middle.
static double Sat(double x, double z) { return Ease(1, 0, std::hypot((x + 6) / 135, (z - 352) / 135)); }

/// The seat without its pleats.
static Form Cushion() {
	const auto halfWidth = [](double z, double y) { return HalfWidth(z) - 9 * Ease(740, 655, y); };
	const auto behindFront = [](double z, double y) { return Front - (y - 745) * (y - 745) / 230 - z; };
	const auto beforeBack = [](double z, double y) { return z - Back - (y - 715) * (y - 715) / 420; };
	const Form stuffed =
		Blow({{-132, Base, Back}, {132, 800, Front}}, halfWidth,
			 {{[](double z, double y) { return Height(z) - y; }, [](double, double) { return 66; }, 2.4},
			  {behindFront, [](double, double) { return 100; }, 2.3},
			  {beforeBack, [](double, double) { return 62; }, 2.8},
			  {[](double, double y) { return y - Base; }, [](double, double) { return 8; }, 2.6}});
	constexpr double Sag = 11;
	return {[=](Point3 p) {
				return stuffed.distance(p + Point3{0, Sag * Sat(p.x, p.z) * Ease(725, 770, p.y), 0});
			},
			stuffed.bounds};
}

/// Round the seat on its surface, at a height that depends on z. `count` points.
static std::vector<Point3> Round(const Form& seat, const std::function<double(double)>& height, int count) {
	std::vector<Point3> coarse;
	for (int i = 0; i < 90; ++i) {
		const double turn = glm::radians(4.0 * i);
		Point3 p{150 * std::cos(turn), 0, (Back + Front) / 2 + 325 * std::sin(turn)};
		for (int round = 0; round < 30; ++round) {
			p.y = height(p.z);
			p = seat.OnSurface(p);
		}
		coarse.push_back(p);
	}
	return Course(coarse, 1440.0 / count, true);
}

/// The piping runs this far below the top.
static double SeamHeight(double z) { return Height(z) - 27; }

/// The top's padding: pleats from seam to seam, dark in their folds.
static void AddPleats(Item& item, const Form& seat) {
	constexpr double High = 5.5;
	constexpr int Steps = 6, Columns = 10;
	// More rows in the folds, more columns where the pleats come down to the seam.
	const auto along = [](double v) {
		return v - 0.7 * std::sin(v * Pleats * glm::two_pi<double>()) / (Pleats * glm::two_pi<double>());
	};
	const auto puffed = [&](double v) {
		return std::sqrt(std::abs(std::sin(along(v) * Pleats * glm::pi<double>())) + 0.01);
	};
	item.Add(Look::Pleats, Patch(Columns, Pleats * Steps, [&](double u, double v) {
				 const double across = std::sin((0.5 - u) * glm::pi<double>()),
							  sewn = glm::mix(PanelBack, PanelFront, along(v));
				 const double full = std::sqrt(1.02 - std::pow(across, 4)) - 0.14;
				 // Where the rider sits they are pressed flat and pushed ahead.
				 const double sat = Sat(across * HalfWidth(sewn), sewn),
							  z = sewn + sat * (sewn - 310) * 0.22 +
								  (2.6 + 3 * sat) * full * std::sin(sewn * 0.11 + across * 2.5) +
								  4.5 * full * std::sin((sewn - PanelBack) * 0.0586);
				 const double half = seat.Hit({200, SeamHeight(sewn) + 2, sewn}, {-1, 0, 0}).value().x;
				 const Point3 under = seat.Hit({across * half, 830, z}, {0, -1, 0}).value();
				 const double stuffed = 1 + 0.5 * std::sin(z * 0.075) * std::sin(z * 0.031 + across); // no two alike
				 return under + seat.Normal(under) * (0.8 * full + 0.3 + sat +
													  full * (0.6 + High * stuffed * (1 - 0.8 * sat) * puffed(v)));
			 }));
	Item::Coat& coat = item.coats.back();
	for (size_t i = 0; i < coat.skin.points.size(); ++i) {
		const double v = double(i / (Columns + 1)) / (Pleats * Steps);
		coat.light.push_back(Colour{1, 1, 1} * float(0.72 + 0.28 * Ease(0, 0.8, puffed(v))));
		const double across = std::sin((0.5 - double(i % (Columns + 1)) / Columns) * glm::pi<double>());
		coat.uv.emplace_back(along(v), 0.5 + 0.5 * across);
	}
}

/// A row of stitches, one between each two points: the thread rises from hole to hole, a little aslant.
static Skin Stitches(const std::vector<Point3>& line, const Form& under) {
	Skin skin;
	for (size_t i = 0; i + 1 < line.size(); ++i) {
		const Point3 up = under.Normal(line[i]), from = line[i], way = (line[i + 1] - line[i]) * 0.8,
					 side = glm::normalize(glm::cross(up, way)) * 1.3;
		skin.Add(Patch(2, 1, [&](double u, double v) {
			return from + way * u + side * (v + 0.7 * u) + up * (4.4 * u * (1 - u));
		}));
	}
	return skin;
}

/// From one side of the seat over its top to the other.
static void AddStrap(const Form& seat) {
	constexpr double Z = 222;
	std::vector<Point3> path, ups;
	for (double turn = -90; turn <= 90.1; turn += 7.5) {
		const Point3 way{std::sin(glm::radians(turn)), std::cos(glm::radians(turn)), 0};
		const Form under = seat.Grown(1 + 5 * Ease(86, 64, std::abs(turn)));
		path.push_back(under.Hit(Point3{0, 690, Z} + way * 200.0, -way).value());
		ups.push_back(under.Normal(path.back()));
	}
	Item& strap = NewItem("ALD_cinghia_sella");
	strap.Add(Look::Vinyl, Moulding(path, ups, {{15, -2}, {15, 2.2}, {13, 3.6}, {-13, 3.6}, {-15, 2.2}, {-15, -2}}),
			  {0.55f, 0.5f, 0.5f});
	for (const double edge : {-11.0, 10.0}) { // it is stitched along both edges
		std::vector<Point3> line;
		for (size_t i = 1; i + 1 < path.size(); ++i)
			line.push_back(path[i] + ups[i] * 3.4 +
						   glm::normalize(glm::cross(path[i + 1] - path[i - 1], ups[i])) * edge);
		strap.Add(Look::White, Stitches(Course(line, 6.5), seat), Thread * 0.85f);
	}
	// Each end goes through a loop, on a plate with two screws.
	for (const double side : {1.0, -1.0}) {
		const auto on = [&](double y, double z, double above) {
			return seat.Hit({side * 200, y, Z + z}, {-side, 0, 0}).value() + Point3{side * above, 0, 0};
		};
		const Point3 out = seat.Normal(on(694, 0, 0));
		strap.Add(Look::Chrome, Bead(RoundEnded({on(693, -27, 0), on(693, 0, 0), on(693, 27, 0)}, 17),
									 std::vector<Point3>(7, out), 17, 6, 4));
		strap.Add(Look::Chrome, Hose({on(697, -18, 3), on(709, -18, 4), on(712, -15, 6), on(712, 15, 6), on(709, 18, 4),
									  on(697, 18, 3)},
									 4.4, 5));
		for (const double z : {-13.0, 13.0}) AddScrewHead(strap, Look::Chrome, on(693, z, 5.4), out, 7);
		AddScrewHead(strap, Look::Chrome, on(724, 0, 5), seat.Normal(on(724, 0, 0)), 8);
	}
}

struct Hide {
	Picture picture;
	Field heightMm;
};

/// A pebbled grain, and creases in which the dye has worn off.
static Hide Leather(Grid grid) {
	const Field grain = Noise(grid, 2.1f, 2, 1), folds = Noise(grid, {20, 64}, 2, 2),
				worn = Noise(grid, 50, 4, 3, 0.7f);
	const Field creases = Veins(Noise(grid, {13, 42}, 3, 4), 0.13f) * Step(worn, -0.5f, 1.1f);
	Picture picture(grid, {0.88f, 0.86f, 0.84f});
	picture.Shade(grain * 0.025f + worn * 0.045f).Cover({1, 1, 1}, creases * 0.55f);
	return {picture, grain * 0.05f + folds * 0.36f - creases * 0.16f};
}

void MapLeather(Engine::Material& plain, Engine::Material& pleated) {
	const Hide tile = Leather({384, 384, float(RepeatMm) / 384});
	SetMaps(plain, tile.picture, tile.heightMm);

	// Each seam is a sharp crease with its thread in it, and draws puckers into the pleats beside it.
	const double pitch = PanelGrid.SizeMm().x / Pleats;
	const Field away = Plotted(PanelGrid, [=](Point2 p) { return std::abs(std::remainder(p.x, pitch)); }),
				dashes = Plotted(PanelGrid, [](Point2 p) { return Ease(2, 1.3, std::abs(std::remainder(p.y, 5.5))); }),
				drawn = Step(Noise(PanelGrid, 36, 1, 6), -0.8f, 1),
				puckers = Noise(PanelGrid, {26, 5.5f}, 2, 5) * Step(away, 15, 0) * drawn,
				cracks = Veins(Noise(PanelGrid, {7, 30}, 3, 7), 0.2f) * Step(away, 6, 13) * Step(drawn, 0.7f, 0);
	Hide panel = Leather(PanelGrid);
	panel.picture.Shade(puckers * 0.1f).Cover({0.62f, 0.56f, 0.52f}, cracks * 0.22f);
	// The panel's material is the bare hide, which shows where the rider has rubbed the dye off the crests.
	const Field sat = Plotted(PanelGrid,
							  [](Point2 p) { return Sat((p.y - PanelGrid.SizeMm().y / 2) * 0.7, PanelBack + p.x); }),
				crazed = Veins(Noise(PanelGrid, {9, 26}, 3, 8), 0.16f) * Step(sat, 0.05f, 0.5f),
				rubbed = Step(sat * Step(away, -6, 11) + Noise(PanelGrid, {9, 15}, 4, 9, 0.8f) * 0.12f, 0.08f, 0.9f);
	pleated.Set("_BaseColor", BareHide);
	for (Colour& pixel : panel.picture.pixels) pixel = pixel * Dye;
	panel.picture.Cover({0.96f, 0.95f, 0.94f}, rubbed * 0.66f).Cover(Dye, crazed * 0.4f);
	panel.picture.Cover({0.36f, 0.27f, 0.23f}, Step(away, 2.2f, 0.7f)).Cover(Dye, Step(away, 0.9f, 0.4f) * dashes);
	SetMaps(pleated, panel.picture,
			panel.heightMm + puckers * 0.8f - Step(away, 2.5f, 0) * 0.8f - (cracks + crazed) * 0.07f);
}

/// Along the seat's sides a place on their map follows z; round its ends it follows x.
static Point2 OnSkirt(Point3 p) {
	const double middle = (Back + Front) / 2, end = std::pow((p.z - middle) / (Front - middle), 3);
	return {SkirtGrid.SizeMm().x / 2 + p.z - middle + 0.6 * end * (110 - std::abs(p.x)), p.y - Base};
}

/// How deep the sides are creased, 0..1: in bows where they give under the riders, and towards the strap that pulls.
static Field SkirtCreases() {
	struct Crease {
		Point2 middle;                  // (z, y)
		double half, slope, bow, depth; // half its length and the rise of its ends, mm
	};
	static constexpr Crease Creases[] = {{{352, 724}, 92, 0.02, 9, 1},    {{330, 709}, 78, -0.05, 8, 0.9},
										 {{392, 699}, 80, 0.1, 7, 0.8},   {{450, 724}, 48, 0.3, 3, 0.6},
										 {{272, 716}, 40, 0.42, -3, 0.7}, {{168, 722}, 50, -0.4, -3, 0.8},
										 {{150, 703}, 58, -0.16, 2, 0.6}, {{62, 735}, 80, 0.02, 7, 0.7},
										 {{36, 717}, 66, -0.08, 6, 0.55}, {{-48, 722}, 44, -0.35, 3, 0.5}};
	return Plotted(SkirtGrid, [](Point2 p) {
		double depth = 0;
		for (const Crease& crease : Creases) {
			const Point2 off = p - OnSkirt({110, crease.middle.y, crease.middle.x});
			const double along = off.x / crease.half, away = off.y - crease.slope * off.x - crease.bow * along * along;
			depth += crease.depth * Ease(1.15, 0.1, std::abs(along)) * std::exp(-std::hypot(away, 1.0) / 3.6);
		}
		return depth;
	});
}

void MapSkirt(Engine::Material& material) {
	const Field creases = SkirtCreases().Warped(Noise(SkirtGrid, 34, 2, 61), 1.3f),
				underSeam = Plotted(SkirtGrid,
									[](Point2 p) {
										return Ease(28, 4, SeamHeight(p.x - OnSkirt({110, 0, 0}).x) - Base - p.y);
									}),
				gathers = Noise(SkirtGrid, {8, 40}, 1, 62) * underSeam * Step(Noise(SkirtGrid, 60, 1, 63), -0.6f, 0.9f),
				crests = Step(creases.Blurred(5) - creases, 0, 0.14f);
	Hide hide = Leather(SkirtGrid);
	hide.picture.Shade(gathers * 0.05f + crests * 0.03f - creases * 0.06f);
	SetMaps(material, hide.picture, hide.heightMm + gathers * 0.45f - creases * 0.95f);
}

void AddSeat() {
	const Form seat = Cushion();
	Item& item = NewItem("ALD_sella");
	Lay(item.Add(Look::Skirt, Steel(seat, 5, 1800)).coats.back(), SkirtGrid, OnSkirt);
	AddPleats(item, seat);
	item.Add(Look::White, BeadOn(seat, Round(seat, SeamHeight, 90), 5.5, 4.4, 3, true), Cream);
	const auto belowSeam = [](double z) { return SeamHeight(z) - 7; };
	item.Add(Look::White, Stitches(Round(seat, belowSeam, 220), seat), Thread);
	item.Add(Look::Chrome, BeadOn(seat,
								  Round(
									  seat, [](double) { return Base + 10; }, 76),
								  9, 3, 3, true));
	// Its lock.
	item.Add(Look::Chrome,
			 Turned({{9, -4}, {9, 3}, {7, 4.5}, {0, 5}}, seat.OnSurface({0, 714, Back}), {0, 0.1, -1}, 14));
	AddStrap(seat);
}

} // namespace Torvella::Models
