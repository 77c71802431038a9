/*
 * Builds the garage hub: two cards, a column of rows leading to the workshop and other screens,
 * and buttons to save and to go back to the main menu. The constructor makes the widgets once, and
 * Refresh then rewrites only the texts that depend on the career and the database. The footer made
 * here belongs to the hub and serves as a shared message line: clicks write to it, and Refresh
 * compares its text with the hub's hints to know when one is out of date.
 */
#include "data/career/career_file.h"
#include "data/career/save_slots.h"
#include "engine/core/text.h"
#include "hub/menu/hub_manager.h"
#include "hub/overlays/overlays.h"
#include "online/wallet/cloud_wallet.h"
#include "simulation/engine/build_factory.h"
#include "workshop_drawers/parts/installed_parts_sheet.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using HubStyle::Label;

static constexpr int CardText = 22, RowText = 24; // so that rows with long names look like the others

namespace {

class GaragePage final : public HubPanel {
public:
	explicit GaragePage(MainMenuAndGarageHubManager& hub);
	void Refresh() override;

private:
	void BuildCards();
	void BuildRows();
	void SaveByHand();

	Handle<Text> hubSub; // the career
	Handle<Button> autoCard;
};

GaragePage::GaragePage(MainMenuAndGarageHubManager& hub) : HubPanel(hub, "GarageHub", "OFFICINA", "GARAGE HUB") {
	hubSub = Label(*node, "Carriera", "", 18, HubStyle::Dim, {0, 0.825f, 1, 0.868f});
	BuildCards();
	BuildRows();
	Button& save = HubStyle::Button(*node, "Salva", "Salva partita", {0, 0.13f, 0.49f, 0.192f}, false, 18, "slot");
	save.clicked.Add([this] { SaveByHand(); });
	Button& menu = HubStyle::Button(*node, "Menu", "Menu principale", {0.51f, 0.13f, 1, 0.192f}, false, 18, "indietro");
	// Capturing the reference parameter refers to the hub itself, so the handler stays valid after
	// the constructor ends, as long as the hub lives.
	menu.clicked.Add([&hub] { hub.Show(pMain); });
	for (const Button* button : {&save, &menu}) HubKit::Fit(button->node(), RowText);
	hub.footer = Label(*node, "Nota", "", 18, HubStyle::Dim, {0, 0, 1, 0.11f}, TextAnchor::UpperLeft);
}

void GaragePage::BuildCards() {
	Node& card = HubStyle::Img(*node, "CardAllodola", HubStyle::Primary(), {1, 1, 1}, {0, 0.70f, 0.49f, 0.81f}).node();
	const Text& models = Label(card, "Testo", "<b>MOTO & ALLODOLINA</b>\nVudazaruzo 50 · RU3 125", 18, HubStyle::Ink,
							   {0.07f, 0.05f, 0.95f, 0.95f});
	HubKit::Fit(models.node(), CardText);

	autoCard = HubStyle::Button(*node, "CardAuto", "", {0.51f, 0.70f, 1, 0.81f}, false, 18, "lucchetto");
	// The caption is found by the name "Text" and used unchecked, so that child must exist. Its
	// bold is turned off so that only the part Refresh puts between <b> tags stands out.
	Text& text = *autoCard->node().Child("Text")->Get<Text>();
	TextStyle style = text.Style();
	style.bold = false;
	text.SetStyle(style);
	HubKit::Fit(autoCard->node(), CardText);
	autoCard->clicked.Add([this] {
		hub.footer->SetText("Reparto AUTO bloccato: arriverà con i dati dei veicoli auto (stesso motore di officina).");
	});
}

void GaragePage::BuildRows() {
	// The counter lives inside this mutable lambda, so the order of the calls below is the order
	// of the rows: "Ponte" gets index 0 and "Gare" index 8. A copy of the lambda would count on
	// its own and put rows on top of each other.
	auto row = [this, next = 0](std::string_view name, std::string_view caption, std::string_view icon,
								std::function<void()> click, bool primary = false) mutable -> Button& {
		Button& button =
			HubKit::Row(*node, name, caption, HubKit::RowArea(0.678f, next++, 0.047f, 0.0535f), icon, primary);
		HubKit::Fit(button.node(), RowText);
		// An empty std::function throws when called, so a row given nullptr gets no handler.
		// "PezziMontati" is such a row and gets a component instead.
		if (click) button.clicked.Add(std::move(click));
		return button;
	};
	// The place is copied into the handler, which runs long after this call has returned.
	const auto to = [this](const WorkshopPlace& place) { return [this, place] { hub.OpenWorkshop(place); }; };
	panelFirst = row("Ponte", "Ponte alzamoto · telaio", "allodola", to(WorkshopPlaces::Lift));
	row("Banco", "Banco da lavoro · motore", "pistone", [this] {
		// NeedEngine answers true when the player can't go on, and the click then ends here.
		if (!hub.NeedEngine(true)) hub.OpenWorkshop(WorkshopPlaces::Bench);
	});
	row("BancoProva", "Banco prova", "livello3", [this] {
		if (!hub.NeedEngine()) hub.OpenWorkshop(WorkshopPlaces::Dyno);
	});
	row("Negozio", "Negozio ricambi", "moneta", to(WorkshopPlaces::Shop));
	row("Reparti", "Reparti (aspirazione, dima, vernice)", "leva", to(WorkshopPlaces::Departments));
	row("PezziMontati", "PEZZI MONTATI · scheda moto", "pistone", nullptr).node().Add<InstalledPartsButton>();
	row("Rastrelliera", "RASTRELLIERA MOTORI · cambio motore", "pistone", EngineRackUI::Open);
	row("Collezione", "COLLEZIONE PRIVATA · i tuoi mezzi", "allodola", GarageCollectionUI::Open);
	row(
		"Gare", "GARE SU STRADA", "piega",
		[this] {
			if (!hub.NeedEngine()) hub.Show(pRaces);
		},
		true);
}

void GaragePage::Refresh() {
	const auto meta = SaveGameSystem::ReadMeta(SaveGameSystem::ActiveSlot());
	const SavePtr& career = EncryptedLocalSaveManager::Current();
	// The name comes from the slot's file but the money from the live career, so what was earned
	// since the last save is counted. Without either of them the line stays empty. Tags are taken
	// out of the name because labels draw them as formatting.
	hubSub->SetText(meta && career ? WithoutTags(meta->name) + "  ·  " + std::to_string(career->money) + " €  ·  [SYNC]"
								   : "");
	Cloud::CloudWallet::MakeSyncTap(hubSub.Get());
	const std::string& hint = hub.footer->GetText();
	// Only the two hints about a lacking engine are cleared, and only once the career has one.
	// Other messages, such as the result of a save, stay in the footer.
	const bool lacked = hint == hub.NoEngineHint || hint == hub.BareFrameHint;
	if (lacked && career && EngineRack::HasEngine(*career, AllodolaBuildFactory::PlayerAllodola(*career).get()))
		hub.footer->SetText("");

	const GaragePtr cars = AllodolaSimDatabase::Load()->Garage("garage_auto");
	// Without the garage record the card just ends after "In arrivo"; with 12 tools it gains the
	// line "12 attrezzi pronti".
	const std::string tools = cars ? "\n" + std::to_string(cars->tools.size()) + " attrezzi pronti" : "";
	HubStyle::SetText(autoCard.Get(), "<b>AUTO</b>\nIn arrivo" + tools);
}

void GaragePage::SaveByHand() {
	bool copied = false;
	const bool saved = SaveGameSystem::Save(true, "manuale", true, &copied);
	// Asked for even when the save succeeds, because the backup copy can fail on its own. That
	// makes three outcomes: not saved, saved with a copy, and saved without one, where the first
	// and last give this reason.
	const std::string problem = EncryptedLocalSaveManager::WhyNotSaved();
	hub.footer->SetText(!saved ? "Salvataggio non riuscito: " + problem
							   : "Partita salvata nello slot " + std::to_string(SaveGameSystem::ActiveSlot()) +
									 (copied ? " (con copia di backup)" : ", ma senza copia di backup: " + problem));
}

} // namespace

HubPanels::Made HubPanels::Garage(MainMenuAndGarageHubManager& hub) { return std::make_unique<GaragePage>(hub); }

} // namespace Torvella::AllodolaSim
