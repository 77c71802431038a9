#include "crankcase.h"

/// The clutch half carries the swing arm, the shock absorber and the rear brake.
namespace Torvella::Models {

namespace {

/// From the crankcase to the pivot: a wall that widens upwards, ribbed, with the pivot's tube across its end.
std::vector<Lump> SwingArm() {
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
	lumps.push_back(SoftPrism(Circle(M1::PivotTubeOd, M1::SilentBlock), -M1::PivotTubeLength / 2 - 3,
							  M1::PivotTubeLength / 2 + 3, 1, Along::Z));
	return lumps;
}

/// Reaches past the clutch cover to the brake plate, open towards the clutch.
std::vector<Lump> BrakeArm() {
	const float end = M2::BrakeEngineZ(M2::BrakePlateZ0);
	const Outline shell = BrakeFoot() - Circle(51, Wheel) - Circle(2 * M2::SectorOuterR + 12, Lay);
	std::vector<Lump> lumps{SoftPrism(shell, -20, end + 4, 2, Along::Z),
							SoftPrism(BrakeFoot(), end + 9, end - 3, 2, Along::Z)};
	for (const Vec2 screw : BrakeFootScrews())
		lumps.push_back(SoftPrism(Circle(13, screw), end + 22, end - 3, 2, Along::Z));
	return lumps;
}

/// Room for the pinion on the crank, under a dome that joins the clutch chamber.
Outline PinionRoom() { return Hull(Crank, 52, Lay, 60); }

std::vector<Lump> ClutchHousing() {
	std::vector<Lump> lumps;
	lumps.push_back(SoftPrism(CaseShape(), 6, -11, 3, Along::Z));
	lumps.push_back(SoftPrism(GearRoom().Grown(6), 4, -29, 4, Along::Z));
	lumps.push_back(SoftPrism(CrankRoom().Grown(6) & Rectangle(200, 130, {0, -10}), 4, -28, 4, Along::Z));
	lumps.push_back(SoftPrism((CoverJoint() + CoverRoom()), -24, M2::CaseCoverFaceZ - 4, 2.5f, Along::Z));
	lumps.push_back(SoftPrism(Circle(64, Crank), -10, -71, 8, Along::Z));
	lumps.push_back(SoftPrism(Circle(60, Wheel), -20, -41, 4, Along::Z));
	// The rib to the shock absorber; the ignition coil's bracket is screwed to it.
	lumps.push_back(SoftPrism(Slot({62, -42}, {64, -140}, 19), -4, CoilSeatZ, 2.5f, Along::Z));
	lumps.push_back(SoftPrism(Hull({62, -66}, 22, {20, -66}, 30), -4, -20, 2.5f, Along::Z));
	lumps.push_back(SoftPrism(Circle(27, M1::ShockEye), -5, -40, 2.5f, Along::Z));
	// Oil filler and drain.
	lumps.push_back(SoftPrism(Circle(22, {-58, -150}), -10, -36, 3, Along::Z));
	return lumps;
}

} // namespace

static const Part ClutchHalf("M1_Semicarter_Frizione", {PbrKind::AluCast, 0.5f, 0.15f}, [] {
	std::vector<Lump> lumps = ClutchHousing();
	for (const auto& more : {BoltColumns(false), Deck(), SwingArm(), BrakeArm()}) Append(lumps, more);
	Solid half = Cast(Melt(lumps, 5), 2.5f, 0.25f);

	// Joint with the other half: everything but the arm, which passes beside it.
	half -= Machined(Extrude(Rectangle(180, 300, {-20, -86.1f}) + Rectangle(84, 40, {0, 60}), -Half, 100, Along::Z));
	// Chambers, as cast.
	half -= Extrude(GearRoom(), GearFloorClutch, 10, Along::Z).Of(PbrKind::AluCast);
	half -= Machined(Extrude(CrankRoom(), -M1::CrankChamberHalfW, 10, Along::Z));
	half -= Extrude(CoverRoom(), M2::CaseClutchFloorZ, -120, Along::Z).Of(PbrKind::AluCast);
	half -= Extrude(PinionRoom(), M2::CaseClutchFloorZ - 0.3f, -66, Along::Z).Of(PbrKind::AluCast);
	half -= Machined(Extrude(CoverJoint().Grown(8) + CoverRoom(), M2::CaseCoverFaceZ, -100, Along::Z));

	MachineDeck(half);
	MachineBolts(half, false, 3);

	// Main bearing with its circlip, layshaft bearing and seal, wheel bearing.
	half -= Seat(Crank, 47, M2::B6303Z0(), -40);
	half -= Seat(Crank, M2::DIN472_47.grooveDia + 0.4f, M2::Seeger47Z() + 0.1f,
				 M2::Seeger47Z() - M2::DIN472_47.grooveWidth);
	half -= Seat(Crank, 30, 0, -30);
	half -= Seat(Lay, 47, M2::B16005Z0, -60);
	half -= Seat(Lay, 36, -10, -40);
	half -= Seat(Wheel, 47, M2::B6204Z0, M2::B6204Z1);
	half -= Seat(Wheel, 36, -10, -30);
	half -= Seat(Wheel, 21.5f, -30, -150);
	const float brake = M2::BrakeEngineZ(M2::BrakePlateZ0);
	half -= Machined(Cylinder(100, brake, brake - 20, Along::Z, Wheel));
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
		Lathe(Rectangle(4.3f, 3, {11.05f, 0}), Along::Z, 0, 360, 18).Moved({M1::SilentBlock, 0}).Of(PbrKind::RubberNBR);
	half -= rubber.Moved({0, 0, tube}).With(rubber.Moved({0, 0, -tube}));
	half -= Cylinder(10.4f, -100, 100, Along::Z, M1::SilentBlock, 14).Of(PbrKind::SteelZinc);
	half = half.Of(PbrKind::SteelZinc, [&](Vec3 at, Vec3 normal) {
		return std::abs(normal.z) > 0.9f && std::abs(at.z) > tube - 0.1f &&
			   glm::distance(Vec2(at), M1::SilentBlock) < 9;
	});
	const Solid plug = Extrude(Hexagon(13), -35, -41, Along::Z);
	return half.With(plug.Moved({-58, -150, 0}).Of(PbrKind::SteelZinc));
});

} // namespace Torvella::Models
