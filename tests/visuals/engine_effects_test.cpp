/*
 * Checks what the running engine shows on the scooter: smoke, steam, shaking, the place the smoke
 * leaves from and the kick lever. Each test hands engine figures to Apply, which the tests call
 * again for every step in time, and then reads the emitters or node positions. The lift is turned
 * by a quarter, so mixing up world and local space would show.
 */
#include "visuals/engine/engine_effects.h"

#include <gmock/gmock.h>

#include "engine/render/card/texture_card.h"
#include "simulation/running/engine_diagnostics.h"
#include "support/driver.h"
#include "visuals/scooter/model_parts.h"

using namespace Torvella;
using namespace Torvella::Engine;

namespace {

class EngineEffects : public testing::Test {
protected:
	EngineEffects() {
		lift.SetRotation(Euler(0, 90, 0)); // the scooter faces along x
		effects.exhaustTip = Node::Create("PuntaScarico", &scooter);
		effects.vibrateTarget = scooter;
	}
	const ParticleEmitter& Emitter(const char* name) { return *lift.Find(name)->Get<ParticleEmitter>(); }

	// Each member is made from the one above it, so this order must stay.
	Tests::Driver game{"", {.pictures = false}};
	Node& lift = Node::Create("Lift");
	Node& scooter = Node::Create("PitchPivot", &lift);
	EngineVFXController& effects = lift.Add<EngineVFXController>();
};

TEST_F(EngineEffects, SmokeTellsHowTheEngineBurns) {
	struct Case {
		bool running;
		float throttle, chtC, afr;
		bool oil, cold;
		float smoke, alpha, steam;
	};
	for (const Case& c : {
			 // Stopped, but with heat, oil and a cold start all set: none of them may give smoke
			 // or steam without a running engine.
			 Case{false, 1, 200, 13, true, true, 0, 0, 0},
			 Case{true, 0.5f, 200, 15, true, false, 75, 0.75f, 14},
			 Case{true, 0.5f, 200, 13, false, false, 2, 0.1f, 14},
			 Case{true, 0, 20, 13, false, true, 10, 0.35f, 0},
			 Case{true, 1, 120, 13, false, false, 11, 0.14f, 0},
		 }) {
		LiveEngineState live;
		live.chtC = c.chtC, live.afr = c.afr, live.oilSmoke = c.oil, live.coldStart = c.cold;
		effects.Apply(c.running, 5000, 10000, c.throttle, live, 1);
		const ParticleEmitter& smoke = Emitter("FumoScarico");
		// Only the product is fixed, so a thin smoke can be many faint particles. A rate of 2 at
		// alpha 0.1 gives 0.2; spread over 60 particles, each has about 0.0033.
		EXPECT_FLOAT_EQ(smoke.rate * smoke.startColour.a, c.smoke * c.alpha); // however finely it is spread
		EXPECT_EQ(smoke.rate >= 60, c.running);
		EXPECT_NEAR(Emitter("VaporeTesta").rate, c.steam, 1e-4f);
	}
	// The veil's first pixel must be white, since a tinted texture would alter the colour given to
	// the particles.
	const Bytes& veil = Emitter("FumoScarico").material->GetTexture("_BaseMap")->OnCard().Pixels();
	EXPECT_EQ(Bytes(veil.begin(), veil.begin() + 3), Bytes(3, 255)) << "the colour is the diagnosis";
}

TEST_F(EngineEffects, ShakesTheScooterAndLeavesItWhereItStood) {
	// Moved after the target was handed over, so the resting place can't be the one from that
	// moment.
	scooter.SetLocalPosition({0, 1, 0});
	float widest = 0;
	for (int i = 0; i < 300; ++i) {
		effects.Apply(true, 9000, 9000, 1, {}, 0.6f);
		widest = std::max(widest, glm::distance(scooter.LocalPosition(), Vec3(0, 1, 0)));
	}
	EXPECT_LE(widest, 0.00136f);
	EXPECT_GT(widest, 0.001f);
	effects.Apply(false, 0, 9000, 0, {}, 0.6f);
	// Compared exactly: 300 shakes must not add up to any drift.
	EXPECT_EQ(scooter.LocalPosition(), Vec3(0, 1, 0));
}

TEST_F(EngineEffects, SmokeLeavesTheEndOfTheInstalledExhaust) {
	Node& exhaust = Node::Create("Scarico_Artigianale_Telaio", &scooter);
	const Vec3 mouth{-0.1f, 0.3f, -0.4f}, out = Normalise(Vec3(0, 0.5f, -1));
	AllodolaSim::ChassisMeshes::Tube(exhaust, "Collettore", {0, 0.2f, 0.3f}, {0, 0.2f, 0}, 0.015f, 16, nullptr);
	// So thin a pipe that its end lies within 0.003 of the mouth, whichever point of the rim is
	// taken.
	Node& pipe =
		*AllodolaSim::ChassisMeshes::Tube(exhaust, "Terminale", mouth - out * 0.03f, mouth, 0.001f, 16, nullptr);
	effects.Apply(true, 2000, 9000, 0, {}, 1);
	const Node& tip = *effects.exhaustTip;
	EXPECT_LT(glm::distance(scooter.ToLocal(tip.Position()), mouth), 0.003f);
	EXPECT_GT(glm::dot(scooter.DirectionToLocal(tip.ForwardAxis()), out), 0.99f);

	pipe.Destroy();
	// With the end pipe gone, the smoke must move to the collector's rear end at z 0. The change
	// may be noticed late, hence the many frames.
	for (int i = 0; i < 70; ++i) { // within a second
		game.Frames();
		effects.Apply(true, 2000, 9000, 0, {}, 1);
	}
	EXPECT_LT(glm::distance(scooter.ToLocal(tip.Position()), Vec3(0, 0.2f, 0)), 0.01f);
}

TEST_F(EngineEffects, TheLeverGoesDownWhenKickedAndUpWhenItKicksBack) {
	Node& lever = Node::Create("ALD_pedale_avviamento", &scooter);
	AllodolaSim::AllodolaVisualPrim::Box(lever, "Braccio", {0, 0.1f, -0.1f}, {0.02f, 0.02f, 0.2f}, nullptr);
	// The lever node only turns about its own place, so the height is taken from the arm, which
	// sits off the pivot.
	const auto height = [&] { return lever.GetBelow<Renderer>()->Bounds().Centre().y; };
	const auto play = [&](int frames) {
		for (int i = 0; i < frames; ++i) {
			game.Frames();
			effects.Apply(false, 0, 9000, 0, {}, 1);
		}
	};
	const float rest = height();
	effects.KickstartStroke();
	play(16);
	EXPECT_LT(height(), rest - 0.05f);
	// The stroke is cut short here, and the lever must still end exactly where it rested, without
	// keeping part of the old turn.
	effects.KickstartRecoil(); // takes its place
	play(10);
	EXPECT_GT(height(), rest + 0.01f);
	play(20);
	EXPECT_FLOAT_EQ(height(), rest);
	EXPECT_EQ(lever.LocalRotation(), Quat(1, 0, 0, 0));
}

} // namespace
