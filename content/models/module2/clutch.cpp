#include "shafts.h"

/// What turns in the clutch bell: hub, plates, the central spring and its plate.
namespace Torvella::Models {

using namespace EngineModule2Spec;

static const Part HubPart("M2_Mozzetto_Frizione", {PbrKind::IronMachined, 0.3f}, [] {
	constexpr float Drum = HubBaseZ1 - 11.7f, SleeveDia = 24, Bore = 14.1f;
	// Plate and sleeve are turned from one piece; the drum for the steel plates has its splines milled.
	constexpr float Out = CorkOd / 2, Sleeve = SleeveDia / 2;
	const Outline profile = Pen(Bore / 2, HubBaseZ0)
								.To(Out - 0.8f, HubBaseZ0)
								.To(Out, HubBaseZ0 - 0.8f)
								.To(Out, HubBaseZ1)
								.To(Sleeve + 4, HubBaseZ1)
								.ArcTo({Sleeve, HubBaseZ1 - 4}, 1.2f)
								.To(Sleeve, SpringZ1() + 0.8f)
								.To(Sleeve - 0.8f, SpringZ1())
								.To(Bore / 2, SpringZ1())
								.Close();
	const Outline drum = Pen(25.5f, HubBaseZ1 + 1)
							 .To(34.5f, HubBaseZ1 + 1)
							 .To(34.5f, Drum + 0.9f)
							 .To(33.4f, Drum)
							 .To(26.3f, Drum)
							 .To(25.5f, Drum + 0.8f)
							 .Close();
	Solid hub = Lathe(profile, Along::Z);
	hub += Lathe(drum, Along::Z) & Extrude(ClutchSplines(0), Drum - 1, HubBaseZ1 + 2, Along::Z);
	hub -= Extrude(Circle(7).Copies(OnCircle(6, 21.5f)), HubBaseZ1 - 1, HubBaseZ0 + 1, Along::Z);
	hub -= ClutchKey.Groove(SpringZ1() - 1, HubBaseZ0 + 1);
	return OnShaft(hub, Vec2(0));
});

static const Part HubKey("M2_Chiavetta_3x3_Frizione", {PbrKind::IronMachined, 0.3f},
						 [] { return OnShaft(ClutchKey.Body(), Vec2(0)); });

/// A toothed steel plate, lined with cork on both sides; oil runs off through the gaps.
static const Part CorkPart("M2_Disco_Sughero", {PbrKind::SteelBlack, 0.12f}, [] {
	constexpr float Core = 1.2f, Lining = (CorkT - Core) / 2;
	constexpr int Pieces = 16;
	const Outline gap = Rectangle(60, 1.8f, {40, 0}).Around(Pieces, 360.f / Pieces / 2);
	const Solid lining = Extrude((Washer(CorkOd - 1, CorkId + 1) - gap).Rounded(0.8f), 0, Lining).Of(PbrKind::Cork);
	return Extrude(CorkPlate(), -CorkT + Lining, -Lining)
		.With(lining.Moved({0, -Lining, 0}))
		.With(lining.Moved({0, -CorkT, 0}));
});

static const Part SteelPart("M2_Disco_Acciaio", {PbrKind::IronMachined, 0.2f}, [] {
	return TurnedWasher(SteelOd, 50, -SteelT, 0) - Extrude(ClutchSplines(0.2f), -SteelT - 1, 1);
});

/// The spring stands in its lip.
static const Part PressurePart("M2_Disco_Pressione", {PbrKind::IronMachined, 0.25f}, [] {
	const float spring = ClutchSpringOd / 2 + 0.4f;
	const Outline profile = Pen(12.3f, -PressureT)
								.To(spring, -PressureT)
								.To(spring, -PressureT - 1.8f)
								.To(spring + 2, -PressureT - 1.8f)
								.To(spring + 2.6f, -PressureT)
								.To(SteelOd / 2, -PressureT)
								.To(SteelOd / 2, 0)
								.To(12.3f, 0)
								.Close();
	return Lathe(profile) - Extrude(Circle(8).Copies(OnCircle(6, 35, 30)), -10, 10);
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
	return Lathe(dish) - Extrude(notches, out - 10, out - 1.4f).With(Extrude(windows, out - 5, in + 5));
});

} // namespace Torvella::Models
