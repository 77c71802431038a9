#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "data/build_settings.h"
#include "engine/core/event.h"
#include "engine/core/routine.h"

/// The player's online account: signed in as long as a refresh token is stored. Access and refresh token are never
/// logged or shown.
namespace Torvella::Cloud::CloudSession {

// Of this run.
inline std::string AccessToken; // for requests; empty without a session
inline std::string UserId;
inline int64_t ExpiresUtc = 0; // ticks from which the access token counts as expired
inline bool Online = false;
inline bool Offline = false; // the game goes on without the back end until a session is begun or renewed
inline bool Ended = false;   // by the back end, which no longer renews it: only signing in helps

// The player's profile as last read.
inline int64_t Credits = 0; // coins
inline bool WalletMigrated = false;
inline int64_t TrophiesWeek = 0;
inline int DoubleTickets = 0, InvitedActive = 0;
inline bool DailyReady = false;                      // the daily bonus can be claimed
inline std::string BotUsername = CLOUD_BOT_USERNAME; // account of the messaging service that invitations point to
inline Engine::Event<> OnProfile;                    // after every change of the profile

// Kept from run to run.
std::string RefreshToken(); // empty = signed out
void SetRefreshToken(const std::string& token);
inline bool Connected() { return !Offline && !RefreshToken().empty(); } // signed in, and the back end is there
std::string ClientCode();                                               // customer code, also the invite code
std::string DisplayName();
int Invited();
std::string DeviceId(); // never empty
/// The account whose careers in the cloud this device met last: what lies here now may replace them, and no other's.
/// Empty when there is none, or when a career was lost here since.
std::string MetAccount();
void SetMetAccount(const std::string& userId);

/// Makes the reply to a sign-in the session. An Italian error text, empty on success.
std::string TakeSession(const std::string& body);
/// Renews an access token that is missing or expired, if it can: make the request afterwards and see.
Engine::Routine EnsureFresh();
/// `done` may be empty; it gets an error text, empty on success.
Engine::Routine RefreshProfile(std::function<void(const std::string& error)> done = {});
/// Without a name the player is "Pilota"; an empty `bot` leaves the account as it is.
void SetProfile(const std::string& code, const std::optional<std::string>& name, int64_t credits, int invited,
				const std::string& bot);
void SignOut();
void Forget(); // all but what is kept from run to run

} // namespace Torvella::Cloud::CloudSession
