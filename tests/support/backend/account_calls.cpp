/*
 * Answers one player's backend calls out of memory for the tests. AccountCalls maps a call's name
 * to a handler, which takes the shared World, the caller's Account and a JSON body, may change the
 * first two in place and returns a JSON reply; a malformed request ends in a Refusal instead. What
 * one call stores, later ones read: wallet_apply is refused until wallet_migrate has run.
 */
#include "support/backend/world.h"

/// Profile, coins, saved careers, support: what concerns one player alone.
namespace Torvella::Tests::Online {

static constexpr int64_t DailyBonus = 100;
static constexpr const char* DailyReason = "bonus giornaliero";

// Whole days on the world's clock, not 24 hours since the last bonus: second 86399 is day 0, 86400
// day 1.
static int64_t Day(const World& world) { return int64_t(world.Now() / 86400); }

static Json BindDevice(World&, Account& caller, const Json& body) {
	if (Text(body, "p_device").empty()) throw Refusal("dispositivo mancante");
	caller.platform = Text(body, "p_platform");
	// A suspended account gets an ordinary reply with the reason, not a Refusal.
	if (!caller.suspended.empty()) return {{"ok", false}, {"reason", caller.suspended}};
	return {{"ok", true}};
}

static Json Profile(World& world, Account& caller, const Json&) {
	return {{"client_code", caller.code},
			{"display_name", caller.name},
			{"credits", caller.credits},
			{"invited", caller.invited},
			{"invited_active", caller.invited},
			{"bot_username", "TorvellaBot"},
			{"wallet_migrated", caller.migrated},
			{"trophies_week", caller.trophies},
			{"double_tickets", caller.doubleTickets},
			{"daily_ready", caller.lastBonusDay != Day(world)}};
}

static Json Migrate(World&, Account& caller, const Json& body) {
	int64_t added = 0;
	// Counts once: 250 local coins are added on the first call, nothing on a repeat. A negative
	// amount counts as 0.
	if (!caller.migrated) added = std::max<int64_t>(0, int64_t(Amount(body, "p_local")));
	caller.migrated = true;
	caller.credits += added;
	return {{"added", added}, {"credits", caller.credits}};
}

static bool Accept(World& world, Account& caller, int64_t delta, const std::string& reason) {
	if (reason == DailyReason) {
		if (delta != DailyBonus || caller.lastBonusDay == Day(world)) return false;
		caller.lastBonusDay = Day(world);
	}
	// Spending down to exactly 0 is allowed; with 30 coins a delta of -50 is refused and takes
	// nothing.
	if (caller.credits + delta < 0) return false;
	caller.credits += delta;
	// Zero moves no coins; the reason text itself is the race report.
	if (delta == 0) caller.raceReports.push_back(reason);
	return true;
}

/// An operation counts once, however often it is sent.
static Json Apply(World& world, Account& caller, const Json& body) {
	if (!caller.migrated) throw Refusal("portafoglio non ancora attivo");
	if (!body.contains("p_ops") || !body["p_ops"].is_array() || body["p_ops"].size() > 100)
		throw Refusal("operazioni non valide");
	int rejected = 0;
	for (const Json& operation : body["p_ops"]) {
		const std::string id = Text(operation, "id");
		if (id.empty()) throw Refusal("operazione senza id");
		// Stores the verdict, refusals included: sent again, a refused operation stays refused
		// even if the balance would now cover it, and counts in rejected again.
		if (!caller.applied.contains(id))
			caller.applied[id] = Accept(world, caller, int64_t(Amount(operation, "delta")), Text(operation, "reason"));
		rejected += !caller.applied[id];
	}
	return {{"credits", caller.credits}, {"rejected", rejected}};
}

static Json PutSave(World& world, Account& caller, const Json& body) {
	const int slot = int(Amount(body, "p_slot"));
	if (slot < 1 || !body.contains("p_files") || !body["p_files"].is_object()) throw Refusal("salvataggio non valido");
	// One save a slot: a new one replaces the old.
	caller.saves[slot] = {{"slot", slot}, {"files", body["p_files"]}, {"updated_at", std::to_string(world.Now())}};
	return {{"ok", true}};
}

static Json Report(World& world, Account&, const Json& body) {
	world.errorReports.push_back(body);
	return {{"ok", true}};
}

static Json MyTickets(World& world, Account& caller, const Json&) {
	// Starts as an array, so a player without tickets gets an empty list, not null.
	Json tickets = Json::array();
	for (auto ticket = world.tickets.rbegin(); ticket != world.tickets.rend(); ++ticket) // newest first
		if (ticket->account == caller.id)
			tickets.push_back({{"id", ticket->id},
							   {"status", ticket->status},
							   {"question", ticket->question},
							   {"answer", ticket->answer}});
	return tickets;
}

/// The assistant behind the support chat.
static Json Ask(World& world, Account& caller, const Json& body) {
	const std::string question = Text(body, "text");
	if (Text(body, "action") != "ask" || question.empty()) throw Refusal("richiesta non valida");
	// Ids run from 1 and stay unique as long as no ticket is removed.
	const int id = int(world.tickets.size()) + 1;
	const std::string answer = "Ho registrato la tua richiesta: ti rispondo appena ho guardato il motore.";
	world.tickets.push_back({id, caller.id, "aperto", question, answer});
	return {{"answer", answer}, {"ticket", id}};
}

static Json Events(World& world, Account&, const Json&) { return world.events; }

const std::map<std::string, Call>& AccountCalls() {
	static const std::map<std::string, Call> calls{
		{"bind_device", BindDevice},       {"me_profile", Profile},      {"wallet_migrate", Migrate},
		{"wallet_apply", Apply},           {"garage_save_put", PutSave}, {"client_report", Report},
		{"support_my_tickets", MyTickets}, {"agents-squad", Ask},        {"events_carousel", Events},
	};
	return calls;
}

} // namespace Torvella::Tests::Online
