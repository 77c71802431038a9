/*
 * Builds the picture of a control from a few white shapes, tinted by the images that show them.
 * Icon is the way in: a key becomes a cap with its label, while a pad control is looked up first
 * among the face buttons, then among the caps, and at last gets its bare name on a cap. AddCap
 * puts letters on a shape and widens it for long ones, and NewImage makes each image with a size
 * that holds inside and outside a layout group. Each sprite is made at the first call and shared
 * from then on.
 */
#include "ui_input/kits/prompt_glyphs.h"

#include "engine/core/text.h"
#include "engine/ui/layout.h"
#include "ui_input/adaptation/responsive_scaler.h"
#include "ui_input/input/input_adapter.h"
#include "ui_input/kits/sprite_shapes.h"

namespace Torvella::AllodolaSim::PromptGlyphs {

using Engine::Image;
using Engine::SpritePtr;
using Engine::Vec2;

// Shapes

namespace {

using namespace SpriteShapes;

// An outline: three strokes, each 6.4 pixels wide, joined by taking the greatest cover. Their
// round ends close the corners.
float TriangleShape(Vec2 p) {
	constexpr Vec2 Top{0, 20}, Left{-19, -14}, Right{19, -14};
	constexpr float HalfWidth = 3.2f;
	return Join({Line(p, Top, Left, HalfWidth), Line(p, Left, Right, HalfWidth), Line(p, Right, Top, HalfWidth)});
}

} // namespace

SpritePtr Circle() {
	static const SpritePtr sprite = Make("Disco", 64, [](Vec2 p) { return Disc(p, 30); });
	return sprite;
}
SpritePtr Ring() {
	// The smaller disc is cut out of the larger, which leaves a stroke 7 pixels wide.
	static const SpritePtr sprite = Make("Cerchio", 64, [](Vec2 p) { return Cut(Disc(p, 22), Disc(p, 15)); });
	return sprite;
}
SpritePtr Square() {
	static const SpritePtr sprite =
		Make("Quadrato", 64, [](Vec2 p) { return Cut(Box(p, Vec2(20)), Box(p, Vec2(14))); });
	return sprite;
}
SpritePtr Triangle() {
	static const SpritePtr sprite = Make("Triangolo", 64, TriangleShape);
	return sprite;
}
SpritePtr Cross() {
	static const SpritePtr sprite = Make("Croce", 64, [](Vec2 p) {
		return Join({Line(p, {-18, -18}, {18, 18}, 3.5f), Line(p, {-18, 18}, {18, -18}, 3.5f)});
	});
	return sprite;
}
SpritePtr Round() {
	// The box begins 2 pixels from the sprite's edge and its corners take 12 more, so they end at
	// 14, inside the border of 16 that slicing does not stretch.
	static const SpritePtr sprite = Make(
		"Tasto", 64, [](Vec2 p) { return RoundBox(p, Vec2(30), 12); }, 16);
	return sprite;
}
SpritePtr Plus() {
	static const SpritePtr sprite = Make("Croce direzionale", 64, [](Vec2 p) {
		return Join({Box(p, {9, 26}), Box(p, {26, 9})});
	});
	return sprite;
}

// Glyphs

namespace {

// Dark enough, or light enough, for their letters.
constexpr Colour XboxA{0.20f, 0.52f, 0.17f}, XboxB{0.86f, 0.22f, 0.18f}, XboxX{0.18f, 0.45f, 0.83f},
	XboxY{0.95f, 0.75f, 0.15f};
constexpr Colour PsCross{0.45f, 0.62f, 0.95f}, PsCircle{0.95f, 0.38f, 0.40f}, PsSquare{0.90f, 0.50f, 0.85f},
	PsTriangle{0.30f, 0.85f, 0.70f};
constexpr Colour KeyCap{0.85f, 0.86f, 0.90f}, DarkCap{0.25f, 0.25f, 0.28f}, DPad{0.38f, 0.38f, 0.42f},
	PsDisc{0.12f, 0.12f, 0.14f};
constexpr Colour White{1, 1, 1}, Black{0, 0, 0};

using SpriteOf = SpritePtr (*)();
// One of the four face buttons. The letter, colour and ink serve the other families; PlayStation
// uses the symbol and its colour on a dark disc. The symbol is kept as a function, so the table
// can be constexpr and the sprite is made only when needed.
struct FaceButton {
	std::string_view control, letter;
	Colour colour, ink;
	SpriteOf symbol; // of the PlayStation family
	Colour symbolColour;
};
// A control drawn as letters on a shape, with the same colours for both families and only the
// letters differing.
struct Cap {
	std::string_view control; // or the beginning of its name, when it ends in '*'
	SpriteOf shape;
	Colour colour;
	std::string_view playStation, other; // letters
	Colour ink;
	float width; // times the height
};

// clang-format off
constexpr FaceButton FaceButtons[] = {
	{"buttonSouth", "A", XboxA, White, Cross,    PsCross},
	{"buttonEast",  "B", XboxB, White, Ring,     PsCircle},
	{"buttonWest",  "X", XboxX, White, Square,   PsSquare},
	{"buttonNorth", "Y", XboxY, Black, Triangle, PsTriangle},
};
constexpr Cap Caps[] = {
	{"leftShoulder",  Round,  DarkCap, "L1",      "LB",   White, 1.4f},
	{"rightShoulder", Round,  DarkCap, "R1",      "RB",   White, 1.4f},
	{"leftTrigger",   Round,  DarkCap, "L2",      "LT",   White, 1.4f},
	{"rightTrigger",  Round,  DarkCap, "R2",      "RT",   White, 1.4f},
	{"start",         Round,  DarkCap, "Options", "Menu", White, 2.4f},
	{"select",        Round,  DarkCap, "Create",  "View", White, 2.2f},
	{"dpad/up",       Plus,   DPad,    "↑",       "↑",    White, 1},
	{"dpad/down",     Plus,   DPad,    "↓",       "↓",    White, 1},
	{"dpad/left",     Plus,   DPad,    "←",       "←",    White, 1},
	{"dpad/right",    Plus,   DPad,    "→",       "→",    White, 1},
	{"leftStick*",    Circle, DarkCap, "L3",      "LS",   White, 1},
	{"rightStick*",   Circle, DarkCap, "R3",      "RS",   White, 1},
};
// clang-format on

bool Names(std::string_view entry, std::string_view control) {
	// "leftStick*" loses its star and fits "leftStick" as well as longer names such as
	// "leftStick/up"; an entry without a star must match exactly.
	return entry.ends_with('*') ? control.starts_with(entry.substr(0, entry.size() - 1)) : control == entry;
}

/// A cap with letters on it. It grows where they need more room.
void AddCap(Node& parent, SpriteOf shape, Colour colour, std::string_view letters, Colour ink, float width,
			float height) {
	constexpr int LeastSize = 18; // canvas units; capitals are 9 pixels high on a screen of 1280 × 800
	constexpr float Margin = 8;   // on both sides of the letters
	// Counts code points, not bytes: "↑" takes three bytes in UTF-8 but is one sign and so counts
	// as short.
	const bool isShort = Engine::CodePointCount(letters) <= 2;
	// At height 40 a short label gets size 22; a long one would get 17 and is raised to 18.
	const int size = std::max(LeastSize, Engine::RoundToInt(height * (isShort ? 0.55f : 0.42f)));

	Image& cap = NewImage(parent, "Tasto", shape(), colour, width, height);
	if (letters.empty()) return;
	Engine::Text& label =
		AllodolaUI::Label(cap.node(), "Lettera", letters, size, {}, TextAnchor::MiddleCentre, FontStyle::Bold);
	label.SetColour(ink);
	label.node().Add<KeepsTextSize>();
	Engine::TextStyle style = label.Style();
	// Without tags, a key's name is shown as it stands, even with a "<" in it.
	style.wrap = style.tags = false;
	style.letterScale = 0.95f; // measured for the cap
	label.SetStyle(style);
	if (isShort) return;
	// Measured only after the style is set, because wrapping and letter scale change the width.
	// The cap never gets narrower than `width`.
	const float wide = std::max(width, label.PreferredWidth() + 2 * Margin);
	// NewImage has added this element; without it there would be nothing to fetch here.
	cap.node().Get<Engine::LayoutElement>()->SetMinimum({wide, height});
}

} // namespace

Image& NewImage(Node& parent, std::string_view name, SpritePtr sprite, Colour colour, float width, float height) {
	Image& image = Image::Create(name, &parent, colour, sprite);
	image.catchesPointer = false;
	// The size is given twice: here for a parent that lays nothing out, such as the disc under a
	// symbol, and in the layout element for a row.
	image.Transform().SetSizeDelta({width, height});
	// Works because Round() hands out the same sprite on every call.
	if (sprite == Round()) image.SetBorderScale(2);
	Engine::LayoutElement& element = image.node().Add<Engine::LayoutElement>();
	element.SetMinimum({width, height});
	element.SetPreferred({width, height});
	return image;
}

std::string KeyLabel(std::string_view keyText) {
	static constexpr std::string_view Arrows[][2] = {
		{"Up Arrow", "↑"}, {"Down Arrow", "↓"}, {"Left Arrow", "←"}, {"Right Arrow", "→"}};
	static constexpr std::string_view Words[][2] = {{"Space", "Spazio"}, {"Backspace", "Canc"}, {"Escape", "Esc"}};
	if (keyText.empty()) return "?";
	// Arrows come before the sides are removed, or "Left Arrow" would end as "Arrow".
	for (const auto& [key, arrow] : Arrows)
		if (keyText == key) return std::string(arrow);
	// Both sides of a key share a label: "Left Shift" and "Right Shift" each give "Shift". The
	// words below are compared with the shortened name.
	const std::string name = Engine::Replace(Engine::Replace(std::string(keyText), "Left ", ""), "Right ", "");
	for (const auto& [key, word] : Words)
		if (name == key) return std::string(word);
	return name;
}

void Icon(Node& parent, std::string_view control, bool pad, PadFamily family, std::string_view keyText, float size) {
	if (!pad) {
		const std::string key = KeyLabel(keyText);
		// A first estimate from the number of signs, at least a square: at size 40 "A" stays at 40
		// and "Esc" gets 3 * 40 * 0.36 + 14 = 57.2. AddCap may still widen labels of more than two
		// signs.
		const float width = std::max(size, float(Engine::CodePointCount(key)) * size * 0.36f + 14);
		return AddCap(parent, Round, KeyCap, key, Black, width, size);
	}
	const bool isPlayStation = family == PadFamily::PlayStation;
	for (const FaceButton& button : FaceButtons) {
		if (button.control != control) continue;
		if (!isPlayStation) return AddCap(parent, Circle, button.colour, button.letter, button.ink, size, size);
		Image& disc = NewImage(parent, "Tasto", Circle(), PsDisc, size, size);
		NewImage(disc.node(), "Simbolo", button.symbol(), button.symbolColour, 0.8f * size, 0.8f * size);
		return;
	}
	// Widths are multiples of the height: at size 40 a shoulder cap is 56 wide and "Options"
	// starts from 96.
	for (const Cap& cap : Caps)
		if (Names(cap.control, control))
			return AddCap(parent, cap.shape, cap.colour, isPlayStation ? cap.playStation : cap.other, cap.ink,
						  cap.width * size, size);
	// The square is only the least size, as AddCap widens it for a name of more than two signs.
	AddCap(parent, Round, DarkCap, control, White, size, size); // its name on a cap
}

} // namespace Torvella::AllodolaSim::PromptGlyphs
