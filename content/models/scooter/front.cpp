#include "scooter.h"

namespace Torvella::Models {

static Form Mudguard() {
	static const Spline hem(
		{{930, 210}, {975, 262}, {1050, 296}, {1130, 312}, {1220, 312}, {1310, 300}, {1390, 290}, {1450, 296}});
	static const Spline radius(
		{{-40, 262}, {0, 262}, {30, 256}, {60, 240}, {90, 230}, {120, 229}, {150, 231}, {180, 236}, {220, 240}});
	const auto crown = [](double z, double y) {
		const double up = y - WheelRadius, ahead = z - Wheelbase;
		return radius(std::atan2(up, ahead) * Engine::RadToDeg) - std::hypot(up, ahead);
	};
	const auto halfWidth = [](double z, double y) { return 99 - 22 * Ease(1240, 1450, z) - 6 * Ease(330, 250, y); };
	const Form skin =
		Blow({{-100, 190, 935}, {100, 436, 1446}}, halfWidth, {{crown, [](double, double) { return 96; }, 2.3}});
	const Form above{[](Point3 p) { return (hem(p.z) - p.y) * 0.95; }, {{-300, 100, 900}, {300, 900, 1500}}};
	return Cut(Common(skin, above, 3.3), skin.Grown(-7), 3.3);
}

/// The fork's single leg stands on the right of the wheel; a link ahead of the axle carries it.
static void AddFork() {
	const Point3 pivot{76, 243, 1280}, eye{62, 187, 1140}, shockFoot{77, 187, 1140}, shockHead{77, 346, 1158},
		right{1, 0, 0};
	NewItem("ALD_canotto_sterzo")
		.Add(Look::Paint, Hose({OnColumn(408), OnColumn(600), OnColumn(800), OnColumn(1010)}, 66, 24));
	NewItem("ALD_canotto_inferiore")
		.Add(Look::Steel, Turned({{37, 0}, {40, 1}, {40, 9}, {37, 10}}, OnColumn(436), {0, 0.946, -0.326}, 32));
	NewItem("ALD_traversa_forcella")
		.Add(Look::Steel, Hose(Course({{12, 436, 1118}, {55, 437, 1121}, {88, 437, 1122}}, 20), 11, 10));
	NewItem("ALD_forcella")
		.Add(Look::Iron, Hose(Course({pivot, {75, 320, 1258}, {70, 360, 1222}, {62, 380, 1180}}, 14), 18, 12))
		.Add(Look::Iron, Hose(Course({{70, 372, 1200}, {56, 392, 1160}, {30, 408, 1132}, {0, 411, 1122}}, 14), 13, 10))
		.Add(Look::Iron, Turned({{0, -12}, {17, -12}, {19, -10}, {19, 10}, {17, 12}, {0, 12}}, pivot, right, 24));

	Item& link = NewItem("ALD_braccio_oscillante");
	const Form arm =
		Join(Join(Pipe({{60, 243, 1280}, {60, 225, 1230}, {60, 203, 1180}}, [](double t) { return 13 + 6 * t; }),
				  Pipe({{60, 203, 1180}, {60, 194, 1160}, eye}, [](double t) { return 19 - 7 * t; }), 6),
			 Egg({60, 243, 1280}, {14, 17, 17}), 6);
	link.Add(Look::CastAlu,
			 Press(Common(Common(arm, Half({68, 0, 0}, {1, 0, 0}), 2), Half({53.5, 0, 0}, {-1, 0, 0}), 2), 3, 0.2, 5));
	link.Add(Look::Steel, Hexagon({68, 243, 1280}, right, 17, 7));

	const Point3 way = glm::normalize(shockHead - shockFoot);
	NewItem("ALD_ammortizzatore_ant")
		.Add(Look::Steel, Hose({shockFoot, (shockFoot + shockHead) * 0.5, shockHead}, 16, 14))
		.Add(Look::Iron, Turned({{9, 0}, {18, 0}, {18, 5}, {9, 6}}, shockFoot + way * 14.0, way, 20))
		.Add(Look::Iron, Turned({{9, 0}, {18, 0}, {18, 5}, {9, 6}}, shockHead - way * 18.0, way, 20));
	NewItem("ALD_molla_ant")
		.Add(Look::Iron, Hose(Coil(shockFoot + way * 20.0, shockHead - way * 18.0, 14.5, 7.5), 4.4, 5));
	// Brake cable, from the drum up into the mudguard.
	NewItem("ALD_cavo_freno_ant")
		.Add(Look::Cable,
			 Hose(Course({{52, 215, 1150}, {66, 240, 1128}, {70, 300, 1108}, {56, 350, 1100}, {40, 372, 1098}}, 12), 6,
				  7));
}

void AddFront() {
	NewItem("ALD_parafango_ant").Add(Look::Paint, Press(Mudguard(), 3.8, 0.4, 1.8));
	AddFork();
}

} // namespace Torvella::Models
