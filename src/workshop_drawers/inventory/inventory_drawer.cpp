/*
 * Lists the player's loose parts one category at a time and passes a chosen one on to the bench,
 * the project or the sale dialog. Clicks in the drawer change the state and set dirty, and OnFrame
 * then calls Rebuild, which throws the rows away and makes them anew from Collect. Changes made
 * elsewhere are noticed by comparing Key twice a second. The marks for the project live in Picked,
 * shared with InventoryProject, so the project button has to be refreshed whenever they change.
 * Collecting and building rows need a current session.
 */
#include "workshop_drawers/inventory/inventory_drawer.h"

#include "engine/core/clock.h"
#include "engine/core/scenes.h"
#include "workshop_drawers/caption_fit.h"
#include "workshop_drawers/inventory/inventory_project.h"
#include "workshop_drawers/shop/adaptation_dialog.h"
#include "workshop_rules/economy/titles.h"
#include "workshop_rules/session/part_replacement.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/bench/engine_bench.h"
#include "workshop_scene/engine_stand/engine_block_view.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using AllodolaUI::Label;
using InventoryProject::Picked;
using enum TextAnchor;

/// Wider than the other drawers: every row has a long name and three buttons.
static constexpr Area DrawerAt{0.535f, AllodolaUI::DrawerY0, AllodolaUI::DrawerX1, AllodolaUI::DrawerY1};
static constexpr size_t CategoriesInRow = 4;
static constexpr float RowHeight = 140, EmptyHeight = 96; // canvas units
static constexpr float LookEvery = 0.5f;                  // s
static constexpr float WornOut = 70;                      // %
static constexpr Colour Confirm{0.15f, 0.45f, 0.22f}, Adapt{0.85f, 0.52f, 0.08f}, ToBench{0.16f, 0.36f, 0.62f};
static constexpr Colour UsedTab{0.36f, 0.26f, 0.1f}, TrolleyTab{0.14f, 0.26f, 0.44f}, NotPicked{0.22f, 0.24f, 0.28f};
static constexpr Colour TrolleyBg{0.1f, 0.14f, 0.2f, 0.95f}, UsedBg{0.17f, 0.14f, 0.1f, 0.95f};

// The two special categories must be tested before the table is indexed: UsedCat is the index of
// the last department, whose place it takes, and TrolleyCat lies one beyond it.
static std::string CategoryName(int category) {
	return std::string(category == InventoryUI::UsedCat      ? ShopCatalog::UsedName
					   : category == InventoryUI::TrolleyCat ? ShopCatalog::TrolleyName
															 : ShopCatalog::Departments[category].name);
}

static void Paint(Button& button, Colour colour) { button.node().Get<Image>()->SetColour(colour); }

// Building

InventoryUI& InventoryUI::Build(Node& parent) {
	Node& drawer = AllodolaUI::Card(parent, "InventarioUI", DrawerAt, AllodolaUI::PanelBg).node();
	InventoryUI& inventory = drawer.Add<InventoryUI>();
	Label(drawer, "Titolo", "INVENTARIO OFFICINA", 28, {0.03f, 0.948f, 0.72f, 0.995f}, MiddleLeft, FontStyle::Bold);
	inventory.moneyText = &Label(drawer, "Cassa", "", 24, {0.72f, 0.948f, 0.97f, 0.995f}, MiddleRight, FontStyle::Bold);
	inventory.moneyText->SetColour(AllodolaUI::Accent);

	// The tabs get no area here, because Spread places them row by row below. The "(00)" gives
	// each caption about the length it has with a count; Rebuild writes the real one.
	std::vector<Button*>& tabs = inventory.categoryBtns;
	for (int i = 0; i < CatCount; ++i)
		tabs.push_back(&AllodolaUI::Button(drawer, "Cat_" + CategoryName(i), CategoryName(i) + " (00)", {}, 16));
	// Each row lies 0.05 below the one before, and the last takes what is left over: ten tabs
	// would make rows of 4, 4 and 2. Five rows fit above the summary, the fifth ending at 0.697.
	for (size_t first = 0; first < tabs.size(); first += CategoriesInRow) {
		const float top = 0.942f - 0.05f * float(first / CategoriesInRow);
		CaptionFit::Spread(std::span(tabs).subspan(first, std::min(CategoriesInRow, tabs.size() - first)),
						   {0.015f, top - 0.045f, 0.985f, top}, 0.0075f);
	}

	inventory.summaryText = &Label(drawer, "Riepilogo", "", 17, {0.03f, 0.652f, 0.985f, 0.692f});
	inventory.summaryText->SetColour(AllodolaUI::DimText);
	inventory.projectBtn = &AllodolaUI::Button(drawer, "ProgettoInventario", "", {0.015f, 0.602f, 0.985f, 0.648f}, 16);
	Paint(*inventory.projectBtn, Confirm);
	inventory.listContent = &AllodolaUI::ScrollList(drawer, "Scaffale", {0.015f, 0.015f, 0.985f, 0.595f}).node();
	return inventory;
}

// The order of categoryBtns is that of the category numbers, so the index of a button is the
// category it opens.
void InventoryUI::OnStart() {
	for (int i = 0; i < CatCount; ++i)
		categoryBtns[size_t(i)]->clicked.Add([this, i] {
			cat = i;
			dirty = true;
			// Otherwise the new category would open wherever the last one had been scrolled to.
			listContent->GetInParents<ScrollView>()->SetVerticalPosition(1);
		});
	projectBtn->clicked.Add([this] {
		InventoryProject::StartProjectFromInventory();
		RefreshProjectButton();
		dirty = true;
	});
}

void InventoryUI::OnEnable() {
	dirty = true;
	// The component can be enabled while Build is still adding it, before there is a button.
	if (projectBtn) RefreshProjectButton();
}

// With no marks the caption promises to mount the new parts, since InventoryProject then chooses
// by itself. One mark and several differ in the Italian plural.
void InventoryUI::RefreshProjectButton() {
	const size_t count = Picked.size();
	AllodolaUI::SetText(projectBtn,
						"PROGETTO ELABORAZIONE: " +
							(count == 0 ? "monta i pezzi nuovi"
										: std::to_string(count) + (count == 1 ? " pezzo scelto" : " pezzi scelti")) +
							"  ▸");
}

// Every frame

void InventoryUI::OnFrame() {
	const SessionPtr session = WorkshopSession::Current();
	if (!session) return;
	moneyText->SetText(std::to_string(session->save->money) + " €");
	for (int i = 0; i < CatCount; ++i)
		Paint(*categoryBtns[size_t(i)], i == cat          ? AllodolaUI::Accent
										: i == UsedCat    ? UsedTab
										: i == TrolleyCat ? TrolleyTab
														  : AllodolaUI::BtnCol);
	// Unscaled time keeps the look for changes going even when game time is slowed or stopped. The
	// countdown starts at 0, so the first frame with a session already looks.
	refreshT -= float(Clock::UnscaledFrameTime());
	if (refreshT <= 0) {
		refreshT = LookEvery;
		const std::string key = Key();
		// The |= keeps a rebuild that a click has asked for, even if the key is unchanged.
		dirty |= key != lastKey;
		lastKey = key;
	}
	// Rebuilding here, and not in the click handlers, keeps a row's button from being destroyed
	// while its own handler is still running.
	if (dirty) Rebuild();
}

// Holds sizes, money, the engine's uid and the category, not the items themselves. The bars keep 1
// and 23 apart from 12 and 3. An action that alters a row but none of these values, such as
// marking a part for the project, sets dirty itself.
std::string InventoryUI::Key() const {
	const SessionPtr session = WorkshopSession::Current();
	std::string key;
	for (const size_t count :
		 {session->save->inventory.size(), size_t(session->save->money), session->state->machiningDone.size(),
		  session->state->assembly->installed.size(), session->vehicle->installedItemUids.size()})
		key += std::to_string(count) + "|";
	return key + session->vehicle->engineItemUid + "|" + std::to_string(cat);
}

// What lies on the shelf

std::vector<InventoryUI::Entry> InventoryUI::Collect(int category, Counts& counts) const {
	// One pass counts every category for the tabs but gathers rows for the requested one. A used
	// part counts under UsedCat instead of its department, so no item appears twice.
	std::vector<Entry> rows;
	counts.fill(0);
	for (const ItemPtr& item : WorkshopSession::Current()->save->inventory) {
		if (item->IsInstalled() || item->ruined) continue;
		const PartPtr part = ShopCatalog::PartOf(item.get());
		const int department = ShopCatalog::CatOf(part.get());
		// The order of the tests matters: a negative department ends the check before the part is
		// dereferenced.
		if (department < 0 || part->Category() == PartCategory::Tool) continue;
		const int its = ShopCatalog::IsUsed(item.get(), part.get()) ? UsedCat : department;
		++counts[size_t(its)];
		if (its == category) rows.push_back({part, item, nullptr});
	}
	// A stable sort leaves parts that compare equal in the order of the inventory, so they don't
	// change places from one rebuild to the next.
	std::stable_sort(rows.begin(), rows.end(), [](const Entry& a, const Entry& b) {
		return ShopCatalog::Compare(a.part.get(), b.part.get()) < 0;
	});
	// Added after sorting, because trolley entries have no part to compare. They keep the order of
	// the blueprint.
	CollectTrolley(category, counts, rows);
	return rows;
}

void InventoryUI::CollectTrolley(int category, Counts& counts, std::vector<Entry>& rows) const {
	// Without the engine stand in the scene the trolley counts as empty.
	const auto* stand = Scenes::First<EngineBlockView>();
	if (!stand) return;
	const SessionPtr session = WorkshopSession::Current();
	const AssemblyProgress& assembly = *session->state->assembly;
	for (const NodePtr& part : session->blueprint->Ordered()) {
		// An optional node belongs to the engine when the assembly has it gated; without this
		// test, optional nodes that aren't in use would lie on the trolley as if taken off.
		const bool belongs = !part->optional || assembly.Gated(*part);
		if (!belongs || assembly.IsInstalled(part->id) || !stand->HasNode(part->id)) continue;
		++counts[TrolleyCat];
		if (category == TrolleyCat) rows.push_back({nullptr, nullptr, part});
	}
}

void InventoryUI::Rebuild() {
	// Cleared first, so that a request made during the rebuild is kept for the next frame.
	dirty = false;
	listContent->DestroyChildren();
	Counts counts;
	const std::vector<Entry> rows = Collect(cat, counts);
	for (int i = 0; i < CatCount; ++i) {
		// An empty category shows its bare name, without "(0)".
		const int count = counts[size_t(i)];
		AllodolaUI::SetText(categoryBtns[size_t(i)],
							CategoryName(i) + (count > 0 ? " (" + std::to_string(count) + ")" : ""));
	}
	RowCount = int(rows.size());
	ShowSummary(RowCount);
	for (const Entry& entry : rows) {
		if (entry.node)
			AddTrolleyRow(*entry.node);
		else
			AddItemRow(entry);
	}
}

// The texts start out for an ordinary department and are replaced for the two special categories.
// With no rows a single line of explanation goes into the list; it isn't counted in RowCount.
void InventoryUI::ShowSummary(int rows) {
	const std::string count = std::to_string(rows);
	std::string summary = CategoryName(cat) + ": " + count + " ricambi nuovi sullo scaffale";
	const char* empty = "Nessun ricambio nuovo in questo reparto: compralo nel Negozio.";
	if (cat == UsedCat) {
		summary = "Pezzi tuoi montati e poi sostituiti: " + count + " (con l'usura misurata dal gioco)";
		empty = "Nessun pezzo usato: quando sostituisci un pezzo montato, quello vecchio arriva qui.";
	} else if (cat == TrolleyCat) {
		summary = "Pezzi smontati dalla Allodolina, da rimontare: " + count;
		empty = "Il carrello è vuoto: la Allodolina è montata.";
	}
	summaryText->SetText(summary);
	if (rows > 0) return;
	Node& row = AllodolaUI::Row(*listContent, "Vuoto", EmptyHeight, {0, 0, 0, 0.2f}).node();
	Label(row, "Testo", empty, 19, {0.03f, 0, 0.97f, 1}).SetColour(AllodolaUI::DimText);
}

// Rows

void InventoryUI::AddTrolleyRow(const PartNode& part) {
	Node& row = AllodolaUI::Row(*listContent, part.id, RowHeight, TrolleyBg).node();
	Label(row, "Nome", part.displayName, 20, {0.03f, 0.5f, 0.62f, 0.98f}, MiddleLeft, FontStyle::Bold);
	const EngineBenchDirect* bench = EngineBenchDirect::Instance();
	// Without a bench the row falls back on the title of area 0.
	const int area = bench ? bench->AreaOf(part.id) : 0;
	Label(row, "Info", std::string(EngineBenchDirect::AreaTitle[size_t(area)]) + " · passo " + part.step, 18,
		  {0.03f, 0.04f, 0.62f, 0.5f})
		.SetColour({0.55f, 0.75f, 1});
	Button& toBench = AllodolaUI::Button(row, "PortaSulBanco", "PORTA SUL BANCO", {0.64f, 0.2f, 0.985f, 0.8f}, 19);
	Paint(toBench, ToBench);
	// The id is copied, and the bench is looked up again at the click, since it may have changed
	// after the row was built.
	toBench.clicked.Add([id = part.id] {
		if (EngineBenchDirect* live = EngineBenchDirect::Instance()) live->FocusNode(id);
	});
}

void InventoryUI::AddItemRow(const Entry& entry) {
	const auto& [part, item, none] = entry;
	// Used parts can't be marked for the project. Where the mark is offered, the texts end at 0.47
	// instead of 0.62 to make room for its button.
	const bool used = cat == UsedCat, picks = !used && InventoryProject::IsProjectPart(part.get());
	Node& row = AllodolaUI::Row(*listContent, item->uid, RowHeight, used ? UsedBg : AllodolaUI::PanelBg2).node();
	if (picks) AddPick(row, item);
	Label(row, "Nome", part->name, 20, {0.03f, 0.5f, picks ? 0.47f : 0.62f, 0.98f}, MiddleLeft, FontStyle::Bold);

	std::string info = ShopCatalog::PowerLabel(part.get());
	Colour ink = AllodolaUI::Accent;
	if (used) {
		const int department = ShopCatalog::CatOf(part.get());
		info = std::string(ShopCatalog::Departments[department].name) + " · " +
			   ShopCatalog::WearText(item.get(), part.get());
		// From 70% wear the text turns red, at 69% it is still yellow. Where wear isn't measured
		// for the kind of part it stays yellow whatever the number.
		ink = PartReplacement::WearMeasured(part.get()) && item->wear >= WornOut ? AllodolaUI::Red : AllodolaUI::Yellow;
	} else if (info.empty()) {
		info = "Nuovo";
	}
	const std::string specs = DynamicVehicleAndPartTitleSystem::PartSpecs(part.get());
	Label(row, "Info", specs.empty() ? info : info + " · " + specs, 18, {0.03f, 0.04f, picks ? 0.47f : 0.62f, 0.5f})
		.SetColour(ink);

	AddMount(row, entry);
	Button& sell = AllodolaUI::Button(row, "Vendo", "VENDO", {0.64f, 0.06f, 0.985f, 0.36f}, 17);
	Paint(sell, Adapt);
	// As long as nobody has set the dialog, the button is visible but can't be pressed.
	sell.SetInteractable(bool(SellItemDialog));
	// The item is copied into the closure, because the entry belongs to a list that ends with
	// Rebuild.
	sell.clicked.Add([item = item] { SellItemDialog(item); });
}

/// Marks the item for the project, or takes the mark away.
void InventoryUI::AddPick(Node& row, const ItemPtr& item) {
	const bool picked = Picked.contains(item->uid);
	Button& pick =
		AllodolaUI::Button(row, "NelProgetto", picked ? "✔ PROGETTO" : "+ progetto", {0.48f, 0.2f, 0.63f, 0.8f}, 15);
	Paint(pick, picked ? Confirm : NotPicked);
	pick.clicked.Add([this, uid = item->uid] {
		// erase returns 0 if the uid wasn't marked, and then it is inserted; so one click marks
		// and the next unmarks.
		if (Picked.erase(uid) == 0) Picked.insert(uid);
		dirty = true;
		RefreshProjectButton();
	});
}

// The adaptation plan decides both caption and colour: a part that isn't ready offers to be
// adapted first. Mounting is barred during a replacement, which has its own order of work.
void InventoryUI::AddMount(Node& row, const Entry& entry) {
	const SessionPtr session = WorkshopSession::Current();
	const bool ready = AdaptationPlan::For(session.get(), entry.part, entry.item).Ready();
	Button& mount = AllodolaUI::Button(row, "MontaSulBanco",
									   !ready           ? "ADATTA E MONTA"
									   : cat == UsedCat ? "RIMONTA SUL BANCO"
														: "SELEZIONA / MONTA SUL BANCO",
									   {0.64f, 0.4f, 0.985f, 0.95f}, 17);
	Paint(mount, ready ? Confirm : Adapt);
	mount.SetInteractable(!session->ReplacementActive());
	// The whole entry is copied, as the list it comes from is gone by the time of the click.
	mount.clicked.Add([this, entry] {
		AdaptationPlanUI::MountOrPlan(entry.part, entry.item);
		dirty = true;
	});
}

// For tests

void InventoryUI::OpenCategoryForTest(int category) {
	// Out of range values go to the nearest category: -1 opens 0. The rebuild is immediate, so
	// RowCount is right on return.
	cat = std::clamp(category, 0, CatCount - 1);
	Rebuild();
}

} // namespace Torvella::AllodolaSim
