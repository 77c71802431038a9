/*
 * Defines the small parts with their measures and the two assemblies that take them, a piston and
 * a clutch. A recipe's sockets name their parts by id, and Part turns such an id into measures
 * when a kit is laid out. The tables are static and constant, so the pointers that the lookups
 * return can be kept by whoever asks.
 */
#include "workshop_scene/lift/workbench/recipes.h"

#include <algorithm>
#include <cmath>

namespace Torvella {

using Engine::Right;
using Engine::Up;
using Engine::Vec3;

namespace {

// clang-format off
constexpr PartDef Parts[] = {
	{"fascia",     "Fascia elastica",             "TV_Chrome", 0.0275f, 0.0245f, 0.0015f},
	{"spinotto",   "Spinotto",                    "TV_Chrome", 0.007f,  0.0045f, 0.045f},
	{"seeger",     "Seeger",                      "TV_Tool",   0.0085f, 0.0065f, 0.0012f},
	{"disco_cond", "Disco frizione (conduttore)", "TV_Orange", 0.055f,  0.036f,  0.004f},
	{"disco_cndo", "Disco frizione (condotto)",   "TV_Metal",  0.055f,  0.036f,  0.002f},
	{"rullino",    "Rullino",                     "TV_Chrome", 0.004f,  0.0005f, 0.02f},
};

RecipeDef Piston() {
	return {"gruppo_pistone", "Gruppo pistone", "ALD_pistone", Vec3(0), std::nullopt, {
		{"fascia1",  "fascia",   {0.3f,   0,      0}, Right, Right},
		{"fascia2",  "fascia",   {0.2f,   0,      0}, Right, Right},
		{"spinotto", "spinotto", {-0.05f, 0,      0}, Up,    Up},
		{"seeger1",  "seeger",   {-0.05f, 0.42f,  0}, Up,    Up},
		{"seeger2",  "seeger",   {-0.05f, -0.42f, 0}, Up,    -Up},
	}};
}
// clang-format on

RecipeDef Clutch() {
	// The inner radius of 0.056 m leaves 1 mm around the plates, whose outer radius is 0.055 m.
	constexpr PartDef Basket{"cestello", "Campana frizione (segnaposto)", "TV_Metal", 0.06f, 0.056f, 0.05f};
	RecipeDef clutch{"pacco_frizione", "Pacco frizione", "", Up, Basket, {}};
	const auto add = [&](const std::string& id, std::string_view part, Vec3 place) {
		clutch.sockets.push_back({id, part, place, Right, Right});
	};
	// The kinds alternate every 0.14 along the first axis: -0.3, -0.16, -0.02, 0.12, 0.26 and 0.4.
	// The rollers at 0.44 and the ring at 0.49 lie beyond the last plate.
	for (int i = 0; i < 3; ++i) { // plates of both kinds in turn
		add("cond" + std::to_string(i), "disco_cond", {0.28f * float(i) - 0.3f, 0, 0});
		add("cndo" + std::to_string(i), "disco_cndo", {0.28f * float(i) - 0.16f, 0, 0});
	}
	// Six rollers on a circle, 60 degrees apart. Number 1 has y = 0.25 * 0.5 = 0.125 and z = about
	// 0.217.
	for (int i = 0; i < 6; ++i) {
		const float angle = float(i) * 60 * Engine::DegToRad;
		add("rullino" + std::to_string(i), "rullino", {0.44f, 0.25f * std::cos(angle), 0.25f * std::sin(angle)});
	}
	add("seeger", "seeger", {0.49f, 0, 0});
	return clutch;
}

} // namespace

const PartDef* WorkbenchRecipes::Part(std::string_view id) {
	const auto* found = std::ranges::find(Parts, id, &PartDef::id);
	return found != std::end(Parts) ? found : nullptr;
}

// Built on the first call and never changed, so a WorkbenchPart can hold a plain pointer to its
// recipe.
const std::vector<RecipeDef>& WorkbenchRecipes::All() {
	static const std::vector<RecipeDef> all{Piston(), Clutch()};
	return all;
}

// The clutch has an empty baseVehiclePart, so an empty name would find it; the check turns that
// into null.
const RecipeDef* WorkbenchRecipes::ForVehiclePart(std::string_view name) {
	const auto found = std::ranges::find(All(), name, &RecipeDef::baseVehiclePart);
	return found != All().end() && !name.empty() ? &*found : nullptr;
}

} // namespace Torvella
