/*
 * Builds the shop drawer and keeps it current: department buttons on top, and below them a list of
 * parts that shares its area with two other pages. SetView brings one of the three to the front
 * and hides the others. Handlers change the department, filter or selected part and mostly just
 * raise `dirty`; OnFrame then rebuilds the list through BuildFilterRow, CollectParts and AddRow.
 * The selected part and chosen stroke are kept in the article page, not here. Build has to make
 * all widgets before OnStart ties handlers to them.
 */
#include "workshop_drawers/shop/tuning_shop.h"

#include "data/catalogue/database_manager.h"
#include "data/catalogue/part_function.h"
#include "engine/core/clock.h"
#include "engine/ui/layout.h"
#include "ui_input/adaptation/gamepad_focus.h"
#include "ui_input/input/pad.h"
#include "workshop_drawers/caption_fit.h"
#include "workshop_drawers/shop/adaptation_dialog.h"
#include "workshop_drawers/shop/crank_strokes.h"
#include "workshop_rules/economy/shop_catalogue.h"
#include "workshop_rules/master/master_mechanic.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/workshop_screen.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using AllodolaUI::Label;
using ShopCatalog::Departments;

// Areas are fractions of the parent with y growing upwards, so the pages leave the top 17.5% of
// the drawer to the title and the department buttons.
static constexpr Area Pages{0, 0, 1, 0.825f};
static constexpr Area ListAt{0.015f, 0.1f, 0.985f, 0.935f};
// Just under the filter row, whose lower edge is at 0.882.
static constexpr float ListTopBelowFilter = 0.875f;
static constexpr float RowHeight = 120; // canvas units
static constexpr size_t CategoriesInRow = 9;
static constexpr Colour DrawerBg{0.07f, 0.075f, 0.09f, 0.97f}, MountedBg{0.12f, 0.27f, 0.16f, 0.95f};
static constexpr Colour PrototypeBg{0.62f, 0.08f, 0.1f};

// Building

TuningShopUI& TuningShopUI::Build(Node& parent) {
	Node& drawer = AllodolaUI::Panel(parent, "TuningShopUI", {ShopX0, ShopY0, ShopX1, ShopY1}, DrawerBg).node();
	TuningShopUI& shop = drawer.Add<TuningShopUI>();
	// All of the workshop behind it, but not the top bar.
	Image& veil =
		AllodolaUI::Panel(drawer, "VeloOfficina", {-0.03191489f, -0.054114994f, 1.0319148f, 1}, {0, 0, 0, 0.62f});
	// The veil's area is measured in drawer fractions, so reaching the canvas edge takes -0.03 /
	// 0.94 = -0.0319 in x and -0.048 / 0.887 = -0.0541 in y. Whoever changes ShopX0 to ShopY1 must
	// work these numbers out again.
	veil.node().Add<LayoutElement>().SetIgnored(true);
	veil.node().SetSiblingIndex(0);
	Label(drawer, "Titolo", "NEGOZIO", 34, {0.03f, 0.948f, 0.6f, 0.995f}, TextAnchor::MiddleLeft, FontStyle::Bold);
	shop.moneyText =
		&Label(drawer, "Cassa", "", 30, {0.6f, 0.948f, 0.97f, 0.995f}, TextAnchor::MiddleRight, FontStyle::Bold);
	shop.moneyText->SetColour(AllodolaUI::Accent);

	for (const ShopCatalog::Department& department : Departments) {
		const std::string name(department.name);
		Button& button = AllodolaUI::Button(drawer, "Cat_" + name, name, {}, 23);
		CaptionFit::Fit(button.node(), 16, 23);
		shop.categoryBtns.push_back(&button);
	}
	for (size_t first = 0; first < shop.categoryBtns.size(); first += CategoriesInRow) {
		// Row 0 spans 0.889 to 0.942 and row 1 0.831 to 0.884, just clear of the pages, which end
		// at 0.825. A third row would lie over them.
		const float top = 0.942f - 0.058f * float(first / CategoriesInRow);
		CaptionFit::Spread(std::span(shop.categoryBtns).subspan(first, CategoriesInRow),
						   {0.008f, top - 0.053f, 0.992f, top}, 0.004f);
	}
	shop.BuildList();
	shop.article = &ShopArticle::Build(drawer, Pages);
	shop.consultant = &TuningConsultant::Build(drawer, Pages);
	return shop;
}

void TuningShopUI::BuildList() {
	listView = &AllodolaUI::Rect(node(), "Elenco", Pages).node();
	sortNote = &Label(*listView, "Ordine", "", 22, {0.03f, 0.94f, 0.97f, 0.995f});
	sortNote->SetColour(AllodolaUI::DimText);
	listContent = &AllodolaUI::ScrollList(*listView, "Lista", ListAt).node();
	// The transform of the scroll view itself, not of its content, because BuildFilterRow moves
	// the view's upper edge.
	listScroll = listContent->GetInParents<ScrollView>()->node().Get<UiTransform>();
	filterRow = &AllodolaUI::Rect(*listView, "FiltroCorsa", {0, 0.882f, 1, 0.935f}).node();
	filterRow->SetActive(false);
	consultBtn = &AllodolaUI::Button(*listView, "Consulente", "Consulente: quale livello per i CV che vuoi?",
									 {0.015f, 0.01f, 0.985f, 0.085f}, 24);
}

void TuningShopUI::OnStart() {
	// Build pushed the buttons in the order of Departments, so a button's index is also its
	// department's.
	for (size_t i = 0; i < categoryBtns.size(); ++i) categoryBtns[i]->clicked.Add([this, i] { OpenCategory(int(i)); });
	consultBtn->clicked.Add([this] { SetView(Consultant); });
	for (Button* back : {&article->BackButton(), &consultant->BackButton()})
		back->clicked.Add([this] { SetView(List); });
	for (Event<>* changed : {&article->changed, &consultant->changed}) changed->Add([this] { dirty = true; });
	WorkshopHooks::MakeWalletTap(*moneyText);
	consultant->UpdateRecommendation();
	// Brings the active flags of the three pages into line with `view`.
	SetView(view);
}

// Pages

bool TuningShopUI::InList() const { return view == List && backFrame != Clock::FrameCount(); }

void TuningShopUI::SetView(View shown) {
	view = shown;
	listView->SetActive(view == List);
	article->node().SetActive(view == Detail);
	consultant->node().SetActive(view == Consultant);
	if (view == Detail) {
		// The article page holds its own copies of the filter and the department's name. They are
		// handed over here, before ShowDetail, and not in Rebuild.
		article->strokeFilter = strokeFilter;
		article->department = Departments[cat].name;
		article->ShowDetail();
		return article->FocusFirst();
	}
	article->Leave();
	if (view == List) {
		// Counted down by OnFrame, which rebuilds before it counts, so new rows exist by the time
		// the pad is given one.
		focusList = 2;
		return;
	}
	consultant->RefreshProject(); // money and parts may have changed
	consultant->FocusFirst();
}

void TuningShopUI::OpenCategory(int category) {
	cat = category;
	// Otherwise the pad would look for a part of the department just left. The stroke filter
	// stays, and works again when the cranks are reopened.
	article->selected = nullptr;
	dirty = true;
	listContent->GetInParents<ScrollView>()->SetVerticalPosition(1);
	SetView(List);
}

void TuningShopUI::OnFrame() {
	const SessionPtr session = WorkshopSession::Current();
	// Without a session `dirty` stays raised, so the list is made as soon as there is one.
	if (!session) return;
	moneyText->SetText(std::to_string(session->save->money) + " €  [SYNC]");
	TintCategories();
	// True only in the frame in which the plan closes: exchange yields the previous frame's state
	// and stores the new one, which the right side then reads. Open before and closed now gives
	// true && true.
	const bool planClosed = std::exchange(planOpen, AdaptationPlanUI::Open()) && !planOpen;
	if (dirty || planClosed) Rebuild(); // what was prepared there was paid for, too
	if (focusList > 0 && --focusList == 0 && view == List) {
		// Rows are named after their part's id in AddRow. If nothing was selected, or the filter
		// has dropped that part, the first row of the list gets the focus.
		Node* last = article->selected ? listContent->Child(article->selected->id) : nullptr;
		PadUI::SelectFirstIn(last ? last : listContent); // where he was
	}
	if (view != List && Pad::Pressed("B")) {
		// InList stays false for the rest of this frame, so the press that left the page is not
		// also taken as one made in the list.
		backFrame = Clock::FrameCount();
		SetView(List);
	}
}

void TuningShopUI::TintCategories() {
	for (size_t i = 0; i < categoryBtns.size(); ++i) {
		const bool prototype = Departments[i].key == ShopCatalog::ProtoCat;
		categoryBtns[i]->node().Get<Image>()->SetColour(int(i) == cat ? AllodolaUI::Accent
														: prototype   ? PrototypeBg
																	  : AllodolaUI::BtnCol);
	}
}

// The list

bool TuningShopUI::AmongCranks() const { return Departments[cat].key == PartFunctions::Crankshaft; }

// The order matters: old rows go first, or they would stand beside the new ones, and CollectParts
// must fill Shown before AddRow indexes it. The page in front is refreshed last, as its own
// changes are one cause of a rebuild.
void TuningShopUI::Rebuild() {
	dirty = false;
	if (!WorkshopSession::Current()) return;
	listContent->DestroyChildren();
	BuildFilterRow();
	CollectParts();
	for (size_t i = 0; i < Shown.size(); ++i) AddRow(i);
	sortNote->SetText(
		std::string(Departments[cat].name) + ": " + std::to_string(Shown.size()) +
		" articoli, dal meno potente (originale) al più potente (racing)" +
		(AmongCranks() && strokeFilter > 0 ? " · corsa " + CrankStrokes::StrokeTxt(strokeFilter) + " mm" : ""));
	if (view == Detail) article->ShowDetail();
	if (view == Consultant) consultant->RefreshProject();
}

void TuningShopUI::BuildFilterRow() {
	const bool on = AmongCranks();
	filterRow->SetActive(on);
	Area at = ListAt;
	if (on) at.y1 = ListTopBelowFilter;
	// Placed on every rebuild, with or without the filter, so that the list gets its full height
	// back after the cranks.
	AllodolaUI::Place(*listScroll, at);
	if (!on) return;
	std::vector<float> strokes = CrankStrokes::AllStrokes();
	// 0 leads the strokes as the choice "all".
	strokes.insert(strokes.begin(), 0);
	CrankStrokes::BuildButtons(*filterRow, "Filtro_", strokes, strokeFilter, [this](float stroke) {
		strokeFilter = stroke;
		// A filtered stroke is also preselected on the part's page; going back to "all" leaves the
		// last choice there.
		if (stroke > 0) article->chosenStroke = stroke;
		dirty = true;
	});
}

void TuningShopUI::CollectParts() {
	// A filter left at some stroke must not empty the other departments, so it counts among the
	// cranks alone.
	const bool narrowed = AmongCranks() && strokeFilter > 0;
	Shown.clear();
	for (const PartPtr& part : DatabaseManager::AllParts())
		if (ShopCatalog::InCat(part.get(), Departments[cat].key) &&
			(!narrowed || CrankStrokes::OffersStroke(*part, strokeFilter)))
			Shown.push_back(part);
	ShopCatalog::SortByPower(Shown);
}

void TuningShopUI::AddRow(size_t index) {
	using enum TextAnchor;
	// Not checked for null here: Rebuild returns before any row is made when there is no session.
	const SessionPtr session = WorkshopSession::Current();
	const PartPtr part = Shown[index];
	const bool mounted = ShopCatalog::IsMounted(*session, *part), stock = ShopCatalog::IsStock(part.get());
	Node& row = AllodolaUI::Row(*listContent, part->id, RowHeight, mounted ? MountedBg : AllodolaUI::PanelBg2).node();
	Button& button = row.Add<Button>();
	button.colours.highlighted = {1.3f, 1.3f, 1.3f};
	// Captures the part rather than its index, because the next rebuild refills Shown and the
	// index could then mean another part.
	button.clicked.Add([this, part] {
		article->selected = part;
		SetView(Detail);
	});

	const CompatLight light =
		MasterMechanicAdvisor::Evaluate(part.get(), *session->save, session->vehicle.get(), session->state.get()).light;
	// The lamp lies on top of the row's button and must let clicks through to it.
	AllodolaUI::Panel(row, "Semaforo", {0.015f, 0.3f, 0.045f, 0.7f}, AllodolaUI::LightColor(light)).catchesPointer =
		false;
	Label(row, "Posizione", std::to_string(index + 1), 22, {0.055f, 0.52f, 0.13f, 0.96f})
		.SetColour(AllodolaUI::DimText);
	Label(row, "Nome", part->name, 26, {0.13f, 0.5f, 0.74f, 0.98f}, MiddleLeft, FontStyle::Bold);
	Label(row, "Potenza", ShopCatalog::PowerLabel(part.get()), 24, {0.055f, 0.04f, 0.74f, 0.5f})
		.SetColour(stock ? AllodolaUI::DimText : AllodolaUI::Accent);
	Label(row, "Prezzo", ShopCatalog::PriceText(part.get()), 26, {0.74f, 0.5f, 0.985f, 0.98f}, MiddleRight,
		  FontStyle::Bold);

	// The states are ranked: a part that is mounted and also lies loose in the inventory reads
	// MONTATO, and an original part that is owned reads IN INVENTARIO.
	const bool owned = ShopCatalog::FreeItem(*session->save, part.get()) != nullptr;
	Label(row, "Stato",
		  mounted ? "MONTATO"
		  : owned ? "IN INVENTARIO"
		  : stock ? "ORIGINALE"
				  : "",
		  22, {0.7f, 0.04f, 0.985f, 0.5f}, MiddleRight, FontStyle::Bold)
		.SetColour(mounted ? AllodolaUI::Green
				   : owned ? AllodolaUI::Yellow
						   : AllodolaUI::DimText);
}

// For tests

void TuningShopUI::OpenCategoryForTest(int category) {
	// Out of range lands on the nearest department: -3 opens the first, a number too high the
	// last.
	OpenCategory(std::clamp(category, 0, ShopCatalog::DepartmentCount - 1));
	// At once, so that a test sees the rows without waiting for OnFrame.
	Rebuild();
}

void TuningShopUI::SelectForTest(int category, std::string_view partId) {
	OpenCategoryForTest(category);
	// An id that yields no part leads back to the list instead of an empty page.
	article->selected = DatabaseManager::GetPart(partId);
	SetView(article->selected ? Detail : List);
}

void TuningShopUI::ChooseStrokeForTest(float stroke) {
	article->chosenStroke = stroke;
	article->ShowDetail();
}

} // namespace Torvella::AllodolaSim
