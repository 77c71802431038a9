#pragma once

#include <deque>
#include <set>
#include <string>
#include <string_view>

#include "engine/core/component.h"
#include "engine/core/log.h"

/// Tells the back end what went wrong on this device: errors of the log and refusals of the coin wallet. Few, rarely,
/// only while the player is signed in, and never a secret.
namespace Torvella::Cloud {

class AgentWatchdogClient final : public Engine::Component {
public:
	static constexpr int MaxPerSession = 25; // reports a run
	static constexpr double MinGap = 20;     // s between two

	static void Boot(); // once, after the first scene

	void OnLog(Engine::Log::Level level, const std::string& line);
	void Enqueue(const std::string& kind, const std::string& message, const std::string& context);

	void OnCreate() override;
	void OnDestroy() override;
	void OnFrame() override;

private:
	struct Report {
		std::string kind, message, context;
	};
	void WatchWallet();
	Engine::Routine Send(Report report);

	std::deque<Report> queue;
	std::set<std::string> seen; // kind and beginning of every report of this run
	int sent = 0;
	double nextSend = 0, nextWalletCheck = 0; // unscaled s
	std::string lastWalletError;
	bool sending = false;
	int listener = 0;
};

/// Without tokens, e-mail addresses and the name of the player's home folder.
std::string WithoutSecrets(std::string_view text);

} // namespace Torvella::Cloud
