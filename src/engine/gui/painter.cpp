/*
 * Records what the GUI draws as a list of pieces and later turns them into batched triangles.
 * Recording keeps rectangles, placement and clip in pixels counted from the top left; drawing
 * flips them to count from the bottom left. Flat, picture, sliced and text pieces each build their
 * own vertices, and all of them end in `AddTriangles`, which drops what lies outside the clip and
 * picks the batch. Upright pieces are mostly snapped to whole pixels, while turned ones keep their
 * exact corners. The recorded list can also be read back as the texts it shows.
 */
#include "engine/gui/painter.h"

#include "engine/gui/text_cache.h"
#include "engine/ui/draw_batches.h"
#include "engine/ui/shape.h"

namespace Torvella::Engine::Gui {

// Solves pixels = x * right + y * down for x and y. With `right` (2, 0) and `down` (0, 2), the
// pixels (6, 4) give (3, 2). A flattened placement has no inverse and gives zero instead of a
// division by zero.
Vec2 Placement::Direction(Vec2 pixels) const {
	const float area = right.x * down.y - right.y * down.x;
	if (area == 0) return Vec2(0);
	return Vec2(pixels.x * down.y - pixels.y * down.x, pixels.y * right.x - pixels.x * right.y) / area;
}

Rect Placement::BoxAround(Rect at) const {
	Vec2 min(INFINITY), max(-INFINITY);
	// All four corners are needed, because in a turned rectangle any of them can be the outermost.
	for (const Vec2 corner : {at.Min(), at.Max(), Vec2(at.x, at.Max().y), Vec2(at.Max().x, at.y)}) {
		min = glm::min(min, Pixel(corner));
		max = glm::max(max, Pixel(corner));
	}
	return {min.x, min.y, max.x - min.x, max.y - min.y};
}

bool Placement::Upright() const {
	// Upright means an even, positive scale without turning or mirroring. `right` (2, 0) with
	// `down` (0, 3) is stretched and fails, so it takes the same way as turned pieces. The slack
	// is relative to the scale and lets rounding errors from matrix products pass.
	const float slack = 0.0001f * std::abs(right.x);
	return right.x > 0 && std::abs(right.y) <= slack && std::abs(down.x) <= slack &&
		   std::abs(down.y - right.x) <= slack;
}

Rect Common(const Rect& a, const Rect& b) {
	// Rectangles that do not meet give a size of zero, never a negative one: 0 to 10 and 20 to 30
	// give 20 to 20.
	const Vec2 min = glm::max(a.Min(), b.Min()), max = glm::max(glm::min(a.Max(), b.Max()), min);
	return {min.x, min.y, max.x - min.x, max.y - min.y};
}

// Recording

void Painter::AddFlat(const Where& where) { pieces.push_back({Piece::Kind::Flat, where}); }
void Painter::AddPicture(const Where& where, const TexturePtr& texture, Rect uv) {
	pieces.push_back({.kind = Piece::Kind::Picture, .where = where, .texture = texture, .uv = uv});
}
void Painter::AddSliced(const Where& where, const TexturePtr& texture, Vec4 border, float density) {
	pieces.push_back(
		{.kind = Piece::Kind::Sliced, .where = where, .texture = texture, .border = border, .density = density});
}
void Painter::AddText(const Where& where, std::string_view text, const TextStyle& style) {
	// The text is copied, so the caller's view need not last until drawing.
	pieces.push_back({.kind = Piece::Kind::Text, .where = where, .text = std::string(text), .style = style});
}

std::vector<ShownText> Painter::Texts(float screenHeight) const {
	std::vector<ShownText> texts;
	for (const Piece& piece : pieces) {
		if (piece.kind != Piece::Kind::Text) continue;
		const Rect box = Common(piece.where.placement.BoxAround(piece.where.at), piece.where.clip);
		if (box.width <= 0 || box.height <= 0) continue;
		// Flips to the lower edge: on a screen 720 high, a box at 20 from the top and 48 high gets
		// y = 720 - 68 = 652.
		texts.push_back({piece.text, {box.x, screenHeight - box.Max().y, box.width, box.height}});
	}
	return texts;
}

// Drawing. From here on pixels count from the bottom left.

struct Painter::Drawing {
	DrawList list;
	DrawBatches batches;
	Vec2 screen{0};

	Vec2 Up(Vec2 pixel) const { return {pixel.x, screen.y - pixel.y}; }

	void Flat(const Where& where);
	void Picture(const Piece& piece);
	void Sliced(const Piece& piece);
	void Text(const Piece& piece);

	/// Two triangles for each four vertices: lower left, upper left, upper right, lower right.
	void AddQuads(const Where& where, const TexturePtr& texture, std::span<const DrawList::Vertex> corners);
	void AddTriangles(const Where& where, const TexturePtr& texture, std::span<const DrawList::Vertex> vertices,
					  std::span<const uint32_t> indices);
};

void Painter::Drawing::AddTriangles(const Where& where, const TexturePtr& texture,
									std::span<const DrawList::Vertex> vertices, std::span<const uint32_t> indices) {
	if (vertices.empty()) return;
	Vec2 min(INFINITY), max(-INFINITY);
	for (const DrawList::Vertex& vertex : vertices) {
		min = glm::min(min, vertex.position);
		max = glm::max(max, vertex.position);
	}
	// The flip swaps top and bottom, so the clip's lower edge in GUI pixels gives the minimum
	// here. A piece that merely touches the clip's edge is dropped below.
	const Vec2 clipMin = glm::round(Up({where.clip.x, where.clip.Max().y}));
	const Vec2 clipMax = glm::round(Up({where.clip.Max().x, where.clip.y}));
	if (min.x >= clipMax.x || min.y >= clipMax.y || max.x <= clipMin.x || max.y <= clipMin.y) return;
	// Only what sticks out needs its clip; the rest can be drawn together.
	const bool inside = min.x >= clipMin.x && min.y >= clipMin.y && max.x <= clipMax.x && max.y <= clipMax.y;
	const Vec4 clip = inside ? Vec4(Vec2(0), screen) : Vec4(clipMin, clipMax);
	// The given indices count from 0 within this piece and are moved behind the vertices already
	// in the list.
	const uint32_t first = uint32_t(list.vertices.size());
	list.vertices.insert(list.vertices.end(), vertices.begin(), vertices.end());
	// Plain colours come without a texture and use the first glyph page, at its white spot, so
	// they can share a batch with text.
	std::vector<uint32_t>& to = batches.For({texture ? texture : GlyphAtlas::Page(0), clip, Colour(1, 1, 1)},
											{min.x, min.y, max.x - min.x, max.y - min.y});
	for (const uint32_t index : indices) to.push_back(first + index);
}

void Painter::Drawing::AddQuads(const Where& where, const TexturePtr& texture,
								std::span<const DrawList::Vertex> corners) {
	// The pattern is the same for every call, so the list is kept and only grows. Twelve indices
	// cover 8 vertices, and the loop goes on at vertex 8; a call with 8 corners then uses the
	// first 12.
	static std::vector<uint32_t> indices;
	for (uint32_t i = uint32_t(indices.size()) / 6 * 4; i < corners.size(); i += 4)
		indices.insert(indices.end(), {i, i + 1, i + 2, i, i + 2, i + 3});
	AddTriangles(where, texture, corners, std::span(indices).first(corners.size() / 4 * 6));
}

/// The piece's rectangle on whole pixels, none thinner than one: minimum and maximum.
static std::pair<Vec2, Vec2> WholePixels(const Painter::Where& where) {
	// An edge from 10.2 to 10.4 would round to nothing; it becomes 10 to 11, so thin lines do not
	// vanish.
	const Rect box = where.placement.BoxAround(where.at);
	const Vec2 min = glm::round(box.Min());
	return {min, glm::max(glm::round(box.Max()), min + Vec2(1))};
}

void Painter::Drawing::Flat(const Where& where) {
	const uint32_t colour = DrawList::Pack(where.colour);
	const Vec2 white = GlyphAtlas::WhiteUv();
	if (where.placement.Upright()) {
		const auto [min, max] = WholePixels(where);
		const Vec2 low = Up({min.x, max.y}), high = Up({max.x, min.y});
		const DrawList::Vertex corners[] = {{low, white, colour},
											{{low.x, high.y}, white, colour},
											{high, white, colour},
											{{high.x, low.y}, white, colour}};
		return AddQuads(where, nullptr, corners);
	}
	// Turned: with smooth edges.
	const Rect& at = where.at;
	// The corners go round the rectangle in order, as the polygon needs them. The shape returns
	// vertices with colours of their own, which are kept because the soft edge lies in them.
	std::array<Vec2, 4> corners{at.Min(), Vec2(at.x, at.Max().y), at.Max(), Vec2(at.Max().x, at.y)};
	for (Vec2& corner : corners) corner = Up(where.placement.Pixel(corner));
	Shape shape;
	shape.Clear();
	shape.Polygon(corners, where.colour);
	std::vector<DrawList::Vertex> vertices;
	for (const Shape::Vertex& vertex : shape.vertices)
		vertices.push_back({vertex.position, white, DrawList::Pack(vertex.colour)});
	AddTriangles(where, nullptr, vertices, shape.indices);
}

void Painter::Drawing::Picture(const Piece& piece) {
	const Rect &at = piece.where.at, &uv = piece.uv;
	// Starts at the lower left to match `uvs`, whose v counts upwards. The corners are not rounded
	// to whole pixels here.
	const Vec2 places[] = {{at.x, at.Max().y}, at.Min(), {at.Max().x, at.y}, at.Max()};
	const Vec2 uvs[] = {uv.Min(), {uv.x, uv.Max().y}, uv.Max(), {uv.Max().x, uv.y}};
	DrawList::Vertex corners[4];
	for (int i = 0; i < 4; ++i)
		corners[i] = {Up(piece.where.placement.Pixel(places[i])), uvs[i], DrawList::Pack(piece.where.colour)};
	AddQuads(piece.where, piece.texture, corners);
}

/// Nine fields: the corners keep their size, unless the rectangle is too small for them.
void Painter::Drawing::Sliced(const Piece& piece) {
	// The texture's size is read first, so a sliced piece needs a texture. Without a border, or
	// when not upright, it is drawn as one stretched picture.
	const Vec2 texture(piece.texture->Width(), piece.texture->Height());
	const Vec4 border = piece.border; // left, top, right, bottom
	if (border == Vec4(0) || !piece.where.placement.Upright()) return Picture(piece);
	const auto [min, max] = WholePixels(piece.where);
	const Vec2 sum(border.x + border.z, border.y + border.w);
	// The scale is the smallest of three limits: the wanted size and what fits across and down.
	// Borders of 10 on all sides in 100 by 12 pixels, at scale 2 and density 1, allow 5, 0.6 and
	// 2; with 0.6 the upper and lower corners are 6 high and just meet. The lower bounds of 0.01
	// keep a missing border or density from dividing by zero.
	const Vec2 room = glm::min((max - min) / glm::max(sum, Vec2(0.01f)),
							   Vec2(piece.where.placement.Scale() / std::max(piece.density, 0.01f)));
	const float scale = std::min(room.x, room.y); // pixels for a texture pixel
	const float x[] = {min.x, min.x + border.x * scale, max.x - border.z * scale, max.x};
	const float y[] = {min.y, min.y + border.y * scale, max.y - border.w * scale, max.y};
	const float u[] = {0, border.x / texture.x, 1 - border.z / texture.x, 1};
	// Runs from 1 to 0, because `y` counts down from the top while v counts up from the bottom.
	const float v[] = {1, 1 - border.y / texture.y, border.w / texture.y, 0};
	const uint32_t colour = DrawList::Pack(piece.where.colour);
	std::array<DrawList::Vertex, 36> corners;
	size_t count = 0;
	for (int row = 0; row < 3; ++row)
		for (int column = 0; column < 3; ++column) {
			const auto add = [&](int i, int j) { corners[count++] = {Up({x[i], y[j]}), {u[i], v[j]}, colour}; };
			add(column, row + 1);
			add(column, row);
			add(column + 1, row);
			add(column + 1, row + 1);
		}
	AddQuads(piece.where, piece.texture, corners);
}

void Painter::Drawing::Text(const Piece& piece) {
	const Where& where = piece.where;
	const Placement& placement = where.placement;
	const TextLayout& layout =
		TextCache::Layout(piece.text, {where.at.width, where.at.height}, piece.style, placement.Scale());
	const bool upright = placement.Upright();
	const Vec2 corner = Up(placement.Pixel({where.at.x, where.at.Max().y}));
	// Snaps the whole text before its glyphs are rounded one by one, so their spacing does not
	// depend on where the rectangle falls. With the corner at 10.4, a glyph 3.3 further on lands
	// on 13, as it would from 10.0; without the shift it would land on 14.
	const Vec2 shift = upright ? glm::round(corner) - corner : Vec2(0);
	const auto place = [&](Vec2 glyph) {
		const Vec2 at = Up(placement.Pixel({where.at.x + glyph.x, where.at.Max().y - glyph.y})) + shift;
		return upright ? glm::round(at) : at;
	};
	int pages = 0;
	for (const TextLayout::Glyph& glyph : layout.glyphs) pages = std::max(pages, glyph.page + 1);
	static std::vector<DrawList::Vertex> corners;
	// A batch has one texture, so the glyphs are walked once for each page. A page that this text
	// does not use leaves `corners` empty, and nothing is added.
	for (int page = 0; page < pages; ++page) {
		corners.clear();
		for (const TextLayout::Glyph& glyph : layout.glyphs) {
			if (glyph.page != page || glyph.min == glyph.max) continue;
			// A negative red marks a glyph without a colour of its own, which takes the piece's. A
			// coloured glyph keeps its colour but fades with the piece: alpha 0.5 under 0.5 gives
			// 0.25.
			const bool own = glyph.colour.r < 0;
			const uint32_t colour =
				DrawList::Pack(own ? where.colour : glyph.colour.WithAlpha(glyph.colour.a * where.colour.a));
			corners.push_back({place(glyph.min), glyph.uvMin, colour});
			corners.push_back({place({glyph.min.x, glyph.max.y}), {glyph.uvMin.x, glyph.uvMax.y}, colour});
			corners.push_back({place(glyph.max), glyph.uvMax, colour});
			corners.push_back({place({glyph.max.x, glyph.min.y}), {glyph.uvMax.x, glyph.uvMin.y}, colour});
		}
		AddQuads(where, GlyphAtlas::Page(page), corners);
	}
}

const DrawList& Painter::Draw(Vec2 screen) {
	// Shared by all painters and never destroyed. The returned list is overwritten by the next
	// `Draw`, so it has to be used before that.
	static Drawing& drawing = *new Drawing;
	// Has to be set before the first piece, since `Up` and the clips are worked out from it.
	drawing.screen = screen;
	drawing.batches.Begin(drawing.list);
	for (const Piece& piece : pieces) {
		switch (piece.kind) {
		case Piece::Kind::Flat:
			drawing.Flat(piece.where);
			break;
		case Piece::Kind::Picture:
			drawing.Picture(piece);
			break;
		case Piece::Kind::Sliced:
			drawing.Sliced(piece);
			break;
		case Piece::Kind::Text:
			drawing.Text(piece);
			break;
		}
	}
	drawing.batches.End(drawing.list);
	return drawing.list;
}

} // namespace Torvella::Engine::Gui
