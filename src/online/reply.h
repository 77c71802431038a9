#pragma once

#include <ctime>
#include <optional>
#include <string>
#include <string_view>

#include "data/online/mini_json.h"

/// What the online folder's parts share for reading replies and showing other people's texts.
namespace Torvella::Cloud {

/// A function's reply: the value itself, or the first of a list. None when it can't be read.
JsonValue FirstOf(std::string_view body);

/// With `CloudApi::NetError` only the reply may be lost: the back end may have done what it was asked for.
inline constexpr std::string_view ReplyLost = "Collegamento interrotto: guarda nell'elenco com'è andata.";
/// The same of a listing, where its list is not on screen.
inline constexpr std::string_view ListingReplyLost =
	"Collegamento interrotto: guarda nel Marketplace, in I MIEI ANNUNCI, com'è andata.";

/// The first `units` characters, as the back end counts them (UTF-16).
std::string Cut(std::string_view text, size_t units);

/// Another player's text for one of our sentences: short, on one line, without tags.
std::string Guest(std::string_view text);

/// The player's own time at "2026-05-10T18:30:00+02:00" and its shorter forms; without a zone that is UTC.
std::optional<std::tm> LocalTime(const std::string& text);
std::string ClockText(const std::tm& time); // "18:30"

} // namespace Torvella::Cloud
