#include <span>

#include "crankcase.h"

/// The flywheel half holds stator and fan; the carburettor's manifold and the selector box are screwed to it.
namespace Torvella::Models {

namespace {

constexpr float FanFloorZ = 50;

std::vector<Vec2> RoundTheCrank(float radius, std::span<const float> headings) {
	std::vector<Vec2> places;
	for (const float heading : headings) places.push_back(Vec2(M3::OnR(radius, heading, 0)));
	return places;
}
std::vector<Vec2> FanScrews() { return RoundTheCrank(M3::CoverScrewR, M3::CoverScrewDeg); }
std::vector<Vec2> StatorScrews() { return RoundTheCrank(M3::StatorScrewR, M3::StatorScrewDeg); }

/// The stator stands on a ring with a boss for each screw. Ribs tie it to the main bearing and to the fan's wall.
Solid StatorSeat() {
	constexpr float Inner = 40.5f, Outer = 45, RibTop = M3::StatorSeatZ - 2;
	const Outline ring =
		Circle(2 * Outer, Crank, 32) + Circle(12, Vec2(0), 12).Copies(StatorScrews()) - Circle(2 * Inner, Crank, 30);
	Solid seat =
		Extrude(ring, FanFloorZ - 1, M3::StatorSeatZ, Along::Z).Of(PbrKind::AluMachined, [](Vec3, Vec3 normal) {
			return normal.z > 0.9f;
		});
	seat += Gussets(Crank, {30, 90, 150, 210, 270, 330}, FanFloorZ, {20, RibTop}, {Inner + 0.5f, RibTop});
	seat += Boss(Crank, 44, FanFloorZ - 2, RibTop + 1, 24);
	return seat + Gussets(Crank, {-55, -13, 58, 122, 177}, FanFloorZ, {Outer - 1, RibTop}, {81, FanFloorZ + 1.5f});
}

constexpr float GearWallZ = GearFloorFlywheel + 6.5f, KickWallZ = 59; // outside

Solid CastMarks() {
	// Upright when the engine lies in the scooter, seen from the flywheel's side.
	return Embossed("RU3", 8).Turned(Along::Y, 180).Turned(Along::Z, -90).Moved({-57, -95, KickWallZ});
}

Solid FlywheelHousing() {
	Solid half = Drafted(ChamberWalls(), -2, GearWallZ);
	half += Drafted(KickRoom().Grown(5.6f).Rounded(6, 6), 11, KickWallZ);
	half += Boss(Crank, 64, 10, FanFloorZ - 1, 12).With(Boss(Wheel, 47, GearWallZ - 1, 55, 24));
	half += Boss(Lay, 43, 10, 56.5f, 24).With(Boss(M2::KickAxis, 28, KickWallZ - 2, KickWallZ + 1.5f, 20));
	half += Gussets(Wheel, {-135, -108, -81, -54, -27, 0}, GearWallZ, {21, 51}, {62.5f, GearWallZ + 1.5f});
	AddLugs(half, true);
	half += Deck();
	// Round the flywheel. Its walls keep their thickness up to the outlet's end.
	const Outline fan = FanHousing() + Rectangle(6, 10).Copies({{39, 85}, {-39, 85}}) + Circle(13).Copies(FanScrews());
	half += Extrude(fan.Rounded(2.5f, 2).Coarse(0.2f), M3::CoverRimZ + 3, FanFloorZ - 6, Along::Z);
	// Feet of selector box and low-tension box.
	half += Boss(M2::SelBoxXY, 45, 4, M2::SelBoxZ0, 24).Of(PbrKind::AluMachined, [](Vec3, Vec3 normal) {
		return normal.z > 0.9f;
	});
	half += Extrude(BoxFoot().Coarse(0.2f), 10, M3::BtBoxZ0 + 2, Along::Z);
	return half;
}

/// Out of the face that the carburettor's manifold is screwed to; own y = outwards.
template <class Body>
Body OnIntake(const Body& body) {
	return body.Turned(Along::Z, M3::IntakeTiltDeg - 180).Moved(M3::IntakeCenter());
}

} // namespace

static const Part FlywheelHalf("M1_Semicarter_Volano", DieCasting, [] {
	Solid half = FlywheelHousing();
	half += OnIntake(Extrude(IntakeFlange().Coarse(0.15f), -30, 3));

	// Intake: face, duct into the crank chamber, studs.
	const float stud = M3::IntakeStudSpacing / 2;
	const std::vector<Vec2> studs{{stud, 0}, {-stud, 0}};
	Solid room = Extrude(IntakeFlange().Grown(2.5f).Coarse(0.15f), 0, 10);
	for (const Vec2 at : studs) // nuts, and the studs on their way in
		room += Lathe(Pen(0, 5).To(7, 5).To(7, 17).To(4, 18).To(4, 36).To(0, 36).Close(), Along::Y, 0, 360, 10)
					.Moved({at.x, 0, at.y});
	room += Cylinder(25, 5, 41, Along::Y, Vec2(0), 20); // the manifold's tube
	half -= Machined(OnIntake(room));
	half -= Machined(OnIntake(Cylinder(M3::IntakeDuct, -26, 5, Along::Y, Vec2(0), 20)));
	half -= OnIntake(Drilled(studs, M6Hole, -13, 5, Along::Y));

	half -= Machined(Block({-200, -300, -100}, {200, 100, Half}));
	half -= Extrude(GearRoom().Coarse(0.2f), -10, GearFloorFlywheel, Along::Z).Of(PbrKind::AluCast);
	half -= Machined(Extrude(CrankRoom().Coarse(0.15f), -10, M1::CrankChamberHalfW, Along::Z));
	half -= GearPockets(GearFloorFlywheel, 20, 3.5f);
	// The kick start's room is lower where the fan runs above it.
	half -= Extrude(KickRoom().Grown(1.4f).Coarse(0.7f), 25, FanFloorZ - 5, Along::Z).Of(PbrKind::AluCast);
	half -= Extrude((KickRoom().Grown(1.3f) - FanHousing().Grown(1)).Coarse(0.6f), FanFloorZ - 8, 54, Along::Z)
				.Of(PbrKind::AluCast);
	// The layshaft's bearing stands higher than the fan's floor.
	half -= Extrude(FanRoom().Coarse(0.15f) - Circle(41, Lay), FanFloorZ, 57, Along::Z).Of(PbrKind::AluCast);
	half -= Extrude(FanRoom().Coarse(0.15f), 56.5f, 100, Along::Z).Of(PbrKind::AluCast);
	half -= Machined(Block({-200, -300, M3::CoverRimZ}, {200, 200, 100}));
	// The air leaves above, into the cylinder's cowl.
	half -= Extrude(Rectangle(74, 30, {0, 94}), FanFloorZ + 1, 95, Along::Z).Of(PbrKind::AluCast);
	half -= Extrude(CableChannel().Coarse(0.3f), 46, 90, Along::Z).Of(PbrKind::AluCast);
	half -= Machined(Extrude(BoxFoot().Grown(1), M3::BtBoxZ0, 46, Along::Z));
	// Room for the selector box, as (z, y).
	const Outline selector({{M2::SelBoxZ0, -157}, {M2::SelBoxZ0, -125.4f}, {54, -125.4f}, {62, -118}, {62, -157}});
	half -= Machined(Extrude(selector, -94, -57.5f, Along::X));

	MachineDeck(half);
	// The transfer opens into the mouth over its whole width, without thin horns beside it.
	half -= Extrude(Rectangle(25, 26, {0, 23}).Rounded(3).Coarse(0.4f), 43, M1::DeckHeight + 5).Of(PbrKind::AluCast);
	MachineBolts(half, true);
	half += StatorSeat();

	half -= Drilled(FanScrews(), M5Hole, M3::CoverRimZ - 14, 90)
				.With(Drilled(StatorScrews(), M4Hole, FanFloorZ - 1.5f, 70))
				.With(Drilled({BoxScrew()}, M4Hole, M3::BtBoxZ0 - 9, 46));

	// Main bearing and seal, layshaft bearing, wheel axle's needles and seal, kick shaft.
	half -= Seat(Crank, 47, 10, M2::NU204Z1());
	half -= Seat(Crank, 32, 30, 70);
	half -= Seat(Lay, 30, 20, M2::B6200Z0() + 9);
	half -= Seat(Lay, 12, 50, 55.2f);
	half -= Seat(Wheel, 22, 20, M2::NeedleZ1);
	half -= Seat(Wheel, 26.8f, M2::NeedleZ1 - 1, M2::SealWheelZ0 + 1);
	half -= Seat(Wheel, 37, M2::SealWheelZ0 - 0.2f, 70);
	half -= Seat(M2::KickAxis, M2::KickShaftDia + 0.2f, 50, 70);
	half -= Seat(M2::KickAxis, 20.4f, KickWallZ - 0.2f, 71); // its O-ring
	return half.With(CastMarks());
});

} // namespace Torvella::Models
