#include "shafts.h"
#include "wires.h"

/// Rear drum brake. Own y runs outwards along the axle; plate and shoes have the anchor pin towards +x, the cam towards
/// −x.
namespace Torvella::Models {

using namespace EngineModule2Spec;

namespace {

constexpr float DrumR = DrumInnerDia / 2, PivotX = 46, PinDia = 9.8f;
constexpr float ShoeZ1 = ShoeZ0 + ShoeW, ShoeMiddle = ShoeZ0 + ShoeW / 2, WebT = 5;
constexpr float EndHalf = 6;       // half the width of the shoes' ends
constexpr Vec2 SpringHole{31, 20}; // in the shoe, as (x, z)
constexpr float NutHexZ = 162, NutEndZ = 168.5f, CotterZ = 165.6f, CotterDia = 3.2f;

/// From the engine's (x, y) to the plate's own (x, z).
Vec2 OnPlate(Vec2 inEngine) { return {inEngine.y - Wheel.y, -(inEngine.x - Wheel.x)}; }

} // namespace

/// A casting with ribs from its hub to its rim, which is turned for the drum to run close. The shoes turn on its round
/// pin and are spread by the cam.
static const Part PlatePart("M2_Piatto_Portaganasce", {PbrKind::AluCast, 0.45f}, [] {
	constexpr float In = BrakePlateZ0, Out = BrakePlateZ1, Floor = In + 1.6f, Rim = 70, Wall = 35,
					Boss = ShoeMiddle - EndHalf - 0.3f;
	const Outline cast({{15, In},
						{Rim - 1, In},
						{Rim, In + 1},
						{Rim, Out + 0.6f},
						{Rim - 7, Out + 0.6f},
						{Rim - 8, Floor},
						{Wall + 1, Floor},
						{Wall, Out + 6},
						{Wall - 2.6f, Out + 6},
						{Wall - 3.4f, Out},
						{18.6f, Out},
						{18, Out + 6},
						{15, Out + 6}});
	std::vector<Vec2> screws;
	for (const Vec2 place : BrakeFootScrews()) screws.push_back(OnPlate(place));
	const Outline window = RoundSlot(56, 6, 70, 80); // to see how much lining is left
	const Solid disc =
		Zoned(Lathe(cast, Along::Y, 0, 360, 64), Along::Y, PbrKind::AluMachined, [](Vec2 at, Vec2 normal) {
			return at.x > Rim - 7 || at.x < 15.1f || (normal.y > 0.9f && at.y > Out + 5);
		});
	const Outline rib(
		{{Wall - 1, In + 1}, {Rim - 6, In + 1}, {Rim - 6, Out + 0.2f}, {53, Out + 1.4f}, {Wall - 1, Out + 5.6f}});
	const Solid plate =
		(disc - Extrude(window, In - 10, Out + 10)).With(Extrude(rib, -1.4f, 1.4f, Along::Z).Around(12, Along::Y));

	// A cast-on boss under the anchor's pin and one round the cam's shaft.
	const Solid boss = Zoned(Cone(19, 15.6f, In + 1, Boss), Along::Y, PbrKind::AluMachined,
							 [](Vec2, Vec2 normal) { return normal.y > 0.9f; });
	const Outline pin = Pen(0, In - 3.5f)
							.To(5, In - 3.5f)
							.ArcTo({8, In}, 1.2f)
							.To(PinDia / 2, In)
							.To(PinDia / 2, ShoeZ1 - 2.8f)
							.To(PinDia / 2 - 0.7f, ShoeZ1 - 2.8f)
							.To(PinDia / 2 - 0.7f, ShoeZ1 - 1.7f)
							.To(PinDia / 2, ShoeZ1 - 1.7f)
							.To(PinDia / 2, ShoeZ1 - 0.7f)
							.To(PinDia / 2 - 0.7f, ShoeZ1)
							.To(0, ShoeZ1)
							.Close();
	const Solid anchor = Lathe(pin, Along::Y, 0, 360, 32).Moved({PivotX, 0, 0});
	// The cam is flat towards the one shoe, and round towards the other, whose end is hollow.
	constexpr float R = PinDia / 2;
	const Outline section = (Circle(PinDia) & Rectangle(30, 15, {0, -7.5f})) + Rectangle(PinDia, R, {0, R / 2});
	const Solid cam = Extrude(section.Rounded(0.8f, 0).Moved({-PivotX, 0}), Boss - 0.5f, ShoeZ1 - 1)
						  .With(Cylinder(11, In - 14, Boss + 0.6f, Along::Y, {-PivotX, 0}));
	// The cam's lever, on the inside, with the cable's clevis pin.
	const Vec2 end{-PivotX - 14, 40};
	Solid lever = SlabAcross(Hull({-PivotX, 0}, 21, end, 13), In - 9.5f, 4.5f, 0.9f);
	lever =
		lever.With(Cylinder(7, In - 17, In - 4, Along::Y, end)).With(Cylinder(9.5f, In - 13, In - 6, Along::Y, end));
	lever = lever.With(HexBody(13, In - 17.5f, In - 12, true, false).Moved({-PivotX, 0, 0}));
	Solid heads;
	for (const Vec2 place : screws)
		heads = heads.With(Cylinder(12.5f, Out - 0.1f, Out + 1, Along::Y, Vec2(0), 20)
							   .With(Extrude(Hexagon(10), Out + 0.9f, Out + 5))
							   .Moved({place.x, 0, place.y}));
	return plate.With(boss.Copies({{PivotX, 0, 0}, {-PivotX, 0, 0}}))
		.With(anchor.With(cam).With(lever).With(heads).Of(PbrKind::SteelPolished));
});

/// A casting of T section. One end is hollow and turns on the anchor's pin, the other has a flat that the cam pushes.
/// The lining is riveted on.
static const Part ShoePart("M2_Ganascia", {PbrKind::AluCast, 0.3f, 0.03f}, [] {
	constexpr float Outer = DrumR - 0.3f, Table = Outer - LiningT, Half = 52, Rim = Table - 4.5f, R = PinDia / 2 + 0.1f;
	constexpr float Web = WebT / 2, Side = ShoeW / 2, Fillet = 2.5f;
	const Outline tee = Pen(49, -Web)
							.To(Rim - Fillet, -Web)
							.ArcAbout({Rim - Fillet, -Web - Fillet}, -90)
							.To(Rim, 0.8f - Side)
							.To(Rim + 0.8f, -Side)
							.To(Table, -Side)
							.To(Table, Side)
							.To(Rim + 0.8f, Side)
							.To(Rim, Side - 0.8f)
							.To(Rim, Web + Fillet)
							.ArcAbout({Rim - Fillet, Web + Fillet}, -90)
							.To(49, Web)
							.Close();
	Solid shoe = Lathe(tee, Along::Y, 90 - Half, 90 + Half, 72).Moved({0, ShoeMiddle, 0});
	// The web runs on to both ends, with a lug for each spring.
	const Vec2 hole = SpringHole, otherHole{-SpringHole.x, SpringHole.y}, pin{PivotX, 0}, flat{-PivotX, R + 4};
	Outline web = Arc(2 * Rim - 2, 78, 12, 168) + Hull(pin, 18, {47, 20}, 18) + Hull(flat, 12, {-47, 20}, 18);
	for (const Vec2 place : {hole, otherHole}) web = web + Hull(place, 10, Engine::Normalise(place) * 48.f, 16);
	const Outline above = Rectangle(140, 60, {0, 30.5f});
	shoe += SlabAcross((web & above).Rounded(1.5f, 7), ShoeMiddle, WebT, 0.6f);
	shoe += SlabAcross((Circle(19, pin) & above).Rounded(1), ShoeMiddle, 2 * EndHalf, 0.8f);
	shoe += SlabAcross(Rectangle(14, 10.5f, flat + Vec2{0, 0.8f}).Rounded(2), ShoeMiddle, 2 * EndHalf, 0.8f);

	for (Solid::Face& face : shoe.faces) face.mapped = false; // cast, not turned

	// The rim is turned, the ends are milled, the springs' holes drilled.
	shoe = shoe.Of(PbrKind::AluMachined, [](Vec3 at, Vec3 normal) {
		const Vec2 out(at.x, at.z);
		const bool flank = std::abs(normal.y) > 0.999f && std::abs(at.y - ShoeMiddle) > EndHalf - 0.1f;
		return flank || (glm::length(out) > Table - 0.3f && glm::dot(Vec2(normal.x, normal.z), out) > 0.9f * Table);
	});
	const Outline ends = Circle(2 * R, pin) + Rectangle(50, 30, {-45, R - 15});
	const Outline lightening = Circle(6, Vec2(0), 16).Copies({Polar(45, 62), Polar(45, 90), Polar(45, 118)});
	shoe -= Extrude(Circle(3.4f, Vec2(0), 16).Copies({hole, otherHole}) + lightening + ends, ShoeZ0 - 2, ShoeZ1 + 2)
				.Of(PbrKind::AluMachined);

	Solid lining = Extrude(Arc(2 * Outer, 2 * Table, 90 - Half + 3, 90 + Half - 3), ShoeZ0 + 0.4f, ShoeZ1 - 0.4f);
	Solid holes, rivets;
	const Outline rivet({{0, -0.4f}, {3.2f, -0.4f}, {3.2f, 0.9f}, {1.4f, 1}, {0, 0}});
	const Outline upset = Dome(2.6f, -1.3f, 0).Coarse(0.1f); // their other end
	for (const float degrees : {48.f, 76.f, 104.f, 132.f})
		for (const float across : {-6.5f, 6.5f}) {
			const auto place = [&](const Solid& upright) {
				return upright.Turned(Along::Z, -90).Turned(Along::Y, -degrees).Moved({0, ShoeMiddle + across, 0});
			};
			holes = holes.With(place(Cylinder(6.6f, Table + 1.2f, Outer + 2, Along::Y, Vec2(0), 16)));
			rivets = rivets.With(place(Lathe(rivet, Along::Y, 0, 360, 12).Moved({0, Table + 1.3f, 0})))
						 .With(place(Lathe(upset, Along::Y, 0, 360, 12).Moved({0, Rim, 0})));
		}
	lining -= holes;
	return shoe.With(lining.Of(PbrKind::BrakeLining)).With(rivets.Of(PbrKind::Copper));
});

/// Hooked into both shoes beside the pin. At both ends the last turn leaves the coil in one soft curve towards the
/// middle and runs on there as the leg.
static const Part ShoeSpring("M2_Molla_Ganasce", {PbrKind::SteelZinc, 0.2f, 0.03f}, [] {
	constexpr float Thick = 1.5f, Radius = 3.2f, Body = 9.5f, Turns = 12, Height = ShoeMiddle + WebT / 2 + 0.9f;
	constexpr int Steps = 14;
	std::vector<Vec3> half =
		Wound(Radius, 0, 2 * Body / Turns, Turns / 2); // from the coil's middle to the hook, along y
	const Vec3 from{Radius, Body, 0}, along{Radius, Body + 1.2f, 4}, into{0, Body + 5.4f, 0}, to{0, Body + 8.4f, 0};
	for (int i = 1; i <= Steps; ++i) {
		const float t = float(i) / Steps, rest = 1 - t;
		half.push_back(from * (rest * rest * rest) + along * (3 * rest * rest * t) + into * (3 * rest * t * t) +
					   to * (t * t * t));
	}
	const float reach = SpringHole.y;
	std::vector<Vec3> leg = Bent({half.back(), {0, reach, 0}, {-5.5f, reach, 0}}, 1.6f);
	half.insert(half.end(), leg.begin() + 1, leg.end());
	// The other half is the same, turned over: both hooks point the same way.
	std::vector<Vec3> path;
	for (size_t i = half.size(); i-- > 1;) path.push_back({half[i].x, -half[i].y, -half[i].z});
	path.insert(path.end(), half.begin(), half.end());
	for (Vec3& point : path) point = Vec3{SpringHole.x, Height, 0} + Vec3{point.z, point.x, point.y};
	return Wire(Thick, path);
});

// The drum's face, drawn along z: it rises from the hub to the flat that the wheel is bolted to.
constexpr float DrumHubZ = DrumWebZ1 + 3.4f, WheelSeatZ = DrumWebZ1 + 8.5f, StudR = 54;
constexpr int Studs = 5;

/// Turned inside, on its face and over the tips of its fins.
static Solid DrumBlank() {
	constexpr float Root = DrumR + 4.5f, Tip = DrumR + 11.5f, Bore = 12, FinPitch = 8.6f;
	constexpr int Fins = 4;
	Pen line(Bore, WheelSerrZ0);
	line.To(17, WheelSerrZ0).To(20, DrumWebZ0).To(DrumR, DrumWebZ0).To(DrumR, DrumOpenZ);
	for (int i = 0; i < Fins; ++i) {
		const float from = DrumOpenZ + FinPitch * float(i);
		if (i > 0) line.To(Root, from - 1);
		line.To(Tip, from).To(Tip, from + 3).To(Root, from + 4);
	}
	line.To(Root - 0.5f, WheelSeatZ - 2)
		.To(Root - 2.5f, WheelSeatZ)
		.To(45, WheelSeatZ)
		.To(23, DrumHubZ)
		.To(17, DrumHubZ)
		.To(15.5f, DrumWebZ1)
		.To(Bore, DrumWebZ1);
	return Zoned(Lathe(line.Close(), Along::Z, 0, 360, 70), Along::Z, PbrKind::AluMachined, [](Vec2 at, Vec2 normal) {
		const bool face = normal.y > 0.5f && at.y > DrumWebZ1 - 0.1f, lined = normal.x < -0.9f;
		return face || lined || at.x > Tip - 0.2f || at.y < DrumOpenZ + 0.1f;
	});
}

/// Too far from the eye to need a true thread: rings stand in for it.
static Solid WheelStud() {
	constexpr float R = 4, Pitch = 1.6f, Plain = WheelSeatZ + 3;
	constexpr int Rings = 5;
	Pen line(0, WheelSeatZ - 1);
	line.To(R, WheelSeatZ - 1);
	for (int i = 0; i < Rings; ++i)
		line.To(R, Plain + Pitch * float(i)).To(R - 0.8f, Plain + Pitch * (float(i) + 0.5f));
	return Lathe(line.To(0, line.ring.back().y).Close(), Along::Z, 0, 360, 12);
}

/// A dark casting with fins round it and spokes on its face, the hub serrated like the axle. The wheel goes on its five
/// studs.
static const Part DrumPart("M2_Tamburo", {PbrKind::CastIron, 0.45f}, [] {
	const Outline spokes =
		Rectangle(70, 4.4f, {35, 0}).Around(2 * Studs) + Hull({StudR, 0}, 17, {70, 0}, 24).Around(Studs);
	const Solid pockets = Raised((Washer(118, 46) - spokes).Rounded(3, 0), WheelSeatZ + 5, DrumWebZ1 - 1.5f, 2);
	const Solid hub =
		Extrude(Circle(25) - Serrated(20.1f, 18.3f, WheelSerrations), WheelSerrZ0 + 0.2f, DrumWebZ1 - 0.2f, Along::Z);
	const Solid studs = WheelStud().Moved({StudR, 0, 0}).Around(Studs, Along::Z);
	return OnShaft((DrumBlank() - pockets).With(hub.With(studs).Of(PbrKind::AluMachined)), Vec2(0));
});

/// Castle nut: the cotter pin goes through two of its slots.
static const Part AxleNut("M2_Dado_Ruota_M16", {PbrKind::SteelZinc, 0.3f}, [] {
	const Outline crown =
		Pen(0, NutHexZ - 1.5f).To(11, NutHexZ - 1.5f).To(11, NutEndZ - 0.9f).To(10.1f, NutEndZ).To(0, NutEndZ).Close();
	Solid nut = HexBody(24, DrumWebZ1, NutHexZ, true, true) + Lathe(crown);
	const Outline bore = Pen(0, DrumWebZ1 - 1)
							 .To(9.4f, DrumWebZ1 - 1)
							 .To(8.2f, DrumWebZ1 + 0.3f)
							 .To(8.2f, NutEndZ + 1)
							 .To(0, NutEndZ + 1)
							 .Close();
	Solid drill = Lathe(bore, Along::Y, 0, 360, 28); // corner by corner as the thread
	for (Solid::Face& face : drill.faces) face.keep = true;
	nut -= drill;
	nut -= Extrude(Rectangle(20, CotterDia + 0.4f, {12, 0}).Around(6, 30), CotterZ - CotterDia / 2 - 0.2f, NutEndZ + 1);
	return nut.With(InnerThread(16, 1.25f, DrumWebZ1 + 1, NutHexZ));
});

/// Two half-round legs, flat against flat, out of one wire whose middle is the eye. One is bent over the axle's end,
/// the other down along the nut.
static const Part Cotter("M2_Coppiglia", {PbrKind::SteelZinc, 0.05f, 0.004f}, [] {
	constexpr float Flat = 0.08f, Eye = 11, EyeR = 2.7f, NeckR = 8.5f;
	std::vector<Vec3> path =
		Bent({{0, CotterZ + 8, -14.5f}, {0, CotterZ + Flat, -12.6f}, {0, CotterZ + Flat, Eye}}, 3.2f);
	// The legs part in a wide bend that runs into the eye's circle.
	const float middle = Eye + std::sqrt((NeckR + EyeR) * (NeckR + EyeR) - (NeckR + Flat) * (NeckR + Flat));
	const float parted = std::asin((middle - Eye) / (NeckR + EyeR)) * Engine::RadToDeg;
	constexpr int NeckSteps = 5, EyeSteps = 22;
	std::vector<Vec2> eye; // as (z, y)
	for (int i = 1; i < NeckSteps; ++i)
		eye.push_back(Vec2{Eye, Flat + NeckR} + Polar(NeckR, -90 + parted * float(i) / NeckSteps));
	for (int i = 0; i <= EyeSteps; ++i)
		eye.push_back(Vec2{middle, 0} + Polar(EyeR, (90 + parted) * (1 - 2 * float(i) / EyeSteps)));
	for (int i = NeckSteps; --i > 0;) eye.push_back(eye[size_t(i - 1)] * Vec2{1, -1});
	for (const Vec2 point : eye) path.push_back({0, CotterZ + point.y, point.x});
	const std::vector<Vec3> other =
		Bent({{0, CotterZ - Flat, Eye}, {0, CotterZ - Flat, -12.4f}, {0, CotterZ - 6.5f, -18.9f}}, 4);
	path.insert(path.end(), other.begin(), other.end());
	Outline::Ring half;
	for (int i = 0; i <= 10; ++i) half.push_back(Polar(CotterDia / 2, 180 * float(i) / 10));
	SweepOptions flat;
	flat.side = Engine::Right;
	return Sweep(Outline(half).Rounded(0.35f), path, flat);
});

} // namespace Torvella::Models
