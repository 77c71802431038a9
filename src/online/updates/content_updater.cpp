/*
 * Looks for a newer content set, downloads it and makes the game reload with it. Check reads the
 * manifest and, when its version is higher than the local one, stores it in Remote with the state
 * Disponibile, which DownloadNow requires. Download puts the files together through ContentSet,
 * installs the set and ends in ApplyNow. State, Message, Progress and Remote are static and shared
 * with the callers, who learn of changes through Changed. The routines run on a node that outlives
 * scene changes.
 */
#include "online/updates/content_updater.h"

#include "data/career/workshop_file.h"
#include "data/catalogue/content_store.h"
#include "data/catalogue/database_manager.h"
#include "data/catalogue/exhaust_database.h"
#include "engine/core/clock.h"
#include "engine/core/crypto.h"
#include "engine/core/device.h"
#include "engine/core/format.h"
#include "engine/core/http.h"
#include "engine/core/json.h"
#include "engine/core/scenes.h"
#include "engine/core/text.h"
#include "online/account/app_version_gate.h"
#include "online/updates/content_set.h"
#include "online/updates/update_checker.h"
#include "online/updates/version_text.h"

namespace Torvella::Cloud {

using namespace Engine;
namespace fs = std::filesystem;

static constexpr float CheckTimeoutS = 10, ReloadAfterS = 1.2f;
static constexpr double BytesPerMB = 1'048'576;

// What the game calls

InAppContentUpdater& InAppContentUpdater::Instance() {
	static Handle<InAppContentUpdater> instance;
	if (!instance) {
		Node& node = Node::Create("InAppContentUpdater");
		node.KeepAcrossScenes();
		instance = node.Add<InAppContentUpdater>();
	}
	return *instance;
}

void InAppContentUpdater::Forget() {
	State = Stato::Mai;
	Message.clear();
	Remote = nullptr;
	Progress = 0;
	Changed.Clear();
}

// State and message are both in place before the event, so a listener doesn't see a new state with
// an old text.
void InAppContentUpdater::Set(Stato state, std::string message) {
	State = state;
	Message = std::move(message);
	Changed();
}

void InAppContentUpdater::CheckNow(bool manual) {
	// This return leaves out the check for a new build as well.
	if (State == Stato::Controllo || State == Stato::Download) return;
	InAppContentUpdater& updater = Instance();
	updater.Run(updater.Check(manual));
	UpdateChecker::CheckNow();
}

void InAppContentUpdater::DownloadNow() {
	// Remote alone is not enough: Check also fills it for a set that needs a newer app, with the
	// state Errore.
	if (State != Stato::Disponibile || !Remote) return;
	InAppContentUpdater& updater = Instance();
	updater.Run(updater.Download(Remote));
}

std::string InAppContentUpdater::DefaultManifestUrl() {
	const std::string base = AppVersionGate::UpdateBase();
	// Cuts the slashes at the end before adding one: "host/data//" gives
	// "host/data/content_version.json".
	return base.empty() ? "" : base.substr(0, base.find_last_not_of('/') + 1) + "/content_version.json";
}

std::string InAppContentUpdater::ManifestUrl() {
	// An address in this file goes before the default; a missing or blank file counts as none.
	const std::string text = Files::TryReadText(ContentStore::Root() / "manifest_url.txt").value_or("");
	const std::string_view own = Trim(text);
	return own.empty() ? DefaultManifestUrl() : std::string(own);
}

bool InAppContentUpdater::ForThisPlatform(const FileEntry& file) {
	return file.platform.empty() || file.platform == ContentStore::PlatformFolder();
}

int64_t InAppContentUpdater::DownloadBytes() {
	int64_t sum = 0;
	if (Remote)
		for (const FileEntry& file : Remote->files)
			if (ForThisPlatform(file)) sum += std::clamp(file.bytes, int64_t(0), INT64_MAX - sum);
	return sum;
}

std::string InAppContentUpdater::SizeText() {
	// 52,428,800 bytes are 50 MB and show no decimal; below 10 MB there is one.
	const double megabytes = double(DownloadBytes()) / BytesPerMB;
	return Number(megabytes, megabytes < 10 ? "0.0" : "0") + " MB";
}

// The check

Routine InAppContentUpdater::Check(bool manual) {
	const std::string url = ManifestUrl();
	if (url.empty()) {
		Set(Stato::Aggiornato, "Nessun aggiornamento dei contenuti disponibile.");
		co_return;
	}
	Set(Stato::Controllo, "Controllo aggiornamenti…");
	// The ticks make the address differ from check to check, so a cache that goes by the address
	// has no old manifest to give.
	Http::Request request{.url = url + "?t=" + std::to_string(Clock::UtcTicks()), .timeoutSeconds = CheckTimeoutS};
	const auto call = Http::Send(std::move(request));
	co_await Http::Finished(call);
	// An automatic check that fails still sets the state Errore, but without a text, so the player
	// isn't told of it.
	const auto fail = [manual](std::string_view message) { Set(Stato::Errore, manual ? std::string(message) : ""); };
	if (call->outcome != Http::Outcome::Success) {
		fail("Nessuna connessione o aggiornamenti non pubblicati: il gioco continua con i dati attuali");
		co_return;
	}

	std::shared_ptr<Manifest> found;
	try {
		found = ReadJson<Manifest>(call->text);
	} catch (const JsonError&) { // as if there were none
	}
	// A manifest without a version keeps the default 0 and is refused here like an unreadable one.
	if (!found || found->contentVersion <= 0) {
		fail("Risposta del server aggiornamenti non valida");
	} else if (IsLowerVersion(Device::Version(), found->minAppVersion)) {
		// This text appears after an automatic check too, since the player has to act on it.
		Remote = found;
		Set(Stato::Errore, "L'aggiornamento " + found->versionName + " richiede l'app " + found->minAppVersion +
							   " o successiva: scarica prima la nuova versione");
	} else if (found->contentVersion > ContentStore::LocalVersion()) {
		Remote = found;
		Set(Stato::Disponibile, "Nuovo aggiornamento disponibile");
	} else {
		// Without a name the number takes its place: version 12 shows as "v12".
		const std::string name =
			found->versionName.empty() ? std::to_string(found->contentVersion) : found->versionName;
		Set(Stato::Aggiornato, manual ? "Contenuti aggiornati (v" + name + ")" : "");
	}
}

// The download

Routine InAppContentUpdater::Download(std::shared_ptr<Manifest> set) {
	// The routine holds its own pointer to the manifest, so the loop below stays valid when Remote
	// is emptied or replaced.
	Progress = 0;
	Set(Stato::Download, "Download in corso…");
	// ContentSet::Prepare finds leftovers by the beginning "staging_"; a different name here would
	// escape that cleaning.
	const fs::path staging = ContentStore::Root() / ("staging_" + std::to_string(set->contentVersion));
	std::string error = ContentSet::Prepare(staging);
	// At least 1, because a set without listed sizes would otherwise divide by zero.
	const double total = double(std::max<int64_t>(1, DownloadBytes()));
	double done = 0;
	for (const FileEntry& file : set->files) {
		if (!error.empty()) break;
		if (!ForThisPlatform(file)) continue;
		const auto destination = ContentSet::Destination(staging, file);
		if (!destination) {
			error = "Pacchetto non valido: " + file.path;
			break;
		}
		const auto call = Http::Send({.url = file.url, .saveTo = *destination});
		const double size = double(std::max<int64_t>(0, file.bytes));
		while (!call->Done()) {
			// With a total of 200, 50 done and half of a file of 100 received, this is (50 + 50) /
			// 200 = 0.5.
			Progress = float(std::clamp((done + std::floor(call->progress * size)) / total, 0.0, 1.0));
			Changed();
			co_await NextFrame();
		}
		if (call->outcome == Http::Outcome::Success)
			error = ContentSet::Verify(*destination, file);
		else if (call->outcome == Http::Outcome::Data)
			error = "Il disco non prende il file (" + file.path +
					"): libera spazio e riprova, i dati attuali non sono stati toccati";
		else
			error = "Download interrotto (" + file.path + "): riprova, i dati attuali non sono stati toccati";
		// Adds the listed size, not the received one, to match how the total was made.
		done += size;
	}
	// Reached with an empty error only if the files for this platform have passed; any failure
	// before it shares the clean-up below, which leaves the active set alone.
	if (error.empty()) error = ContentSet::Install(staging, *set);
	if (!error.empty()) {
		std::error_code ignored;
		fs::remove_all(staging, ignored);
		Set(Stato::Errore, error);
		co_return;
	}
	Progress = 1;
	Set(Stato::Pronto, "Aggiornamento " + set->versionName + " installato: ricarico il gioco…");
	co_await RealSeconds(ReloadAfterS);
	const auto nothingBreaksOff = [] { // neither a race nor porting work
		const std::string scene = Scenes::ActiveName();
		return scene != WorkshopSaveSystem::RaceScene && scene != WorkshopSaveSystem::ClassicScene;
	};
	// The set is already installed by now; just the reload waits, because ApplyNow loads the scene
	// anew.
	co_await Until(nothingBreaksOff);
	ApplyNow();
}

void InAppContentUpdater::ApplyNow() {
	ExhaustDatabase::Reload(); // the catalogue takes the exhausts' figures from there
	DatabaseManager::Reload();
	if (!DatabaseManager::Usable()) {
		DatabaseManager::MakeUsable();
		Set(Stato::Errore, "Aggiornamento inutilizzabile: il gioco continua con i dati di serie");
	}
	// Also after a failure: the scene is loaded again so that it starts from the data now in
	// memory.
	Scenes::Load(Scenes::ActiveName());
}

} // namespace Torvella::Cloud
