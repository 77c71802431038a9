#pragma once

#include "engine/core/node.h"

namespace Torvella::Engine {

class Canvas;
class CanvasGroup;
class ClipRect;
class FitContent;
class Graphic;
class LayoutElement;
class LayoutGroup;

/// A rectangle: position and size, y up.
struct Rect {
	float x = 0, y = 0, width = 0, height = 0;
	Vec2 Min() const { return {x, y}; }
	Vec2 Max() const { return {x + width, y + height}; }
	Vec2 Centre() const { return {x + width * 0.5f, y + height * 0.5f}; }
	bool Contains(Vec2 p) const { return p.x >= x && p.y >= y && p.x < x + width && p.y < y + height; }
	bool operator==(const Rect&) const = default;
};

/// Where a node of a canvas stands: anchors as fractions of the parent's rectangle, and offsets from them in canvas
/// units. All may change at any time, and every reading below is right at once; what a layout group decides is known
/// after the layout pass (or `Canvas::LayOutNow`). The node's own position follows; its rotation and scale are free.
///
///     size = parent size × (anchorMax − anchorMin) + sizeDelta
///     pivot point = anchor rectangle's point at `pivot` + position
class UiTransform final : public Component {
public:
	/// A node with a rectangle: anchors and pivot centred, position 0, 100 × 100, on the UI layer.
	static UiTransform& Create(std::string_view name, Node* parent);
	static constexpr int UiLayer = 5;

	Vec2 AnchorMin() const { return anchorMin; }
	Vec2 AnchorMax() const { return anchorMax; }
	Vec2 Pivot() const { return pivot; }
	Vec2 Position() const { return position; }
	Vec2 SizeDelta() const { return sizeDelta; }
	void SetAnchors(Vec2 min, Vec2 max);
	void SetPivot(Vec2 value);    // the rectangle moves, position stays
	void SetPosition(Vec2 value); // of the pivot, from its anchor
	void SetSizeDelta(Vec2 value);
	void SetOffsets(Vec2 min, Vec2 max); // lower left and upper right corner, measured from the anchors
	/// Fills that part of the parent: fractions from the lower left corner.
	void Place(float x0, float y0, float x1, float y1) { SetPlace({x0, y0}, {x1, y1}, Vec2(0), Vec2(0)); }
	void Fill() { Place(0, 0, 1, 1); }
	void SetPlace(Vec2 anchorMin, Vec2 anchorMax, Vec2 position, Vec2 sizeDelta);
	void SetSize(int axis, float value); // 0 = width, 1 = height; whatever the anchors
	/// Below another node, with the same anchors, position and size there.
	void SetParent(Node* parent);
	/// Moves the pivot to a pixel of the screen: for marks that follow something in the world.
	void SetPixel(Vec2 pixel);

	Rect Local() const; // origin at the pivot, canvas units
	Vec2 Size() const { return {Local().width, Local().height}; }
	/// Lower left, upper left, upper right, lower right; on a screen canvas these are pixels.
	std::array<Vec3, 4> WorldCorners() const;
	Rect OnScreen() const; // box around the corners in pixels, through the main camera for a world canvas
	bool Contains(Vec2 pixel) const;
	/// A screen pixel in this rectangle's own units, origin at the pivot.
	Vec2 PixelToLocal(Vec2 pixel) const;

	Canvas* GetCanvas() const; // the nearest one above, or on this node

	void OnCreate() override;
	void OnEnable() override;
	void OnDisable() override;

	/// For the canvas UI's own files: what else stands on the node and runs, and what has changed since it was last
	/// looked at (ui_links.h).
	struct Links {
		Canvas* canvas = nullptr;
		Graphic* graphic = nullptr;
		LayoutGroup* group = nullptr;
		LayoutElement* element = nullptr;
		FitContent* fit = nullptr;
		ClipRect* clip = nullptr;
		CanvasGroup* fade = nullptr;
		uint8_t changed = 0; // here or below
		struct Wish {
			float minimum = 0, preferred = 0, flexible = 0;
		} wish[2]; // width and height, as the layout pass gathered them
	} links;
	void Recalculate(); // size and place from the parent's rectangle

private:
	void CheckParent() const;

	Vec2 anchorMin{0.5f}, anchorMax{0.5f}, pivot{0.5f}, position{0}, sizeDelta{100};
	Vec2 size{100};
	mutable uint64_t orderSeen = 0; // Node::OrderVersion when the parent was last looked at
	const Node* parentSeen = nullptr;
};

/// Fades, blocks or lets through everything below its node.
class CanvasGroup final : public Component {
public:
	void SetAlpha(float value);
	float Alpha() const { return alpha; }
	bool interactable = true;
	bool blocksPointer = true;
	bool ignoreParents = false;

	void OnEnable() override;
	void OnDisable() override;

private:
	float alpha = 1;
};

/// Cuts what is drawn and hit below its node to its rectangle.
class ClipRect final : public Component {
public:
	void OnEnable() override;
	void OnDisable() override;
};

} // namespace Torvella::Engine
