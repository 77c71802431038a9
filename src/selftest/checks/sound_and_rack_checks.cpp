/*
 * Checks how often an engine fires per second against known figures, then puts one scooter's
 * engine through unmounting, remounting, swapping and dissolving. The rack run works on a single
 * new career from start to end, so each step starts from what the step before left behind.
 * Inventory size and chassis part count are noted before the first step and compared after the
 * last. A fault inside the run comes back as text or as an exception, and both end up in the
 * detail of one failed check.
 */
#include "selftest/checks/checks.h"
#include "selftest/line.h"
#include "simulation/engine/build_factory.h"
#include "simulation/running/sound_synthesis.h"
#include "workshop_rules/economy/engine_rack.h"

namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

/// How often the engine's sound fires a second.
static float Firing(const FiringConfig& f, float rpm) {
	// Revolutions per second, times firings per cycle, times cycles per revolution. Four firing
	// angles in a 720° cycle at 6000 rpm give 100 * 4 * 360 / 720 = 200.
	return rpm / 60 * float(f.firingAnglesDeg.size()) * 360 / f.CycleDeg();
}

void CheckSoundFiring(Suite& suite) {
	const float two = Firing(FiringConfig::SingleTwoStroke(), 6000),
				four = Firing(FiringConfig::SingleFourStroke(), 6000),
				inlineFour = Firing(FiringConfig::Inline4FourStroke(), 6000);
	suite.Check("Audio: scoppi/s a 6000 giri (2T mono 100, 4T mono 50, 4 cilindri 4T 200)",
				Same(two, 100) && Same(four, 50) && Same(inlineFour, 200),
				Line("{0} / {0} / {0}", two, four, inlineFour));
}

// Engine rack

namespace {

struct Outcome {
	bool pass = false;
	std::string detail;
};

// Uids that find no item in the career are left out of the count, just as engine parts are.
int ChassisItems(const SaveData& career, const OwnedVehicle& scooter) {
	return int(std::ranges::count_if(scooter.installedItemUids, [&](const std::string& uid) {
		const ItemPtr item = career.FindItem(uid);
		return item && !EngineRack::IsEnginePart(item.get());
	}));
}

/// Off and on again, with its state.
std::string MoveEngine(SaveData& career, const OwnedVehiclePtr& scooter) {
	// An empty result means success; anything else is the message for the report.
	std::string reason;
	const EngineBlockPtr block = EngineRack::Unmount(career, scooter, "Motore A", reason);
	if (!block) return "smontaggio: " + reason;
	if (EngineRack::HasEngine(career, scooter.get())) return "la Allodola ha ancora il motore";
	// Read before the scooter's own ratio is overwritten with 1.3, so the comparison at the end
	// shows whether mounting brought the block's value back.
	const float jetRatio = block->jetRatio;
	scooter->jetRatio = 1.3f;
	if (!EngineRack::Mount(career, scooter, block, reason)) return "montaggio: " + reason;
	return Same(scooter->jetRatio, jetRatio) ? "" : "lo stato del motore non è tornato col blocco";
}

Outcome UseRack() {
	const SavePtr career = SaveData::CreateNew();
	const OwnedVehiclePtr scooter = AllodolaBuildFactory::PlayerAllodola(*career);
	const size_t items = career->inventory.size();
	const int chassisItems = ChassisItems(*career, *scooter);
	if (const std::string wrong = MoveEngine(*career, scooter); !wrong.empty()) return {false, wrong};

	std::string reason;
	const EngineBlockPtr again = EngineRack::Unmount(*career, scooter, "Motore B", reason);
	EngineRack::Mount(*career, scooter, again, reason);
	const bool swaps = !career->engineRack.empty();
	if (swaps) EngineRack::Mount(*career, scooter, career->engineRack.front(), reason);
	// The rack must hold one block after a swap and none without one, since size_t(swaps) is 1 or
	// 0.
	const bool swapped = career->engineRack.size() == size_t(swaps) && EngineRack::HasEngine(*career, scooter.get());
	if (!career->engineRack.empty()) EngineRack::Dissolve(*career, career->engineRack.front());

	if (career->inventory.size() != items)
		return {false, Line("pezzi persi: {} → {}", items, career->inventory.size())};
	if (ChassisItems(*career, *scooter) != chassisItems) return {false, "la ciclistica è cambiata"};
	return {swapped, Line("{} pezzi conservati, ciclistica intatta, motore scambiato e scomposto", items)};
}

} // namespace

void CheckEngineRack(Suite& suite) {
	Outcome outcome;
	try {
		outcome = UseRack();
	} catch (const std::exception& e) {
		// The assignment never took place, so pass is still false here.
		outcome.detail = e.what();
	}
	suite.Check("Rastrelliera motori: smonta, rimonta, scambio e scomposizione senza perdere pezzi", outcome.pass,
				outcome.detail);
}

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
