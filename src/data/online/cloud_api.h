#pragma once

#include <functional>
#include <string>

#include "engine/core/record.h"
#include "engine/core/routine.h"

/// Requests to the game's back end. Every online feature sends its requests through here.
namespace Torvella::Cloud {

/// Where the back end is: the resource "cloud_config", read once a run. Without it the online layer is off.
struct CloudConfig {
	std::string url;            // scheme and host, perhaps with a path
	std::string publishableKey; // goes with every request
	RECORD_FIELDS(url, publishableKey)

	static const CloudConfig* Load(); // null = off
	static bool Enabled() { return Load() != nullptr; }
	static void Forget(); // as at the start of the program
};

/// All are routines: run them by a component, or `co_await` them. Each calls `done` once, with an Italian error text
/// that is empty on success. Nothing is tried again.
namespace CloudApi {

/// The errors when the back end can't be reached or understood; all others are its refusals.
inline constexpr std::string_view NetError = "rete", Unreadable = "risposta del server non leggibile";
/// Once the player's session is no longer accepted.
inline constexpr std::string_view SessionOver = "sessione scaduta: riavvia il gioco e accedi";

using Replied = std::function<void(const std::string& body, const std::string& error)>;
using SignedIn = std::function<void(const std::string& error)>;
using SignedUp = std::function<void(const std::string& error, bool needsConfirmation)>;

/// `method` GET or POST, `path` from "/" on, `json` the body or empty for none, `withSession` whether the player's
/// access token goes along. See `CloudSession::EnsureFresh` before a request with it.
Engine::Routine Send(std::string method, std::string path, std::string json, bool withSession, Replied done,
					 int timeoutSeconds = 20);
/// A function of the back end's database, with the session.
Engine::Routine Rpc(std::string function, std::string json, Replied done);

Engine::Routine SignIn(std::string email, std::string password, SignedIn done);
Engine::Routine SignInCode(std::string code, std::string password, SignedIn done); // by customer code
Engine::Routine SignUp(std::string email, std::string password, std::string name, std::string inviteCode,
					   SignedUp done);
Engine::Routine Refresh(SignedIn done); // a new access token for the stored refresh token

/// What the player reads of a refusal with this body and HTTP status.
std::string ErrorText(std::string_view body, int64_t status);

} // namespace CloudApi

} // namespace Torvella::Cloud
