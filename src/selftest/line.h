#pragma once

#include <string>
#include <string_view>
#include <type_traits>

namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

/// What a report shows between its words.
class Shown {
public:
	template <class T>
	requires std::is_arithmetic_v<T> Shown(T number)
		: kind(std::is_same_v<T, bool> ? Kind::Truth
			   : std::is_integral_v<T> ? Kind::Whole
									   : Kind::Number),
		  value(double(number)) {}
	Shown(std::string_view text) : text(text) {}
	Shown(const std::string& text) : text(text) {}
	Shown(const char* text) : text(text) {}

	std::string As(std::string_view pattern) const;

private:
	enum class Kind { Text, Truth, Whole, Number } kind = Kind::Text;
	double value = 0;
	std::string_view text;
};

std::string FillLine(std::string_view words, std::initializer_list<Shown> values);

/// A line with its figures: `Line("{} in {0.0} s", name, time)`. In braces stands how a number is written, with "it"
/// before it for the player's form, "{it 0.0}"; empty braces show numbers and texts as they are, and "True" or "False".
template <class... T>
std::string Line(std::string_view words, const T&... values) {
	return FillLine(words, {Shown(values)...});
}

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
