#include "places.h"

/// Stator of the magneto: base plate, six poles on a laminated ring, pick-up, and the cable to the low-tension box.
namespace Torvella::Models {

using namespace EngineModule3Spec;

namespace {

constexpr int Poles = 6;
constexpr float PoleDeg(int pole) { return PoleDeg0 + 60.f * float(pole); }
constexpr float ShoeHalfDeg(int pole) { return pole == HtPole ? 20 : 17; }
constexpr float CoreZ0 = 67, CoreZ1 = 79;       // laminated ring
constexpr float CoilR0 = 30.5f, CoilR1 = 49.5f; // where the wire is wound
constexpr float PoleWidth = 8, ShoeR = 52, CableR = 54.6f;

/// Outlines are drawn for the pole at the top and turned to their heading.
Outline Headed(const Outline& outline, float headingDeg) { return outline.Turned(-headingDeg); }

/// A slot on a circle about the crank.
Outline CurvedSlot(float radius, float headingDeg, float length, float width) {
	const float half = (length - width) / 2 / radius * Engine::RadToDeg, middle = 90 - headingDeg;
	return Arc(2 * radius + width, 2 * radius - width, middle - half, middle + half) +
		   Circle(width, Polar(radius, middle - half)) + Circle(width, Polar(radius, middle + half));
}

Outline Core() {
	Outline core = Washer(58, StatorHole + 1);
	for (int i = 0; i < Poles; ++i) {
		const float middle = 90 - PoleDeg(i), half = ShoeHalfDeg(i);
		core = core + Headed(Rectangle(PoleWidth, 30, {0, 40}), PoleDeg(i)) +
			   Arc(CoilRingDia - 0.8f, 2 * ShoeR, middle - half, middle + half);
	}
	return core.Rounded(0.4f, 1.2f).Coarse(0.15f);
}

/// The edges of the core's sheets, where they show on the poles' shoes, and the rivets that hold the stack together.
Solid Laminations() {
	constexpr int Sheets = 6;
	constexpr float Pitch = (CoreZ1 - CoreZ0) / Sheets, R = CoilRingDia / 2;
	Solid all;
	for (int pole = 0; pole < Poles; ++pole) {
		Rings rings;
		for (int i = 0; i <= 6; ++i) {
			const float heading = PoleDeg(pole) + (ShoeHalfDeg(pole) - 0.6f) * (float(i) / 3 - 1);
			rings.push_back({OnR(R - 1, heading, CoreZ1 - 0.2f), OnR(R - 1, heading, CoreZ0 + 0.2f)});
			for (int sheet = 0; sheet < Sheets; ++sheet)
				for (const Vec2 at : {Vec2{-0.3f, 0.1f}, {0, 0.3f}, {0, 0.8f}})
					rings.back().push_back(OnR(R + at.x, heading, CoreZ0 + Pitch * (float(sheet) + at.y)));
		}
		all = all.With(Skinned(rings))
				  .With(FacingFlywheel(RivetHead(4.4f, 1.2f, 8), OnCrank(25.4f, PoleDeg(pole)), CoreZ1));
	}
	return all.Of(PbrKind::IronMachined);
}

/// Copper wire, wound on the pole at the top: fuller towards the outside, where there is room.
Solid Winding(float height) {
	constexpr int Turns = 9, Rows = 3 * Turns; // a groove and two flanks each
	constexpr float Corner = 3.6f, Proud = 0.4f;
	Rings rings;
	for (int row = 0; row <= Rows; ++row) {
		const float share = float(row) / Rows, belly = 0.8f * std::sin(Engine::Pi * share) + (row % 3 ? Proud : -Proud);
		const Vec2 half{Engine::Lerp(7, 9.4f, share) - Corner, height / 2 - Corner - 1};
		rings.emplace_back();
		for (int corner = 0; corner < 4; ++corner)
			for (const float degrees : {8.f, 45.f, 82.f}) {
				const Vec2 out = Polar(1, 90.f * float(corner) + degrees),
						   at = glm::sign(out) * half + out * (Corner + belly);
				rings.back().push_back({at.x, Engine::Lerp(CoilR0, CoilR1, share), at.y});
			}
	}
	return Skinned(rings).Of(PbrKind::Copper);
}

/// A bobbin of black plastic with its wire, on the pole at the top.
Solid LightingCoil() {
	const float middleZ = StatorTopZ() + CoilPackH / 2;
	const auto cheek = [](float width, float y) {
		return Extrude(Rectangle(width, CoilPackH - 0.4f).Rounded(3).Coarse(0.2f), y, y + 1.2f)
			.Of(PbrKind::PlasticBlack);
	};
	return Winding(CoilPackH - 1).With(cheek(16.5f, CoilR0 - 1)).With(cheek(21, CoilR1 - 0.2f)).Moved({0, 0, middleZ});
}

/// From coil to coil runs the wire in its sleeve, held down by drops of solder on the core.
Solid Bridges() {
	Solid bridges;
	for (int i = 0; i < Poles; ++i) {
		const float from = PoleDeg(i);
		std::vector<Vec3> path;
		for (const auto& [radius, degrees, above] : {std::tuple{33.f, 8.f, 3.f},
													 {29.5f, 14.f, 1.6f},
													 {26.6f, 24.f, 0.9f},
													 {26.2f, 36.f, 0.9f},
													 {29.f, 46.f, 1.6f},
													 {33.f, 52.f, 3.f}})
			path.push_back(OnR(radius, from + degrees, CoreZ1 + above));
		bridges = bridges.With(ThinWire(2, Curve(path, 7), 5).Of(i % 2 ? PbrKind::PlasticBlack : PbrKind::Copper));
	}
	return bridges;
}

/// The coil that feeds the ignition has much thinner wire, under a moulded cover with its terminal.
Solid IgnitionCoil() {
	const float z0 = StatorTopZ() + 0.2f, z1 = StatorTopZ() + CoilPackH;
	const Outline cover = Rectangle(25, CoilR1 - CoilR0 + 2.4f, {0, (CoilR0 + CoilR1) / 2}).Rounded(3);
	const Solid block =
		Extrude(cover, z0, z1, Along::Z) - Block({-PoleWidth / 2, 0, CoreZ0}, {PoleWidth / 2, 60, CoreZ1});
	const Solid label = Extrude(Rectangle(15, 9, {0, 40}).Rounded(1.5f), z1 - 0.5f, z1 + 1, Along::Z);
	const Solid terminal = Extrude(Rectangle(4.8f, 0.8f, {8, 34}), z1 - 1, z1 + 1.8f, Along::Z).Of(PbrKind::Copper);
	return (block - label).Of(PbrKind::PlasticBlack).With(terminal);
}

/// Between two poles: senses the flywheel's mark and fires the spark.
Solid Pickup() {
	const Outline foot = Rectangle(17, 24, {0, 38}).Rounded(2.5f);
	const float z = StatorTopZ();
	Solid body = Extrude(foot, z - 0.5f, z + 3, Along::Z).Of(PbrKind::IronMachined);
	const Outline head = Rectangle(13, 14, {0, PickupR - 7.5f}).Rounded(2);
	body = body.With(Extrude(head, z + 2.5f, z + 17, Along::Z).Of(PbrKind::PlasticBlack));
	body = body.With(Block({-2.5f, PickupR - 4, z + 6}, {2.5f, PickupR, z + 13}).Of(PbrKind::IronMachined));
	return body.With(FacingFlywheel(SlottedHead(5.5f, 2, 18), {0, 31.5f}, z + 3).Of(PbrKind::IronMachined));
}

} // namespace

static const Part Stator("M3_Statore", {PbrKind::AluCast, 0.3f, 0.05f}, [] {
	Outline plate = Circle(StatorOd) - Circle(StatorHole);
	for (const float degrees : StatorScrewDeg) plate = plate - CurvedSlot(StatorScrewR, degrees, StatorSlotLen, 4.6f);
	// Open where there is nothing to carry, and where the cable leaves.
	for (const float degrees : {75.f, 195.f}) plate = plate - CurvedSlot(37, degrees, 24, 12);
	plate = plate - Headed(Rectangle(10, 21, {0, StatorOd / 2}).Rounded(2), BtBoxDeg);
	Solid stator = Extrude(plate.Coarse(0.08f), StatorSeatZ, StatorTopZ(), Along::Z);
	// Three feet carry the ring.
	for (const float degrees : {15.f, 135.f, 255.f})
		stator = stator.With(Cylinder(6.5f, StatorTopZ() - 1, CoreZ0 + 0.5f, Along::Z, OnCrank(25, degrees), 14));

	stator = stator.With(Extrude(Core(), CoreZ0, CoreZ1, Along::Z).Of(PbrKind::IronMachined)).With(Laminations());
	const Solid lighting = LightingCoil();
	for (int i = 0; i < Poles; ++i)
		stator = stator.With((i == HtPole ? IgnitionCoil() : lighting).Turned(Along::Z, -PoleDeg(i)));
	stator = stator.With(Bridges());
	return stator.With(Pickup().Turned(Along::Z, -PickupDeg));
});

/// With a washer under its head.
template <int Number>
static Solid StatorScrew() {
	const Solid washer = CaptiveWasher(9, 0.8f);
	const Solid screw = SlottedScrew(4, 0.7f, 12, 7, 2.6f).Moved({0, 0.8f, 0});
	return FacingFlywheel(washer.With(screw), OnCrank(StatorScrewR, StatorScrewDeg[Number - 1]), StatorTopZ());
}
static const Part Screw1("M3_Vite_Statore_1", {PbrKind::SteelZinc, 0.15f}, StatorScrew<1>);
static const Part Screw2("M3_Vite_Statore_2", {PbrKind::SteelZinc, 0.15f}, StatorScrew<2>);
static const Part Screw3("M3_Vite_Statore_3", {PbrKind::SteelZinc, 0.15f}, StatorScrew<3>);

/// A spade terminal of brass, 2.8 mm, with its crimp on the wire's end; it points along y, its flat side along z.
static Solid Spade() {
	const Outline blade =
		Outline({{-1.4f, 0}, {1.4f, 0}, {1.4f, 5}, {0.7f, 6}, {-0.7f, 6}, {-1.4f, 5}}) - Circle(1, {0, 3.8f}, 12);
	// Two lips are rolled over the copper, two wider ones over the sheath.
	const Solid crimp =
		Lathe(Pen(0.5f, -2.6f).To(1.1f, -2.6f).To(1.1f, -0.2f).To(0.5f, -0.2f).Close(), Along::Y, 0, 360, 14)
			.With(Cylinder(2.4f, -4.6f, -3, Along::Y, Vec2(0), 14));
	return Extrude(blade, -0.25f, 0.25f, Along::Z).With(crimp).Of(PbrKind::Brass);
}

/// From the coils' tags through a notch in the plate's edge, under the flywheel to the low-tension box. Each wire has
/// its colour, an eyelet on this side and a spade terminal on the other. They lie side by side, in the sheath two on
/// two.
static const Part Cables("M3_Cavi_Statore", {PbrKind::PlasticBlack, 0.1f, 0.01f}, [] {
	const auto at = [](float radius, float headingDeg, float z) { return OnR(radius, headingDeg, z); };
	const float low = StatorTopZ() + 1.1f, out = BtBoxDeg, under = 53, boxWall = BtBoxR - BoxInnerWall;
	constexpr float Thick = 1.9f, Pitch = 2.05f, Row = Pitch / 2;
	const Vec3 across = Dir(out + 90);
	// The one that runs further out along the plate's edge turns off first, and lies on top in the sheath.
	struct Lead {
		float fromDeg, radius, side;
		PbrKind kind;
	};
	const Lead leads[] = {
		{215, CableR, Row, PbrKind::Ceramic},
		{201, CableR + Pitch, 3 * Row, PbrKind::Cork},
		{116, CableR, -Row, PbrKind::Gasket},
		{130, CableR + Pitch, -3 * Row, PbrKind::PlasticBlack},
	};
	const Solid eyelet =
		Extrude(Washer(3.8f, 1.8f, {0, 3.2f}) + (Rectangle(1.6f, 2.6f, {0, 0.4f}) - Circle(1.8f, {0, 3.2f})), -0.25f,
				0.25f, Along::Z)
			.With(Cylinder(2.3f, -3.4f, -0.2f, Along::Y, Vec2(0), 14))
			.Of(PbrKind::Brass);
	Solid loom;
	for (const Lead& lead : leads) {
		const float way = lead.fromDeg > out ? -1.f : 1.f, sign = lead.side > 0 ? 1.f : -1.f;
		const bool first = std::abs(lead.side) > Pitch; // to turn off
		const float above = first ? -Row : Row;
		std::vector<Vec3> through;
		// Degrees along the edge to where it turns off.
		const float turnOff = (std::abs(lead.side) + 2.4f) / lead.radius * Engine::RadToDeg;
		const float run = std::abs(out - lead.fromDeg) - turnOff;
		const int pieces = int(std::ceil(run / 8));
		for (int i = 0; i <= pieces; ++i)
			through.push_back(at(lead.radius, lead.fromDeg + way * run * float(i) / float(pieces), low));
		const auto onWay = [&](float radius, float z, float side) { return at(radius, out, z) + across * side; };
		through.push_back(onWay(first ? 57.4f : 56.4f, first ? 60 : 60.8f, lead.side)); // down through the notch
		through.push_back(onWay(61.5f, first ? 56.8f : 58.9f, lead.side));
		through.push_back(onWay(67, under + above, 0.5f * (lead.side + sign * Row)));
		through.push_back(onWay(71, under - 0.9f + above, sign * Row));
		const std::vector<Vec3> path = Curve(through, 2);
		loom = loom.With(ThinWire(Thick, path, 8).Of(lead.kind));
		const Vec3 back = glm::normalize(path[0] - path[1]);
		loom = loom.With(Heading(eyelet, std::atan2(back.x, back.y) * Engine::RadToDeg, path[0] + back * 1.5f));
		// Behind the grommet they part again.
		const float place = lead.side * 1.75f, end = boxWall + 9;
		const std::vector<Vec3> tail =
			Curve({onWay(boxWall + 1, StatorCableZ + above, sign * Row),
				   onWay(boxWall + 2.5f, StatorCableZ + above, sign * Row),
				   onWay(boxWall + 5, StatorCableZ + 0.4f * above, 0.6f * place + 0.4f * sign * Row),
				   onWay(boxWall + 7.4f, StatorCableZ, place), onWay(end, StatorCableZ, place)},
				  1.5f);
		loom = loom.With(ThinWire(1.8f, tail, 8).Of(lead.kind));
		loom = loom.With(Heading(Spade(), out, onWay(end + 2.8f, StatorCableZ, place)));
	}
	// Sheath with its grommet.
	loom = loom.With(ThinWire(5.8f,
							  Curve({at(69.5f, out, under - 0.7f), at(73, out, under - 1.6f), at(77, out, StatorCableZ),
									 at(boxWall + 4, out, StatorCableZ)},
									2),
							  16));
	const Outline lips = Pen(0, -3)
							 .To(3.9f, -3)
							 .To(4.4f, -1)
							 .To(3.35f, -0.8f)
							 .To(3.35f, 0.8f)
							 .To(3.8f, 1)
							 .To(3.5f, 2.2f)
							 .To(0, 2.2f)
							 .Close();
	return loom.With(Heading(Lathe(lips, Along::Y, 0, 360, 20), out, at(boxWall + 0.8f, out, StatorCableZ)));
});

} // namespace Torvella::Models
