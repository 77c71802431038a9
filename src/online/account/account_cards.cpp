/*
 * Builds the cards that CloudAuthScreen shows on one shared overlay, each one replacing the last
 * through Card. The buttons check what was typed and then run the coroutines DoLogin, DoSignup or
 * Flow, which write their progress into the card's message line or bring up the next card. While
 * busy is set, the buttons for signing in, signing up and changing between those two cards do
 * nothing. The device guide stands apart on an overlay of its own.
 */
#include "data/online/cloud_session.h"
#include "engine/core/device.h"
#include "engine/core/text.h"
#include "engine/input/devices.h"
#include "online/account/cloud_auth_screen.h"
#include "online/web_page.h"
#include "ui_input/kits/cloud_ui.h"

/// The cards of the way in: what they show, and what they ask before anything is sent.
namespace Torvella::Cloud {

using namespace Engine;
using AllodolaSim::Area, AllodolaSim::FontStyle;
using AllodolaSim::AllodolaUI::Red;
namespace CloudUI = AllodolaSim::CloudUI;

static constexpr size_t ShortestPassword = 6, ShortestName = 2; // characters

// Makes the overlay on first use and again after Finish has destroyed it. The member card then
// points to the new, empty card, so the Show methods must call this before they add anything.
void CloudAuthScreen::Card(std::string_view title, std::string_view text) {
	constexpr int Order = 600;
	if (!overlay) overlay = CloudUI::Overlay("Accesso_Online", Order);
	// The first child stays, the rest go. With three children the loop destroys 2 and then 1;
	// going backwards, a removal can't shift those still to come.
	for (size_t i = overlay->Children().size(); i-- > 1;) overlay->Children()[i]->Destroy();
	card = CloudUI::CardAt(*overlay, {.18f, .08f, .82f, .92f}).node();
	CloudUI::Txt(*card, "Titolo", title, 32, {.06f, .86f, .94f, .97f}, TextAnchor::MiddleLeft, FontStyle::Bold)
		.SetColour(CloudUI::Gold);
	if (!text.empty()) CloudUI::Txt(*card, "Testo", text, 22, {.06f, .52f, .94f, .85f}, TextAnchor::UpperLeft);
}

void CloudAuthScreen::ShowBlocked(const AppVersionGate::Result& result) {
	Card(result.title, result.text);
	CloudUI::Btn(*card, "Azione", result.button, {.20f, .06f, .80f, .22f}, CloudUI::Green, 24,
				 [this, url = result.url] {
					 // Without an address, as during maintenance, the button runs the whole check
					 // again, and Flow replaces this card with its own.
					 if (url.empty())
						 Run(Flow());
					 else
						 OpenWebPage(url);
				 });
}

/// In a card's last field.
static void EnterPresses(Button& main, TextField& last) {
	// The end of editing alone doesn't say why it ended, so the typed keys are asked for either
	// Enter key. The click goes through the button and therefore through its busy check as well.
	const auto isEnter = [](const Input::TypedKey& key) { return key.name == "enter" || key.name == "numpadEnter"; };
	last.ended.Add([&main, isEnter](const std::string&) {
		if (std::ranges::any_of(Input::TypedKeys(), isEnter)) UiEvents::Click(main.node());
	});
}

void CloudAuthScreen::ShowLogin(std::string_view error) {
	Card("ACCEDI A TORVELLA", "");
	const Handle<TextField> user =
		CloudUI::Field(*card, "EmailCodice", "Email o Codice Cliente (TV-XXXX)", {.06f, .66f, .94f, .78f}, false, 24);
	const Handle<TextField> password =
		CloudUI::Field(*card, "Password", "Password", {.06f, .50f, .94f, .62f}, true, 24);
	const Handle<Text> message = CloudUI::Txt(*card, "Messaggio", error, 20, {.06f, .38f, .94f, .48f});
	message->SetColour(Red);
	// Copies the handles, because ShowLogin has long returned when the button is pressed.
	Button& signIn = CloudUI::Btn(*card, "Accedi", "ACCEDI", {.06f, .22f, .94f, .35f}, CloudUI::Green, 26, [=, this] {
		if (busy) return;
		const std::string name(Trim(user->Value()));
		// The name is trimmed, the password is left as typed: a space may belong to it. Its length
		// counts code points, not bytes, so five accented letters and a digit make 6.
		if (name.empty() || CodePointCount(password->Value()) < ShortestPassword)
			return message->SetText("Scrivi email (o codice) e password (almeno 6 caratteri).");
		Run(DoLogin(name, password->Value(), message));
	});
	EnterPresses(signIn, *password);
	CloudUI::Btn(*card, "Registrati", "Registrati / Usa Codice QR Invito", {.06f, .05f, .94f, .18f}, CloudUI::Blue, 22,
				 [this] {
					 // Stays on this card while a request runs, since DoLogin still reports into
					 // its message line.
					 if (!busy) ShowSignup("", "");
				 });
}

void CloudAuthScreen::ShowSignup(std::string_view error, std::string_view invite) {
	Card("NUOVO PILOTA", "");
	// Each field is .10 high and the bottoms lie .12 apart, which leaves a gap of .02: the name
	// fills .74 to .84, the email .62 to .72.
	const auto field = [this](std::string_view name, std::string_view hint, float bottom, int size, bool secret) {
		const Area area{.06f, bottom, .94f, bottom + .10f};
		return Handle<TextField>(CloudUI::Field(*card, name, hint, area, secret, size));
	};
	const auto name = field("Nome", "Nome pilota (si vede in Marketplace e sfide)", .74f, 24, false);
	const auto email = field("Email", "Email", .62f, 24, false);
	const auto password = field("Password", "Password (almeno 6 caratteri)", .50f, 24, true);
	const auto inviter =
		field("Invito", "Codice invito di chi ti ha invitato (dal QR o dal link, facoltativo)", .38f, 20, false);
	inviter->Set(invite);
	const Handle<Text> message = CloudUI::Txt(*card, "Messaggio", error, 20, {.06f, .27f, .94f, .37f});
	message->SetColour(Red);
	Button& create =
		CloudUI::Btn(*card, "Crea", "CREA ACCOUNT", {.06f, .12f, .62f, .24f}, CloudUI::Green, 24, [=, this] {
			if (busy) return;
			const std::string pilot(Trim(name->Value())), address(Trim(email->Value()));
			// Only a rough check before sending: " A " is one character after trimming and too
			// short, and an address merely needs an "@". What the back end refuses comes back
			// through DoSignup into the same message line.
			if (CodePointCount(pilot) < ShortestName || !Contains(address, "@") ||
				CodePointCount(password->Value()) < ShortestPassword)
				return message->SetText("Nome, email valida e password di almeno 6 caratteri.");
			Run(DoSignup(address, password->Value(), pilot, inviter->Value(), message));
		});
	EnterPresses(create, *inviter);
	CloudUI::Btn(*card, "Indietro", "Ho gia' un account", {.66f, .12f, .94f, .24f}, CloudUI::Grey, 20, [this] {
		if (!busy) ShowLogin("");
	});
	const std::string device = Device::IsAndroid() ? "ANDROID" : "PC WINDOWS";
	// The guide opens above this card, so what has been typed here is still there when it closes.
	CloudUI::Btn(*card, "Dispositivo", "Stai giocando su: " + device + "  ·  guida Android / PC",
				 {.06f, .015f, .94f, .105f}, CloudUI::Grey, 18, DeviceGuide);
}

void CloudAuthScreen::ShowConfirmation(const std::string& email) {
	Card("CONTROLLA LA TUA EMAIL",
		 "Ti abbiamo mandato un link di conferma a " + email + ". Aprilo, poi torna qui e accedi.");
	CloudUI::Btn(*card, "Accedi", "Ho confermato: accedi", {.15f, .06f, .85f, .22f}, CloudUI::Green, 24,
				 [this] { ShowLogin(""); });
}

// The reason must not be empty, because substr(1) throws on an empty string. AfterLogin keeps to
// this: it comes here only with a reason that ClosedTitle knows by its beginning. "account
// sospeso" is shown as "Account sospeso.".
void CloudAuthScreen::ShowClosedAccount(const std::string& title, const std::string& reason) {
	Card(title, Upper(reason.substr(0, 1)) + reason.substr(1) +
					".\nPer chiarimenti contatta l'amministratore del gruppo Telegram Torvella.");
	CloudUI::Btn(*card, "Esci", "Esci dall'account", {.20f, .06f, .80f, .22f}, CloudUI::Grey, 22, [this] {
		CloudSession::SignOut();
		ShowLogin("");
	});
}

// The guide

static constexpr std::string_view PcGuide =
	"<b>PC WINDOWS</b>\n"
	"1. Scarica Torvella_Windows dal link del gruppo Telegram.\n"
	"2. Estrai la cartella (tasto destro → Estrai tutto) e avvia Torvella_PC.exe.\n"
	"3. Tocca ACCEDI con la stessa email e password del telefono: ritrovi portafoglio, garage e motori.";
static constexpr std::string_view AndroidGuide =
	"<b>ANDROID</b>\n"
	"1. Scarica Torvella_Android.apk dal link del gruppo Telegram o dal codice QR di chi ti ha invitato.\n"
	"2. Se Android lo chiede, consenti l'installazione da questa origine e installa.\n"
	"3. Apri il gioco e tocca REGISTRATI, oppure ACCEDI se hai già un account sul PC.";

// Static and without use of the members overlay and card, so it can't disturb the card below. Its
// order of 640 puts it above their 600.
void CloudAuthScreen::DeviceGuide() {
	constexpr int Order = 640;
	Node& guide = CloudUI::Overlay("GuidaDispositivo", Order);
	Node& card = CloudUI::CardAt(guide, {.12f, .10f, .88f, .90f}).node();
	CloudUI::Txt(card, "Titolo", "SU QUALE DISPOSITIVO GIOCHI?", 30, {.04f, .88f, .96f, .97f}, TextAnchor::MiddleLeft,
				 FontStyle::Bold)
		.SetColour(CloudUI::Gold);
	Text& text = CloudUI::Txt(card, "Guida", Device::IsAndroid() ? AndroidGuide : PcGuide, 21, {.04f, .20f, .96f, .72f},
							  TextAnchor::UpperLeft);
	// The reference to the text holds as long as the button can be pressed, since both belong to
	// the same guide and go with it.
	CloudUI::Btn(card, "Android", "ANDROID", {.04f, .74f, .48f, .86f}, CloudUI::Green, 24,
				 [&text] { text.SetText(AndroidGuide); });
	CloudUI::Btn(card, "PC", "PC WINDOWS", {.52f, .74f, .96f, .86f}, CloudUI::Blue, 24,
				 [&text] { text.SetText(PcGuide); });
	CloudUI::Btn(card, "Chiudi", "Chiudi", {.30f, .01f, .70f, .09f}, CloudUI::Grey, 20,
				 [at = Handle(&guide)] { at->Destroy(); });
}

} // namespace Torvella::Cloud
