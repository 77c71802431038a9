// The scooter on the lift, taken apart and put together by pressing what a player presses.

#include <gtest/gtest.h>

#include "engine/core/scenes.h"
#include "support/dismantler.h"
#include "workshop_rules/session/workshop_session.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Tests::Dismantler;
using Tests::Mechanic;

namespace {

constexpr std::string_view Workshop = "Garage_Allodola_Workshop";

class LiftPlay : public testing::Test {
protected:
	LiftPlay() {
		game.Seconds(1);
		game.Click("TELAIO");
	}
	static const DisassemblyState& Saved() { return WorkshopSession::Current()->vehicle->disassembly; }

	/// So that what lies on or in front of a part comes off before it.
	static std::vector<std::string> Order(const DisassemblyLogic& rules) {
		std::vector<std::string> order;
		const auto take = [&](const auto& self, const DPart& part) -> void {
			if (std::ranges::find(order, part.name) != order.end()) return;
			for (const std::string& cover : part.depends_on) self(self, *rules.Part(cover));
			for (const DPart& other : rules.Parts())
				if (other.parent == part.name) self(self, other);
			order.push_back(part.name);
		};
		for (const DPart& part : rules.Parts()) take(take, part);
		return order;
	}

	Tests::Driver game{Workshop, {.pictures = false}};
};

} // namespace

TEST_F(LiftPlay, TheWholeScooterComesOffAndGoesBack) {
	Dismantler player(game);
	const DisassemblyLogic& rules = Engine::Scenes::First<DirectInteraction>()->View()->logic;
	const std::vector<std::string> order = Order(rules);
	for (const std::string& part : order) ASSERT_NO_THROW(player.TakeOff(part)) << part;
	EXPECT_EQ(Saved().removedParts.size(), rules.Parts().size());
	for (auto part = order.rbegin(); part != order.rend(); ++part) ASSERT_NO_THROW(player.PutBack(*part)) << *part;
	EXPECT_TRUE(game.Sees("Veicolo pronto"));
	EXPECT_TRUE(Saved().removedParts.empty() && Saved().looseFasteners.empty());
}

TEST_F(LiftPlay, EveryHandDoesAPart) {
	Dismantler player(game);
	for (const auto hand : {Mechanic::Hand::Mouse, Mechanic::Hand::Touch, Mechanic::Hand::Pad}) {
		SCOPED_TRACE(int(hand));
		player.hand = hand;
		player.TakeOff("ALD_sella");
		EXPECT_EQ(Saved().removedParts, std::vector<std::string>{"ALD_sella"});
		player.PutBack("ALD_sella");
		EXPECT_TRUE(game.Sees("Veicolo pronto"));
	}
}
