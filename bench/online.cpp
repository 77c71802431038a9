// Online screens with the longest lists that the back end may send, and while it keeps them waiting. Run with
// GALLIUM_NOOP=1, a driver that draws nothing. Wanted: no frame of 16 ms or more.

#include <thread>

#include <benchmark/benchmark.h>
#include <time.h>

#include "data/career/career_file.h"
#include "data/catalogue/database_manager.h"
#include "data/online/cloud_session.h"
#include "online/account/cloud_auth_screen.h"
#include "online/challenges/lobby.h"
#include "online/cloud/garage_cloud_sync.h"
#include "online/events/events_carousel.h"
#include "online/market/marketplace.h"
#include "online/support/support_chat.h"
#include "played_game.h"
#include "support/backend/online_content.h"
#include "ui_input/transitions/scene_transition.h"

using namespace Torvella;
using namespace Torvella::Cloud;
using Tests::Online::Json;

namespace {

// One number for all lists, so that each screen meets the same load.
constexpr int Many = 500; // listings, parts in the storage, rooms, events, tickets

/// What this thread has worked; others on the machine don't count.
double WorkedMs() {
	// Time spent asleep is not counted either, so the pauses in Frames don't matter. 2 s and
	// 500,000,000 ns give 2,500 ms.
	timespec time{};
	clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
	return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

// The first exhaust in the catalogue with a price of at least 1, or an empty id if there is none.
std::string LoosePart() {
	for (const PartPtr& part : DatabaseManager::AllParts())
		if (part->price >= 1 && part->Category() == PartCategory::Exhaust) return part->id;
	return "";
}

class OnlineGame {
public:
	// By the time this body runs the members are built, the game included. The world is filled
	// before signing in, and the slowest frame is reset last, so that start-up, sign-in and the
	// first 200 frames don't count.
	OnlineGame() {
		backEnd.Change([this](Tests::Online::World& world) { Fill(world); });
		SignIn();
		for (int i = 0; i < Many; ++i) EncryptedLocalSaveManager::Current()->AddItem(LoosePart());
		Frames(200);
		slowest = 0;
	}

	/// Real frames: replies come in between.
	template <class Condition>
	void Frames(int atMost, Condition over) {
		// The condition is asked before each frame, so none is run if it already holds. Running
		// out of frames is not reported; the caller notices when Shown finds nothing.
		while (atMost-- > 0 && !over()) {
			const double start = WorkedMs();
			game.Frames(1);
			slowest = std::max(slowest, WorkedMs() - start);
			// Gives the threads that bring replies a chance to run, after the frame's time has
			// been taken.
			std::this_thread::sleep_for(std::chrono::milliseconds(1));
		}
	}
	void Frames(int count) {
		Frames(count, [] { return false; });
	}

	template <class Part>
	static Part& Shown(std::string_view name) {
		Engine::Node* node = Engine::Node::FindActive(name);
		// Names the missing node instead of letting a null pointer through.
		if (!node) throw std::runtime_error("not on screen: " + std::string(name));
		return *node->Get<Part>();
	}

	// Declared before the accounts, the content and the game, which are built from it or talk to
	// it; members are destroyed in reverse, so it also outlives them.
	Tests::BackEnd backEnd;
	double slowest = 0; // ms

private:
	void SignIn() {
		// Also ends when the session is offline; then there may be no form, and the next line
		// throws.
		Frames(5000, [] { return Engine::Node::FindActive("EmailCodice") || CloudSession::Offline; });
		Shown<Engine::TextField>("EmailCodice").Set("marco@example.it");
		Shown<Engine::TextField>("Password").Set("segreta");
		Shown<Engine::Button>("Accedi").clicked();
		Frames(5000, [] { return CloudAuthScreen::Ready; });
	}
	// Luca sells and opens the rooms, while the player signs in as Marco, so the lists hold
	// somebody else's offers. The tickets are Marco's own.
	void Fill(Tests::Online::World& world) {
		Tests::Online::Account& seller = world.AccountNamed(luca);
		const auto& catalogue = DatabaseManager::AllParts();
		Json parts = Json::array();
		for (int i = 0; i < Many; ++i)
			parts.push_back({{"uid", "l" + std::to_string(i)},
							 {"part_id", catalogue[size_t(i) % catalogue.size()]->id},
							 {"name", "Cilindro"}});
		// The parts must be known to the back end first: the sales below refer to them by the same
		// uids, "l0" to "l499".
		Tests::Online::MarketCalls().at("garage_sync_parts")(world, seller, {{"p_items", parts}});
		for (int i = 0; i < Many; ++i) {
			const std::string number = std::to_string(i);
			Tests::Online::MarketCalls().at("mp_sell_item")(world, seller,
															{{"p_local_uid", "l" + number}, {"p_price", 100}});
			Tests::Online::DuelCalls().at("duel_create")(
				world, seller, {{"p_class", "130"}, {"p_track", "ss163"}, {"p_stake_kind", "standard"}});
			world.events.push_back({{"kind", "gara"}, {"track", "ss163"}, {"title", "Evento " + number}});
			world.tickets.push_back({i, marco, "aperto", "Domanda " + number, "Risposta " + number});
		}
	}

	const std::string marco = backEnd.AddAccount("marco@example.it", "segreta", "Marco", 500);
	const std::string luca = backEnd.AddAccount("luca@example.it", "segreta", "Luca", 500);
	const Tests::OnlineContent content{backEnd};
	// Last, so that accounts and content are there when the game starts.
	PlayedGame game{AllodolaSim::SceneTransitionManager::HubScene, PlayedGame::Mode::Headless};
};

void SellFromTheStorage() {
	MarketplaceUI::Open();
	OnlineGame::Shown<Engine::Button>("Scheda2").clicked();
}

/// The slowest frame from the press that opens the screen until all is shown; then the same with nothing but silence.
void Screen(benchmark::State& run, void (*open)()) {
	// A new game for each pass, so the silent one can't show lists that the first has loaded.
	for (const bool silent : {false, true}) {
		OnlineGame game;
		// Set only after the constructor has signed in, which needs replies.
		if (silent) game.backEnd.Fail("", Tests::BackEnd::Fault::Stall, 1000);
		open();
		game.Frames(600);
		run.counters[silent ? "silent_ms" : "slowest_ms"] = game.slowest;
		// Lifts the stall before the game and the back end are destroyed at the end of this pass.
		game.backEnd.Resume();
	}
	// The library expects its loop to be run, but the measuring is done; the results are the two
	// counters, not the reported time.
	for (auto _ : run) {
	}
}

} // namespace

// One iteration, as the body is empty and more would add nothing.
BENCHMARK_CAPTURE(Screen, Market, MarketplaceUI::Open)->Iterations(1);
BENCHMARK_CAPTURE(Screen, Storage, SellFromTheStorage)->Iterations(1);
BENCHMARK_CAPTURE(Screen, Rooms, LiveRoomLobbyUI::Open)->Iterations(1);
BENCHMARK_CAPTURE(Screen, Events, EventsCarouselUI::Open)->Iterations(1);
BENCHMARK_CAPTURE(Screen, Support, SupportChatUI::Open)->Iterations(1);
