/*
 * Asks the update service for its version file, compares the version in it with the running one
 * and keeps the outcome in static fields. State links the parts: Check sets it, CheckNow and
 * OnFrame start nothing while it is InCorso, and OnFrame also rests once a newer build is known. A
 * build that is found leaves its address in buildUrl, without which OpenDownload does nothing.
 */
#include "online/updates/update_checker.h"

#include "data/build_settings.h"
#include "engine/core/clock.h"
#include "engine/core/device.h"
#include "engine/core/files.h"
#include "engine/core/http.h"
#include "engine/core/json.h"
#include "engine/core/node.h"
#include "online/account/app_version_gate.h"
#include "online/updates/version_text.h"
#include "online/web_page.h"

namespace Torvella::Cloud {

using namespace Engine;

static constexpr double AutoEvery = 900; // s between automatic checks
static constexpr float CheckTimeoutS = 10;

static Handle<UpdateChecker> instance;

void UpdateChecker::Forget() {
	State = Stato::Mai;
	LatestName.clear();
	Note.clear();
	Message.Clear();
	Downloading = false;
	Progress = 0;
	DownloadText.clear();
	buildUrl.clear();
}

UpdateChecker& UpdateChecker::Instance() {
	if (!instance) {
		Node& node = Node::Create("UpdateChecker");
		node.KeepAcrossScenes();
		instance = node.Add<UpdateChecker>();
	}
	return *instance;
}

std::string UpdateChecker::VersionUrl() {
	const std::string base = AppVersionGate::UpdateBase();
	// Trailing slashes of the base go first, so "base//" and "base" both give "base/version.json".
	return base.empty() ? "" : base.substr(0, base.find_last_not_of('/') + 1) + "/version.json";
}

/// The host of an absolute https address in lower case; empty for anything else, also for one that hides its host.
static std::string HttpsHost(std::string_view url) {
	constexpr std::string_view Scheme = "https://";
	if (!Lower(url.substr(0, Scheme.size())).starts_with(Scheme)) return "";
	const std::string_view rest = url.substr(Scheme.size());
	const std::string_view authority = rest.substr(0, rest.find_first_of("/?#"));
	// With an "@" the real host stands after it, and browsers may read a backslash as a slash: the
	// text up to here could name the wrong host.
	if (authority.find_first_of("@\\ \t\r\n") != authority.npos) return "";
	return Lower(authority.substr(0, authority.find(':')));
}

bool UpdateChecker::TrustedUrl(std::string_view url) {
	const std::string host = HttpsHost(url);
	// The test for empty comes first: an update base that is not https also gives an empty host,
	// and two empty hosts would match.
	return !host.empty() && (host.ends_with(UPDATE_STORAGE_SUFFIX) || host == HttpsHost(AppVersionGate::UpdateBase()));
}

// Checks

void UpdateChecker::CheckNow() {
	UpdateChecker& checker = Instance();
	if (State != Stato::InCorso) checker.Run(checker.Check(true));
}

void UpdateChecker::OnStart() {
	if (!instance) instance = this;
	nextCheck = Clock::UnscaledTime() + AutoEvery;
	if (State == Stato::Mai) Run(Check(false));
}

void UpdateChecker::OnFrame() {
	if (instance != this || Downloading || State == Stato::InCorso || Available()) return;
	if (Clock::UnscaledTime() < nextCheck) return;
	// Set before the check runs, so a failed one also waits the full 900 s instead of starting
	// again at the next frame.
	nextCheck = Clock::UnscaledTime() + AutoEvery;
	Run(Check(false));
}

static std::shared_ptr<UpdateChecker::VersionInfo> ReadVersion(const std::string& text) {
	try {
		const auto info = ReadJson<UpdateChecker::VersionInfo>(text);
		// The running version must parse too: IsLowerVersion says false for what it can't read,
		// and Check would then report the game as up to date.
		return info && ParseVersion(info->versionName) && ParseVersion(Device::Version()) ? info : nullptr;
	} catch (const JsonError&) {
		return nullptr;
	}
}

namespace {
/// A check that ends early, with the scene of its component, does not keep the next one from starting.
struct Checking {
	Checking() { UpdateChecker::State = UpdateChecker::Stato::InCorso; }
	~Checking() {
		if (UpdateChecker::State == UpdateChecker::Stato::InCorso) UpdateChecker::State = UpdateChecker::Stato::Mai;
	}
	Checking(const Checking&) = delete;
};
} // namespace

Routine UpdateChecker::Check(bool manual) {
	const std::string url = VersionUrl();
	if (url.empty()) co_return;
	const Checking checking;
	// The ticks make the address differ from call to call, so that no cache answers with an old
	// file.
	Http::Request request{.url = url + "?t=" + std::to_string(Clock::UtcTicks()), .timeoutSeconds = CheckTimeoutS};
	const auto call = Http::Send(std::move(request));
	co_await Http::Finished(call);
	const bool answered = call->outcome == Http::Outcome::Success;
	const auto info = answered ? ReadVersion(call->text) : nullptr;
	if (!info) {
		State = Stato::Errore;
		if (manual)
			Message(answered ? "Risposta del server aggiornamenti non valida"
							 : "Nessuna connessione: impossibile controllare gli aggiornamenti");
		co_return;
	}
	LatestName = info->versionName;
	// Parts compare as numbers, so 1.10.0 is newer than 1.9.0; an equal or higher running version
	// counts as up to date.
	if (!IsLowerVersion(Device::Version(), info->versionName)) {
		State = Stato::Aggiornato;
		if (manual) Message("Hai gia' l'ultima versione (" + Device::Version() + ")");
		co_return;
	}
	State = Stato::Disponibile;
	const bool desktop = !Device::IsAndroid() && !info->exeUrl.empty();
	buildUrl = desktop ? info->exeUrl : info->apkUrl;
	apkBytes = info->apkBytes;
	apkSha256 = info->apkSha256;
	Note = info->note;
	// Sent last, and for automatic checks too: a listener that calls OpenDownload at once finds
	// buildUrl filled.
	Message("Nuova versione " + LatestName + " disponibile" + (Note.empty() ? "" : ": " + Note));
}

void UpdateChecker::OpenDownload() {
	if (buildUrl.empty() || Downloading) return;
	if (!Device::IsAndroid()) {
		OpenWebPage(buildUrl);
		return;
	}
	UpdateChecker& checker = Instance();
	checker.Run(checker.DownloadAndInstall());
}

} // namespace Torvella::Cloud
