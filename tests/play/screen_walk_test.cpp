/*
 * Presses whatever the hub and the workshop offer, at random, and checks after every press that
 * the scene is the same and that no belongings were lost, doubled or gained for nothing. Play
 * leads through the scenes, PressAndGoHome does the pressing and then finds the way back, and
 * CheckBelongings compares the career with the state that the check before left in owned and
 * money. Play therefore has to fill those two before the first press. The last check comes after a
 * restart, so it compares what was saved with what was last seen in memory.
 */
#include <map>
#include <set>

#include <gtest/gtest.h>

#include "data/career/career_file.h"
#include "data/career/workshop_file.h"
#include "engine/core/random.h"
#include "engine/core/scenes.h"
#include "engine/core/text.h"
#include "engine/ui/controls.h"
#include "support/driver.h"
#include "ui_input/transitions/scene_transition.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Node, Engine::Selectable, Engine::Vec2;

namespace {

using Names = std::vector<std::string>;

// clang-format off
const Names Keys{"enter", "space", "backspace", "delete", "tab", "z", "x"};
const Names PadButtons{"buttonSouth", "buttonEast", "buttonWest", "buttonNorth", "leftShoulder", "rightShoulder",
					   "dpad/up", "dpad/down", "dpad/left", "dpad/right"};
const Names BenchMarkers{"Marcatore_Togli", "Marcatore_Chiave", "Marcatore_Prendi", "Marcatore_MontaQui"};
/// To races, other players and the desktop; and to the other scene, which takes long to load.
const std::set<std::string> WaysOut{
	"Assistenza", "Banco", "BancoProva", "CercaAggiornamenti", "Continua", "Dremel", "Esci", "Gara", "Gare",
	"MenuPrincipale", "Negozio", "Officina", "Ponte", "Reparti", "Tab_DREMEL", "Tab_GARE"};
// clang-format on

/// A player who presses whatever the screens offer him.
class ScreenWalk {
public:
	explicit ScreenWalk(uint64_t seed) : random(seed) {}

	void Play() {
		// Large steps keep hundreds of presses short: the 0.2 s after each press are two frames.
		game.SetFrameRate(10);
		game.Click("ENTRA IN OFFICINA");
		game.Click("Inizia");
		owned = Owned();
		money = Career().money;
		PressAndGoHome(100);
		game.Click("ENTRA IN OFFICINA");
		ASSERT_TRUE(game.Arrives(WorkshopSaveSystem::WorkshopScene));
		PressAndGoHome(500);
		PressAndGoHome(100);
		game.Restart("");
		EncryptedLocalSaveManager::LoadOrCreate();
		CheckBelongings();
	}

private:
	static const SaveData& Career() { return *EncryptedLocalSaveManager::Current(); }

	void PressAndGoHome(int times) {
		const std::string scene(Engine::Scenes::ActiveName());
		// Ends at the first failure, so that the trace names the press that caused it and later
		// ones don't bury it.
		for (int i = 1; i <= times && !testing::Test::HasFailure(); ++i) {
			// Done anew before each press, because it reaches just the controls that exist at that
			// moment, and a press may have brought new ones.
			SwitchWaysOut(false);
			pressed = PressAnything();
			game.Seconds(0.2);
			SCOPED_TRACE(scene + ", press " + std::to_string(i) + ": " + pressed);
			ASSERT_EQ(Engine::Scenes::ActiveName(), scene);
			CheckBelongings();
		}
		for (int tries = 0;; ++tries) {
			// The button looked for next is itself one of the ways out, so it would never count as
			// offered while these are switched off.
			SwitchWaysOut(true);
			if (Offered().contains("Continua")) return;
			// Twenty presses of Escape, with a second after each, have to be enough from any
			// screen.
			ASSERT_LT(tries, 20) << "no way home after " << pressed;
			game.Key("escape");
			game.Seconds(1);
		}
	}
	static void SwitchWaysOut(bool on) {
		for (Selectable* control : Selectable::All())
			if (WaysOut.contains(control->node().name)) control->SetInteractable(on);
	}

	/// Where a press reaches a control, by the beginning of its name: all tabs or shelves together are one choice.
	static std::map<std::string, std::vector<Vec2>> Offered() {
		std::map<std::string, std::vector<Vec2>> offered;
		for (const Selectable* control : Selectable::All()) {
			const std::string& name = control->node().name;
			const Vec2 at = control->node().Get<Engine::UiTransform>()->OnScreen().Centre();
			// A control counts if it is on top at its own centre; one that is covered by a panel
			// is left out. The part of the name before the first underscore is the key, so
			// "Tab_MOTORE" goes under "Tab", and a name without one is kept whole.
			if (control->Interactable() && ControlAt(at) == control)
				offered[name.substr(0, name.find('_'))].push_back(at);
		}
		return offered;
	}
	static const Selectable* ControlAt(Vec2 pixel) {
		const Node* hit = Engine::UiEvents::Hit(pixel);
		return hit ? hit->GetInParents<Selectable>() : nullptr;
	}
	// The list must not be empty. The result refers into the list, which has to live as long as it
	// is used.
	const auto& Any(const auto& list) { return *std::next(list.begin(), random.Next(int(list.size()))); }
	/// Returns what it was.
	std::string PressAnything() {
		// Below 3 a key and below 10 a pad button is pressed. From 10 to 49 a bench marker is
		// held, if the one drawn is there. Otherwise 10 to 14 click at any point of the screen,
		// and all the rest click a control that is offered: a 12 without its marker hits a random
		// spot.
		const int dice = random.Next(100);
		if (dice < 10) {
			const std::string& name = Any(dice < 3 ? Keys : PadButtons);
			const Node* selected = Engine::UiEvents::Selected();
			// Put together before the press, which may remove the very node that the name comes
			// from.
			const std::string what = name + " on " + (selected ? selected->name : "nothing");
			dice < 3 ? game.Key(name) : game.Pad(name);
			return what;
		}
		if (const std::string& marker = Any(BenchMarkers); dice < 50 && Node::FindActive(marker)) {
			game.Hold(marker, random.Range(0.1f, 4.0f));
			return marker;
		}
		const auto offered = Offered();
		Vec2 at{random.Range(0.0f, 1280.0f), random.Range(0.0f, 800.0f)};
		// Two draws: first the kind of control, then one of its places. Twenty shelves are thus no
		// more likely than a single button.
		if (dice >= 15 && !offered.empty()) at = Any(Any(offered).second);
		const Selectable* control = ControlAt(at);
		const std::string what = control ? control->node().name : "somewhere";
		game.Click(at);
		return what;
	}

	/// Parts and scooters by uid.
	static std::map<std::string, std::string> Owned() {
		std::map<std::string, std::string> all;
		for (const ItemPtr& item : Career().inventory) all[item->uid] = item->partId;
		for (const OwnedVehiclePtr& scooter : Career().vehicles) all[scooter->uid] = scooter->vehicleId;
		// Two things with the same uid fall into one entry of the map, so the map is then smaller
		// than the two lists together.
		EXPECT_EQ(all.size(), Career().inventory.size() + Career().vehicles.size()) << "something is there twice";
		return all;
	}
	void CheckBelongings() {
		// Replaces the snapshot and keeps the old one for comparison, so each check covers just
		// what happened since the last.
		const auto before = std::exchange(owned, Owned());
		const int moneyBefore = std::exchange(money, Career().money);
		EXPECT_GE(money, 0);
		EXPECT_LE(money, moneyBefore) << "money for nothing";
		for (const auto& [uid, name] : before) // only spares are used up
			EXPECT_TRUE(owned.contains(uid) || name.starts_with("minuteria_")) << "lost: " << name;
		// Parts that come from these two presses may be new and unpaid. The name is searched for
		// anywhere, since a press by key or pad is recorded as "enter on" and the control.
		const bool free = Engine::Contains(pressed, "Guarnizione") || Engine::Contains(pressed, "ProvaLivello");
		for (const ItemPtr& item : Career().inventory) // used ones came off the scooter
			EXPECT_TRUE(before.contains(item->uid) || item->used || free || money < moneyBefore)
				<< "for nothing: " << item->partId;

		// Every part says where it is, and that place holds it once.
		std::multimap<std::string, std::string> places, expected;
		// What the scooters and racks claim to hold is set against what the parts say of
		// themselves. A multimap keeps a part that is claimed twice as two entries, so the
		// comparison fails.
		for (const OwnedVehiclePtr& scooter : Career().vehicles) {
			if (!scooter->engineItemUid.empty()) places.emplace(scooter->engineItemUid, scooter->uid);
			for (const std::string& uid : scooter->installedItemUids) places.emplace(uid, scooter->uid);
		}
		// A racked engine stands as a place of its own: its tag takes the position that a
		// scooter's uid has elsewhere.
		for (const EngineBlockPtr& engine : Career().engineRack)
			for (const std::string& uid : engine->itemUids) places.emplace(uid, engine->RackTag());
		for (const ItemPtr& item : Career().inventory)
			if (item->IsInstalled()) expected.emplace(item->uid, item->installedOnVehicleUid);
		EXPECT_EQ(places, expected);
	}

	Engine::Random random;
	Tests::Driver game{SceneTransitionManager::HubScene, {.pictures = false}};
	std::map<std::string, std::string> owned;
	int money = 0;
	std::string pressed;
};

} // namespace

class ScreenWalks : public testing::TestWithParam<uint64_t> {}; // by seed

TEST_P(ScreenWalks, LoseDoubleAndBlockNothing) {
	SCOPED_TRACE("Every button that is added, moved or renamed deals the presses anew: the fault may be an older one. "
				 "This walk alone: build/test_play --gtest_filter='ScreenWalks.*/" +
				 std::to_string(GetParam()) + "'");
	// The game's shared dice get the seed as well as the walk's own, so that a seed stands for the
	// same course of play again.
	Engine::Random::Shared() = Engine::Random(GetParam());
	ScreenWalk(GetParam()).Play();
}

// Names each test after its seed, which the filter in the trace above relies on.
INSTANTIATE_TEST_SUITE_P(, ScreenWalks, testing::Values(21, 24), testing::PrintToStringParamName());
