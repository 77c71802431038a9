/*
 * Builds the two workshops, moto and car, from constant tables and answers which tool a job calls
 * for. Both go through Create, which copies the rows into a new garage record: the stations, then
 * the tools common to both workshops, then the garage's own tools. The lookups work on those
 * copied lists alone, by id or by the torque that a wrench covers.
 */
#include "data/rules/rule_database.h"

namespace Torvella {

namespace {

// Views of literals let the tables be constexpr; Add makes the strings that the garage record
// owns.
struct StationRow {
	std::string_view id, name, description;
};
struct ToolRow {
	std::string_view id, name, category;
	float minNm = 0, maxNm = 0; // torque wrenches only
};

// clang-format off
constexpr ToolRow CommonTools[] = {
	{"bussole",          "Set chiavi a bussola",  "chiavi"},
	{"chiave_tubo_11",   "Chiave a tubo 11 mm",   "chiavi"},
	{"chiave_candela",   "Chiave candela",        "chiavi"},
	{"cacciavite",       "Cacciaviti",            "chiavi"},
	{"martello_gomma",   "Martello in gomma",     "chiavi"},
	{"grasso",           "Grasso",                "consumabili"},
	{"pasta_sigillante", "Pasta sigillante",      "consumabili"},
	{"olio_sae30",       "Olio SAE 30",           "consumabili"},
};

// The ids need to be unique only within one garage: banco_prova stands in both station tables,
// each time with its own description.
constexpr StationRow MotoStations[] = {
	{"ponte_alzamoto",    "Ponte / cavalletto alzamoto",  "Scocca sollevata per Fasi 1, 2 e 4"},
	{"banco_morsa",       "Banco da lavoro con morsa",    "Preparazione pezzi, pacco frizione, cambio"},
	{"cavalletto_motore", "Cavalletto girevole motore",   "Motore completo sul banco (Fase 3)"},
	{"postazione_dremel", "Postazione Dremel / fresa",    "Raccordatura travasi e barenature"},
	{"banco_prova",       "Banco prova a rulli",          "Curve di potenza e coppia, diagnosi"},
};
constexpr ToolRow MotoTools[] = {
	{"dinamometrica_5_50",    "Chiave dinamometrica piccola 5–50 Nm",   "coppia",  5,  50},
	{"dinamometrica_20_250",  "Chiave dinamometrica grande 20–250 Nm",  "coppia", 20, 250},
	{"estrattore_volano",     "Estrattore volano",                      "estrattori"},
	{"estrattore_frizione",   "Estrattore frizione",                    "estrattori"},
	{"pistola_stroboscopica", "Pistola stroboscopica",                  "accensione"},
	{"pinza_seeger_interna",  "Pinza Seeger interna",                   "pinze"},
	{"pinza_seeger_esterna",  "Pinza Seeger esterna",                   "pinze"},
	{"scaldatore_cuscinetti", "Scaldatore sedi cuscinetti (100 °C)",    "piantaggio"},
	{"punzone_piantaggio",    "Punzoni di piantaggio",                  "piantaggio"},
	{"dremel",                "Dremel / fresa",                         "lavorazioni"},
	{"tirante_albero",        "Attrezzo tirante albero motore",         "speciali"},
	{"tiramolle_frizione",    "Attrezzo tiramolle frizione",            "speciali"},
	{"calibro_ventesimale",   "Calibro ventesimale",                    "misura"},
	{"filo_stagno",           "Filo di stagno per squish",              "misura"},
	{"spessimetro",           "Spessimetro",                            "misura"},
	{"rullatrice_bordoscudo", "Rullatrice bordoscudo",                  "carrozzeria"},
	{"rivettatrice",          "Rivettatrice / ribattini",               "carrozzeria"},
	{"sonda_passacavi",       "Sonda passacavi",                        "carrozzeria"},
	{"chiave_ghiere_sterzo",  "Chiave ghiere sterzo",                   "speciali"},
};

constexpr StationRow CarStations[] = {
	{"ponte_2_colonne",           "Ponte sollevatore a 2 colonne",        "Auto sollevata"},
	{"gru_idraulica",             "Gru idraulica (capra)",                "Estrazione blocco motore"},
	{"cavalletto_motore_pesante", "Cavalletto motore rotativo pesante",   "Motore sul banco"},
	{"equilibratrice",            "Equilibratrice / smontagomme",         "Ruote"},
	{"banco_prova",               "Banco prova a rulli",                  "Curve di potenza"},
};
// gru_idraulica is a station id as well; the two don't clash, because stations and tools are kept
// in separate lists.
constexpr ToolRow CarTools[] = {
	{"dinamometrica_20_250", "Chiave dinamometrica grande 20–250 Nm", "coppia", 20, 250},
	{"gru_idraulica",        "Gru idraulica",                         "sollevamento"},
};
// clang-format on

void Add(GarageEnvironment& garage, std::span<const StationRow> rows) {
	for (const StationRow& row : rows)
		garage.stations.push_back({std::string(row.id), std::string(row.name), std::string(row.description)});
}

void Add(GarageEnvironment& garage, std::span<const ToolRow> rows) {
	for (const ToolRow& row : rows)
		garage.tools.push_back(
			{std::string(row.id), std::string(row.name), std::string(row.category), row.minNm, row.maxNm});
}

// Each call makes a new garage, so a change to one returned record doesn't reach the tables or
// another garage.
GaragePtr Create(std::string_view id, std::string_view name, GarageKind kind, std::span<const StationRow> stations,
				 std::span<const ToolRow> tools) {
	auto garage = std::make_shared<GarageEnvironment>();
	garage->id = id;
	garage->displayName = name;
	garage->kind = kind;
	Add(*garage, stations);
	// Common tools go in before the garage's own. Tool returns the first match, so if an own row
	// repeated a common id, the common entry would win.
	GarageEnvironment::AddCommon(*garage);
	Add(*garage, tools);
	return garage;
}

} // namespace

void GarageEnvironment::AddCommon(GarageEnvironment& garage) { Add(garage, CommonTools); }

GaragePtr GarageEnvironment::CreateMotoAllodola() {
	return Create("garage_moto_allodola", "Garage Moto / Allodolina", GarageKind::MotoAllodola, MotoStations,
				  MotoTools);
}

GaragePtr GarageEnvironment::CreateAuto() {
	return Create("garage_auto", "Garage Auto", GarageKind::Auto, CarStations, CarTools);
}

// The pointer leads into the tools vector and becomes invalid when that vector reallocates or the
// garage is destroyed; null means that the garage has no such tool.
const WorkshopTool* GarageEnvironment::Tool(std::string_view toolId) const {
	for (const WorkshopTool& tool : tools)
		if (tool.id == toolId) return &tool;
	return nullptr;
}

// An unknown id comes back as it is, so there is still text to show, for example "fabbrica" from a
// factory record.
std::string GarageEnvironment::ToolName(std::string_view toolId) const {
	const WorkshopTool* tool = Tool(toolId);
	return tool ? tool->name : std::string(toolId);
}

// Takes the covering wrench with the lowest maximum: for 30 Nm in the moto garage, the 5–50 one
// goes before the 20–250 one. With equal maxima the earlier tool stays, and null means that none
// covers the torque.
const WorkshopTool* GarageEnvironment::TorqueWrenchFor(float nm) const {
	const WorkshopTool* best = nullptr;
	for (const WorkshopTool& tool : tools)
		if (tool.Covers(nm) && (!best || tool.maxNm < best->maxNm)) best = &tool;
	return best;
}

} // namespace Torvella
