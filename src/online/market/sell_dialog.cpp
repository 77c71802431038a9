/*
 * Opens a dialog that offers one inventory part for sale at a price the player chooses. Show turns
 * away what cannot be sold, then Build lays out the certificate and fills in the price from
 * Estimate. Ask reads the price and starts Publish, which first brings the storage in the cloud up
 * to date and then creates the listing. A failure leaves the dialog open with its message, so the
 * player can try again; success closes it.
 */
#include "online/market/sell_dialog.h"

#include <algorithm>
#include <cmath>

#include "data/online/cloud_api.h"
#include "data/online/cloud_session.h"
#include "data/online/mini_json.h"
#include "engine/core/node.h"
#include "online/cloud/garage_cloud_sync.h"
#include "online/market/price.h"
#include "online/reply.h"
#include "ui_input/kits/cloud_ui.h"
#include "workshop_drawers/parts/part_thumbnails.h"
#include "workshop_rules/economy/shop_catalogue.h"

namespace Torvella::Cloud {

using namespace Engine;
using AllodolaSim::FontStyle;
using AllodolaSim::AllodolaUI::DimText;
namespace CloudUI = AllodolaSim::CloudUI;

// Each check that fails ends here with its own message, except a null item, which is passed over
// silently. There is one dialog at a time: an older one is destroyed only when the new part has
// passed the checks.
void SellItemDialog::Show(const ItemPtr& item) {
	if (!item) return;
	if (!CloudSession::Connected()) return CloudUI::Toast("Per vendere entra col tuo account e collegati a internet.");
	if (item->IsInstalled()) return CloudUI::Toast("Il pezzo è montato: smontalo prima di venderlo.");
	if (GarageCloudSync::IsAwaited(*item))
		return CloudUI::Toast("Il pezzo serve alla sostituzione in corso: finiscila o annullala prima di venderlo.");
	const PartPtr part = AllodolaSim::ShopCatalog::PartOf(item.get());
	if (!part) return CloudUI::Toast("Pezzo non a catalogo: non si può vendere.");
	if (open) open->node().Destroy();
	Node& node = Node::Create("Vendo");
	node.KeepAcrossScenes();
	open = node.Add<SellItemDialog>();
	open->item = item;
	open->Build(*part);
}

void SellItemDialog::Close() {
	open = nullptr;
	node().Destroy();
}

// The certificate

int SellItemDialog::Estimate(const InventoryItem* item, const PartData* part) {
	constexpr float PortingWork = 60; // coins
	if (!item || !part || item->ruined) return 0;
	// The value falls in step with the wear, while work adds its coins whatever the wear: a list
	// price of 200, wear 25 and porting give 60 + 200 * 0.75 = 210.
	const float left = std::clamp(1 - item->wear / 100, 0.0f, 1.0f);
	const float coins = (item->IsWorked() ? PortingWork : 0) + float(std::max(0, part->price)) * left;
	// So 2.5 becomes 2. A part worn to 100 but not ruined still counts 1; 0 is kept for a ruined
	// part or a null argument.
	return std::max(1, int(std::nearbyint(coins))); // halves to the even number
}

// Either mark is enough to count as worked, and the jig is looked at only then.
std::string SellItemDialog::Dremel(const InventoryItem& item) {
	if (item.workedBy != "dremel" && !item.IsWorked()) return "nessuna lavorazione";
	return item.assistedJig ? "Dremel con dima assistita (solo pista, non omologato)"
							: "Dremel manuale (omologato per le gare)";
}

// The estimate comes in from Build, so this text, the price field and the button name the same
// number.
static std::string Certificate(const InventoryItem& item, const PartData& part, int estimate) {
	return "<b>Certificazione del Maestro</b>\nUsura misurata: " + Number(item.wear, "0.0") + "%  (integrità " +
		   Number(100 - item.wear, "0") + "%)\nStato: " + (item.used ? "usato" : "nuovo, mai montato") +
		   "\nLavorazione: " + SellItemDialog::Dremel(item) + "\nListino nuovo: " + std::to_string(part.price) +
		   " monete\n\n<b>Stima consigliata: " + std::to_string(estimate) + " monete</b>\n(il prezzo lo decidi tu)";
}

// The dialog

void SellItemDialog::Build(const PartData& part) {
	constexpr int Order = 640;
	const int estimate = Estimate(item.get(), &part);
	// Kept for the message in Publish, which does not have the catalogue record.
	partName = part.name;
	Node& overlay = CloudUI::Overlay("Vendo_UI", Order);
	overlay.SetParent(&node());
	Node& card = CloudUI::CardAt(overlay, {.12f, .08f, .88f, .92f}).node();
	CloudUI::Txt(card, "Titolo", "VENDO · " + partName, 28, {.04f, .90f, .90f, .98f}, TextAnchor::MiddleLeft,
				 FontStyle::Bold)
		.SetColour(CloudUI::Gold);
	CloudUI::Btn(card, "Chiudi", "✕", {.91f, .905f, .98f, .975f}, CloudUI::Grey, 26, [this] { Close(); });
	Image& picture = AllodolaSim::AllodolaUI::Panel(card, "Foto", {.04f, .40f, .44f, .88f}, {.15f, .15f, .17f});
	picture.catchesPointer = false;
	picture.SetKeepAspect(true);
	AllodolaSim::PartThumbnails::Into(picture, part.id);
	CloudUI::Txt(card, "Certificato", Certificate(*item, part, estimate), 20, {.47f, .40f, .96f, .88f},
				 TextAnchor::UpperLeft)
		.SetColour({.85f, .90f, 1});

	CloudUI::Txt(card, "PrezzoEt", "Prezzo di vendita (monete)", 18, {.04f, .31f, .50f, .37f}).SetColour(DimText);
	price = CloudUI::Field(card, "Prezzo", "Prezzo in monete", {.04f, .23f, .46f, .31f}, false, 24);
	price->content = TextField::Content::WholeNumber;
	// For a ruined part this is 0, which Ask refuses, so the player has to type a price of his
	// own.
	price->Set(std::to_string(estimate));
	CloudUI::Btn(card, "Stima", "Usa la stima (" + std::to_string(estimate) + ")", {.48f, .23f, .96f, .31f},
				 CloudUI::Blue, 18, [this, estimate] { price->Set(std::to_string(estimate)); });
	description =
		CloudUI::Field(card, "Descrizione", "Descrizione (facoltativa)", {.04f, .145f, .96f, .215f}, false, 18);
	status = CloudUI::Txt(card, "Stato",
						  "Quando qualcuno compra ricevi il 95% del prezzo (5% bruciato contro l'inflazione).", 16,
						  {.04f, .095f, .96f, .14f});
	status->SetColour(DimText);
	CloudUI::Btn(card, "Pubblica", "PUBBLICA L'ANNUNCIO", {.04f, .02f, .60f, .09f}, CloudUI::Orange, 22,
				 [this] { Ask(); });
	CloudUI::Btn(card, "Annulla", "Annulla", {.63f, .02f, .96f, .09f}, CloudUI::Grey, 20, [this] { Close(); });
}

void SellItemDialog::Ask() {
	// A second tap while the first is still being published would otherwise ask for a second
	// listing.
	if (!publishing.Done()) return;
	const int64_t coins = TypedPrice(price->Value());
	if (coins == 0) return CloudUI::Toast(NoPrice);
	publishing = Run(Publish(coins, description->Value()));
}

Routine SellItemDialog::Publish(int64_t coins, std::string notes) {
	status->SetText("Aggiorno il magazzino nel cloud…");
	std::string failure;
	const std::function<void(const std::string&)> synced = [&](const std::string& error) { failure = error; };
	// The request below names the part only by its uid, so the cloud has to hold its present state
	// before it is put up.
	co_await GarageCloudSync::SyncParts(synced);
	if (!failure.empty()) {
		status->SetText("Magazzino non aggiornato: " + failure);
		co_return;
	}
	status->SetText("Pubblico…");
	const CloudApi::Replied take = [&](const std::string&, const std::string& error) { failure = error; };
	const std::string body = "{\"p_local_uid\":" + MiniJson::Q(item->uid) + ",\"p_price\":" + std::to_string(coins) +
							 ",\"p_description\":" + MiniJson::Q(notes) + "}";
	co_await CloudApi::Rpc("mp_sell_item", body, take);
	if (!failure.empty()) {
		// When the reply is lost the listing may exist all the same, so the player must not read
		// that it was refused.
		status->SetText(failure == CloudApi::NetError ? std::string(ListingReplyLost) : "Non pubblicato: " + failure);
		co_return;
	}
	CloudUI::Toast(partName + " in vendita a " + std::to_string(coins) +
					   " monete: annuncio nel Marketplace e nel gruppo Telegram.",
				   5);
	// Comes last, as it destroys the node of this component, whose partName the message above
	// still needs.
	Close();
}

} // namespace Torvella::Cloud
