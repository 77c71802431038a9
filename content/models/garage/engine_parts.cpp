#include "engine_parts.h"

namespace Torvella::Models {

using Engine::Vec3;

static constexpr Colour OldAluminium{0.75f, 0.75f, 0.73f}, OldIron{0.42f, 0.41f, 0.40f};

void AddBarrel(Item& item, Point3 at, double degrees) {
	const Vec3 turn(0, float(degrees), 0);
	item.Add(Surface::Steel, Turned({{26, 0}, {34, 0}, {34, 96}, {26, 96}, {26, 60}}, at, {0, 1, 0}, 12), OldIron);
	for (int fin = 0; fin < 6; ++fin) {
		const double y = 22 + fin * 12.5, half = fin == 5 ? 48 : 55 - std::abs(fin - 2) * 1.5;
		item.Add(Surface::Steel, Placed(SoftBox({-half, y, -half * 0.9}, {half, y + 4, half * 0.9}, 1.6), at, turn),
				 OldIron);
	}
	item.Add(Surface::Steel, Placed(SoftBox({40, 24, -24}, {74, 62, 24}, 5), at, turn), OldIron);
}

void AddHead(Item& item, Point3 at, double degrees) {
	const Vec3 turn(0, float(degrees), 0);
	item.Add(Surface::Steel, Turned({{0, 0}, {52, 0}, {54, 3}, {54, 12}, {30, 16}}, at, {0, 1, 0}, 18), OldAluminium);
	for (int fin = -3; fin <= 3; ++fin) {
		const double x = fin * 14, half = std::sqrt(56.0 * 56 - x * x);
		item.Add(Surface::Steel,
				 Placed(SoftBox({x - 1.7, 8, -half}, {x + 1.7, 46 - std::abs(fin) * 3, half}, 1.2), at, turn),
				 OldAluminium);
	}
	item.Add(Surface::Plastic, Turned({{11, 30}, {11, 46}, {7, 48}, {6, 82}, {0, 83}}, at, {0, 1, 0}, 10), White);
}

void AddFlywheel(Item& item, Point3 at) {
	item.Add(Surface::Steel,
			 Turned({{0, 0}, {84, 0}, {84, 28}, {62, 30}, {58, 24}, {22, 24}, {20, 36}, {9, 36}}, at, {0, 1, 0}, 18),
			 OldAluminium);
	for (int blade = 0; blade < 9; ++blade)
		item.Add(Surface::Steel, Placed(SoftBox({62, 28, -1.5}, {81, 48, 1.5}, 0), at, {0, float(blade * 40), 0}),
				 OldAluminium);
}

void AddCanister(Item& item, Point3 at, double degrees, Colour colour, double size) {
	const auto add = [&](Surface surface, Skin skin, Colour tint) {
		for (Point3& p : skin.points) p *= size;
		item.Add(surface, Placed(std::move(skin), at, {0, float(degrees), 0}), tint);
	};
	add(Surface::Plastic, SoftBox({-130, 0, -75}, {130, 300, 75}, 18), colour);
	for (const double x : {-64.0, 64.0}) // pressed panels
		add(Surface::Plastic, SoftBox({x - 48, 40, -79}, {x + 48, 240, 79}, 5), colour);
	add(Surface::Plastic, Hose({{-96, 292, 0}, {-84, 332, 0}, {28, 332, 0}, {40, 292, 0}}, 22, 8), colour);
	add(Surface::Plastic, Turned({{25, 0}, {25, 26}, {22, 30}, {0, 30}}, {88, 298, 0}, {0, 1, 0}, 14), Black);
}

} // namespace Torvella::Models
