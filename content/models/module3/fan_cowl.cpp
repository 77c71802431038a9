#include "cast.h"
#include "places.h"

/// Pressed cowl over the fan: the air comes in through its grille and leaves upwards, round the cylinder.
namespace Torvella::Models {

using namespace EngineModule3Spec;

namespace {

constexpr float FlangeT = 2, EdgeR = 7; // where it lies on the crankcase; its front edge is drawn round
constexpr float WasherT = 1;

std::vector<Vec2> ScrewPlaces() {
	std::vector<Vec2> places;
	for (const float degrees : CoverScrewDeg) places.push_back(OnCrank(CoverScrewR, degrees));
	return places;
}

/// The drum's outside: within its flange, with a hollow beside each screw.
Outline Drum() { return (FanHousing().Grown(-5) - Circle(12).Copies(ScrewPlaces())).Rounded(EdgeR + 1.5f, 7); }

/// Slats like rings, turned outwards so that no finger gets through, on six spokes.
Solid Grille() {
	constexpr int Slats = 5;
	const float rim = GrilleDia / 2, face = CoverFaceZ();
	Solid grille = Lathe(Pen(0, face - 4.8f)
							 .To(9, face - 4.8f)
							 .To(10.5f, face - 1.6f)
							 .To(9, face + 0.2f)
							 .ArcTo({0, face + 1.4f}, 0.3f)
							 .Close(),
						 Along::Z, 0, 360, 36);
	for (int i = 0; i < Slats; ++i) {
		const float radius = 15 + (rim - 16.5f) / (Slats - 0.5f) * float(i);
		const Outline slat = Pen(radius, face - 3.2f)
								 .To(radius + 1, face - 3.6f)
								 .To(radius + 3.6f, face - 0.9f)
								 .To(radius + 3, face)
								 .Close();
		grille = grille.With(Lathe(slat, Along::Z, 0, 360, 36));
	}
	const Solid spoke = Extrude(Rectangle(4, rim - 8, {0, (rim + 9) / 2}), face - 4, face - 0.6f, Along::Z, 8);
	return grille.With(spoke.Around(6, Along::Z));
}

} // namespace

static const Part Cowl("M3_Coprivolano", {PbrKind::AluMachined, 0.3f, 0.04f}, [] {
	Solid cowl = Pressed(Drum(), CoverRimZ + 0.5f, CoverFaceZ(), EdgeR) -
				 Pressed(Drum().Grown(-CoverWall), CoverRimZ - 5, CoverFaceZ() - CoverWall, EdgeR - CoverWall, 2);
	const Outline flange = FanHousing() - Drum().Grown(-CoverWall) - Circle(5.5f).Copies(ScrewPlaces());
	cowl += Extrude(flange, CoverRimZ, CoverRimZ + FlangeT, Along::Z);
	// Its edge is folded round the grille; a bead further out stiffens the sheet.
	const float rim = GrilleDia / 2, face = CoverFaceZ(), inside = face - CoverWall, bead = 62;
	cowl -= Cylinder(2 * bead, 100, 130, Along::Z);
	const Outline front = Pen(rim - 0.5f, face - 4)
							  .To(rim + 0.9f, face - 4)
							  .To(rim + 1.2f, inside)
							  .To(bead + 0.4f, inside + 0.2f)
							  .To(bead + 3.5f, face - 0.3f)
							  .To(bead + 3.5f, face + 0.05f)
							  .ArcTo({bead - 3.5f, face}, 1.3f)
							  .To(rim + 5, face)
							  .ArcTo({rim - 0.5f, face + 0.2f}, 1.3f)
							  .Close();
	Solid disc = Lathe(front, Along::Z, 0, 360, 72);
	for (Solid::Face& face : disc.faces) face.whole = true;
	return Plain((cowl + disc).With(Grille()));
});

template <int Number>
static Solid CowlScrew() {
	const Solid washer = CaptiveWasher(9.4f, WasherT);
	const Solid screw = SlottedScrew(5, 0.8f, 14, 8.5f, 3.2f).Moved({0, WasherT, 0});
	return FacingFlywheel(washer.With(screw), ScrewPlaces()[Number - 1], CoverRimZ + FlangeT);
}
static const Part Screw1("M3_Vite_Coprivolano_1", {PbrKind::SteelZinc, 0.15f}, CowlScrew<1>);
static const Part Screw2("M3_Vite_Coprivolano_2", {PbrKind::SteelZinc, 0.15f}, CowlScrew<2>);
static const Part Screw3("M3_Vite_Coprivolano_3", {PbrKind::SteelZinc, 0.15f}, CowlScrew<3>);
static const Part Screw4("M3_Vite_Coprivolano_4", {PbrKind::SteelZinc, 0.15f}, CowlScrew<4>);

} // namespace Torvella::Models
