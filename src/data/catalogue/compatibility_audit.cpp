/*
 * Builds an Italian text report of how completely the catalogue's measurements are filled in.
 * AuditReport takes parts and vehicles from DatabaseManager, which loads the catalogue on first
 * use, and AuditLine turns each group into one line of counts. Pointers to members tell AuditLine
 * which figures to count, so parts and vehicles share the same code. The catalogue itself is only
 * read.
 */
#include "data/catalogue/compatibility.h"
#include "data/catalogue/database_manager.h"

namespace Torvella {

namespace {

template <class T>
struct Dimension {
	const char* name; // as the line shows it
	float T::*value;
};

/// "Cilindri: 26  | cilindrata 26  alesaggio 25 …": how many records there are, and how many give each dimension.
template <class T>
std::string AuditLine(const char* title, const std::vector<std::shared_ptr<const T>>& records,
					  std::initializer_list<Dimension<T>> dimensions) {
	std::string line = title + std::to_string(records.size()) + "  |";
	// One space before the first entry and two before later ones, so each name stays visibly
	// paired with its count.
	const char* gap = " ";
	for (const auto& [name, value] : dimensions) {
		// A figure counts as given only above 0, so zero and negative numbers both count as
		// missing. shared_ptr has no ->* operator, hence the explicit dereference.
		const auto given = std::ranges::count_if(records, [&](const auto& record) { return (*record).*value > 0; });
		line += gap + std::string(name) + " " + std::to_string(given);
		gap = "  ";
	}
	return line;
}

// Copies the shared pointers, not the records, and keeps file order. Stock engines made by
// GetStockEnginePart have the Cylinder category too, but they are not in AllParts and so don't
// swell the counts.
std::vector<PartPtr> PartsOf(PartCategory category) {
	std::vector<PartPtr> parts;
	for (const PartPtr& part : DatabaseManager::AllParts())
		if (part->Category() == category) parts.push_back(part);
	return parts;
}

} // namespace

std::string CompatibilityValidator::AuditReport() {
	std::vector<VehiclePtr> twoWheelers;
	for (const VehiclePtr& vehicle : DatabaseManager::AllVehicles())
		if (vehicle->IsTwoWheeler()) twoWheelers.push_back(vehicle);

	// clang-format off
	const std::string lines[] = {
		"AUDIT QUOTE CATALOGO (0 = non verificato)",
		AuditLine<PartData>("Cilindri: ", PartsOf(PartCategory::Cylinder), {
			{"cilindrata",          &PartData::displacement},
			{"alesaggio",           &PartData::bore},
			{"corsa",               &PartData::stroke},
			{"lunghezza biella",    &PartData::conRodMm},
			{"quota spinotto-cielo", &PartData::pinToCrownMm},
			{"altezza cilindro",    &PartData::cylinderHeightMm},
			{"colletto",            &PartData::spigotMm},
			{"luce scarico",        &PartData::exhaustPortTopMm},
			{"luci travaso",        &PartData::transferPortTopMm}}),
		AuditLine<PartData>("Guarnizioni: ", PartsOf(PartCategory::Gasket), {{"spessore", &PartData::thicknessMm}}),
		AuditLine<PartData>("Frizioni: ", PartsOf(PartCategory::Clutch), {{"coppia di tenuta", &PartData::capacityNm}})
			+ "  (molle/dischi: non presenti nello schema)",
		AuditLine<VehicleData>("Veicoli 2 ruote: ", twoWheelers, {
			{"alesaggio",        &VehicleData::stockBore},
			{"corsa",            &VehicleData::stockStroke},
			{"imbocco carter",   &VehicleData::crankcaseMouthMm},
			{"biella",           &VehicleData::conRodMm},
			{"asse albero-base", &VehicleData::crankToBaseMm}}),
		"Denti ingranaggi: nello schema ci sono solo i rapporti (rapporti marce/primaria/finale), non i denti",
		"Con i dati mancanti la verifica e' 'non verificabile' (non blocca): inserisci le quote misurate nei JSON.",
	};
	// clang-format on
	std::string report;
	for (const std::string& line : lines) report += line + "\n";
	return report;
}

} // namespace Torvella
