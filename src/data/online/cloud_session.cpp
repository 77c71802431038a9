/*
 * Keeps the player's session and profile: the access token and the flags live in memory, the
 * refresh token in Secrets, the customer code, name and invite count in Preferences. A sign-in
 * reply goes through TakeSession, which fills the session; EnsureFresh later asks for a new access
 * token by the stored refresh token. RefreshProfile does that first, then requests the profile,
 * and TakeProfile hands it to SetProfile, which stores it and raises OnProfile. SignOut drops the
 * stored token too, while Forget clears memory alone.
 */
#include "data/online/cloud_session.h"

#include "data/online/cloud_api.h"
#include "data/online/mini_json.h"
#include "engine/core/clock.h"
#include "engine/core/crypto.h"
#include "engine/core/device.h"
#include "engine/core/preferences.h"

namespace Torvella::Cloud {

using namespace Engine;

static constexpr std::string_view RefreshKey = "TV.Cloud.Refresh", CodeKey = "TV.Cloud.Code", NameKey = "TV.Cloud.Name",
								  InvitedKey = "TV.Cloud.Invited", DeviceKey = "TV.Cloud.Dev",
								  MetKey = "TV.Cloud.Restored";
static constexpr std::string_view DefaultName = "Pilota";
static constexpr int64_t TicksPerSecond = 10'000'000;
static constexpr double ExpiryMarginS = 60;                 // a token is renewed this long before it ends
// The bound also keeps the sum in range: ten years are 315,360,000 s, about 3.2e15 ticks, and an
// int64_t holds about 9.2e18.
static constexpr double LongestSessionS = 10 * 365 * 86400; // whatever the back end says
static constexpr size_t ShortestDeviceId = 8;

std::string CloudSession::RefreshToken() { return Secrets::Get(RefreshKey); }
// An empty token removes the entry, since a stored refresh token is what counts as being signed
// in.
void CloudSession::SetRefreshToken(const std::string& token) {
	if (token.empty())
		Secrets::Delete(RefreshKey);
	else
		Secrets::Set(RefreshKey, token);
}
std::string CloudSession::ClientCode() { return Preferences::Text(CodeKey); }
std::string CloudSession::DisplayName() { return Preferences::Text(NameKey, DefaultName); }
int CloudSession::Invited() { return Preferences::Int(InvitedKey); }
std::string CloudSession::MetAccount() { return Preferences::Text(MetKey); }
void CloudSession::SetMetAccount(const std::string& userId) {
	Preferences::SetText(MetKey, userId);
	Preferences::Flush();
}

// Tries the device's own id, then the one stored earlier, and makes a new one last. The new id is
// stored so that later calls return the same; an id under eight characters counts as missing.
std::string CloudSession::DeviceId() {
	std::string id = Device::Id();
	if (id.size() >= ShortestDeviceId) return id;
	id = Preferences::Text(DeviceKey);
	if (id.size() >= ShortestDeviceId) return id;
	id = Crypto::Guid();
	Preferences::SetText(DeviceKey, id);
	Preferences::Flush();
	return id;
}

// Changes nothing until an access token is found, so a failed reply leaves the session as it was.
std::string CloudSession::TakeSession(const std::string& body) {
	const auto reply = MiniJson::Parse(body);
	if (!reply) return "risposta di accesso non leggibile";
	const std::string token = MiniJson::Str(*reply, "access_token").value_or("");
	if (token.empty()) return "accesso non riuscito";

	AccessToken = token;
	SetRefreshToken(MiniJson::Str(*reply, "refresh_token").value_or(""));
	// A lifetime of 3600 s gives an expiry 3540 s from now. A missing one reads as 0 and is raised
	// to 60, so the token counts as expired at once and the next EnsureFresh renews it.
	const double seconds = std::clamp(MiniJson::Num(*reply, "expires_in"), ExpiryMarginS, LongestSessionS);
	ExpiresUtc = Clock::UtcTicks() + int64_t((seconds - ExpiryMarginS) * TicksPerSecond);
	UserId = MiniJson::Str((*reply)["user"], "id").value_or("");
	Online = true;
	Offline = Ended = false;
	return "";
}

Routine CloudSession::EnsureFresh() {
	if (!AccessToken.empty() && Clock::UtcTicks() < ExpiresUtc) co_return;
	// Who plays offline comes back by the checks of the way in alone.
	if (Offline || Ended || RefreshToken().empty()) co_return;

	// An unreachable back end says nothing about the session, so the token and Online stay. With
	// any other error the access token goes, and a later EnsureFresh tries again.
	const CloudApi::SignedIn finish = [](const std::string& error) {
		if (error.empty() || error == CloudApi::NetError) return;
		AccessToken.clear();
		Online = false;
	};
	co_await CloudApi::Refresh(finish);
}

/// "" when the reply was read.
static std::string TakeProfile(const std::string& body) {
	const auto reply = MiniJson::Parse(body);
	if (!reply) return std::string(CloudApi::Unreadable);
	const auto rows = reply->Items(); // the back end's function may return a set of rows
	// Both {"credits":5} and [{"credits":5}] give 5. The reference points into `reply`, which must
	// outlive it.
	const JsonValue& profile = rows.empty() ? *reply : rows.front();
	if (!reply->IsList() && !reply->IsObject()) return std::string(CloudApi::Unreadable); // and no balance of 0 coins

	// These are set before SetProfile because it raises OnProfile, whose listeners should find the
	// whole profile renewed.
	CloudSession::WalletMigrated = MiniJson::Bool(profile, "wallet_migrated");
	CloudSession::TrophiesWeek = MiniJson::Long(profile, "trophies_week");
	CloudSession::DoubleTickets = MiniJson::Int(profile, "double_tickets");
	CloudSession::InvitedActive = MiniJson::Int(profile, "invited_active");
	CloudSession::DailyReady = MiniJson::Bool(profile, "daily_ready");
	CloudSession::SetProfile(MiniJson::Str(profile, "client_code").value_or(""), MiniJson::Str(profile, "display_name"),
							 MiniJson::Long(profile, "credits"), MiniJson::Int(profile, "invited"),
							 MiniJson::Str(profile, "bot_username").value_or(""));
	return "";
}

// EnsureFresh reports no error here: the request is made either way, and its own error reaches
// `done`.
Routine CloudSession::RefreshProfile(std::function<void(const std::string& error)> done) {
	co_await EnsureFresh();
	// Holding `done` by reference works because this routine waits for Rpc below, which keeps its
	// parameters alive.
	const CloudApi::Replied take = [&done](const std::string& body, const std::string& error) {
		const std::string result = error.empty() ? TakeProfile(body) : error;
		if (done) done(result);
	};
	co_await CloudApi::Rpc("me_profile", "", take);
}

void CloudSession::SetProfile(const std::string& code, const std::optional<std::string>& name, int64_t credits,
							  int invited, const std::string& bot) {
	Preferences::SetText(CodeKey, code);
	Preferences::SetText(NameKey, name.value_or(std::string(DefaultName)));
	Preferences::SetInt(InvitedKey, invited);
	Credits = credits;
	if (!bot.empty()) BotUsername = bot;
	Preferences::Flush();
	// Last, so that listeners read the new values from Preferences as well as from memory.
	OnProfile();
}

// The name, invite count, device id and met account stay stored. ExpiresUtc may stay too, as
// EnsureFresh looks at the empty access token first.
void CloudSession::SignOut() {
	AccessToken.clear();
	UserId.clear();
	Online = false;
	SetRefreshToken("");
	Preferences::Delete(CodeKey);
	Preferences::Flush();
}

// Raises no OnProfile and keeps its listeners. A stored refresh token survives, so EnsureFresh can
// begin the session anew.
void CloudSession::Forget() {
	AccessToken.clear();
	UserId.clear();
	ExpiresUtc = Credits = TrophiesWeek = 0;
	DoubleTickets = InvitedActive = 0;
	Online = Offline = Ended = WalletMigrated = DailyReady = false;
	BotUsername = CLOUD_BOT_USERNAME;
}

} // namespace Torvella::Cloud
