/*
 * Decodes, encodes, compares and rewrites UTF-8 text. NextCodePoint reads for every loop that goes
 * by letters; it moves at least one byte, also over broken ones, so those loops end.
 * AppendCodePoint is its counterpart and writes only valid code points. Searches that ignore case
 * go through EndOfMatch, which returns an end instead of a yes, because a match may have another
 * byte length than the part. Split, Join, Trim and Replace work on plain bytes.
 */
#include "engine/core/text.h"

#include "engine/core/system.h"

namespace Torvella::Engine {

namespace {

constexpr uint32_t Broken = 0xFFFD;

// ASCII is answered here, without a call to the system.
uint32_t UpperLetter(uint32_t c) {
	if (c < 0x80) return c >= 'a' && c <= 'z' ? c - 32 : c;
	return System::UpperLetter(c);
}
uint32_t LowerLetter(uint32_t c) {
	if (c < 0x80) return c >= 'A' && c <= 'Z' ? c + 32 : c;
	return System::LowerLetter(c);
}

/// The text with every letter mapped; broken bytes stay as they are.
template <class Map>
std::string MapLetters(std::string_view text, Map map) {
	std::string result;
	result.reserve(text.size());
	for (size_t i = 0; i < text.size();) {
		const size_t start = i;
		const uint32_t c = NextCodePoint(text, i), mapped = map(c);
		// An unchanged letter is copied as its own bytes, not encoded again: a broken byte reads
		// as U+FFFD, and encoding that would turn one byte into three.
		if (mapped == c)
			result.append(text, start, i - start);
		else
			AppendCodePoint(result, mapped);
	}
	return result;
}

// Bytes of letters beyond ASCII are no word bytes, so "caf" counts as a whole word in "café".
bool IsWordByte(char c) {
	return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
}

/// Where `part` ends when it stands at `position`; npos when it does not.
size_t EndOfMatch(std::string_view text, size_t position, std::string_view part, bool ignoreCase) {
	if (!ignoreCase) return text.substr(position).starts_with(part) ? position + part.size() : text.npos;
	for (size_t i = 0; i < part.size();) {
		if (position >= text.size()) return text.npos;
		// Each side moves by its own letter's length, since two cases of a letter can differ in
		// bytes. Any broken byte equals any other here.
		if (UpperLetter(NextCodePoint(text, position)) != UpperLetter(NextCodePoint(part, i))) return text.npos;
	}
	return position;
}

struct Match {
	size_t start, end;
};
/// The first whole word at or after `from`; start is npos when there is none.
Match FindWord(std::string_view text, size_t from, std::string_view word, bool ignoreCase) {
	if (word.empty()) return {text.npos, text.npos};
	for (size_t start = from; start < text.size(); NextCodePoint(text, start)) {
		// Looks at the byte before `start` even when that lies before `from`, so a search that
		// goes on after a match still sees the true border.
		if (start > 0 && IsWordByte(text[start - 1])) continue;
		const size_t end = EndOfMatch(text, start, word, ignoreCase);
		// In "cats cat" the word "cat" first ends at 3, where 's' touches it; the search goes on
		// and returns 5 and 8.
		if (end != text.npos && (end == text.size() || !IsWordByte(text[end]))) return {start, end};
	}
	return {text.npos, text.npos};
}

} // namespace

std::string Lower(std::string_view text) { return MapLetters(text, LowerLetter); }
std::string Upper(std::string_view text) { return MapLetters(text, UpperLetter); }

// A match that ends early means `a` is longer; npos equals no size, so a failed match is false
// too.
bool EqualsIgnoreCase(std::string_view a, std::string_view b) { return EndOfMatch(a, 0, b, true) == a.size(); }

bool ContainsIgnoreCase(std::string_view text, std::string_view part) {
	// Must come first: with an empty text the loop would not run and the answer would be false.
	if (part.empty()) return true;
	for (size_t i = 0; i < text.size(); NextCodePoint(text, i))
		if (EndOfMatch(text, i, part, true) != text.npos) return true;
	return false;
}

// Where `b` ends first or both end together the answer is false, so equal texts are not less than
// each other, as sorting needs. By upper case '_' (0x5F) comes after 'B' (0x42): "ab" stands
// before "a_".
bool LessIgnoreCase(std::string_view a, std::string_view b) {
	for (size_t i = 0, j = 0; j < b.size();) {
		if (i >= a.size()) return true;
		const uint32_t left = UpperLetter(NextCodePoint(a, i)), right = UpperLetter(NextCodePoint(b, j));
		if (left != right) return left < right;
	}
	return false;
}

// The result points into the caller's text and must not outlive it.
std::string_view Trim(std::string_view text) {
	constexpr std::string_view Blanks = " \t\r\n\v\f";
	const size_t start = text.find_first_not_of(Blanks);
	if (start == text.npos) return {};
	return text.substr(start, text.find_last_not_of(Blanks) - start + 1);
}

std::vector<std::string> Split(std::string_view text, std::string_view separator) {
	std::vector<std::string> pieces;
	// An empty separator splits nothing. There is at least one piece: "a,,b" gives "a", "" and
	// "b", and an empty text gives one empty piece.
	while (!separator.empty()) {
		const size_t end = text.find(separator);
		if (end == text.npos) break;
		pieces.emplace_back(text.substr(0, end));
		text.remove_prefix(end + separator.size());
	}
	pieces.emplace_back(text);
	return pieces;
}

std::string Join(const std::vector<std::string>& pieces, std::string_view separator) {
	std::string text;
	for (const std::string& piece : pieces) {
		// Compares addresses, not contents, so a later piece equal to the first still gets its
		// separator.
		if (&piece != &pieces.front()) text += separator;
		text += piece;
	}
	return text;
}

std::string Replace(std::string text, std::string_view what, std::string_view with) {
	// An empty `what` is found at every position, and the loop would never end.
	if (what.empty()) return text;
	// Goes on behind the inserted text: replacing "a" by "aa" ends, though the new text contains
	// "a" again.
	for (size_t i = text.find(what); i != text.npos; i = text.find(what, i + with.size()))
		text.replace(i, what.size(), with);
	return text;
}

std::string ReplaceWord(std::string_view text, std::string_view word, std::string_view with, bool ignoreCase) {
	std::string result;
	size_t done = 0;
	for (Match m = FindWord(text, 0, word, ignoreCase); m.start != text.npos;
		 m = FindWord(text, done, word, ignoreCase)) {
		// `done` counts in the source, which stays unchanged, so inserted text is neither searched
		// nor taken for a border.
		result.append(text, done, m.start - done).append(with);
		done = m.end;
	}
	return result.append(text, done);
}

bool ContainsWord(std::string_view text, std::string_view word, bool ignoreCase) {
	return FindWord(text, 0, word, ignoreCase).start != text.npos;
}

uint32_t NextCodePoint(std::string_view text, size_t& position) {
	// Behind the end it reads 0, which is no following byte, so a letter cut off by the end comes
	// out as broken.
	const auto byte = [&](size_t i) { return i < text.size() ? uint32_t(uint8_t(text[i])) : 0; };
	const uint32_t first = byte(position);
	// Moves one byte at first; only a complete, valid letter sets the longer step at the end.
	const size_t start = position++;
	if (first < 0x80) return first;

	const int following = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : 1;
	static constexpr uint32_t Smallest[] = {0, 0x80, 0x800, 0x10000}; // a longer form than needed is broken
	// 0x80 to 0xBF can only follow, 0xC0 and 0xC1 would begin a too long form of ASCII, and above
	// 0xF4 lies no code point.
	if (first < 0xC2 || first > 0xF4) return Broken;
	// Keeps the payload bits of the first byte. E2 82 AC: 0xE2 & 0x0F is 2, then 0x82, then
	// 0x20AC.
	uint32_t c = first & (0x3F >> following);
	for (int i = 1; i <= following; ++i) {
		const uint32_t next = byte(start + size_t(i));
		if ((next & 0xC0) != 0x80) return Broken;
		c = c << 6 | (next & 0x3F);
	}
	if (c < Smallest[following] || c > 0x10FFFF || (c >= 0xD800 && c < 0xE000)) return Broken;
	position = start + size_t(following) + 1;
	return c;
}

void AppendCodePoint(std::string& text, uint32_t c) {
	if (c > 0x10FFFF || (c >= 0xD800 && c < 0xE000)) c = Broken;
	if (c < 0x80) {
		text += char(c);
	} else if (c < 0x800) {
		text += {char(0xC0 | c >> 6), char(0x80 | (c & 0x3F))};
	} else if (c < 0x10000) {
		text += {char(0xE0 | c >> 12), char(0x80 | (c >> 6 & 0x3F)), char(0x80 | (c & 0x3F))};
	} else {
		text += {char(0xF0 | c >> 18), char(0x80 | (c >> 12 & 0x3F)), char(0x80 | (c >> 6 & 0x3F)),
				 char(0x80 | (c & 0x3F))};
	}
}

size_t CodePointCount(std::string_view text) {
	size_t count = 0;
	for (size_t i = 0; i < text.size(); ++count) NextCodePoint(text, i);
	return count;
}

std::string ValidUtf8(std::string_view text) {
	std::string result;
	// Only a first guess: each broken byte grows to the three bytes of U+FFFD.
	result.reserve(text.size());
	for (size_t i = 0; i < text.size();) AppendCodePoint(result, NextCodePoint(text, i));
	return result;
}

std::u16string ToUtf16(std::string_view text) {
	std::u16string result;
	result.reserve(text.size());
	for (size_t i = 0; i < text.size();) {
		const uint32_t c = NextCodePoint(text, i);
		// Two units for what lies above 0xFFFF; 0xD7C0 is 0xD800 less 0x10000 >> 10. U+1F600 gives
		// D83D and DE00.
		if (c >= 0x10000)
			result += {char16_t(0xD7C0 + (c >> 10)), char16_t(0xDC00 | (c & 0x3FF))};
		else
			result += char16_t(c);
	}
	return result;
}

std::string FromUtf16(std::u16string_view text) {
	std::string result;
	for (size_t i = 0; i < text.size(); ++i) {
		const uint32_t unit = text[i], next = i + 1 < text.size() ? text[i + 1] : 0;
		const bool isPair = (unit & 0xFC00) == 0xD800 && (next & 0xFC00) == 0xDC00;
		// A lone surrogate goes in as it is, and AppendCodePoint makes it U+FFFD.
		AppendCodePoint(result, isPair ? 0x10000 + ((unit & 0x3FF) << 10 | (next & 0x3FF)) : unit);
		i += isPair;
	}
	return result;
}

std::string WithoutTags(std::string_view text) { return Replace(std::string(text), "<", "‹"); }

} // namespace Torvella::Engine
