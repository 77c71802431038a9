// Whatever the workshop says stands whole inside its box, and the part it speaks of is in sight.

#include <gtest/gtest.h>

#include "engine/render/renderer.h"
#include "simulation/engine/build_factory.h"
#include "support/legibility.h"
#include "support/mechanic.h"
#include "workshop_scene/bench/engine_bench.h"
#include "workshop_scene/bench/line_of_sight.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using namespace Torvella::Engine;

static void ExpectWholeTexts() { Tests::ExpectWholeTexts("UI_Officina"); }

TEST(Legibility, NoTextIsCutOrCovered) {
	// Only the first entry names its type, and the nested braces take std::pair from it. The
	// driver lives inside the loop, so each size starts with a fresh one.
	for (const auto& [width, height] : {std::pair{1280, 800}, {1920, 1080}, {2340, 1080}}) {
		SCOPED_TRACE(width);
		Tests::Driver game("Garage_Allodola_Workshop", {.width = width, .height = height, .pictures = false});
		Tests::Mechanic mechanic(game);
		game.Seconds(1);
		// The order matters: LANCIO comes into sight only after BANCO PROVA has been pressed.
		for (const char* press : {"GARE", "Chiudi", "BANCO PROVA", "LANCIO", "Stop", "Salva fantasma", "MOTORE"}) {
			game.Click(press);
			game.Seconds(1);
			ExpectWholeTexts();
		}

		// The bench's words for every part of a whole rebuild.
		const SessionPtr session = WorkshopSession::Current();
		// Parts of phase 3 and up come off and the earlier ones stay, which leaves the later
		// phases for Step to fit. Find's result is dereferenced, so each record must name a node
		// of the blueprint.
		std::erase_if(session->state->assembly->installed,
					  [&](const InstalledPtr& record) { return session->blueprint->Find(record->nodeId)->phase >= 3; });
		// HasFailure speaks for the whole test, so one bad text is not reported again at each
		// further step, and a failure at one size also ends this loop after a single step at the
		// next.
		while (mechanic.Step() && !testing::Test::HasFailure()) {
			ExpectWholeTexts();
			const Node* question = Node::FindActive("SceltaVerso");
			if (!question) continue;
			const Rect box = question->Get<UiTransform>()->OnScreen();
			for (const Text* tag : Node::FindActive("Marcatore_MontaQui")->AllBelow<Text>(Node::Which::ActiveOnly)) {
				const Rect at = tag->Transform().OnScreen();
				// Only heights are compared. With a box from y 400 to 500, a tag from 350 to 400
				// passes and one from 390 to 410 fails, even if it stands to the side.
				EXPECT_TRUE(at.Max().y <= box.y || at.y >= box.Max().y) << tag->GetText();
			}
		}
		EXPECT_TRUE(game.Sees("Allodolina completa"));
	}
}

TEST(Legibility, ALongEnginesNameIsWrapped) {
	Tests::Driver game("Garage_Allodola_Workshop", {.pictures = false});
	game.Seconds(1);
	const SessionPtr session = WorkshopSession::Current();
	AllodolaBuildFactory::InstallEngine(*session->save, *session->vehicle, "cil_polini130ghisaaspcarter");
	for (const EngineFailure failure : {EngineFailure::None, EngineFailure::Seizure}) {
		session->vehicle->SetFailure(failure);
		session->Rebuild();
		game.Seconds(1);
		// Without this the check of the bar could pass on a bar that lacks the long name.
		ASSERT_TRUE(game.Sees("Polari 130 ghisa, aspirazione al carter"));
		Tests::ExpectWholeTexts("BarraSuperiore");
	}
}

TEST(Legibility, TheCameraLooksPastWhatIsInTheWay) {
	Tests::Driver game("", {.pictures = false});
	MeshRenderer& leg = MeshRenderer::Create("Gamba", nullptr, Mesh::Cube(), {});
	leg.node().SetLocalScale({0.04f, 2, 0.04f});
	const LineOfSight::Wish wish{.radius = 0.02f, .direction = Normalise({0, 0.5f, 1}), .distance = 0.5f, .open = Up};
	LineOfSight sight;

	leg.node().SetPosition({0, 0, -0.2f}); // behind the part
	EXPECT_EQ(sight.Clearest(wish, {&leg}), wish.direction);
	// The wished direction rises half as much as it goes forward, so at z 0.2 the line is only 0.1
	// up and meets the tall post.
	leg.node().SetPosition({0, 0, 0.2f});
	const Vec3 aside = sight.Clearest(wish, {&leg});
	// Either side will do, hence the absolute value. For unit vectors a dot product above 0.8
	// means a turn of less than about 37 degrees.
	EXPECT_GT(std::abs(aside.x), 0.2f);
	EXPECT_GT(glm::dot(aside, wish.direction), 0.8f); // no further than needed
}
