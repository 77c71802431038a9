#pragma once

#include <memory>
#include <vector>

#include "engine/ui/graphic.h"

namespace Torvella::AllodolaSim {

/// Curves over a common x, on a left and a right axis, with a grid and an upright cursor. Set the fields and the
/// curves, then call `Redraw`.
class UIGraph final : public Engine::Graphic {
public:
	using Points =
		std::shared_ptr<const std::vector<Engine::Vec2>>; // the caller's own: it may grow between two redraws

	float xMin = 1000, xMax = 14000;
	float yMaxLeft = 10, yMaxRight = 10;
	int rows = 5; // of the grid
	Engine::Colour gridColor{1, 1, 1, 0.1f};
	float cursorX = -1; // shown above `xMin`

	void Clear();
	void Add(Points points, Engine::Colour colour, bool rightAxis, float width); // fewer than 2 points are ignored
	void Redraw() { MarkChanged(); }

	void Draw(Engine::Shape& shape) override;

private:
	struct Series {
		Points pts;
		Engine::Colour color;
		bool rightAxis;
		float width; // canvas units
	};
	Engine::Vec2 Map(const Engine::Rect& rect, Engine::Vec2 point, float yMax) const;
	void DrawGrid(Engine::Shape& shape) const;
	void DrawUpright(Engine::Shape& shape, float x, float width, Engine::Colour ofLine) const;

	std::vector<Series> series;
};

} // namespace Torvella::AllodolaSim
