/*
 * Keeps several careers side by side, a folder for each slot, with the career, the workshop's
 * state and a summary in it and backups below. Opening a slot points the career file at its folder
 * and loads from there; saving writes the workshop's state, then the summary, then a backup if the
 * player asked for the save. The open slot, the play-time clock and the time of the next automatic
 * save lie in one static state. `AutoActivate` clears that state at the start, opens a slot and
 * sets up the object that saves by itself.
 */
#include "data/career/save_slots.h"

#include <limits>

#include "data/career/career_file.h"
#include "data/career/workshop_file.h"
#include "data/online/cloud_session.h"
#include "engine/core/clock.h"
#include "engine/core/file_moves.h"
#include "engine/core/file_trouble.h"
#include "engine/core/log.h"
#include "engine/core/node.h"
#include "engine/core/preferences.h"
#include "engine/core/text.h"

namespace Torvella {

using namespace Engine;
namespace fs = std::filesystem;
using SaveGameSystem::CareerFile, SaveGameSystem::SummaryFile, SaveGameSystem::WorkshopFile;

namespace {

constexpr std::string_view SlotKey = "AllodolaSim.ActiveSlot";
constexpr double AutoSaveIntervalS = 300;

struct State {
	int activeSlot = -1;
	double sessionStart = -1; // real time from which play time counts; below 0 = it does not
	double nextAutoSave = 0;  // real time; 0 = not planned yet
	// Set when the career from before the slots found no room on the disk. While it is set,
	// loading raises and `IsUnread` is true for all slots, so no career is written.
	bool legacyWaits = false;
};
State& TheState() {
	static State state;
	return state;
}

/// Where careers are saved to. Goes back to the slot before unless it is kept: when opening a slot fails, the career
/// that is still live must not end up in it.
class SlotChange {
public:
	// The members below are initialised before this body runs, so they still hold the slot and
	// folder from before the change.
	explicit SlotChange(int slot) {
		TheState().activeSlot = slot;
		EncryptedLocalSaveManager::SetSlotFolder(SaveGameSystem::SlotFolder(slot));
	}
	SlotChange(const SlotChange&) = delete;
	~SlotChange() {
		if (kept) return;
		TheState().activeSlot = slotBefore;
		EncryptedLocalSaveManager::SetSlotFolder(folderBefore);
	}
	void Keep() { kept = true; }

private:
	const int slotBefore = TheState().activeSlot;
	const fs::path folderBefore = EncryptedLocalSaveManager::SlotFolder();
	bool kept = false;
};

// Play time counts from here: what passed before the slot was opened is not added to it.
void RememberSlot(int slot) {
	Preferences::SetInt(SlotKey, slot);
	Preferences::Flush();
	TheState().sessionStart = Clock::RealTime();
}

constexpr std::string_view SlotFiles[] = {WorkshopFile, SummaryFile, CareerFile};

/// Copies a career's files as far as they are there; the career itself last, so that it never stands without the rest.
void CopyFiles(const fs::path& from, const fs::path& to) {
	for (const std::string_view name : SlotFiles)
		if (fs::exists(from / name)) Files::WriteWhole(to / name, Files::ReadBytes(from / name), Files::Durable::Yes);
}

/// A second name for the file, which needs no room on a full disk; a copy where there are no links.
void LinkOrCopy(const fs::path& from, const fs::path& to) {
	std::error_code error;
	if (!fs::exists(from)) return;
	fs::create_directories(to.parent_path(), error); // where that fails, the copy says why
	// A hard link can't be made over a name that exists, so what an earlier attempt left goes
	// first.
	fs::remove(to, error);
	fs::create_hard_link(from, to, error);
	if (error) Files::WriteWhole(to, Files::ReadBytes(from), Files::Durable::Yes);
}

/// What a save left behind that was cut off by the end of the process.
void RemoveLeftovers(const fs::path& folder) {
	std::error_code ignored;
	// `remove_all`, since an unfinished backup is a whole folder, `backup.tmp`.
	for (const fs::directory_entry& entry : fs::directory_iterator(folder, ignored))
		if (entry.path().extension() == ".tmp") fs::remove_all(entry.path(), ignored);
}

SlotMeta NewMeta(int slot) {
	SlotMeta meta;
	meta.slot = slot;
	meta.name = "Carriera " + std::to_string(slot);
	return meta;
}

void FillMeta(SlotMeta& meta, SaveData& career) {
	meta.money = career.money;
	const OwnedVehiclePtr scooter = SaveGameSystem::PlayerScooter(career);
	const std::string title = scooter ? SaveGameSystem::ScooterTitle(career, *scooter) : "";
	meta.vehicleSummary = title.empty() ? "Allodolina" : title;
	// Without a state for the scooter, the races and the dyno figure already in `meta` stay as
	// they were.
	if (const StatePtr state = scooter ? WorkshopSaveSystem::FindState(scooter->uid) : nullptr) {
		meta.racesRun = state->racesRun;
		meta.racesWon = state->racesWon;
		meta.bestDynoCv = EngineRack::HasEngine(career, scooter.get()) ? state->bestDynoCv : 0;
	}
}

void WriteMeta(const SlotMeta& meta, bool durable) {
	const fs::path path = SaveGameSystem::SlotFolder(meta.slot) / SummaryFile;
	try {
		Files::WriteWhole(path, WriteJson(meta, JsonStyle::Indented),
						  durable ? Files::Durable::Yes : Files::Durable::No);
		EncryptedLocalSaveManager::OnWritten(path, true);
	} catch (const FileError& error) {
		EncryptedLocalSaveManager::NoteFailure(path, error);
		EncryptedLocalSaveManager::OnWritten(path, false);
		// Goes on to the caller, which decides whether a missing summary fails the whole step:
		// `Save` reports failure, `SetLastPlayed` just logs it.
		throw;
	}
}

void UpdateMeta(int slot, bool durable) {
	auto meta = SaveGameSystem::ReadMeta(slot);
	if (!meta) {
		meta = NewMeta(slot);
		meta->createdUtc = Clock::UtcSortable();
	}
	if (const SavePtr career = EncryptedLocalSaveManager::Current()) FillMeta(*meta, *career);
	meta->lastPlayedUtc = Clock::UtcSortable();

	double& sessionStart = TheState().sessionStart;
	const double now = Clock::RealTime();
	if (sessionStart >= 0) meta->playTimeS += float(now - sessionStart);
	WriteMeta(*meta, durable);
	// Moved on after the write has succeeded, so that a failed one loses no play time. With a
	// start at 100 s, a save at 160 adds 60; if that one fails, the save at 220 adds 120 to the
	// figure still in the file.
	if (sessionStart >= 0) sessionStart = now;
}

/// The wallet's balance, when the player has one on the server and it was read, takes the place of the chosen budget.
/// A new wallet is filled from the career: until then that needs its budget.
int StartMoney(int budget) {
	namespace CloudSession = Cloud::CloudSession;
	if (!CloudSession::Connected() || !CloudSession::WalletMigrated) return std::max(budget, 0);
	// Clamped while still 64 bits wide: a negative balance starts at 0, and one too large for
	// `int` at its maximum.
	return int(std::clamp<int64_t>(CloudSession::Credits, 0, std::numeric_limits<int>::max()));
}

} // namespace

// Opening.

void SaveGameSystem::AutoActivate() {
	RootOverride.clear();
	TheState() = {};
	try {
		// Comes before the saver is made: if no slot could be opened, nothing is there to save by
		// itself.
		EnsureActive();
		Node& saver = Node::Create("AllodolaSim_SalvataggioAutomatico");
		saver.KeepAcrossScenes();
		saver.Add<SaveGameAutoSaver>();
	} catch (const std::exception& error) {
		Log::Warning(std::string("[Salvataggi] apertura slot all'avvio: ") + error.what());
	}
}

void SaveGameSystem::EnsureActive() {
	if (ActiveSlot() > 0) return;
	// Before `LastSlot` is read, because a career brought over makes slot 1 the last one played.
	MigrateLegacy();
	const int last = LastSlot();
	Activate(last >= 1 && last <= SlotCount ? last : 1);
}

// The slot's folder is set before `LoadOrCreate`, which takes its paths from it; if that raises,
// `change` goes back to the former slot. The workshop's cache is dropped because it belongs to the
// career that was open until now.
void SaveGameSystem::Activate(int slot) {
	MigrateLegacy();
	RemoveLeftovers(SlotFolder(slot));
	// Read before `RememberSlot` overwrites it. Opening the same slot again leaves the player's
	// present settings alone; another slot brings its own.
	const int before = LastSlot();
	SlotChange change(slot);
	EncryptedLocalSaveManager::LoadOrCreate();
	change.Keep();
	WorkshopSaveSystem::ResetCache();
	RememberSlot(slot);
	const auto meta = ReadMeta(slot);
	if (slot != before && meta) ApplyCareerSettings(*meta);
}

bool SaveGameSystem::LegacyWaits() { return TheState().legacyWaits; }

// Runs while no slot has a career or a summary yet. The old files stay where they are.
void SaveGameSystem::MigrateLegacy() {
	if (LegacyWaits()) return;
	for (int slot = 1; slot <= SlotCount; ++slot)
		if (SlotExists(slot)) return;
	const fs::path& old = Files::DataFolder();
	if (!fs::exists(old / CareerFile) && !fs::exists(old / WorkshopFile)) return;
	try {
		// The workshop's file goes first: alone it does not make a slot exist, so if the career
		// then fails, the next start tries again.
		for (const std::string_view name : {WorkshopFile, CareerFile}) LinkOrCopy(old / name, SlotFolder(1) / name);
		SlotMeta meta = NewMeta(1);
		meta.name += " (salvataggio precedente)";
		meta.createdUtc = Clock::UtcSortable();
		WriteMeta(meta, true);
		Preferences::SetInt(SlotKey, 1);
		Preferences::Flush();
		Log::Info("[Salvataggi] salvataggio precedente portato nello slot 1");
	} catch (const std::exception& error) {
		Log::Warning(std::string("[Salvataggi] migrazione: ") + error.what());
		const auto* trouble = dynamic_cast<const FileTrouble*>(&error);
		// With a career or summary already in slot 1 there is something to open, and no need to
		// wait. Otherwise a new career would be saved there, the slot would exist, and the old
		// career would not be brought over any more.
		TheState().legacyWaits = trouble && trouble->cause == FileTrouble::Cause::DiskFull && !SlotExists(1);
	}
}

// The order protects the career already in the slot: it is backed up first, and its remains are
// removed once the new one is written. If the backup or the save fails, this raises before
// anything of the old one is deleted, and the former slot is active again.
void SaveGameSystem::NewCareer(int slot, int budget, const std::string& model, bool guideOn, RealismLevel realism,
							   const DatabasePtr& database) {
	MigrateLegacy();
	if (SlotExists(slot) && !Backup(slot, "prima_di_nuova_carriera"))
		throw std::runtime_error("la carriera di prima non è stata copiata");

	SlotChange change(slot);
	const SavePtr career = SaveData::CreateNew();
	// A new career has no old clutch wear to forgive, so `ApplyBalance` must pass it by at the
	// next load.
	career->balanceRev = EncryptedLocalSaveManager::BalanceRev;
	career->money = StartMoney(budget);
	const OwnedVehiclePtr scooter = PlayerScooter(*career);
	if (scooter) career->activeVehicleUid = scooter->uid;
	const LevelPtr level = scooter && database && model == "50" ? database->Level(1) : nullptr;
	if (level) ApplyLevel(*career, *scooter, *level);
	if (!EncryptedLocalSaveManager::Save(career, true))
		throw std::runtime_error("la nuova carriera non è stata salvata");
	change.Keep();

	// From here on the new career counts: what is left of the old one goes.
	std::error_code ignored;
	// The save just made put the old career here. Left in place, it would come back through `Load`
	// whenever the new file did not open.
	fs::remove(EncryptedLocalSaveManager::FilePath() += ".bak", ignored);
	fs::remove(WorkshopSaveSystem::FilePath(), ignored);
	WorkshopSaveSystem::ResetCache();
	WorkshopSaveSystem::ResetSimState();
	if (level) {
		AllodolaVehicleState& state = *WorkshopSaveSystem::StateFor(*scooter, *database);
		state.levelId = level->id;
		state.machiningDone = level->requiredMachining;
		WorkshopSaveSystem::SaveAll();
	}

	SlotMeta meta = NewMeta(slot);
	meta.createdUtc = Clock::UtcSortable();
	// The budget that was chosen, even where the wallet's balance became the money.
	meta.startBudget = budget;
	meta.model = model;
	meta.guideOn = guideOn;
	meta.realism = realism;
	FillMeta(meta, *career);
	WriteMeta(meta, true);
	ApplyCareerSettings(meta);
	RememberSlot(slot);
}

void SaveGameSystem::ApplyCareerSettings(const SlotMeta& meta) {
	const bool easy = meta.realism == RealismLevel::Facile, realistic = meta.realism == RealismLevel::Realistico;
	SetGuide(meta.guideOn);
	SetClutchMode(easy ? ClutchMode::Assist : realistic ? ClutchMode::AnalogLever : ClutchMode::Manual);
	SetSteerAssist(easy || realistic);
}

// Saving.

bool SaveGameSystem::Save(bool manual, const std::string& reason, bool durable, bool* backedUp) {
	try {
		EnsureActive();
		const int slot = ActiveSlot();
		if (!WorkshopSaveSystem::SaveAll(durable)) return false; // it says why
		UpdateMeta(slot, durable);
		NotifySaved();
		const bool copied = manual && Backup(slot, "manuale");
		if (backedUp) *backedUp = copied;
		if (!reason.empty()) Log::Info("[Salvataggi] slot " + std::to_string(slot) + " salvato (" + reason + ")");
		return true;
	} catch (const std::exception& error) {
		Log::Error(std::string("[Salvataggi] salvataggio fallito: ") + error.what());
		EncryptedLocalSaveManager::NoteFailure(EncryptedLocalSaveManager::FilePath(), error);
		return false;
	}
}

// The first call just plans: at 10 s it sets 310, and the first save comes at 310 or soon after.
// The next time is set before saving, so a save that fails is tried again after five minutes and
// not on every frame.
void SaveGameSystem::TickAutoSave() {
	if (ActiveSlot() <= 0) return;
	double& next = TheState().nextAutoSave;
	const double now = Clock::RealTime();
	if (next > 0 && now < next) return;
	const bool due = next > 0;
	next = now + AutoSaveIntervalS;
	if (due) Save(false, "automatico ogni 5 minuti", false);
}

void SaveGameAutoSaver::OnFrame() { SaveGameSystem::TickAutoSave(); }
void SaveGameAutoSaver::OnPause(bool paused) {
	if (paused) SaveGameSystem::Save(false, "app in pausa");
}
void SaveGameAutoSaver::OnQuit() { SaveGameSystem::Save(false, "uscita"); }

// Slots.

int SaveGameSystem::ActiveSlot() { return TheState().activeSlot; }
int SaveGameSystem::LastSlot() { return Preferences::Int(SlotKey, -1); }
fs::path SaveGameSystem::Root() { return RootOverride.empty() ? Files::DataFolder() / "Slots" : RootOverride; }
fs::path SaveGameSystem::SlotFolder(int slot) { return Root() / ("slot_" + std::to_string(slot)); }
fs::path SaveGameSystem::ActiveFolder() { return ActiveSlot() > 0 ? SlotFolder(ActiveSlot()) : fs::path(); }

bool SaveGameSystem::SlotExists(int slot) {
	const auto isThere = [folder = SlotFolder(slot)](std::string_view name) {
		std::error_code closed; // what lies in a closed folder can't be looked for, but must not be replaced either
		// A file that is merely missing sets no error code, so it counts as absent.
		return fs::exists(folder / name, closed) || closed;
	};
	return isThere(CareerFile) || isThere(SummaryFile);
}

std::optional<SlotMeta> SaveGameSystem::ReadMeta(int slot) {
	const fs::path path = SlotFolder(slot) / SummaryFile;
	try {
		SlotMeta meta;
		if (fs::exists(path) && ReadJson(Files::ReadText(path), meta)) {
			// The folder decides the number, not the file's content, so that `WriteMeta` puts the
			// summary back where it came from.
			meta.slot = slot;
			return meta;
		}
	} catch (const std::exception& error) {
		Log::Warning("[Salvataggi] slot " + std::to_string(slot) + " riepilogo illeggibile: " + error.what());
	}
	// A summary that is missing or unreadable does not hide a career: the slot then shows the
	// plain values of a new one.
	return SlotExists(slot) ? std::optional(NewMeta(slot)) : std::nullopt;
}

// Called while a career is being loaded from a copy, after the slot was made the active one. A
// failed write is just logged, so that the loading goes on.
void SaveGameSystem::SetLastPlayed(int64_t utcTicks) {
	auto meta = ReadMeta(ActiveSlot());
	if (!meta) return;
	meta->lastPlayedUtc = Clock::UtcSortable(utcTicks);
	try {
		WriteMeta(*meta, false);
	} catch (const FileError& error) {
		Log::Warning(std::string("[Salvataggi] riepilogo: ") + error.what());
	}
}

std::string SaveGameSystem::InShort(const SlotMeta& meta) {
	return std::to_string(meta.money) + " €  ·  " + WithoutTags(meta.vehicleSummary) + "  ·  gare " +
		   std::to_string(meta.racesRun) + " (vinte " + std::to_string(meta.racesWon) + ")";
}

// Backups.

std::vector<fs::path> SaveGameSystem::Backups(int slot) {
	std::vector<fs::path> folders;
	std::error_code none;
	for (const fs::directory_entry& entry : fs::directory_iterator(SlotFolder(slot) / "backup", none))
		if (entry.is_directory()) folders.push_back(entry.path());
	// Oldest first: restoring takes the last of the list, pruning the first.
	EncryptedLocalSaveManager::SortCopies(folders, "");
	return folders;
}

bool SaveGameSystem::Backup(int slot, const std::string& label) {
	const fs::path folder = SlotFolder(slot);
	try {
		// Made beside its place: a backup is there whole or not at all.
		const fs::path beside = folder / "backup.tmp";
		fs::remove_all(beside);
		fs::create_directories(beside);
		// `CopyFiles` takes what is still there, and one file that fails would end the whole
		// backup; hence such a file is set aside beforehand.
		for (const std::string_view name : SlotFiles)
			if (Files::Read(folder / name).result == Files::Reading::Refused) Files::SetAside(folder / name);
		CopyFiles(folder, beside);
		fs::create_directories(folder / "backup");
		Files::Move(beside, Files::FreeName(folder / "backup" / (Clock::UtcStamp() + "_" + label)));
	} catch (const std::exception& error) {
		EncryptedLocalSaveManager::NoteFailure(folder / "backup", error);
		Log::Warning(std::string("[Salvataggi] backup: ") + error.what());
		RemoveLeftovers(folder); // on a full disk the next save needs the room
		return false;
	}
	std::vector<fs::path> others = Backups(slot);
	// Copies from the cloud neither count towards the number kept nor are removed here.
	std::erase_if(others, [](const fs::path& folder) { return folder.string().ends_with(FromCloud); });
	std::error_code ignored;
	// Added on the left, since the unsigned size less `BackupsKept` would wrap round when there
	// are few. If 3 were kept of 5, i = 0 and 1 would go, the two oldest.
	for (size_t i = 0; i + BackupsKept < others.size(); ++i) fs::remove_all(others[i], ignored);
	return true;
}

bool SaveGameSystem::RestoreLatestBackup(int slot) {
	// Listed before `RestoreBackup` makes its own backup, which would otherwise be the newest and
	// bring back the present state.
	const std::vector<fs::path> backups = Backups(slot);
	return !backups.empty() && RestoreBackup(slot, backups.back());
}

bool SaveGameSystem::RestoreBackup(int slot, const fs::path& backup) {
	if (!Backup(slot, "prima_del_ripristino")) return false;
	try {
		CopyFiles(backup, SlotFolder(slot));
	} catch (const std::exception& error) {
		Log::Warning(std::string("[Salvataggi] backup: ") + error.what());
		return false;
	}
	// The live career is still the one from before; without loading anew, the next save would
	// write it over the restored file.
	if (slot == ActiveSlot()) Activate(slot);
	return true;
}

// Records of a scooter.

void SaveGameSystem::RecordDyno(AllodolaVehicleState* state, float peakCv, float rpm) {
	// Written as a negation so that a peak that is not a number is turned away too.
	if (!state || !(peakCv > state->bestDynoCv)) return;
	state->bestDynoCv = peakCv;
	state->bestDynoRpm = rpm;
}

void SaveGameSystem::RecordRace(AllodolaVehicleState* state, const std::string& raceId, float timeS, bool won) {
	if (!state || raceId.empty()) return;
	auto& records = state->raceRecords;
	auto found = std::ranges::find(records, raceId, [](const auto& record) { return record->raceId; });
	if (found == records.end()) {
		found = records.insert(found, std::make_shared<RaceRecord>());
		(*found)->raceId = raceId;
	}
	RaceRecord& record = **found;
	// A time of 0 or less means none. From no best time, 62.5 is taken; a later 64 leaves it. A
	// win counts even without a time.
	if (timeS > 0 && (record.bestTime <= 0 || timeS < record.bestTime)) record.bestTime = timeS;
	if (won) ++record.wins;
}

void SaveGameSystem::ResetForTests() {
	RootOverride.clear();
	TheState().activeSlot = -1;
	TheState().legacyWaits = false;
	EncryptedLocalSaveManager::SetSlotFolder({});
	WorkshopSaveSystem::ResetCache();
	// Loads from the data folder itself, as no slot folder is set any more; `legacyWaits` has to
	// be cleared before, or the loading would be refused.
	EncryptedLocalSaveManager::LoadOrCreate();
}

} // namespace Torvella
