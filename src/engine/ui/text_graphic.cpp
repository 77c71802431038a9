/*
 * Draws a text as quads from the glyph atlas and keeps its measures and layout until something
 * they depend on changes. The setters return early when nothing differs; otherwise Changed drops
 * the kept values and marks the graphic and its layout. Draw lays out for the screen's scale and
 * puts the graphic's own colour in only then.
 */
#include "engine/ui/graphic.h"
#include "engine/ui/ui_links.h"

namespace Torvella::Engine {

/// Stands in layouts for the graphic's own colour, so that a change of colour needs no new layout.
static constexpr Colour OwnColour{-1, -1, -1};

Text& Text::Create(std::string_view name, Node* parent, std::string_view text, const TextStyle& style) {
	Text& made = UiTransform::Create(name, parent).node().Add<Text>();
	made.SetStyle(style);
	made.SetText(text);
	return made;
}

void Text::SetText(std::string_view value) {
	if (value == text) return;
	text = value;
	Changed();
}

const TextStyle& Text::Style() const {
	// The graphic's colour is the one that counts and may have changed since, so the copy in style
	// is renewed at each call.
	style.colour = colour;
	return style;
}

void Text::SetStyle(const TextStyle& value) {
	SetColour(value.colour);
	// Made equal before the comparison, so that a new colour alone causes no new layout.
	style.colour = value.colour;
	if (value == style) return;
	style = value;
	Changed();
}

void Text::SetSize(float size) {
	if (size == style.size) return;
	style.size = size;
	if (style.bestFitMax > 0) { // then that is its size where it fits
		style.bestFitMax = int(size);
		style.bestFitMin = std::min(style.bestFitMin, style.bestFitMax);
	}
	Changed();
}

void Text::Changed() {
	// -1 stands for not known, as a scale or width in use is not negative.
	laidOutScale = preferredWidth = heightAtWidth = -1;
	MarkChanged();
	MarkLayout(Transform());
}

float Text::PreferredWidth() const {
	if (preferredWidth < 0) preferredWidth = Engine::PreferredWidth(text, style);
	return preferredWidth;
}

float Text::PreferredHeight() const {
	const float width = Transform().Size().x;
	if (heightAtWidth != width) {
		preferredHeight = Engine::PreferredHeight(text, width, style);
		heightAtWidth = width;
	}
	return preferredHeight;
}

const TextLayout& Text::LayoutAt(float scale) const {
	const Vec2 size = Transform().Size();
	if (laidOutScale == scale && laidOutSize == size && layout.atlasVersion == GlyphAtlas::Version()) return layout;
	TextStyle colourless = style;
	colourless.colour = OwnColour;
	const Canvas* canvas = Transform().GetCanvas();
	if (canvas && canvas->GetSpace() == Canvas::Space::World) {
		// A size of 16 is laid out at scale 64 / 16 = 4; from 64 up the scale stays 1.
		constexpr float GlyphPixels = 64; // whoever comes near still sees sharp letters
		layout =
			LayOutText(text, size, colourless, std::max(1.f, GlyphPixels / std::max(style.size, 1.f)), TextUse::World);
	} else {
		layout = LayOutText(text, size, colourless, scale);
	}
	laidOutSize = size;
	laidOutScale = scale;
	return layout;
}

const TextLayout& Text::Layout() const {
	const Canvas* canvas = Transform().GetCanvas();
	// Takes the last scale again, so that asking between two draws does not replace the layout
	// that Draw made.
	return LayoutAt(laidOutScale > 0 ? laidOutScale : canvas ? canvas->Scale() : 1);
}

void Text::Draw(Shape& shape) {
	LayoutAt(1 / shape.pixel);
	shape.snap = Shape::Snap::Corner;
	int pages = 0;
	for (const TextLayout::Glyph& glyph : layout.glyphs) pages = std::max(pages, glyph.page + 1);
	// One pass for each page puts all its glyphs into a single run.
	for (int page = 0; page < pages; ++page) {
		shape.UseTexture(GlyphAtlas::Page(page));
		for (const TextLayout::Glyph& glyph : layout.glyphs) {
			if (glyph.page != page || glyph.min == glyph.max) continue;
			const Vec2 at = shape.rect.Min() + glyph.min, size = glyph.max - glyph.min;
			// Glyphs with another colour still take the graphic's alpha, so the whole text fades
			// together.
			const bool own = glyph.colour.r < 0;
			shape.Quad({at.x, at.y, size.x, size.y}, glyph.uvMin, glyph.uvMax,
					   own ? colour : glyph.colour.WithAlpha(colour.a));
		}
	}
}

} // namespace Torvella::Engine
