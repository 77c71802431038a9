#include "scooter.h"

/// What is let into the two flanks: doors and louvres. Both take their light from the body's own form, so that a
/// highlight runs over them unbroken.
namespace Torvella::Models {

namespace {

using Engine::Vec3;

constexpr double DoorAbove = 0.8, GapWidth = 2; // mm

/// The side doors follow the drops in which they lie. Read as (z, y).
const Line& Door() {
	// clang-format off
	static const Line door({{25, 372}, {34, 340}, {64, 326.5}, {105, 325}, {183, 325}, {258, 325}, {298, 326.5}, {329, 341},
							{340, 376}, {335, 446}, {306, 510}, {242, 538}, {153, 539}, {83, 514}, {41, 448}}, true);
	// clang-format on
	return door;
}

Point3 OnFlank(double side, Point2 at) { return BodySkin().Hit({side * 230, at.y, at.x}, {-side, 0, 0}).value(); }

Point3 Lifted(Point3 on, double mm) { return on + BodySkin().Normal(on) * mm; }

/// A patch seen from outside on either flank: u runs forwards, v upwards.
Skin FlankPatch(double side, int columns, int rows, const std::function<Point3(double u, double v)>& at) {
	return Patch(columns, rows, [&](double u, double v) { return at(side > 0 ? 1 - u : u, v); });
}

constexpr int DoorCorners = 90;

/// A band along a door's edge. Its section is (outwards along the body, above it), mm, drawn towards the door's middle.
Skin RoundDoor(double side, const std::vector<Point2>& section) {
	std::vector<Point3> path, ups;
	for (int i = -1; i <= DoorCorners + 1; ++i) {
		const int corner = (DoorCorners + (side > 0 ? -i : i)) % DoorCorners;
		path.push_back(
			OnFlank(side, Door().At(Door().Length() * ((corner + DoorCorners) % DoorCorners) / DoorCorners)));
		ups.push_back(BodySkin().Normal(path.back()));
	}
	return Patch(DoorCorners, int(section.size()) - 1, [&](double u, double v) {
		const double along = 1 + u * DoorCorners, across = v * double(section.size() - 1);
		const size_t i = size_t(std::lround(along)), k = std::min(size_t(std::max(across, 0.0)), section.size() - 2);
		const Point3 way = path[i + 1] - path[i - 1], out = glm::normalize(glm::cross(way, ups[i]));
		const Point2 p = glm::mix(section[k], section[k + 1], across - double(k));
		return path[i] + way * ((along - double(i)) / 2) + out * p.x + ups[i] * p.y;
	});
}

/// The door's face: rings from its edge to its middle.
Skin DoorFace(double side, int corners, int rings, double above) {
	constexpr Point2 Middle{185, 428};
	Skin face = Patch(corners, rings, [](double u, double v) { return Point3{u, v, 0}; });
	InParallel(face.points.size(), [&](size_t i) {
		const double round = side > 0 ? 1 - face.points[i].x : face.points[i].x, in = face.points[i].y;
		const Point3 on = OnFlank(side, glm::mix(Door().At(Door().Length() * round), Middle, in * (0.5 + 0.5 * in)));
		face.points[i] = Lifted(on, above);
		face.normals[i] = Vec3(BodySkin().Normal(on));
	});
	return face;
}

void AddDoor(double side) {
	NewItem(side > 0 ? "ALD_cofano_dx" : "ALD_sportello_bauletto")
		.Add(Look::Paint, DoorFace(side, DoorCorners, 8, DoorAbove))
		.Add(Look::Paint, RoundDoor(side, {{1.5, 0.1}, {0, DoorAbove}}))
		.Add(Look::Paint, DoorFace(side, DoorCorners / 5, 3, -1).Reverse());
	// The seal stays on the frame: it shows as the gap, and lines the opening.
	NewItem(side > 0 ? "ALD_guarnizione_cofano" : "ALD_guarnizione_bauletto")
		.Add(Look::Rubber, RoundDoor(side, {{1.3 + GapWidth, 0.25}, {-1.5, 0.1}, {-7, -13}}), Gap);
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
		hoods.Add(Look::Paint, Fewer(FlankPatch(side, 36, 7, hood), 140));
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

Form DoorOpenings() { return Join(Through(Door(), 0, 130, 300), Through(Door(), 0, -300, -130), 0); }

void AddFlanks() {
	Item &hoods = NewItem("ALD_griglia_cofano"), &slots = NewItem("ALD_feritoie_cofano");
	for (const double side : {1.0, -1.0}) {
		AddDoor(side);
		AddLouvres(side, hoods, slots);
	}
}

} // namespace Torvella::Models
