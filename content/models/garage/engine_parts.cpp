/*
 * Builds loose engine parts and a canister from turned profiles, boxes and cut outlines, drawn
 * round the origin and then moved and turned to their place. The functions share no state; each
 * adds painted skins to the item it is given.
 */
#include "engine_parts.h"

#include "brushes.h"
#include "room.h"

namespace Torvella::Models {

using namespace Brushes;

void AddBarrel(Item& item, Point3 at, double degrees, Colour colour) {
	const auto add = [&](const Skin& skin) {
		AddPainted(item, Casting(), skin, Placed(skin, at, {0, float(degrees), 0}), colour, Surface::Steel);
	};
	add(Turned({{26, 0}, {34, 0}, {34, 96}, {26, 96}, {26, 60}}, Point3(0), {0, 1, 0}, 18));
	for (int fin = 0; fin < 6; ++fin) {
		// The fins swell towards the third: half widths run 52, 53.5, 55, 53.5, 52, and the last
		// is cut to 48.
		const double y = 22 + fin * 12.5, half = fin == 5 ? 48 : 55 - std::abs(fin - 2) * 1.5;
		add(SoftBox({-half, y, -half * 0.9}, {half, y + 4, half * 0.9}, 1.6));
	}
	// Starts at 40, inside the fins' reach, so that they run into the block.
	add(SoftBox({40, 24, -24}, {74, 62, 24}, 5));
}

void AddHead(Item& item, Point3 at, double degrees) {
	constexpr Colour Dulled{0.46f, 0.48f, 0.52f};
	const Group head{item, at, degrees};
	head.Paint(Casting(), Turned({{54, 0}, {54, 12}, {0, 18}}, Point3(0), {0, 1, 0}, 18), Dulled);
	for (int fin = -3; fin <= 3; ++fin) {
		// Half the chord of a circle of radius 56, which gives the fins a round outline: 56 in the
		// middle, about 37 at x 42. An x beyond 56 would put a negative number under the root.
		const double x = fin * 14, half = std::sqrt(56.0 * 56 - x * x);
		head.Paint(Casting(), SoftBox({x - 2.5, 8, -half}, {x + 2.5, 40 - std::abs(fin) * 3, half}, 0), Dulled);
	}
	head.Paint(Enamel(0), Turned({{11, 30}, {11, 46}, {7, 48}, {6, 82}, {0, 83}}, Point3(0), {0, 1, 0}, 8), {1, 1, 1});
}

void AddPiston(Item& item, Point3 at) {
	const Outline marks = Rectangle(Endless, 3).Copies({{0, 24}, {0, 16}}) + Circle(16, {0, -6});
	Group{item, at}.Paint(Polished(0.2f) | Print(marks, Black, Lying::Around),
						  Turned({{30, 0}, {30, 66}, {20, 71}, {0, 73}}, Point3(0), {0, 1, 0}, 18), OldAluminium);
}

void AddCanister(Item& item, Point3 at, double degrees, Colour colour, double size) {
	const auto add = [&](const Brush& brush, Skin skin, Colour tint) {
		// Scaling comes before placing, so the canister grows from its foot and `at` stays as
		// given.
		for (Point3& p : skin.points) p *= size;
		Group{item, at, degrees}.Paint(brush | Enamel(0.7f), skin, tint);
	};
	// Two pressed halves, welded all round; the spout stands on the slanted shoulder.
	const Outline side = Outline({{-125, 0}, {125, 0}, {125, 250}, {60, 305}, {-125, 305}}).Rounded(26).Coarse(1.2f);
	// A frame and a cross. The copy moved by -114, -136 turns the arm from 34, 40 to 80, 96 into
	// the opposite one, from -80, -96 to -34, -40.
	const Outline pressed = Rectangle(70, 84).Rounded(10).Grown(7) - Rectangle(56, 70).Rounded(6) +
							Slot({34, 40}, {80, 96}, 15).Copies({{0, 0}, {-114, -136}}) +
							Slot({-34, 40}, {-80, 96}, 15).Copies({{0, 0}, {114, -136}});
	// Scaled like the body, or the print would no longer fit it. Three shifted prints overlap, and
	// what the last leaves bare of the light and the dark one looks like pressed edges.
	const auto sunk = [&](float down, Colour shade) {
		Skin flat = Cutout(pressed.Moved({0, -14 - down}));
		for (Point3& p : flat.points) p *= size;
		return Print(flat, shade);
	};
	for (const float turn : {0.f, 180.f}) {
		// The mirrored half is turned by 180 degrees, which brings its slanted shoulder back to
		// the same side as the other's.
		Skin half = Cutout(turn > 0 ? side : side.MirroredX(), 70, 17);
		add(sunk(4, colour * 1.22f) | sunk(-3, colour * 0.55f) | sunk(1, colour * 0.86f),
			Placed(std::move(half), Point3(0), {0, turn + 180, 0}), colour);
	}
	for (const double z : {-40., 0., 40.})
		add(Runs(Black * 3, 20, 0.5f), Hose({{-108, 290, z}, {-92, 338, z}, {14, 338, z}, {36, 296, z}}, 17, 5),
			colour);
	// The axis is nearly square to the shoulder, which falls from 60, 305 to 125, 250; the cap
	// sits at about its middle.
	add(Enamel(1), Turned({{21, -8}, {21, 22}, {28, 24}, {28, 38}, {0, 41}}, {90, 276, 0}, {0.6, 0.8, 0}, 12),
		colour * 0.75f);
}

} // namespace Torvella::Models
