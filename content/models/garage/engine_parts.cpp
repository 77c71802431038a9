#include "engine_parts.h"

#include "brushes.h"
#include "room.h"

namespace Torvella::Models {

using namespace Brushes;

void AddBarrel(Item& item, Point3 at, double degrees, Colour colour) {
	const auto add = [&](const Skin& skin) {
		AddPainted(item, Casting(), skin, Placed(skin, at, {0, float(degrees), 0}), colour, Surface::Steel);
	};
	add(Turned({{26, 0}, {34, 0}, {34, 96}, {26, 96}, {26, 60}}, Point3(0), {0, 1, 0}, 12));
	for (int fin = 0; fin < 6; ++fin) {
		const double y = 22 + fin * 12.5, half = fin == 5 ? 48 : 55 - std::abs(fin - 2) * 1.5;
		add(SoftBox({-half, y, -half * 0.9}, {half, y + 4, half * 0.9}, 1.6));
	}
	add(SoftBox({40, 24, -24}, {74, 62, 24}, 5));
}

void AddHead(Item& item, Point3 at, double degrees) {
	const Group head{item, at, degrees};
	head.Paint(Casting(), Turned({{54, 0}, {54, 12}, {0, 18}}, Point3(0), {0, 1, 0}, 12), OldAluminium);
	for (int fin = -3; fin <= 3; ++fin) {
		const double x = fin * 14, half = std::sqrt(56.0 * 56 - x * x);
		head.Paint(Casting(), SoftBox({x - 2.5, 8, -half}, {x + 2.5, 40 - std::abs(fin) * 3, half}, 0), OldAluminium);
	}
	head.Paint(Enamel(0), Turned({{11, 30}, {11, 46}, {7, 48}, {6, 82}, {0, 83}}, Point3(0), {0, 1, 0}, 8), {1, 1, 1});
}

void AddPiston(Item& item, Point3 at) {
	const Outline marks = Rectangle(Endless, 3).Copies({{0, 24}, {0, 16}}) + Circle(16, {0, -6});
	Group{item, at}.Paint(Polished(0.2f) | Print(marks, Black, Lying::Around),
						  Turned({{30, 0}, {30, 66}, {20, 71}, {0, 73}}, Point3(0), {0, 1, 0}, 12), OldAluminium);
}

void AddCanister(Item& item, Point3 at, double degrees, Colour colour, double size) {
	const auto add = [&](const Brush& brush, Skin skin, Colour tint) {
		for (Point3& p : skin.points) p *= size;
		Group{item, at, degrees}.Paint(brush | Enamel(0.7f), skin, tint);
	};
	const Outline cross = Slot(Vec2(-70, -90) * float(size), Vec2(70, 90) * float(size), 16),
				  pressed = cross + cross.MirroredX();
	add(Print(pressed.Moved({0, -5}), colour * 1.25f) | Print(pressed, colour * 0.62f) | Runs(Black * 3, 150, 0.4f),
		SoftBox({-130, 0, -75}, {130, 300, 75}, 18), colour);
	add(Runs(Black * 3, 20, 1), Hose({{-96, 292, 0}, {-84, 332, 0}, {28, 332, 0}, {40, 292, 0}}, 22, 5), colour);
	add(Polished(1), Turned({{25, 0}, {25, 28}, {0, 30}}, {88, 298, 0}, {0, 1, 0}, 8), Slate);
}

} // namespace Torvella::Models
