#pragma once

#include <vector>

#include "engine/core/node.h"

namespace Torvella::Engine {

/// The roots of the tree, and the memory of what is destroyed.
class SceneTree {
public:
	static std::vector<Node*>& Roots();     // of the active scene
	static std::vector<Node*>& KeptRoots(); // survive scene changes

	/// Destroys the active scene, or all there is, and frees it.
	static void DestroyScene();
	static void DestroyAll();

	/// Calls the destroy callbacks of the node and all below it and empties every handle.
	static void End(Node& node);
	/// Frees what is destroyed, now or at the end of the frame, but never what is in use.
	static void Bury(Node& node, bool now);
	static void Bury(Component& component, bool now);
	static void FreeBuried();

	/// Is a callback, a routine or an event of a component under way?
	static bool AnyInUse() { return Component::InUse::innermost; }

private:
	static bool IsInUse(const Node& node); // it or anything below
	static bool IsInUse(const Component& component);
	static void Free(Node& node);
	static void MarkDestroyed(Node& node);
	static void GatherAlive(const Node& node, std::vector<Handle<Component>>& found);
	static void EndLives(Node& node);
	static bool DestroyRoots(std::vector<Node*>& roots);
};

} // namespace Torvella::Engine
