/*
 * Turns a constant table of races into event records for the database. Prizes and riders sit in
 * compact form in the rows, a fixed array and a comma-separated text, and are unpacked into lists
 * while the records are built.
 */
#include "data/rules/rule_database.h"
#include "engine/core/text.h"

namespace Torvella::AllodolaVudazaruzoData {

namespace {

struct RaceRow {
	std::string_view id, name;
	RaceMode mode;
	int entryFee;
	std::array<int, 3> prizes; // euros, from the first place; 0 = none
	// Each id must match one in RiderRows, or a lookup with Rider in the default database gives
	// null.
	std::string_view riders;   // ids, separated by commas
	std::string_view description;
};
// Each mode occurs once here; with a second row of the same mode, Race(RaceMode) would still
// return only the first.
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

std::vector<RacePtr> Races() {
	std::vector<RacePtr> list;
	for (const RaceRow& row : RaceRows) {
		auto race = std::make_shared<RaceEventDef>();
		race->id = row.id;
		race->name = row.name;
		race->description = row.description;
		race->mode = row.mode;
		race->entryFee = row.entryFee;
		race->riskFree = row.mode == RaceMode::TestAndTune;
		// Drops the zeros that fill up the array: {150} is held as 150, 0, 0 and leaves one prize,
		// {} leaves none.
		for (int prize : row.prizes)
			if (prize > 0) race->prizes.push_back(prize);
		// Without riders the list stays empty and doesn't depend on how Split treats empty text.
		if (!row.riders.empty()) race->aiRiderIds = Engine::Split(row.riders, ",");
		list.push_back(race);
	}
	return list;
}

} // namespace Torvella::AllodolaVudazaruzoData
