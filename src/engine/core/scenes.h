#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/event.h"
#include "engine/core/node.h"

/// The scenes of the game: each has a name and a function that fills it. A scene that is not registered is not in the
/// build.
namespace Torvella::Engine::Scenes {

void Register(std::string_view name, std::function<void()> fill);
bool IsInBuild(std::string_view name);
std::vector<std::string> Names(); // in the order of registration

const std::string& ActiveName();
int ActiveNumber();                 // another one after every load, also of the same scene
std::span<Node* const> Roots();     // of the active scene
std::span<Node* const> KeptRoots(); // those that survive scene changes

/// A load under way. It rises to 0.9 and waits there until `Activate`.
struct Loading {
	std::string scene;
	float progress = 0; // 0..0.9, then 1
	bool activate = false;
	bool done = false;
	void Activate() { activate = true; }
};
/// The change happens at the start of a frame: the old scene's destroy callbacks run (and save) before the new scene's
/// creates. An unknown name gives null and a warning.
std::shared_ptr<Loading> LoadAsync(std::string_view name);
/// At the start of the next frame.
void Load(std::string_view name);
/// At once, for start-up and tests; never from a callback.
void LoadNow(std::string_view name);

/// After a scene is filled, before its components start.
inline Event<const std::string&> Loaded;

/// For the frame loop: moves loads on and makes the change that is due; and at the end of the game, no scene and no
/// load.
void ChangeIfDue();
void Forget();

/// Everything of a kind in the active scene and the kept objects, in tree order.
template <class T>
std::vector<T*> All(Node::Which which = Node::Which::ActiveOnly) {
	std::vector<T*> all;
	for (auto roots : {KeptRoots(), Roots()})
		for (Node* root : roots)
			for (T* found : root->AllBelow<T>(which)) all.push_back(found);
	return all;
}
template <class T>
T* First(Node::Which which = Node::Which::ActiveOnly) {
	for (auto roots : {Roots(), KeptRoots()})
		for (Node* root : roots)
			if (T* found = root->GetBelow<T>(which)) return found;
	return nullptr;
}

} // namespace Torvella::Engine::Scenes
