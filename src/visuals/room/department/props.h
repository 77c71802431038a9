#pragma once

#include "engine/core/node.h"

/// The looks of the racing department's furniture and signs. Each is built in its node's frame: x along the wall, y up,
/// z into the room, 0 in the middle of its foot.
namespace Torvella::AllodolaSim::RacingDepartmentDressing {

inline constexpr float ToWall = 0.06f; // m, left between a wall and what stands along it

struct Item {
	std::string_view name;
	float width, depth; // m, along the wall and away from it
	void (*build)(Engine::Node& prop);
};

void ToolChest(Engine::Node& prop); // with a board of tools above it
void Compressor(Engine::Node& prop);
void TigCart(Engine::Node& prop);
void ShelfTyres(Engine::Node& prop);
void BenchVise(Engine::Node& prop);
void DrillPress(Engine::Node& prop);
void PartsWasher(Engine::Node& prop);
void ShelfParts(Engine::Node& prop);
void HungExhausts(Engine::Node& prop);
void Posters(Engine::Node& prop); // gears and torques, as the rules have them now
void HoseReel(Engine::Node& prop);

// clang-format off
inline constexpr Item Items[] = { // in the order in which they look for room
	{"Cassettiera_1",    0.78f, 0.50f, ToolChest},
	{"Compressore",      1.15f, 0.50f, Compressor},
	{"Saldatrice_TIG",   0.75f, 0.60f, TigCart},
	{"Scaffale_gomme",   1.85f, 0.55f, ShelfTyres},
	{"Banco_morsa",      1.60f, 0.72f, BenchVise},
	{"Trapano_colonna",  0.55f, 0.60f, DrillPress},
	{"Lavapezzi",        0.95f, 0.62f, PartsWasher},
	{"Cassettiera_2",    0.78f, 0.50f, ToolChest},
	{"Scaffale_ricambi", 1.85f, 0.55f, ShelfParts},
	{"Marmitte_appese",  1.60f, 0.25f, HungExhausts},
	{"Tabelle_tecniche", 2.20f, 0.06f, Posters},
	{"Avvolgitubo",      0.60f, 0.25f, HoseReel},
};
// clang-format on

// New nodes below the root, to be put in their places.
Engine::Node& NeonSign(Engine::Node& root);
Engine::Node& SafetySign(Engine::Node& root);
inline constexpr std::string_view NeonSignName = "Insegna_Reparto_Corse";

} // namespace Torvella::AllodolaSim::RacingDepartmentDressing
