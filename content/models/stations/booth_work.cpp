#include "booth.h"
#include "woven.h"

/// What is being painted.
namespace Torvella::Models::Stations::Booth {

namespace {

constexpr double BeamTop = 820;

// The side cowl. A place on it is `along`, from 0 at its nose to 1 at its tail, and `degrees` up from its widest line.

constexpr double CowlLength = 1040, CowlHeight = 310, CowlDepth = 215; // the last two from its axis
constexpr double Droop = 85;                                           // of that axis, at the tail
constexpr double Flange = 128;                                         // degrees: there it meets the body
constexpr Point3 CowlAt{TrestleAt.x, BeamTop + 215, TrestleAt.y - 40};

/// A drop: blunt in front, drawn out behind. 0..1.
double Fullness(double along) {
	constexpr double Boxy = 2.3; // 2 would be an egg
	const double fromWidest = std::abs(2 * std::pow(along, 0.74) - 1);
	return std::pow(std::max(1 - std::pow(fromWidest, Boxy), 1e-6), 1 / Boxy) * (1.02 - 0.2 * along * along);
}

Point3 OnCowl(double along, double degrees, double off = 0) {
	const double full = Fullness(along), turn = glm::radians(degrees);
	return CowlAt + Point3{(0.5 - along) * CowlLength,
						   (CowlHeight * full + off) * std::sin(turn) - Droop * along * along,
						   (CowlDepth * full + off) * std::cos(turn)};
}

/// Degrees at its lower edge, which is level but for the wheel's arch.
double Hem(double along) {
	const double arch = 95 * std::pow(std::max(0.0, 1 - std::pow((along - 0.58) / 0.19, 2)), 0.7);
	const double y = -135 + arch + Droop * along * along;
	return glm::degrees(std::atan(1.1 * y / (CowlHeight * Fullness(along))));
}

/// Closer together towards both ends, where it bends most.
double Spaced(double u) { return 0.5 - 0.5 * std::cos(u * glm::pi<double>()); }

/// The gun has not yet reached the tail.
Colour CoatAt(double along, double degrees) {
	const double wet = 1 - glm::smoothstep(0.6, 0.88, along - degrees / 900);
	return Lerp(Primer * 0.72f, Fresh * float(0.74 + 0.26 * glm::smoothstep(-25.0, 35.0, degrees)), float(wet));
}

/// The booth's lamps are only painted, so their image in the wet coat is, too.
void AddSheen(Item& booth, double from, double to, double degrees, double width, float strength) {
	AddWoven(booth, Gloss, 16, 3, [=](double u, double v) {
		const double along = glm::mix(from, to, Spaced(u)), at = degrees + width * (Spaced(v) - 0.5);
		const double bright =
			std::min(1.0, 3 * std::sin(v * glm::pi<double>())) * glm::smoothstep(0.0, 0.45, std::min(u, 1 - u));
		return Knot{OnCowl(along, at, 2), Lerp(CoatAt(along, at), {0.7f, 0.86f, 0.84f}, strength * float(bright))};
	});
}

void AddCowl(Item& booth) {
	const auto sheet = [](double u, double v, double off) {
		const double along = Spaced(u), degrees = glm::mix(Hem(along), Flange, v);
		return Knot{OnCowl(along, degrees, off), CoatAt(along, degrees)};
	};
	AddWoven(booth, Gloss, 44, 16, [&](double u, double v) { return sheet(u, v, 0); });
	AddWoven(booth, Enamel, 12, 5, [&](double u, double v) {
		return Knot{sheet(1 - u, v, -1).at, Lerp(Primer, Mint, 0.6f) * 1.3f};
	});
	AddWoven(booth, Gloss, 44, 2, [&](double u, double v) { // the rolled edge
		const double along = Spaced(u), degrees = Hem(along) - 0.5 + 4.5 * v;
		return Knot{OnCowl(along, degrees, 9 * std::sin(v * 2.2 + 0.94)), CoatAt(along, degrees)};
	});
	for (double degrees = -12; degrees < 12; degrees += 5.5) // louvres: a dark slit under a lip
		AddWoven(booth, Gloss, 4, 2, [=](double u, double v) {
			const double along = 0.1 + 0.19 * u, lip = std::sin(v * 3.1) * std::sin(0.3 + 2.54 * u);
			return Knot{OnCowl(along, degrees + 4 * v, 2 + 9 * lip), v < 0.25 ? Coal * 0.3f : CoatAt(along, degrees)};
		});
	AddWoven(booth, Enamel, 22, 1, [](double u, double v) { // tape over the trim, its end left loose to pull on
		const double along = 0.03 + 0.9 * Spaced(u), loose = std::pow(std::max(0.0, 1 - u / 0.2), 2);
		return Knot{OnCowl(along, 19 + 4.5 * v, 4 + 35 * loose),
					Lerp(Kraft * 1.1f, Fresh, float(0.25 * std::sin(u * 3)))};
	});
	AddSheen(booth, 0.05, 0.72, 44, 12, 0.5f);
	AddSheen(booth, 0.08, 0.66, 56, 5, 0.32f);
}

float CrustLine(Vec3 normal, bool beam) {
	if (std::abs(normal.x) > 0.7f || normal.z < -0.5f) return CrustInShade;
	if (normal.y > 0.7f) return CrustOnTop;
	return beam ? CrustWithRuns : CrustUpright;
}

/// A batten from one point to another, under the crust of all that was ever painted on it.
void AddBatten(Item& booth, Point3 from, Point3 to, Vec2 section) {
	const double length = glm::distance(from, to);
	const Point3 way = (to - from) / length;
	const Vec3 degrees{glm::degrees(-std::asin(way.y)), glm::degrees(std::atan2(way.x, way.z)), 0};
	AddPrinted(booth, Placed(Bar(Point3(0), {section, length}, 0), (from + to) / 2.0, degrees), Tile::Crust,
			   [&](Point3 p, Vec3 normal) {
				   const Point3 across = glm::cross(way, Point3(normal)), off = p - (from + to) / 2.0;
				   const double along = way.y > 0.5 ? p.y * 0.6 - 520 : glm::dot(off, way);
				   const float row = CrustLine(normal, way.y < 0.5 && from.y > BeamTop - 100);
				   return Vec2(along, row - glm::dot(off, across));
			   });
}

void AddTrestle(Item& booth) {
	const Point3 middle{TrestleAt.x, BeamTop - 45, TrestleAt.y};
	AddBatten(booth, middle - X * 480.0, middle + X * 480.0, {75, 90});
	const auto onLeg = [&](Vec2 foot, double share) {
		return glm::mix(Point3{middle.x + foot.x, FloorLevel - 10, middle.z + foot.y},
						middle + Point3{foot.x * 0.82, 25, foot.y * 0.15}, share);
	};
	for (const Vec2 foot : TrestleFeet) {
		AddBatten(booth, onLeg(foot, 0), onLeg(foot, 1), {62, 40});
		const Point3 out{foot.x * 0.09, 0, 0};
		if (foot.y > 0) AddBatten(booth, onLeg(foot, 0.4) + out, onLeg({foot.x, -foot.y}, 0.4) + out, {22, 70});
		const Point3 brace = onLeg(foot, 0.4) + Z * (foot.y * 0.1);
		if (foot.x < 0) AddBatten(booth, brace - X * 40.0, {2 * middle.x - brace.x + 40, brace.y, brace.z}, {22, 60});
	}
	for (const double x : {-250.0, 260.0}) // the cowl hangs on two pegs
		AddBatten(booth, middle + X * x, middle + Point3{x, 360, -30}, {40, 40});
}

/// In primer, left to dry on a carton.
void AddRim(Item& booth) {
	const Point3 hub{RimAt.x, FloorLevel + 46, RimAt.y};
	booth.Add(
		Enamel,
		Turned({{160, -45}, {138, -30}, {138, 28}, {160, 45}, {134, 36}, {122, 8}, {72, 16}, {70, 4}}, hub, Y, 22),
		Primer * 0.66f);
	for (const Vec2 at : OnCircle(5, 97))
		booth.Add(Enamel, Turned({{9, 15}, {0, 15}}, hub + Point3{at.x, 0, at.y}, Y, 6), Coal);
}

} // namespace

void AddPaintWork(Item& booth) {
	AddCowl(booth);
	AddTrestle(booth);
	AddRim(booth);
}

} // namespace Torvella::Models::Stations::Booth
