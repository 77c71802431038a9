#include "raised.h"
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

/// A dish pressed from sheet with a bead round it. The shoes turn on its round pin and are spread by the cam.
static const Part PlatePart("M2_Piatto_Portaganasce", {PbrKind::Nickel, 0.6f, 0.02f}, [] {
	constexpr float In = BrakePlateZ0, Out = BrakePlateZ1, Rim = 67, Boss = ShoeMiddle - EndHalf - 0.3f;
	const Outline pressed = Pen(15, In)
								.To(49, In)
								.To(51.2f, In - 2.2f)
								.To(56.8f, In - 2.2f)
								.To(59, In)
								.To(Rim, In)
								.To(Rim, Out)
								.To(58, Out)
								.To(55.8f, Out - 2.2f)
								.To(52.2f, Out - 2.2f)
								.To(50, Out)
								.To(20.5f, Out)
								.To(19, Out + 1.5f)
								.To(19, Out + 3)
								.To(15, Out + 3)
								.Close();
	std::vector<Vec2> screws;
	for (const Vec2 place : BrakeFootScrews()) screws.push_back(OnPlate(place));
	const Outline window = Slot(Polar(50, 78), Polar(50, 84), 8); // to see how much lining is left
	Solid plate =
		Lathe(pressed, Along::Y, 0, 360, 72) - Extrude(Circle(6.5f).Copies(screws) + window, In - 10, Out + 10);

	// A cast-on boss under the anchor's pin and one round the cam's shaft.
	const auto boss = [&](float bore) {
		return Lathe(Pen(bore, Out - 1)
						 .To(17, Out - 1)
						 .To(17, Out)
						 .ArcAbout({17, Out + 3.5f}, -60)
						 .To(11.5f, Boss - 1)
						 .To(10.5f, Boss)
						 .To(bore, Boss)
						 .Close(),
					 Along::Y, 0, 360, 40);
	};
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
		heads = heads.With(Cylinder(12.5f, Out - 0.1f, Out + 1)
							   .With(HexBody(10, Out + 0.9f, Out + 5, false, true))
							   .Moved({place.x, 0, place.y}));
	return plate.With(anchor.Of(PbrKind::SteelPolished))
		.With(cam.Of(PbrKind::SteelPolished))
		.With(boss(R + 0.05f).Moved({PivotX, 0, 0}))
		.With(boss(5.55f).Moved({-PivotX, 0, 0}))
		.With(lever.Of(PbrKind::SteelBlack))
		.With(heads.Of(PbrKind::SteelZinc));
});

/// A casting of T section. One end is hollow and turns on the anchor's pin, the other has a flat that the cam pushes.
/// The lining is riveted on.
static const Part ShoePart("M2_Ganascia", {PbrKind::AluCast, 0.3f, 0.03f}, [] {
	constexpr float Outer = DrumR - 0.3f, Table = Outer - LiningT, Half = 52, Rim = Table - 4.5f, R = PinDia / 2 + 0.1f;
	constexpr float Web = WebT / 2, Side = ShoeW / 2, Fillet = 2.5f;
	const Outline tee = Pen(44, -Web)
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
							.To(44, Web)
							.Close();
	Solid shoe = Lathe(tee, Along::Y, 90 - Half, 90 + Half, 30).Moved({0, ShoeMiddle, 0});
	// The web runs on to both ends, with a lug for each spring.
	const Vec2 hole = SpringHole, otherHole{-SpringHole.x, SpringHole.y}, pin{PivotX, 0}, flat{-PivotX, R + 4};
	Outline web = Arc(2 * Rim - 2, 85, 12, 168) + Hull(pin, 18, {47, 20}, 18) + Hull(flat, 12, {-47, 20}, 18);
	for (const Vec2 place : {hole, otherHole}) web = web + Hull(place, 10, Engine::Normalise(place) * 48.f, 16);
	const Outline above = Rectangle(140, 60, {0, 30.5f});
	shoe += SlabAcross((web & above).Rounded(1.5f, 7), ShoeMiddle, WebT, 0.6f);
	shoe += SlabAcross((Circle(19, pin) & above).Rounded(1), ShoeMiddle, 2 * EndHalf, 0.8f);
	shoe += SlabAcross(Rectangle(14, 10.5f, flat + Vec2{0, 0.8f}).Rounded(2), ShoeMiddle, 2 * EndHalf, 0.8f);

	for (Solid::Face& face : shoe.faces) face.mapped = false; // cast, not turned

	// The rim is turned, the ends are milled, the springs' holes drilled.
	shoe = shoe.Of(PbrKind::AluMachined, [](Vec3 at, Vec3 normal) {
		const Vec2 out(at.x, at.z);
		return glm::length(out) > Table - 0.3f && glm::dot(Vec2(normal.x, normal.z), out) > 0.9f * Table;
	});
	shoe -= Extrude(Circle(2 * R, pin), ShoeZ0 - 2, ShoeZ1 + 2).Of(PbrKind::AluMachined);
	shoe -= Block({-70, ShoeZ0 - 5, -30}, {-20, ShoeZ1 + 5, R}).Of(PbrKind::AluMachined);
	shoe -= Extrude(Circle(3.4f).Copies({hole, otherHole}), ShoeZ0, ShoeZ1).Of(PbrKind::AluMachined);

	Solid lining = Extrude(Arc(2 * Outer, 2 * Table, 90 - Half + 3, 90 + Half - 3), ShoeZ0 + 0.4f, ShoeZ1 - 0.4f);
	Solid holes, rivets;
	const Outline rivet = Pen(1.3f, -1).To(1.5f, 0.5f).To(2.9f, 0.9f).To(2.9f, 0).To(2.2f, -0.6f).To(2.2f, -1).Close();
	const Outline upset = Dome(2.6f, -1.3f, 0); // their other end
	for (const float degrees : {48.f, 76.f, 104.f, 132.f})
		for (const float across : {-6.5f, 6.5f}) {
			const auto place = [&](const Solid& upright) {
				return upright.Turned(Along::Z, -90).Turned(Along::Y, -degrees).Moved({0, ShoeMiddle + across, 0});
			};
			holes = holes.With(place(Cylinder(6.6f, Table + 1.2f, Outer + 2, Along::Y, Vec2(0), 16)));
			rivets = rivets.With(place(Lathe(rivet, Along::Y, 0, 360, 16).Moved({0, Table + 1.3f, 0})))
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

/// Light alloy with fins, an iron ring cast in, the hub serrated like the axle. The wheel goes on its five studs.
static const Part DrumPart("M2_Tamburo", {PbrKind::AluCast, 0.4f}, [] {
	constexpr float Liner = 3.2f, Out = DrumR + 6, Fin = DrumR + 11.5f, StudR = 41;
	constexpr int Studs = 5, Fins = 4;
	Pen line(15, DrumWebZ0 - 13);
	line.To(17, DrumWebZ0 - 13)
		.To(19, DrumWebZ0 - 2)
		.To(21, DrumWebZ0)
		.To(DrumR - 3, DrumWebZ0)
		.To(DrumR + Liner - 0.1f, DrumWebZ0 - 2)
		.To(DrumR + Liner - 0.1f, DrumOpenZ);
	for (int i = 0; i < Fins; ++i) {
		const float from = DrumOpenZ + 6.8f * float(i);
		line.To(Out, from).To(Fin, from + 0.6f).To(Fin, from + 2.8f).To(Out, from + 3.4f);
	}
	line.To(Out, DrumWebZ1 - 5).To(Out - 5, DrumWebZ1).To(15, DrumWebZ1);
	Solid drum = Lathe(line.Close(), Along::Y, 0, 360, 48);
	// Ribs on the face, one through the seat of every stud and one between any two.
	const Outline ribs = Outline({{18, -3.4f}, {61, -2.2f}, {61, 2.2f}, {18, 3.4f}}).Around(2 * Studs) + Washer(44, 32);
	const Outline raised = (ribs + Circle(17).Copies(OnCircle(Studs, StudR))).Rounded(1.6f, 3);
	drum += Extrude(raised.Coarse(0.1f), DrumWebZ1 - 1, DrumWebZ1 + 2.6f);
	const Outline iron = Outline({{DrumR, DrumOpenZ + 0.3f},
								  {DrumR + Liner, DrumOpenZ + 0.3f},
								  {DrumR + Liner, DrumWebZ0 - 1.5f},
								  {DrumR, DrumWebZ0 - 1.5f}});
	const Solid liner = Lathe(iron, Along::Y, 0, 360, 48).Of(PbrKind::IronMachined);
	const Outline bore = Circle(31) - Serrated(20.1f, 18.3f, WheelSerrations);
	const Solid hub = Extrude(bore, WheelSerrZ0, DrumWebZ1).Of(PbrKind::SteelPolished);
	Solid studs;
	for (const Vec2 place : OnCircle(Studs, StudR))
		studs = studs.With(Thread(8, 1.25f, DrumWebZ1 + 10, DrumWebZ1 + 18)
							   .With(Cylinder(7.9f, DrumWebZ1, DrumWebZ1 + 10.2f, Along::Y, Vec2(0), 20))
							   .With(Extrude(Hexagon(13), DrumWebZ0 - 3, DrumWebZ0 + 0.2f))
							   .Moved({place.x, 0, place.y}));
	return drum.With(liner).With(hub).With(studs.Of(PbrKind::SteelZinc));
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
