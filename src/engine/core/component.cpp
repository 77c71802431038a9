/*
 * Decides when a component runs and takes it through its end. Each change of state passes through
 * `UpdateRunning`, which tells `ComponentRunner` only about real changes.
 */
#include "engine/core/component.h"

#include "engine/core/component_runner.h"
#include "engine/core/scene_tree.h"

namespace Torvella::Engine {

Component::Component() = default;
Component::~Component() = default;

void Component::SetEnabled(bool on) {
	enabled = on;
	UpdateRunning();
}

void Component::UpdateRunning() {
	const bool shouldRun = created && enabled && !destroyed && owner->Active();
	if (shouldRun == running) return;
	// Set before the callbacks, so that one which calls `SetEnabled` compares with the new state.
	running = shouldRun;
	if (running) {
		ComponentRunner::Join(*this);
		ComponentRunner::Enable(*this);
	} else {
		ComponentRunner::Leave(*this);
		ComponentRunner::Disable(*this);
	}
}

RoutineRef Component::Run(Routine routine) { return ComponentRunner::Run(*this, std::move(routine)); }
void Component::StopRoutines() { ComponentRunner::StopRoutines(*this); }

void Component::Destroy() { Destroy(false); }
void Component::DestroyNow() { Destroy(true); }
void Component::Destroy(bool freeNow) {
	if (destroyed) return;
	// Comes first: a callback below may destroy the component again, and `UpdateRunning` must see
	// it to disable before `OnDestroy`.
	destroyed = true;
	std::erase(owner->components, this);
	UpdateRunning();
	ComponentRunner::Destroy(*this);
	ComponentRunner::StopRoutines(*this);
	EndLife();
	SceneTree::Bury(*this, freeNow);
}

} // namespace Torvella::Engine
