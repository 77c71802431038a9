#pragma once

#include "engine/render/draw_list.h"
#include "engine/ui/ui_transform.h"

namespace Torvella::Engine {

/// Sorts triangles into as few batches as their order allows: a piece joins an earlier batch of its kind when nothing
/// between them lies under it.
class DrawBatches {
public:
	struct Kind {
		TexturePtr texture;
		Vec4 clip; // x0, y0, x1, y1 in pixels
		Colour tint{1, 1, 1};
		bool operator==(const Kind&) const = default;
	};
	void Begin(DrawList& list);
	/// Where to add the indices of a piece that covers `box`.
	std::vector<uint32_t>& For(const Kind& kind, const Rect& box);
	/// Joins all in order and gives the list its new version.
	void End(DrawList& list);

private:
	struct Batch {
		Kind kind;
		Vec2 min, max;
		std::vector<uint32_t> indices;
	};
	std::vector<Batch> batches; // kept from one drawing to the next for their memory
	size_t count = 0;
};

} // namespace Torvella::Engine
