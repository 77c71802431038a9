/*
 * Implements the state and shared helpers behind the simulated back end's calls. Request fields
 * are read leniently, sessions and codes are issued from World, and parts leave one account by way
 * of a delivery queue.
 */
#include "support/backend/world.h"

#include <chrono>

#include "engine/core/crypto.h"
#include "engine/core/text.h"

namespace Torvella::Tests::Online {

std::string Text(const Json& body, const char* key) {
	return body.is_object() && body.contains(key) && body[key].is_string() ? body[key].get<std::string>() : "";
}
double Amount(const Json& body, const char* key) {
	return body.is_object() && body.contains(key) && body[key].is_number() ? body[key].get<double>() : 0;
}
bool Flag(const Json& body, const char* key) {
	return body.is_object() && body.contains(key) && body[key].is_boolean() && body[key].get<bool>();
}

// Real time plus what a test has skipped, so sessions can expire without waiting.
double World::Now() const {
	using namespace std::chrono;
	return duration<double>(system_clock::now().time_since_epoch()).count() + skipped;
}

std::string World::NewId() { return Engine::Crypto::Guid(); }
// One counter serves every prefix: the first code ends in 1001, the next in 1002.
std::string World::NewCode(const std::string& prefix) { return prefix + std::to_string(1000 + ++codes); }

Account* World::FindAccount(const std::string& emailOrCode) {
	for (auto& [id, account] : accounts)
		if (Engine::EqualsIgnoreCase(account.email, emailOrCode) || account.code == emailOrCode) return &account;
	return nullptr;
}

Json World::OpenSession(const Account& account) {
	const std::string access = NewId(), refresh = NewId();
	sessions[access] = {account.id, Now() + SessionSeconds};
	refreshTokens[refresh] = account.id;
	return {{"access_token", access},
			{"refresh_token", refresh},
			{"expires_in", int(SessionSeconds)},
			{"user", {{"id", account.id}}}};
}

void World::Deliver(Delivery delivery) {
	Account& from = AccountNamed(delivery.from);
	for (Part& part : delivery.parts) {
		// The giver loses the part at once; the receiver's account is not touched here.
		from.parts.erase(part.uid);
		part.locked.clear();
	}
	deliveries.push_back(std::move(delivery));
}

// A stake still counts while its room is open: 900 credits and a host's 100 in a room without a
// guest make 1000.
int64_t World::AllCoins() const {
	int64_t sum = 0;
	for (const auto& [id, account] : accounts) sum += account.credits;
	for (const Room& room : rooms)
		if (room.kind == "all_in_100" && (room.status == "aperta" || room.status == "in_corso"))
			sum += room.guest.empty() ? 100 : 200;
	return sum;
}

} // namespace Torvella::Tests::Online
