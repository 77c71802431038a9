#include "cast.h"
#include "shafts.h"

/// Gear selector: cables turn the rocker on its box, its fork pushes the rod, and that the cruciform from gear to gear.
namespace Torvella::Models {

using namespace EngineModule2Spec;

namespace {

constexpr float ForkZ0 = 57, ForkZ1 = 61; // the rod's groove, outside the crankcase
constexpr Vec3 Pivot{-70, SelBoxXY.y, (ForkZ0 + ForkZ1) / 2};
constexpr float DetentZ = 44, ToeHalf = 3, BallDia = 6;
constexpr float BallX = Pivot.x - ToeHalf - BallDia / 2 + 0.7f; // the first ball lies in a notch of the rocker's toe

Solid InEngine(const Solid& inEngine) { return OnShaft(inEngine, Wheel); }

} // namespace

/// Slides in a bush with its seal. Its thread is left-handed, so that turning gears cannot undo it.
static const Part Rod("M2_Asta_Selettore", {PbrKind::SteelPolished, 0.25f}, [] {
	constexpr float R = SelectorRodDia / 2, BushR = 13.5f, Top = ForkZ1 + 4;
	const float shoulder = GearCentreZ(CruciformGear) + CruciformT / 2 + 0.05f;
	const Outline profile = Pen(0, shoulder - 0.4f)
								.To(3, shoulder - 0.4f)
								.To(3, shoulder)
								.To(R - 1.2f, shoulder)
								.To(R, shoulder + 1.2f)
								.To(R, ForkZ0 - 0.8f)
								.To(R - 0.8f, ForkZ0)
								.To(4, ForkZ0)
								.To(4, ForkZ1)
								.To(R - 0.6f, ForkZ1)
								.To(R, ForkZ1 + 0.6f)
								.To(R, Top - 1.2f)
								.To(R - 1.2f, Top)
								.To(2.2f, Top)
								.To(0, Top - 1.5f) // centred for the lathe
								.Close();
	// A spanner holds the rod by two flats while the cruciform is screwed on.
	const Solid flats = Block({R - 0.9f, 24, -10}, {10, 34, 10}).With(Block({-10, 24, -10}, {0.9f - R, 34, 10}));
	const Outline sleeve = Pen(R + 0.05f, SpacerZ0)
							   .To(BushR - 0.8f, SpacerZ0)
							   .To(BushR, SpacerZ0 + 0.8f)
							   .To(BushR, SpacerZ1 - 0.8f)
							   .To(BushR - 0.8f, SpacerZ1)
							   .To(BushR - 3.5f, SpacerZ1)
							   .To(BushR - 4.1f, SpacerZ1 - 1)
							   .To(R + 1.6f, SpacerZ1 - 1)
							   .To(R + 0.05f, SpacerZ1 - 2.2f)
							   .Close();
	const Solid seal =
		ShaftSeal(2 * BushR, 37, SealWheelZ1 - SealWheelZ0).Mirrored(Along::Y).Moved({0, SealWheelZ1, 0});
	return (Lathe(profile) - flats)
		.With(Lathe(sleeve).Of(PbrKind::Brass))
		.With(seal)
		.With(Thread(7, 1, shoulder - CruciformT - 1, shoulder).Mirrored(Along::X));
});

/// Forged: an arm with a fork for the rod, an eye for the cable, and a toe that reaches down to the detent.
static const Part Rocker("M2_Bilanciere", {PbrKind::SteelZinc, 0.25f, 0.03f}, [] {
	const Vec2 pivot(Pivot), tail = pivot - Vec2{17, 0};
	constexpr float Low = ForkZ0 + 0.2f, High = ForkZ1 - 0.2f;
	std::vector<Lump> lumps;
	lumps.push_back(SoftPrism(Hull(pivot, 11, Wheel, 17), Low, High, 0.8f, Along::Z));
	lumps.push_back(SoftPrism(Hull(pivot, 11, tail, 13), Low, High, 0.8f, Along::Z));
	lumps.push_back(SoftPrism(Circle(12), -5.5f, 5.5f, 0.6f).Moved(Pivot));
	lumps.push_back(Brick({Pivot.x - ToeHalf + 0.8f, Pivot.y - 3.2f, DetentZ - 2.7f},
						  {Pivot.x + ToeHalf - 0.8f, Pivot.y + 3.2f, Pivot.z})
						.Rounded(0.8f));
	Solid rocker = Cast(Melt(lumps, 1.5f), 0.7f);
	// A shallow panel makes the long arm light, the fork's jaws are milled.
	const Vec2 way = Engine::Normalise(Wheel - pivot);
	const Outline panel = Hull(pivot + way * 14.f, 5, Wheel - way * 17.f, 8);
	rocker -= Extrude(panel, High - 0.9f, High + 5, Along::Z);
	rocker -= Extrude(Circle(8.3f, Wheel) + Rectangle(40, 8.3f, Wheel + Vec2{20, 0}), Low - 5, High + 5, Along::Z)
				  .Of(PbrKind::SteelPolished);
	rocker -= Cylinder(5, Low - 5, High + 5, Along::Z, tail);
	rocker -= Cylinder(6, -20, 20).Moved(Pivot).Of(PbrKind::SteelPolished);
	return InEngine(rocker - Ball(BallDia + 0.1f, {BallX, Pivot.y, DetentZ}).Of(PbrKind::SteelPolished));
});

/// A die casting, held by four screws. Two ears carry the rocker's pin; the cables come in through their adjusters; a
/// plug closes the bore with the detent's balls and spring.
static const Part Box("M2_Scatola_Selettore", {PbrKind::Nickel, 0.3f, 0.04f}, [] {
	const Vec2 middle = SelBoxXY;
	constexpr float Left = -91, Right = -60, HalfY = 9, CableX = -83, Lid = SelBoxZ1 - 2.5f;
	std::vector<Lump> lumps;
	const Outline plan = Rectangle(Right - Left, 2 * HalfY, {(Left + Right) / 2, middle.y}).Rounded(3.5f);
	lumps.push_back(SoftPrism(plan.Grown(-1), SelBoxZ0 + 1, Lid, 1, Along::Z));
	lumps.push_back(SoftPrism(plan, SelBoxZ0, SelBoxZ0 + 3, 0.8f, Along::Z)); // its foot
	// A tunnel for the detent, with a boss at its plug.
	lumps.push_back(Bar({Left + 5, middle.y, DetentZ + 1.5f}, {Right - 5, middle.y, DetentZ + 1.5f}, 10, 10));
	const Outline ear = Hull({Pivot.z, Pivot.x}, 11, {Lid - 4, Pivot.x}, 17); // as (z, x)
	for (const float side : {1.f, -1.f}) {
		const Outline seen = Outline(ear).Turned(90).MirroredX(); // as (x, z)
		lumps.push_back(
			Prism(seen.Grown(-0.8f), middle.y + side * 7.8f - 0.7f, middle.y + side * 7.8f + 0.7f).Rounded(0.8f));
	}
	for (const float x : {CableX, CableX + 12})
		lumps.push_back(SoftPrism(Circle(10.5f, {x, 44}), middle.y - HalfY - 4, middle.y - HalfY + 4, 0.8f));
	Solid box = Cast(Melt(lumps, 1.2f), 0.7f);
	box -= Block({-120, -200, SelBoxZ0 - 5}, {0, 0, SelBoxZ0}).Of(PbrKind::AluMachined);
	box -= Block({Pivot.x - ToeHalf - 2, middle.y - 4.6f, 39}, {Pivot.x + ToeHalf + 2, middle.y + 4.6f, 60})
			   .Of(PbrKind::AluMachined);
	box -= Cylinder(BallDia + 0.2f, -89, -50, Along::X, {DetentZ, middle.y}).Of(PbrKind::AluMachined);

	// The rocker's pin has a head on one side and a clip's groove on the other.
	const Outline pinLine = Pen(0, -11.2f)
								.To(4, -11.2f)
								.To(4.4f, -10.8f)
								.To(4.4f, -9.2f)
								.To(2.95f, -9.2f)
								.To(2.95f, 9.4f)
								.To(2.4f, 9.4f)
								.To(2.4f, 10.2f)
								.To(2.95f, 10.2f)
								.To(2.95f, 10.8f)
								.To(2.5f, 11.3f)
								.To(0, 11.3f)
								.Close();
	const Solid clip = Lathe(Rectangle(2.2f, 0.7f, {3.5f, 9.8f}), Along::Y, 40, 320);
	const Solid pin = Lathe(pinLine).Of(PbrKind::SteelPolished).With(clip.Of(PbrKind::SteelBlack));
	const Solid plug = Cylinder(9, Right - 1.5f, Right + 0.8f, Along::X, {DetentZ, middle.y}) -
					   Block({Right - 0.3f, middle.y - 0.8f, 30}, {Right + 5, middle.y + 0.8f, 60});
	Solid small = plug.Of(PbrKind::SteelZinc).With(pin.Moved({Pivot.x, middle.y, Pivot.z}));
	for (const float x : {Left + 4.2f, Right - 4.2f})
		for (const float y : {middle.y - HalfY + 4, middle.y + HalfY - 4}) {
			const Solid screw = HexBody(5.5f, Lid - 0.2f, Lid + 2.2f, false, true, Along::Z);
			small = small.With(screw.Of(PbrKind::SteelZinc).Moved({x, y, 0}));
		}
	for (const float x : {CableX, CableX + 12}) {
		const Solid screw = Thread(6, 1, -2, 12)
								.With(HexBody(8, 0, 3))          // its lock nut
								.With(HexBody(8, 9, 13))         // where it is turned
								.With(Cone(6.5f, 5, 13, 15.5f)); // where the cable's sheath ends
		small = small.With(screw.Of(PbrKind::Brass).Turned(Along::X, 180).Moved({x, middle.y - HalfY - 4, 44}));
	}
	return InEngine(box.With(small));
});

static const Part DetentSpring("M2_Molla_Scatto", {PbrKind::SteelPolished, 0.06f}, [] {
	constexpr float Length = SelDetentStep - BallDia + 1.8f; // the balls reach into its ends
	const Solid spring = CoilSpring({0.8f, 4.4f, Length, 3.5f});
	return InEngine(spring.Turned(Along::Z, 90).Moved({BallX - (SelDetentStep - Length) / 2, Pivot.y, DetentZ}));
});
static const Part DetentBall("M2_Sfera_Scatto", {PbrKind::SteelPolished, 0.1f}, [] {
	return InEngine(Ball(BallDia, {BallX, Pivot.y, DetentZ}));
});

} // namespace Torvella::Models
