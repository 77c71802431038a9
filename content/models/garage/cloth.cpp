#include "cloth.h"

#include "brushes.h"
#include "props.h"

namespace Torvella::Models {

using namespace Brushes;

namespace {

constexpr double Pi = glm::pi<double>();

using Shape = std::function<Point3(double across, double along)>;

/// Painted as it lies flat, and put where it hangs.
void AddCloth(const Group& group, glm::ivec2 cells, const Shape& flat, const Shape& hanging, const Brush& brush,
			  Colour colour) {
	AddPainted(group.item, brush, Cloth(cells.x, cells.y, flat), group.Put(Cloth(cells.x, cells.y, hanging)), colour);
}

/// The light of the room is too even to show folds: their flanks are shaded as if it came from one side.
Brush Folds(float strength) {
	return {[=](const Texel& texel) {
		const Vec3 side = glm::normalize(glm::cross(Engine::Up, texel.toEye));
		return texel.colour * (1 - strength * Ramp(glm::dot(texel.normal, side), 0.3f, -0.8f));
	}};
}

/// Turned over and stitched, so far from the cloth's edges.
Brush Hem(float widthMm) {
	return {[=](const Texel& texel) {
		const Vec3 to = glm::min(texel.own - texel.box.min, texel.box.max - texel.own);
		return texel.colour * (1 - 0.35f * Peak(std::min(to.x, to.z), widthMm, 2.5f));
	}};
}

// The scooter's cover

/// A cut across it, mm.
struct Rib {
	double z, top, shoulder, belly, hem; // `shoulder` and `belly` are half widths
};
// clang-format off
constexpr Rib Ribs[] = {
	{-860, 590,  110, 210, 340},
	{-760, 720,  130, 260, 335}, // tail
	{-620, 800,  145, 290, 330},
	{-400, 805,  145, 295, 305}, // seat and cowls
	{-180, 785,  130, 260, 265},
	{0,    775,  80,  235, 245}, // it sags over the floor
	{160,  860,  100, 240, 245},
	{270, 985, 190, 255, 260},
	{350, 1060, 365, 265, 280}, // handlebar
	{430, 1070, 190, 255, 300},
	{520, 1025, 105, 215, 325}, // headlamp
	{620,  740,  75,  185, 340},
	{740,  570,  90,  165, 345}, // mudguard
	{860,  470,  90,  150, 345},
};
// clang-format on

Spline Along(double Rib::*measure) {
	std::vector<Point2> points;
	for (const Rib& rib : Ribs) points.push_back({rib.z, rib.*measure});
	return Spline(points);
}

/// Narrow ridges between wide hollows, unevenly spaced: −1..1.
double Pleat(double phase) { return 2 * std::pow(0.5 + 0.5 * std::sin(phase + 0.9 * std::sin(phase * 0.43)), 1.7) - 1; }

/// From hem to hem, and from tail to nose.
Point3 Cover(double across, double along) {
	static const Spline Top = Along(&Rib::top), Shoulder = Along(&Rib::shoulder), Belly = Along(&Rib::belly),
						Hem = Along(&Rib::hem);
	// The ribs stand closer at both ends, which are round.
	const double way = 2 * along - 1, z = Ribs[0].z * -glm::mix(way, std::sin(way * Pi / 2), 0.6),
				 closing = 0.004 + std::sqrt(std::max(1 - std::pow(way, 8), 0.));
	const double down = std::abs(2 * across - 1), over = std::min(down / 0.36, 1.) * Pi / 2,
				 fall = std::max(down - 0.36, 0.) / 0.64, round = 55;
	// Folds fan out from the grips and from the seat's end, and the elastic in the hem gathers them.
	const double y = glm::mix(Top(z) - round * (1 - std::cos(over)), Hem(z), fall),
				 fromGrips = Pleat(13 * std::atan2(z - 350, 1220 - y) + 1.6),
				 fromSeat = Pleat(11 * std::atan2(z + 640, 1050 - y) + (across < 0.5 ? 2 : 0)),
				 fold = glm::mix(fromSeat, fromGrips, double(Ramp(float(z), -200, 50))) * 27 * std::sqrt(fall);
	const double x =
		glm::mix(Shoulder(z) * std::sin(over), Belly(z), double(Ramp(float(fall), -0.1f, 0.8f)) * over * 2 / Pi) -
		28 * std::pow(fall, 6) + fold;
	return {std::copysign(x * closing, across - 0.5), y - 0.7 * fold * fall, z};
}

constexpr double CoverHalfWidth = 760, CoverLength = 2300; // mm, laid flat

/// Seams over the shoulders, the creases of the bag it came in, dust, and a dark skirt.
Colour Canvas(const Texel& texel) {
	const Vec3 p = texel.own;
	const float down = std::abs(p.x) / CoverHalfWidth;
	const auto crease = [&](float aside) {
		return std::abs(Clouds({p.x, p.z + aside + 0.4f * std::abs(p.x), 0}, {620, 170, 1}) - 0.5f);
	};
	Colour colour = texel.colour * (0.92f + 0.16f * Clouds(p, 240)) * (1 + 0.45f * (crease(9) - crease(-9)));
	colour = Engine::Lerp(colour, Pale * 1.1f, 0.4f * Ramp(texel.normal.y, 0.45f, 0.95f));
	colour = colour * (1 - 0.45f * Peak(down, 0.33f, 0.014f)) * (1 - 0.3f * Peak(std::fmod(p.z, 800.f), 560, 8));
	return Engine::Lerp(colour, Blue * 1.5f, 0.8f * Ramp(down, 0.87f, 0.88f));
}

/// What shows below a cover: wheels, floor, engine and stand.
void AddRunningGear(const Group& scooter) {
	for (const double z : {-560., 640.}) AddWheel(scooter.Within({0, 201, z}, 90), Pale, Soot);
	scooter.Add(Surface::Sheet, SoftBox({-190, 190, -300}, {190, 330, 380}, 30), Soot);
	scooter.Add(Surface::Sheet, SoftBox({-170, 150, -600}, {-55, 340, -250}, 35), Forged * 0.7f);
	for (const double side : {-1., 1.}) {
		scooter.Add(Surface::Sheet, Hose({{side * 130, 220, 80}, {side * 215, 20, 170}}, 40, 6), Chrome * 0.8f);
		scooter.Add(Surface::Sheet, SoftBox({side * 220 - 28, 0, 135}, {side * 220 + 28, 34, 215}, 8), Soot);
	}
}

} // namespace

void AddRag(const Group& edge, double width, Colour colour, Colour stripes) {
	constexpr double Lies = 150, Hangs = 235, Bend = 12; // mm
	// Rows stand closest where it bends.
	const auto length = [](double v) {
		const double way = 2 * v - 1;
		return way * (0.15 + 0.85 * way * way) * (way < 0 ? Lies : Hangs);
	};
	const auto flat = [=](double u, double v) { return Point3{(u - 0.5) * width, 0, length(v)}; };
	const auto hanging = [=](double u, double v) {
		const double s = length(v), bend = std::clamp(s / Bend, 0., 1.) * Pi / 2, down = std::max(s - Bend, 0.),
					 free = down / Hangs, fold = 0.5 + 0.5 * std::sin(u * 5 * Pi + 0.9 * free - 1.2),
					 off = 4 + fold * (5 + 30 * std::pow(free, 0.8));
		return Point3{(u - 0.5) * width * (0.96 - 0.14 * free) + 0.16 * std::min(s, 0.),
					  off * std::cos(bend) - down * (0.9 + 0.14 * u), std::min(s, 0.) + off * std::sin(bend)};
	};
	constexpr float End = (Lies + Hangs) / 2;
	const Outline woven = Rectangle(Endless, 20).Copies({{0, 48 - End}, {0, End - 48}}) +
						  Rectangle(Endless, 7).Copies({{0, 74 - End}, {0, End - 74}});
	AddCloth(edge, {25, 16}, flat, hanging,
			 Print(woven, stripes, Lying::OnTop) | Hem(11) | Smudge({30, 0, 40}, {70, 9, 60}, 0.3f) | Folds(0.45f) |
				 Fabric(0.25f),
			 colour);
}

void AddApron(const Group& hook, Colour colour) {
	constexpr double Strap = 170, Length = 800; // mm
	const auto flat = [](double u, double v) {
		return Point3{(u - 0.5) * (210 + 200 * Ramp(float(v), 0.05f, 0.36f)), 0, v * Length};
	};
	const auto hanging = [&](double u, double v) {
		const Point3 p = flat(u, v);
		return Point3{p.x * 0.92, -Strap - p.z, 16 + (4 + 12 * v) * std::sin(u * 5 * Pi + v)};
	};
	const Outline pocket = Rectangle(230, 160, {0, -60}).Rounded(14);
	AddCloth(hook, {15, 10}, flat, hanging,
			 Print(pocket, colour * 0.8f, Lying::OnTop) | Print(pocket.Grown(6) - pocket, Pale * 0.8f, Lying::OnTop) |
				 Hem(14) | Folds(0.3f) | Fabric(0.25f),
			 colour);
	hook.Paint(Fabric(0), Hose({{-88, -Strap - 9, 20}, {-8, 0, 30}, {8, 0, 30}, {88, -Strap - 9, 20}}, 16, 4), Pale);
}

void AddCoveredScooter(const Group& scooter, Colour colour) {
	const auto flat = [](double u, double v) { return Point3{(2 * u - 1) * CoverHalfWidth, 0, v * CoverLength}; };
	AddCloth(scooter, {22, 96}, flat, Cover, Brush{Canvas} | Folds(0.42f) | Fabric(0.15f), colour);
	AddRunningGear(scooter);
}

} // namespace Torvella::Models
