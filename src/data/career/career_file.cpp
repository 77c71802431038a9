#include "data/career/career_file.h"

#include <set>

#include "data/career/save_slots.h"
#include "data/catalogue/database_manager.h"
#include "data/online/cloud_session.h"
#include "engine/core/clock.h"
#include "engine/core/crypto.h"
#include "engine/core/file_moves.h"
#include "engine/core/file_trouble.h"
#include "engine/core/log.h"

namespace Torvella {

using namespace Engine;
namespace fs = std::filesystem;

namespace {

// The container: tag, salt, start vector, the sealed career, and the HMAC of all before it.
constexpr size_t TagLength = 4, SaltLength = 16, IvLength = 16, MacLength = 32, AesBlock = 16;
constexpr size_t HeaderLength = TagLength + SaltLength + IvLength;
constexpr size_t ShortestContainer = HeaderLength + AesBlock + MacLength;

constexpr std::string_view SealLabel = "enc", MacLabel = "mac"; // set the two keys of a file apart

constexpr auto BackupInterval = std::chrono::minutes(60);
constexpr size_t BackupsKept = 10;

struct State {
	SavePtr current;
	fs::path currentFolder; // from which the live career is
	fs::path slotFolder;
	fs::path unread; // a career that could not be read now, and may be sound; nothing is written in its place
	FileTrouble::Cause whyUnread = FileTrouble::Cause::Held;
	std::set<fs::path> deleted; // in this run, until another is saved there: the player wants to begin anew
	std::string whyNotSaved;
};
State& TheStore() {
	static State state;
	return state;
}

fs::path Folder() {
	const fs::path& slot = EncryptedLocalSaveManager::SlotFolder();
	return slot.empty() ? Files::DataFolder() : slot;
}
fs::path PreviousPath() { return EncryptedLocalSaveManager::FilePath() += ".bak"; }

Bytes Concat(ByteView a, ByteView b) {
	Bytes joined(a.begin(), a.end());
	joined.insert(joined.end(), b.begin(), b.end());
	return joined;
}

struct Keys {
	Bytes seal, mac;
};

/// Every file has keys of its own, by its salt.
Keys DeriveKeys(std::string_view tag, ByteView salt) {
	if (tag == EncryptedLocalSaveManager::MagicLegacy) {
		const Bytes both = Crypto::Pbkdf2HmacSha256(AsBytes(DeviceKeyVault::Passphrase()), salt,
													EncryptedLocalSaveManager::Iterations, 64);
		return {Bytes(both.begin(), both.begin() + 32), Bytes(both.begin() + 32, both.end())};
	}
	const auto master = DeviceKeyVault::GetMasterKey();
	if (!master) throw std::runtime_error("Chiave del dispositivo non disponibile");
	const auto keyFor = [&](std::string_view label) {
		const Crypto::Digest key = Crypto::HmacSha256(*master, Concat(salt, AsBytes(label)));
		return Bytes(key.begin(), key.end());
	};
	return {keyFor(SealLabel), keyFor(MacLabel)};
}

std::optional<std::string> Open(ByteView container) {
	if (container.size() < ShortestContainer) return std::nullopt;
	const std::string_view tag = AsText(container.first(TagLength));
	if (tag != EncryptedLocalSaveManager::MagicLegacy && tag != EncryptedLocalSaveManager::MagicVault)
		return std::nullopt;

	const ByteView signedPart = container.first(container.size() - MacLength);
	const Keys keys = DeriveKeys(tag, container.subspan(TagLength, SaltLength));
	if (!Crypto::SameBytes(Crypto::HmacSha256(keys.mac, signedPart), container.last(MacLength))) return std::nullopt;

	const auto json = Crypto::DecryptAes(keys.seal, container.subspan(TagLength + SaltLength, IvLength),
										 signedPart.subspan(HeaderLength));
	return json ? std::optional<std::string>(AsText(*json)) : std::nullopt;
}

/// A folder that can't be entered now: what lies there may be sound.
struct ClosedFolder : FileTrouble {
	ClosedFolder(const std::string& text, fs::path folder)
		: FileTrouble(text, Cause::Forbidden), folder(std::move(folder)) {}
	fs::path folder;
};

/// Null when there is no such file or it does not open as a career here. Raises FileTrouble while it is held, or its
/// folder closed.
SavePtr ReadFile(const fs::path& path, bool& legacy) {
	const Files::Reading file = Files::Read(path);
	if (file.result == file.Held) throw FileTrouble(file.problem, FileTrouble::Cause::Held);
	std::error_code ignored;
	if (file.result == file.Refused && !fs::exists(path, ignored)) // it can't even be seen
		throw ClosedFolder(file.problem, path.parent_path());
	if (!file.problem.empty()) Log::Warning("[Save] " + file.problem);
	const auto json = EncryptedLocalSaveManager::TryDecrypt(file.content, &legacy);
	if (!json) return nullptr;
	try {
		return ReadJson<SaveData>(*json);
	} catch (const JsonError& error) {
		Log::Warning("[Save] " + path.filename().string() + ": " + error.what());
		return nullptr;
	}
}

constexpr std::string_view SetAsideEnding = ".illeggibile";

/// Keeps a damaged file under a name of its own, out of the way of the next save. False when there is none.
bool SetAside(const fs::path& path) {
	std::error_code ignored;
	if (!fs::exists(path, ignored)) return false;
	fs::path name = path;
	name = Files::FreeName(name += SetAsideEnding);
	std::string result = "messo da parte: " + name.filename().string();
	try {
		Files::Move(path, name);
	} catch (const FileError& error) {
		result = std::string("non spostato: ") + error.what();
	}
	Log::Warning("[Save] " + path.filename().string() + " illeggibile, " + result);
	return true;
}

/// What lies in a folder; nothing when there is none. Raises FileTrouble while it can't be entered.
std::vector<fs::path> Entries(const fs::path& folder) {
	std::vector<fs::path> paths;
	std::error_code error;
	for (fs::directory_iterator entry(folder, error); !error && entry != end(entry); entry.increment(error))
		paths.push_back(entry->path());
	if (error && error != std::errc::no_such_file_or_directory && error != std::errc::not_a_directory)
		throw ClosedFolder("Can't list " + folder.string() + ": " + error.message(), folder);
	return paths;
}

std::vector<fs::path> Backups(const fs::path& folder) {
	std::vector<fs::path> files = Entries(folder);
	std::erase_if(files, [](const fs::path& file) {
		const std::string name = file.filename().string();
		return !name.starts_with("tv_") || !name.ends_with(".tvs");
	});
	EncryptedLocalSaveManager::SortCopies(files, "tv_");
	return files;
}

/// One copy an hour; the newest ten stay.
void RotateBackup(const Bytes& container) {
	try {
		const fs::path folder = Folder() / "backups";
		fs::create_directories(folder);
		std::vector<fs::path> files = Backups(folder);
		if (!files.empty()) {
			const auto age = fs::file_time_type::clock::now() - fs::last_write_time(files.back());
			if (age >= age.zero() && age < BackupInterval) return; // below 0 the clock was set back: it may be any age
		}
		Files::WriteWhole(folder / ("tv_" + Clock::UtcStamp() + ".tvs"), container);
		files = Backups(folder);
		for (size_t i = 0; i + BackupsKept < files.size(); ++i) fs::remove(files[i]);
	} catch (const std::exception& error) {
		Log::Warning(std::string("[Save] backup: ") + error.what());
	}
}

/// The career that was saved last among the hourly copies and what was once set aside: that may be sound, and only have
/// met another computer. Raises FileTrouble, as `ReadFile` does: a copy that can't be read now may be the one.
SavePtr NewestCopy(bool& legacy) {
	std::vector<fs::path> copies = Backups(Folder() / "backups");
	for (const fs::path& file : Entries(Folder()))
		if (file.extension() == SetAsideEnding) copies.push_back(file);

	const auto saved = [now = Clock::UtcTicks()](const SaveData& career) {
		return std::pair(career.lastModifiedUtcTicks <= now, career.lastModifiedUtcTicks); // as `SortCopies` does
	};
	SavePtr newest;
	for (const fs::path& copy : copies) {
		bool isLegacy = false;
		const SavePtr career = ReadFile(copy, isLegacy);
		if (!career || (newest && saved(*career) < saved(*newest))) continue;
		newest = career;
		legacy = isLegacy;
	}
	return newest;
}

struct Loaded {
	SavePtr career;      // null = none opens
	bool legacy = false; // sealed in the older form
	bool older = false;  // it is not the one saved last
	bool copy = false;   // nor the one before: hours may be missing
};
/// The career in the file, else the one before it, else the newest copy that opens. What does not open is set aside.
Loaded Load() {
	if (SaveGameSystem::LegacyWaits())
		throw FileTrouble("la carriera di prima aspetta spazio sul disco", FileTrouble::Cause::DiskFull);
	const fs::path path = EncryptedLocalSaveManager::FilePath(), previous = PreviousPath();
	Loaded loaded;
	if ((loaded.career = ReadFile(path, loaded.legacy))) return loaded;
	loaded.older = true;
	loaded.career = ReadFile(previous, loaded.legacy);
	bool damaged = SetAside(path);
	const char* instead = "riparti da quella salvata subito prima";
	if (!loaded.career) {
		damaged |= SetAside(previous);
		if (!TheStore().deleted.contains(path)) loaded.career = NewestCopy(loaded.legacy);
		loaded.copy = bool(loaded.career);
		instead = loaded.career
					  ? "riparti dall'ultima copia che si apre"
					  : "nessuna copia si apre e ne comincia una nuova. I file restano nella cartella dei dati";
	}
	const char* problem = damaged ? "La carriera salvata non si apre (è danneggiata o viene da un altro computer): "
								  : "La carriera salvata non c'è più: ";
	if (damaged || loaded.copy) EncryptedLocalSaveManager::OnTrouble(std::string(problem) + instead + ".");
	return loaded;
}

/// The career that is about to be replaced becomes the copy: a second name for the same file costs no writing.
void KeepPrevious() {
	const fs::path path = EncryptedLocalSaveManager::FilePath(), link = PreviousPath() += ".tmp";
	std::error_code error;
	fs::remove(link, error);
	fs::create_hard_link(path, link, error);
	if (!error) return Files::Move(link, PreviousPath());
	if (const auto before = Files::TryReadBytes(path)) Files::WriteWhole(PreviousPath(), *before); // no links here
}

} // namespace

const SavePtr& EncryptedLocalSaveManager::Current() { return TheStore().current; }
bool EncryptedLocalSaveManager::IsUnread() {
	return TheStore().unread == FilePath() || SaveGameSystem::LegacyWaits(); // for all slots
}
const fs::path& EncryptedLocalSaveManager::SlotFolder() { return TheStore().slotFolder; }
void EncryptedLocalSaveManager::SetSlotFolder(const fs::path& folder) { TheStore().slotFolder = folder; }
fs::path EncryptedLocalSaveManager::FilePath() { return Folder() / SaveGameSystem::CareerFile; }

Bytes EncryptedLocalSaveManager::Encrypt(std::string_view json) {
	const std::string_view tag = DeviceKeyVault::GetMasterKey() ? MagicVault : MagicLegacy;
	const Bytes salt = Crypto::RandomBytes(SaltLength), iv = Crypto::RandomBytes(IvLength);
	const Keys keys = DeriveKeys(tag, salt);
	const Bytes sealed = Crypto::EncryptAes(keys.seal, iv, AsBytes(json));

	Bytes container;
	container.reserve(HeaderLength + sealed.size() + MacLength);
	for (ByteView piece : {AsBytes(tag), ByteView(salt), ByteView(iv), ByteView(sealed)})
		container.insert(container.end(), piece.begin(), piece.end());
	const Crypto::Digest mac = Crypto::HmacSha256(keys.mac, container);
	container.insert(container.end(), mac.begin(), mac.end());
	return container;
}

std::optional<std::string> EncryptedLocalSaveManager::TryDecrypt(ByteView container, bool* legacy) {
	if (legacy) *legacy = AsText(container).starts_with(MagicLegacy);
	try {
		return Open(container);
	} catch (const std::exception&) {
		return std::nullopt;
	}
}

bool EncryptedLocalSaveManager::Save(const SavePtr& career, bool durable) {
	if (!career) return false;
	const fs::path path = FilePath();
	try {
		if (IsUnread()) throw FileTrouble("la carriera nel file non è ancora stata letta", TheStore().whyUnread);
		career->Touch();
		const Bytes container = Encrypt(WriteJson(*career));
		FileWriter writer(path);
		writer.Write(container);
		KeepPrevious();
		writer.Finish(durable ? Files::Durable::Yes : Files::Durable::No);
		TheStore().current = career;
		TheStore().currentFolder = Folder();
		TheStore().deleted.erase(path);
		RotateBackup(container);
		OnWritten(path, true);
		return true;
	} catch (const std::exception& error) {
		Log::Error(std::string("[Save] ") + error.what());
		NoteFailure(path, error);
		OnWritten(path, false);
		return false;
	}
}

static FileTrouble::Cause CauseOf(const std::exception& problem) {
	if (const auto* trouble = dynamic_cast<const FileTrouble*>(&problem)) return trouble->cause;
	const auto* error = dynamic_cast<const fs::filesystem_error*>(&problem); // of a folder
	const auto is = [error](std::errc reason) { return error && error->code() == reason; };
	if (is(std::errc::no_space_on_device)) return FileTrouble::Cause::DiskFull;
	if (is(std::errc::permission_denied) || is(std::errc::operation_not_permitted) ||
		is(std::errc::read_only_file_system))
		return FileTrouble::Cause::Forbidden;
	return FileTrouble::Cause::Other;
}

void EncryptedLocalSaveManager::NoteFailure(const fs::path& file, const std::exception& problem) {
	using Cause = FileTrouble::Cause;
	const Cause cause = CauseOf(problem);
	const char* reason = cause == Cause::DiskFull    ? "il disco è pieno"
						 : cause == Cause::Forbidden ? "manca il permesso di scrivere"
						 : cause == Cause::Held      ? "un altro programma tiene occupato il file"
													 : "il file non si lascia scrivere";
	TheStore().whyNotSaved = std::string(reason) + " (" + file.parent_path().string() + ")";
}
std::string EncryptedLocalSaveManager::WhyNotSaved() { return TheStore().whyNotSaved; }

/// For the player, to go on with `NothingSaved`.
static std::string WhyUnread(const FileTrouble& trouble) {
	if (const auto* closed = dynamic_cast<const ClosedFolder*>(&trouble))
		return "La cartella della carriera non si apre (" + closed->folder.string() + "): ";
	return trouble.cause == FileTrouble::Cause::DiskFull
			   ? "Il disco è pieno e la tua carriera non si apre. Libera spazio: "
			   : "Un altro programma tiene occupato il file della carriera: ";
}

SavePtr EncryptedLocalSaveManager::LoadOrCreate() {
	DatabaseManager::EnsureLoaded();
	State& store = TheStore();
	Loaded loaded;
	try {
		loaded = Load();
		store.unread.clear();
	} catch (const FileTrouble& error) {
		Log::Error(std::string("[Save] ") + error.what());
		store.unread = FilePath();
		store.whyUnread = error.cause;
		OnTrouble(WhyUnread(error) + std::string(NothingSaved));
		if (!store.current || store.currentFolder != Folder()) store.current = SaveData::CreateNew();
		store.currentFolder = Folder();
		return store.current;
	}
	SavePtr& career = loaded.career;
	const bool isLost = !career || loaded.copy; // the one saved last
	if (!career) career = SaveData::CreateNew();
	if (loaded.copy) {
		career->playerId = Crypto::Guid(); // else the newer one in the cloud would count as the same
		SaveGameSystem::SetLastPlayed(career->lastModifiedUtcTicks);
	}
	// The copy in the cloud may be newer, or the only one left: it must not be replaced by this one.
	if (isLost && !store.deleted.contains(FilePath()) && !Cloud::CloudSession::MetAccount().empty())
		Cloud::CloudSession::SetMetAccount("");
	store.current = career;
	store.currentFolder = Folder();

	if (loaded.legacy && DeviceKeyVault::GetMasterKey() && Save(career))
		Log::Info("[Save] Salvataggio migrato alla chiave " + DeviceKeyVault::Backend());
	else if (loaded.older)
		Save(career);
	if (career->PurgeRemovedParts() > 0) Save(career);
	if (ApplyBalance(*career)) Save(career);
	return career;
}

void EncryptedLocalSaveManager::SortCopies(std::vector<fs::path>& copies, std::string_view prefix) {
	const std::string now = std::string(prefix) + Clock::UtcStamp();
	std::ranges::sort(copies, {}, [&now](const fs::path& copy) {
		const std::string name = copy.filename().string();
		return std::pair(name.substr(0, now.size()) <= now, name);
	});
}

bool EncryptedLocalSaveManager::ApplyBalance(SaveData& career) {
	if (career.balanceRev > 0) return false;
	for (const ItemPtr& item : career.inventory) {
		if (std::ranges::find(RebalancedClutches, item->partId) == std::end(RebalancedClutches)) continue;
		item->wear = 0;
		for (const OwnedVehiclePtr& vehicle : career.vehicles)
			if (std::ranges::count(vehicle->installedItemUids, item->uid) > 0) vehicle->clutchWear = 0;
	}
	career.balanceRev = BalanceRev;
	career.Touch();
	return true;
}

void EncryptedLocalSaveManager::DeleteSave() {
	std::error_code ignored;
	fs::remove(FilePath(), ignored);
	fs::remove(PreviousPath(), ignored);
	TheStore().current = nullptr;
	TheStore().unread.clear();
	TheStore().deleted.insert(FilePath());
}

} // namespace Torvella
