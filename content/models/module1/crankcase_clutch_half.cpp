#include "cast.h"
#include "crankcase.h"

/// The clutch half carries the swing arm, the shock absorber and the rear brake.
namespace Torvella::Models {

namespace {

/// From the crankcase to the pivot: a wall that widens upwards, ribbed, with the pivot's tube across its end.
Solid SwingArm() {
	const Vec2 root{60, 2}, way = M1::SilentBlock - root;
	const float length = glm::length(way), lean = std::atan2(way.x, way.y) * Engine::RadToDeg;
	// Drawn upright, seen from the side of the wheel as (z, along the arm).
	const Outline wall({{-44, -14}, {-2, -14}, {-2, 34}, {62, length}, {-62, length}, {-44, 60}});
	std::vector<Lump> lumps{SoftPrism(wall.Rounded(6), -4, 4, 2, Along::X)};
	const auto rib = [&](Vec2 from, Vec2 to, float high) {
		lumps.push_back(Rib({-3, from.y, from.x}, {-3, to.y, to.x}, Engine::Right, high, high, 6).Rounded(0.5f));
	};
	rib({-42, -6}, {-58, length}, 17);
	rib({-4, 0}, {-4, 36}, 17);
	rib({-4, 36}, {58, length}, 17);
	for (Lump& lump : lumps) lump = lump.Turned(Along::Z, -lean).Moved({root, 0});
	// Its root is as deep as the housing, beside the bolts.
	lumps.push_back(SoftPrism(Hull({67, -34}, 22, {72, 26}, 28), -28, -2, 4, Along::Z));
	lumps.push_back(SoftPrism(Hull({71, 0}, 18, {76, 44}, 22), -43, -2, 5, Along::Z));
	lumps.push_back(SoftPrism(Circle(M1::PivotTubeOd, M1::SilentBlock), -M1::PivotTubeLength / 2 - 3,
							  M1::PivotTubeLength / 2 + 3, 1, Along::Z));
	return Moulded(Melt(lumps, 4), 2, 0.25f);
}

/// Reaches past the clutch cover to the brake plate. It is open towards the clutch; beyond the cover it closes to a
/// whole ring about the axle.
Solid BrakeArm() {
	constexpr float End = M2::BrakeEngineZ(M2::BrakePlateZ0), CollarDia = 36;
	const Outline shell = BrakeFoot() - Circle(51, Wheel) - Circle(2 * M2::SectorOuterR + 12, Lay);
	Solid arm = Extrude(shell.Coarse(0.2f), End - 3, -20, Along::Z);
	arm += Raised(BrakeFoot().Coarse(0.2f), End - 3, End + 9, 2);
	arm += Raised(Circle(CollarDia, Wheel), End - 3, End + 20, 2);
	for (const Vec2 screw : BrakeFootScrews()) arm += Cylinder(13, End - 3, End + 22, Along::Z, screw, 12);
	return arm;
}

/// Room for the pinion on the crank, under a dome that joins the clutch chamber.
Outline PinionRoom() { return Hull(Crank, 52, Lay, 60); }

Solid ClutchHousing() {
	constexpr float Plate = -11;
	Solid half = Raised(CaseShape(), 2, Plate, 2.2f);
	// Over both chambers, and on to the shock absorber; the ignition coil's bracket is screwed to this rib.
	const Outline rooms = GearRoom().Grown(4.5f) + (CrankRoom().Grown(4.5f) & Rectangle(200, 130, {0, -10}));
	const Outline rib = Slot({62, -42}, {64, -140}, 19) + Hull({62, -66}, 22, {20, -66}, 30);
	half += Raised((rooms + rib).Rounded(5, 6), -4, CoilSeatZ, 3);
	half += Extrude((CoverJoint() + CoverRoom()).Coarse(0.15f), M2::CaseCoverFaceZ - 4, -24, Along::Z);
	half += Raised(Circle(64, Crank), -10, -71, 8);
	half += Raised(Circle(60, Wheel), -20, -41, 2);
	half += Cylinder(27, -5, -40, Along::Z, M1::ShockEye, 24);
	// Oil filler and drain.
	half += Cylinder(22, -10, -36, Along::Z, {-58, -150}, 20);
	return half;
}

} // namespace

static const Part ClutchHalf("M1_Semicarter_Frizione", {PbrKind::AluCast, 0.5f, 0.1f}, [] {
	Solid half = ClutchHousing();
	AddBoltColumns(half, false);
	for (const Solid& piece : {Deck(), SwingArm(), BrakeArm()}) half += piece;

	// Joint with the other half: everything but the arm, which passes beside it.
	half -= Machined(Extrude(Rectangle(180, 300, {-20, -86.1f}) + Rectangle(84, 40, {0, 60}), -Half, 100, Along::Z));
	// Chambers, as cast.
	half -= Extrude(GearRoom().Coarse(0.35f), GearFloorClutch, 10, Along::Z).Of(PbrKind::AluCast);
	half -= Machined(Extrude(CrankRoom().Coarse(0.15f), -M1::CrankChamberHalfW, 10, Along::Z));
	half -= Extrude(CoverRoom().Coarse(0.2f), M2::CaseClutchFloorZ, -120, Along::Z).Of(PbrKind::AluCast);
	half -= Extrude(PinionRoom().Coarse(0.35f), M2::CaseClutchFloorZ - 0.3f, -66, Along::Z).Of(PbrKind::AluCast);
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
	half -= Machined(Cylinder(100, brake, brake - 20, Along::Z, Wheel));
	half -= Hole(Wheel, 29, brake + 7, brake - 5, 18); // a dust ring's
	half -= Drilled(BrakeFootScrews(), M6Hole, brake + 15, brake - 5)
				.With(Drilled(CoilScrews(), M6Hole, CoilSeatZ + 14, CoilSeatZ - 10));

	// Cover screws, pivot, shock absorber, oil.
	half -= Drilled(CoverScrews(), M6Hole, M2::CaseCoverFaceZ + 17, -100);
	const float tube = M1::PivotTubeLength / 2;
	half -= Machined(Block({60, 150, tube}, {140, 220, tube + 20}));
	half -= Machined(Block({60, 150, -tube - 20}, {140, 220, -tube}));
	half -= Machined(Cylinder(10.2f, -60, 10, Along::Z, M1::ShockEye));

	// The pivot's bushes: a steel sleeve in rubber, of which one sees the end.
	const Solid rubber =
		Lathe(Rectangle(4.3f, 3, {11.05f, 0}), Along::Z, 0, 360, 14).Moved({M1::SilentBlock, 0}).Of(PbrKind::RubberNBR);
	half -= rubber.Moved({0, 0, tube}).With(rubber.Moved({0, 0, -tube}));
	half -= Cylinder(10.6f, -100, 100, Along::Z, M1::SilentBlock, 16).Of(PbrKind::SteelZinc);
	half = half.Of(PbrKind::SteelZinc, [&](Vec3 at, Vec3 normal) {
		return std::abs(normal.z) > 0.9f && std::abs(at.z) > tube - 0.1f &&
			   glm::distance(Vec2(at), M1::SilentBlock) < 9;
	});
	const Solid plug = Extrude(Hexagon(13), -35, -41, Along::Z);
	return half.With(plug.Moved({-58, -150, 0}).Of(PbrKind::SteelZinc));
});

} // namespace Torvella::Models
