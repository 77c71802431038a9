#include "online/reply.h"

#include "engine/core/text.h"

namespace Torvella::Cloud {

JsonValue FirstOf(std::string_view body) {
	JsonValue reply = MiniJson::Parse(body).value_or(JsonValue{});
	return reply.Items().empty() ? reply : reply.Items().front();
}

std::string Cut(std::string_view text, size_t units) {
	if (text.size() <= units) return std::string(text); // no character has fewer bytes than units
	return Engine::FromUtf16(Engine::ToUtf16(text.substr(0, units * 4)).substr(0, units));
}

std::string Guest(std::string_view text) {
	constexpr size_t Longest = 80;
	return Engine::WithoutTags(Engine::Replace(Cut(text, Longest), "\n", " "));
}

} // namespace Torvella::Cloud
