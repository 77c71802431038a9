/*
 * Plots the stored curves over a shared x range, from back to front: grid, each curve with its
 * glow, cursor. Add keeps a shared pointer to the caller's points and Draw maps them afresh, so
 * changed points or limits show after the next Redraw without another Add.
 */
#include "ui_input/kits/graph.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

void UIGraph::Clear() {
	series.clear();
	MarkChanged();
}

void UIGraph::Add(Points points, Colour ofCurve, bool rightAxis, float width) {
	if (points && points->size() >= 2) series.push_back({std::move(points), ofCurve, rightAxis, width});
}

// Points outside the range are pressed onto the edge, not cut off: with x from 1000 to 14000, 500
// lands where 1000 does.
Vec2 UIGraph::Map(const Rect& rect, Vec2 point, float yMax) const {
	return rect.Min() + Vec2(rect.width * Clamp01((point.x - xMin) / (xMax - xMin)),
							 rect.height * Clamp01(point.y / std::max(yMax, 0.001f)));
}

void UIGraph::DrawUpright(Shape& shape, float x, float width, Colour ofLine) const {
	const Rect& rect = shape.rect;
	const float at = rect.x + rect.width * (x - xMin) / (xMax - xMin);
	const Vec2 ends[] = {{at, rect.y}, {at, rect.y + rect.height}};
	shape.Line(ends, width, ofLine);
}

void UIGraph::DrawGrid(Shape& shape) const {
	constexpr float GridWidth = 1.5f, GridStep = 1000;
	const Rect& rect = shape.rect;
	// Starts at the first multiple inside the range: an xMin of 1500 gives 2000. The 0.1 keeps
	// rounding from losing the line at xMax.
	for (float x = GridStep * std::ceil(xMin / GridStep); x <= xMax + 0.1f; x += GridStep)
		DrawUpright(shape, x, GridWidth, gridColor.WithAlpha(gridColor.a / 2)); // they are many: they step back
	for (int i = 0; i <= rows; ++i) {
		const float y = rect.y + rect.height * float(i) / float(rows);
		const Vec2 ends[] = {{rect.x, y}, {rect.x + rect.width, y}};
		shape.Line(ends, GridWidth, gridColor);
	}
}

/// A glow below a curve that fades towards the floor.
static void DrawGlow(Shape& shape, std::span<const Vec2> curve, Colour colour) {
	constexpr float Opacity = 0.14f;
	for (size_t i = 0; i < curve.size(); ++i) {
		// Each point adds a vertex on the curve and one on the floor, so top - 2 and top - 1 are
		// the previous point's pair; two triangles fill the strip between.
		const uint32_t top = shape.AddVertex(curve[i], colour.WithAlpha(Opacity * colour.a), Shape::NoTexture);
		shape.AddVertex({curve[i].x, shape.rect.y}, colour.WithAlpha(0), Shape::NoTexture);
		if (i == 0) continue;
		shape.AddTriangle(top - 2, top, top - 1);
		shape.AddTriangle(top - 1, top, top + 1);
	}
}

void UIGraph::Draw(Shape& shape) {
	// Map and DrawUpright both divide by this range; NaN limits end here too.
	if (!(xMax > xMin)) return;
	DrawGrid(shape);
	std::vector<Vec2> curve;
	for (const Series& each : series) {
		curve.clear();
		for (const Vec2 point : *each.pts)
			curve.push_back(Map(shape.rect, point, each.rightAxis ? yMaxRight : yMaxLeft));
		if (each.color.a >= 1) DrawGlow(shape, curve, each.color); // a faint curve is only there to compare with
		shape.Line(curve, each.width, each.color);
	}
	if (cursorX > xMin) DrawUpright(shape, cursorX, 2, {1, 1, 1, 0.5f});
}

} // namespace Torvella::AllodolaSim
