#pragma once

#include "engine/text/font.h"
#include "engine/ui/canvas.h"
#include "engine/ui/shape.h"

namespace Torvella::Engine {

/// Part of a texture, with borders that keep their size when it is stretched.
struct Sprite {
	TexturePtr texture;
	Rect source;    // pixels, from the lower left corner
	Vec4 border{0}; // left, bottom, right, top, pixels
	static std::shared_ptr<Sprite> Create(TexturePtr texture, Vec4 border = Vec4(0));
};
using SpritePtr = std::shared_ptr<Sprite>;

/// Something that a canvas draws at a node's rectangle; one on a node. Setting an unchanged value costs nothing.
class Graphic : public Component {
public:
	bool catchesPointer = true; // also where it is transparent
	void SetColour(Colour value);
	const Colour& GetColour() const { return colour; }
	/// A control's tint: multiplies the colour and may exceed 1.
	void SetTint(Colour value);
	const Colour& Tint() const { return tint; }
	UiTransform& Transform() const { return *transform; }

	/// Copies behind the graphic: an outline has four, shifted by ±distance; a shadow one.
	struct Edge {
		Colour colour{0, 0, 0, 0.5f}; // times the graphic's opacity
		Vec2 distance{1, -1};         // canvas units
		bool shadowOnly = false;
		bool operator==(const Edge&) const = default;
	};
	void SetEdges(std::vector<Edge> value); // the first lies next to the graphic
	const std::vector<Edge>& Edges() const { return edges; }

	/// Its shape must be made anew before the next drawing. Subclasses call it when a value changes.
	void MarkChanged();
	/// Adds its triangles. Called when marked changed, resized or drawn at another scale, not every frame.
	virtual void Draw(Shape& shape) = 0;
	/// Never drawn outside its rectangle: then it needs no shape while that is out of sight.
	virtual bool StaysInside() const { return false; }

	void OnCreate() override;
	void OnEnable() override;
	void OnDisable() override;

protected:
	Colour colour{1, 1, 1};

private:
	friend struct Canvas::Drawing;
	void MarkDrawing();
	void MakeShape(float scale); // when it changed or was made for another scale

	UiTransform* transform = nullptr;
	Colour tint{1, 1, 1};
	std::vector<Edge> edges;
	Handle<Canvas> drawnBy; // the canvas that lists it
	std::unique_ptr<Shape> shape;
	float shapeScale = 0; // at which the shape was made
	bool shapeChanged = true;
};

class Image final : public Graphic {
public:
	static Image& Create(std::string_view name, Node* parent, Colour colour, SpritePtr sprite = nullptr);

	enum class Kind { Simple, Sliced, Filled };
	enum class Fill { Horizontal, Vertical, Radial360 }; // from the left, the bottom, clockwise from the top
	void SetSprite(SpritePtr value);                     // one with borders is drawn sliced
	void SetTexture(TexturePtr value);                   // the whole texture
	void SetKind(Kind value);
	void SetFill(Fill method, float amount); // 0..1; makes the kind `Filled`
	void SetFillAmount(float amount) { SetFill(fill, amount); }
	void SetKeepAspect(bool on);
	void SetBorderScale(float pixelsPerUnitMultiplier); // borders are drawn at border / this
	const TexturePtr& GetTexture() const;
	Vec2 PreferredSize() const; // of the sprite or texture in its own pixels; 0 without

	void Draw(Shape& shape) override;
	bool StaysInside() const override { return true; }

private:
	template <class T>
	void Change(T& value, const T& newValue);
	Rect DrawnRect(Rect rect) const;
	void DrawSliced(Shape& shape, Rect at, Vec2 uvFrom, Vec2 uvTo, Vec2 share) const;
	void DrawRadial(Shape& shape, Rect at, Vec2 uvFrom, Vec2 uvTo) const;

	SpritePtr sprite;
	TexturePtr texture;
	Kind kind = Kind::Simple;
	Fill fill = Fill::Horizontal;
	float amount = 1, borderScale = 1;
	bool keepAspect = false;
};

class Text final : public Graphic {
public:
	static Text& Create(std::string_view name, Node* parent, std::string_view text, const TextStyle& style);

	void SetText(std::string_view value);
	const std::string& GetText() const { return text; }
	/// Change a copy and set it back. Its colour is the graphic's.
	void SetStyle(const TextStyle& value);
	const TextStyle& Style() const;
	void SetSize(float size);

	float PreferredWidth() const;                            // on one line, at the style's size
	float PreferredHeight() const;                           // at the present width
	float FittedSize() const { return Layout().fittedSize; } // after best fit
	int LineCount() const { return int(Layout().lines.size()); }
	/// How it stands in its rectangle now.
	const TextLayout& Layout() const;

	void Draw(Shape& shape) override;
	bool StaysInside() const override { return style.wrap && style.cutBelow; }

private:
	void Changed();
	const TextLayout& LayoutAt(float scale) const;

	std::string text;
	mutable TextStyle style;
	// As last worked out; negative = not yet.
	mutable TextLayout layout;
	mutable Vec2 laidOutSize{-1};
	mutable float laidOutScale = -1;
	mutable float preferredWidth = -1, preferredHeight = -1, heightAtWidth = -1;
};

} // namespace Torvella::Engine
