#include "engine/render/view/hidden_things.h"

#include "engine/core/scenes.h"
#include "engine/render/card/mesh_card.h"

namespace Torvella::Engine {

/// Fewer triangles are drawn sooner than asked about.
static constexpr int WorthAsking = 60;
/// What is hidden is drawn in every so many-th view, to see whether it still is.
static constexpr uint64_t LookAgain = 4;
/// Seen from the thing, a camera that has moved further than this since it asked may see more of it: a share of their
/// distance, at most so many m. So may one that has turned further than 3 degrees, of which this is the cosine.
static constexpr float StillShare = 0.03f, StillM = 3, StillCosine = 0.9986f;

static int TrianglesOf(const DrawCall& call) {
	const auto& levels = Mesh::Card::Of(*call.mesh).levels;
	const auto& submeshes = levels[std::min<size_t>(call.level, levels.size() - 1)].submeshes;
	return call.submesh < submeshes.size() ? submeshes[call.submesh].count / 3 : 0;
}

HiddenThings::Placed::Placed(const Instance& instance, const DrawCall& call) : distance(std::sqrt(call.distance)) {
	for (int i = 0; i < 3; ++i) {
		for (int j = 0; j < 3; ++j) turn[j][i] = instance.rows[i][j];
		place[i] = instance.rows[i].w;
	}
}

void HiddenThings::Thing::Ask(const Pass& pass, const Placed& at) {
	if (!question) glGenQueries(1, &question);
	waits = true;
	eye = glm::inverse(at.turn) * -at.place, forward = pass.forward;
}

void HiddenThings::Thing::Hear() {
	if (!waits) return;
	GLuint isThere = 0, shows = 0;
	glGetQueryObjectuiv(question, GL_QUERY_RESULT_AVAILABLE, &isThere);
	if (!isThere) return;
	glGetQueryObjectuiv(question, GL_QUERY_RESULT, &shows);
	waits = false;
	hidden = !shows;
}

bool HiddenThings::Thing::IsHiddenFrom(const Pass& pass, const Placed& at) const {
	return hidden && glm::length(at.place + at.turn * eye) < std::min(StillM, StillShare * at.distance) &&
		   glm::dot(pass.forward, forward) > StillCosine;
}

void HiddenThings::BeginView() {
	++view;
	if (std::exchange(generation, Gl::Generation()) != Gl::Generation()) things.clear(); // they went with the context
	const bool newScene = std::exchange(scene, Scenes::ActiveNumber()) != Scenes::ActiveNumber();
	for (auto known = things.begin(); known != things.end();) {
		Thing& thing = known->second;
		thing.Hear();
		if (!newScene && (thing.shown || thing.waits)) {
			thing.shown = 0;
			++known;
		} else { // it is out of view
			glDeleteQueries(1, &thing.question);
			known = things.erase(known);
		}
	}
}

void HiddenThings::LeaveOut(Pass& pass, std::span<const Instance> instances) {
	BeginView();
	const std::span solid(pass.calls.data(), pass.solidCalls);
	const auto thingOf = [&](const DrawCall& call) -> Thing& { return things[{call.mesh->id, call.submesh}]; };
	for (const DrawCall& call : solid) thingOf(call).shown += int(call.count);
	for (DrawCall& call : solid) {
		Thing& thing = thingOf(call);
		if (thing.waits) continue;
		const Placed at(instances[call.firstInstance], call);
		if (thing.shown > 1 || TrianglesOf(call) < WorthAsking) {
			thing.hidden = false; // nobody asks which of them
		} else if (thing.IsHiddenFrom(pass, at) && (call.mesh->id + view) % LookAgain) {
			call.count = 0;
		} else {
			thing.Ask(pass, at);
			call.question = thing.question;
		}
	}
	pass.solidCalls -= std::erase_if(pass.calls, [](const DrawCall& call) { return !call.count; });
}

} // namespace Torvella::Engine
