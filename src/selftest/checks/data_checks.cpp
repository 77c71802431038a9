/*
 * Looks for loose ends in the built-in rules: tools that a node asks for and the garage lacks,
 * parts that a level or rider names and the shop lacks, torque windows that differ from the
 * expected ones. The searches return lists of what is missing, and an empty list is a pass. The
 * lists then serve as the detail of the check, so a failure names its culprits.
 */
#include "data/catalogue/database_manager.h"
#include "engine/core/text.h"
#include "selftest/checks/checks.h"
#include "selftest/line.h"

/// Do the built-in rules hang together?
namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

static std::string OrElse(const std::vector<std::string>& missing, const std::string& none) {
	return missing.empty() ? none : Engine::Join(missing, ", ");
}

// Entries have the form node:tool, so a missing tool appears once for each node that asks for it.
static std::vector<std::string> MissingTools(const VehicleBlueprint& blueprint, const GarageEnvironment& garage) {
	std::vector<std::string> missing;
	for (const NodePtr& node : blueprint.nodes)
		for (const std::string& tool : node->requiredTools)
			if (!garage.HasTool(tool)) missing.push_back(node->id + ":" + tool);
	return missing;
}

/// Parts of levels and riders that the shop doesn't have.
static std::vector<std::string> MissingParts(const AllodolaSimDatabase& db) {
	std::vector<std::string> missing;
	const auto look = [&](const std::string& owner, std::initializer_list<std::string> parts) {
		// An empty id means that no part is named there, which is allowed; only an id that the
		// catalogue doesn't know is reported, together with its owner.
		for (const std::string& part : parts)
			if (!part.empty() && !DatabaseManager::GetPart(part)) missing.push_back(owner + ":" + part);
	};
	for (const LevelPtr& l : db.levels)
		look(l->id, {l->cylinderPartId, l->carbPartId, l->exhaustPartId, l->clutchPartId, l->primaryPartId,
					 l->crankPartId, l->gasketPartId});
	for (const RiderPtr& r : db.aiRiders)
		look(r->id, {r->cylinderPartIdOverride, r->clutchPartIdOverride, r->exhaustPartIdOverride});
	return missing;
}

void CheckDatabase(Suite& suite) {
	const size_t nodes = suite.blueprint ? suite.blueprint->nodes.size() : 0;
	// More than 69 means that 70 nodes are the least that passes.
	suite.Check("Database: blueprint Vudazaruzo", nodes > 69, Line("{} nodi pezzo (Fasi 1-4)", nodes));

	const std::vector<std::string> tools = MissingTools(*suite.blueprint, *suite.garage);
	suite.Check("Database: attrezzi dei nodi presenti nel Garage Moto/Allodolina", tools.empty(),
				OrElse(tools, Line("{} attrezzi", suite.garage->tools.size())));

	const std::vector<std::string> parts = MissingParts(*suite.db);
	suite.Check("Database: pezzi dei 4 livelli e degli avversari nel catalogo negozio", parts.empty(),
				OrElse(parts, "tutti presenti"));
}

// Torque windows

static void CheckTorque(Suite& suite, const char* nodeId, float min, float max) {
	const NodePtr node = suite.blueprint->Find(nodeId);
	// Both ends of the window must match. A node that doesn't exist fails here and is named as
	// missing in the detail, without being read.
	const bool right = node && Same(node->torqueSpecNmMin, min) && Same(node->torqueSpecNmMax, max);
	suite.Check(Line("Coppia {} {}–{} Nm (bibbia)", nodeId, min, max), right,
				node ? node->TorqueText() : "nodo mancante");
}

// The expected windows are written out here a second time on purpose of comparison: whoever
// changes a torque in the blueprint must change its row too, or the check fails.
void CheckTorqueWindows(Suite& suite) {
	struct Window {
		const char* node;
		float minNm, maxNm;
	};
	// clang-format off
	constexpr Window Windows[] = {
		{"dado_carter_01",   13,  15},
		{"dado_pignone",     45,  50},
		{"vite_carterino_1",  8,  10},
		{"dado_testata_1",   14,  16},
		{"volano",           45,  50},
		{"dado_asse_ruota",  90, 100},
		{"motore_punto1",    60,  70},
		{"motore_punto2",    30,  35},
		{"ruota_post",       20,  25},
	};
	// clang-format on
	for (const Window& window : Windows) CheckTorque(suite, window.node, window.minNm, window.maxNm);
}

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
