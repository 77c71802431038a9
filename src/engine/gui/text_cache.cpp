/*
 * Remembers widths, heights and finished layouts, so that repeated passes do not measure the same
 * text again. Each entry belongs to one text and style without its colour, and fills its parts
 * only when they are asked for. A returned layout stays valid until its entry is computed anew,
 * replaced or forgotten.
 */
#include "engine/gui/text_cache.h"

#include "engine/core/clock.h"

namespace Torvella::Engine::Gui::TextCache {

namespace {

constexpr int64_t KeptFrames = 60;
constexpr Colour OwnColour{-1, -1, -1};

struct Entry {
	std::string text;
	TextStyle style;
	int64_t usedFrame = 0;
	float width = -1;                    // preferred
	// NAN equals nothing, not even itself, so the first request always measures.
	float heightWidth = NAN, height = 0; // `height` belongs to this width
	Vec2 layoutSize{NAN};
	float layoutScale = 0;
	TextLayout layout;
};
std::unordered_map<size_t, Entry>& Entries() {
	static auto& entries = *new std::unordered_map<size_t, Entry>;
	return entries;
}

Entry& Find(std::string_view text, TextStyle style) {
	style.colour = OwnColour;
	const size_t look = std::hash<float>()(style.size) * 31 + size_t(style.anchor) * 4 + style.bold * 2 + style.wrap;
	Entry& entry = Entries()[std::hash<std::string_view>()(text) ^ look * 0x9E3779B97F4A7C15u];
	// Two texts can share a hash. The newer one then takes over the entry, and clearing it keeps
	// old measurements from being returned for the wrong text.
	if (entry.text != text || entry.style != style) {
		entry = {};
		entry.text = text;
		entry.style = style;
	}
	entry.usedFrame = Clock::FrameCount();
	return entry;
}

} // namespace

float Width(std::string_view text, const TextStyle& style) {
	Entry& entry = Find(text, style);
	if (entry.width < 0) entry.width = PreferredWidth(text, style);
	return entry.width;
}

float Height(std::string_view text, float width, const TextStyle& style) {
	Entry& entry = Find(text, style);
	if (entry.heightWidth != width) {
		entry.heightWidth = width;
		entry.height = PreferredHeight(text, width, style);
	}
	return entry.height;
}

const TextLayout& Layout(std::string_view text, Vec2 size, const TextStyle& style, float scale) {
	scale = std::max(scale, 0.01f); // of a window without size
	Entry& entry = Find(text, style);
	const bool known = entry.layoutSize == size && entry.layoutScale == scale;
	// A changed atlas makes the stored glyph places useless, even when size and scale are the
	// same.
	if (!known || entry.layout.atlasVersion != GlyphAtlas::Version()) {
		entry.layoutSize = size;
		entry.layoutScale = scale;
		// Uses the entry's style with its negative marker colour, not the caller's, so one layout
		// serves all colours.
		entry.layout = LayOutText(text, size, entry.style, scale);
	}
	return entry.layout;
}

void ForgetOld() {
	const int64_t now = Clock::FrameCount();
	if (now % KeptFrames) return;
	// In frame 120, entries last used in frame 59 go and those of frame 60 stay.
	std::erase_if(Entries(), [now](const auto& entry) { return std::abs(now - entry.second.usedFrame) > KeptFrames; });
}

} // namespace Torvella::Engine::Gui::TextCache
