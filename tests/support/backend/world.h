#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <stdexcept>
#include <string>
#include <vector>

#include <nlohmann/json.hpp>

/// What the back end remembers: accounts with their coins, saves and parts, what is on sale, challenges, tickets.
/// Coins are whole numbers, times seconds of the back end's own clock.
namespace Torvella::Tests::Online {

using Json = nlohmann::json;

/// What a call says no with. The game shows the text.
struct Refusal : std::runtime_error {
	explicit Refusal(const std::string& message, int status = 400) : std::runtime_error(message), status(status) {}
	int status;
};

/// A part that its owner's game has reported as one that may be sold.
struct Part {
	std::string uid{};
	Json sent{};          // as the game sent it: part_id, name, category, condition, wear, dremel, data
	std::string block{};  // what it belongs to: "veh:" and a vehicle's uid, an engine's uid, or empty
	std::string locked{}; // listing or challenge that holds it; empty = free
};

struct Account {
	std::string id{}, email{}, password{}, name{}, code{}; // code "TV-…", also for inviting
	std::string suspended{}; // "account sospeso…" or "account disattivato…"; empty = in order
	std::string platform{};  // of the last device
	bool confirmed = true;   // has opened the link in the e-mail

	int64_t credits = 0;
	bool migrated = false;                  // the career's money has become coins
	std::map<std::string, bool> applied{};  // wallet operations by id: accepted or not
	std::vector<std::string> raceReports{}; // reasons of operations without coins
	int64_t lastBonusDay = -1;
	int invited = 0, doubleTickets = 0;
	int64_t trophies = 0;

	std::map<int, Json> saves{}; // by slot: files, meta, updated_at
	std::map<std::string, Part> parts{};
};

struct Listing {
	std::string id{}, code{}, kind{}; // kind "pezzo", "motore" or "veicolo"
	std::string seller{}, buyer{};    // accounts; no buyer yet = empty
	std::string title{}, description{}, partId{};
	std::string tag{}; // the parts' `block`
	int64_t price = 0;
	Json cert{}, bundle{};
	std::vector<std::string> parts{};
	enum class State { Active, Sold, Withdrawn } state = State::Active;
};

/// Parts on their way from one player to another: told to both until each has acknowledged it.
struct Delivery {
	std::string id{}; // the listing's or challenge's
	std::string from{}, to{}, title{}, tag{};
	Json bundle{};
	std::vector<Part> parts{};
	bool takenOut = false, arrived = false;
};

struct Room {
	std::string id{}, code{}, host{}, guest{};
	std::string track{}, displacementClass{}, kind{}; // kind "standard", "all_in_100" or "libretto"
	std::string status = "aperta";                    // then "in_corso", "chiusa"; "annullata" is no longer shown
	bool king = false;
	double hostTime = -1, guestTime = -1; // s; -1 = not yet, 0 = disqualified
	std::string hostBlock{}, guestBlock{}, winner{};
	int64_t payout = 0;
	double openedAt = 0;
};

struct Ticket {
	int id;
	std::string account{}, status{}, question{}, answer{};
};

struct World {
	static constexpr double SessionSeconds = 3600, RoomSeconds = 24 * 3600;

	Json config = {{"app_status", "beta"},  {"message", ""},           {"apk_url", ""},
				   {"min_version_code", 0}, {"starter_credits", 1000}, {"update_base_url", ""}}; // null = no row
	bool confirmByEmail = false; // new accounts must open a link first
	Json events = Json::array();

	std::map<std::string, Account> accounts{}; // by id
	struct Session {
		std::string account;
		double until;
	};
	std::map<std::string, Session> sessions;          // by access token
	std::map<std::string, std::string> refreshTokens; // account by token; used ones go on working
	std::vector<Listing> listings{};
	std::vector<Delivery> deliveries{};
	std::vector<Room> rooms{};
	std::vector<Ticket> tickets{};
	std::vector<Json> errorReports{}, announcedLives{};
	std::map<std::string, std::string> photos{}; // PNG by path

	double skipped = 0; // s that a test has let pass
	double Now() const;
	std::string NewId(); // 32 hexadecimal digits
	Account* FindAccount(const std::string& emailOrCode);
	Account& AccountNamed(const std::string& id) { return accounts.at(id); }
	std::string NewCode(const std::string& prefix); // short, for players to type
	Json OpenSession(const Account& account);
	/// Hands parts to another player; both games hear of it when they next report their parts.
	void Deliver(Delivery delivery);
	int64_t AllCoins() const; // of all accounts, and what open challenges hold

private:
	int64_t codes = 0;
};

/// Shorthands for reading a request: a missing or wrong value reads as empty, 0 or false.
std::string Text(const Json& body, const char* key);
double Amount(const Json& body, const char* key);
bool Flag(const Json& body, const char* key);

using Call = Json (*)(World& world, Account& caller, const Json& body);
/// The functions that signed-in players may call, by name.
const std::map<std::string, Call>& AccountCalls();
const std::map<std::string, Call>& MarketCalls();
const std::map<std::string, Call>& DuelCalls();

} // namespace Torvella::Tests::Online
