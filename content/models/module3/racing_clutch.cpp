#include "places.h"

/// Plates and spring of the four-plate clutch. They lie flat; plates reach down from height 0, the spring stands on it.
namespace Torvella::Models {

using namespace EngineModule2Spec;
using EngineModule3Spec::RacingCorkT;
using EngineModule3Spec::RacingSteelT;

/// Thinner than the stock one, its lining cut into small slanted pieces.
static const Part CorkPart("M3_Disco_Sughero_Racing", {PbrKind::IronMachined, 0.12f}, [] {
	constexpr float Core = 1, Lining = (RacingCorkT - Core) / 2;
	constexpr int Pieces = 20;
	const Outline gap = Rectangle(60, 2, {40, 14}).Around(Pieces);
	const Solid lining =
		Extrude((Washer(CorkOd - 1, CorkId + 1) - gap).Rounded(0.7f, 0).Coarse(0.06f), 0, Lining).Of(PbrKind::Cork);
	return Extrude(CorkPlate(), Lining - RacingCorkT, -Lining)
		.With(lining.Moved({0, -Lining, 0}))
		.With(lining.Moved({0, -RacingCorkT, 0}));
});

/// Drilled all round, so that oil leaves it and it weighs less.
static const Part SteelPart("M3_Disco_Acciaio_Racing", {PbrKind::IronMachined, 0.25f}, [] {
	constexpr float Middle = (SteelOd + CorkId) / 4;
	const Outline holes = Circle(4, Vec2(0), 20).Copies(OnCircle(24, Middle + 0.5f, 7.5f));
	return Extrude(SteelPlate() - holes, -RacingSteelT, 0);
});

/// Of thicker wire.
static const Part SpringPart("M3_Molla_Frizione_Racing", {PbrKind::Nickel, 0.1f}, [] {
	constexpr float Wire = ClutchWire + 0.3f;
	return CoilSpring({Wire, ClutchSpringOd - Wire, EngineModule3Spec::RacingSpringInstalled(), ClutchTurns});
});

} // namespace Torvella::Models
