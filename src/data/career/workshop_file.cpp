#include "data/career/workshop_file.h"

#include "data/career/career_file.h"
#include "data/career/save_slots.h"
#include "engine/core/clock.h"
#include "engine/core/log.h"

namespace Torvella {

using namespace Engine;
namespace fs = std::filesystem;

static constexpr double TicksPerSecond = 1e7;

namespace {

struct Cache {
	std::shared_ptr<AllodolaSimSave> state;
	bool fileIsBroken = false; // it is kept under another name when the state is next written
	bool unread = false;       // the system refused to open it; nothing is written in its place
};
Cache& TheCache() {
	static Cache cache;
	return cache;
}

/// Null when there is no file, or none that can be used.
std::shared_ptr<AllodolaSimSave> ReadState() {
	const fs::path path = WorkshopSaveSystem::FilePath();
	try {
		return fs::exists(path) ? ReadJson<AllodolaSimSave>(Files::ReadText(path)) : nullptr;
	} catch (const FileError& error) {
		TheCache().unread = true;
		Log::Warning(std::string("[AllodolaSim] stato non letto: ") + error.what());
		EncryptedLocalSaveManager::OnTrouble("Il file dell'officina non si lascia leggere: finché resta così non si "
											 "salva nulla. Chiudi il gioco e riaprilo.");
		return nullptr;
	} catch (const std::exception& error) {
		TheCache().fileIsBroken = true;
		Log::Warning(std::string("[AllodolaSim] stato illeggibile, ne creo uno nuovo: ") + error.what());
		EncryptedLocalSaveManager::OnTrouble("Lo stato dell'officina era danneggiato: si riparte da capo. Il file "
											 "resta nella cartella dei dati.");
		return nullptr;
	}
}

void WriteState(Files::Durable durable) {
	const std::string text = WriteJson(*WorkshopSaveSystem::Sim(), JsonStyle::Indented);
	const fs::path path = WorkshopSaveSystem::FilePath();
	if (std::exchange(TheCache().fileIsBroken, false)) Files::SetAside(path);
	Files::WriteWhole(path, text, durable);
}

} // namespace

std::shared_ptr<AllodolaSimSave> WorkshopSaveSystem::Sim() {
	Cache& cache = TheCache();
	if (!cache.state) cache.state = ReadState();
	if (!cache.state) cache.state = std::make_shared<AllodolaSimSave>();
	return cache.state;
}

SavePtr WorkshopSaveSystem::Main() {
	const SavePtr& live = EncryptedLocalSaveManager::Current();
	return live ? live : EncryptedLocalSaveManager::LoadOrCreate();
}

fs::path WorkshopSaveSystem::FilePath() {
	return EncryptedLocalSaveManager::FilePath().replace_filename(SaveGameSystem::WorkshopFile);
}

StatePtr WorkshopSaveSystem::FindState(std::string_view vehicleUid) {
	for (const StatePtr& state : Sim()->vehicles)
		if (state->vehicleUid == vehicleUid) return state;
	return nullptr;
}

StatePtr WorkshopSaveSystem::StateFor(const OwnedVehicle& vehicle, const AllodolaSimDatabase& database) {
	if (const StatePtr state = FindState(vehicle.uid)) {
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
	if (const BlueprintPtr blueprint = database.Vudazaruzo())
		state->assembly = AssemblyProgress::FactoryAssembled(*blueprint);
	state->chtSavedUtcTicks = Clock::UtcTicks();
	Sim()->vehicles.push_back(state);
	return state;
}

void WorkshopSaveSystem::CoolDown(AllodolaVehicleState& state) {
	const int64_t now = Clock::UtcTicks();
	if (state.chtSavedUtcTicks <= 0 || now <= state.chtSavedUtcTicks) return;
	const double seconds = double(now - state.chtSavedUtcTicks) / TicksPerSecond;
	state.chtResidualC = AmbientC + (state.chtResidualC - AmbientC) * float(std::exp(-seconds / CoolTauS));
	state.chtSavedUtcTicks = now;
}

bool WorkshopSaveSystem::SaveAll(bool durable) {
	Sim();
	if (TheCache().unread) {
		Log::Error("[AllodolaSim] salvataggio fallito: lo stato nel file non è ancora stato letto");
		EncryptedLocalSaveManager::OnWritten(FilePath(), false);
		return false;
	}
	const SavePtr career = EncryptedLocalSaveManager::Current();
	if (career && !EncryptedLocalSaveManager::Save(career, durable)) return false; // the state belongs to it
	bool written = true;
	try {
		WriteState(durable ? Files::Durable::Yes : Files::Durable::No);
	} catch (const std::exception& error) {
		Log::Error(std::string("[AllodolaSim] salvataggio fallito: ") + error.what());
		written = false;
	}
	EncryptedLocalSaveManager::OnWritten(FilePath(), written);
	return written;
}

void WorkshopSaveSystem::ResetCache() { TheCache() = {}; }

void WorkshopSaveSystem::ResetSimState() {
	TheCache().state = std::make_shared<AllodolaSimSave>();
	SaveAll();
}

void WorkshopSaveSystem::GoToRace(const std::string& raceId) {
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
	if (prize > 0) career.Earn(prize, "premio gara");
	ReportToWallet("gara completata");
}

} // namespace Torvella
