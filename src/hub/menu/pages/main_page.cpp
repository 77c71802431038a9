/*
 * Builds the main menu: a row that goes on with the last career, rows for settings and garage,
 * online services and, off mobile, a quit button. Refresh looks at the last slot to choose the
 * texts and to show or hide the garage row. Continue puts the same CareerBegun question again at
 * the click, and goes either to the new game page or to the workshop. Step hands the version label
 * to the update box, so the constructor must have made both before the first Step.
 */
#include "data/career/career_file.h"
#include "data/career/save_slots.h"
#include "engine/core/device.h"
#include "engine/core/loop.h"
#include "engine/core/text.h"
#include "hub/menu/career_begun.h"
#include "hub/menu/hub_manager.h"
#include "hub/menu/update_box.h"
#include "online/events/earn_guide.h"
#include "online/support/support_chat.h"
#include "online/updates/content_updater.h"
#include "ui_input/adaptation/responsive_scaler.h"
#include "ui_input/kits/cloud_ui.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using HubKit::Row;
using HubStyle::Label;

/// A long text goes on below its place, where nothing else stands.
static void RunOver(Text& text) {
	text.node().Add<KeepsTextSize>();
	// SetStyle takes a whole style, so the present one is copied and changed, which keeps the
	// fields not named here.
	TextStyle style = text.Style();
	style.size = 21;
	style.cutBelow = false;
	style.anchor = TextAnchor::UpperLeft;
	text.SetStyle(style);
}

namespace {

class MainPage final : public HubPanel {
public:
	explicit MainPage(MainMenuAndGarageHubManager& hub);
	void Refresh() override;

private:
	void BuildServices();
	void Continue();
	void Quit();

	void Step() override { updates->Step(*version); }

	Handle<Node> garageRow;
	Handle<Text> version;
	// Optional because it is built on the panel's node late in the constructor, after the
	// services. Step uses it unchecked.
	std::optional<UpdateBox> updates;
	Handle<Text> continueText; // the career that waits
	Handle<Text> mainInfo;     // what stands on the turntable
	// Nothing sets it back to false, so one failed attempt is enough warning for as long as the
	// page lives.
	bool triedToQuit = false;
};

MainPage::MainPage(MainMenuAndGarageHubManager& hub)
	: HubPanel(hub, "Principale", "MENU PRINCIPALE", "TOR<color=#FFC23D>VELLA</color>") {
	const auto line = [this](std::string_view name, std::string_view text, Area area) -> Text& {
		return Label(*node, name, text, HubStyle::Desc, HubStyle::Dim, area);
	};
	// Makes a click handler that holds its own copy of the page, since `page` is gone once `to`
	// returns.
	const auto to = [&hub](HubPage page) { return [&hub, page] { hub.Show(page); }; };
	line("Sottotitolo", "AURELLINE  ·  OFFICINA ALLODOLINA VUDAZARUZO", {0, 0.825f, 1, 0.868f});
	Button& enter = Row(*node, "Continua", "ENTRA IN OFFICINA", {0, 0.71f, 1, 0.80f}, "allodola", true);
	enter.clicked.Add([this] { Continue(); });
	panelFirst = enter;
	continueText = line("UltimaCarriera", "", {0.02f, 0.665f, 1, 0.705f});
	RunOver(*continueText);

	// One career is enough so far: what leads to others is made, but not shown.
	constexpr Area SecondRow{0, 0.555f, 1, 0.64f}, LastRow{0, 0.14f, 1, 0.193f};
	Button& newGame = Row(*node, "Nuova", "NUOVA PARTITA", SecondRow, "slot");
	newGame.clicked.Add(to(pNew));
	Button& load = HubStyle::Button(*node, "Carica", "Altri salvataggi", LastRow, false, HubStyle::Desc, "indietro");
	load.clicked.Add(to(pLoad));
	// Both stand exactly where something else is shown: SecondRow also holds the settings, and
	// LastRow has the same area as "Assistenza". Showing them again means finding new places
	// first.
	for (Button* hidden : {&newGame, &load}) hidden->node().SetActive(false);

	Row(*node, "Impostazioni", "IMPOSTAZIONI", SecondRow, "leva").clicked.Add(to(pSettings));
	Button& garage = Row(*node, "Garage", "GARAGE HUB", {0, 0.46f, 1, 0.545f}, "pistone");
	garage.clicked.Add(to(pHub));
	garageRow = garage.node();
	BuildServices();
	updates.emplace(*node);
	mainInfo = line("Vetrina", "", {0, 0, 1, 0.048f});
	RunOver(*mainInfo);
}

void MainPage::BuildServices() {
	const auto service = [this](std::string_view name, std::string_view caption, Area area, std::string_view icon,
								std::function<void()> open) {
		Button& button = HubStyle::Button(*node, name, caption, area, false, HubStyle::Desc, icon);
		button.clicked.Add(std::move(open));
	};
	service("CercaAggiornamenti", "Cerca aggiornamenti", {0, 0.205f, 0.74f, 0.258f}, "slot",
			[] { Cloud::InAppContentUpdater::CheckNow(true); }); // and for a new build
	service("Assistenza", "Assistenza 24/7 · chiedi al Maestro", {0, 0.14f, 1, 0.193f}, "leva",
			Cloud::SupportChatUI::Open);
	service("ComeGuadagnare", "Come guadagnare monete e trofei", {0, 0.058f, 0.62f, 0.128f}, "moneta",
			Cloud::EarnGuideUI::Open);
	version = Label(*node, "Versione", "v" + Device::Version(), HubStyle::Desc, HubStyle::Gold,
					{0.76f, 0.205f, 1, 0.258f}, TextAnchor::MiddleRight, FontStyle::Bold);
	// Phones get no quit button. Whatever is added below this line would be left out there too.
	if (Device::IsMobile()) return;
	Button& quit =
		HubStyle::Button(*node, "Esci", "Esci", {0.65f, 0.058f, 1, 0.128f}, false, HubStyle::Desc, "indietro");
	quit.clicked.Add([this] { Quit(); });
}

/// What can't be saved is given up only when the player insists.
void MainPage::Quit() {
	// The exchange gives the old value and sets the new one: false on the first click, true from
	// the second on.
	const bool insists = std::exchange(triedToQuit, true);
	// The save is tried on each click, before `insists` is looked at. If it works, the first click
	// already quits; if it fails, the first click shows the reason and the second quits anyway.
	if (SaveGameSystem::Save(false, "uscita") || insists) return Loop::RequestQuit();
	CloudUI::Toast("Salvataggio non riuscito: " + EncryptedLocalSaveManager::WhyNotSaved() +
					   ". Premi ancora Esci per uscire lo stesso",
				   6);
}

void MainPage::Refresh() {
	const int last = SaveGameSystem::LastSlot();
	const bool begun = CareerBegun(last);
	// Without a begun career the file isn't read, and the empty result picks the default texts
	// below.
	auto meta = begun ? SaveGameSystem::ReadMeta(last) : std::nullopt;
	const SavePtr& career = EncryptedLocalSaveManager::Current();
	// The live money counts only if the last slot is also the open one; otherwise this line would
	// show another career's money. With 500 € in the file and 650 € in the live career it shows
	// 650 €. Only the local copy changes, not the file.
	if (meta && career && last == SaveGameSystem::ActiveSlot()) meta->money = career->money; // not saved since
	const std::string scooter = meta ? WithoutTags(meta->vehicleSummary) : "Allodolina Vudazaruzo di serie";
	continueText->SetText(meta ? WithoutTags(meta->name) + "  ·  " + std::to_string(meta->money) + " €  ·  " + scooter
							   : "Nessuna carriera: si comincia con una nuova partita");
	mainInfo->SetText("In vetrina: " + scooter);
	garageRow->SetActive(begun);
}

void MainPage::Continue() {
	// Asked again instead of being remembered from Refresh, so the click goes by the slot that is
	// last now.
	const int last = SaveGameSystem::LastSlot();
	if (!CareerBegun(last)) return hub.Show(pNew);
	// The live career may hold more than its file: it is read only when another slot is open.
	if (last != SaveGameSystem::ActiveSlot()) SaveGameSystem::Activate(last);
	hub.OpenWorkshop(WorkshopPlaces::Lift);
}

} // namespace

HubPanels::Made HubPanels::Main(MainMenuAndGarageHubManager& hub) { return std::make_unique<MainPage>(hub); }

} // namespace Torvella::AllodolaSim
