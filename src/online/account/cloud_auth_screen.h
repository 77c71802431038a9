#pragma once

#include <string>
#include <string_view>

#include "engine/core/component.h"
#include "engine/core/event.h"
#include "engine/core/object.h"
#include "engine/core/routine.h"
#include "engine/ui/graphic.h"
#include "online/account/app_version_gate.h"

/// The way into the online game, once a run: checks the version, restores or asks for the account and hands over.
/// Without a connection it hands over, too, and the game goes on offline. Afterwards online work that must outlive a
/// scene runs on it: `CloudAuthScreen::I->Run(…)`.
namespace Torvella::Cloud {

class CloudAuthScreen final : public Engine::Component {
public:
	static inline Engine::Handle<CloudAuthScreen> I;
	static inline bool Ready = false;      // has handed over, or there is nothing online
	static inline Engine::Event<> OnReady; // once, at the first hand-over; never without an online layer

	static bool Enabled(); // the game knows a back end
	static void Begin();   // the first scene calls it when it starts; later calls do nothing

	/// A customer code as the back end writes it: "tv 12 34" is "TV-1234".
	static std::string NormalizeCode(std::string_view text);
	static void Forget(); // as at the start of the program

private:
	Engine::Routine Flow();
	Engine::Routine DoLogin(std::string user, std::string password, Engine::Handle<Engine::Text> message);
	Engine::Routine DoSignup(std::string email, std::string password, std::string name, std::string invite,
							 Engine::Handle<Engine::Text> message);
	Engine::Routine AfterLogin();
	void GoOffline();
	void Finish();

	// Cards: one at a time, over everything.
	void Card(std::string_view title, std::string_view text);
	void ShowBlocked(const AppVersionGate::Result& result);
	void ShowLogin(std::string_view error);
	void ShowSignup(std::string_view error, std::string_view invite);
	void ShowConfirmation(const std::string& email);
	void ShowClosedAccount(const std::string& title, const std::string& reason);
	static void DeviceGuide();

	Engine::Handle<Engine::Node> overlay, card;
	bool busy = false; // a sign-in or sign-up is under way
};

} // namespace Torvella::Cloud
