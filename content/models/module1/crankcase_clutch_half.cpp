#include "crankcase.h"

/// The clutch half carries the swing arm, the shock absorber and the rear brake.
namespace Torvella::Models {

namespace {

// The swing arm is drawn upright, as (z, along the arm); its x points away from the cylinder.
constexpr Vec2 ArmRoot{60, 2};
constexpr float ArmInner = -4, WebInner = -1, WebOuter = 3, ArmOuter = 14; // x
const float ArmLength = glm::distance(ArmRoot, M1::SilentBlock);
const Vec2 ClutchKnee{-45, 50}, ClutchTip{-62, ArmLength}, FlywheelKnee{-2, 34}, FlywheelTip{62, ArmLength};
const std::vector<Vec2> Braces{{-40, 52}, {11, 76}, {-48.5f, 112}, {39.5f, 140}, {-55, ArmLength - 12}};

Solid OnArm(const Solid& upright) {
	const Vec2 way = M1::SilentBlock - ArmRoot;
	return upright.Turned(Along::Z, -std::atan2(way.x, way.y) * Engine::RadToDeg).Moved({ArmRoot, 0});
}

/// From the crankcase to the pivot: a web between two flanges, braced like a bridge, with the pivot's tube across its
/// end.
Solid SwingArm() {
	const Outline wall({{-45, -10}, {-2, -10}, FlywheelKnee, FlywheelTip, ClutchTip, ClutchKnee});
	const Outline inside = wall.Grown(-4.5f, true) & Rectangle(200, ArmLength - 58, {0, ArmLength / 2 + 11});
	Outline bays = inside;
	for (size_t i = 1; i < Braces.size(); ++i) bays = bays - Slot(Braces[i - 1], Braces[i], 3.6f);
	bays = bays.Grown(-1.5f, true).Grown(1.5f).Coarse(1);
	Solid arm = Extrude(wall, ArmInner, ArmOuter, Along::X);
	arm -=
		Extrude(bays, ArmOuter + 1, WebOuter, Along::X, 3).With(Extrude(inside, ArmInner - 1, WebInner, Along::X, 10));
	const float tube = M1::PivotTubeLength / 2;
	arm = OnArm(arm) + Extrude(Circle(M1::PivotTubeOd, M1::SilentBlock, 28), -tube, tube, Along::Z);
	// Its root is as deep as the housing, beside the bolts.
	return arm + Drafted(Hull({67, -34}, 22, {71, 14}, 24), -2.5f, -28);
}

/// On a flange of the arm, reading from one point towards the other.
Solid OnFlange(const Solid& marks, Vec2 from, Vec2 to, bool clutchSide) {
	const Vec2 way = to - from, middle = (from + to) / 2.f;
	const Solid upright = marks.Turned(Along::Z, -90).Turned(Along::X, clutchSide ? 0 : 180);
	return OnArm(upright.Turned(Along::X, std::atan2(way.x, way.y) * Engine::RadToDeg)
					 .Moved({(ArmInner + ArmOuter) / 2, middle.y, middle.x}));
}

/// The maker's name, the engine's number, and the seam that the die's halves leave along the pivot's tube.
Solid CastMarks() {
	constexpr float SeamLength = M1::PivotTubeLength - 3;
	const Solid seam = Ridges({{{-SeamLength / 2, 0}, {SeamLength / 2, 0}}}, 1.4f, 0.6f)
						   .Moved({0, 0, 0.1f - M1::PivotTubeOd / 2})
						   .Turned(Along::Y, -90);
	Solid braces; // on the web's other side they only show as ribs
	for (size_t i = 1; i < Braces.size(); ++i) braces = braces.With(Ridges({{Braces[i - 1], Braces[i]}}, 5, 2.8f));
	return OnFlange(Embossed("ALLODOLA", 10), ClutchKnee, ClutchTip, true)
		.With(OnFlange(Embossed("RU3M 7141", 8), FlywheelKnee, FlywheelTip, false))
		.With(OnArm(braces.Mirrored(Along::Z).Turned(Along::Y, -90).Moved({WebInner, 0, 0})))
		.With(seam.Around(2, Along::Z).Moved({M1::SilentBlock, 0}));
}

/// Reaches past the clutch cover to the brake plate. It is open towards the clutch; beyond the cover it closes to a
/// whole ring about the axle.
Solid BrakeArm() {
	constexpr float End = M2::BrakeEngineZ(M2::BrakePlateZ0), CollarDia = 36;
	const Outline shell = BrakeFoot() - Circle(51, Wheel) - Circle(2 * M2::SectorOuterR + 12, Lay);
	Solid arm = Extrude(shell.Coarse(0.2f), End - 3, -20, Along::Z);
	arm += Extrude((BrakeFoot().Grown(0.6f) + Circle(CollarDia, Wheel)).Coarse(0.2f), End - 4, End + 9, Along::Z);
	return arm + Gussets(Wheel, {-135, -100, -65, -30}, CoilSeatZ, {31, End + 14}, {62, CoilSeatZ - 2});
}

/// Room for the pinion on the crank, under a dome that joins the clutch chamber.
Outline PinionRoom() { return Hull(Crank, 52, Lay, 60); }

constexpr Vec2 OilPlug{-58, -150};

Solid ClutchHousing() {
	// Over both chambers, and on to the shock absorber; the ignition coil's bracket is screwed to this rib.
	const Outline rib = Slot({62, -42}, {64, -140}, 19) + Hull({62, -66}, 22, {20, -66}, 30);
	Solid half = Drafted(ChamberWalls(), 2, CoilSeatZ) + Drafted(rib.Rounded(0, 6), -4, CoilSeatZ);
	half += Extrude((CoverJoint() + CoverRoom()).Coarse(0.2f), M2::CaseCoverFaceZ - 4, -24, Along::Z);
	half += Boss(Crank, 65, -10, -71, 28);
	half += Gussets(Crank, {90}, CoilSeatZ, {30, -65}, {60, -41})
				.With(Gussets(Crank, {0, 55, 125, 180}, CoilSeatZ, {30, -62}, {44.5f, -32}));
	half +=
		Boss(Wheel, 60, -20, -41, 18).With(Boss(M1::ShockEye, 28, -5, -40, 20)).With(Boss(OilPlug, 22, -10, -36, 16));
	return half;
}

} // namespace

static const Part ClutchHalf("M1_Semicarter_Frizione", DieCasting, [] {
	Solid half = ClutchHousing();
	AddLugs(half, false);
	for (const Solid& piece : {Deck(), SwingArm(), BrakeArm()}) half += piece;

	// Joint with the other half: everything but the arm, which passes beside it.
	half -= Machined(Extrude(Rectangle(180, 300, {-20, -86.1f}) + Rectangle(84, 40, {0, 60}), -Half, 100, Along::Z));
	// Chambers, as cast.
	half -= Extrude(GearRoom().Coarse(0.2f), GearFloorClutch, 10, Along::Z).Of(PbrKind::AluCast);
	half -= Machined(Extrude(CrankRoom().Coarse(0.15f), -M1::CrankChamberHalfW, 10, Along::Z));
	half -= Extrude(CoverRoom().Coarse(0.2f), M2::CaseClutchFloorZ, -120, Along::Z).Of(PbrKind::AluCast);
	half -= Extrude(PinionRoom().Coarse(0.4f), M2::CaseClutchFloorZ - 0.3f, -66, Along::Z).Of(PbrKind::AluCast);
	const Outline underClutch = Pockets(Lay, 30, 52, {-28, 8, 44}) + Pockets(Lay, 30, 52, {104, 140, 176, 212, 248});
	half -= GearPockets(GearFloorClutch, 30, 4.5f)
				.With(Extrude(underClutch, M2::CaseClutchFloorZ - 1, M2::CaseClutchFloorZ + 5, Along::Z, 10));
	half -= Machined(Extrude((CoverJoint() + CoverRoom()).Grown(1.5f) + Circle(22).Copies(CoverScrews()),
							 M2::CaseCoverFaceZ, -100, Along::Z));

	MachineDeck(half);
	MachineBolts(half, false, 3);

	// Main bearing with its circlip, layshaft bearing and seal, wheel bearing.
	half -= Seat(Crank, 47, M2::B6303Z0(), -40);
	half -= Hole(Crank, M2::DIN472_47.grooveDia + 0.4f, M2::Seeger47Z() + 0.1f,
				 M2::Seeger47Z() - M2::DIN472_47.grooveWidth, 16);
	half -= Hole(Crank, 30, 0, -30, 16);
	half -= Seat(Lay, 47, M2::B16005Z0, -60);
	half -= Hole(Lay, 36, -10, -40, 16);
	half -= Seat(Wheel, 47, M2::B6204Z0, M2::B6204Z1);
	half -= Hole(Wheel, 36, -10, -30, 16);
	half -= Hole(Wheel, 21.5f, -30, -150, 16);
	const float brake = M2::BrakeEngineZ(M2::BrakePlateZ0);
	half -= Machined(Extrude(Rectangle(100, 100, Wheel), brake, brake - 20, Along::Z));
	half -= Hole(Wheel, 29, brake + 7, brake - 5, 18); // a dust ring's
	half -= Drilled(BrakeFootScrews(), M6Hole, brake + 15, brake - 5)
				.With(Drilled(CoilScrews(), M6Hole, CoilSeatZ + 14, CoilSeatZ - 10));

	// Cover screws, pivot, shock absorber, oil.
	half -= Drilled(CoverScrews(), M6Hole, M2::CaseCoverFaceZ + 17, -100);
	half -= Hole(M1::ShockEye, 10.1f, -60, 10, 12).With(Hole(M1::SilentBlock, 10.4f, -100, 100, 16));

	// The pivot's bushes: a steel sleeve in rubber, of which one sees the end.
	const float tube = M1::PivotTubeLength / 2;
	Solid rubber =
		Extrude(Circle(26.4f, M1::SilentBlock, 24) - Circle(16, M1::SilentBlock, 20), 0, tube + 0.05f, Along::Z);
	std::erase_if(rubber.faces, [](const Solid::Face& face) { return face.normals[0].z < 0.9f; });
	rubber = rubber.With(rubber.Mirrored(Along::Z)).Of(PbrKind::RubberNBR);
	half = half.Of(PbrKind::AluMachined, [&](Vec3 at, Vec3 normal) {
		const bool onTube = std::abs(at.z) > tube - 0.1f && at.y > 100;
		const bool onEye = at.z < -39.9f && glm::distance(Vec2(at), M1::ShockEye) < 14;
		return std::abs(normal.z) > 0.99f && (onTube || onEye);
	});
	return half.With(Machined(Extrude(Hexagon(13, OilPlug), -35, -41, Along::Z))).With(rubber).With(CastMarks());
});

} // namespace Torvella::Models
