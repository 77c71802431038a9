/*
 * Shows the market window: an overlay with three tabs, a search field, category buttons and a
 * scrolling grid of listing cards. Load fetches the listings into rows, Render filters them into
 * waiting, and OnFrame turns waiting into cards a few at a time. Search and categories work on the
 * rows already held, while a change of tab fetches afresh. Since waiting points into rows, it has
 * to be emptied or rebuilt whenever rows changes. Requests made through Send may outlive the
 * window, so Send reaches it only through open.
 */
#include "online/market/marketplace.h"

#include "data/online/cloud_api.h"
#include "data/online/cloud_session.h"
#include "engine/core/format.h"
#include "engine/core/node.h"
#include "engine/core/text.h"
#include "engine/ui/layout.h"
#include "online/account/cloud_auth_screen.h"
#include "online/cloud/garage_cloud_sync.h"
#include "online/reply.h"
#include "online/wallet/cloud_wallet.h"
#include "ui_input/kits/cloud_ui.h"

namespace Torvella::Cloud {

using namespace Engine;
using AllodolaSim::FontStyle;
using AllodolaSim::AllodolaUI::DimText;
namespace CloudUI = AllodolaSim::CloudUI;

static constexpr int CanvasOrder = 520;
static constexpr int CardsPerFrame = 2; // a card takes part of a millisecond
// Canvas units of the grid.
static constexpr float Margin = 10, Gap = 14, CellHeight = 1.08f; // times its width

// clang-format off
static constexpr std::string_view Cats[] = {
	"Tutti", "Blocchi completi", "Cilindri", "Alberi", "Carburatori", "Marmitte", "Frizioni", "Ciclistica e cerchi",
};
// The position is cast to Tab in Build, so the order has to stay that of the enum: Buying, Mine,
// Selling.
static constexpr std::string_view Tabs[] = {"ACQUISTA", "I MIEI ANNUNCI", "VENDI DAL MAGAZZINO"};
// clang-format on

void MarketplaceUI::Open() {
	if (open) return;
	if (!CloudSession::Connected())
		return CloudUI::Toast("Il Marketplace funziona online: collegati ed entra col tuo account.");
	Node& node = Node::Create("Marketplace");
	node.KeepAcrossScenes();
	open = node.Add<MarketplaceUI>();
	open->Build();
	open->Run(open->FitColumns());
	open->Reload();
}

void MarketplaceUI::Close() {
	// Cleared before the node goes, so that Open can build a new window and a Send still under way
	// finds none to write to.
	open = nullptr;
	node().Destroy();
}

// The screen

void MarketplaceUI::Build() {
	Node& screen = CloudUI::Overlay("Marketplace_UI", CanvasOrder);
	screen.SetParent(&node());
	CloudUI::Txt(screen, "Titolo", "MARKETPLACE", 32, {.02f, .925f, .30f, .99f}, TextAnchor::MiddleLeft,
				 FontStyle::Bold)
		.SetColour(CloudUI::Gold);
	CloudUI::Txt(screen, "Sotto", "certificato dal Maestro", 18, {.21f, .925f, .45f, .99f}).SetColour(DimText);
	credits =
		CloudUI::Txt(screen, "Crediti", "", 22, {.62f, .925f, .89f, .99f}, TextAnchor::MiddleRight, FontStyle::Bold);
	CloudUI::Btn(screen, "Chiudi", "✕", {.90f, .93f, .98f, .985f}, CloudUI::Grey, 30, [this] { Close(); });
	for (int i = 0; i < int(std::size(Tabs)); ++i) {
		const float x = .02f + .17f * float(i);
		CloudUI::Btn(screen, "Scheda" + std::to_string(i), Tabs[i], {x, .865f, x + .16f, .918f}, CloudUI::Blue, 18,
					 [this, i] { SetTab(Tab(i)); });
	}
	search = CloudUI::Field(screen, "Cerca", "Cerca: cilindro 130, marmitta, frizione…", {.53f, .865f, .86f, .918f},
							false, 20);
	search->changed.Add([this](const std::string&) { Render(); });
	CloudUI::Btn(screen, "Aggiorna", "Aggiorna", {.87f, .865f, .98f, .918f}, CloudUI::Grey, 18, [this] { Reload(); });
	// The index is what Passes compares with CatOf, so Cats has to keep its order, and 0 stays the
	// entry that filters nothing.
	for (int i = 0; i < int(std::size(Cats)); ++i) {
		const float x = .02f + .12f * float(i);
		catBtns.emplace_back(CloudUI::Btn(screen, "Cat" + std::to_string(i), Cats[i], {x, .808f, x + .116f, .857f},
										  CloudUI::Grey, 16, [this, i] {
											  cat = i;
											  Render();
										  }));
	}
	status = CloudUI::Txt(screen, "Stato", "", 19, {.02f, .01f, .98f, .065f});
	BuildLists();
}

void MarketplaceUI::BuildLists() {
	constexpr AllodolaSim::Area Place{.02f, .07f, .98f, .80f};
	// Found by the name given in Build, so the two strings must agree and the overlay must already
	// be a child of this node.
	Node& screen = *node().Child("Marketplace_UI");
	Node& view = AllodolaSim::AllodolaUI::Panel(screen, "Griglia", Place, {0, 0, 0, .25f}).node();
	gridView = view;
	view.Add<ClipRect>();
	grid = UiTransform::Create("Schede", &view);
	// Pivot and anchors lie on the top edge, so the grid grows downwards as cards are added and
	// position 0 shows its start.
	grid->SetPivot({.5f, 1});
	grid->SetPlace({0, 1}, {1, 1}, Vec2(0), Vec2(0));
	GridGroup& cells = grid->node().Add<GridGroup>();
	cells.Set({.padding = Vec4(Margin), .align = TextAnchor::UpperCentre});
	cells.SetCells({430, 470}, Vec2(Gap), 4);
	grid->node().Add<FitContent>();
	ScrollView& scroll = view.Add<ScrollView>();
	scroll.content = grid;
	scroll.wheelStep = 40;

	sellList = CloudUI::List(screen, "Vendita", Place);
	sellView = sellList->node().Parent();
	sellView->SetActive(false);
}

// Splits the width left by the margins into columns, after taking off the gaps between them. A
// view 1620 wide leaves 1600, so 4 columns of (1600 - 42) / 4 = 389.5, with cells about 421 high;
// exactly 1500 left would give 3 columns.
Routine MarketplaceUI::FitColumns() {
	co_await NextFrame(); // only then the grid has its size
	const float width = gridView->Get<UiTransform>()->Size().x - 2 * Margin;
	const int columns = width > 1500 ? 4 : width > 1100 ? 3 : 2;
	const float cell = (width - Gap * float(columns - 1)) / float(columns);
	grid->node().Get<GridGroup>()->SetCells({cell, cell * CellHeight}, Vec2(Gap), columns);
}

// Loading

void MarketplaceUI::SetTab(Tab value) {
	tab = value;
	Reload();
}

/// What was still loading is no longer wanted.
void MarketplaceUI::Reload() {
	// A load of the tab left behind could otherwise still deliver its listings into the new one.
	loading.Stop();
	loading = Run(Load());
}

Routine MarketplaceUI::Load() {
	// Emptied together with rows, as OnFrame goes on while this routine awaits replies and would
	// follow pointers to listings that are gone.
	waiting.clear();
	rows.clear();
	CloudUI::Clear(grid->node());
	CloudUI::Clear(sellList->node());
	gridView->SetActive(tab != Selling);
	sellView->SetActive(tab == Selling);
	status->SetText("Carico…");
	co_await CloudSession::RefreshProfile();
	CloudWallet::SyncNow(); // the career has the same money
	credits->SetText(Number((long long)CloudSession::Credits, "N0") + " monete");
	if (tab == Selling) {
		co_await LoadSell();
		co_return;
	}
	const CloudApi::Replied show = [this](const std::string& body, const std::string& error) {
		if (!error.empty()) return status->SetText("Errore: " + error);
		const JsonValue reply = MiniJson::Parse(body).value_or(JsonValue{});
		rows.assign(reply.Items().begin(), reply.Items().end());
		Render();
	};
	const std::string body = tab == Mine ? "{\"p_mine\":true}" : "{\"p_mine\":false}";
	co_await CloudApi::Rpc("mp_list", body, show);
}

void MarketplaceUI::Render() {
	// The search field and the category buttons stay on the screen in the storage tab, where there
	// is no grid to fill.
	if (tab == Selling) return;
	CloudUI::Clear(grid->node());
	grid->SetPosition(Vec2(0)); // from the top
	for (size_t i = 0; i < catBtns.size(); ++i)
		catBtns[i]->node().Get<Image>()->SetColour(int(i) == cat ? CloudUI::Orange : CloudUI::Grey);
	const std::string wanted = Lower(Trim(search->Value()));
	waiting.clear();
	for (const JsonValue& listing : rows)
		if (Passes(listing, wanted)) waiting.push_back(&listing);
	ShowCount(waiting.size());
	// OnFrame takes its cards from the back, which is cheap for a vector, so the first listing has
	// to stand last.
	std::ranges::reverse(waiting);
}

// Joins four fields and looks for the wanted text as one piece, whatever the case: "cilindro 130"
// needs these words side by side. An empty search is found in every text, so then only the
// category decides.
bool MarketplaceUI::Passes(const JsonValue& listing, const std::string& wanted) const {
	if (cat > 0 && CatOf(listing) != cat) return false;
	std::string text;
	for (const char* key : {"title", "description", "seller_name", "listing_code"})
		text += MiniJson::Str(listing, key).value_or("") + ' ';
	text.pop_back();
	return Lower(text).find(wanted) != std::string::npos;
}

void MarketplaceUI::ShowCount(size_t shown) {
	if (rows.empty())
		return status->SetText(tab == Mine ? "Non hai annunci attivi: tocca VENDO su un pezzo dell'Inventario."
										   : "Nessun annuncio: pubblica tu il primo col tasto VENDO dell'Inventario.");
	status->SetText(std::to_string(shown) + " di " + std::to_string(rows.size()) +
					(rows.size() == 1 ? " annuncio" : " annunci") +
					(tab == Buying ? " · acquisto sicuro: 95% al venditore, 5% bruciato" : ""));
}

/// Hundreds of cards would hold a frame up, and each wants a picture: there are as many as the player has scrolled to,
/// and a windowful below.
void MarketplaceUI::OnFrame() {
	const float window = gridView->Get<UiTransform>()->Size().y;
	for (int i = 0; i < CardsPerFrame && !waiting.empty(); ++i) {
		// What lies under the visible part. With a window of 700 and the grid at its top, cards
		// are added until it is over 1400 high; after scrolling by 300 the mark is 1700.
		const float below = grid->Size().y - grid->Position().y - window;
		if (below > window) return;
		Card(*waiting.back());
		waiting.pop_back();
	}
}

// Buying and withdrawing

/// Goes on when the player closes the market: what he bought arrives all the same.
void MarketplaceUI::Do(const std::string& function, const std::string& listing, const std::string& success) {
	CloudAuthScreen::I->Run(Send(function, listing, success));
}

// The texts are taken by value because the routine runs on after the caller's strings may be gone.
Routine MarketplaceUI::Send(std::string function, std::string listing, std::string success) {
	const auto say = [](const std::string& text) {
		if (open) open->status->SetText(text);
	};
	say("Un momento…");
	std::string error;
	const CloudApi::Replied take = [&](const std::string&, const std::string& refusal) { error = refusal; };
	const std::string body = "{\"p_listing\":" + MiniJson::Q(listing) + "}";
	co_await CloudApi::Rpc(function, body, take);
	// Without a reply it is unknown whether the server acted, so this goes on as after a success:
	// the sync and the reload fetch what really holds.
	const bool lost = error == CloudApi::NetError;
	if (!error.empty() && !lost) {
		CloudUI::Toast("Non riuscito: " + error, 5);
		say(error);
		co_return;
	}
	CloudUI::Toast(lost ? ReplyLost : success, lost ? 5 : 3.5f);
	co_await GarageCloudSync::SyncParts();
	if (function == "mp_cancel") Withdrawn();
	if (open) open->Reload();
}

} // namespace Torvella::Cloud
