#include "places.h"

/// Plates and spring of the four-plate clutch. They lie flat; plates reach down from height 0, the spring stands on it.
namespace Torvella::Models {

using namespace EngineModule2Spec;
using EngineModule3Spec::RacingCorkT;
using EngineModule3Spec::RacingSteelT;

/// Thinner than the stock one, its core drilled, its lining cut into small slanted pieces.
static const Part CorkPart("M3_Disco_Sughero_Racing", {PbrKind::SteelPolished, 0.12f}, [] {
	constexpr float Core = 1, Lining = (RacingCorkT - Core) / 2;
	constexpr int Pieces = 24;
	const Outline gap = Rectangle(60, 2.4f, {40, 0}).Turned(0).Moved({0, 14}).Around(Pieces);
	const Solid lining = Extrude((Washer(CorkOd - 1, CorkId + 1) - gap).Rounded(0.5f), 0, Lining).Of(PbrKind::Cork);
	const Outline core = CorkPlate() - Circle(3.5f).Copies(OnCircle(ClutchBellSlots, CorkTeethDia / 2 - 4.2f));
	return Extrude(core, Lining - RacingCorkT, -Lining)
		.With(lining.Moved({0, -Lining, 0}))
		.With(lining.Moved({0, -RacingCorkT, 0}));
});

/// Drilled all round, so that oil leaves it and it weighs less.
static const Part SteelPart("M3_Disco_Acciaio_Racing", {PbrKind::SteelPolished, 0.12f}, [] {
	constexpr float Middle = (SteelOd + CorkId) / 4;
	const Outline holes = Circle(4).Copies(OnCircle(18, Middle - 3)) + Circle(4).Copies(OnCircle(18, Middle + 4, 10));
	return Extrude(SteelPlate() - holes, -RacingSteelT, 0);
});

/// Of thicker wire.
static const Part SpringPart("M3_Molla_Frizione_Racing", {PbrKind::Nickel, 0.1f}, [] {
	constexpr float Wire = ClutchWire + 0.3f;
	return CoilSpring({Wire, ClutchSpringOd - Wire, EngineModule3Spec::RacingSpringInstalled(), ClutchTurns});
});

} // namespace Torvella::Models
