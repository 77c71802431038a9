/*
 * Draws the flat outlines and screw places that neighbouring parts share, from simple shapes that
 * are joined, cut and rounded. The case's outline grows from its chambers, and the joints of case
 * and cover cut their rooms out again, so a changed chamber moves its face too. Each function
 * builds its result anew from constants, so calls need no order.
 */
#include "joints.h"

#include "data/engine_layout/engine_module1.h"
#include "data/engine_layout/engine_module2.h"
#include "data/engine_layout/engine_module3.h"

namespace Torvella::Models {

namespace M1 = EngineModule1Spec;
namespace M2 = EngineModule2Spec;
namespace M3 = EngineModule3Spec;

Outline CrankRoom() { return (Circle(2 * M1::CrankChamberR) + Rectangle(61, 60, {0, 40})).Coarse(0.07f); }

Outline GearRoom() {
	return (Circle(M1::GearChamberDia, M2::Wheel) + Hull(M2::Lay, 54, M2::Wheel, 100)).Rounded(0, 8).Coarse(0.07f);
}

Outline CaseShape() {
	Outline body = CrankRoom().Grown(6) + GearRoom().Grown(6);
	for (const M1CaseBolt& bolt : M1::CaseBolts) {
		// Every bolt has its lug, tied to the nearest chamber.
		const Vec2 at{bolt.x, bolt.y}, centre = at.y > -60 ? M2::Crank : M2::Wheel;
		// The lug narrows from 26 near the chamber to 17 at the bolt. A bolt must not lie on the
		// chamber's centre, or there is no direction to normalise.
		body = body + Hull(at, 17, at + Engine::Normalise(centre - at) * 12.f, 26);
	}
	const Outline deck = Rectangle(84, 26, {0, M1::DeckHeight - 13});
	return ((body + deck).Rounded(3, 8) & Rectangle(400, 400, {0, M1::DeckHeight - 200})).Coarse(0.07f);
}

Outline CaseJoint() { return CaseShape() - CrankRoom() - GearRoom(); }

std::vector<Vec2> CoverScrews() {
	std::vector<Vec2> places;
	for (int i = 0; i < M2::CoverScrews; ++i) places.push_back(M2::CoverScrewXY(i));
	return places;
}

/// A circle about the layshaft, flatter towards the rear axle.
static Outline Flattened(float radius, float radiusToAxle) {
	// The second circle is 1 mm larger in radius and shifted so that it cuts only towards the
	// axle. With radii 68 and 60 it moves 9 mm: its edge lies at 69 - 9 = 60 on that side and at
	// 78, outside the first circle, on the other.
	const float away = radius - radiusToAxle + 1;
	return Circle(2 * radius, M2::Lay) &
		   Circle(2 * radius + 2, M2::Lay + Engine::Normalise(M2::Lay - M2::Wheel) * away);
}

Outline CoverRoom() { return Flattened(M2::CoverInnerDia / 2, M2::CaseSectorInnerR).Coarse(0.05f); }

Outline CoverRim() { return Flattened(68, M2::SectorOuterR + 4) - Circle(22.4f, M2::Wheel); }

Outline CoverJoint() {
	// Past the axle it is wider inwards than the crankcase's rim.
	const Outline room = (CoverRoom() - Circle(22.4f + 2 * 4.5f, M2::Wheel)).Rounded(4, 0);
	// The room is cut last, so neither lugs nor rounding reach into it.
	return (CoverRim() + Circle(13).Copies(CoverScrews())).Rounded(2, 4).Coarse(0.05f) - room;
}

Outline CylinderFoot() { return Rectangle(84, 86).Rounded(14); }

Outline TransferFeeds() {
	return Rectangle(25, 8).Rounded(3).Copies({{0, 32}, {0, -32}}) + Rectangle(8, 15, {32, 0}).Rounded(3);
}

Outline CylinderJoint() {
	std::vector<Vec2> studs(M1::Studs.begin(), M1::Studs.end());
	// The feeds begin 28 mm from the middle, inside the spigot's radius of 30.6, so they form one
	// opening with it.
	return CylinderFoot() - (Circle(61.2f) + TransferFeeds()).Rounded(0.5f, 1) - Circle(7.8f).Copies(studs);
}

Outline ExhaustFlange() {
	const float half = M1::ExhaustStudSpacing / 2;
	return Hull({-half, 0}, 17, {0, 0}, 42) + Hull({half, 0}, 17, {0, 0}, 42);
}

Outline IntakeFlange() {
	const float half = M3::IntakeStudSpacing / 2;
	return Hull({-half, 0}, 13, {0, 0}, 23.4f) + Hull({half, 0}, 13, {0, 0}, 23.4f);
}

/// A ring that leaves to the side and upwards at the end, as the air does: a snail.
static Outline Snail(float radius, float outletRight, float outletLeft, float top) {
	// For FanHousing the small circle stands at {20, 66} with radius 22, so its right edge meets
	// the outlet's at x 42.
	const Outline swelling = Hull({0, 0}, 2 * radius, {outletRight - 22, top - 24}, 44);
	const Outline outlet = Rectangle(outletRight + outletLeft, top, {(outletRight - outletLeft) / 2, top / 2});
	return (Circle(2 * radius) + swelling + outlet).Rounded(6, 12);
}
Outline FanHousing() { return Snail(M3::CoverOd / 2, 42, 42, 90); }
Outline FanRoom() { return Snail(M3::FlyOd / 2 + 1.3f, 37, 37, 86); }

/// Seen from the crank: the middle of the low-tension box and the way along it, towards the shock absorber.
static Vec2 BoxMiddle() { return Vec2(M3::OnR(M3::BtBoxR, M3::BtBoxDeg, 0)); }
Outline BoxFoot() { return Rectangle(M3::BtBoxL, M3::BtBoxW).Rounded(4).Turned(180 - M3::BtBoxDeg).Moved(BoxMiddle()); }
Vec2 BoxScrew() { return BoxMiddle() - Vec2(M3::Dir(M3::BtBoxDeg - 90)) * (M3::BtBoxL / 2 - 6.5f); }
Outline CableChannel() {
	const Vec2 out(M3::Dir(M3::BtBoxDeg));
	return Slot(out * 58.f, out * (M3::BtBoxR - 10), 10);
}

std::vector<Vec2> CoilScrews() { return {{62, -42}, {62, -82}}; }

Outline KickRoom() {
	const Outline sector = Arc(98, 0, -101, 101) + Circle(46);
	// The wheel's circle is already in the engine's frame, so it must join after the sector is
	// moved.
	return sector.Moved(M2::KickAxis).Rounded(2, 6) + Circle(17, M2::Wheel);
}

Outline BrakeFoot() {
	// Open towards the clutch cover, which lies close to the axle there.
	const float away = M2::WheelDirDeg();
	const Outline ring = Arc(68, 30, away - 118, away + 118).Moved(M2::Wheel);
	return (ring - Circle(2 * M2::SectorOuterR + 4, M2::Lay)).Rounded(4, 4);
}
// The outer screws, 78 degrees either side, keep 40 degrees from the ends of BrakeFoot's ring at
// 118.
std::vector<Vec2> BrakeFootScrews() {
	std::vector<Vec2> places;
	for (const float degrees : {-78.f, 0.f, 78.f}) places.push_back(M2::Wheel + Polar(25, M2::WheelDirDeg() + degrees));
	return places;
}

Outline CorkPlate() {
	// The tab starts at the centre to overlap the disc; the bore, cut last, removes its root.
	const Outline tab = Rectangle(M2::CorkTeethDia / 2, 11, {M2::CorkTeethDia / 4, 0}) & Circle(M2::CorkTeethDia);
	return (Circle(M2::CorkOd) + tab.Around(ClutchBellSlots)).Rounded(0.8f, 1.2f) - Circle(M2::CorkId);
}

Outline ClutchSplines(float clearanceMm) {
	const float root = M2::SteelId / 2, tip = M2::CorkId / 2 - 0.4f, across = 6.2f;
	const Outline spline = Rectangle(tip, across, {tip / 2, 0}) & Circle(2 * tip);
	return (Circle(2 * root - 0.4f) + spline.Around(ClutchHubSplines)).Rounded(0.4f, 0.6f).Grown(clearanceMm);
}

// Growing by 0.2 makes up what the hub's radius lacks: between splines the hole's radius is
// SteelId / 2 again.
Outline SteelPlate() { return Circle(M2::SteelOd) - ClutchSplines(0.2f); }

} // namespace Torvella::Models
