/*
 * Turns the lobby's choices into calls to the back end: a room is created, joined or cancelled, or
 * a live stream announced. Create, Cancel and PublishLive run once a dialog is confirmed, while
 * JoinByCode looks the code up first and asks through AskToJoin only when coins or an engine are
 * at stake. The call's result reaches a callback, which reports it in a toast and, for rooms,
 * reloads the list. When the stake is known to be a Palio, the garage is synchronised before the
 * room call, and a failed sync ends the routine.
 */
#include "data/build_settings.h"
#include "data/online/cloud_api.h"
#include "data/online/cloud_session.h"
#include "engine/core/device.h"
#include "engine/core/text.h"
#include "online/challenges/lobby.h"
#include "online/cloud/garage_cloud_sync.h"
#include "online/reply.h"
#include "ui_input/kits/cloud_ui.h"

/// What the lobby does with rooms on the back end, and how a room is streamed.
namespace Torvella::Cloud {

using namespace Engine;
using CloudApi::Replied;
using MiniJson::Q;
namespace CloudUI = AllodolaSim::CloudUI;

static constexpr const char* NotJoined = "Non entrato: ";

static std::string CodeIn(const std::string& reply) {
	return Guest(MiniJson::Str(FirstOf(reply), "room_code").value_or(""));
}

/// What came of a call that changes the list.
void LiveRoomLobbyUI::Tell(const std::string& error, const std::string& refused, const std::string& done) {
	// NetError leaves open whether the back end acted, so it is not shown as a refusal: the toast
	// says ReplyLost and the reload shows how things stand. Any other error is a refusal and
	// returns without a reload.
	const bool lost = error == CloudApi::NetError;
	if (!error.empty() && !lost) return CloudUI::Toast(refused + error, 5);
	CloudUI::Toast(lost ? ReplyLost : done, 5);
	Reload();
}

// Ready to be put into a body: the uid is already quoted and a missing engine is the bare word
// null, so callers add no quotes.
std::string LiveRoomLobbyUI::SelectedBlockJson() const {
	const EngineBlockPtr block = SelectedBlock();
	return block ? Q(block->uid) : "null";
}

// The result comes back through the reference, written by the callback during the wait. The caller
// has to await this routine so that its variable is still there.
Routine LiveRoomLobbyUI::SyncFirst(bool& synced) {
	const std::function<void(const std::string&)> take = [&](const std::string& error) {
		synced = error.empty();
		if (!synced) CloudUI::Toast("Sincronizzazione garage non riuscita: " + error, 5);
	};
	co_await GarageCloudSync::SyncParts(take);
}

// Creating

void LiveRoomLobbyUI::AskToCreate() {
	const Stake& stake = Stakes[kind];
	const EngineBlockPtr block = SelectedBlock();
	if (MyClass() == "?") return CloudUI::Toast("Scegli prima un mezzo in garage: la classe dipende dalla cilindrata.");
	// Palio is a string_view, so this compares the text and not two pointers.
	if (stake.kind == Palio && !block)
		return CloudUI::Toast("Per il Palio del Libretto smonta prima un motore completo sulla RASTRELLIERA MOTORI.");
	std::string cost = "Non costa nulla. ";
	if (stake.kind == AllIn) cost = "Ti vengono scalate 100 monete (restituite se annulli o nessuno entra in 24 h). ";
	if (stake.kind == Palio)
		cost = "Il motore \"" + WithoutTags(block->name) +
			   "\" resta bloccato finché la sfida non si chiude: se perdi passa all'avversario. ";
	CloudUI::Confirm("Creare la stanza?",
					 TrackName(track) + " · " + ClassLabel(MyClass()) + " · " + stake.name + ".\n" + cost + "\n" +
						 stake.prize,
					 "Crea", [self = Handle(this)] {
						 if (self) self->Run(self->Create());
					 });
}

Routine LiveRoomLobbyUI::Create() {
	// Only a Palio names an engine; any other stake sends null even with one selected. The body is
	// complete before the sync, so choices changed during the wait don't alter the request. With
	// track drag400, no king and no Palio it carries p_track "drag400", p_king false and p_block
	// null.
	const std::string stake = Stakes[kind].kind, block = stake == Palio ? SelectedBlockJson() : "null";
	const std::string body = "{\"p_class\":" + Q(MyClass()) + ",\"p_track\":" + Q(track) +
							 ",\"p_stake_kind\":" + Q(stake) +
							 ",\"p_stake\":0,\"p_king\":" + (king ? "true" : "false") + ",\"p_block\":" + block + "}";
	bool ready = true;
	if (stake == Palio) co_await SyncFirst(ready);
	if (!ready) co_return;
	const Replied take = [this](const std::string& reply, const std::string& error) {
		Tell(error, "Stanza non creata: ",
			 "Stanza " + CodeIn(reply) + " creata e annunciata nel gruppo. Corri appena entra uno sfidante.");
	};
	co_await CloudApi::Rpc("duel_create", body, take);
}

// Joining and cancelling

Routine LiveRoomLobbyUI::JoinByCode(std::string code) {
	// The callback fills these two by reference; they live in the coroutine's frame and so outlast
	// the wait for the reply.
	std::string failure;
	JsonValue room;
	const Replied find = [&](const std::string& reply, const std::string& error) {
		const auto rooms = MiniJson::Parse(reply);
		// An empty list is a valid answer too. An object, or text that doesn't parse, becomes
		// Unreadable, unless the call brought an error of its own, which is kept.
		const bool tells = rooms && (rooms->IsList() || Trim(reply) == "null"); // null = there is no room
		failure = error.empty() && !tells ? std::string(CloudApi::Unreadable) : error;
		if (!failure.empty()) return;
		// Only the listed code is put in upper case, so the argument has to arrive that way: AB12
		// finds a listed ab12, but ab12 finds nothing.
		for (const JsonValue& listed : rooms->Items())
			if (Upper(MiniJson::Str(listed, "room_code").value_or("")) == code) room = listed;
	};
	const std::string nothing = "{}";
	co_await CloudSession::EnsureFresh();
	co_await CloudApi::Rpc("duel_lobby", nothing, find);
	if (!failure.empty()) {
		CloudUI::Toast(NotJoined + failure, 5);
		co_return;
	}
	// A code that is not in the list leaves the stake empty and is joined without a question, just
	// like a free room.
	const std::string stake = MiniJson::Str(room, "stake_kind").value_or("");
	if (stake == AllIn || stake == Palio)
		AskToJoin(code, MiniJson::Str(room, "track").value_or(""), stake);
	else
		co_await Join(code, "");
}

Routine LiveRoomLobbyUI::Join(std::string code, std::string stakeKind) {
	// Taken for each kind of stake, so a room whose kind is not known gets the selected engine as
	// well.
	const std::string block = SelectedBlockJson();
	bool ready = true;
	// AskToJoin opens its dialog even when there is no engine, so the refusal has to come here.
	if (stakeKind == Palio && !SelectedBlock()) {
		CloudUI::Toast("È un Palio del Libretto: smonta prima un motore completo sulla RASTRELLIERA MOTORI.");
		co_return;
	}
	if (stakeKind == Palio) co_await SyncFirst(ready);
	if (!ready) co_return;
	const Replied take = [this](const std::string& reply, const std::string& error) {
		Tell(error, NotJoined, "Sei dentro la sfida " + CodeIn(reply) + ": corri quando vuoi entro 24 h.");
	};
	const std::string body = "{\"p_code\":" + Q(code) + ",\"p_class\":" + Q(MyClass()) + ",\"p_block\":" + block + "}";
	co_await CloudApi::Rpc("duel_join", body, take);
}

// Unlike Tell, this reloads after a refusal too, so the row shows the room's present state.
Routine LiveRoomLobbyUI::Cancel(std::string id) {
	const Replied take = [this](const std::string&, const std::string& error) {
		if (error == CloudApi::NetError)
			CloudUI::Toast(ReplyLost, 5);
		else
			CloudUI::Toast(error.empty() ? "Stanza annullata, puntata restituita." : "Non annullata: " + error);
		Reload();
	};
	const std::string body = "{\"p_room\":" + Q(id) + "}";
	co_await CloudApi::Rpc("duel_cancel", body, take);
}

// Streaming

void LiveRoomLobbyUI::AskToPublishLive() {
	// Lower case serves the comparison only; the link goes out as typed, without the spaces around
	// it. LIVE_STREAM_DOMAIN has to be a string literal in lower case, or the search and the
	// message below break.
	const std::string link(Trim(liveLink->Value()));
	if (!Lower(link).starts_with("https://") || Lower(link).find(LIVE_STREAM_DOMAIN) == std::string::npos)
		return CloudUI::Toast(
			"Incolla il link della tua live TikTok (comincia con https:// e contiene " LIVE_STREAM_DOMAIN ").");
	CloudUI::Confirm("Pubblicare la live?",
					 "Il link verrà annunciato nel gruppo Telegram" +
						 (myRoomCode.empty() ? "" : " insieme alla stanza " + Guest(myRoomCode)) +
						 ". Il premio di +3.000 monete arriva dopo il controllo dell'amministratore (1 volta ogni 24 "
						 "ore).",
					 "Pubblica", [self = Handle(this), link] {
						 if (self) self->Run(self->PublishLive(link));
					 });
}

// The callback uses nothing of the lobby and reloads nothing. After a lost connection the
// announcement may have gone out, so the player is sent to look in the group before trying again.
Routine LiveRoomLobbyUI::PublishLive(std::string link) {
	const Replied take = [](const std::string&, const std::string& error) {
		CloudUI::Toast(error.empty() ? "Live annunciata nel gruppo Telegram! Il premio +3.000 arriva dopo il controllo "
									   "dell'amministratore."
					   : error == CloudApi::NetError
						   ? "Collegamento interrotto: guarda nel gruppo Telegram se la live è annunciata."
						   : "Non pubblicata: " + error,
					   5);
	};
	const std::string body = "{\"p_url\":" + Q(link) + ",\"p_room\":" + (myRoomId.empty() ? "null" : Q(myRoomId)) + "}";
	co_await CloudApi::Rpc("tiktok_submit", body, take);
}

// Room and invitation code are optional parts: without either, the text is the general challenge,
// the group link and the hashtag.
void LiveRoomLobbyUI::CopyForTikTok() {
	const std::string code = CloudSession::ClientCode();
	Device::SetClipboard(
		(myRoomCode.empty() ? "Sfidami su Torvella! " : "Sfidami nella stanza " + myRoomCode + " su Torvella! ") +
		"Entra nel gruppo ufficiale: " + GroupLink() +
		(code.empty() ? "" : " · codice invito " + code + " (+500 monete per te)") + " #Torvella");
	CloudUI::Toast("Copiato: incollalo nella descrizione della live TikTok.", 4);
}

} // namespace Torvella::Cloud
