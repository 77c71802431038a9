#include "engine/core/random.h"
#include "film.h"

/// Where the road and the rider have left their marks. Each has a pale and a dark part, to show on any paint.
namespace Torvella::Models {

using Engine::Colour;
using Engine::Vec3;

namespace {

constexpr Colour Dust{0.64f, 0.58f, 0.48f}, Mud{0.47f, 0.4f, 0.31f}, Dulled{0.72f, 0.72f, 0.67f},
	Sole{0.1f, 0.09f, 0.08f}, Primer{0.72f, 0.7f, 0.63f}, BareSteel{0.3f, 0.27f, 0.24f}, Mixture{0.4f, 0.31f, 0.1f};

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

/// Paint worn through, `deep` from 0 to 1: dull at first, then the primer, then steel.
void Rub(Deposit& film, Point2 p, double deep) {
	const double through = deep * (1 + 0.7 * Ragged(p, 24, 5));
	film.Add(Dulled, 0.14 * Ease(0.05, 0.5, through)).Add(Primer, 0.85 * Ease(0.42, 0.54, through));
	film.Add(BareSteel, 0.9 * Ease(0.8, 0.92, through));
}

/// The bent stroke of a shoe.
struct Scuff {
	Point2 middle, half;
	double degrees;
	Colour colour;
	double strength;
};
void Wipe(Deposit& film, Point2 p, std::initializer_list<Scuff> scuffs) {
	for (const Scuff& scuff : scuffs) {
		const Point2 way{std::cos(glm::radians(scuff.degrees)), std::sin(glm::radians(scuff.degrees))},
			off = p - scuff.middle;
		Point2 own{glm::dot(off, way), off.y * way.x - off.x * way.y};
		own.y += 0.12 * own.x * own.x / scuff.half.x;
		const double pressed = Within(own, {0, 0}, scuff.half),
					 lines = 0.6 * Grain(own + scuff.middle, 44, 2.6) + 0.4 * Grain(own, 9, 1.1);
		film.Add(scuff.colour, scuff.strength * Ease(0, 0.7, pressed) * Ease(0.25, 0.85, lines + 0.1 * pressed));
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
		Rub(film, p, Within(p, {345, 2}, {125, 11}));
		return film;
	};
	const auto flattened = [](Point3 p) { return Point2{Around(p, 60, 300), p.y - BodyHem(p.z)}; };
	return {"scocca", {110, -6}, {950, 86}, 0.9, flattened, OnBody, drawn};
}

/// Heels rub the tunnel's side and shoulder; dust lies between the runners. Read as (z, up from the floor's edge).
Film Floor() {
	const auto drawn = [](Point2 p) {
		Deposit film;
		const double trodden = Within(p, {690, 150}, {330, 70}), corner = Within(p, {640, 186}, {290, 20});
		film.Add(Dust, 0.3 * Ease(0.1, 1.1, std::max(trodden, corner) * (1 + 0.6 * Ragged(p, 40, 12))));
		// clang-format off
		Wipe(film, p, {{{640, 246}, {150, 27},  2, Dulled, 0.5},
					   {{520, 236}, { 52, 13}, 14, Dulled, 0.4},
					   {{585, 232}, { 66, 13},  9, Sole,   0.8},
					   {{668, 240}, { 54, 10}, -7, Sole,   0.7},
					   {{735, 228}, { 60, 12}, 12, Sole,   0.8},
					   {{492, 222}, { 36,  8}, 22, Sole,   0.8}});
		// clang-format on
		Rub(film, p, 0.95 * Within(p, {630, 263}, {200, 10}));
		return film;
	};
	const auto flattened = [](Point3 p) { return Point2{p.z, p.y - std::abs(p.x)}; };
	const auto reaches = [](Point3 p, Vec3 normal) { return normal.y > -0.2f && p.y < 356; };
	return {"scocca", {400, 100}, {930, 284}, 0.9, flattened, reaches, drawn};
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

/// The left toe meets the shield from behind; the right one is on the pedal. Read as (x, y).
Film Toes() {
	const auto drawn = [](Point2 p) {
		Deposit film;
		// clang-format off
		Wipe(film, p, {{{132, 405}, {56, 38}, 70, Dulled, 0.24},
					   {{118, 412}, {44, 12}, 62, Sole,   0.8},
					   {{150, 392}, {34,  9}, 80, Sole,   0.7}});
		// clang-format on
		return film;
	};
	const auto flattened = [](Point3 p) { return Point2{std::abs(p.x), p.y}; };
	const auto reaches = [](Point3 p, Vec3 normal) { return p.x < 0 && p.z > 860 && normal.z < 0; };
	return {"scocca", {80, 345}, {186, 465}, 0.9, flattened, reaches, drawn};
}

/// The rim of a door's opening, where the door is knocked against it, and the pillion's heel before it. Read as (along
/// the door's edge, away from it).
Film DoorRim() {
	const auto drawn = [](Point2 p) {
		Deposit film;
		// clang-format off
		Wipe(film, p, {{{385, 38}, {62, 22},  10, Dulled, 0.3},
					   {{372, 34}, {42,  9},  24, Sole,   0.8}});
		// clang-format on
		Rub(film, p, std::max({Within(p, {210, 6}, {120, 8}), Within(p, {385, 6}, {80, 9})}));
		return film;
	};
	const auto flattened = [](Point3 p) {
		const Line::Place place = DoorOutline().Nearest({p.z, p.y});
		return Point2{place.s, place.distance + 0.6 * std::max(0.0, 180 - std::abs(p.x))};
	};
	const auto reaches = [](Point3 p, Vec3 normal) { return std::abs(p.x) > 135 && p.z > 60 && OnBody(p, normal); };
	return {"scocca", {70, 0}, {470, 62}, 0.8, flattened, reaches, drawn};
}

/// Mixture that ran over at the filler and out from under the seat; dust clings to its edges. Read as (z, y).
Film FuelRun() {
	const auto drawn = [](Point2 p) {
		constexpr double Top = 690;
		constexpr Point2 Ends[] = {{380, 566}, {396, 622}};
		double wet = -9; // mm from its edge, inwards
		for (const Point2 end : Ends) {
			const double sway = 4 * Grain({end.x, p.y}, 1, 45) - 2 + 0.06 * (p.y - end.y),
						 half = 2.4 + 9 * Ease(Top - 75, Top, p.y) + 1.2 * Ease(end.y + 16, end.y, p.y);
			wet = std::max(wet, half - std::hypot(p.x - end.x - sway, std::min(p.y - end.y, 0.0)));
		}
		Deposit film;
		film.Add(Dust, 0.22 * Ease(-2.2, 0, wet) * Ease(1.4, 0, wet))
			.Add(Mixture, 0.55 * Ease(-0.4, 1, wet) - 0.22 * Ease(1, 5, wet));
		return film;
	};
	const auto reaches = [](Point3 p, Vec3 normal) { return p.x > 0 && OnBody(p, normal); };
	return {"scocca", {360, 538}, {424, 690}, 0.6, [](Point3 p) { return Point2{p.z, p.y}; }, reaches, drawn};
}

/// Spray along its hem, most behind the wheel; kerbs and other machines have rubbed its rim.
Film Mudguard() {
	const auto drawn = [](Point2 p) {
		Deposit film;
		Spray(film, p, 0.8 + 0.15 * Ease(250, 450, p.x) - p.y / (26 + 54 * Ease(160, 440, p.x)));
		Wipe(film, p, {{{105, 24}, {52, 9}, 7, Dulled, 0.4}, {{118, 20}, {26, 3.5}, 9, Sole, 0.6}});
		Rub(film, p, std::max(1.1 * Within(p, {20, 2}, {110, 13}), Within(p, {190, 1}, {90, 9})));
		return film;
	};
	const auto flattened = [](Point3 p) {
		return Point2{Around(p * Point3{2.2, 1, 1}, Wheelbase, 170), p.y - MudguardHem(p.z)}; // as if it were round
	};
	const auto reaches = [](Point3 p, Vec3 normal) {
		return normal.y > -0.6f && glm::dot(Point3(normal), p - Point3{0, WheelRadius, Wheelbase}) > 0;
	};
	return {"parafango_ant", {-4, -6}, {540, 76}, 0.8, flattened, reaches, drawn};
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

/// The key's fob has swung rings into the handlebar's cover.
Film KeyRing() {
	const auto drawn = [](Point2 p) {
		const Point2 off = p - Point2{0, 846}, round{30 * std::atan2(off.x, -off.y), glm::length(off)};
		Deposit film;
		const double swept = Within(round, {15, 24}, {75, 15});
		return film.Add(Dulled, swept * (0.04 + 0.5 * Ease(0.55, 0.8, Grain(round, 26, 0.9))));
	};
	const auto onTop = [](Point3, Vec3 normal) { return normal.y > 0.05f; };
	return {"cuffia_manubrio", {-40, 816}, {48, 866}, 0.35, [](Point3 p) { return Point2{p.x, p.z}; }, onTop, drawn};
}

} // namespace

const std::vector<Film>& Films() {
	static const std::vector<Film> films{Hem(),     ShieldFoot(), Mudguard(), Floor(),  FuelRun(),
										 DoorRim(), Splash(),     Toes(),     KeyRing()};
	return films;
}

} // namespace Torvella::Models
