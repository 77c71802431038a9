/*
 * Holds the one duel between the lobby and the end of its race. Start notes room, code and race
 * and launches it through the hook; Finish accepts the time only if that very race was run, and
 * gives up the room id at once. Submit then sends the time on its own copies and tells the player
 * how it went.
 */
#include "online/challenges/duel_context.h"

#include <utility>

#include "data/online/cloud_api.h"
#include "data/online/cloud_session.h"
#include "engine/core/format.h"
#include "engine/core/log.h"
#include "online/account/cloud_auth_screen.h"
#include "online/reply.h"
#include "ui_input/kits/cloud_ui.h"

namespace Torvella::Cloud {

using namespace Engine;

static void Tell(const std::string& result) {
	DuelContext::LastResult = result;
	AllodolaSim::CloudUI::Toast(result, 5);
}

std::string DuelContext::RaceFor(std::string_view track) { return track == "ss163" ? "race_amalfi" : "race_drag400"; }

void DuelContext::Start(const std::string& roomId, const std::string& code, const std::string& track) {
	RoomId = roomId;
	RoomCode = code;
	RaceId = RaceFor(track);
	if (!LaunchRace) return Log::Warning("[Sfide] lancio gara non collegato");
	LaunchRace(RaceId);
}

void DuelContext::Finish(Component& host, const std::string& raceId, float timeS) {
	if (!Holds(raceId)) return;
	// Takes the id out before anything is sent, so a second finish of the same race no longer
	// counts as a duel.
	const std::string room = std::exchange(RoomId, "");
	if (timeS <= 0) return Tell("Sfida " + RoomCode + ": nessun tempo inviato (gara non conclusa o non valida).");
	// The player may leave the race while the time is on its way.
	Component& runner = CloudAuthScreen::I ? static_cast<Component&>(*CloudAuthScreen::I) : host;
	runner.Run(Submit(room, RoomCode, timeS));
}

Routine DuelContext::Submit(std::string roomId, std::string code, float timeS) {
	constexpr double AgainAfterS = 10;
	// 30 waits of 10 s make the 5 minutes that the player is told of, with 31 attempts in all.
	constexpr int MostRetries = 30;
	std::string reply, refusal;
	const CloudApi::Replied take = [&](const std::string& body, const std::string& error) {
		reply = body;
		refusal = error;
	};
	// The invariant culture writes 27.5 as 27.500; a decimal comma would break the JSON.
	const std::string body =
		"{\"p_room\":" + MiniJson::Q(roomId) + ",\"p_time\":" + Number(timeS, "0.000", Culture::Invariant) + "}";
	for (int retries = 0;; ++retries) {
		// Repeated before each attempt, since the session can run out during the waits.
		co_await CloudSession::EnsureFresh();
		co_await CloudApi::Rpc("duel_submit", body, take);
		// Only a missing connection is worth another try; an answer from the back end, good or
		// bad, ends the loop.
		if (refusal != CloudApi::NetError || retries == MostRetries) break;
		if (retries == 0)
			Tell("Sfida " + code +
				 ": senza rete il tempo non parte. Riprovo da solo per 5 minuti: non chiudere il gioco.");
		co_await RealSeconds(AgainAfterS);
	}
	if (!refusal.empty())
		Tell("Sfida " + code + ": tempo non accettato (" + refusal + ")");
	else if (MiniJson::Str(FirstOf(reply), "status") == "chiusa")
		Tell("Sfida " + code + " chiusa: guarda il risultato nella lobby.");
	else
		Tell("Sfida " + code + ": tempo " + Number(timeS, "0.000") + " s inviato, aspettiamo l'avversario.");
}

void DuelContext::Forget() {
	for (std::string* text : {&RoomId, &RoomCode, &RaceId, &LastResult}) text->clear();
}

} // namespace Torvella::Cloud
