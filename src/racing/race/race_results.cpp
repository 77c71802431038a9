/*
 * Turns the riders' state at the end of a race into a ranking, a prize, the text for the player
 * and the entries in the books. Of() must come first: it fixes ranking, place and prize, and the
 * other members but Position() work from that result. Text() still reads the riders themselves for
 * times, engine and chassis, so they have to be alive when it is called. Record() passes the same
 * place, prize and time on to the wallet, the workshop, a waiting challenge and the career.
 */
#include "racing/race/race_results.h"

#include "data/career/workshop_file.h"
#include "racing/race/start/race_entry.h"
#include "ui_input/kits/allodola_ui.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using AllodolaUI::Num;

static constexpr int CoinsForAWin = 50;

namespace {

// A negative time means that the point was never reached, and gives `otherwise`. `from` is taken
// off only after that test: 3.1 s counted from 0.4 s reads 2.700.
std::string TimeOr(const std::string& otherwise, float time, float from = 0) {
	return time >= 0 ? Num(time - from, "0.000") : otherwise;
}

std::string DragLine(const AllodolaRoadController& rider, const DragRun& run, float finishM) {
	const bool finished = run.tFinish >= 0;
	std::string line;
	if (run.redLight) line += "<color=#F2332A>LUCE ROSSA</color>  ";
	if (run.dsqBar) line += "<color=#F2332A>SQUALIFICA: oltre 125 km/h senza barra</color>  ";
	// The times on the way are counted from tRoll, so a slow reaction shows in RT alone and
	// doesn't lengthen the 60 ft or half-way figures.
	line += "RT " + TimeOr("-", run.tRoll) + "  60ft " + TimeOr("-", run.t60, run.tRoll) + "  " +
			std::to_string(RoundToInt(finishM / 2)) + " m " + TimeOr("-", run.tHalf, run.tRoll) + "  ET ";
	// Without a finish there is neither an elapsed time nor a trap speed, so the line ends right
	// after the ET label, with the fall or a dash.
	if (!finished) return line + (rider.ride.crashed ? "caduta" : "-");
	return line + Num(run.ElapsedTime(), "0.000") + " s  " + Num(run.trapKmh, "0.0") + " km/h";
}

std::string RoadLine(const AllodolaRoadController& rider) {
	// The first case that fits wins: a rider who finished keeps his time even if he fell or broke
	// his engine afterwards, and a fall hides a broken engine.
	const std::string result = rider.finished       ? Num(rider.finishTime, "0.00") + " s"
							   : rider.ride.crashed ? "caduta"
							   : rider.dyn->thermo->failure != EngineFailure::None ? "guasto"
																				   : "ritirato";
	return result + "   (" + (rider.build->engine ? rider.build->engine->name : "") + ")";
}

// Reads place, finished, disqualified and coins, which must be filled in before. Coins go to the
// winner alone, whatever the race's list of prizes says. In euros the list decides: with two
// prizes in it, place 2, the third rider, gets 0.
int PrizeFor(const RaceEventDef& race, const RaceResults& results) {
	if (race.riskFree || !results.finished || results.disqualified) return 0;
	if (results.coins) return results.place == 0 ? CoinsForAWin : 0;
	return results.place < int(race.prizes.size()) ? race.prizes[size_t(results.place)] : 0;
}

} // namespace

int RaceResults::Position(const AllodolaRoadController& rider, const Riders& riders) {
	// Both comparisons are strict, so a rider is never ahead of himself and equal riders share a
	// position. Someone still on the road has all finishers ahead of him, plus those further
	// along. Disqualification plays no part here, unlike in the ranking of Of().
	const auto ahead = [&](const Handle<AllodolaRoadController>& other) {
		if (rider.finished) return other->finished && other->finishTime < rider.finishTime;
		return other->finished || other->dyn->positionM > rider.dyn->positionM;
	};
	return 1 + int(std::ranges::count_if(riders, ahead));
}

RaceResults RaceResults::Of(const RaceEventDef& race, const Riders& riders, const DragTiming& timing, bool coins) {
	const auto disqualified = [&](const Handle<AllodolaRoadController>& rider) {
		// A rider without a timed run, as on the road, can't be disqualified.
		const DragRun* run = timing.Run(*rider);
		return run && run->Dsq();
	};
	RaceResults results;
	results.ranking = riders;
	// Three keys in turn: the disqualified go last, then finishers stand before the rest, then
	// time or distance decides. A disqualified rider with 8.1 s thus ranks behind one who fell
	// half-way. The sort is stable, so in a dead heat the order of `riders` holds and the player,
	// who is its first, keeps the better place.
	std::ranges::stable_sort(results.ranking, [&](const auto& a, const auto& b) {
		if (disqualified(a) != disqualified(b)) return disqualified(b);
		if (a->finished != b->finished) return a->finished;
		return a->finished ? a->finishTime < b->finishTime : a->dyn->positionM > b->dyn->positionM;
	});
	// There must be at least one rider. The player is looked up again after sorting, since his
	// index in the ranking is his place.
	const auto& player = riders.front();
	results.place = int(std::ranges::find(results.ranking, player) - results.ranking.begin());
	results.finished = player->finished;
	results.disqualified = disqualified(player);
	results.coins = coins;
	// Comes last because PrizeFor() reads the fields set above.
	results.prize = PrizeFor(race, results);
	return results;
}

std::string RaceResults::Text(const RaceEventDef& race, const DragTiming& timing, float finishM, float trapKmh,
							  const std::string& primaryAdvice) const {
	std::string text = "<b>" + race.name + "</b>\n\n";
	for (size_t i = 0; i < ranking.size(); ++i) {
		const AllodolaRoadController& rider = *ranking[i];
		const DragRun* run = timing.Run(rider);
		text += std::to_string(i + 1) + ". " + rider.riderName + "   " +
				(run ? DragLine(rider, *run, finishM) : RoadLine(rider)) + "\n";
	}
	if (IsDragRace(race.mode))
		text += "\nTempo vincente = reazione (RT) + tempo sul rettilineo (ET); velocità media negli ultimi 66 ft "
				"(20,12 m).";
	else if (finished && race.mode != RaceMode::CircuitHillclimb)
		text += "\nVelocità al traguardo: " + Num(trapKmh, "0") + " km/h";
	text += primaryAdvice;

	// `place` is the player's index in the ranking, so this is him and not the winner.
	const AllodolaRoadController& player = *ranking[size_t(place)];
	text += "\nTestata a fine gara: " + Num(player.diag->thermal.chtC, "0") + " °C";
	if (prize > 0)
		text += "\n<color=#33CC4D>Premio: " + std::to_string(prize) + (coins ? " monete" : " €") + "</color>";
	if (player.owned->Failure() != EngineFailure::None)
		text += "\n<color=#F2332A>Motore da riparare: " + player.owned->failureCause + "</color>";
	if (player.state && player.state->chassis->bent)
		text += "\n<color=#F2332A>Telaio piegato: raddrizzalo sul Banco Dima</color>";
	return text;
}

std::string RaceResults::ShortText(const RaceEventDef& race) const {
	return race.name + ": " + (finished ? std::to_string(place + 1) + "° posto" : "non arrivato") +
		   (prize > 0 ? ", premio " + std::to_string(prize) + (coins ? " monete" : " €") : "");
}

void RaceResults::Record(const RaceEventDef& race, AllodolaRoadController& player, Component& host) const {
	// A ride without rivals is only reported to the wallet as completed; it doesn't go through the
	// workshop's record of races with a win and a prize.
	if (Alone())
		WorkshopSaveSystem::ReportToWallet("gara completata");
	else
		WorkshopSaveSystem::RecordRace(*player.state, Won(), prize, *player.save);
	// Time() is 0 for a player who didn't finish or was disqualified, which the challenge takes as
	// not finished.
	RaceHooks::FinishDuel(host, race.id, Time());
	SaveGameSystem::RecordRace(player.state.get(), race.id, Time(), Won());
	WorkshopSaveSystem::Sim()->lastRaceResult = ShortText(race);
}

} // namespace Torvella::AllodolaSim
