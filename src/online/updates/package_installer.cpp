/*
 * Downloads the package of a new build, compares it with the expected size and fingerprint, and
 * passes it to Android's installer. DownloadAndInstall does the first two steps and ends in
 * Install, which polls the installer's status. A failure goes through Refuse, which just ends the
 * attempt with a text, or through Fallback, which also opens the download in the browser.
 * Downloading, Progress and DownloadText carry the state to the rest of the program meanwhile.
 */
#include <future>

#include "engine/core/clock.h"
#include "engine/core/crypto.h"
#include "engine/core/device.h"
#include "engine/core/files.h"
#include "engine/core/format.h"
#include "engine/core/http.h"
#include "engine/core/text.h"
#include "online/account/app_version_gate.h"
#include "online/updates/update_checker.h"

/// The way of a new build onto a phone: download, check, hand over to the system's installer.
namespace Torvella::Cloud {

using namespace Engine;
namespace fs = std::filesystem;

static constexpr uintmax_t SmallestPackage = 1'000'000; // bytes
static constexpr double BytesPerMB = 1'048'576;
static constexpr double PollEveryS = 0.25, InstallerTimeoutS = 180, ShownAfterS = 20;

void UpdateChecker::Refuse(const std::string& text) {
	Downloading = false;
	DownloadText = text;
	Message(text);
}

void UpdateChecker::Fallback(const std::string& text) {
	Refuse(text);
	// Tested again, because buildUrl may have been replaced by a check since the download began.
	if (TrustedUrl(buildUrl)) Device::OpenUrl(buildUrl);
}

static std::string ProgressText(const Http::Call& call, int64_t bytes) {
	const int percent = int(std::nearbyint(call.progress * 100));
	std::string text = "Scarico la versione " + UpdateChecker::LatestName + ": " + std::to_string(percent) + "%";
	// With 5,242,880 of 20,971,520 bytes received the text ends in "25%  (5 di 20 MB)"; without a
	// listed size the percentage stands alone.
	if (bytes >= 1)
		text += "  (" + Number(double(call.received) / BytesPerMB, "0") + " di " +
				Number(double(bytes) / BytesPerMB, "0") + " MB)";
	return text;
}

static bool IsComplete(const fs::path& package, int64_t bytes) {
	std::error_code error;
	const uintmax_t size = fs::file_size(package, error);
	// The minimum holds even where the listed size matches: a package of 900,000 bytes is refused.
	// Without a listed size it is the one test.
	return !error && size >= SmallestPackage && (bytes <= 0 || size == uintmax_t(bytes));
}

static std::string HashOf(const fs::path& file) {
	try {
		// Runs on another thread. An exception left to itself would be kept in the future and
		// thrown again by get() in the middle of the routine.
		return Crypto::Hex(Crypto::Sha256OfFile(file));
	} catch (const std::exception&) {
		return "";
	}
}

Routine UpdateChecker::DownloadAndInstall() {
	// Address and fingerprint come from the update base: over plain http both could be forged.
	if (!TrustedUrl(buildUrl) || !Lower(AppVersionGate::UpdateBase()).starts_with("https://")) {
		Refuse("Indirizzo di download non autorizzato: aggiornamento bloccato per sicurezza");
		co_return;
	}
	Downloading = true;
	Progress = 0;
	DownloadText = "Scarico la versione " + LatestName + "…";
	const fs::path package = Files::DataFolder() / "aggiornamento.apk";
	std::error_code ignored;
	// A package left by an earlier attempt must not pass for this one; having none is no error.
	fs::remove(package, ignored);

	const std::string url = buildUrl, expected(Trim(apkSha256)); // a check may run meanwhile
	const int64_t bytes = apkBytes;
	const auto call = Http::Send({.url = url, .saveTo = package});
	while (!call->Done()) {
		Progress = call->progress;
		DownloadText = ProgressText(*call, bytes);
		co_await NextFrame();
	}
	if (call->outcome != Http::Outcome::Success) {
		Fallback("Download non riuscito (" + call->error + "): apro il download nel browser");
		co_return;
	}
	if (!IsComplete(package, bytes)) {
		Fallback("File scaricato incompleto: apro il download nel browser");
		co_return;
	}
	// The app doesn't install a package that it can't compare, even when the download is complete.
	if (expected.empty()) {
		Fallback("Il pacchetto non ha un'impronta per verificarlo: apro il download nel browser");
		co_return;
	}

	DownloadText = "Controllo l'impronta di sicurezza del file…";
	co_await NextFrame();
	// The async policy is needed: a deferred task would not start by itself, its status would
	// never be ready, and the wait below would not end.
	auto hash = std::async(std::launch::async, HashOf, package);
	const auto hashed = [&hash] { return hash.wait_for(std::chrono::seconds(0)) == std::future_status::ready; };
	co_await Until(hashed);
	if (!EqualsIgnoreCase(hash.get(), expected)) {
		// Refuse and not Fallback: the browser would fetch the file from the same address.
		fs::remove(package, ignored);
		Refuse("File scaricato NON autentico (impronta diversa): cancellato e non installato. Riprova o scarica dal "
			   "gruppo Telegram ufficiale.");
		co_return;
	}
	co_await Install(package);
}

/// Follows the system's installer until the player is asked to confirm.
Routine UpdateChecker::Install(fs::path package) {
	Progress = 1;
	DownloadText = "Download completato e verificato: preparo l'installazione…";
	if (const std::string error = Device::Phone().InstallPackage(package); !error.empty()) {
		Fallback("Installazione dall'app non disponibile (" + error + "): apro il download nel browser");
		co_return;
	}
	const double start = Clock::RealTime();
	// Ends after 180 s even if the installer never asks for the confirmation; the last text then
	// goes to the player as it is.
	while (Clock::RealTime() - start < InstallerTimeoutS) {
		const std::string status = Device::Phone().InstallStatus();
		constexpr std::string_view Copying = "copia";
		if (status.starts_with("errore")) {
			Fallback("Installazione non avviata (" + status + "): apro il download nel browser");
			co_return;
		}
		if (status.starts_with(Copying))
			DownloadText =
				"Preparo l'installazione: " + std::string(Trim(std::string_view(status).substr(Copying.size()))) + "%";
		if (status == "conferma") {
			DownloadText = "Conferma \"Aggiorna\" nella finestra di Android: i salvataggi restano";
			break;
		}
		co_await RealSeconds(PollEveryS);
	}
	Message(DownloadText);
	// Downloading stays set for another 20 s, so the attempt still counts as running while the
	// last text is shown.
	co_await RealSeconds(ShownAfterS);
	Downloading = false;
}

} // namespace Torvella::Cloud
