/*
 * Draws rolling bearings, shaft seals and circlips as solids of revolution or flat rings about the
 * y axis. Bearings and seals are shaped near height 0 and then moved along y to their seat;
 * circlips are extruded straight at theirs. Two helpers cover the plain ball bearings and the
 * seals, while the shielded, roller and needle bearings build their own profiles. Radii, heights
 * and clip sizes come largely from the layout's constants, so a seat moves there, not here.
 */
#include "shafts.h"

/// Bearings, seals and circlips of all shafts, at their places along them.
namespace Torvella::Models {

using namespace EngineModule2Spec;

namespace {

// The 6204 and NU204 profiles and the bell's seal use it too. The circlip for this bore takes its
// size from `DIN472_47` and does not follow a change here.
constexpr float MainOd = 47; // four of the engine's bearings share this seat

/// Its number is etched on the outer ring.
Solid BallsAt(std::string_view number, float from, float to, float inner, float outer, int balls, float ballDiameter) {
	// Face width left on the outer ring beside the balls. For the 6200: (30 - 10) / 4 - 0.3 *
	// 4.762 = 3.57, which gives letters 1.64 high at radius 12.96.
	const float width = std::abs(to - from), land = (outer - inner) / 4 - 0.3f * ballDiameter;
	const Outline text = RoundText(number, 0.46f * land, outer / 2 - 0.57f * land, 110);
	return Swapped(BallBearing(inner, outer, width, balls, ballDiameter), PbrKind::IronMachined, PbrKind::SteelPolished)
		.With(Etched(text, width, PbrKind::SteelBlack))
		.Moved({0, std::min(from, to), 0});
}

/// A seal whose lip and spring look towards `inside`, where the oil is.
Solid SealAt(float from, float to, float inner, float outer, bool insideIsUp) {
	const Solid seal = ShaftSeal(inner, outer, std::abs(to - from));
	// Mirroring turns the span 0..width into -width..0, so that branch moves by the upper end.
	// With ends 10 and 17, both fill 10..17.
	return insideIsUp ? seal.Moved({0, std::min(from, to), 0})
					  : seal.Mirrored(Along::Y).Moved({0, std::max(from, to), 0});
}

} // namespace

static const Part MainBalls("M2_Cuscinetto_6303", {PbrKind::SteelPolished, 0.3f},
							[] { return BallsAt("6303 C3", B6303Z0(), B6303Z1(), J17, MainOd, 7, 8.731f); });
static const Part LayshaftBalls("M2_Cuscinetto_6200", {PbrKind::SteelPolished, 0.25f},
								[] { return BallsAt("6200", B6200Z0(), B6200Z0() + 9, 10, 30, 8, 4.762f); });
static const Part BellBalls("M2_Cuscinetto_16005", {PbrKind::SteelPolished, 0.25f},
							[] { return BallsAt("16005", B16005Z0, B16005Z1, 25, MainOd, 12, 5.556f); });

/// Closed by two rubber shields.
static const Part WheelBalls("M2_Cuscinetto_6204", {PbrKind::SteelPolished, 0.3f}, [] {
	// Z0 is the upper end here: swapped constants would make the width negative.
	constexpr float In = 10, Out = MainOd / 2, Width = B6204Z0 - B6204Z1, Land = 3.4f;
	const Outline rings =
		Rectangle(Land, Width, {In + Land / 2, Width / 2}) + Rectangle(Land, Width, {Out - Land / 2, Width / 2});
	// Reaches 0.1 into both rings, from radius 13.3 to 20.2, so that no gap shows.
	Pen shield(In + Land - 0.1f, 0.35f);
	shield.To(In + Land + 1.2f, 0.7f)
		.To(In + Land + 1.6f, 0.25f)
		.To(Out - Land - 1.8f, 0.25f)
		.To(Out - Land - 1.4f, 0.7f)
		.To(Out - Land + 0.1f, 0.35f)
		.To(Out - Land + 0.1f, 2)
		.To(In + Land - 0.1f, 2);
	const Solid lower = Lathe(shield.Close()).Of(PbrKind::RubberNBR);
	// The lettering's height follows the upper shield's flat face, which lies 0.25 below the
	// rings' ends.
	return Lathe(rings.Rounded(0.5f, 0).Coarse(0.15f))
		.With(Etched(RoundText("6204-2RS", 2.4f, (In + Out) / 2 - 0.1f, 110), Width - 0.25f, PbrKind::SteelPolished))
		.With(lower)
		.With(lower.Mirrored(Along::Y).Moved({0, Width, 0}))
		.Moved({0, B6204Z1, 0});
});

/// The inner ring has no ribs: it slides out of its rollers with the shaft.
static const Part MainRollers("M2_Cuscinetto_NU204", {PbrKind::SteelPolished, 0.3f}, [] {
	constexpr float Width = 14, Middle = Width / 2, Out = MainOd / 2, Rib = NuRibDia / 2, Track = NuE / 2;
	const Outline inner = Rectangle(NuF / 2 - J20 / 2, Width, {(NuF / 2 + J20 / 2) / 2, Middle});
	// The cut is centred on the ribs' radius, so only its outer half meets metal, down to the
	// track. Ribs remain at both ends, with 0.15 play beside the rollers.
	const Outline outer = Rectangle(Out - Rib, Width, {(Out + Rib) / 2, Middle}) -
						  Rectangle(2 * (Track - Rib), NuRollerLen + 0.3f, {Rib, Middle});
	const Solid cage = RollerCage(NuF, NuE, Width - 2.4f, NuRollers, NuRollerDia(), NuRollerLen).Moved({0, 1.2f, 0});
	const Solid rings = Lathe((inner + outer).Rounded(0.5f, 0).Coarse(0.15f));
	return rings.With(Swapped(cage, PbrKind::IronMachined, PbrKind::Brass)).Moved({0, NU204Z0(), 0});
});

/// A drawn cup over a cage of needles.
static const Part AxleNeedles("M2_Astuccio_16x22x12", {PbrKind::SteelPolished, 0.3f}, [] {
	constexpr float Length = NeedleZ1 - NeedleZ0, Out = 11, Wall = 1;
	const Outline cup = Pen(Out - Wall, 0.9f)
							.To(Out - 2.4f, 0.9f)
							.To(Out - 2.4f, 0)
							.To(Out, 0)
							.To(Out, Length)
							.To(Out - 2.4f, Length)
							.To(Out - 2.4f, Length - 0.9f)
							.To(Out - Wall, Length - 0.9f)
							.Close();
	// Needles of 2 fill the space between diameters 16 and 20, the cup's inside. The cage stays
	// 0.1 clear of each lip.
	const Solid needles = RollerCage(16, 20, Length - 2, NeedleCageRollers, 2, Length - 4).Moved({0, 1, 0});
	return Lathe(cup).With(Swapped(needles, PbrKind::IronMachined, PbrKind::SteelPolished)).Moved({0, NeedleZ0, 0});
});

static const Part FlywheelSeal("M2_Paraolio_20x32x7", {PbrKind::RubberNBR, 0.15f},
							   [] { return SealAt(SealFlyZ0(), SealFlyZ1(), J20, 32, false); });
static const Part BellSeal("M2_Paraolio_22_7x47x7", {PbrKind::RubberNBR, 0.15f},
						   [] { return SealAt(SealBellZ0(), SealBellZ1(), 22.7f, MainOd, true); });

/// In its groove, the eyes towards the engine's +x.
static const Part MainCirclip("M2_Seeger_47", {PbrKind::SteelBlack, 0.15f, 0.005f}, [] {
	const Circlip& clip = DIN472_47;
	// The layout's height is the clip's upper face, so a thicker clip grows downwards.
	return Extrude(BoreCirclip(clip.grooveDia, clip.b, clip.a, clip.d5).Fine(2), Seeger47Z() - clip.s, Seeger47Z());
});
static const Part BellCirclip("M2_Seeger_25", {PbrKind::SteelBlack, 0.12f, 0.005f}, [] {
	const Circlip& clip = DIN471_25;
	return Extrude(ShaftCirclip(clip.grooveDia, clip.b, clip.a, clip.d5).Fine(2), Seeger25Z - clip.s, Seeger25Z);
});
static const Part AxleCirclip("M2_Seeger_34", {PbrKind::SteelBlack, 0.15f, 0.005f}, [] {
	const Circlip& clip = DIN471_34;
	// Here the height is the lower face, and thickness grows upwards.
	return Extrude(ShaftCirclip(clip.grooveDia, clip.b, clip.a, clip.d5).Fine(2), Seeger34Z, Seeger34Z + clip.s);
});

} // namespace Torvella::Models
