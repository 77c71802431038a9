/*
 * Checks which parts have to come off before a given one, first against small hand-written books
 * of blockers and then against the book the game ships. The small tests build a blueprint with its
 * parts already on, write a book into the fixture's folder and compare the planner's reasons and
 * steps with what the book says. The resource folder and the planner's loaded book are shared by
 * the whole process, so the planner is reloaded after each change of folder.
 */
#include "workshop_rules/session/removal_planner.h"

#include "engine/core/resources.h"
#include "engine/core/text.h"
#include "workshop_rules/workshop_test.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using testing::ElementsAre;
using testing::IsEmpty;

/// A small engine with a book of its own about what blocks what.
class RemovalPlannerTest : public DataTest {
protected:
	~RemovalPlannerTest() override {
		// Later tests would otherwise go on planning with the small book this one left loaded.
		Engine::Resources::SetFolder(ships);
		RemovalPlanner::Reload();
	}
	void Know(std::string_view text) {
		Engine::Files::WriteWhole(folder.path / "AllodolaSim/EngineM1/RemovalBlockers.txt", text);
		Engine::Resources::SetFolder(folder.path);
		RemovalPlanner::Reload();
	}
	void Build(std::initializer_list<const char*> ids) {
		for (const char* id : ids) {
			auto node = std::make_shared<PartNode>();
			node->id = node->displayName = id;
			node->phase = 3;
			// The order of the ids is the order of fitting: the first gets 10, the second 20. The
			// planner takes a part as blocked only by parts fitted after it.
			node->installationOrderIndex = int(blueprint.nodes.size() + 1) * 10;
			blueprint.nodes.push_back(node);
		}
		progress = AssemblyProgress::FactoryAssembled(blueprint);
	}
	std::string WhyNotOff(std::string_view id, const RemovalPlanner::Variants* active = nullptr) {
		std::string reason;
		RemovalPlanner::CanRemove(blueprint, *progress, *blueprint.Find(id), active, reason);
		return reason;
	}
	std::vector<std::string> Plan(const std::vector<std::string>& targets) {
		std::vector<std::string> ids;
		// Kept after the call so that a test can count what came out without a step of its own;
		// cleared so that an earlier call isn't counted too.
		automatic.clear();
		for (const NodePtr& node : RemovalPlanner::Plan(blueprint, *progress, targets, nullptr, automatic))
			ids.push_back(node->id);
		return ids;
	}

	const std::filesystem::path ships = Engine::Resources::Folder();
	VehicleBlueprint blueprint;
	ProgressPtr progress;
	std::vector<NodePtr> automatic;
};

TEST_F(RemovalPlannerTest, NamesTheLastPartInTheWay) {
	Build({"pistone", "cilindro", "testata", "cuffia", "silenziatore"});
	Know("  # "
		 "comment\r\nB;pistone;cilindro;;\r\nB;pistone;testata;;\nB;pistone;cuffia;;\nB;cuffia;silenziatore;scarico:"
		 "proma;\n"
		 "B;cuffia;cilindro;;\nB;testata;cuffia;\nG\n");
	// Three parts block the piston: cilindro (20), testata (30) and cuffia (40). The one fitted
	// last is named, the other two are only counted.
	EXPECT_EQ(WhyNotOff("pistone"), "Prima smonta: cuffia (e altri 2 pezzi che lo bloccano)");
	EXPECT_EQ(WhyNotOff("testata"), ""); // its line is too short to count
	EXPECT_EQ(WhyNotOff("cuffia"), "Prima smonta: silenziatore (blocca l'uscita del pezzo)");
	const RemovalPlanner::Variants siluro{"scarico:siluro"};
	EXPECT_EQ(WhyNotOff("cuffia", &siluro), ""); // nor does the cylinder, which went on before
	// The bare G line names no part, so the book doesn't count as available, though its B lines
	// still give reasons.
	EXPECT_FALSE(RemovalPlanner::Available());
}

TEST_F(RemovalPlannerTest, SmallPartsRideAlong) {
	Build({"guarnizione", "carterino_frizione", "leva_frizione", "grower_carterino_1", "vite_carterino_1"});
	Know("G;guarnizione\nG;carterino_frizione\nG;leva_frizione\nG;grower_carterino_1\nG;vite_carterino_1\n"
		 "B;guarnizione;carterino_frizione;;\nB;carterino_frizione;leva_frizione;;\nB;guarnizione;leva_frizione;;\n"
		 "B;carterino_frizione;grower_carterino_1;;\n");
	// The book blames only the washer, grower_carterino_1. Its screw, fitted after it and with the
	// same ending, is what the player has to undo first.
	EXPECT_EQ(WhyNotOff("carterino_frizione"), "Prima smonta: vite_carterino_1 (blocca l'uscita del pezzo)");
	// The lever and the washer were asked for too but get no step; the screw gets one because it
	// holds the cover.
	EXPECT_THAT(Plan({"guarnizione", "leva_frizione", "grower_carterino_1"}),
				ElementsAre("vite_carterino_1", "carterino_frizione", "guarnizione"));
}

TEST_F(RemovalPlannerTest, WithoutTheBookPartsAreSwappedAtOnce) {
	Build({"pistone", "cilindro"});
	Engine::Resources::SetFolder(folder.path);
	RemovalPlanner::Reload();
	// turbina isn't in the blueprint and is dropped; the other two need no steps and land in the
	// automatic list.
	EXPECT_THAT(Plan({"cilindro", "pistone", "turbina"}), IsEmpty());
	EXPECT_EQ(automatic.size(), 2u);
}

// The book that the game ships.
using ShippedBlockersTest = WorkshopTest;

TEST_F(ShippedBlockersTest, AsksForNoMoreThanNeeded) {
	const std::pair<const char*, size_t> cases[] = {
		{"getto_massimo", 4}, {"volano", 6},   {"marmitta", 7},        {"testata", 12},         {"statore", 16},
		{"cilindro", 21},     {"pistone", 27}, {"pacco_frizione", 29}, {"chiusura_carter", 118}};
	// A line bound to a variant counts only while that variant is mounted, so the step counts
	// below hold for this session's parts.
	const std::set<std::string> variants = s->ActiveVariants();
	std::vector<NodePtr> automatic;
	for (auto [target, steps] : cases)
		EXPECT_EQ(RemovalPlanner::Plan(*s->blueprint, *s->state->assembly, {target}, &variants, automatic).size(),
				  steps)
			<< target;
}

TEST_F(ShippedBlockersTest, NamesOnlyPartsThatExist) {
	const std::string text = *Engine::Resources::Text(RemovalPlanner::Resource);
	size_t lines = 0;
	for (const std::string& line : Engine::Split(text, "\n")) {
		const std::vector<std::string> fields = Engine::Split(line, ";");
		if (fields[0] != "G" && fields[0] != "B") continue;
		++lines;
		EXPECT_TRUE(s->blueprint->Find(fields[1])) << line;
		// A blocker fitted before the part it blocks would be ignored by the planner, so such a
		// line would do nothing.
		EXPECT_TRUE(fields[0] == "G" || RemovalPlanner::Later(Node(fields[2]), Node(fields[1]))) << line;
	}
	// Keeps the test from passing on a book with hardly a line in it.
	EXPECT_GT(lines, 500u);
}
