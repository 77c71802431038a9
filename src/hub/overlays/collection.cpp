/*
 * Shows the scooters of the career as a list and lets the player put one on the lift, change its
 * engine, rename it, sell it or buy another. The rows are thrown away and built again from the
 * career at each Refresh. A change made here goes one way: alter the career, save, call
 * GarageCollectionUI::OnChanged for the other views, then Refresh. MayGoOnLift is the common gate
 * for a change of the scooter on the lift, asked by this screen and by the showroom alike.
 */
#include "data/career/career_file.h"
#include "data/career/save_slots.h"
#include "data/career/workshop_file.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/format.h"
#include "engine/core/resources.h"
#include "engine/core/text.h"
#include "engine/render/model.h"
#include "hub/overlays/overlays.h"
#include "hub/overlays/sale.h"
#include "hub/showroom/parked_scooter.h"
#include "hub/showroom/parked_vehicles.h"
#include "online/wallet/cloud_wallet.h"
#include "simulation/engine/build_factory.h"
#include "ui_input/kits/cloud_ui.h"
#include "visuals/scooter/vehicle_visual.h"
#include "workshop_rules/economy/listing_sheet.h"
#include "workshop_rules/economy/titles.h"
#include "workshop_rules/session/workshop_session.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using CloudUI::Btn;
using CloudUI::Toast;
using CloudUI::Txt;
using ParkedScooter::DisplayName;
using ParkedScooter::OnSale;

// The dialog's order is the higher one, so the rename question lies over the list and not behind
// it.
static constexpr int CanvasOrder = 530, DialogOrder = 640;
static constexpr int StockAllodolaPrice = 3800; // coins
static constexpr int LongestName = 32;
static const std::string ScooterId(AllodolaBuildFactory::VudazaruzoVehicleId);

namespace {

class Collection final : public Component {
public:
	// IsOpen relies on this handle turning false once the screen is destroyed; the buttons that
	// close the screen don't reset it.
	static inline Handle<Collection> open;

	void Build();
	void Refresh();
	void OnFrame() override { ShowMoney(); } // the back end may change it at any time

private:
	void ShowMoney();
	void AddVehicle(const SavePtr& career, const OwnedVehiclePtr& vehicle, bool onLift);
	void AddActions(Node& row, const OwnedVehiclePtr& vehicle, bool onLift);
	void SelectWithGlide(const OwnedVehiclePtr& vehicle);
	bool SetActive(const OwnedVehiclePtr& vehicle);
	void ChangeEngine(const OwnedVehiclePtr& vehicle);
	void AskRename(const OwnedVehiclePtr& vehicle);
	void AskBuy();
	void Buy();

	Handle<Node> list;
	Handle<Text> status, money;
};

const SavePtr& Career() { return EncryptedLocalSaveManager::Current(); }

// Leaves out null entries and other models, and keeps the career's order, which is the order of
// the rows.
std::vector<OwnedVehiclePtr> Scooters(const SaveData& career) {
	std::vector<OwnedVehiclePtr> scooters;
	std::ranges::copy_if(career.vehicles, std::back_inserter(scooters),
						 [](const OwnedVehiclePtr& vehicle) { return vehicle && vehicle->vehicleId == ScooterId; });
	return scooters;
}

// The screen

void Collection::Build() {
	Node& screen = node();
	Txt(screen, "Titolo", "COLLEZIONE PRIVATA", 32, {0.03f, 0.92f, 0.5f, 0.985f}, TextAnchor::MiddleLeft,
		FontStyle::Bold)
		.SetColour(CloudUI::Gold);
	money = Txt(screen, "Cassa", "", 22, {0.5f, 0.92f, 0.88f, 0.985f}, TextAnchor::MiddleRight, FontStyle::Bold);
	Txt(screen, "Spiega",
		"I tuoi mezzi, ognuno con verniciatura, ciclistica, cerchi e motore propri. Scegli quale va sul PONTE (è "
		"quello dello Showroom, dell'officina e delle gare); il motore si cambia dalla RASTRELLIERA.",
		18, {0.03f, 0.84f, 0.97f, 0.915f}, TextAnchor::UpperLeft)
		.SetColour(AllodolaUI::DimText);
	list = CloudUI::List(screen, "Mezzi", {0.03f, 0.17f, 0.97f, 0.83f}).node();
	Btn(screen, "Compra",
		"COMPRA UNA NUOVA ALLODOLINA 125 DI SERIE  ·  " + Number(StockAllodolaPrice, "N0") + " monete",
		{0.03f, 0.08f, 0.7f, 0.155f}, CloudUI::Orange, 21, [this] { AskBuy(); });
	Btn(screen, "Rastrelliera", "RASTRELLIERA MOTORI", {0.72f, 0.08f, 0.97f, 0.155f}, CloudUI::Blue, 20, [this] {
		// The collection goes before the rack comes, so the two screens don't stand on top of each
		// other.
		node().Destroy();
		EngineRackUI::Open();
	});
	Btn(screen, "Chiudi", "✕", {0.9f, 0.925f, 0.98f, 0.98f}, CloudUI::Grey, 30, [this] { node().Destroy(); });
	status = Txt(screen, "Stato", "", 18, {0.03f, 0.01f, 0.97f, 0.07f});
	Refresh();
}

void Collection::Refresh() {
	// Cleared before the career is checked, so without a career no rows of an earlier one remain.
	CloudUI::Clear(*list);
	const SavePtr career = Career();
	if (!career) return;
	ShowMoney();
	Cloud::CloudWallet::MakeSyncTap(money.Get());

	const OwnedVehiclePtr onLift = AllodolaBuildFactory::PlayerAllodola(*career);
	const std::vector<OwnedVehiclePtr> scooters = Scooters(*career);
	// The scooter on the lift is found by comparing pointers, so PlayerAllodola has to return the
	// very object that the career's list holds, not a copy.
	for (const OwnedVehiclePtr& vehicle : scooters) AddVehicle(career, vehicle, vehicle == onLift);
	// Only 1 takes the singular: "1 mezzo", but "0 mezzi" and "2 mezzi".
	status->SetText(std::to_string(scooters.size()) +
					(scooters.size() == 1 ? " mezzo in collezione" : " mezzi in collezione") +
					" · sul Ponte: " + DisplayName(onLift.get()));
}

void Collection::ShowMoney() {
	if (const SavePtr& career = Career()) money->SetText(Number(career->money, "N0") + " monete  [SYNC]");
}

std::string Summary(const SaveData& career, const OwnedVehicle& vehicle, const AllodolaVehicleState& state) {
	const float cv = FullVehicleListingBuilder::MeasuredCv(career, vehicle, state);
	std::string text = EngineRack::HasEngine(career, &vehicle)
						   ? DynamicVehicleAndPartTitleSystem::VehicleTitle(career, &vehicle, cv)
						   : "senza motore (montane uno dalla Rastrelliera)";
	text += "\n";
	// Tags are taken out of the names, since these labels read markup and a tag in a name would
	// change the look of the row.
	if (state.paint) text += WithoutTags(state.paint->colorName + " " + state.paint->finish);
	text += " · gare " + std::to_string(state.racesRun) + " (vinte " + std::to_string(state.racesWon) + ")";
	if (cv > 0) text += " · banco " + Number(cv, "0.0") + " CV";
	return text;
}

/// The factory's paint is the model's own.
Colour PaintColour(const PaintState* paint) {
	// A paint without a name, or named "Originale", counts as the factory's, and its colour is
	// read from the first material of the body part. Without a model or that part the swatch is a
	// neutral grey.
	if (paint && !paint->colorName.empty() && paint->colorName != "Originale") return paint->main;
	const VehiclePtr data = DatabaseManager::GetVehicle(ScooterId);
	const ModelPtr model = Resources::Load<Engine::Model>("Models/" + std::string(DetailedModelFor(data.get())));
	if (model)
		for (const Engine::Model::Part& part : model->parts)
			if (part.name == "ALD_scocca" && !part.materials.empty())
				return part.materials.front()->GetColour("_BaseColor");
	return {0.5f, 0.5f, 0.5f};
}

void Collection::AddVehicle(const SavePtr& career, const OwnedVehiclePtr& vehicle, bool onLift) {
	constexpr Colour OnLift{0.12f, 0.24f, 0.15f, 0.97f}, Other{0.12f, 0.13f, 0.16f, 0.96f};
	constexpr Colour SummaryColour{0.75f, 0.85f, 1};
	const StatePtr state = WorkshopSaveSystem::StateFor(*vehicle, *AllodolaSimDatabase::Load());
	Node& row = CloudUI::Row(*list, vehicle->uid, 128, onLift ? OnLift : Other).node();
	const bool sale = OnSale(*career, *vehicle);
	// The scooter on the lift has nothing to choose, and one on sale may not go there, so neither
	// row gets the wide button.
	if (!onLift && !sale) {
		// The names are a button too. A pad has its own and would only be led astray by one as high as two others.
		Btn(row, "Seleziona", "", {0, 0, 0.6f, 1}, {1, 1, 1, 0.001f}, 10, [=, this] {
			SelectWithGlide(vehicle);
		}).navigation.mode = Selectable::Navigation::Mode::None;
	}

	// The swatch lies over the wide button and has to let taps through to it.
	AllodolaUI::Panel(row, "Colore", {0.012f, 0.18f, 0.05f, 0.82f}, PaintColour(state->paint.get())).catchesPointer =
		false;
	Txt(row, "Nome", (onLift ? "SUL PONTE · " : "") + DisplayName(vehicle.get()), 23, {0.065f, 0.56f, 0.6f, 0.97f},
		TextAnchor::MiddleLeft, FontStyle::Bold)
		.SetColour(onLift ? CloudUI::Gold : Colour(1, 1, 1));
	Txt(row, "Scheda", Summary(*career, *vehicle, *state), 17, {0.065f, 0.04f, 0.6f, 0.56f}, TextAnchor::UpperLeft)
		.SetColour(SummaryColour);
	// A scooter on sale gets the way to withdraw it in place of the actions, so it can't be
	// renamed, sold again or stripped of its engine from here.
	if (!sale) return AddActions(row, vehicle, onLift);
	Txt(row, "InVendita", "IN VENDITA sul Marketplace · per ritirarlo: Marketplace → I MIEI ANNUNCI → RITIRA", 17,
		{0.61f, 0.06f, 0.99f, 0.94f}, TextAnchor::MiddleCentre, FontStyle::Bold)
		.SetColour(CloudUI::Orange);
}

void Collection::AddActions(Node& row, const OwnedVehiclePtr& vehicle, bool onLift) {
	constexpr Area UpperLeft{0.61f, 0.52f, 0.8f, 0.94f}, UpperRight{0.81f, 0.52f, 0.99f, 0.94f};
	constexpr Area LowerLeft{0.61f, 0.06f, 0.8f, 0.46f}, LowerRight{0.81f, 0.06f, 0.99f, 0.46f};
	constexpr Colour Brown{0.55f, 0.30f, 0.06f};
	if (onLift)
		Txt(row, "Attivo", "è sul Ponte", 18, UpperLeft, TextAnchor::MiddleCentre).SetColour(AllodolaUI::DimText);
	else
		Btn(row, "Ponte", "PORTA SUL PONTE", UpperLeft, CloudUI::Green, 18, [=, this] { SetActive(vehicle); });
	Btn(row, "Motore", "CAMBIA MOTORE", UpperRight, CloudUI::Blue, 17, [=, this] { ChangeEngine(vehicle); });
	Btn(row, "Rinomina", "RINOMINA", LowerLeft, CloudUI::Grey, 17, [=, this] { AskRename(vehicle); });
	// The scooters are counted when the button is tapped, not when the row was built.
	Btn(row, "Vendi", "VENDI INTERA", LowerRight, Brown, 17,
		[=, this] { GarageCollectionUI::AskSell(*this, vehicle, onLift, Scooters(*Career()).size()); });
}

// Onto the lift

void Collection::SelectWithGlide(const OwnedVehiclePtr& vehicle) {
	// With a showroom that answers selections, the choice is left to it: the collection closes and
	// Select leads through OnSelect to ShowroomLink::SelectParked, which writes and saves the
	// career. Without one, SetActive does this here and the list stays open.
	RealMultiVehicleShowroom* parked = RealMultiVehicleShowroom::Instance();
	if (!parked || !parked->OnSelect) {
		SetActive(vehicle);
		return;
	}
	// Asked before the screen closes, so after a refusal the player still has the list in front of
	// them.
	if (!GarageCollectionUI::MayGoOnLift(*Career(), *vehicle)) return;
	node().Destroy();
	parked->Select(vehicle->uid, true);
}

// False means that nothing was changed; ChangeEngine then doesn't open the rack.
bool Collection::SetActive(const OwnedVehiclePtr& vehicle) {
	const SavePtr career = Career();
	if (!career || !GarageCollectionUI::MayGoOnLift(*career, *vehicle)) return false;
	// The uid must be set before the save and the refreshes, because PlayerAllodola and the views
	// work from the career.
	career->activeVehicleUid = vehicle->uid;
	career->Touch();
	SaveGameSystem::Save(false, "collezione");
	GarageCollectionUI::OnChanged();
	Toast(DisplayName(vehicle.get()) + " è sul Ponte.");
	Refresh();
	return true;
}

void Collection::ChangeEngine(const OwnedVehiclePtr& vehicle) {
	const bool onLift = vehicle == AllodolaBuildFactory::PlayerAllodola(*Career());
	if (!onLift && !SetActive(vehicle)) return; // the rack would take the engine off another one
	node().Destroy();
	EngineRackUI::Open();
}

// Names, selling, buying

void Collection::AskRename(const OwnedVehiclePtr& vehicle) {
	Node& dialog = CloudUI::Overlay("Rinomina", DialogOrder);
	// Holds a handle and not the node itself, and is copied into both buttons, so it stays valid
	// after AskRename has returned.
	const std::function<void()> close = [at = Handle(&dialog)] { at->Destroy(); };
	Node& card = CloudUI::CardAt(dialog, {0.25f, 0.35f, 0.75f, 0.65f}).node();
	Txt(card, "T", "NOME DEL MEZZO", 26, {0.05f, 0.75f, 0.95f, 0.95f}, TextAnchor::MiddleLeft, FontStyle::Bold)
		.SetColour(CloudUI::Gold);
	TextField& name = CloudUI::Field(card, "Nome", "es. Allodolina Drag 250", {0.05f, 0.4f, 0.95f, 0.65f}, false, 22);
	name.limit = LongestName;
	name.Set(vehicle->nickname);
	Btn(card, "Ok", "SALVA", {0.05f, 0.06f, 0.55f, 0.3f}, CloudUI::Green, 22, [=, this, field = Handle(&name)] {
		// Read before closing, as the field goes away with the dialog.
		const std::string typed(Trim(field->Value()));
		close();
		// A name of blanks alone is trimmed to nothing and leaves the old nickname as it was.
		if (!typed.empty()) {
			vehicle->nickname = typed;
			Career()->Touch();
			SaveGameSystem::Save(false, "collezione");
			GarageCollectionUI::OnChanged();
		}
		Refresh();
	});
	Btn(card, "No", "Annulla", {0.6f, 0.06f, 0.95f, 0.3f}, CloudUI::Grey, 20, close);
}

void Collection::AskBuy() {
	const SavePtr& career = Career();
	if (!career) return;
	const std::string price = std::to_string(StockAllodolaPrice);
	// Spares the player a question that can't be met. It reserves nothing: the balance may change
	// while the question is open, so TrySpend in Buy has the last word.
	if (career->money < StockAllodolaPrice)
		return Toast("Servono " + price + " monete (ne hai " + std::to_string(career->money) +
					 "): guarda COME GUADAGNARE.");
	CloudUI::Confirm("Comprare una nuova Allodolina?",
					 "Allodolina 125 di serie completa, verniciatura originale, per " + price +
						 " monete. Arriva nella collezione: la porti sul Ponte quando vuoi.",
					 "Compra", [self = Handle(this)] {
						 // The collection may have been closed before the answer comes; then
						 // nothing is bought.
						 if (self) self->Buy();
					 });
}

void Collection::Buy() {
	const SavePtr career = Career();
	// Payment comes first, so a refusal ends the purchase before a scooter exists.
	if (!career->TrySpend(StockAllodolaPrice, "acquisto Allodolina di serie")) return Toast("Monete non sufficienti.");
	const OwnedVehiclePtr bought = career->CreateVehicle(ScooterId, 100, 0);
	// Counted after the scooter is created, so it includes the new one: with two owned before,
	// this is "Allodolina 3". After a sale a number can come up again; scooters are told apart by
	// uid, not by name.
	bought->nickname = "Allodolina " + std::to_string(Scooters(*career).size());
	// The result isn't needed. The call stands before the save so that the state of the new
	// scooter is set up by then.
	WorkshopSaveSystem::StateFor(*bought, *AllodolaSimDatabase::Load());
	SaveGameSystem::Save(false, "nuova Allodolina");
	GarageCollectionUI::OnChanged();
	Toast("Nuova Allodolina in collezione!", 4);
	Refresh();
}

} // namespace

// From outside

void GarageCollectionUI::Open() {
	// There is one handle for the open collection, so a second call leaves the present screen
	// alone.
	if (IsOpen()) return;
	if (!Career()) return Toast("Apri prima il tuo profilo dall'officina.");
	Collection::open = CloudUI::Overlay("Collezione", CanvasOrder).Add<Collection>();
	Collection::open->Build();
	// Run on the component after Build, so the list is already there while the routine works.
	Collection::open->Run(PruneSales());
}

bool GarageCollectionUI::IsOpen() { return bool(Collection::open); }

void GarageCollectionUI::RefreshOpen() {
	if (IsOpen()) Collection::open->Refresh();
}

bool GarageCollectionUI::MayGoOnLift(const SaveData& career, const OwnedVehicle& vehicle) {
	const SessionPtr session = WorkshopSession::Current();
	// Without a workshop session there is no work to disturb. When both reasons hold, only the
	// sale is named, so the player gets one toast and not two.
	const bool sale = OnSale(career, vehicle), busy = session && session->ReplacementActive();
	if (sale) Toast(DisplayName(&vehicle) + " è in vendita: ritira prima l'annuncio dal Marketplace.");
	if (!sale && busy) Toast("Finisci prima il lavoro in corso sul Ponte.");
	return !sale && !busy;
}

} // namespace Torvella::AllodolaSim
