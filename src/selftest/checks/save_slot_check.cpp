/*
 * Takes a career through creation, play, saving, reopening and restoring, and gathers the outcome
 * of the steps in one summary line. OtherSlots first redirects the save root to a temporary folder
 * and remembers the player's settings, then puts them back when its block ends. The steps work on
 * the current career in memory and on slots 2 and 3, so their order is fixed: later ones expect
 * the money, records and backups left by earlier ones.
 */
#include "data/career/career_file.h"
#include "data/career/save_slots.h"
#include "data/career/workshop_file.h"
#include "engine/core/clock.h"
#include "engine/core/preferences.h"
#include "racing/ride/rider_assists.h"
#include "selftest/checks/checks.h"
#include "selftest/line.h"
#include "simulation/engine/build_factory.h"
#include "workshop_rules/master/master_mechanic.h"

/// Careers in slots survive saving, reopening and restoring, in a folder of their own.
namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

namespace {

constexpr const char* ActiveSlotKey = "AllodolaSim.ActiveSlot";
constexpr const char* DragRace = "race_drag400";

/// Slots elsewhere; puts back all that a career changes when it opens.
class OtherSlots {
public:
	// The members below are initialised before this body runs, so the player's settings are read
	// before the root moves.
	OtherSlots() { SaveGameSystem::RootOverride = root; }
	// A copy would restore the settings and delete the folder a second time.
	OtherSlots(const OtherSlots&) = delete;
	~OtherSlots() {
		// The save system is reset first and the settings are written after it, so that the
		// player's values are the last to be set. The folder goes at the end.
		SaveGameSystem::ResetForTests();
		Engine::Preferences::SetInt(ActiveSlotKey, activeSlot);
		Engine::Preferences::Flush();
		MasterMechanicAdvisor::SetEnabled(guide);
		ClutchSettings::SetMode(clutch);
		SteerSettings::SetAssist(steerAssist);
		// Takes the overload that reports through an error code: an exception leaving a destructor
		// would end the program.
		std::error_code ignored;
		std::filesystem::remove_all(root, ignored);
	}

private:
	const std::filesystem::path root =
		std::filesystem::temp_directory_path() / Line("AllodolaSim_TestSlot_{}", Engine::Clock::UtcTicks());
	const int activeSlot = Engine::Preferences::Int(ActiveSlotKey, -1);
	const bool guide = MasterMechanicAdvisor::Enabled(), steerAssist = SteerSettings::Assist();
	const ClutchMode clutch = ClutchSettings::Mode();
};

/// The open slot's career with the player's scooter and what the workshop knows of it.
struct OpenCareer {
	SavePtr career = EncryptedLocalSaveManager::Current();
	OwnedVehiclePtr scooter = AllodolaBuildFactory::PlayerAllodola(*career);
	StatePtr state;

	explicit OpenCareer(const AllodolaSimDatabase& db) : state(WorkshopSaveSystem::StateFor(*scooter, db)) {}
	InstalledPtr FirstRecord() const {
		return state->assembly->installed.empty() ? nullptr : state->assembly->installed.front();
	}
};

// The wrong word can be replaced because the Italian adjective must agree with its noun: ERRATA
// for the career, ERRATO for the backup.
const char* Verdict(bool ok, const char* wrong = "ERRATA") { return ok ? "ok" : wrong; }

bool BeginsRight(const Suite& suite, std::string& summary) {
	SaveGameSystem::NewCareer(2, 6000, "50", false, RealismLevel::Simulazione, suite.db);
	const OpenCareer now(*suite.db);
	const PartPtr cylinder = AllodolaBuildFactory::Cylinder(*now.career, now.scooter.get());
	// Opening the career must also have applied its settings: guide off, manual clutch and no
	// steering assist. These are the ones OtherSlots puts back.
	const bool right = now.career->money == 6000 && cylinder && cylinder->id == suite.db->Level(1)->cylinderPartId &&
					   !MasterMechanicAdvisor::Enabled() && ClutchSettings::Mode() == ClutchMode::Manual &&
					   !SteerSettings::Assist();
	summary += Line("nuova carriera {} ({} €, {})", Verdict(right), now.career->money, cylinder ? cylinder->name : "?");
	return right;
}

/// What the player did before he saved.
struct Played {
	bool saved = false;
	size_t backups = 0, records = 0;
	float torqueNm = 0; // of the first node
};

Played PlayAndSave(const Suite& suite) {
	const OpenCareer now(*suite.db);
	Played played;
	now.state->fuelOilPct = 3.5f;
	played.records = now.state->assembly->installed.size();
	// The addition happens first and its result is then copied: from 10 Nm both hold 11.25. The
	// odd amount makes the torque differ from the one the career began with.
	if (const InstalledPtr first = now.FirstRecord()) played.torqueNm = first->appliedTorqueNm += 1.25f;
	SaveGameSystem::RecordDyno(now.state.get(), 9.1f, 6300);
	SaveGameSystem::RecordRace(now.state.get(), DragRace, 23.4f, true);
	// A slower, lost race, which must change neither the best time of 23.4 s nor the single win.
	SaveGameSystem::RecordRace(now.state.get(), DragRace, 24, false);
	now.career->money = 5400;
	played.saved = SaveGameSystem::Save(true, "test");
	played.backups = SaveGameSystem::Backups(2).size();
	return played;
}

bool ReopensRight(const Suite& suite, const Played& played, std::string& summary) {
	// Opening slot 3 makes another career current, so Activate(2) has to bring the first one back.
	// The money of slot 3 is read before that switch.
	SaveGameSystem::NewCareer(3, 2000, "ru3", true, RealismLevel::Facile, suite.db);
	const int otherMoney = EncryptedLocalSaveManager::Current()->money;
	SaveGameSystem::Activate(2);

	const OpenCareer now(*suite.db);
	const AllodolaVehicleState& state = *now.state;
	const auto found = std::ranges::find(state.raceRecords, DragRace, &RaceRecord::raceId);
	const std::shared_ptr<RaceRecord> race = found == state.raceRecords.end() ? nullptr : *found;
	const InstalledPtr first = now.FirstRecord();
	// The torque is compared only if there is a first record; otherwise the equal count is enough.
	const bool assembled =
		state.assembly->installed.size() == played.records && (!first || Same(first->appliedTorqueNm, played.torqueNm));
	const bool right = played.saved && now.career->money == 5400 && Same(state.fuelOilPct, 3.5f) && assembled &&
					   Same(state.bestDynoCv, 9.1f) && race && Same(race->bestTime, 23.4f) && race->wins == 1 &&
					   otherMoney == 2000;
	summary +=
		Line(" · riapertura slot 2 {} ({} €, miscela {it 0.0} %, {} pezzi in ordine con le coppie, banco "
			 "{it 0.0} CV, drag {}; slot 3 {} €)",
			 Verdict(right), now.career->money, state.fuelOilPct, state.assembly->installed.size(), state.bestDynoCv,
			 race ? Line("{it 0.0} s e {} vittoria", race->bestTime, race->wins) : "—", otherMoney);
	return right;
}

// Saves 100 over the 5400 in slot 2, then restores. Finding 5400 again shows that the backup dates
// from before that save.
bool RestoresRight(size_t backups, std::string& summary) {
	EncryptedLocalSaveManager::Current()->money = 100;
	SaveGameSystem::Save(false, "test");
	// Current is asked again after the restore, so the amount is not read from a career held
	// earlier.
	const bool restored = SaveGameSystem::RestoreLatestBackup(2) && EncryptedLocalSaveManager::Current()->money == 5400;
	summary += Line(" · backup {}, ripristino {}", backups, Verdict(restored, "ERRATO"));
	return restored && backups > 0;
}

// Runs after the restore, so the slot's summary must show 5400 again and not the 100 saved in
// between.
bool SummaryRight(std::string& summary) {
	const std::optional<SlotMeta> meta = SaveGameSystem::ReadMeta(2);
	const bool right = meta && meta->money == 5400 && meta->realism == RealismLevel::Simulazione && !meta->guideOn &&
					   Same(meta->bestDynoCv, 9.1f);
	summary += Line(" · riepilogo slot {}", Verdict(right, "ERRATO"));
	return right;
}

} // namespace

void CheckSaveSlots(Suite& suite) {
	std::string summary;
	bool right = false;
	{
		// The inner block ends before the result is reported, so the player's slots and settings
		// are back by then.
		const OtherSlots slots;
		try {
			// The results are kept in separate variables, not chained with &&, so that a failed
			// step doesn't hide the outcome of those after it. An exception leaves right at false.
			const bool begins = BeginsRight(suite, summary);
			const Played played = PlayAndSave(suite);
			const bool reopens = ReopensRight(suite, played, summary),
					   restores = RestoresRight(played.backups, summary);
			right = SummaryRight(summary) && begins && reopens && restores;
		} catch (const std::exception& e) {
			summary += Line(" ECCEZIONE {}", e.what());
		}
	}
	suite.Check("Salvataggi a slot: nuova carriera, salvataggio con backup, riapertura da disco, record e ripristino",
				right, summary);
}

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
