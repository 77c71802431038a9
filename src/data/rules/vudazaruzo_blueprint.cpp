/*
 * Assembles the scooter's blueprint from tables. Vudazaruzo appends table rows and generated
 * fasteners in the order of assembly, because Add derives a node's place from how many nodes are
 * already there. AddDetails then finds the finished nodes by id and gives them torque, options and
 * texts; it has to run last, since a node that does not exist yet would make its lookup throw.
 * Inserting a row shifts the order numbers of all nodes after it.
 */
#include "data/catalogue/database_manager.h"
#include "data/engine_layout/engine_module1.h"
#include "data/engine_layout/engine_module2.h"
#include "data/engine_layout/engine_module3.h"
#include "data/rules/rule_database.h"
#include "data/rules/vudazaruzo_nodes.h"
#include "engine/core/text.h"

namespace Torvella::AllodolaVudazaruzoData {

namespace {

using Engine::Split;

/// Appends a node; each one's place in the order is ten after the one before.
PartNode& Add(VehicleBlueprint& blueprint, const NodeRow& row) {
	auto node = std::make_shared<PartNode>();
	node->id = row.id;
	node->displayName = row.name;
	// "3.1" gives phase 3. Only the first character is read, so a phase has one digit and the step
	// must not be empty.
	node->phase = row.step[0] - '0';
	node->step = row.step;
	node->station = row.station;
	if (!row.tools.empty()) node->requiredTools = Split(row.tools, ",");

	// For such a row the part supplies the final id and name. If no part is found, the node keeps
	// the prefixed id and the name of the row.
	const M1Part* part = row.id.starts_with("m2_")   ? EngineModule2Spec::Part(row.id)
						 : row.id.starts_with("m3_") ? EngineModule3Spec::Part(row.id)
													 : nullptr;
	if (part) {
		node->id = part->node;
		node->displayName = part->label;
	}
	// Formed after the part has set the id; built earlier, the anchor would carry the prefixed
	// one.
	node->anchor = "ANC_" + node->id;
	// Counted before the push, so the first node gets 10 and the second 20.
	node->installationOrderIndex = (int(blueprint.nodes.size()) + 1) * 10;
	blueprint.nodes.push_back(node);
	return *node;
}

void Add(VehicleBlueprint& blueprint, std::span<const NodeRow> rows) {
	for (const NodeRow& row : rows) Add(blueprint, row);
}

constexpr std::string_view NutTools = "bussole,dinamometrica_5_50";

// Bolts and studs leave the torque at 0; nuts pass a window and a length of 0.
void MakeM7(PartNode& node, float lengthMm, float minNm = 0, float maxNm = 0) {
	node.fastener = "M7";
	node.fastenerCount = 1;
	node.torqueSpecNmMin = minNm;
	node.torqueSpecNmMax = maxNm;
	node.physicalDimensionsMm = {7, lengthMm, 0};
}

void AddCaseFasteners(VehicleBlueprint& blueprint) {
	using namespace EngineModule1Spec;
	// Every bolt gets its node before the first nut, so all are in place when tightening begins.
	for (int i = 0; i < int(CaseBolts.size()); ++i) {
		const float length = CaseBolts[i].length;
		const std::string name =
			"Bullone M7x" + std::to_string(Engine::RoundToInt(length)) + " chiusura carter n." + std::to_string(i + 1);
		PartNode& bolt = Add(blueprint, {"3.2", Stand, BoltNode(i), "", name});
		MakeM7(bolt, length);
		bolt.mechanicalWhy = "Infilato dal lato frizione nel suo foro: ogni posizione ha la sua lunghezza.";
	}
	// The number in the name is the position, not the turn: index 4 is n.5 whenever it comes up.
	// Each nut directly follows its two washers.
	for (int i : CaseCrossOrder()) {
		const std::string number = std::to_string(i + 1);
		// The row holds views only, and the joined name dies at the end of the statement, so such
		// a row must not be stored.
		Add(blueprint, {"3.2", Stand, CaseWasherNode(i), "", "Rondella piana M7 carter n." + number});
		Add(blueprint, {"3.2", Stand, CaseGrowerNode(i), "", "Rondella grower M7 carter n." + number});
		PartNode& nut = Add(
			blueprint, {"3.2", Stand, CaseNutNode(i), NutTools, "Dado M7 carter n." + number + " (serraggio a croce)"});
		MakeM7(nut, 0, 13, 15);
		nut.mechanicalWhy = "Serraggio a croce: un serraggio a giro deforma i piani e il carter aspira aria.";
	}
}

void AddCylinderStuds(VehicleBlueprint& blueprint) {
	using namespace EngineModule1Spec;
	for (int i = 0; i < int(Studs.size()); ++i) {
		PartNode& stud = Add(blueprint, {"3.4", Stand, StudNode(i), "bussole",
										 "Prigioniero cilindro M7x138 n." + std::to_string(i + 1)});
		MakeM7(stud, StudLength);
		stud.mechanicalWhy =
			"Il filetto lungo va nel carter; si avvita con il controdado e si lascia a filo del fondo del foro.";
	}
}

void AddHeadFasteners(VehicleBlueprint& blueprint) {
	using namespace EngineModule1Spec;
	// The head is the last row of PistonAndCylinder, so these nuts find it already in place.
	for (int i : HeadCrossOrder) {
		const std::string number = std::to_string(i + 1);
		Add(blueprint, {"3.4", Stand, HeadWasherNode(i), "", "Rondella piana M7 testata n." + number});
		PartNode& nut = Add(blueprint, {"3.4", Stand, HeadNutNode(i), NutTools,
										"Dado M7 testata n." + number + " (serraggio a croce)"});
		MakeM7(nut, 0, 14, 16);
		nut.mechanicalWhy = "Serraggio a croce: sotto coppia la testata soffia e perdi compressione.";
	}
}

/// The tables that say more about single nodes.
void AddDetails(VehicleBlueprint& blueprint) {
	// Keys are views into the nodes' own ids and values are plain pointers: no id may change and
	// no node vanish while the map is in use.
	std::map<std::string_view, PartNode*> nodes;
	for (const NodePtr& node : blueprint.nodes) nodes[node->id] = node.get();
	const auto forEach = [&](std::string_view ids, auto change) {
		// at throws std::out_of_range for an id without a node, so a misspelt id in a detail table
		// stops the build.
		for (const std::string& id : Split(ids, ",")) change(*nodes.at(id));
	};

	for (const FastenerRow& row : Fasteners)
		forEach(row.ids, [&](PartNode& node) {
			node.fastener = row.fastener;
			node.fastenerCount = row.count;
			node.torqueSpecNmMin = row.minNm;
			node.torqueSpecNmMax = row.maxNm;
			node.physicalDimensionsMm = {row.diameterMm, row.lengthMm, 0};
		});
	for (const OptionRow& row : Options)
		forEach(row.ids, [&](PartNode& node) {
			node.optional = true;
			node.gatedByFunction = row.gate;
			node.machiningId = row.machining;
		});
	for (const NoteRow& row : Orientations) forEach(row.ids, [&](PartNode& node) { node.orientationRule = row.text; });
	for (const NoteRow& row : Reasons) forEach(row.ids, [&](PartNode& node) { node.mechanicalWhy = row.text; });

	// In both pairs the blocking part has a later row than the part it blocks.
	nodes.at("pistone")->blockingParts = {"cilindro"};
	nodes.at("volano")->blockingParts = {"coprivolano"};
	nodes.at("rasamenti")->toleranceMm = 0.01f;
	nodes.at("misura_squish")->toleranceMm = 0.05f;
}

} // namespace

BlueprintPtr Vudazaruzo() {
	auto blueprint = std::make_shared<VehicleBlueprint>();
	blueprint->id = BlueprintId;
	blueprint->displayName = "Allodolina Vudazaruzo (50 / Virederad / RU3)";
	blueprint->vehicleType = VehicleArchetype::Scooter2T;
	blueprint->garageEnvironmentId = "garage_moto_allodola";
	blueprint->baseVehicleId = DatabaseManager::ScooterId;

	Add(*blueprint, BodyToCrankcase);
	AddCaseFasteners(*blueprint);
	Add(*blueprint, PrimaryAndClutch);
	AddCylinderStuds(*blueprint);
	Add(*blueprint, PistonAndCylinder);
	AddHeadFasteners(*blueprint);
	Add(*blueprint, HeadToWheels);
	AddDetails(*blueprint);
	return blueprint;
}

} // namespace Torvella::AllodolaVudazaruzoData
