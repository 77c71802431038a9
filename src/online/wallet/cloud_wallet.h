#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "engine/core/component.h"
#include "engine/core/event.h"
#include "engine/core/record.h"
#include "engine/core/routine.h"

namespace Torvella::Engine {
class Text;
}

/// While the player is signed in, the career's money mirrors a wallet of coins that the back end keeps. Every change of
/// the money waits in a queue, kept from run to run, until the back end has judged it; its balance plus what still
/// waits is the career's money.
namespace Torvella::Cloud {

class CloudWallet final : public Engine::Component {
public:
	struct Op {
		std::string id;
		int delta = 0; // coins; negative = spent, 0 = a claim that the back end judges
		std::string reason;
		RECORD_FIELDS(id, delta, reason)
	};
	struct OpList {
		std::vector<Op> ops; // oldest first
		RECORD_FIELDS(ops)
	};

	static void Boot();   // once, after the first scene
	static bool Active(); // signed in on this device

	static void Record(int delta, const std::string& reason);
	static void Report(const std::string& reason);
	static void ClaimDaily(); // the daily bonus, when it is due
	/// A tap on the label brings the money up to date. May be called every frame.
	static void MakeSyncTap(Engine::Text* label);
	static void ForceSync(); // as that tap: says how it went
	static void SyncNow();

	static int Pending(); // operations that wait
	static void ApplyToSave(int64_t credits);
	static inline std::string LastError;           // of the last attempt to send operations; empty = none
	static inline std::function<void()> OnBalance; // the career's money has changed by a sync; may be empty
	static void Forget();                          // as at the start of the program

	void OnFrame() override;
	void OnEnable() override;
	void OnDisable() override;
	void OnPause(bool paused) override;

private:
	Engine::Routine Reconnect();
	Engine::Routine Sync();
	Engine::Routine Migrate();
	Engine::Routine SendQueue(bool& sent);
	Engine::Routine RefreshBalance();

	double nextSync = 0, nextReconnect = 0; // unscaled s
	Engine::Subscription moneyChanged, sceneLoaded;
};

} // namespace Torvella::Cloud
