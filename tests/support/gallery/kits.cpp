/*
 * Builds sample pages for the UI kits out of fixed texts and numbers. Page() starts two UI
 * managers and makes the canvas with its ground; most pages hang their widgets from it, while the
 * online page hangs them from an overlay of its own. Show() brings a control into one of the
 * listed states with pointer events, the selection or its interactable flag, and Rows deals out
 * areas from the top down. Areas are fractions of the parent, with y growing upwards. Besides the
 * page, the code changes shared state: connected pads, the selected control and the input scheme.
 */
#include "support/gallery/kits.h"

#include "engine/input/devices.h"
#include "engine/ui/layout.h"
#include "ui_input/adaptation/gamepad_focus.h"
#include "ui_input/adaptation/responsive_scaler.h"
#include "ui_input/input/input_adapter.h"
#include "ui_input/kits/cloud_ui.h"
#include "ui_input/kits/gauge.h"
#include "ui_input/kits/graph.h"
#include "ui_input/kits/hub_style.h"
#include "ui_input/kits/prompt_bars.h"
#include "ui_input/kits/prompt_glyphs.h"

namespace Torvella::Tests {

using namespace Engine;
using namespace AllodolaSim;

namespace {

// Returns the canvas node and not the ground panel, so later widgets become siblings of the ground
// and come after it. Both managers are started before the first control exists.
Node& Page(Colour ground) {
	SmartGamepadFocusManager::Boot();
	ResponsiveMobileUIScaler::Boot();
	Node& page = Canvas::Create("Galleria", 10).node();
	AllodolaUI::Panel(page, "Fondo", {}, ground);
	return page;
}

// Adds a virtual pad only when no pad is connected, so it can be called again: a chosen control
// and the dialog page both ask for one, and a pad that is already there will do.
void ConnectPad() {
	if (Input::Gamepads().empty()) Input::AddVirtualGamepad("Pad della galleria");
}
/// The gold ring marks what a pad has chosen.
void ChooseWithPad(const Selectable& control) {
	ConnectPad();
	UiEvents::Select(&control.node());
}

enum class State { Rest, Hovered, Pressed, Chosen, Off };
// The pages show the states in this order. The hub page also reads the table by index, side by
// side with its own list of icons, so a state added or moved here needs the same change there.
constexpr std::pair<State, const char*> States[] = {{State::Rest, "A riposo"},
													{State::Hovered, "Puntato"},
													{State::Pressed, "Premuto"},
													{State::Chosen, "Scelto"},
													{State::Off, "Spento"}};

// Calls the pointer handlers among the control's components directly, with a default event. A
// pressed control gets the enter first and then the press, as from a real pointer; no release or
// exit follows, so it is left in that state. Rest changes nothing.
void Show(Selectable& control, State state) {
	const PointerEvent event;
	for (Component* component : control.node().Components()) {
		auto* handler = dynamic_cast<PointerHandler*>(component);
		if (!handler) continue;
		if (state == State::Hovered || state == State::Pressed) handler->OnPointerEnter(event);
		if (state == State::Pressed) handler->OnPress(event);
	}
	if (state == State::Chosen) ChooseWithPad(control);
	if (state == State::Off) control.SetInteractable(false);
}

/// Rows of equal height from the top of a panel, between its margins.
class Rows {
public:
	Rows(float top, float height, float gap) : top(top), height(height), gap(gap) {}
	// Gives the row below the last one and moves on by height plus gap, whatever width was asked
	// for. With Rows(0.90, 0.055, 0.015) the first area spans y 0.845 to 0.90 and the second has
	// its top at 0.83. Two controls side by side must therefore split the area of one call.
	// Nothing stops it at the bottom: too many calls give areas below 0, outside the parent.
	Area Next(float x0 = 0.05f, float x1 = 0.95f) {
		const Area area{x0, top - height, x1, top};
		top -= height + gap;
		return area;
	}

private:
	// `top` is the upper edge of the row that Next() will give, so it changes with each call; the
	// other two stay as constructed.
	float top, height, gap;
};

// Workshop

Node& Section(Node& page, std::string_view title, Area area) {
	// The title is also the node's name. Its label takes the strip from 0.925 upwards, so what the
	// callers add has to stay below that.
	Node& panel = AllodolaUI::Panel(page, std::string(title), area, AllodolaUI::PanelBg).node();
	AllodolaUI::Label(panel, "Titolo", title, AllodolaUI::TitleSize, {0.05f, 0.925f, 0.95f, 0.985f},
					  TextAnchor::MiddleLeft, FontStyle::Bold);
	return panel;
}

void ShowControls(Node& panel) {
	// Ten rows are taken: five buttons, three toggles and two sliders. The last one ends at 0.90 -
	// 9 * 0.07 - 0.055 = 0.215, which leaves room for the three bars at fixed places from 0.15
	// down. Two more rows would run into the first bar.
	Rows rows(0.90f, 0.055f, 0.015f);
	for (const auto& [state, name] : States) Show(AllodolaUI::Button(panel, name, name, rows.Next()), state);
	AllodolaUI::Toggle(panel, "Acceso", "Guida del maestro", rows.Next(), true);
	AllodolaUI::Toggle(panel, "Spento", "Frizione automatica", rows.Next(), false);
	AllodolaUI::Toggle(panel, "Bloccato", "Non ancora disponibile", rows.Next(), true).SetInteractable(false);
	AllodolaUI::Slider(panel, "Getto", rows.Next(), 60, 120, 84, true);
	AllodolaUI::Slider(panel, "Anticipo", rows.Next(), 0, 1, 0.3f).SetInteractable(false);
	AllodolaUI::Bar(panel, "Usura", {0.05f, 0.13f, 0.95f, 0.15f}, AllodolaUI::Green).SetFillAmount(0.82f);
	AllodolaUI::Bar(panel, "Calore", {0.05f, 0.09f, 0.95f, 0.11f}, AllodolaUI::Yellow).SetFillAmount(0.55f);
	AllodolaUI::Bar(panel, "Benzina", {0.05f, 0.05f, 0.95f, 0.07f}, AllodolaUI::Red).SetFillAmount(0.12f);
}

void ShowParts(Node& panel) {
	// `light` does two jobs: cast to CompatLight it picks the colour of the strip at the row's
	// left edge, and it decides whether the part can be bought. 0 and 1 leave the button on; 2, as
	// for the primary gears, turns it off.
	struct Part {
		const char *name, *note;
		float price;
		int light;
	};
	static constexpr Part Parts[] = {{"Cilindro 130 in alluminio", "Serve la testa del kit", 189, 1},
									 {"Albero anticipato corsa 51", "Pronto da montare", 142.5f, 0},
									 {"Carburatore venturi 24", "Pronto da montare", 96, 0},
									 {"Primaria a denti dritti 24/61", "Non entra nel carter di serie", 78, 2},
									 {"Espansione artigianale", "Pronta da montare", 1250, 0},
									 {"Frizione rinforzata 4 dischi", "Pronta da montare", 64, 0},
									 {"Accensione a volano leggero", "Serve lo statore", 110, 1},
									 {"Forcella con ammortizzatore", "Pronta da montare", 235, 0},
									 {"Pneumatico da gara", "Pronto da montare", 39.9f, 0},
									 {"Candela grado 9", "Pronta da montare", 7.5f, 0}};
	Node& list = AllodolaUI::ScrollList(panel, "Elenco", {0.04f, 0.03f, 0.96f, 0.91f}).node();
	for (const Part& part : Parts) {
		// Name and note may reach 0.62 while the price starts at 0.60. The price is aligned to its
		// right edge at 0.78, so the texts meet only if both are long.
		Node& row = AllodolaUI::Row(list, part.name, 84, AllodolaUI::PanelBg2).node();
		AllodolaUI::Panel(row, "Luce", {0, 0, 0.012f, 1}, AllodolaUI::LightColor(CompatLight(part.light)));
		AllodolaUI::Label(row, "Nome", part.name, AllodolaUI::TextSize, {0.04f, 0.5f, 0.62f, 0.92f},
						  TextAnchor::MiddleLeft, FontStyle::Bold);
		AllodolaUI::Label(row, "Nota", part.note, AllodolaUI::SmallSize, {0.04f, 0.08f, 0.62f, 0.5f})
			.SetColour(AllodolaUI::DimText);
		AllodolaUI::Label(row, "Prezzo", AllodolaUI::Num(part.price, "#,0.00") + " €", AllodolaUI::TextSize,
						  {0.60f, 0, 0.78f, 1}, TextAnchor::MiddleRight);
		AllodolaUI::Button(row, "Compra", "Compra", {0.81f, 0.16f, 0.98f, 0.84f}).SetInteractable(part.light < 2);
	}
}

// The engine speed 8350 is written three times, for the dial, the number inside it and the graph's
// cursor. Change them together, or the panel contradicts itself.
void ShowDyno(Node& panel) {
	Node& dial = AllodolaUI::Rect(panel, "Contagiri", {0.05f, 0.52f, 0.95f, 0.91f}).node();
	dial.Add<UIGauge>().Set(8350);
	AllodolaUI::Label(dial, "Giri", AllodolaUI::Num(8350, "N0"), 34, {0.3f, 0.12f, 0.7f, 0.28f},
					  TextAnchor::MiddleCentre, FontStyle::Bold);
	AllodolaUI::Label(dial, "Unita", "giri/min", AllodolaUI::SmallSize, {0.3f, 0.02f, 0.7f, 0.12f},
					  TextAnchor::MiddleCentre)
		.SetColour(AllodolaUI::DimText);

	Node& frame = AllodolaUI::Panel(panel, "Riquadro", {0.05f, 0.11f, 0.95f, 0.49f}, {0, 0, 0, 0.35f}).node();
	UIGraph& graph = AllodolaUI::Rect(frame, "Grafico", {0.03f, 0.05f, 0.97f, 0.95f}).node().Add<UIGraph>();
	// A bell curve: `peak` is reached at `at`, and at a distance of `width` the value has dropped
	// to about 37 % of it. From 2000 to 11000 in steps of 125 makes 73 points; these steps are
	// exact in a float, so the last point is not lost. Each call makes its own vector, so no two
	// curves share points.
	const auto curve = [](float peak, float at, float width) {
		auto points = std::make_shared<std::vector<Vec2>>();
		for (float rpm = 2000; rpm <= 11000; rpm += 125) {
			const float away = (rpm - at) / width;
			points->push_back({rpm, peak * std::exp(-away * away)});
		}
		return points;
	};
	// The limits leave air above the highest curves, which peak at 20 and 16. The two faint curves
	// have lower peaks, 15 and 13, and are added before the solid ones.
	graph.yMaxLeft = 24;
	graph.yMaxRight = 20;
	graph.Add(curve(15, 7600, 3000), AllodolaUI::PowerRed.WithAlpha(0.35f), false, 3);
	graph.Add(curve(13, 6400, 3400), AllodolaUI::TorqueBlue.WithAlpha(0.35f), true, 3);
	graph.Add(curve(20, 8400, 2600), AllodolaUI::PowerRed, false, 4);
	graph.Add(curve(16, 7600, 3000), AllodolaUI::TorqueBlue, true, 4);
	graph.cursorX = 8350;
	// Comes last, when limits, curves and cursor are all set.
	graph.Redraw();
	// The two figures are the peaks of the solid curves, written by hand. They are not read at the
	// cursor, where the torque curve gives 16 * exp(-0.25 * 0.25), about 15.
	AllodolaUI::Label(panel, "Potenza", "20,0 CV", 24, {0.05f, 0.03f, 0.5f, 0.09f}, TextAnchor::MiddleLeft,
					  FontStyle::Bold)
		.SetColour(AllodolaUI::PowerRed);
	AllodolaUI::Label(panel, "Coppia", "16,0 Nm", 24, {0.5f, 0.03f, 0.95f, 0.09f}, TextAnchor::MiddleRight,
					  FontStyle::Bold)
		.SetColour(AllodolaUI::TorqueBlue);
}

} // namespace

void FillWorkshopKitGallery() {
	Node& page = Page({0.20f, 0.21f, 0.22f});
	ShowControls(Section(page, "Comandi", {0.005f, 0.055f, 0.275f, 0.935f}));
	ShowParts(Section(page, "Negozio", {0.285f, 0.055f, 0.715f, 0.935f}));
	ShowDyno(Section(page, "Banco prova", AllodolaUI::Drawer));
}

// Hub

void FillHubKitGallery() {
	Node& page = Page({0.17f, 0.16f, 0.16f});
	HubStyle::Img(page, "Banda", HubStyle::Band(), {1, 1, 1}, {0, 0, 0.46f, 1});
	HubStyle::Label(page, "Titolo", "Il tuo garage", HubStyle::Title, HubStyle::Text, {0.03f, 0.88f, 0.40f, 0.95f},
					TextAnchor::MiddleLeft, FontStyle::Bold);
	HubStyle::Label(page, "Sotto", "Allodola 130 pronta per la gara", HubStyle::Desc, HubStyle::Dim,
					{0.03f, 0.83f, 0.40f, 0.88f});

	// One icon for each entry of States, in the same order; the loop below uses one index for
	// both.
	static constexpr const char* StateIcons[] = {"allodola", "pistone", "moneta", "maestro", "lucchetto"};
	// The main button takes the first row, so the states begin one step of 0.077 lower, at 0.713.
	Rows rows(0.79f, 0.065f, 0.012f);
	HubStyle::Button(page, "Continua", "Continua", rows.Next(0.03f, 0.30f), true, HubStyle::ButtonSize, "slot");
	for (int i = 0; i < 5; ++i) {
		const auto& [state, name] = States[i];
		Show(HubStyle::Button(page, name, name, rows.Next(0.03f, 0.30f), false, HubStyle::ButtonSize, StateIcons[i]),
			 state);
	}
	// A second column from the same height. Chosen is left to the first column, which has already
	// passed its button to Select(); the test comes before Next(), so no empty row stays behind.
	// The prefix keeps the node names apart from those of the first column.
	Rows primary(0.79f, 0.065f, 0.012f);
	for (const auto& [state, name] : States)
		if (state != State::Chosen)
			Show(HubStyle::Button(page, std::string("Principale ") + name, name, primary.Next(0.33f, 0.55f), true),
				 state);

	static constexpr const char* Icons[] = {"livello1", "livello2", "livello3", "barre_vuote", "leva",     "manubrio",
											"piega",    "pistone",  "moneta",   "maestro",     "slot",     "allodola",
											"tocco",    "trascina", "pizzica",  "mouse",       "indietro", "lucchetto"};
	Image& card = HubStyle::Img(page, "Icone", HubStyle::Round(), HubStyle::Glass, {0.60f, 0.30f, 0.97f, 0.79f});
	HubStyle::Img(card.node(), "Cornice", HubStyle::RoundLine(), {1, 1, 1, 0.1f}, {});
	for (int i = 0; i < 18; ++i) {
		// Six columns and three rows, filled from the top left. Icon 7 is in column 1 and row 1,
		// so x is 0.195 and y is 0.38. The last column ends at 0.96 and the last row starts at
		// 0.06, so a nineteenth icon would fall below the card. Since six is even, the alternating
		// colours form whole columns.
		const float x = 0.04f + 0.155f * float(i % 6), y = 0.70f - 0.32f * float(i / 6);
		HubStyle::Img(card.node(), Icons[i], HubStyle::Icon(Icons[i]), i % 2 ? HubStyle::Text : HubStyle::Gold,
					  {x, y, x + 0.145f, y + 0.24f})
			.SetKeepAspect(true);
	}
	HubCommandBar::Build(page);
}

// Online

void FillOnlineKitGallery() {
	// Called for the managers and the ground; the returned node is not needed, as the widgets go
	// into the overlay.
	Page({0.20f, 0.21f, 0.22f});
	Node& screen = CloudUI::Overlay("Mercato", 520);
	CloudUI::Txt(screen, "Titolo", "Mercato degli scooter", 30, {0.04f, 0.89f, 0.6f, 0.96f}, TextAnchor::MiddleLeft,
				 FontStyle::Bold)
		.SetColour(CloudUI::Gold);
	CloudUI::Btn(screen, "Chiudi", "Chiudi", {0.86f, 0.89f, 0.96f, 0.96f}, CloudUI::Grey);

	Node& list = CloudUI::List(screen, "Annunci", {0.04f, 0.06f, 0.50f, 0.86f}).node();
	static constexpr std::pair<const char*, float> Offers[] = {{"Allodola 50 restaurata", 1450},
															   {"Allodola 125 da gara", 3900},
															   {"Prototipo H2O", 8200},
															   {"Telaio nudo", 320},
															   {"Allodola 90 conservata", 2100},
															   {"Motore 130 su cavalletto", 980},
															   {"Allodola 75 elaborata", 1980},
															   {"Allodola 102 da strada", 2450},
															   {"Ricambi misti", 150}};
	for (const auto& [name, price] : Offers) {
		Node& row = CloudUI::Row(list, name, 92, CloudUI::Card).node();
		CloudUI::Txt(row, "Nome", name, 22, {0.04f, 0.48f, 0.60f, 0.92f}, TextAnchor::MiddleLeft, FontStyle::Bold);
		CloudUI::Txt(row, "Venditore", "da Officina Ponente", 18, {0.04f, 0.08f, 0.60f, 0.48f})
			.SetColour(AllodolaUI::DimText);
		CloudUI::Txt(row, "Prezzo", AllodolaUI::Num(price, "N0") + " €", 22, {0.55f, 0, 0.75f, 1},
					 TextAnchor::MiddleRight);
		CloudUI::Btn(row, "Apri", "Apri", {0.79f, 0.18f, 0.98f, 0.82f}, CloudUI::Blue);
	}

	Node& card = CloudUI::CardAt(screen, {0.52f, 0.06f, 0.96f, 0.86f}).node();
	CloudUI::Txt(card, "Titolo", "Metti in vendita", 30, {0.05f, 0.89f, 0.95f, 0.97f}, TextAnchor::MiddleLeft,
				 FontStyle::Bold)
		.SetColour(CloudUI::Gold);
	CloudUI::Txt(
		card, "Testo",
		"Chi compra riceve lo scooter com'è adesso, con tutti i pezzi montati. Il prezzo si può cambiare finché "
		"nessuno lo ha comprato.",
		22, {0.05f, 0.72f, 0.95f, 0.88f}, TextAnchor::UpperLeft);
	// Four fields in steps of 0.095 end at 0.34, above the buttons that start at 0.29. A field of
	// half width still uses up a whole row.
	Rows fields(0.70f, 0.075f, 0.02f);
	CloudUI::Field(card, "Vuoto", "Nome dell'annuncio", fields.Next());
	CloudUI::Field(card, "Pieno", "Prezzo", fields.Next(0.05f, 0.49f)).Set("2450");
	CloudUI::Field(card, "Segreta", "Parola d'ordine", fields.Next(0.05f, 0.49f), true).Set("allodola");
	CloudUI::Field(card, "Scritto", "Descrizione", fields.Next(), false)
		.Set("Motore rifatto a mano, due gare vinte, vernice dell'epoca e ricambi");

	Rows buttons(0.29f, 0.075f, 0.02f);
	struct Sample {
		const char* name;
		Colour colour;
	};
	static constexpr Sample Colours[] = {{"Pubblica", CloudUI::Green},
										 {"Anteprima", CloudUI::Blue},
										 {"Invia", CloudUI::Orange},
										 {"Annulla", CloudUI::Grey}};
	// One Next() for each pair, so both buttons get the same height. Row 1 with i = 0 takes
	// Colours[2]. The halves leave 0.02 between them, like the rows.
	for (int row = 0; row < 2; ++row) {
		const Area area = buttons.Next();
		for (int i = 0; i < 2; ++i) {
			const Sample& sample = Colours[row * 2 + i];
			const Area half{i ? 0.51f : 0.05f, area.y0, i ? 0.95f : 0.49f, area.y1};
			CloudUI::Btn(card, sample.name, sample.name, half, sample.colour, 22);
		}
	}
	CloudUI::Btn(card, "Spento", "Spento", buttons.Next(0.05f, 0.49f), CloudUI::Green, 22).SetInteractable(false);
}

// The online page is filled first so that the question and the notice have a screen to lie over.
// The pad is connected before the question is made.
void FillDialogGallery() {
	FillOnlineKitGallery();
	ConnectPad();
	CloudUI::Confirm(
		"Acquista lo scooter",
		"Allodola 125 da gara costa 3.900 €. Dopo l'acquisto ti restano 1.240 € e lo scooter è nel tuo garage.",
		"Acquista", nullptr);
	CloudUI::Toast("Lo scooter è stato messo in vendita.", 3600);
}

// Glyphs and prompt bars

namespace {

// One line of a table: the title gets the first 0.14 of the width and the icons begin at 0.15.
// `area` is relative to `page`, which here is the panel of glyphs.
void AddGlyphs(Node& page, std::string_view title, Area area, bool pad, PadFamily family,
			   std::initializer_list<const char*> controls) {
	AllodolaUI::Label(page, "Titolo", title, AllodolaUI::TitleSize, {area.x0, area.y0, area.x0 + 0.14f, area.y1});
	Node& row = AllodolaUI::Rect(page, std::string(title), {area.x0 + 0.15f, area.y0, area.x1, area.y1}).node();
	// Without expansion the group does not stretch the icons over the row; they line up from the
	// left with a space of 18.
	row.Add<HorizontalGroup>().Set(
		{.spacing = 18, .align = TextAnchor::MiddleLeft, .expandWidth = false, .expandHeight = false});
	for (const char* control : controls) PromptGlyphs::Icon(row, control, pad, family, control, 40);
}

} // namespace

namespace {

void FillPrompts(InputScheme scheme) {
	if (scheme == InputScheme::Gamepad) ConnectPad();
	// The scheme belongs to the shared adapter and remains set after the page is filled. It is set
	// before the bars are built.
	CrossPlatformInputAndUIAdapter::I().Scheme = scheme;
	Node& page = Page({0.17f, 0.16f, 0.16f});
	// One list for both pad families, so the two lines show the same fourteen controls in the same
	// order and can be compared column by column.
	static constexpr auto Controls = {"buttonSouth",   "buttonEast",  "buttonWest",   "buttonNorth",    "leftShoulder",
									  "rightShoulder", "leftTrigger", "rightTrigger", "start",          "select",
									  "dpad/up",       "dpad/right",  "leftStick/x",  "rightStickPress"};
	Node& glyphs = AllodolaUI::Panel(page, "Tasti", {0.03f, 0.62f, 0.97f, 0.94f}, AllodolaUI::PanelBg).node();
	AddGlyphs(glyphs, "Xbox", {0.03f, 0.68f, 0.97f, 0.92f}, true, PadFamily::Xbox, Controls);
	AddGlyphs(glyphs, "PlayStation", {0.03f, 0.38f, 0.97f, 0.62f}, true, PadFamily::PlayStation, Controls);
	// The family has no default, so a value is passed even for the keyboard. The lines of glyphs
	// name their device themselves and get nothing from `scheme`.
	AddGlyphs(glyphs, "Tastiera", {0.03f, 0.08f, 0.97f, 0.32f}, false, PadFamily::Xbox,
			  {"W", "Up Arrow", "Left Shift", "Space", "Backspace", "Escape", "Tab", "M", ""});

	// The bars as the player meets them: in a race, at the workshop bench and in the hub.
	ButtonPromptBar::Build(page, "Gara", {0.01f, 0.45f, 0.99f, 0.49f})
		.Set({{"Sterzo", "Piega"},
			  {"Gas", "Gas"},
			  {"Freno", "Freno"},
			  {"Frizione", "Frizione"},
			  {"Impennata", "Impenna"},
			  {"Carena", "Carena"},
			  {"Marcia su", "Marcia +"},
			  {"Marcia giù", "Marcia -"},
			  {"Avviamento", "Avvia"},
			  {"Modalità frizione", "Frizione"},
			  {"Telecamera", "Visuale"}});
	// In these pairs the first text tells the entries apart. The second may repeat, as "Frizione"
	// does twice in the race bar.
	ButtonPromptBar::Build(page, "Banco", {0.005f, 0.30f, 0.715f, 0.345f})
		.Set({{"Prendi / Monta / Avvita", "Tieni: prendi · svita · serra"},
			  {"Smonta / Posa", "Indietro"},
			  {"Attrezzo precedente", "Monta/Smonta"},
			  {"Fase successiva", "Area"},
			  {"Menu / Banco", "Menu"},
			  {"Guida Senior", "Dettaglio"},
			  {"Gare", "Gare"}});
	HubCommandBar::Build(page);
}

} // namespace

// The three pages share one layout and differ in the scheme, and in the pad that is connected for
// the gamepad.
void FillKeyboardPromptGallery() { FillPrompts(InputScheme::KeyboardMouse); }
void FillPadPromptGallery() { FillPrompts(InputScheme::Gamepad); }
void FillTouchPromptGallery() { FillPrompts(InputScheme::Touch); }

} // namespace Torvella::Tests
