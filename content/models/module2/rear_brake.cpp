#include "cast.h"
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
static const Part PlatePart("M2_Piatto_Portaganasce", {PbrKind::Nickel, 0.35f}, [] {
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
	Solid plate = Lathe(pressed.Rounded(1.3f, 1.6f).Coarse(0.06f), Along::Y, 0, 360, 72) -
				  Extrude(Circle(6.5f).Copies(screws) + window, In - 10, Out + 10);

	// The anchor: a shouldered pin, riveted behind the plate, with a groove for its clip.
	const Outline pin = Pen(0, In - 3.5f)
							.To(5, In - 3.5f)
							.ArcTo({8, In}, 1.2f)
							.To(8, Out - 0.5f)
							.To(10, Out - 0.5f)
							.To(10, Boss)
							.To(PinDia / 2, Boss)
							.To(PinDia / 2, ShoeZ1 - 2.8f)
							.To(PinDia / 2 - 0.7f, ShoeZ1 - 2.8f)
							.To(PinDia / 2 - 0.7f, ShoeZ1 - 1.7f)
							.To(PinDia / 2, ShoeZ1 - 1.7f)
							.To(PinDia / 2, ShoeZ1 - 0.7f)
							.To(PinDia / 2 - 0.7f, ShoeZ1)
							.To(0, ShoeZ1)
							.Close();
	const Solid anchor = Lathe(pin).Moved({PivotX, 0, 0});
	// The cam: a shaft in its guide, with two flats where the shoes lie on it.
	const Solid cam = Extrude(Rectangle(14, PinDia, {-PivotX, 0}).Rounded(4.2f), Boss - 0.5f, ShoeZ1 - 1)
						  .With(Cylinder(11, In - 14, Boss, Along::Y, {-PivotX, 0}));
	const Outline guide = Pen(5.6f, In - 6)
							  .To(8, In - 6)
							  .To(8.6f, In - 1.5f)
							  .ArcTo({10.5f, In + 0.2f}, -0.6f)
							  .To(10.5f, Boss - 0.8f)
							  .To(5.6f, Boss - 0.8f)
							  .Close();
	// The cam's lever, on the inside, with the cable's clevis pin.
	const Vec2 end{-PivotX - 14, 40};
	Solid lever = Extrude(Hull({-PivotX, 0}, 19, end, 11), In - 12, In - 7.5f);
	lever = lever.With(Cylinder(7, In - 17, In - 4, Along::Y, end))
				.With(HexBody(13, In - 17.5f, In - 12).Moved({-PivotX, 0, 0}));
	Solid heads;
	for (const Vec2 place : screws)
		heads = heads.With(Cylinder(12.5f, Out - 0.1f, Out + 1)
							   .With(HexBody(10, Out + 0.9f, Out + 5, false, true))
							   .Moved({place.x, 0, place.y}));
	return plate.With(anchor.Of(PbrKind::SteelPolished))
		.With(cam.Of(PbrKind::SteelPolished))
		.With(Lathe(guide).Moved({-PivotX, 0, 0}))
		.With(lever.Of(PbrKind::SteelBlack))
		.With(heads.Of(PbrKind::SteelZinc));
});

/// A casting of T section: rim and web, tied by ribs. It serves on both sides, so both ends are flat: one lies on the
/// pin, the other on the cam. The lining is riveted on.
static const Part ShoePart("M2_Ganascia", {PbrKind::AluCast, 0.35f, 0.04f}, [] {
	constexpr float Outer = DrumR - 0.3f, Table = Outer - LiningT, Half = 52;
	constexpr float SeatZ = PinDia / 2 + 0.1f;
	const Vec2 hole = SpringHole, otherHole{-SpringHole.x, SpringHole.y};

	const Outline band = Arc(2 * Table - 2, 2 * Table - 20, 8, 172);
	Outline web = band;
	for (const Vec2 place : {hole, otherHole}) // a lug for the spring, tied to the web
		web = web + Hull(place, 11, Engine::Normalise(place) * 50.f, 17);
	std::vector<Lump> lumps{SoftPrism(web, ShoeMiddle - WebT / 2, ShoeMiddle + WebT / 2, 0.8f)};
	lumps.push_back(SoftPrism(Arc(2 * Table + 4, 2 * Table - 7, 90 - Half, 90 + Half), ShoeZ0, ShoeZ1, 0.8f));
	for (const float side : {PivotX, -PivotX})
		lumps.push_back(SoftPrism(Hull({side, SeatZ + 1.5f}, 11, {side, SeatZ + 8}, 13), ShoeMiddle - EndHalf,
								  ShoeMiddle + EndHalf, 1.5f));
	for (const float degrees : {48.f, 76.f, 104.f, 132.f})
		lumps.push_back(SoftPrism(Arc(2 * Table - 2, 2 * Table - 17, degrees - 1.7f, degrees + 1.7f), ShoeMiddle - 8.5f,
								  ShoeMiddle + 8.5f, 0.8f));
	Solid shoe = Cast(Melt(lumps, 2), 0.8f);

	// The rim is turned, the ends are milled, the springs' holes drilled.
	shoe -= Extrude(Circle(160) - Circle(2 * Table), ShoeZ0 - 2, ShoeZ1 + 2).Of(PbrKind::AluMachined);
	shoe -= Block({-70, ShoeZ0 - 5, -30}, {70, ShoeZ1 + 5, SeatZ}).Of(PbrKind::AluMachined);
	shoe -= Extrude(Circle(3.4f).Copies({hole, otherHole}), ShoeZ0, ShoeZ1).Of(PbrKind::AluMachined);

	Solid lining = Extrude(Arc(2 * Outer, 2 * Table, 90 - Half + 3, 90 + Half - 3), ShoeZ0 + 0.4f, ShoeZ1 - 0.4f);
	Solid holes, rivets;
	const Outline rivet = Pen(1.3f, -1).To(1.5f, 0.5f).To(2.9f, 0.9f).To(2.9f, 0).To(2.2f, -0.6f).To(2.2f, -1).Close();
	for (const float degrees : {48.f, 76.f, 104.f, 132.f})
		for (const float across : {-6.5f, 6.5f}) {
			const auto place = [&](const Solid& upright) {
				return upright.Turned(Along::Z, -90).Turned(Along::Y, -degrees).Moved({0, ShoeMiddle + across, 0});
			};
			holes = holes.With(place(Cylinder(6.6f, Table + 1.2f, Outer + 2)));
			rivets = rivets.With(place(Lathe(rivet, Along::Y, 0, 360, 16).Moved({0, Table + 1.3f, 0})));
		}
	lining -= holes;
	return shoe.With(lining.Of(PbrKind::BrakeLining)).With(rivets.Of(PbrKind::Brass));
});

/// Hooked into both shoes beside the pin. At both ends the last turn runs out into the middle, and from there the leg.
static const Part ShoeSpring("M2_Molla_Ganasce", {PbrKind::SteelZinc, 0.1f}, [] {
	constexpr float Thick = 1.5f, Radius = 3.2f, Body = 9.5f, Turns = 12, Height = ShoeMiddle + WebT / 2 + 0.9f;
	constexpr int Steps = 12;
	std::vector<Vec3> half; // from the middle of the coil to the hook, along y
	for (const Vec3 point : Wound(Radius, 0, 2 * Body / Turns, Turns / 2)) half.push_back(point);
	for (int i = 1; i <= Steps; ++i) {
		const float share = float(i) / Steps, inwards = 0.5f + 0.5f * std::cos(Engine::Pi * share);
		const Vec2 across = Polar(Radius * inwards, 180 * share);
		half.push_back({across.x, Body + 3.2f * share * share, across.y});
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
	drum += Extrude((ribs + Circle(17).Copies(OnCircle(Studs, StudR))).Rounded(0.8f, 2.5f).Coarse(0.1f), DrumWebZ1 - 1,
					DrumWebZ1 + 2.6f);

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
	nut -= Lathe(bore);
	nut -= Extrude(Rectangle(20, CotterDia + 0.4f, {12, 0}).Around(6, 30), CotterZ - CotterDia / 2 - 0.2f, NutEndZ + 1);
	return nut.With(InnerThread(16, 1.25f, DrumWebZ1 + 1, NutHexZ));
});

/// Two half-round legs, flat against flat. One is bent over the axle's end, the other down along the nut.
static const Part Cotter("M2_Coppiglia", {PbrKind::SteelZinc, 0.08f}, [] {
	constexpr float Flat = 0.04f, Eye = 12, EyeR = 2.6f;
	std::vector<Vec3> path =
		Bent({{0, CotterZ + 8, -14.5f}, {0, CotterZ + Flat, -12.6f}, {0, CotterZ + Flat, Eye}}, 2.2f);
	for (int i = 0; i <= 20; ++i) { // the eye opens out of the legs and closes into them
		const float turn = -66 + 312 * float(i) / 20;
		path.push_back({0, CotterZ + EyeR * std::cos(turn * Engine::DegToRad),
						Eye + 3.4f + EyeR * std::sin(turn * Engine::DegToRad)});
	}
	const std::vector<Vec3> other =
		Bent({{0, CotterZ - Flat, Eye}, {0, CotterZ - Flat, -12.4f}, {0, CotterZ - 6.5f, -18.9f}}, 1.8f);
	path.insert(path.end(), other.begin(), other.end());
	Outline::Ring section;
	for (int i = 0; i <= 8; ++i) section.push_back(Polar(CotterDia / 2, 180 * float(i) / 8));
	SweepOptions flat;
	flat.side = Engine::Right;
	return Sweep(Outline(section), path, flat);
});

} // namespace Torvella::Models
