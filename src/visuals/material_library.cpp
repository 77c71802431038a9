/*
 * Hands out shared materials by name. A lookup goes first to a cache that lives as long as the
 * program, then to the resources, and last to the table of plain colours; the result is stored
 * under the name, so the search isn't repeated. Create also serves callers who bring a definition
 * of their own.
 */
#include "visuals/material_library.h"

#include <map>

#include "engine/core/resources.h"

namespace Torvella::MaterialLibrary {

using namespace Engine;

// clang-format off
static constexpr MatDef Defs[] = {
	//                   colour                    metal  smooth
	{"TV_Asphalt",       {0.10f, 0.10f, 0.11f},    0,     0.25f},
	{"TV_Line",          {0.92f, 0.92f, 0.90f},    0,     0.2f},
	{"TV_Grass",         {0.16f, 0.32f, 0.12f},    0,     0.05f},
	{"TV_Concrete",      {0.42f, 0.42f, 0.44f},    0,     0.15f},
	{"TV_Wall",          {0.55f, 0.55f, 0.52f},    0,     0.1f},
	{"TV_Metal",         {0.35f, 0.36f, 0.40f},    0.9f,  0.6f},
	{"TV_Chrome",        {0.85f, 0.86f, 0.90f},    1,     0.9f},
	{"TV_Tire",          {0.04f, 0.04f, 0.045f},   0,     0.3f},
	{"TV_AllodolaGreen", {0.35f, 0.62f, 0.50f},    0.3f,  0.8f},
	{"TV_SupraRed",      {0.72f, 0.06f, 0.05f},    0.5f,  0.9f},
	{"TV_Glass",         {0.10f, 0.14f, 0.18f},    0.6f,  0.95f},
	{"TV_Seat",          {0.08f, 0.07f, 0.06f},    0,     0.35f},
	{"TV_Orange",        {1.00f, 0.50f, 0.08f},    0,     0.5f},
	{"TV_Ghost",         {0.30f, 0.85f, 1.00f},    0,     0.5f},
	{"TV_Tool",          {0.80f, 0.15f, 0.10f},    0.4f,  0.5f},
	{"TV_Wood",          {0.40f, 0.28f, 0.16f},    0,     0.2f},
};
// clang-format on

MaterialPtr Get(std::string_view name) {
	// std::less<> lets find take the string_view as it is, without building a string for a hit.
	static std::map<std::string, MaterialPtr, std::less<>> cache;
	if (const auto known = cache.find(name); known != cache.end()) return known->second;
	MaterialPtr material = Resources::Load<Material>("Materials/" + std::string(name));
	if (!material) {
		// The table's first entry doubles as the fallback, so asphalt has to stay at its head.
		const MatDef* definition = &Defs[0];
		for (const MatDef& def : Defs)
			if (def.name == name) definition = &def;
		material = Create(*definition);
	}
	// Kept under the name asked for: an unknown one gets an entry of its own, though its material
	// is called "TV_Asphalt".
	return cache[std::string(name)] = material;
}

MaterialPtr Create(const MatDef& definition) {
	return Material::Create(std::string(definition.name), definition.color, definition.metallic, definition.smooth);
}

} // namespace Torvella::MaterialLibrary
