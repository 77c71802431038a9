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

Vec2 UIGraph::Map(const Rect& rect, Vec2 point, float yMax) const {
	return rect.Min() + Vec2(rect.width * Clamp01((point.x - xMin) / (xMax - xMin)),
							 rect.height * Clamp01(point.y / std::max(yMax, 0.001f)));
}

void UIGraph::Draw(Shape& shape) {
	if (!(xMax > xMin)) return;
	const Rect& rect = shape.rect;
	const auto upright = [&](float x, float width, Colour ofLine) {
		const float at = rect.x + rect.width * (x - xMin) / (xMax - xMin);
		const Vec2 ends[] = {{at, rect.y}, {at, rect.y + rect.height}};
		shape.Line(ends, width, ofLine);
	};
	constexpr float GridWidth = 1.5f, GridStep = 1000;
	for (float x = GridStep * std::ceil(xMin / GridStep); x <= xMax + 0.1f; x += GridStep)
		upright(x, GridWidth, gridColor);
	for (int i = 0; i <= 5; ++i) {
		const float y = rect.y + rect.height * float(i) / 5;
		const Vec2 ends[] = {{rect.x, y}, {rect.x + rect.width, y}};
		shape.Line(ends, GridWidth, gridColor);
	}

	std::vector<Vec2> curve;
	for (const Series& each : series) {
		curve.clear();
		for (const Vec2 point : *each.pts) curve.push_back(Map(rect, point, each.rightAxis ? yMaxRight : yMaxLeft));
		shape.Line(curve, each.width, each.color);
	}
	if (cursorX > xMin) upright(cursorX, 2, {1, 1, 1, 0.5f});
}

} // namespace Torvella::AllodolaSim
