#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

/// Helpers for UTF-8 text. Letters with accents have upper and lower case; order is ordinal (by code point).
namespace Torvella::Engine {

std::string Lower(std::string_view text);
std::string Upper(std::string_view text);
bool EqualsIgnoreCase(std::string_view a, std::string_view b);
bool ContainsIgnoreCase(std::string_view text, std::string_view part);
bool LessIgnoreCase(std::string_view a, std::string_view b); // ordinal after upper case
inline bool Contains(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }

std::string_view Trim(std::string_view text);                                      // white space at both ends
std::vector<std::string> Split(std::string_view text, std::string_view separator); // keeps empty pieces
std::string Join(const std::vector<std::string>& pieces, std::string_view separator);
std::string Replace(std::string text, std::string_view what, std::string_view with); // every occurrence

/// Replaces `word` where no ASCII letter, digit or underscore touches it.
std::string ReplaceWord(std::string_view text, std::string_view word, std::string_view with, bool ignoreCase = false);
/// Does `word` stand in the text with no ASCII letter, digit or underscore touching it?
bool ContainsWord(std::string_view text, std::string_view word, bool ignoreCase = false);

/// Reads one code point at `position` and moves behind it. Broken bytes read as U+FFFD, one byte each.
uint32_t NextCodePoint(std::string_view text, size_t& position);
void AppendCodePoint(std::string& text, uint32_t codePoint);
size_t CodePointCount(std::string_view text);
/// The same text with every broken byte replaced by U+FFFD.
std::string ValidUtf8(std::string_view text);
std::u16string ToUtf16(std::string_view text);
std::string FromUtf16(std::u16string_view text); // lone surrogates become U+FFFD

/// Player texts from elsewhere, made harmless for labels that read tags: every '<' becomes the look-alike U+2039 ('‹').
std::string WithoutTags(std::string_view text);

} // namespace Torvella::Engine
