/*
 * Turns numbers into text by pattern and culture, and text back into numbers. Every patterned
 * number first becomes a Decimal: reals through ToDecimal, with a fixed count of significant
 * digits, and integers straight from their digits. Format then picks the pattern, rounds the
 * digits and writes them out, so the rounding is done on decimal digits and not in binary.
 * ShortestText and the parsers bypass all this and rely on to_chars and from_chars, which ignore
 * the locale.
 */
#include "engine/core/format.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "engine/core/text.h"

namespace Torvella::Engine {

namespace {

/// A number as its decimal digits: 0.d1 d2 d3 … · 10^point.
struct Decimal {
	bool negative = false;
	std::string digits;
	int point = 0;

	// Places outside the stored digits read as 0, which pads numbers on both sides without special
	// cases.
	int DigitAt(int place) const { return place >= 0 && place < int(digits.size()) ? digits[size_t(place)] - '0' : 0; }
	bool IsZero() const { return digits.find_first_not_of('0') == digits.npos; }

	/// Keeps `decimals` places behind the point, halves away from zero.
	void RoundTo(int decimals) {
		// Index of the first digit to drop. 2.345 is "2345" with point 1; for two decimals `kept`
		// is 3, the 5 there rounds up, and "235" remains. A negative index reads as 0, so 0.004 at
		// one decimal becomes zero.
		const int kept = point + decimals;
		if (kept >= int(digits.size())) return;
		const bool up = DigitAt(kept) >= 5;
		digits.resize(size_t(std::max(kept, 0)));
		if (!up) return;
		size_t i = digits.size();
		while (i > 0 && digits[i - 1] == '9') digits[--i] = '0';
		if (i > 0) {
			++digits[i - 1];
		} else { // 9.99 became 10.0; or 0.5 became 1
			digits.insert(digits.begin(), '1');
			++point;
		}
	}
};

/// Seven significant digits of a float, fifteen of a double: 1.15f is then 1.15 and not 1.14999998.
Decimal ToDecimal(double value, int significantDigits) {
	char text[40];
	const auto end =
		std::to_chars(text, std::end(text), std::abs(value), std::chars_format::scientific, significantDigits - 1);
	const std::string_view written(text, size_t(end.ptr - text)); // d.dddddde+dd
	const size_t exponentAt = written.find('e');
	int exponent = 0;
	// from_chars refuses a leading '+', so it is skipped; a '-' is left for it to read.
	std::from_chars(text + exponentAt + (written[exponentAt + 1] == '+' ? 2 : 1), end.ptr, exponent);
	// 1.15f is written "1.150000e+00" and gives digits "1150000". The exponent grows by one
	// because the point stands before the first digit here, not after it.
	return {value < 0, std::string(1, written[0]).append(written.substr(2, exponentAt - 2)), exponent + 1};
}

struct Pattern {
	std::string_view before, after; // texts around the number, such as a plus sign
	int wholeDigits = 0;            // at least
	int minDecimals = 0, maxDecimals = 0;
	bool grouped = false;
};

Pattern ParsePattern(std::string_view text) {
	Pattern pattern;
	if (text.starts_with('N')) {
		pattern.wholeDigits = 1;
		pattern.grouped = true;
		// A bare "N" leaves the count at 0 and so means "N0".
		std::from_chars(text.data() + 1, text.data() + text.size(), pattern.minDecimals);
		pattern.maxDecimals = pattern.minDecimals;
		return pattern;
	}
	const size_t start = std::min(text.find_first_of("0#.,"), text.size());
	// Without any placeholder find_last_of gives npos, which wraps to 0 when 1 is added; `end` is
	// then `start`, and the whole text goes into `before`.
	const size_t end = std::max(text.find_last_of("0#.,") + 1, start);
	pattern.before = text.substr(0, start);
	pattern.after = text.substr(end);
	bool behindPoint = false;
	for (char c : text.substr(start, end - start)) {
		if (c == '.')
			behindPoint = true;
		else if (c == ',')
			pattern.grouped = true;
		else if (behindPoint) {
			++pattern.maxDecimals;
			// The last '0' sets the minimum, so "0.0##" asks for one to three decimals.
			if (c == '0') pattern.minDecimals = pattern.maxDecimals;
		} else if (c == '0')
			++pattern.wholeDigits;
	}
	return pattern;
}

std::string Format(Decimal number, std::string_view patternText, Culture culture) {
	// "+0.0;-0.0": the second pattern is for negative numbers and brings its own sign.
	const size_t semicolon = patternText.find(';');
	const bool ownSign = number.negative && semicolon != patternText.npos;
	const Pattern pattern =
		ParsePattern(ownSign ? patternText.substr(semicolon + 1) : patternText.substr(0, semicolon));

	number.RoundTo(pattern.maxDecimals);
	// Tested only after rounding, since a small number may have become zero: -0.04 with
	// "+0.0;-0.0" starts again as a plain zero and gives "+0.0".
	if (number.IsZero()) {
		if (number.negative) return Format({}, patternText, culture); // there is no "-0"
		// An integer 0 comes with point 1; resetting it leaves the whole digits to the pattern, so
		// "#" writes none.
		number.point = 0;
	}

	const bool italian = culture == Culture::Italian;
	std::string text;
	if (number.negative && !ownSign) text += '-';
	text += pattern.before;
	// 7 with "000" has point 1 but `whole` 3, and the missing places read as 0: "007".
	const int whole = std::max(number.point, pattern.wholeDigits);
	for (int left = whole; left > 0; --left) { // `left` digits up to the point
		text += char('0' + number.DigitAt(number.point - left));
		// A separator follows when a multiple of three digits remains: 1234567 gives "1,234,567",
		// or "1.234.567" in Italian.
		if (pattern.grouped && left > 1 && left % 3 == 1) text += italian ? '.' : ',';
	}
	int decimals = pattern.maxDecimals;
	while (decimals > pattern.minDecimals && number.DigitAt(number.point + decimals - 1) == 0) --decimals;
	if (decimals > 0) text += italian ? ',' : '.';
	for (int i = 0; i < decimals; ++i) text += char('0' + number.DigitAt(number.point + i));
	return text.append(pattern.after);
}

std::string FormatReal(double value, int significantDigits, std::string_view pattern, Culture culture) {
	if (std::isnan(value)) return "NaN";
	if (std::isinf(value)) return value < 0 ? "-∞" : "∞";
	return Format(ToDecimal(value, significantDigits), pattern, culture);
}

template <class T>
std::string Shortest(T value) {
	// Also catches negative zero, which would otherwise be written "-0".
	if (value == 0) return "0";
	if (std::isnan(value)) return "NaN";
	if (std::isinf(value)) return value < 0 ? "-Infinity" : "Infinity";
	char text[400]; // the smallest double has 324 decimals
	const auto form = std::abs(value) < T(1e16) ? std::chars_format::fixed : std::chars_format::scientific;
	// Only the scientific form has a letter to raise: 1e16 becomes "1E+16".
	return Upper({text, std::to_chars(text, std::end(text), value, form).ptr});
}

template <class T>
std::optional<T> Parse(std::string_view text) {
	text = Trim(text);
	// from_chars takes no '+', so one is dropped; "+-5" keeps its plus and therefore fails.
	if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
	T value{};
	const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
	// The whole text must be a number in range: "12px", an empty text and 3000000000 as an int all
	// give nothing.
	if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
	// from_chars accepts "inf" and "nan"; they are refused here.
	if constexpr (std::is_floating_point_v<T>)
		if (!std::isfinite(value)) return std::nullopt;
	return value;
}

} // namespace

std::string Number(float value, std::string_view pattern, Culture culture) {
	return FormatReal(value, 7, pattern, culture);
}
std::string Number(double value, std::string_view pattern, Culture culture) {
	return FormatReal(value, 15, pattern, culture);
}
std::string Number(int value, std::string_view pattern, Culture culture) {
	return Number(static_cast<long long>(value), pattern, culture);
}
std::string Number(long long value, std::string_view pattern, Culture culture) {
	std::string digits = std::to_string(value);
	// Dropping the sign from the text avoids negating the value, which would overflow for the
	// smallest long long.
	if (value < 0) digits.erase(0, 1);
	const int point = int(digits.size());
	return Format({value < 0, std::move(digits), point}, pattern, culture);
}

std::string ShortestText(float value) { return Shortest(value); }
std::string ShortestText(double value) { return Shortest(value); }

std::optional<float> ParseFloat(std::string_view text) { return Parse<float>(text); }
std::optional<double> ParseDouble(std::string_view text) { return Parse<double>(text); }
std::optional<int> ParseInt(std::string_view text) { return Parse<int>(text); }
std::optional<long long> ParseLong(std::string_view text) { return Parse<long long>(text); }

} // namespace Torvella::Engine
