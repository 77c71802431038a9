/*
 * Leads the player from the start of the program to a usable account or to offline play. Begin
 * creates a node that outlives scenes and runs Flow: version check, then renewal of the stored
 * session or the login card. Each successful sign-in passes through AfterLogin, which binds the
 * device, loads the profile and restores the garage. All ways into the game end in Finish, which
 * sets Ready before it raises OnReady.
 */
#include "online/account/cloud_auth_screen.h"

#include "data/online/cloud_api.h"
#include "data/online/cloud_session.h"
#include "data/online/mini_json.h"
#include "engine/core/device.h"
#include "engine/core/node.h"
#include "engine/core/text.h"
#include "online/cloud/garage_cloud_sync.h"
#include "online/reply.h"
#include "ui_input/kits/cloud_ui.h"

namespace Torvella::Cloud {

using namespace Engine;
using AllodolaSim::AllodolaUI::DimText, AllodolaSim::AllodolaUI::Red;
namespace CloudUI = AllodolaSim::CloudUI;

static constexpr std::string_view Connecting = "COLLEGAMENTO…";

bool CloudAuthScreen::Enabled() { return CloudConfig::Enabled(); }

void CloudAuthScreen::Begin() {
	if (I) return;
	if (!Enabled()) {
		// With no back end there is no component and OnReady stays silent, so callers must look at
		// Ready first.
		Ready = true;
		return;
	}
	Node& node = Node::Create("CloudAuth");
	node.KeepAcrossScenes();
	I = node.Add<CloudAuthScreen>();
	I->Run(I->Flow());
}

void CloudAuthScreen::Forget() {
	I = nullptr;
	Ready = false;
	OnReady.Clear();
}

// Expects a code that starts with "TV", as IsCustomerCode makes sure: without the dash, the first
// two characters are cut off unseen. "tv 12 34" becomes "TV1234", then "1234" behind the prefix;
// "TV" alone gives just "TV-".
std::string CloudAuthScreen::NormalizeCode(std::string_view text) {
	constexpr std::string_view Prefix = "TV-";
	const std::string code = Replace(Upper(Trim(text)), " ", "");
	if (code.starts_with(Prefix)) return code;
	return std::string(Prefix) + (code.size() > 2 ? code.substr(2) : "");
}

// The way in

static std::string ForPlayer(const std::string& error) {
	if (error == CloudApi::SessionOver) return "sessione scaduta"; // the card is where he signs in
	return error == CloudApi::NetError ? "Nessuna rete: collegati e riprova." : error;
}

Routine CloudAuthScreen::Flow() {
	Card(Connecting, "Controllo la versione e il tuo account.");
	AppVersionGate::Result gate;
	const auto take = [&gate](const AppVersionGate::Result& result) { gate = result; };
	co_await AppVersionGate::Check(take);
	if (gate.verdict == AppVersionGate::Verdict::Offline) {
		GoOffline();
		co_return;
	}
	if (gate.verdict == AppVersionGate::Verdict::Blocked) {
		ShowBlocked(gate);
		co_return;
	}
	// Without a stored token there is nothing to renew, so the player has to sign in.
	if (CloudSession::RefreshToken().empty()) {
		ShowLogin("");
		co_return;
	}

	std::string refusal;
	const CloudApi::SignedIn renewed = [&refusal](const std::string& error) { refusal = error; };
	co_await CloudApi::Refresh(renewed);
	// Only a failed connection lets the game start offline. An expired session is explained on the
	// login card; other refusals lead there without a message.
	if (refusal == CloudApi::NetError)
		GoOffline();
	else if (!refusal.empty())
		ShowLogin(refusal == CloudApi::SessionOver ? ForPlayer(refusal) : "");
	else
		co_await AfterLogin();
}

// The message line may have gone with its card by the time a request ends, hence the check of the
// handle.
static void Say(const Handle<Text>& message, std::string_view text, Colour colour) {
	if (!message) return;
	message->SetColour(colour);
	message->SetText(text);
}

/// "TV-…", or "TV…" where no "@" makes it an e-mail.
static bool IsCustomerCode(const std::string& user) {
	const std::string upper = Upper(user);
	return upper.starts_with("TV-") || (upper.starts_with("TV") && !Contains(user, "@"));
}

Routine CloudAuthScreen::DoLogin(std::string user, std::string password, Handle<Text> message) {
	busy = true;
	Say(message, "Accesso in corso…", DimText);
	std::string refusal;
	const CloudApi::SignedIn take = [&refusal](const std::string& error) { refusal = error; };
	if (IsCustomerCode(user))
		co_await CloudApi::SignInCode(NormalizeCode(user), password, take);
	else
		co_await CloudApi::SignIn(user, password, take);
	// Released before AfterLogin, which may show the login card again; with busy still set, its
	// buttons would do nothing.
	busy = false;
	if (refusal.empty())
		co_await AfterLogin();
	else
		Say(message, ForPlayer(refusal), Red);
}

Routine CloudAuthScreen::DoSignup(std::string email, std::string password, std::string name, std::string invite,
								  Handle<Text> message) {
	busy = true;
	Say(message, "Creo l'account…", DimText);
	std::string refusal;
	bool mustConfirm = false;
	const CloudApi::SignedUp take = [&](const std::string& error, bool needsConfirmation) {
		refusal = error;
		mustConfirm = needsConfirmation;
	};
	co_await CloudApi::SignUp(email, password, name, invite, take);
	busy = false;
	if (!refusal.empty())
		Say(message, ForPlayer(refusal), Red);
	else if (mustConfirm)
		ShowConfirmation(email);
	else
		co_await AfterLogin();
}

/// What the back end says when the account is closed to the player; no other refusal of a device stops the game.
static std::string ClosedTitle(const std::string& reason) {
	if (reason.starts_with("account sospeso")) return "ACCOUNT SOSPESO";
	if (reason.starts_with("account disattivato")) return "ACCOUNT DISATTIVATO";
	return "";
}

// Continues after sign-in, sign-up and a renewed session alike. One variable, refusal, carries the
// outcome through both requests: the profile is only loaded if binding raised no error, and the
// checks below serve for either.
Routine CloudAuthScreen::AfterLogin() {
	Card(Connecting, "Controllo il tuo account.");
	JsonValue bound;
	std::string refusal;
	const CloudApi::Replied take = [&](const std::string& body, const std::string& error) {
		refusal = error;
		bound = FirstOf(body);
	};
	const std::string device = "{\"p_device\":" + MiniJson::Q(CloudSession::DeviceId()) +
							   ",\"p_platform\":" + MiniJson::Q(Device::IsAndroid() ? "android" : "pc") + "}";
	co_await CloudApi::Rpc("bind_device", device, take);
	const std::string reason = Cut(MiniJson::Str(bound, "reason").value_or(""), 300);
	// A device that is turned down for another reason gets an empty title here and goes on to the
	// profile.
	const std::string closed = MiniJson::Bool(bound, "ok") ? "" : ClosedTitle(reason);
	if (refusal.empty() && !closed.empty()) {
		ShowClosedAccount(closed, reason);
		co_return;
	}

	if (refusal.empty()) {
		const auto read = [&refusal](const std::string& error) { refusal = error; };
		co_await CloudSession::RefreshProfile(read);
	}
	if (refusal == CloudApi::NetError) {
		GoOffline();
		co_return;
	}
	if (!refusal.empty()) {
		ShowLogin(ForPlayer(refusal));
		co_return;
	}
	// Before anything of this device replaces what the account has in the cloud.
	if (!GarageCloudSync::MayUpload()) co_await GarageCloudSync::RestoreMissingSlots();
	Finish();
}

void CloudAuthScreen::GoOffline() {
	// Set before Finish, so whoever listens to OnReady already finds the game offline.
	CloudSession::Offline = true;
	Finish();
	CloudUI::Toast(CloudSession::RefreshToken().empty()
					   ? "Senza rete: giochi senza account. Per Marketplace e sfide riavvia il gioco col collegamento."
					   : "Senza rete: giochi con l'ultimo accesso. Marketplace e sfide tornano col collegamento.");
}

void CloudAuthScreen::Finish() {
	if (overlay) overlay->Destroy();
	overlay = card = nullptr;
	// Ready keeps the event to a single time, even if Finish should run again.
	if (!Ready) {
		Ready = true;
		OnReady();
	}
	GarageCloudSync::StartAutoSync(*this);
}

} // namespace Torvella::Cloud
