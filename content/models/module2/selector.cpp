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
static const Part Rod("M2_Asta_Selettore", {PbrKind::SteelPolished, 0.3f}, [] {
	constexpr float R = SelectorRodDia / 2, BushR = 13.5f;
	const float shoulder = GearCentreZ(CruciformGear) + CruciformT / 2 + 0.05f;
	const Outline profile = Pen(0, shoulder - 0.4f)
								.To(3, shoulder - 0.4f)
								.To(3, shoulder)
								.To(R, shoulder)
								.To(R, ForkZ0)
								.To(4, ForkZ0)
								.To(4, ForkZ1)
								.To(R, ForkZ1)
								.To(R, ForkZ1 + 4)
								.To(0, ForkZ1 + 4)
								.Close();
	const Solid bush = Extrude(Washer(2 * BushR, 2 * R + 0.1f), SpacerZ0, SpacerZ1).Of(PbrKind::Brass);
	const Solid seal =
		ShaftSeal(2 * BushR, 37, SealWheelZ1 - SealWheelZ0).Mirrored(Along::Y).Moved({0, SealWheelZ1, 0});
	return Lathe(profile).With(bush).With(seal).With(
		Thread(7, 1, shoulder - CruciformT - 1, shoulder).Mirrored(Along::X));
});

static const Part Rocker("M2_Bilanciere", {PbrKind::SteelZinc, 0.3f}, [] {
	const Vec2 tail = Vec2(Pivot) - Vec2{17, 0};
	const Outline arm = (Hull(Vec2(Pivot), 11, Wheel, 17) + Hull(Vec2(Pivot), 11, tail, 13) -
						 Rectangle(40, 8.3f, Wheel + Vec2{20, 0}) - Circle(8.3f, Wheel))
							.Rounded(0.8f, 0.3f);
	Solid rocker = Extrude(arm - Circle(5, tail), ForkZ0 + 0.2f, ForkZ1 - 0.2f, Along::Z);
	// Hub on the box's pin, and the toe that reaches down to the detent.
	rocker += Cylinder(11, -5.5f, 5.5f).Moved(Pivot);
	rocker += Block({Pivot.x - ToeHalf, Pivot.y - 4, DetentZ - 3.5f}, {Pivot.x + ToeHalf, Pivot.y + 4, Pivot.z});
	rocker -= Cylinder(6, -20, 20).Moved(Pivot).Of(PbrKind::SteelPolished);
	return InEngine(rocker - Ball(BallDia + 0.1f, {BallX, Pivot.y, DetentZ}).Of(PbrKind::SteelPolished));
});

/// Two ears carry the rocker's pin; the cables come in through their adjusters.
static const Part Box("M2_Scatola_Selettore", {PbrKind::AluCast, 0.4f}, [] {
	const Vec2 middle = SelBoxXY;
	constexpr float Left = -91, Right = -60, HalfY = 9, CableX = -83;
	const Lump body =
		Brick({Left + 2, middle.y - HalfY + 2, SelBoxZ0 + 2}, {Right - 2, middle.y + HalfY - 2, SelBoxZ1 - 2})
			.Rounded(2);
	std::vector<Lump> lumps{body};
	const Outline ear = Hull({Pivot.z, Pivot.x}, 10, {SelBoxZ1 - 5, Pivot.x}, 13); // as (z, x)
	for (const float side : {1.f, -1.f}) {
		const Outline seen = Outline(ear).Turned(90).MirroredX(); // as (x, z)
		lumps.push_back(
			Prism(seen.Grown(-0.8f), middle.y + side * 7.5f - 0.7f, middle.y + side * 7.5f + 0.7f).Rounded(0.8f));
	}
	for (const float x : {CableX, CableX + 12})
		lumps.push_back(Bar({x, middle.y - HalfY + 3, 44}, {x, middle.y - HalfY - 4, 44}, 10, 10));
	Solid box = Cast(Melt(lumps, 1.5f), 0.8f);
	box -= Block({Pivot.x - ToeHalf - 2, middle.y - 4.6f, 39}, {Pivot.x + ToeHalf + 2, middle.y + 4.6f, 60})
			   .Of(PbrKind::AluMachined);
	box -= Cylinder(BallDia + 0.2f, -89, -60, Along::X, {DetentZ, middle.y}).Of(PbrKind::AluMachined);
	const Solid pin =
		Cylinder(5.9f, middle.y - 9.6f, middle.y + 9.6f).Moved({Pivot.x, 0, Pivot.z}).Of(PbrKind::SteelPolished);
	Solid adjusters;
	for (const float x : {CableX, CableX + 12}) {
		const Solid screw = Thread(6, 1, 0, 12).With(HexBody(8, 4, 7)).With(Cylinder(5, 12, 15)).Of(PbrKind::Brass);
		adjusters = adjusters.With(screw.Turned(Along::X, 180).Moved({x, middle.y - HalfY - 8, 44}));
	}
	return InEngine(box.With(pin).With(adjusters));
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
