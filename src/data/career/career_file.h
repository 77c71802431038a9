#pragma once

#include <filesystem>
#include <functional>
#include <optional>

#include "data/career/career.h"
#include "engine/core/event.h"
#include "engine/core/files.h"

namespace Torvella {

/// The career's file: sealed with this device's key, written beside and renamed, with a copy of the last one and hourly
/// backups. It always gives a career and never loses one: what does not open is set aside, and what another program
/// holds is not written over.
namespace EncryptedLocalSaveManager {

inline constexpr std::string_view MagicLegacy = "TVS1", MagicVault = "TVS2";
inline constexpr int Iterations = 12000;
inline constexpr int BalanceRev = 1;
/// Clutches that the first balance revision made new again, because they had been wearing too fast.
inline constexpr std::string_view RebalancedClutches[] = {
	"frizione_hartz_frizione_racing_multidisco_hartz5",
	"frizione_fabbri_racing_frizione_racing_multidisco_fabbri_racing_fb36",
	"frizione_quattrini_frizione_racing_multidisco_quattrini_m2",
	"frizione_crimaz_frizione_racing_multidisco_crimaz",
};

const SavePtr& Current(); // the live career, or null
/// The slot's career could not be read just then, and may be sound: the live one only stands in for it, and is not
/// saved.
bool IsUnread();
const std::filesystem::path& SlotFolder(); // empty = the data folder itself
void SetSlotFolder(const std::filesystem::path& folder);
std::filesystem::path FilePath();

Engine::Bytes Encrypt(std::string_view json);
/// The career's text, or nothing for what is no valid container under this device's keys.
std::optional<std::string> TryDecrypt(Engine::ByteView container, bool* legacy = nullptr);
/// Seals and writes; the career becomes the live one. False when it could not be written; never raises.
/// `durable`: waits for the disk.
bool Save(const SavePtr& career, bool durable = false);
SavePtr LoadOrCreate();
/// After each attempt to write the career, the workshop's state or a slot's summary: the file, and whether it is
/// written. The notice log listens.
inline Engine::Event<const std::filesystem::path&, bool> OnWritten;
void NoteFailure(const std::filesystem::path& file, const std::exception& problem); // that it was not written
std::string WhyNotSaved(); // of the last one noted: "il disco è pieno (FOLDER)"
/// While another program holds a file of the career.
inline constexpr std::string_view NothingSaved = "in questa partita non si salva nulla. Chiudi il gioco e riaprilo.";
/// What became of a career or a workshop's state that did not open, in Italian.
inline Engine::Event<const std::string&> OnTrouble;

/// Sorts copies by the time in their names, oldest first; `prefix` stands before it. A time yet to come is of a clock
/// that was set back since: such a copy counts as the oldest.
void SortCopies(std::vector<std::filesystem::path>& copies, std::string_view prefix);

bool ApplyBalance(SaveData& career); // true when the career was brought to this balance revision now
void DeleteSave();

} // namespace EncryptedLocalSaveManager

/// The key of this device that seals careers.
namespace DeviceKeyVault {
/// 32 bytes, or nothing without a key store: careers are then sealed in the older form, with the passphrase.
std::optional<Engine::Bytes> GetMasterKey();
std::string Backend();    // "Android Keystore" or "legacy"
std::string Passphrase(); // of this machine and build; never stored or logged
/// Answers the key plug-in's call; a phone port or a test sets its own. The desktop's own answer is made of the
/// passphrase, so that a career kept elsewhere opens again after the data folder is lost.
void SetProvider(std::function<Engine::Bytes(const std::filesystem::path& wrappedKey)> provider);
void ResetForTests();
} // namespace DeviceKeyVault

} // namespace Torvella
