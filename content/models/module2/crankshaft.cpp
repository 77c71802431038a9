#include "shafts.h"

/// Built-up crankshaft with its connecting rod, at top dead centre.
namespace Torvella::Models {

using namespace EngineModule2Spec;

namespace {

constexpr Vec2 CrankPin{0, EngineModule1Spec::CrankR()};

/// A web turned all over, from its inner face outwards along +z: lathe grooves run round it.
Solid Web() {
	constexpr float R = WebDia / 2, Edge = 1;
	const Outline disc({{0, WebInner},
						{R - Edge, WebInner},
						{R, WebInner + Edge},
						{R, WebOuter - Edge},
						{R - Edge, WebOuter},
						{0, WebOuter}});
	return Lathe(disc, Along::Z, 0, 360, 72);
}

/// The crank pin's seat, with a chamfer that leads it in.
Solid PinSeat() {
	constexpr float R = CrankPinDia / 2;
	const Outline bore({{0, 0}, {R, 0}, {R, WebOuter - 0.9f}, {R + 1.9f, WebOuter + 1}, {0, WebOuter + 1}});
	return Lathe(bore, Along::Z).Moved({CrankPin, 0});
}

} // namespace

static const Part FlywheelHalf("M2_Semialbero_Volano", {PbrKind::SteelPolished, 0.4f}, [] {
	// The notch lets the fresh gas in: this web is the engine's inlet valve. Pockets beside the pin balance it;
	// the stroke is written in the one opposite.
	const float middle = WebNotchCentreDeg, half = WebNotchDeg / 2;
	const Outline notch = Arc(WebDia + 20, WebNotchDia, middle - half, middle + half);
	const Outline pockets = (Arc(63, 35, 2, 178) - Circle(29, CrankPin)).Rounded(3);
	const Outline crescent = Arc(63, 35, 194, 346).Rounded(4);
	Solid web = Web() - Extrude(notch.Rounded(3, 0), 0, 30, Along::Z).Of(Forged);
	web -= Hollow(pockets, 30, WebOuter - 8, 2).With(Hollow(crescent, 30, WebOuter - 2, 1.2f));

	constexpr float NeckR = 8.6f;
	const float threadZ = ConeEndZ() + 1.6f, reliefR = 4;
	const Outline profile = Pen(0, WebInner + 2)
								.To(14, WebInner + 2)
								.To(14, WebOuter + 1.2f)
								.To(J20 / 2, WebOuter + 1.2f)
								.To(J20 / 2, SealFlyZ1() + 3)
								.To(NeckR, SealFlyZ1() + 4.6f)
								.To(NeckR, ConeStartZ - 1.4f)
								.To(ConeBig / 2, ConeStartZ)
								.To(ConeSmall / 2, ConeEndZ())
								.To(reliefR, ConeEndZ())
								.To(reliefR, threadZ + 0.6f)
								.To(0, threadZ + 0.6f)
								.Close();
	const Solid journals = Zoned(Lathe(profile, Along::Z), Along::Z, Forged,
								 [](Vec2 at, Vec2) { return at.y > SealFlyZ1() + 4.6f && at.y < ConeStartZ - 1.4f; });
	const Solid shaft = (web - PinSeat()).With(journals - FlywheelKey.Slot().Of(Forged));
	const Solid thread = Thread(10, M10Pitch, threadZ, CrankFlyEnd(), Along::Z);
	const Solid stroke = Etched(RoundText("C" + std::to_string(int(EngineModule1Spec::Stroke)), 6, 24.5f, 52),
								WebOuter - 2, PbrKind::SteelPolished);
	return OnShaft(shaft.With(thread), Crank).With(stroke);
});

static const Part ClutchHalf("M2_Semialbero_Frizione", {PbrKind::SteelPolished, 0.4f}, [] {
	const float threadZ = J15End() - 1.4f, reliefR = 5;
	const Outline profile = Pen(0, -WebInner - 2)
								.To(13, -WebInner - 2)
								.To(13, -WebOuter - 1.2f)
								.To(J17 / 2 - 0.6f, -WebOuter - 1.2f) // the grinding wheel runs out here
								.To(J17 / 2 - 0.6f, -WebOuter - 2.6f)
								.To(J17 / 2, -WebOuter - 3.2f)
								.To(J17 / 2, J17End() + 0.4f)
								.To(J17 / 2 - 0.4f, J17End())
								.To(J15 / 2, J17End())
								.To(J15 / 2, J15End())
								.To(reliefR, J15End())
								.To(reliefR, threadZ - 0.6f)
								.To(0, threadZ - 0.6f)
								.Close();
	// A cheek that holds the pin, and the counterweight opposite it; beside the cheek the die leaves only a thin wall.
	const Outline weight = Rectangle(2 * WebDia, WebDia, {0, -2 - WebDia / 2});
	const Outline flanks = (Circle(WebDia + 24) - weight - Hull(CrankPin, 33, {0, 0}, 40)).Rounded(9, 0);
	Solid web = Web() - Hollow(flanks, 30, WebInner + 4.5f, 2.5f) - PinSeat();
	// Drilled until it ran true.
	const Outline drill({{0, WebOuter - 7}, {4, WebOuter - 5}, {4, WebOuter + 1}, {0, WebOuter + 1}});
	const Solid hole = Lathe(drill, Along::Z, 0, 360, 24).Of(Forged);
	web -= hole.Copies({{Polar(32, 246), 0}, {Polar(32, 270), 0}, {Polar(32, 294), 0}});
	const Solid shaft = web.Mirrored(Along::Z).With(Lathe(profile, Along::Z) - PinionKey.Slot().Of(Forged));
	const Solid thread = Thread(12, M12Pitch, CrankClutchEnd(), threadZ, Along::Z);
	return OnShaft(shaft.With(thread), Crank);
});

static const Part PinPart("M2_Perno_Manovella", {PbrKind::SteelPolished, 0.25f}, [] {
	constexpr float R = CrankPinDia / 2, End = CrankPinLen / 2;
	// Bored from both ends, which are eased for the press.
	const Outline profile = BothSides({{0, 6}, {4, 8}, {4, End - 1.6f}, {5.6f, End}, {R - 0.6f, End}, {R, End - 0.7f}});
	const Solid pin = Lathe(profile, Along::Z, 0, 360, 40);
	return OnShaft(pin.Moved({CrankPin, 0}), Crank);
});

/// Forged: an I between two eyes, coppered so that only their bores take the hardening.
/// Oil reaches both bearings through slots.
static const Part RodPart("M2_Biella", {PbrKind::Copper, 0.3f}, [] {
	const Vec2 small{0, EngineModule1Spec::PinY()};
	const Outline shank({{-10, CrankPin.y}, {10, CrankPin.y}, {6, small.y}, {-6, small.y}});
	const Outline whole = Circle(BigEndOd - 1, CrankPin) + Circle(SmallEndOd - 1, small) + shank;
	Solid body = Slab(whole.Rounded(1.5f, 14), -4.2f, 4.2f, 1.2f);
	body += Slab(Circle(BigEndOd, CrankPin), -BigEndW / 2 - 0.3f, BigEndW / 2 + 0.3f, 1.2f);
	body += Slab(Circle(SmallEndOd, small), -SmallEndW / 2 - 0.3f, SmallEndW / 2 + 0.3f, 1.2f);
	// The I's hollows, their sides as steep as the die lets go.
	const Outline hollow = Outline({{-6.4f, 45.5f}, {6.4f, 45.5f}, {3.9f, 108.5f}, {-3.9f, 108.5f}}).Rounded(2.4f);
	const Vec2 steep{0.94f, -0.34f};
	const Solid pocket = Layered(hollow, {{1.5f, 1, steep}, {4.2f, 0, steep}, {6.9f, -1, steep}});
	body -= pocket.With(pocket.Turned(Along::Y, 180));
	// Both eyes are ground to their width.
	for (const float side : {1.f, -1.f}) {
		const float big = side * BigEndW / 2, little = side * SmallEndW / 2, far = side * 20;
		body -= Cylinder(BigEndOd + 8, big, far, Along::Z, CrankPin)
					.With(Cylinder(SmallEndOd + 8, little, far, Along::Z, small))
					.Of(PbrKind::SteelPolished);
	}
	body -= Cylinder(BigEndBore, -20, 20, Along::Z, CrankPin).Of(PbrKind::SteelPolished);
	body -= Cylinder(SmallEndId, -20, 20, Along::Z, small).Of(PbrKind::SteelPolished);
	const Outline slot = Rectangle(2.6f, 7).Rounded(1.2f);
	for (const float side : {40.f, -40.f}) body -= Extrude(slot, 10, 20).Turned(Along::Z, side).Moved({CrankPin, 0});
	body -= Extrude(slot, 8, 14).Moved({small, 0});
	const Solid length =
		Etched(Stamped(std::to_string(int(EngineModule1Spec::Rod)) + " MM", 4.4f).Turned(-90).Moved({0, 66}), 1.5f,
			   PbrKind::SteelPolished)
			.Turned(Along::X, -90);
	return body.With(length).With(length.Turned(Along::Y, 180));
});

/// The rollers' lengths count their trunnions, which turn in the cage's rims.
static const Part BigCage("M2_Gabbia_Testa_Biella", {PbrKind::SteelZinc, 0.15f}, [] {
	const Solid cage = RollerCage(BigCageId, BigCageOd, BigCageW - 0.2f, BigRollers, BigRollerDia, BigRollerLen - 2.2f);
	return Swapped(cage, PbrKind::IronMachined, PbrKind::Copper).Moved({CrankPin.x, -BigCageW / 2 + 0.1f, -CrankPin.y});
});

static const Part RodShim("M2_Rasamento_Biella", {PbrKind::Copper, 0.12f}, [] {
	const Outline grooves = Slot({CrankPinDia / 2 - 2, 0}, {CrankPinDia / 2 + 2.4f, 0}, 2.6f).Around(4, 45);
	const Outline ring = Washer(BigEndOd, CrankPinDia + 0.1f) - grooves;
	return Extrude(ring, 0, RodShimT).Moved({CrankPin.x, 0, -CrankPin.y});
});

static const Part ConeKey("M2_Chiavetta_3x5", {PbrKind::IronMachined, 0.3f},
						  [] { return OnShaft(FlywheelKey.Body(), Crank); });
static const Part GearKey("M2_Chiavetta_3x3", {PbrKind::IronMachined, 0.3f},
						  [] { return OnShaft(PinionKey.Body(), Crank); });

} // namespace Torvella::Models
