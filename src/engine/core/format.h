#pragma once

#include <optional>
#include <string>
#include <string_view>

/// Numbers as text. The process itself runs without a locale; the Italian form (decimal comma, point for thousands) is
/// for what the player reads, the invariant one for data, keys and logs.
namespace Torvella::Engine {

enum class Culture { Italian, Invariant };

/// Patterns: "0", "0.0", "0.00", "0.000" fixed decimals; "0.#", "0.##", "0.0#" optional ones; "#,0" and "N0" grouped by
/// thousands; "00" padded. Halves round away from zero, after seven significant digits for a float.
std::string Number(float value, std::string_view pattern = "0.##", Culture culture = Culture::Italian);
std::string Number(double value, std::string_view pattern = "0.##", Culture culture = Culture::Italian);
std::string Number(int value, std::string_view pattern = "0", Culture culture = Culture::Italian);
std::string Number(long long value, std::string_view pattern = "0", Culture culture = Culture::Italian);

/// The shortest text that reads back as the same number: "0.1", "1E+30" style never appears below 1e16.
std::string ShortestText(float value);
std::string ShortestText(double value);

/// The whole text as a number with a decimal point, blanks around it allowed; nothing when it is anything else.
std::optional<float> ParseFloat(std::string_view text);
std::optional<double> ParseDouble(std::string_view text);
std::optional<int> ParseInt(std::string_view text);
std::optional<long long> ParseLong(std::string_view text);

} // namespace Torvella::Engine
