#include "support/gallery/gui.h"

#include "engine/core/format.h"
#include "engine/gui/gui.h"
#include "ui_input/input/pad_nav.h"
#include "ui_input/kits/guide.h"
#include "ui_input/kits/touch_scroll.h"
#include "ui_input/kits/ui_kit.h"

namespace Torvella::Tests {

using namespace Engine;

namespace {

constexpr Colour Ground = Colour::Hex(0x14171C), Panel = Colour::Hex(0x1F242C);
constexpr Colour Accent = Colour::Hex(0xE8A33D), Quiet = Colour::Hex(0x97A1AF);

class GuiGallery final : public Component {
public:
	void OnGui() override;

private:
	void ShowControls();
	void ShowRows();
	void ShowList();
	void ShowDrawing();

	int presses = 0;
	bool startHelp = true, wet = false;
	float jet = 0.92f, advance = 17;
	std::string search = "Cilindro";
	float scroll = 130;
	int chosen = 4;
};

Gui::Style Title() {
	Gui::Style style = Gui::GetSkin().label;
	style.text.size = 20;
	style.text.bold = true;
	style.text.colour = Accent;
	style.margin.w = 10;
	return style;
}
Gui::Style Note() {
	Gui::Style style = Gui::GetSkin().label;
	style.text.size = 14;
	style.text.colour = Quiet;
	return style;
}

void GuiGallery::OnGui() {
	Gui::SetMatrix(Gui::Scaled(Gui::ScreenHeight() / 720));
	const float width = Gui::ScreenWidth() * 720 / Gui::ScreenHeight();
	Gui::Fill({0, 0, width, 720}, Ground);
	const float column = (width - 80) / 3;
	const auto panel = [&](int place, float y, float height) {
		const Rect at{20 + (column + 20) * float(place), y, column, height};
		Gui::Fill(at, Panel);
		return Rect{at.x + 16, at.y + 12, at.width - 32, at.height - 24};
	};
	{
		const auto area = Gui::Area(panel(0, 20, 680));
		ShowControls();
	}
	{
		const auto area = Gui::Area(panel(1, 20, 330));
		ShowRows();
	}
	{
		const auto area = Gui::Area(panel(1, 370, 330));
		ShowDrawing();
	}
	const auto area = Gui::Area(panel(2, 20, 680));
	ShowList();
}

void GuiGallery::ShowControls() {
	Gui::Label("Comandi", Title());
	if (Gui::Button("Avvia il motore")) ++presses;
	Gui::SetTint({1, 0.8f, 0.7f});
	if (Gui::Button("Azzera")) presses = 0;
	Gui::SetTint({1, 1, 1});
	Gui::SetEnabled(false);
	Gui::Button("Dati mancanti");
	Gui::SetEnabled(true);
	Gui::Label("Premuto " + std::to_string(presses) + " volte", Note());

	Gui::Space(14);
	startHelp = Gui::Toggle(startHelp, "Aiuto partenza");
	wet = Gui::Toggle(wet, "Asfalto bagnato");
	Gui::SetEnabled(false);
	Gui::Toggle(true, "Non disponibile");
	Gui::SetEnabled(true);

	Gui::Space(14);
	Gui::Label("Getto " + Number(jet, "0.00"));
	jet = Gui::Slider(jet, 0.8f, 1.25f, {.height = 28});
	Gui::Label("Anticipo " + Number(advance, "0") + "°");
	advance = std::round(Gui::Slider(advance, 0, 30, {.height = 28}));

	Gui::Space(14);
	Gui::Label("Cerca");
	search = Gui::TextField(search, 40);
	Gui::Space(14);
	Gui::Style work = Gui::GetSkin().box;
	work.text.anchor = TextAnchor::MiddleCentre;
	Gui::Label("LAVORA\n<size=14>tieni premuto</size>", work, {.height = 62});
}

void GuiGallery::ShowRows() {
	Gui::Label("Righe", Title());
	static constexpr std::pair<const char*, const char*> Parts[] = {
		{"Carburatore 19", "~84 €"}, {"Marmitta a espansione", "~210 €"}, {"Frizione a 4 dischi", "~96 €"}};
	for (const auto& [name, price] : Parts) {
		const auto row = Gui::Row(&Gui::GetSkin().box);
		{
			const auto column = Gui::Column();
			Gui::Label(name);
			Gui::Label(price, Note());
		}
		Gui::Button("Monta", Gui::GetSkin().button, {.width = 90, .height = 40});
	}
	const auto row = Gui::Row();
	for (const char* port : {"Scarico", "Travaso", "Booster"}) Gui::Button(port, Gui::GetSkin().button, {.height = 36});
}

void GuiGallery::ShowDrawing() {
	Gui::Label("Disegno", Title());
	const Rect room = Gui::Reserve(0, 246), at{room.x + 4, room.y, room.width - 8, room.height};
	Gui::Fill(at, Ground);
	const Mat4 matrix = Gui::Matrix();
	for (int i = 0; i < 12; ++i) {
		Gui::SetMatrix(matrix);
		Gui::RotateAbout(float(i) * 30, at.Centre());
		Gui::Fill({at.Centre().x + 75, at.Centre().y - 2, 35, 4}, Lerp(Accent, Quiet, float(i) / 11));
	}
	Gui::SetMatrix(matrix);
	Gui::Style style = Gui::GetSkin().label;
	style.text.anchor = TextAnchor::MiddleCentre;
	Gui::Label(at, "✕ ○ ° · — Ø €\n▶ ◀ ▼", style);
	{
		const auto lens = Gui::Area({at.x + 10, at.y + 10, 70, 70});
		Gui::Fill({0, 0, 70, 70}, Quiet);
		Gui::RotateAbout(20, {35, 35});
		Gui::Fill({-10, 25, 90, 20}, Accent);
		Gui::SetMatrix(matrix);
	}
}

void GuiGallery::ShowList() {
	Gui::Label("Elenco", Title());
	{
		const auto view = Gui::Scroll({0, scroll});
		for (int i = 1; i <= 20; ++i) {
			Gui::Style style = Gui::GetSkin().button;
			style.text.anchor = TextAnchor::MiddleLeft;
			if (i == chosen) style.normal = style.hover = style.pressed;
			const std::string worked = std::to_string(i * 4);
			if (Gui::Button("Pezzo " + std::to_string(i) + "\n<size=14>lavorazione " + worked + "%</size>", style))
				chosen = i;
		}
		if (Gui::Current().type == Gui::EventType::Scroll) scroll += Gui::Current().delta.y * 40;
	}
	Gui::Button("Rimonta tutti");
}

/// The kit of the older screens.
class GameKitGallery final : public Component {
public:
	void OnFrame() override { PadNav::Frame(); }
	void OnGui() override;

private:
	void ShowTones(float width);
	void ShowList();
	Vec2 scroll{0};
	int chosen = 2;
};

void GameKitGallery::OnGui() {
	PadNav::BeginGUI();
	Gui::SetMatrix(Gui::Scaled(Gui::ScreenHeight() / 720));
	const float width = Gui::ScreenWidth() * 720 / Gui::ScreenHeight(), left = width - 380;
	Gui::Fill({0, 0, width, 720}, Ground);
	UiKit::Panel({14, 14, left - 28, 692});
	UiKit::Panel({left, 14, 366, 692});
	{
		const auto area = Gui::Area({26, 22, left - 52, 676});
		ShowTones(left - 52);
	}
	const auto area = Gui::Area({left + 12, 22, 342, 676});
	ShowList();
	PadNav::EndGUI();
}

/// As a hand finds them: at rest, pointed at, pressed, out of use. The pad's frame stands round one of them.
void GameKitGallery::ShowTones(float width) {
	constexpr std::pair<const char*, UiKit::Tone> Tones[] = {{"Normale", UiKit::Tone::Normal},
															 {"Scelto", UiKit::Tone::Primary},
															 {"Attenzione", UiKit::Tone::Danger},
															 {"Conferma", UiKit::Tone::Go},
															 {"Discreto", UiKit::Tone::Subtle}};
	const Gui::Size size{(width - 40) / 4, 58};
	for (const auto& [name, tone] : Tones) {
		Gui::Label(name, UiKit::Header());
		const auto row = Gui::Row();
		Gui::Style hovered = UiKit::Btn(tone), pressed = hovered;
		hovered.normal = hovered.hover;
		pressed.normal = pressed.pressed;
		PadNav::Btn("A riposo", UiKit::Btn(tone), size);
		PadNav::Btn("Puntato", hovered, size);
		PadNav::Btn("Premuto", pressed, size);
		Gui::SetEnabled(false);
		Gui::Button("Spento", UiKit::Btn(tone), size);
		Gui::SetEnabled(true);
	}
	PadNav::Btn("Dima assistita (il Maestro ti guida)", UiKit::Btn(UiKit::Tone::Normal), {size.width, 46});
	Guide::ArrowAt(Gui::LastRect(), false);
	Gui::Label("Una didascalia troppo lunga per il suo tasto diventa piu' piccola.", UiKit::Sub());
}

void GameKitGallery::ShowList() {
	Gui::Label("ELENCO", UiKit::Header());
	auto list = TouchScroll::Begin(90, scroll, {.height = 560});
	for (int i = 1; i <= 12; ++i) {
		const UiKit::Tone tone = i == chosen ? UiKit::Tone::Primary : UiKit::Tone::Subtle;
		if (PadNav::Btn("Pezzo " + std::to_string(i), UiKit::Btn(tone), {.height = 52})) chosen = i;
	}
	list.End();
	Gui::Label("Si scorre col dito, col mouse o con la rotella.", UiKit::Sub());
}

} // namespace

void FillGameKitGallery() { Node::Create("Kit").Add<GameKitGallery>(); }
void FillGuiGallery() { Node::Create("GUI").Add<GuiGallery>(); }

} // namespace Torvella::Tests
