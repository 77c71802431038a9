#include "scooter.h"

/// What is let into the two flanks: doors and louvres. Both take their light from the body's own form, so that a
/// highlight runs over them unbroken.
namespace Torvella::Models {

namespace {

using Engine::Vec3;

constexpr double DoorAbove = 3.2;                    // mm
constexpr double TongueWide = 17, TongueBeyond = 11; // mm: of a hinge; how far it reaches past its screw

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

/// The shadow of a tongue that reaches from the door's edge to `tip`, (z, y). The door's own triangles are too wide
/// for it, so it is a band of the same paint on top of them, which fades outwards and mostly downwards.
void AddTongueShadow(double side, Item& door, Point2 tip, double width) {
	constexpr int Steps = 6;
	constexpr double Blur = 5, Fall = 4.5; // mm
	constexpr Engine::Colour Shade{0.42f, 0.42f, 0.42f};
	const Point2 root = DoorOutline().At(DoorOutline().Nearest(tip).s), in = glm::normalize(tip - root),
				 across = Point2{in.y, -in.x} * side;
	Skin band = Patch(Steps, 1, [](double u, double v) { return Point3{u, v, 0}; });
	std::vector<Engine::Colour> light;
	for (size_t i = 0; i < band.points.size(); ++i) {
		const double u = band.points[i].x, v = band.points[i].y,
					 turn = glm::pi<double>() * std::clamp((u * Steps - 1) / (Steps - 2), 0.0, 1.0);
		const Point2 middle = u == 0 || u == 1 ? root : tip - in * (width / 2),
					 out = across * std::cos(turn) + in * std::sin(turn);
		const Point3 on = OnFlank(side, middle + out * (width / 2 - 2 + (2 + Blur) * v) - Point2{0, Fall * v});
		band.points[i] = Lifted(on, DoorAbove + 0.15);
		band.normals[i] = Vec3(BodySkin().Normal(on));
		light.push_back(Lerp(Shade, {1, 1, 1}, float(v)));
	}
	door.Add(Look::Paint, band).coats.back().light = light;
}

void AddDoor(double side) {
	Item& door = NewItem(side > 0 ? "ALD_cofano_dx" : "ALD_sportello_bauletto");
	door.Add(Look::Paint, DoorFace(side, DoorCorners, 7, DoorAbove))
		.Add(Look::Paint, RoundDoor(side, {{3.2, 0.2, 95}, {2.3, DoorAbove - 0.9, 45}, {0, DoorAbove, 0}}))
		.Add(Look::Paint, DoorFace(side, DoorCorners / 4, 2, -1).Reverse());
	for (const Point2 screw : DoorScrews) {
		const Point2 in = glm::normalize(screw - DoorOutline().At(DoorOutline().Nearest(screw).s));
		AddTongueShadow(side, door, screw + in * TongueBeyond, TongueWide);
	}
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
	const auto pinOf = [&](Point2 screw) { return nearest(screw).At({0, 4.5}, 4); };
	const Point3 axis = glm::normalize(pinOf(DoorScrews[1]) - pinOf(DoorScrews[0])); // one for both, or it would jam
	for (const Point2 screw : DoorScrews) {
		const Board hinge = nearest(screw);
		const Point3 pin = pinOf(screw), under = Lifted(OnFlank(side, screw), DoorAbove + 0.4);
		item.Add(Look::Chrome, Turned({{0, -17}, {4, -15}, {4, 15}, {0, 17}}, pin, axis, 8));
		for (const double along : {-8.0, 8.0})
			item.Add(Look::Chrome, Turned({{4.15, along - 0.5}, {4.15, along + 0.5}}, pin, axis, 8), Gap);
		addTongue(hinge.At({0, 8}, DoorAbove + 0.4), under - hinge.up * TongueBeyond, hinge.Out(), TongueWide, 1.6);
	}
	// The flank falls away before the door: the button's post is sunk into it.
	const Board latch = nearest({340, 400});
	item.Add(Look::Chrome, Turned({{10, -9}, {10, 1.5}, {8.5, 3.6}, {0, 4.6}}, latch.At({0, 15}, 0), latch.Out(), 14));
	addTongue(latch.At({0, 22}, 3.6), latch.At({0, -14}, 3.2), latch.Out(), 10, 4.5);
}

/// Behind the doors, where the warm air leaves: the sheet is slit, and pressed out into a hood that arches over each
/// slit and comes down at both its ends.
void AddLouvres(double side, Item& hoods, Item& slots) {
	constexpr int Count = 5;
	constexpr double Lowest = 351, Pitch = 22, High = 21, Out = 6.5, Slot = 8.5; // mm
	constexpr double RunOut = 20, Cheek = 10, Arch = 12; // mm: a hood's end, the sheet beside a slit, the slit's end
	constexpr Engine::Colour Sill{0.8f, 0.8f, 0.8f};     // a little light falls in at the bottom
	for (int i = 0; i < Count; ++i) {
		const double sill = Lowest + Pitch * i, from = -172 + 9 * i + 2.2 * i * i, to = 2 + 1.3 * i * i;
		const auto at = [&](double z, double up, double out) { return Lifted(OnFlank(side, {z, sill + up}), out); };
		const auto hood = [&](double z, double v) {
			const double in = std::min(z - from, to - z), open = Ease(Cheek - Arch, Cheek + Arch, in) * 2 - 1;
			return at(z, glm::mix(Slot * std::max(open, 0.0), High, v),
					  0.1 + Out * Ease(0, RunOut * (1 + v), in) * Ease(1, -0.25, v));
		};
		const auto closeAtEnds = [](double u) {
			return u - 0.8 * std::sin(u * glm::two_pi<double>()) / glm::two_pi<double>();
		};
		const auto sheet = [&](double u, double v) { return hood(glm::mix(from, to, closeAtEnds(u)), v); };
		hoods.Add(Look::Paint, Fewer(FlankPatch(side, 36, 7, sheet), 128));
		// From the sill up to just behind the hood's lip.
		const auto slot = [&](double u, double v) {
			const double z = glm::mix(from + Cheek, to - Cheek, closeAtEnds(u));
			return glm::mix(at(z, 0, 0.4), Lifted(hood(z, 0.08), -0.8), v);
		};
		Stain(slots.Add(Look::Rubber, FlankPatch(side, 14, 1, slot)),
			  [&](Point3 p, Vec3) { return Lerp(Sill, Gap * 0.3f, float(Ease(0, 3, p.y - sill))); });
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
