#include "cast.h"
#include "raised.h"
#include "shafts.h"
#include "wires.h"

/// Clutch cover with its release lever. Mushroom and lever shaft meet inside the cover's nose.
namespace Torvella::Models {

using namespace EngineModule2Spec;

namespace {

// Along the lever's shaft, which lies across the layshaft and towards the engine's front: mm from the layshaft's axis.
constexpr float ShaftFrom = -8.5f, BearingAt = 11, BearingLength = 7, RingAt = 25, TubeEnd = 28.5f, LeverFrom = 37.5f,
				LeverTo = 45.5f;
constexpr float MushroomZ0 = MultiploM10Z1 - 0.2f, MushroomZ1 = MushroomZ0 - FungoLen;
constexpr float ShaftZ = MushroomZ1 - 1.4f; // the shaft's flat leans on the mushroom
constexpr float Play = 0.05f;

/// Drawn upright, to lie on the lever's shaft in the engine.
Solid OnLever(const Solid& upright) { return OnShaft(upright.Moved({Lay, ShaftZ}), Lay); }

Outline LeverSerrations() { return Serrated(LeverShaftDia - 0.4f, LeverShaftDia - 1.6f, 30); }

/// Walls with a turned roof, and on it the nose: a hub over the mushroom, and across it the tube for the lever's shaft.
Solid RawCover() {
	constexpr float Wall = 3.2f, Roof = 3.5f, Tube = 20;
	const Outline outside = CoverJoint() + CoverRoom();
	const Outline walls = CoverRim().Grown(-3.6f).Rounded(10, 6);
	const float face = CoverFaceZ(), roof = CoverInnerBottomZ() - Roof;
	Solid cover = Extrude(outside, face - CoverFlangeT, face + 3, Along::Z);
	cover += Raised(walls, face - CoverFlangeT, roof, 6, 1.6f);
	cover += Raised(Circle(96, Lay), roof + 1, roof - 1.6f, 1); // a step, as the pattern had it
	const Vec3 nose{Lay, ShaftZ};
	cover += Raised(Circle(27, Lay), roof - 1.6f, ShaftZ + 3, 2, 3);
	// The tube stands on a wall of its own width; ribs tie it to the roof.
	const Outline saddle = Slot({0, ShaftFrom + 4}, {0, TubeEnd - 9}, 15);
	cover += Raised(saddle.Moved(Lay), roof - 1.6f, ShaftZ, 1, 2.5f);
	const Outline ribs = (Rectangle(90, 4).Rounded(1.9f) + Rectangle(4, 44, {0, -22}).Rounded(1.9f)).Moved(Lay);
	cover += Raised(ribs, roof - 1.6f, ShaftZ + 5, 1.2f, 1.5f);
	const Outline tube = Pen(0, ShaftFrom - 9)
							 .To(Tube / 2 - 3, ShaftFrom - 9)
							 .ArcAbout({Tube / 2 - 3, ShaftFrom - 6}, 90)
							 .To(Tube / 2, TubeEnd)
							 .To(0, TubeEnd)
							 .Close();
	cover += Lathe(tube).Moved(nose);
	return cover -
		   Raised((walls.Grown(-Wall) & (CoverRoom() - CoverJoint())).Rounded(6, 0), face + 20, CoverInnerBottomZ(), 4);
}

} // namespace

static const Part CoverPart("M2_Carterino_Frizione", {PbrKind::AluCast, 0.35f}, [] {
	const float face = CoverFaceZ(), seat = face - CoverFlangeT;
	Solid cover = RawCover();
	cover -= Block({-200, -250, face}, {200, 100, face + 20}).Of(PbrKind::AluMachined);
	cover -= Extrude(Circle(12.2f).Copies(CoverScrews()), seat - 20, seat + 0.4f, Along::Z).Of(PbrKind::AluMachined);
	cover -= Extrude(Circle(6.6f).Copies(CoverScrews()), seat - 5, face + 5, Along::Z).Of(PbrKind::AluMachined);
	cover -= Cylinder(FungoDia + 0.1f, ShaftZ, CoverInnerBottomZ() + 3, Along::Z, Lay).Of(PbrKind::AluMachined);
	const Outline bore = Pen(0, ShaftFrom - 0.4f)
							 .To(LeverShaftDia / 2 + Play, ShaftFrom - 0.4f)
							 .To(LeverShaftDia / 2 + Play, BearingAt)
							 .To(7, BearingAt)
							 .To(7, RingAt - 1.2f)
							 .To(8, RingAt - 1.2f)
							 .To(8, TubeEnd + 2)
							 .To(0, TubeEnd + 2)
							 .Close();
	cover -= Lathe(bore).Moved({Lay, ShaftZ}).Of(PbrKind::AluMachined);
	return OnShaft(cover, Lay);
});

static const Part GasketPart("M2_Guarnizione_Carterino", {PbrKind::Gasket, 0.05f}, [] {
	return Extrude(CoverJoint() - Circle(6.8f).Copies(CoverScrews()), -CoverGasketT / 2, CoverGasketT / 2, Along::Z);
});

static const Part Mushroom("M2_Fungo", {PbrKind::Brass, 0.4f}, [] {
	const float r = FungoDia / 2;
	const Outline profile = Pen(0, MushroomZ1)
								.To(r - 2.2f, MushroomZ1)
								.To(r - 2.2f, MushroomZ0 - 7.5f)
								.To(r, MushroomZ0 - 6.5f)
								.To(r, MushroomZ0 - 0.6f)
								.To(r - 0.6f, MushroomZ0)
								.To(5.4f, MushroomZ0)
								.To(5, MushroomZ0 - 1.6f)
								.To(0, MushroomZ0 - 1.6f)
								.Close();
	return Lathe(profile);
});

static const Part LeverNeedles("M2_Astuccio_14x12x7", {PbrKind::SteelPolished, 0.1f}, [] {
	return OnLever(RollerCage(LeverShaftDia, 14, BearingLength, 18, 0.95f, BearingLength - 2).Moved({0, BearingAt, 0}));
});

/// Half of it is cut away where it pushes the mushroom.
static const Part LeverShaft("M2_Alberino_Leva", {PbrKind::SteelPolished, 0.3f}, [] {
	Solid shaft = Cylinder(LeverShaftDia, ShaftFrom, LeverFrom - 0.4f);
	shaft -= Block({-10, -7.9f, MushroomZ1 - ShaftZ - 0.02f}, {10, 7.9f, 10});
	shaft -= Lathe(Rectangle(1, 2.2f, {LeverShaftDia / 2, RingAt + 0.1f}));
	return OnLever(
		shaft.With(SerratedEnd(LeverSerrations(), LeverShaftDia - 0.4f, LeverFrom - 0.4f, LeverTo + 1.5f, Along::Y)));
});

static const Part LeverRing("M2_ORing_Leva", {PbrKind::RubberNBR, 0.1f}, [] {
	return OnLever(ORing(LeverShaftDia - 0.8f, 2).Moved({0, RingAt, 0}));
});

/// Forged, and clamped on the shaft's serrations; the cable's nipple hangs in the eye at its end.
static const Part Lever("M2_Leva_Frizione", {PbrKind::SteelZinc, 0.3f, 0.03f}, [] {
	constexpr float Length = 46, Middle = (LeverFrom + LeverTo) / 2;
	const Lump hub = SoftPrism(Circle(20), LeverFrom, LeverTo, 1);
	const Lump clamp = SoftPrism(Rectangle(15, 11, {-11.5f, 0}).Rounded(2), LeverFrom, LeverTo, 1);
	const Lump arm = SoftPrism(Hull({4, 0}, 15, {Length, 0}, 11), Middle - 2, Middle + 2, 0.9f);
	Solid lever = Moulded(Melt({hub, clamp, arm}, 3), 0.7f);
	lever -=
		Block({-40, LeverFrom - 9, -40}, {90, LeverFrom, 40}).With(Block({-40, LeverTo, -40}, {90, LeverTo + 9, 40}));
	lever -= Extrude(LeverSerrations().Grown(0.05f), LeverFrom - 1, LeverTo + 1).Of(PbrKind::SteelPolished);
	lever -= Extrude(Rectangle(30, 1.8f, {-15, 0}), LeverFrom - 1, LeverTo + 1); // the clamp's slit
	lever -= Extrude(Circle(6, {Length, 0}) + Rectangle(20, 2.4f, {Length + 10, 0}), LeverFrom - 1, LeverTo + 1);
	const Solid screw = Cylinder(9.5f, 5.5f, 6.5f, Along::Z)
							.With(HexBody(8, 6.4f, 9.9f, false, true, Along::Z))
							.With(Thread(5, 0.8f, -9, 5.6f, Along::Z));
	return OnLever(lever.With(screw.Moved({-15, Middle, 0})));
});

/// Turns the lever back: one leg rests on the cover's nose, the other hooks round the lever.
static const Part LeverSpring("M2_Molla_Leva", {PbrKind::SteelPolished, 0.2f, 0.003f}, [] {
	constexpr float Thick = 1.8f, Radius = LeverShaftDia / 2 + 1.3f, From = TubeEnd + 1.2f, Turns = 3.25f;
	std::vector<Vec3> path = Bent({{-Radius - 3, From - 0.2f, 9}, {-Radius, From, 5}, {-Radius, From, 0}}, 4);
	const std::vector<Vec3> coil = Wound(Radius, From, Thick + 0.1f, Turns, 180);
	path.insert(path.end(), coil.begin() + 1, coil.end());
	const float top = coil.back().y, beside = -9.2f;
	const std::vector<Vec3> hook =
		Bent({coil.back(), {4, top, -Radius}, {19, top, beside}, {19.5f, top + 7, beside}}, 2.4f);
	path.insert(path.end(), hook.begin() + 1, hook.end());
	return OnLever(Wire(Thick, path));
});

// Screws of the cover.
static const Part CoverScrew("M2_Vite_M6x20", {PbrKind::SteelZinc, 0.2f}, [] {
	return (HexBody(10, -4, 0, true, false) + Cylinder(5.9f, -1, 3)).With(Thread(6, 1, 2.8f, 20));
});
static const Part CoverGrower("M2_Grower_M6", {PbrKind::SteelBlack, 0.15f},
							  [] { return SpringWasher(6.2f, 2.4f, GrowerM6S - 0.1f, 0.1f); });

} // namespace Torvella::Models
