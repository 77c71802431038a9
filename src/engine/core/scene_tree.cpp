/*
 * Takes nodes and components down in two steps: their destroy callbacks run and their handles are
 * emptied, then their memory is freed. Freeing is put off while a component concerned is on the
 * stack of running calls, and `FreeBuried` tries again later. Callbacks may create or destroy
 * objects meanwhile, so the loops look again until nothing is left or, for roots, a limit is
 * reached.
 */
#include "engine/core/scene_tree.h"

#include "engine/core/component_runner.h"
#include "engine/core/log.h"

namespace Torvella::Engine {

// Never taken down: objects may still be asked for while the process ends.
std::vector<Node*>& SceneTree::Roots() {
	static auto& roots = *new std::vector<Node*>;
	return roots;
}
std::vector<Node*>& SceneTree::KeptRoots() {
	static auto& roots = *new std::vector<Node*>;
	return roots;
}

namespace {
struct Buried {
	std::vector<Node*> nodes;
	std::vector<Component*> components;
};
} // namespace
static Buried& Graves() {
	static auto& graves = *new Buried;
	return graves;
}

void SceneTree::MarkDestroyed(Node& node) {
	node.destroyed = true;
	for (Node* child : node.children) MarkDestroyed(*child);
}

void SceneTree::GatherAlive(const Node& node, std::vector<Handle<Component>>& found) {
	for (Component* component : node.components)
		if (!component->destroyed) found.push_back(component);
	for (const Node* child : node.children) GatherAlive(*child, found);
}

void SceneTree::EndLives(Node& node) {
	node.EndLife();
	for (Component* component : node.components) component->EndLife();
	for (Node* child : node.children) EndLives(*child);
}

void SceneTree::End(Node& node) {
	for (;;) { // again while destroy callbacks add components and nodes
		MarkDestroyed(node);
		// Handles, because a callback may free a component further along the list.
		std::vector<Handle<Component>> alive;
		GatherAlive(node, alive);
		if (alive.empty()) break;
		for (const Handle<Component>& component : alive) {
			if (!component || component->destroyed) continue;
			// Set before the callback, so that a nested `End` passes over this component.
			component->destroyed = true;
			ComponentRunner::Destroy(*component);
			ComponentRunner::StopRoutines(*component);
		}
	}
	EndLives(node);
}

// Climbs from each running component to its root: one on a grandchild keeps the whole branch in
// memory. An entry without a component holds no node.
bool SceneTree::IsInUse(const Node& node) {
	for (const Component::InUse* use = Component::InUse::innermost; use; use = use->outer)
		for (const Node* at = use->component ? use->component->owner : nullptr; at; at = at->parent)
			if (at == &node) return true;
	return false;
}
bool SceneTree::IsInUse(const Component& component) {
	for (const Component::InUse* use = Component::InUse::innermost; use; use = use->outer)
		if (use->component == &component) return true;
	return false;
}

void SceneTree::Free(Node& node) {
	End(node); // what was put below it after its end
	delete &node;
}

// Even with `now`, a node in use goes to the list instead.
void SceneTree::Bury(Node& node, bool now) {
	if (now && !IsInUse(node))
		Free(node);
	else
		Graves().nodes.push_back(&node);
}
void SceneTree::Bury(Component& component, bool now) {
	if (now && !IsInUse(component))
		delete &component;
	else
		Graves().components.push_back(&component);
}

void SceneTree::FreeBuried() {
	// What is still in use is buried again, in the fresh list, and waits for the next call.
	const Buried due = std::exchange(Graves(), {}); // destructors may bury more
	for (Component* component : due.components) Bury(*component, true);
	for (Node* node : due.nodes) Bury(*node, true);
}

/// False when destroy callbacks made new roots.
bool SceneTree::DestroyRoots(std::vector<Node*>& roots) {
	// Works on a copy, since the list changes as roots go. Ending one root may end a later one,
	// whose handle is then empty.
	for (const Handle<Node>& root : std::vector<Handle<Node>>(roots.begin(), roots.end()))
		if (root) root->Destroy();
	return roots.empty();
}

static constexpr int MostRounds = 10; // two objects whose ends create each other would go on for ever

void SceneTree::DestroyScene() {
	int round = 0;
	while (!DestroyRoots(Roots()) && ++round < MostRounds) {
	}
	if (!Roots().empty()) Log::Error("[Engine] Objects keep creating others while the scene ends");
	FreeBuried();
}

void SceneTree::DestroyAll() {
	int round = 0;
	// Kept roots get their turn only once the scene's roots are gone. If their ends create new
	// scene roots, the loop may stop with those standing; `DestroyScene` below takes them down and
	// frees the memory.
	while ((!DestroyRoots(Roots()) || !DestroyRoots(KeptRoots())) && ++round < MostRounds) {
	}
	DestroyScene();
}

} // namespace Torvella::Engine
