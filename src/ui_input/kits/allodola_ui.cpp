#include "ui_input/kits/allodola_ui.h"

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
constexpr float CaptionInset = 6; // between a button's side and its caption

constexpr float SpriteRadius = 12; // pixels
SpritePtr Rounded() {
	static const SpritePtr sprite = SpriteShapes::Make(
		"AllodolaUI_Tondo", 32, [](Vec2 p) { return SpriteShapes::RoundBox(p, Vec2(16), SpriteRadius); },
		SpriteRadius + 1);
	return sprite;
}

/// A control tints one graphic by its state. This dims its other parts too while it is switched off.
class DimsWhenOff final : public Engine::Component {
public:
	void OnStart() override { control = node().Get<Engine::Selectable>(); }
	void OnFrame() override {
		if (!control || control->Interactable() == on) return;
		on = !on;
		const float light = on ? 1 : 0.6f;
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
	image.SetBorderScale(SpriteRadius / radius);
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
	Label(face.node(), "Text", caption, size, {}, TextAnchor::MiddleCentre, FontStyle::Bold)
		.Transform()
		.SetOffsets({CaptionInset, 0}, {-CaptionInset, 0});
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
	element.SetMinimum({-1, height});
	element.SetPreferred({-1, height});
	return row.Transform();
}

Colour LightColor(CompatLight light) {
	const int number = int(light);
	return number == 0 ? Green : number == 1 ? Yellow : Red;
}

SpritePtr WhiteSprite() {
	static const SpritePtr sprite = SpriteShapes::Make("AllodolaUI_White", 4, [](Vec2) { return 1.f; });
	return sprite;
}

} // namespace Torvella::AllodolaSim::AllodolaUI
