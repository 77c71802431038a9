#include "engine/text/typeface.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include <hb.h>

#include "engine/core/files.h"
#include "engine/core/log.h"
#include "engine/core/resources.h"

namespace Torvella::Engine::Typeface {

namespace {

constexpr double Slant = 0.2; // of an upright font that stands in for an italic one

// clang-format off
struct FontFile {
	const char* name;
	bool slanted; // drawn leaning
};
/// Regular, bold, italic, bold italic; then the same of the font behind it.
constexpr int Styles = 4;
constexpr FontFile Files[2 * Styles] = {
	{"Inter-Regular.otf", false}, {"Inter-SemiBold.otf",  false}, {"Inter-Italic.otf", false}, {"Inter-SemiBoldItalic.otf", false},
	{"DejaVuSans.ttf",    false}, {"DejaVuSans-Bold.ttf", false}, {"DejaVuSans.ttf",   true},  {"DejaVuSans-Bold.ttf",  true},
};
// clang-format on

struct Face {
	Bytes file; // which both libraries read from here: they open files only by names in the system's old letters
	FT_Face font = nullptr;
	hb_font_t* shaper = nullptr;
	std::unordered_map<uint32_t, Glyph> found;   // by code point
	std::unordered_map<uint64_t, float> kerning; // by both glyphs
};

class Library {
public:
	Library() {
		if (FT_Init_FreeType(&library)) {
			Log::Error("[Font] FreeType does not start: no text is shown");
			return;
		}
		for (int i = 0; i < 2 * Styles; ++i) Open(i, Resources::Folder() / "Fonts" / Files[i].name);
	}

	Face& Get(int face) { return faces[face]; }

private:
	void Open(int i, const std::filesystem::path& path) {
		Bytes& file = faces[i].file = Engine::Files::TryReadBytes(path).value_or(Bytes());
		FT_Face font = nullptr;
		if (FT_New_Memory_Face(library, file.data(), FT_Long(file.size()), 0, &font) || !FT_IS_SCALABLE(font)) {
			Log::Warning("[Font] " + path.string() + " can't be read");
			if (font) FT_Done_Face(font);
			return;
		}
		faces[i].font = font;
		hb_blob_t* blob = hb_blob_create(reinterpret_cast<const char*>(file.data()), unsigned(file.size()),
										 HB_MEMORY_MODE_READONLY, nullptr, nullptr);
		hb_face_t* tables = hb_face_create(blob, 0);
		faces[i].shaper = hb_font_create(tables); // measures in the font's own units
		hb_face_destroy(tables);
		hb_blob_destroy(blob);
	}

	FT_Library library = nullptr;
	std::array<Face, 2 * Styles> faces;
};

/// Opened with the first text and kept for good.
Library& Fonts() {
	static Library& library = *new Library;
	return library;
}

/// The first of a style's fonts that has the character; else the first that is there, for its empty box.
Glyph Search(uint32_t codePoint, int style) {
	int any = -1;
	for (int face : {style, style + Styles, Styles, 0}) {
		const FT_Face font = Fonts().Get(face).font;
		if (!font) continue;
		if (any < 0) any = face;
		if (const FT_UInt index = FT_Get_Char_Index(font, codePoint)) return {codePoint, face, index, 0};
	}
	return {codePoint, std::max(any, 0), 0, 0};
}

/// Sets the two characters side by side with nothing but kerning, and sees by how much they differ from their advances.
float MeasureKerning(const Face& face, const Glyph& first, const Glyph& second) {
	const uint32_t text[] = {first.codePoint, second.codePoint};
	hb_buffer_t* pair = hb_buffer_create();
	hb_buffer_add_codepoints(pair, text, 2, 0, 2);
	hb_buffer_set_direction(pair, HB_DIRECTION_LTR);
	hb_buffer_set_script(pair, HB_SCRIPT_LATIN);
	static constexpr hb_feature_t Plain[] = {
		{HB_TAG('l', 'i', 'g', 'a'), 0, 0, unsigned(-1)},
		{HB_TAG('c', 'l', 'i', 'g'), 0, 0, unsigned(-1)},
		{HB_TAG('c', 'a', 'l', 't'), 0, 0, unsigned(-1)},
		{HB_TAG('c', 'c', 'm', 'p'), 0, 0, unsigned(-1)},
	};
	hb_shape(face.shaper, pair, Plain, std::size(Plain));
	unsigned count = 0;
	const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(pair, &count);
	int difference = 0;
	if (count == 2)
		difference = positions[0].x_advance + positions[1].x_advance -
					 hb_font_get_glyph_h_advance(face.shaper, first.index) -
					 hb_font_get_glyph_h_advance(face.shaper, second.index);
	hb_buffer_destroy(pair);
	return float(difference) / float(face.font->units_per_EM);
}

} // namespace

Glyph Find(uint32_t codePoint, bool bold, bool italic) {
	const int style = (bold ? 1 : 0) + (italic ? 2 : 0);
	auto [entry, isNew] = Fonts().Get(style).found.try_emplace(codePoint);
	if (!isNew) return entry->second;
	Glyph glyph = Search(codePoint, style);
	const FT_Face font = Fonts().Get(glyph.face).font;
	if (font && !FT_Load_Glyph(font, glyph.index, FT_LOAD_NO_SCALE))
		glyph.advance = float(font->glyph->metrics.horiAdvance) / float(font->units_per_EM);
	return entry->second = glyph;
}

float Kerning(const Glyph& first, const Glyph& second) {
	if (first.face != second.face) return 0;
	Face& face = Fonts().Get(first.face);
	if (!face.shaper) return 0;
	auto [entry, isNew] = face.kerning.try_emplace(uint64_t(first.codePoint) << 32 | second.codePoint);
	if (isNew) entry->second = MeasureKerning(face, first, second);
	return entry->second;
}

Picture Draw(const Glyph& glyph, float pixelsPerEm, float shift, bool hinted) {
	Picture picture;
	const FT_Face font = Fonts().Get(glyph.face).font;
	if (!font || FT_Set_Char_Size(font, 0, FT_F26Dot6(std::lround(pixelsPerEm * 64)), 72, 72)) return picture;
	const FT_Int32 flags = FT_LOAD_NO_BITMAP | (hinted ? FT_LOAD_TARGET_LIGHT : FT_LOAD_NO_HINTING);
	if (FT_Load_Glyph(font, glyph.index, flags)) return picture;
	FT_GlyphSlot slot = font->glyph;
	if (slot->format != FT_GLYPH_FORMAT_OUTLINE) return picture;
	if (Files[glyph.face].slanted) {
		const FT_Matrix lean{0x10000, FT_Fixed(Slant * 0x10000), 0, 0x10000};
		FT_Outline_Transform(&slot->outline, &lean);
	}
	FT_Outline_Translate(&slot->outline, FT_Pos(std::lround(shift * 64)), 0);
	if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL)) return picture;

	const FT_Bitmap& bitmap = slot->bitmap;
	picture.width = int(bitmap.width);
	picture.height = int(bitmap.rows);
	picture.left = slot->bitmap_left;
	picture.top = slot->bitmap_top;
	picture.coverage.resize(size_t(bitmap.width) * bitmap.rows);
	for (int row = 0; row < picture.height; ++row)
		std::copy_n(bitmap.buffer + row * bitmap.pitch, picture.width,
					picture.coverage.begin() + ptrdiff_t(row) * picture.width);
	return picture;
}

} // namespace Torvella::Engine::Typeface
