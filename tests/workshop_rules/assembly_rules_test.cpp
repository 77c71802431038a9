/*
 * Builds a small blueprint node by node and asks the assembly rules what may go on or come off,
 * and at which torque. A node added earlier comes earlier in its phase, so the order of the Add
 * calls is part of each case. Installing writes into the shared progress, which later checks read,
 * while the refusal helpers hand back only the reason text, empty when nothing stands in the way.
 */
#include "workshop_rules/session/assembly_rules.h"

#include <gmock/gmock.h>

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using testing::Eq;
using testing::HasSubstr;

namespace {

class AssemblyRulesTest : public testing::Test {
protected:
	NodePtr Add(const std::string& id, int phase) {
		auto node = std::make_shared<PartNode>();
		node->id = node->displayName = id;
		node->phase = phase;
		node->step = std::to_string(phase) + ".1";
		// Rises by ten with each node, 10 for the first and 20 for the second, so nodes of one
		// phase are ordered as they were added.
		node->installationOrderIndex = int(blueprint.nodes.size() + 1) * 10;
		blueprint.nodes.push_back(node);
		return node;
	}
	NodePtr AddBolt(const std::string& id, float minNm, float maxNm) {
		const NodePtr node = Add(id, 1);
		node->torqueSpecNmMin = minNm;
		node->torqueSpecNmMax = maxNm;
		return node;
	}
	// Without a garage no tool is asked for, so a node that WhyNotOn refuses for a missing tool
	// can still go on here.
	InstallResult Install(const NodePtr& node, float nm = 0, const GarageEnvironment* in = nullptr) {
		return AssemblyRules::Install(blueprint, progress, in, *node, nm, true);
	}
	std::string WhyNotOn(const NodePtr& node) {
		std::string reason;
		AssemblyRules::CanInstall(blueprint, progress, *node, &garage, reason);
		return reason;
	}
	std::string WhyNotOff(const NodePtr& node) {
		std::string reason;
		AssemblyRules::CanRemove(blueprint, progress, *node, reason);
		return reason;
	}

	VehicleBlueprint blueprint;
	AssemblyProgress progress;
	GarageEnvironment garage;
};

TEST_F(AssemblyRulesTest, JudgesTheTorque) {
	const NodePtr bolt = AddBolt("vite", 10, 12);
	// The range 10 to 12 has a margin of 0.05 at both ends, so 9.95 and 12.05 still pass. Up to
	// 15, a quarter above the maximum, the bolt is too tight but holds; beyond that the thread
	// strips and the node stays off. Negative and NaN readings count as too loose.
	const struct {
		float nm;
		TorqueVerdict verdict;
		bool on;
	} cases[] = {
		{9.94f, TorqueVerdict::Under, true}, {9.95f, TorqueVerdict::Ok, true},
		{12.05f, TorqueVerdict::Ok, true},   {12.06f, TorqueVerdict::Over, true},
		{15, TorqueVerdict::Over, true},     {15.01f, TorqueVerdict::Stripped, false},
		{-5, TorqueVerdict::Under, true},    {NAN, TorqueVerdict::Under, true},
	};
	for (const auto& c : cases) {
		progress.installed.clear();
		const InstallResult result = Install(bolt, c.nm);
		EXPECT_EQ(result.torque, c.verdict) << c.nm;
		EXPECT_EQ(result.ok, c.on) << c.nm;
		EXPECT_EQ(progress.IsInstalled("vite"), c.on) << c.nm;
	}
}

TEST_F(AssemblyRulesTest, TakesTheNarrowestWrench) {
	// Both wrenches cover 22 Nm and the one with the smaller span wins, 5 to 25 against 20 to 100.
	// At 30 only the wide one is left, and 130 is beyond both. The hammer has no range and is not
	// chosen.
	garage.tools = {{"grande", "", "", 20, 100}, {"piccola", "", "", 5, 25}, {"martello", "", ""}};
	const NodePtr bolt = AddBolt("vite", 10, 110), washer = Add("rondella", 1);
	const struct {
		float nm;
		std::optional<std::string> tool;
	} cases[] = {{22, "piccola"}, {30, "grande"}, {130, std::nullopt}, {1e9f, std::nullopt}, {-3, std::nullopt}};
	for (const auto& c : cases) {
		progress.installed.clear();
		const InstallResult result = Install(bolt, c.nm, &garage);
		EXPECT_EQ(result.toolUsed, c.tool) << c.nm;
		EXPECT_EQ(progress.IsInstalled("vite"), c.tool.has_value()) << c.nm;
	}
	EXPECT_THAT(Install(bolt, 130, &garage).message, Eq("Nessuna chiave dinamometrica copre 130,0 Nm"));
	// The bolt precedes the washer in phase 1, so it has to be on first; otherwise the washer's
	// empty tool could come from a refusal.
	Install(bolt, 22, &garage);
	EXPECT_THAT(Install(washer, 3, &garage).toolUsed, Eq(std::nullopt));
}

TEST_F(AssemblyRulesTest, GoesOnInOrder) {
	const NodePtr body = Add("scocca", 1), bar = Add("barra", 1), fork = Add("forcella", 2);
	const NodePtr crank = Add("albero", 3), case_ = Add("carter", 3), engine = Add("motore", 4);
	bar->optional = true;
	bar->gatedByFunction = "barra";
	case_->requiredTools = {"pressa"};

	EXPECT_THAT(WhyNotOn(fork), HasSubstr("Prima completa la Fase 1"));
	EXPECT_THAT(WhyNotOn(case_), Eq("Prima va montato: albero (passo 3.1)"));
	EXPECT_TRUE(Install(crank).ok); // on the bench, while the frame is bare
	EXPECT_THAT(WhyNotOn(case_), Eq("Attrezzo mancante in questa officina: pressa"));
	EXPECT_TRUE(Install(case_).ok);
	EXPECT_TRUE(Install(body).ok);
	EXPECT_THAT(WhyNotOn(engine), HasSubstr("manca la Fase 2"));

	EXPECT_TRUE(AssemblyRules::PhaseComplete(blueprint, progress, 1)); // the bar is an option…
	progress.gates = {"barra"};
	EXPECT_FALSE(AssemblyRules::PhaseComplete(blueprint, progress, 1)); // …until it is bought
	EXPECT_THAT(WhyNotOn(fork), HasSubstr("Prima completa la Fase 1"));
	EXPECT_TRUE(Install(bar).ok);
	EXPECT_TRUE(Install(fork).ok);
	EXPECT_TRUE(Install(engine).ok);
	EXPECT_EQ(Install(engine).message, "Già montato");

	// And off the other way round.
	EXPECT_EQ(WhyNotOff(crank), "Prima togli il motore dal telaio (Fase 4)");
	// Goes past CanRemove, straight to the progress, to lift the block that the mounted engine
	// puts on phase 3.
	progress.Remove("motore");
	EXPECT_EQ(WhyNotOff(crank), "Prima smonta: carter (si smonta in ordine inverso)");
	// As the last node of its phase the case could come off by order alone; a named blocking part
	// that is still mounted holds it back.
	case_->blockingParts = {"albero"};
	EXPECT_EQ(WhyNotOff(case_), "Prima smonta: albero");
	EXPECT_EQ(WhyNotOff(engine), "Non è montato");
	EXPECT_EQ(WhyNotOff(fork), "");
}

} // namespace
