/*
 * Puts an engine from the rack on the online marketplace. AskSell checks that a sale is possible,
 * shows the appraisal and collects price and notes; its button runs Sell as a routine on the host.
 * Sell syncs the parts first, then asks the server for the listing, and reports through one
 * callback where an empty text means success. The outcome reaches the dialog through Answer, which
 * copes with a dialog closed in the meantime.
 */
#include "data/career/career_file.h"
#include "data/online/cloud_api.h"
#include "data/online/cloud_session.h"
#include "data/online/mini_json.h"
#include "engine/core/format.h"
#include "engine/core/json.h"
#include "engine/core/text.h"
#include "hub/overlays/sale.h"
#include "online/account/cloud_auth_screen.h"
#include "online/cloud/garage_cloud_sync.h"
#include "online/market/price.h"
#include "online/reply.h"
#include "ui_input/kits/cloud_ui.h"
#include "workshop_rules/economy/engine_rack.h"
#include "workshop_rules/economy/valuation.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using CloudUI::Btn;
using CloudUI::Txt;

// Parts and machining are always named, Dremel work and wins only above 0. A total of 900 with
// 700, 150, 0 and 50 gives "900 crediti (ricambi 700, rettifiche 150, vittorie +50)".
static std::string Summary(const EngineRack::Appraisal& appraisal) {
	return "Perizia del Maestro: " + std::to_string(appraisal.total) + " crediti (ricambi " +
		   std::to_string(appraisal.parts) + ", rettifiche " + std::to_string(appraisal.machining) +
		   (appraisal.dremel > 0 ? ", Dremel " + std::to_string(appraisal.dremel) : "") +
		   (appraisal.wins > 0 ? ", vittorie +" + std::to_string(appraisal.wins) : "") + ")";
}

namespace {
/// What the dialog tells the player, if it is still open.
struct Answer {
	Handle<Node> dialog;
	Handle<Text> message;

	void Say(std::string_view text, Colour colour) const {
		if (!message) return;
		message->SetColour(colour);
		message->SetText(text);
	}
	void Take(const std::string& error) const {
		// An error leaves the dialog open, with price and notes kept for another try. Success
		// closes it, and the toast appears even if the player closed it before.
		if (!error.empty()) return Say(error, AllodolaUI::Red);
		if (dialog) dialog->Destroy();
		CloudUI::Toast("Motore in vendita sul Marketplace e su Telegram.");
	}
};
} // namespace

void EngineRackUI::AskSell(Component& host, const EngineBlockPtr& block) {
	constexpr int Order = 620;
	if (!Cloud::CloudAuthScreen::Enabled() || !Cloud::CloudSession::Connected())
		return CloudUI::Toast("Si vende sul Marketplace online: servono il tuo account e la rete.");
	if (const std::string broken = EngineRack::Breakage(*block); !broken.empty())
		return CloudUI::Toast("Motore da riparare: " + broken);
	const EngineRack::Appraisal appraisal = EngineRack::Appraise(*EncryptedLocalSaveManager::Current(), *block);

	Node& dialog = CloudUI::Overlay("VendiMotore", Order);
	Node& card = CloudUI::CardAt(dialog, {.18f, .20f, .82f, .80f}).node();
	Txt(card, "T", "VENDI IN BLOCCO", 28, {.05f, .83f, .95f, .96f}, TextAnchor::MiddleLeft, FontStyle::Bold)
		.SetColour(CloudUI::Gold);
	Txt(card, "D",
		"<b>Perizia del Maestro</b> – " + WithoutTags(block->name) + " (" + std::to_string(block->itemUids.size()) +
			(block->itemUids.size() == 1 ? " pezzo)\n" : " pezzi)\n") + appraisal.text,
		17, {.05f, .51f, .95f, .82f}, TextAnchor::UpperLeft);
	TextField& price = CloudUI::Field(card, "Prezzo", "Prezzo in crediti", {.05f, .36f, .48f, .50f}, false, 24);
	price.content = TextField::Content::WholeNumber;
	// The appraisal is only a proposal: the player may type another price, and without a value the
	// field stays empty.
	if (appraisal.total > 0) price.Set(std::to_string(appraisal.total));
	TextField& notes = CloudUI::Field(card, "Descr", "Note (facoltative)", {.52f, .36f, .95f, .50f}, false, 20);
	Text& message = Txt(card, "Msg", "", 18, {.05f, .26f, .95f, .35f});

	// Shared, because the button and the running sale both need it after AskSell has returned.
	const auto answer = std::make_shared<Answer>(Answer{Handle(&dialog), Handle(&message)});
	const auto sell = [=, host = Handle(&host), price = Handle(&price), notes = Handle(&notes)] {
		// A second tap while this engine is being published does nothing, so one engine doesn't
		// get two listings.
		if (!host || Publication::UnderWay(block->uid)) return;
		const int64_t coins = Cloud::TypedPrice(price->Value());
		// 0 stands for a price that can't be used; nothing has been sent yet.
		if (coins == 0) return answer->Say("Scrivi un prezzo valido.", AllodolaUI::Red);
		answer->Say("Pubblico l'annuncio…", AllodolaUI::DimText);
		const std::string typed(Trim(notes->Value()));
		// Notes come before the appraisal: "poco usato" gives "poco usato · Perizia del Maestro:
		// …", and without notes the separator goes too.
		host->Run(Sell(block, coins, (typed.empty() ? "" : typed + " · ") + Summary(appraisal),
					   [answer](const std::string& error) { answer->Take(error); }));
	};
	Btn(card, "Ok", "METTI IN VENDITA", {.05f, .06f, .55f, .24f}, CloudUI::Orange, 22, sell);
	Btn(card, "No", "Annulla", {.60f, .06f, .95f, .24f}, CloudUI::Grey, 20, [at = Handle(&dialog)] { at->Destroy(); });
}

/// The engine's record with what the market shows of it.
static std::string Describe(const EngineBlock& block) {
	std::string json = WriteJson(block);
	// Opens the record again so that two members can follow: {"a":1} becomes
	// {"a":1,"cc":129.5,"cv":14.0}. The record needs at least one member of its own, or the comma
	// would come first.
	json.pop_back(); // the closing brace
	// JSON wants a decimal point, whatever the player's language uses.
	const auto decimal = [](float value) { return Number(value, "0.0", Culture::Invariant); };
	return json + ",\"cc\":" + decimal(EngineRack::Displacement(*EncryptedLocalSaveManager::Current(), block)) +
		   ",\"cv\":" + decimal(EngineRack::BestDyno(block)) + "}";
}

// The parameters are taken by value because the routine goes on after the caller's variables are
// gone.
Routine EngineRackUI::Sell(EngineBlockPtr block, int64_t price, std::string description,
						   std::function<void(const std::string& error)> done) {
	using Cloud::MiniJson::Q;
	std::string failure;
	{
		// The inner block ends the publication before done is called, so a new try from the dialog
		// isn't taken for one under way.
		const Publication publication(block->uid);
		const std::function<void(const std::string&)> synced = [&](const std::string& error) { failure = error; };
		// The server should know the parts before the engine is listed; if the sync fails, the
		// listing isn't asked for.
		co_await Cloud::GarageCloudSync::SyncParts(synced);
		const std::string body = "{\"p_block_uid\":" + Q(block->uid) + ",\"p_name\":" + Q(block->name) +
								 ",\"p_price\":" + std::to_string(price) + ",\"p_description\":" + Q(description) +
								 ",\"p_block\":" + Describe(*block) + "}";
		const Cloud::CloudApi::Replied take = [&](const std::string&, const std::string& error) {
			// A network error here doesn't tell whether the server made the listing before the
			// reply was lost, so it gets a text of its own.
			failure = error == Cloud::CloudApi::NetError ? Cloud::ListingReplyLost : error;
		};
		if (failure.empty()) co_await Cloud::CloudApi::Rpc("mp_create_engine_listing", body, take);
		// Only the sync can have left this error, so no listing was asked for and a plain notice
		// is enough.
		if (failure == Cloud::CloudApi::NetError) failure = "Nessuna rete.";
	}
	done(failure);
}

} // namespace Torvella::AllodolaSim
