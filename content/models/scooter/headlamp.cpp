#include "maps.h"

/// The headlamp. Its lens is smooth outside, so that it mirrors the room unbroken; the flutes on its inside are drawn
/// on it as fine lines, and bend the light of the reflector that is seen through them.
namespace Torvella::Models {

namespace {

constexpr double LensRadius = 61.5;
constexpr Grid LensGrid{320, 320, 0.4f};

void LayAcrossLamp(Item& item) {
	const Point3 up = glm::cross(LampWay, Point3{1, 0, 0});
	Lay(item.coats.back(), LensGrid, [&](Point3 p) {
		return Point2{p.x, glm::dot(p - LampCentre, up)} + Point2(LensGrid.SizeMm()) / 2.0;
	});
}

/// A dome, or a bowl if it rises backwards. Its rim lies `rim` mm ahead of the lamp's centre, its middle `rise`
/// further.
/// Its light is that of one that rises `lit` mm.
Skin Dome(double rim, double rise, double lit) {
	std::vector<Point2> profile;
	for (const double r : {1.0, 0.92, 0.78, 0.6, 0.4, 0.2, 0.0})
		profile.push_back({LensRadius * r, rim + rise * (1 - r * r)});
	Skin skin = Turned(profile, LampCentre, LampWay, 32);
	for (size_t i = 0; i < skin.points.size(); ++i) {
		const Point3 off = skin.points[i] - LampCentre, across = off - LampWay * glm::dot(off, LampWay);
		skin.normals[i] = Engine::Vec3(glm::normalize(LampWay + across * (2 * lit / (LensRadius * LensRadius))));
	}
	return skin;
}

} // namespace

void MapHeadlamp(Engine::Material& lens, Engine::Material& reflector) {
	constexpr double EyeRadius = 17, BandMm = 22; // a clear eye before the bulb; the flutes' pitch changes by bands
	const Point2 middle = Point2(LensGrid.SizeMm()) / 2.0;
	const Field flutes = Plotted(LensGrid, [&](Point2 at) { // 0 in the creases, 1 on the crests
		const Point2 p = at - middle;
		const double pitch = std::abs(p.y) < BandMm ? 4.2 : 5.6, r = glm::length(p);
		return std::abs(std::sin(glm::pi<double>() * (r < EyeRadius ? r * 3 / EyeRadius : p.x / pitch)));
	});
	const Field borders = Plotted(LensGrid, [&](Point2 at) {
		const Point2 p = at - middle;
		return Ease(1.1, 0.2, std::min(std::abs(std::abs(p.y) - BandMm), std::abs(glm::length(p) - EyeRadius)));
	});
	const Field thick = Plotted(LensGrid, [&](Point2 at) { return Ease(48, 64, glm::distance(at, middle)); });

	Picture glass(LensGrid, {1, 1, 1});
	glass.Cover({0.45f, 0.55f, 0.56f}, thick);
	glass.CutOut(Step(flutes, 0.55f, 0.1f) * 0.22f + borders * 0.35f + thick * 0.4f + Field(LensGrid, 0.03f));
	lens.Set("_BaseMap", glass.ToTexture(lens.name));
	// A bowl mirrors itself: the bulb's dark holder is drawn out into a ring and two fans, which the flutes break up.
	const Field mirrored = Plotted(LensGrid, [&](Point2 at) {
		const Point2 p = at - middle;
		const double r = glm::length(p), fans = Ease(0.1, 0.9, std::sin(2 * std::atan2(p.y, p.x) + 0.5 + r * 0.02));
		return std::max({Ease(27, 13, r), 0.85 * fans * Ease(16, 30, r), 0.7 * Ease(50, 61, r)});
	});
	Picture bowl(LensGrid, {1, 1, 1});
	SetMaps(reflector, bowl.Cover({0.36f, 0.38f, 0.41f}, Step(mirrored - flutes * 0.3f, 0.1f, 0.65f)), flutes * 0.3f);
}

void AddHeadlamp() {
	Item& lamp = NewItem("ALD_faro", "ALD_cuffia_manubrio", LampCentre);
	const auto turn = [&](const std::vector<Point2>& profile, int sides, Engine::Colour tint = {1, 1, 1}) {
		lamp.Add(Look::Chrome, Turned(profile, LampCentre, LampWay, sides), tint);
	};
	turn({{70, -5}, {74.5, -4}, {76, 1}, {75, 6}, {72, 10.5}, {68, 12}, {65.5, 10.5}}, 48);
	turn({{66, 10}, {LensRadius - 2, 7}}, 48, Gap); // the lens's seal
	turn({{13, -34}, {12, -27}, {0, -27}}, 12, {0.3f, 0.3f, 0.32f});
	turn({{7, -27}, {10.5, -20}, {11.5, -14}, {10, -8}, {6, -4}, {0, -2.5}}, 14, {1, 0.98f, 0.92f});
	LayAcrossLamp(lamp.Add(Look::Reflector, Dome(6, -38, -38)));
	// A lens that seems rounder than it is catches a lamp or a window from any side.
	LayAcrossLamp(NewItem("ALD_faro_vetro", lamp.parent, LampCentre).Add(Look::Glass, Dome(8, 21, 44)));
}

} // namespace Torvella::Models
