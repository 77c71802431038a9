#include "engine/core/random.h"
#include "film.h"

/// Where the road and the rider have left their marks. They are small and sharp: a wide, soft one reads as a smear.
namespace Torvella::Models {

using Engine::Colour;
using Engine::Vec3;

namespace {

constexpr Colour Dust{0.58f, 0.55f, 0.5f}, Mud{0.43f, 0.39f, 0.34f}, Dulled{0.7f, 0.74f, 0.73f},
	Primer{0.6f, 0.62f, 0.62f}, BareSteel{0.25f, 0.22f, 0.2f};

/// 0..1, in patches so many mm wide and high.
double Grain(Point2 p, double wide, double high) {
	return Engine::Noise(float(p.x / wide + 300.3), float(p.y / high + 700.7));
}
/// −1..1, with a torn edge wherever it is cut off.
double Ragged(Point2 p, double wide, double high) {
	return 1.2 * Grain(p, wide, high) + 0.55 * Grain(p, wide / 3.1, high / 2.3) + 0.25 * Grain(p, 1.7, 1.5) - 1;
}
/// 1 in the middle of an ellipse, 0 from its edge on.
double Within(Point2 p, Point2 middle, Point2 half) { return Ease(1, 0, glm::length((p - middle) / half)); }

/// Dried spray that flew along x, `thick` from 0 to 1: a crust, and the tails of drops beyond it.
void Spray(Deposit& film, Point2 p, double thick) {
	const double crust = Ease(0.2, 1.1, thick + 0.22 * Ragged(p, 34, 8)), rare = 0.9 - 0.36 * thick,
				 tails = Ease(rare, rare + 0.16, 0.7 * Grain(p, 10, 2.4) + 0.3 * Grain(p, 4, 1.6));
	film.Add(Dust, (0.48 * crust + 0.3 * tails) * Ease(0, 0.35, thick));
	film.Add(Mud, 0.5 * Ease(0.75, 1.15, thick + 0.45 * Ragged(p + 90.0, 20, 5)));
}

/// 0..1, always the same for a place and a number.
double Chance(Point2 place, int number) {
	return glm::fract(43758.5453 * std::sin(12.9898 * place.x + 78.233 * place.y + 37.719 * number));
}

/// Flakes knocked out of the paint, down to the primer or the steel. `thick` says how many, 0..1.
void Chip(Deposit& film, Point2 p, const std::function<double(Point2)>& thick) {
	constexpr Point2 Cell{10, 5};               // mm: each holds one at most
	constexpr double Largest = 1.7, Soft = 0.3; // mm: half its height; half the width of its edge
	const Point2 cell = glm::floor(p / Cell),
				 middle = (cell + 0.35 + 0.3 * Point2{Chance(cell, 1), Chance(cell, 2)}) * Cell;
	if (Chance(cell, 0) >= thick(middle)) return;
	const double size = Largest * (0.4 + 0.6 * Chance(cell, 3)),
				 in = size * (0.35 + Grain(p, 1.6, 1.6)) - glm::length((p - middle) / Point2{1.8, 1});
	film.Add(Chance(cell, 4) < 0.4 ? Primer : BareSteel, 0.75 * Ease(-Soft, Soft, in));
}

/// Hairlines that run much the same way.
struct Scratches {
	Point2 middle, spread; // of their middles, mm
	double degrees, longest;
	int count;
};
/// Each is a little bent, and fades from where the grit bit in. `width` in mm.
void Scratch(Deposit& film, Point2 p, double width, std::initializer_list<Scratches> groups) {
	constexpr double Stray = 26; // degrees
	for (const Scratches& group : groups)
		for (int i = 0; i < group.count; ++i) {
			const auto chance = [&](int what) { return Chance(group.middle + double(i), what); };
			const Point2 off = p - group.middle - group.spread * (2.0 * Point2{chance(0), chance(1)} - 1.0);
			const double turn = glm::radians(group.degrees + Stray * (chance(2) - 0.5)),
						 half = group.longest * (0.12 + 0.38 * chance(3));
			const double along = (off.x * std::cos(turn) + off.y * std::sin(turn)) / half,
						 across = off.y * std::cos(turn) - off.x * std::sin(turn) + 0.07 * half * along * along;
			const double bite = Ease(-1, -0.8, along) * Ease(1.1, -0.2, along) * (0.3 + 0.45 * chance(4));
			film.Add(Dulled, bite * Ease(width, 0, std::abs(across)));
		}
}

/// The way round an upright axis at z, the same on both sides, mm.
double Around(Point3 p, double z, double radius) { return radius * std::atan2(std::abs(p.x), p.z - z); }
bool OnBody(Point3 p, Vec3 normal) { return normal.y > -0.85f && BodySkin().distance(p) > -0.8; }

/// The rear wheel whirls dust up round the tail. It stays below doors and louvres, which can't carry a film. The boot
/// on the kick-start meets the hem.
Film Hem() {
	const auto drawn = [](Point2 p) {
		Deposit film;
		const double high = 42 + 24 * Ease(480, 640, p.x) + 24 * Ease(700, 900, p.x);
		Spray(film, p, (1 - p.y / high) * Ease(130, 230, p.x));
		Chip(film, p, [](Point2 at) { return 0.7 * Within(at, {345, 3}, {130, 12}); });
		return film;
	};
	const auto flattened = [](Point3 p) { return Point2{Around(p, 60, 300), p.y - BodyHem(p.z)}; };
	return {"scocca", {110, -6}, {950, 86}, 0.9, flattened, OnBody, drawn};
}

/// Floor and tunnel are read as (z, up from the floor's edge).
Point2 AcrossFloor(Point3 p) { return {p.z, p.y - std::abs(p.x)}; }
bool OnFloor(Point3 p, Vec3 normal) { return normal.y > -0.2f && p.y < 356; }

/// Dust lies between the runners.
Film Floor() {
	const auto drawn = [](Point2 p) {
		return Deposit().Add(Dust,
							 0.22 * Ease(0.1, 1.1, Within(p, {690, 145}, {300, 50}) * (1 + 0.4 * Ragged(p, 20, 12))));
	};
	return {"scocca", {400, 100}, {930, 196}, 1.7, AcrossFloor, OnFloor, drawn};
}

/// Heels scratch the tunnel's side and chip its shoulder.
Film Tunnel() {
	constexpr double Faded = 0.6; // rubber heels only dull the lacquer
	const auto drawn = [](Point2 p) {
		Deposit film;
		Scratch(film, p, 0.5, {{{600, 244}, {60, 14}, 2, 40, 12}, {{705, 242}, {50, 13}, -2, 32, 8}});
		film.light *= Faded, film.cover *= Faded;
		Chip(film, p, [](Point2 at) { return 0.45 * Within(at, {620, 262}, {140, 11}); });
		return film;
	};
	return {"scocca", {490, 214}, {790, 272}, 0.4, AcrossFloor, OnFloor, drawn};
}

/// The front wheel throws its spray up and outwards over the shield's foot. Read as (x, along the sheet).
Film ShieldFoot() {
	const auto drawn = [](Point2 p) {
		constexpr Point2 Source{-20, 520};
		const Point2 off = p - Source, fan{glm::length(off), 260 * std::atan2(off.x, off.y)};
		Deposit film;
		Spray(film, fan, Ease(510, 130, fan.x + 22 * Ragged(fan, 120, 40)) * Ease(25, 95, p.x));
		return film;
	};
	const auto flattened = [](Point3 p) {
		return Point2{std::abs(p.x), FloorAndShield().middle.Nearest({p.z, p.y}).s};
	};
	const auto reaches = [](Point3, Vec3 normal) { return normal.z - normal.y > 0.3f; };
	return {"scocca", {20, 560}, {226, 980}, 1, flattened, reaches, drawn};
}

/// Spray along its hem behind the wheel; stones have chipped its nose.
Film Mudguard() {
	const auto drawn = [](Point2 p) {
		Deposit film;
		Spray(film, p, 0.9 * Ease(120, 400, p.x) - p.y / (26 + 54 * Ease(160, 440, p.x)));
		Chip(film, p, [](Point2 at) { return 0.4 * Within(at, {20, 5}, {190, 24}); });
		return film;
	};
	const auto flattened = [](Point3 p) {
		return Point2{Around(p * Point3{2.2, 1, 1}, Wheelbase, 170), p.y - MudguardHem(p.z)}; // as if it were round
	};
	const auto reaches = [](Point3 p, Vec3 normal) {
		return normal.y > -0.6f && glm::dot(Point3(normal), p - Point3{0, WheelRadius, Wheelbase}) > 0;
	};
	return {"parafango_ant", {-4, -6}, {540, 76}, 0.7, flattened, reaches, drawn};
}

/// No rag gets at the inner mudguard; on the flap the mud leaves the name free. Read as (y, across).
Film Splash() {
	const auto drawn = [](Point2 p) {
		Deposit film;
		Spray(film, p, 0.72 * Ease(105, 190, p.x) + 0.7 * Ease(100, 66, p.x));
		return film;
	};
	const auto flattened = [](Point3 p) { return Point2{p.y, p.x}; };
	return {"paraspruzzi", {66, -66}, {340, 66}, 1.2, flattened, [](Point3, Vec3 n) { return n.z < 0.1f; }, drawn};
}

/// What is fitted to a panel is too small for the shadows of its points. This one falls downwards from an upright
/// ellipse, on what faces the rider. Read as (x, y).
Film ShadowOf(const char* panel, Point2 middle, Point2 half, double soft) {
	constexpr double Clear = 45; // mm round it: a triangle that left the piece would smear it
	const Point2 fallen = middle - Point2{0, soft / 2}, reach = half + soft + Clear;
	const auto drawn = [=](Point2 p) {
		const double out = (glm::length((p - fallen) / half) - 1) * half.x;
		return Deposit().Add({0, 0, 0}, 0.55 * Ease(soft, -soft, out));
	};
	const auto flattened = [](Point3 p) { return Point2(p); };
	const auto reaches = [](Point3 p, Vec3 normal) { return normal.z < -0.2f && p.z > 800; };
	return {panel, fallen - reach, fallen + reach, 1.5, flattened, reaches, drawn};
}

} // namespace

const std::vector<Film>& Films() {
	static const std::vector<Film> films{Hem(),
										 ShieldFoot(),
										 Mudguard(),
										 Tunnel(),
										 Splash(),
										 Floor(),
										 ShadowOf("scocca", BagHook - Point2{0, 5}, {12, 17}, 6),
										 ShadowOf("scocca", TaxDisc, {36, 37}, 5),
										 ShadowOf("cuffia_manubrio", {FobMiddle, FobTop - 19}, {15, 26}, 9)};
	return films;
}

} // namespace Torvella::Models
