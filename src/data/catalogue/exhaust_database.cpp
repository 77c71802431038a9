/*
 * Loads the exhaust sheets, indexes them by their own id and by catalogue part, and answers
 * questions about curves and about fit to cylinders. Reload reads the first usable text from
 * ContentStore and builds both indexes. While the catalogue loads, DatabaseManager calls
 * ApplyToParts, which writes sheet figures into the exhausts before they become read-only. The
 * public lookups call EnsureLoaded first, so no set-up call is needed.
 */
#include "data/catalogue/exhaust_database.h"

#include "data/catalogue/content_store.h"
#include "data/catalogue/trade_names.h"
#include "engine/core/log.h"
#include "engine/core/resources.h"
#include "engine/core/text.h"

namespace Torvella {

using namespace Engine;

namespace {

using SheetMap = std::map<std::string, ExhaustSheetPtr, std::less<>>;

struct State {
	std::shared_ptr<ExhaustFile> file; // null before the first load
	SheetMap byId, byPart;
};
State& Loaded() {
	static State state;
	return state;
}

ExhaustSheetPtr Find(const SheetMap& sheets, std::string_view id) {
	const auto found = sheets.find(id);
	return found == sheets.end() ? nullptr : found->second;
}

float ReadCurve(const std::vector<ExhaustCurvePoint>& curve, float rpm, float ExhaustCurvePoint::*column) {
	// Written as a negated range test so that a NaN speed also gives -1, since each comparison
	// with NaN is false.
	if (curve.size() < 2 || !(rpm >= curve.front().rpm && rpm <= curve.back().rpm)) return -1;
	size_t upper = 1;
	while (upper + 1 < curve.size() && curve[upper].rpm < rpm) ++upper;
	const ExhaustCurvePoint &from = curve[upper - 1], &to = curve[upper];
	// Linear between the two neighbours: with 5 CV at 4000 rpm and 8 CV at 5000, 4250 rpm gives t
	// = 0.25 and 5.75 CV. The lower limit of 1 keeps two points at the same speed from causing a
	// division by zero.
	const float t = (rpm - from.rpm) / std::max(1.0f, to.rpm - from.rpm);
	return from.*column + t * (to.*column - from.*column);
}

/// Performance data is no longer missing once there is a sheet.
std::string WithoutPerformance(const std::string& missing) {
	const std::string rest = Replace(missing, "dati prestazionali", "");
	// Trims the separators left at the ends: "peso, dati prestazionali" becomes "peso, " and then
	// "peso". If only separators remain, the result is empty.
	const size_t first = rest.find_first_not_of(" ,");
	return first == rest.npos ? "" : rest.substr(first, rest.find_last_not_of(" ,") + 1 - first);
}

// Must run once per freshly read part, because the note is appended to and would repeat itself.
void Apply(const ExhaustSheet& sheet, PartData& part) {
	// A part with a resonance range of its own keeps its figures; the displacement limits are
	// always taken from the sheet.
	if (part.resonanceRpmMax <= 0) part.resonanceRpm = sheet.performance.rpm_power_peak;
	part.idealDispMin = float(sheet.ideal_displacement_min_cc);
	part.idealDispMax = float(sheet.ideal_displacement_max_cc);
	part.missing = WithoutPerformance(part.missing);
	if (!part.note.empty()) part.note += ". ";
	part.note += sheet.IsSimulated() ? "Curva SIMULATA (videogioco, non misurata)" : "Curva da prova al banco";
}

std::shared_ptr<ExhaustFile> ReadFile(const std::string& text) {
	try {
		if (auto file = ReadJson<ExhaustFile>(text)) return file;
	} catch (const JsonError& error) {
		Log::Warning(std::string("[ExhaustDB] ") + error.what());
	}
	Log::Error("[ExhaustDB] JSON non valido");
	return nullptr;
}

} // namespace

float ExhaustSheet::PowerAt(float rpm) const { return ReadCurve(curve, rpm, &ExhaustCurvePoint::power_cv); }
float ExhaustSheet::TorqueAt(float rpm) const { return ReadCurve(curve, rpm, &ExhaustCurvePoint::torque_nm); }

const ExhaustCylinderLink* ExhaustSheet::LinkFor(std::string_view cylinderId) const {
	const auto link = std::ranges::find(compatible_cylinders, cylinderId, &ExhaustCylinderLink::cylinder_id);
	return link == compatible_cylinders.end() ? nullptr : &*link;
}

void ExhaustDatabase::EnsureLoaded() {
	if (!Loaded().file) Reload();
}

void ExhaustDatabase::Reload() {
	State& state = Loaded();
	// An empty file object instead of null: All and DynoTests dereference it even after a failed
	// load, and EnsureLoaded won't try again at each call.
	state = {std::make_shared<ExhaustFile>(), {}, {}};
	const auto texts = ContentStore::Texts("Database/ExhaustDatabase");
	if (texts.empty())
		return Log::Error("[ExhaustDB] ExhaustDatabase.json mancante in " +
						  (Resources::Folder() / "Database").string());
	std::shared_ptr<ExhaustFile> file;
	for (size_t i = 0; !file && i < texts.size(); ++i) file = ReadFile(texts[i]);
	if (!file) return;

	state.file = std::move(file);
	for (const ExhaustSheetPtr& sheet : state.file->exhausts) {
		// The first sheet with an id wins here, whereas the catalogue's shelves let the last one
		// win. A skipped sheet isn't entered for its part either, but remains in All.
		if (!state.byId.emplace(sheet->id, sheet).second) {
			Log::Error("[ExhaustDB] ID duplicato: " + sheet->id);
			continue;
		}
		StoreLegalBrandSanitizer::CleanObject(*sheet);
		// If several sheets name the same part, the last one is found.
		if (!sheet->part_id.empty()) state.byPart[sheet->part_id] = sheet;
	}
}

void ExhaustDatabase::ApplyToParts(const std::vector<std::shared_ptr<PartData>>& parts) {
	EnsureLoaded();
	for (const auto& part : parts) {
		if (part->Category() != PartCategory::Exhaust) continue;
		const ExhaustSheetPtr sheet = Find(Loaded().byPart, part->id);
		// A sheet without a power peak (-1) is passed over entirely, so its displacement limits
		// aren't applied either.
		if (sheet && sheet->performance.rpm_power_peak >= 0) Apply(*sheet, *part);
	}
}

const std::vector<ExhaustSheetPtr>& ExhaustDatabase::All() {
	EnsureLoaded();
	return Loaded().file->exhausts;
}

const std::vector<ExhaustDynoTest>& ExhaustDatabase::DynoTests() {
	EnsureLoaded();
	return Loaded().file->dyno_tests;
}

ExhaustSheetPtr ExhaustDatabase::Get(std::string_view sheetId) {
	EnsureLoaded();
	return Find(Loaded().byId, sheetId);
}

ExhaustSheetPtr ExhaustDatabase::ForPart(std::string_view partId) {
	EnsureLoaded();
	return Find(Loaded().byPart, partId);
}

int ExhaustDatabase::Rank(std::string_view level) {
	// The position is the rank, so "GOOD" gives 3. Unlisted levels get 0, the same as an empty
	// one.
	constexpr std::string_view Levels[] = {"", "UNKNOWN", "POSSIBLE", "GOOD", "PERFECT"};
	const auto found = std::ranges::find(Levels, level);
	return found == std::end(Levels) ? 0 : int(found - Levels);
}

std::vector<ExhaustDatabase::Match> ExhaustDatabase::ForCylinder(std::string_view cylinderId, bool includeUnknown) {
	std::vector<Match> matches;
	for (const ExhaustSheetPtr& sheet : All()) {
		const ExhaustCylinderLink* link = sheet->LinkFor(cylinderId);
		if (!link || link->level == "INCOMPATIBLE" || (link->level == "UNKNOWN" && !includeUnknown)) continue;
		// The link points into the sheet's own list; the shared pointer stored beside it keeps
		// that alive, even across a Reload.
		matches.push_back({sheet, link});
	}
	// Highest rank first; equal ranks stay in file order.
	std::ranges::stable_sort(matches, std::greater(), [](const Match& match) { return Rank(match.link->level); });
	return matches;
}

} // namespace Torvella
