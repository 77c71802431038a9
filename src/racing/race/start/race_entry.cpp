/*
 * Settles which race is really run and whether its fee is taken, and gives the riders their places
 * across the road. Enter passes the requested race through checks that may replace entry.race with
 * Test & Tune, and each later check looks at the race that is left. The fee comes last, so it is
 * the fee of that race and not of the one asked for.
 */
#include "racing/race/start/race_entry.h"

#include "engine/core/json.h"
#include "racing/race/race_results.h"
#include "simulation/engine/prototype_rules.h"
#include "workshop_rules/master/homologation.h"

namespace Torvella::AllodolaSim {

/// Prizes are the only income: somebody who has spent his last euro must still be able to win one.
static constexpr RaceMode OpenToThePoor = RaceMode::Drag200;

static RacePtr WithoutMoney(const RaceEventDef& race) {
	// The change goes into a clone, so the race definition held by the database keeps its own
	// riskFree.
	const auto free = Engine::Clone(race);
	free->riskFree = true;
	return free;
}

RaceEntry RaceEntry::Enter(const AllodolaSimDatabase& database, std::string_view raceId, SaveData& career,
						   const OwnedVehicle* scooter, const RaceNotice& say) {
	RaceEntry entry;
	entry.race = database.Race(raceId);
	if (!entry.race) entry.race = database.Race(DefaultRaceId);
	const bool duel = RaceHooks::IsDuel(entry.race->id);
	if (duel) entry.race = WithoutMoney(*entry.race);
	const auto official = [&] { return Homologation::IsOfficial(entry.race->mode); };
	const auto rideFreely = [&] { entry.race = database.Race(RaceMode::TestAndTune); };

	if (official()) {
		if (const std::string reason = Homologation::BlockReason(career, scooter); !reason.empty()) {
			rideFreely();
			say(reason + ": gara ufficiale non ammessa, Test & Tune", 6);
		}
	}

	const std::string block = PrototypeRules::StartBlock(career, scooter);
	if (!block.empty()) say(block + ". Il motore scalda come un aria: prova solo in Test & Tune", 7);
	// A start block also turns a duel away from an official race, while merely being a prototype
	// does not.
	if (official() && (!block.empty() || (!duel && PrototypeRules::IsPrototype(career, scooter)))) {
		rideFreely();
		if (block.empty())
			say("Prototipo: corre solo nella Lega Prototipi (gare online), separata dalle 4 classi ad aria. Qui: "
				"Test & Tune",
				6);
	}

	if (RaceHooks::IsDuel(entry.race->id))
		say("Sfida: vale questo tempo, senza iscrizione né premio di gara", RaceNoticeOnRoadS);
	const int fee = entry.race->FeeNow();
	if (entry.race->riskFree || fee < 1) return entry;
	entry.feePaid = career.TrySpend(fee, "acquisto officina");
	if (!entry.feePaid && entry.race->mode != OpenToThePoor) {
		rideFreely();
		say("Fondi insufficienti: Test & Tune. Senza soldi si corre il Drag 200 m", RaceNoticeOnRoadS);
	}
	return entry;
}

std::span<const float> StartingLanes(size_t rivals, bool dragRace) {
	// Static, because the returned span points into these arrays after the call. One rival in a
	// drag race gives -3 and 3; two rivals already give the four places of Many.
	static constexpr float Alone[] = {0}, OnStrip[] = {-3, 3}, Two[] = {-1.6f, 1.6f},
						   Many[] = {-2.4f, -0.8f, 0.8f, 2.4f};
	if (rivals == 0) return Alone;
	if (rivals > 1) return Many;
	return dragRace ? std::span<const float>(OnStrip) : Two;
}

} // namespace Torvella::AllodolaSim
