/*
 * Builds the drag strip for a given distance and keeps it going from frame to frame. Create lays
 * the track first, reads the start, the finish and the ends of the scenery from it, and hands
 * these to the helpers that make ground, signs, scoreboards and props. What later calls need is
 * kept in State: OnLateFrame moves the sea and draws the props, while lights and results go on to
 * the tree and the boards.
 */
#include "racing/drag/drag_strip.h"

#include "coast/kit/road_signs.h"
#include "coast/world/evening.h"
#include "engine/core/format.h"
#include "engine/rays/collider.h"
#include "engine/render/effects.h"
#include "engine/render/graphics.h"
#include "racing/drag/light_tree.h"
#include "racing/drag/promenade.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

struct DragStrip::State {
	Handle<Camera> cam;
	Handle<Node> sea;
	std::vector<Promenade::Prop> props;
	LightTree tree;
	Handle<TextMesh> boards[2]; // by lane
};

namespace {

/// What depends on the race's length.
struct Race {
	float upTo, shutdown; // m
	const char* sign;
};
constexpr Race Races[] = {{200, 260, "drag0"}, {400, 320, "drag1"}, {INFINITY, 380, "drag2"}};
// The first row that reaches the distance wins, so the rows must stay in ascending order: 200
// takes the first, 201 the second. The infinite last row catches longer races.
const Race& RaceOver(float distance) {
	return *std::find_if(std::begin(Races), std::end(Races), [&](const Race& race) { return distance <= race.upTo; });
}

void AddGround(Node& strip, const Promenade::Extent& along) {
	MeshRenderer& ground =
		MeshRenderer::Create("Strada_e_lungomare", &strip, Promenade::Ground(along), Promenade::GroundMaterials());
	Node::Create("Collider", &ground.node()).Add<Collider>().SetMesh(Promenade::GroundCollider(along));
	MeshRenderer::Create("Monti", &strip, Promenade::Backdrop(along), {Promenade::BackdropMaterial()}).castShadows =
		ShadowMode::Off;
}

void AddSigns(Node& strip, const Promenade::Extent& along, const char* distanceSign) {
	// The order matches the material list at the end of this function; swapped, the signs would be
	// drawn in steel.
	enum Slot { Sign, Steel };
	constexpr float Pavement = 2.65f; // m
	MeshBuilder b(2);
	for (const float x : {-7.2f, 7.2f}) {
		RoadSigns::Add(b, Sign, Steel,
					   {.cell = distanceSign,
						.center = {x, 4.9f, along.finish},
						.facing = -Forward,
						.w = 1.6f,
						.h = 0.8f,
						.groundY = Pavement});
		RoadSigns::Add(b, Sign, Steel,
					   {.cell = "dragstart",
						.center = {x, 4.9f, along.start - 1},
						.facing = -Forward,
						.w = 1.4f,
						.h = 0.7f,
						.groundY = Pavement});
	}
	// The posts stand 0.4 m outside HalfWidth and reach a height of 8.7 m. The banner spans 6.6 to
	// 8.8 m and has no poles of its own, as the beam at 8.55 m carries it.
	const Vec3 left{-6.4f, DragStrip::RoadY, along.finish}, right{6.4f, DragStrip::RoadY, along.finish};
	for (const Vec3 foot : {left, right}) b.Cylinder(Steel, foot, foot + Up * 6.2f, 0.1f, 0.09f, 10, true);
	b.Cylinder(Steel, left + Up * 6.05f, right + Up * 6.05f, 0.08f, 0.08f);
	RoadSigns::Add(
		b, Sign, Steel,
		{.cell = "arrivo", .center = {0, 7.7f, along.finish}, .facing = -Forward, .w = 8.8f, .h = 2.2f, .poles = 0});
	MeshRenderer::Create("Cartelli", &strip, b.ToMesh("Cartelli_drag"), {RoadSigns::SignMaterial(), CoastKit::Steel()});
}

TextMesh& AddScoreboard(Node& strip, int lane, float z) {
	MeshBuilder b(2);
	b.Box(0, {-1.5f, -0.8f, 0}, {1.5f, 0.8f, 0.2f});
	// With the board's centre at 5.7 m the foot of the pole comes to 5.7 - 3.2 = 2.5 m, which is
	// RoadY; change these together.
	b.Cylinder(1, {0, -3.2f, 0.1f}, {0, -0.8f, 0.1f}, 0.1f, 0.1f);
	Node& board = MeshRenderer::Create("Tabellone_" + std::to_string(lane), &strip, b.ToMesh("Tabellone"),
									   {CoastKit::Mat("albero_corpo", {0.03f, 0.03f, 0.035f}, 0.5f), CoastKit::Steel()})
					  .node();
	board.SetPosition({lane ? 8.2f : -8.2f, 5.7f, z});
	TextMesh& text = Node::Create("Cifre", &board).Add<TextMesh>();
	// Just in front of the box, whose near face is at z = 0; in the same plane the two would
	// flicker.
	text.node().SetLocalPosition({0, 0, -0.02f});
	text.fontSize = 96;
	text.characterSize = 0.035f;
	text.anchor = TextAnchor::MiddleCentre;
	text.align = TextMesh::Align::Centre;
	text.colour = {1, 0.55f, 0.1f};
	text.text = "--.---\n--- km/h";
	return text;
}

} // namespace

// Both are defined here, where State is complete, because unique_ptr must know the type to delete
// it.
DragStrip::DragStrip() : state(std::make_unique<State>()) {}
DragStrip::~DragStrip() = default;

DragStrip& DragStrip::Create(float distance, Camera* cam) {
	const int metres = RoundToInt(distance);
	DragStrip& strip = Node::Create("Rettilineo_Drag_" + std::to_string(metres)).Add<DragStrip>();
	Node& root = strip.node();
	State& state = *strip.state;
	const Race& race = RaceOver(distance);
	// The origin lies half the race before z = 0, at -200 for 400 m. The track must be set before
	// zAt is called, which reads its places from it.
	strip.track = TrackPath::Drag(distance, race.shutdown, {0, RoadY, -distance / 2}, Forward);
	const auto zAt = [&](float s) { return strip.track->Position(s).z; };
	const Promenade::Extent along{
		.start = zAt(0), .finish = zAt(distance), .z0 = zAt(0) - 60, .z1 = zAt(strip.track->Length()) + 40};

	state.cam = cam;
	const QualityPreset quality = AdaptiveQualityManager::I().Effective;
	CoastEvening::SetupSky(cam, quality, &root);
	MaterialPtr water;
	state.sea = CoastEvening::CreateSea(&root, quality, water);

	AddGround(root, along);
	AddSigns(root, along, race.sign);
	for (int lane = 0; lane < 2; ++lane) state.boards[lane] = AddScoreboard(root, lane, along.finish + 25);
	state.tree.Build(root, {0, RoadY, along.start + 6.1f});
	state.props = Promenade::Props(along, metres + 200);
	return strip;
}

void DragStrip::OnLateFrame() {
	if (state->cam && state->sea) { // the sea follows in steps, so that its waves stand still
		const Vec3 eye = state->cam->node().Position();
		// Rounds to the nearest 50 m: an eye at x = 130 gives 2.6, so 3, and the sea sits at 150.
		state->sea->SetPosition({50 * RoundToInt(eye.x / 50), 0, 50 * RoundToInt(eye.z / 50)});
	}
	// The props are drawn anew each frame, with one instanced call per material for all places; a
	// prop's materials fill consecutive slots from firstSlot.
	for (const Promenade::Prop& prop : state->props)
		for (size_t i = 0; i < prop.materials.size(); ++i)
			Graphics::DrawInstanced(prop.mesh, prop.firstSlot + int(i), prop.materials[i], prop.places);
}

void DragStrip::OnDestroy() { state->tree.Remove(); }

// Lights and results

void DragStrip::SetLights(int lane, bool pre, bool stage, int ambers, bool green, bool red) {
	state->tree.SetLights(lane, pre, stage, ambers, green, red);
}
void DragStrip::ShowHud(bool show) { state->tree.ShowHud(show); }
int DragStrip::LastAmber() const { return state->tree.lastAmber; }
bool DragStrip::LastGreen() const { return state->tree.lastGreen; }
Vec3 DragStrip::TreePosition() const { return state->tree.position; }

void DragStrip::ShowResult(int lane, float et, float kmh, bool dsq) {
	if (lane < 0 || lane > 1 || !state->boards[lane]) return;
	// A disqualified run shows the word in place of its time and the speed in whole km/h: 221.37
	// becomes 221, not 221.4.
	const std::string first = dsq ? "SQUAL." : Number(et, "0.000");
	state->boards[lane]->text = first + "\n" + Number(kmh, dsq ? "0" : "0.0") + " km/h";
}

} // namespace Torvella::AllodolaSim
