/*
 * Checks the exhaust sheets for whoever maintains the data and returns the problems as text,
 * without changing or rejecting anything. Validate first looks at each sheet by itself, through
 * CheckSheet and CheckCurve, and then at the part and cylinder ids it refers to. Those go through
 * DatabaseManager, so the catalogue is loaded if it wasn't yet.
 */
#include <set>

#include "data/catalogue/database_manager.h"
#include "data/catalogue/exhaust_database.h"
#include "engine/core/format.h"

namespace Torvella {

using namespace Engine;

static constexpr std::string_view SimulationLabel = "SIMULAZIONE VIDEOGIOCO – NON È UNA MISURAZIONE REALE";
static constexpr float RpmNmPerCv = 7023.5f; // power in CV = rpm × Nm / 7023.5
static constexpr float PowerToleranceCv = 0.05f;

static void CheckCurve(const ExhaustSheet& sheet, std::vector<std::string>& problems) {
	// Starts below zero so that a first point at 0 rpm passes. Equal speeds are reported as well
	// as falling ones.
	float previousRpm = -1;
	for (const ExhaustCurvePoint& point : sheet.curve) {
		const std::string rpm = ShortestText(point.rpm);
		if (point.rpm <= previousRpm) problems.push_back(sheet.id + ": RPM non crescenti a " + rpm);
		// At 8000 rpm, 7.02 Nm give about 8.00 CV: a stated 8.0 passes, while 8.1 is off by 0.1
		// and reported.
		if (std::abs(point.rpm * point.torque_nm / RpmNmPerCv - point.power_cv) > PowerToleranceCv)
			problems.push_back(sheet.id + ": CV/Nm incoerenti a " + rpm + " giri");
		if (point.data_origin.empty()) problems.push_back(sheet.id + ": punto senza origine a " + rpm);
		previousRpm = point.rpm;
	}
}

static void CheckSheet(const ExhaustSheet& sheet, std::vector<std::string>& problems) {
	// At least 8 points are needed. A shorter curve ends the check, so the sheet's other problems
	// show up only once the curve is long enough.
	if (sheet.curve.size() <= 7) {
		problems.push_back(sheet.id + ": curva RPM mancante o troppo corta");
		return;
	}
	if (sheet.ideal_displacement_cc <= 0 || sheet.ideal_displacement_min_cc <= 0)
		problems.push_back(sheet.id + ": cilindrata ideale mancante");
	if (sheet.IsSimulated() && sheet.sim_label != SimulationLabel)
		problems.push_back(sheet.id + ": etichetta di simulazione assente");
	if (sheet.frame_group != "Vudazaruzo") problems.push_back(sheet.id + ": non Vudazaruzo nella lista principale");
	CheckCurve(sheet, problems);
	if (sheet.compatible_cylinders.empty()) problems.push_back(sheet.id + ": nessun collegamento ai cilindri");
}

std::vector<std::string> ExhaustDatabase::Validate() {
	std::vector<std::string> problems;
	std::set<std::string_view> seen;
	// All still contains sheets with a repeated id, although Get finds only the first of them.
	for (const ExhaustSheetPtr& sheet : All()) {
		if (!seen.insert(sheet->id).second) problems.push_back("ID duplicato " + sheet->id);
		CheckSheet(*sheet, problems);
	}
	for (const ExhaustSheetPtr& sheet : All())
		if (!sheet->part_id.empty() && !IsKnownPart(sheet->part_id))
			problems.push_back(sheet->id + ": part_id inesistente " + sheet->part_id);
	for (const ExhaustSheetPtr& sheet : All())
		for (const ExhaustCylinderLink& link : sheet->compatible_cylinders)
			if (!IsKnownPart(link.cylinder_id)) {
				problems.push_back(sheet->id + ": cilindro inesistente " + link.cylinder_id);
				// One line per sheet is enough, so only the first unknown cylinder is named.
				break;
			}
	return problems;
}

// Goes through GetPart, so "stock_" ids of known vehicles count as parts too.
bool ExhaustDatabase::IsKnownPart(std::string_view id) { return DatabaseManager::GetPart(id) != nullptr; }

} // namespace Torvella
