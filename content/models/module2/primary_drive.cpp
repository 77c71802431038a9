#include "shafts.h"

/// Pinion on the crank, crown with its cushioning springs on the clutch bell.
namespace Torvella::Models {

using namespace EngineModule2Spec;

namespace {

const float PinionTurn = MeshPhaseDriver(Crank, Lay), CrownTurn = MeshPhaseDriven(Crank, Lay, CrownZ);

/// Helical teeth over the drive's whole face; in its middle one tooth points at `turnDeg`. Right-handed with `hand` 1,
/// left with −1.
Solid HelicalTeeth(int teeth, float shift, float turnDeg, float hand, const Outline& hole) {
	const float helix = PrimaryBetaDeg * Engine::DegToRad;
	const Gear gear{teeth, PrimaryMn / std::cos(helix), shift, GearThinning};
	const float sweep = hand * PrimaryFace * std::tan(helix) / (gear.PitchDiameter() / 2) * Engine::RadToDeg;
	return ExtrudeTwisted(Teeth(gear).Turned(turnDeg - sweep / 2) - hole, PinionTeethZ1(), PinionTeethZ0(), sweep,
						  Along::Z);
}

// The cushioning springs lie in windows through crown, bell and inner plate, on one circle with the rivets between
// them.
constexpr float SpringZ = (CrownWebZ0 + CrownWebZ1) / 2;
constexpr float FirstSpringDeg = 30;
Outline SpringWindows(float width, float length) {
	return Rectangle(width, length, {CushRadius, 0}).Rounded(1.2f).Around(CushSprings, FirstSpringDeg);
}
constexpr float RivetDia = 5;
Outline RivetHoles() { return Circle(RivetDia + 0.1f).Copies(OnCircle(CushSprings, CushRadius)); }

constexpr float CrownSeatDia = 42; // the crown can turn a little on the bell

} // namespace

static const Part PinionPart("M2_Pignone_24", {PbrKind::IronMachined, 0.25f}, [] {
	Solid pinion = HelicalTeeth(PinionZ, PrimaryX1, PinionTurn, -1, Circle(J15));
	pinion += Extrude(Washer(27, J17 + 0.1f), PinionTeethZ0() - 0.5f, PinionZ0(), Along::Z).Of(PbrKind::SteelPolished);
	pinion -= Extrude(Washer(33, 25), PinionTeethZ1() - 1, PinionTeethZ1() + 1, Along::Z).Of(PbrKind::SteelPolished);
	pinion -= PinionKey.Groove(-60, -30).Of(PbrKind::SteelPolished);
	return OnShaft(pinion, Crank, PinionTurn);
});

static const Part CrownPart("M2_Corona_61", {PbrKind::IronMachined, 0.25f}, [] {
	const Outline rivets = Arc(2 * CushRadius + 6.5f, 2 * CushRadius - 6.5f, -6, 6).Rounded(2.5f).Around(CushSprings);
	Solid crown = HelicalTeeth(CrownZ, PrimaryX2, CrownTurn, 1, Circle(CrownSeatDia + 0.1f));
	// Hollow above its web.
	const Outline hollow = Pen(CrownSeatDia / 2 - 2, CrownWebZ0)
							   .To(45.5f, CrownWebZ0)
							   .To(47.5f, CrownWebZ0 + 2)
							   .To(47.5f, PinionTeethZ0() + 1)
							   .To(CrownSeatDia / 2 - 2, PinionTeethZ0() + 1)
							   .Close();
	crown -= Lathe(hollow, Along::Z).Of(PbrKind::SteelPolished);
	crown -= Extrude(SpringWindows(CushDia + 0.6f, CushLen + 0.8f) + rivets, CrownWebZ1 - 1, CrownWebZ0 + 1, Along::Z);
	return OnShaft(crown.Moved({Lay, 0}), Lay, CrownTurn);
});

/// Basket with a slot for every tab of the cork plates; its hub turns in bearing and seal, the layshaft in its bush.
static const Part BellPart("M2_Campana", {PbrKind::IronMachined, 0.35f}, [] {
	constexpr float HubTop = Seeger25Z + 1.4f, Bore = 17.5f;
	const Outline profile = Pen(Bore / 2, BellBottomZ1)
								.To(BellInnerDia / 2 - 2, BellBottomZ1)
								.To(BellInnerDia / 2, BellBottomZ1 - 2)
								.To(BellInnerDia / 2, BellOpenZ())
								.To(BellOd / 2, BellOpenZ())
								.To(BellOd / 2, BellBottomZ0 - 2)
								.To(BellOd / 2 - 2, BellBottomZ0)
								.To(CrownSeatDia / 2, BellBottomZ0)
								.To(CrownSeatDia / 2, CrownWebZ0)
								.To(15, CrownWebZ0)
								.To(15, SealBellZ1() - 0.8f)
								.To(11.35f, SealBellZ1() - 0.4f)
								.To(11.35f, SealBellZ0() + 0.1f)
								.To(12.5f, SealBellZ0() + 0.3f)
								.To(12.5f, Seeger25Z - DIN471_25.grooveWidth)
								.To(DIN471_25.grooveDia / 2, Seeger25Z - DIN471_25.grooveWidth)
								.To(DIN471_25.grooveDia / 2, Seeger25Z)
								.To(12.5f, Seeger25Z)
								.To(12.5f, HubTop)
								.To(Bore / 2, HubTop)
								.Close();
	Solid bell = Lathe(profile).Of(
		PbrKind::SteelPolished, [](Vec3 at, Vec3) { return at.y > CrownWebZ0 && glm::length(Vec2(at.x, at.z)) < 13; });
	const Outline slot = Rectangle(12, 11.6f, {53, 0}).Around(ClutchBellSlots);
	bell -= Extrude(slot, BellOpenZ() - 1, HubBaseZ0 + 0.5f);
	bell -= Extrude(SpringWindows(CushDia - 0.6f, CushLen + 0.3f) + RivetHoles(), BellBottomZ1 - 1, BellBottomZ0 + 1);
	const Solid bush = Extrude(Washer(Bore - 0.02f, 15.1f), BellBottomZ1 + 0.3f, HubTop - 0.3f);
	return bell.With(bush.Of(PbrKind::Brass));
});

static const Part CushPlate("M2_Piattello_Parastrappi", {PbrKind::SteelZinc, 0.2f}, [] {
	const Outline plate = Washer(90, 30.4f) - SpringWindows(CushDia - 0.6f, CushLen + 0.3f) - RivetHoles();
	return Extrude(plate, CrownWebZ0, CushPlateZ0);
});

/// Lies across its radius.
static const Part CushSpring("M2_Molla_Parastrappi", {PbrKind::SteelBlack, 0.1f}, [] {
	const Solid spring = CoilSpring({CushWire, CushDia - CushWire, CushLen, 7.5f});
	return spring.Moved({0, -CushLen / 2, 0}).Turned(Along::X, 90).Moved({CushRadius, SpringZ, 0});
});

static const Part Rivet("M2_Ribattino", {PbrKind::SteelZinc, 0.15f}, [] {
	constexpr float Head = 1.4f, Low = BellBottomZ1, High = CushPlateZ0;
	const Outline profile = Pen(0, Low - Head)
								.To(2, Low - Head)
								.ArcTo({4, Low}, 0.6f)
								.To(RivetDia / 2, Low)
								.To(RivetDia / 2, High)
								.To(4, High)
								.ArcTo({2, High + Head}, 0.6f)
								.To(0, High + Head)
								.Close();
	return Lathe(profile).Moved({CushRadius, 0, 0});
});

static const Part PinionShim("M2_Rasamento_Pignone", {PbrKind::SteelPolished, 0.1f},
							 [] { return Extrude(Washer(26, J17 + 0.1f), PinionZ0(), PinionShimZ0()); });

/// A washer with a tab that is bent up against one of the nut's flats.
static Solid TabWasher(float outer, float inner, float z, float nutFlat, float flatDeg) {
	const Solid ring = Extrude(Washer(outer, inner), z - TabWasherT, z, Along::Z);
	const Solid tab = Block({nutFlat / 2 + 0.05f, -3.5f, z - 5.5f}, {nutFlat / 2 + 0.05f + TabWasherT, 3.5f, z - 0.2f});
	return OnShaft((ring + tab.Turned(Along::Z, flatDeg)), Vec2(0));
}
static const Part PinionTab("M2_Rondella_Pieghevole_M12", {PbrKind::SteelZinc, 0.15f},
							[] { return TabWasher(25, 12.3f, J15End(), NutM12AF, 90); });
static const Part PinionNut("M2_Dado_M12x125", {PbrKind::SteelZinc, 0.25f}, [] {
	return Nut(NutM12AF, NutM12H, 12, M12Pitch).Moved({0, J15End() - TabWasherT - NutM12H, 0});
});

static const Part ClutchTab("M2_Rondella_Pieghevole_M10", {PbrKind::SteelZinc, 0.15f}, [] {
	return TabWasher(21, 10.3f, ClutchNutZ0() + TabWasherT, NutM10AF, MeshPhaseDriver(Lay, Wheel) + 90);
});
static const Part ClutchNut("M2_Dado_M10x125", {PbrKind::SteelZinc, 0.25f}, [] {
	return Nut(NutM10AF, NutM10H, 10, M10Pitch).Moved({0, ClutchNutZ0() - NutM10H, 0});
});

} // namespace Torvella::Models
