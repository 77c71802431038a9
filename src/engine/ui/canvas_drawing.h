#pragma once

#include "engine/ui/canvas.h"
#include "engine/ui/draw_batches.h"
#include "engine/ui/graphic.h"

namespace Torvella::Engine {

class MeshRenderer;

/// A canvas's graphics in drawing order, and the triangles made of them. Nothing is done while nothing changes.
struct Canvas::Drawing {
	/// The topmost graphic at this pixel that catches pointers, or null.
	Graphic* Hit(Canvas& canvas, Vec2 pixel);
	/// Brings the draw list, or the mesh of a canvas in the world, up to date.
	void Update(Canvas& canvas, Vec2 screenPixels);
	void Forget();

	DrawList list;
	bool looksChanged = true; // a shape, colour or edge of any graphic

private:
	struct Entry {
		Graphic* graphic;
		int clip;             // -1 = none
		float alpha;          // of the groups above
		uint64_t version = 0; // of the node's place when last drawn
	};
	struct Clip {
		UiTransform* rect;
		int outer; // the clip in which it stands, or -1
		uint64_t version = 0;
		Rect pixels;
	};
	/// How one graphic is brought to the screen.
	struct Placing {
		Vec2 right, up, origin; // of its own units, pixels
		bool upright;           // neither turned nor scaled by itself
		Rect visible;           // the part of the screen where it may show
		float alpha;
	};

	void Refresh(Canvas& canvas); // lists the graphics anew when nodes came, went or changed places
	void Gather(Canvas& canvas, Node& node, int clip, float alpha);
	bool Moved(); // any entry or clip, since the last call
	Rect VisibleIn(int clip) const;
	void MeasureClips();
	void Draw(const Entry& entry, float canvasScale);
	void Add(const Graphic& graphic, const Placing& placing, Vec2 shift, const Graphic::Edge* edge);
	void UpdateMesh(Canvas& canvas);

	std::vector<Entry> entries;
	std::vector<Clip> clips;
	DrawBatches batches;
	Handle<MeshRenderer> inWorld;
	std::vector<Mat4> placesInMesh; // of the entries, on the canvas
	bool listed = false;
	uint64_t orderSeen = 0; // Node::OrderVersion
	uint32_t atlasSeen = 0; // GlyphAtlas::Version
	Vec2 pixels{0};         // of the screen
};

/// Calls `add(distance, edge)` for each copy of a graphic, hindmost first; the graphic itself comes last, without an
/// edge.
template <class Add>
void ForEachCopy(const std::vector<Graphic::Edge>& edges, Add add) {
	for (auto edge = edges.rbegin(); edge != edges.rend(); ++edge) {
		const Vec2 d = edge->distance;
		add(d, &*edge);
		if (edge->shadowOnly) continue;
		for (const Vec2 other : {Vec2(d.x, -d.y), Vec2(-d.x, d.y), -d}) add(other, &*edge);
	}
	add(Vec2(0), nullptr);
}

} // namespace Torvella::Engine
