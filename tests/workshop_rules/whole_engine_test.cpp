/*
 * Takes the engine fully apart and rebuilds it, once node by node and once through planned
 * replacements, and demands the same node count and peak power as before. The planned way is tried
 * from a whole engine for each target and then cumulatively down to the crankcase. BuildUp and
 * TakeOffPlanned do the work.
 */
#include "workshop_rules/session/part_replacement.h"
#include "workshop_rules/session/removal_planner.h"
#include "workshop_rules/workshop_test.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

// What the whole workshop stands on: the engine comes apart down to the bare crankcase and goes together again.
using WholeEngineTest = WorkshopTest;

TEST_F(WholeEngineTest, ComesApartInReverseOrderAndGoesTogetherAgain) {
	const float before = PeakOnDyno();
	EXPECT_GT(before, 2);
	const size_t nodes = s->state->assembly->installed.size(), items = s->save->inventory.size();

	std::vector<NodePtr> order = s->blueprint->Ordered();
	std::string reason;
	int removed = 0;
	// Phase 4 goes before phase 3 and each is walked from its last node to its first, the mirror
	// of BuildUp, which mounts 3 and then 4.
	for (int phase : {4, 3})
		for (auto node = order.rbegin(); node != order.rend(); ++node)
			if ((*node)->phase == phase && IsOn((*node)->id)) {
				ASSERT_TRUE(s->Remove(**node, reason)) << (*node)->id << ": " << reason;
				++removed;
			}
	EXPECT_GT(removed, 220);
	EXPECT_FALSE(s->dyno->CanStart(reason));

	// A failed ASSERT inside BuildUp leaves just that helper; this wrapper ends the test too,
	// before a half-built engine is measured.
	ASSERT_NO_FATAL_FAILURE(BuildUp());
	EXPECT_EQ(s->state->assembly->installed.size(), nodes);
	EXPECT_EQ(s->save->inventory.size(), items);
	EXPECT_NEAR(PeakOnDyno(), before, 0.01f);
}

TEST_F(WholeEngineTest, ComesApartByTargetedReplacements) {
	const float before = PeakOnDyno();
	const size_t nodes = s->state->assembly->installed.size();

	// Every part of the stand on its own, from a whole engine each time: whatever is asked for can be reached.
	const ProgressPtr whole = s->state->assembly;
	int targets = 0;
	for (const NodePtr& node : s->blueprint->nodes) {
		if (!RemovalPlanner::HasGeometry(node->id) || !whole->IsInstalled(node->id)) continue;
		// Works on a copy, since removing and mounting edit the assembly in place; whole has to
		// stay complete for the next target.
		s->state->assembly = Engine::Clone(*whole);
		EXPECT_GT(s->StartReplacement("x", {node->id}, ""), 0) << node->id;
		ASSERT_NO_FATAL_FAILURE(TakeOffPlanned()) << node->id;
		EXPECT_FALSE(IsOn(node->id));
		ASSERT_NO_FATAL_FAILURE(BuildUp()) << node->id;
		EXPECT_EQ(s->state->assembly->installed.size(), nodes) << node->id;
		EXPECT_TRUE(s->state->assembly->carriedOff.empty()) << node->id;
		++targets;
	}
	EXPECT_GT(targets, 200);

	// And one after the other, down to the crankcase.
	s->state->assembly = Engine::Clone(*whole);
	for (std::string_view function :
		 {"Carburetor", "Exhaust", "Ignition", "Cylinder", "Clutch", "other:albero", "other:cambio", "other:carter"}) {
		const auto& steps = PartReplacement::StepsToRedo(function);
		std::vector<std::string> ids;
		// A step to redo may be a node's id or the name of its step. The two counts are added so
		// that a node matching both ways is listed once.
		for (const NodePtr& node : s->blueprint->nodes)
			if (std::count(steps.begin(), steps.end(), node->id) + std::count(steps.begin(), steps.end(), node->step))
				ids.push_back(node->id);
		s->StartReplacement(std::string(function), ids, "");
		ASSERT_NO_FATAL_FAILURE(TakeOffPlanned()) << function;
	}
	for (const NodePtr& node : s->blueprint->nodes)
		EXPECT_FALSE(IsOn(node->id) && (node->step == "3.1" || node->step == "3.2")) << node->id;

	ASSERT_NO_FATAL_FAILURE(BuildUp());
	EXPECT_EQ(s->state->assembly->installed.size(), nodes);
	EXPECT_NEAR(PeakOnDyno(), before, 0.01f);
}
