/*
 * Keeps scenes as names with a function that fills them, and switches between them. Requests wait
 * in a queue that `ChangeIfDue` moves forward; `LoadNow` skips the queue unless a callback is
 * running. Both ways end in `Change`, which expects a registered name, so callers check it first.
 */
#include "engine/core/scenes.h"

#include "engine/core/component_runner.h"
#include "engine/core/log.h"
#include "engine/core/scene_tree.h"
#include "engine/core/system.h"

namespace Torvella::Engine::Scenes {

// The ceiling until the scene has changed; only then does progress become 1. A load starting at 0
// goes through 0.3 and 0.6 to 0.9 in three calls of `ChangeIfDue` and can be due in the fourth.
static constexpr float LoadedProgress = 0.9f;
static constexpr float ProgressPerFrame = 0.3f;

namespace {
struct Scene {
	std::string name;
	std::function<void()> fill;
};
struct State {
	std::vector<Scene> scenes;
	std::vector<std::shared_ptr<Loading>> loads;
	std::string activeName;
	int activeNumber = 0;
};
} // namespace
static State& Own() {
	static auto& state = *new State;
	return state;
}

// The pointer is good only until `Register` adds a scene, which may move the others.
static Scene* FindScene(std::string_view name) {
	for (Scene& scene : Own().scenes)
		if (scene.name == name) return &scene;
	return nullptr;
}

void Register(std::string_view name, std::function<void()> fill) {
	if (Scene* scene = FindScene(name))
		scene->fill = std::move(fill);
	else
		Own().scenes.push_back({std::string(name), std::move(fill)});
}

bool IsInBuild(std::string_view name) { return FindScene(name); }

std::vector<std::string> Names() {
	std::vector<std::string> names;
	for (const Scene& scene : Own().scenes) names.push_back(scene.name);
	return names;
}

const std::string& ActiveName() { return Own().activeName; }
// Grows with each change, so loading the same scene again can be told apart.
int ActiveNumber() { return Own().activeNumber; }
std::span<Node* const> Roots() { return SceneTree::Roots(); }
std::span<Node* const> KeptRoots() { return SceneTree::KeptRoots(); }

std::shared_ptr<Loading> LoadAsync(std::string_view name) {
	if (!IsInBuild(name)) {
		Log::Warning("[Engine] Scene '" + std::string(name) + "' is not in the build");
		return nullptr;
	}
	const auto loading = std::make_shared<Loading>();
	loading->scene = name;
	Own().loads.push_back(loading);
	return loading;
}

void Load(std::string_view name) {
	if (const auto loading = LoadAsync(name)) {
		// Due at the next `ChangeIfDue`. With `activate` set, the request survives though nobody
		// else holds it.
		loading->progress = LoadedProgress;
		loading->activate = true;
	}
}

static void Change(const std::string& name) {
	// Comes before the new name is set: destroy callbacks run here still see the old name and
	// number.
	SceneTree::DestroyScene();
	System::ReturnFreedMemory();
	Own().activeName = name;
	++Own().activeNumber;
	// A copy, because the function may register scenes itself and so replace or move the stored
	// one.
	const std::function<void()> fill = FindScene(name)->fill;
	const Component::InUse inUse(nullptr); // a `LoadNow` from here has to wait
	try {
		fill();
		Loaded(name);
	} catch (...) {
		// The scene stays active as far as it was filled, and `Loaded` is not called if filling
		// threw.
		Log::Error("[Engine] Scene '" + name + "': " + ComponentRunner::CaughtReason());
	}
}

void LoadNow(std::string_view name) {
	if (SceneTree::AnyInUse()) return Load(name); // a callback would lose the ground under its feet
	if (IsInBuild(name))
		Change(std::string(name));
	else
		Log::Warning("[Engine] Scene '" + std::string(name) + "' is not in the build");
}

void ChangeIfDue() {
	auto& loads = Own().loads;
	// Whoever held it back is gone.
	std::erase_if(loads, [](const auto& loading) { return loading.use_count() == 1 && !loading->activate; });

	std::vector<std::shared_ptr<Loading>> due;
	for (const auto& loading : loads) {
		// Checked before progress is raised, so a load that reaches the ceiling now waits for the
		// next call.
		if (loading->activate && loading->progress >= LoadedProgress) due.push_back(loading);
		loading->progress = std::min(loading->progress + ProgressPerFrame, LoadedProgress);
	}
	if (due.empty()) return;
	// Out of the queue before the change, so that what the new scene asks for while filling stays
	// queued for a later call.
	std::erase_if(loads, [&](const auto& loading) { return std::find(due.begin(), due.end(), loading) != due.end(); });
	Change(due.back()->scene); // of several the last one counts
	// Those passed over are marked done too, so that nobody waits for them for ever.
	for (const auto& loading : due) {
		loading->progress = 1;
		loading->done = true;
	}
}

// Registered scenes and the active number stay. Loads dropped here are never marked done.
void Forget() {
	Own().loads.clear();
	Own().activeName.clear();
}

} // namespace Torvella::Engine::Scenes
