/*
 * Turns a sprite or a plain texture into triangles for its rectangle: one quad, a grid of nine
 * parts or a fan. Setters ask for a new shape only when a value differs, and a new picture marks
 * the layout too, because PreferredSize is what an image wishes for there. Sprite and texture
 * exclude each other: setting one drops the other. Draw works out the rectangle and the texture
 * coordinates, then hands them to the way of drawing that suits kind and fill.
 */
#include "engine/ui/graphic.h"
#include "engine/ui/ui_links.h"

namespace Torvella::Engine {

SpritePtr Sprite::Create(TexturePtr texture, Vec4 border) {
	auto sprite = std::make_shared<Sprite>();
	if (texture) sprite->source = {0, 0, float(texture->Width()), float(texture->Height())};
	sprite->texture = std::move(texture);
	sprite->border = border;
	return sprite;
}

Image& Image::Create(std::string_view name, Node* parent, Colour colour, SpritePtr sprite) {
	Image& image = UiTransform::Create(name, parent).node().Add<Image>();
	image.SetColour(colour);
	image.SetSprite(std::move(sprite));
	return image;
}

template <class T>
void Image::Change(T& value, const T& newValue) {
	if (value == newValue) return;
	value = newValue;
	MarkChanged();
}

void Image::SetSprite(SpritePtr value) {
	if (value == sprite && !texture) return;
	texture = nullptr;
	sprite = std::move(value);
	// Only Simple gives way, so a Filled image stays filled. A later sprite without borders leaves
	// the kind at Sliced, which Draw then shows as one quad.
	if (sprite && sprite->border != Vec4(0) && kind == Kind::Simple) kind = Kind::Sliced;
	MarkChanged();
	MarkLayout(Transform());
}
void Image::SetTexture(TexturePtr value) {
	if (value == texture && !sprite) return;
	sprite = nullptr;
	texture = std::move(value);
	MarkChanged();
	MarkLayout(Transform());
}
void Image::SetKind(Kind value) { Change(kind, value); }
void Image::SetFill(Fill method, float share) {
	Change(kind, Kind::Filled);
	Change(fill, method);
	Change(amount, Clamp01(share));
}
void Image::SetKeepAspect(bool on) { Change(keepAspect, on); }
void Image::SetBorderScale(float multiplier) { Change(borderScale, std::max(multiplier, 0.01f)); }

const TexturePtr& Image::GetTexture() const { return sprite ? sprite->texture : texture; }

Vec2 Image::PreferredSize() const {
	if (sprite) return {sprite->source.width, sprite->source.height};
	return texture ? Vec2(texture->Width(), texture->Height()) : Vec2(0);
}

Rect Image::DrawnRect(Rect rect) const {
	const Vec2 own = PreferredSize();
	if (!keepAspect || own.x <= 0 || own.y <= 0) return rect;
	// The smaller ratio lets the whole picture fit: 100 by 50 in a rectangle of 200 by 200 gives
	// min(2, 4) = 2, so 200 by 100 with 50 free above and below.
	const Vec2 size = own * std::min(rect.width / own.x, rect.height / own.y), min = rect.Centre() - size * 0.5f;
	return {min.x, min.y, size.x, size.y};
}

void Image::Draw(Shape& shape) {
	const Rect at = DrawnRect(shape.rect);
	if (at.width <= 0 || at.height <= 0) return;
	shape.UseTexture(GetTexture());
	shape.snap = Shape::Snap::Sides;
	Vec2 from(0), to(1);
	if (sprite && sprite->texture) {
		const Vec2 whole(sprite->texture->Width(), sprite->texture->Height());
		from = sprite->source.Min() / whole;
		to = sprite->source.Max() / whole;
	}
	// A full amount takes the ordinary way, so with Radial360 too a sprite with borders is sliced
	// once the amount reaches 1.
	const bool isFilled = kind == Kind::Filled && amount < 1;
	if (isFilled && amount <= 0) return;
	if (isFilled && fill == Fill::Radial360) return DrawRadial(shape, at, from, to);
	const Vec2 share = !isFilled ? Vec2(1) : fill == Fill::Horizontal ? Vec2(amount, 1) : Vec2(1, amount);
	if (kind != Kind::Simple && sprite && sprite->border != Vec4(0)) return DrawSliced(shape, at, from, to, share);
	// The texture is cut at the same share as the rectangle: at 0.3 the first 0.3 of the picture
	// shows, not all of it squeezed together.
	shape.Quad({at.x, at.y, at.width * share.x, at.height * share.y}, from, glm::mix(from, to, share), colour);
}

/// `share`: how much of it shows, from the lower left.
void Image::DrawSliced(Shape& shape, Rect at, Vec2 from, Vec2 to, Vec2 share) const {
	// Borders shrink together when the rectangle is smaller than both.
	const Vec4 border = sprite->border / borderScale;
	Vec2 low(border.x, border.y), high(border.z, border.w);
	// A width of 30 with borders of 20 and 40 gives 30 / 60 = 0.5: they become 10 and 20, and no
	// middle is left. The smaller factor of the two axes serves all four borders, which keeps the
	// corners in proportion. The 0.001 prevents a division by zero where an axis has no borders.
	const Vec2 fit = glm::min(Vec2(at.width, at.height) / glm::max(low + high, Vec2(0.001f)), Vec2(1));
	low *= std::min(fit.x, fit.y);
	high *= std::min(fit.x, fit.y);

	const Vec2 whole = glm::max(Vec2(sprite->source.width, sprite->source.height), Vec2(1));
	// Taken from the unscaled borders: scaling and shrinking change how large a border is drawn,
	// not which part of the picture it shows.
	const Vec2 uvLow = Vec2(sprite->border.x, sprite->border.y) / whole,
			   uvHigh = Vec2(sprite->border.z, sprite->border.w) / whole;
	Vec2 place[4] = {at.Min(), at.Min() + low, at.Max() - high, at.Max()};
	Vec2 uv[4] = {from, glm::mix(from, to, uvLow), glm::mix(to, from, uvHigh), to};
	const Vec2 end = at.Min() + Vec2(at.width, at.height) * share;
	for (int i = 1; i < 4; ++i)
		for (const int axis : {0, 1}) {
			// Places beyond the end of the filling are pulled back to it, in rising order because
			// each step uses the corrected one before. With 0, 10, 90, 100 and an end of 50, the
			// third moves to 50 and its coordinate half way back; the fourth follows with part 0,
			// which leaves the last strip without width.
			if (place[i][axis] <= end[axis]) continue;
			const float part = InverseLerp(place[i - 1][axis], place[i][axis], end[axis]);
			uv[i][axis] = Lerp(uv[i - 1][axis], uv[i][axis], part);
			place[i][axis] = end[axis];
		}
	const uint32_t first = uint32_t(shape.vertices.size());
	for (int y = 0; y < 4; ++y)
		for (int x = 0; x < 4; ++x) shape.AddVertex({place[x].x, place[y].y}, colour, {uv[x].x, uv[y].y});
	for (uint32_t y = 0; y < 3; ++y)
		for (uint32_t x = 0; x < 3; ++x) {
			// Vertices lie in rows of four from the bottom, so + 4 is the one above and + 5 the
			// one above to the right.
			const uint32_t corner = first + y * 4 + x;
			shape.AddTriangle(corner, corner + 4, corner + 5);
			shape.AddTriangle(corner, corner + 5, corner + 1);
		}
}

void Image::DrawRadial(Shape& shape, Rect at, Vec2 from, Vec2 to) const {
	// A fan from the centre: to the middle of the upper side, then clockwise along the sides.
	static constexpr Vec2 Corners[] = {{1, 1}, {1, -1}, {-1, -1}, {-1, 1}};
	shape.snap = Shape::Snap::None;
	const Vec2 centre = at.Centre(), half = Vec2(at.width, at.height) * 0.5f;
	const auto add = [&](Vec2 side, Vec2 shift = Vec2(0), float alpha = 1) { // side: -1..1 both ways
		return shape.AddVertex(centre + half * side + shift, colour.WithAlpha(colour.a * alpha),
							   glm::mix(from, to, side * 0.5f + 0.5f));
	};
	const uint32_t middle = add(Vec2(0));
	uint32_t last = add({0, 1});
	const auto reach = [&](Vec2 side) {
		const uint32_t next = add(side);
		shape.AddTriangle(middle, last, next);
		last = next;
	};
	// The corners lie at 1/8, 3/8, 5/8 and 7/8 of the turn. An amount of 0.5 passes the two on the
	// right, and the fan then ends in the middle of the lower side.
	for (int corner = 0; corner < 4 && amount > (float(corner) + 0.5f) / 4; ++corner) reach(Corners[corner]);
	const float angle = amount * 2 * Pi;
	const Vec2 direction(std::sin(angle), std::cos(angle));
	// Dividing by the larger part pushes the direction out to the border of the square from -1 to
	// 1; an eighth of a turn gives the corner (1, 1).
	const Vec2 end = direction / std::max(std::abs(direction.x), std::abs(direction.y));
	reach(end);

	// The slanting side fades over a pixel.
	const Vec2 along = Normalise(half * end), outwards = Vec2(along.y, -along.x) * shape.pixel;
	// The strip lies on the clockwise side of the fan's last edge, where the filling ends, and
	// runs from full alpha to 0.
	const uint32_t first = add(Vec2(0));
	add(end);
	add(end, outwards, 0);
	add(Vec2(0), outwards, 0);
	shape.AddTriangle(first, first + 1, first + 2);
	shape.AddTriangle(first, first + 2, first + 3);
}

} // namespace Torvella::Engine
