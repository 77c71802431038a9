/*
 * Builds what the player sees of a listing and asks before anything is bought or withdrawn. The
 * listing stays plain JSON throughout: its "kind" separates engines, whole vehicles and single
 * parts, and decides the badge, the certificate text, the picture and the place of arrival. A card
 * leads on to the sheet of a vehicle or to a question, and the confirmed question sends just the
 * listing's id through Do. Certificate and price are worded here from the listing's own fields.
 */
#include "data/catalogue/database_manager.h"
#include "data/catalogue/part_function.h"
#include "engine/core/format.h"
#include "engine/core/node.h"
#include "engine/ui/layout.h"
#include "online/cloud/garage_cloud_sync.h"
#include "online/market/marketplace.h"
#include "online/reply.h"
#include "simulation/engine/installed_parts.h"
#include "ui_input/kits/cloud_ui.h"
#include "visuals/scooter/studio_photo.h"
#include "workshop_drawers/parts/part_thumbnails.h"
#include "workshop_rules/economy/engine_rack.h"

/// A listing on the market as the player sees it: its card, the sheet of a whole vehicle, and its questions.
namespace Torvella::Cloud {

using namespace Engine;
using namespace MiniJson;
using AllodolaSim::FontStyle;
using AllodolaSim::AllodolaUI::DimText;
namespace CloudUI = AllodolaSim::CloudUI;
namespace FullVehicleListingBuilder = AllodolaSim::FullVehicleListingBuilder;

static constexpr Colour CertificateColour{.75f, .85f, 1}, NoPicture{.17f, .17f, .19f};

// For text that is shown, which passes through Guest. Ids used for a lookup or a request are read
// with Str instead and stay as they came.
static std::string Field(const JsonValue& listing, std::string_view key) {
	return Guest(Str(listing, key).value_or(""));
}
static bool IsEngine(const JsonValue& listing) { return Str(listing, "kind") == "motore"; }
static bool IsVehicle(const JsonValue& listing) { return Str(listing, "kind") == "veicolo"; }
static std::string PriceOf(const JsonValue& listing) {
	return Number((long long)Long(listing, "price"), "N0") + " monete";
}

// What is for sale

std::string MarketplaceUI::Dremel(const std::string& mode) {
	if (mode == "manuale_omologata") return "Dremel manuale (omologato gare)";
	// Any other mode, a missing one included, reads as no machining at all.
	return mode == "assistita_solo_pista" ? "Dremel assistito (solo pista)" : "nessuna lavorazione";
}

// Sorts a listing into one of the market's categories, numbered from 1 to 7. It gives -1 when the
// part is not in the catalogue, or when it belongs to the engine but has none of the five
// functions below, so callers must expect a number that matches no category.
int MarketplaceUI::CatOf(const JsonValue& listing) {
	enum { OnlyAll = -1, Engines = 1, Cylinders, Crankshafts, Carburettors, Exhausts, Clutches, Chassis };
	if (IsEngine(listing)) return Engines;
	const std::string id = Str(listing, "part_id").value_or("");
	// The lookup can come back empty, for the id is whatever the listing says. This test has to
	// stay ahead of Function, which is given the bare pointer.
	const PartPtr part = DatabaseManager::GetPart(id);
	if (!part) return OnlyAll;
	const std::pair<std::string_view, int> functions[] = {
		{PartFunctions::Cylinder, Cylinders},       {PartFunctions::Crankshaft, Crankshafts},
		{PartFunctions::Carburettor, Carburettors}, {PartFunctions::Exhaust, Exhausts},
		{PartFunctions::Clutch, Clutches},
	};
	const std::string function = AllodolaBuildFactory::Function(part.get());
	for (const auto& [key, category] : functions)
		if (function == key) return category;
	// The rack's question takes an inventory item, so one is made up with just the id filled in.
	// What is no engine part counts as chassis.
	InventoryItem item;
	item.partId = id;
	return EngineRack::IsEnginePart(&item) ? OnlyAll : Chassis;
}

// One line of facts, chosen by kind. A vehicle gets power, torque and its number of components but
// no Dremel note; an engine shows its power if that is above zero; a single part shows wear in
// place of displacement.
std::string MarketplaceUI::Certificate(const JsonValue& listing) {
	const JsonValue& cert = listing["cert"];
	const auto number = [&](std::string_view key, std::string_view pattern) { return Number(Num(cert, key), pattern); };
	// The two endings shared between the kinds are made first. The Dremel one brings its own
	// separator, so it can be appended as it is.
	const std::string intact = "integrità " + number("integrita_pct", "0") + "%";
	const std::string dremel = " · " + Dremel(Str(cert, "dremel").value_or(""));
	if (IsVehicle(listing))
		return number("cilindrata_cc", "0.0") + " cc · " + number("cv", "0.0") + " CV · " + number("nm", "0.0") +
			   " Nm · " + number("pezzi", "0") + " componenti · " + intact;
	if (IsEngine(listing))
		return number("cilindrata_cc", "0.0") + " cc · " + number("pezzi", "0") + " pezzi" +
			   (Num(cert, "cv") > 0 ? " · " + number("cv", "0.0") + " CV al banco" : "") + " · " + intact + dremel;
	return "Usura " + number("usura_pct", "0.0") + "% · " + intact + dremel;
}

// The card

static Image& Picture(Node& parent, AllodolaSim::Area area) {
	Image& picture = AllodolaSim::AllodolaUI::Panel(parent, "Foto", area, NoPicture);
	// The picture lets touches through to what lies beneath it.
	picture.catchesPointer = false;
	return picture;
}

static void Badge(Node& card, const JsonValue& listing) {
	constexpr Colour Red{.75f, .12f, .10f, .92f}, Black{0, 0, 0, .65f};
	const bool engine = IsEngine(listing); // has the longest name
	// The badge is .59 of the card's width for an engine and .37 otherwise, to fit the longer
	// name.
	Image& badge = AllodolaSim::AllodolaUI::Panel(card, "Etichetta", {.03f, .89f, engine ? .62f : .40f, .975f},
												  engine ? Red : Black);
	badge.catchesPointer = false;
	const char* kind = engine ? "MOTORE COMPLETO" : IsVehicle(listing) ? "VEICOLO" : "PEZZO";
	CloudUI::Txt(badge.node(), "T", kind, 15, {.05f, 0, .95f, 1}, TextAnchor::MiddleCentre, FontStyle::Bold);
}

void MarketplaceUI::Card(const JsonValue& listing) {
	const std::string code = Field(listing, "listing_code");
	Node& card = AllodolaSim::AllodolaUI::Panel(grid->node(), code, {}, {.12f, .13f, .16f, .98f}).node();
	Image& picture = Picture(card, {.03f, .475f, .97f, .975f});
	// Only a vehicle whose certificate describes its look gets a picture of its own. A vehicle
	// without one goes the same way as engines and parts, by part_id.
	if (const JsonValue& look = listing["cert"]["look"]; IsVehicle(listing) && !look.IsNone())
		FullVehicleListingBuilder::Into(picture, code, look);
	else
		AllodolaSim::PartThumbnails::Into(picture, Str(listing, "part_id").value_or(""));
	Badge(card, listing);
	CloudUI::Txt(card, "Prezzo", PriceOf(listing), 26, {.04f, .395f, .96f, .47f}, TextAnchor::MiddleLeft,
				 FontStyle::Bold)
		.SetColour(CloudUI::Gold);
	CloudUI::Txt(card, "Titolo", Field(listing, "title"), 20, {.04f, .325f, .96f, .395f}, TextAnchor::MiddleLeft,
				 FontStyle::Bold);
	CloudUI::Txt(card, "Certificato", Certificate(listing), 15, {.04f, .19f, .96f, .325f}, TextAnchor::UpperLeft)
		.SetColour(CertificateColour);
	// Ends the seller's line at .47 for a vehicle, because the button for the full sheet starts at
	// .48 on the same height.
	const float sellerEnd = IsVehicle(listing) ? .47f : .96f;
	CloudUI::Txt(card, "Venditore", Field(listing, "seller_name") + " · " + code, 15, {.04f, .125f, sellerEnd, .185f})
		.SetColour(DimText);
	if (IsVehicle(listing))
		CloudUI::Btn(card, "Scheda", "SCHEDA COMPLETA", {.48f, .125f, .96f, .185f}, CloudUI::Blue, 14,
					 [listing] { Sheet(listing); });
	CardAction(card, listing);
}

void MarketplaceUI::CardAction(Node& card, const JsonValue& listing) {
	constexpr AllodolaSim::Area Place{.04f, .02f, .96f, .115f};
	// The tab is asked first: on the player's own tab a listing can be withdrawn, while elsewhere
	// the same listing gets a note where the buy button would be. The buttons capture this, so
	// they must not outlive this object.
	if (tab == Mine)
		CloudUI::Btn(card, "Ritira", "RITIRA ANNUNCIO", Place, CloudUI::Grey, 20,
					 [this, listing] { AskToWithdraw(listing); });
	else if (Bool(listing, "mine"))
		CloudUI::Txt(card, "Mio", "il tuo annuncio", 18, Place, TextAnchor::MiddleCentre).SetColour(DimText);
	else
		CloudUI::Btn(card, "Acquista", "ACQUISTA", Place, CloudUI::Green, 24, [this, listing] { AskToBuy(listing); });
}

// Questions

namespace {
// Both point to string literals, which last as long as the program. That is why the confirm button
// may keep the success text after the Arrival itself is gone.
struct Arrival {
	const char *where, *success;
};
} // namespace

static Arrival ArrivalOf(const JsonValue& listing) {
	if (IsEngine(listing))
		return {"sulla RASTRELLIERA MOTORI", "Acquistato! Il motore arriva sulla RASTRELLIERA MOTORI."};
	if (IsVehicle(listing))
		return {"intera nella tua COLLEZIONE PRIVATA", "Acquistata! La moto intera è nella tua COLLEZIONE PRIVATA."};
	return {"nel tuo Inventario", "Acquistato! Lo trovi nell'Inventario dell'officina."};
}

void MarketplaceUI::AskToBuy(const JsonValue& listing) {
	// It would be paid for and not delivered.
	if (const std::string reason = GarageCloudSync::WhyNoTrade(); !reason.empty())
		return CloudUI::Toast("Non riuscito: " + reason, 5);
	const Arrival arrival = ArrivalOf(listing);
	// The shares are only told here, not worked out: of 1000 coins, 950 for the seller and 50
	// burnt. Should the real split change, this sentence has to follow.
	const std::string text = Field(listing, "title") + " per " + std::to_string(Long(listing, "price")) + " monete.\n" +
							 Certificate(listing) + "\nArriva " + arrival.where +
							 "; al venditore va il 95%, il 5% viene bruciato.";
	CloudUI::Confirm("Confermi l'acquisto?", text, "Acquista",
					 [id = Str(listing, "id").value_or(""), success = arrival.success] { Do("mp_buy", id, success); });
}

void MarketplaceUI::AskToWithdraw(const JsonValue& listing) {
	// Like a purchase, it sends nothing until confirmed, and then the listing's id alone.
	CloudUI::Confirm("Ritirare l'annuncio?", Field(listing, "title") + " torna disponibile nel tuo magazzino.",
					 "Ritira", [id = Str(listing, "id").value_or("")] { Do("mp_cancel", id, "Annuncio ritirato."); });
}

// The sheet of a whole vehicle

static void SheetTextInto(Node& list, const std::string& sheet) {
	constexpr float ShortestText = 600, LineHeight = 26;
	Text& text = CloudUI::Txt(list, "Testo", sheet, 17, {}, TextAnchor::UpperLeft);
	TextStyle style = text.Style();
	style.cutBelow = false;
	text.SetStyle(style);
	// The list needs a height to scroll by. It is estimated from the written line breaks, lines
	// wrapped by the layout not included: 30 lines give 26 · 30 = 780, while 10 would give 260 and
	// are raised to 600.
	text.node().Add<LayoutElement>().SetMinimum(
		{-1, std::max(ShortestText, LineHeight * float(1 + std::ranges::count(sheet, '\n')))});
}

void MarketplaceUI::Sheet(const JsonValue& listing) {
	constexpr int Order = 660;
	const std::string code = Field(listing, "listing_code");
	Node& overlay = CloudUI::Overlay("SchedaMezzo", Order);
	Node& card = CloudUI::CardAt(overlay, {.06f, .05f, .94f, .95f}).node();
	CloudUI::Txt(card, "T", Field(listing, "title") + "  ·  " + PriceOf(listing), 26, {.03f, .91f, .86f, .985f},
				 TextAnchor::MiddleLeft, FontStyle::Bold)
		.SetColour(CloudUI::Gold);
	CloudUI::Btn(card, "X", "✕", {.90f, .915f, .975f, .98f}, CloudUI::Grey, 26, [at = Handle(&overlay)] {
		// The handle is tested because the overlay may already have been destroyed when the press
		// arrives.
		if (at) at->Destroy();
	});
	Image& picture = Picture(card, {.03f, .30f, .50f, .90f});
	picture.SetKeepAspect(true);
	const JsonValue& cert = listing["cert"];
	// Without a look the panel keeps its plain grey, and the text beside it is shown all the same.
	if (!cert["look"].IsNone()) FullVehicleListingBuilder::Into(picture, code, cert["look"]);
	CloudUI::Txt(card, "Cod",
				 "Annuncio " + code + " · certificato dal Maestro · chi compra riceve la moto identica in Collezione",
				 15, {.03f, .03f, .50f, .28f}, TextAnchor::UpperLeft)
		.SetColour(DimText);
	SheetTextInto(CloudUI::List(card, "Scheda", {.52f, .03f, .975f, .90f}).node(),
				  FullVehicleListingBuilder::SheetText(cert));
}

} // namespace Torvella::Cloud
