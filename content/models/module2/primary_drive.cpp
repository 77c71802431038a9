#include "shafts.h"

/// Pinion on the crank, crown with its cushioning springs on the clutch bell.
namespace Torvella::Models {

using namespace EngineModule2Spec;

namespace {

const float PinionTurn = MeshPhaseDriver(Crank, Lay), CrownTurn = MeshPhaseDriven(Crank, Lay, CrownZ);

/// Teeth along z that turn by `sweepDeg` on their way, in short pieces: a flank twisted in one piece shows its
/// diagonal.
Solid Helix(const Outline& teeth, float from, float to, float sweepDeg) {
	constexpr float MostDeg = 5.5f; // a piece
	const int pieces = int(std::ceil(std::abs(sweepDeg) / MostDeg));
	std::vector<Vec3> axis;
	for (int i = 0; i <= pieces; ++i) axis.push_back({0, 0, Engine::Lerp(from, to, float(i) / float(pieces))});
	SweepOptions upright;
	upright.side = Engine::Right;
	Solid helix = Sweep(teeth, axis, upright);
	const auto turn = [&](const glm::dvec3& at) {
		return Engine::AngleAxis(sweepDeg * (float(at.z) - from) / (to - from), Engine::Forward);
	};
	for (Solid::Face& face : helix.faces) {
		face.mapped = false;
		for (int i = 0; i < 3; ++i) face.normals[i] = turn(helix.points[face.points[i]]) * face.normals[i];
	}
	for (glm::dvec3& point : helix.points) point = turn(point) * Vec3(point);
	return helix;
}

/// Helical teeth over the drive's whole face; in its middle one tooth points at `turnDeg`. Right-handed with `hand` 1,
/// left with −1. `hollow` is turned out of the blank first, drawn as (radius, height).
Solid HelicalGear(int teeth, float shift, float turnDeg, float hand, float boreDia, const Outline& hollow) {
	constexpr float Low = PinionTeethZ1(), High = PinionTeethZ0(),
					Over = 0.05f; // the cutter runs out beyond both faces
	const float helix = PrimaryBetaDeg * Engine::DegToRad;
	const Gear gear{teeth, PrimaryMn / std::cos(helix), shift, GearThinning};
	const float sweep = hand * PrimaryFace * std::tan(helix) / (gear.PitchDiameter() / 2) * Engine::RadToDeg;
	const Solid cut = Helix(Teeth(gear).Coarse(0.05f).Turned(turnDeg - sweep / 2), Low - Over, High + Over, sweep);
	return GearBlank(ChamferedDisc(boreDia, gear, Low, High) - hollow, gear, turnDeg) & cut;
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

static const Part PinionPart("M2_Pignone_24", {PbrKind::SteelPolished, 0.25f}, [] {
	constexpr float Bore = J17 / 2 + 0.05f, Hub = 13.5f, Face = PinionTeethZ0();
	const Outline hub = Pen(Bore, Face - 0.5f)
							.To(Hub + 1, Face - 0.5f)
							.To(Hub + 1, Face)
							.ArcTo({Hub, Face + 1}, -0.3f)
							.To(Hub, PinionZ0())
							.To(Bore, PinionZ0())
							.Close();
	const Outline recess = Pen(12.6f, Face - PrimaryFace + 0.9f)
							   .To(12, Face - PrimaryFace - 1)
							   .To(17.2f, Face - PrimaryFace - 1)
							   .To(16.6f, Face - PrimaryFace + 0.9f)
							   .Close();
	const Solid groove = PinionKey.Groove(-60, -30);
	const Solid pinion =
		(HelicalGear(PinionZ, PrimaryX1, PinionTurn, -1, J15, recess) - groove).With(Lathe(hub, Along::Z) - groove);
	return OnShaft(pinion, Crank, PinionTurn)
		.With(Etched(RoundText("Z" + std::to_string(PinionZ), 2.6f, -16.7f, 100), Face, Forged));
});

static const Part CrownPart("M2_Corona_61", {PbrKind::SteelPolished, 0.25f}, [] {
	const Outline rivets = Arc(2 * CushRadius + 6.5f, 2 * CushRadius - 6.5f, -6, 6).Rounded(2.5f).Around(CushSprings);
	// Hollow above its web.
	const Outline hollow = Pen(CrownSeatDia / 2 - 2, CrownWebZ0)
							   .To(45.5f, CrownWebZ0)
							   .To(47.5f, CrownWebZ0 + 2)
							   .To(47.5f, PinionTeethZ0() + 1)
							   .To(CrownSeatDia / 2 - 2, PinionTeethZ0() + 1)
							   .Close();
	Solid crown = HelicalGear(CrownZ, PrimaryX2, CrownTurn, 1, CrownSeatDia + 0.1f, hollow);
	crown -= Extrude((SpringWindows(CushDia + 0.6f, CushLen + 0.8f) + rivets).Coarse(0.08f), CrownWebZ1 - 1,
					 CrownWebZ0 + 1, Along::Z);
	return OnShaft(crown.Moved({Lay, 0}), Lay, CrownTurn);
});

/// Basket with a slot for every tab of the cork plates; its hub turns in bearing and seal, the layshaft in its bush.
static const Part BellPart("M2_Campana", {PbrKind::SteelPolished, 0.35f}, [] {
	constexpr float HubTop = Seeger25Z + 1.4f, Bore = 17.5f,
					Thrust = HubBaseZ0 + 0.4f; // the clutch hub runs against a boss
	const Outline profile = Pen(Bore / 2, Thrust)
								.To(16, Thrust)
								.To(17.5f, BellBottomZ1)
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
	// Its wall and hub are turned, its bottom stays as it was forged.
	Solid bell = Zoned(Lathe(profile, Along::Y, 0, 360, 64), Along::Y, Forged, [](Vec2 at, Vec2 normal) {
		return at.x > CrownSeatDia / 2 + 1 && at.x < BellInnerDia / 2 + 1 && at.y > BellBottomZ1 - 3 &&
			   at.y < BellBottomZ0 + 0.1f && normal.x < 0.5f;
	});
	// Seen from outside, as (round the wall, height): a slot with a round root, and the oil's way out of every finger.
	const Outline slot = Rectangle(11.6f, 40, {0, HubBaseZ0 + 0.5f - 20}).Rounded(3).Coarse(0.08f);
	const Outline oilHole = Circle(8, {0, BellOpenZ() + 12}, 20);
	const auto through = [](const Outline& shape) {
		return Extrude(shape, 46, 60, Along::X).Around(ClutchBellSlots, Along::Y);
	};
	bell -= through(slot).With(through(oilHole).Turned(Along::Y, 180.f / ClutchBellSlots));
	const Outline windows = (SpringWindows(CushDia - 0.6f, CushLen + 0.3f) + RivetHoles()).Coarse(0.08f);
	bell -= Extrude(windows, BellBottomZ1 - 1, BellBottomZ0 + 1);
	const Solid bush = TurnedWasher(Bore - 0.02f, 15.1f, Thrust + 0.3f, HubTop - 0.3f);
	return bell.With(bush.Of(PbrKind::Brass));
});

/// Round every window its sheet is pressed up, to hold the spring.
static const Part CushPlate("M2_Piattello_Parastrappi", {PbrKind::SteelZinc, 0.25f}, [] {
	constexpr float Width = CushDia - 0.6f, Length = CushLen + 0.3f, Sheet = 1.3f;
	const Outline windows = SpringWindows(Width, Length);
	// A bead round its hole keeps it flat.
	const Outline section({{15.2f, CrownWebZ0},
						   {45, CrownWebZ0},
						   {45, CushPlateZ0},
						   {23, CushPlateZ0},
						   {21.6f, CushPlateZ0 + 1.3f},
						   {19, CushPlateZ0 + 1.3f},
						   {17.6f, CushPlateZ0},
						   {15.2f, CushPlateZ0}});
	const Solid plate = Lathe(section, Along::Y, 0, 360, 60) +
						Extrude(windows.Grown(Sheet).Coarse(0.1f), CrownWebZ0 + 0.2f, CushPlateZ0 + 1.2f);
	return plate - Extrude((windows + RivetHoles()).Coarse(0.08f), CrownWebZ0 - 1, CushPlateZ0 + 3);
});

/// Lies across its radius.
static const Part CushSpring("M2_Molla_Parastrappi", {PbrKind::SteelBlack, 0.1f}, [] {
	const Solid spring = CoilSpring({CushWire, CushDia - CushWire, CushLen, 7});
	return spring.Moved({0, -CushLen / 2, 0}).Turned(Along::X, 90).Moved({CushRadius, SpringZ, 0});
});

/// As it sits in the pack: a round set head, and the shank's other end upset to a flatter one.
static const Part Rivet("M2_Ribattino", {PbrKind::SteelZinc, 0.12f, 0.002f}, [] {
	constexpr float Low = BellBottomZ1, High = CushPlateZ0;
	const auto disc = [](float radius, float from, float to) {
		return Rectangle(radius, to - from, {radius / 2, (from + to) / 2});
	};
	const Outline profile = disc(RivetDia / 2, Low - 0.1f, High + 0.1f) + disc(4.2f, Low - 0.5f, Low) +
							Dome(4.2f, -2, Low - 0.5f) + disc(3.9f, High, High + 0.6f) + Dome(3.9f, 1, High + 0.6f);
	Solid rivet = Lathe(profile, Along::Y, 0, 360, 28);
	for (Solid::Face& face : rivet.faces) face.mapped = false; // struck, not turned
	return rivet.Moved({CushRadius, 0, 0});
});

static const Part PinionShim("M2_Rasamento_Pignone", {PbrKind::IronMachined, 0.12f},
							 [] { return TurnedWasher(26, J17 + 0.1f, PinionZ0(), PinionShimZ0()); });

/// A washer whose one side was cut straight and bent up, against one of the nut's flats.
static Solid TabWasher(float outer, float inner, float z, float nutFlat, float flatDeg) {
	constexpr float Width = 9, Tall = 5.5f, T = TabWasherT, Bend = 0.9f;
	const float face = nutFlat / 2 + 0.05f; // the tab's side towards the nut
	const Outline cut = Rectangle(outer, 2 * outer, {face - Bend - 0.6f + outer / 2, 0});
	const Solid ring = Extrude((Washer(outer, inner) - cut).Rounded(0.9f, 0), 0, T);
	// Seen from its side: out of the ring, round the bend and up.
	const Outline strip = Pen(face - Bend - 1.8f, 0)
							  .To(face - Bend, 0)
							  .ArcAbout({face - Bend, T + Bend}, 90)
							  .To(face + T, Tall - 0.6f)
							  .To(face + T - 0.4f, Tall)
							  .To(face, Tall)
							  .To(face, T + Bend)
							  .ArcAbout({face - Bend, T + Bend}, -90)
							  .To(face - Bend - 1.8f, T)
							  .Close();
	const Solid tab = Extrude(strip, -Width / 2, Width / 2, Along::Z).Turned(Along::X, 90); // its y becomes z
	const Solid washer = ring.Turned(Along::X, 90) + tab;
	return OnShaft(washer.Mirrored(Along::Z).Turned(Along::Z, flatDeg).Moved({0, 0, z}), Vec2(0));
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
