/*
 * Draws one row of the lobby's list from a room's JSON and offers the one action that fits the
 * player's part in it. RoomRow writes the title and the players, then RoomAction picks a button or
 * a plain status text. Joining and cancelling pass through a dialog before Join or Cancel runs; a
 * duel starts straight from its button.
 */
#include "engine/core/node.h"
#include "engine/core/text.h"
#include "online/challenges/duel_context.h"
#include "online/challenges/lobby.h"
#include "online/reply.h"
#include "ui_input/kits/cloud_ui.h"

/// A room in the lobby's list, and what the player can do with it.
namespace Torvella::Cloud {

using namespace Engine;
using namespace MiniJson;
using AllodolaSim::FontStyle;
namespace CloudUI = AllodolaSim::CloudUI;

// A missing key reads as an empty string. This raw value is for comparing and for the back end,
// Shown is for the screen.
static std::string Read(const JsonValue& room, std::string_view key) { return Str(room, key).value_or(""); }
static std::string Shown(const JsonValue& room, std::string_view key) { return Guest(Read(room, key)); }

// A closed room of A and B with payout 200, won by A, reads "A vs B · VINCE A (200 monete)";
// without a winner it says "pareggio".
static std::string Players(const JsonValue& room) {
	const std::string guest = Shown(room, "guest_name");
	std::string text = Shown(room, "host_name") + (guest.empty() ? " · in attesa di sfidante" : " vs " + guest);
	if (Read(room, "status") != "chiusa") return text;
	const std::string winner = Shown(room, "winner_name");
	return text + " · VINCE " + (winner.empty() ? "pareggio" : winner) +
		   (Read(room, "stake_kind") == Palio ? " (motore dell'avversario)"
											  : " (" + std::to_string(Long(room, "payout")) + " monete)");
}

void LiveRoomLobbyUI::RoomRow(const JsonValue& room) {
	const std::string code = Shown(room, "room_code");
	// The texts end at .66 of the width, as the action's area begins at .68.
	Node& row = CloudUI::Row(list->node(), code, 96, {.12f, .13f, .16f, .96f}).node();
	CloudUI::Txt(row, "Titolo",
				 code + "  ·  " + TrackName(Read(room, "track")) + "  ·  " +
					 ClassLabel(Shown(room, "displacement_class")) + "  ·  " + StakeOf(Read(room, "stake_kind")).inRow +
					 (Bool(room, "king_mode") ? "  ·  RE DELLA PISTA" : ""),
				 20, {.02f, .52f, .66f, .98f}, TextAnchor::MiddleLeft, FontStyle::Bold);
	CloudUI::Txt(row, "Info", Players(room), 17, {.02f, .04f, .66f, .52f}).SetColour({.75f, .85f, 1});
	RoomAction(row, room);
}

void LiveRoomLobbyUI::RoomAction(Node& row, const JsonValue& room) {
	constexpr AllodolaSim::Area Place{.68f, .12f, .98f, .88f};
	const std::string id = Read(room, "id"), code = Read(room, "room_code"), where = Read(room, "track");
	const std::string state = Read(room, "status"), stake = Read(room, "stake_kind");
	const bool host = Bool(room, "i_am_host"), inside = host || Bool(room, "i_am_guest");
	// Looks at the player's own time. For an outsider it reads the guest's, which does no harm
	// because hasRun counts only together with inside.
	const bool hasRun = Has(room, host ? "host_time" : "guest_time");
	if (state == "aperta" && !inside) {
		const char* caption = stake == AllIn ? "ENTRA (100)" : stake == Palio ? "ENTRA (motore)" : "ENTRA (gratis)";
		// The button is pressed long after this method returns, so it holds copies of the strings
		// and not the reference to room.
		CloudUI::Btn(row, "Entra", caption, Place, CloudUI::Green, 19, [=, this] { AskToJoin(code, where, stake); });
	} else if (inside && state == "in_corso" && !hasRun) {
		CloudUI::Btn(row, "Corri", "CORRI ORA", Place, CloudUI::Orange, 22, [=, this] {
			Close();
			DuelContext::Start(id, code, where);
		});
	} else if (host && state == "aperta") {
		// Reached only by a host whose room is still open; once it is in_corso there is no way to
		// cancel from here.
		CloudUI::Btn(row, "Annulla", "ANNULLA (rimborso)", Place, CloudUI::Grey, 18,
					 [=, this] { AskToCancel(id, code); });
	} else {
		// An outsider sees a running room as plain "in_corso". A closed room says so even to a
		// player who has sent a time.
		const std::string text = state == "chiusa"  ? "chiusa"
								 : inside && hasRun ? "tempo inviato, attesa avversario"
													: Guest(state);
		CloudUI::Txt(row, "Stato", text, 17, Place, TextAnchor::MiddleCentre)
			.SetColour(AllodolaSim::AllodolaUI::DimText);
	}
}

// Also called by JoinByCode. An unstaked room gets no cost line, and a missing engine is only
// mentioned here.
void LiveRoomLobbyUI::AskToJoin(const std::string& code, const std::string& where, const std::string& stakeKind) {
	std::string cost;
	const EngineBlockPtr block = SelectedBlock();
	if (stakeKind == AllIn) cost = "Ti vengono scalate 100 monete. ";
	if (stakeKind == Palio)
		cost = block ? "Metti in palio \"" + WithoutTags(block->name) +
						   "\" (per cambiarlo scegli in alto «Palio del Libretto», poi il motore). "
					 : "Serve un motore completo sulla Rastrelliera. ";
	CloudUI::Confirm("Entrare nella sfida " + Guest(code) + "?",
					 cost + "Corri " + TrackName(where) + " entro 24 h: vince il tempo migliore.\n" +
						 PrizeFor(stakeKind),
					 "Entra", [self = Handle(this), code, stakeKind] {
						 // The engine is not captured: Join reads the selection again, so the one
						 // chosen at that moment is staked.
						 if (self) self->Run(self->Join(code, stakeKind));
					 });
}

void LiveRoomLobbyUI::AskToCancel(const std::string& id, const std::string& code) {
	CloudUI::Confirm("Annullare la stanza " + Guest(code) + "?", "La puntata o il motore in palio ti tornano indietro.",
					 "Annulla stanza", [self = Handle(this), id] {
						 if (self) self->Run(self->Cancel(id));
					 });
}

} // namespace Torvella::Cloud
