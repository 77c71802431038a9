/*
 * Runs the duels: `Create` opens a room and `Join` fills it, both taking a stake, `Submit` records
 * the times, and `Decide` settles the room once both are there. No timer closes old rooms;
 * `CloseOverdue` does it at the start of the lobby, join and submit calls. A room goes from
 * "aperta" to "in_corso" and "chiusa", or from "aperta" to "annullata". A staked engine stays with
 * its owner, locked under the room's id, until the room is settled or given back.
 */
#include "support/backend/world.h"

/// Challenges of two players: rooms, stakes, times, prizes.
namespace Torvella::Tests::Online {

static constexpr int64_t AllInStake = 100;
static constexpr const char *Standard = "standard", *AllIn = "all_in_100", *Palio = "libretto";

// Paid on top of stakes already taken, which a decided duel does not return. All-in takes 100 from
// each and pays the winner 180, a gain of 80; 20 coins vanish.
struct Prize {
	const char* kind;
	int64_t winnerCoins, loserCoins, trophies;
};
// clang-format off
static constexpr Prize Prizes[] = {
	{Standard,  50, 10, 10},
	{AllIn,    180,  0, 25},
	{Palio,      0,  0, 50},
};
// clang-format on

// An engine at stake is held by its room until that closes.

static void LockEngine(Account& owner, const std::string& block, const std::string& room) {
	// The first loop only checks and the second locks, so a refusal leaves no engine half locked.
	bool known = false;
	for (const auto& [uid, part] : owner.parts) {
		if (part.block != block) continue;
		if (!part.locked.empty()) throw Refusal("questo motore e' gia' in vendita o in palio");
		known = true;
	}
	// Loose parts have an empty `block`, so an empty name would otherwise stake every one of them.
	if (block.empty() || !known) throw Refusal("serve un motore completo sulla Rastrelliera");
	for (auto& [uid, part] : owner.parts)
		if (part.block == block) part.locked = room;
}
static void FreeEngines(Account& owner, const std::string& room) {
	for (auto& [uid, part] : owner.parts)
		if (part.locked == room) part.locked.clear();
}

// Refuses before it takes anything. Callers store or change the room only afterwards, so a refused
// stake leaves no trace. The standard kind costs nothing.
static void TakeStake(Account& player, const Room& room, const std::string& block) {
	if (room.kind == Palio) return LockEngine(player, block, room.id);
	if (room.kind != AllIn) return;
	if (player.credits < AllInStake) throw Refusal("monete insufficienti");
	player.credits -= AllInStake;
}
static void ReturnStakes(World& world, const Room& room) {
	for (const std::string& id : {room.host, room.guest}) {
		if (id.empty()) continue;
		Account& player = world.AccountNamed(id);
		FreeEngines(player, room.id);
		if (room.kind == AllIn) player.credits += AllInStake;
	}
}

static void HandEngineOver(World& world, const Room& room, Account& loser, const std::string& winner,
						   const std::string& block) {
	Delivery delivery{
		.id = room.id, .from = loser.id, .to = winner, .title = "Motore del Palio " + room.code, .tag = block};
	// The room's lock marks what was staked. `block` travels as the tag, which `garage_sync_parts`
	// passes on as `block_uid`.
	for (const auto& [uid, part] : loser.parts)
		if (part.locked == room.id) delivery.parts.push_back(part);
	world.Deliver(std::move(delivery));
}

static void Decide(World& world, Room& room) {
	room.status = "chiusa";
	const auto finished = [](double time) { return time > 0; };
	// A time below 0 is not sent yet and 0 is a run not finished. Equal times or two unfinished
	// runs are a draw: stakes go back and no prize is paid.
	const bool draw = room.hostTime == room.guestTime || (!finished(room.hostTime) && !finished(room.guestTime));
	if (draw) return ReturnStakes(world, room);
	// Host 12.5 against guest 0 makes the host win, since 0 is no finish; 12.5 against 11.9 makes
	// the guest win.
	const bool hostWins = finished(room.hostTime) && (!finished(room.guestTime) || room.hostTime < room.guestTime);
	Account& winner = world.AccountNamed(hostWins ? room.host : room.guest);
	Account& loser = world.AccountNamed(hostWins ? room.guest : room.host);
	for (const Prize& prize : Prizes) {
		if (room.kind != prize.kind) continue;
		winner.credits += prize.winnerCoins;
		loser.credits += prize.loserCoins;
		winner.trophies += prize.trophies;
		room.payout = prize.winnerCoins;
	}
	room.winner = winner.id;
	if (room.kind == Palio) {
		FreeEngines(winner, room.id);
		HandEngineOver(world, room, loser, winner.id, hostWins ? room.guestBlock : room.hostBlock);
	}
}

/// Who has not run within a day has lost; a room without two players is given back.
static void CloseOverdue(World& world) {
	for (Room& room : world.rooms) {
		// Counted from the opening, not from the moment the guest joins.
		if (world.Now() < room.openedAt + World::RoomSeconds) continue;
		if (room.status == "aperta") {
			room.status = "annullata";
			ReturnStakes(world, room);
		} else if (room.status == "in_corso") {
			// Turns a missing, negative time into 0, a run not finished, and leaves a sent one
			// alone. If nobody ran, `Decide` finds a draw.
			room.hostTime = std::max(room.hostTime, 0.0);
			room.guestTime = std::max(room.guestTime, 0.0);
			Decide(world, room);
		}
	}
}

static Json Describe(World& world, const Room& room, const Account& caller) {
	const auto name = [&](const std::string& id) { return id.empty() ? Json() : Json(world.AccountNamed(id).name); };
	const auto time = [](double seconds) { return seconds < 0 ? Json() : Json(seconds); };
	return {{"id", room.id},
			{"room_code", room.code},
			{"status", room.status},
			{"track", room.track},
			{"displacement_class", room.displacementClass},
			{"stake_kind", room.kind},
			{"king_mode", room.king},
			{"i_am_host", room.host == caller.id},
			{"i_am_guest", room.guest == caller.id},
			{"host_time", time(room.hostTime)},
			{"guest_time", time(room.guestTime)},
			{"host_name", name(room.host)},
			{"guest_name", name(room.guest)},
			{"winner_name", name(room.winner)},
			{"payout", room.payout}};
}

static Json Lobby(World& world, Account& caller, const Json&) {
	CloseOverdue(world);
	Json rooms = Json::array();
	for (const Room& room : world.rooms)
		if (room.status != "annullata") rooms.push_back(Describe(world, room, caller));
	return rooms;
}

static Json Create(World& world, Account& caller, const Json& body) {
	Room room{.id = world.NewId(), .code = world.NewCode("MOTO-"), .host = caller.id};
	room.track = Text(body, "p_track");
	room.displacementClass = Text(body, "p_class");
	room.kind = Text(body, "p_stake_kind");
	room.king = Flag(body, "p_king");
	room.hostBlock = Text(body, "p_block");
	room.openedAt = world.Now();
	if (room.displacementClass.empty() || room.displacementClass == "?") throw Refusal("scegli prima un mezzo");
	if (room.track != "drag400" && room.track != "ss163") throw Refusal("pista sconosciuta");
	if (room.kind != Standard && room.kind != AllIn && room.kind != Palio) throw Refusal("posta sconosciuta");
	// The last step that can refuse, and it needs `room.id` for the lock.
	TakeStake(caller, room, room.hostBlock);
	world.rooms.push_back(room);
	return Describe(world, room, caller);
}

static Json Join(World& world, Account& caller, const Json& body) {
	CloseOverdue(world);
	for (Room& room : world.rooms) {
		if (room.code != Text(body, "p_code")) continue;
		if (room.status != "aperta") throw Refusal("la stanza non e' piu' aperta", 409);
		if (room.host == caller.id) throw Refusal("e' la tua stanza");
		if (room.displacementClass != Text(body, "p_class"))
			throw Refusal("si sfida solo nella stessa classe: " + room.displacementClass);
		// Before the room changes: if the stake is refused, the room stays open for others.
		TakeStake(caller, room, Text(body, "p_block"));
		room.guest = caller.id;
		room.guestBlock = Text(body, "p_block");
		room.status = "in_corso";
		return Describe(world, room, caller);
	}
	throw Refusal("nessuna stanza con questo codice", 404);
}

static Room& RoomOf(World& world, const Json& body) {
	for (Room& room : world.rooms)
		if (room.id == Text(body, "p_room")) return room;
	throw Refusal("stanza non trovata", 404);
}

static Json Cancel(World& world, Account& caller, const Json& body) {
	Room& room = RoomOf(world, body);
	if (room.host != caller.id) throw Refusal("questa stanza non e' tua", 403);
	if (room.status != "aperta") throw Refusal("la sfida e' gia' partita", 409);
	room.status = "annullata";
	ReturnStakes(world, room);
	return {{"ok", true}};
}

/// The first time of each player counts, however often one is sent.
static Json Submit(World& world, Account& caller, const Json& body) {
	// May close the room just now. In a running duel a missing time then becomes 0, so a late run
	// is ignored and the reply shows "chiusa".
	CloseOverdue(world);
	Room& room = RoomOf(world, body);
	if (room.host != caller.id && room.guest != caller.id) throw Refusal("non sei in questa sfida", 403);
	double& time = room.host == caller.id ? room.hostTime : room.guestTime;
	// A repeated request skips this block and only gets the status, so a resend cannot change a
	// time or pay a prize twice.
	if (time < 0) {
		// The host may run before a guest has joined.
		if (room.status != "in_corso" && room.status != "aperta") throw Refusal("la sfida e' gia' chiusa", 409);
		// Negative input becomes 0, an unfinished run; stored as it came, it would count as not
		// sent.
		time = std::max(0.0, Amount(body, "p_time"));
		if (room.hostTime >= 0 && room.guestTime >= 0) Decide(world, room);
	}
	return {{"status", room.status}};
}

static Json AnnounceLive(World& world, Account& caller, const Json& body) {
	if (!Text(body, "p_url").starts_with("https://")) throw Refusal("link non valido");
	world.announcedLives.push_back(
		{{"account", caller.id}, {"url", body["p_url"]}, {"room", body.value("p_room", Json())}});
	return {{"ok", true}};
}

const std::map<std::string, Call>& DuelCalls() {
	static const std::map<std::string, Call> calls{
		{"duel_lobby", Lobby},   {"duel_create", Create}, {"duel_join", Join},
		{"duel_cancel", Cancel}, {"duel_submit", Submit}, {"tiktok_submit", AnnounceLive},
	};
	return calls;
}

} // namespace Torvella::Tests::Online
