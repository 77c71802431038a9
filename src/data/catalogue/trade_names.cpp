/*
 * Passes a text through a fixed list of replacement rules, built once from the table on first use.
 * A quick scan lets texts without a listed name return untouched, and the others go through the
 * rules in order, each working on the result of the one before. The list of kept fields is
 * separate: Clean does not look at it, so callers that handle whole records must ask IsKept first.
 */
#include "data/catalogue/trade_names.h"

#include "engine/core/text.h"

namespace Torvella::StoreLegalBrandSanitizer {

using namespace Engine;

namespace {

struct Rename {
	std::string_view name, becomes;
};

// clang-format off
constexpr Rename Map[] = {
	{"Ridazzu",    "Ridazu"}, // who builds the Allodola
	{"Allodola",   "Allodolina"},
	{"Quattrini",  "Quattroni"},
	{"Egig",       "Egik"},
	{"Fabbri",     "Fabri"},
	{"Polini",     "Polari"},
	{"Malossi",    "Malox"},
	{"Parmakit",   "Parmak"},
	{"Falc",       "Falk"},
	{"Crimaz",     "Krimaz"},
	{"VMC",        "VMR"},
	{"Dell'Orto",  "Dell'Orta"},
	{"Dell’Orto",  "Dell'Orta"},
	{"Dellorto",   "Dell'Orta"},
	{"Keihin",     "Kei-Jin"},
	{"Mikuni",     "Mikun"},
	{"SIP",        "SIPR"},
	{"Sip",        "Sipr"},
	{"FA Italia",  "FA-Tech"},
	{"Michelin",   "Michel"},
	{"Pirelli",    "Pirell"},
	{"Dunlop",     "Dunl"},
};

// Compared exactly, case included: "part_id" is kept, "partId" would not be.
constexpr std::string_view Skip[] = {
	"id", "category", "system", "frame", "gearSet", "type", "cycle", "aspiration", "drivetrain", "enginePreset",
	"partsCatalog", "part_id", "cylinder_id", "exhaust_id", "source_id",
};
// clang-format on

struct Rule {
	std::string name, becomes;
	bool wholeWord; // else any word that begins with the name, unless it has been renamed already
};

// Table rows come first, in their order, then the two rules that match the start of a word.
const std::vector<Rule>& Rules() {
	static const std::vector<Rule> rules = [] {
		std::vector<Rule> list;
		for (const Rename& row : Map) {
			list.push_back({std::string(row.name), std::string(row.becomes), true});
			// Adds the form in capitals, unless the name is written that way already and the first
			// rule covers it.
			if (Upper(row.name) != row.name) list.push_back({Upper(row.name), Upper(row.becomes), true});
		}
		list.push_back({"Hartz", "Hartz-X", false});
		list.push_back({"HARTZ", "HARTZ-X", false});
		return list;
	}();
	return rules;
}

/// A quick look that spares nearly all texts the rules: does any of the names stand anywhere in it?
bool MayHoldName(std::string_view text) {
	// Marks the bytes a name can begin with, so that most positions cost one lookup. The cast to
	// uint8_t matters: where char is signed, a byte of an accented letter would give a negative
	// index.
	static const std::array<bool, 256> isFirstByte = [] {
		std::array<bool, 256> first{};
		for (const Rule& rule : Rules()) first[uint8_t(rule.name[0])] = true;
		return first;
	}();
	for (size_t i = 0; i < text.size(); ++i) {
		if (!isFirstByte[uint8_t(text[i])]) continue;
		// Word boundaries are not looked at here. True means only that the rules have to run, and
		// they may still change nothing.
		for (const Rule& rule : Rules())
			if (text.substr(i).starts_with(rule.name)) return true;
	}
	return false;
}

bool IsWordByte(char c) {
	return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
}

std::string ReplaceWordStart(std::string text, const Rule& rule) {
	// The replacement begins with the name itself, so the search goes on one byte further; from
	// the same place it would find the name again without end.
	for (size_t at = text.find(rule.name); at != text.npos; at = text.find(rule.name, at + 1)) {
		const bool inWord = at > 0 && IsWordByte(text[at - 1]);
		// A name already followed by "-X" is left alone, so a second pass does not add another
		// suffix.
		if (!inWord && !std::string_view(text).substr(at + rule.name.size()).starts_with("-X"))
			text.replace(at, rule.name.size(), rule.becomes);
	}
	return text;
}

} // namespace

std::string Clean(std::string text) {
	if (!MayHoldName(text)) return text;
	for (const Rule& rule : Rules())
		text = rule.wholeWord ? ReplaceWord(text, rule.name, rule.becomes) : ReplaceWordStart(std::move(text), rule);
	return text;
}

// True when Clean would alter the text, so the two cannot disagree.
bool HasBrand(const std::string& text) { return Clean(text) != text; }

bool IsKept(std::string_view fieldName) { return std::ranges::find(Skip, fieldName) != std::end(Skip); }

} // namespace Torvella::StoreLegalBrandSanitizer
