/*
 * Brings the coast into the scene and keeps it going in each frame. Create first tries to read a
 * finished world from a file; failing that, Generate builds what is needed at the start, and a
 * routine builds the rest over the following frames. What both ways produce lives in State, which
 * owns the built coast. OnLateFrame then moves the sea, streams detail around the camera, draws
 * the props and updates tunnel light and boats. The questions at the end read State, so they need
 * a world that Create has finished.
 */
#include "coast/world/coast_world.h"

#include <chrono>

#include "coast/kit/coast_kit.h"
#include "coast/kit/road_signs.h"
#include "coast/world/evening.h"
#include "coast/world/scene/boats.h"
#include "coast/world/scene/coast_builder.h"
#include "coast/world/scene/prop_drawer.h"
#include "coast/world/scene/tunnel_light.h"
#include "coast/world/scene/world_file.h"
#include "engine/core/clock.h"
#include "engine/core/format.h"
#include "engine/core/log.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

Handle<CoastWorld> instance;

/// "[Costa] avvio: materiali 12 ms · campo 9 ms ·": what each step of the start took.
class StartLog {
public:
	void Mark(std::string_view step) {
		const auto now = std::chrono::steady_clock::now();
		// The exchange stores the new time and returns the old one, so each step is measured from
		// the previous mark, the first from the log's construction.
		const auto ms = std::chrono::duration_cast<std::chrono::milliseconds>(now - std::exchange(last, now)).count();
		text += " " + std::string(step) + " " + std::to_string(ms) + " ms ·";
	}
	std::string text = "[Costa] avvio:";

private:
	std::chrono::steady_clock::time_point last = std::chrono::steady_clock::now();
};

} // namespace

// Members are initialised in the order of their declaration, which therefore matters: `coast`
// refers to what `built` owns, and `streaming` takes both that object and `quality`.
struct CoastWorld::State {
	State(std::unique_ptr<BuiltCoast> coast, CoastLayoutPtr layout, Camera* camera)
		: layout(std::move(layout)), cam(camera), built(std::move(coast)), streaming(*built, quality), props(quality) {}

	// Without a camera the start of the track stands in for the eye.
	Vec3 StreamCam() const { return cam ? cam->node().Position() : layout->track->Position(0); }
	void Generate(StartLog& log);
	void MakeEvening();
	void MakeMountains(const CoastShape& shape);
	void MakeSigns(const CoastShape& shape);
	void MakeLandmarks(const CoastShape& shape, StartLog& log);
	void DrawInstances(bool none);

	const QualityPreset quality = AdaptiveQualityManager::I().Effective;
	const CoastLayoutPtr layout;
	const Handle<Camera> cam;
	const std::unique_ptr<BuiltCoast> built;
	BuiltCoast& coast = *built;
	DetailStreaming streaming;
	std::optional<CoastBuilder> builder; // none when the world was read from a file
	PropDrawer props;

	std::optional<CoastShape> shape; // for questions in every frame
	Handle<Node> seaT;
	std::optional<Boats> boats;
	std::optional<TunnelLight> tunnelLight;
	float loadSeconds = 0;
	double lastDrawMs = 0;
};

CoastWorld::CoastWorld() = default;
CoastWorld::~CoastWorld() = default;
CoastWorld* CoastWorld::Instance() { return instance.Get(); }
void CoastWorld::OnCreate() { instance = this; }
void CoastWorld::OnDestroy() {
	// A newer world may have registered itself in the meantime; its entry must survive the end of
	// this one.
	if (instance == this) instance = nullptr;
}

// Creation

static Routine BuildTheRest(CoastBuilder& builder, std::function<Vec3()> eye) {
	while (builder.Step(eye())) co_await NextFrame();
	CoastWorld::ReadyAt = Clock::RealTime();
}

CoastWorld& CoastWorld::Create(CoastLayoutPtr layout, Camera* camera) {
	CoastWorld& world = Node::Create("Costiera_SS163").Add<CoastWorld>();
	const double start = Clock::RealTime();
	// 0 means not ready. A world from a file sets the time at the end of Create, a generated one
	// only when BuildTheRest is through.
	ReadyAt = 0;
	StartLog log;
	BuiltCoast::MakeMaterials();
	log.Mark("materiali");
	auto coast = ForceProcedural ? nullptr : WorldFile::TryLoadBake(world.node(), *layout);
	const bool fromFile = bool(coast);
	if (fromFile)
		log.Mark("pre-generazione");
	else
		coast = std::make_unique<BuiltCoast>(world.node(), *layout);

	// `layout` is moved away here; later code has to go through the state.
	State& state = *(world.state = std::make_unique<State>(std::move(coast), std::move(layout), camera));
	if (fromFile) {
		state.MakeEvening();
		log.Mark("cielo, mare, barche");
		state.streaming.StreamUpdate(state.StreamCam(), true);
	} else {
		state.Generate(log);
	}
	// For a generated world this covers only the part done inside Create, not the pieces that
	// follow in later frames.
	state.loadSeconds = float(Clock::RealTime() - start);
	if (fromFile) {
		ReadyAt = Clock::RealTime();
		log.text += " pronta in " + Number(state.loadSeconds, "0.0", Culture::Invariant) + " s";
	}
	Log::Info(log.text);
	// The lambda refers to the State object on the heap, not to a local of Create, so it remains
	// valid after the return.
	if (!fromFile) world.Run(BuildTheRest(*state.builder, [&state] { return state.StreamCam(); }));
	return world;
}

// The builder has to exist first, since the steps below work through it or its RoadShape. At the
// end come the first chunks and the tiles within 500 m of the start, so that the road has
// surroundings before the first frame; BuildTheRest continues from there.
void CoastWorld::State::Generate(StartLog& log) {
	constexpr size_t FirstChunks = 8;
	constexpr float FirstTilesM = 500;
	builder.emplace(coast, streaming, layout);
	log.Mark("campo");
	builder->GridInit();
	log.Mark("griglia");
	MakeEvening();
	log.Mark("cielo e mare");
	MakeMountains(builder->RoadShape());
	log.Mark("monti");
	MakeSigns(builder->RoadShape());
	log.Mark("barche e cartelli");
	MakeLandmarks(builder->RoadShape(), log);
	for (size_t i = 0; i < std::min(FirstChunks, coast.chunks.size()); ++i)
		builder->BuildChunk(coast.chunks[i], StreamCam());
	// The number in this label is fixed text and has to be changed along with FirstChunks.
	log.Mark("primi 8 pezzi");
	builder->BuildTilesNear(layout->track->Position(0), FirstTilesM, StreamCam());
	log.Mark("celle vicine");
}

// Needed on both ways of creation: OnLateFrame uses `shape`, `boats` and `tunnelLight` without
// checking that they are set. The sky comes first because the tunnel light takes its sun.
void CoastWorld::State::MakeEvening() {
	Light& sun = CoastEvening::SetupSky(cam.Get(), quality, &coast.root);
	MaterialPtr seaMat;
	seaT = CoastEvening::CreateSea(&coast.root, quality, seaMat);
	boats.emplace(*layout);
	shape.emplace(layout);
	tunnelLight.emplace(*layout, sun, coast.root, quality);
}

// The parameter hides the member of the same name; Generate passes the builder's road shape.
void CoastWorld::State::MakeMountains(const CoastShape& shape) {
	coast.Show("Monti_Lattari", CoastTerrain::Backdrop(shape), {CoastKit::Terrain("terreno_monti", 0.02f, 0.03f)})
		.castShadows = ShadowMode::Off;
}

void CoastWorld::State::MakeSigns(const CoastShape& shape) {
	MeshBuilder signs(2);
	CoastTerrain::Signs(shape, signs);
	// The materials stand in the order of the builder's two submeshes: panels, then poles.
	coast.Show("Segnaletica", signs.ToMesh("Segnaletica"), {RoadSigns::SignMaterial(), CoastKit::Steel()});
}

void CoastWorld::State::MakeLandmarks(const CoastShape& shape, StartLog& log) {
	CoastPiece bridge, amalfi, positano;
	// The bridge is shown only if its builder reports success. All three landmarks also receive
	// the list of beach boats that OnLateFrame animates.
	if (CoastBuilders::BuildBridge(shape, bridge, coast.beachBoats)) coast.FinishStatic("Fiordo_di_Furore", bridge);
	log.Mark("ponte");
	CoastBuilders::BuildAmalfi(shape, amalfi, coast.beachBoats);
	coast.FinishStatic("Amalfi_porto_e_Duomo", amalfi);
	log.Mark("Amalfi");
	CoastBuilders::BuildPositano(shape, positano, coast.beachBoats);
	coast.FinishStatic("Positano_chiesa_e_spiaggia", positano);
	log.Mark("Positano");
}

// Each frame

void CoastWorld::OnLateFrame() {
	// The component exists before Create has given it a state, and the camera may be absent.
	if (!state || !state->cam) return;
	const Vec3 eye = state->cam->node().Position();
	if (state->seaT) { // the sea follows in steps, so that its waves stand still
		constexpr float StepM = 50;
		// An eye at x = 130 puts the sea at 150; its middle is never more than 25 m away on either
		// axis.
		const auto stepped = [](float v) { return StepM * float(RoundToInt(v / StepM)); };
		state->seaT->SetPosition({stepped(eye.x), 0, stepped(eye.z)});
	}
	state->streaming.StreamUpdate(eye);
	state->DrawInstances(DebugNoInstances);
	state->tunnelLight->Shine(state->shape->NearestS(eye), Clock::FrameTime());
	state->boats->AnimateBoats(state->coast.beachBoats);
}

void CoastWorld::State::DrawInstances(bool none) {
	// Reset before the early return, so that the time reads 0 while drawing is switched off. It is
	// time spent in these calls on the processor, not on the graphics card.
	lastDrawMs = 0;
	if (none) return;
	const auto start = std::chrono::steady_clock::now();
	props.Begin(*cam);
	for (const auto* regions : {&coast.extraRegions, &coast.regions})
		for (const PropRegion& region : *regions) props.DrawRegion(region);
	lastDrawMs = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

// Questions

bool CoastWorld::OnPaint(float s, float lateral) const {
	return CoastBuilders::OnPaint(*state->shape, state->coast.marks, s, lateral);
}
float CoastWorld::CrownY(float lateral) { return CoastShape::CrownY(lateral); }
const std::vector<Vec2>& CoastWorld::Manholes() const { return state->coast.marks.manholes; }
double CoastWorld::LastDrawMs() const { return state->lastDrawMs; }
// Only Generate creates a builder, so its absence marks a world from a file.
bool CoastWorld::FromBake() const { return !state->builder; }
float CoastWorld::LoadSeconds() const { return state->loadSeconds; }
BuiltCoast& CoastWorld::Built() const { return state->coast; }
PropDrawer& CoastWorld::Props() const { return state->props; }

float CoastWorld::BuildProgress() const {
	const auto built = [](const auto& pieces) {
		return std::ranges::count_if(pieces, [](auto& p) { return p.built; });
	};
	const BuiltCoast& coast = state->coast;
	const size_t all = coast.chunks.size() + coast.gridTiles.size();
	// Chunks and tiles count alike: 8 of 40 chunks and 12 of 160 tiles give 20 / 200 = 0.1. With
	// no pieces at all the answer is 0.
	return all ? float(built(coast.chunks) + built(coast.gridTiles)) / float(all) : 0;
}

// Builds at once what lies around s, and does nothing for a world from a file. Chunks are chosen
// by overlap along the road: for s = 100 and radius 50, one from 140 to 180 counts. Tiles are
// chosen around the place itself, for which s is limited to the road.
void CoastWorld::BuildAround(float s, float radius) {
	if (!state->builder) return;
	for (BuiltCoast::Chunk& chunk : state->coast.chunks)
		if (chunk.s0 <= s + radius && chunk.s1 >= s - radius) state->builder->BuildChunk(chunk, state->StreamCam());
	const Vec3 centre = state->layout->track->Position(std::clamp(s, 0.f, state->layout->length));
	state->builder->BuildTilesNear(centre, radius, state->StreamCam());
}

std::string CoastWorld::DebugSection(float s) const {
	// Indexed by the section's mode, so the names must keep the order of that enumeration.
	static constexpr const char* Modes[] = {"Normal", "Village", "Lemon", "Tunnel", "Bridge", "Promenade"};
	// Rounded to the 2 m grid of the sections: 7.2 becomes 8.
	const RoadSection c = state->shape->MakeSec(float(2 * RoundToInt(s / 2)));
	const auto number = [](float value) { return Number(value, "0.0", Culture::Invariant); };
	return std::string(Modes[int(c.mode)]) + (c.hairpin ? " tornante" : "") + " mare " + (c.sea > 0 ? "dx" : "sx") +
		   " parete " + number(c.hw) + " m, spazio monte " + number(c.maxLand) + " m (tetto " +
		   (std::isnan(c.capLand) ? "-" : number(c.capLand)) + "), spazio mare " + number(c.maxSea) + " m, quota " +
		   number(c.e);
}

} // namespace Torvella::AllodolaSim
