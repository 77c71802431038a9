#include "scooter.h"

/// What is seen of the engine ahead of the fan. Thinned from the stand's parts, fins would be ragged, so cylinder and
/// head are drawn anew, with the plug and the cowl that leads the fan's air over them.
namespace Torvella::Models {

using Engine::Colour;

namespace {

constexpr const char* Block = "ALD_carter_sx";
constexpr Point3 Bore{120, 212.4, 0}, Ahead{0, 0, 1};
constexpr double FinRoot = 35, FinPitch = 8.5;
constexpr Colour Dirt{0.22f, 0.2f, 0.18f};

/// On a rounded square that reaches 1 along the axes; `turn` in radians from the right towards the top.
Point2 Squarish(double turn) {
	constexpr double Boxy = 2.7;
	const Point2 way{std::cos(turn), std::sin(turn)};
	return way / std::pow(std::pow(std::abs(way.x), Boxy) + std::pow(std::abs(way.y), Boxy), 1 / Boxy);
}

/// A fin of each radius, from z on. Their tips are rubbed bright, dirt lies between them.
void AddFins(Item& item, double z, std::initializer_list<double> radii) {
	constexpr Point2 Stretch{1, 1.15};
	std::vector<Point2> profile{{FinRoot, z}};
	for (const double radius : radii) {
		profile.insert(profile.end(), {{radius, z + 3}, {radius, z + FinPitch - 3}, {FinRoot, z + FinPitch}});
		z += FinPitch;
	}
	Skin fins = Turned(profile, Bore, Ahead, 20);
	std::vector<Colour> light;
	for (Point3& p : fins.points) {
		const Point2 off = Point2(p - Bore);
		const bool tip = glm::length(off) > FinRoot + 1;
		if (tip) p = Bore + Point3{Squarish(std::atan2(off.y, off.x)) * Stretch * glm::length(off), p.z};
		light.push_back(tip ? Colour{1, 1, 1} : Dirt);
	}
	item.Add(Look::Silver, fins).coats.back().light = light;
}

void AddBarrel() {
	constexpr Colour Iron{0.55f, 0.54f, 0.53f};
	Item& barrel = NewItem("ALD_cilindro", Block);
	AddFins(barrel, 225, {43, 45, 46, 46, 46, 46, 46, 46});
	barrel.Add(Look::Silver,
			   Turned({{28.5, 188}, {32, 188}, {32, 208}, {43, 208}, {43, 216}, {FinRoot, 218}, {FinRoot, 225}}, Bore,
					  Ahead, 16),
			   Iron);
	barrel.Add(Look::Silver, Turned({{FinRoot, 293}, {28.5, 293}, {28.5, 188}}, Bore, Ahead, 20));
	barrel.Add(Look::Silver, Turned({{0, 0}, {22, 0}, {22, 6}, {17, 9}, {17, 32}}, {118, 149, 246}, {0, 1, 0}, 12),
			   Iron);
}

void AddHead() {
	constexpr double Foot = 293, Top = Foot + 3 * FinPitch;
	Item& head = NewItem("ALD_testa", Block);
	AddFins(head, Foot, {46, 45, 43});
	head.Add(Look::Silver, Turned({{0, Foot + 6}, {26, Foot}, {FinRoot, Foot}}, Bore, Ahead, 20));
	head.Add(Look::Silver, Turned({{FinRoot, Top}, {17, Top + 2}, {14, Top + 7}, {0, Top + 7}}, Bore, Ahead, 20),
			 Dirt * 1.8f);
	for (const double quarter : {0.0, 90.0, 180.0, 270.0}) // more of them stand round the plug, between the nuts
		for (const double turn : {quarter - 21, quarter, quarter + 21}) {
			const Point3 out{std::cos(glm::radians(turn)), std::sin(glm::radians(turn)), 0},
				foot = Bore + Ahead * (Top - 3);
			head.Add(Look::Silver, Moulding({foot + out * 17.0, foot + out * 41.0}, {Ahead, Ahead},
											{{2.2, 0}, {1.2, 14}, {-1.2, 14}, {-2.2, 0}}));
		}
}

/// With an elbow of red bakelite, from which the lead swings up and back to the coil.
void AddSparkPlug() {
	constexpr Colour Bakelite{0.64f, 0.2f, 0.12f};
	const Point3 elbow = Bore + Ahead * 372.0, way = glm::normalize(Point3{0.6, 0.8, 0});
	NewItem("ALD_candela", Block)
		.Add(Look::Steel, Turned({{0, 303}, {7, 303}, {7, 326}}, Bore, Ahead, 8))
		.Add(Look::Steel, Hexagon(Bore + Ahead * 326.0, Ahead, 20, 11))
		.Add(Look::White, Turned({{7, 337}, {6.5, 346}, {5.4, 348}, {6.5, 350}, {5.4, 356}}, Bore, Ahead, 10))
		.Add(Look::White,
			 Turned({{0, 354}, {10, 354}, {10, 359}, {8.6, 361}, {8.6, 376}, {6, 380}, {0, 381}}, Bore, Ahead, 12),
			 Bakelite)
		.Add(Look::White, Turned({{7.5, 0}, {7, 20}, {4.5, 27}, {0, 27}}, elbow, way, 10), Bakelite);
	NewItem("ALD_cavo_candela", Block)
		.Add(Look::White,
			 Hose(Course({elbow + way * 24.0, elbow + way * 40.0, {156, 264, 358}, {163, 277, 322}, {160, 298, 270}},
						 13),
				  6.5, 6),
			 {0.7f, 0.56f, 0.3f});
}

/// The cowl's skin, so much above it: as wide as the fan's housing, then drawn in round the head.
Point3 OnCowl(double turn, double z, double above = 0) {
	static const Spline full({{180, 1.03}, {222, 1}, {255, 1.02}, {290, 0.98}, {318, 0.87}, {335, 0.7}, {344, 0.5}});
	return Bore + Point3{Squarish(turn) * (Point2{62, 68} * full(z) + above), z};
}

/// Where it ends in front: a hood over the head, cut back below to let the air out.
double Mouth(double turn) { return 274 + 68 * Ease(0.02, 0.8, 0.5 - 0.5 * std::cos(turn + 0.85)); }

/// Where it begins: on the right it hugs the fan's housing.
double Throat(double turn) {
	const double up = OnCowl(turn, 215).y - Bore.y, hug = FanCentre.z + std::sqrt(82 * 82 - up * up);
	return glm::mix(206.0, hug, Ease(-0.2, 0.4, std::cos(turn)));
}

void AddCowl() {
	constexpr Colour Satin{0.48f, 0.5f, 0.54f};
	constexpr double Round = glm::two_pi<double>();
	const auto skin = [](int columns, int rows, double above) {
		return Patch(columns, rows, [=](double u, double v) {
			const double turn = Round * u;
			return OnCowl(turn, glm::mix(Throat(turn), Mouth(turn), v * (1.4 - 0.4 * v)), above);
		});
	};
	Item& cowl = NewItem("ALD_cuffia_cilindro", Block);
	cowl.Add(Look::Silver, skin(44, 8, 0), Satin).Add(Look::Silver, skin(16, 3, -2).Reverse(), Satin);
	// What stands out has lost its paint here and there.
	const auto rubbed = [&](const Point3 p, Engine::Vec3 normal) {
		const double out = glm::dot(Point3(normal), glm::normalize(Point3{Point2(p - Bore), 0}));
		return Lerp(Satin, {1, 1, 1}, float(Ease(0.3, 0.95, out) * Ease(0.1, 0.75, Patches(p, 17))));
	};
	for (double (*edge)(double) : {Mouth, Throat}) {
		const int count = edge == Mouth ? 56 : 26;
		std::vector<Point3> rim;
		for (int i = 0; i < count; ++i) rim.push_back(OnCowl(Round * i / count, edge(Round * i / count), 0.5));
		Stain(cowl.Add(Look::Silver, Hose(rim, 5.5, 5, true)), rubbed);
	}
	for (const double turn : {0.06, 0.3, 0.54, 0.78}) { // ribs against drumming
		std::vector<Point3> rib, ups;
		for (const double v : {0.0, 0.04, 0.12, 0.35, 0.6, 0.85, 0.96, 1.0}) {
			const double z = glm::mix(Throat(turn) + 14, Mouth(turn) - 13, v);
			rib.push_back(OnCowl(turn, z));
			ups.push_back(
				glm::normalize(glm::cross(OnCowl(turn + 0.01, z) - rib.back(), OnCowl(turn, z + 1) - rib.back())));
		}
		Stain(cowl.Add(Look::Silver, Bead(rib, ups, 8, 3.8, 4)), rubbed);
	}
}

} // namespace

void AddCylinder() {
	AddBarrel();
	AddHead();
	AddSparkPlug();
	AddCowl();
}

} // namespace Torvella::Models
