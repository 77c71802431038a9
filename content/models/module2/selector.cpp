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
								.To(0, Top)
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
	// Its spring lies towards the gears, where nobody sees it.
	constexpr float SealR = 18.5f;
	const Outline seal({{BushR, SealWheelZ0 + 1},
						{SealR - 1.2f, SealWheelZ0 + 1},
						{SealR - 1, SealWheelZ0},
						{SealR, SealWheelZ0},
						{SealR, SealWheelZ1 - 0.6f},
						{SealR - 0.6f, SealWheelZ1},
						{BushR + 1.6f, SealWheelZ1},
						{BushR, SealWheelZ1 - 1.2f}});
	return (Lathe(profile) - flats)
		.With(Lathe(sleeve))
		.With(Lathe(seal).Of(PbrKind::RubberNBR))
		.With(Thread(7, 1, shoulder - CruciformT - 1, shoulder).Mirrored(Along::X));
});

/// Forged: an arm with a fork for the rod, an eye for the cable, and a toe that reaches down to the detent.
static const Part Rocker("M2_Bilanciere", {PbrKind::SteelZinc, 0.25f, 0.03f}, [] {
	const Vec2 pivot(Pivot), tail = pivot - Vec2{17, 0};
	constexpr float Low = ForkZ0 + 0.2f, High = ForkZ1 - 0.2f;
	const Outline arms = (Hull(pivot, 11, Wheel, 17) + Hull(pivot, 11, tail, 13)).Rounded(1, 6);
	Solid rocker = Slab(arms, Low, High, 0.7f);
	rocker += SlabAcross(Circle(12, {Pivot.x, Pivot.z}), Pivot.y, 11, 0.6f);
	rocker += Slab(Rectangle(2 * ToeHalf, 6.4f, pivot).Rounded(1), DetentZ - 2.7f, Pivot.z, 0.7f);
	// A shallow panel makes the long arm light, the fork's jaws are milled.
	const Vec2 way = Engine::Normalise(Wheel - pivot);
	const Outline panel = Hull(pivot + way * 14.f, 5, Wheel - way * 17.f, 8);
	rocker -= Raised(panel, High + 5, High - 1.2f, 0.8f).With(Raised(panel, Low - 5, Low + 1.2f, 0.8f));
	rocker -= Extrude(Circle(8.3f, Wheel) + Rectangle(40, 8.3f, Wheel + Vec2{20, 0}), Low - 5, High + 5, Along::Z);
	rocker -= Cylinder(5, Low - 5, High + 5, Along::Z, tail);
	rocker -= Cylinder(6, -20, 20).Moved(Pivot);
	rocker -= Ball(BallDia + 0.1f, {BallX, Pivot.y, DetentZ});
	// The cable passes through a barrel in the eye, and a screw pinches it there.
	const Outline barrel({{0, Low - 1.5f},
						  {2.45f, Low - 1.5f},
						  {2.45f, High},
						  {4, High},
						  {4, High + 7},
						  {2, High + 7},
						  {2, High + 8.2f},
						  {0, High + 8.2f}});
	const Solid clamp = (Lathe(barrel, Along::Z, 0, 360, 24) - Cylinder(2.6f, -9, 9, Along::Y, {0, High + 3}, 16))
							.With(HexBody(7, High + 8, High + 11, false, true, Along::Z));
	return InEngine(rocker.With(clamp.Moved({tail, 0})));
});

/// A die casting, held by four screws. Two ears carry the rocker's pin; the cables come in through their adjusters; a
/// plug closes the bore with the detent's balls and spring.
static const Part Box("M2_Scatola_Selettore", {PbrKind::AluCast, 0.25f, 0.03f}, [] {
	constexpr PbrKind Bright = PbrKind::SteelZinc; // its screws, and what is milled
	const Vec2 middle = SelBoxXY;
	constexpr float Left = -91.5f, Right = -58.5f, HalfY = 9.3f, CableX[] = {-84, -72}, Lid = SelBoxZ1 - 2.7f, EarT = 3,
					EarY = HalfY - EarT / 2;
	const Outline foot = Rectangle(Right - Left, 2 * HalfY, {(Left + Right) / 2, middle.y}).Rounded(3.4f);
	Solid box = Raised(foot, SelBoxZ0 - 1, Lid, 1);
	// The ears go on from the walls and spread where they leave the lid.
	const Outline ear =
		Hull({Pivot.x, Pivot.z}, 11, {Pivot.x, Lid}, 11) + Rectangle(20, 5, {Pivot.x, Lid - 2.8f}); // as (x, z)
	for (const float side : {EarY, -EarY})
		box += Extrude(ear.Rounded(0.3f, 2.5f), middle.y + side - EarT / 2, middle.y + side + EarT / 2);
	for (const float x : CableX) {
		const Outline boss =
			Pen(0, 0).To(5.4f, 0).To(5.4f, 3).ArcAbout({6.9f, 3}, -90).To(6.9f, 7).To(0, 7).Close(); // grows out of the
																									 // wall
		box += Lathe(boss).Moved({x, middle.y - HalfY - 3.4f, 44});
	}
	box -= Block({-120, -200, SelBoxZ0 - 5}, {0, 0, SelBoxZ0}).Of(Bright);
	box -= Block({Pivot.x - ToeHalf - 2, middle.y - 4.6f, 39}, {Pivot.x + ToeHalf + 2, middle.y + 4.6f, 60}).Of(Bright);
	box -= Cylinder(BallDia + 0.2f, -89, -50, Along::X, {DetentZ, middle.y}).Of(Bright);
	// Every screw has its flat seat.
	std::vector<Vec2> screws;
	for (const float x : {Left + 4.3f, Right - 3.7f})
		for (const float y : {-5.f, 5.f}) screws.push_back({x, middle.y + y});
	box -= Extrude(Circle(6.9f).Copies(screws), Lid - 0.4f, Lid + 1, Along::Z).Of(Bright);

	// The rocker's pin has a head on one side, on the other a groove with its clip.
	constexpr float Out = EarY + EarT / 2, GrooveR = 2.4f, PinR = 2.95f;
	const Outline pinLine = Pen(0, -Out - 1.7f)
								.To(4, -Out - 1.7f)
								.To(4.4f, -Out - 1.3f)
								.To(4.4f, -Out)
								.To(PinR, -Out)
								.To(PinR, Out + 0.1f)
								.To(GrooveR, Out + 0.1f)
								.To(GrooveR, Out + 0.9f)
								.To(PinR, Out + 0.9f)
								.To(PinR, Out + 2.4f)
								.To(PinR - 0.6f, Out + 3)
								.To(0, Out + 3)
								.Close();
	const Outline inner = Circle(7.2f) - Rectangle(10, 2.4f, {-5, 0}) - Rectangle(2.2f, 20); // three tongues hold it
	const Outline clip =
		(Circle(9.4f) - inner - Circle(2 * GrooveR + 0.05f) - Rectangle(10, 4.4f, {5, 0})).Rounded(0.25f);
	const Solid pin = Lathe(pinLine).Of(Bright).With(Extrude(clip.Turned(-60), Out + 0.12f, Out + 0.82f).Of(Bright));
	const Solid plug = Cylinder(9, Right - 2.5f, Right + 0.6f, Along::X, {DetentZ, middle.y}) -
					   Block({Right - 0.4f, middle.y - 0.8f, 30}, {Right + 5, middle.y + 0.8f, 60});
	Solid small = plug.Of(Bright).With(pin.Moved({Pivot.x, middle.y, Pivot.z}));
	const Solid head = Cylinder(5.8f, Lid - 0.38f, SelBoxZ1, Along::Z, Vec2(0), 20) -
					   Block({-4, -0.45f, SelBoxZ1 - 1.2f}, {4, 0.45f, 60});
	for (const Vec2 place : screws) // each tightened to an angle of its own
		small = small.With(head.Turned(Along::Z, 7 * place.x + 5 * place.y).Of(Bright).Moved({place, 0}));
	for (const float x : CableX) {
		const Solid screw =
			Thread(6, 1, 2.8f, 9.2f)
				.With(HexBody(8, 0, 3))  // its lock nut
				.With(HexBody(8, 9, 13)) // where it is turned
				.With(
					Lathe(Outline({{1.2f, 12.9f}, {3.3f, 12.9f}, {3.3f, 16}, {2.5f, 16}, {2.5f, 13.6f}, {1.2f, 13.2f}}),
						  Along::Y, 0, 360, 20)); // where the cable's sheath ends
		small = small.With(screw.Of(PbrKind::Brass).Turned(Along::X, 180).Moved({x, middle.y - HalfY - 3.4f, 44}));
	}
	return InEngine(box.With(small));
});

static const Part DetentSpring("M2_Molla_Scatto", {PbrKind::SteelPolished, 0.06f}, [] {
	constexpr float Length = SelDetentStep - BallDia + 1.8f; // the balls reach into its ends
	const Solid spring = CoilSpring({0.8f, 4.4f, Length, 4});
	return InEngine(spring.Turned(Along::Z, 90).Moved({BallX - (SelDetentStep - Length) / 2, Pivot.y, DetentZ}));
});
static const Part DetentBall("M2_Sfera_Scatto", {PbrKind::SteelPolished, 0.1f}, [] {
	return InEngine(Ball(BallDia, {BallX, Pivot.y, DetentZ}));
});

} // namespace Torvella::Models
