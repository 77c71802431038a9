#pragma once

#include <vector>

#include "engine/core/event.h"
#include "engine/core/maths.h"
#include "engine/render/texture.h"

namespace Torvella::Engine {

class Camera;

/// Flat triangles over the picture: what canvases and the immediate GUI hand to the renderer. Positions are pixels from
/// the bottom left; colours are blended in display space, after all effects.
struct DrawList {
	struct Vertex {
		Vec2 position;
		Vec2 uv;
		uint32_t colour; // r | g << 8 | b << 16 | a << 24
	};
	struct Batch {
		TexturePtr texture;   // null = white
		Vec4 clip;            // x0, y0, x1, y1 in pixels
		Colour tint{1, 1, 1}; // times every vertex colour; may exceed 1
		uint32_t firstIndex, indexCount;
	};
	std::vector<Vertex> vertices;
	std::vector<uint32_t> indices;
	std::vector<Batch> batches;
	uint64_t version = 0; // changes with the content: an unchanged list is not sent to the card again

	void Clear();
	static uint32_t Pack(Colour colour); // clamped to 0..1

	struct Card; // what the renderer keeps of it; a copy gets its own
	struct OnCard {
		std::shared_ptr<Card> pointer;
		OnCard() = default;
		OnCard(const OnCard&) {}
		OnCard& operator=(const OnCard&) { return *this; }
	};
	mutable OnCard card;
};

/// What lies over the cameras' picture, lowest order first, equal orders as added. `list` must live until the frame is
/// drawn.
namespace Overlays {
/// The renderer raises it just before it draws the lists over the screen (null) or over the picture of a camera with a
/// target: whoever has something for it adds it now.
inline Event<const Camera*> Gather;
void Add(int order, const DrawList& list);
void Clear(); // the renderer does this after each frame
} // namespace Overlays

/// Draws the list into a texture, with a clear background or over what is there; for canvases that belong to a camera
/// with a target.
void DrawInto(const TexturePtr& target, const DrawList& list, bool clear = true);

} // namespace Torvella::Engine
