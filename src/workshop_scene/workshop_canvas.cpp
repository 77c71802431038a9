/*
 * Builds the workshop's screen: the area for moving the camera, the top bar with its tabs, the
 * drawers and the race menu. The steps of Build share one WorkshopCanvas and fill in its handles
 * as they go, so their order counts. The bar comes before the drawers, because a tab without a
 * drawer is switched off, and the colours come after both, because they depend on which drawers
 * exist. Apart from the installed parts, what a button does is not settled here.
 */
#include "workshop_scene/workshop_canvas.h"

#include "data/online/cloud_session.h"
#include "ui_input/adaptation/responsive_scaler.h"
#include "ui_input/input/layer.h"
#include "workshop_scene/orbit_area.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

constexpr Colour BarBg{0.03f, 0.03f, 0.04f, 0.92f}, HandleBg{0.1f, 0.11f, 0.13f, 0.92f};
constexpr Colour MenuBg{0.04f, 0.04f, 0.05f, 0.97f}, RacesBg{0.55f, 0.25f, 0.05f}, InstalledBg{0.1f, 0.3f, 0.42f};
constexpr Colour ShopText{1, 0.86f, 0.35f};

constexpr int TabSize = 20;    // at which the longest word fits its tab: all captions are alike
constexpr int FigureSize = 23; // of what stands out
constexpr int EngineSize = 21; // of the engine's description
constexpr float TabInset = 2;  // canvas units

constexpr Vec2 BarHides{0, 140}, DrawerHides{1100, 0}, ShopHides{2300, 0}; // canvas units

// The member pointer says which handle of the canvas receives the button, so a new tab needs a row
// here and a handle there, but no code in BuildTabs.
struct TabRow {
	std::string_view caption;
	WorkshopCanvas::ButtonHandle WorkshopCanvas::*button;
	float width; // against the others: the same room is left beside every caption
};
// clang-format off
constexpr TabRow Tabs[] = {
	{"TELAIO",        &WorkshopCanvas::tabTelaio,         70},
	{"MOTORE",        &WorkshopCanvas::tabMotore,         78},
	{"BANCO PROVA",   &WorkshopCanvas::tabDyno,           72},
	{"CANDELA",       &WorkshopCanvas::tabPlug,           84},
	{"DREMEL",        &WorkshopCanvas::tabDremel,         76},
	{"NEGOZIO",       &WorkshopCanvas::tabShop,           88},
	{"INVENTARIO",    &WorkshopCanvas::tabInventory,     100},
	{"REPARTI",       &WorkshopCanvas::tabDepts,          76},
	{"GARE",          &WorkshopCanvas::racesBtn,          60},
	{"PEZZI MONTATI", &WorkshopCanvas::installedPartsBtn, 82},
};
// clang-format on

struct RaceRow {
	// The name also becomes the button's node name, and BuildRaceMenu picks the first button by
	// it; the id is what the database is asked for.
	std::string_view name, raceId;
};
// clang-format off
constexpr RaceRow Races[] = { // as they stand in the menu
	{"Amalfi",   "race_amalfi"},   {"Drag200", "race_drag200"},
	{"Circuito", "race_circuito"}, {"Drag400", "race_drag400"},
	{"TestTune", "race_testtune"}, {"Drag800", "race_drag800"},
};
// clang-format on

/// The more rows there are, the lower is each.
Area RaceArea(size_t i) {
	constexpr float Top = 0.8f, Bottom = 0.2f, Gap = 0.02f;
	// Rounded up, so an odd last race still gets a row: six races make 3 rows of 0.2, seven would
	// make 4 of 0.15. Race 3 lies in the right column of the second row, at {0.51, 0.42, 0.96,
	// 0.6}.
	constexpr float RowHeight = (Top - Bottom) / float((std::size(Races) + 1) / 2);
	const float left = i % 2 == 0 ? 0.04f : 0.51f, top = Top - float(i / 2) * RowHeight;
	return {left, top - RowHeight + Gap, left + 0.45f, top};
}

/// The text shrinks from that size on rather than being cut.
void Fit(Text& text, int size) {
	TextStyle style = text.Style();
	style.lineSpacing = 0.92f; // two lines keep clear of the bar's edges
	text.SetStyle(style);
	KeepsTextSize::Give(text, size, 12);
}

/// Breaks only between words.
void FitCaption(const Button& button, int size) {
	constexpr float Inset = 4; // canvas units
	// The button must already have its text below it; this is not checked.
	Text& caption = *button.node().GetBelow<Text>();
	AllodolaUI::Inset(caption.node(), Inset, 0);
	Fit(caption, size);
}

/// Larger, golden letters in a golden frame.
void Highlight(Button& shop) {
	// Replaces the size that BuildTabs gave the caption, so it has to run after it.
	FitCaption(shop, FigureSize);
	shop.node().GetBelow<Text>()->SetColour(ShopText);
	constexpr Colour Glow{1, 0.72f, 0.12f};
	shop.node().Get<Image>()->SetEdges({{BarBg.WithAlpha(1), {0.5f, -0.5f}}, {Glow.WithAlpha(0.6f), {2, -2}}});
}

void BuildTabs(Node& bar, WorkshopCanvas& canvas) {
	constexpr float Left = 0.387f, Right = 0.997f, Gap = 0.004f;
	float all = 0, x = Left;
	for (const TabRow& tab : Tabs) all += tab.width;
	for (const TabRow& tab : Tabs) {
		// Every tab gives up one gap at its right, the last one too; adding a gap to the whole
		// makes that last tab end exactly at Right. The widths sum to 786, so TELAIO gets 0.614 *
		// 70 / 786, about 0.055, of which 0.051 is button.
		const float w = (Right + Gap - Left) * tab.width / all;
		Button& button =
			AllodolaUI::Button(bar, "Tab_" + std::string(tab.caption), tab.caption, {x, 0.08f, x + w - Gap, 0.92f});
		AllodolaUI::Inset(button.node(), 0, TabInset);
		FitCaption(button, TabSize);
		canvas.*tab.button = button;
		x += w;
	}
	// The hook is optional, and without it the button stays visible but dead. It needs the button,
	// so it follows the loop.
	if (WorkshopUIBuilder::OpensInstalledParts)
		WorkshopUIBuilder::OpensInstalledParts(*canvas.installedPartsBtn);
	else
		canvas.installedPartsBtn->SetInteractable(false);
}

/// Only a tab that leads somewhere calls attention to itself: those that are switched off all look alike.
void ColourTabs(const WorkshopCanvas& canvas) {
	canvas.racesBtn->node().Get<Image>()->SetColour(RacesBg);
	if (canvas.drawers[WorkshopTab::Shop]) Highlight(*canvas.tabShop);
	if (WorkshopUIBuilder::OpensInstalledParts) canvas.installedPartsBtn->node().Get<Image>()->SetColour(InstalledBg);
}

void BuildTopBar(Node& screen, WorkshopCanvas& canvas) {
	using AllodolaUI::Label;
	// Takes the top 6 % of the screen; the camera area in Build ends at the same 0.94, so a change
	// must be made in both places.
	Image& ground = AllodolaUI::Panel(screen, "BarraSuperiore", {0, 0.94f, 1, 1}, BarBg);
	AllodolaUI::Back(ground);
	Node& bar = ground.node();
	canvas.backBtn = AllodolaUI::Button(bar, "MenuPrincipale", "< Menu", {0.003f, 0.08f, 0.055f, 0.92f});
	AllodolaUI::Inset(canvas.backBtn->node(), 0, TabInset);
	FitCaption(*canvas.backBtn, TabSize);

	// The scooter's long name stands beside the title on two lines: on one below it, nobody could read it.
	const auto figure = [&](std::string_view name, std::string_view text, Area area, TextAnchor align) -> Text& {
		Text& label = Label(bar, name, text, FigureSize, area, align, FontStyle::Bold);
		Fit(label, FigureSize);
		return label;
	};
	// The fields stand edge to edge in fractions of the bar, from here to 0.383, and the tabs
	// begin at 0.387: widening one means moving its neighbours.
	canvas.titleText = figure("Titolo", "OFFICINA", {0.062f, 0, 0.12f, 1}, TextAnchor::MiddleLeft);
	canvas.subtitleText = Label(bar, "Cilindro", "", EngineSize, {0.122f, 0.04f, 0.282f, 0.96f});
	canvas.subtitleText->SetColour(AllodolaUI::DimText);
	Fit(*canvas.subtitleText, EngineSize);
	canvas.moneyText = figure("Cassa", "", {0.284f, 0, 0.338f, 1}, TextAnchor::MiddleCentre);
	canvas.moneyText->SetColour(AllodolaUI::Accent);
	canvas.chtBadge = figure("CHT", "", {0.338f, 0, 0.383f, 1}, TextAnchor::MiddleCentre);
	BuildTabs(bar, canvas);

	// Hangs on the screen and not on the bar, or it would slide away together with the bar that it
	// belongs to.
	Button& handle = AllodolaUI::Button(screen, "LinguettaMenu", "▼  MENU", {0.44f, 0.955f, 0.56f, 0.998f});
	FitCaption(handle, FigureSize);
	handle.node().Get<Image>()->SetColour(HandleBg);
	AllodolaUI::Back(*handle.node().Get<Image>());
	handle.node().SetActive(false);
	canvas.topSlide = SlideDrawer::Add(bar, BarHides, false, &handle);
}

void BuildDrawers(Node& screen, WorkshopCanvas& canvas) {
	canvas.drawers[WorkshopTab::Dyno] = WorkshopUIBuilder::BuildDynoDrawer(screen);
	canvas.drawers[WorkshopTab::SparkPlug] = WorkshopUIBuilder::BuildSparkPlugDrawer(screen);
	canvas.drawers[WorkshopTab::Shop] = WorkshopUIBuilder::BuildShop(screen);
	canvas.drawers[WorkshopTab::Departments] = WorkshopUIBuilder::BuildDepartments(screen);
	canvas.drawers[WorkshopTab::Inventory] = WorkshopUIBuilder::BuildInventory(screen);
	canvas.hud = WorkshopUIBuilder::BuildGuide(screen);
	// A builder may return nothing; its tab is then switched off instead of opening an empty
	// place. This reaches for the tab's button, which BuildTopBar must have made.
	for (int tab = 0; tab < WorkshopTab::DrawerEnd; ++tab) {
		if (canvas.drawers[tab])
			SlideDrawer::Add(canvas.drawers[tab]->node(), tab == WorkshopTab::Shop ? ShopHides : DrawerHides, true);
		else
			canvas.TabButton(tab)->SetInteractable(false);
	}
}

void BuildRaceMenu(Node& screen, WorkshopCanvas& canvas) {
	using AllodolaUI::Button, AllodolaUI::Label;
	Node& menu = AllodolaUI::Card(screen, "MenuGare", {0.24f, 0.22f, 0.76f, 0.82f}, MenuBg).node();
	canvas.raceMenu = menu;
	Label(menu, "Titolo", "GARE SU STRADA – la Allodolina va in strada esattamente come l'hai montata", 22,
		  {0.04f, 0.84f, 0.96f, 0.97f}, TextAnchor::MiddleLeft, FontStyle::Bold);
	const auto database = AllodolaSimDatabase::Load();
	for (const RaceRow& race : Races) {
		// The text is composed once, when the menu is built: a fee or a sign-in that changes later
		// does not show until someone sets the label again.
		const std::string label = WorkshopUIBuilder::RaceLabel(*database, race.raceId);
		// The number of races so far is the index of the next cell, so the area must be taken
		// before the push.
		const Area area = RaceArea(canvas.races.size());
		canvas.races.push_back({race.raceId, Button(menu, race.name, label, area, 18)});
		if (race.name == "Drag400") canvas.firstRaceBtn = canvas.races.back().button;
	}
	// Changes the order among the siblings, not the place on the card, which comes from RaceArea.
	// One row of Races must be called "Drag400", or this handle is empty.
	canvas.firstRaceBtn->node().SetSiblingIndex(1); // there a pad begins
	menu.Add<Layer>().takes = Layer::Pad;
	// The lowest race ends at 0.22 however many rows there are, since RaceArea divides a fixed
	// height, so this line and the buttons below can have fixed places.
	canvas.lastResultText = Label(menu, "UltimaGara", "", 19, {0.04f, 0.12f, 0.96f, 0.21f});
	canvas.raceCloseBtn = Button(menu, "Chiudi", "Chiudi", {0.7f, 0.02f, 0.96f, 0.11f}, 21);
	canvas.damperText = Label(menu, "Ammortizzatore", "", 18, {0.04f, 0.02f, 0.5f, 0.11f});
	canvas.damperMinusBtn = Button(menu, "ClickMeno", "-", {0.51f, 0.025f, 0.58f, 0.105f}, 24);
	canvas.damperPlusBtn = Button(menu, "ClickPiu", "+", {0.59f, 0.025f, 0.66f, 0.105f}, 24);
}

} // namespace

WorkshopCanvas::ButtonHandle WorkshopCanvas::TabButton(int tab) const {
	// Must follow the order of the WorkshopTab values: the assertion checks the count, not the
	// order. Valid from 0 to DrawerEnd - 1; tabs without a drawer of their own, such as the races,
	// cannot be asked for here.
	const ButtonHandle buttons[] = {tabDyno, tabPlug, tabShop, tabDepts, tabInventory};
	static_assert(std::size(buttons) == WorkshopTab::DrawerEnd);
	return buttons[tab];
}

WorkshopCanvas WorkshopUIBuilder::Build(Node& screen) {
	screen.GetOrAdd<UiTransform>();
	screen.layer = UiTransform::UiLayer;
	AllodolaUI::EnsureCanvas(screen, 10);
	WorkshopCanvas canvas;
	canvas.orbitArea = AllodolaUI::Panel(screen, "AreaTelecamera", {0, 0, 1, 0.94f}, AllodolaUI::Clear).node();
	canvas.orbitArea->Add<OrbitTouchArea>();
	BuildTopBar(screen, canvas);
	BuildDrawers(screen, canvas);
	ColourTabs(canvas);
	BuildRaceMenu(screen, canvas);
	return canvas;
}

std::string WorkshopUIBuilder::RaceLabel(const AllodolaSimDatabase& database, std::string_view raceId) {
	const RacePtr race = database.Race(raceId);
	// A race missing from the database still gets a button, labelled with its bare id.
	if (!race) return std::string(raceId);
	// Where a line ends, the next one begins with a whole piece of news.
	std::string label = race->name;
	// The pieces are held together by non-breaking spaces, and the ordinary ones before the dot
	// are where a line may break. A first prize of 50 and a fee of 10, without a cloud session,
	// add "1° premio 50 €" and "iscrizione 10 €"; a fee of 0 is not mentioned.
	if (race->prizes.empty()) label += "  ·\u00A0\u00A0senza\u00A0montepremi";
	if (!race->prizes.empty() && Cloud::CloudSession::RefreshToken().empty()) // else it is paid in coins
		label += "  ·\u00A0\u00A01°\u00A0premio\u00A0" + std::to_string(race->prizes.front()) + "\u00A0€";
	if (const int fee = race->FeeNow(); fee > 0)
		label += "  ·\u00A0\u00A0iscrizione\u00A0" + std::to_string(fee) + "\u00A0€";
	return label;
}

} // namespace Torvella::AllodolaSim
