#include "support/backend/back_end.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <random>
#include <thread>

#include <httplib.h>

#include "engine/core/files.h"

namespace Torvella::Tests {

using namespace Online;

static constexpr const char* PublicKey = "test";
static constexpr std::chrono::milliseconds LateBy{30}; // some frames of a test

struct BackEnd::State {
	std::mutex mutex;
	World world;
	std::map<std::string, std::string> published; // files of the update host
	struct Seen {
		int count = 0;
		std::string body;
	};
	std::map<std::string, Seen> seen;

	struct Planned {
		std::string call;
		Fault fault;
		int times;
	};
	std::deque<Planned> faults;
	std::mt19937 random;
	double chance = 0;
	std::optional<std::string> constantAnswer;
	int stalls = 0; // counts `Resume`: a stalled reply waits for the next
	std::condition_variable resumed;

	httplib::Server server;
	std::thread thread;
	int port = 0;

	void Answer(const httplib::Request& request, httplib::Response& reply);
	std::optional<Fault> NextFault(const std::string& call);
	Json Perform(const httplib::Request& request, const std::string& call);
	Account& Caller(const httplib::Request& request);
	Json Auth(const std::string& call, const httplib::Request& request, const Json& body);
	Json SignUp(const Json& body);
	Json Table(const std::string& table, const httplib::Request& request);
	Json StorePhoto(const httplib::Request& request);
};

/// The function's name: the last part of the path.
static std::string CallOf(const std::string& path) { return path.substr(path.rfind('/') + 1); }

static void Cut(httplib::Response& reply) { // headers that promise more than comes
	// Announces 1000 bytes and then gives up at once, so the client meets a broken transfer and
	// not an empty reply.
	reply.set_content_provider(1000, "application/json", [](size_t, size_t, httplib::DataSink&) { return false; });
}

// Faults

std::optional<BackEnd::Fault> BackEnd::State::NextFault(const std::string& call) {
	// Planned faults go before random ones, the earliest first. After `Fail("", Fault::Cut)` and
	// `Fail("mp_buy", Fault::Late)`, the first `mp_buy` is cut and the second one is late.
	for (auto planned = faults.begin(); planned != faults.end(); ++planned) {
		if (!planned->call.empty() && planned->call != call) continue;
		// Copied first, because `erase` ends the life of the entry. With `times` at 2 the first
		// use leaves 1 and the second removes it; 0 still gives one fault.
		const Fault fault = planned->fault;
		if (--planned->times <= 0) faults.erase(planned);
		return fault;
	}
	// At chance 0 no number is drawn. With 0.25 about a quarter of the draws fall below it and
	// bring a fault. The mutex must be held, since the generator is shared.
	if (chance <= 0 || double(random()) / std::mt19937::max() >= chance) return {};
	// `LoseReply` stands twice, so it makes up two fifths of the random faults. None of these
	// needs `Resume` to end, so a random run cannot hang on one.
	constexpr Fault Choice[] = {Fault::Cut, Fault::LoseReply, Fault::LoseReply, Fault::Double, Fault::Late};
	return Choice[random() % std::size(Choice)];
}

void BackEnd::State::Answer(const httplib::Request& request, httplib::Response& reply) {
	const std::string call = CallOf(request.path);
	std::unique_lock lock(mutex);
	++seen[call].count;
	seen[call].body = request.body;
	// Comes before `NextFault`, so planned faults are not used up while the fixed answer stands.
	if (constantAnswer) return reply.set_content(*constantAnswer, "application/json");
	const std::optional<Fault> fault = NextFault(call);
	if (fault == Fault::Cut) return Cut(reply);
	// Compares with the count at this request's start, so one `Resume` frees the requests that
	// wait now but not those that stall later. It also sends false wake-ups back to waiting.
	const auto isResumed = [this, before = stalls] { return stalls != before; };
	// The wait gives up the mutex, otherwise `Resume` could never take it. Afterwards the call
	// goes on and is carried out as usual.
	if (fault == Fault::Stall) resumed.wait(lock, isResumed);
	try {
		if (fault == Fault::Refuse) throw Refusal("", 500);
		if (fault == Fault::Expired) throw Refusal("JWT expired", 401);
		if (request.get_header_value("apikey") != PublicKey) throw Refusal("No API key found in request", 401);
		Json result = Perform(request, call);
		// The second run sees the changes of the first, and its outcome is the reply: a doubled
		// `duel_cancel` cancels the room and then answers 409.
		if (fault == Fault::Double) result = Perform(request, call);
		if (fault == Fault::Late) resumed.wait_for(lock, LateBy, isResumed);
		if (fault == Fault::Hold) resumed.wait(lock, isResumed);
		// The work is done by now. A call that `Perform` refuses never gets here, so its refusal
		// reaches the game even under this fault.
		if (fault == Fault::LoseReply) return Cut(reply);
		if (fault == Fault::AsList) result = Json::array({result});
		reply.set_content(fault == Fault::NoJson  ? "<html>502</html>"
						  : fault == Fault::Empty ? ""
												  : result.dump(-1, ' ', false, Json::error_handler_t::replace),
						  "application/json");
	} catch (const Refusal& refusal) {
		reply.status = refusal.status;
		reply.set_content(Json{{"message", refusal.what()}}.dump(), "application/json");
	} catch (const Json::exception& error) {
		reply.status = 400;
		reply.set_content(Json{{"message", error.what()}}.dump(), "application/json");
	}
}

// Calls

Account& BackEnd::State::Caller(const httplib::Request& request) {
	constexpr std::string_view Bearer = "Bearer ";
	const std::string header = request.get_header_value("Authorization");
	if (!header.starts_with(Bearer)) throw Refusal("accesso richiesto", 401);
	const auto session = world.sessions.find(header.substr(Bearer.size()));
	// An unknown token and one that has run out get the same answer. A session with `until` 1000
	// still holds at 1000 and is refused after that.
	if (session == world.sessions.end() || session->second.until < world.Now()) throw Refusal("JWT expired", 401);
	return world.AccountNamed(session->second.account);
}

Json BackEnd::State::Perform(const httplib::Request& request, const std::string& call) {
	// Must come before the parsing below, since a photo's body is raw bytes and not JSON.
	if (request.path.starts_with("/storage/v1/object/")) return StorePhoto(request);
	if (request.method == "GET") return Table(call, request);
	const Json body = Json::parse(request.body);
	if (request.path.starts_with("/auth/") || call == "login-code") return Auth(call, request, body);
	// `Caller` runs only once the name is found: without a session a known function gives 401, an
	// unknown one 404.
	for (const auto* calls : {&AccountCalls(), &MarketCalls(), &DuelCalls()})
		if (const auto found = calls->find(call); found != calls->end())
			return found->second(world, Caller(request), body);
	throw Refusal("Could not find the function " + call, 404);
}

Json BackEnd::State::SignUp(const Json& body) {
	const std::string email = Text(body, "email"), password = Text(body, "password");
	if (world.FindAccount(email)) throw Refusal("User already registered", 422);
	if (password.size() < 6) throw Refusal("Password should be at least 6 characters", 422);
	Account account{.id = world.NewId(), .email = email, .password = password};
	account.name = Text(body["data"], "name");
	account.code = world.NewCode("TV-");
	account.confirmed = !world.confirmByEmail;
	// Starter credits go to the newcomer, and only if `ref` finds an inviter. The new account is
	// not stored yet, so it cannot be found as its own inviter.
	if (Account* inviter = world.FindAccount(Text(body["data"], "ref"))) {
		++inviter->invited;
		account.credits = int64_t(Amount(world.config, "starter_credits"));
	}
	world.accounts[account.id] = account;
	return account.confirmed ? world.OpenSession(account) : Json::object();
}

Json BackEnd::State::Auth(const std::string& call, const httplib::Request& request, const Json& body) {
	if (call == "signup") return SignUp(body);
	if (request.get_param_value("grant_type") == "refresh_token") {
		const auto token = world.refreshTokens.find(Text(body, "refresh_token"));
		if (token == world.refreshTokens.end()) throw Refusal("Invalid Refresh Token");
		return world.OpenSession(world.AccountNamed(token->second));
	}
	const Account* account = world.FindAccount(Text(body, call == "login-code" ? "code" : "email"));
	if (!account || account->password != Text(body, "password")) throw Refusal("Invalid login credentials");
	if (!account->confirmed) throw Refusal("Email not confirmed");
	return world.OpenSession(*account);
}

Json BackEnd::State::Table(const std::string& table, const httplib::Request& request) {
	if (table == "app_config") return world.config.is_null() ? Json::array() : Json::array({world.config});
	const Account& caller = Caller(request);
	Json rows = Json::array();
	if (table == "garage_saves") {
		for (const auto& [slot, save] : caller.saves) rows.push_back(save);
	} else if (table == "garage_parts") {
		for (const auto& [uid, part] : caller.parts)
			if (part.locked.empty() && part.block.empty())
				rows.push_back({{"id", uid},
								{"display_name", Text(part.sent, "name")},
								{"wear_pct", Amount(part.sent, "wear")},
								{"dremel_mode", Text(part.sent, "dremel")},
								{"condition", Text(part.sent, "condition")},
								{"category", Text(part.sent, "category")}});
	} else {
		throw Refusal("Could not find the table " + table, 404);
	}
	return rows;
}

Json BackEnd::State::StorePhoto(const httplib::Request& request) {
	const std::string folder = "/storage/v1/object/listing-photos/" + Caller(request).id + "/";
	if (!request.path.starts_with(folder)) throw Refusal("cartella di un altro", 403);
	// The key is what the public route captures: a photo sent to
	// /storage/v1/object/listing-photos/7/a.png is kept as `listing-photos/7/a.png` and read back
	// below /storage/v1/object/public/.
	world.photos[request.path.substr(std::string_view("/storage/v1/object/").size())] = request.body;
	return {{"Key", request.path}};
}

// The server

BackEnd::BackEnd(int port) : state(std::make_unique<State>()) {
	State& self = *state;
	// httplib tries routes in the order they are added, so this one and the photos must stand
	// before the catch-all `.*`.
	self.server.Get("/updates/(.*)", [&self](const httplib::Request& request, httplib::Response& reply) {
		const std::lock_guard lock(self.mutex);
		const auto file = self.published.find(request.matches[1]);
		++self.seen[request.matches[1]].count;
		if (file == self.published.end()) return void(reply.status = 404);
		const std::optional<Fault> fault = self.NextFault(file->first);
		// Reading a file changes nothing, so both faults look alike here. Other faults are used
		// up, but the file is served in full.
		if (fault == Fault::Cut || fault == Fault::LoseReply) return Cut(reply);
		reply.set_content(file->second, "application/octet-stream");
	});
	self.server.Get("/storage/v1/object/public/(.*)",
					[&self](const httplib::Request& request, httplib::Response& reply) {
						const std::lock_guard lock(self.mutex);
						const auto photo = self.world.photos.find(request.matches[1]);
						if (photo == self.world.photos.end()) return void(reply.status = 404);
						reply.set_content(photo->second, "image/png");
					});
	const auto answer = [&self](const httplib::Request& request, httplib::Response& reply) {
		self.Answer(request, reply);
	};
	self.server.Get(".*", answer);
	self.server.Post(".*", answer);
	self.server.set_keep_alive_max_count(1); // or the end would wait for the game to hang up
	// s. A game that is loading connects, and sends its request between two later frames. A test, which ends the back
	// end, would wait as long for requests that the game has given up.
	self.server.set_keep_alive_timeout(port ? 60 : 1);
	self.server.set_read_timeout(60);
	if (port && !self.server.bind_to_port("127.0.0.1", port)) throw std::runtime_error("the port is taken");
	self.port = port ? port : self.server.bind_to_any_port("127.0.0.1");
	self.thread = std::thread([&self] { self.server.listen_after_bind(); });
	while (!self.server.is_running()) std::this_thread::yield();
}

BackEnd::~BackEnd() {
	// Must come first: a handler still waiting in `Stall` or `Hold` would keep the server from
	// ending, and `join` would never return.
	Resume();
	state->server.stop();
	state->thread.join();
}

std::string BackEnd::Url() const { return "http://127.0.0.1:" + std::to_string(state->port); }

void BackEnd::Configure(const std::filesystem::path& contentFolder) const {
	const Json config{{"url", Url()}, {"publishableKey", PublicKey}};
	Engine::Files::WriteWhole(contentFolder / "cloud_config.json", config.dump());
}

void BackEnd::Change(const std::function<void(World&)>& change) {
	const std::lock_guard lock(state->mutex);
	// Runs with the mutex held, so `change` must not call `AddAccount`, `Fail` or another method
	// that locks: it would block itself for good.
	change(state->world);
}

std::string BackEnd::AddAccount(const std::string& email, const std::string& password, const std::string& name,
								int64_t credits) {
	const std::lock_guard lock(state->mutex);
	Account account{.id = state->world.NewId(), .email = email, .password = password, .name = name};
	account.code = state->world.NewCode("TV-");
	account.credits = credits;
	state->world.accounts[account.id] = account;
	return account.id;
}

void BackEnd::Publish(const std::string& path, std::string content) {
	const std::lock_guard lock(state->mutex);
	state->published[path] = std::move(content);
}

void BackEnd::Fail(const std::string& call, Fault fault, int times) {
	const std::lock_guard lock(state->mutex);
	state->faults.push_back({call, fault, times});
}
void BackEnd::FailAtRandom(uint32_t seed, double chance) {
	const std::lock_guard lock(state->mutex);
	state->random.seed(seed);
	state->chance = chance;
}
void BackEnd::AnswerAlways(std::string body) {
	const std::lock_guard lock(state->mutex);
	state->constantAnswer = std::move(body);
}
void BackEnd::Resume() {
	const std::lock_guard lock(state->mutex);
	state->constantAnswer.reset();
	state->faults.clear();
	state->chance = 0;
	// Changed under the mutex, so a handler cannot miss it between its test and its sleep. The
	// world and the counts in `seen` stay.
	++state->stalls;
	state->resumed.notify_all();
}

int BackEnd::Count(const std::string& call) const {
	const std::lock_guard lock(state->mutex);
	return state->seen[call].count;
}
std::string BackEnd::LastBody(const std::string& call) const {
	const std::lock_guard lock(state->mutex);
	return state->seen[call].body;
}

} // namespace Torvella::Tests
