/*
 * Compares the engine's three visible modules with the blueprint's mounting steps: dimensions, the
 * node behind each part, the order of the steps and the variants chosen by the fitted parts. Order
 * answers questions of sequence, and TryBack asks the assembly rules about a factory engine with
 * some nodes taken off. Two checks build progress as older saves stored it, migrate it and look at
 * the single parts that come out. A set of node names is handed from the module 2 check to the
 * module 3 check, so those two have to run in that order.
 */
#include <set>

#include "data/catalogue/database_manager.h"
#include "data/catalogue/part_function.h"
#include "data/engine_layout/engine_module1.h"
#include "data/engine_layout/engine_module2.h"
#include "data/engine_layout/engine_module3.h"
#include "engine/core/text.h"
#include "selftest/checks/checks.h"
#include "selftest/line.h"
#include "workshop_rules/session/assembly_rules.h"

/// The engine that the bench shows part by part, against the steps in which it is built.
namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

namespace M1 = EngineModule1Spec;
namespace M2 = EngineModule2Spec;
namespace M3 = EngineModule3Spec;

namespace {

/// Place of a node in the order of mounting; -1 = no such node.
struct Order {
	const VehicleBlueprint& blueprint;
	// Being callable lets the struct give a single place and also serve as the projection in
	// Rising.
	int operator()(std::string_view node) const {
		const NodePtr found = blueprint.Find(node);
		return found ? found->installationOrderIndex : -1;
	}
	/// Do they stand in this order? Missing ones stand before all others.
	bool Rising(std::initializer_list<std::string_view> nodes) const {
		// Looks for two neighbours of which the first doesn't stand before the second; finding
		// none means strictly rising. Places 3, 7, 9 pass and 3, 7, 7 fail. A missing node counts
		// as -1, so it fails anywhere but at the front, where it would pass unnoticed. That is why
		// callers also test the first node of a chain for a place of at least 0.
		return std::ranges::adjacent_find(nodes, std::greater_equal(), *this) == nodes.end();
	}
};

bool Near(float value, float expected, float tolerance) { return std::abs(value - expected) < tolerance; }

std::string OrAllThere(const std::vector<std::string>& wrong, const char* none = "tutti presenti") {
	return wrong.empty() ? none : Engine::Join(wrong, ", ");
}

/// A factory assembly without some of its nodes, and what the rules say of putting two of them back.
struct PutBack {
	bool firstRefused, secondAccepted;
	std::string detail; // the first one's refusal, then the second's
};
PutBack TryBack(const Suite& suite, std::initializer_list<std::string> takenOff, const std::string& first,
				const std::string& second) {
	// A fresh assembly for each call, so taking nodes off leaves nothing behind for other checks.
	const ProgressPtr assembly = AssemblyProgress::FactoryAssembled(*suite.blueprint);
	for (const std::string& node : takenOff) assembly->Remove(node);
	std::string refusal[2];
	const auto accepts = [&](const std::string& node, std::string& reason) {
		// Only asks and mounts nothing, so the answer for the second node doesn't depend on the
		// answer for the first.
		return AssemblyRules::CanInstall(*suite.blueprint, *assembly, *suite.blueprint->Find(node), suite.garage.get(),
										 reason);
	};
	const bool firstGoes = accepts(first, refusal[0]), secondGoes = accepts(second, refusal[1]);
	// The text for an accepted second node speaks of a washer, so callers pass the nut first and
	// the washer second.
	return {!firstGoes, secondGoes, refusal[0] + " | " + (secondGoes ? "rondella ok" : refusal[1])};
}

// Writes the record straight into the progress, past the assembly rules, as a loaded save would. A
// torque above zero counts as correctly tightened, zero as not required. The record is shared with
// the list, so a caller can still change it through the returned pointer.
InstalledPtr OldRecord(AssemblyProgress& assembly, const std::string& node, float torqueNm = 0) {
	const auto record = std::make_shared<InstalledNodeRecord>();
	record->nodeId = node;
	record->toolId = "vecchio";
	record->appliedTorqueNm = torqueNm;
	record->torque = torqueNm > 0 ? TorqueVerdict::Ok : TorqueVerdict::NotRequired;
	assembly.installed.push_back(record);
	return record;
}

// Module 1

bool DerivedDimensionsHold() {
	// The tolerance of 0.011 lets values pass that were rounded to hundredths. The figures also
	// hang together: 155.5 less 64.14 is the cylinder height of 91.36. Twice a stud's distance
	// from the origin is the diagonal, so 39.598 gives 79.196.
	return Near(M1::PinY(), 122.5f, 0.011f) && Near(M1::CrownEdgeY(), 154, 0.011f) &&
		   Near(M1::CylBaseY(), 64.14f, 0.011f) && Near(M1::CylTopY(), 155.5f, 0.011f) &&
		   Near(M1::CylHeight(), 91.36f, 0.011f) && Near(M1::DomeRadius(), 136.444f, 0.011f) &&
		   Near(2 * glm::length(M1::Studs[0]), 79.196f, 0.01f) &&
		   Near(M1::SilentBlock.x - M1::WheelAxle.x, 107.78f, 0.05f) &&
		   Near(glm::length(M1::Layshaft), 74.5f, 0.011f) &&
		   Near(glm::distance(M1::Layshaft, M1::WheelAxle), 68, 0.011f);
}

void CheckDimensions(Suite& suite) {
	suite.Check("Modulo 1: quote derivate (spinotto 122,5 · cielo 154,0 · cilindro 64,14→155,5 = 91,36 · bombatura R "
				"136,44 · diagonale prigionieri 79,2)",
				DerivedDimensionsHold(),
				Line("{0.00} / {0.00} / {0.00}", M1::PinY(), M1::CylHeight(), M1::DomeRadius()));

	// Counts the bolts of one length. The expected 7, 2 and 1 add up to the ten nuts of the cross
	// pattern below.
	const auto bolts = [](float length) { return std::ranges::count(M1::CaseBolts, length, &M1CaseBolt::length); };
	suite.Check("Modulo 1: bulloni carter 7 x M7x45, 2 x M7x55, 1 x M7x75 (quote utente)",
				bolts(45) == 7 && bolts(55) == 2 && bolts(75) == 1,
				Line("{} / {} / {}", bolts(45), bolts(55), bolts(75)));

	constexpr float Gasket = M1::BaseGasket; // the ports were measured without it
	// The heights include the base gasket, so its thickness comes off before they are turned into
	// degrees. Left in, it would raise the ports and give other durations than the measured ones.
	const float exhaustDeg = M1::DurationFromTop(M1::ExhaustTopY() - Gasket);
	const float transferDeg = M1::DurationFromTop(M1::TransferTopY() - Gasket);
	suite.Check("Modulo 1: luci del cilindro a 160° / 117° misurate senza guarnizione (GSF)",
				std::abs(exhaustDeg - 160) <= 0.2f && std::abs(transferDeg - 117) <= 0.2f,
				Line("{0.0}° / {0.0}°", exhaustDeg, transferDeg));
}

void CheckModule1Nodes(Suite& suite) {
	std::vector<std::string> missing;
	int count = 0;
	for (const M1Part& part : M1::Parts()) {
		// A part without a node has no mounting step of its own. It is left out of the count in
		// the check's name as well.
		if (part.node.empty()) continue;
		++count;
		if (!suite.blueprint->Find(part.node)) missing.push_back(part.node);
	}
	suite.Check(Line("Modulo 1: ogni pezzo 3D smontabile ha il suo passo di montaggio ({} pezzi)", count),
				missing.empty(), OrAllThere(missing));
}

void CheckCaseNuts(Suite& suite) {
	constexpr float NeighboursMm = 60;
	const auto order = M1::CaseCrossOrder();
	// A set drops duplicates, so its size reaches the number of bolts only if that many different
	// nuts are in the order.
	bool apart = std::set(order.begin(), order.end()).size() == M1::CaseBolts.size();
	std::vector<std::string> numbers;
	for (size_t i = 0; i < order.size(); ++i) {
		const M1CaseBolt& bolt = M1::CaseBolts[size_t(order[i])];
		// The order counts from 0, the report from 1.
		numbers.push_back(std::to_string(order[i] + 1));
		if (i == 0) continue;
		const M1CaseBolt& before = M1::CaseBolts[size_t(order[i - 1])];
		// Only nuts tightened one right after the other are compared, not the last with the first.
		// Bolts 40 mm apart in x and 30 mm in y are 50 mm from each other and would fail.
		apart &= std::hypot(bolt.x - before.x, bolt.y - before.y) >= NeighboursMm;
	}
	suite.Check("Modulo 1: serraggio a croce dei 10 dadi carter (tutti, mai due vicini di seguito)", apart,
				Engine::Join(numbers, "-"));

	const std::string nut = M1::CaseNutNode(order[0]), washer = M1::CaseWasherNode(order[0]);
	// With the nut, the washer and the grower all off, the nut lacks what belongs under it, while
	// nothing stands in the way of the washer.
	const PutBack back = TryBack(suite, {nut, washer, M1::CaseGrowerNode(order[0])}, nut, washer);
	suite.Check("Modulo 1: dado carter prima di rondella e grower bloccato, rondella ammessa",
				back.firstRefused && back.secondAccepted, back.detail);
}

/// Older versions stored groups of parts as one.
void CheckOldGroups(Suite& suite) {
	AssemblyProgress old;
	old.blueprintId = suite.blueprint->id;
	// One torque for the whole group; after the migration the single nuts must carry it.
	OldRecord(old, "chiusura_carter", 14);
	OldRecord(old, "prigionieri");
	// A wrong orientation is stored on purpose, to see that the migration keeps it instead of
	// setting it right.
	OldRecord(old, "fasce")->orientationOk = false;
	AllodolaVudazaruzoData::MigrateAssembly(&old);

	// One nut, one stud and one ring stand for their groups. The old group name must be gone, or
	// the same parts would be recorded twice.
	const InstalledPtr nut = old.Get(M1::CaseNutNode(6)), ring = old.Get("fascia_superiore");
	suite.Check("Modulo 1: salvataggi vecchi convertiti ai pezzi singoli (coppie e versi conservati)",
				nut && Same(nut->appliedTorqueNm, 14) && old.IsInstalled(M1::StudNode(3)) &&
					!old.IsInstalled("prigionieri") && ring && !ring->orientationOk,
				Line("{} record", old.installed.size()));
}

// Module 2

using NodeSet = std::set<std::string>;

void CheckModule2Nodes(Suite& suite, NodeSet& seen) {
	std::vector<std::string> wrong;
	const std::vector<M1Part> parts = M2::Parts();
	for (const M1Part& part : parts) {
		if (!suite.blueprint->Find(part.node)) wrong.push_back(part.node);
		// The insertion fails when the node is already in the set, so two parts of this module
		// that claim the same step are reported as double.
		if (!seen.insert(part.node).second) wrong.push_back("doppio:" + part.node);
	}
	suite.Check(Line("Modulo 2: ogni pezzo 3D ha il suo passo di montaggio ({} pezzi)", parts.size()), wrong.empty(),
				OrAllThere(wrong, "tutti presenti, nessun passo doppio"));
}

void CheckModule2Order(Suite& suite) {
	const Order order{*suite.blueprint};
	// The chains are tested one by one; how a node of one chain stands to a node of another is not
	// looked at.
	const bool rightOrder = order("ingranaggio_4") >= 0 && order.Rising({"ingranaggio_4", "rasamenti"}) &&
							order("corona") >= 0 && order.Rising({"corona", "ribattino_6"}) &&
							order.Rising({"biella", "albero_motore"});
	const PutBack back = TryBack(suite, {"dado_frizione", "rondella_frizione"}, "dado_frizione", "rondella_frizione");
	suite.Check("Modulo 2: ordine (4ª prima del rasamento, corona prima dei ribattini, biella prima dell'albero; dado "
				"frizione dopo la rondella)",
				rightOrder && back.firstRefused && back.secondAccepted, back.detail);
}

/// Saves from before module 2, in the middle of phase 3.
void CheckOldPhase3(Suite& suite) {
	AssemblyProgress old;
	old.blueprintId = suite.blueprint->id;
	const std::set<std::string> newNodes = M2::NewNodes();
	// Walks the engine phase in the blueprint's order and stops before the clutch pack, which
	// gives a save from the middle of the work.
	for (const NodePtr& node : suite.blueprint->Phase(AssemblyPhase::Engine)) {
		if (node->id == "pacco_frizione") break;
		// An old save can't hold nodes that came with module 2. Optional ones are left out too, so
		// that the progress holds only what had to be mounted.
		if (node->optional || newNodes.contains(node->id)) continue;
		// The old save keeps the 47 Nm on the pinion itself. The migration must move them to the
		// pinion's nut, whose window is 45 to 50 Nm.
		OldRecord(old, node->id, node->id == "pignone_primaria" ? 47 : 0);
	}
	AllodolaVudazaruzoData::MigrateAssembly(&old);

	const InstalledPtr nut = old.Get("dado_pignone");
	// The next step shows that the migration filled the gaps before the clutch and nothing beyond:
	// the work must go on with the clutch key.
	const NodePtr next = suite.blueprint->NextToInstall(old, AssemblyPhase::Engine);
	suite.Check("Modulo 2: salvataggi v3 convertiti ai pezzi singoli (coppia del pignone sul dado, si riparte dalla "
				"chiavetta frizione)",
				nut && Same(nut->appliedTorqueNm, 47) && old.IsInstalled("ribattino_6") && old.IsInstalled("biella") &&
					!old.IsInstalled("disco_acciaio_1") && next && next->id == "chiavetta_frizione",
				Line("{} record, prossimo: {}", old.installed.size(), next ? next->id : "-"));
}

// Module 3

void CheckModule3Nodes(Suite& suite, NodeSet& seen) {
	const Order order{*suite.blueprint};
	std::vector<std::string> wrong;
	const std::vector<M1Part> parts = M3::Parts();
	for (const M1Part& part : parts) {
		if (!suite.blueprint->Find(part.node)) wrong.push_back(part.node);
		// Only default parts are entered and tested for doubles, because the variants of a part
		// may share its node. The set still holds the nodes of module 2, so a clash between the
		// two modules shows as well. The node motore_punto1 is exempt and may occur again.
		if (M3::IsDefault(&part) && !seen.insert(part.node).second && part.node != "motore_punto1")
			wrong.push_back("doppio:" + part.node);
	}
	const bool rightOrder = order("volano_magnete") >= 0 &&
							order.Rising({"volano_magnete", "grower_volano", "volano"}) &&
							order.Rising({"galleggiante", "vaschetta"});
	suite.Check(Line("Modulo 3: ogni pezzo 3D ha il suo passo ({} pezzi; volano → grower → dado, galleggiante prima "
					 "della vaschetta)",
					 parts.size()),
				wrong.empty() && rightOrder, OrAllThere(wrong));
}

bool CompletionInOrder(const Order& order) {
	// Only this chain has its first node tested for existence here; in the others a missing node
	// is noticed from the second place on.
	return order("prigioniero_scarico_2") >= 0 &&
		   order.Rising(
			   {"prigioniero_scarico_2", "guarnizione_scarico", "marmitta", "silenziatore", "dado_scarico_1"}) &&
		   order.Rising({"dado_scarico_2", "dado_staffa_marmitta"}) &&
		   order.Rising({"rondella_perno", "motore_punto1"}) &&
		   order.Rising({"bobina_at", "cavo_at", "impianto_elettrico"}) &&
		   order.Rising({"disco_sughero_3", "disco_acciaio_3"}) &&
		   order.Rising({"disco_sughero_4", "disco_spingidisco"});
}

bool OptionalSteps(const VehicleBlueprint& blueprint) {
	// An empty gate means that the node must be optional, whatever gate it has; otherwise the gate
	// has to match as well.
	const auto opensBy = [&](const char* id, std::string_view gate) {
		const NodePtr node = blueprint.Find(id);
		return node && node->optional && (gate.empty() || node->gatedByFunction == gate);
	};
	return opensBy("disco_acciaio_3", M3::GateClutch4) && opensBy("disco_sughero_4", "") &&
		   opensBy("silenziatore", M3::GateExpansion);
}

// Made up here with just the fields that the checks need, so they don't depend on a clutch in the
// catalogue.
PartData FourPlateClutch() {
	PartData clutch;
	clutch.id = "frizione_vari_frizione_4_dischi";
	clutch.category = "Clutch";
	clutch.corkPlates = 4;
	return clutch;
}

bool VariantsFollowParts(const PartData* proma) {
	// Builds a part that has only a kind and an id, to show which of the two decides. With an
	// empty kind the id alone must lead to the right variant.
	const auto exhaust = [](const char* kind, const char* id = "") {
		PartData part;
		part.kind = kind;
		part.id = id;
		return M3::ExhaustVariant(&part);
	};
	PartData lightFlywheel;
	lightFlywheel.flywheelMassKg = 1.15f;
	const PartData clutch = FourPlateClutch();
	// May be called before the test for null below, because no exhaust at all is a valid case and
	// gives the standard one.
	const std::string promas = M3::ExhaustVariant(proma);
	// Null stands for nothing special fitted and must give the standard variant of exhaust, clutch
	// and flywheel. The catalogue's exhaust may come out as either of two variants, but it must
	// exist.
	return M3::ExhaustVariant(nullptr) == M3::VarSiluro && proma &&
		   (promas == M3::VarProma || promas == M3::VarQuattrini) && exhaust("Semiespansione") == M3::VarProma &&
		   exhaust("Padella") == M3::VarSiluro && exhaust("", "scarico_quattrini_quattrini_m3xc") == M3::VarQuattrini &&
		   exhaust("Espansione") == M3::VarQuattrini && M3::ClutchVariant(&clutch) == M3::VarClutchRacing &&
		   M3::ClutchVariant(nullptr) == M3::VarClutchStd && M3::FlywheelVariant(&lightFlywheel) == M3::VarFlyRacing &&
		   M3::FlywheelVariant(nullptr) == M3::VarFlyStd;
}

bool GatesOpen(const PartPtr& exhaust) {
	const PartPtr clutch = std::make_shared<PartData>(FourPlateClutch());
	// Gates asks for the part in each slot through this function. Only clutch and exhaust are
	// answered and the rest is null, so the two expected gates must come from these parts alone.
	const std::vector<std::string> gates = M3::Gates([&](std::string_view function) {
		return function == PartFunctions::Clutch ? clutch : function == PartFunctions::Exhaust ? exhaust : nullptr;
	});
	return std::ranges::count(gates, M3::GateClutch4) && std::ranges::count(gates, M3::GateExpansion);
}

void CheckCompletion(Suite& suite) {
	const PartPtr proma = DatabaseManager::GetPart("scarico_proma_proma_classica");
	const PartData clutch = FourPlateClutch();
	const M3::PartPreview preview = M3::PreviewParts(&clutch);
	// All four are worked out before the check, so the detail shows every answer and not just the
	// first that failed.
	const bool ordered = CompletionInOrder({*suite.blueprint}), optional = OptionalSteps(*suite.blueprint),
			   variants = VariantsFollowParts(proma.get()), gates = GatesOpen(proma);
	suite.Check("Completamento motore: passi di scarico, bullone passante, cavo AT, dischi 6-7 del kit racing e "
				"silenziatore (facoltativi) nell'ordine giusto; varianti 3D e anteprima del negozio",
				ordered && optional && variants && gates && preview.dedicated && preview.parts.size() > 8,
				Line("ordine {} · facoltativi {} · varianti {} (Proma = {}) · gate {} · anteprima kit {} pezzi ({})",
					 ordered, optional, variants, M3::ExhaustVariant(proma.get()), gates, preview.parts.size(),
					 preview.note));
}

} // namespace

void CheckEngineModules(Suite& suite) {
	CheckDimensions(suite);
	CheckModule1Nodes(suite);
	CheckCaseNuts(suite);
	CheckOldGroups(suite);
	NodeSet seen; // nodes that mount a visible part
	// Fills the set that the module 3 check goes on using. Module 1 doesn't enter its nodes, so
	// doubles with that module are not looked for.
	CheckModule2Nodes(suite, seen);
	CheckModule2Order(suite);
	CheckOldPhase3(suite);
	CheckModule3Nodes(suite, seen);
	CheckCompletion(suite);
}

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
