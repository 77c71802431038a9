/*
 * Sets a helmet camera on a scooter and checks how gloves, levers, needle, field of view and wind
 * follow the ride. The rider controller is switched off, so the tests write controls, gear and
 * speed straight into the dynamics. Eyes hands them on by updating the helmet's pose late in every
 * frame, and the results are read from the named parts of the scooter. When those updates stop,
 * the gloves and sleeves have to vanish and the wind has to fall silent.
 */
#include <gtest/gtest.h>

#include "engine/audio/audio.h"
#include "engine/core/clock.h"
#include "racing/helmet/rider_pov.h"
#include "simulation/engine/build_factory.h"
#include "support/driver.h"
#include "visuals/scooter/vehicle_visual.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using namespace Torvella::Engine;

namespace {

/// Looks through the helmet in every frame, as a race does.
class Eyes final : public Component {
public:
	bool open = true;
	void OnLateFrame() override {
		if (open) node().Get<RiderPOV>()->UpdatePose(Clock::FrameTime(), false);
	}
};

/// The player's scooter on a straight road, and his helmet.
struct Ride {
	explicit Ride(const Tests::Driver::Options& options = {.pictures = false}) : game("", options) {
		const DatabasePtr database = AllodolaSimDatabase::Load();
		const auto scooter = AllodolaBuildFactory::CreateTemp(*database->Level(3));
		Node& node = Node::Create("Pilota_Tu");
		dyn = &node.Add<VehicleDynamicsController>();
		rider = &node.Add<AllodolaRoadController>();
		rider->Setup(scooter.career, scooter.vehicle, std::make_shared<AllodolaVehicleState>(), database, false);
		rider->ResetAt(0);
		rider->SetEnabled(false); // the test's hands are on the controls
		rider->visual = VehicleVisual::CreateForRace(*rider->build->vehicle, &node, nullptr);
		cam = &Node::Create("MainCamera").Add<Camera>();
		// Comes after the visual, because the helmet looks for handlebar, grips, levers and
		// speedometer among its parts and writes what it found into its report.
		pov = &RiderPOV::Attach(*cam, *rider, TrackPath::Drag(400, 320, Vec3(0), Forward), nullptr);
		eyes = &cam->node().Add<Eyes>();
		dyn->input = {};
		dyn->gear = 0;
	}
	// The result is dereferenced at once, so the name must belong to a part that exists.
	Node& Part(std::string_view name) const { return *rider->node().Find(name); }
	// Uses the centre of the drawn bounds, as a part's own origin need not lie in its middle.
	Vec3 Middle(std::string_view name) const { return VehicleVisual::RendBounds(Part(name)).Centre(); }

	Tests::Driver game;
	VehicleDynamicsController* dyn;
	AllodolaRoadController* rider;
	Camera* cam;
	RiderPOV* pov;
	Eyes* eyes;
};

} // namespace

TEST(Helmet, HandsRideTheScootersControls) {
	Ride ride;
	EXPECT_EQ(ride.pov->report, "manubrio ALD_cuffia_manubrio, manopole ok, leve ok, tachimetro ok");
	ride.game.Seconds(1);
	for (const auto& [glove, grip] : {std::pair{"Guanto_sx", "ALD_manopola_sx"}, {"Guanto_dx", "ALD_manopola_dx"}})
		EXPECT_LT(glm::distance(ride.Part(glove).Position(), ride.Middle(grip)), 0.02f) << glove;

	// These are copies taken at rest; the checks below measure how far each part has moved from
	// them.
	const Quat hand = ride.Part("Guanto_dx").Rotation(), needle = ride.Part("ALD_tachimetro_lancetta").Rotation();
	const Vec3 brake = ride.Middle("ALD_leva_dx"), clutch = ride.Middle("ALD_leva_sx");
	ride.dyn->input = {.throttle = 1, .clutch = 1, .brakeFront = 1};
	ride.dyn->speedMs = 60 / 3.6f;
	ride.game.Seconds(2);
	EXPECT_NEAR(Angle(hand, ride.Part("Guanto_dx").Rotation()), 52, 0.1f);
	EXPECT_LT(ride.Middle("ALD_leva_dx").z, brake.z - 0.01f); // towards the rider
	EXPECT_LT(ride.Middle("ALD_leva_sx").z, clutch.z - 0.01f);
	// At 60 km/h the needle stands 120 degrees from rest, give or take 3.
	EXPECT_NEAR(Angle(needle, ride.Part("ALD_tachimetro_lancetta").Rotation()), 120, 3);

	const Quat grip = ride.Part("ALD_manopola_sx").Rotation(), left = ride.Part("Guanto_sx").Rotation();
	ride.dyn->gear = 4;
	ride.game.Seconds(1);
	// Fourth gear turns the grip 60 degrees from neutral, but the glove stops at 24, so from there
	// on the grip slides through the hand.
	EXPECT_NEAR(Angle(grip, ride.Part("ALD_manopola_sx").Rotation()), 60, 0.1f);
	EXPECT_NEAR(Angle(left, ride.Part("Guanto_sx").Rotation()), 24, 0.1f); // a wrist bends no further
}

TEST(Helmet, TheViewFollowsSpeedAndTheWindRises) {
	Ride ride;
	const AudioSource& wind = *ride.cam->node().Get<AudioSource>();
	ride.game.Seconds(3);
	EXPECT_NEAR(ride.cam->fieldOfView, 62, 0.1f);
	EXPECT_NEAR(Angle(ride.cam->node().ForwardAxis(), Forward), 12.5f, 0.3f); // down to the instruments
	EXPECT_EQ(wind.volume, 0);

	ride.dyn->speedMs = 130 / 3.6f;
	ride.game.Seconds(3);
	// From standstill to 130 km/h the view opens by 8.6 degrees, from 62 to 70.6.
	EXPECT_NEAR(ride.cam->fieldOfView, 70.6f, 0.2f);
	EXPECT_NEAR(wind.volume, 0.61f, 0.001f);
}

TEST(Helmet, NothingOfTheRiderIsLeftForAnotherCamera) {
	Ride ride;
	ride.dyn->speedMs = 130 / 3.6f;
	ride.game.Seconds(1);
	EXPECT_TRUE(ride.Part("Guanto_dx").Active() && ride.Part("Manica_3").Active());
	// From here nobody updates the pose, as when another camera has taken over.
	ride.eyes->open = false;
	const Quat needle = ride.Part("ALD_tachimetro_lancetta").Rotation();
	ride.dyn->speedMs = 0;
	ride.game.Seconds(1);
	EXPECT_FALSE(ride.Part("Guanto_dx").Active() || ride.Part("Manica_3").Active());
	EXPECT_EQ(ride.cam->node().Get<AudioSource>()->volume, 0);
	EXPECT_GT(Angle(needle, ride.Part("ALD_tachimetro_lancetta").Rotation()), 90); // it still shows the speed
}
