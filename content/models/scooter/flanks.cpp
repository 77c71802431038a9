#include "scooter.h"

/// What is let into the two flanks: doors and louvres. Both take their light from the body's own form, so that a
/// highlight runs over them unbroken.
namespace Torvella::Models {

namespace {

using Engine::Vec3;

constexpr double DoorAbove = 3.2; // mm

Point3 OnFlank(double side, Point2 at) { return BodySkin().Hit({side * 230, at.y, at.x}, {-side, 0, 0}).value(); }

Point3 Lifted(Point3 on, double mm) { return on + BodySkin().Normal(on) * mm; }

/// A patch seen from outside on either flank: u runs forwards, v upwards.
Skin FlankPatch(double side, int columns, int rows, const std::function<Point3(double u, double v)>& at) {
	return Patch(columns, rows, [&](double u, double v) { return at(side > 0 ? 1 - u : u, v); });
}

/// So many mm along a door's edge; up is away from the door.
Board AtDoorEdge(double side, double s) {
	const Point2 way = DoorOutline().Direction(s);
	const Point3 at = OnFlank(side, DoorOutline().At(s)), out = BodySkin().Normal(at),
				 along = OnFlank(side, DoorOutline().At(s) + way) - at;
	const Point3 away = glm::normalize(glm::cross(out, along)) * side;
	return {at, glm::cross(out, away), away};
}

constexpr int DoorCorners = 72;

/// A band along a door's edge, drawn towards the door's middle. Its section is mm outwards along the body, mm above it,
/// and the degrees by which it faces outwards there.
Skin RoundDoor(double side, const std::vector<Point3>& section) {
	Skin band = Patch(DoorCorners, int(section.size()) - 1, [](double u, double v) { return Point3{u, v, 0}; });
	for (size_t i = 0; i < band.points.size(); ++i) {
		const double round = band.points[i].x;
		const Board edge = AtDoorEdge(side, DoorOutline().Length() * (side > 0 ? 1 - round : round));
		const Point3 p = section[i / (DoorCorners + 1)];
		const Point3 on = BodySkin().OnSurface(edge.At({0, p.x}, 0));
		band.points[i] = Lifted(on, p.y);
		band.normals[i] = Vec3(glm::normalize(BodySkin().Normal(on) * std::cos(glm::radians(p.z)) +
											  edge.up * std::sin(glm::radians(p.z))));
	}
	return band;
}

/// The door's face: rings from its edge to its middle.
Skin DoorFace(double side, int corners, int rings, double above) {
	constexpr Point2 Middle{185, 428};
	Skin face = Patch(corners, rings, [](double u, double v) { return Point3{u, v, 0}; });
	InParallel(face.points.size(), [&](size_t i) {
		const double round = side > 0 ? 1 - face.points[i].x : face.points[i].x, in = face.points[i].y;
		const Point3 on =
			OnFlank(side, glm::mix(DoorOutline().At(DoorOutline().Length() * round), Middle, in * (0.5 + 0.5 * in)));
		face.points[i] = Lifted(on, above);
		face.normals[i] = Vec3(BodySkin().Normal(on));
	});
	return face;
}

void AddDoor(double side) {
	NewItem(side > 0 ? "ALD_cofano_dx" : "ALD_sportello_bauletto")
		.Add(Look::Paint, DoorFace(side, DoorCorners, 7, DoorAbove))
		.Add(Look::Paint, RoundDoor(side, {{3.2, 0.2, 95}, {2.3, DoorAbove - 0.9, 45}, {0, DoorAbove, 0}}))
		.Add(Look::Paint, DoorFace(side, DoorCorners / 4, 2, -1).Reverse());
	// The frame is pressed out to a rim round the opening.
	Find("ALD_scocca").Add(Look::Paint, RoundDoor(side, {{13, 0.1, 0}, {8, 1.7, 26}, {5.4, 1.2, -50}}));
	// The seal stays on the frame: it shows as the gap, and lines the opening.
	NewItem(side > 0 ? "ALD_guarnizione_cofano" : "ALD_guarnizione_bauletto")
		.Add(Look::Rubber, RoundDoor(side, {{5.5, 1.2, 0}, {-3, 0.9, 0}, {-8, -13, -60}}), Gap);
}

/// The door is screwed to two hinges behind, and a turn-button holds it in front. All three stay on the frame.
void AddDoorFittings(double side, Item& item) {
	const auto nearest = [&](Point2 p) { return AtDoorEdge(side, DoorOutline().Nearest(p).s); };
	const auto addTongue = [&](Point3 from, Point3 to, Point3 up, double width, double height) {
		const std::vector<Point3> path = RoundEnded({from, (from + to) * 0.5, to}, width);
		item.Add(Look::Chrome, Bead(path, std::vector<Point3>(path.size(), up), width, height, 4));
		Stain(item, Horizon);
	};
	for (const Point2 screw : DoorScrews) {
		const Board hinge = nearest(screw);
		const Point3 pin = hinge.At({0, 4.5}, 4), under = Lifted(OnFlank(side, screw), DoorAbove + 0.4);
		item.Add(Look::Chrome, Turned({{0, -17}, {4, -15}, {4, 15}, {0, 17}}, pin, hinge.right, 8));
		for (const double along : {-8.0, 8.0})
			item.Add(Look::Chrome, Turned({{4.15, along - 0.5}, {4.15, along + 0.5}}, pin, hinge.right, 8), Gap);
		addTongue(hinge.At({0, 8}, DoorAbove + 0.4), under - hinge.up * 11.0, hinge.Out(), 17, 1.6);
	}
	// The flank falls away before the door: the button's post is sunk into it.
	const Board latch = nearest({340, 400});
	item.Add(Look::Chrome, Turned({{10, -9}, {10, 1.5}, {8.5, 3.6}, {0, 4.6}}, latch.At({0, 15}, 0), latch.Out(), 14));
	addTongue(latch.At({0, 22}, 3.6), latch.At({0, -14}, 3.2), latch.Out(), 10, 4.5);
}

/// Behind the doors, where the warm air leaves: the sheet is slit, and pressed out above each slit into a hood.
void AddLouvres(double side, Item& hoods, Item& slots) {
	constexpr int Count = 5;
	constexpr double Lowest = 356, Pitch = 21, High = 16.5, Out = 6.5, Slot = 5, RunOut = 30; // mm
	for (int i = 0; i < Count; ++i) {
		const double lip = Lowest + Pitch * i, from = -172 + 9 * i + 2.2 * i * i, to = 2 + 1.3 * i * i;
		const auto full = [&](double u) { return Ease(0, RunOut, std::min(u, 1 - u) * (to - from)); };
		const auto at = [&](double u, double up, double out) {
			return Lifted(OnFlank(side, {glm::mix(from, to, u), lip + up}), 0.1 + out);
		};
		const auto hood = [&](double u, double v) { return at(u, High * v, Out * full(u) * Ease(1, -0.25, v)); };
		hoods.Add(Look::Paint, Fewer(FlankPatch(side, 36, 7, hood), 110));
		// From the flank below the slit up to the hood's lip; round at its ends.
		const auto slot = [&](double u, double v) {
			const double round = u * glm::pi<double>(), inner = 7 / (to - from);
			const double along = glm::mix(inner, 1 - inner, 0.5 - 0.5 * std::cos(round));
			const double open = std::pow(std::abs(std::sin(round)) + 1e-3, 0.4);
			return glm::mix(at(along, -Slot * open, 0.2), hood(along, 0), v);
		};
		slots.Add(Look::Rubber, FlankPatch(side, 16, 1, slot), Gap);
	}
}

} // namespace

/// The side doors follow the drops in which they lie.
const Line& DoorOutline() {
	// clang-format off
	static const Line door({{26, 366}, {36, 338}, {64, 326.5}, {105, 325}, {183, 325}, {258, 325}, {298, 326.5}, {329, 341},
							{340, 376}, {335, 446}, {306, 510}, {242, 538}, {153, 539}, {86, 519}, {47, 468}, {35, 417}}, true);
	// clang-format on
	return door;
}

Form DoorOpenings() { return Join(Through(DoorOutline(), 0, 130, 300), Through(DoorOutline(), 0, -300, -130), 0); }

void AddFlanks() {
	Item &hoods = NewItem("ALD_griglia_cofano"), &slots = NewItem("ALD_feritoie_cofano");
	Item& fittings = NewItem("ALD_cerniere_sportelli");
	for (const double side : {1.0, -1.0}) {
		AddDoor(side);
		AddDoorFittings(side, fittings);
		AddLouvres(side, hoods, slots);
	}
}

} // namespace Torvella::Models
