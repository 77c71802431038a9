/*
 * Runs the online layer against a small web server on the same machine that replies with whatever
 * status and body the test sets. CloudConfig supplies address and key, CloudApi sends the request
 * and translates errors, and CloudSession keeps tokens and profile. Requests are routines, so
 * nothing goes on until Complete resumes them to the end. The session is static state shared
 * between tests, which is why the fixture forgets it afterwards. Tests set the answer first, then
 * run the request, then look at what the server received.
 */
#include "data/online/cloud_api.h"

#include <atomic>
#include <mutex>

#include "data/data_test.h"
#include "data/online/cloud_session.h"
#include "engine/core/clock.h"
#include "engine/core/device.h"
#include "engine/core/loop.h"
#include "engine/core/preferences.h"
#include "engine/core/resources.h"
#include "engine_core/loopback_server.h"

using namespace Torvella;
using namespace Torvella::Cloud;
using Engine::Routine;
using testing::ElementsAre;
namespace Files = Engine::Files;

namespace {

constexpr const char* Session =
	R"({"access_token":"ACCESS-1","refresh_token":"REFRESH-1","expires_in":3600,"user":{"id":"u1"}})";

/// A player's device and a back end that answers whatever the test wants.
class CloudTest : public DataTest {
protected:
	// The handler runs on the server's threads, so the reply and the list of requests are shared
	// with the test under the mutex.
	CloudTest() {
		Engine::Preferences::Reload();
		const auto answer = [this](const httplib::Request& request, httplib::Response& reply) {
			std::unique_lock lock(mutex);
			requests.push_back(request.method + " " + request.target + " " + request.body);
			headers = "type=" + request.get_header_value("Content-Type") +
					  " key=" + request.get_header_value("apikey") +
					  " auth=" + request.get_header_value("Authorization");
			reply.status = status;
			reply.set_content(body, "application/json");
			// Released before the wait: a silent handler that kept the lock would block the test
			// in Answer or TakeRequests.
			lock.unlock();
			while (silent) std::this_thread::sleep_for(std::chrono::milliseconds(5));
		};
		backEnd.server.Get(".*", answer);
		backEnd.server.Post(".*", answer);
		backEnd.Start();
		// The two slashes at the end are deliberate: requests are expected under /base/ with a
		// single one.
		Configure(backEnd.Url("/base//"));
	}
	~CloudTest() override {
		// Lets waiting handlers leave their loop before the server is taken down after this body.
		silent = false;
		CloudSession::Forget();
		CloudConfig::Forget();
		Engine::Resources::SetFolder("");
	}

	void Configure(const std::string& url) {
		Files::WriteWhole(folder / "content/cloud_config.json", R"({"url":")" + url + R"(","publishableKey":"KEY"})");
		Engine::Resources::SetFolder(folder / "content");
		// The configuration is remembered once read, so a new file counts only after Forget.
		CloudConfig::Forget();
	}
	void Answer(int newStatus, std::string newBody) {
		const std::lock_guard lock(mutex);
		status = newStatus;
		body = std::move(newBody);
	}
	// Empties the list as well, so the next call reports only what came in since.
	std::vector<std::string> TakeRequests() {
		const std::lock_guard lock(mutex);
		return std::exchange(requests, {});
	}

	// Resumes the routine until it reports its end. The engine loop gets a frame in between, as it
	// would in the running game, and the short sleep leaves the server time to answer.
	static void Complete(Routine routine) {
		while (routine.Resume()) {
			std::this_thread::sleep_for(std::chrono::milliseconds(1));
			Engine::Loop::Frame(0.001, false);
		}
	}
	/// Completes the request and gives its result: "ok" and the reply, or the error.
	std::string Result(const std::function<Routine(CloudApi::Replied)>& request) {
		std::vector<std::string> results;
		Complete(request([&](const std::string& reply, const std::string& error) {
			results.push_back(error.empty() ? "ok " + reply : error);
		}));
		// A request must report exactly once. No report or several come out as a text like "0
		// answers", which matches no expected result.
		return results.size() == 1 ? results[0] : std::to_string(results.size()) + " answers";
	}
	std::string Call(int timeoutSeconds = 20) {
		return Result([&](auto done) { return CloudApi::Send("GET", "/x?id=eq.1", "", false, done, timeoutSeconds); });
	}
	static std::string SignIn() {
		// Stays "?" if the routine ends without reporting, since an empty text already stands for
		// success.
		std::string result = "?";
		Complete(CloudApi::SignIn("a@b.it", "pass\"word", [&](const std::string& error) { result = error; }));
		return result;
	}
	static std::string ReadProfile() {
		std::string result = "?";
		Complete(CloudSession::RefreshProfile([&](const std::string& error) { result = error; }));
		return result;
	}

	// Read by the test without the mutex, so look at it only after the request has completed.
	std::string headers; // of the last request
	// Atomic because handlers read it without the mutex while the test changes it.
	std::atomic<bool> silent = false;

private:
	std::mutex mutex;
	int status = 200;
	std::string body;
	std::vector<std::string> requests;
	// Declared last and so destroyed first: its handlers use the members above, which must outlive
	// them.
	Loopback<httplib::Server> backEnd;
};

} // namespace

TEST_F(CloudTest, RequestsHoldWhatTheBackEndExpects) {
	Answer(200, "");
	EXPECT_EQ(Call(), "ok ");
	EXPECT_EQ(headers, "type= key=KEY auth=");
	EXPECT_THAT(TakeRequests(), ElementsAre("GET /base/x?id=eq.1 "));

	CloudSession::AccessToken = "TOKEN";
	// Empty arguments still go out as the JSON object {}, with the type and the token that a plain
	// Call leaves off.
	EXPECT_EQ(Result([](auto done) { return CloudApi::Rpc("me_profile", "", done); }), "ok ");
	EXPECT_EQ(headers, "type=application/json key=KEY auth=Bearer TOKEN");
	EXPECT_THAT(TakeRequests(), ElementsAre("POST /base/rest/v1/rpc/me_profile {}"));
	Call();
	EXPECT_EQ(headers, "type= key=KEY auth=") << "the token goes only where it is asked for";
}

TEST_F(CloudTest, RefusalsAreExplainedToThePlayer) {
	// Known messages are matched regardless of case and translated; others are shown as they came.
	// A null message gives way to error_description, but an empty one does not lead on to the
	// error field and ends in the general text with the status, as does a body that is no JSON.
	const struct {
		int status;
		const char *body, *result;
	} cases[] = {
		{200, "{\"a\":1}", "ok {\"a\":1}"},
		{400, "{\"message\":\"INVALID Login Credentials\"}", "email o password non corrette"},
		{401, "{\"message\":null,\"error_description\":\"JWT expired\"}",
		 "sessione scaduta: riavvia il gioco e accedi"},
		{409, "{\"msg\":\"Hai già venduto questo pezzo\"}", "Hai già venduto questo pezzo"},
		{400, "{\"message\":\"\",\"error\":\"x\"}", "errore del server (400)"},
		{502, "<html>", "errore del server (502)"},
		{500, "", "errore del server (500)"},
	};
	for (const auto& [status, body, result] : cases) {
		Answer(status, body);
		EXPECT_EQ(Call(), result);
	}
}

TEST_F(CloudTest, OnlyCareersAndScootersMayBeLong) {
	// One byte above 8 MiB, so an ordinary call has to refuse it while the garage call still
	// accepts it.
	Answer(200, std::string(8 * 1024 * 1024 + 1, ' '));
	const auto isRefused = [&](const char* function) {
		return Result([&](auto done) { return CloudApi::Rpc(function, "", done); }) ==
			   "risposta del server non leggibile";
	};
	EXPECT_TRUE(isRefused("mp_list"));
	EXPECT_FALSE(isRefused("garage_sync_parts"));
}

TEST_F(CloudTest, ABackEndThatDoesNotAnswerIsNoNetwork) {
	silent = true;
	// The server holds its reply back, and the limit of one second keeps the test short. A refused
	// connection, tried next, must give the player the same text.
	EXPECT_EQ(Call(1), CloudApi::NetError);
	silent = false;
	Configure("http://127.0.0.1:1");
	EXPECT_EQ(Call(), CloudApi::NetError);
}

TEST_F(CloudTest, WithoutConfigurationTheOnlineLayerIsOff) {
	// An empty file, one without a key, a broken one and one with a number for the address: all
	// four turn the layer off before a request goes out.
	for (const char* config : {"", "{\"url\":\"http://127.0.0.1\"}", "{\"publishableKey\":\"SECRET", "{\"url\":5}"}) {
		Files::WriteWhole(folder / "content/cloud_config.json", std::string_view(config));
		CloudConfig::Forget();
		EXPECT_EQ(Call(), "cloud non configurato");
	}
	EXPECT_THAT(log, ElementsAre(testing::StartsWith("[Cloud] cloud_config.json non valido: "), testing::_));
	// The broken file contains a key, so the log may name the error but must not quote the text.
	EXPECT_THAT(log, testing::Not(testing::Contains(testing::HasSubstr("SECRET"))));
	EXPECT_THAT(TakeRequests(), ElementsAre());
}

TEST_F(CloudTest, SigningInStartsASession) {
	Answer(200, Session);
	// Set beforehand to show that signing in clears it.
	CloudSession::Offline = true;
	EXPECT_EQ(SignIn(), "");
	EXPECT_THAT(
		TakeRequests(),
		ElementsAre(R"(POST /base/auth/v1/token?grant_type=password {"email":"a@b.it","password":"pass\"word"})"));
	EXPECT_EQ(CloudSession::AccessToken, "ACCESS-1");
	EXPECT_EQ(CloudSession::RefreshToken(), "REFRESH-1");
	EXPECT_EQ(CloudSession::UserId, "u1");
	EXPECT_TRUE(CloudSession::Online);
	EXPECT_FALSE(CloudSession::Offline);
	// The clock counts 10,000,000 ticks a second. Of the 3600 seconds granted 3540 remain, so a
	// token counts as expired one minute early and is not used up to its last moment.
	EXPECT_NEAR(double(CloudSession::ExpiresUtc - Engine::Clock::UtcTicks()) / 1e7, 3540, 30);

	for (const char* bad : {"{\"access_token\":\"\"}", "[]", "{\"access_token\":"}) {
		Answer(200, bad);
		EXPECT_NE(SignIn(), "");
		EXPECT_EQ(CloudSession::RefreshToken(), "REFRESH-1") << "the session before stays";
	}
}

TEST_F(CloudTest, TokensStandInNoPlainFileAndNoLogLine) {
	Answer(200, Session);
	ASSERT_EQ(SignIn(), "");
	Answer(200, "{\"access_token\":\"ACCESS-2\""); // broken
	SignIn();
	// This error reply contains tokens, so logging the body of a refused request would show up
	// below.
	Answer(500, Session);
	ReadProfile();
	const auto secret = testing::ContainsRegex("ACCESS-|REFRESH-|pass.*word|KEY");
	EXPECT_THAT(log, testing::Not(testing::Contains(secret)));
	// Looks through the files directly in the test's folder, where a token saved as plain text
	// would be found.
	for (const auto& entry : std::filesystem::directory_iterator(folder.path)) {
		if (entry.is_directory()) continue; // the test's own content
		EXPECT_THAT(Files::ReadText(entry.path()), testing::Not(secret)) << entry.path();
	}
}

TEST_F(CloudTest, AnExpiredTokenIsRenewed) {
	Complete(CloudSession::EnsureFresh());
	EXPECT_THAT(TakeRequests(), ElementsAre()) << "nobody is signed in";

	CloudSession::SetRefreshToken("OLD");
	// 30 seconds are less than the minute taken off, so this token is due again at once and the
	// third EnsureFresh really tries to renew it.
	Answer(200, R"({"access_token":"SHORT","refresh_token":"NEW","expires_in":30})");
	Complete(CloudSession::EnsureFresh());
	EXPECT_THAT(TakeRequests(),
				ElementsAre(R"(POST /base/auth/v1/token?grant_type=refresh_token {"refresh_token":"OLD"})"));
	EXPECT_EQ(CloudSession::AccessToken, "SHORT");

	Configure("http://127.0.0.1:1");
	Complete(CloudSession::EnsureFresh());
	EXPECT_EQ(CloudSession::AccessToken, "SHORT") << "without a network everything stays";
}

TEST_F(CloudTest, ARefusedRenewalEndsTheSessionButNotTheSignIn) {
	CloudSession::SetRefreshToken("OLD");
	CloudSession::AccessToken = "EXPIRED";
	CloudSession::Online = true;
	Answer(400, "{}");
	Complete(CloudSession::EnsureFresh());
	EXPECT_EQ(CloudSession::AccessToken, "");
	EXPECT_FALSE(CloudSession::Online);
	// The refresh token stays in place; what stops further attempts is the Ended flag, checked in
	// the next test.
	EXPECT_EQ(CloudSession::RefreshToken(), "OLD");
}

TEST_F(CloudTest, OnlyTheBackEndItselfEndsASession) {
	// A session ends on 400, 401 or 403, and only if the body is JSON. A page of HTML, a missing
	// address, a rate limit or a server error says nothing about the token, so it is kept and
	// tried again.
	const struct {
		int status;
		const char* body;
		bool ends;
	} cases[] = {
		{400, "{\"message\":\"Invalid Refresh Token\"}", true},
		{401, "{}", true},
		{403, "{}", true},
		{403, "<html>", false},
		{404, "{}", false},
		{429, "{\"message\":\"rate limit\"}", false},
		{502, "{}", false},
		{200, "<html>", false},
	};
	for (const auto& [status, body, ends] : cases) {
		SCOPED_TRACE(std::to_string(status) + body);
		CloudSession::Forget();
		CloudSession::SetRefreshToken("OLD");
		Answer(status, body);
		Complete(CloudSession::EnsureFresh());
		EXPECT_EQ(CloudSession::Ended, ends);
		// Throws away the first attempt, so the count below concerns the second alone: none once
		// the session has ended, otherwise one.
		TakeRequests();
		Complete(CloudSession::EnsureFresh());
		EXPECT_EQ(TakeRequests().size(), ends ? 0u : 1u);
	}
	Answer(200, Session);
	CloudSession::Ended = true;
	EXPECT_EQ(SignIn(), "");
	EXPECT_FALSE(CloudSession::Ended);
}

TEST_F(CloudTest, SigningUpMayNeedAConfirmation) {
	std::string result;
	const auto signUp = [&] {
		// The invitation code is entered with blanks, a line break and small letters, and must be
		// sent as TV-AB1.
		Complete(CloudApi::SignUp("a@b.it", "p", "Ciccio", " tv-ab1\n", [&](const std::string& error, bool confirm) {
			result = error + (confirm ? "to confirm" : "");
		}));
		return result;
	};
	// A reply without tokens means the address has yet to be confirmed, so no session begins. The
	// full reply further down signs the player in directly.
	Answer(200, "{\"id\":\"u1\"}");
	EXPECT_EQ(signUp(), "to confirm");
	EXPECT_EQ(CloudSession::RefreshToken(), "");
	EXPECT_THAT(
		TakeRequests(),
		ElementsAre(
			R"(POST /base/auth/v1/signup {"email":"a@b.it","password":"p","data":{"name":"Ciccio","ref":"TV-AB1"}})"));
	Answer(200, Session);
	EXPECT_EQ(signUp(), "");
	EXPECT_EQ(CloudSession::RefreshToken(), "REFRESH-1");
	Answer(422, "{\"msg\":\"User already registered\"}");
	EXPECT_EQ(signUp(), "questa email e' gia' registrata: accedi");
}

TEST_F(CloudTest, TheProfileIsReadFromARowOrAnObject) {
	int heard = 0;
	const Engine::Subscription subscription(CloudSession::OnProfile, [&] { ++heard; });
	const std::string botAtStart = CloudSession::BotUsername;
	// The credits exceed 32 bits, and their fraction is cut off, not rounded: 5000000000.9 becomes
	// 5000000000.
	Answer(200, R"([{"client_code":"TV-1","display_name":"Ciccio","credits":5000000000.9,"invited":3,"trophies_week":4,
		"double_tickets":1,"invited_active":2,"daily_ready":true,"wallet_migrated":true,"bot_username":"bot"}])");
	EXPECT_EQ(ReadProfile(), "");
	EXPECT_EQ(CloudSession::ClientCode(), "TV-1");
	EXPECT_EQ(CloudSession::DisplayName(), "Ciccio");
	EXPECT_EQ(CloudSession::Credits, 5000000000);
	EXPECT_EQ(CloudSession::Invited(), 3);
	EXPECT_EQ(CloudSession::TrophiesWeek + CloudSession::DoubleTickets + CloudSession::InvitedActive, 7);
	EXPECT_TRUE(CloudSession::DailyReady && CloudSession::WalletMigrated);
	EXPECT_EQ(CloudSession::BotUsername, "bot");

	// A broken reply is reported as an error, changes nothing and is not announced, so heard stays
	// at 1.
	Answer(200, "[{\"credits\":");
	EXPECT_NE(ReadProfile(), "");
	EXPECT_EQ(CloudSession::Credits, 5000000000);
	EXPECT_EQ(heard, 1);

	// An empty list is a valid reply: name and credits go back to their defaults, but the bot name
	// already known is kept.
	Answer(200, "[]");
	EXPECT_EQ(ReadProfile(), "");
	EXPECT_EQ(CloudSession::DisplayName(), "Pilota");
	EXPECT_EQ(CloudSession::Credits, 0);
	EXPECT_EQ(CloudSession::BotUsername, "bot");
}

TEST_F(CloudTest, SigningOutForgetsTheAccount) {
	Answer(200, Session);
	SignIn();
	CloudSession::SetProfile("TV-1", "Ciccio", 5, 0, "");
	CloudSession::SignOut();
	// Joined into one text, the three values are empty only if each of them is.
	EXPECT_EQ(CloudSession::RefreshToken() + CloudSession::AccessToken + CloudSession::ClientCode(), "");
	EXPECT_EQ(CloudSession::DisplayName(), "Ciccio");
	TakeRequests();
	// Without a refresh token there is nothing to renew, so no request goes out.
	Complete(CloudSession::EnsureFresh());
	EXPECT_THAT(TakeRequests(), ElementsAre());
}

TEST_F(CloudTest, EveryDeviceHasAnIdentifier) {
	// The identifier is shared by the whole run, so it is kept here and put back at the end.
	const std::string id = Engine::Device::Id();
	Engine::Device::SetId("12345678");
	EXPECT_EQ(CloudSession::DeviceId(), "12345678");
	// Not usable as an identifier, so one of 32 characters is made instead. It has to be saved, or
	// the reload below would lead to a different one.
	Engine::Device::SetId("n/a");
	const std::string made = CloudSession::DeviceId();
	EXPECT_EQ(made.size(), 32u);
	Engine::Preferences::Reload();
	EXPECT_EQ(CloudSession::DeviceId(), made);
	Engine::Device::SetId(id);
}
