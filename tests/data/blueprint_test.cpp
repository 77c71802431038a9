/*
 * Checks the rules for putting a vehicle together: torque verdicts on single parts, the progress
 * record with its gates, and the built-in scooter data. Scooter() supplies one shared read-only
 * blueprint, while the tests build their own AssemblyProgress and add records made by Installed().
 * Gated and NextToInstall bring the two together, judging a node by what the progress holds.
 * HoldsTogether then checks the data itself against the garage and the machining list.
 */
#include "data/rules/blueprint.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "data/rules/rule_database.h"

using namespace Torvella;
using testing::ElementsAre;

namespace {

// The static pointer holds the blueprint to the end of the run, so the returned reference stays
// valid and its callers read one and the same object.
const VehicleBlueprint& Scooter() {
	static const BlueprintPtr blueprint = AllodolaVudazaruzoData::Vudazaruzo();
	return *blueprint;
}

// Only the node id is filled in; that is enough for tests that ask what is installed.
InstalledPtr Installed(std::string nodeId) {
	auto record = std::make_shared<InstalledNodeRecord>();
	record->nodeId = std::move(nodeId);
	return record;
}

} // namespace

TEST(PartNode, JudgesTorque) {
	PartNode nut;
	// A new node has no torque range, so even a negative value is judged NotRequired.
	EXPECT_EQ(nut.CheckTorque(-1), TorqueVerdict::NotRequired);
	EXPECT_EQ(nut.CheckTorque(50), TorqueVerdict::NotRequired);

	nut.torqueSpecNmMin = 13;
	nut.torqueSpecNmMax = 15;
	// For 13 to 15 Nm the cases pin a small tolerance: 0.05 outside either limit is still Ok, 0.1
	// outside is not. 18.75 is exactly 1.25 times the maximum and still Over; just above it the
	// thread counts as Stripped.
	const struct {
		float nm;
		TorqueVerdict verdict;
	} cases[] = {
		{12.9f, TorqueVerdict::Under},    {12.95f, TorqueVerdict::Ok},  {13, TorqueVerdict::Ok},
		{15.05f, TorqueVerdict::Ok},      {15.1f, TorqueVerdict::Over}, {18.75f, TorqueVerdict::Over},
		{18.8f, TorqueVerdict::Stripped},
	};
	for (const auto& c : cases) EXPECT_EQ(nut.CheckTorque(c.nm), c.verdict) << c.nm;
}

TEST(PartNode, TorqueAsThePlayerReadsIt) {
	// A part may lack a count, as "dadi M8" shows, and one without a torque range reads as a dash.
	const struct {
		const char *node, *text;
	} cases[] = {
		{"barra_rinforzo_centrale", "4× M8 20–25 Nm"},
		{"dado_carter_10", "1× M7 13–15 Nm"},
		{"vite_carterino_6", "1× M6 8–10 Nm"},
		{"dado_testata_1", "1× M7 14–16 Nm"},
		{"volano", "1× dado 45–50 Nm"},
		{"dado_asse_ruota", "1× dado 90–100 Nm"},
		{"motore_punto1", "1× bullone passante 60–70 Nm"},
		{"ruota_ant", "dadi M8 20–25 Nm"},
		{"bullone_carter_01", "—"},
	};
	for (const auto& c : cases) EXPECT_EQ(Scooter().Find(c.node)->TorqueText(), c.text) << c.node;
}

TEST(AssemblyProgress, GatesOpenAndClose) {
	AssemblyProgress progress;
	const PartNode &kit = *Scooter().Find("disco_freno_ant"), &stock = *Scooter().Find("tamburo_ant");
	// Gated is true when a node has a gate condition and that condition holds now. The stock
	// drum's holds while the set is empty, the disc kit's once kit:freno_disco is in it. A node
	// without a condition gives false too, so false alone does not mean a closed gate.
	EXPECT_FALSE(progress.Gated(kit));
	EXPECT_TRUE(progress.Gated(stock));
	progress.gates = {"kit:freno_disco"};
	EXPECT_TRUE(progress.Gated(kit));
	EXPECT_FALSE(progress.Gated(stock));
	EXPECT_FALSE(progress.Gated(*Scooter().Find("pistone"))) << "no gate at all";
}

TEST(AssemblyProgress, RemovesOneRecordAtATime) {
	AssemblyProgress progress;
	progress.installed = {Installed("pistone"), Installed("cilindro"), Installed("pistone")};
	// The note tells the two piston records apart: Remove takes the first match and leaves the
	// later one. Removing testata, which is not installed, changes nothing.
	progress.installed[2]->note = "second";
	progress.Remove("pistone");
	progress.Remove("testata");
	ASSERT_EQ(progress.installed.size(), 2u);
	EXPECT_EQ(progress.Get("pistone")->note, "second");
}

TEST(AssemblyProgress, LeavesTheFactoryWithStockParts) {
	const ProgressPtr stock = AssemblyProgress::FactoryAssembled(Scooter());
	// HoldsTogether counts 273 nodes, so 16 stay off the factory scooter, two of them named below.
	EXPECT_EQ(stock->installed.size(), 257u);
	EXPECT_EQ(stock->blueprintId, "allodola_vudazaruzo");
	EXPECT_EQ(stock->layout, 10) << "or it would be converted, and removed parts come back";
	EXPECT_TRUE(stock->IsInstalled("tamburo_ant"));
	EXPECT_FALSE(stock->IsInstalled("silenziatore"));
	EXPECT_FALSE(stock->IsInstalled("prigionieri_lunghi"));
	EXPECT_FLOAT_EQ(stock->Get("dado_carter_03")->appliedTorqueNm, 14);
	EXPECT_EQ(stock->Get("dado_carter_03")->torque, TorqueVerdict::Ok);
	EXPECT_EQ(stock->Get("pistone")->torque, TorqueVerdict::NotRequired);
	EXPECT_EQ(stock->Get("pistone")->toolId, "fabbrica");

	// The extra id adds the one node prigionieri_lunghi: 257 + 1 = 258.
	const ProgressPtr tuned = AssemblyProgress::FactoryAssembled(Scooter(), {"prigionieri_lunghi_m7"});
	EXPECT_EQ(tuned->installed.size(), 258u);
	EXPECT_TRUE(tuned->IsInstalled("prigionieri_lunghi"));
}

TEST(VehicleBlueprint, ProposesTheNextNode) {
	AssemblyProgress progress;
	// No node has phase 0, so 0 asks across the whole blueprint, while 3 narrows the search to
	// that phase.
	EXPECT_EQ(Scooter().NextToInstall(progress, 0)->id, "bordoscudo");
	EXPECT_EQ(Scooter().NextToInstall(progress, 3)->id, "cuscinetto_banco_frizione") << "machining is never proposed";

	// Crankcase closed: first the bolts, then washers and nuts crosswise.
	for (const NodePtr& node : Scooter().Phase(3)) {
		if (node->id == "bullone_carter_01") break;
		// Optional nodes stay out of the progress here, so NextToInstall has to pass over them by
		// itself.
		if (!node->optional) progress.installed.push_back(Installed(node->id));
	}
	EXPECT_EQ(Scooter().NextToInstall(progress, 3)->id, "bullone_carter_01");
	// Numbers below ten take a leading zero, giving bullone_carter_01 up to bullone_carter_10.
	for (int i = 1; i <= 10; ++i)
		progress.installed.push_back(Installed((i < 10 ? "bullone_carter_0" : "bullone_carter_") + std::to_string(i)));
	EXPECT_EQ(Scooter().NextToInstall(progress, 3)->id, "rondella_carter_07");

	// With the factory parts on, the optional nodes left out are not proposed and the answer is
	// null.
	EXPECT_EQ(Scooter().NextToInstall(*AssemblyProgress::FactoryAssembled(Scooter()), 0), nullptr);
}

TEST(VehicleBlueprint, HoldsTogether) {
	const GaragePtr garage = GarageEnvironment::CreateMotoAllodola();
	std::set<std::string> ids, stations, machining;
	for (const GarageStation& station : garage->stations) stations.insert(station.id);
	for (const MachiningPtr& operation : AllodolaVudazaruzoData::Machining()) machining.insert(operation->id);

	int order = 0, inPhase[5] = {};
	for (const NodePtr& node : Scooter().nodes) {
		EXPECT_TRUE(ids.insert(node->id).second) << node->id << " stands twice";
		// The order index must rise by ten from node to node without a gap; order += 10 moves the
		// expected value on as it compares.
		EXPECT_EQ(node->installationOrderIndex, order += 10) << node->id;
		EXPECT_EQ(node->anchor, "ANC_" + node->id);
		EXPECT_FALSE(node->displayName.empty()) << node->id;
		EXPECT_FALSE(node->id.starts_with("m2_") || node->id.starts_with("m3_"))
			<< node->id << " is no part of its module";
		EXPECT_TRUE(stations.contains(node->station)) << node->id;
		for (const std::string& tool : node->requiredTools)
			EXPECT_TRUE(garage->HasTool(tool)) << node->id << " " << tool;
		EXPECT_TRUE(!node->HasTorque() || garage->TorqueWrenchFor(node->torqueSpecNmMax)) << node->id;
		EXPECT_TRUE(node->machiningId.empty() || machining.contains(node->machiningId)) << node->id;
		EXPECT_EQ(node->optional, !node->machiningId.empty() || !node->gatedByFunction.empty()) << node->id;
		++inPhase[node->phase];
	}
	EXPECT_THAT(inPhase, ElementsAre(0, 13, 20, 189, 51));
	// This needs a second pass: a blocker may stand later in the list than the node naming it, and
	// ids is complete only now.
	for (const NodePtr& node : Scooter().nodes)
		for (const std::string& blocker : node->blockingParts) EXPECT_TRUE(ids.contains(blocker)) << node->id;
}

TEST(VehicleBlueprint, GoesOnInTheRightOrder) {
	// The index is ten times the position, so 340 is the 34th node and 2730 is the last of 273.
	const struct {
		const char* node;
		int order;
	} cases[] = {
		{"raccordatura_travasi", 340}, {"dado_carter_07", 880},  {"dado_carter_01", 910},
		{"bullone_pedivella", 2220},   {"rondella_perno", 2230}, {"ruota_ant", 2730},
	};
	for (const auto& c : cases) EXPECT_EQ(Scooter().Find(c.node)->installationOrderIndex, c.order) << c.node;
	EXPECT_THAT(Scooter().Find("calotte_sterzo")->requiredTools, ElementsAre("punzone_piantaggio", "martello_gomma"));
	EXPECT_EQ(Scooter().Find("bullone_carter_09")->displayName, "Bullone M7x75 chiusura carter n.9");
	EXPECT_EQ(Scooter().Find("ingranaggio_2")->displayName, "2ª marcia 54 denti");
}
