/*
 * Fills the braces of a pattern with values from left to right, each written by its kind. Only
 * floating-point numbers heed what stands in the braces.
 */
#include "selftest/line.h"

#include "engine/core/format.h"

namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

using Engine::Culture;

std::string Shown::As(std::string_view pattern) const {
	if (kind == Kind::Text) return std::string(text);
	if (kind == Kind::Truth) return value != 0 ? "True" : "False";
	if (kind == Kind::Whole) return std::to_string((long long)(value));
	if (pattern.empty()) pattern = "0.######"; // what a float holds, without its rounding
	const bool italian = pattern.starts_with("it ");
	if (italian) pattern.remove_prefix(3);
	return Engine::Number(float(value), pattern, italian ? Culture::Italian : Culture::Invariant);
}

std::string FillLine(std::string_view words, std::initializer_list<Shown> values) {
	std::string line;
	for (const Shown& value : values) {
		// Cuts "a {0.0} s" into "a ", the pattern "0.0" and the rest " s". The words need one pair
		// of braces for each value.
		const size_t open = words.find('{'), close = words.find('}', open);
		line += words.substr(0, open);
		line += value.As(words.substr(open + 1, close - open - 1));
		words.remove_prefix(close + 1);
	}
	return line.append(words);
}

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
