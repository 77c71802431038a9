#include <cstdio>
#include <cstdlib>
#include <ctime>

#include "classic/porting/dremel_screen.h"
#include "data/career/workshop_file.h"
#include "engine/core/scenes.h"
#include "engine/render/graphics.h"
#include "support/dismantler.h"
#include "support/rider.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Tests::Driver;

namespace {

/// Milliseconds of frames that were played and drawn.
class Watch {
public:
	explicit Watch(Driver& game) : game(game) {
		game.onFrame = [this] {
			Engine::Graphics::ReadScreen(); // waits until the picture is there
			const double now = Now();
			slowest = std::max(slowest, now - last);
			last = now;
			++frames;
			triangles += Engine::Graphics::LastFrame().triangles;
		};
	}
	~Watch() { game.onFrame = nullptr; }

	int frames = 0;
	void Report() const {
		const double perFrame = (last - start) / frames;
		std::printf("%d frames of %lld triangles in %d draws, the slowest %.0f ms\n", frames,
					static_cast<long long>(triangles / frames), Engine::Graphics::LastFrame().colourDraws, slowest);
		std::printf("Processor time: %.1f ms a frame, %.1f of them in the game's own thread\n",
					(Spent(CLOCK_PROCESS_CPUTIME_ID) - startAll) / frames,
					(Spent(CLOCK_THREAD_CPUTIME_ID) - startOwn) / frames);
		std::printf("%.1f ms a frame, %.0f frames a second\n", perFrame, 1000 / perFrame);
	}

private:
	static double Spent(clockid_t clock) {
		timespec time{};
		clock_gettime(clock, &time);
		return double(time.tv_sec) * 1e3 + double(time.tv_nsec) * 1e-6;
	}
	static double Now() { return Spent(CLOCK_MONOTONIC); }
	Driver& game;
	const double start = Now(), startAll = Spent(CLOCK_PROCESS_CPUTIME_ID), startOwn = Spent(CLOCK_THREAD_CPUTIME_ID);
	double last = start, slowest = 0;
	int64_t triangles = 0;
};

/// Plays until so many frames are drawn: `step` again and again.
void Play(Driver& game, const std::function<void()>& step) {
	constexpr int Before = 60, Measured = 150; // frames
	{
		const Watch warmingUp(game);
		while (warmingUp.frames < Before) step();
	}
	const Watch watch(game);
	while (watch.frames < Measured) step();
	watch.Report();
}

/// Turns the view by a press beside all buttons.
void TurnView(Driver& game) {
	static float way = 1;
	game.Drag({640 - 60 * way, 330}, {640 + 60 * way, 350}, 0.5);
	way = -way;
}

void PlayHub(Driver& game) {
	game.Seconds(2);
	Play(game, [&] { TurnView(game); });
}

/// He takes the engine apart.
void PlayWorkshop(Driver& game) {
	game.Seconds(1);
	Tests::Mechanic mechanic(game);
	mechanic.TakeApart(true);
	Play(game, [&] {
		TurnView(game);
		mechanic.Step();
	});
}

/// He turns out the seat's screws.
void PlayLift(Driver& game) {
	game.Seconds(1);
	game.Click("TELAIO");
	Tests::Dismantler player(game);
	Play(game, [&] {
		TurnView(game);
		player.TakeOff("ALD_sella");
		player.PutBack("ALD_sella");
	});
}

void PlayRace(Driver& game, const char* race) {
	WorkshopSaveSystem::Sim()->pendingRaceId = race;
	Engine::Scenes::LoadNow(WorkshopSaveSystem::RaceScene);
	game.Seconds(1);
	if (game.Sees("PARTI SUBITO")) game.Click("PARTI SUBITO");
	Tests::Rider rider(game);
	rider.RideTo(60, 60);
	Play(game, [&] { rider.Frame(); });
}

/// The burr wanders along the exhaust's roof, so that it always cuts.
void PlayPorting(Driver& game) {
	GameApp& app = *Engine::Scenes::First<GameApp>();
	for (const std::string_view tool : {DremelBench::ToolPartId, DremelBench::KindPartId[2], DremelBench::JigPartId})
		app.save->AddItem(std::string(tool));
	DremelScreen& screen = app.Screen<DremelScreen>();
	app.SetScr(GameApp::Scr::Dremel);
	std::string reason;
	if (!screen.dremel.Begin(app.save, app.save->AddItem("cil_proto_bfax288_h2o"), reason)) std::puts(reason.c_str());
	screen.contactLock = true;
	int frame = 0;
	Play(game, [&] {
		screen.burrMm = {float(++frame % 400) / 20 - 10, screen.dremel.Exhaust().origTop};
		game.Frames(1);
	});
}

struct View {
	std::string_view name, scene;
	void (*play)(Driver&);
};
// clang-format off
constexpr View Views[] = {
	{"hub",      "MainMenu_And_GarageHub",   PlayHub},
	{"workshop", "Garage_Allodola_Workshop", PlayWorkshop},
	{"lift",     "Garage_Allodola_Workshop", PlayLift},
	{"drag",     "Garage_Allodola_Workshop", [](Driver& game) { PlayRace(game, "race_drag400"); }},
	{"circuit",  "Garage_Allodola_Workshop", [](Driver& game) { PlayRace(game, "race_circuito"); }},
	{"coast",    "Garage_Allodola_Workshop", [](Driver& game) { PlayRace(game, "race_amalfi"); }},
	{"porting",  "Main",                     PlayPorting},
};
// clang-format on

int Refuse() {
	std::fputs("pace VIEW PRESET [OUT.png], PRESET 1 (lowest) to 4, VIEW one of", stderr);
	for (const View& view : Views) std::fprintf(stderr, " %s", view.name.data());
	std::fputs("\n", stderr);
	return 1;
}

} // namespace

/// pace VIEW PRESET [OUT.png]: how fast this machine draws the game at 1280 x 720 and a quality preset (1 = lowest, 4 =
/// highest) while it is played, with the processor if it has no graphics card; and what that looks like. Run it while
/// nothing else runs.
int main(int argc, char** argv) {
	const int preset = argc > 2 ? std::atoi(argv[2]) : 0;
	const auto view = std::ranges::find(Views, std::string_view(argc > 1 ? argv[1] : ""), &View::name);
	if (view == std::end(Views) || preset < 1 || preset > 4) return Refuse();
	Driver game(view->scene, {.width = 1280, .height = 720, .preset = preset});
	game.SetFrameRate(30);
	view->play(game);
	return argc > 3 && !game.Picture(argv[3]);
}
