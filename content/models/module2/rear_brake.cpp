#include "shafts.h"

/// Rear drum brake. Own y runs outwards along the axle; plate and shoes have the anchor pin towards +x, the cam towards
/// −x.
namespace Torvella::Models {

using namespace EngineModule2Spec;

namespace {

constexpr float DrumR = DrumInnerDia / 2, PivotX = 46, CamThick = 10;
constexpr float ShoeZ1 = ShoeZ0 + ShoeW, ShoeMiddle = ShoeZ0 + ShoeW / 2, WebT = 5;
constexpr Vec2 SpringHole{31, 20}; // in the shoe, as (x, z)
constexpr float NutHexZ = 162, NutEndZ = 168.5f, CotterZ = 165.6f;

/// From the engine's (x, y) to the plate's own (x, z).
Vec2 OnPlate(Vec2 inEngine) { return {inEngine.y - Wheel.y, -(inEngine.x - Wheel.x)}; }

} // namespace

static const Part PlatePart("M2_Piatto_Portaganasce", {PbrKind::SteelZinc, 0.35f}, [] {
	constexpr float In = BrakePlateZ0, Out = BrakePlateZ1, Rim = 67;
	const Outline pressed = Pen(15, In)
								.To(42, In)
								.To(45, In - 2)
								.To(56, In - 2)
								.To(59, In)
								.To(Rim, In)
								.To(Rim, Out)
								.To(57.8f, Out)
								.To(55, Out - 2)
								.To(46, Out - 2)
								.To(43, Out)
								.To(15, Out)
								.Close();
	std::vector<Vec2> screws;
	for (const Vec2 place : BrakeFootScrews()) screws.push_back(OnPlate(place));
	Solid plate =
		Lathe(pressed) - Extrude(Circle(6.5f).Copies(screws) + Slot({20, 48}, {-4, 52}, 9), In - 10, Out + 10);

	const Solid anchor = Extrude(Rectangle(13, CamThick - 0.2f, {PivotX, 0}).Rounded(2), Out - 3, ShoeZ1 - 1)
							 .With(Cylinder(15, In - 4, Out - 2.5f, Along::Y, {PivotX, 0}));
	const Solid cam = Extrude(Rectangle(12, CamThick - 0.2f, {-PivotX, 0}).Rounded(2), Out + 1, ShoeZ1 - 1)
						  .With(Cylinder(11, In - 14, Out + 1.5f, Along::Y, {-PivotX, 0}));
	const Solid guide = Extrude(Washer(18, 11.1f, {-PivotX, 0}), In - 6, Out + 0.5f);
	// The cam's lever, on the inside, with the cable's clevis pin.
	const Vec2 end{-PivotX - 14, 40};
	Solid lever = Extrude(Hull({-PivotX, 0}, 19, end, 11), In - 12, In - 7.5f);
	lever = lever.With(Cylinder(7, In - 17, In - 4, Along::Y, end))
				.With(HexBody(13, In - 17.5f, In - 12).Moved({-PivotX, 0, 0}));
	Solid heads;
	for (const Vec2 place : screws)
		heads = heads.With(HexBody(10, Out, Out + 4, false, true).Moved({place.x, 0, place.y}));
	return plate.With(anchor.Of(PbrKind::SteelPolished))
		.With(cam.Of(PbrKind::SteelPolished))
		.With(guide)
		.With(lever.Of(PbrKind::SteelBlack))
		.With(heads.Of(PbrKind::SteelBlack));
});

/// The same casting serves on both sides: both its ends are flat, for the anchor and for the cam.
static const Part ShoePart("M2_Ganascia", {PbrKind::AluCast, 0.35f}, [] {
	constexpr float Outer = DrumR - 0.3f, Table = Outer - LiningT, Half = 52;
	const Outline pads =
		Rectangle(13, 8.5f, {PivotX, CamThick / 2 + 4.25f}) + Rectangle(13, 8.5f, {-PivotX, CamThick / 2 + 4.25f});
	const Outline lugs = Circle(11, SpringHole) + Circle(11, {-SpringHole.x, SpringHole.y}) +
						 Hull(SpringHole, 9, {42, 26}, 9) + Hull({-SpringHole.x, SpringHole.y}, 9, {-42, 26}, 9);
	const Outline arc = Arc(2 * Table - 3, 2 * Table - 21, 11, 169);
	const Outline web = (arc + pads + lugs).Rounded(1.2f, 3) -
						Circle(3.4f).Copies({SpringHole, {-SpringHole.x, SpringHole.y}}) -
						Arc(101, 85, 68, 112).Rounded(3);
	Solid shoe = Extrude(web, ShoeMiddle - WebT / 2, ShoeMiddle + WebT / 2);
	shoe += Extrude(pads.Rounded(1), ShoeMiddle - 7, ShoeMiddle + 7).Of(PbrKind::AluMachined);
	shoe += Extrude(Arc(2 * Table, 2 * Table - 6, 90 - Half, 90 + Half), ShoeZ0, ShoeZ1);
	const Solid lining = Extrude(Arc(2 * Outer, 2 * Table, 90 - Half + 2, 90 + Half - 2), ShoeZ0 + 0.4f, ShoeZ1 - 0.4f);
	return shoe.With(lining.Of(PbrKind::BrakeLining));
});

/// Hooked into both shoes beside the pin.
static const Part ShoeSpring("M2_Molla_Ganasce", {PbrKind::SteelZinc, 0.1f}, [] {
	constexpr float Thick = 1.5f, Radius = 3.2f, Body = 11, Turns = 11, Height = ShoeMiddle + WebT / 2 + 0.9f;
	const float x = SpringHole.x, z = SpringHole.y;
	std::vector<Vec3> path{
		{x, Height - 5.5f, -z}, {x, Height - 1.2f, -z}, {x, Height, -z + 1.2f}, {x, Height, -Body - 1.5f}};
	const int steps = int(Turns * 14);
	for (int i = 0; i <= steps; ++i) {
		const float turn = float(i) / 14;
		const Vec2 across = Polar(Radius, 360 * turn);
		path.push_back({x + across.x, Height + across.y, -Body + 2 * Body * turn / Turns});
	}
	for (const Vec3 point :
		 {Vec3{x, Height, Body + 1.5f}, {x, Height, z - 1.2f}, {x, Height - 1.2f, z}, {x, Height - 5.5f, z}})
		path.push_back(point);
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
		line.To(Out, from).To(Fin, from).To(Fin, from + 2.6f).To(Out, from + 2.6f);
	}
	line.To(Out, DrumWebZ1 - 5).To(Out - 5, DrumWebZ1).To(15, DrumWebZ1);
	Solid drum = Lathe(line.Close(), Along::Y, 0, 360, 48);
	// Ribs on the face, a seat for the wheel round every stud.
	const Outline rib = Rectangle(31, 3.2f, {44.5f, 0}),
				  ribs = rib.Around(Studs, 18) + rib.Around(Studs, 36) + rib.Around(Studs, 54);
	drum +=
		Extrude((ribs + Circle(17).Copies(OnCircle(Studs, StudR))).Rounded(0.8f, 0), DrumWebZ1 - 1, DrumWebZ1 + 2.6f);

	const Outline iron = Outline({{DrumR, DrumOpenZ + 0.3f},
								  {DrumR + Liner, DrumOpenZ + 0.3f},
								  {DrumR + Liner, DrumWebZ0 - 1.5f},
								  {DrumR, DrumWebZ0 - 1.5f}});
	const Solid liner = Lathe(iron, Along::Y, 0, 360, 48).Of(PbrKind::IronMachined);
	const Outline bore = Circle(31) - Serrated(20.1f, 18.3f, WheelSerrations);
	const Solid hub = Extrude(bore, WheelSerrZ0, DrumWebZ1).Of(PbrKind::SteelPolished);
	Solid studs;
	for (const Vec2 place : OnCircle(Studs, StudR))
		studs = studs.With(Thread(8, 1.25f, DrumWebZ1 + 8, DrumWebZ1 + 18)
							   .With(Cylinder(7.9f, DrumWebZ1, DrumWebZ1 + 8.2f))
							   .With(Extrude(Hexagon(13), DrumWebZ0 - 3, DrumWebZ0 + 0.2f))
							   .Moved({place.x, 0, place.y}));
	return drum.With(liner).With(hub).With(studs.Of(PbrKind::SteelZinc));
});

/// Castle nut: the cotter pin goes through two of its slots.
static const Part AxleNut("M2_Dado_Ruota_M16", {PbrKind::SteelZinc, 0.3f}, [] {
	Solid nut = HexBody(24, DrumWebZ1, NutHexZ, true, true) + Cylinder(22, NutHexZ - 1.5f, NutEndZ);
	const Outline bore = Pen(0, DrumWebZ1 - 1)
							 .To(9.4f, DrumWebZ1 - 1)
							 .To(7.7f, DrumWebZ1 + 1)
							 .To(7.7f, NutEndZ + 1)
							 .To(0, NutEndZ + 1)
							 .Close();
	nut -= Lathe(bore);
	nut -= Extrude(Rectangle(20, 4.4f, {12, 0}).Around(6, 30), NutHexZ + 0.8f, NutEndZ + 1);
	return nut.With(InnerThread(16, 1.25f, DrumWebZ1 + 1, NutHexZ));
});

/// One leg is bent over the axle's end, the other down along the nut.
static const Part Cotter("M2_Coppiglia", {PbrKind::SteelZinc, 0.08f}, [] {
	constexpr float Thick = 1.7f, Gap = Thick / 2, Eye = 13.5f;
	std::vector<Vec3> path{{0, CotterZ + 8, -13.5f},
						   {0, CotterZ + 4, -13.2f},
						   {0, CotterZ + 1.6f, -12.4f},
						   {0, CotterZ + Gap, -10.5f},
						   {0, CotterZ + Gap, Eye - 2}};
	for (int i = 0; i <= 12; ++i) {
		const float turn = -50 + 280 * float(i) / 12;
		path.push_back({0, CotterZ + 2.6f * std::cos(turn * Engine::DegToRad),
						Eye + 2.2f + 2.6f * std::sin(turn * Engine::DegToRad)});
	}
	for (const Vec3 point : {Vec3{0, CotterZ - Gap, Eye - 2},
							 {0, CotterZ - Gap, -10.5f},
							 {0, CotterZ - 1.8f, -12.6f},
							 {0, CotterZ - 8, -13.4f}})
		path.push_back(point);
	return Wire(Thick, path);
});

} // namespace Torvella::Models
