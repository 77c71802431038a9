/*
 * Keeps one workshop state in memory, read on first use from a JSON file beside the career's, and
 * writes it back together with the career. Vehicles, races and results change the cached state, so
 * they reach the disk only with a save. A file that can't be read for now leaves an empty state in
 * memory and a mark that blocks saving until the cache is reset; a file that can't be used is set
 * aside and a new state takes its place. The cache doesn't notice when the career's folder
 * changes, so it has to be reset then.
 */
#include "data/career/workshop_file.h"

#include "data/career/career_file.h"
#include "data/career/save_slots.h"
#include "engine/core/clock.h"
#include "engine/core/file_trouble.h"
#include "engine/core/log.h"

namespace Torvella {

using namespace Engine;
namespace fs = std::filesystem;

static constexpr double TicksPerSecond = 1e7;

namespace {

struct Cache {
	std::shared_ptr<AllodolaSimSave> state;
	std::optional<FileTrouble::Cause> unread; // why the file could not be read now; nothing is written in its place
};
Cache& TheCache() {
	static Cache cache;
	return cache;
}

/// That nothing is saved; of a career that can't be read either he knows it already.
void TellUnread(const std::string& why) {
	// One message is enough: when the career is unread too, the player has already been told that
	// nothing is saved.
	if (!EncryptedLocalSaveManager::IsUnread())
		EncryptedLocalSaveManager::OnTrouble(why + std::string(EncryptedLocalSaveManager::NothingSaved));
}

/// Null when there is no file, or none that can be used.
std::shared_ptr<AllodolaSimSave> ReadState() {
	const fs::path path = WorkshopSaveSystem::FilePath();
	std::error_code closed; // its folder
	const bool isThere = fs::exists(path, closed);
	// With an error `exists` returns false, so this case also leaves by the return below. The mark
	// set here tells it apart from a file that simply isn't there, which may be created.
	if (closed) {
		TheCache().unread = FileTrouble::Cause::Forbidden;
		TellUnread("Il file dell'officina non si lascia leggere (" + path.parent_path().string() + "): ");
	}
	if (!isThere) return nullptr;
	const Files::Reading file = Files::Read(path);
	// A file held by another program may be intact, so it stays where it is. Only what fails
	// otherwise, in reading or in parsing, is set aside further down.
	if (file.result == file.Held) {
		TheCache().unread = FileTrouble::Cause::Held;
		Log::Warning("[AllodolaSim] stato non letto: " + file.problem);
		TellUnread("Un altro programma tiene occupato il file dell'officina: ");
		return nullptr;
	}
	std::string problem = file.problem;
	try {
		if (file.result == file.Done) return ReadJson<AllodolaSimSave>(AsText(file.content));
	} catch (const std::exception& error) {
		problem = error.what();
	}
	Files::SetAside(path);
	Log::Warning("[AllodolaSim] stato illeggibile, ne creo uno nuovo: " + problem);
	EncryptedLocalSaveManager::OnTrouble("Lo stato dell'officina non si apre: si riparte da capo. Il file resta nella "
										 "cartella dei dati.");
	return nullptr;
}

} // namespace

std::shared_ptr<AllodolaSimSave> WorkshopSaveSystem::Sim() {
	Cache& cache = TheCache();
	// After a failed read the empty state is cached as well, so the file is not tried again, and
	// no message repeated, until `ResetCache`.
	if (!cache.state) cache.state = ReadState();
	if (!cache.state) cache.state = std::make_shared<AllodolaSimSave>();
	return cache.state;
}

SavePtr WorkshopSaveSystem::Main() {
	const SavePtr& live = EncryptedLocalSaveManager::Current();
	return live ? live : EncryptedLocalSaveManager::LoadOrCreate();
}

fs::path WorkshopSaveSystem::FilePath() {
	// Derived from the career's path at each call, so both files lie in the same folder.
	return EncryptedLocalSaveManager::FilePath().replace_filename(SaveGameSystem::WorkshopFile);
}

StatePtr WorkshopSaveSystem::FindState(std::string_view vehicleUid) {
	// The loop may use the vector of a temporary pointer because the cache owns the state too.
	// Nothing in the loop may reset the cache.
	for (const StatePtr& state : Sim()->vehicles)
		if (state->vehicleUid == vehicleUid) return state;
	return nullptr;
}

StatePtr WorkshopSaveSystem::StateFor(const OwnedVehicle& vehicle, const AllodolaSimDatabase& database) {
	if (const StatePtr state = FindState(vehicle.uid)) {
		// A stored head temperature belongs to the time it was saved, so it is brought up to now
		// before the caller sees it. `FindState` alone doesn't do this.
		CoolDown(*state);
		AssemblyProgress& assembly = *state->assembly;
		if (assembly.layout < AllodolaVudazaruzoData::Version) { // once: what the player took off since stays off
			if (AllodolaVudazaruzoData::MigrateAssembly(&assembly))
				Log::Info("[Salvataggi] montaggio motore convertito ai pezzi singoli (versione " +
						  std::to_string(AllodolaVudazaruzoData::Version) + ")");
			assembly.layout = AllodolaVudazaruzoData::Version;
		}
		return state;
	}
	const auto state = std::make_shared<AllodolaVehicleState>();
	state->vehicleUid = vehicle.uid;
	// Without a blueprint the new state keeps the default, empty-handed `AssemblyProgress` that
	// its constructor made.
	if (const BlueprintPtr blueprint = database.Vudazaruzo())
		state->assembly = AssemblyProgress::FactoryAssembled(*blueprint);
	state->chtSavedUtcTicks = Clock::UtcTicks();
	Sim()->vehicles.push_back(state);
	return state;
}

// Newton's law of cooling towards the ambient 22 °C. A head at 122 °C left for 600 s, one time
// constant, comes to 22 + 100 × e^-1, about 58.8 °C. Without a time stamp, or with a clock that
// has gone back, the temperature stays as it is.
void WorkshopSaveSystem::CoolDown(AllodolaVehicleState& state) {
	const int64_t now = Clock::UtcTicks();
	if (state.chtSavedUtcTicks <= 0 || now <= state.chtSavedUtcTicks) return;
	const double seconds = double(now - state.chtSavedUtcTicks) / TicksPerSecond;
	state.chtResidualC = AmbientC + (state.chtResidualC - AmbientC) * float(std::exp(-seconds / CoolTauS));
	// The stamp moves along with the temperature; otherwise the next call would count the same
	// seconds again.
	state.chtSavedUtcTicks = now;
}

bool WorkshopSaveSystem::SaveAll(bool durable) {
	// Comes before the check of `unread`, because the first read happens in here and may set that
	// mark.
	const std::shared_ptr<AllodolaSimSave> state = Sim();
	try {
		if (const auto why = TheCache().unread) throw FileTrouble("lo stato nel file non è ancora stato letto", *why);
		// Written beside before the career is replaced: where the disk has no room for both, both stay as they were.
		FileWriter writer(FilePath());
		writer.Write(AsBytes(WriteJson(*state, JsonStyle::Indented)));
		// `Current` and not `Main`: saving must not load or create a career when none is live.
		const SavePtr career = EncryptedLocalSaveManager::Current();
		if (career && !EncryptedLocalSaveManager::Save(career, durable)) {
			EncryptedLocalSaveManager::OnWritten(FilePath(), false); // the state belongs to it
			return false;
		}
		// Comes last, after the career was written, so a career that fails leaves the old workshop
		// file in place.
		writer.Finish(durable ? Files::Durable::Yes : Files::Durable::No);
	} catch (const std::exception& error) {
		Log::Error(std::string("[AllodolaSim] salvataggio fallito: ") + error.what());
		EncryptedLocalSaveManager::NoteFailure(FilePath(), error);
		EncryptedLocalSaveManager::OnWritten(FilePath(), false);
		return false;
	}
	EncryptedLocalSaveManager::OnWritten(FilePath(), true);
	return true;
}

// Drops the state and the mark of an unread file together; the next `Sim` reads again. Changes not
// yet saved are lost, and pointers handed out before no longer lead to the cached state.
void WorkshopSaveSystem::ResetCache() { TheCache() = {}; }

void WorkshopSaveSystem::ResetSimState() {
	// The mark of an unread file survives this, so the save below still refuses to write over that
	// file.
	TheCache().state = std::make_shared<AllodolaSimSave>();
	SaveAll();
}

void WorkshopSaveSystem::GoToRace(const std::string& raceId) {
	// Set before the scene changes, because `LoadScene` saves the slot first and the id has to be
	// in that save.
	Sim()->pendingRaceId = raceId;
	LoadScene(std::string(RaceScene), "prima della gara");
}

void WorkshopSaveSystem::ReturnToWorkshop(const std::string& result) {
	Sim()->lastRaceResult = result;
	LoadScene(std::string(WorkshopScene), "dopo la gara");
}

void WorkshopSaveSystem::RecordRace(AllodolaVehicleState& state, bool won, int prize, SaveData& career) {
	++state.racesRun;
	if (won) ++state.racesWon;
	// `career` gets the money but isn't saved here; the counters and the prize wait for the next
	// save.
	if (prize > 0) career.Earn(prize, "premio gara");
	ReportToWallet("gara completata");
}

} // namespace Torvella
