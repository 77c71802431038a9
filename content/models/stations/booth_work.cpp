#include "booth.h"
#include "engine/core/random.h"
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

/// The gun has not yet reached the tail. The lower half is paler, for the light that the floor would throw back.
Colour CoatAt(double along, double degrees) {
	const double wet = 1 - glm::smoothstep(0.6, 0.88, along - degrees / 900);
	return Lerp(Primer * 0.85f, Fresh * float(1.4 - 0.42 * glm::smoothstep(-25.0, 40.0, degrees)), float(wet));
}

using Coat = Colour (*)(double along, double degrees);
using Edge = double (*)(double along); // a line along the cowl, in degrees

/// Its outside between two lines, `off` mm over where it belongs.
void AddSheet(Item& item, int rows, Edge from, Edge to, double off, Coat coat) {
	AddWoven(item, Gloss, 44, rows, [=](double u, double v) {
		const double along = Spaced(u), degrees = glm::mix(from(along), to(along), v);
		return Knot{OnCowl(along, degrees, off), coat(along, degrees)};
	});
}

void AddRolledEdge(Item& item, double off, Coat coat) {
	AddWoven(item, Gloss, 44, 2, [=](double u, double v) {
		const double along = Spaced(u), degrees = Hem(along) - 0.5 + 4.5 * v;
		return Knot{OnCowl(along, degrees, off + 9 * std::sin(v * 2.2 + 0.94)), coat(along, degrees)};
	});
}

/// A dark slit under each lip.
void AddLouvres(Item& item, double off, Coat coat) {
	for (double degrees = -12; degrees < 12; degrees += 5.5)
		AddWoven(item, Gloss, 4, 2, [=](double u, double v) {
			const double along = 0.1 + 0.19 * u, lip = std::sin(v * 3.1) * std::sin(0.3 + 2.54 * u);
			return Knot{OnCowl(along, degrees + 4 * v, off + 2 + 9 * lip),
						v < 0.25 ? Coal * 0.3f : coat(along, degrees)};
		});
}

double ToFlange(double) { return Flange; }
double Trim(double) { return 21; }

} // namespace

void AddCowl(Item& booth) {
	AddSheet(booth, 18, Hem, ToFlange, 0, CoatAt);
	AddWoven(booth, Enamel, 22, 5, [](double u, double v) { // its inside
		const double along = Spaced(1 - u), degrees = glm::mix(Hem(along), Flange, v);
		return Knot{OnCowl(along, degrees, -1), Lerp(Primer, Mint, 0.3f) * float(1.15 - 0.4 * v)};
	});
	AddRolledEdge(booth, 0, CoatAt);
	AddLouvres(booth, 0, CoatAt);
	AddWoven(booth, Enamel, 22, 1, [](double u, double v) { // tape over the trim, its end left loose to pull on
		const double along = 0.03 + 0.9 * Spaced(u), loose = std::pow(std::max(0.0, 1 - u / 0.2), 2);
		return Knot{OnCowl(along, 19 + 4.5 * v, 4 + 35 * loose),
					Lerp(Kraft * 1.1f, Fresh, float(0.25 * std::sin(u * 3)))};
	});
}

void AddTrialCoat(Item& aboveTrim, Item& belowTrim) {
	constexpr double Thick = 2; // mm, so that none of the paint below shows
	constexpr Coat White = [](double, double) { return Colour{0.7f, 0.7f, 0.7f}; }; // the lamps are near
	AddSheet(aboveTrim, 12, Trim, ToFlange, Thick, White);
	AddSheet(belowTrim, 6, Hem, Trim, Thick, White);
	AddRolledEdge(belowTrim, Thick, White);
	AddLouvres(belowTrim, Thick, White);
}

/// A batten from one point to another.
static void AddBatten(Item& props, Point3 from, Point3 to, Vec2 section) {
	const double length = glm::distance(from, to);
	const Point3 way = (to - from) / length;
	const Vec3 degrees{glm::degrees(-std::asin(way.y)), glm::degrees(std::atan2(way.x, way.z)), 0};
	props.Add(Wood, Placed(Bar(Point3(0), {section, length}, 0), (from + to) / 2.0, degrees), {0.68f, 0.57f, 0.42f});
}

/// Coat after coat has gone past the work and run down the beam.
static void StainTrestle(Point3 middle) {
	AddStain(middle - X * 420.0, middle - X * 250.0, 120, Mint, 90, 0.4f);
	AddStain(middle + X * 330.0, middle + X * 400.0, 110, Oxide, 90, 0.6f);
	AddStain(middle - X * 120.0, middle + X * 260.0, 90, Mint, 90, 0.55f);
	Engine::Random random(4);
	const Point3 edge = middle + Point3{0, 45, 38};
	AddStain(edge - X * 260.0, edge + X * 330.0, 17, Fresh, 4);
	for (int i = 0; i < 11; ++i) {
		const Point3 from = edge + X * double(random.Range(-260.f, 330.f));
		AddStain(from, from - Y * double(random.Range(25.f, 85.f)), random.Range(3.f, 6.f), Fresh);
	}
}

void AddTrestle(Item& props) {
	const Point3 middle{TrestleAt.x, BeamTop - 45, TrestleAt.y};
	AddBatten(props, middle - X * 480.0, middle + X * 480.0, {75, 90});
	const auto onLeg = [&](Vec2 foot, double share) {
		return glm::mix(Point3{middle.x + foot.x, FloorLevel - 10, middle.z + foot.y},
						middle + Point3{foot.x * 0.82, 25, foot.y * 0.15}, share);
	};
	for (const Vec2 foot : TrestleFeet) {
		AddBatten(props, onLeg(foot, 0), onLeg(foot, 1), {62, 40});
		const Point3 out{foot.x * 0.09, 0, 0};
		if (foot.y > 0) AddBatten(props, onLeg(foot, 0.4) + out, onLeg({foot.x, -foot.y}, 0.4) + out, {22, 70});
		const Point3 brace = onLeg(foot, 0.4) + Z * (foot.y * 0.1);
		if (foot.x < 0) AddBatten(props, brace - X * 40.0, {2 * middle.x - brace.x + 40, brace.y, brace.z}, {22, 60});
		for (const Point3 nail : {brace, onLeg(foot, 0.94)}) AddStain(nail, nail + Z * (foot.y * 0.1), 6, Coal);
		AddStain(brace + Y * 30.0, {middle.x, brace.y + 40, brace.z}, 22, Mint * 0.8f, 30, 0.7f);
	}
	for (const double x : {-360.0, 330.0}) // the cowl rests on two cross pieces
		AddBatten(props, middle + Point3{x, 85, -150}, middle + Point3{x, 85, 215}, {60, 80});
	StainTrestle(middle);
}

/// Rubbed down and half primed, on a carton.
void AddRim(Item& props) {
	const Point3 hub{RimAt.x, FloorLevel + 46, RimAt.y};
	props.Add(
		Enamel,
		Turned({{160, -45}, {138, -30}, {138, 28}, {160, 45}, {134, 36}, {122, 8}, {72, 16}, {70, 4}}, hub, Y, 22),
		Parchment * 0.9f);
	AddTrace(props, Trace::Rust, hub + Point3{60, 20, 110}, hub + Point3{130, 20, -20}, 110, 0.9f);
	AddTrace(props, Trace::Knocks, hub, hub, 320);
	AddStain(hub - X * 130.0, hub - Z * 130.0, 80, Oxide, 50);
	for (const Vec2 at : OnCircle(5, 97)) {
		const Point3 hole = hub + Point3{at.x, 12, at.y};
		AddStain(hole, hole, 10, Coal * 0.5f);
	}
}

} // namespace Torvella::Models::Stations::Booth
