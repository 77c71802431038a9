/*
 * Turns a text with style tags into a list of characters that each carry their look. ReadTags
 * first collects whatever reads as a tag, lets Match pair the tags up, then walks the text once,
 * changing the look at paired tags and writing out everything else, unpaired tags included.
 */
#include "engine/text/tags.h"

#include <charconv>

#include "engine/core/text.h"

namespace Torvella::Engine {

namespace {

enum Kind { Bold, Italic, Tint, Size, KindCount };
constexpr std::string_view Names[KindCount] = {"b", "i", "color", "size"};

struct Tag {
	uint32_t from, to; // bytes, with the brackets
	Kind kind;
	bool closes = false;
	bool valid = false; // has its counterpart
	Colour colour;
	float size = 0;
};

bool ReadColour(std::string_view text, Colour& colour) {
	if (text.size() != 7 || text[0] != '#') return false;
	uint32_t rgb = 0;
	const auto [end, error] = std::from_chars(text.data() + 1, text.data() + 7, rgb, 16);
	colour = Colour::Hex(rgb);
	return error == std::errc() && end == text.data() + 7;
}

bool ReadSize(std::string_view text, float& size) {
	int number = 0;
	const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
	size = float(number);
	// The whole value must be used up: "12.5" stops at the point and is refused, as are 0 and
	// 1001.
	return error == std::errc() && end == text.data() + text.size() && number > 0 && number <= 1000;
}

/// The tag that begins at this bracket, if it is one of ours.
bool ReadTag(std::string_view text, size_t from, Tag& tag) {
	constexpr size_t Longest = 16; // "<color=#RRGGBB>" and a little
	const size_t end = text.substr(from, Longest).find('>');
	if (end == text.npos) return false;
	// `end` counts from the bracket: for "<b>" it is 2, so the inner part is 1 byte long and the
	// tag ends 3 bytes on.
	std::string_view inner = text.substr(from + 1, end - 1);
	tag = {};
	tag.from = uint32_t(from);
	tag.to = uint32_t(from + end + 1);
	if (inner.starts_with('/')) {
		tag.closes = true;
		inner.remove_prefix(1);
	}
	const size_t equals = inner.find('=');
	const std::string_view name = inner.substr(0, equals);
	const std::string_view value = equals == inner.npos ? std::string_view() : inner.substr(equals + 1);
	for (int kind = 0; kind < KindCount; ++kind) {
		if (name != Names[kind]) continue;
		tag.kind = Kind(kind);
		// Closing tags, bold and italic take no value, so "</size=3>" stays text.
		if (tag.closes || kind == Bold || kind == Italic) return equals == inner.npos;
		return kind == Tint ? ReadColour(value, tag.colour) : ReadSize(value, tag.size);
	}
	return false;
}

/// Finds each closing tag's opening one. What stands unclosed between them is no tag.
void Match(std::vector<Tag>& tags) {
	std::vector<Tag*> open;
	int openOf[KindCount] = {};
	for (Tag& tag : tags) {
		if (!tag.closes) {
			open.push_back(&tag);
			++openOf[tag.kind];
			continue;
		}
		// Also ensures that the loop below finds its tag before the stack runs empty. In
		// "<b><i>x</b></i>" the bold pair counts, while both italic tags stay text.
		if (openOf[tag.kind] == 0) continue;
		while (open.back()->kind != tag.kind) {
			--openOf[open.back()->kind];
			open.pop_back();
		}
		open.back()->valid = tag.valid = true;
		--openOf[tag.kind];
		open.pop_back();
	}
}

} // namespace

void ReadTags(std::string_view text, bool readTags, bool bold, bool italic, Colour colour,
			  std::vector<StyledCharacter>& out) {
	std::vector<Tag> tags;
	if (readTags)
		for (size_t at = text.find('<'); at != text.npos; at = text.find('<', at + 1))
			if (Tag tag; ReadTag(text, at, tag)) tags.push_back(tag);
	Match(tags);

	out.clear();
	std::vector<StyledCharacter> outer; // the looks to which closing tags return
	StyledCharacter look{0, 0, bold, italic, 0, colour};
	auto next = tags.begin();
	for (size_t at = 0; at < text.size();) {
		while (next != tags.end() && (next->from < at || !next->valid)) ++next;
		if (next != tags.end() && next->from == at) {
			if (next->closes) {
				// Never empty here: Match leaves only nested pairs valid, so each closing tag has
				// pushed its look before.
				look = outer.back();
				outer.pop_back();
			} else {
				outer.push_back(look);
				if (next->kind == Bold) look.bold = true;
				if (next->kind == Italic) look.italic = true;
				if (next->kind == Size) look.size = next->size;
				// Tags give no alpha, so the text's own is kept and faded text fades as a whole.
				if (next->kind == Tint) look.colour = next->colour.WithAlpha(colour.a);
			}
			at = next->to;
			continue;
		}
		// Taken before NextCodePoint moves `at` on. In "a<b>c</b>" the sources are 0 and 4.
		look.source = uint32_t(at);
		look.codePoint = NextCodePoint(text, at);
		out.push_back(look);
	}
}

} // namespace Torvella::Engine
