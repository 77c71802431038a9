/*
 * Sorts catalogue parts into the shop's departments, orders and labels them, and puts a chosen
 * part on the scooter. InCat decides by function key, and CatOf and CatOfNode turn that into an
 * index into Departments for parts and blueprint nodes. Key gives a part one number, which Compare
 * combines with stock status, price and name for SortByPower. MountOnAllodola asks FitRefusal
 * first, then either opens a replacement on the bench or applies the part at once, and persists
 * the session either way.
 */
#include "workshop_rules/economy/shop_catalogue.h"

#include "data/career/workshop_file.h"
#include "data/catalogue/database_manager.h"
#include "data/catalogue/part_function.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "simulation/engine/build_factory.h"
#include "simulation/engine/gears.h"
#include "simulation/engine/prototype_rules.h"
#include "simulation/riding/chassis.h"
#include "workshop_rules/master/advisor_hooks.h"
#include "workshop_rules/master/master_mechanic.h"
#include "workshop_rules/session/part_replacement.h"
#include "workshop_rules/session/removal_planner.h"
#include "workshop_rules/session/workshop_session.h"

namespace Torvella::AllodolaSim::ShopCatalog {

namespace {

using Engine::Number;

// NaN fails both < and >, so whoever reads a key must test it with isnan before comparing.
constexpr float Unknown = std::numeric_limits<float>::quiet_NaN();
constexpr std::string_view Dot = "  ·  ";

// The position in this list is the sort key, so moving a line moves the crankcase in the shop. An
// id that is missing here gets Unknown.
constexpr std::string_view CarterOrder[] = {
	"carter_allodola_carter_originale_allodola",
	"carter_sip_sip_evo",
	"carter_vmc_vmc_x1_valvola",
	"carter_vmc_vmc_x1_lamellare",
	"carter_parmakit_parmakit_57080_50",
	"carter_fabbri_fabbri_racing_180gt",
	"carter_fabbri_fabbri_racing_m200",
	"carter_quattrini_quattrini_c1",
	"carter_quattrini_quattrini_c1_pro",
	"carter_egig_egig_one",
	"carter_quattrini_quattrini_c200",
};
constexpr std::string_view GearboxOrder[] = {
	"cambio_allodola_cambio_4_marce_originale",
	"cambio_crimaz_crimaz_ravvicinato_4_marce",
	"cambio_vmc_vmc_5_marce",
};
// Ids that belong to the prototype department even where PrototypeRules::IsProto does not
// recognise them.
constexpr std::string_view ProtoIds[] = {
	"cil_quattrinim200s",
	"cil_egig250",
	"cil_hyperbore250",
	"carter_egig_egig_one",
	"albero_hyperbore_c60_b120",
	"albero_drag250_c62_b125",
	"albero_extreme_c64_b125",
	"carburatore_keihin_racing_42",
	"scarico_calcolata_m200_racing",
	"scarico_calcolata_210_220_trofeo",
	"scarico_calcolata_hyperbore_250",
	"frizione_hartz_frizione_racing_multidisco_hartz5",
	"primaria_drt_fabbri_crimaz_primaria_a_denti_dritti_31_67",
	"cambio_vari_4a_extra_lunga_23_45",
};

template <class List>
float PlaceIn(const List& order, std::string_view id) {
	// The first entry gives 0, a valid key that differs from Unknown.
	const auto found = std::find(std::begin(order), std::end(order), id);
	return found != std::end(order) ? float(found - std::begin(order)) : Unknown;
}

// Zero or less counts as not filled in. With Unknown as the fallback, a missing figure becomes
// NaN.
float KnownOr(float value, float fallback) { return value > 0 ? value : fallback; }
float FlywheelKg(const PartData& part) { return KnownOr(part.flywheelMassKg, part.flywheelMassMaxKg); }
float HoldingNm(const PartData& part) { return std::max(part.capacityNm, part.capacityNmMax); }

// The model weighs a million, so exhausts of one model stay together. Within it a percent of gain
// outweighs the resonance: 20% at 8000 rpm gives 20000 + 80 = 20080. Without a known gain the
// exhaust stands at the start of its model.
float ExhaustKey(const PartData& part) {
	const float gain = part.deltaCvPctMax > 0 ? part.deltaCvPctMax * 1000 + part.resonanceRpm * 0.01f : 0;
	return float(ExhaustModelFor(&part)) * 1e6f + gain;
}

float PrimaryKey(const PartData& part) {
	int drive = 0, driven = 0;
	return AllodolaBuildFactory::TryTeeth(part.name, drive, driven) ? 10 - float(driven) / float(drive) : Unknown;
}

} // namespace

// Departments

bool InCat(const PartData* part, std::string_view key) {
	if (!part) return false;
	if (key == ProtoCat) // ballast goes on any scooter, but only prototypes are advised to carry it
		return Holds(ProtoIds, part->id) || PrototypeRules::IsProto(part) || part->Category() == PartCategory::Ballast;
	// Prototypes and tools are settled before the frame test below, so a part made for another
	// frame can still be found under them.
	if (key == PartFunctions::Tools)
		return part->Category() == PartCategory::Tool || part->id.starts_with("minuteria_helicoil");
	// An empty frame counts as fitting, since the catalogue need not name one.
	const bool fits = part->frame.empty() || part->frame == "small" || part->frame == "any";
	if (!fits || !part->FitsVehicleType(VehicleType::Allodola)) return false;

	static constexpr std::string_view Frame[] = {ChassisCatalog::FnBar, ChassisCatalog::FnDamper,
												 PartFunctions::Mirror};
	// The two groups and the tyres take in several functions. Any other key must equal the part's
	// function exactly.
	const std::string function = PartFunction(part);
	if (key == "group:telaio") return Holds(Frame, function);
	if (key == "group:freni") return Holds(ChassisCatalog::BrakeAndSuspension, function);
	if (key == PartFunctions::Tyres) return function == PartFunctions::Tyres || function == PartFunctions::Rims;
	return function == key;
}

// The first match wins, so the order of Departments matters. ProtoCat stands last and gets a part
// only when no department before it takes it.
int CatOf(const PartData* part) {
	for (int i = 0; i < DepartmentCount; ++i)
		if (InCat(part, Departments[i].key)) return i;
	return -1;
}

// A key that is not listed gives DepartmentCount, the same value CatOfNode returns for none.
static int DepartmentOf(std::string_view key) {
	const auto found =
		std::find_if(std::begin(Departments), std::end(Departments), [&](const Department& d) { return d.key == key; });
	return int(found - std::begin(Departments));
}

// Entries are added with try_emplace, so the first claim on a node stands. The base gasket is
// entered up front, before the cylinder's steps can claim it, and the order of Functions settles
// the other overlaps.
static std::map<std::string, int, std::less<>> SortNodes(const VehicleBlueprint& blueprint) {
	static constexpr std::string_view Functions[] = {"Cylinder",
													 "Carburetor",
													 "Exhaust",
													 "Clutch",
													 PartFunctions::PrimaryDrive,
													 "Ignition",
													 PartFunctions::Crankshaft};
	static constexpr std::string_view Intake[] = {"filtro_aria", "collettore", "guarnizione_collettore"};
	std::map<std::string, int, std::less<>> departments{{"guarnizione_base", DepartmentOf("Gasket")}};
	for (std::string_view function : Functions) {
		// A node belongs to the function whose replacement reopens it, so this table follows
		// PartReplacement's own lists.
		const std::vector<std::string>& steps = PartReplacement::StepsToRedo(function);
		for (const NodePtr& node : blueprint.nodes) {
			// For the cylinder a node also counts when its step is in the list, not just its id.
			const bool byStep = function == "Cylinder" && Holds(steps, node->step);
			// The air filter is left out here so that the second pass can put it under AirFilter.
			if (node->id != "filtro_aria" && (Holds(steps, node->id) || byStep))
				departments.try_emplace(node->id, DepartmentOf(function));
		}
	}
	// This pass fills in what no function has claimed. The seat is tested before the phase,
	// otherwise it could end up in the frame department with the other early nodes.
	for (const NodePtr& node : blueprint.nodes) {
		const std::string_view id = node->id;
		const bool manifold = id.starts_with("prigioniero_collettore") || id.starts_with("dado_collettore") ||
							  id.starts_with("rondella_collettore");
		if (manifold || Holds(Intake, id))
			departments.try_emplace(node->id, DepartmentOf(PartFunctions::AirFilter));
		else if (id == "sella")
			departments.try_emplace(node->id, DepartmentOf(PartFunctions::Seat));
		else if (node->phase <= 2)
			departments.try_emplace(node->id, DepartmentOf("group:telaio"));
	}
	return departments;
}

int CatOfNode(const VehicleBlueprint& blueprint, std::string_view nodeId) {
	// Built from the blueprint of the first call and kept. Later calls read the same table
	// whatever blueprint they pass.
	static const auto departments = SortNodes(blueprint); // there is one blueprint in the game
	const auto found = departments.find(nodeId);
	return found != departments.end() ? found->second : DepartmentCount;
}

// Items

PartPtr PartOf(const InventoryItem* item) {
	// The chosen stroke is stored on the item, not in the catalogue. An item with stroke 0 gives
	// the catalogue part as it is.
	const PartPtr part = item ? DatabaseManager::GetPart(item->partId) : nullptr;
	return part && item->strokeMm > 0 ? part->WithStroke(item->strokeMm) : part;
}

// Any one of the four signs is enough. Null is not stock.
bool IsStock(const PartData* part) {
	return part && (part->isStockEngine || part->id.starts_with("stock_") || part->priceSrc == "pezzo di serie" ||
					Engine::ContainsWord(Engine::Lower(part->name), "originale"));
}

// A stock part counts as used even without wear. Wear up to 0.01 is still taken as new.
bool IsUsed(const InventoryItem* item, const PartData* part) {
	return item && (item->used || item->wear > 0.01f || IsStock(part));
}

// Strokes are floats, so they are compared with a tolerance: 51.005 passes for 51. A wanted stroke
// of 0 accepts any.
static bool IsStroke(float strokeMm, float wantedMm) {
	constexpr float Same = 0.01f; // mm
	return wantedMm <= 0 || std::abs(strokeMm - wantedMm) < Same;
}

bool IsMounted(const WorkshopSession& session, const PartData& part, float strokeMm) {
	// The cylinder is asked of the session, other parts are looked up by their function.
	const PartPtr there =
		part.Category() == PartCategory::Cylinder
			? session.Cylinder()
			: AllodolaBuildFactory::Installed(*session.save, session.vehicle.get(), PartFunction(&part));
	if (!there || there->id != part.id || !IsStroke(there->stroke, strokeMm)) return false;
	// A seized cylinder counts as not mounted even though it is on the scooter. Other parts are
	// not affected by the seizure.
	const bool seized = session.vehicle->cylinderSeized || session.vehicle->Failure() == EngineFailure::Seizure;
	return part.Category() != PartCategory::Cylinder || !seized;
}

ItemPtr Buy(SaveData& career, const PartData* part, float strokeMm) {
	const ItemPtr item = part ? career.BuyPart(part->id) : nullptr;
	// A stroke the part is not offered in is ignored. The purchase stands, and the item keeps the
	// stroke it came with.
	if (item && strokeMm > 0 && Holds(PartData::StrokeOptions(part), strokeMm)) item->strokeMm = strokeMm;
	return item;
}

// The first new item ends the search at once. The first used one is only remembered, and returned
// when the loop finds no new one.
ItemPtr FreeItem(const SaveData& career, const PartData* part, float strokeMm) {
	ItemPtr usedOne;
	for (const ItemPtr& item : career.inventory) {
		if (!part || item->partId != part->id || item->IsInstalled() || item->ruined) continue;
		// An item without a chosen stroke is judged by the catalogue's.
		if (!IsStroke(item->strokeMm > 0 ? item->strokeMm : part->stroke, strokeMm)) continue;
		if (!IsUsed(item.get(), part)) return item;
		if (!usedOne) usedOne = item;
	}
	return usedOne;
}

// Order

int Rank(std::string_view name, const std::vector<std::string_view>& tiers) {
	// Tiers are searched from the last to the first, so the highest match wins: a crank called
	// both "originale" and "anticipato" ranks 1, not 0. A name without any of the words gets 0
	// like the first tier. The name is lowered here, so the words must be given in lower case.
	const std::string lower = Engine::Lower(name);
	for (size_t tier = tiers.size(); tier-- > 0;)
		for (const std::string& word : Engine::Split(tiers[tier], "|"))
			if (Engine::Contains(lower, word)) return int(tier);
	return 0;
}

// A higher key sorts later. The scales differ from one kind of part to the next, so keys mean
// something only among parts of the same kind.
float Key(const PartData* part) {
	if (!part) return Unknown;
	switch (part->Category()) {
	case PartCategory::Cylinder:
		// Size comes first and power only separates equal sizes: 130 cc with 20 CV gives 13020,
		// ahead of 125 cc with 30 CV at 12530.
		return part->displacement > 0 ? part->displacement * 100 + part->baseCV : Unknown;
	case PartCategory::Carburetor:
		return KnownOr(part->venturiMm, Unknown);
	case PartCategory::Exhaust:
		return ExhaustKey(*part);
	case PartCategory::Ignition:
		// A lighter flywheel ranks higher: 1.5 kg gives 8.5 and 2 kg gives 8. Being programmable
		// counts as much as 10 g less, enough to settle a tie.
		return FlywheelKg(*part) > 0 ? 10 - FlywheelKg(*part) + (part->programmable ? 0.01f : 0) : Unknown;
	case PartCategory::Gasket:
		return part->thicknessMm;
	case PartCategory::Clutch:
		return KnownOr(HoldingNm(*part), Unknown);
	default:
		break;
	}
	const std::string function = PartFunction(part);
	if (function == PartFunctions::PrimaryDrive) return PrimaryKey(*part);
	if (function == PartFunctions::Crankshaft)
		return float(Rank(part->name, {"originale", "anticipato", "spalle piene"}));
	if (function == PartFunctions::AirFilter)
		return float(Rank(part->name, {"originale", "cono|spugna", "tromboncino|aperto"}));
	if (function == PartFunctions::Crankcase) return PlaceIn(CarterOrder, part->id);
	if (function == PartFunctions::Gearbox) return PlaceIn(GearboxOrder, part->id);
	return Unknown;
}

int Compare(const PartData* a, const PartData* b) {
	// Null sorts last, and two nulls are equal.
	if (!a || !b) return int(!a) - int(!b);
	const auto isExhaust = [](const PartData* part) { return part->Category() == PartCategory::Exhaust; };
	// Stock goes first only within one exhaust model. Applied across models it would pull the
	// stock exhausts out of their groups.
	const bool otherModel = isExhaust(a) && isExhaust(b) && ExhaustModelFor(a) != ExhaustModelFor(b);
	if (IsStock(a) != IsStock(b) && !otherModel) return IsStock(a) ? -1 : 1;

	const float keyA = Key(a), keyB = Key(b);
	// Parts without a key go to the end. This must come before the comparisons: a NaN would look
	// equal to every number, and the sort needs a consistent order.
	if (std::isnan(keyA) != std::isnan(keyB)) return std::isnan(keyA) ? 1 : -1;
	if (keyA < keyB) return -1;
	if (keyA > keyB) return 1;
	// With equal or unknown keys the cheaper part comes first, then the name decides.
	if (a->price != b->price) return a->price < b->price ? -1 : 1;
	return a->name.compare(b->name);
}

void SortByPower(std::vector<PartPtr>& parts) {
	std::stable_sort(parts.begin(), parts.end(),
					 [](const PartPtr& a, const PartPtr& b) { return Compare(a.get(), b.get()) < 0; });
}

// Labels

static std::string ExhaustLabel(const PartData& part) {
	if (part.deltaCvPctMax <= 0) return IsStock(&part) ? "Originale" : "Prestazioni da confermare";
	std::string label = "+" + Number(part.deltaCvPctMin, "0") + "–" + Number(part.deltaCvPctMax, "0") + "% CV";
	// append returns the label itself, so the += extends the label and not a copy.
	if (part.resonanceRpm > 0) label.append(Dot) += "picco " + Number(part.resonanceRpm, "#,0") + " giri";
	return label;
}

static std::string CylinderLabel(const PartData& part) {
	if (part.displacement <= 0) return "";
	std::string label = Number(part.displacement, "0") + " cc";
	if (part.baseCV <= 0) return label;
	label.append(Dot) += Number(part.baseCV, "0.#");
	// The upper figure is shown only when it exceeds the base, so 18 and 22 read "18–22" and equal
	// figures are written once.
	if (part.maxCV > part.baseCV) label += "–" + Number(part.maxCV, "0.#");
	return label + " CV";
}

static std::string PrimaryLabel(const PartData& part) {
	int drive = 0, driven = 0;
	if (!AllodolaBuildFactory::TryTeeth(part.name, drive, driven)) return "";
	return std::to_string(drive) + "/" + std::to_string(driven) + " = " + Number(float(driven) / float(drive), "0.00") +
		   ":1";
}

std::string PowerLabel(const PartData* part) {
	if (!part) return "";
	switch (part->Category()) {
	case PartCategory::Cylinder:
		return CylinderLabel(*part);
	case PartCategory::Carburetor:
		return part->venturiMm > 0 ? "Diffusore Ø" + Number(part->venturiMm, "0.#") + " mm" : "";
	case PartCategory::Exhaust:
		return ExhaustLabel(*part);
	case PartCategory::Ignition: {
		if (FlywheelKg(*part) <= 0) return "";
		const std::string label = "Volano " + Number(FlywheelKg(*part), "0.00") + " kg";
		return part->programmable ? label + std::string(Dot) + "programmabile" : label;
	}
	case PartCategory::Gasket:
		return part->thicknessMm > 0 ? "Spessore " + Number(part->thicknessMm, "0.0") + " mm" : "";
	case PartCategory::Clutch:
		return HoldingNm(*part) > 0 ? "Tenuta " + Number(HoldingNm(*part), "0.#") + " Nm" : "Tenuta da confermare";
	default:
		break;
	}
	if (PartFunction(part) == PartFunctions::PrimaryDrive) return PrimaryLabel(*part);
	return IsStock(part) ? "Originale" : "";
}

std::string PriceText(const PartData* part) {
	if (!part) return "";
	if (part->price > 0) return Number(part->price, "0") + " €";
	// A price of 0 means there is none to show: the part is either standard equipment or not
	// available.
	return part->isStockEngine || part->priceSrc == "pezzo di serie" ? "di serie" : "n.d.";
}

std::string WearText(const InventoryItem* item, const PartData* part) {
	if (!item) return "";
	if (!PartReplacement::WearMeasured(part)) return "usura non misurata";
	return "usura " + std::to_string(Engine::RoundToInt(item->wear)) + "%";
}

// Fitting

/// Why the part can't go on the scooter now; empty when it can.
static std::string FitRefusal(const WorkshopSession& session, const PartData& part) {
	// The first reason found is the one the player reads. Tools and small parts come first because
	// they are not fitted as parts at all.
	if (part.Category() == PartCategory::Tool)
		return part.name + ": è un attrezzo, resta in officina e si usa al banco Dremel";
	if (PartFunction(&part) == PartFunctions::SmallParts)
		return part.name + ": è un ricambio di minuteria, si usa al banco quando rimonti il pezzo spanato";
	const std::string block = PrototypeRules::MountBlock(*session.save, session.vehicle.get(), &part);
	if (!block.empty()) return block;
	// Only one replacement can be open on the bench at a time.
	if (session.ReplacementActive()) return session.FinishFirst();
	if (part.Category() != PartCategory::Cylinder) return "";
	// A cylinder that needs another crank stroke is refused on its own. The text gives the stroke
	// needed and the present one, and sends the player to the crank, where both are fitted
	// together.
	const float stroke = MasterMechanicAdvisor::MissingStroke(*session.save, session.vehicle.get(), part);
	if (stroke <= 0) return "";
	const float now = AllodolaBuildFactory::CrankStroke(*session.save, session.vehicle.get());
	return part.name + ": serve un albero corsa " + Number(stroke, "0.#") + " mm (ora " + Number(now, "0.#") +
		   "). Compralo in Negozio (Alberi) e premi lì ADATTA E MONTA: si montano insieme";
}

static std::string FittedText(const PartData& part, const std::string& retired, bool hasSteps) {
	const std::string function = PartFunction(&part);
	if (function == PartFunctions::Tyres)
		return part.name + " montate sulle due ruote. La pressione si regola nel pannello prima della gara.";
	if (function == PartFunctions::Rims) return part.name + " montati sulle due ruote.";
	if (function == PartFunctions::Mirror) return part.name + " montato sul lato sinistro del manubrio.";
	// Only from here on are there steps at the bench. Prototype engines get the short form,
	// without the note on reopened steps or the retired part.
	const std::string ready = part.name + " pronto: montalo sul banco seguendo i cerchi colorati";
	if (PrototypeRules::IsProtoEngine(&part)) return ready + ".";
	return (hasSteps ? ready + " (passi riaperti)."
					 : part.name + ": montaggio fatto, nessun passo da rifare al banco.") +
		   (retired.empty() ? "" : " " + retired);
}

// Without a session or a part it returns false silently, as there is nobody to tell. A null item
// passes on an empty uid.
bool MountOnAllodola(WorkshopSession* session, const PartData* part, const ItemPtr& item) {
	if (!session || !part) return false;
	if (const std::string refusal = FitRefusal(*session, *part); !refusal.empty()) {
		session->Message(refusal);
		return false;
	}
	const auto targets = [&](bool wholePhase4) {
		return PartReplacement::Targets(*session->blueprint, *session->save, session->vehicle.get(), part, wholePhase4);
	};
	const std::string itemUid = item ? item->uid : "";

	const std::vector<std::string> bench = targets(false);
	// One node that has geometry and is still installed is enough to send the job to the bench,
	// since the old part must then be taken off by hand.
	const bool onBench = std::any_of(bench.begin(), bench.end(), [&](const std::string& id) {
		return RemovalPlanner::HasGeometry(id) && session->state->assembly->IsInstalled(id);
	});
	if (onBench) {
		const int steps = session->StartReplacement(part->name, bench, part->id, itemUid);
		// With no step to take, nothing is announced, yet the call still counts as accepted.
		if (steps > 0)
			session->Message(part->name + ": smonta " + std::to_string(steps) +
							 " pezzi sul banco (solo quelli che bloccano il vecchio), poi rimonta con le tue mani.");
		session->Persist();
		return true;
	}

	// Listed before Apply, so that the answer rests on the scooter as it was before the change.
	// This way the whole of phase 4 is asked for, unlike at the bench.
	const std::vector<std::string> reopened = targets(true);
	const std::string retired = PartReplacement::Apply(*session, part->id, itemUid);
	// The nodes are taken off before Rebuild, so the rebuilt session already sees them as open.
	for (const std::string& id : reopened) session->state->assembly->Remove(id);
	session->Rebuild();
	session->Message(FittedText(*part, retired, !reopened.empty()));
	if (PrototypeRules::IsProtoEngine(part)) {
		// Asked after Apply and Rebuild, so the advice is about the engine with the new part in
		// it.
		const std::string advice = PrototypeRules::BalanceAdvice(*session->save, session->vehicle.get());
		if (!advice.empty()) MaestroAdviceCenter::Post(advice, "Prototipo H2O", nullptr);
	}
	session->Persist();
	return true;
}

} // namespace Torvella::AllodolaSim::ShopCatalog
