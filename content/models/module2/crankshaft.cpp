#include "raised.h"
#include "shafts.h"

/// Built-up crankshaft with its connecting rod, at top dead centre.
namespace Torvella::Models {

using namespace EngineModule2Spec;

namespace {

constexpr Vec2 CrankPin{0, EngineModule1Spec::CrankR()};

/// A web of this shape, turned all over: lathe grooves run round its faces.
Solid Web(const Outline& shape, float from, float to) {
	constexpr float R = WebDia / 2, Edge = 0.8f;
	const Outline disc =
		Pen(0, from).To(R - Edge, from).To(R, from + Edge).To(R, to - Edge).To(R - Edge, to).To(0, to).Close();
	return Lathe(disc, Along::Z, 0, 360, 96) & Extrude(shape, from - 1, to + 1, Along::Z);
}

/// The turned part of a half-shaft, beginning inside its web.
Solid Journals(const Outline& profile) { return Lathe(profile, Along::Z).Of(PbrKind::SteelPolished); }

} // namespace

static const Part FlywheelHalf("M2_Semialbero_Volano", {PbrKind::IronMachined, 0.4f}, [] {
	// The notch lets the fresh gas in: this web is the engine's inlet valve. Pockets beside the pin balance it.
	const float middle = WebNotchCentreDeg, half = WebNotchDeg / 2;
	const Outline notch = Arc(WebDia + 20, WebNotchDia, middle - half, middle + half);
	const Outline pockets = (Arc(62, 37, 18, 162) - Circle(31, CrankPin)).Rounded(2.8f);
	const Solid web = Web((Circle(WebDia + 2) - notch).Rounded(0.8f, 3), WebInner, WebOuter) -
					  Extrude(pockets, WebOuter - 7.5f, WebOuter + 1, Along::Z);

	const float threadZ = ConeEndZ() + 1.6f, reliefR = 4;
	const Outline profile = Pen(0, WebInner + 2)
								.To(14, WebInner + 2)
								.To(14, WebOuter + 1.2f)
								.To(J20 / 2, WebOuter + 1.2f)
								.To(J20 / 2, SealFlyZ1() + 3)
								.To(ConeBig / 2 + 0.1f, SealFlyZ1() + 3.6f)
								.To(ConeBig / 2 + 0.1f, ConeStartZ - 1)
								.To(ConeBig / 2, ConeStartZ)
								.To(ConeSmall / 2, ConeEndZ())
								.To(reliefR, ConeEndZ())
								.To(reliefR, threadZ + 0.6f)
								.To(0, threadZ + 0.6f)
								.Close();
	const Solid shaft = web + (Journals(profile) - FlywheelKey.Slot());
	const Solid thread = Thread(10, M10Pitch, threadZ, CrankFlyEnd(), Along::Z).Of(PbrKind::SteelPolished);
	return OnShaft((shaft - Cylinder(CrankPinDia, 0, 30, Along::Z, CrankPin)).With(thread), Crank);
});

static const Part ClutchHalf("M2_Semialbero_Frizione", {PbrKind::IronMachined, 0.4f}, [] {
	const float threadZ = J15End() - 1.4f, reliefR = 5;
	const Outline profile = Pen(0, -WebInner - 2)
								.To(13, -WebInner - 2)
								.To(13, -WebOuter - 1.2f)
								.To(J17 / 2, -WebOuter - 1.2f)
								.To(J17 / 2, J17End() + 0.4f)
								.To(J17 / 2 - 0.4f, J17End())
								.To(J15 / 2, J17End())
								.To(J15 / 2, J15End())
								.To(reliefR, J15End())
								.To(reliefR, threadZ - 0.6f)
								.To(0, threadZ - 0.6f)
								.Close();
	// A cheek that holds the pin, and the counterweight opposite it.
	const Outline weight = Circle(WebDia + 2) & Rectangle(2 * WebDia, WebDia, {0, 2 - WebDia / 2});
	const Outline cheek = (weight + (Hull(CrankPin, 31, {0, 0}, 46) & Circle(WebDia + 2))).Rounded(3, 9);
	const Solid shaft = Web(cheek, -WebOuter, -WebInner) + (Journals(profile) - PinionKey.Slot());
	const Solid thread = Thread(12, M12Pitch, CrankClutchEnd(), threadZ, Along::Z).Of(PbrKind::SteelPolished);
	return OnShaft((shaft - Cylinder(CrankPinDia, -30, 0, Along::Z, CrankPin)).With(thread), Crank);
});

static const Part PinPart("M2_Perno_Manovella", {PbrKind::SteelPolished, 0.5f}, [] {
	Solid pin = Cylinder(CrankPinDia, -CrankPinLen / 2, CrankPinLen / 2, Along::Z);
	const Outline bore = Pen(0, 6)
							 .To(4, 8)
							 .To(4, CrankPinLen / 2 - 0.8f)
							 .To(5.8f, CrankPinLen / 2 + 1)
							 .To(0, CrankPinLen / 2 + 1)
							 .Close();
	const Solid hole = Lathe(bore, Along::Z).Of(PbrKind::IronMachined);
	pin -= hole;
	pin -= hole.Mirrored(Along::Z);
	return OnShaft(pin.Moved({CrankPin, 0}), Crank);
});

/// Forged: an I between two eyes. Oil reaches both bearings through slots.
static const Part RodPart("M2_Biella", {PbrKind::IronMachined, 0.3f}, [] {
	const Vec2 small{0, EngineModule1Spec::PinY()};
	const Outline shank({{-8, CrankPin.y}, {8, CrankPin.y}, {5.2f, small.y}, {-5.2f, small.y}});
	const Outline whole = Circle(BigEndOd - 1, CrankPin) + Circle(SmallEndOd - 1, small) + shank;
	Solid body = Slab(whole.Rounded(1.5f, 14), -4.2f, 4.2f, 1.2f);
	body += Slab(Circle(BigEndOd, CrankPin), -BigEndW / 2 - 0.3f, BigEndW / 2 + 0.3f, 1.2f);
	body += Slab(Circle(SmallEndOd, small), -SmallEndW / 2 - 0.3f, SmallEndW / 2 + 0.3f, 1.2f);
	// The I's hollows, their sides as steep as the die lets go.
	const Outline hollow = Outline({{-5.2f, 46.5f}, {5.2f, 46.5f}, {3.3f, 108}, {-3.3f, 108}}).Rounded(2.4f);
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
	return body;
});

/// The rollers' lengths count their trunnions, which turn in the cage's rims.
static const Part BigCage("M2_Gabbia_Testa_Biella", {PbrKind::SteelZinc, 0.15f}, [] {
	const Solid cage = RollerCage(BigCageId, BigCageOd, BigCageW - 0.2f, BigRollers, BigRollerDia, BigRollerLen - 2.2f);
	return cage.Moved({CrankPin.x, -BigCageW / 2 + 0.1f, -CrankPin.y});
});

static const Part RodShim("M2_Rasamento_Biella", {PbrKind::Brass, 0.12f}, [] {
	const Outline grooves = Slot({CrankPinDia / 2 - 2, 0}, {CrankPinDia / 2 + 2.4f, 0}, 2.6f).Around(4, 45);
	const Outline ring = Washer(BigEndOd, CrankPinDia + 0.1f) - grooves;
	return Extrude(ring, 0, RodShimT).Moved({CrankPin.x, 0, -CrankPin.y});
});

static const Part ConeKey("M2_Chiavetta_3x5", {PbrKind::IronMachined, 0.3f},
						  [] { return OnShaft(FlywheelKey.Body(), Crank); });
static const Part GearKey("M2_Chiavetta_3x3", {PbrKind::IronMachined, 0.3f},
						  [] { return OnShaft(PinionKey.Body(), Crank); });

} // namespace Torvella::Models
