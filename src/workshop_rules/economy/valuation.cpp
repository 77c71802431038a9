/*
 * Appraises a whole vehicle or a loose engine in the same way: `PartsWorth` adds up the mounted
 * parts, `PaidMachining` the price of the jobs on record, and `For` grants flat sums for the
 * player's own labour. `WinsShare` then puts a percentage for won races on top of everything. The
 * vehicle starts from a base value for its condition, which an engine doesn't have. The vehicle's
 * sum stays a float until the end, while the engine rounds each share first, so that the figures
 * in its text add up to its total.
 */
#include "workshop_rules/economy/valuation.h"

#include "data/catalogue/database_manager.h"
#include "data/rules/rule_database.h"
#include "engine/core/text.h"
#include "simulation/engine/prototype_rules.h"
#include "workshop_rules/economy/engine_rack.h"

namespace Torvella {

static constexpr float BonusPerWin = 0.02f, HighestBonus = 0.2f; // of the value
// Three wins give 0.06; from the tenth on it stays at 0.2.
static float WinsShare(int won) { return std::min(BonusPerWin * float(won), HighestBonus); }

namespace {
/// Parts at list price less wear.
struct PartsWorth {
	explicit PartsWorth(const std::vector<ItemPtr>& items) {
		for (const ItemPtr& item : items) {
			const PartPtr part = DatabaseManager::GetPart(item->partId);
			if (!part) continue;
			// Handiwork counts even on a ruined part, which adds nothing to the sum. An item whose
			// part isn't found counts for neither.
			anyWorked |= item->IsWorked();
			// Wear is a percentage: a part listed at 200 with 30 wear adds 140, and at 100 or more
			// it adds nothing.
			if (!item->ruined) sum += float(std::max(part->price, 0)) * Engine::Clamp01(1 - item->wear / 100);
		}
	}
	float sum = 0;
	bool anyWorked = false;
};
} // namespace

// Ids that the database doesn't know add nothing, and an id that is listed twice is counted twice.
static int PaidMachining(const std::vector<std::string>& machiningDone) {
	int sum = 0;
	const DatabasePtr database = AllodolaSimDatabase::Load();
	for (const std::string& id : machiningDone)
		if (const MachiningPtr machining = database->Machining(id)) sum += std::max(machining->price, 0);
	return sum;
}

namespace MaestroValuationEngine {

std::string Labor::Lines() const {
	std::vector<std::string> lines;
	const auto add = [&lines](const char* work, int worth) {
		if (worth > 0) lines.push_back(std::string(work) + ": +" + std::to_string(worth));
	};
	add("Lavorazione manuale al Dremel (luci scarico e travasi)", dremel);
	add("Barenatura imbocco carter + raccordatura + equilibratura", boring);
	add("Taratura al Banco Prova e messa a punto", dyno);
	add("Allestimento ed equilibratura Telaio Prototipo H2O", proto);
	return Engine::Join(lines, "\n");
}

// The sums are flat: two boring jobs still earn `BoringLabor` once. Porting shows either in a
// worked part or in the recorded jobs, so it can be earned without a job list.
Labor For(bool anyWorkedPart, const std::vector<std::string>* machiningDone, float bestDynoCv, bool prototypeComplete) {
	bool ported = anyWorkedPart, bored = false;
	if (machiningDone)
		for (const std::string& id : *machiningDone) {
			ported |= id == MachiningIds::PortMatching || id == MachiningIds::RotaryValveRemoval;
			bored |= id.starts_with("barenatura_");
		}
	return {ported ? DremelLabor : 0, bored ? BoringLabor : 0, bestDynoCv > 0 ? DynoLabor : 0,
			prototypeComplete ? PrototypeLabor : 0};
}

// `condition` is a percentage: a stock scooter at 50 is worth 1900.
int BaseValue(const OwnedVehicle* owned) {
	if (!owned) return 0;
	const int perfect = owned->prototypeChassis ? PrototypeChassisValue : StockAllodolaValue;
	return Engine::RoundToInt(float(perfect) * Engine::Clamp01(owned->condition / 100));
}

bool PrototypeComplete(const SaveData& career, const OwnedVehicle* owned) {
	return owned && owned->prototypeChassis &&
		   PrototypeRules::IsProtoEngine(PrototypeRules::Engine(career, owned).get()) &&
		   PrototypeRules::Missing(career, owned).empty();
}

Appraisal Appraise(const SaveData& career, const OwnedVehicle& owned, const AllodolaVehicleState* state) {
	std::vector<ItemPtr> bought;
	// Stock parts are left out because the base value covers the standard equipment already.
	for (const ItemPtr& item : career.inventory)
		if (item->installedOnVehicleUid == owned.uid && !item->partId.starts_with("stock_")) bought.push_back(item);
	const PartsWorth parts(bought);
	const int base = BaseValue(&owned), machining = state ? PaidMachining(state->machiningDone) : 0;
	const Labor labor = For(parts.anyWorked, state ? &state->machiningDone : nullptr, state ? state->bestDynoCv : 0,
							PrototypeComplete(career, &owned));
	const float sum = parts.sum + float(base + machining + labor.Total());
	// The bonus also applies to base value and labour: 4750 in all with 5 wins gives 475 more.
	const float wins = sum * WinsShare(state ? state->racesWon : 0);

	const auto coins = [](float amount) { return std::to_string(Engine::RoundToInt(amount)); };
	std::string text = owned.prototypeChassis ? "Telaio Prototipo" : "Scocca e dotazione di serie";
	text += ": " + std::to_string(base) + "\nRicambi montati (listino meno usura): " + coins(parts.sum);
	if (machining > 0) text += "\nRettifiche esterne: " + std::to_string(machining);
	if (labor.Total() > 0) text += "\n" + labor.Lines();
	// Without a `state` the share is zero, so it is never read here when null.
	if (wins > 0) text += "\nVittorie (" + std::to_string(state->racesWon) + "): +" + coins(wins);
	return {std::max(1, Engine::RoundToInt(sum + wins)), text};
}

} // namespace MaestroValuationEngine

namespace EngineRack {

static std::string Explain(const Appraisal& a, const MaestroValuationEngine::Labor& labor) {
	std::string text = "Ricambi (listino meno usura): " + std::to_string(a.parts) +
					   "\nLavorazioni di rettifica: " + std::to_string(a.machining);
	if (a.labor > 0) text += "\n" + labor.Lines();
	if (a.wins > 0) text += "\nVittorie in gara (" + std::to_string(a.won) + "): +" + std::to_string(a.wins);
	return text + "\n<b>Stima del Maestro: " + std::to_string(a.total) + " crediti</b> (il prezzo lo decidi tu)";
}

Appraisal Appraise(const SaveData& career, const EngineBlock& block) {
	Appraisal result;
	const PartsWorth parts(Items(career, block));
	result.parts = Engine::RoundToInt(parts.sum);

	// An engine without readable simulation data has no machining and no wins; only worked parts
	// can still earn it labour.
	const auto sim = ReadSim(block);
	if (sim) {
		result.machining = PaidMachining(sim->machiningDone);
		result.races = sim->racesRun;
		result.won = sim->racesWon;
	}
	const MaestroValuationEngine::Labor labor = MaestroValuationEngine::For(
		parts.anyWorked, sim ? &sim->machiningDone : nullptr, sim ? sim->bestDynoCv : 0, false);
	// Already contained in `labor`, so it must not be added to the total again.
	result.dremel = labor.dremel;
	result.labor = labor.Total();

	const int value = result.parts + result.machining + result.labor;
	result.wins = Engine::RoundToInt(WinsShare(result.won) * float(value));
	result.total = value + result.wins;
	result.text = Explain(result, labor);
	return result;
}

} // namespace EngineRack

} // namespace Torvella
