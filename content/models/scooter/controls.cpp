#include "letters.h"
#include "scooter.h"

/// What the hands work: grips, levers on their sleeves, the gears' numbers, the switch for light and horn.
namespace Torvella::Models {

namespace {

constexpr const char* Cover = "ALD_cuffia_manubrio";
constexpr double SleeveRadius = 22.5, SleeveEnd = 229;

/// Round the bar: `turn` degrees from its top towards the rider.
Point3 OnBar(double x, double turn = 0, double radius = 0) {
	return {x, 990 + radius * std::cos(glm::radians(turn)), 880 - radius * std::sin(glm::radians(turn))};
}

/// A barrel with ribs round it, between a flange and a bright cap.
void AddGrip(double side) {
	constexpr int Ribs = 10;
	const Point3 way{side, 0, 0};
	std::vector<Point2> profile;
	for (int i = 0; i <= 2 * Ribs; ++i) {
		const double along = i / (2.0 * Ribs);
		profile.push_back({15 + 1.8 * std::sin(0.3 + 2.5 * along) + 0.9 * (i % 2), 114 * along});
	}
	NewItem(side > 0 ? "ALD_manopola_dx" : "ALD_manopola_sx", Cover, OnBar(side * 300))
		.Add(Look::Rubber, Turned(profile, OnBar(side * 238), way, 16))
		.Add(Look::Rubber,
			 Turned({{14, 0}, {20.5, 0}, {20.5, 3.5}, {17.5, 5.5}, {15.5, 9}}, OnBar(side * 231), way, 24))
		.Add(Look::Rubber, Turned({{15.5, 0}, {18, 2}, {18, 7}, {15.5, 10}, {0, 11.5}}, OnBar(side * 350), way, 20));
}

/// A forged blade, broad at its pivot, with a ball at its end.
void AddLever(double side) {
	const Point3 pivot{side * 209, 991, 913}, up{0, 1, 0};
	const Form round = Pipe({{side * 207, 991, 905},
							 {side * 216, 991, 920},
							 {side * 246, 991, 926},
							 {side * 296, 991, 933},
							 {side * 348, 991, 934}},
							[](double t) { return 11 - 6.6 * Ease(0, 0.55, t); });
	// Flat between the holder's cheeks, upright where the fingers lie.
	const Form blade{[=](Point3 p) {
						 const double squeezed = 2.2 - 1.55 * Ease(205, 285, std::abs(p.x));
						 return round.distance({p.x, 991 + (p.y - 991) * squeezed, p.z}) * 0.7;
					 },
					 round.bounds};
	Item& lever = NewItem(side > 0 ? "ALD_leva_dx" : "ALD_leva_sx", Cover, pivot);
	lever.Add(Look::Aluminium, Steel(Join(blade, Egg({side * 350, 991, 934}, Point3(7.6)), 2), 1.8, 520));
	AddScrewHead(lever, Look::Steel, pivot + up * 10.5, up, 11);
	lever.Add(Look::Steel, Hexagon(pivot - up * 10.5, -up, 9, 5));
}

/// The sleeve and the two cheeks between which the lever turns.
Skin Holder(double side) {
	Skin skin = Turned({{17, 0},
						{SleeveRadius - 1.2, 0},
						{SleeveRadius, 1.4},
						{SleeveRadius, 44},
						{SleeveRadius - 1.5, 45.5},
						{14, 45.5}},
					   OnBar(side * (SleeveEnd - 45.5)), {side, 0, 0}, 28);
	const Line cheek =
		Rounded({{side * 204 - 19, 884}, {side * 204 + 19, 884}, {side * 209 + 11, 925}, {side * 209 - 11, 925}}, 9);
	for (const double y : {981.0, 996.5}) {
		const Form slab = Common(Through(cheek, 1, y - 4, y + 9), Half({0, y, 0}, {0, -1, 0}), 1.5);
		skin.Add(Steel(Common(slab, Half({0, y + 5, 0}, {0, 1, 0}), 1.5), 1.8, 130));
	}
	return skin;
}

/// From each lever a cable hangs in a bow under the bar and goes in beside the lamp.
void AddLeverCables() {
	Item& cables = NewItem("ALD_cavi_manubrio", Cover);
	for (const double side : {1.0, -1.0}) {
		const Point3 start{side * 197, 989, 910}, way = glm::normalize(Point3{-side, -0.3, 0.4});
		const std::vector<Point3> bow{
			start, start + way * 30.0, {side * 125, 948, 938}, {side * 80, 924, 946}, {side * 36, 926, 948}};
		cables.Add(Look::Cable, Hose(Course(bow, 14), 6, 6));
		cables.Add(Look::Steel, Turned({{5, -4}, {5, 12}, {4, 13}, {4, 22}, {0, 22}}, start, way, 8));
	}
}

/// The gears on the left sleeve, which is turned to change them, and the mark at which they are read.
void AddGearNumbers() {
	constexpr double Above = SleeveRadius + 0.25;
	Item& numbers = NewItem("ALD_numeri_marce", Cover, OnBar(-200));
	const auto write = [&](const std::vector<Point3>& path, double turn, double width) {
		numbers.Add(Look::White, Written(path, OnBar(0, turn, 1) - OnBar(0), width));
	};
	const char* gears[] = {"1", "0", "2", "3", "4"};
	for (int i = 0; i < 5; ++i) {
		const double turn = 92 - 22 * i;
		for (const Stroke& stroke : Capitals(gears[i])) {
			std::vector<Point3> path;
			for (const Point2 p : stroke)
				path.push_back(OnBar(-198 + (p.x - 0.32) * 7, turn + (0.5 - p.y) * 16, Above));
			write(path, turn, 1.1);
		}
	}
	write({OnBar(-190, 70, Above), OnBar(-186, 70, Above)}, 70, 1.6);
}

/// A bright shell on the right sleeve: a slider for the light, a button for the horn.
void AddSwitch() {
	constexpr double X = 205, Turn = 58;
	const Point3 middle = OnBar(X, Turn, 23), out = OnBar(0, Turn, 1) - OnBar(0), right{1, 0, 0},
				 up = glm::cross(out, right);
	const Form shell{[=](Point3 p) {
						 const Point3 off = p - middle, own{off.x, glm::dot(off, up), glm::dot(off, out)};
						 return glm::length(glm::max(glm::abs(own) - Point3{13, 9, 3}, Point3(0))) - 6;
					 },
					 {Engine::Vec3(middle - 26.0), Engine::Vec3(middle + 26.0)}};
	const Point3 face = middle + out * 9.0, slider = face - right * 6.0;
	NewItem("ALD_devioluci", Cover)
		.Add(Look::Chrome, Steel(shell, 2, 260))
		.Add(Look::Plastic,
			 Bead(RoundEnded({slider - up * 9.0, slider, slider + up * 9.0}, 8), std::vector<Point3>(7, out), 8, 5, 4))
		.Add(Look::Plastic, Turned({{4.6, 0}, {4.4, 3}, {3, 4.2}, {0, 4.5}}, face + right * 7.0, out, 12));
}

} // namespace

void AddControls() {
	for (const double side : {1.0, -1.0}) {
		Find(Cover).Add(Look::Paint, Holder(side));
		AddGrip(side);
		AddLever(side);
	}
	AddLeverCables();
	AddGearNumbers();
	AddSwitch();
}

} // namespace Torvella::Models
