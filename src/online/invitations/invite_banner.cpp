/*
 * Puts a row of buttons on a canvas and answers the ones that invite friends: with a chat message,
 * a QR code on screen or a poster. Nothing is stored here; the invitation code and the download
 * address are read afresh from the session and the version gate at each use. Message and codes
 * start from the same link, which falls back to the bot's. Posters are drawn, saved and shared
 * through InvitePoster, whose Saved() tells this code whether the latest save worked.
 */
#include "online/invitations/invite_banner.h"

#include "data/build_settings.h"
#include "data/catalogue/database_manager.h"
#include "data/online/cloud_session.h"
#include "engine/core/clock.h"
#include "engine/core/crypto.h"
#include "engine/core/device.h"
#include "engine/core/log.h"
#include "online/account/app_version_gate.h"
#include "online/account/cloud_auth_screen.h"
#include "online/challenges/lobby.h"
#include "online/events/earn_guide.h"
#include "online/events/events_carousel.h"
#include "online/invitations/invite_poster.h"
#include "online/invitations/qr_encoder.h"
#include "online/market/marketplace.h"
#include "ui_input/kits/cloud_ui.h"
#include "workshop_drawers/parts/part_thumbnails.h"

namespace Torvella::Cloud {

using namespace Engine;
using AllodolaSim::FontStyle;
namespace CloudUI = AllodolaSim::CloudUI;

static constexpr std::string_view NoCode = "Entra col tuo account per avere il codice invito.";

// The row

void InviteAndEarnBanner::Attach(Node* canvas) {
	// The child's name doubles as the mark that the row is there already, so a second call on the
	// same canvas adds nothing. The panel created below has to keep this very name.
	if (!canvas || !CloudAuthScreen::Enabled() || canvas->Child("Fascia_Online")) return;
	struct Entry {
		const char *name, *label;
		Colour colour;
		// Left and right edge as fractions of the strip's width. Each button starts .005 after the
		// one before it ends, which leaves a thin gap.
		float from, to;
		void (*open)();
	};
	constexpr Colour Brass{.62f, .50f, .05f}, Red{.75f, .12f, .10f};
	// clang-format off
	const Entry entries[] = {
		{"Invita",      "INVITA (WHATSAPP)", CloudUI::Green,  .005f, .19f,  Share},
		{"QR",          "QR CODE",           CloudUI::Blue,   .195f, .31f,  ShowQr},
		{"Guadagni",    "COME GUADAGNARE",   Brass,           .315f, .50f,  EarnGuideUI::Open},
		{"Eventi",      "EVENTI",            Red,             .505f, .62f,  EventsCarouselUI::Open},
		{"Marketplace", "MARKETPLACE",       CloudUI::Orange, .625f, .81f,  MarketplaceUI::Open},
		{"Sfide",       "SFIDE 1v1",         CloudUI::Orange, .815f, .995f, LiveRoomLobbyUI::Open},
	};
	// clang-format on
	Node& strip =
		AllodolaSim::AllodolaUI::Panel(*canvas, "Fascia_Online", {.52f, .088f, .99f, .148f}, {0, 0, 0, .45f}).node();
	for (const Entry& entry : entries)
		CloudUI::Btn(strip, entry.name, entry.label, {entry.from, .1f, entry.to, .9f}, entry.colour, 15, entry.open);

	// The first picture of a part brings its shaders with it: better now, with the scene, than when the market opens.
	if (const auto& parts = DatabaseManager::AllParts(); !parts.empty())
		AllodolaSim::PartThumbnails::Request(parts.front()->id, [](const TexturePtr&) {});
}

// The invitation

static std::string BotLink() { return MESSAGING_LINK_PREFIX + CloudSession::BotUsername; }

std::string InviteAndEarnBanner::Link() {
	return AppVersionGate::LastApkUrl.empty() ? BotLink() : AppVersionGate::LastApkUrl;
}
/// A download address may be longer than a QR code can hold.
static std::string QrLink() {
	const std::string link = InviteAndEarnBanner::Link();
	// Counted in bytes, up to 213. Beyond that the encoder would throw, so the code gets the bot's
	// link while the chat message keeps the long address.
	return link.size() <= QrEncoder::LongestText ? link : BotLink();
}

std::string InviteAndEarnBanner::Message() {
	return "Vieni in officina su Torvella! Scarica il gioco: " + Link() +
		   "\nAl primo accesso premi \"Registrati\" e scrivi il mio codice invito: " + CloudSession::ClientCode();
}

void InviteAndEarnBanner::Share() {
	if (CloudSession::ClientCode().empty()) return CloudUI::Toast(NoCode);
	// Copied before the chat app is tried, so the text is at hand whichever way OpenUrl ends.
	Device::SetClipboard(Message());
	// The message holds spaces, quotes, a line break and a link of its own; unencoded they would
	// break up the query.
	const bool opened = Device::OpenUrl(CHAT_SHARE_URL "?text=" + Crypto::PercentEncode(Message()));
	CloudUI::Toast(opened ? "Messaggio pronto su WhatsApp (e copiato: incollalo dove vuoi)."
						  : "Messaggio copiato: incollalo dove vuoi.");
}

// The posters

/// Draws one and saves it; the result is for the player.
static std::string SavePoster(bool vertical, const std::string& stamp) {
	const Bytes png =
		InvitePoster::Render(vertical, QrLink(), CloudSession::ClientCode(), AppVersionGate::StarterCredits);
	return InvitePoster::Save(png,
							  std::string("Torvella_Invito_") + (vertical ? "storie_" : "quadrata_") + stamp + ".png");
}

static void SavePosters() {
	// One stamp for both files, so the names of a pair differ in "storie_" and "quadrata_" alone.
	const std::string stamp = Clock::LocalStamp();
	std::string result = SavePoster(false, stamp);
	// Saved() speaks of the latest attempt. The upright poster is tried once the square one has
	// gone through, and a failure of either leaves its own error text in the result. Being second,
	// the upright one is also the picture that stays behind for sharing.
	if (InvitePoster::Saved()) result = SavePoster(true, stamp);
	CloudUI::Toast(InvitePoster::Saved() ? result + " (formato Storie e quadrato)" : result, 5);
}
static void SharePoster() {
	const std::string saved = SavePoster(true, Clock::LocalStamp());
	// Share gives false both when the save failed and when the phone did not share. Saved() tells
	// the two apart, so after a failed save the player reads that error instead.
	if (!InvitePoster::Share(InviteAndEarnBanner::Message()))
		CloudUI::Toast(InvitePoster::Saved() ? "Condivisione non disponibile: la locandina è nella Galleria." : saved);
}

/// A poster that can't be drawn is neither saved nor spoken of.
static std::function<void()> Safely(void (*action)()) {
	// The function pointer is held by value, so the closure may outlive this call. Rendering
	// throws on an incomplete picture; the exception ends here in the log and does not reach the
	// code that handles the button.
	return [action] {
		try {
			action();
		} catch (const std::exception& error) {
			Log::Warning(std::string("[Locandina] ") + error.what());
		}
	};
}

void InviteAndEarnBanner::ShowQr() {
	constexpr int Order = 650, PixelsPerModule = 8;
	constexpr float CodeSize = 380; // canvas units
	const std::string code = CloudSession::ClientCode();
	if (code.empty()) return CloudUI::Toast(NoCode);
	// Made before the dialog, so that no half-filled overlay stays on screen if the encoder
	// throws. At 8 pixels a module, a code of 21 modules with its margin is (21 + 8) · 8 = 232
	// pixels wide.
	const TexturePtr picture = InvitePoster::QrTexture(QrLink(), PixelsPerModule);
	Node& dialog = CloudUI::Overlay("QR_Invito", Order);
	Node& card = CloudUI::CardAt(dialog, {.30f, .06f, .70f, .94f}).node();
	CloudUI::Txt(card, "Titolo", "INQUADRA PER SCARICARE", 28, {.05f, .87f, .95f, .97f}, TextAnchor::MiddleCentre,
				 FontStyle::Bold)
		.SetColour(CloudUI::Gold);
	Image& image = Image::Create("QR", &card, {1, 1, 1});
	image.SetTexture(picture);
	image.Transform().SetPlace({.5f, .52f}, {.5f, .52f}, Vec2(0), Vec2(CodeSize));
	CloudUI::Txt(card, "Codice", "Codice invito: " + code, 30, {.05f, .14f, .95f, .24f}, TextAnchor::MiddleCentre,
				 FontStyle::Bold);
	CloudUI::Txt(card, "Nota", "Chi si registra scrive questo codice nel campo \"invito\".", 18,
				 {.05f, .08f, .95f, .14f}, TextAnchor::MiddleCentre)
		.SetColour(AllodolaSim::AllodolaUI::DimText);
	CloudUI::Btn(card, "Salva", "SALVA LOCANDINA", {.03f, .01f, .36f, .075f}, CloudUI::Green, 17, Safely(SavePosters));
	CloudUI::Btn(card, "Condividi", "CONDIVIDI", {.38f, .01f, .68f, .075f}, CloudUI::Blue, 17, Safely(SharePoster));
	CloudUI::Btn(card, "Chiudi", "Chiudi", {.70f, .01f, .97f, .075f}, CloudUI::Grey, 17,
				 [at = Handle(&dialog)] { at->Destroy(); });
}

} // namespace Torvella::Cloud
