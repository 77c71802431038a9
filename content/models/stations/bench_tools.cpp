#include "hardware.h"

/// What stands on the bench; y 0 is its top.
namespace Torvella::Models::Stations {

namespace {

constexpr Colour ViceBlue{0.17f, 0.22f, 0.27f};
constexpr double JawTop = 226, ScrewY = 80;

/// A casting seen from the side, as wide as `low` on the bench and as `high` at the top of the jaws.
Skin Flared(const Outline& outline, double low, double high) {
	Skin skin = SidePlate(outline.Rounded(7), 0, low, 7);
	for (Point3& p : skin.points) p.x *= glm::mix(1.0, high / low, p.y / JawTop);
	return skin;
}

/// The fixed jaw with its anvil behind, the moving one in front.
void AddJaws(Item& vice) {
	const Outline body = Pen(-150, 16)
							 .To(104, 16)
							 .To(104, 50)
							 .To(60, 128)
							 .To(-90, 128)
							 .To(-104, 160)
							 .To(-190, 160)
							 .To(-190, 138)
							 .ArcTo({-150, 16}, -22)
							 .Close();
	const Outline fixedJaw = Pen(2, 100).To(2, JawTop - 6).To(-30, JawTop - 6).ArcTo({-70, 100}, 14).Close();
	const Outline movingJaw = Pen(58, 100).To(108, 100).ArcTo({88, JawTop - 6}, 12).To(58, JawTop - 6).Close();
	const Outline nose = Pen(70, 32).To(138, 32).To(150, 50).To(150, 118).ArcTo({92, 212}, 12).To(70, 212).Close();
	vice.Add(Casting, Flared(body, 136, 136), ViceBlue);
	vice.Add(Casting, Flared(Rectangle(60, 112, {90, 70}), 136, 136), ViceBlue);
	vice.Add(Casting, Flared(nose, 104, 60), ViceBlue);
	for (const Outline& jaw : {fixedJaw, movingJaw}) vice.Add(Casting, Flared(jaw, 140, 206), ViceBlue);
	for (const double z : {-7.0, 67.0}) vice.Add(Metal, Bar({0, JawTop - 14, z}, {214, 36, 26}, 2), Bright);
	vice.Add(Metal, Bar({0, 128, 30}, {84, 12, 70}), Dull);                 // the slide
	vice.Add(Metal, Bar({0, ScrewY, -200}, {64, 56, 130}, 3), Dull * 0.9f); // and its tail
	vice.Add(Metal, Bar({0, 163, -140}, {132, 14, 100}, 2.5), Bright);      // the anvil
	AddTrace(vice, Trace::Knocks, {-90, JawTop, 70}, {90, JawTop, 70}, 75, 0.8f);
	AddTrace(vice, Trace::Filings, {-110, 20, 30}, {110, 20, 30}, 70, 0.7f);
}

void AddScrew(Item& vice) {
	constexpr Point3 Hub{0, ScrewY, 196};
	vice.Add(Metal,
			 Turned({{34, 148}, {34, 158}, {17, 160}, {17, 174}, {25, 178}, {25, 212}, {18, 220}, {0, 221}}, Y * ScrewY,
					Z, 14),
			 Bright);
	const Point3 way = glm::normalize(Point3{-1, -0.36, 0});
	vice.Add(Metal, Hose({Hub + way * 175.0, Hub - way * 105.0}, 17), Bright);
	for (const double end : {175.0, -105.0})
		vice.Add(Metal, Turned({{0, -15}, {11, -11}, {15, 0}, {11, 11}, {0, 15}}, Hub + way * end, way, 8), Bright);
	AddTrace(vice, Trace::Oil, {0, ScrewY, 150}, {0, 30, 150}, 55);
}

/// Its screw runs along z, with the tommy bar towards whoever stands at the bench.
void AddVice() {
	Item& vice = NewFitting("Morsa");
	AddJaws(vice);
	AddScrew(vice);
	const Outline foot = Rectangle(140, 270).Rounded(30) + Circle(200, Vec2(0), 24) + Hull({-112, 0}, 56, {112, 0}, 56);
	vice.Add(Casting, Laid(Cutout(foot.Coarse(1), 24, 6), Z * -6.0), ViceBlue * 0.9f);
	for (const double x : {-114.0, 114.0}) vice.Add(Metal, Hexagon({x, 24, -6}, Y, 24, 14), Dull);
	for (const Side& side : {Side{vice, X * 68.0, Side::PlusX}, Side{vice, X * -68.0, Side::MinusX}})
		side.Write("200", {0, 62}, 36, Parchment * 0.8f);
	AddContact(vice, Z * -6.0, {150, 250});
}

/// Two pressed halves, welded all round.
void AddCan() {
	constexpr Colour CanRed{0.44f, 0.15f, 0.115f};
	Item& can = NewFitting("Tanica_miscela");
	const Outline shape = Rectangle(200, 312, {0, 154}).Rounded(22);
	can.Add(Enamel, Plate(shape, 134, 11), CanRed);
	can.Add(Enamel, Plate(shape.Grown(4), 6, 2), CanRed * 0.85f);
	for (const Side& side : {Side{can, {0, 150, 67}, Side::Front}, Side{can, {0, 150, -67}, Side::Back}}) {
		for (const Vec2 corner : {Vec2(-1, -1), Vec2(1, -1), Vec2(1, 1), Vec2(-1, 1)})
			can.Add(Enamel, Hose({side.At(corner * Vec2(30, 50), -3), side.At(corner * Vec2(68, 120), -3)}, 19),
					CanRed);
		side.Moved({0, 0}, 3).Sign("MIX", {0, 0}, {132, 80}, 42);
		side.Mark(Trace::Knocks, {-80, -138}, {80, -138}, 70, 0.7f);
	}
	can.Add(Enamel, Cable({{-82, 296, 0}, {-76, 342, 0}, {-36, 352, 0}, {2, 344, 0}, {12, 300, 0}}, 19), CanRed);
	can.Add(Enamel, Turned({{27, 0}, {21, 10}, {21, 22}, {27, 23}, {27, 38}, {23, 42}, {0, 43}}, {50, 306, 0}, Y, 14),
			Dull);
	AddTrace(can, Trace::Oil, {50, 310, 20}, {56, 220, 66}, 55, 0.9f); // what ran down from the neck
	AddContact(can, Point3(0), {190, 124});

	// The measuring cup beside it, with oil up to its third mark.
	constexpr Point3 Cup{180, 0, 0};
	can.Add(Plastic, Turned({{25.5, 1}, {27.8, 46}}, Cup, Y, 24), {0.78f, 0.52f, 0.18f});
	for (const double y : {60.0, 74.0, 88.0})
		can.Add(Plastic, Turned({{26.3 + y * 0.05, y}, {26.4 + y * 0.05, y + 1.5}}, Cup, Y, 12), Graphite);
	can.Add(Plastic, Cable({Cup + Point3{29, 90, 0}, Cup + Point3{52, 72, 0}, Cup + Point3{27, 28, 0}}, 7), Ivory);
	AddContact(can, Cup, {26, 26});
}

/// The blades lie a centimetre above the bench: on their tin, beside their sheath.
void AddFeelerGauge() {
	Item& gauge = NewFitting("Spessimetro");
	gauge.Add(Matt, Bar({30, -5.5, 0}, {130, 9, 130}, 3), {0.5f, 0.2f, 0.15f}); // its wallet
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
