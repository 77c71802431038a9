/*
 * Makes the Italian names the player reads for the scooter, its parts, its gears and the nodes of
 * the blueprint, from the parts that are fitted. VehicleTitle works out bore, stroke and size and
 * chooses between the "Originale" form and one that names the kit. For the nodes, Apply gathers
 * the parts once through PartsOf and Slot, then NodeName asks one component function after another
 * until one answers. The stock names live in the caller's map, which has to be the same one at
 * each call.
 */
#include "workshop_rules/economy/titles.h"

#include "data/catalogue/database_manager.h"
#include "data/catalogue/part_function.h"
#include "data/engine_layout/engine_module2_dimensions.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "simulation/engine/gears.h"
#include "workshop_rules/economy/shop_catalogue.h"
#include "workshop_rules/session/workshop_session.h"

namespace Torvella::AllodolaSim::DynamicVehicleAndPartTitleSystem {

using Engine::Contains;
using Engine::Lower;
namespace Factory = AllodolaBuildFactory;

static constexpr int TeethOfAPair = 68; // of every two gears that mesh in this gearbox
// Stands in when there is no session, no scooter or no cylinder to name it by.
static constexpr const char* NoTitle = "Allodolina";

static std::string N(float value, std::string_view pattern = "0.#") { return Engine::Number(value, pattern); }
static bool IsDigit(char c) { return c >= '0' && c <= '9'; }

// Parts

bool Tuned(const PartData* part) { return part && !ShopCatalog::IsStock(part); }

// What the first level is ridden with counts as series even if the shop sells it as tuning.
// Without a first level the set is empty, and only stock parts are series.
static std::set<std::string> PartsOfFirstLevel() {
	const LevelPtr first = AllodolaSimDatabase::Load()->Level(1);
	if (!first) return {};
	return {first->cylinderPartId, first->carbPartId,  first->exhaustPartId, first->clutchPartId,
			first->primaryPartId,  first->crankPartId, first->gasketPartId};
}

bool Series(const PartData* part) {
	// Null is series too, so an empty slot does not make a scooter tuned.
	if (!Tuned(part)) return true;
	// Read from the database once, at the first tuned part, and kept.
	static const std::set<std::string> ids = PartsOfFirstLevel();
	return ids.contains(part->id);
}

std::string Full(const PartData* part) {
	if (!part) return "";
	// The brand is put in front of tuned parts only, and not when the name already begins with it.
	if (part->brand.empty() || part->name.starts_with(part->brand) || !Tuned(part)) return part->name;
	return part->brand + " " + part->name;
}

// "Kit 130 cc" loses "cc", then the three digits after the space, and becomes "Kit". The name is a
// view into `full`, which must therefore live until the return.
std::string KitName(const PartData* cylinder) {
	const std::string full = Full(cylinder);
	// Without its size at the end: "130", "130 cc".
	std::string_view name = Engine::Trim(full);
	if (name.ends_with("cc")) name = Engine::Trim(name.substr(0, name.size() - 2));
	size_t start = name.size();
	while (start > 0 && IsDigit(name[start - 1])) --start;
	const size_t digits = name.size() - start;
	// Only two or three digits after a space are a size. In "M200" the digits follow a letter and
	// stay, and a name that is all digits is kept whole. When it is no size, the full text comes
	// back, "cc" included.
	const bool isSize = (digits == 2 || digits == 3) && start > 0 && name[start - 1] == ' ';
	return std::string(Engine::Trim(isSize ? name.substr(0, start) : full));
}

static std::string BoreByStroke(float bore, float stroke) { return "Ø" + N(bore) + " x " + N(stroke); }

std::string PartSpecs(const PartData* part) {
	if (!part) return "";
	const PartData& p = *part;
	std::vector<std::string> pieces;
	// A bore of 57 and a stroke of 51 read "Ø57 x 51 = 130.1 cc". With two cylinders " x 2" is
	// added and the size doubles to 260.3. A stroke without a bore, as on a crank, is given alone.
	if (p.bore > 0 && p.stroke > 0)
		pieces.push_back(BoreByStroke(p.bore, p.stroke) +
						 (p.cylinders >= 2 ? " x " + std::to_string(p.cylinders) : "") + " = " +
						 N(DisplacementCc(p.bore, p.stroke) * float(std::max(p.cylinders, 1)), "0.0") + " cc");
	else if (p.stroke > 0)
		pieces.push_back("corsa " + N(p.stroke) + " mm");
	// Left without a value: they are read only after TryTeeth has succeeded and filled them.
	int drive, driven;
	if (!p.gearSet.empty())
		pieces.push_back("denti " + p.gearSet);
	else if (Factory::TryTeeth(p.name, drive, driven))
		pieces.push_back(std::to_string(drive) + "/" + std::to_string(driven) + " denti");
	if (p.venturiMm > 0) pieces.push_back("diffusore Ø" + N(p.venturiMm));
	if (p.capacityNm > 0) pieces.push_back("tiene " + N(p.capacityNm) + " Nm");
	if (p.weightKg > 0) pieces.push_back(N(p.weightKg, "0.0#") + " kg");
	return Engine::Join(pieces, " · ");
}

// The scooter

float DisplacementCc(float boreMm, float strokeMm) { return boreMm * Engine::Pi * boreMm * 0.25f * strokeMm / 1000; }

// The crank decides the stroke, then the cylinder's own figure, then the vehicle's stock stroke. 0
// means that none is known.
float Stroke(const OwnedVehicle* owned, const PartData* cylinder, const PartData* crank) {
	const bool prototype = cylinder && cylinder->frame == "proto"; // turns on a crank of its own class only
	// A prototype cylinder passes over the stroke of an ordinary crank and falls back on its own.
	if (crank && crank->stroke > 0 && (!prototype || crank->frame == "proto")) return crank->stroke;
	if (cylinder && cylinder->stroke > 0) return cylinder->stroke;
	const VehiclePtr vehicle = owned ? DatabaseManager::GetVehicle(owned->vehicleId) : nullptr;
	return vehicle ? vehicle->stockStroke : 0;
}

/// Of all cylinders; the catalogue's figure when the bore is unknown.
static float EngineCc(const PartData& cylinder, float stroke) {
	// The stroke comes from the caller, because a longer crank enlarges the same cylinder: a bore
	// of 57 gives 130.1 cc at 51 mm and 137.8 cc at 54 mm.
	if (cylinder.bore <= 0) return cylinder.displacement;
	return DisplacementCc(cylinder.bore, stroke) * float(std::max(cylinder.cylinders, 1));
}

float DisplacementCc(const SaveData& career, const OwnedVehicle* owned) {
	// Asked first, since a cylinder can be returned even when the scooter has no engine.
	if (!EngineRack::HasEngine(career, owned)) return 0;
	const PartPtr cylinder = Factory::Cylinder(career, owned);
	return cylinder ? EngineCc(*cylinder, Stroke(owned, cylinder.get(), Factory::Crank(career, owned).get())) : 0;
}

/// As such a scooter is called: 49.8 cc is a 50.
static int NominalSize(float cc) {
	// Outside these two bands the size is just rounded: 121.2 cc is called 125, but 130.1 cc stays
	// 130. The upper band stops short of 128.
	if (cc < 60) return 50;
	if (cc >= 110 && cc < 128) return 125;
	return Engine::RoundToInt(cc);
}

// Shared by AllSeries and Components. Clutch and ignition are not in it: AllSeries asks for them
// separately, so a tuned one ends the "Originale" title without being listed by Components.
static constexpr std::string_view TunableGroups[] = {
	PartFunctions::Crankshaft,   PartFunctions::Crankcase, "Exhaust", "Carburetor",
	PartFunctions::PrimaryDrive, PartFunctions::Gearbox};

static bool AllSeries(const SaveData& career, const OwnedVehicle* owned, const PartData* cylinder) {
	const auto series = [&](std::string_view function) {
		return Series(Factory::Installed(career, owned, function).get());
	};
	return Series(cylinder) && std::all_of(std::begin(TunableGroups), std::end(TunableGroups), series) &&
		   series("Clutch") && series("Ignition");
}

std::string VehicleTitle(const SaveData& career, const OwnedVehicle* owned, float cv) {
	// The cylinder is looked up only with a scooter at hand, so a null one ends in the short
	// title.
	const PartPtr cylinder = owned ? Factory::Cylinder(career, owned) : nullptr;
	if (!cylinder) return NoTitle;
	if (!EngineRack::HasEngine(career, owned)) return "Allodolina senza motore"; // a stock cylinder stands in
	const float stroke = Stroke(owned, cylinder.get(), Factory::Crank(career, owned).get());
	// Bore and stroke are both needed to work out the size. Otherwise the catalogue's displacement
	// is used and the measurements are left out.
	const bool known = cylinder->bore > 0 && stroke > 0;
	const float cc = known ? EngineCc(*cylinder, stroke) : cylinder->displacement;
	const std::string size = known ? BoreByStroke(cylinder->bore, stroke) : "";
	// Anything up to 0.05 CV is left out, as it would say nothing but 0.0 or 0.1.
	const std::string power = cv > 0.05f ? " • " + N(cv, "0.0") + " CV" : "";

	// With a bore of 38.4 and a stroke of 43 this gives "Allodolina 50 Originale (49.8 cc • Ø38.4
	// x 43)". One tuned part anywhere leads to the other form, where a cylinder that is still
	// standard reads "cilindro di serie".
	if (AllSeries(career, owned, cylinder.get()))
		return "Allodolina " + std::to_string(NominalSize(cc)) + " Originale (" + N(cc, "0.0") + " cc" +
			   (known ? " • " + size : "") + ")" + power;
	return "Allodolina " + N(cc, "0.0") + " cc " +
		   (Series(cylinder.get()) ? "cilindro di serie" : KitName(cylinder.get())) + (known ? " (" + size + ")" : "") +
		   power;
}

std::string Title(const WorkshopSession* session) {
	if (!session) return NoTitle;
	// Until a power curve exists, 0 is passed and the title carries no power.
	return VehicleTitle(*session->save, session->vehicle.get(), session->curve ? session->curve->peakCv : 0);
}

// The cylinder is missing from this list because the title already names it. Standard parts and
// empty slots are skipped.
std::string Components(const SaveData& career, const OwnedVehicle* owned) {
	std::vector<std::string> names;
	for (std::string_view function : TunableGroups)
		if (const PartPtr part = Factory::Installed(career, owned, function); !Series(part.get()))
			names.push_back(Full(part.get()));
	return Engine::Join(names, " · ");
}

// Gears

static std::vector<GearPair> StockGears() {
	std::vector<GearPair> pairs;
	// The spec gives the driven wheels only. The driving gear has the rest of the 68 teeth: 58
	// driven leaves 10.
	for (int driven : EngineModule2Spec::WheelGearZ) pairs.push_back({TeethOfAPair - driven, driven});
	return pairs;
}

/// A single gear sold alone, by its name: "Ingranaggio 1ª marcia (58 denti)".
static bool TrySingleGear(std::string_view name, int& gear, int& driven) {
	const size_t mark = name.find("ª");
	// The digit right before the mark is the gear, so a name that begins with the mark is no
	// match.
	if (mark == 0 || mark == name.npos || !IsDigit(name[mark - 1])) return false;
	const size_t teeth = name.find_first_of("0123456789", mark);
	// Exactly two digits are read as teeth, and the bounds are checked before the second one is
	// touched.
	if (teeth == name.npos || teeth + 2 > name.size() || !IsDigit(name[teeth + 1])) return false;
	// The word "denti" must follow, so that another number in the name is not taken for teeth. The
	// results are written only after this last test.
	if (!Lower(Engine::Trim(name.substr(teeth + 2))).starts_with("denti")) return false;
	gear = name[mark - 1] - '0';
	driven = (name[teeth] - '0') * 10 + name[teeth + 1] - '0';
	return true;
}

std::vector<GearPair> GearTeeth(const PartData* gearbox) {
	// A gearbox that lists its own pairs is taken as it is. Otherwise the stock pairs are used,
	// with at most one gear exchanged.
	std::vector<GearPair> pairs = Factory::GearPairs(gearbox);
	if (!pairs.empty()) return pairs;
	pairs = StockGears();
	int gear = 0, driven = 0;
	// The gear number comes from a name, so it is checked against the range before it serves as an
	// index.
	if (gearbox && TrySingleGear(gearbox->name, gear, driven) && gear >= 1 && gear <= int(pairs.size()))
		pairs[gear - 1] = {TeethOfAPair - driven, driven};
	return pairs;
}

std::string GearName(const PartData* gearbox, int gear) {
	const std::vector<GearPair> pairs = GearTeeth(gearbox), stock = StockGears();
	// Gears count from 1. One the gearbox does not have gives an empty name, and the node keeps
	// its stock name.
	if (gear < 1 || gear > int(pairs.size())) return "";
	const GearPair pair = pairs[gear - 1];
	std::string close, brand;
	if (Tuned(gearbox)) {
		const std::string name = Lower(gearbox->name);
		// A gear is called close only if it differs from the stock one, or if stock has no such
		// gear. In a close-ratio box the unchanged gears go without the word.
		const bool changed = gear > int(stock.size()) || pair != stock[gear - 1];
		if (changed && (Contains(name, "ravvicinat") || Contains(name, "corta"))) close = " ravvicinata";
		// The brand is shown only for a whole gear set, and "Vari" is no brand to show.
		if (!gearbox->gearSet.empty() && !gearbox->brand.empty() && gearbox->brand != "Vari")
			brand = " " + gearbox->brand;
	}
	return std::to_string(gear) + "ª marcia" + close + " " + std::to_string(pair.driven) + " denti (" +
		   std::to_string(pair.drive) + "/" + std::to_string(pair.driven) + ")" + brand;
}

// Nodes. Each function names those of one component; empty = none of its own, or they keep their stock name. Ids are
// compared first: there are hundreds of nodes, and all are named anew after every change.

static std::string Of(const std::string& stockName, const PartPtr& part) {
	return stockName + " (" + Full(part.get()) + ")";
}

static std::string GearboxNode(const std::string& id, const PartData* gearbox) {
	static constexpr std::string_view Wheel = "ingranaggio_";
	// This node bears the name of first gear. The others carry their number as a single last
	// digit: "ingranaggio_3" is third.
	if (id == "ingranaggi_marce") return GearName(gearbox, 1);
	if (id.size() == Wheel.size() + 1 && id.starts_with(Wheel) && IsDigit(id.back()))
		return GearName(gearbox, id.back() - '0');
	if (id == "crociera_cambio" && Tuned(gearbox))
		return (Contains(Lower(gearbox->name), "crociera") ? "" : "Crociera cambio ") + Full(gearbox);
	return "";
}

static std::string CylinderNode(const std::string& id, const std::string& stock, const NamingParts& p) {
	if (!p.cylinder) return "";
	// Called only after the null test above, as it reads the cylinder.
	const auto kit = [&p] { return Tuned(p.cylinder.get()) ? Full(p.cylinder.get()) : "originale"; };
	if (id == "cilindro") {
		const std::string stroke = p.stroke > 0 ? " x " + N(p.stroke) : "";
		return "Cilindro " + kit() + (p.bore > 0 ? " Ø" + N(p.bore) + stroke : "");
	}
	if (id == "pistone") return "Pistone Ø" + N(p.bore) + " " + kit();
	// The rings keep their stock name and gain the bore, when it is known.
	if (id.starts_with("fascia_") && p.bore > 0) return stock + " Ø" + N(p.bore);
	if (id == "testata" && Tuned(p.cylinder.get())) return "Testata " + Full(p.cylinder.get());
	if (id == "spinotto" && Tuned(p.cylinder.get())) return Of(stock, p.cylinder);
	return "";
}

static std::string CrankcaseNode(const std::string& id, const std::string& stock, const NamingParts& p) {
	if (id == "guarnizione_base" && p.gasket)
		return p.gasket->thicknessMm > 0 ? "Guarnizione base " + N(p.gasket->thicknessMm, "0.0#") + " mm"
										 : Full(p.gasket.get());
	if (id == "albero_motore" && Tuned(p.crank.get())) {
		// The crank's own stroke goes before the engine's, which may come from the cylinder or the
		// vehicle.
		const float stroke = p.crank->stroke > 0 ? p.crank->stroke : p.stroke;
		return "Albero motore " + Full(p.crank.get()) + (stroke > 0 ? " corsa " + N(stroke) : "") +
			   " (nel carter con attrezzo tirante)";
	}
	// These nodes come with the crank, so they show its name when it is a tuned one.
	const bool ofCrank = id == "biella" || id == "semialbero_volano" || id == "perno_manovella";
	if (ofCrank && Tuned(p.crank.get())) return Of(stock, p.crank);
	const bool half = id == "semicarter_volano" || id == "semicarter_frizione";
	if (half && Tuned(p.carter.get())) return stock + " " + Full(p.carter.get());
	return "";
}

static std::string ClutchNode(const std::string& id, const std::string& stock, const NamingParts& p) {
	int drive, driven;
	const bool pinion = id == "pignone_primaria", bell = id == "campana_primaria";
	// If the name gives no teeth, both nodes drop through to the end and keep their stock names.
	if ((pinion || bell) && p.primary && Factory::TryTeeth(p.primary->name, drive, driven)) {
		// Teeth are taken as helical unless the name says "dritti". For a 31/67 pair the pinion
		// reads 31 and the bell 67.
		if (pinion)
			return "Pignone primario " + std::to_string(drive) + " denti " +
				   (Contains(Lower(p.primary->name), "dritti") ? "dritti" : "elicoidali");
		return "Campana frizione con corona " + std::to_string(driven) + " denti (" + std::to_string(drive) + "/" +
			   std::to_string(driven) + ")";
	}
	const bool plates = id == "pacco_frizione" || id.starts_with("disco_sughero_") || id.starts_with("disco_acciaio_");
	if (plates && Tuned(p.clutch.get())) return Of(stock, p.clutch);
	if (id == "molla_frizione" && Tuned(p.clutch.get()))
		return "Molla frizione " + Full(p.clutch.get()) +
			   (p.clutch->capacityNm > 0 ? " " + N(p.clutch->capacityNm) + " Nm" : "");
	return "";
}

static std::string IgnitionNode(const std::string& id, const PartData* ignition) {
	if (id == "statore" && Tuned(ignition)) return "Statore " + Full(ignition) + " e regolazione anticipo";
	if (id == "volano_magnete" && Tuned(ignition))
		return "Volano " + Full(ignition) + (ignition->weightKg > 0 ? " " + N(ignition->weightKg, "0.00") + " kg" : "");
	return "";
}

static std::string BreathingNode(const std::string& id, const std::string& stock, const NamingParts& p) {
	if (id == "carburatore" && p.carburettor) {
		const std::string name = Full(p.carburettor.get()), venturi = N(p.carburettor->venturiMm);
		// The venturi is added only when the name does not already contain the number. An unknown
		// one counts as told, so that no Ø0 appears.
		const bool told = p.carburettor->venturiMm <= 0 || Contains(name, venturi);
		return "Corpo carburatore " + name + (told ? "" : " (diffusore Ø" + venturi + ")");
	}
	// The jet is 0 while there is no engine build, and then the stock name stays.
	if (id == "getto_massimo" && p.carburettor && p.jet >= 1) return "Getto del massimo " + std::to_string(p.jet);
	if (id == "filtro_aria" && Tuned(p.filter.get())) return Full(p.filter.get());
	// A stock exhaust answers with the stock name instead of nothing, which ends the search with
	// the same result.
	if (id == "marmitta" && p.exhaust)
		return Tuned(p.exhaust.get()) ? Full(p.exhaust.get()) + " (sui prigionieri M8 e sul perno del braccio)" : stock;
	if (id == "silenziatore" && Tuned(p.exhaust.get())) return "Silenziatore " + Full(p.exhaust.get());
	return "";
}

static std::string ChassisNode(const std::string& id, const NamingParts& p) {
	// Full gives an empty text for null, so without such a part these nodes keep their stock
	// names.
	if (id == "barra_rinforzo_centrale") return Full(p.bar.get());
	if (id == "ammortizzatore_sterzo_regolabile") return Full(p.damper.get());
	if (id == "sella" && Tuned(p.seat.get()))
		return Full(p.seat.get()) + (p.seat->weightKg > 0 ? " " + N(p.seat->weightKg) + " kg" : "");
	return "";
}

static bool IsFastener(const std::string& id) {
	static constexpr std::string_view Words[] = {"dado",      "vite",     "prigionier", "seeger",
												 "chiavetta", "rondella", "grower"};
	// The word may stand anywhere in the id, so a longer id that contains "vite" or "dado" counts
	// as well.
	return std::any_of(std::begin(Words), std::end(Words), [&id](std::string_view word) { return Contains(id, word); });
}

std::string NodeName(const std::string& id, const std::string& stockName, const NamingParts& parts) {
	// Tested first, so that a fastener whose id resembles a component's node cannot take that
	// component's name.
	if (IsFastener(id)) return "";
	std::string name = GearboxNode(id, parts.gearbox.get());
	if (name.empty()) name = CylinderNode(id, stockName, parts);
	if (name.empty()) name = CrankcaseNode(id, stockName, parts);
	if (name.empty()) name = ClutchNode(id, stockName, parts);
	if (name.empty()) name = IgnitionNode(id, parts.ignition.get());
	if (name.empty()) name = BreathingNode(id, stockName, parts);
	if (name.empty()) name = ChassisNode(id, parts);
	return name;
}

// While a replacement is open, the nodes are named after the part that is going on, not the one
// coming off. Several ids may be joined by "|", and the first with the wanted function is used.
// Functions not being replaced show what is installed.
PartPtr Slot(const WorkshopSession& session, std::string_view function) {
	if (session.ReplacementActive())
		for (const std::string& id : Engine::Split(session.state->assembly->replacePartId, "|"))
			if (const PartPtr part = DatabaseManager::GetPart(id); part && Factory::Function(part.get()) == function)
				return part;
	return Factory::Installed(*session.save, session.vehicle.get(), function);
}

static NamingParts PartsOf(const WorkshopSession& session) {
	const auto slot = [&session](std::string_view function) { return Slot(session, function); };
	NamingParts parts;
	parts.cylinder = slot("Cylinder");
	// The session's own cylinder fills an empty slot, but only with a scooter present.
	if (!parts.cylinder && session.vehicle) parts.cylinder = session.Cylinder();
	parts.crank = slot(PartFunctions::Crankshaft);
	parts.gearbox = slot(PartFunctions::Gearbox);
	parts.primary = slot(PartFunctions::PrimaryDrive);
	parts.carter = slot(PartFunctions::Crankcase);
	parts.clutch = slot("Clutch");
	parts.carburettor = slot("Carburetor");
	parts.exhaust = slot("Exhaust");
	parts.ignition = slot("Ignition");
	parts.gasket = slot("Gasket");
	parts.bar = slot(PartFunctions::FrameBar);
	parts.damper = slot(PartFunctions::SteeringDamper);
	parts.filter = slot(PartFunctions::AirFilter);
	parts.seat = slot(PartFunctions::Seat);
	parts.bore = parts.cylinder ? parts.cylinder->bore : 0;
	// Worked out after the slots are filled, so it follows the crank and cylinder of an open
	// replacement as well.
	parts.stroke = Stroke(session.vehicle.get(), parts.cylinder.get(), parts.crank.get());
	parts.jet = session.build ? session.CurrentJet() : 0;
	return parts;
}

void Apply(const WorkshopSession& session, std::map<std::string, std::string>& stockNames) {
	if (!session.blueprint) return;
	const NamingParts parts = PartsOf(session);
	for (const NodePtr& node : session.blueprint->nodes) {
		// emplace leaves an existing entry alone, so the map keeps the name each node had the
		// first time. New names are built from that one: built from the last shown, "(kit)" would
		// be added again at every run.
		const std::string& stock = stockNames.emplace(node->id, node->displayName).first->second;
		const std::string name = NodeName(node->id, stock, parts);
		// An empty name puts the stock one back, so a node loses its old part's name once that
		// part is gone.
		node->displayName = name.empty() ? stock : name;
	}
}

} // namespace Torvella::AllodolaSim::DynamicVehicleAndPartTitleSystem
