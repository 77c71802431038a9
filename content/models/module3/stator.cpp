#include "places.h"

/// Stator of the magneto: base plate, six poles on a laminated ring, pick-up, and the cable to the low-tension box.
namespace Torvella::Models {

using namespace EngineModule3Spec;

namespace {

constexpr int Poles = 6;
constexpr float PoleDeg(int pole) { return PoleDeg0 + 60.f * float(pole); }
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
		const float middle = 90 - PoleDeg(i), half = i == HtPole ? 20.f : 17.f;
		core = core + Headed(Rectangle(PoleWidth, 30, {0, 40}), PoleDeg(i)) +
			   Arc(CoilRingDia, 2 * ShoeR, middle - half, middle + half);
	}
	return core.Rounded(0.4f, 1.2f).Coarse(0.3f);
}

/// Copper wire, wound on the pole at the top: turns that the light makes round.
Solid Winding(float width, float height) {
	constexpr int Wires = 11;
	const Outline::Ring loop = Rectangle(width, height).Rounded(3).Coarse(0.3f).rings.at(0);
	const uint32_t around = uint32_t(loop.size());
	Solid coil;
	std::vector<Vec3> normals;
	for (int row = 0; row < 2 * Wires; ++row)
		for (uint32_t i = 0; i < around; ++i) {
			const Vec2 along = loop[(i + 1) % around] - loop[(i + around - 1) % around];
			const float y = CoilR0 + (CoilR1 - CoilR0) * (float(row) + 0.5f) / (2 * Wires);
			coil.points.emplace_back(loop[i].x, y, loop[i].y);
			const Vec2 out = glm::normalize(Vec2{along.y, -along.x});
			normals.push_back(glm::normalize(Vec3{out.x, row % 2 ? 0.75f : -0.75f, out.y}));
		}
	const auto add = [&](uint32_t a, uint32_t b, uint32_t c) {
		coil.faces.push_back(
			{{a, b, c}, {normals[a], normals[b], normals[c]}, {}, false, int8_t(PbrKind::Copper), true});
	};
	for (uint32_t row = 0; row + 1 < 2 * Wires; ++row)
		for (uint32_t i = 0; i < around; ++i) {
			const uint32_t a = row * around + i, b = row * around + (i + 1) % around;
			add(a, a + around, b + around), add(a, b + around, b);
		}
	return coil;
}

/// A bobbin of black plastic with its wire, on the pole at the top.
Solid LightingCoil() {
	const float middleZ = StatorTopZ() + CoilPackH / 2;
	const Outline flange = Rectangle(16, CoilPackH - 0.4f).Rounded(2.5f).Coarse(0.2f);
	const Solid cheek = Extrude(flange - Rectangle(PoleWidth, CoreZ1 - CoreZ0), 0, 1.2f).Of(PbrKind::PlasticBlack);
	return Winding(14.6f, CoilPackH - 2)
		.With(cheek.Moved({0, CoilR0 - 1, 0}))
		.With(cheek.Moved({0, CoilR1 - 0.2f, 0}))
		.Moved({0, 0, middleZ});
}

/// From coil to coil runs the wire in its sleeve, held down by drops of solder on the core.
Solid Bridges() {
	Solid bridges;
	SweepOptions round;
	round.round = true;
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
		bridges = bridges.With(Plain(Sweep(Circle(1.7f, Vec2(0), 5), Curve(path, 7), round))
								   .Of(i % 2 ? PbrKind::PlasticBlack : PbrKind::Ceramic));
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
	const Solid terminal = Extrude(Rectangle(4.8f, 0.8f, {8, 34}), z1 - 1, z1 + 1.8f, Along::Z).Of(PbrKind::Brass);
	return (block - label).Of(PbrKind::PlasticBlack).With(terminal);
}

/// Between two poles: senses the flywheel's mark and fires the spark.
Solid Pickup() {
	const Outline foot = Rectangle(17, 24, {0, 38}).Rounded(2.5f);
	const float z = StatorTopZ();
	Solid body = Extrude(foot, z - 0.5f, z + 3, Along::Z).Of(PbrKind::SteelZinc);
	const Outline head = Rectangle(13, 14, {0, PickupR - 7.5f}).Rounded(2);
	body = body.With(Extrude(head, z + 2.5f, z + 17, Along::Z).Of(PbrKind::PlasticBlack));
	body = body.With(Block({-2.5f, PickupR - 4, z + 6}, {2.5f, PickupR, z + 13}).Of(PbrKind::SteelPolished));
	return body.With(FacingFlywheel(SlottedHead(5.5f, 2, 18), {0, 31.5f}, z + 3).Of(PbrKind::SteelZinc));
}

} // namespace

static const Part Stator("M3_Statore", {PbrKind::AluMachined, 0.3f, 0.05f}, [] {
	Outline plate = Circle(StatorOd) - Circle(StatorHole);
	for (const float degrees : StatorScrewDeg) plate = plate - CurvedSlot(StatorScrewR, degrees, StatorSlotLen, 4.6f);
	// Open where there is nothing to carry, and where the cable leaves.
	for (const float degrees : {75.f, 195.f}) plate = plate - CurvedSlot(37, degrees, 24, 12);
	plate = plate - Headed(Rectangle(10, 21, {0, StatorOd / 2}).Rounded(2), BtBoxDeg);
	Solid stator = Extrude(plate, StatorSeatZ, StatorTopZ(), Along::Z);
	// Three feet carry the ring.
	for (const float degrees : {15.f, 135.f, 255.f})
		stator = stator.With(Cylinder(6.5f, StatorTopZ() - 1, CoreZ0 + 0.5f, Along::Z, OnCrank(25, degrees)));

	const Outline core = Core();
	constexpr int Sheets = 3;
	constexpr float Pitch = (CoreZ1 - CoreZ0) / Sheets;
	for (int i = 0; i < Sheets; ++i) {
		const float z = CoreZ0 + Pitch * float(i);
		stator = stator.With(Extrude(core, z, z + Pitch - 0.35f, Along::Z).Of(PbrKind::IronMachined));
	}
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

/// From the coils' tags through a notch in the plate's edge, under the flywheel to the low-tension box. Each wire has
/// its colour, a soldered end on this side and a flat plug on the other.
static const Part Cables("M3_Cavi_Statore", {PbrKind::PlasticBlack, 0.15f, 0.01f}, [] {
	const auto at = [](float radius, float headingDeg, float z) { return OnR(radius, headingDeg, z); };
	const float low = StatorTopZ() + 1.1f, out = BtBoxDeg, under = 53;
	// Wires lie along the plate's edge, one beside the other.
	struct Lead {
		float fromDeg, radius, side;
		PbrKind kind;
	};
	const Lead leads[] = {
		{213, CableR, 2.7f, PbrKind::Ceramic},
		{201, CableR + 2.1f, 0.9f, PbrKind::Cork},
		{118, CableR, -2.7f, PbrKind::Gasket},
		{130, CableR + 2.1f, -0.9f, PbrKind::PlasticBlack},
	};
	const Vec3 outwards = Dir(out), across = Dir(out + 90);
	const float boxWall = BtBoxR - BoxInnerWall;
	Solid loom;
	for (const Lead& lead : leads) {
		const float way = lead.fromDeg > out ? -1.f : 1.f;
		const Vec3 tip = at(lead.radius - 1, lead.fromDeg, low + 1.9f);
		std::vector<Vec3> through{tip, at(lead.radius - 0.3f, lead.fromDeg + 4 * way, low + 1.2f)};
		for (float degrees = lead.fromDeg + 10 * way; (out - degrees) * way > 12; degrees += 9 * way)
			through.push_back(at(lead.radius, degrees, low));
		through.push_back(at(55.5f, out, low + 0.2f) + across * lead.side);
		through.push_back(at(61, out, StatorSeatZ + 1) + across * lead.side * 0.8f);
		through.push_back(at(66, out, under) + across * lead.side * 0.4f);
		const std::vector<Vec3> path = Curve(through, 2.5f);
		const Vec3 back = glm::normalize(path[0] - path[1]);
		loom = loom.With(Plain(Wire(1.9f, path)).Of(lead.kind))
				   .With(Plain(Wire(0.9f, {tip - back, tip + back * 3.5f})).Of(PbrKind::Copper))
				   .With(Ball(1.6f, tip + back * 3.6f).Of(PbrKind::Nickel));
		// Behind the grommet they part again.
		const float side = lead.side * 0.62f;
		const Vec3 plug = at(boxWall + 11, out, StatorCableZ) + across * side;
		loom =
			loom.With(
					Plain(Wire(1.5f, {at(boxWall + 3, out, StatorCableZ) + across * side * 0.7f, plug})).Of(lead.kind))
				.With(Wire(1.2f, {plug - outwards, plug + outwards * 3.f}).Of(PbrKind::Brass));
	}
	// Sheath with its grommet.
	SweepOptions round;
	round.round = true;
	loom = loom.With(Sweep(Circle(5.6f, Vec2(0), 18),
						   Curve({at(64.5f, out, under + 0.3f), at(69, out, under - 1.5f), at(75, out, StatorCableZ),
								  at(boxWall + 4, out, StatorCableZ)},
								 2),
						   round));
	const Outline lips = Pen(0, -2.4f)
							 .To(3.6f, -2.4f)
							 .To(4, -1)
							 .To(3.5f, -0.8f)
							 .To(3.5f, 0.8f)
							 .To(4, 1)
							 .To(3.6f, 2.4f)
							 .To(0, 2.4f)
							 .Close();
	return loom.With(
		Heading(Lathe(lips, Along::Y, 0, 360, 32), out, at(boxWall - 0.8f, out, StatorCableZ)).Of(PbrKind::RubberNBR));
});

} // namespace Torvella::Models
