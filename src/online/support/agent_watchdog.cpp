/*
 * Turns error lines of the log and refusals of the wallet into short reports and sends them to the
 * back end one at a time. OnLog and WatchWallet both feed Enqueue, which cleans the text, drops
 * repeats and keeps the cap for the run. OnFrame takes the oldest report from the queue and hands
 * it to Send; while no account is connected the reports wait there.
 */
#include "online/support/agent_watchdog.h"

#include "data/online/cloud_api.h"
#include "data/online/cloud_session.h"
#include "data/online/mini_json.h"
#include "engine/core/clock.h"
#include "engine/core/device.h"
#include "engine/core/node.h"
#include "engine/core/scenes.h"
#include "engine/core/system.h"
#include "engine/core/text.h"
#include "online/account/cloud_auth_screen.h"
#include "online/reply.h"
#include "online/wallet/cloud_wallet.h"

namespace Torvella::Cloud {

using namespace Engine;

static constexpr double WalletCheckEvery = 15, LookForAccountEvery = 1;             // s
static constexpr size_t KeyLength = 120, MessageLength = 600, ContextLength = 1200; // characters
static constexpr std::string_view OwnTag = "[Watchdog]", ExceptionTag = "[Engine]"; // what the engine has caught

void AgentWatchdogClient::Boot() {
	if (Scenes::First<AgentWatchdogClient>()) return;
	Node& node = Node::Create("AgentWatchdog");
	node.KeepAcrossScenes();
	node.Add<AgentWatchdogClient>();
}

void AgentWatchdogClient::OnCreate() {
	// The listener keeps a bare pointer to this component: without the removal in OnDestroy a
	// later log line would call into a destroyed object.
	const auto hear = [this](Log::Level level, const std::string& line) { OnLog(level, line); };
	listener = Log::AddListener(hear);
}
void AgentWatchdogClient::OnDestroy() { Log::RemoveListener(listener); }

// What is worth a report

static void Hide(std::string& text, std::string_view secret, std::string_view with) {
	if (!secret.empty()) text = Replace(std::move(text), secret, with);
}

static std::string WithoutAddresses(std::string text) {
	const auto belongs = [](char c) { return std::isalnum(uint8_t(c)) || std::string_view("._%+-").find(c) < 5; };
	for (size_t at = text.find('@'); at != text.npos; at = text.find('@', at + 1)) {
		size_t from = at, to = at + 1;
		while (from > 0 && belongs(text[from - 1])) --from;
		while (to < text.size() && belongs(text[to])) ++to;
		if (from == at || to == at + 1) continue;
		text.replace(from, to - from, "…");
		at = from;
	}
	return text;
}

std::string WithoutSecrets(std::string_view text) {
	std::string clean = WithoutAddresses(std::string(text));
	Hide(clean, CloudSession::AccessToken, "…");
	Hide(clean, CloudSession::RefreshToken(), "…");
	const std::filesystem::path home = System::HomeFolder();
	// A home that is the root folder is left out, or the slashes of ordinary paths would turn into
	// "~".
	Hide(clean, home == home.root_path() ? "" : home.string(), "~");
	return clean;
}

void AgentWatchdogClient::OnLog(Log::Level level, const std::string& line) {
	if (level != Log::Level::Error || line.empty() || line.starts_with(OwnTag)) return;
	const size_t end = line.find('\n');
	// The second line alone. When no further line break follows, the count is huge and substr
	// stops at the end of the text.
	const std::string context = end == line.npos ? "" : line.substr(end + 1, line.find('\n', end + 1) - end - 1);
	Enqueue(line.starts_with(ExceptionTag) ? "eccezione" : "errore", line.substr(0, end), context);
}

void AgentWatchdogClient::Enqueue(const std::string& kind, const std::string& message, const std::string& context) {
	// Waiting reports count with the sent ones, so the queue can't outgrow what may still go out.
	if (sent + int(queue.size()) >= MaxPerSession) return;
	const std::string clean = WithoutSecrets(message);
	// The key comes from the cleaned text: errors that differ only in a token, or after 120
	// characters, are one report.
	if (seen.insert(kind + "|" + Cut(clean, KeyLength)).second) queue.push_back({kind, clean, WithoutSecrets(context)});
}

void AgentWatchdogClient::WatchWallet() {
	const std::string error = CloudWallet::LastError;
	// A lost connection leaves lastWalletError alone, so the same refusal before and after it is
	// handled once.
	if (error == CloudApi::NetError || error == lastWalletError) return;
	lastWalletError = error;
	if (error.empty()) return;
	Enqueue("saldo", "portafoglio: il server ha rifiutato le operazioni in coda: " + error,
			std::to_string(CloudWallet::Pending()) + " operazioni in coda");
	CloudWallet::SyncNow();
}

// Sending

void AgentWatchdogClient::OnFrame() {
	const double now = Clock::UnscaledTime();
	if (now >= nextWalletCheck) {
		nextWalletCheck = now + WalletCheckEvery;
		WatchWallet();
	}
	if (sending || queue.empty() || now < nextSend) return;
	if (!CloudAuthScreen::Ready || !CloudSession::Connected()) {
		nextSend = now + LookForAccountEvery; // the stored account is read from a file: not every frame
		return;
	}
	Report report = std::move(queue.front());
	queue.pop_front();
	Run(Send(std::move(report)));
}

Routine AgentWatchdogClient::Send(Report report) {
	sending = true;
	++sent;
	// The gap runs from the start of a report. A failed one has left the queue and counts as sent:
	// it is not tried again.
	nextSend = Clock::UnscaledTime() + MinGap;
	co_await CloudSession::EnsureFresh();
	using MiniJson::Q;
	const std::string context = report.context + " · " + Scenes::ActiveName() + " · " + Device::Model();
	const std::string body =
		"{\"p_kind\":" + Q(report.kind) + ",\"p_message\":" + Q(Cut(report.message, MessageLength)) +
		",\"p_context\":" + Q(Cut(context, ContextLength)) + ",\"p_version\":" + Q(Device::Version()) + "}";
	const CloudApi::Replied ignore = [](const std::string&, const std::string&) {};
	co_await CloudApi::Rpc("client_report", body, ignore);
	sending = false;
}

} // namespace Torvella::Cloud
