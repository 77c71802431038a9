#include "crankcase.h"

/// The flywheel half holds stator and fan; the carburettor's manifold and the selector box are screwed to it.
namespace Torvella::Models {

namespace {

constexpr float FanFloorZ = 50;

/// Screws of the fan's cowl.
std::vector<Vec2> FanScrews() {
	std::vector<Vec2> places;
	for (const float heading : M3::CoverScrewDeg) places.push_back(Vec2(M3::OnR(M3::CoverScrewR, heading, 0)));
	return places;
}

/// From the wheel bearing's boss towards the rim of the gearbox: low and rounded, so that none throws its neighbour
/// into the dark. They grow lower and narrower outwards.
Solid GearRibs(float floor) {
	constexpr float Inner = 20, Outer = 60, Root = 4.5f, Height = 5, Sunk = 1;
	const Outline section({{-Root, -Sunk},
						   {Root, -Sunk},
						   {0.6f * Root, 0.3f * Height},
						   {0.3f * Root, 0.85f * Height},
						   {0, Height},
						   {-0.3f * Root, 0.85f * Height},
						   {-0.6f * Root, 0.3f * Height}});
	SweepOptions thinner;
	thinner.side = Engine::Right;
	thinner.scale = [](float share) { return 1 - 0.6f * share; };
	// From the boss outwards until they dive into the floor; the section's second axis is up.
	const Solid rib = Sweep(section, {{0, -Inner, floor}, {0, -Outer, floor - 0.45f * Height}}, thinner);
	Solid ribs;
	for (const float degrees : {-62.f, -33.f, -4.f, 25.f, 54.f, 83.f})
		ribs = ribs.With(rib.Turned(Along::Z, degrees).Moved({Wheel, 0}));
	return ribs;
}

Solid FlywheelHousing() {
	constexpr float Plate = 11, Floor = GearFloorFlywheel + 6.5f;
	Solid half = Raised(CaseShape(), -2, Plate, 2.2f);
	half += Raised(GearRoom().Grown(4.5f).Rounded(6, 6), Plate, Floor, 5, 3);
	half += Raised((CrankRoom().Grown(4.5f) & Rectangle(200, 130, {0, -10})).Rounded(6), Plate, 28, 4, 3);
	half += Raised(KickRoom().Grown(5).Rounded(6, 6), Plate, 59, 4);
	half += Raised(Circle(64, Crank), 10, FanFloorZ, 1);
	half += Raised(Circle(42, Lay), 10, 56.5f, 3);
	half += Raised(Circle(46, Wheel), Floor, 55, 2.5f, 4);
	half += GearRibs(Floor);
	AddBoltColumns(half, true);
	half += Deck();
	// Round the flywheel. Its walls keep their thickness up to the outlet's end.
	const Outline fan = FanHousing() + Rectangle(6, 10).Copies({{39, 85}, {-39, 85}}) + Circle(12).Copies(FanScrews());
	half += Raised(fan.Rounded(2.5f, 3), M3::CoverRimZ + 3, FanFloorZ - 6, 2);
	// Feet of selector box and low-tension box.
	half += Raised(Circle(44, M2::SelBoxXY), 4, M2::SelBoxZ0 + 1, 2);
	half += Raised(BoxFoot(), 10, M3::BtBoxZ0 + 2, 1);
	return half;
}

/// Out of the face that the carburettor's manifold is screwed to; own y = outwards.
template <class Body>
Body OnIntake(const Body& body) {
	return body.Turned(Along::Z, M3::IntakeTiltDeg - 180).Moved(M3::IntakeCenter());
}

} // namespace

static const Part FlywheelHalf("M1_Semicarter_Volano", {PbrKind::AluCast, 0.5f, 0.1f}, [] {
	Solid half = FlywheelHousing();
	half += OnIntake(Extrude(IntakeFlange(), -30, 3));

	// Intake: face, duct into the crank chamber, studs.
	const float stud = M3::IntakeStudSpacing / 2;
	const std::vector<Vec2> studs{{stud, 0}, {-stud, 0}};
	Solid room = Extrude(IntakeFlange().Grown(2.5f).Coarse(0.15f), 0, 10);
	for (const Vec2 at : studs) // nuts, and the studs on their way in
		room += Lathe(Pen(0, 5).To(7, 5).To(7, 17).To(4, 18).To(4, 36).To(0, 36).Close(), Along::Y, 0, 360, 10)
					.Moved({at.x, 0, at.y});
	room += Cylinder(25, 5, 41, Along::Y, Vec2(0), 20); // the manifold's tube
	half -= Machined(OnIntake(room));
	half -= Machined(OnIntake(Cylinder(M3::IntakeDuct, -26, 5)));
	half -= OnIntake(Drilled(studs, M6Hole, -13, 5, Along::Y));

	half -= Machined(Block({-200, -300, -100}, {200, 100, Half}));
	half -= Extrude(GearRoom().Coarse(0.2f), -10, GearFloorFlywheel, Along::Z).Of(PbrKind::AluCast);
	half -= Machined(Extrude(CrankRoom().Coarse(0.15f), -10, M1::CrankChamberHalfW, Along::Z));
	// The kick start's room is lower where the fan runs above it.
	half -= Extrude(KickRoom().Grown(0.8f).Coarse(0.2f), 25, FanFloorZ - 5, Along::Z).Of(PbrKind::AluCast);
	half -= Extrude((KickRoom().Grown(0.8f) - FanHousing().Grown(1)).Rounded(3, 0), FanFloorZ - 8, 54, Along::Z)
				.Of(PbrKind::AluCast);
	// The layshaft's bearing stands higher than the fan's floor.
	half -= Extrude(FanRoom().Coarse(0.15f) - Circle(41, Lay), FanFloorZ, 57, Along::Z).Of(PbrKind::AluCast);
	half -= Extrude(FanRoom().Coarse(0.15f), 56.5f, 100, Along::Z).Of(PbrKind::AluCast);
	half -= Machined(Block({-200, -300, M3::CoverRimZ}, {200, 200, 100}));
	// The air leaves above, into the cylinder's cowl.
	half -= Extrude(Rectangle(74, 30, {0, 94}), FanFloorZ + 1, 95, Along::Z).Of(PbrKind::AluCast);
	half -= Extrude(CableChannel(), 46, 90, Along::Z).Of(PbrKind::AluCast);
	half -= Machined(Extrude(BoxFoot().Grown(1), M3::BtBoxZ0, 46, Along::Z));
	half -= Machined(Block({-94, -170, M2::SelBoxZ0}, {-57.5f, -125.4f, 62})); // selector box

	MachineDeck(half);
	// The transfer opens into the mouth over its whole width, without thin horns beside it.
	half -= Extrude(Rectangle(25, 26, {0, 23}).Rounded(3).Coarse(0.4f), 43, M1::DeckHeight + 5).Of(PbrKind::AluCast);
	MachineBolts(half, true);

	half -=
		Drilled(FanScrews(), M5Hole, M3::CoverRimZ - 14, 90).With(Drilled({BoxScrew()}, M4Hole, M3::BtBoxZ0 - 9, 46));

	// Main bearing and seal, layshaft bearing, wheel axle's needles and seal, kick shaft.
	half -= Seat(Crank, 47, 10, M2::NU204Z1());
	half -= Seat(Crank, 32, 30, 70);
	half -= Seat(Lay, 30, 20, M2::B6200Z0() + 9);
	half -= Seat(Lay, 12, 50, 55.2f);
	half -= Seat(Wheel, 22, 20, M2::NeedleZ1);
	half -= Seat(Wheel, 26.8f, M2::NeedleZ1 - 1, M2::SealWheelZ0 + 1);
	half -= Seat(Wheel, 37, M2::SealWheelZ0 - 0.2f, 70);
	half -= Seat(M2::KickAxis, M2::KickShaftDia + 0.2f, 50, 70);

	// The stator's seat is a ring on the floor, turned flat.
	Outline seat = Washer(2 * M3::StatorScrewR + 13, 2 * M3::StatorScrewR - 13).Coarse(0.1f);
	for (const float heading : M3::StatorScrewDeg)
		seat = seat - Circle(M4Hole + 0.7f, Vec2(M3::OnR(M3::StatorScrewR, heading, 0)), 10);
	return half.With(Machined(Extrude(seat, FanFloorZ - 1, M3::StatorSeatZ, Along::Z)));
});

} // namespace Torvella::Models
