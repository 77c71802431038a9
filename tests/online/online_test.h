#pragma once

#include <chrono>
#include <functional>
#include <thread>

#include <gmock/gmock.h>

#include "data/catalogue/database_manager.h"
#include "data/online/cloud_session.h"
#include "engine/core/files.h"
#include "online/account/cloud_auth_screen.h"
#include "support/backend/online_content.h"
#include "support/driver.h"

namespace Torvella::Tests {

/// A part of the catalogue that can be bought and sold.
inline std::string PricedPart() {
	for (const PartPtr& part : DatabaseManager::AllParts())
		if (part->price >= 1 && part->Category() == PartCategory::Exhaust) return part->id;
	return "";
}

/// A player with an account, and the back end that knows it.
class OnlineTest : public testing::Test {
protected:
	explicit OnlineTest(Driver::Options options = {.pictures = false}) : game("", options) {
		// His career's money has become coins long ago.
		backEnd.Change([&](Online::World& world) { world.AccountNamed(marco).migrated = true; });
	}
	/// Replies take real time, however fast the frames are.
	bool Await(const std::function<bool()>& condition) {
		for (int frame = 0; frame < 5000; ++frame) {
			if (condition()) return true;
			game.Frames(1);
			std::this_thread::sleep_for(std::chrono::milliseconds(1));
		}
		return false;
	}
	bool AwaitText(std::string_view text) {
		return Await([&] { return game.Sees(text); });
	}
	void SignIn(const std::string& user = "marco@example.it", const std::string& password = "segreta") {
		Cloud::CloudAuthScreen::Begin();
		ASSERT_TRUE(AwaitText("ACCEDI A TORVELLA"));
		game.Click("EmailCodice");
		game.Type(user);
		game.Click("Password");
		game.Type(password);
		game.Click("Accedi");
	}
	void SignInAndPlay() {
		SignIn();
		ASSERT_TRUE(Await([] { return Cloud::CloudAuthScreen::Ready; }));
	}
	int64_t Coins() {
		int64_t credits = 0;
		backEnd.Change([&](Online::World& world) { credits = world.AccountNamed(marco).credits; });
		return credits;
	}

	BackEnd backEnd;
	const std::string marco = backEnd.AddAccount("marco@example.it", "segreta", "Marco", 500);
	const OnlineContent content{backEnd};
	Driver game;
};

} // namespace Torvella::Tests
