#include "shafts.h"
#include "wires.h"

/// Clutch cover with its release lever. Mushroom and lever shaft meet inside the cover's nose.
namespace Torvella::Models {

using namespace EngineModule2Spec;

namespace {

// Along the lever's shaft, which lies across the layshaft and towards the engine's front: mm from the layshaft's axis.
constexpr float ShaftFrom = -8.5f, BearingAt = 11, BearingLength = 7, RingAt = 25, TubeEnd = 28.5f, LeverFrom = 37.5f,
				LeverTo = 45.5f;
constexpr float MushroomZ0 = MultiploM10Z1 - 0.2f, MushroomZ1 = MushroomZ0 - FungoLen;
constexpr float ShaftZ = MushroomZ1 - 1.4f; // the shaft's flat leans on the mushroom
constexpr float Play = 0.05f;

/// Drawn upright, to lie on the lever's shaft in the engine.
Solid OnLever(const Solid& upright) { return OnShaft(upright.Moved({Lay, ShaftZ}), Lay); }

Outline LeverSerrations() { return Serrated(LeverShaftDia - 0.4f, LeverShaftDia - 1.6f, 30); }

// The cover is drawn about the layshaft. Radii and heights of its dome:
constexpr float WallR = 65.5f, CrownR = 34, Seat = CoverFaceZ() - CoverFlangeT, Shoulder = -103,
				Roof = CoverInnerBottomZ() - 2.7f, Ring = Roof - 2.2f;

/// Draws the dome's wall in towards the rear axle, which passes close by. Its crown stays round.
Solid DrawnIn(Solid round) {
	constexpr float MostMm = 9.5f, ReachDeg = 100;
	for (glm::dvec3& point : round.points) {
		const Vec2 at(point);
		const float radius = glm::length(at), away = std::remainder(AngleDeg(Vec2(0), at) - WheelDirDeg(), 360.f);
		if (radius <= CrownR) continue;
		const float pull = MostMm * (1 - Engine::SmoothStep(0, 1, std::abs(away) / ReachDeg));
		point = glm::dvec3(at * (1 - pull * (radius - CrownR) / (WallR - CrownR) / radius), point.z);
	}
	return round;
}

/// A vault between two rings, at the shoulder and round the roof, which are turned bright.
Solid Vault() {
	const Outline profile = Pen(0, Seat + 1)
								.To(WallR, Seat + 1)
								.To(WallR - 0.6f, Shoulder + 2)
								.To(WallR - 2.6f, Shoulder)
								.To(WallR - 7, Shoulder)
								.To(WallR - 8.5f, Shoulder + 3.5f)
								.ArcTo({CrownR + 1, Roof + 3.5f}, -1.5f)
								.To(CrownR - 0.5f, Ring)
								.To(CrownR - 4, Ring)
								.To(CrownR - 5, Roof)
								.To(0, Roof)
								.Close();
	const Solid dome =
		Zoned(Lathe(profile.Coarse(0.1f), Along::Z, 0, 360, 60), Along::Z, PbrKind::AluMachined,
			  [](Vec2 at, Vec2) { return at.y < Ring + 0.1f || (at.x > WallR - 7 && at.y < Shoulder + 1.9f); });
	return DrawnIn(dome);
}

/// From ring to ring.
Solid Ribs() {
	const Outline rib = Pen(CrownR - 2, Roof + 2)
							.To(CrownR - 2, Ring + 0.6f)
							.ArcTo({WallR - 6, Shoulder + 0.5f}, 3.2f)
							.To(WallR - 6, Shoulder + 4)
							.To(WallR - 10, Shoulder + 4)
							.Close();
	const Solid ribs = Extrude(rib.Coarse(0.1f), -1.4f, 1.4f).Around(12, Along::Z).Turned(Along::Z, WheelDirDeg());
	return DrawnIn(ribs);
}

/// Every screw sits between two cheeks that tie its lug to the wall.
Solid Flange() {
	Outline lugs;
	for (const Vec2 screw : CoverScrews()) lugs = lugs + Hull(screw - Lay, 14.5f, (screw - Lay) * 0.8f, 23);
	const Outline plate = ((CoverJoint() + CoverRoom()).Moved(-Lay) + lugs).Rounded(0, 4).Coarse(0.08f);
	const Solid slope = DrawnIn(Cone(2 * WallR + 22, 2 * WallR - 4, Seat + 1, Shoulder + 2.5f, Along::Z));
	return Extrude(plate, Seat, CoverFaceZ() + 3, Along::Z) +
		   (Extrude(lugs.Grown(-0.4f).Coarse(0.08f), Shoulder, Seat + 0.5f, Along::Z) & slope);
}

/// A hub over the mushroom, and across it the tube for the lever's shaft, on a wall of its own.
Solid Nose() {
	constexpr float R = 9.2f, End = ShaftFrom - 6;
	const Outline tube({{0, End + 1},
						{R - 3.4f, End + 1},
						{R - 3, End},
						{R - 1, End},
						{R, End + 1},
						{R, TubeEnd - 7},
						{R + 1.2f, TubeEnd - 6},
						{R + 1.2f, TubeEnd - 0.8f},
						{R + 0.4f, TubeEnd},
						{0, TubeEnd}});
	const Solid turned = Zoned(Lathe(tube, Along::Y, 0, 360, 28), Along::Y, PbrKind::AluMachined,
							   [](Vec2 at, Vec2) { return at.y > TubeEnd - 6 || at.y < End + 1.1f; });
	const Outline foot = (Circle(26) + Slot({0, 0}, {0, TubeEnd - 13}, 14)).Rounded(0, 4);
	return Raised(foot, Roof, ShaftZ + 1, 1.5f, 2) + turned.Moved({0, 0, ShaftZ});
}

/// What the clutch turns in, as a tool.
Solid Room() {
	constexpr float R = CoverInnerDia / 2;
	const Outline profile({{0, CoverFaceZ() + 9},
						   {R, CoverFaceZ() + 9},
						   {R - 0.5f, Shoulder + 8.5f},
						   {R - 7, Shoulder + 7},
						   {CrownR - 4, CoverInnerBottomZ() + 2.5f},
						   {CrownR - 8, CoverInnerBottomZ()},
						   {0, CoverInnerBottomZ()}});
	return DrawnIn(Lathe(profile, Along::Z, 0, 360, 40));
}

/// The maker's name stands out of the roof, rubbed bright.
Solid Lettering() {
	const Outline text = RoundText("ALLODOLA", 5.6f, -22.5f, 0) + RoundText("RU3", 5.6f, -22.5f, 180);
	Solid letters = Extrude(text, Roof - 0.9f, Roof + 0.1f, Along::Z);
	std::erase_if(letters.faces, [](const Solid::Face& face) { return face.normals[0].z > 0.9f; });
	return letters.Of(PbrKind::AluMachined, [](Vec3, Vec3 normal) { return normal.z < -0.9f; });
}

} // namespace

static const Part CoverPart("M2_Carterino_Frizione", {PbrKind::AluCast, 0.45f}, [] {
	const Outline bore({{0, ShaftFrom - 0.4f},
						{LeverShaftDia / 2 + Play, ShaftFrom - 0.4f},
						{LeverShaftDia / 2 + Play, BearingAt},
						{7, BearingAt},
						{7, RingAt - 1.2f},
						{8, RingAt - 1.2f},
						{8, TubeEnd + 2},
						{0, TubeEnd + 2}});
	const Outline counterbore({{0, Shoulder - 5},
							   {6.2f, Shoulder - 5},
							   {6.2f, Seat + 0.3f},
							   {3.3f, Seat + 0.3f},
							   {3.3f, CoverFaceZ() + 5},
							   {0, CoverFaceZ() + 5}});
	Solid screws;
	for (const Vec2 screw : CoverScrews())
		screws = screws.With(Lathe(counterbore, Along::Z, 0, 360, 20).Moved({screw - Lay, 0}));

	Solid cover = Vault() + Flange() + Nose() - Room();
	for (const Solid& tool : {Block({-100, -100, CoverFaceZ()}, {100, 100, CoverFaceZ() + 20}), screws,
							  Cylinder(FungoDia + 0.1f, ShaftZ, CoverInnerBottomZ() + 3, Along::Z),
							  Lathe(bore, Along::Y, 0, 360, 24).Moved({0, 0, ShaftZ})})
		cover -= tool.Of(PbrKind::AluMachined);
	for (Solid::Face& face : cover.faces) face.mapped &= face.kind == int8_t(PbrKind::AluMachined); // the rest is cast
	return OnShaft(cover.With(Ribs()).With(Lettering()), Vec2(0));
});

static const Part GasketPart("M2_Guarnizione_Carterino", {PbrKind::Gasket, 0.05f}, [] {
	return Extrude(CoverJoint().Coarse(0.08f) - Circle(6.8f, Vec2(0), 20).Copies(CoverScrews()), -CoverGasketT / 2,
				   CoverGasketT / 2, Along::Z);
});

static const Part Mushroom("M2_Fungo", {PbrKind::Brass, 0.4f}, [] {
	const float r = FungoDia / 2;
	const Outline profile = Pen(0, MushroomZ1)
								.To(r - 2.2f, MushroomZ1)
								.To(r - 2.2f, MushroomZ0 - 7.5f)
								.To(r, MushroomZ0 - 6.5f)
								.To(r, MushroomZ0 - 0.6f)
								.To(r - 0.6f, MushroomZ0)
								.To(5.4f, MushroomZ0)
								.To(5, MushroomZ0 - 1.6f)
								.To(0, MushroomZ0 - 1.6f)
								.Close();
	// Oil gets under its face through two grooves.
	return Lathe(profile) - Extrude(Rectangle(20, 1.6f).Around(4), MushroomZ0 - 1, MushroomZ0 + 1);
});

static const Part LeverNeedles("M2_Astuccio_14x12x7", {PbrKind::SteelPolished, 0.1f}, [] {
	const Solid cage = RollerCage(LeverShaftDia, 14, BearingLength, 18, 0.95f, BearingLength - 2);
	return OnLever(Swapped(cage, PbrKind::IronMachined, PbrKind::Brass).Moved({0, BearingAt, 0}));
});

/// Half of it is cut away where it pushes the mushroom.
static const Part LeverShaft("M2_Alberino_Leva", {PbrKind::SteelPolished, 0.3f}, [] {
	Solid shaft = Cylinder(LeverShaftDia, ShaftFrom, LeverFrom - 0.4f);
	shaft -= Block({-10, -7.9f, MushroomZ1 - ShaftZ - 0.02f}, {10, 7.9f, 10});
	shaft -= Lathe(Rectangle(1, 2.2f, {LeverShaftDia / 2, RingAt + 0.1f}));
	return OnLever(
		shaft.With(SerratedEnd(LeverSerrations(), LeverShaftDia - 0.4f, LeverFrom - 0.4f, LeverTo + 1.5f, Along::Y)));
});

static const Part LeverRing("M2_ORing_Leva", {PbrKind::RubberNBR, 0.1f}, [] {
	return OnLever(ORing(LeverShaftDia - 0.8f, 2).Moved({0, RingAt, 0}));
});

/// Forged, and clamped on the shaft's serrations; the cable's nipple hangs in the eye at its end.
static const Part Lever("M2_Leva_Frizione", {PbrKind::SteelZinc, 0.3f, 0.03f}, [] {
	constexpr float Length = 46, Middle = (LeverFrom + LeverTo) / 2;
	const Outline clamp = (Circle(20) + Rectangle(15, 11, {-11.5f, 0})).Rounded(2, 3);
	Solid lever = SlabAcross(clamp, Middle, LeverTo - LeverFrom, 0.9f) +
				  SlabAcross(Hull({2, 0}, 17, {Length, 0}, 11), Middle, 4, 0.9f);
	const Outline slit = Rectangle(30, 1.8f, {-15, 0});
	lever -= Extrude(LeverSerrations().Grown(0.05f, true) + slit, LeverFrom - 1, LeverTo + 1);
	lever -= Extrude(Hull({16, 0}, 7, {Length - 10, 0}, 4.5f), LeverFrom - 1, LeverTo + 1);
	lever -= Extrude(Circle(6, {Length, 0}) + Rectangle(20, 2.4f, {Length + 10, 0}), LeverFrom - 1, LeverTo + 1);
	const Solid screw = Cylinder(9.5f, 5.5f, 6.5f, Along::Z)
							.With(HexBody(8, 6.4f, 9.9f, false, true, Along::Z))
							.With(Cylinder(4.4f, -5, 5.6f, Along::Z, Vec2(0), 12))
							.With(Thread(5, 0.8f, -9, -4.8f, Along::Z));
	return OnLever(lever.With(screw.Moved({-15, Middle, 0})));
});

/// Turns the lever back: one leg rests on the cover's nose, the other hooks round the lever.
static const Part LeverSpring("M2_Molla_Leva", {PbrKind::SteelPolished, 0.2f, 0.003f}, [] {
	constexpr float Thick = 1.8f, Radius = LeverShaftDia / 2 + 1.3f, From = TubeEnd + 1.2f, Turns = 3.25f;
	std::vector<Vec3> path = Bent({{-Radius - 3, From - 0.2f, 9}, {-Radius, From, 5}, {-Radius, From, 0}}, 4);
	const std::vector<Vec3> coil = Wound(Radius, From, Thick + 0.1f, Turns, 180);
	path.insert(path.end(), coil.begin() + 1, coil.end());
	const float top = coil.back().y, beside = -9.2f;
	const std::vector<Vec3> hook =
		Bent({coil.back(), {4, top, -Radius}, {19, top, beside}, {19.5f, top + 7, beside}}, 2.4f);
	path.insert(path.end(), hook.begin() + 1, hook.end());
	return OnLever(Wire(Thick, path));
});

// Screws of the cover.
static const Part CoverScrew("M2_Vite_M6x20", {PbrKind::SteelZinc, 0.2f}, [] {
	return (HexBody(10, -4, 0, true, false) + Cylinder(5.9f, -1, 3)).With(Thread(6, 1, 2.8f, 20));
});
static const Part CoverGrower("M2_Grower_M6", {PbrKind::SteelBlack, 0.15f},
							  [] { return SpringWasher(6.2f, 2.4f, GrowerM6S - 0.1f, 0.1f); });

} // namespace Torvella::Models
