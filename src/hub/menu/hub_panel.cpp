/*
 * Gives the pages of the hub their common frame and their widgets. The panel's constructor builds
 * an inactive page with headings, a fade group and an effect that starts over whenever the page is
 * switched on. The kit adds rows, texts that shrink to fit and selectors. A selector turns its
 * arrows, a click and a pad's sideways move into calls of one function with a step; it never
 * writes the value itself, so the page has to do that.
 */
#include "hub/menu/hub_panel.h"

#include "engine/core/clock.h"
#include "hub/menu/hub_manager.h"
#include "ui_input/adaptation/responsive_scaler.h"
#include "ui_input/kits/hub_button_fx.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using HubStyle::Img;
using HubStyle::Label;

static constexpr Area Band{0.026f, 0.085f, 0.312f, 0.965f}; // of the screen, where every page stands

/// Slides a page in from the left while it fades in.
class HubPanelFx final : public Component {
public:
	void OnEnable() override {
		t = 0;
		// Applied at once, so that the page doesn't stand in its final place for a moment before
		// it slides.
		Apply();
	}
	void OnFrame() override {
		if (t >= 1) return;
		// Unscaled time keeps the slide going when the game's clock is slowed or stopped. The
		// limit of 1 makes a long frame end exactly in place.
		t = std::min(t + Clock::UnscaledFrameTime() / Seconds, 1.f);
		Apply();
	}

private:
	void Apply() {
		// Fast at first, then slowing down: at t = 0.5 it is 0.75, so the page is three quarters
		// opaque and 0.25 × 36 = 9 units left of its place.
		const float eased = 1 - (1 - t) * (1 - t);
		node().Get<CanvasGroup>()->SetAlpha(eased);
		node().Get<UiTransform>()->SetPosition({(eased - 1) * Way, 0});
	}

	static constexpr float Seconds = 0.22f, Way = 36; // canvas units
	float t = 0;                                      // 0..1
};

HubPanel::HubPanel(MainMenuAndGarageHubManager& hub, std::string_view name, std::string_view over,
				   std::string_view title)
	: hub(hub) {
	Node& page = AllodolaUI::Rect(*hub.canvas, name, Band).node();
	// Switched off before the effect is added, so the slide waits until the page is shown.
	page.SetActive(false);
	// Needed by HubPanelFx, which uses the group without a check.
	page.Add<CanvasGroup>();
	page.Add<HubPanelFx>();
	Label(page, "Sopratitolo", over, 18, HubStyle::Gold, {0, 0.955f, 1, 1}, TextAnchor::MiddleLeft, FontStyle::Bold);
	Label(page, "Titolo", title, HubStyle::Title, HubStyle::Text, {0, 0.885f, 1, 0.955f}, TextAnchor::MiddleLeft,
		  FontStyle::Bold);
	Img(page, "Sottolineatura", HubStyle::Round(), HubStyle::Orange, {0, 0.872f, 0.16f, 0.879f}, 8);
	node = page;
}

Button& HubPanel::BackButton(std::string_view caption, float y1) {
	Button& button = HubStyle::Button(*node, "Indietro", caption, {0, 0, 0.44f, y1}, false, HubStyle::Desc, "indietro");
	// Holds the panel itself, so the panel has to live as long as its button.
	button.clicked.Add([this] { hub.Back(); });
	return button;
}

Button& HubKit::Row(Node& parent, std::string_view name, std::string_view caption, Area area, std::string_view icon,
					bool primary) {
	Button& row = HubStyle::Button(parent, name, caption, area, primary, HubStyle::ButtonSize, icon);
	row.navigation.mode = Selectable::Navigation::Mode::Vertical;
	return row;
}

void HubKit::Fit(Node& widget, int size, bool wrap) {
	constexpr int Least = 15; // canvas units
	// A button has its caption in a child of this name; a label is the text itself. Either may be
	// passed.
	Node* caption = widget.Child("Text");
	Text& text = *(caption ? *caption : widget).Get<Text>();
	TextStyle style = text.Style();
	style.wrap = wrap;
	text.SetStyle(style);
	KeepsTextSize::Give(text, size, Least);
}

// Values to choose

/// Left and right of a pad change the value; up and down go on to the next row.
class HubSelectorMove final : public Component, public PointerHandler {
public:
	HubSelectorMove() : PointerHandler(Move) {}
	std::function<void(int step)> change;
	// Returns true only for a move it has used, so up and down are left to the row's navigation.
	// `change` is called unchecked and must be set before the first move.
	bool OnMove(MoveDirection direction) override {
		const bool sideways = direction == MoveDirection::Left || direction == MoveDirection::Right;
		if (sideways) change(direction == MoveDirection::Left ? -1 : 1);
		return sideways;
	}
};

static Button& Arrow(Node& row, std::string_view name, std::string_view glyph, float x0, float x1) {
	Image& face = Img(row, name, HubStyle::Round(), {1, 1, 1, 0.07f}, {x0, 0.18f, x1, 0.82f});
	// Without this the click would fall through to the row behind, which counts every click as +1.
	face.catchesPointer = true;
	Button& arrow = face.node().Add<Button>();
	// The pad's focus never lands on an arrow; it stays on the row, where HubSelectorMove takes
	// left and right.
	arrow.navigation.mode = Selectable::Navigation::Mode::None;
	arrow.colours.highlighted = {2.2f, 1.9f, 1.2f};
	arrow.colours.pressed = {3, 2.4f, 1.2f};
	Label(arrow.node(), "Freccia", glyph, 30, HubStyle::Gold, {}, TextAnchor::MiddleCentre, FontStyle::Bold);
	return arrow;
}

HubKit::Selector HubKit::MakeSelector(Node& parent, std::string_view name, std::string_view icon,
									  std::string_view label, float y0, float y1,
									  const std::function<void(int step)>& change) {
	constexpr float IconWidth = 34, IconCentre = 30; // canvas units
	Image& background = Img(parent, name, HubStyle::Round(), HubStyle::Glass, {0, y0, 1, y1});
	background.catchesPointer = true;
	Node& node = background.node();
	Button& row = node.Add<Button>();
	row.tints = false; // HubButtonFx colours all parts
	row.navigation.mode = Selectable::Navigation::Mode::Vertical;

	HubButtonFx::Parts parts;
	parts.background = background;
	parts.line = Img(node, "Cornice", HubStyle::RoundLine(), {1, 1, 1, 0.1f}, {});
	parts.accent = Img(node, "Accento", HubStyle::Round(), HubStyle::Gold, {0.012f, 0.22f, 0.024f, 0.78f}, 6);
	Image& picture = Img(node, "Icona", HubStyle::Icon(icon), HubStyle::Gold, {0.035f, 0.2f, 0.035f, 0.8f});
	picture.SetKeepAspect(true);
	// Both anchors lie at the same x, so the offsets alone make the width: from 30 - 17 = 13 to 30
	// + 17 = 47 units.
	picture.Transform().SetOffsets({IconCentre - IconWidth / 2, 0}, {IconCentre + IconWidth / 2, 0});
	Fit(Label(node, "Etichetta", label, HubStyle::Desc, HubStyle::Dim, {0.13f, 0.52f, 0.74f, 0.95f}).node(), 23);
	// Starts empty and is returned in the Selector for the page to fill. It bears the name that
	// Fit looks for.
	Text& value = Label(node, "Text", "", HubStyle::ButtonSize, HubStyle::Text, {0.13f, 0.05f, 0.78f, 0.56f},
						TextAnchor::MiddleLeft, FontStyle::Bold);
	TextStyle style = value.Style();
	style.wrap = false;
	value.SetStyle(style);
	parts.text = value;

	// `change` is copied into every callback, so whatever it captures has to live as long as the
	// row.
	Arrow(node, "Meno", "‹", 0.78f, 0.88f).clicked.Add([change] { change(-1); });
	Arrow(node, "Piu", "›", 0.885f, 0.985f).clicked.Add([change] { change(1); });
	// A click on the row itself can only go forward, which reaches every value if the caller's
	// list goes round.
	row.clicked.Add([change] { change(1); });
	node.Add<HubSelectorMove>().change = change;
	node.Add<HubButtonFx>().Init(parts, false);
	return {row, value};
}

} // namespace Torvella::AllodolaSim
