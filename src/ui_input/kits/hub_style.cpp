/*
 * Builds the hub's widgets and computes their pictures in code. Button puts together background,
 * outline, accent, optional icon, caption and chevron, then hands them to HubButtonFx, which
 * colours them from then on. The box and fade sprites are worked out pixel by pixel on first use
 * and kept for later calls. Icons are small functions of a point around a centre at 0, joined and
 * cut from a few basic shapes, and their sprites are kept by name.
 */
#include "ui_input/kits/hub_style.h"

#include <map>

#include "ui_input/kits/hub_button_fx.h"
#include "ui_input/kits/sprite_shapes.h"

namespace Torvella::AllodolaSim::HubStyle {

using Engine::Clamp01;
using Engine::Image;
using Engine::SpritePtr;
using Engine::Vec2;

// Widgets

Image& Img(Node& parent, std::string_view name, SpritePtr sprite, Colour colour, Area area, float borderDivisor) {
	Image& image = AllodolaUI::Panel(parent, name, area, colour);
	image.SetSprite(std::move(sprite));
	image.SetBorderScale(borderDivisor);
	// Pictures let the pointer through, so those lying on a button do not take its clicks; Button
	// turns this back on for its background alone.
	image.catchesPointer = false;
	return image;
}

Engine::Text& Label(Node& parent, std::string_view name, std::string_view text, int size, Colour colour, Area area,
					TextAnchor align, FontStyle style) {
	Engine::Text& label = AllodolaUI::Label(parent, name, text, size, area, align, style);
	label.SetColour(colour);
	return label;
}

Engine::Button& Button(Node& parent, std::string_view name, std::string_view caption, Area area, bool primary, int size,
					   std::string_view icon) {
	// The primary sprite carries its own gradient, so it starts with plain white as its tint,
	// while the white round box takes its colour from Glass.
	Image& background = Img(parent, name, primary ? Primary() : Round(), primary ? Colour(1, 1, 1) : Glass, area);
	background.catchesPointer = true;
	Node& node = background.node();
	Engine::Button& button = node.Add<Engine::Button>();
	button.tints = false; // HubButtonFx colours all parts

	HubButtonFx::Parts parts;
	parts.background = background;
	parts.line = Img(node, "Cornice", RoundLine(), {1, 1, 1, primary ? 0 : 0.1f}, {});
	parts.accent = Img(node, "Accento", Round(), Gold, {0.012f, 0.22f, 0.024f, 0.78f}, 6);

	float captionFrom = 22;
	if (!icon.empty()) {
		constexpr float IconWidth = 36, IconCentre = 32;
		Image& picture = Img(node, "Icona", Icon(icon), primary ? Ink : Gold, {0, 0.18f, 0, 0.82f});
		picture.SetKeepAspect(true);
		// Both anchors sit on the left edge, so the offsets alone set the width: 32 - 18 = 14 to
		// 32 + 18 = 50. The caption then starts at 54, clear of the icon.
		picture.Transform().SetOffsets({IconCentre - IconWidth / 2, 0}, {IconCentre + IconWidth / 2, 0});
		parts.icon = picture;
		captionFrom = 54;
	}
	const Colour ink = primary ? Ink : Text;
	// SetText finds the caption by the child name "Text", so the two must change together.
	Engine::Text& text =
		Label(node, "Text", caption, size, ink, {0, 0.05f, 1, 0.95f}, TextAnchor::MiddleLeft, FontStyle::Bold);
	// The caption stops 34 before the right edge; the chevron below takes the strip from 32 to 8
	// before it.
	text.Transform().SetOffsets({captionFrom, 0}, {-34, 0});
	Engine::Text& chevron = Label(node, "Freccia", "›", size + 6, primary ? Ink : Dim, {1, 0.05f, 1, 0.95f},
								  TextAnchor::MiddleCentre, FontStyle::Bold);
	chevron.Transform().SetOffsets({-32, 0}, {-8, 0});

	parts.text = text;
	parts.chevron = chevron;
	// Comes last, because Init copies the parts, looks up the Button on this node and paints at
	// once. A part filled in later would not be coloured.
	node.Add<HubButtonFx>().Init(parts, primary);
	return button;
}

// Hub buttons hold their text in a child named "Text"; a null button, or one without such a child,
// is passed on to AllodolaUI.
void SetText(Engine::Button* button, std::string_view caption) {
	const Node* own = button ? button->node().Child("Text") : nullptr;
	if (Engine::Text* text = own ? own->Get<Engine::Text>() : nullptr) return text->SetText(caption);
	AllodolaUI::SetText(button, caption);
}

// Boxes and fades

/// A box with round corners, 64 pixels high, its colour running from left to right and a little brighter above.
static SpritePtr MakeRound(int width, bool outline, Colour left, Colour right) {
	constexpr int Height = 64;
	constexpr float Radius = 20;
	return SpriteShapes::Make("HubRound", width, Height, Radius + 3, [=](int x, int y) {
		// Measures from the pixel's middle to the box's centre. The box is drawn one pixel smaller
		// on each side, which leaves room for the soft edge.
		const Vec2 size(width, Height), p = Vec2(x, y) + 0.5f - size / 2.f;
		const float distance = SpriteShapes::RoundBoxDistance(p, size / 2.f - 1.f, Radius);
		// The distance is negative inside, so cover falls from 1 to 0 over the one pixel around
		// the edge.
		float cover = Clamp01(0.5f - distance);
		// Hollows the box out, leaving a rim about two pixels wide: a distance of -1 keeps full
		// cover, -2.1 gives half and -3 none.
		if (outline) cover = std::min(cover, Clamp01(distance + 2.6f));
		// Starts at 45 percent of the height, near row 29, and reaches about 5 percent extra
		// brightness in the top row.
		const float shade = 1 + 0.1f * Clamp01(float(y) / Height - 0.45f);
		// Dividing by width - 1 lets the last column reach `right` in full.
		return (Engine::Lerp(left, right, float(x) / float(width - 1)) * shade).WithAlpha(cover);
	});
}

SpritePtr Round() {
	static const SpritePtr sprite = MakeRound(64, false, {1, 1, 1}, {1, 1, 1});
	return sprite;
}
SpritePtr RoundLine() {
	static const SpritePtr sprite = MakeRound(64, true, {1, 1, 1}, {1, 1, 1});
	return sprite;
}
SpritePtr Primary() {
	static const SpritePtr sprite = MakeRound(128, false, Orange, Gold);
	return sprite;
}
SpritePtr White() { return AllodolaUI::WhiteSprite(); }

SpritePtr Band() {
	static const SpritePtr sprite = SpriteShapes::Make("HubBand", 256, 4, 0, [](int x, int) {
		// Holds an opacity of 0.9 up to about column 140, which is 0.55 * 255, then eases to 0 at
		// column 255.
		const float fade = Engine::SmoothStep(0, 1, (float(x) / 255 - 0.55f) / 0.45f);
		return Colour::Hex(0x060709, 0.9f * (1 - fade));
	});
	return sprite;
}
SpritePtr BarFade() {
	// Opacity falls evenly from 0.88 in row 0 to 0.55 in row 63.
	static const SpritePtr sprite = SpriteShapes::Make(
		"HubBarFade", 4, 64, 0, [](int, int y) { return Colour::Hex(0x040507, 0.88f - 0.33f * float(y) / 63); });
	return sprite;
}

// Icons

namespace {

using namespace SpriteShapes;

/// Three upright bars, `lit` of them filled.
float Bars(Vec2 p, int lit) {
	float cover = 0;
	for (int i = 0; i < 3; ++i) {
		// Half heights of 8, 15 and 22 with centres at half - 22 put the foot of each bar at -22,
		// so they grow upwards from a common line.
		const float half = 8 + 7 * float(i);
		const Vec2 q = p - Vec2(16 * i - 16, half - 22);
		const float bar = Box(q, {5.5f, half});
		// An unlit bar loses its inside and keeps a wall of 5.5 - 3.3 = 2.2 all round.
		cover = std::max(cover, i < lit ? bar : Cut(bar, Box(q, {3.3f, half - 2.2f})));
	}
	return cover;
}

float Wheel(Vec2 p) { return Cut(Disc(p, 8), Disc(p, 4)); }

// The lambdas in the table capture nothing, which lets the whole table be constexpr. Names are
// compared exactly and should stay unique, since Icon takes the last match.
struct NamedShape {
	std::string_view name;
	Shape shape;
};

// clang-format off
constexpr NamedShape Icons[] = {
	{"livello1",    [](Vec2 p) { return Bars(p, 1); }},
	{"livello2",    [](Vec2 p) { return Bars(p, 2); }},
	{"livello3",    [](Vec2 p) { return Bars(p, 3); }},
	{"barre_vuote", [](Vec2 p) { return Bars(p, 0); }},
	{"leva", [](Vec2 p) {
		return Join({Line(p, {-18, 10}, {14, 14}, 3.6f), Line(p, {-20, 10}, {-22, -2}, 3.6f), Disc(p - Vec2(16, 14), 7)});
	}},
	{"manubrio", [](Vec2 p) {
		return Join({Line(p, {-22, 6}, {22, 6}, 3.2f), Box(p - Vec2(-22, 6), {4.5f, 7}), Box(p - Vec2(22, 6), {4.5f, 7}),
					 Line(p, {0, 6}, {0, -18}, 3.2f)});
	}},
	{"piega", [](Vec2 p) {
		return Join({Arc(p - Vec2(0, -6), 18, 3.2f, 20, 160), Line(p, {17, 0}, {22, 9}, 3), Line(p, {17, 0}, {10, 7}, 3)});
	}},
	{"pistone", [](Vec2 p) {
		const Vec2 eye = p - Vec2(0, -22);
		return Join({Box(p - Vec2(0, 10), {14, 9}), Line(p, {0, 0}, {0, -20}, 3.4f), Disc(eye, 5.5f) * (1 - Disc(eye, 2.5f))});
	}},
	{"moneta", [](Vec2 p) {
		return Join({Cut(Disc(p, 22), Disc(p, 18)), Arc(p - Vec2(-2, 0), 9, 2.6f, 50, 310), Line(p, {-12, 3}, {4, 3}, 2.2f),
					 Line(p, {-12, -3}, {4, -3}, 2.2f)});
	}},
	{"maestro", [](Vec2 p) {
		// The dots are joined first so that one cut takes them out of the bubble; the tail is
		// added after the cut and stays whole.
		const float dots = Join({Disc(p - Vec2(-9, 4), 3), Disc(p - Vec2(0, 4), 3), Disc(p - Vec2(9, 4), 3)});
		const float tail = Join({Line(p, {-10, -10}, {-16, -20}, 3), Line(p, {-16, -20}, {-2, -10}, 3)});
		return Join({Cut(RoundBox(p - Vec2(0, 4), {22, 15}, 8), dots), tail});
	}},
	{"slot", [](Vec2 p) {
		return Join({Cut(RoundBox(p, {20, 16}, 5), RoundBox(p - Vec2(0, -2), {15, 9}, 3)), Box(p - Vec2(0, 10), {6, 2})});
	}},
	{"allodola", [](Vec2 p) {
		return Join({RoundBox(p - Vec2(6, -4), {16, 6}, 5), RoundBox(p - Vec2(8, 6), {8, 3}, 2.5f), Wheel(p - Vec2(-14, -12)),
					 Wheel(p - Vec2(14, -12)), Line(p, {-14, -12}, {-8, 8}, 3.2f), Line(p, {-8, 8}, {-16, 14}, 3)});
	}},
	{"tocco", [](Vec2 p) { return Join({Disc(p, 9), Cut(Disc(p, 22), Disc(p, 18))}); }},
	{"trascina", [](Vec2 p) {
		// Folding x onto its positive side draws the right arrowhead on the left as well.
		const Vec2 q(std::abs(p.x), p.y);
		return Join({Disc(p, 8), Line(q, {26, 0}, {14, 8}, 3), Line(q, {26, 0}, {14, -8}, 3)});
	}},
	{"pizzica", [](Vec2 p) {
		// Points below the falling diagonal are turned through the centre, so the one disc and
		// arrow drawn at the upper right appear again at the lower left.
		const Vec2 q = p.x + p.y < 0 ? -p : p;
		return Join({Disc(q - Vec2(9, 9), 6.5f), Line(q, {16, 16}, {26, 26}, 3), Line(q, {26, 26}, {26, 15}, 3)});
	}},
	{"mouse", [](Vec2 p) {
		return Join({Cut(RoundBox(p, {15, 23}, 14), RoundBox(p, {11, 19}, 11)), Line(p, {0, 22}, {0, 6}, 2.4f),
					 Box(p - Vec2(0, 12), {2.6f, 5})});
	}},
	{"indietro", [](Vec2 p) {
		return Join({Line(p, {-18, 0}, {0, 16}, 3.6f), Line(p, {-18, 0}, {0, -16}, 3.6f), Line(p, {-16, 0}, {20, 0}, 3.6f)});
	}},
	{"lucchetto", [](Vec2 p) {
		return Join({RoundBox(p - Vec2(0, -6), {16, 13}, 4), Arc(p - Vec2(0, 8), 11, 3.4f, 0, 180)});
	}},
};
// clang-format on

float Other(Vec2 p) { return Disc(p, 20); }

} // namespace

// Each name is drawn once and then served from the map. An unknown name gets the plain disc of
// Other, which is kept under that name too, so a misspelt name shows a dot and raises no error.
SpritePtr Icon(std::string_view name) {
	// std::less<> lets find compare with a string_view directly; a std::string is built only when
	// a new icon is stored.
	static std::map<std::string, SpritePtr, std::less<>> made;
	if (const auto found = made.find(name); found != made.end()) return found->second;
	Shape shape = Other;
	for (const NamedShape& icon : Icons)
		if (icon.name == name) shape = icon.shape;
	return made[std::string(name)] = Make("HubIcon", 64, shape);
}

} // namespace Torvella::AllodolaSim::HubStyle
