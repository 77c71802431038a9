/*
 * Knows the reference jets of a range of carburettors and estimates the main jet that a build
 * needs. A carburettor found in the table by its part id gives the answer directly; otherwise a
 * level of the database with the same carburettor lends its jet, scaled to the air that the engine
 * draws. JetNeeded adds the intake's correction to this base. ApplyJet compares the fitted jet
 * with the need and leaves the result in the owned vehicle's jetRatio, from which EngineBuild::Afr
 * later takes the mixture.
 */
#include "simulation/engine/carburettor_jets.h"

#include "data/catalogue/database_manager.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "simulation/engine/build_factory.h"

namespace Torvella::AllodolaBuildFactory {

namespace {

// How the part ids of each carburettor family begin.
constexpr std::string_view DO = "carburatore_dell_orto_dell_orto_";
constexpr std::string_view PWK = "carburatore_keihin_pwk_keihin_pwk_";
constexpr std::string_view MIK = "carburatore_mikuni_mikuni_";
constexpr std::string_view CP = "carburatore_polini_stage6_voca_cp_";
// MakeTable also compares against this prefix to find the row that comes in several sizes.
constexpr std::string_view Stage6 = "carburatore_polini_stage6_voca_";

/// Main jet with its range, idle jet (as a number or in words), starter jet, needle. 0 and "" = not given.
struct JetRow {
	// The views point at string literals, so the copies that MakeTable hands on stay valid.
	std::string_view family;
	int max, lo, hi, min;
	std::string_view minText;
	int starter;
	std::string_view needle, scale;
	// Joined, these make the part id. A row with an empty end gets no id, and CarbJetTable cannot
	// find it.
	std::string_view idStart, idEnd;
};
// clang-format off
constexpr JetRow Rows[] = {
	{"Dell'Orta SHBC 16/10",             55,  52,  60, 38, "",        50, "",      "", DO, "shbc_16_10"},
	{"Dell'Orta SHBC 16/16",             68,  65,  75, 42, "",        50, "",      "", DO, "shbc_16_16"},
	{"Dell'Orta SHBC 19/19",             76,  72,  85, 45, "",        60, "",      "", DO, "shbc_19_19"},
	{"Dell'Orta PHBL 24",               100,  95, 112, 50, "",         0, "",      "", DO, "phbl_24"},
	{"Dell'Orta PHBL 25",               104,  98, 115, 50, "",         0, "D22",   "", DO, "phbl_25"},
	{"Dell'Orta PHBH 26",               115, 110, 145,  0, "52–55",    0, "X2",    "", DO, "phbh_26"},
	{"Dell'Orta PHBH 28",               125, 110, 145,  0, "52–55",    0, "X2",    "", DO, "phbh_28"},
	{"Dell'Orta PHBH 30",               135, 110, 145,  0, "52–55",    0, "X2",    "", DO, "phbh_30"},
	{"Dell'Orta VHST 28",               128, 120, 140, 48, "",         0, "",      "", "", ""},
	{"Dell'Orta VHSB 34",               155, 148, 172, 52, "",         0, "",      "", DO, "vhsb_34"},
	{"Dell'Orta VHSB 38",               165, 158, 185, 55, "",         0, "K57",   "", DO, "vhsb_38"},
	{"Dell'Orta VHSB 39",               172, 158, 185, 55, "",         0, "K57",   "", DO, "vhsb_39"},
	{"Kei-Jin PWK 28",                  128, 122, 188,  0, "45–52",    0, "",      "", PWK, "28_air_striker"},
	{"Kei-Jin PWK 33",                  145, 122, 188,  0, "45–52",    0, "",      "", PWK, "33_air_striker"},
	{"Kei-Jin PWK 35",                  155, 148, 172, 52, "",         0, "",      "", PWK, "35_air_striker"},
	{"Kei-Jin PWK 38",                  155, 148, 172, 52, "",         0, "",      "", PWK, "38_air_striker"},
	{"Kei-Jin PWK 39",                  168, 122, 188,  0, "45–52",    0, "",      "", PWK, "39_air_striker"},
	{"Kei-Jin PWK 41",                  178, 122, 188,  0, "45–52",    0, "",      "", PWK, "41_air_striker"},
	{"Mikun TM 24",                     190,   0,   0,  0, "22,5–30",  0, "",      "scala Mikun", MIK, "tm_24"},
	{"Mikun TMX 30",                    260,   0,   0,  0, "22,5–30",  0, "",      "scala Mikun", MIK, "tmx_30"},
	{"Mikun TMX 35",                    310,   0,   0,  0, "22,5–30",  0, "",      "scala Mikun", MIK, "tmx_35"},
	{"Mikun TMX 38",                    340,   0,   0,  0, "22,5–30",  0, "",      "scala Mikun", MIK, "tmx_38"},
	{"Polari CP 17,5",                   82,  78,  88, 38, "",         0, "14/22", "", CP, "17_5_polini_stage6_voca"},
	{"PWK 28-34 (Polari/Stage6/Voca)",  128,   0,   0,  0, "45–48",    0, "JJH",   "scala Kei-Jin/PWK", Stage6, "pwk_28_34_polini_stage6_voca"},
	{"Polari CP 19",                     86,   0,   0,  0, "38–42",    0, "",      "scala Polari/PWK", CP, "19_polini_stage6_voca"},
	{"Polari CP 21",                     94,   0,   0,  0, "38–42",    0, "",      "scala Polari/PWK", CP, "21_polini_stage6_voca"},
	{"Polari CP 23",                    102,   0,   0,  0, "38–42",    0, "",      "scala Polari/PWK", CP, "23_polini_stage6_voca"},
	{"Polari CP 24",                    108,   0,   0,  0, "38–42",    0, "",      "scala Polari/PWK", CP, "24_polini_stage6_voca"},
};
// clang-format on

std::vector<CarbJets> MakeTable() {
	std::vector<CarbJets> table;
	for (const JetRow& row : Rows) {
		// Filled by position, and CarbJets has another order than JetRow: the starter comes before
		// the text of the idle jet. Most neighbours are plain ints, so a swap would still compile.
		CarbJets jets{row.family,  row.max,    row.lo,    row.hi, row.min, row.starter,
					  row.minText, row.needle, row.scale, {},     {},      {}};
		if (!row.idEnd.empty()) jets.partIds = {std::string(row.idStart) + std::string(row.idEnd)};
		// Compares the whole prefix. The CP rows begin with the same letters, but their prefix is
		// longer, so they get no sizes.
		if (row.idStart == Stage6) { // sold in four sizes
			// The two lists run in parallel and must stay equally long, as MaxFor uses a position
			// in the first as an index into the second.
			jets.sizeMm = {28, 30, 32, 34};
			jets.sizeMax = {128, 138, 145, 152};
		}
		table.push_back(std::move(jets));
	}
	return table;
}

} // namespace

// Prefers the choke written in the part's note over its venturiMm field: "Venturi 17,5 mm" gives
// 17.5. No carburettor gives 0.
float ChokeMm(const PartData* carburettor) {
	if (!carburettor) return 0;
	constexpr std::string_view word = "venturi";
	constexpr std::string_view digits = "0123456789";
	const std::string note = Engine::Lower(carburettor->note);
	// Goes on to the next mention when no number follows the word, so a note may speak of the
	// venturi before it gives the size.
	for (size_t at = note.find(word); at != note.npos; at = note.find(word, at + 1)) {
		// Skips spaces alone; with a colon in between, the mention is passed over. When the note
		// ends here, start is npos and the test below moves on.
		const size_t start = note.find_first_not_of(' ', at + word.size());
		size_t end = std::min(note.find_first_not_of(digits, start), note.size());
		if (start == note.npos || end == start) continue;
		// Takes a comma or point as decimal only if a digit follows, so "24." at the end of a
		// sentence reads as 24.
		if (end + 1 < note.size() && (note[end] == ',' || note[end] == '.') &&
			Engine::Contains(digits, note.substr(end + 1, 1)))
			end = std::min(note.find_first_not_of(digits, end + 1), note.size());
		const std::string number = Engine::Replace(note.substr(start, end - start), ",", ".");
		return Engine::ParseFloat(number).value_or(carburettor->venturiMm);
	}
	return carburettor->venturiMm;
}

const std::vector<CarbJets>& CarbJetData() {
	// Built on the first call and not changed afterwards, which keeps the pointers that
	// CarbJetTable returns valid.
	static const std::vector<CarbJets> table = MakeTable();
	return table;
}

const CarbJets* CarbJetTable(const PartData* carburettor) {
	if (!carburettor) return nullptr;
	for (const CarbJets& jets : CarbJetData())
		if (std::ranges::count(jets.partIds, carburettor->id)) return &jets;
	return nullptr;
}

int CarbJets::MaxFor(float chokeMm) const {
	if (sizeMm.empty()) return max;
	// On a tie the earlier size wins: a choke of 31 lies between 30 and 32, takes 30 and so gets
	// jet 138.
	const auto nearest = std::ranges::min_element(sizeMm, {}, [=](float size) { return std::abs(size - chokeMm); });
	return sizeMax[size_t(nearest - sizeMm.begin())];
}

std::string CarbJets::Range() const { return lo > 0 && hi > 0 ? std::to_string(lo) + "–" + std::to_string(hi) : ""; }

std::string CarbJets::Min() const {
	// The idle jet in words goes before the number; rows with words carry 0 there.
	if (!minText.empty()) return std::string(minText);
	return min > 0 ? std::to_string(min) : "";
}

LevelPtr JetReferenceLevel(const AllodolaSimDatabase* database, const PartData* carburettor) {
	if (!database || !carburettor) return nullptr;
	// The first level that fits wins, so the order of the levels in the database matters.
	for (const LevelPtr& level : database->levels)
		if (level->carbPartId == carburettor->id && level->jetRef > 0) return level;
	return nullptr;
}

float LevelPeakRpm(const ElaborationLevel& level) {
	const PartPtr cylinder = DatabaseManager::GetPart(level.cylinderPartId);
	if (!cylinder) return 0;
	const PartPtr exhaust = DatabaseManager::GetPart(level.exhaustPartId);
	// The exhaust's resonance decides where it is known, otherwise the cylinder's own peak. The
	// cap at 96 % of the red line matches the one EngineBuild uses, so both peaks can be compared;
	// 10000 rpm leaves at most 9600.
	const float peak = exhaust && exhaust->resonanceRpm > 0 ? exhaust->resonanceRpm : cylinder->peakRpm;
	return cylinder->redlineRpm > 0 ? std::min(peak, 0.96f * cylinder->redlineRpm) : peak;
}

float JetNeededBase(const AllodolaSimDatabase* database, const EngineBuild& build) {
	// A jet from the table is taken as it stands, whatever the engine's revs and displacement.
	if (const CarbJets* jets = CarbJetTable(build.carb.get())) return float(jets->MaxFor(build.venturiMm));
	const LevelPtr level = JetReferenceLevel(database, build.carb.get());
	if (!level) return 0;

	// The jet's area follows the air that the engine draws: revs times displacement.
	float referencePeak = LevelPeakRpm(*level);
	// With the build's own peak on both sides the revs cancel out, and displacement alone scales
	// the jet.
	if (referencePeak <= 0) referencePeak = build.peakRpm;
	const float air = build.peakRpm * build.displacement / std::max(1.0f, referencePeak * level->displacementCc);
	// Jet numbers go with the diameter, hence the root. A reference of 50 cm³ at 8000 rpm with jet
	// 80, and a build of 70 cm³ at 9000, give 1.575 times the air and a jet of about 100.
	return std::sqrt(std::max(0.05f, air)) * float(level->jetRef);
}

float JetNeeded(const AllodolaSimDatabase* database, const EngineBuild& build) {
	const float base = build.jetBaseNeed > 0 ? build.jetBaseNeed : JetNeededBase(database, build);
	// 0 means that the need is unknown; the intake's points must not turn that into a tiny jet.
	return base > 0 ? base + build.intakeJetPoints : 0;
}

void ApplyJet(const AllodolaSimDatabase* database, const EngineBuild& build, int jet) {
	const float need = JetNeeded(database, build);
	// Without a jet or a known need, the ratio from before stays.
	if (jet <= 0 || need <= 0) return;
	const float ratio = float(jet) / need;
	// Squared because fuel follows the jet's area: a 90 where 100 is needed passes 0.81 of the
	// fuel. The build is const, but the vehicle that it points to is changed.
	build.owned->jetRatio = std::clamp(ratio * ratio, 0.3f, 3.0f);
}

} // namespace Torvella::AllodolaBuildFactory
