#pragma once

#include "engine/gui/gui.h"
#include "engine/render/draw_list.h"

namespace Torvella::Engine::Gui {

/// From units, y down, to pixels from the screen's upper left corner.
struct Placement {
	Vec2 right{1, 0}, down{0, 1}, origin{0};

	Vec2 Pixel(Vec2 point) const { return origin + right * point.x + down * point.y; }
	Vec2 Direction(Vec2 pixels) const; // back to units; zero when all is flattened
	Vec2 Point(Vec2 pixel) const { return Direction(pixel - origin); }
	Rect BoxAround(Rect at) const; // pixels
	bool Upright() const;          // neither turned nor stretched
	float Scale() const { return glm::length(down); }
	bool operator==(const Placement&) const = default;
};
Rect Common(const Rect& a, const Rect& b); // of size 0 when there is none

/// What the last repaint drew. It becomes triangles only when a picture is wanted.
class Painter {
public:
	void Clear() { pieces.clear(); }

	/// What all pieces have.
	struct Where {
		Rect at;
		Placement placement;
		Rect clip; // pixels from the upper left corner
		Colour colour;
	};
	void AddFlat(const Where& where);
	void AddPicture(const Where& where, const TexturePtr& texture, Rect uv);
	void AddSliced(const Where& where, const TexturePtr& texture, Vec4 border, float density);
	void AddText(const Where& where, std::string_view text, const TextStyle& style);

	std::vector<ShownText> Texts(float screenHeight) const;
	const DrawList& Draw(Vec2 screen);

private:
	struct Piece {
		enum class Kind { Flat, Picture, Sliced, Text } kind;
		Where where;
		TexturePtr texture{};
		Rect uv{0, 0, 1, 1};
		Vec4 border{0};
		float density = 1;
		std::string text{};
		TextStyle style{};
	};
	struct Drawing;
	std::vector<Piece> pieces;
};

} // namespace Torvella::Engine::Gui
