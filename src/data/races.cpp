/*
 * Holds the machining operations, rivals and races as constant tables and turns each row into a
 * shared record on request. Races name their riders by the ids of the rider table, in one text
 * that Races splits into a list. The three functions keep the order of the rows and build new
 * records at every call, so a change to one result doesn't reach the next.
 */
#include "data/rule_database.h"
#include "engine/core/text.h"

// Machining operations, rivals and races.
namespace Torvella::AllodolaVudazaruzoData {

namespace {

// The texts are views of literals, which last as long as the program. Rows fill the fields by
// position, so a field put in between shifts all that follow it.
struct MachiningRow {
	std::string_view id, name, toolId;
	int price; // euros
	std::string_view description, priceSrc;
};
// The operations with the tool "rettifica_esterna" cost money and say in priceSrc where the price
// comes from, such as 100 as the sum of 50 for each side. The others cost 0 and leave it empty.
constexpr MachiningRow MachiningRows[] = {
	{"raccordatura_travasi", "Raccordatura travasi carter", "dremel", 0,
	 "Fresatura dei travasi del carter per allinearli a quelli del nuovo cilindro.", ""},
	{"barenatura_camera_manovella", "Barenatura camera di manovella (rettifica esterna)", "rettifica_esterna", 100,
	 "Servizio di rettifica: allargamento della camera di manovella sui due semicarter per alberi a spalle piene "
	 "maggiorate (Ø 87-98 mm) e corse lunghe.",
	 "Listino rettifica esterna, nov 2026: 50 € lato volano + 50 € lato frizione"},
	{"barenatura_imbocco_cilindro", "Barenatura imbocco cilindro (rettifica esterna)", "rettifica_esterna", 50,
	 "Servizio di rettifica: allargamento dell'imbocco della camicia nel carter per cilindri da 130 a 200 cc.",
	 "Listino rettifica esterna, nov 2026: 50 €"},
	{"asportazione_valvola_rotante", "Asportazione valvola rotante", "dremel", 0,
	 "Con il lamellare al cilindro l'aspirazione dal carter va chiusa.", ""},
	{"prigionieri_lunghi_m7", "Prigionieri lunghi M7", "bussole", 0,
	 "I cilindri corsa lunga richiedono prigionieri M7 più lunghi.", ""},
};

struct RiderRow {
	std::string_view id, name, levelId;
	// From row to row of the table these three values fall as the level rises: the reaction goes
	// from 0.45 to 0.35 to 0.25.
	float reactionS, shiftDelayS, brakingMargin;
	Colour color;
	// The defaults let a row stop after the cylinder, as the first two do. An empty id is handed
	// on as it is.
	std::string_view cylinder, clutch = "", exhaust = ""; // part ids in place of the level's
};
// clang-format off
constexpr RiderRow RiderRows[] = {
	{"ai_marco", "Marco – 102 Polari",              "lv2_turismo",  0.45f, 0.22f, 1.15f, {0.2f,  0.45f, 0.95f}, "cil_polinighisa102"},
	{"ai_luca",  "Luca – 130 Parmak",               "lv3_sportivo", 0.35f, 0.18f, 1.08f, {0.98f, 0.8f,  0.1f},  "cil_parmakitecv"},
	{"ai_boss",  "Boss Officina – 144 Falk Racing", "lv4_racing",   0.25f, 0.12f, 1.03f, {0.9f,  0.12f, 0.1f},  "cil_falcracing144",
	 "frizione_falc_frizione_racing_multidisco_falc_racing", "scarico_falc_falc_racing_per_130_150_180"},
};
// clang-format on

struct RaceRow {
	std::string_view id, name;
	RaceMode mode;
	int entryFee;
	// A row may give fewer than three: {150} is filled up to 150, 0, 0, and {} is all zeros.
	std::array<int, 3> prizes; // euros, from the first place; 0 = none
	// The ids must match those in RiderRows and are written without blanks, as Races splits at the
	// bare comma.
	std::string_view riders;   // ids, separated by commas
	std::string_view description;
};
// Each drag race pays six times its entry fee, 150 for 25 up to 600 for 100, and names one rider.
// The two longer races have three riders and three prizes.
constexpr RaceRow RaceRows[] = {
	{"race_drag200",
	 "Drag 200 m – 1 contro 1",
	 RaceMode::Drag200,
	 25,
	 {150},
	 "ai_marco",
	 "Rettilineo costiero, albero di Natale: reazione, partenza con la frizione, anti-impennata e rapporti corti."},
	{"race_drag400",
	 "Drag 400 m – 1 contro 1",
	 RaceMode::Drag400,
	 50,
	 {300},
	 "ai_marco",
	 "Rettilineo costiero: conta la partenza con la frizione, la cambiata, l'equilibrio e l'ammortizzatore di sterzo."},
	{"race_drag800",
	 "Drag 800 m – 1 contro 1",
	 RaceMode::Drag800,
	 100,
	 {600},
	 "ai_luca",
	 "Mezzo miglio: rapportatura lunga, telaio rinforzato e carburazione grassa per tenere la testata."},
	{"race_amalfi",
	 "SS163 Positano – Amalfi",
	 RaceMode::CoastAmalfi,
	 200,
	 {2000, 1000, 500},
	 "ai_marco,ai_luca,ai_boss",
	 "16,4 km di Amalfitana: tornanti sul mare, gallerie, il ponte di Furore e l'arrivo sul lungomare."},
	{"race_circuito",
	 "Circuito cittadino e tornanti in salita",
	 RaceMode::CircuitHillclimb,
	 120,
	 {900, 450, 200},
	 "ai_marco,ai_luca,ai_boss",
	 "Coppia ai medi, rapportatura e frenata."},
	{"race_testtune",
	 "Test & Tune (prova libera)",
	 RaceMode::TestAndTune,
	 0,
	 {},
	 "",
	 "Telemetria attiva e controllo candela a fine lancio, senza montepremi."},
};

} // namespace

// The id, name and other texts go over unchanged; nothing is checked or looked up here, not even
// the tool.
std::vector<MachiningPtr> Machining() {
	std::vector<MachiningPtr> list;
	for (const MachiningRow& row : MachiningRows) {
		auto machining = std::make_shared<MachiningDef>();
		machining->id = row.id;
		machining->name = row.name;
		machining->description = row.description;
		machining->toolId = row.toolId;
		machining->price = row.price;
		machining->priceSrc = row.priceSrc;
		list.push_back(machining);
	}
	return list;
}

std::vector<RiderPtr> Riders() {
	std::vector<RiderPtr> list;
	for (const RiderRow& row : RiderRows) {
		auto rider = std::make_shared<AIRiderProfile>();
		rider->id = row.id;
		rider->name = row.name;
		rider->levelId = row.levelId;
		// The row's shorter names end up in the override fields: the cylinder is set for every
		// rider, the clutch and exhaust for "ai_boss" alone.
		rider->cylinderPartIdOverride = row.cylinder;
		rider->clutchPartIdOverride = row.clutch;
		rider->exhaustPartIdOverride = row.exhaust;
		rider->reactionS = row.reactionS;
		rider->shiftDelayS = row.shiftDelayS;
		rider->brakingMargin = row.brakingMargin;
		rider->color = row.color;
		list.push_back(rider);
	}
	return list;
}

std::vector<RacePtr> Races() {
	std::vector<RacePtr> list;
	for (const RaceRow& row : RaceRows) {
		auto race = std::make_shared<RaceEventDef>();
		race->id = row.id;
		race->name = row.name;
		race->description = row.description;
		race->mode = row.mode;
		race->entryFee = row.entryFee;
		// Follows from the mode rather than from a column of its own. It holds for
		// "race_testtune", which also has no fee, prizes or riders.
		race->riskFree = row.mode == RaceMode::TestAndTune;
		// Drops the zeros that fill up the array, so the length of the list is the number of
		// places paid: one for {150}, three for {2000, 1000, 500}. Zeros belong at the end of a
		// row, because one in the middle would move the later prizes up a place.
		for (int prize : row.prizes)
			if (prize > 0) race->prizes.push_back(prize);
		// Without riders the list is left alone, so the result doesn't depend on how Split treats
		// an empty text. "ai_marco,ai_luca,ai_boss" becomes three ids in that order.
		if (!row.riders.empty()) race->aiRiderIds = Engine::Split(row.riders, ",");
		list.push_back(race);
	}
	return list;
}

} // namespace Torvella::AllodolaVudazaruzoData
