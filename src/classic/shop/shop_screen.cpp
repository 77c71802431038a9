// What the shop lists, its shelves and its cards.

#include "classic/shop/shop_screen.h"

#include "classic/shell/widgets.h"
#include "classic/shop/shop_styles.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "ui_input/input/pad_nav.h"
#include "workshop_rules/economy/shop_catalogue.h"

namespace Torvella {

using namespace Engine;
using AllodolaSim::ShopCatalog::Compare;
using AllodolaSim::ShopCatalog::PowerLabel;
using UiKit::Tone;

// clang-format off
const std::array<ShopScreen::Tab, 19> ShopScreen::Tabs = {{
	{"",            "TUTTO"},
	{"cilindro",    "Cilindri"},
	{"carter",      "Carter"},
	{"albero",      "Alberi motore"},
	{"carburatore", "Carburatori"},
	{"collettore",  "Collettori"},
	{"filtro",      "Filtri aria"},
	{"scarico",     "Scarichi"},
	{"frizione",    "Frizioni"},
	{"primaria",    "Primaria"},
	{"cambio",      "Cambio"},
	{"accensione",  "Accensioni"},
	{"sospensione", "Sospensioni"},
	{"freni",       "Freni"},
	{"ruote",       "Ruote"},
	{"telaio",      "Telaio"},
	{"sella",       "Selle"},
	{"@gasket",     "Guarnizioni"},
	{"@tool",       "Attrezzi & Dremel"},
}};
// clang-format on

static int Place(std::string_view tabKey) { // -1 = not among them
	// Place 0 is the shelf for everything, whose key is empty, so an empty key gives 0 and
	// "carter" gives 2.
	const auto found = std::ranges::find(ShopScreen::Tabs, tabKey, &ShopScreen::Tab::key);
	return found == ShopScreen::Tabs.end() ? -1 : int(found - ShopScreen::Tabs.begin());
}

// The checks run from special to general: a helicoil part lands among the tools whatever its
// category. The last case returns a view into the part itself, valid only as long as the part, and
// may name a system that has no shelf.
std::string_view ShopScreen::TabOf(const PartData& part) {
	if (part.Category() == PartCategory::Tool || part.id.starts_with("minuteria_helicoil")) return "@tool";
	if (part.Category() == PartCategory::Gasket) return "@gasket";
	if (part.system == "telaio_barra" || part.system == "ammortizzatore_sterzo") return "telaio";
	return part.system;
}

std::string_view ShopScreen::TabName(std::string_view key) {
	// A key without a shelf is shown as it is.
	const int place = Place(key);
	return place < 0 ? key : Tabs[size_t(place)].name;
}

bool ShopScreen::Owned(const PartData& part) const {
	// Only tools can count as owned, so other parts stay on offer after they have been bought.
	return part.Category() == PartCategory::Tool && app.save->HasPart(part.id);
}

// The list

bool ShopScreen::Found(const PartData& part, const std::string& sought) const {
	if (!app.shopTab.empty() && app.shopTab != TabOf(part)) return false;
	// `sought` must already be in lower case, since only the part's text is lowered here. Name,
	// brand and note are joined, so a match in one of them is enough.
	return sought.empty() || Lower(part.name + " " + part.brand + " " + part.note).find(sought) != std::string::npos;
}

void ShopScreen::List() {
	const VehicleData& vehicle = *app.B()->vehicle;
	const std::string sought = Lower(Trim(app.shopSearch));
	const std::string key = vehicle.id + "|" + app.shopTab + "|" + sought;
	// The GUI calls this in every pass, so the list is made anew only when the vehicle, the shelf
	// or the search differs from the last time.
	if (key == listing.key) return;
	listing = {key, {}, {}};
	for (const PartPtr& part : DatabaseManager::GetShopParts(vehicle)) {
		// Counted before the filter, so the numbers on the rail stay the same while the player
		// types or changes shelf.
		++listing.counts[0];
		// Place 0 has been counted just above, and -1 means no shelf; such a part shows up only in
		// the total.
		if (const int place = Place(TabOf(*part)); place > 0) ++listing.counts[size_t(place)];
		if (Found(*part, sought)) listing.shown.push_back(part);
	}
	// Sorts by shelf and then by Compare; parts that tie keep the catalogue's order. Within a
	// single shelf the places are equal and Compare alone decides. Parts without a shelf have
	// place -1 and come first.
	std::ranges::stable_sort(listing.shown, [](const PartPtr& a, const PartPtr& b) {
		const int placeA = Place(TabOf(*a)), placeB = Place(TabOf(*b));
		return placeA != placeB ? placeA < placeB : Compare(a.get(), b.get()) < 0;
	});
}

PartPtr ShopScreen::Selected() {
	const std::vector<PartPtr>& shown = listing.shown;
	if (shown.empty()) return nullptr;
	const auto found = std::ranges::find(shown, app.shopSel, [](const PartPtr& part) { return part->id; });
	if (found != shown.end()) return *found;
	// When the filter hides the chosen part, the first one shown takes its place for good:
	// clearing the search does not bring the earlier choice back.
	app.shopSel = shown.front()->id;
	return shown.front();
}

// The screen

void ShopScreen::Draw() {
	if (app.Back()) return;
	if (!app.B()->vehicle->IsTwoWheeler())
		return Gui::Label({20, 130, app.vw - 40, 60}, "Per l'auto il tuning avviene con gli stage dal Meccanico.",
						  GameApp::sSmall());
	// Must come before the rail, the grid and Selected, which read the listing. A new shelf or
	// search text set further down therefore takes effect in the next pass, while a card pressed
	// in the grid reaches the detail panel in this one.
	List();
	Gui::Label({140, 62, app.vw - 520, 44}, "CATALOGO  -  " + app.B()->vehicle->name, ShopStyles::Heading());
	DrawSearch();

	const float height = app.vh - 162;
	// The grid takes up the width that is left. At 1280 units the rail spans 14 to 250, the grid
	// 262 to 882 and the detail 894 to 1266, with gaps of 12.
	const Rect rail{14, 114, 236, height}, grid{262, 114, app.vw - 660, height}, detail{app.vw - 386, 114, 372, height};
	for (const Rect panel : {rail, grid, detail}) UiKit::Panel(panel);
	DrawRail(rail);
	DrawGrid(grid);
	if (const PartPtr part = Selected()) DrawDetail(detail, *part);
}

void ShopScreen::DrawSearch() {
	UiKit::Panel({app.vw - 360, 66, 346, 38});
	if (!app.shopSearch.empty() && PadNav::Btn(Rect{app.vw - 60, 70, 40, 30}, "X", ShopStyles::Clear()))
		return app.shopSearch.clear();
	app.shopSearch = Gui::TextField({app.vw - 350, 70, 286, 30}, app.shopSearch, 40);
	if (!app.shopSearch.empty()) return;
	// The hint lies over the empty field; the tint ends with the function, so what follows is
	// drawn in full colour.
	const Tint faint({1, 1, 1, 0.35f});
	Gui::Label({app.vw - 346, 74, 200, 24}, "Cerca un pezzo o marca", GameApp::sSmall());
}

void ShopScreen::DrawRail(Rect at) {
	const PadList list(4, {at.x + 6, at.y + 8, at.width - 12, at.height - 16}, railScroll);
	for (size_t i = 0; i < Tabs.size(); ++i) {
		// Shelves with nothing for this vehicle are left out.
		if (listing.counts[i] == 0) continue;
		const Tone tone = Tabs[i].key == app.shopTab ? Tone::Primary : Tone::Subtle;
		const std::string text = std::string(Tabs[i].name) + "   " + std::to_string(listing.counts[i]);
		if (!PadNav::Btn(text, UiKit::Btn(tone), {.height = 46})) continue;
		app.shopTab = Tabs[i].key;
		// The new shelf starts at its top, since an offset from a longer list could lie past its
		// end.
		gridScroll = Vec2(0);
	}
}

void ShopScreen::DrawGrid(Rect at) {
	constexpr float CardHeight = 232, Gap = 10, LeastWidth = 206;
	Gui::Label({at.x + 16, at.y + 6, at.width - 32, 26},
			   Upper(TabName(app.shopTab)) + "   -   " + std::to_string(listing.shown.size()) +
				   " articoli, dal meno al più potente",
			   UiKit::Header());
	const Rect view{at.x + 8, at.y + 36, at.width - 16, at.height - 44};
	const PadList list(5, view, gridScroll);
	if (listing.shown.empty()) return Gui::Label("Nessun articolo trovato.", GameApp::sSmall());

	// At least two columns, however narrow the grid. A grid 620 wide fits 2, giving cards of 291;
	// one 940 wide fits 4, giving cards of 220.5.
	const int fitting = int((at.width - 24) / LeastWidth), columns = fitting >= 3 ? fitting : 2;
	const float width = (at.width - 28 - float(columns - 1) * Gap) / float(columns);
	// Rounded up, so 7 parts in 2 columns take 4 rows and reserve 968 units.
	const int rows = (int(listing.shown.size()) + columns - 1) / columns;
	const Rect all = Gui::Reserve(0, float(rows) * (CardHeight + Gap));
	for (int i = 0; i < int(listing.shown.size()); ++i) {
		const PartData& part = *listing.shown[size_t(i)];
		// The remainder gives the column and the quotient the row: with 2 columns, card 5 stands
		// in column 1 of row 2, 484 units down.
		const Rect card{all.x + float(i % columns) * (width + Gap), all.y + float(i / columns) * (CardHeight + Gap),
						width, CardHeight};
		if (PadNav::Btn(card, "", UiKit::Btn(Tone::Subtle))) {
			app.shopSel = part.id;
			detailScroll = Vec2(0);
		}
		// Every card has its button, but its face is drawn only while some of it is in view. With
		// the list starting at 0, scrolled to 500 and 514 high, row 1 ends at 474 and is skipped,
		// while row 2 spans 484 to 716 and is drawn.
		const bool inSight = card.Max().y > gridScroll.y && card.y < gridScroll.y + view.height;
		if (Gui::Repainting() && inSight) DrawCard(card, part, part.id == app.shopSel);
	}
}

void ShopScreen::DrawCard(Rect at, const PartData& part, bool selected) const {
	RenderSlot({at.x + 10, at.y + 10, at.width - 20, 104});
	Gui::Label({at.x + 12, at.y + 120, at.width - 24, 44}, part.name, ShopStyles::Name());
	const std::string power = PowerLabel(&part);
	Gui::Label({at.x + 12, at.y + 166, at.width - 24, 20}, part.brand + (power.empty() ? "" : "  ·  " + power),
			   ShopStyles::Brand());
	DrawBand({at.x + 10, at.Max().y - 38, at.width - 20, 30}, part);
	// Drawn last, so that the frame lies over the rest of the card.
	if (selected) GameApp::Frame(at, {1, 0.62f, 0.15f}, 3);
}

void ShopScreen::DrawBand(Rect at, const PartData& part) const {
	constexpr Colour Green{0.12f, 0.52f, 0.24f, 0.9f}, Orange{0.85f, 0.45f, 0.1f, 0.95f}, Dark{0.14f, 0.15f, 0.18f};
	const std::string price = "~" + Number(part.price, "N0") + " €";
	const Rect inside{at.x + 8, at.y, at.width - 16, at.height};
	// Asks in the same order as the buy button, so card and detail agree. A part that has a price
	// but cannot be sold still shows that price, beside the remark on missing data.
	if (Owned(part)) {
		Gui::Fill(at, Green);
		Gui::Label(inside, "POSSEDUTO", ShopStyles::Price());
	} else if (part.Sellable()) {
		Gui::Fill(at, Orange);
		Gui::Label(inside, price, ShopStyles::PriceOnOrange());
	} else {
		Gui::Fill(at, Dark);
		const Tint tint({1, 0.78f, 0.3f});
		Gui::Label(inside, part.price <= 0 ? "Prezzo da confermare" : price + "  -  dati mancanti", ShopStyles::Note());
	}
}

void ShopScreen::RenderSlot(Rect at) {
	Gui::Fill(at, {0.04f, 0.045f, 0.06f});
	GameApp::Frame(at, {0.2f, 0.21f, 0.26f}, 1);
	Gui::Label(at, "RENDER 3D\nIN ARRIVO", ShopStyles::Note());
}

} // namespace Torvella
