/*
 * Puts a whole scooter on sale: a dialog asks for price and description, a routine brings the
 * cloud garage up to date, gets a photo and sends one request with everything the buyer receives.
 * The mark that a scooter is for sale is its uid in `vehiclesOnSale`. It is set before the first
 * wait and taken off again when the garage cannot be synced or when `PruneSales` finds no listing.
 * While `Publish` runs, a `Publication` holds the uid, which stops a second press of the button
 * and makes `PruneSales` leave that mark alone. Handles to the dialog and its text are tested
 * before use, since the player may close it meanwhile.
 */
#include "data/career/career_file.h"
#include "data/career/save_slots.h"
#include "data/career/workshop_file.h"
#include "data/online/cloud_api.h"
#include "data/online/cloud_session.h"
#include "data/online/mini_json.h"
#include "engine/core/clock.h"
#include "engine/core/format.h"
#include "engine/core/json.h"
#include "engine/core/lists.h"
#include "engine/core/text.h"
#include "hub/overlays/overlays.h"
#include "hub/overlays/sale.h"
#include "hub/showroom/parked_scooter.h"
#include "online/cloud/garage_cloud_sync.h"
#include "online/market/price.h"
#include "ui_input/kits/cloud_ui.h"
#include "visuals/scooter/studio_photo.h"
#include "workshop_rules/economy/engine_rack.h"
#include "workshop_rules/economy/titles.h"
#include "workshop_rules/economy/valuation.h"
#include "workshop_rules/master/homologation.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using Cloud::CloudApi::Replied;
using Cloud::MiniJson::Q;
using CloudUI::Btn;
using CloudUI::Toast;
using CloudUI::Txt;
using MaestroValuationEngine::Appraisal;

// Asked for anew at each use, because another save may be current after a wait; `PruneSales`
// checks for exactly that.
static const SavePtr& Career() { return EncryptedLocalSaveManager::Current(); }
static StatePtr StateOf(const OwnedVehicle& vehicle) {
	return WorkshopSaveSystem::StateFor(vehicle, *AllodolaSimDatabase::Load());
}

/// A certificate that later work has made void is none.
static bool Certified(const SaveData& career, const OwnedVehicle& vehicle) {
	// An empty signature settles it before the rules are asked. The dialog and the bundle both use
	// this answer, so the seller reads the same as the buyer is told.
	return !vehicle.homologationSig.empty() && Homologation::IsValid(career, &vehicle);
}
static std::string Paint(const AllodolaVehicleState& state) {
	// The text is raw: the dialog strips tags from it, the bundle quotes it as JSON.
	return state.paint ? state.paint->colorName + " " + state.paint->finish : "originale";
}

// The dialog

static std::string Certificate(const SaveData& career, const OwnedVehicle& vehicle, const AllodolaVehicleState& state,
							   const Appraisal& appraisal) {
	// Zero or less means that no power was measured. The dialog then says so, while `Bundle` falls
	// back on the computed figure.
	const float cv = FullVehicleListingBuilder::MeasuredCv(career, vehicle, state);
	return "<b>Certificato del Maestro</b>\n" + DynamicVehicleAndPartTitleSystem::VehicleTitle(career, &vehicle, cv) +
		   "\nGare: " + std::to_string(state.racesRun) + " (vinte " + std::to_string(state.racesWon) + ") · banco " +
		   (cv > 0 ? Number(cv, "0.0") + " CV" : "non provato") + "\nVerniciatura: " + WithoutTags(Paint(state)) +
		   (Certified(career, vehicle) ? "\nOmologato per le Gare Ufficiali" : "") + "\n\n" + appraisal.text +
		   "\n<b>Stima del Maestro: " + std::to_string(appraisal.coins) + " monete</b>";
}

// The refusals come in turn and the first that applies is shown; the dialog opens when none does.
void GarageCollectionUI::AskSell(Component& host, const OwnedVehiclePtr& vehicle, bool onLift, size_t scooters) {
	constexpr int Order = 640;
	if (scooters < 2) return Toast("È il tuo unico mezzo: compra un'altra Allodolina prima di venderla.");
	if (onLift) return Toast("È sul Ponte: porta prima un altro mezzo sul Ponte, poi vendi questo.");
	if (!Cloud::CloudSession::Connected())
		return Toast("Si vende sul Marketplace online: servono il tuo account e la rete.");
	const StatePtr state = StateOf(*vehicle);
	// Both conditions are needed: a scooter without an engine can be sold, whatever `Breakage`
	// says about it.
	if (const std::string broken = EngineRack::Breakage(*vehicle);
		!broken.empty() && EngineRack::HasEngine(*Career(), vehicle.get()))
		return Toast("Motore da riparare: " + broken);
	const Appraisal appraisal = MaestroValuationEngine::Appraise(*Career(), *vehicle, state.get());

	Node& dialog = CloudUI::Overlay("VendiMezzo", Order);
	Node& card = CloudUI::CardAt(dialog, {.18f, .12f, .82f, .88f}).node();
	Txt(card, "T", "VENDI INTERA · " + ParkedScooter::DisplayName(vehicle.get()), 28, {.05f, .88f, .95f, .97f},
		TextAnchor::MiddleLeft, FontStyle::Bold)
		.SetColour(CloudUI::Gold);
	Txt(card, "Cert", Certificate(*Career(), *vehicle, *state, appraisal), 17, {.05f, .42f, .95f, .86f},
		TextAnchor::UpperLeft)
		.SetColour({.85f, .90f, 1});
	TextField& price = CloudUI::Field(card, "Prezzo", "Prezzo in monete", {.05f, .30f, .55f, .39f}, false, 24);
	price.content = TextField::Content::WholeNumber;
	// The appraisal is just a proposal. What counts is the number in the field when the button is
	// pressed.
	price.Set(std::to_string(appraisal.coins));
	TextField& notes = CloudUI::Field(card, "Desc", "Descrizione (facoltativa)", {.05f, .19f, .95f, .28f}, false, 18);
	Text& message =
		Txt(card, "Msg", "Finché l'annuncio è attivo il mezzo resta bloccato; quando qualcuno compra ricevi il 95%.",
			16, {.05f, .12f, .95f, .18f});
	message.SetColour(AllodolaUI::DimText);
	// Keeps the vehicle itself but mere handles to the screen and the controls, so that it does
	// not hold on to them.
	const auto publish = [host = Handle(&host), vehicle, price = Handle(&price), notes = Handle(&notes),
						  message = Handle(&message), dialog = Handle(&dialog)] {
		// Without its host the routine would have nobody to run it. The second test swallows
		// another press while the first is still being published, as the dialog stays open until
		// success.
		if (!host || Publication::UnderWay(vehicle->uid)) return;
		const int64_t coins = Cloud::TypedPrice(price->Value());
		// Zero stands for a text that gives no usable price, so nothing can be listed for 0 coins.
		if (coins == 0) return Toast(Cloud::NoPrice);
		host->Run(Publish(vehicle, coins, notes->Value(), message, dialog));
	};
	Btn(card, "Pubblica", "PUBBLICA L'ANNUNCIO", {.05f, .02f, .60f, .10f}, CloudUI::Orange, 22, publish);
	Btn(card, "No", "Annulla", {.64f, .02f, .95f, .10f}, CloudUI::Grey, 20, [at = Handle(&dialog)] { at->Destroy(); });
}

// Publishing

/// Sets or clears the mark that a scooter is for sale. All who show it look again.
static void Mark(const std::string& uid, bool forSale, bool save = true) {
	SaveData& career = *Career();
	// Removing first keeps each uid in the list once, however often it is marked. Clearing a mark
	// that is not there does no harm.
	std::erase(career.vehiclesOnSale, uid);
	if (forSale) career.vehiclesOnSale.push_back(uid);
	career.Touch();
	// Without `save` the change stays in memory and counts as touched, but is not written here.
	if (save) SaveGameSystem::Save(false, "vendita mezzo");
	GarageCollectionUI::RefreshOpen();
	GarageCollectionUI::OnChanged();
}

/// All that the buyer gets, and what the market shows of it.
static std::string Bundle(const OwnedVehiclePtr& vehicle, const AllodolaVehicleState& state, const std::string& photo) {
	SaveData& career = *Career();
	const AllodolaSimDatabase& database = *AllodolaSimDatabase::Load();
	// Appraised again at the moment of publishing, not taken over from the dialog. The price that
	// the player typed is not part of the bundle; it goes along as `p_price`.
	const Appraisal appraisal = MaestroValuationEngine::Appraise(career, *vehicle, &state);
	const float measured = FullVehicleListingBuilder::MeasuredCv(career, *vehicle, state);
	// Both are filled by `ComputedPeaks`. A measured power takes precedence over `cv`: measured
	// 5.8 and computed 6.2 gives 5.8, measured 0 gives 6.2. The torque is the computed one in
	// either case.
	float cv, nm;
	FullVehicleListingBuilder::ComputedPeaks(career, vehicle, state, &database, cv, nm);
	// JSON wants a decimal point, so 6.2 must not become 6,2 on a device set to Italian.
	const auto decimal = [](float value) { return Number(value, "0.0", Culture::Invariant); };
	// Vehicle, state, `Scheda` and `Look` go in without quotes, as JSON of their own, while free
	// text passes through `Q`. Races lost are those run less those won, not below zero: 10 run and
	// 3 won gives 7.
	return "{\"vehicle\":" + WriteJson(*vehicle) + ",\"state\":" + WriteJson(state) +
		   ",\"cc\":" + decimal(DynamicVehicleAndPartTitleSystem::DisplacementCc(career, vehicle.get())) +
		   ",\"cv\":" + decimal(measured > 0 ? measured : cv) + ",\"nm\":" + decimal(nm) +
		   ",\"won\":" + std::to_string(state.racesWon) +
		   ",\"lost\":" + std::to_string(std::max(0, state.racesRun - state.racesWon)) +
		   ",\"paint\":" + Q(Paint(state)) + ",\"scheda\":" +
		   FullVehicleListingBuilder::Scheda(career, vehicle, state, &database, appraisal.text, appraisal.coins) +
		   ",\"look\":" + FullVehicleListingBuilder::Look(career, *vehicle, state) + ",\"photo\":" + Q(photo) +
		   ",\"certified\":" + (Certified(career, *vehicle) ? "true" : "false") + "}";
}

/// Takes the picture and puts it into the storage; `url` stays empty when there is none in time.
static Routine Photograph(OwnedVehiclePtr vehicle, Handle<Text> message, std::string& url) {
	constexpr double PatienceS = 8;
	constexpr int Width = 800, Height = 500;
	// `there` tells an answer without a picture from no answer yet, so a failed photo does not use
	// up the whole patience.
	struct Answer {
		TexturePtr photo;
		bool there = false;
	};
	const auto answer = std::make_shared<Answer>(); // may come after the end of this routine
	// One stamp for the key of the picture and the name of the upload; a later attempt gets new
	// ones.
	const std::string stamp = std::to_string(Clock::UtcTicks());
	const FullVehicleListingBuilder::ShowVehicle subject{Career(), vehicle, StateOf(*vehicle)};
	FullVehicleListingBuilder::Photo("mio:" + vehicle->uid + ":" + stamp, subject, Width, Height,
									 [answer](const TexturePtr& photo) {
										 answer->photo = photo;
										 answer->there = true;
									 });
	// Unscaled time, so that a paused or slowed game does not stretch the wait.
	const double until = Clock::UnscaledTime() + PatienceS;
	while (!answer->there && Clock::UnscaledTime() < until) co_await NextFrame();
	// Covers both cases, too late and no picture. The caller then finds `url` still empty and
	// publishes without one.
	if (!answer->photo) co_return;
	if (message) message->SetText("Carico la foto…");
	// Writes into a variable of the caller, which must therefore wait for this routine, as
	// `Publish` does.
	const std::function<void(const std::string&)> take = [&url](const std::string& address) { url = address; };
	co_await FullVehicleListingBuilder::Upload(answer->photo, vehicle->uid + "_" + stamp, take);
}

// The vehicle and the texts are taken by value, since the routine goes on long after the button's
// callback has returned.
Routine GarageCollectionUI::Publish(OwnedVehiclePtr vehicle, int64_t price, std::string description,
									Handle<Text> message, Handle<Node> dialog) {
	// An optional, so that the registration can end before the routine does: a failed request
	// needs that. Otherwise it ends with the routine, whichever way that returns.
	std::optional<Publication> publication(std::in_place, vehicle->uid);
	const auto say = [&](const std::string& text) {
		if (message) message->SetText(text);
	};
	std::string failure;
	const std::function<void(const std::string&)> synced = [&](const std::string& error) { failure = error; };
	// Marked before the first wait, so that whoever asks `OnSale` during the exchange already sees
	// the scooter as taken.
	Mark(vehicle->uid, true);
	say("Aggiorno il garage nel cloud…");
	co_await Cloud::GarageCloudSync::SyncParts(synced);
	// No listing has been requested yet, so the mark can go at once without asking the back end.
	if (!failure.empty()) {
		Mark(vehicle->uid, false, false);
		say("Garage non aggiornato: " + failure);
		co_return;
	}
	say("Scatto la foto 3D del mezzo…");
	std::string photo;
	// A missing photo is no failure; the listing then carries an empty address.
	co_await Photograph(vehicle, message, photo);

	say("Pubblico…");
	const std::string name = vehicle->nickname.empty() ? "Allodolina completa" : vehicle->nickname;
	// The state is fetched here, after the waits, so that the bundle shows the scooter as it is
	// now.
	const std::string body = "{\"p_vehicle_uid\":" + Q(vehicle->uid) + ",\"p_name\":" + Q(name) +
							 ",\"p_price\":" + std::to_string(price) + ",\"p_description\":" + Q(description) +
							 ",\"p_bundle\":" + Bundle(vehicle, *StateOf(*vehicle), photo) + "}";
	const Replied take = [&](const std::string&, const std::string& error) { failure = error; };
	co_await Cloud::CloudApi::Rpc("mp_create_vehicle_listing", body, take);
	if (!failure.empty()) {
		// The reply may be lost, or the request have come twice: only the back end knows whether the mark may go.
		publication.reset();
		// It passes over uids that are under way, hence the reset just before: otherwise this mark
		// would stay in any case. If the mark is gone afterwards, the back end has no listing. If
		// it is still there, the listing exists or the question could not be settled.
		co_await PruneSales();
		say(ParkedScooter::OnSale(*Career(), *vehicle)
				? "Il mezzo resta bloccato: l'annuncio c'è già, oppure manca la conferma."
				: "Non pubblicato: " + failure);
		co_return;
	}
	Toast(ParkedScooter::DisplayName(vehicle.get()) + " in vendita a " + std::to_string(price) +
			  " monete: annuncio nel Marketplace e nel gruppo Telegram.",
		  5);
	if (dialog) dialog->Destroy();
	RefreshOpen();
}

// Sold or withdrawn meanwhile

Routine GarageCollectionUI::PruneSales() {
	// Kept to compare later: the marks belong to this save, and another may be loaded during the
	// waits.
	const SavePtr career = Career();
	if (!career || career->vehiclesOnSale.empty() || !Cloud::CloudSession::Connected()) co_return;
	// A copy from before the first wait. A scooter marked later is not in it and keeps its mark,
	// even if the reply is too old to know its listing.
	std::vector<std::string> marked = career->vehiclesOnSale;
	// The listing of these may not have reached the back end yet, so its absence proves nothing.
	std::erase_if(marked, Publication::UnderWay);

	// First what is for sale, then what was sold: a scooter that is sold in between goes with the next exchange.
	std::string listed, failure;
	const Replied take = [&](const std::string& body, const std::string& error) {
		listed = body;
		failure = error;
	};
	co_await Cloud::CloudSession::EnsureFresh();
	const std::string nothing = "{}";
	co_await Cloud::CloudApi::Rpc("mp_my_vehicle_sales", nothing, take);
	// An empty reply must not pass for an empty list, or every mark looked at would be taken off.
	if (!failure.empty() || listed.empty()) co_return;
	const std::function<void(const std::string&)> synced = [&](const std::string& error) { failure = error; };
	co_await Cloud::GarageCloudSync::SyncParts(synced);
	if (!failure.empty() || Career() != career) co_return;

	const size_t before = career->vehiclesOnSale.size();
	// The reply is not parsed: the prefix with the uid is looked for anywhere in its text. Found
	// means still for sale.
	for (const std::string& uid : marked)
		if (listed.find(std::string(Cloud::GarageCloudSync::VehPrefix) + uid) == std::string::npos &&
			career->FindVehicle(uid))
			std::erase(career->vehiclesOnSale, uid);
	// Marks are just removed here, with no wait in between, so a different size means that some
	// have gone. Without a change nothing is saved, but the open screen is refreshed all the same.
	if (career->vehiclesOnSale.size() != before) {
		career->Touch();
		SaveGameSystem::Save(false, "collezione");
		OnChanged();
	}
	RefreshOpen();
}

} // namespace Torvella::AllodolaSim
