/*
 * Draws surfaces once in the kinds of view that the scene has used, so that their shaders exist
 * before play. Note gathers the views, and Continue works through materials and views, a slice of
 * time per call. Note has to come first: with no views Continue finds nothing to do and ends the
 * rehearsal until the scene or the context changes.
 */
#include "engine/render/view/rehearsal.h"

#include <chrono>

#include "engine/core/clock.h"
#include "engine/core/scenes.h"
#include "engine/core/system.h"
#include "engine/render/view/call_drawer.h"
#include "engine/render/view/view.h"

namespace Torvella::Engine::Rehearsal {

namespace {

struct State {
	int scene = 0;
	uint32_t generation = 0;                       // of the context
	std::map<uint32_t, PictureBuffer::Kind> views; // of this scene: features, and into what it was drawn
	bool underWay = false;
	int64_t lastFrame = 0; // that was drawn
};
State state;

void BeginIfNew() {
	const int scene = Scenes::ActiveNumber();
	if (state.scene != scene || state.generation != Gl::Generation())
		state = {scene, Gl::Generation(), {}, scene > 0, 0};
}

/// Nothing is seen of it: its matrix is zero.
void Draw(CallDrawer& drawer, const Look& look, uint32_t features, const PictureBuffer::Kind& buffer) {
	static const MeshPtr quad = Mesh::Quad();
	Pass pass;
	pass.calls.push_back({quad.get(), 0, &look, false, 0, 1, 0});
	PictureBuffer::For(buffer).DrawInto();
	// The count is put back afterwards, so that these draws do not show in the statistics.
	const int draws = StatisticsNow().colourDraws;
	drawer.DrawColours(pass, 0, 1, features);
	StatisticsNow().colourDraws = draws;
}

} // namespace

void Note(uint32_t features, const PictureBuffer::Kind& buffer) {
	BeginIfNew();
	state.views.emplace(features, buffer);
}

// Turns false by itself when Continue stops running: called last in frame 10, it holds in 11 but
// not in 12.
bool UnderWay() { return state.underWay && Clock::FrameCount() <= state.lastFrame + 1; }

void Continue() {
	BeginIfNew();
	if (!state.underWay) return;
	state.lastFrame = Clock::FrameCount();

	using Time = std::chrono::steady_clock;
	const Time::time_point end = Time::now() + std::chrono::milliseconds(100);
	static CallDrawer drawer;
	drawer.Send({Instance()});
	for (const Material* material : Material::Values::All()) {
		const Look& look = Material::Values::ResolvedOf(*material).look;
		if (look.program->kind == Shader::Program::Kind::Sky) continue;
		for (const auto& [features, buffer] : state.views) {
			// Skips what earlier calls have drawn, so starting from the top again costs little.
			if (look.program->Knows(CallDrawer::FeaturesOf(look, features))) continue;
			// Asked before a draw, so the last one may run past the end.
			if (Time::now() > end) return; // the rest after the next frame
			Draw(drawer, look, features, buffer);
		}
	}
	state.underWay = false;
	System::ReturnFreedMemory(); // compiling takes much for a while
}

} // namespace Torvella::Engine::Rehearsal
