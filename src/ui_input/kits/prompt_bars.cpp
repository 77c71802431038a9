/*
 * Draws two bars that tell the player which control does what, as rows of glyph and caption pairs.
 * Both compare the input adapter's scheme and pad family with those last drawn, frame by frame,
 * and on a difference throw their items away and make new ones. ButtonPromptBar gets its actions
 * from the caller and asks the adapter for their bindings; HubCommandBar has four fixed commands
 * whose icons depend on the scheme. PromptGlyphs makes the pictures of keys and pad controls,
 * AddCaption the text behind them.
 */
#include "ui_input/kits/prompt_bars.h"

#include "engine/ui/layout.h"
#include "ui_input/input/input_adapter.h"
#include "ui_input/kits/hub_style.h"
#include "ui_input/kits/prompt_glyphs.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

/// Children side by side at their own sizes.
void MakeRow(Node& node, float spacing, TextAnchor align, Vec4 padding = Vec4(0)) {
	// Fill comes here again with the same node, and destroying its children leaves the group in
	// place, so the group is fetched if there and added only once.
	node.GetOrAdd<HorizontalGroup>().Set(
		{.padding = padding, .spacing = spacing, .align = align, .expandWidth = false, .expandHeight = false});
}

/// One line behind a glyph. Its place in the row is as wide as the text is now, also when the adapter has enlarged it.
Text& AddCaption(Node& item, std::string_view caption, int size, float height, FontStyle fontStyle) {
	Text& text = AllodolaUI::Label(item, "Testo", caption, size, {}, TextAnchor::MiddleLeft, fontStyle);
	TextStyle style = text.Style();
	style.wrap = false;
	text.SetStyle(style);
	// Only the height is set; -1 leaves the width to the text itself.
	text.node().Add<LayoutElement>().SetPreferred({-1, height});
	return text;
}

} // namespace

// Any screen's bar

ButtonPromptBar& ButtonPromptBar::Build(Node& parent, std::string_view name, Area area) {
	Image& panel = AllodolaUI::Panel(parent, name, area, {0, 0, 0, 0.55f});
	panel.catchesPointer = false;
	AllodolaUI::RoundCorners(panel, 10);
	AllodolaUI::Back(panel);
	return panel.node().Add<ButtonPromptBar>();
}

void ButtonPromptBar::Set(std::vector<Entry> newEntries) {
	entries = std::move(newEntries);
	// Only marks the bar as out of date: Fill runs in the next OnFrame, so several calls within a
	// frame cost one fill. A changed fontSize needs Rebuild() as well, since it is read in Fill.
	Rebuild();
}

void ButtonPromptBar::OnFrame() {
	const auto& input = CrossPlatformInputAndUIAdapter::I();
	// Rebuild() sets shownScheme to -1, which matches no scheme, so this test fails once and the
	// bar is filled again.
	if (shownScheme == int(input.Scheme) && shownFamily == int(input.Family)) return;
	shownScheme = int(input.Scheme);
	shownFamily = int(input.Family);
	Fill();
}

void ButtonPromptBar::Fill() {
	auto& input = CrossPlatformInputAndUIAdapter::I();
	const bool pad = input.Scheme == InputScheme::Gamepad;
	const bool visible = input.Scheme != InputScheme::Touch && !entries.empty();
	const float height = float(fontSize + 13);
	// Comes before the early return, so a hidden bar keeps no old items. Below, the panel's image
	// is switched off alone, not the node that carries this component.
	node().DestroyChildren();
	if (Image* background = node().Get<Image>()) background->SetEnabled(visible);
	if (!visible) return;
	MakeRow(node(), 26, TextAnchor::MiddleCentre, {10, 4, 10, 4});
	for (const Entry& entry : entries) {
		const std::string control = input.ControlOf(entry.action, pad);
		if (control.empty()) continue;
		Node& item = UiTransform::Create("Comando", &node()).node();
		MakeRow(item, 8, TextAnchor::MiddleLeft);
		PromptGlyphs::Icon(item, control, pad, input.Family, input.BindingText(entry.action), height);
		AddCaption(item, entry.label, fontSize, height, FontStyle::Normal).SetColour(AllodolaUI::DimText);
	}
}

// The hub's bar

static constexpr float IconSize = 40;
static constexpr int CaptionSize = 20;

HubCommandBar& HubCommandBar::Build(Node& canvas) {
	Node& bar = HubStyle::Img(canvas, "BarraComandi", HubStyle::BarFade(), {1, 1, 1}, {0, 0, 1, 0.068f}).node();
	HubStyle::Img(bar, "Filo", HubStyle::White(), {1, 0.76f, 0.24f, 0.35f}, {0, 0.975f, 1, 1});
	// Nothing is filled here: shown starts at -1, so the first OnFrame calls Rebuild, which needs
	// both row and device to be set by then.
	HubCommandBar& made = bar.Add<HubCommandBar>();
	made.row = AllodolaUI::Rect(bar, "Comandi", {0.02f, 0.06f, 0.84f, 0.94f});
	MakeRow(made.row->node(), 44, TextAnchor::MiddleCentre);
	made.device = HubStyle::Label(bar, "Dispositivo", "", 18, HubStyle::Dim, {0.84f, 0.06f, 0.985f, 0.94f},
								  TextAnchor::MiddleRight);
	return made;
}

void HubCommandBar::OnFrame() {
	const auto& input = CrossPlatformInputAndUIAdapter::I();
	if (shown != int(input.Scheme) || shownFam != int(input.Family)) Rebuild();
}

/// A gesture's icon on a dark disc.
static void Pic(Node& parent, std::string_view icon) {
	Image& disc = PromptGlyphs::NewImage(parent, "Icona_" + std::string(icon), PromptGlyphs::Circle(),
										 {0.20f, 0.21f, 0.24f, 0.95f}, IconSize, IconSize);
	// The symbol hangs on the disc and not on the row, so the row places the two as one picture;
	// 0.78 of 40 makes it 31.2 units wide.
	PromptGlyphs::NewImage(disc.node(), "Simbolo", HubStyle::Icon(icon), HubStyle::Text, 0.78f * IconSize,
						   0.78f * IconSize);
}

void HubCommandBar::Rebuild() {
	const auto& input = CrossPlatformInputAndUIAdapter::I();
	const InputScheme scheme = input.Scheme;
	const PadFamily family = input.Family;
	// Noted before the check below, so a bar without its row or device does not come back here
	// every frame.
	shown = int(scheme);
	shownFam = int(family);
	if (!row || !device) return;
	row->node().DestroyChildren();

	// Makes one command: icons first, then the caption. A hint stands in grey before the label, so
	// zoom under touch reads "Pizzica  Zoom" with the first word grey.
	const auto item = [&](const std::string& label, const std::function<void(Node&)>& addIcons,
						  std::string_view hint = "") {
		Node& made = UiTransform::Create("Comando_" + label, &row->node()).node();
		MakeRow(made, 8, TextAnchor::MiddleLeft);
		addIcons(made);
		const std::string caption = hint.empty() ? label : "<color=#BFC3CA>" + std::string(hint) + "</color>  " + label;
		AddCaption(made, caption, CaptionSize, IconSize, FontStyle::Bold).SetColour(HubStyle::Text);
	};
	const auto pic = [](const char* icon) { return [=](Node& at) { Pic(at, icon); }; };
	// The returned function copies the list, but a list only refers to its array, which lives
	// until the end of the full expression. It must therefore run inside the same item(...) call
	// and not be kept for later.
	const auto pad = [&](std::initializer_list<const char*> controls) {
		return [=](Node& at) {
			for (const char* control : controls) PromptGlyphs::Icon(at, control, true, family, "", IconSize);
		};
	};
	// These texts take the place of a binding's; "Invio" and "Esc" pass through KeyLabel
	// unchanged.
	const auto key = [&](const char* text) {
		return [=](Node& at) { PromptGlyphs::Icon(at, "", false, family, text, IconSize); };
	};

	static const std::string Confirm = "Conferma", Back = "Indietro", Turn = "Ruota Allodolina", Zoom = "Zoom";
	switch (scheme) {
	case InputScheme::Touch:
		item(Confirm, pic("tocco"), "Tocca");
		item(Back, pic("indietro"));
		item(Turn, pic("trascina"), "Trascina");
		item(Zoom, pic("pizzica"), "Pizzica");
		device->SetText("Touch");
		break;
	case InputScheme::Gamepad:
		item(Confirm, pad({"buttonSouth"}));
		item(Back, pad({"buttonEast"}));
		item(Turn, pad({"rightStick"}));
		item(Zoom, pad({"leftTrigger", "rightTrigger"}));
		// Every family but PlayStation counts as Xbox here, as it does in PromptGlyphs::Icon.
		device->SetText(family == PadFamily::PlayStation ? "Controller PlayStation" : "Controller Xbox");
		break;
	case InputScheme::KeyboardMouse:
		item(Confirm, key("Invio"));
		item(Back, key("Esc"));
		item(Turn, pic("mouse"), "Trascina");
		item(Zoom, pic("mouse"), "Rotella");
		device->SetText("Tastiera e mouse");
		break;
	}
}

} // namespace Torvella::AllodolaSim
