/*
 * Sends requests to the cloud back end and turns each outcome into a reply body and an error text,
 * where an empty error means success. The other calls build a path and a JSON body and go through
 * Send, and Report picks the error. Sign-in, sign-up and renewal hand a reply that brings a
 * session to CloudSession, which is also where MakeRequest finds the access token. Send heeds the
 * Offline and Ended flags there, and Refresh sets Ended once the session can't be renewed.
 */
#include "data/online/cloud_api.h"

#include "data/online/cloud_session.h"
#include "data/online/mini_json.h"
#include "engine/core/http.h"
#include "engine/core/json.h"
#include "engine/core/log.h"
#include "engine/core/resources.h"
#include "engine/core/text.h"

namespace Torvella::Cloud {

using namespace Engine;

namespace {

// A failed read is kept too: loaded with a null config means that the cloud isn't set up, and the
// resource isn't read again until CloudConfig::Forget.
struct LoadedConfig {
	bool loaded = false; // tried, at least
	std::shared_ptr<CloudConfig> config;
};
LoadedConfig& TheConfig() {
	static LoadedConfig config;
	return config;
}

std::shared_ptr<CloudConfig> ReadConfig() {
	const auto text = Resources::Text("cloud_config");
	if (!text) return nullptr;
	try {
		auto config = ReadJson<CloudConfig>(*text);
		// A config without a url or a key counts as none, so callers need to test only for null.
		return config && !config->url.empty() && !config->publishableKey.empty() ? config : nullptr;
	} catch (const JsonError& error) {
		Log::Warning(std::string("[Cloud] cloud_config.json non valido: ") + error.what());
		return nullptr;
	}
}

/// What the back end says, in lower case, and what the player reads.
// clang-format off
constexpr std::pair<std::string_view, std::string_view> KnownErrors[] = {
	{"invalid login credentials",   "email o password non corrette"},
	{"email not confirmed",         "email non ancora confermata: apri il link che ti abbiamo mandato"},
	{"user already registered",     "questa email e' gia' registrata: accedi"},
	{"password should be at least", "la password deve avere almeno 6 caratteri"},
	{"jwt expired",                 CloudApi::SessionOver},
	{"rate limit",                  "troppi tentativi: riprova fra qualche minuto"},
};
// clang-format on

/// The first of the keys that the refusal holds, even when its text is empty.
std::string ErrorMessage(const JsonValue& refusal) {
	for (const char* key : {"message", "error_description", "msg", "error"})
		if (const auto message = MiniJson::Str(refusal, key)) return *message;
	return "";
}

Http::Request MakeRequest(const CloudConfig& config, std::string method, const std::string& path, std::string json,
						  bool withSession, int timeoutSeconds) {
	// Drops trailing slashes, because the paths in use here start with one. For "host//" the last
	// other character is at index 3, so 4 characters are kept. If there is none, npos + 1 wraps to
	// 0 and the base is empty.
	const std::string base = config.url.substr(0, config.url.find_last_not_of('/') + 1);
	Http::Request request{.method = std::move(method), .url = base + path, .timeoutSeconds = float(timeoutSeconds)};
	request.headers.emplace_back("apikey", config.publishableKey);
	if (!json.empty()) request.headers.emplace_back("Content-Type", "application/json");
	if (withSession && !CloudSession::AccessToken.empty())
		request.headers.emplace_back("Authorization", "Bearer " + CloudSession::AccessToken);
	request.body = std::move(json);
	return request;
}

constexpr size_t LongestReply = 8 * 1024 * 1024; // bytes; reading tens of them would hold a frame up for seconds
/// Calls whose replies carry whole careers and scooters.
constexpr std::string_view LongCalls[] = {"/garage_saves", "/garage_sync_parts"};

bool TooLong(const std::string& reply, std::string_view path) {
	return reply.size() > LongestReply &&
		   std::ranges::none_of(LongCalls, [&](std::string_view call) { return Contains(path, call); });
}

constexpr std::string_view RenewalPath = "/auth/v1/token?grant_type=refresh_token";

/// The back end itself won't renew the session. What is no JSON comes from something on the way to it.
bool RefusesSession(const Http::Call& call, std::string_view path) {
	return path == RenewalPath && call.status >= 400 && call.status <= 403 &&
		   MiniJson::Parse(call.text).value_or(JsonValue{}).IsObject();
}

void Report(const Http::Call& call, std::string_view path, bool withSession, const CloudApi::Replied& done) {
	// The order counts: without a status there is no reply to judge, and an unreadable or
	// oversized one is dropped before its text is cleaned and parsed. Each way through calls done
	// once.
	if (call.outcome == Http::Outcome::Connection || call.status == 0) return done("", std::string(CloudApi::NetError));
	if (call.outcome == Http::Outcome::Data || TooLong(call.text, path))
		return done("", std::string(CloudApi::Unreadable));
	const std::string text = ValidUtf8(call.text);
	const bool succeeded = call.outcome == Http::Outcome::Success && call.status < 400;
	// Comes before ErrorText so that the caller gets exactly SessionOver, which Refresh compares
	// with.
	if ((withSession && call.status == 401) || RefusesSession(call, path))
		return done(text, std::string(CloudApi::SessionOver)); // whatever it says of it
	done(text, succeeded ? "" : CloudApi::ErrorText(text, call.status));
}

/// A request whose reply is a new session.
Routine SendForSession(std::string path, std::string json, CloudApi::SignedIn done) {
	// The lambda refers to done in this coroutine's frame. Awaiting Send keeps the frame alive
	// until the reply has been handed over; returning Send's routine without awaiting it would
	// leave the reference dangling.
	const CloudApi::Replied take = [&done](const std::string& body, const std::string& error) {
		done(error.empty() ? CloudSession::TakeSession(body) : error);
	};
	co_await CloudApi::Send("POST", std::move(path), std::move(json), false, take);
}

} // namespace

const CloudConfig* CloudConfig::Load() {
	LoadedConfig& state = TheConfig();
	if (!state.loaded) state = {true, ReadConfig()};
	return state.config.get();
}

// Releases the config, so pointers from an earlier Load must not be used any more.
void CloudConfig::Forget() { TheConfig() = {}; }

Routine CloudApi::Send(std::string method, std::string path, std::string json, bool withSession, Replied done,
					   int timeoutSeconds) {
	const CloudConfig* config = CloudConfig::Load();
	if (!config) {
		done("", "cloud non configurato");
		co_return;
	}
	// Fails at once and sends nothing. Ended wins over Offline, so a session that is over is
	// reported as such even without a network.
	if (withSession && (CloudSession::Offline || CloudSession::Ended)) {
		done("", std::string(CloudSession::Ended ? SessionOver : NetError));
		co_return;
	}
	// The path is copied and not moved, because Report needs it after the reply. The config isn't
	// used past this point, so it may be forgotten during the wait.
	const auto call =
		Http::Send(MakeRequest(*config, std::move(method), path, std::move(json), withSession, timeoutSeconds));
	co_await Http::Finished(call);
	// The clock was set back, or the back end has ended the session itself: `EnsureFresh` shall not wait for its time.
	if (withSession && call->status == 401) CloudSession::ExpiresUtc = 0;
	Report(*call, path, withSession, done);
}

Routine CloudApi::Rpc(std::string function, std::string json, Replied done) {
	// A call without arguments sends an empty object; with an empty string, MakeRequest would
	// leave out the Content-Type as well.
	return Send("POST", "/rest/v1/rpc/" + function, json.empty() ? "{}" : std::move(json), true, std::move(done));
}

Routine CloudApi::SignIn(std::string email, std::string password, SignedIn done) {
	return SendForSession("/auth/v1/token?grant_type=password",
						  "{\"email\":" + MiniJson::Q(email) + ",\"password\":" + MiniJson::Q(password) + "}",
						  std::move(done));
}

Routine CloudApi::SignInCode(std::string code, std::string password, SignedIn done) {
	return SendForSession("/functions/v1/login-code",
						  "{\"code\":" + MiniJson::Q(code) + ",\"password\":" + MiniJson::Q(password) + "}",
						  std::move(done));
}

Routine CloudApi::SignUp(std::string email, std::string password, std::string name, std::string inviteCode,
						 SignedUp done) {
	const std::string data =
		"{\"name\":" + MiniJson::Q(name) + ",\"ref\":" + MiniJson::Q(Upper(Trim(inviteCode))) + "}";
	// The flag is true only when the sign-up succeeds but its reply holds no access_token, so
	// there is no session to take yet. With a token, the error text is whatever TakeSession
	// returns.
	const Replied take = [&done](const std::string& body, const std::string& error) {
		if (!error.empty()) return done(error, false);
		const auto reply = MiniJson::Parse(body);
		if (reply && MiniJson::Has(*reply, "access_token")) return done(CloudSession::TakeSession(body), false);
		done("", true);
	};
	const std::string json =
		"{\"email\":" + MiniJson::Q(email) + ",\"password\":" + MiniJson::Q(password) + ",\"data\":" + data + "}";
	co_await Send("POST", "/auth/v1/signup", json, false, take);
}

Routine CloudApi::Refresh(SignedIn done) {
	const std::string token = CloudSession::RefreshToken();
	if (token.empty()) {
		done("nessuna sessione");
		co_return;
	}
	// Only SessionOver can end the session. After a network error or an unreadable reply it stays
	// open for another try.
	const SignedIn take = [&](const std::string& error) {
		// Renewals may overlap: another one may have brought a newer token.
		if (error == SessionOver && token == CloudSession::RefreshToken()) CloudSession::Ended = true;
		done(error);
	};
	const std::string json = "{\"refresh_token\":" + MiniJson::Q(token) + "}";
	// The path has to stay exactly RenewalPath, as RefusesSession compares the whole of it.
	co_await SendForSession(std::string(RenewalPath), json, take);
}

static constexpr size_t LongestMessage = 400; // bytes that a player is shown

std::string CloudApi::ErrorText(std::string_view body, int64_t status) {
	const std::string message = ErrorMessage(MiniJson::Parse(body).value_or(JsonValue{}));
	if (message.empty()) return "errore del server (" + std::to_string(status) + ")";
	const std::string lower = Lower(message);
	// The first match wins, so a more specific entry has to stand before a more general one.
	for (const auto& [part, text] : KnownErrors)
		if (Contains(lower, part)) return std::string(text);
	// The cut counts bytes and may fall inside a character, which is why the piece goes through
	// ValidUtf8.
	return message.size() > LongestMessage ? ValidUtf8(message.substr(0, LongestMessage)) + "…" : message;
}

} // namespace Torvella::Cloud
