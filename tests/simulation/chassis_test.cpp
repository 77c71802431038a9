/*
 * Checks the chassis in three parts: what the mounted parts and tyres make of a scooter, how the
 * frame behaves on the road, and how it is repaired on the jig. The first part mounts parts from a
 * small catalogue and reads the resulting setup. The road tests step the dynamics with a hand-made
 * setup and watch the frame's damage and the announced events. The jig test is one long sequence
 * on a single frame, where each call relies on the state left by those before it.
 */
#include "simulation/riding/chassis.h"

#include "simulation/build_test.h"
#include "simulation/riding/frame_jig.h"
#include "simulation/riding/tyres.h"

using namespace Torvella;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

const std::string Part = R"({"category":"Other","id":")";
// The order counts: the disc test mounts the first five rows and leaves the pump in the last row
// as the missing part.
const std::string DiscKitParts[][2] = {
	{std::string(ChassisCatalog::DiscConversionId), "freni_conversione"},
	{std::string(ChassisCatalog::DiscHubId), "freni_mozzo"},
	{"freni_vari_disco_freno_flottante_220_mm", "freni_disco"},
	{"freni_brembo_brembo_pinza_freno_radiale_o_assiale", "freni_pinza"},
	{std::string(ChassisCatalog::HoseId), "freni_tubo"},
	{"freni_vari_pompa_freno_al_manubrio", "freni_pompa"},
};

class ChassisTest : public BuildTest {
protected:
	ChassisTest() {
		std::string parts = Describe("freni_polini_polini_ganasce_freno_intagliate_racing", "freni") + "," +
							Describe(ChassisCatalog::BarId, "telaio_barra") + "," +
							Describe("sospensione_ohlins_ammortizzatore_ohlins_adattato", "sospensione") + "," +
							Describe(TireSystem::SemiSlick, "gomme");
		for (const auto& [id, system] : DiscKitParts) parts += "," + Describe(id, system);
		// Parts must be in the catalogue before a test mounts them, since an unknown id is
		// refused.
		UseCatalogue(parts);
		state = std::make_shared<AllodolaVehicleState>();
	}
	// The name is made from the system, which is why the caliper later reads "un freni_pinza".
	static std::string Describe(std::string_view id, std::string_view system) {
		return Part + std::string(id) + R"(","name":"un )" + std::string(system) + R"(","system":")" +
			   std::string(system) + R"("})";
	}
	ChassisSetup Current() { return ChassisCatalog::Current(*career, scooter.get(), state.get()); }
};

} // namespace

TEST_F(ChassisTest, TheDiscBrakeWorksOnlyAsAWhole) {
	Mount("freni_polini_polini_ganasce_freno_intagliate_racing");
	for (int i = 0; i < 5; ++i) Mount(DiscKitParts[i][0]);
	EXPECT_EQ(Current().discParts, 5);
	// Five of six parts give nothing for braking: the factor is still that of the drum with its
	// shoes.
	EXPECT_FLOAT_EQ(Current().frontBrakeMul, 1.1f); // the drum's shoes
	EXPECT_THAT(ChassisCatalog::MissingDiscParts(*career, scooter.get()), ElementsAre("pompa freno radiale"));
	EXPECT_THAT(ChassisCatalog::Gates(*career, scooter.get()), Not(Contains("kit:freno_disco")));

	Mount(DiscKitParts[5][0]);
	const ChassisSetup whole = Current();
	EXPECT_TRUE(whole.fork);
	// No field of the described part states a diameter; the 220 stands only in its id.
	EXPECT_EQ(whole.discDiaMm, 220);
	EXPECT_EQ(whole.caliperName, "un freni_pinza");
	EXPECT_FLOAT_EQ(whole.frontBrakeMul, 1.9f); // the best of the kit, without the shoes
	EXPECT_FLOAT_EQ(whole.forkRigidity, 1.6f);
	EXPECT_THAT(ChassisCatalog::Gates(*career, scooter.get()), Contains("kit:freno_disco"));
}

TEST_F(ChassisTest, ABarCountsOnceItIsBoltedOnOrWelded) {
	Mount(std::string(ChassisCatalog::BarId));
	EXPECT_FALSE(Current().bar);
	EXPECT_EQ(Current().stiffness, 1);
	// Without a workshop state nobody can have bolted the bar on, so a mounted bar counts at once.
	EXPECT_TRUE(ChassisCatalog::Current(*career, scooter.get(), nullptr).bar) << "an opponent's scooter";
	state->chassis->barWelded = true;
	EXPECT_TRUE(Current().bar);
	EXPECT_EQ(Current().stiffness, 4);
	EXPECT_EQ(ChassisCatalog::Current(*career, nullptr, nullptr).stiffness, 1);
}

TEST_F(ChassisTest, TyresGripByCompoundAndPressure) {
	const auto factors = [this] { return TireSystem::Factors(*career, scooter.get(), state.get()); };
	EXPECT_FLOAT_EQ(factors().longitudinal * factors().lateral * factors().rolling, 1);
	Mount(std::string(TireSystem::SemiSlick));
	state->tirePressRear = 1.35f;
	EXPECT_NEAR(factors().longitudinal, 1.242f, 0.001f);
	// Sideways grip is the mean of both wheels: 1 in front and 0.88 at the rear give 0.94, which
	// the compound's 0.97 lowers to about 0.912. The 0.88 lies on the line between 0.844 at 1.2
	// bar and 0.892 at 1.4 bar.
	EXPECT_NEAR(factors().lateral, 0.97f * (1 + 0.88f) / 2, 0.001f);
	// A value near zero counts as no setting and gives the usual 1.9 bar, while one that is too
	// high is cut to 2.4.
	EXPECT_EQ(TireSystem::Bar(0.05f), 1.9f);
	EXPECT_EQ(TireSystem::Bar(3), 2.4f);
	struct {
		float bar, longitudinal, lateral;
	} const pressures[] = {{1.2f, 1.05f, 0.844f}, {1.4f, 1.08f, 0.892f}, {1.9f, 1, 1}, {2.4f, 0.95f, 0.92f}};
	for (const auto& p : pressures) {
		EXPECT_NEAR(TireSystem::PressureLong(p.bar), p.longitudinal, 0.0001f);
		EXPECT_NEAR(TireSystem::PressureLat(p.bar), p.lateral, 0.0001f);
	}
	EXPECT_NEAR(TireSystem::PressureRoll(1.2f, 1.2f), 1.2333f, 0.0001f);
	EXPECT_NEAR(TireSystem::PressureRoll(2.4f, 2.4f), 0.92f, 0.0001f);
}

// On the road

namespace {

// The unnamed namespace keeps this fixture apart from the class of the same name in the racing
// tests.
struct RoadTest : testing::Test {
	RoadTest() {
		chassis.OnEvent.Add([this](std::string_view event) { events.emplace_back(event); });
	}
	// Smooth riding in steps of 0.02 s. The state of the chassis carries over from call to call,
	// so consecutive rides are one longer ride.
	void Ride(float seconds, float powerCv, float speedMs, float lateralMs2 = 0) {
		for (float t = 0; t < seconds; t += 0.02f)
			chassis.Step(0.02f, setup, &frame, powerCv, speedMs, 4, 1, 0, false, lateralMs2);
	}
	// Each call of Step here carries the jolt flag, at a fixed 50 CV; only the speed and the
	// number of jolts vary.
	void Jolt(int times, float speedMs) {
		for (int i = 0; i < times; ++i) chassis.Step(0.02f, setup, &frame, 50, speedMs, 4, 1, 0, true, 0);
	}
	ChassisDynamics chassis;
	ChassisSetup setup;
	ChassisState frame;
	std::vector<std::string> events;
};

} // namespace

TEST_F(RoadTest, AFastScooterWobblesUntilItFallsUnlessItIsDamped) {
	Ride(20, 30, 31.9f);
	EXPECT_EQ(chassis.wobbleAmpDeg, 0);
	setup.damper = true;
	setup.clicks = 16;
	Ride(20, 30, 36);
	EXPECT_GT(chassis.wobbleAmpDeg, 0);
	EXPECT_LT(chassis.wobbleAmpDeg, 2);
	// The small wobble of the damped ride is still there when the damper goes, and now it grows
	// until the fall.
	setup.damper = false;
	Ride(10, 30, 36);
	EXPECT_THAT(events, Contains("wobble_crash"));
	chassis.Reset();
	EXPECT_EQ(chassis.precision, 1);
}

TEST_F(RoadTest, AnOverpoweredFrameTiresCracksAndBends) {
	// Five jolts announce flex and crack just once each. The stress stops at 1, and the frame
	// bends only when a jolt comes at higher speed.
	Jolt(5, 20);
	EXPECT_THAT(events, ElementsAre("flex", "crack"));
	EXPECT_EQ(frame.stress, 1);
	EXPECT_FALSE(frame.bent) << "too slow for that";
	Jolt(1, 30);
	EXPECT_THAT(events, ElementsAre("flex", "crack", "break"));
	EXPECT_FLOAT_EQ(frame.misalignMm, 18);
	EXPECT_NEAR(chassis.precision, 0.55f, 0.01f);

	// Only the frame and the event list start afresh; the chassis dynamics keep their state.
	frame = {};
	events.clear();
	setup.bar = true;
	setup.stiffness = 4;
	Jolt(100, 30);
	EXPECT_EQ(frame.stress, 0) << "the bar takes the jolts";
	// Starts just below the limit to show that hard cornering fatigues a braced frame to 0.5 and
	// no further.
	frame.stress = 0.4999f;
	Ride(60, 50, 30, 6);
	EXPECT_FLOAT_EQ(frame.stress, 0.5f);
	chassis.ViolentImpact(setup, &frame, 30);
	chassis.ViolentImpact(setup, &frame, 30);
	EXPECT_TRUE(frame.bent);
	// Has no expectation of its own: an impact without a frame state must simply return.
	chassis.ViolentImpact(setup, nullptr, 30);
}

// On the jig

TEST(FrameJig, StraightensWeldsAndReleases) {
	FrameAlignmentJigSystem jig;
	SaveData career;
	// Enough for one straightening at 180 € but not for two, which the refusal further down needs.
	career.money = 200;
	ChassisState frame{.stress = 0.95f, .cracked = true, .bent = true, .misalignMm = 12};
	std::string text;
	EXPECT_FALSE(jig.PaidStraighten(&frame, &career, text));
	EXPECT_EQ(text, "Prima monta la scocca sulla dima");
	// Off the jig, pumping moves nothing, so the misalignment stays at 12 mm.
	EXPECT_EQ(jig.Pump(&frame, 1), 0);
	EXPECT_EQ(frame.misalignMm, 12);

	jig.onJig = true;
	EXPECT_FALSE(jig.Release(frame, text));
	EXPECT_EQ(text, "Fuori-asse 12,00 mm: riportalo a 0,00 mm (tolleranza ±0,05)");
	EXPECT_TRUE(jig.PaidStraighten(&frame, &career, text));
	EXPECT_EQ(text, "Raddrizzatura Telaio in Dima: 4 ore sulla dima centratelaio, fuori-asse da 12,00 a 0,00 mm. 180 € "
					"scalati dal conto. Restano da saldare le crepe del tunnel");
	EXPECT_EQ(career.money, 20);
	EXPECT_FALSE(jig.PaidStraighten(&frame, &career, text));
	EXPECT_THAT(text, HasSubstr("già in asse (±0,05 mm)"));
	// A frame in line is refused before money is looked at. Marking it bent again takes the call
	// on to the price, which the remaining 20 € don't cover.
	frame.bent = true;
	EXPECT_FALSE(jig.PaidStraighten(&frame, &career, text));
	EXPECT_THAT(text, HasSubstr("servono 180 €"));

	frame.misalignMm = -3;
	// Twenty seconds of pumping, this time from the negative side. It must end within the 0.05 mm
	// that Release tolerates, so that the cracks are the next obstacle.
	for (int i = 0; i < 1200; ++i) jig.Pump(&frame, 1 / 60.0f);
	EXPECT_NEAR(frame.misalignMm, 0, 0.025f);
	EXPECT_FALSE(jig.Release(frame, text));
	EXPECT_EQ(text, "Prima salda le crepe a TIG");
	EXPECT_FALSE(jig.Weld(&frame, 2.9f));
	// Welding time adds up over calls: 2.9 + 0.2 = 3.1 s finishes the seam, while 2.9 s alone did
	// not.
	EXPECT_TRUE(jig.Weld(&frame, 0.2f));
	EXPECT_FALSE(jig.Weld(&frame, 5)) << "it is welded";
	EXPECT_TRUE(frame.needsPaint);
	EXPECT_TRUE(jig.WeldBar(&frame, 4.1f));
	EXPECT_TRUE(jig.Release(frame, text));
	EXPECT_FALSE(jig.onJig || frame.bent || FrameAlignmentJigSystem::NeedsJig(&frame));
	EXPECT_FLOAT_EQ(frame.stress, 0.15f);
}
