/*
 * Builds the canvas widgets out of nodes, images and texts. Rect makes and places a child, Panel
 * puts an image on it and Label makes a text; buttons, bars, sliders, toggles and lists are put
 * together from these. The rounded, edge and white sprites are drawn once, at their first use, and
 * then shared. Two small components stay on the controls and recolour their parts as the state
 * changes.
 */
#include "ui_input/kits/allodola_ui.h"

#include "engine/render/graphics.h"
#include "engine/ui/layout.h"
#include "ui_input/kits/sprite_shapes.h"

namespace Torvella::AllodolaSim::AllodolaUI {

using Engine::Canvas;
using Engine::Image;
using Engine::SpritePtr;
using Engine::UiTransform;
using Engine::Vec2;
using Engine::Vec4;

namespace {

constexpr Colour ButtonHover{1.2f, 1.2f, 1.2f}, ButtonPressed{0.7f, 0.7f, 0.7f}, ButtonOff{0.5f, 0.5f, 0.5f, 0.6f};
constexpr Colour Selected{1.45f, 1.15f, 0.45f}; // golden: the pad's focus
constexpr Colour BarTrack{0.15f, 0.15f, 0.17f}, SliderTrack{0.18f, 0.18f, 0.20f}, ToggleBox{0.25f, 0.25f, 0.28f};
constexpr Colour ListBg{0, 0, 0, 0.25f};
constexpr float CaptionInset = 8; // between a button's side and its caption

// The typeface is wide and has tall small letters: at its full size it would fill every box to the brim.
constexpr float LetterScale = 0.87f;

constexpr float SpriteRadius = 12; // pixels
SpritePtr Rounded() {
	// The border is 13 of the 32 pixels on each side, so 6 in the middle stretch while the corners
	// keep their shape.
	static const SpritePtr sprite = SpriteShapes::Make(
		"AllodolaUI_Tondo", 32, [](Vec2 p) { return SpriteShapes::RoundBox(p, Vec2(16), SpriteRadius); },
		SpriteRadius + 1);
	return sprite;
}

constexpr float CardRadius = 10, ShadowReach = 22; // canvas units
/// What lies on and around a card's edge; clear inside.
SpritePtr CardEdge() {
	constexpr int Size = 72;
	constexpr float Hairline = 1.5f;
	static const SpritePtr sprite =
		SpriteShapes::Make("AllodolaUI_Bordo", Size, Size, CardRadius + ShadowReach + 2, [](int x, int y) {
			const Vec2 p = Vec2(x, y) + 0.5f - Size / 2.f;
			const float outside = SpriteShapes::RoundBoxDistance(p, Vec2(Size / 2.f - ShadowReach), CardRadius);
			// The hairline lies just inside the edge: full down to 1 pixel in, half as strong at
			// 1.5 and gone at 2, so the card's own colour shows.
			if (outside < 0) return Colour(0.3f, 0.32f, 0.36f, 0.55f * Engine::Clamp01(outside + Hairline + 0.5f));
			// Squared, the shadow falls off fast: 0.5 at the edge, 0.125 at 11 pixels out and
			// nothing at 22.
			const float near = Engine::Clamp01(1 - outside / ShadowReach);
			return Colour(0, 0, 0, 0.5f * near * near);
		});
	return sprite;
}

/// Light letters can't be read on the accent colour: there the caption of a button that is on turns dark.
class DarkOnAccent final : public Engine::Component {
public:
	// It runs late so that a colour set on the face in an OnFrame already counts. While the button
	// is off the tint is left to DimsWhenOff, which writes it once and would be overwritten here.
	// The match with Accent is exact: a slightly different orange keeps its light caption.
	void OnLateFrame() override {
		if (!face || !caption || !node().Get<Engine::Button>()->Interactable()) return;
		const float light = face->GetColour() == Accent ? 0.09f : 1;
		caption->SetTint({light, light, light});
	}
	Engine::Handle<Image> face;
	Engine::Handle<Engine::Text> caption;
};

/// A control tints one graphic by its state. This dims its other parts too while it is switched off.
class DimsWhenOff final : public Engine::Component {
public:
	void OnStart() override { control = node().Get<Engine::Selectable>(); }
	void OnFrame() override {
		// Tints are written only when the state changes. As on starts out true, a control that is
		// switched off from the beginning is dimmed in its first frame; a part added while it is
		// off stays bright.
		if (!control || control->Interactable() == on) return;
		on = !on;
		const float light = on ? 1 : 0.66f;
		// The tinted graphic is left out because the control colours it itself: the handle of a
		// slider, the box of a toggle, the face of a button.
		const Engine::Graphic* tinted = control->target ? control->target.Get() : node().Get<Engine::Graphic>();
		for (Engine::Graphic* part : node().AllBelow<Engine::Graphic>())
			if (part != tinted) part->SetTint({light, light, light});
	}

private:
	Engine::Handle<Engine::Selectable> control;
	bool on = true;
};

} // namespace

void RoundCorners(Image& image, float radius) {
	image.SetSprite(Rounded());
	// The sprite's 12-pixel corner is drawn as radius units: 6 gives a scale of 2, a card's 10
	// gives 1.2. The radius must be above zero.
	image.SetBorderScale(SpriteRadius / radius);
}

void Back(Image& panel) { panel.SetEdges({{.colour = {0, 0, 0}, .distance = Vec2(0), .shadowOnly = true}}); }

Image& Card(Node& parent, std::string_view name, Area area, Colour colour) {
	Image& card = Panel(parent, name, area, colour);
	RoundCorners(card, CardRadius);
	Back(card);
	Image& edge = Panel(card.node(), "Bordo", {}, {1, 1, 1});
	edge.SetSprite(CardEdge());
	// The shadow reaches past the card and would take presses meant for its neighbours.
	edge.catchesPointer = false;
	// Negative insets make the edge 22 units larger than the card on each side, which puts the
	// sprite's hairline on the card's border and its shadow outside.
	Inset(edge.node(), -ShadowReach, -ShadowReach);
	return card;
}

void Inset(const Node& widget, float x, float y) { widget.Get<UiTransform>()->SetOffsets({x, y}, {-x, -y}); }

int SizeForScreen(int size) {
	constexpr float Reference = 16 / 9.f, Most = 1.18f;
	const Vec2 screen = Engine::Graphics::ScreenSize();
	// A 2000 × 1000 screen is 1.125 times as long as 16:9, so 24 becomes 27; 2400 × 1080 would
	// give 1.25 and stops at 1.18. Narrower screens keep the size, and the 1 avoids a division by
	// zero when the screen has no height.
	return Engine::RoundToInt(float(size) * std::clamp(screen.x / std::max(screen.y, 1.f) / Reference, 1.f, Most));
}

Canvas& EnsureCanvas(Node& node, int sortOrder) {
	Canvas& canvas = node.GetOrAdd<Canvas>();
	canvas.order = sortOrder;
	return canvas;
}

UiTransform& Rect(Node& parent, std::string_view name, Area area) {
	UiTransform& rect = UiTransform::Create(name, &parent);
	Place(rect, area);
	return rect;
}

void Place(UiTransform& rect, Area area) {
	rect.SetPivot(Vec2(0.5f));
	rect.Place(area.x0, area.y0, area.x1, area.y1);
}

Image& Panel(Node& parent, std::string_view name, Area area, Colour colour) {
	Image& panel = Rect(parent, name, area).node().Add<Image>();
	panel.SetColour(colour);
	return panel;
}

Engine::Text& Label(Node& parent, std::string_view name, std::string_view text, int size, Area area, TextAnchor align,
					FontStyle style) {
	Engine::TextStyle look;
	look.size = float(size);
	look.letterScale = LetterScale;
	look.bold = style == FontStyle::Bold;
	look.italic = style == FontStyle::Italic;
	look.colour = TextCol;
	look.anchor = align;
	Engine::Text& label = Engine::Text::Create(name, &parent, text, look);
	Place(label.Transform(), area);
	label.catchesPointer = false;
	return label;
}

Engine::Button& Button(Node& parent, std::string_view name, std::string_view caption, Area area, int size) {
	Image& face = Panel(parent, name, area, BtnCol);
	RoundCorners(face);
	Engine::Button& button = face.node().Add<Engine::Button>();
	button.colours.highlighted = ButtonHover;
	button.colours.pressed = ButtonPressed;
	button.colours.selected = Selected;
	button.colours.disabled = ButtonOff;
	// CloudUI::Btn looks this child up by the name Text, so the name must stay.
	Engine::Text& label = Label(face.node(), "Text", caption, size, {}, TextAnchor::MiddleCentre, FontStyle::Bold);
	Inset(label.node(), CaptionInset, 0);
	DarkOnAccent& ink = button.node().Add<DarkOnAccent>();
	ink.face = face;
	ink.caption = label;
	button.node().Add<DimsWhenOff>();
	return button;
}

void SetText(Engine::Button* button, std::string_view caption) {
	if (Engine::Text* text = button ? button->node().GetBelow<Engine::Text>() : nullptr) text->SetText(caption);
}

Image& Bar(Node& parent, std::string_view name, Area area, Colour fillColour) {
	Image& track = Panel(parent, name, area, BarTrack);
	RoundCorners(track);
	Image& fill = Panel(track.node(), "Fill", {}, fillColour);
	RoundCorners(fill);
	fill.SetFill(Image::Fill::Horizontal, 0);
	return fill;
}

Engine::Slider& Slider(Node& parent, std::string_view name, Area area, float min, float max, float value,
					   bool wholeNumbers) {
	constexpr float HandleWidth = 22;
	constexpr Area Track{0, 0.35f, 1, 0.65f};
	Node& root = Rect(parent, name, area).node();
	RoundCorners(Panel(root, "Background", Track, SliderTrack));
	Image& fill = Panel(Rect(root, "Fill Area", Track).node(), "Fill", {}, Accent);
	RoundCorners(fill);
	Image& handle = Panel(Rect(root, "Handle Slide Area", {}).node(), "Handle", {0, 0, 0, 1}, TextCol);
	RoundCorners(handle);
	handle.Transform().SetSizeDelta({HandleWidth, 0});

	Engine::Slider& slider = root.Add<Engine::Slider>();
	slider.fill = fill.Transform();
	slider.handle = handle.Transform();
	slider.target = handle;
	slider.colours.selected = Selected;
	slider.SetRange(min, max, wholeNumbers);
	slider.Set(value);
	slider.node().Add<DimsWhenOff>();
	return slider;
}

Engine::Toggle& Toggle(Node& parent, std::string_view name, std::string_view label, Area area, bool on, int size) {
	Node& root = Rect(parent, name, area).node();
	Image& box = Panel(root, "Box", {0, 0.15f, 0.08f, 0.85f}, ToggleBox);
	Image& check = Panel(box.node(), "Check", {0.18f, 0.18f, 0.82f, 0.82f}, Accent);
	for (Image* square : {&box, &check}) {
		square->SetSprite(Rounded());
		// Drawn whole and with its aspect kept, the sprite stays a square with corners in
		// proportion, whatever shape the row gives the box.
		square->SetKind(Image::Kind::Simple);
		square->SetKeepAspect(true);
	}
	Label(root, "Label", label, size, {0.11f, 0, 1, 1});

	Engine::Toggle& toggle = root.Add<Engine::Toggle>();
	toggle.target = box;
	toggle.mark = check;
	toggle.colours.selected = Selected;
	toggle.Set(on, false);
	toggle.node().Add<DimsWhenOff>();
	return toggle;
}

UiTransform& ScrollList(Node& parent, std::string_view name, Area area) {
	Image& list = Panel(parent, name, area, ListBg);
	Image& viewport = Panel(list.node(), "Viewport", {}, {1, 1, 1, 0.01f}); // catches drags between the rows
	viewport.node().Add<Engine::ClipRect>();
	UiTransform& content = UiTransform::Create("Content", &viewport.node());
	content.SetPivot({0.5f, 1});
	content.SetPlace({0, 1}, {1, 1}, Vec2(0), Vec2(0));
	content.node().Add<Engine::VerticalGroup>().Set({.padding = Vec4(6), .spacing = 4, .expandHeight = false});
	content.node().Add<Engine::FitContent>();

	Engine::ScrollView& scroll = list.node().Add<Engine::ScrollView>();
	scroll.viewport = viewport.Transform();
	scroll.content = content;
	scroll.elastic = false;
	scroll.wheelStep = 30;
	return content;
}

UiTransform& Row(Node& content, std::string_view name, float height, Colour background) {
	Image& row = Image::Create(name, &content, background);
	Engine::LayoutElement& element = row.node().Add<Engine::LayoutElement>();
	// The same height as minimum and preferred keeps the group from squeezing the row when the
	// list is full; -1 leaves the width to the group.
	element.SetMinimum({-1, height});
	element.SetPreferred({-1, height});
	return row.Transform();
}

Colour LightColor(CompatLight light) {
	// The enum is only declared here, without its names, so the number decides: 0 is green, 1
	// yellow and anything else red.
	const int number = int(light);
	return number == 0 ? Green : number == 1 ? Yellow : Red;
}

SpritePtr WhiteSprite() {
	static const SpritePtr sprite = SpriteShapes::Make("AllodolaUI_White", 4, [](Vec2) { return 1.f; });
	return sprite;
}

} // namespace Torvella::AllodolaSim::AllodolaUI
