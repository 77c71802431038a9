#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/maths.h"

namespace Torvella {

/// A small part that goes into a larger one on the workbench: a hollow cylinder about its own y axis.
struct PartDef {
	std::string_view id;
	std::string_view label; // Italian
	std::string_view mat;   // of the `MaterialLibrary`
	float rOut, rIn, h;     // m
};

/// A place for one such part in a larger one. Vectors lie along the recipe's axes, see `RecipeDef`.
struct SocketDef {
	std::string id;
	std::string_view partId;
	Engine::Vec3 fr;   // from the middle of the large part, as shares of its size
	Engine::Vec3 up;   // where the small part's y axis points
	Engine::Vec3 appr; // from where it slides in
};

/// What can be put together on the bench.
struct RecipeDef {
	std::string_view id;
	std::string_view label;                 // Italian
	std::string_view baseVehiclePart;       // the scooter's part that takes the small ones; empty = a placeholder
	Engine::Vec3 baseAxis{0};               // its first axis; zero = its longest, the others by length
	std::optional<PartDef> placeholderBase; // for a part that the scooter's model lacks
	std::vector<SocketDef> sockets;
};

namespace WorkbenchRecipes {

const PartDef* Part(std::string_view id); // null = unknown
const std::vector<RecipeDef>& All();
const RecipeDef* ForVehiclePart(std::string_view name); // null = none goes with it

} // namespace WorkbenchRecipes

} // namespace Torvella
