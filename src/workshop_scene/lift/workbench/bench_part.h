#pragma once

#include "engine/render/renderer.h"
#include "workshop_scene/lift/workbench/recipes.h"

namespace Torvella {

/// A place in a larger part, on a node of its own. What sits there has its pose.
class AssemblySocket final : public Engine::Component {
public:
	std::string socketId;
	std::string acceptsPart;                  // id of a `PartDef`
	Engine::Vec3 approachDirLocal{0, 1, 0};   // from where it slides in
	static constexpr float Approach = 0.035f; // m, so far
	Engine::Handle<Engine::Node> occupant;
	bool Free() const { return !occupant; }
};

/// Everything that lies on the workbench: parts of the scooter, placeholders for those that its model lacks, and the
/// small ones that go into them.
class WorkbenchPart final : public Engine::Component {
public:
	std::string partId;
	std::string label;                 // Italian
	std::string vehiclePart;           // of the scooter's model; empty = it is none
	const RecipeDef* recipe = nullptr; // what goes into it; null = nothing

	bool isBase = false; // others go into it, or it goes onto the scooter
	std::vector<Engine::Handle<AssemblySocket>> sockets;
	int Filled() const;
	bool Complete() const { return !sockets.empty() && Filled() == int(sockets.size()); }
	bool isSubAssembly = false; // complete, and one thing from now on

	// Of a small part.
	Engine::Handle<WorkbenchPart> recipeOwner; // it belongs to this one's kit,
	Engine::Handle<WorkbenchPart> parentBase;  // and sits in this one
	bool seated = false;
	bool busy = false; // it is sliding in

	/// Makes the places that its recipe names, wherever its shape has them.
	void BuildSockets();
	/// A small part on the bench.
	static WorkbenchPart& BuildComponent(const PartDef& definition, Engine::Node& root);
};

} // namespace Torvella
