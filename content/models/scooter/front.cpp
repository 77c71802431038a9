/*
 * Models the front of the scooter as items of triangles: the mudguard with its crest, then the
 * steering column, fork, link, spring unit and brake lever. The mudguard starts as solid forms
 * that are joined, trimmed and hollowed before Steel turns them into skins; the fork is mostly
 * hoses and turned pieces strung between fixed points. All points are in mm, with x to the right,
 * y up and z forwards, and both halves line up with the column through OnColumn.
 */
#include "scooter.h"

namespace Torvella::Models {

using Engine::Vec3;

// The trimmed sheet and its rolled rim both take their lower edge from here, so a change moves
// them together.
double MudguardHem(double z) {
	static const Spline hem(
		{{935, 226}, {975, 232}, {1020, 258}, {1080, 286}, {1160, 299}, {1260, 304}, {1350, 307}, {1445, 311}});
	return hem(z);
}

static Form Shell() {
	// Degrees about the wheel's centre against mm from it: 0 points forwards, 90 straight up.
	static const Spline radius(
		{{-40, 180}, {0, 232}, {28, 261}, {55, 254}, {90, 231}, {120, 227}, {150, 230}, {180, 238}, {220, 244}});
	const auto crown = [](double z, double y) {
		const double up = y - WheelRadius, ahead = z - Wheelbase;
		return radius(std::atan2(up, ahead) * Engine::RadToDeg) - std::hypot(up, ahead);
	};
	// Widest over the spring, drawn in to a round nose and a tail.
	const auto halfWidth = [](double z, double) { return 102 - 22 * Ease(1190, 1490, z) - 30 * Ease(1150, 900, z); };
	return Blow({{-103, 190, 930}, {103, 436, 1450}}, halfWidth, {{crown, [](double, double) { return 108; }, 2.1}});
}

/// A polished fin along its ridge, highest in front.
static void AddCrest(const Form& shell) {
	// The ridge peaks where v to the 2.2 is a half, at v = 0.73 or z = 1333, and stands 18 mm high
	// there. The -1 sinks its edges into the shell. The abs and the floor of 0.004 keep pow and
	// sqrt from NaN if v strays outside 0 to 1.
	const auto fin = [&](double u, double v) {
		const Point3 foot = shell.Hit({0, 470, 1190 + 196 * v}, {0, -1, 0}).value();
		const double full = std::sqrt(std::max(std::sin(std::pow(std::abs(v), 2.2) * glm::pi<double>()), 0.004)),
					 turn = u * glm::pi<double>();
		return foot + Point3{8 * full * std::cos(turn), 0, 0} + shell.Normal(foot) * (19 * full * std::sin(turn) - 1);
	};
	NewItem("ALD_cresta_parafango", "ALD_parafango_ant").Add(Look::Chrome, Patch(6, 24, fin));
}

static void AddMudguard() {
	const Form shell = Shell(), inside = shell.Grown(-8);
	// Negative is inside, as in every form here. The height over a sloping hem is more than the
	// distance to it, hence the factor.
	const Form above{[](Point3 p) { return (MudguardHem(p.z) - p.y) * 0.95; }, {{-300, 100, 900}, {300, 900, 1500}}};
	// Its rim is rolled round a wire.
	std::vector<Point3> rim;
	constexpr int Count = 76;
	for (int i = 0; i < Count; ++i) {
		const double turn = 2 * glm::pi<double>() * i / Count;
		Point3 p{80 * std::sin(turn), 0, 1192 + 226 * std::cos(turn)};
		// Hem and shell each pull the point off the other, so it takes turns until it settles
		// where they meet. The shell comes last, so the point ends on its surface.
		for (int round = 0; round < 40; ++round) {
			p.y = MudguardHem(p.z);
			p = shell.OnSurface(p);
		}
		rim.push_back(p - shell.Normal(p) * 1.2);
	}
	// It rises in a collar to the column's cover.
	const Form collar = Common(Pipe({OnColumn(395), OnColumn(420), OnColumn(450)}, [](double) { return 42; }),
							   Half(OnColumn(435), ColumnAxis), 3);
	// Hollowed last, by the shell drawn in 8 mm: that leaves a wall of 8 mm.
	const Form sheet = Cut(Common(Join(shell, collar, 18), above, 0), inside, 0);
	// Halfway through the wall: the outer face lies at 0 and the inner at -8, so each point passes
	// just one of the two tests.
	const auto within = [&](Point3 p, Vec3) { return shell.distance(p) < -4; };
	const auto outside = [&](Point3 p, Vec3) { return shell.distance(p) >= -4; };
	NewItem("ALD_parafango_ant")
		.Add(Look::Paint, Steel(sheet, 3.6, 2600, within))
		.Add(Look::Paint, Steel(sheet, 3.6, 400, outside))
		.Add(Look::Paint, Hose(rim, 7.5, 5, true));
	AddCrest(shell);
}

/// The fork's single leg stands on the right of the wheel; a link ahead of the axle carries it.
static void AddFork() {
	const Point3 pivot{76, 243, 1280}, eye{62, 187, 1140}, shockFoot{77, 187, 1140}, shockHead{77, 346, 1158},
		right{1, 0, 0};
	NewItem("ALD_canotto_sterzo").Add(Look::Paint, Hose({OnColumn(408), OnColumn(1010)}, 66, 24));
	NewItem("ALD_canotto_inferiore")
		.Add(Look::Steel,
			 Turned({{33, -1}, {38, 0}, {40, 2}, {40, 9}, {38, 11}, {33, 12}}, OnColumn(437), ColumnAxis, 24));
	// Where a steering damper can be bolted on.
	NewItem("ALD_traversa_forcella")
		.Add(Look::Steel, Hose({{30, 442, 1117}, {36, 442, 1117}, {42, 442, 1117}}, 9, 10))
		.Add(Look::Steel, Turned({{4.5, 5}, {4.5, -5}, {9, -5}, {10, -4}, {10, 4}, {9, 5}, {4.5, 5}}, {51, 442, 1117},
								 {0, 1, 0}, 20));
	// The thinner hose starts within the thicker one, so that no gap shows where they join.
	NewItem("ALD_forcella")
		.Add(Look::Silver, Hose(Course({pivot, {73, 305, 1258}, {62, 352, 1222}, {50, 378, 1180}}, 14), 28, 12))
		.Add(Look::Silver,
			 Hose(Course({{56, 368, 1200}, {46, 388, 1160}, {30, 408, 1132}, {0, 411, 1122}}, 14), 13, 10))
		.Add(Look::Silver, Turned({{0, -12}, {17, -12}, {19, -10}, {19, 10}, {17, 12}, {11, 12}, {10, 15}, {0, 17}},
								  pivot, right, 24));

	Item& link = NewItem("ALD_braccio_oscillante");
	// Both pipes are 19 mm in radius where they meet, and taper to 13 at the pivot and at the eye.
	const Form arm =
		Join(Join(Pipe({{60, 243, 1280}, {60, 225, 1230}, {60, 203, 1180}}, [](double t) { return 13 + 6 * t; }),
				  Pipe({{60, 203, 1180}, {60, 194, 1160}, eye}, [](double t) { return 19 - 6 * t; }), 6),
			 Egg({60, 243, 1280}, {14, 17, 17}), 6);
	// Two flat cuts leave the arm 15.5 mm thick, from x = 53.5 to 69.
	link.Add(Look::Silver,
			 Steel(Common(Common(arm, Half({69, 0, 0}, {1, 0, 0}), 4.5), Half({53.5, 0, 0}, {-1, 0, 0}), 2), 2.6, 600));
	link.Add(Look::Steel, Hexagon({67, 243, 1280}, right, 17, 7));
	// The spring unit's foot is bolted to its eye.
	link.Add(Look::Steel, Turned({{10, 0}, {10, 2}, {6, 2}}, {88, eye.y, eye.z}, right, 16));
	link.Add(Look::Steel, Hexagon({90, eye.y, eye.z}, right, 13, 6));

	const Point3 way = glm::normalize(shockHead - shockFoot);
	NewItem("ALD_ammortizzatore_ant")
		.Add(Look::Iron, Turned({{5, -10}, {11.5, -10}, {12.5, -9}, {12.5, 9}, {11.5, 10}, {5, 10}},
								{77.5, shockFoot.y, shockFoot.z}, right, 20))
		.Add(Look::Steel, Hose({shockFoot, (shockFoot + shockHead) * 0.5, shockHead}, 16, 14))
		.Add(Look::Iron, Turned({{9, 0}, {18, 0}, {18, 5}, {9, 6}}, shockFoot + way * 14.0, way, 20))
		.Add(Look::Iron, Turned({{9, 0}, {18, 0}, {18, 5}, {9, 6}}, shockHead - way * 18.0, way, 20));
	// Foot and head are 160 mm apart. The spring runs from 20 to 142 mm, between the two collars:
	// move one and its collar must follow.
	NewItem("ALD_molla_ant")
		.Add(Look::Chrome, Hose(Coil(shockFoot + way * 20.0, shockHead - way * 18.0, 16, 7.5), 8, 5));
	// The brake cable comes down from the mudguard to a lever on the drum's plate.
	const Point3 cam{54, 236, 1190}, end{58, 262, 1141};
	NewItem("ALD_forcella__cavo_freno") // goes with the fork when another brake is fitted
		.Add(Look::Cable,
			 Hose(Course({end, {60, 290, 1126}, {60, 330, 1110}, {52, 356, 1101}, {40, 376, 1098}}, 12), 5.5, 7))
		.Add(Look::Steel, Moulding({cam + glm::normalize(cam - end) * 7.0, cam, (cam + end) * 0.5, end,
									end + glm::normalize(end - cam) * 6.0},
								   std::vector<Point3>(5, right), {{6, -2}, {6, 2}, {-6, 2}, {-6, -2}, {6, -2}}))
		.Add(Look::Steel, Hexagon(cam + right * 2.0, right, 11, 5))
		.Add(Look::Steel, Turned({{5, -4}, {5, 4}, {0, 4.5}}, end, right, 12));
}

void AddFront() {
	AddMudguard();
	AddFork();
}

} // namespace Torvella::Models
