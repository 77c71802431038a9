#include "shafts.h"

/// What turns in the clutch bell: hub, plates, the central spring and its plate.
namespace Torvella::Models {

using namespace EngineModule2Spec;

static const Part HubPart("M2_Mozzetto_Frizione", {PbrKind::SteelPolished, 0.3f}, [] {
	constexpr float Drum = HubBaseZ1 - 11.7f, SleeveDia = 24, Bore = 14.1f, DrumBore = 25.5f;
	// Plate and sleeve are turned from one piece; the drum for the steel plates has its splines milled.
	constexpr float Out = CorkOd / 2, Sleeve = SleeveDia / 2;
	const Outline profile = Pen(Bore / 2, HubBaseZ0)
								.To(Out - 0.8f, HubBaseZ0)
								.To(Out, HubBaseZ0 - 0.8f)
								.To(Out, HubBaseZ1)
								.To(DrumBore + 1, HubBaseZ1)
								.To(Sleeve + 4, HubBaseZ1)
								.ArcTo({Sleeve, HubBaseZ1 - 4}, 1.2f)
								.To(Sleeve, SpringZ1() + 0.8f)
								.To(Sleeve - 0.8f, SpringZ1())
								.To(Bore / 2, SpringZ1())
								.Close();
	const Outline drum = Pen(DrumBore, HubBaseZ1 + 1)
							 .To(34.5f, HubBaseZ1 + 1)
							 .To(34.5f, Drum + 0.9f)
							 .To(33.4f, Drum)
							 .To(26.3f, Drum)
							 .To(DrumBore, Drum + 0.8f)
							 .Close();
	// The well round the sleeve stays as it was forged.
	Solid hub = Zoned(Lathe(profile, Along::Z, 0, 360, 60), Along::Z, Forged, [](Vec2 at, Vec2) {
		return at.x > Sleeve - 0.1f && at.x < DrumBore && std::abs(at.y - HubBaseZ1 + 2) < 2.1f;
	});
	hub -= Extrude(Circle(7, Vec2(0), 20).Copies(OnCircle(6, 21)), HubBaseZ1 - 1, HubBaseZ0 + 1, Along::Z);
	hub -= ClutchKey.Groove(SpringZ1() - 1, HubBaseZ0 + 1);
	const Solid ring =
		Zoned(Lathe(drum, Along::Z, 0, 360, 48), Along::Z, Forged, [](Vec2, Vec2 normal) { return normal.x < -0.9f; });
	hub = hub.With(ring & Extrude(ClutchSplines(0).Coarse(0.08f), Drum - 1, HubBaseZ1 + 2, Along::Z));
	return OnShaft(hub, Vec2(0));
});

static const Part HubKey("M2_Chiavetta_3x3_Frizione", {PbrKind::IronMachined, 0.3f},
						 [] { return OnShaft(ClutchKey.Body(), Vec2(0)); });

/// A toothed steel plate, lined with cork on both sides; oil runs off through the gaps.
static const Part CorkPart("M2_Disco_Sughero", {PbrKind::IronMachined, 0.12f}, [] {
	constexpr float Core = 1.2f, Lining = (CorkT - Core) / 2;
	constexpr int Pieces = 16;
	const Outline gap = Rectangle(60, 1.8f, {40, 0}).Around(Pieces, 360.f / Pieces / 2);
	const Solid lining = Extrude((Washer(CorkOd - 1, CorkId + 1) - gap).Coarse(0.06f), 0, Lining).Of(PbrKind::Cork);
	return Extrude(CorkPlate().Coarse(0.06f), -CorkT + Lining, -Lining)
		.With(lining.Moved({0, -Lining, 0}))
		.With(lining.Moved({0, -CorkT, 0}));
});

static const Part SteelPart("M2_Disco_Acciaio", {PbrKind::SteelPolished, 0.2f}, [] {
	const Outline oilHoles = Circle(3.6f, {41.5f, 0}, 14).Around(ClutchHubSplines / 2, 15);
	return TurnedWasher(SteelOd, 50, -SteelT, 0) -
		   Extrude(ClutchSplines(0.2f).Coarse(0.08f) + oilHoles, -SteelT - 1, 1);
});

/// A ground face for the plates; on its back the spring stands in a lip, and ribs carry its force out to the rim.
static const Part PressurePart("M2_Disco_Pressione", {PbrKind::SteelPolished, 0.25f}, [] {
	constexpr float Bore = 12.3f, Lip = ClutchSpringOd / 2 + 0.4f, Out = SteelOd / 2, Back = -PressureT;
	constexpr int Ribs = 6;
	const Outline profile({{Bore, Back},
						   {Lip, Back},
						   {Lip, Back - 5},
						   {Lip + 2.6f, Back - 5},
						   {Lip + 3.6f, Back},
						   {Out - 4, Back},
						   {Out - 3, Back - 2.4f},
						   {Out, Back - 2.4f},
						   {Out, 0},
						   {Bore, 0}});
	const Solid plate = Zoned(Lathe(profile, Along::Y, 0, 360, 60), Along::Y, Forged, [](Vec2 at, Vec2 normal) {
		return at.x > Lip + 2.6f && at.x < Out - 3.1f && normal.y < 0;
	});
	const Outline rib({{Lip + 2, Back + 1}, {Lip + 2, Back - 4.6f}, {Out - 2, Back - 2}, {Out - 2, Back + 1}});
	const Outline windows = RoundSlot(36.5f, 8, 21, 39).Around(Ribs).Coarse(0.08f);
	return (plate - Extrude(windows, -10, 10)).With(Extrude(rib, -1.5f, 1.5f, Along::Z).Around(Ribs, Along::Y));
});

static const Part SpringPart("M2_Molla_Frizione", {PbrKind::SteelBlack, 0.1f}, [] {
	return CoilSpring({ClutchWire, ClutchSpringOd - ClutchWire, ClutchInstalled, ClutchTurns});
});

/// Holds the spring; the collar round the nut takes the release lever's thrust.
static const Part PushPart("M2_Piattello_Spingidisco", {PbrKind::SteelZinc, 0.25f}, [] {
	const float in = SpringZ1(), out = SpringZ1() - PushPlateT, rim = PlatePushDia / 2;
	const Outline dish = Pen(5.2f, in)
							 .To(5.2f, out)
							 .To(12.4f, out)
							 .To(12.4f, out - 4.5f)
							 .To(15, out - 4.5f)
							 .To(15, out)
							 .To(rim - 4, out)
							 .To(rim - 2, out - 2)
							 .To(rim, out - 2)
							 .To(rim, out)
							 .To(rim - 2.2f, in)
							 .To(ClutchSpringOd / 2 + 2.2f, in)
							 .To(ClutchSpringOd / 2 + 2.2f, in + 1.6f)
							 .To(ClutchSpringOd / 2 + 0.4f, in + 1.6f)
							 .To(ClutchSpringOd / 2 + 0.4f, in)
							 .Close();
	const Outline notches = Rectangle(8, 5, {15, 0}).Around(3, 20), windows = RoundSlot(19.6f, 5.4f, -11, 11).Around(6);
	return Lathe(dish, Along::Y, 0, 360, 54) -
		   Extrude(notches, out - 10, out - 1.4f).With(Extrude(windows.Coarse(0.08f), out - 5, in + 5));
});

} // namespace Torvella::Models
