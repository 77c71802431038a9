/*
 * Flattens the nodes below a canvas into a list of graphics, which is drawn from front to back of
 * the list and searched for pointer hits the other way round. Both Update and Hit begin with
 * Refresh, which gathers the list anew only after a change of order or structure. Update then
 * stops early unless something moved, looks different or the picture was resized. Clips are
 * measured before the first graphic is drawn, because Draw and Add read their pixel boxes. World
 * canvases branch off to UpdateMesh.
 */
#include "engine/ui/canvas_drawing.h"

#include "engine/render/renderer.h"
#include "engine/ui/ui_links.h"

namespace Torvella::Engine {

// Listing

void Canvas::Drawing::Forget() {
	entries.clear();
	clips.clear();
	listed = false;
	if (inWorld) inWorld->Destroy();
}

void Canvas::Drawing::Refresh(Canvas& canvas) {
	const UiTransform& root = *canvas.node().Get<UiTransform>();
	// Only the root's flag is tested, so a structure change further down has to be marked up to
	// the canvas. Gather clears the flags on its way.
	if (listed && orderSeen == Node::OrderVersion() && !(root.links.changed & StructureChanged)) return;
	orderSeen = Node::OrderVersion();
	entries.clear();
	clips.clear();
	Gather(canvas, canvas.node(), -1, 1);
	listed = looksChanged = true;
}

// A node is listed before its children, so they cover it. `clip` and `alpha` are passed by value:
// what a node sets holds for itself and its children, not for its siblings. A fade of 0.5 inside
// another of 0.5 gives 0.25, or 0.5 if it ignores its parents.
void Canvas::Drawing::Gather(Canvas& canvas, Node& node, int clip, float alpha) {
	if (UiTransform* rect = node.Get<UiTransform>()) {
		UiTransform::Links& links = rect->links;
		if (links.canvas && links.canvas != &canvas) return; // it draws itself
		links.changed &= ~StructureChanged;
		if (links.fade) alpha = links.fade->Alpha() * (links.fade->ignoreParents ? 1 : alpha);
		if (links.clip) {
			// An outer clip always gets a lower index than those within it; MeasureClips relies on
			// that.
			clips.push_back({rect, clip, 0, {}});
			clip = int(clips.size()) - 1;
		}
		if (links.graphic) {
			links.graphic->drawnBy = &canvas;
			entries.push_back({links.graphic, clip, alpha});
		}
	}
	for (Node* child : node.Children())
		if (child->ActiveSelf()) Gather(canvas, *child, clip, alpha);
}

Graphic* Canvas::Drawing::Hit(Canvas& canvas, Vec2 pixel) {
	Refresh(canvas);
	// Asks the rectangles themselves and not the measured pixel boxes, which are still empty if
	// the list was gathered since the last drawing.
	const auto cutAway = [&](int clip) {
		for (; clip >= 0; clip = clips[size_t(clip)].outer)
			if (!clips[size_t(clip)].rect->Contains(pixel)) return true;
		return false;
	};
	for (auto entry = entries.rbegin(); entry != entries.rend(); ++entry) {
		const UiTransform& rect = entry->graphic->Transform();
		if (entry->graphic->catchesPointer && rect.Contains(pixel) && !cutAway(entry->clip) &&
			GroupsAllow(rect, &CanvasGroup::blocksPointer))
			return entry->graphic;
	}
	return nullptr;
}

// Drawing

bool Canvas::Drawing::Moved() {
	bool moved = false;
	const auto look = [&](const Node& node, uint64_t& seen) {
		const uint64_t version = node.TransformVersion();
		// No early exit after the first difference: each version must be stored, or the next call
		// would report the same movement again.
		moved |= seen != version;
		seen = version;
	};
	for (Clip& clip : clips) look(clip.rect->node(), clip.version);
	for (Entry& entry : entries) look(entry.graphic->node(), entry.version);
	return moved;
}

void Canvas::Drawing::Update(Canvas& canvas, Vec2 screenPixels) {
	Refresh(canvas);
	if (std::exchange(atlasSeen, GlyphAtlas::Version()) != GlyphAtlas::Version())
		for (const Entry& entry : entries) entry.graphic->MarkChanged();
	if (canvas.GetSpace() == Space::World) return UpdateMesh(canvas);
	const bool resized = std::exchange(pixels, screenPixels) != screenPixels;
	// Moved comes first so that it runs in any case and stores the versions, even when another
	// reason already calls for drawing.
	if (!Moved() && !looksChanged && !resized) return;
	looksChanged = false;
	MeasureClips();
	batches.Begin(list);
	for (const Entry& entry : entries) Draw(entry, canvas.Scale());
	batches.End(list);
}

static bool Overlap(const Rect& a, const Rect& b, float margin = 0) {
	return a.x - margin < b.x + b.width && b.x < a.x + a.width + margin && a.y - margin < b.y + b.height &&
		   b.y < a.y + a.height + margin;
}
static Rect Between(Vec2 min, Vec2 max) { return {min.x, min.y, max.x - min.x, max.y - min.y}; }

Rect Canvas::Drawing::VisibleIn(int clip) const {
	return clip < 0 ? Rect{0, 0, pixels.x, pixels.y} : clips[size_t(clip)].pixels;
}

void Canvas::Drawing::MeasureClips() {
	for (Clip& clip : clips) {
		const Rect box = clip.rect->OnScreen(), outer = VisibleIn(clip.outer);
		const Vec2 min = glm::max(glm::round(box.Min()), outer.Min());
		// The last `max` keeps the box from turning inside out. An outer clip ending at 100 and an
		// inner one from 120 to 150 give 120 to 120: width 0, which Draw skips.
		clip.pixels = Between(min, glm::max(glm::min(glm::round(box.Max()), outer.Max()), min));
	}
}

/// Pixels for a unit of a graphic that is scaled by itself, in steps: while a control swells a little, its letters need
/// not be drawn anew.
static float ShapeScale(float canvasScale, float scale) {
	const float factor = std::clamp(scale / canvasScale, 0.125f, 8.f);
	// Steps of half a power of two: a factor of 1.1 rounds to 1 and keeps the canvas scale, 1.3
	// already gives 1.414.
	return canvasScale * std::exp2(std::round(std::log2(factor) * 2) / 2);
}

void Canvas::Drawing::Draw(const Entry& entry, float canvasScale) {
	Graphic& graphic = *entry.graphic;
	const float alpha = entry.alpha * graphic.tint.a;
	const Rect visible = VisibleIn(entry.clip);
	if (alpha * graphic.colour.a <= 0 || visible.width <= 0 || visible.height <= 0) return;
	constexpr float Margin = 24; // pixels: edges, and what a first line of text may stick out
	if (graphic.StaysInside() && !Overlap(graphic.Transform().OnScreen(), visible, Margin)) return;

	const Mat4& world = graphic.node().World();
	const Vec2 right(world[0]), up(world[1]);
	const float slack = 0.001f * canvasScale;
	// Neither turned nor scaled by itself, within a thousandth. Only then are corners and edges
	// moved to whole pixels.
	const bool upright = glm::all(glm::lessThan(glm::abs(right - Vec2(canvasScale, 0)), Vec2(slack))) &&
						 glm::all(glm::lessThan(glm::abs(up - Vec2(0, canvasScale)), Vec2(slack)));
	graphic.MakeShape(upright ? canvasScale : ShapeScale(canvasScale, glm::length(right)));

	const Placing placing{right, up, Vec2(world[3]), upright, visible, alpha};
	ForEachCopy(graphic.edges, [&](Vec2 distance, const Graphic::Edge* edge) {
		Vec2 shift = distance * canvasScale;
		// At least one pixel, so that a thin edge doesn't vanish: 0.4 becomes 1, -1.6 becomes -2.
		// The sign of 0 is 0, so an axis without a shift stays without one.
		if (upright) shift = glm::sign(shift) * glm::max(glm::round(glm::abs(shift)), Vec2(1));
		Add(graphic, placing, shift, edge);
	});
}

/// The nearest whole pixel, several times faster than `round`.
static Vec2 ToPixel(Vec2 at) {
	constexpr float Positive = 16384; // so that cutting off rounds down, also left of and below the screen
	// -0.7 becomes 16383.8, is cut to 16383 and ends as -1; cutting -0.2 directly would give 0.
	return Vec2(glm::ivec2(at + (Positive + 0.5f))) - Positive;
}

/// Moves a graphic's corners to whole pixels, as its shape asks for. `corner`: its rectangle's; `min`, `max`: of them
/// all.
static void Snap(std::span<DrawList::Vertex> vertices, Shape::Snap how, Vec2 corner, Vec2& min, Vec2& max) {
	if (how == Shape::Snap::Corner) {
		const Vec2 shift = glm::round(corner) - corner;
		for (DrawList::Vertex& vertex : vertices) vertex.position = ToPixel(vertex.position + shift);
		min = glm::round(min + shift);
		max = glm::round(max + shift);
	} else if (how == Shape::Snap::Sides) {
		// At least one pixel wide and high: 10.6 to 10.9 would round to nothing at 11, and becomes
		// 11 to 12.
		const Vec2 newMin = glm::round(min), newMax = glm::max(glm::round(max), newMin + Vec2(1));
		const Vec2 middle = (min + max) * 0.5f;
		for (DrawList::Vertex& vertex : vertices) {
			const auto isLow = glm::lessThan(vertex.position, middle);
			// Each corner moves with the side it is nearer to. Parts along a side keep their
			// width, and the middle takes up the difference.
			vertex.position += glm::mix(newMax - max, newMin - min, isLow);
		}
		min = newMin;
		max = newMax;
	}
}

/// Adds a graphic's triangles, or those of one of its edges.
void Canvas::Drawing::Add(const Graphic& graphic, const Placing& placing, Vec2 shift, const Graphic::Edge* edge) {
	const Shape& shape = *graphic.shape;
	if (shape.indices.empty()) return;
	const size_t first = list.vertices.size();
	const Vec2 origin = placing.origin + shift, white = GlyphAtlas::WhiteUv();
	const Colour tint = graphic.tint.WithAlpha(1);
	// Such a tint is left out of the vertices and goes to the batch as its colour instead. Edges
	// have their own colour and take no tint.
	const bool bright = !edge && std::max({tint.r, tint.g, tint.b}) > 1; // too much for a vertex colour
	const auto lookOf = [&](Colour colour) {
		if (edge)
			colour = edge->colour.WithAlpha(edge->colour.a * colour.a);
		else if (!bright)
			colour = colour * tint;
		return colour.WithAlpha(colour.a * placing.alpha);
	};
	// A colour no vertex should have, so that the first one is packed.
	Colour seen(-1, 0, 0); // most vertices have the colour of the one before
	uint32_t packed = 0;
	Vec2 min(INFINITY), max(-INFINITY);
	for (const Shape::Vertex& from : shape.vertices) {
		const Vec2 at = origin + placing.right * from.position.x + placing.up * from.position.y;
		min = glm::min(min, at);
		max = glm::max(max, at);
		if (from.colour != seen) {
			seen = from.colour;
			packed = DrawList::Pack(lookOf(seen));
		}
		list.vertices.push_back({at, from.uv == Shape::NoTexture ? white : from.uv, packed});
	}
	if (placing.upright) {
		const Vec2 corner = origin + placing.right * shape.rect.x + placing.up * shape.rect.y;
		Snap(std::span(list.vertices).subspan(first), shape.snap, corner, min, max);
	}
	const Rect box = Between(min, max), screen = VisibleIn(-1);
	// Takes back the vertices just added. No index points to them yet, so nothing else has to be
	// undone.
	if (!Overlap(box, placing.visible)) return list.vertices.resize(first);

	// Only what really sticks out of its clip needs one; the rest can be drawn together.
	const auto inside = [&](const Rect& outer) {
		return glm::all(glm::greaterThanEqual(min, outer.Min())) && glm::all(glm::lessThanEqual(max, outer.Max()));
	};
	const Rect clip = inside(placing.visible) ? screen : placing.visible;
	for (size_t i = 0; i < shape.runs.size(); ++i) {
		const size_t from = shape.runs[i].firstIndex;
		// A run ends where the next begins, the last one with the indices.
		const size_t to = i + 1 < shape.runs.size() ? shape.runs[i + 1].firstIndex : shape.indices.size();
		if (from == to) continue;
		const TexturePtr& texture = shape.runs[i].texture;
		std::vector<uint32_t>& indices = batches.For(
			{texture ? texture : GlyphAtlas::Page(0), Vec4(clip.Min(), clip.Max()), bright ? tint : Colour(1, 1, 1)},
			box);
		// A shape counts its vertices from 0, the list holds those of all graphics: with 120
		// before it, index 3 becomes 123.
		for (size_t index = from; index < to; ++index) indices.push_back(uint32_t(first) + shape.indices[index]);
	}
}

} // namespace Torvella::Engine
