/*
 * Reads the cylinder and ignition sheets on first access, keeps them in one shared state and
 * answers lookups from it. Both lists are loaded together, and Reload drops both, so the next
 * lookup of either kind reads them again. Validate walks the same sheets and compares them with
 * the parts of DatabaseManager, returning its findings as text and changing nothing.
 */
#include "data/catalogue/technical_databases.h"

#include <set>

#include "data/catalogue/content_store.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/format.h"
#include "engine/core/log.h"

namespace Torvella {

using namespace Engine;

namespace {

// Turns the square of a diameter into the area of its circle.
constexpr float QuarterPi = 0.7853982f;
constexpr float DisplacementTolerance = 0.03f; // share of the declared displacement

struct State {
	std::vector<CylinderRecord> cylinders;
	std::vector<IgnitionRecord> ignitions;
};
// Empty means not read yet. The records live in here, so resetting it ends every pointer and
// reference handed out before.
std::optional<State> loaded;

// The first text that parses wins. One that fails is logged and the next is tried; if none is left
// the result is an empty File, so callers see empty lists and no exception from bad JSON.
template <class File>
File ReadSheets(const std::string& name) {
	const auto texts = ContentStore::Texts("Database/" + name);
	if (texts.empty()) Log::Error("[TechDB] " + name + ".json mancante");
	for (const std::string& text : texts) {
		try {
			// Made anew for each text, so fields read before an error do not leak into the next
			// attempt.
			File file;
			ReadJson(text, file);
			return file;
		} catch (const JsonError& error) {
			Log::Error("[TechDB] " + name + ".json non valido: " + error.what());
		}
	}
	return File();
}

const State& Sheets() {
	if (!loaded)
		loaded = State{ReadSheets<CylinderFile>("CylinderDatabase").cylinders,
					   ReadSheets<IgnitionFile>("IgnitionDatabase").ignitions};
	return *loaded;
}

/// A line when the declared displacement is not that of bore and stroke.
void CheckDisplacement(const CylinderRecord& sheet, std::vector<std::string>& problems) {
	const float declared = sheet.displacement_declared_cc;
	// A sheet that lacks one of the three figures cannot be compared and is passed over in
	// silence.
	if (!sheet.Has(sheet.bore_mm) || !sheet.Has(sheet.stroke_mm) || !sheet.Has(declared)) return;
	// Cubic millimetres over 1000 give cc. Bore 55 and stroke 51 make about 121.2: a declared 121
	// passes, while 125 is reported, being 3.8 off where 3.75 is allowed.
	const float computed = sheet.bore_mm * (sheet.bore_mm * QuarterPi) * sheet.stroke_mm / 1000;
	if (std::abs(computed - declared) <= DisplacementTolerance * declared) return;
	problems.push_back(sheet.id + ": cc dichiarata " + ShortestText(declared) + " vs calcolata " +
					   Number(computed, "0.0", Culture::Invariant));
}

} // namespace

const std::vector<CylinderRecord>& TechnicalDatabases::Cylinders() { return Sheets().cylinders; }
const std::vector<IgnitionRecord>& TechnicalDatabases::Ignitions() { return Sheets().ignitions; }
void TechnicalDatabases::Reload() { loaded.reset(); }

const CylinderRecord* TechnicalDatabases::Cylinder(std::string_view sheetId) {
	// With duplicate ids the first sheet in the file is the one found.
	const auto found = std::ranges::find(Cylinders(), sheetId, &CylinderRecord::id);
	return found == Cylinders().end() ? nullptr : &*found;
}

std::vector<const CylinderRecord*> TechnicalDatabases::CylinderVariants(std::string_view partId) {
	std::vector<const CylinderRecord*> variants;
	for (const CylinderRecord& sheet : Cylinders())
		if (sheet.part_id == partId) variants.push_back(&sheet);
	return variants;
}

const IgnitionRecord* TechnicalDatabases::IgnitionForPart(std::string_view partId) {
	const auto found = std::ranges::find(Ignitions(), partId, &IgnitionRecord::part_id);
	return found == Ignitions().end() ? nullptr : &*found;
}

std::vector<std::string> TechnicalDatabases::Validate() {
	std::vector<std::string> problems;
	// Both sets only view strings held by the loaded sheets, so nothing may call Reload while they
	// are in use. Cylinders and ignitions share `ids`: an ignition that repeats a cylinder's id is
	// reported too.
	std::set<std::string_view> ids, partIds;
	for (const CylinderRecord& sheet : Cylinders()) {
		if (!ids.insert(sheet.id).second) problems.push_back("ID cilindro duplicato " + sheet.id);
		partIds.insert(sheet.part_id);
		if (!DatabaseManager::GetPart(sheet.part_id)) problems.push_back(sheet.id + ": part_id inesistente");
		CheckDisplacement(sheet, problems);
	}
	// Needs the loop above to have finished, since partIds must hold the part of every cylinder
	// sheet.
	for (const PartPtr& part : DatabaseManager::AllParts())
		if (part->Category() == PartCategory::Cylinder && !partIds.contains(part->id))
			problems.push_back("cilindro del negozio senza scheda: " + part->id);
	for (const IgnitionRecord& sheet : Ignitions()) {
		if (!ids.insert(sheet.id).second) problems.push_back("ID accensione duplicato " + sheet.id);
		// An ignition may leave its part_id empty; a cylinder sheet is looked up in any case.
		if (!sheet.part_id.empty() && !DatabaseManager::GetPart(sheet.part_id))
			problems.push_back(sheet.id + ": part_id inesistente");
	}
	return problems;
}

} // namespace Torvella
