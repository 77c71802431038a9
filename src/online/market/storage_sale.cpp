/*
 * Lists the storage parts that can be sold and puts one up at the typed price. LoadSell, awaited
 * by Load, syncs the storage, queries the cloud and hands the reply on to be built into rows by
 * SellRow. A row's button checks the price and asks for confirmation before Sell posts the
 * listing. Sell then reloads the window, whatever the answer was.
 */
#include "data/online/cloud_api.h"
#include "engine/core/format.h"
#include "engine/core/node.h"
#include "online/cloud/garage_cloud_sync.h"
#include "online/market/marketplace.h"
#include "online/market/price.h"
#include "online/reply.h"
#include "online/row_by_row.h"
#include "ui_input/kits/cloud_ui.h"

/// The market's third tab: loose parts of the storage, each with a price to fill in.
namespace Torvella::Cloud {

using namespace Engine;
using AllodolaSim::FontStyle;
namespace CloudUI = AllodolaSim::CloudUI;

static constexpr size_t MostShown = 300; // rows

Routine MarketplaceUI::LoadSell() {
	status->SetText("Aggiorno il magazzino nel cloud…");
	std::string failure;
	const std::function<void(const std::string&)> synced = [&](const std::string& error) { failure = error; };
	// The list below is read from the cloud, so changes made here have to reach it first;
	// otherwise the player would choose from an old storage.
	co_await GarageCloudSync::SyncParts(synced);
	if (!failure.empty()) {
		status->SetText("Magazzino non aggiornato: " + failure);
		co_return;
	}
	// Declared outside the handler because the rows are built from it after the handler has
	// returned. After an error it stays empty, and the error message stands.
	JsonValue reply;
	const CloudApi::Replied take = [&](const std::string& body, const std::string& error) {
		if (!error.empty()) return status->SetText("Errore: " + error);
		reply = MiniJson::Parse(body).value_or(JsonValue{});
		const auto parts = reply.Items();
		if (parts.empty())
			return status->SetText("Nessun pezzo vendibile: in vendita vanno i pezzi del magazzino non montati (non "
								   "quelli di serie).");
		status->SetText(std::to_string(parts.size()) +
						" pezzi vendibili · più comodo: tasto VENDO sull'Inventario, con la stima del Maestro");
	};
	// Only parts for which all three columns are null come back, so one that is already tied to a
	// listing does not appear again.
	const std::string query = "/rest/v1/garage_parts?select=id,display_name,wear_pct,dremel_mode,condition,category"
							  "&locked_listing=is.null&vehicle=is.null&block_uid=is.null&order=display_name";
	co_await CloudApi::Send("GET", query, "", true, take);
	const auto show = [this](const JsonValue& part) { SellRow(part); };
	co_await RowByRow(reply, MostShown, show);
}

void MarketplaceUI::SellRow(const JsonValue& part) {
	const auto text = [&](std::string_view key) { return MiniJson::Str(part, key).value_or(""); };
	// The id stays as it came because Sell sends it back; the name is only shown, so it goes
	// through Guest.
	const std::string id = text("id"), name = Guest(text("display_name"));
	Node& row = CloudUI::Row(sellList->node(), id, 112, {.12f, .13f, .16f, .96f}).node();
	CloudUI::Txt(row, "Nome", name, 22, {.02f, .55f, .50f, .98f}, TextAnchor::MiddleLeft, FontStyle::Bold);
	CloudUI::Txt(row, "Scheda",
				 "usura " + Number(MiniJson::Num(part, "wear_pct"), "0.0") + "% · " + Dremel(text("dremel_mode")) +
					 " · " + Guest(text("condition")),
				 18, {.02f, .05f, .50f, .55f})
		.SetColour({.75f, .85f, 1});
	TextField& price = CloudUI::Field(row, "Prezzo", "Prezzo (monete)", {.52f, .55f, .74f, .95f}, false, 20);
	price.content = TextField::Content::WholeNumber;
	TextField& notes =
		CloudUI::Field(row, "Descrizione", "Descrizione (facoltativa)", {.52f, .06f, .74f, .46f}, false, 16);
	const auto ask = [this, id, name, price = Handle(&price), notes = Handle(&notes)] {
		const int64_t coins = TypedPrice(price->Value());
		if (coins == 0) return CloudUI::Toast(NoPrice);
		// Price and notes are fixed at this tap, so what the player confirms is what is published.
		// The window may be gone by the time he answers, hence the handle and its test.
		const auto sell = [self = Handle(this), id, coins, description = notes->Value()] {
			if (self) self->Run(self->Sell(id, coins, description));
		};
		// SellerShare rounds the 5% up: for 90 coins the seller reads 90 - 4 - 1 = 85.
		CloudUI::Confirm("Mettere in vendita?",
						 name + " a " + std::to_string(coins) +
							 " monete. Finché l'annuncio è attivo il pezzo resta bloccato; quando qualcuno compra "
							 "ricevi il 95% (" +
							 std::to_string(SellerShare(coins)) + ").",
						 "Pubblica", sell);
	};
	CloudUI::Btn(row, "Vendi", "VENDO", {.76f, .15f, .98f, .85f}, CloudUI::Orange, 20, ask);
}

Routine MarketplaceUI::Sell(std::string part, int64_t price, std::string description) {
	const CloudApi::Replied tell = [this](const std::string&, const std::string& error) {
		const bool lost = error == CloudApi::NetError;
		CloudUI::Toast(error.empty() ? "Annuncio pubblicato (e annunciato nel gruppo Telegram)."
					   : lost        ? std::string(ReplyLost)
									 : "Non pubblicato: " + error,
					   5);
		// A lost reply leaves open whether the listing exists, and the player's own listings will
		// show it. After a refusal the storage tab stays.
		if (error.empty() || lost) tab = Mine;
	};
	const std::string body = "{\"p_kind\":\"pezzo\",\"p_item\":" + MiniJson::Q(part) +
							 ",\"p_price\":" + std::to_string(price) +
							 ",\"p_description\":" + MiniJson::Q(description) + "}";
	co_await CloudApi::Rpc("mp_create_listing", body, tell);
	Reload();
}

} // namespace Torvella::Cloud
