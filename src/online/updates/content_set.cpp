/*
 * Builds a new content set in a staging folder beside the active one and then exchanges the two by
 * moving folders. Prepare comes first, then Destination and Verify for the files that are
 * downloaded, and Install last. The replaced set stays as the previous one, from which both
 * Install and Prepare can recover.
 */
#include "online/updates/content_set.h"

#include "data/catalogue/content_store.h"
#include "engine/core/crypto.h"
#include "engine/core/file_moves.h"
#include "engine/core/json.h"
#include "engine/core/text.h"

namespace Torvella::Cloud {

namespace fs = std::filesystem;
using namespace Engine;

/// The set that the last exchange replaced.
static fs::path Previous() { return ContentStore::Root() / "previous"; }

/// Of every version: what broke off with the game would fill the disk for good.
static void RemoveStaged() {
	// Iterating over a folder that doesn't exist would throw, and Prepare would report a failure
	// where there is nothing to remove.
	if (!fs::exists(ContentStore::Root())) return;
	for (const fs::directory_entry& entry : fs::directory_iterator(ContentStore::Root()))
		if (entry.path().filename().string().starts_with("staging_")) fs::remove_all(entry.path());
}

std::string ContentSet::Prepare(const fs::path& staging) {
	try {
		RemoveStaged();
		// Makes the parent alone: the staging folder itself has to be absent for the copy below.
		fs::create_directories(staging.parent_path());
	} catch (const std::exception& error) {
		return std::string("Impossibile preparare la cartella: ") + error.what();
	}
	try {
		// An exchange that broke off may have left no active set, only the one before.
		const fs::path inUse = fs::exists(ContentStore::ActiveDir()) ? ContentStore::ActiveDir() : Previous();
		if (fs::exists(inUse))
			fs::copy(inUse, staging, fs::copy_options::recursive); // on Windows never into a folder that is there
		else
			fs::create_directory(staging);
	} catch (const std::exception& error) {
		return std::string("Copia dei dati attuali fallita: ") + error.what();
	}
	return "";
}

std::optional<fs::path> ContentSet::Destination(const fs::path& staging, const InAppContentUpdater::FileEntry& file) {
	if (!Files::IsSafeRelative(file.path) || Contains(file.path, "..")) return {};
	// On "android" a bundle with the path "a/b" goes to bundles/android/a/b; other types keep
	// their path directly under the staging folder.
	if (file.type == "bundle") return staging / "bundles" / ContentStore::PlatformFolder() / file.path;
	return staging / file.path;
}

std::string ContentSet::Verify(const fs::path& downloaded, const InAppContentUpdater::FileEntry& file) {
	try {
		// The size comes first because it is cheap, while the hash reads the whole file. A
		// negative size counts as unchecked too; the cast would make it enormous.
		if (file.bytes > 0 && fs::file_size(downloaded) != uintmax_t(file.bytes))
			return "File incompleto: " + file.path;
		if (!file.sha256.empty() && !EqualsIgnoreCase(Crypto::Hex(Crypto::Sha256OfFile(downloaded)), file.sha256))
			return "File danneggiato (controllo SHA-256): " + file.path;
		return "";
	} catch (const std::exception& error) {
		return "File illeggibile (" + file.path + "): " + error.what();
	}
}

std::string ContentSet::Install(const fs::path& staging, const InAppContentUpdater::Manifest& set) {
	const fs::path active = ContentStore::ActiveDir();
	try {
		// Written before the exchange, so the moved folder already carries its own version and not
		// the copied one.
		Files::WriteWhole(staging / "content_version.json", WriteJson(set, JsonStyle::Indented), Files::Durable::Yes);
		if (fs::exists(active)) {
			// Done only when there is an active set; otherwise the previous one may be the last
			// that is left.
			fs::remove_all(Previous());
			Files::Move(active, Previous());
		}
		Files::Move(staging, active);
		return "";
	} catch (const std::exception& error) {
		std::error_code ignored;
		// No active set means the second move failed, so the old set goes back to its place.
		if (!fs::exists(active, ignored)) Files::TryMove(Previous(), active);
		return std::string("Installazione fallita: ") + error.what();
	}
}

} // namespace Torvella::Cloud
