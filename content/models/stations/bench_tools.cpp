#include "hardware.h"

/// What stands on the bench; y 0 is its top.
namespace Torvella::Models::Stations {

namespace {

constexpr Colour ViceRed{0.47f, 0.16f, 0.13f};

/// Its screw runs along z, with the handle at −z.
void AddVice() {
	Item& vice = NewFitting("Morsa");
	const Outline body =
		Pen(-116, 0).To(150, 0).To(150, 30).To(136, 50).To(136, 100).To(176, 112).To(176, 128).To(-116, 128).Close();
	const Outline fixedJaw = Pen(62, 104).To(112, 104).ArcTo({100, 196}, 7).To(62, 196).Close();
	const Outline movingJaw = Pen(-2, 104).To(-2, 196).To(-42, 196).ArcTo({-104, 104}, 16).Close();
	vice.Add(Enamel, SidePlate(body.Rounded(12), 0, 134, 6), ViceRed);
	for (const Outline& jaw : {fixedJaw, movingJaw}) vice.Add(Enamel, SidePlate(jaw.Rounded(4), 0, 170, 5), ViceRed);
	for (const double z : {2.0, 58.0}) vice.Add(Metal, Bar({0, 183, z}, {178, 38, 14}, 1.5), Bright);
	vice.Add(Metal, Bar({0, 126, 30}, {84, 12, 70}), Dull);            // the slide
	vice.Add(Metal, Bar({0, 70, 165}, {52, 44, 100}, 3), Dull * 0.8f); // and its tail
	vice.Add(Metal, Bar({0, 129, 146}, {120, 8, 58}), Bright);         // the anvil
	// A piece of exhaust pipe in its jaws.
	vice.Add(Metal, Hose(Course({{-100, 178, 30}, {70, 178, 30}, {140, 188, 30}, {186, 232, 30}}, 36), 42, 10),
			 Dull * 0.7f);

	const Outline foot = Circle(200, Vec2(0), 24) + Hull({-104, 0}, 46, {104, 0}, 46);
	vice.Add(Enamel, Laid(Cutout(foot.Coarse(0.6f), 22, 6), Z * 10.0), ViceRed * 0.85f);
	for (const double x : {-104.0, 104.0}) vice.Add(Metal, Hexagon({x, 22, 10}, Y, 21, 12), Dull);

	vice.Add(Enamel, Turned({{44, 0}, {36, 24}, {24, 34}, {0, 34}}, {0, 80, -114}, -Z, 14), ViceRed);
	vice.Add(Metal, Rod({0, 80, -232}, {0, 80, -274}, 38), Bright);
	const Point3 low{-86, 14, -254}, high{130, 180, -254};
	vice.Add(Metal, Hose({low, high}, 13), Bright);
	for (const Point3 end : {low, high})
		vice.Add(Metal, Hose({end, glm::mix(end, (low + high) / 2.0, 0.08)}, 24), Bright);

	for (const Side& side : {Side{vice, {67, 0, 0}, Side::PlusX}, Side{vice, {-67, 0, 0}, Side::MinusX}}) {
		side.Write("150", {0, 66}, 34, Ivory);
		side.Chips({-100, 100}, {100, 100}, 5);
	}
	AddShadow(vice, Z * 10.0, {170, 230}, 70, 0.65f);
}

/// Two pressed halves, welded all round.
void AddCan() {
	constexpr Colour CanRed{0.60f, 0.16f, 0.12f};
	Item& can = NewFitting("Tanica_miscela");
	const Outline shape = Rectangle(200, 312, {0, 154}).Rounded(22);
	can.Add(Enamel, Plate(shape, 134, 11), CanRed);
	can.Add(Enamel, Plate(shape.Grown(4), 6, 2), CanRed * 0.85f);
	for (const Side& side : {Side{can, {0, 150, 67}, Side::Front}, Side{can, {0, 150, -67}, Side::Back}}) {
		for (const Vec2 corner : {Vec2(-1, -1), Vec2(1, -1), Vec2(1, 1), Vec2(-1, 1)})
			can.Add(Enamel, Hose({side.At(corner * Vec2(30, 50), -3), side.At(corner * Vec2(68, 120), -3)}, 19),
					CanRed);
		const Side label = side.Panel({0, 0}, {132, 76}, 4, Ivory);
		label.Write("MISCELA", {0, 16}, 19, Coal);
		label.Write("2 TEMPI", {0, -17}, 14, CanRed);
		side.Shade({-45, 110}, {4, 60}, 30, 0.2f); // what ran down from the neck
		side.Chips({-80, -138}, {80, -138}, 6);
	}
	can.Add(Enamel, Cable({{-82, 296, 0}, {-76, 342, 0}, {-36, 352, 0}, {2, 344, 0}, {12, 300, 0}}, 19), CanRed);
	can.Add(Enamel, Turned({{27, 0}, {21, 10}, {21, 22}, {27, 23}, {27, 38}, {23, 42}, {0, 43}}, {50, 306, 0}, Y, 14),
			Dull);
	AddShadow(can, Point3(0), {190, 124}, 60, 0.65f);

	// The measuring cup beside it, with oil up to its third mark.
	constexpr Point3 Cup{180, 0, 0};
	can.Add(Enamel, Turned({{25.5, 1}, {27.8, 46}}, Cup, Y, 24), {0.78f, 0.52f, 0.18f});
	for (const double y : {60.0, 74.0, 88.0})
		can.Add(Enamel, Turned({{26.3 + y * 0.05, y}, {26.4 + y * 0.05, y + 1.5}}, Cup, Y, 12), Graphite);
	can.Add(Enamel, Cable({Cup + Point3{29, 90, 0}, Cup + Point3{52, 72, 0}, Cup + Point3{27, 28, 0}}, 7), Ivory);
	AddShadow(can, Cup, {26, 26}, 36, 0.6f);
}

/// The blades lie a centimetre above the bench: on their tin, beside their sheath.
void AddFeelerGauge() {
	Item& gauge = NewFitting("Spessimetro");
	gauge.Add(Metal, Bar({30, -5.5, 0}, {130, 9, 130}, 3), Graphite * 1.6f);
	gauge.Add(Metal, Bar({-15, 3, 0}, {15, 8, 108}, 2.5), Dull);
	gauge.Add(Metal, Rod({-18, 5, -44}, {52, 12, -44}, 9, 8), Bright);
}

} // namespace

void AddBenchTools() {
	AddVice();
	AddCan();
	AddFeelerGauge();
}

} // namespace Torvella::Models::Stations
