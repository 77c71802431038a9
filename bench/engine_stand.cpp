// The engine on its stand, whole and in pieces on the trolley. Run with GALLIUM_NOOP=1, a driver that draws nothing.
// Wanted: a frame of at most 4 ms and 350 colour draws.

#include <benchmark/benchmark.h>

#include "engine/core/loop.h"
#include "engine/engine.h"
#include "engine/render/camera.h"
#include "simulation/engine/build_factory.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/engine_stand/engine_block_view.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

// Fills a session by hand, in an order that matters: the vehicle is made from the save, the
// blueprint comes from the database, and the assembly needs both blueprint and state.
static SessionPtr OpenWorkshop(bool assembled) {
	const auto session = std::make_shared<WorkshopSession>();
	session->persist = false;
	session->db = AllodolaSimDatabase::Load();
	session->save = std::make_shared<SaveData>();
	session->vehicle = AllodolaBuildFactory::PlayerAllodola(*session->save);
	session->blueprint = session->db->Vudazaruzo();
	session->state = std::make_shared<AllodolaVehicleState>();
	// Without this the state keeps the assembly it was constructed with, which is what InPieces
	// measures.
	if (assembled) session->state->assembly = AssemblyProgress::FactoryAssembled(*session->blueprint);
	return session;
}

static void Frame(benchmark::State& run, bool assembled) {
	using namespace Engine;
	if (!StartEngine(Graphics::Mode::Headless, 1280, 800)) return run.SkipWithError("no OpenGL");
	// The view added further down is handed no session, so the current one has to be in place
	// before it exists.
	WorkshopSession::SetCurrent(OpenWorkshop(assembled));
	Camera& camera = Node::Create("MainCamera").Add<Camera>();
	camera.node().SetPosition({-1.4f, 1.6f, -1});
	camera.node().LookAt({0.5f, 0.8f, 0});
	Node& stand = Node::Create("STATION_cavalletto_motore");
	Node& rotor = Node::Create("Rotore_cavalletto", &stand);
	rotor.SetLocalPosition({0, 0.95f, 0});
	// The engine hangs on the rotor, so turning that one node carries all of it round a pivot 0.95
	// above the stand.
	Node::Create("Motore_sul_cavalletto", &rotor).Add<EngineBlockView>();
	// Work done only once, in the first frame, stays out of the timing.
	Loop::Frame(1 / 60.0);

	for (auto _ : run) {
		rotor.SetLocalRotation(rotor.LocalRotation() * AngleAxis(0.1f, Forward)); // as the stand does by itself
		Loop::Frame(1 / 60.0);
	}
	run.counters["colour draws"] = Graphics::LastFrame().colourDraws;
	run.counters["shadow draws"] = Graphics::LastFrame().shadowDraws;
	// The current session would outlive this function; both captures run in one process, and each
	// sets its own.
	WorkshopSession::SetCurrent(nullptr);
	Loop::Shutdown();
	StopEngine();
}
BENCHMARK_CAPTURE(Frame, WholeEngine, true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Frame, InPieces, false)->Unit(benchmark::kMillisecond);
