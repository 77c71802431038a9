/*
 * Turns server replies into values and texts for the screen: the first record of a body, texts cut
 * to a length, and times moved to the local zone.
 */
#include "online/reply.h"

#include <chrono>

#include "engine/core/text.h"

namespace Torvella::Cloud {

JsonValue FirstOf(std::string_view body) {
	JsonValue reply = MiniJson::Parse(body).value_or(JsonValue{});
	// With no items the parsed value itself comes back; for a body that cannot be parsed that is
	// an empty one.
	return reply.Items().empty() ? reply : reply.Items().front();
}

std::string Cut(std::string_view text, size_t units) {
	if (text.size() <= units) return std::string(text); // no character has fewer bytes than units
	// A UTF-16 unit stands for at most 3 bytes of UTF-8, so 4 per unit hold enough text, and a
	// character split by the byte cut lies past the limit.
	return Engine::FromUtf16(Engine::ToUtf16(text.substr(0, units * 4)).substr(0, units));
}

std::string Guest(std::string_view text) {
	constexpr size_t Longest = 80;
	return Engine::WithoutTags(Engine::Replace(Cut(text, Longest), "\n", " "));
}

/// UTC seconds of "2026-05-10T18:30:00+02:00" and its shorter forms; without a zone it is UTC.
static std::optional<std::time_t> ReadTime(const std::string& text) {
	int year = 0, month = 0, day = 0, hour = 0, minute = 0, read = 0;
	if (std::sscanf(text.c_str(), "%4d-%2d-%2d%*1[T ]%2d:%2d%n", &year, &month, &day, &hour, &minute, &read) != 5)
		return std::nullopt;
	const std::chrono::year_month_day date{std::chrono::year(year), std::chrono::month(unsigned(month)),
										   std::chrono::day(unsigned(day))};
	if (!date.ok() || hour < 0 || hour > 23 || minute < 0 || minute > 59) return std::nullopt;
	// Starts after the minutes, so the hyphens of the date are not taken for the sign of a zone.
	// Seconds are dropped.
	const std::string_view rest = std::string_view(text).substr(size_t(read));
	int offset = 0; // minutes east of Greenwich
	if (const size_t sign = rest.find_first_of("+-"); sign != std::string_view::npos) {
		int hours = 0, minutes = 0;
		std::sscanf(std::string(rest.substr(sign + 1)).c_str(), "%2d%*1[:]%2d", &hours, &minutes);
		offset = (rest[sign] == '-' ? -1 : 1) * (hours * 60 + minutes);
	}
	// 18:30+02:00 has offset 120 and gives 16:30 UTC; 01:00+02:00 becomes 23:00 of the day before.
	const auto time = std::chrono::sys_days(date) + std::chrono::hours(hour) + std::chrono::minutes(minute - offset);
	return std::chrono::system_clock::to_time_t(time);
}

std::optional<std::tm> LocalTime(const std::string& text) {
	const auto utc = ReadTime(text);
	std::tm local{};
	if (!utc || !localtime_r(&*utc, &local)) return std::nullopt;
	return local;
}

std::string ClockText(const std::tm& time) {
	char text[8];
	std::strftime(text, sizeof text, "%H:%M", &time);
	return text;
}

} // namespace Torvella::Cloud
