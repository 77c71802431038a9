#include "engine/text/glyph_atlas.h"

#include "engine/core/loop.h"
#include "engine/render/card/texture_card.h"

namespace Torvella::Engine::GlyphAtlas {

namespace {

constexpr int PageSize = 1024;        // pixels, both ways
constexpr size_t MaxPages = 12;       // beyond this the atlas is emptied: most of it is old window sizes by then
constexpr float MaxPixelsPerEm = 400; // larger text is drawn larger than its pixels
constexpr int WhiteSpot = 4;          // pixels, in the corner of page 0

struct PageData {
	TexturePtr texture; // null until it is asked for
	Bytes pixels;       // white with the shapes in alpha, rows from the bottom
	TextUse use;
	int x = 0, y = 0, rowHeight = 0;    // where the next glyph goes
	int changedFrom = 0, changedTo = 0; // rows with glyphs that the texture lacks
};

struct Key {
	uint64_t glyph, look;
	bool operator==(const Key&) const = default;
};
struct KeyHash {
	size_t operator()(const Key& key) const {
		return (key.glyph * 0x9E3779B97F4A7C15u) ^ (key.look * 0xC2B2AE3D27D4EB4Fu);
	}
};

struct Atlas {
	std::vector<PageData> pages;
	std::unordered_map<Key, Entry, KeyHash> entries;
	uint32_t version = 1;
};
Atlas& TheAtlas() {
	static Atlas& atlas = *new Atlas;
	return atlas;
}

int AddPage(TextUse use) {
	std::vector<PageData>& pages = TheAtlas().pages;
	PageData& page = pages.emplace_back();
	page.use = use;
	page.pixels.resize(size_t(PageSize) * PageSize * 4);
	for (size_t i = 0; i < page.pixels.size(); i += 4) page.pixels[i] = page.pixels[i + 1] = page.pixels[i + 2] = 255;
	return int(pages.size()) - 1;
}

/// Between two frames, when nobody holds a half-made layout.
void EmptyWhenFull() {
	Atlas& atlas = TheAtlas();
	if (atlas.pages.size() <= MaxPages) return;
	atlas.pages.clear(); // what was drawn with them keeps its textures
	atlas.entries.clear();
	++atlas.version;
}

/// Page 0 always exists, with its white spot.
void EnsureFirstPage() {
	static const int joined = Loop::BeforeInput.Add(EmptyWhenFull);
	(void)joined;
	if (!TheAtlas().pages.empty()) return;
	PageData& page = TheAtlas().pages[size_t(AddPage(TextUse::Screen))];
	for (int y = 0; y < WhiteSpot; ++y)
		for (int x = 0; x < WhiteSpot; ++x) page.pixels[size_t(y * PageSize + x) * 4 + 3] = 255;
	page.x = WhiteSpot + 1;
	page.rowHeight = WhiteSpot + 1;
}

/// Takes room on the last page of that use; false when it is full.
bool Reserve(PageData& page, int width, int height, int gap) {
	if (page.x + width + gap > PageSize) {
		page.x = 0;
		page.y += page.rowHeight;
		page.rowHeight = 0;
	}
	if (page.y + height + gap > PageSize) return false;
	page.rowHeight = std::max(page.rowHeight, height + gap);
	return true;
}

void Place(Entry& entry, const Typeface::Picture& picture, TextUse use) {
	EnsureFirstPage();
	const int gap = use == TextUse::World ? 8 : 1; // smaller copies of a page must not run glyphs into each other
	std::vector<PageData>& pages = TheAtlas().pages;
	int number = int(pages.size()) - 1;
	while (number >= 0 && pages[size_t(number)].use != use) --number;
	if (number < 0 || !Reserve(pages[size_t(number)], picture.width, picture.height, gap)) {
		number = AddPage(use);
		if (!Reserve(pages[size_t(number)], picture.width, picture.height, gap)) return;
	}
	PageData& page = pages[size_t(number)];
	for (int y = 0; y < picture.height; ++y) {
		const uint8_t* from = picture.coverage.data() + size_t(picture.height - 1 - y) * size_t(picture.width);
		uint8_t* to = page.pixels.data() + (size_t(page.y + y) * PageSize + size_t(page.x)) * 4 + 3;
		for (int x = 0; x < picture.width; ++x) to[x * 4] = from[x];
	}
	entry.page = number;
	entry.uvMin = Vec2(page.x, page.y) / float(PageSize);
	entry.uvMax = Vec2(page.x + picture.width, page.y + picture.height) / float(PageSize);
	page.x += picture.width + gap;
	page.changedFrom = page.changedTo > 0 ? std::min(page.changedFrom, page.y) : page.y;
	page.changedTo = std::max(page.changedTo, page.y + picture.height);
}

} // namespace

int Phases(float pixelsPerEm) { return pixelsPerEm <= 24 ? 4 : pixelsPerEm <= 48 ? 2 : 1; }

const Entry& Get(const Typeface::Glyph& glyph, float pixelsPerEm, int phase, TextUse use) {
	const uint64_t eighths = uint64_t(std::lround(std::clamp(pixelsPerEm, 1.f, MaxPixelsPerEm) * 8));
	const Key key{uint64_t(glyph.face) << 32 | glyph.index,
				  eighths << 8 | uint64_t(phase) << 1 | (use == TextUse::World ? 1 : 0)};
	auto [found, isNew] = TheAtlas().entries.try_emplace(key);
	Entry& entry = found->second;
	if (!isNew) return entry;

	entry.pixelsPerEm = float(eighths) / 8;
	const float shift = float(phase) / float(Phases(entry.pixelsPerEm));
	const Typeface::Picture picture = Typeface::Draw(glyph, entry.pixelsPerEm, shift, use == TextUse::Screen);
	entry.left = picture.left;
	entry.top = picture.top;
	entry.width = picture.width;
	entry.height = picture.height;
	if (picture.width > 0 && picture.height > 0) Place(entry, picture, use);
	return entry;
}

TexturePtr Page(int number) {
	EnsureFirstPage();
	Atlas& atlas = TheAtlas();
	if (number < 0 || size_t(number) >= atlas.pages.size()) return nullptr;
	PageData& page = atlas.pages[size_t(number)];
	if (!page.texture) {
		Texture::Options options = Texture::ForScreen;
		if (page.use == TextUse::World) options = {true, true, Texture::Wrap::Clamp, Texture::Filter::Trilinear, 8};
		page.texture = Texture::Create("Glyphs " + std::to_string(number), PageSize, PageSize, page.pixels, options);
		page.changedTo = 0;
	}
	return page.texture;
}

Vec2 WhiteUv() {
	EnsureFirstPage();
	return Vec2(0.5f * WhiteSpot / PageSize);
}

uint32_t Version() { return TheAtlas().version; }

void Upload() {
	for (PageData& page : TheAtlas().pages) {
		if (!page.texture || page.changedTo == 0) continue;
		constexpr size_t Row = size_t(PageSize) * 4; // bytes; a whole page would hold the frame up
		const ByteView rows =
			ByteView(page.pixels)
				.subspan(size_t(page.changedFrom) * Row, size_t(page.changedTo - page.changedFrom) * Row);
		page.texture->OnCard().UpdateRows(page.changedFrom, rows);
		page.changedTo = 0;
	}
}

} // namespace Torvella::Engine::GlyphAtlas
