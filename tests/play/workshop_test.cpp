// The workshop from end to end, by pressing what a player presses.

#include <gtest/gtest.h>

#include "advisor/notice_log.h"
#include "data/catalogue/database_manager.h"
#include "engine/audio/audio.h"
#include "engine/render/camera.h"
#include "support/mechanic.h"
#include "ui_input/kits/graph.h"
#include "workshop_drawers/dyno_drawer.h"
#include "workshop_drawers/shop/adaptation_dialog.h"
#include "workshop_rules/session/dyno_run.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/bench/engine_bench.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Vec2;
using Engine::Vec3;
using Tests::Mechanic;

namespace {

constexpr std::string_view Workshop = "Garage_Allodola_Workshop";

class WorkshopPlay : public testing::Test {
protected:
	WorkshopPlay() { game.Seconds(1); }

	static size_t Mounted() { return WorkshopSession::Current()->state->assembly->installed.size(); }
	static const EngineBenchDirect& Bench() { return *EngineBenchDirect::Instance(); }

	static Vec3 PlaceOf(std::string_view node) {
		Vec3 point;
		EXPECT_TRUE(Bench().NodeWorld(node, point)) << node;
		return point;
	}
	static Vec2 PixelOf(std::string_view node) { return Engine::Camera::Main()->WorldToScreen(PlaceOf(node)); }

	/// Horsepower of a pull, with the dyno's drawer open.
	float Launch() {
		game.Click("LANCIO");
		EXPECT_TRUE(game.WaitFor("Lancio completato", 120));
		return WorkshopSession::Current()->dyno->peakCv;
	}
	/// The same from the bench, and back to it.
	float Pull() {
		game.Click("BANCO PROVA");
		game.Seconds(1);
		const float cv = Launch();
		game.Click("BANCO PROVA");
		game.Seconds(1);
		return cv;
	}
	/// Works until so many nodes are on; with each hand for a part in turn, or with the mouse.
	void WorkUntil(size_t mounted, bool handsInTurn = false) {
		mechanic.TakeApart(mounted < Mounted());
		for (int presses = 0; Mounted() != mounted; ++presses) {
			if (handsInTurn) mechanic.hand = Mechanic::Hand(Mounted() % 3);
			const NodePtr part = Bench().WorkTarget();
			ASSERT_TRUE(mechanic.Step()) << (part ? part->id : "no part");
			ASSERT_LT(presses, 2000) << part->id;
		}
		mechanic.hand = Mechanic::Hand::Mouse;
	}

	/// Touches a part, has it taken off, and follows the markers until the bench turns to mounting again.
	void AskForRemoval(std::string_view node) {
		mechanic.TakeApart(true);
		mechanic.GoToArea(0);
		game.Seconds(2);
		const std::string name = WorkshopSession::Current()->blueprint->Find(node)->displayName;
		for (float up = 0; !MaestroAdviceCenter::Latest().starts_with(name + ": per toglierlo"); up += 10) {
			ASSERT_LT(up, 100) << MaestroAdviceCenter::Latest();
			game.Click(PixelOf(node) + Vec2(0, up)); // before its middle other parts may stand
		}
		game.Click("SmontaggioMirato");
		for (int presses = 0; Bench().RemoveMode(); ++presses) {
			EXPECT_TRUE(game.Sees("MAESTRO · Sostituzione "));
			ASSERT_TRUE(mechanic.Step());
			ASSERT_LT(presses, 200);
		}
	}

	Tests::Driver game{Workshop, {.pictures = false}};
	Mechanic mechanic{game};
};

} // namespace

TEST_F(WorkshopPlay, StripsTheEngineAndBuildsItUpAgain) {
	const size_t whole = Mounted();
	const float before = Pull();
	EXPECT_GT(before, 3);

	// The first twenty parts off and on again with mouse, finger and pad in turn.
	WorkUntil(whole - 20, true);
	WorkUntil(whole, true);

	mechanic.TakeApart(true);
	while (mechanic.StripStep()) {
	}
	EXPECT_TRUE(game.Sees("Niente da smontare"));
	const size_t bare = Mounted();
	EXPECT_LT(bare, whole / 5);
	const ItemPtr exhaust = WorkshopSession::Current()->save->AddItem("scarico_allodola_siluro_ru3");
	AdaptationPlanUI::MountOrPlan(DatabaseManager::GetPart(exhaust->partId), exhaust);
	EXPECT_FALSE(Bench().RemoveMode()) << "it is ready to go on";
	game.Restart(Workshop);
	game.Seconds(1);
	EXPECT_EQ(Mounted(), bare);

	WorkUntil(whole);
	EXPECT_TRUE(game.WaitFor("Allodolina completa"));
	EXPECT_NEAR(Pull(), before, 0.05f);
	game.Restart(Workshop);
	EXPECT_EQ(Mounted(), whole);
}

TEST_F(WorkshopPlay, WalksAroundTheEngineAndLooksCloser) {
	const Engine::Node& eye = Engine::Camera::Main()->node();
	const auto span = [] { return glm::distance(PixelOf("candela"), PixelOf("volano")); };
	const Vec2 free{1100, 400};
	const Vec3 ahead = eye.ForwardAxis();
	game.Drag(free, free - Vec2(300, 0));
	EXPECT_LT(glm::dot(eye.ForwardAxis(), ahead), 0.5f);
	EXPECT_LT(glm::distance(PixelOf("volano"), Vec2(640, 400)), 200); // the engine stays in the middle

	const float far = span();
	game.Scroll("AreaTelecamera", 3);
	game.Frames(2);
	EXPECT_GT(span(), 1.3f * far);
	game.Scroll("AreaTelecamera", -3);
	game.Frames(2);
	EXPECT_NEAR(span(), far, 2);
}

TEST_F(WorkshopPlay, IsLedToThePartHeAsksForAndPutsItBack) {
	const size_t whole = Mounted();
	ASSERT_NO_FATAL_FAILURE(AskForRemoval("tamburo_post"));
	EXPECT_FALSE(WorkshopSession::Current()->state->assembly->IsInstalled("tamburo_post"));
	EXPECT_GT(Mounted(), whole - 20); // only what stood in its way
	WorkUntil(whole);
	EXPECT_TRUE(game.Sees("Allodolina completa"));
}

TEST_F(WorkshopPlay, StripsAThreadAndPaysForIt) {
	const size_t whole = Mounted();
	const auto money = [] { return WorkshopSession::Current()->save->money; };
	mechanic.TakeApart(true);
	while (WorkshopSession::Current()->state->assembly->IsInstalled("dado_testata_4"))
		ASSERT_TRUE(mechanic.StripStep());
	mechanic.TakeApart(false);
	mechanic.force = 1.5f;
	while (mechanic.Step()) {
	}
	mechanic.force = 1;
	const auto before = money();
	const std::string offer = "PEZZI SPANATI: COMPRA I RICAMBI – 42 €";
	EXPECT_TRUE(game.Sees(offer));
	game.Click("IconaConsiglioMaestro");
	EXPECT_TRUE(game.Sees("Hai spanato il dado M7"));

	game.Restart(Workshop); // leaving mends nothing
	game.Seconds(1);
	game.Click(offer);
	EXPECT_EQ(money(), before - 42);
	WorkUntil(whole);
	EXPECT_TRUE(game.Sees("Allodolina completa"));
}

TEST_F(WorkshopPlay, SeesAPullAgainstTheLastOne) {
	/// The highest point of the curve of that colour in the graph; 0 = there is none.
	const auto top = [](Colour colour) {
		Engine::Shape shape;
		shape.rect = {0, 0, 400, 1000};
		Engine::Node::FindActive("Grafico")->Get<UIGraph>()->Draw(shape);
		float highest = 0;
		for (const auto& vertex : shape.vertices)
			if (vertex.colour == colour) highest = std::max(highest, vertex.position.y);
		return highest;
	};
	constexpr Colour Ghost = DynoTelemetryUI::GhostPower, Live = AllodolaUI::PowerRed;
	game.Click("BANCO PROVA");
	game.Seconds(1);
	const float first = Launch();
	EXPECT_EQ(top(Ghost), 0);
	game.Click("Salva fantasma");
	for (int i = 0; i < 8; ++i) game.Click("Antic. −"); // a late spark costs power
	const float second = Launch();
	EXPECT_LT(second, 0.97f * first);

	for (const bool cameBack : {false, true}) {
		SCOPED_TRACE(cameBack);
		EXPECT_TRUE(game.Sees("Potenza max: " + AllodolaUI::Num(second, "0.0") + " CV"));
		EXPECT_TRUE(game.Sees("(fantasma " + AllodolaUI::Num(first, "0.0") + ")"));
		EXPECT_NEAR(top(Live) / top(Ghost), second / first, 0.01f);
		game.Restart(Workshop);
		game.Seconds(1);
		game.Click("BANCO PROVA");
		game.Seconds(1);
	}
}

TEST_F(WorkshopPlay, HearsTheEngineOnTheDynoButNotInPieces) {
	/// Root mean square of the next second, once what was sounding has died away.
	const auto loudness = [&] {
		std::vector<float> samples(2 * Engine::Audio::SampleRate / 60);
		double energy = 0;
		for (int frame = -60; frame < 60; ++frame) {
			game.Frames(1);
			Engine::Audio::Render(samples);
			for (const float sample : samples) energy += frame < 0 ? 0 : sample * sample;
		}
		return std::sqrt(energy / 60 / double(samples.size()));
	};
	game.Click("BANCO PROVA");
	const double idling = loudness();
	EXPECT_GT(idling, 0.005);
	game.Click("LANCIO");
	EXPECT_GT(loudness(), 1.5 * idling);
	game.Click("Stop");
	game.Click("BANCO PROVA");

	ASSERT_NO_FATAL_FAILURE(AskForRemoval("tamburo_post"));
	loudness(); // the last clinks
	EXPECT_LT(loudness(), idling / 20);
}
